import type { PlainRecord } from 'zqs/zqcore-base';
import { attributeToPropertyName, getTopLevelName } from './attribute-names';
import { checkOverlappingAttribute, parseAttributeValue, readAttributes } from './attribute-reading';
import type { BridgedElement, BridgedElementClass } from './bridged-element';
import { CustomElementUtils } from './custom-element-utils';
import { ComponentState, type ElementState } from './element-state';
import { addListenerProperties } from './listener-properties';
import type { ComponentMetadata, MethodMetadata, PropertyMetadata } from './metadata';
import { PropertyBridge } from './property-bridge';
import { checkType, storeValue, throwTypeError } from './property-values';
import type { ElementDescriptor } from './zqcustomelement-registry';
import { MetadataUtils } from './zqmetadatautils';

/** The record through which a component reads and writes its own element's properties. */
export interface PropertiesObject extends PlainRecord {
  _BRIDGE: BaseCustomElementBridge;
  _ELEMENT: BridgedElement;
}

/**
 * Stands between one element and its component. Each kind of component extends it. The hooks that define the element
 * class run once per tag, on a bridge without an element.
 */
export class BaseCustomElementBridge extends PropertyBridge {
  /** The key of the metadata in a registered descriptor. */
  static readonly DESC_KEY_META = 'metadata';

  static checkType = checkType;
  static __CheckOverlappingAttribute = checkOverlappingAttribute;
  static __InitProperties = readAttributes;
  static __SetProperty = storeValue;
  static __ParseAttrValue = parseAttributeValue;
  static __ProcessEventListeners = addListenerProperties;
  static __ThrowTypeError = throwTypeError;

  _isDisabledAttributeRemoved = false;
  /** Whether a virtual-DOM tree has added children whose order it has yet to tell. */
  _hasNewChildren = false;
  #isInitialized = false;
  #hasComponent = false;

  GetMetadata(descriptor: ElementDescriptor): ComponentMetadata {
    return descriptor[BaseCustomElementBridge.DESC_KEY_META];
  }

  /** The names of the attributes whose changes the element observes. */
  GetAttributes(metadata: ComponentMetadata): string[] {
    return MetadataUtils.getFlattenedAttributes(metadata.properties ?? {});
  }

  /** Defines the element's method of that name. */
  DefineMethodCallback(_elementClass: BridgedElementClass, _name: string, _metadata: MethodMetadata): void {}

  /** Defines a property twice: on the element for the application, and on the component's properties object. */
  DefinePropertyCallback(elementClass: BridgedElementClass, name: string, metadata: PropertyMetadata): void {
    Object.defineProperty(elementClass.prototype, name, {
      enumerable: true,
      configurable: true,
      get(this: BridgedElement) {
        return CustomElementUtils.getElementBridge(this)?._readProperty(name, metadata);
      },
      set(this: BridgedElement, value: unknown) {
        this.setProperty(name, value);
      },
    });
    Object.defineProperty(elementClass._propsProto, name, {
      enumerable: true,
      configurable: true,
      get(this: PropertiesObject) {
        return this._BRIDGE._readProperty(name, metadata);
      },
      set(this: PropertiesObject, value: unknown) {
        this._BRIDGE.SetProperty(this._ELEMENT, name, value, this, false);
      },
    });
  }

  /** Adds what the element class has beyond its metadata. */
  AddComponentMethods(_elementClass: BridgedElementClass): void {}

  /** Calls back with the element class and each name and entry that the metadata declares under the key. */
  static _enumerateMetadataForKey<C, K extends 'properties' | 'events' | 'methods'>(
    elementClass: C,
    metadata: ComponentMetadata,
    key: K,
    callback: (elementClass: C, name: string, entry: NonNullable<ComponentMetadata[K]>[string]) => void,
  ): void {
    type Entry = NonNullable<ComponentMetadata[K]>[string];
    const entries = Object.entries(metadata[key] ?? {}) as [string, Entry][];
    for (const [name, entry] of entries) callback(elementClass, name, entry);
  }

  /** Runs when the element is constructed. Properties can be set from then on. */
  initializeBridge(element: BridgedElement, descriptor: ElementDescriptor): void {
    this.METADATA = this.GetMetadata(descriptor);
    this.State = CustomElementUtils.getElementState(element) as ElementState;
  }

  /** Runs at the first connection. Kinds read the element's attributes here. */
  InitializeElement(_element: BridgedElement): void {}

  /** Runs once the attributes are read. */
  PostCreate(element: BridgedElement): void {
    const isDue = element.hasAttribute('disabled') && !this._isDisabledAttributeRemoved;
    if (isDue && this.ShouldRemoveDisabled()) this._removeDisabledAttribute(element);
  }

  /** Whether the attribute "disabled" goes once the property has its value. */
  ShouldRemoveDisabled(): boolean {
    return false;
  }

  _removeDisabledAttribute(element: BridgedElement): void {
    this._isDisabledAttributeRemoved = true;
    element.removeAttribute('disabled');
  }

  /**
   * Creates the component, once bindings are applied and early property sets played back. Runs again each time the
   * element has come back into the page, where it finds the component that it made.
   */
  CreateComponent(_element: BridgedElement): unknown {
    return undefined;
  }

  /** Runs at once when an element that has its component is connected again. */
  HandleAttached(_element: BridgedElement): void {}

  HandleDetached(_element: BridgedElement): void {}

  /** Where children go that the page adds at the end. */
  _getContentElement(element: BridgedElement): Element {
    return element;
  }

  /** Whether what the page adds at either end belongs into the content, where `_insertChild` puts it. */
  _takesInChildren(): boolean {
    return false;
  }

  /** Inserts a node before one that may be among the element's children or where the component has moved them. */
  _insertChild(element: BridgedElement, node: Node, reference: Node | null): void {
    const place = reference?.parentNode ?? null;
    const parent = element.contains(place) ? place : this._getContentElement(element);
    Node.prototype.insertBefore.call(parent, node, reference);
  }

  /** What holds a child of the page: the element, or the part into which the component has put it. */
  _getParent(element: BridgedElement, _child: Node): Node {
    return element;
  }

  /**
   * Called after a virtual-DOM tree has added children, with all that it gives the element, in their order. The tree
   * names the place of a new one by a neighbour, which the component may have put elsewhere.
   */
  _orderChildren(_children: Node[]): void {}

  /** Called after a virtual-DOM tree has taken out children that it had given the element, or has changed their text. */
  _handleChangedChildren(_element: BridgedElement): void {}

  /** Called when a virtual-DOM tree is about to take the element out for good. */
  _handleDropped(_element: BridgedElement): void {}

  /** Runs for every observed attribute. Those that name properties are applied after it. */
  HandleAttributeChanged(
    _element: BridgedElement,
    _attribute: string,
    _oldValue: string | null,
    _newValue: string | null,
  ): void {}

  /** The record to hand to the component, with an accessor for each of the element's properties. */
  _createPropertiesObject(element: BridgedElement): PropertiesObject {
    const { _propsProto } = element.constructor as unknown as BridgedElementClass;
    return Object.create(_propsProto, { _BRIDGE: { value: this }, _ELEMENT: { value: element } });
  }

  /** Called by the element when it is connected. */
  _connect(element: BridgedElement): void {
    if (this.#hasComponent) this.HandleAttached(element);
    if (this.State.isComplete()) return;
    this.State.startCreationCycle();
    if (!this.State.isCreating()) return;
    if (!this.#isInitialized) this.#initialize(element);
    this.State.setCreateCallback(() => {
      this.PlaybackEarlyPropertySets(element);
      const component = this.CreateComponent(element);
      this.#hasComponent = true;
      return component;
    });
  }

  /** Called by the element when it is disconnected. */
  _disconnect(element: BridgedElement): void {
    if (this.State.isComplete()) this.State.resetCreationCycle();
    else this.State.pauseCreationCycle();
    this.HandleDetached(element);
  }

  /** Called by the element when an observed attribute changes. */
  _changeAttribute(
    element: BridgedElement,
    attribute: string,
    oldValue: string | null,
    newValue: string | null,
  ): void {
    this.HandleAttributeChanged(element, attribute, oldValue, newValue);
    // Until then the attributes wait to be read together.
    if (!this.#isInitialized) return;
    if (attribute === 'disabled' && newValue === null && this._isDisabledAttributeRemoved) return;
    const path = attributeToPropertyName(attribute);
    const metadata = MetadataUtils.getPropertyMetadata(path, this.METADATA.properties);
    if (!metadata || metadata.readOnly) return;
    const { dirtyProps } = this.State;
    const name = getTopLevelName(path);
    // An attribute that is set to its old text still replaces what was set on the property since.
    if (oldValue === newValue && !dirtyProps.has(name)) return;
    const value = parseAttributeValue(element, attribute, path, newValue, metadata);
    element.setProperty(path, value ?? undefined);
    dirtyProps.delete(name);
  }

  #initialize(element: BridgedElement): void {
    this.#isInitialized = true;
    try {
      this.InitializeElement(element);
      this.PostCreate(element);
    } catch (error) {
      this.State._updateComponentState(ComponentState.Incomplete);
      throw error;
    }
  }
}
