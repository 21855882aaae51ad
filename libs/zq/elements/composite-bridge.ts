import { Context } from 'zqs/zqcontext';
import type { PlainRecord } from 'zqs/zqcore-base';
import { type CompositeViewService, type PropertyTracker, services } from 'zqs/zqservices';
import {
  type BindingProviderMarks,
  CACHED_BINDING_PROVIDER,
  CHILD_BINDING_PROVIDER,
} from './binding-provider-type';
import type { BridgedElement, BridgedElementClass } from './bridged-element';
import { CustomElementUtils, orderGroups, relocatingSlots } from './custom-element-utils';
import { BaseCustomElementBridge, type PropertiesObject } from './element-bridge';
import { TorvikElementError } from './element-error';
import { ElementState } from './element-state';
import type { OwnProperties } from './element-types';
import { ElementUtils } from './element-utils';
import type { MethodMetadata, PropertyMetadata } from './metadata';
import type { PropertyChangeDetail } from './property-change';
import {
  _walkSubtree,
  findNodeBySubId,
  findSubIdByNode,
  type NodeMap,
  type SubIdLocator,
  type SubIdMap,
} from './sub-ids';
import { type ElementDescriptor, getElementDescriptor } from './zqcustomelement-registry';

/** The member that marks a composite element once its children are its view. */
export const __COMPOSITE_PROP = '__zq_composite';

/** The markup of a composite: HTML text, or nodes of which every element gets copies. */
export type CompositeView = string | DocumentFragment | Node[];

/** What a view model is constructed with. `P` are the component's props. */
export interface CompositeContext<P = PlainRecord> {
  element: HTMLElement;
  /** The element's properties, to read and write. */
  properties: PropertiesObject & OwnProperties<P>;
  props: Promise<PropertiesObject & OwnProperties<P>>;
  /** How many children stand in each slot. */
  slotCounts: Record<string, number>;
  /** An id unique within the page, to build the ids of the view from. */
  unique: string;
  /** The element's own id where it has one, else `unique`. */
  uniqueId: string;
}

export type ViewModelClass = new (context: never) => object;

/** The callbacks that a view model may have. */
export interface CompositeCallbacks {
  /** The element was connected. Called again each time it comes back into the document. */
  connected?(element: HTMLElement): void;
  bindingsApplied?(element: HTMLElement): void;
  propertyChanged?(detail: PropertyChangeDetail & { property: string }): void;
  /** The older name of `disconnected`, called before it. */
  detached?(element: HTMLElement): void;
  disconnected?(element: HTMLElement): void;
}

type Methods = Record<string, (...args: unknown[]) => unknown>;

/** The views that were registered as text. Each is parsed once, for all its elements. */
const parsedViews = new Map<string, DocumentFragment>();

function parseView(html: string): DocumentFragment {
  let content = parsedViews.get(html);
  if (!content) {
    const template = document.createElement('template');
    template.innerHTML = html;
    ({ content } = template);
    parsedViews.set(html, content);
  }
  return content;
}

function getBridge(element: Element): CompositeElementBridge {
  return CustomElementUtils.getElementBridge<CompositeElementBridge>(element) as CompositeElementBridge;
}

function getViewService(element: Element): CompositeViewService {
  if (services.compositeViews) return services.compositeViews;
  throw new TorvikElementError(element, "Composite elements need the module 'zqs/zqbindings'.");
}

/** Stands between a composite element and its component: a view, bound to a view model. */
export class CompositeElementBridge extends BaseCustomElementBridge {
  declare _PROPS: PropertiesObject;

  #viewModel?: object;
  #subIdMap?: SubIdMap;
  #nodeMap?: NodeMap;
  readonly #trackers = new Map<string, PropertyTracker>();
  #isDropped = false;

  /** Each method of the element calls one of the view model. */
  override DefineMethodCallback(
    elementClass: BridgedElementClass,
    name: string,
    metadata: MethodMetadata,
  ): void {
    Object.assign(elementClass.prototype, {
      [name](this: BridgedElement, ...args: unknown[]): unknown {
        return getBridge(this)
          ._getViewModel(this)
          [metadata.internalName ?? name](...args);
      },
    });
  }

  /** What the view reads of a property follows its changes. */
  override DefinePropertyCallback(
    elementClass: BridgedElementClass,
    name: string,
    metadata: PropertyMetadata,
  ): void {
    super.DefinePropertyCallback(elementClass, name, metadata);
    const accessor = Object.getOwnPropertyDescriptor(elementClass._propsProto, name);
    Object.defineProperty(elementClass._propsProto, name, {
      ...accessor,
      get(this: PropertiesObject) {
        (this._BRIDGE as CompositeElementBridge)._getPropertyTracker(name).read();
        return accessor?.get?.call(this);
      },
    });
  }

  override AddComponentMethods(elementClass: BridgedElementClass): void {
    super.AddComponentMethods(elementClass);
    Object.assign(elementClass.prototype, {
      getNodeBySubId(this: BridgedElement, locator: SubIdLocator): Node | null {
        return getBridge(this)._getNodeBySubId(locator);
      },
      getSubIdByNode(this: BridgedElement, node: Node): SubIdLocator | null {
        return getBridge(this)._getSubIdByNode(node);
      },
    });
  }

  override initializeBridge(element: BridgedElement, descriptor: ElementDescriptor): void {
    super.initializeBridge(element, descriptor);
    this._PROPS = this._createPropertiesObject(element);
  }

  override InitializeElement(element: BridgedElement): void {
    super.InitializeElement(element);
    BaseCustomElementBridge.__InitProperties(element, element);
  }

  /** Makes the view model and its view. The element keeps both for its whole life. */
  override CreateComponent(element: BridgedElement): void {
    if (this.#viewModel || this.#isGone(element)) return;
    const { view, viewModel } = getElementDescriptor(element.localName) as ElementDescriptor;
    const context = this.#createContext(element);
    const nodes = this._getDomNodes(view, element);
    this.#viewModel = new (viewModel as new (context: CompositeContext) => object)(context);
    this.#bindChildrenToView(element);
    this.#renderView(nodes, context);
    this.State.setRebindCallback(() => this.#renewView(this._getDomNodes(view, element), context));
    // A creation that was under way when the element left the document ends outside of it.
    if (element.isConnected) this.#callViewModel('connected', element);
    this.#callViewModel('bindingsApplied', element);
  }

  override HandleAttached(element: BridgedElement): void {
    super.HandleAttached(element);
    this.#callViewModel('connected', element);
  }

  override HandleDetached(element: BridgedElement): void {
    super.HandleDetached(element);
    this.#callViewModel('detached', element);
    this.#callViewModel('disconnected', element);
    this.#endViewWhenGone(element);
  }

  override _handleDropped(element: BridgedElement): void {
    this.#isDropped = true;
    this.#endViewWhenGone(element);
  }

  /** Children go to their slots, also those that come when the view is there. */
  override _insertChild(
    element: BridgedElement,
    node: Node & BindingProviderMarks,
    reference: Node | null,
  ): void {
    if (!this.#viewModel || !getViewService(element).isSlotChange(element, reference)) {
      super._insertChild(element, node, reference);
      return;
    }
    // The page binds it, not the view.
    node[CACHED_BINDING_PROVIDER] ??= this.State.getBindingProviderType();
    getViewService(element).insertSlotChild(element, node, reference);
  }

  override _orderChildren(children: Node[]): void {
    if (this.#viewModel) orderGroups(children, (child) => (child instanceof Element ? child.slot : ''));
  }

  override _handleChangedChildren(element: BridgedElement): void {
    if (this.#viewModel) getViewService(element).updateFallbacks(element);
  }

  override beforePropertyChangedEvent(
    _element: BridgedElement,
    property: string,
    detail: PropertyChangeDetail,
  ): void {
    this.#trackers.get(property)?.notify();
    this.#callViewModel('propertyChanged', { property, ...detail });
  }

  /** Has the view take the value of a property again. */
  __renewProperty(property: string): void {
    this.#trackers.get(property)?.notify();
  }

  _getViewModel(element: Element): Methods {
    if (this.#viewModel) return this.#viewModel as Methods;
    throw new TorvikElementError(element, 'Cannot access methods before element is upgraded.');
  }

  /** Nodes of its own for each element. Those of the registered view are only copied. */
  _getDomNodes(view: unknown, element: Element): Node[] {
    if (Array.isArray(view)) return view.map((node) => document.importNode(node, true));
    const content = typeof view === 'string' ? parseView(view) : view;
    if (content instanceof DocumentFragment) return [...document.importNode(content, true).childNodes];
    throw new TorvikElementError(
      element,
      'The composite View is not one of the following supported types: string, Array of DOM nodes, DocumentFragment',
    );
  }

  _getPropertyTracker(property: string): PropertyTracker {
    let tracker = this.#trackers.get(property);
    if (!tracker) {
      tracker = getViewService(this.State.Element).createTracker();
      this.#trackers.set(property, tracker);
    }
    return tracker;
  }

  /** The node that automation tools look for, or null where the view declares no such sub-id. */
  _getNodeBySubId(locator: SubIdLocator): Node | null {
    return findNodeBySubId(this.__GetSubIdMap(), locator);
  }

  _getSubIdByNode(node: Node): SubIdLocator | null {
    this.__GetSubIdMap();
    return findSubIdByNode(this.#nodeMap ?? new Map(), node);
  }

  /** The sub-ids of the view as it is when first asked for. */
  __GetSubIdMap(): SubIdMap {
    return this.#subIdMap ?? this._generateSubIdMap(this.State.Element);
  }

  _generateSubIdMap(element: Element): SubIdMap {
    const subIdMap: SubIdMap = new Map();
    const nodeMap: NodeMap = new Map();
    for (const child of element.children) _walkSubtree(subIdMap, nodeMap, child);
    this.#subIdMap = subIdMap;
    this.#nodeMap = nodeMap;
    return subIdMap;
  }

  #createContext(element: BridgedElement): CompositeContext {
    const slots = Object.entries(this.State.getSlotMap(true));
    const unique = ElementUtils.getUniqueId();
    return {
      element,
      properties: this._PROPS,
      props: Promise.resolve(this._PROPS),
      slotCounts: Object.fromEntries(slots.map(([name, nodes]) => [name, nodes.length])),
      unique,
      uniqueId: element.id || unique,
    };
  }

  #renderView(view: Node[], { element, properties, slotCounts, unique, uniqueId }: CompositeContext): void {
    const variables = {
      $properties: properties,
      $slotCounts: slotCounts,
      $unique: unique,
      $uniqueId: uniqueId,
    };
    const viewModel = this.#viewModel as object;
    relocatingSlots(() => getViewService(element).renderView(element, view, viewModel, variables));
  }

  /**
   * Puts a new view in place of one whose bindings have ended with those of the element. The element's own children
   * are in its place until they are bound.
   */
  #renewView(view: Node[], context: CompositeContext): void {
    const { element } = context;
    const resolve = Context.getContext(element)
      .getBusyContext()
      .addBusyState({ description: () => `${CustomElementUtils.getElementInfo(element)} renews its view.` });
    relocatingSlots(() => getViewService(element).removeView(element));
    queueMicrotask(() => {
      try {
        this.#subIdMap = undefined;
        this.#renderView(view, context);
        this.#callViewModel('bindingsApplied', element);
      } finally {
        resolve();
      }
    });
  }

  /** Whether the element has left the page and won't come back. Until it has left, it may still be seen. */
  #isGone(element: BridgedElement): boolean {
    return this.#isDropped && !element.isConnected;
  }

  /** The view may read what outlives the element, and nobody else ends its bindings. */
  #endViewWhenGone(element: BridgedElement): void {
    if (!this.#isDropped) return;
    // What a template has rendered is put back for a while after its tree has ended.
    queueMicrotask(() => {
      if (this.#viewModel && this.#isGone(element)) getViewService(element).endView(element);
    });
  }

  /**
   * What the element holds from now on is bound with the view, whatever binds the element itself. Its own children
   * keep the provider of the place where the page's author put them.
   */
  #bindChildrenToView(element: BridgedElement & BindingProviderMarks): void {
    for (const child of element.children) ElementState._walkBindingProviders(child);
    element[CHILD_BINDING_PROVIDER] = 'observable';
    Object.assign(element, { [__COMPOSITE_PROP]: true });
  }

  #callViewModel(callback: string, argument: unknown): void {
    if (!this.#viewModel) return;
    const element = this.State.Element;
    getViewService(element).invokeViewModelMethod(element, this.#viewModel, callback, [argument]);
  }
}
