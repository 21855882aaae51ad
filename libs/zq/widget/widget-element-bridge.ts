import { type PlainRecord, registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import {
  BaseCustomElementBridge,
  type BridgedElement,
  type BridgedElementClass,
  type ElementEventListener,
  type MetadataFor,
  registerBridgedElement,
} from 'zqs/zqcustomelement';
import { type ElementDescriptor, treeRecords } from 'zqs/zqcustomelement-registry';
import {
  AttributeUtils,
  awaitFocus,
  CustomElementUtils,
  endAwaitedFocus,
  orderGroups,
  relocatingSlots,
  TorvikElementError,
  transformVDomValue,
} from 'zqs/zqcustomelement-utils';
import { FocusUtils } from 'zqs/zqfocusutils';
import $ from 'zqs/zqjquery';
import {
  type ComponentMetadata,
  type MetadataExtension,
  MetadataUtils,
  type MethodMetadata,
  type PropertyMetadata,
} from 'zqs/zqmetadatautils';
import type { WidgetFunction } from 'zqs/zqservices';
import type { BaseComponent } from './base-component';
import type { OptionFlags } from './component-options';
import { Components } from './components';
import { DefinitionalElementBridge } from './definitional-element-bridge';
import { getOwnContent } from './own-content';
import { WidgetState } from './widget-state';
import { WrittenRecords } from './written-records';

type Methods = Record<string, (...args: unknown[]) => unknown>;

/**
 * Backs a custom element with a widget, whose options are the element's properties. Until the widget exists they
 * gather in a record, from which it is then created. It lives on the element itself or on an inner one.
 */
export class CustomElementBridge extends BaseCustomElementBridge {
  /** The options that the widget will be created with. */
  declare _PROPS: PlainRecord;
  /** Calls the widget. Until it exists, only the pending options can be read and set. */
  declare _WIDGET: WidgetFunction;
  /** The element that the widget lives on. Absent until the widget is created, like the widget itself. */
  declare _WIDGET_ELEM?: HTMLElement;
  declare _WIDGET_INSTANCE?: BaseComponent;
  declare _INNER_DOM_FUNCTION: ElementDescriptor['innerDomFunction'];
  declare _teardownFocus?: () => void;
  /** Only for elements of virtual-DOM trees. */
  #writtenRecords?: WrittenRecords;

  /** Registers the element of a component: one that a widget backs, or one with an implementation class. */
  static register<T extends string>(tagName: T, descriptor: ElementDescriptor<MetadataFor<T>>): void {
    if (descriptor.metadata.extension?._WIDGET_NAME) {
      registerBridgedElement(tagName, { descriptor, stateClass: WidgetState }, CustomElementBridge);
    } else {
      DefinitionalElementBridge.register(tagName, descriptor);
    }
  }

  get _EXTENSION(): MetadataExtension {
    return this.METADATA.extension ?? {};
  }

  // The element class

  override GetAttributes(metadata: ComponentMetadata): string[] {
    const { _GLOBAL_TRANSFER_ATTRS = [], _WATCHED_ATTRS = [] } = metadata.extension ?? {};
    return [...super.GetAttributes(metadata), ..._GLOBAL_TRANSFER_ATTRS, ..._WATCHED_ATTRS];
  }

  override DefineMethodCallback(
    { prototype }: BridgedElementClass,
    name: string,
    { internalName = name }: MethodMetadata,
  ): void {
    (prototype as unknown as Methods)[name] = function (this: BridgedElement, ...args) {
      const bridge = CustomElementUtils.getElementBridge<CustomElementBridge>(this);
      const widget = bridge?._WIDGET('instance') as Methods;
      return relocatingSlots(() => widget[internalName](...args));
    };
  }

  /** An element hands focus and clicks on to the part that takes them, and looks there for attributes that have moved. */
  override AddComponentMethods(elementClass: BridgedElementClass): void {
    super.AddComponentMethods(elementClass);
    Object.assign(elementClass.prototype, {
      focus(this: BridgedElement, options?: FocusOptions) {
        const widget = CustomElementUtils.getElementBridge<CustomElementBridge>(this)?._WIDGET_INSTANCE;
        HTMLElement.prototype.focus.call(widget?.__getFocusElement() ?? this, options);
        if (!widget && this.isConnected) awaitFocus(this, () => this.focus(options));
      },
      click(this: BridgedElement) {
        const part = CustomElementUtils.getElementBridge<CustomElementBridge>(this)?._WIDGET_ELEM;
        const isPressed = part?.matches('button, [type="checkbox"]');
        HTMLElement.prototype.click.call(isPressed ? part : this);
      },
      removeAttribute(this: BridgedElement, attribute: string) {
        HTMLElement.prototype.removeAttribute.call(this, attribute);
        const bridge = CustomElementUtils.getElementBridge<CustomElementBridge>(this);
        if (bridge?._transfersAttribute(attribute)) bridge._WIDGET_ELEM?.removeAttribute(attribute);
      },
    });
  }

  // The element's life

  override initializeBridge(element: BridgedElement, descriptor: ElementDescriptor): void {
    super.initializeBridge(element, descriptor);
    this._INNER_DOM_FUNCTION = descriptor.innerDomFunction;
    const hasInnerElement = this._EXTENSION._INNER_ELEM || this._INNER_DOM_FUNCTION;
    this._PROPS = hasInnerElement ? { _wrapper: element } : {};
    this._setupPropertyAccumulator(element, this._PROPS);
  }

  override InitializeElement(element: BridgedElement): void {
    super.InitializeElement(element);
    if (this._EXTENSION._CONTROLS_SUBTREE_HIDDEN) Components.markPendingSubtreeHidden(element);
    BaseCustomElementBridge.__InitProperties(element, this._PROPS);
  }

  override CreateComponent(element: BridgedElement): void {
    if (this._WIDGET_ELEM) return;
    relocatingSlots(() => this.#createWidget(element));
    // Only now, since the widget moves its content before it hides it.
    if (this._EXTENSION._CONTROLS_SUBTREE_HIDDEN) Components.unmarkPendingSubtreeHidden(element);
    this._setupFocusPropagation(element);
    endAwaitedFocus(element);
    // Bindings can take so long that the element is gone again.
    if (!element.isConnected) this.HandleDetached(element);
  }

  override HandleAttached(element: BridgedElement): void {
    super.HandleAttached(element);
    if (this.#findWidget()) this._WIDGET_INSTANCE?.__handleConnected();
    this._setupFocusPropagation(element);
  }

  override HandleDetached(element: BridgedElement): void {
    super.HandleDetached(element);
    if (this.#findWidget()) this._WIDGET_INSTANCE?.__handleDisconnected();
    this._teardownFocus?.();
  }

  override HandleAttributeChanged(
    element: BridgedElement,
    attribute: string,
    oldValue: string | null,
    newValue: string | null,
  ): void {
    if (this._WIDGET_ELEM && this._transfersAttribute(attribute)) this.#transferAttribute(element, attribute);
    else if (oldValue !== newValue && this._EXTENSION._WATCHED_ATTRS?.includes(attribute)) {
      this._WIDGET_INSTANCE?.__handleWatchedAttribute(attribute, oldValue, newValue);
    }
  }

  override _takesInChildren(): boolean {
    return Boolean(this._EXTENSION._TAKES_IN_CHILDREN && this._WIDGET_INSTANCE);
  }

  /** The component may have wrapped its children, all together or one by one. */
  override _insertChild(element: BridgedElement, node: Node, reference: Node | null): void {
    const content = this._WIDGET_INSTANCE?.__getContentElement(node);
    // A page that fills the element anew throws out the component's parts as well.
    if (!content || !element.contains(content)) super._insertChild(element, node, reference);
    else Node.prototype.insertBefore.call(content, node, findPlace(content, reference));
  }

  override _getParent(element: BridgedElement, child: Node): Node {
    // A page that has looked for it in vain hands over null, which the element refuses.
    const content = child && this._WIDGET_INSTANCE?.__getContentElement(child);
    return content && child.parentNode === content ? content : element;
  }

  override _orderChildren(children: Node[]): void {
    const parts = children.flatMap((child) => {
      const content = this._WIDGET_INSTANCE?.__getContentElement(child);
      return (content && findPart(content, child)) ?? [];
    });
    orderGroups(parts, ({ parentNode }) => parentNode);
  }

  override _getContentElement(element: BridgedElement): Element {
    return (this._EXTENSION._INNER_ELEM && this._WIDGET_ELEM) || element;
  }

  // Properties

  override GetAliasForProperty(path: string): string {
    const aliases = this._EXTENSION._ALIASED_PROPS;
    const name = AttributeUtils.getTopLevelName(path);
    return aliases && Object.hasOwn(aliases, name) ? aliases[name] + path.slice(name.length) : path;
  }

  override SetProperty(element: BridgedElement, path: string, value: unknown): void {
    const metadata = MetadataUtils.getPropertyMetadata(path, this.METADATA.properties);
    const newValue = transformVDomValue(element, metadata, value);
    if (metadata?._eventListener) {
      this.SetEventListenerProperty(element, path, newValue as ElementEventListener);
    } else if (this.#isRepeated(element, path, newValue, metadata)) {
      return;
    } else if (!this._validateAndSetCopyProperty(element, path, newValue, metadata)) {
      this._setOption(path, newValue, metadata, element);
      this.State.dirtyProps.add(AttributeUtils.getTopLevelName(path));
    }
  }

  /**
   * Whether a virtual-DOM tree says the same again, as at each render. For texts and numbers the library sees to that.
   * From a script, or where the component writes the property itself, the same again is a wish.
   */
  #isRepeated(element: BridgedElement, path: string, value: unknown, metadata?: PropertyMetadata): boolean {
    const name = AttributeUtils.getTopLevelName(path);
    if (name === path && !metadata?.writeback && treeRecords.has(value as object)) {
      this.#writtenRecords ??= new WrittenRecords(element);
      return this.#writtenRecords.isRepeated(name, value as object);
    }
    this.#writtenRecords?.forget(name);
    return false;
  }

  /** Hands the options among the values to the widget in one call. */
  override BatchedPropertySet(element: BridgedElement, values: PlainRecord): void {
    const widget = this.#findWidget();
    if (!widget) {
      super.BatchedPropertySet(element, values);
      return;
    }
    const options: PlainRecord = {};
    for (const [name, value] of Object.entries(values)) {
      const metadata = MetadataUtils.getPropertyMetadata(name, this.METADATA.properties);
      this.#writtenRecords?.forget(name);
      if (value === undefined) {
        // Each has a default of its own to go back to.
        this.SetProperty(element, name, value);
      } else if (metadata?._eventListener) {
        this.SetEventListenerProperty(element, name, value as ElementEventListener);
      } else if (!this._validateAndSetCopyProperty(element, name, value, metadata)) {
        const newValue = this.ValidatePropertySet(element, name, value);
        if (metadata) options[this.GetAliasForProperty(name)] = newValue;
      }
    }
    widget('option', options);
  }

  override _readProperty(name: string, metadata: PropertyMetadata): unknown {
    const element = this.State.Element;
    if (metadata._eventListener) return this.GetEventListenerProperty(name);
    if (isCopied(metadata)) return this._getCopyProperty(element, name, metadata);
    return this._WIDGET('option', this.GetAliasForProperty(name));
  }

  /** Sets the option of a property. An absent value brings the property's default back. */
  _setOption(
    path: string,
    value: unknown,
    metadata: PropertyMetadata | undefined,
    element: BridgedElement,
  ): void {
    let newValue = this.ValidatePropertySet(element, path, value);
    if (!metadata) return;
    const flags: OptionFlags = {};
    const isCleared = value === undefined && !path.includes('.');
    const previousValue = isCleared && element.getProperty(path);
    if (isCleared) {
      // The application hears that the value is gone, not which default took its place.
      flags._context = { skipEvent: true };
      newValue = MetadataUtils.getDefaultValue(metadata);
      if (this._WIDGET_INSTANCE) {
        newValue = this._WIDGET_INSTANCE._getOptionDefault(this.GetAliasForProperty(path), newValue);
      }
    }
    this._WIDGET('option', this.GetAliasForProperty(path), newValue, flags);
    // Only now, since listeners read the element.
    if (isCleared) this.#announce(element, path, undefined, previousValue);
  }

  /** Lets the options gather in the record until there is a widget. */
  _setupPropertyAccumulator(element: BridgedElement, pendingOptions: PlainRecord): void {
    const getAlias = (name: string) => this.GetAliasForProperty(name);
    this._WIDGET = (method, ...args) => {
      if (method !== 'option') {
        throw new TorvikElementError(element, 'Cannot access methods before element is upgraded.');
      }
      const [path, value] = args as [string, unknown];
      // An absent value is a value too: only the number of arguments tells a set from a get.
      if (args.length > 1) BaseCustomElementBridge.__SetProperty(getAlias, pendingOptions, path, value);
      return pendingOptions[path];
    };
  }

  // Copied properties live as attributes on the inner element. The widget never sees them.

  /** Answers false for a property that isn't copied. */
  _validateAndSetCopyProperty(
    element: BridgedElement,
    name: string,
    value: unknown,
    metadata = MetadataUtils.getPropertyMetadata(name, this.METADATA.properties),
  ): boolean {
    if (!metadata || !isCopied(metadata)) return false;
    const newValue = this.ValidatePropertySet(element, name, value);
    if (this._WIDGET_ELEM) {
      const previousValue = this._getCopyProperty(element, name, metadata);
      this._setCopyProperty(AttributeUtils.propertyNameToAttribute(name), newValue);
      this.#announce(element, name, this._getCopyProperty(element, name, metadata), previousValue);
    } else {
      this._PROPS[name] = newValue;
    }
    return true;
  }

  _getCopyProperty(element: HTMLElement, name: string, metadata: PropertyMetadata): unknown {
    const widgetElement = this._WIDGET_ELEM;
    if (!widgetElement) return this._PROPS[name];
    if (!metadata.extension?._ATTRIBUTE_ONLY) return (widgetElement as unknown as PlainRecord)[name];
    const attribute = AttributeUtils.propertyNameToAttribute(name);
    const text = widgetElement.getAttribute(attribute);
    return text === null ? null : AttributeUtils.attributeToPropertyValue(element, attribute, text, metadata);
  }

  _setCopyProperty(attribute: string, value: unknown): void {
    if (value == null || value === false) this._WIDGET_ELEM?.removeAttribute(attribute);
    else this._WIDGET_ELEM?.setAttribute(attribute, value === true ? '' : String(value));
  }

  _copyProperties(): void {
    for (const [name, metadata] of Object.entries(this.METADATA.properties ?? {})) {
      if (!isCopied(metadata) || !(name in this._PROPS)) continue;
      this._setCopyProperty(AttributeUtils.propertyNameToAttribute(name), this._PROPS[name]);
      delete this._PROPS[name];
    }
  }

  // The inner element

  /** Focus events don't bubble, so the inner element's are raised again on the custom element. */
  _setupFocusPropagation(element: BridgedElement): void {
    const widget = this._WIDGET_INSTANCE;
    let focusElement = widget?.__getFocusElement() ?? element;
    if (focusElement === element) return;
    const propagate = ({ type, target, relatedTarget }: FocusEvent) => {
      // Whoever goes from one choice of a set to the next stays in the field.
      const isInside = [target, relatedTarget].every((part) => widget?.__takesFocus(part as HTMLElement));
      if (!isInside && !widget?.__isSwappingFocus)
        element.dispatchEvent(new FocusEvent(type, { relatedTarget }));
    };
    let leave = listenToFocus(focusElement, propagate);
    const follow = ({ target }: FocusEvent) => {
      if (target === element) return;
      if (widget?.__takesFocus(target as HTMLElement)) focusElement = target as HTMLElement;
      // A field has another one while it is only read.
      else if (!FocusUtils.isFocusable(focusElement)) focusElement = widget?.__getFocusElement() ?? element;
      if (target !== focusElement) return;
      // Behind the field's own listeners, which take over what was typed.
      leave();
      leave = listenToFocus(focusElement, propagate);
    };
    element.addEventListener('focus', follow, true);
    this._teardownFocus = () => {
      leave();
      element.removeEventListener('focus', follow, true);
    };
  }

  /** Whether the attribute moves from the custom element to the inner one. */
  _transfersAttribute(attribute: string): boolean {
    return this._EXTENSION._GLOBAL_TRANSFER_ATTRS?.includes(attribute) ?? false;
  }

  #transferAttribute(element: BridgedElement, attribute: string): void {
    const value = element.getAttribute(attribute);
    // Moving the attribute away is itself reported as a change.
    if (value === null) return;
    this._WIDGET_ELEM?.setAttribute(attribute, value);
    HTMLElement.prototype.removeAttribute.call(element, attribute);
  }

  #createWidget(element: BridgedElement): void {
    const { _WIDGET_NAME = '', _GLOBAL_TRANSFER_ATTRS = [] } = this._EXTENSION;
    const widgetElement = this.#getInnerElement(element) ?? element;
    this._WIDGET_ELEM = widgetElement;
    this._copyProperties();
    for (const attribute of _GLOBAL_TRANSFER_ATTRS) this.#transferAttribute(element, attribute);
    ($(widgetElement) as unknown as Methods)[_WIDGET_NAME](this._PROPS);
    this._WIDGET = Components.__GetWidgetConstructor(widgetElement) as WidgetFunction;
    this._WIDGET_INSTANCE = this._WIDGET('instance') as BaseComponent;
  }

  /** The inner element, which takes in the content that the page gave the custom element. */
  #getInnerElement(element: BridgedElement): HTMLElement | undefined {
    if (this._INNER_DOM_FUNCTION) return this._INNER_DOM_FUNCTION(element);
    const { _INNER_ELEM } = this._EXTENSION;
    if (!_INNER_ELEM) return undefined;
    // A copy of an element that was upgraded before has one already.
    const existing = element.querySelector<HTMLElement>(`:scope > ${_INNER_ELEM}:not([slot])`);
    if (existing) return existing;
    const innerElement = document.createElement(_INNER_ELEM);
    innerElement.append(...getOwnContent(element));
    element.append(innerElement);
    return innerElement;
  }

  /** The widget function, unless the widget was never created or is gone. */
  #findWidget(): WidgetFunction | null {
    return this._WIDGET_ELEM ? Components.__GetWidgetConstructor(this._WIDGET_ELEM) : null;
  }

  #announce(element: BridgedElement, property: string, value: unknown, previousValue: unknown): void {
    BaseCustomElementBridge.__FirePropertyChangeEvent(element, property, value, previousValue, 'external');
  }
}

/** @returns ends it */
function listenToFocus(element: HTMLElement, listener: (event: FocusEvent) => void): () => void {
  element.addEventListener('focus', listener);
  element.addEventListener('blur', listener);
  return () => {
    element.removeEventListener('focus', listener);
    element.removeEventListener('blur', listener);
  };
}

/** The child of an element that holds a node. */
function findPart(content: Element, node: Node | null): Node | null {
  let part = node;
  while (part && part.parentNode !== content) part = part.parentNode;
  return part;
}

/** Where in the content a node goes that is to stand before another. All that stands before the content is its start. */
function findPlace(content: Element, reference: Node | null): Node | null {
  const isStart =
    reference === content ||
    (reference && reference.compareDocumentPosition(content) & Node.DOCUMENT_POSITION_FOLLOWING);
  return isStart ? content.firstChild : findPart(content, reference);
}

function isCopied(metadata: PropertyMetadata): boolean {
  return metadata.extension?._COPY_TO_INNER_ELEM ?? false;
}

registerLegacyNamespaceProp('CustomElementBridge', CustomElementBridge);
