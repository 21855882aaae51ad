import type { PlainRecord } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { Logger } from 'zqs/zqlogger';
import { services } from 'zqs/zqservices';
import { _removeWidgetName, _storeWidgetName, INIT_NODE_CLASS } from './component-marks';
import { ContextMenuWidget } from './context-menu';
import { __registerWidget } from './registration';
import {
  type AttributeRecord,
  restoreAttributes,
  type SavedAttributes,
  saveAttributes,
} from './saved-attributes';
import { FactoryWidget, type Listening } from './widget-factory';

/** Whether an element whose resources are to change was connected or disconnected. */
const CONNECTED = 0;
const DISCONNECTED = 1;
type ConnectedState = typeof CONNECTED | typeof DISCONNECTED;

/** Names a part of a component, with further fields such as the key of an item. */
export type SubIdLocator = { subId: string } & PlainRecord;

const STYLE_REFUSED = `The rootAttributes.style option violates the recommended
          Content Security Policy which disallows inline styles and is therefore ignored.
          Use the rootAttributes.class option instead.`;

/**
 * The widget that every component builds on. The classes it extends add one ability each: events, options,
 * defaults, state classes and the context menu. This one runs the component's life, in hooks that components
 * override and call back with `super`:
 *
 * creation: `_SaveAttributes`, `_InitOptions`, `_ComponentCreate`, `_AfterCreate`, `_SetupResources`,
 * `_AfterCreateEvent`; leaving the page and coming back: `_ReleaseResources`, `_SetupResources`; the end of a
 * component on a plain element: `_ReleaseResources`, `_destroy`, `_RestoreAttributes`.
 */
export class BaseComponent extends ContextMenuWidget {
  static options: object = {};

  declare contextMenuEventNamespace: string;
  declare _savedAttributes?: SavedAttributes[];
  /** What a delayed connect or disconnect that is still pending asks for. */
  declare connectedState?: ConnectedState;
  /** The option defaults of the widget's class and the creator's options, until `_InitOptions` has run. */
  declare _originalDefaults?: PlainRecord;
  declare _constructorOptions?: PlainRecord;

  override _createWidget(options: (object & { _wrapper?: HTMLElement }) | undefined, element: Element): void {
    if (options?._wrapper) this.OuterWrapper = options._wrapper;
    this._originalDefaults = (this.options ?? {}) as PlainRecord;
    this._constructorOptions = (options ?? {}) as PlainRecord;
    super._createWidget(options, element);
    this._AfterCreateEvent();
  }

  override _create(): void {
    this._SaveAttributes(this.element);
    this._InitOptions(this._originalDefaults!, this._constructorOptions!);
    delete this._originalDefaults;
    delete this._constructorOptions;
    this._ComponentCreate();
    this._AfterCreate();
    this._SetupResources();
    this.element.addClass(INIT_NODE_CLASS);
  }

  override _on(...listening: Listening): void {
    // Only the factory listens like this: it destroys a widget when the library cleans its element. The widget of
    // a custom element lets go of its resources instead, unless it has done so when the element left the page.
    if (listening[0] === true && 'remove' in listening[2] && this._IsCustomElement()) {
      listening[2].remove = () => this._GetCustomElement().isConnected && this.__handleDisconnected();
    }
    super._on(...listening);
  }

  /** Keeps what `_RestoreAttributes` puts back. Custom elements are never given back. */
  _SaveAttributes(element: JQuery<HTMLElement>): void {
    if (!this._IsCustomElement()) this._SaveAllAttributes(element);
  }

  /** Completes the options with texts and defaults. Components then read what their element's markup says. */
  _InitOptions(originalDefaults: PlainRecord, constructorOptions: PlainRecord): void {
    this._setupDefaultOptions(originalDefaults, constructorOptions);
    if (!this._IsCustomElement()) this._initContextMenuOption(constructorOptions);
  }

  /** Components build their DOM here. */
  _ComponentCreate(): void {
    _storeWidgetName(this.element, this.widgetName);
    this.activeableEventNamespace = `${this.eventNamespace}activeable`;
    this.hoverableEventNamespace = `${this.eventNamespace}hoverable`;
  }

  _AfterCreate(): void {
    // First, because what follows may depend on the root's id.
    this._SetRootAttributes();
    this.contextMenuEventNamespace = `${this.eventNamespace}contextMenu`;
  }

  /** Sets up what lives outside the component, such as document listeners and observers. */
  _SetupResources(): void {
    this._SetupContextMenu();
  }

  /** For work that must follow the create event. */
  _AfterCreateEvent(): void {}

  _ReleaseResources(): void {
    this._ReleaseContextMenu();
  }

  _RestoreAttributes(): void {
    this._RestoreAllAttributes();
  }

  // The component's subtree was shown, is hidden, was attached to the page, or leaves it.
  _NotifyShown(): void {}
  _NotifyHidden(): void {}
  _NotifyAttached(): void {}
  _NotifyDetached(): void {}

  /** Takes in what changed around the component without an option saying so, such as its context menu. */
  refresh(): void {
    this._RestartContextMenu();
  }

  /** The part that holds a child which a virtual-DOM tree adds later, where the component has wrapped its children. */
  __getContentElement(_child: Node): Element | undefined {
    return undefined;
  }

  __getFocusElement(): HTMLElement | null {
    return this.GetFocusElement();
  }

  /** While another part takes the place of the one that has the focus, as in a field that becomes read-only. Nobody leaves it then. */
  declare __isSwappingFocus?: boolean;

  /** Whether a part takes the focus for the component, where several do. */
  __takesFocus(_part: HTMLElement): boolean {
    return false;
  }

  /** A part of the component by its name for tests and automation; the root when no part is named. */
  getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    return locator ? null : this._getRootElement();
  }

  /** Names the part that a node belongs to. */
  getSubIdByNode(_node: Node): SubIdLocator | null {
    return null;
  }

  /** Called when an attribute changes that the element's metadata lists to be passed on as it is. */
  __handleWatchedAttribute(_name: string, _oldValue: string | null, _newValue: string | null): void {}

  /** Ends a component on a plain element, which gets its attributes back. */
  override destroy(): void {
    if (this._IsCustomElement()) throw new Error('destroy cannot be called on a custom element');
    this._trigger('destroy');
    // A DOM event, since the library has dropped its own listeners by now when it cleans a removed subtree.
    DomUtils.dispatchEvent(this.element[0], new CustomEvent('_zqDestroy'));
    this._ReleaseResources();
    super.destroy();
    this.element.removeClass(INIT_NODE_CLASS);
    this.widget().removeClass('zq-disabled');
    this._ReleaseStates();
    _removeWidgetName(this.element, this.widgetName);
    this._RestoreAttributes();
    this.element.attr('contextmenu', this._initialCmDomAttr ?? null);
    this._propertyContext = undefined;
  }

  /** The context for an application's renderer: elements show it themselves, not their widget. */
  _FixRendererContext(context: PlainRecord): PlainRecord {
    if (!this._IsCustomElement()) return context;
    const { component: _, ...shown } = context;
    return { ...shown, componentElement: this._getRootElement() };
  }

  /** Called when the custom element comes back to the page with its widget. */
  __handleConnected(): void {
    if (!this.__delayConnectDisconnect(CONNECTED)) this._SetupResources();
  }

  /** Called when the custom element has left the page. */
  __handleDisconnected(): void {
    if (!this.__delayConnectDisconnect(DISCONNECTED)) this._ReleaseResources();
    this._NotifyDetached();
  }

  /** Whether an element that is only moved keeps its resources. Components that want so answer true. */
  _VerifyConnectedForSetup(): boolean {
    return false;
  }

  /**
   * Puts off what a connect or disconnect asks for until the current task is over. Only when the last one asks
   * for the same as the first has anything changed.
   */
  __delayConnectDisconnect(state: ConnectedState): boolean {
    if (!this._VerifyConnectedForSetup()) return false;
    if (this.connectedState === undefined) {
      queueMicrotask(() => {
        const lastState = this.connectedState;
        this.connectedState = undefined;
        if (lastState !== state) return;
        if (state === CONNECTED) this._SetupResources();
        else this._ReleaseResources();
      });
    }
    this.connectedState = state;
    return true;
  }

  /** Resolves once the changes that wait in the component's bindings have been applied to it. */
  _GetThrottlePromise(): Promise<void> {
    return services.whenBindingUpdatesDelivered?.() ?? Promise.resolve();
  }

  _SetRootAttributes(): void {
    const { rootAttributes } = this.options;
    const root = this.widget();
    if (!rootAttributes || !root?.length) return;
    const { class: classes, style, ...attributes } = rootAttributes as Record<string, string>;
    if (classes) root.addClass(classes);
    if (style) Logger.error(STYLE_REFUSED);
    for (const [name, value] of Object.entries(attributes)) {
      // An event handler would be code, and the record may hold data.
      if (!/^on/i.test(name)) root.attr(name, value);
    }
    const unsupported = Object.keys(attributes).filter((name) => name !== 'id');
    if (unsupported.length > 0) {
      throw new Error(`Unsupported values passed to rootAttributes option: ${unsupported}`);
    }
  }

  _SaveAllAttributes(element: JQuery<HTMLElement>): void {
    this._savedAttributes = saveAttributes(element);
  }

  /** What was saved of the element: null when nothing was saved at all, nothing in it for other elements. */
  _GetSavedAttributes(element: JQuery<HTMLElement>): AttributeRecord | null {
    if (!this._savedAttributes) return null;
    return this._savedAttributes.find((saved) => saved.element === element[0])?.attributes ?? {};
  }

  _RestoreAllAttributes(): void {
    restoreAttributes(this._savedAttributes ?? []);
  }
}

__registerWidget('zq.baseComponent', FactoryWidget, BaseComponent, true);
