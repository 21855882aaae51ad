import type { PlainRecord } from 'zqs/zqcore-base';
import {
  BaseCustomElementBridge,
  type BridgedElement,
  type BridgedElementClass,
  type MetadataFor,
  type OwnProperties,
  type PropertiesObject,
  type PropertyChangeDetail,
  registerBridgedElement,
} from 'zqs/zqcustomelement';
import type { ElementDescriptor } from 'zqs/zqcustomelement-registry';
import {
  CustomElementUtils,
  ElementState,
  ElementUtils,
  orderGroups,
  relocatingSlots,
} from 'zqs/zqcustomelement-utils';
import type { MetadataExtension, MethodMetadata, PropertyMetadata } from 'zqs/zqmetadatautils';
import type { SubIdLocator } from './base-component';
import { Components } from './components';

/** What an implementation class is constructed with. `P` are the component's props. */
export interface DefinitionalElementContext<P = PlainRecord> {
  element: HTMLElement;
  /** The element's properties. What the implementation sets here counts as its own change. */
  props: OwnProperties<P> & {
    setProperty(path: string, value: unknown): void;
    getProperty(path: string): unknown;
  };
  /** Unique in the page, for the ids of inner parts. */
  unique: string;
  /** The element's id where it has one, else `unique`. */
  uniqueId: string;
}

/** What stands behind a definitional element. Its further methods are the element's, as the metadata lists them. */
export interface DefinitionalImplementation {
  /** Builds the DOM that stays. */
  createDOM?(): void;
  /** Renders the element as its properties now say. */
  updateDOM?(): void;
  /**
   * Renders one change. Unless it answers true, `updateDOM` follows.
   * @param path the property's name, or the dotted path of the sub-property that changed
   */
  handlePropertyChanged?(path: string, value: unknown): boolean;
  /** The element is in the page: after its first render, and each time that it comes back. */
  connected?(): void;
  /** The element has left the page, and may come back. What `connected` began outside of it ends here. */
  disconnected?(): void;
  /** Where content goes that a virtual-DOM tree adds later at the end, if not into the element itself. */
  getContentElement?(): Element;
}

interface ImplementationClass {
  new (context: DefinitionalElementContext): DefinitionalImplementation;
  /** Defaults that depend on where the element stands, such as on the theme. They come before the metadata's. */
  getDynamicDefaults?(element: Element): PlainRecord;
}

type Methods = Record<string, (...args: unknown[]) => unknown>;

/**
 * Backs a custom element with an instance of its implementation class, which renders into the element. Elements
 * without such a class only hold properties for their parent.
 */
export class DefinitionalElementBridge extends BaseCustomElementBridge {
  declare _PROPS_PROXY: PropertiesObject & DefinitionalElementContext['props'];
  /** Made once for the element's whole life. */
  declare _INSTANCE?: DefinitionalImplementation;

  static register<T extends string>(tagName: T, descriptor: ElementDescriptor<MetadataFor<T>>): void {
    registerBridgedElement(tagName, { descriptor, stateClass: ElementState }, DefinitionalElementBridge);
  }

  get _EXTENSION(): MetadataExtension {
    return this.METADATA.extension ?? {};
  }

  override beforePropertyChangedEvent(
    _element: BridgedElement,
    property: string,
    { subproperty, value }: PropertyChangeDetail,
  ): void {
    if (subproperty) this._partialRender(subproperty.path, subproperty.value);
    else this._partialRender(property, value);
  }

  override AddComponentMethods({ prototype, _propsProto }: BridgedElementClass): void {
    Object.assign(prototype, {
      refresh(this: BridgedElement) {
        CustomElementUtils.getElementBridge<DefinitionalElementBridge>(this)?._fullRender();
      },
      // These elements have no parts that tests and automation could name.
      getNodeBySubId(this: BridgedElement, locator?: SubIdLocator | null) {
        return locator ? null : this;
      },
      getSubIdByNode: () => null,
    });
    Object.assign(_propsProto, {
      setProperty(this: PropertiesObject, path: string, value: unknown) {
        this._BRIDGE.SetProperty(this._ELEMENT, path, value, this, false);
      },
      getProperty(this: PropertiesObject, path: string) {
        return this._BRIDGE.GetProperty(this._ELEMENT, path, this);
      },
    });
  }

  override DefineMethodCallback(
    { prototype }: BridgedElementClass,
    name: string,
    { internalName = name }: MethodMetadata,
  ): void {
    (prototype as unknown as Methods)[name] = function (this: BridgedElement, ...args) {
      const bridge = CustomElementUtils.getElementBridge<DefinitionalElementBridge>(this);
      return (bridge?._INSTANCE as Methods | undefined)?.[internalName](...args);
    };
  }

  override initializeBridge(element: BridgedElement, descriptor: ElementDescriptor): void {
    super.initializeBridge(element, descriptor);
    this._PROPS_PROXY = this._createPropertiesObject(element) as typeof this._PROPS_PROXY;
  }

  override InitializeElement(element: BridgedElement): void {
    super.InitializeElement(element);
    if (this._EXTENSION._CONTROLS_SUBTREE_HIDDEN) Components.markPendingSubtreeHidden(element);
    BaseCustomElementBridge.__InitProperties(element, element);
  }

  override CreateComponent(element: BridgedElement): void {
    if (this._EXTENSION._CONTROLS_SUBTREE_HIDDEN) Components.unmarkPendingSubtreeHidden(element);
    const Implementation = this._EXTENSION._CONSTRUCTOR as ImplementationClass | undefined;
    if (this._INSTANCE || !Implementation) return;
    const unique = ElementUtils.getUniqueId();
    const context = { element, props: this._PROPS_PROXY, unique, uniqueId: element.id || unique };
    const instance = new Implementation(context);
    instance.createDOM?.();
    // Only now, so that no change is rendered into half of the DOM.
    this._INSTANCE = instance;
    this._fullRender();
    // Bindings can take so long that the element is gone again.
    if (element.isConnected) instance.connected?.();
  }

  override HandleAttached(element: BridgedElement): void {
    super.HandleAttached(element);
    this._INSTANCE?.connected?.();
  }

  override HandleDetached(element: BridgedElement): void {
    super.HandleDetached(element);
    this._INSTANCE?.disconnected?.();
  }

  override _getContentElement(element: BridgedElement): Element {
    return this._INSTANCE?.getContentElement?.() ?? element;
  }

  override _orderChildren(children: Node[]): void {
    if (this._INSTANCE?.getContentElement) orderGroups(children, ({ parentNode }) => parentNode);
  }

  _fullRender(): void {
    relocatingSlots(() => this._INSTANCE?.updateDOM?.());
  }

  _partialRender(path: string, value: unknown): void {
    if (!this._INSTANCE?.handlePropertyChanged?.(path, value)) this._fullRender();
  }

  override _getDefaultValue(property: string, metadata: PropertyMetadata): unknown {
    const Implementation = this._EXTENSION._CONSTRUCTOR as ImplementationClass | undefined;
    return (
      Implementation?.getDynamicDefaults?.(this.State.Element)[property] ??
      super._getDefaultValue(property, metadata)
    );
  }
}
