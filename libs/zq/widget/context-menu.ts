import { DomUtils } from 'zqs/zqdomutils';
import { type ContextMenuGesture, GestureUtils, getContextMenuPosition } from 'zqs/zqgestureutils';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { INIT_NODE_CLASS } from './component-marks';
import type { ContextMenuChoice, OptionFlags } from './component-options';
import { __GetWidgetConstructor } from './components';
import { StatefulWidget } from './state-classes';

/** What the wiring asks of a menu: the element `zq-menu`, or an instance of the widget `zqMenu`. */
export interface Menu {
  open(event: Event, openOptions: MenuOpenOptions): void;
  close(): void;
}

export interface MenuOpenOptions {
  /** The element that counts as having launched the menu. */
  launcher?: JQuery | Element;
  /** Which point of the menu (`my`) goes to which point (`at`) of an element or event (`of`). */
  position?: { my?: unknown; at?: unknown; of?: unknown; collision?: string };
  /** The menu itself ("menu") or its first item ("firstItem"). */
  initialFocus?: string;
}

/** Custom elements whose slots may get another menu, with their widgets. */
const slotOwners = new WeakMap<Node, ContextMenuWidget>();

/** One for all elements, since each of them pays for what it needs. */
const slotChanges = new MutationObserver((changes) => {
  const isMenu = (node: Node) => node instanceof Element && node.slot === 'contextMenu';
  const changed = changes.filter(({ addedNodes, removedNodes }) =>
    [...addedNodes, ...removedNodes].some(isMenu),
  );
  for (const element of new Set(changed.map(({ target }) => target))) {
    slotOwners.get(element)?._handleMenuSlotChange();
  }
});

/** Finds a component's context menu and opens it when the user asks for it on the component. */
export class ContextMenuWidget extends StatefulWidget {
  /** The init node's "contextmenu" attribute before creation. */
  declare _initialCmDomAttr?: string;
  /** The menu for which gestures are being detected. */
  declare _contextMenuGestureInit?: Element;
  /** The menu that was opened last. An open one lies elsewhere in the page, where a refresh doesn't find it. */
  declare _openedContextMenu?: Element;
  declare _isAncestorDisabled?: boolean;

  /** A component on a plain element may name its menu by id in the attribute "contextmenu". */
  _initContextMenuOption(constructorOptions: object): void {
    this._initialCmDomAttr = this.element.attr('contextmenu');
    if (!this._initialCmDomAttr || 'contextMenu' in constructorOptions) return;
    // What follows options isn't there yet.
    this.options.contextMenu = document.getElementById(this._initialCmDomAttr);
  }

  _GetContextMenu(): Element | null {
    if (this._IsCustomElement()) {
      for (const child of this._getRootElement().children) if (child.slot === 'contextMenu') return child;
      return null;
    }
    const contextMenu = this._readContextMenuOption();
    if (typeof contextMenu === 'string') {
      // An id may hold what has a meaning in selectors.
      const byId = contextMenu.startsWith('#') ? document.getElementById(contextMenu.slice(1)) : null;
      return byId ?? document.querySelector(contextMenu);
    }
    return contextMenu ? $(contextMenu as Element)[0] : null;
  }

  _readContextMenuOption(): ContextMenuChoice {
    const { contextMenu } = this.options;
    if (typeof contextMenu !== 'function') return contextMenu;
    try {
      return contextMenu();
    } catch (error) {
      Logger.error(
        'A component stays without a context menu, since the function for it has failed: %o',
        error,
      );
      return null;
    }
  }

  /** A menu of the component's own making, for when the application gives none. */
  _GetDefaultContextMenu(): Element | null {
    return null;
  }

  /** Starts to listen for the user's gestures, when there is a menu to open. */
  _SetupContextMenu(): void {
    if (this._IsCustomElement()) {
      const root = this._getRootElement();
      slotOwners.set(root, this);
      slotChanges.observe(root, { childList: true });
    }
    const menu = this._GetContextMenu() ?? this._GetDefaultContextMenu();
    if (!menu || this._contextMenuGestureInit) return;
    this._contextMenuGestureInit = menu;
    GestureUtils.startDetectContextMenuGesture(this.widget()[0], (event, gesture) =>
      this._handleContextMenuGesture(menu, event, gesture),
    );
  }

  _ReleaseContextMenu(): void {
    slotOwners.delete(this._getRootElement());
    // Another widget may detect gestures on the same root.
    if (!this._contextMenuGestureInit) return;
    this._contextMenuGestureInit = undefined;
    GestureUtils.stopDetectContextMenuGesture(this.widget()[0]);
  }

  /** The page has put a menu into the slot, or taken one out. */
  _handleMenuSlotChange(): void {
    const current = this._contextMenuGestureInit;
    const menu = this._GetContextMenu();
    // An open menu lies elsewhere in the page, and comes back.
    if (menu ? menu !== current : !current?.isConnected) this._RestartContextMenu();
  }

  /** Takes in another menu: detection keeps to the one that it found when it started. */
  _RestartContextMenu(): void {
    this._ReleaseContextMenu();
    this._SetupContextMenu();
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    super._setOption(name, value, flags);
    if (name === 'contextMenu' && this.element.hasClass(INIT_NODE_CLASS)) this._RestartContextMenu();
    return this;
  }

  _handleContextMenuGesture(menuElement: Element, event: Event, gesture: ContextMenuGesture): void {
    // A disabled component may not be focusable: the keyboard couldn't reach the menu that a pointer could.
    if (this._IsEffectivelyDisabled()) return;
    this._NotifyContextMenuGesture(getMenu(menuElement), event, gesture);
    if ($(menuElement).is(':visible')) event.preventDefault();
  }

  /** Called when the user asks for the menu. Components override it to choose where and how it opens. */
  _NotifyContextMenuGesture(_menu: Menu, event: Event, gesture: ContextMenuGesture): void {
    this._OpenContextMenu(event, gesture);
  }

  /** Opens the menu at the pointer or, for the keyboard, below its launcher. */
  _OpenContextMenu(event: Event, gesture: ContextMenuGesture, openOptions: MenuOpenOptions = {}): void {
    const menuElement = this._contextMenuGestureInit;
    if (!menuElement) return;
    this._openedContextMenu = menuElement;
    const launcher = openOptions.launcher ?? this._getMenuLauncher();
    const position = { ...getContextMenuPosition(event, gesture, launcher), ...openOptions.position };
    getMenu(menuElement).open(event, { initialFocus: 'menu', ...openOptions, launcher, position });
  }

  /** Closes the menu if it is open for something in here. Several components may have the same one. */
  _CloseContextMenu(): void {
    const menuElement = this._openedContextMenu;
    const launcher = menuElement && DomUtils.getLogicalParent($(menuElement as HTMLElement))?.[0];
    if (launcher && this.widget()[0].contains(launcher)) getMenu(menuElement).close();
  }

  /** The part that has the focus stands in for an element that doesn't show. */
  _getMenuLauncher(): JQuery | Element {
    if (this.element[0].checkVisibility()) return this.element;
    const { activeElement } = document;
    return activeElement && this.widget()[0].contains(activeElement) ? activeElement : this.GetFocusElement();
  }

  /** Called by a component around this one when it disables what it contains, or enables it again. */
  __setAncestorComponentDisabled(isDisabled: boolean): void {
    this._isAncestorDisabled = isDisabled;
  }

  /** The element that takes the focus for the component. */
  GetFocusElement(): HTMLElement {
    return this.element[0];
  }

  _IsEffectivelyDisabled(): boolean {
    return Boolean(this.options.disabled || this._isAncestorDisabled);
  }
}

function getMenu(element: Element): Menu {
  if (element.tagName === 'ZQ-MENU') return element as Element & Menu;
  const menu = __GetWidgetConstructor(element, 'zqMenu')?.('instance');
  if (!menu) throw new Error('Invalid Torvik Menu.');
  return menu as Menu;
}
