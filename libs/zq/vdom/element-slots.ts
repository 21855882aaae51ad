import type { JSX } from 'preact';
import { BINDING_PROVIDER_ATTR, CONTEXT_ATTR } from 'zqs/zqattributes';
import type { PlainRecord } from 'zqs/zqcore-base';
import {
  type BindingProviderMarks,
  CACHED_BINDING_PROVIDER,
  type SlotMap,
  TorvikElementError,
} from 'zqs/zqcustomelement-utils';
import { services } from 'zqs/zqservices';
import { wrapBoundContent } from './bound-content';
import { ElementProps } from './element-props';
import { Parking } from './parking';
import { convertToVNode } from './slot-nodes';
import { type RenderFunction, VDomTemplate, type VDomTemplateElement } from './templates/vdom-template';
import type { TemplateBindingProvider } from './templates/zqvcomponent-template';
import { getTreeChildren } from './tree-children';
import { patchSlotParent, type SlotNode, ZQ_SLOT_REMOVE } from './zqvdom-patch';

function getSlotName(node: Node): string {
  return node instanceof Element ? (node.getAttribute('slot') ?? '') : '';
}

/**
 * Hands the element's own child nodes to its component: as nodes to place, or as functions that render a template.
 * Nodes that the component doesn't render are parked. Nodes that an enclosing tree adds or removes later change
 * the component's props.
 */
export abstract class ElementSlots extends ElementProps {
  /** The virtual nodes that stand for the nodes of all slots but template slots. */
  readonly #virtualNodes = new Map<Node, JSX.Element>();
  /** The slots that have got or lost nodes since the component was last rendered. */
  readonly #changedSlots = new Set<string>();
  /** Holds the nodes while the element is out of the page, so that an enclosing tree can still remove them. */
  #awayNodes?: DocumentFragment;

  appendChildHelper<T extends Node>(element: HTMLElement, node: T): T {
    return this.insertBeforeHelper(element, node, null);
  }

  insertBeforeHelper<T extends Node>(element: HTMLElement, node: T, reference: Node | null): T {
    const slotMap = this.state.getSlotMap();
    if (!slotMap) return Node.prototype.insertBefore.call(element, node, reference) as T;
    for (const child of node instanceof DocumentFragment ? [...node.childNodes] : [node]) {
      this.#insertSlotNode(slotMap, child, reference);
    }
    return node;
  }

  /** Takes the child nodes out of the element and gives the props that stand for them. */
  _removeAndConvertSlotsToProps(): PlainRecord {
    wrapBoundContent(this.element);
    const slotMap = this.state.getSlotMap(true);
    if (this.state.getBindingProviderType() === 'vdom') {
      // A text that is still empty belongs to the enclosing tree, which may fill it later.
      const defaultNodes = [...this.element.childNodes].filter((node) => getSlotName(node) === '');
      if (defaultNodes.length > 0) slotMap[''] = defaultNodes;
    }
    this.element.replaceChildren();
    const slotProps: PlainRecord = {};
    for (const [name, nodes] of Object.entries(slotMap)) {
      for (const node of nodes) this.#adopt(node);
      this.#assignSlot(slotProps, name, nodes);
    }
    return slotProps;
  }

  /**
   * Hands the component the slots that have changed. An enclosing tree names the places of its nodes by their
   * neighbours, which the component may have put elsewhere, so its nodes are brought into its order only here.
   */
  _updateSlotProps(): void {
    const slotMap = this.state.getSlotMap();
    if (!slotMap || this.#changedSlots.size === 0) return;
    const places = new Map(getTreeChildren(this.element).map((node, place) => [node, place]));
    const getPlace = (node: Node) => places.get(node) ?? places.size;
    for (const name of this.#changedSlots) {
      this.#changedSlots.delete(name);
      slotMap[name] = slotMap[name].toSorted((node, other) => getPlace(node) - getPlace(other));
      this.#assignSlot(this._props, name, slotMap[name]);
    }
  }

  /** Parks the slot nodes that the component's first render left out. */
  _parkUnrenderedNodes(): void {
    for (const node of Object.values(this.state.getSlotMap() ?? {}).flat()) {
      if (!node.parentNode) Parking.parkNode(node);
    }
  }

  /** Takes all slot nodes along when the element has left the page and its component has ended. */
  _disconnectSlots(): void {
    for (const node of Object.values(this.state.getSlotMap() ?? {}).flat()) {
      this.#followRemoval(node);
      this.#putAside(node);
    }
  }

  _reconnectSlots(slotMap: SlotMap): void {
    this.#awayNodes?.replaceChildren();
    Parking.reconnectNodes(slotMap);
  }

  /** @param containerPropName the prop that collects the element's dynamic slots, for one of these */
  _assignSlotProperty(
    slotProps: PlainRecord,
    propName: string,
    containerPropName: string | undefined,
    slotName: string,
    isTemplateSlot: boolean,
    slotNodes: Node[],
  ): void {
    const value = isTemplateSlot
      ? this.#getTemplateRenderer(propName, containerPropName, slotName, slotNodes[0])
      : slotNodes.map((node) => this.#getVirtualNode(node));
    this.#setSlotProp(slotProps, propName, containerPropName, value);
  }

  /** A change of what the template reads gives the component a new renderer, so that it sees a changed prop. */
  _getSlotRenderer(
    template: HTMLTemplateElement,
    slotProp: string,
    containerProp: string | undefined,
  ): RenderFunction {
    const provider = this.state.getBindingProvider() as TemplateBindingProvider | undefined;
    const replaceRenderer = () => {
      this.#setSlotProp(
        this._props,
        slotProp,
        containerProp,
        this._getSlotRenderer(template, slotProp, containerProp),
      );
      this._queueRender();
    };
    return (context) => {
      const engine = this.state.getTemplateEngine();
      if (!engine) throw new TorvikElementError(this.element, 'Unexpected call to render a template slot');
      return engine.execute(this.element, template, context, provider, provider && replaceRenderer);
    };
  }

  _handleSlotMount(node: Node): void {
    const show = () => services.components?.subtreeShown(node);
    if (node.isConnected) show();
    else queueMicrotask(show);
  }

  _handleSlotUnmount(node: Node): void {
    if (this.#virtualNodes.has(node)) this.#putAside(node);
  }

  /** Ends the bindings of unrendered slot nodes when those of the element have ended for good. */
  _handleBindingsDisposed(): void {
    const provider = this.state.getBindingProvider();
    queueMicrotask(() => {
      // An element that is still in the page has only got another view model.
      if (this.element.isConnected) return;
      this.#awayNodes?.replaceChildren();
      Parking.disposeNodes(this.state.getSlotMap() ?? {}, (node) => provider?.__CleanNode(node));
    });
  }

  /** Parks a node that the component doesn't render, unless the element itself has left the page. */
  #putAside(node: Node): void {
    if (this.element.isConnected) {
      Parking.parkNode(node);
      return;
    }
    if (!this.#awayNodes) {
      this.#awayNodes = document.createDocumentFragment();
      patchSlotParent(this.#awayNodes);
    }
    this.#awayNodes.append(node);
  }

  #insertSlotNode(slotMap: SlotMap, node: Node, reference: Node | null): void {
    const isNew = !this.#removeFromSlot(slotMap, node);
    const name = getSlotName(node);
    const nodes = slotMap[name] ?? [];
    const index = reference ? nodes.indexOf(reference) : -1;
    slotMap[name] = nodes.toSpliced(index < 0 ? nodes.length : index, 0, node);
    this.#changedSlots.add(name);
    if (isNew) {
      this.#adopt(node);
      this.#putAside(node);
    }
    this._queueRender();
  }

  /** The enclosing tree or the page has removed the node. */
  #releaseSlotNode(node: SlotNode & ChildNode): void {
    node.remove();
    delete node[ZQ_SLOT_REMOVE];
    this.#virtualNodes.delete(node);
    this.#removeFromSlot(this.state.getSlotMap() ?? {}, node);
    this._queueRender();
  }

  /** Answers whether the node was in a slot. */
  #removeFromSlot(slotMap: SlotMap, node: Node): boolean {
    const slot = Object.entries(slotMap).find(([, nodes]) => nodes.includes(node));
    if (!slot) return false;
    const [name, nodes] = slot;
    slotMap[name] = nodes.filter((other) => other !== node);
    this.#changedSlots.add(name);
    return true;
  }

  /** Slot content keeps the binding of the markup that it comes from, wherever the component puts it. */
  #adopt(node: Node & BindingProviderMarks): void {
    if (!(node instanceof Element && node.hasAttribute(BINDING_PROVIDER_ATTR))) {
      node[CACHED_BINDING_PROVIDER] ??= this.state.getBindingProviderType();
    }
    const hasOwnBusyContext = this.metadata.slots?.[getSlotName(node)]?.implicitBusyContext;
    if (hasOwnBusyContext && node instanceof Element) node.setAttribute(CONTEXT_ATTR, '');
    this.#followRemoval(node);
  }

  #followRemoval(node: SlotNode): void {
    node[ZQ_SLOT_REMOVE] = () => this.#releaseSlotNode(node as SlotNode & ChildNode);
  }

  /** Sets the prop of a slot. Content that the component has no slot for is left out. */
  #assignSlot(slotProps: PlainRecord, name: string, nodes: Node[]): void {
    const { slots = {}, extension } = this.metadata;
    const dynamicSlot = extension?._DYNAMIC_SLOT;
    const isDeclared = name === '' || Object.hasOwn(slots, name);
    if (!isDeclared && !dynamicSlot) return;
    const propName = name || 'children';
    const container = isDeclared ? undefined : dynamicSlot?.prop;
    const isTemplateSlot = Boolean(isDeclared ? slots[name]?.data : dynamicSlot?.isTemplate);
    if (nodes.length === 0) this.#setSlotProp(slotProps, propName, container, undefined);
    else this._assignSlotProperty(slotProps, propName, container, name, isTemplateSlot, nodes);
  }

  #setSlotProp(slotProps: PlainRecord, name: string, container: string | undefined, value: unknown): void {
    if (container) slotProps[container] = { ...(slotProps[container] as PlainRecord), [name]: value };
    else slotProps[name] = value;
  }

  #getTemplateRenderer(
    propName: string,
    containerPropName: string | undefined,
    slotName: string,
    template: Node,
  ): RenderFunction {
    if (!(template instanceof HTMLTemplateElement)) {
      throw new TorvikElementError(
        this.element,
        `Slot content for template slot ${slotName} must be a template element.`,
      );
    }
    const { render } = template as VDomTemplateElement;
    if (!render) return this._getSlotRenderer(template, propName, containerPropName);
    VDomTemplate.extendTemplate(template, VDomTemplate._ROW_CACHE_FACTORY, (newRenderer) => {
      this.#setSlotProp(this._props, propName, containerPropName, newRenderer);
      this._queueRender();
    });
    return render;
  }

  #getVirtualNode(node: Node): JSX.Element {
    let virtualNode = this.#virtualNodes.get(node);
    if (!virtualNode) {
      virtualNode = convertToVNode(
        this.element,
        node,
        (mounted) => this._handleSlotMount(mounted),
        (unmounted) => this._handleSlotUnmount(unmounted),
        (removed) => this.#releaseSlotNode(removed as ChildNode),
      );
      this.#virtualNodes.set(node, virtualNode);
    }
    return virtualNode;
  }
}
