import { setElementBridge, takeOverValues } from './custom-element-utils';
import { BaseCustomElementBridge } from './element-bridge';
import {
  type ElementDescriptor,
  type ElementRegistration,
  registerElement,
} from './zqcustomelement-registry';

export type BridgeClass = new () => BaseCustomElementBridge;

/** The class of one tag, as the hooks of the bridges that define its members see it. */
export interface BridgedElementClass extends Function {
  readonly prototype: BridgedElement;
  /** The accessors through which a component reads and writes its own element's properties. */
  readonly _propsProto: object;
}

/** A toolkit element backed by a bridge, which stands between it and its component. */
export abstract class BridgedElement extends HTMLElement {
  readonly #bridge: BaseCustomElementBridge;

  constructor(bridgeClass: BridgeClass, descriptor: ElementDescriptor) {
    super();
    this.#bridge = new bridgeClass();
    setElementBridge(this, this.#bridge);
    this.#bridge.initializeBridge(this, descriptor);
    takeOverValues(this, this.#bridge.METADATA.properties);
  }

  connectedCallback(): void {
    // The reaction may come after the element has left the document again.
    if (this.isConnected) this.#bridge._connect(this);
  }

  disconnectedCallback(): void {
    this.#bridge._disconnect(this);
  }

  attributeChangedCallback(name: string, oldValue: string | null, newValue: string | null): void {
    this.#bridge._changeAttribute(this, name, oldValue, newValue);
  }

  /** A virtual-DOM tree that renders the element's children goes on where the component has moved them. */
  override insertBefore<T extends Node>(node: T, reference: Node | null): T {
    this.#bridge._insertChild(this, node, reference);
    this.#bridge._hasNewChildren = true;
    return node;
  }

  /** Some components keep their content in a part of its own, and what the page adds later goes there, too. */
  override append(...nodes: (Node | string)[]): void {
    if (!this.#bridge._takesInChildren()) super.append(...nodes);
    else for (const node of toSingleNodes(nodes)) this.insertBefore(node, null);
  }

  override appendChild<T extends Node>(node: T): T {
    // What is no node gets the error of any element.
    if (!this.#bridge._takesInChildren() || !isNode(node)) return super.appendChild(node);
    this.append(node);
    return node;
  }

  override prepend(...nodes: (Node | string)[]): void {
    if (!this.#bridge._takesInChildren()) super.prepend(...nodes);
    else for (const node of toSingleNodes(nodes).reverse()) this.insertBefore(node, this.firstChild);
  }

  override removeChild<T extends Node>(child: T): T {
    return Node.prototype.removeChild.call(this.#bridge._getParent(this, child), child) as T;
  }

  override replaceChild<T extends Node>(node: Node, child: T): T {
    return Node.prototype.replaceChild.call(this.#bridge._getParent(this, child), node, child) as T;
  }

  /** Reads a property or, by its dotted path, a sub-property. */
  getProperty(path: string): unknown {
    return this.#bridge.GetProperty(this, path, this);
  }

  /** Sets a property or, by its dotted path, a sub-property. */
  setProperty(path: string, value: unknown): void {
    if (this.#bridge.SaveEarlyPropertySet(this, path, value)) return;
    this.#bridge.SetProperty(this, path, value, this, true);
  }

  /** Sets several properties. Those without a dot reach the component together. */
  setProperties(values: Record<string, unknown>): void {
    this.#bridge._setProperties(this, values);
  }
}

function isNode(value: unknown): value is Node {
  return Boolean((value as Node | null)?.nodeType);
}

/** Each child of a fragment may have a slot of its own. What is no node becomes a text. */
function toSingleNodes(nodes: (Node | string)[]): Node[] {
  return nodes.flatMap((node) => {
    if (!isNode(node)) return new Text(String(node));
    return node instanceof DocumentFragment ? [...node.childNodes] : node;
  });
}

/** Makes the element class of a tag from its metadata and registers it. Its elements get bridges of that class. */
export function registerBridgedElement(
  tagName: string,
  registration: ElementRegistration,
  bridgeClass: BridgeClass,
): void {
  const declared = registration.descriptor.metadata;
  const metadata = BaseCustomElementBridge.__ProcessEventListeners(declared);
  const descriptor = { ...registration.descriptor, metadata };
  const definer = new bridgeClass();

  class RegisteredElement extends BridgedElement {
    static readonly _propsProto = {};
    static readonly observedAttributes = definer.GetAttributes(declared);

    constructor() {
      super(bridgeClass, descriptor);
    }
  }

  const { _enumerateMetadataForKey } = BaseCustomElementBridge;
  _enumerateMetadataForKey(RegisteredElement, metadata, 'methods', (elementClass, name, method) => {
    // Metadata also lists the methods that every element has.
    if (Object.hasOwn(BridgedElement.prototype, name)) return;
    definer.DefineMethodCallback(elementClass, name, method);
  });
  _enumerateMetadataForKey(RegisteredElement, metadata, 'properties', (elementClass, name, property) =>
    definer.DefinePropertyCallback(elementClass, name, property),
  );
  definer.AddComponentMethods(RegisteredElement);
  registerElement(tagName, { ...registration, descriptor }, RegisteredElement);
}
