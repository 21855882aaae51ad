/**
 * What the lower layers ask of higher ones. Each member is absent until the module that offers it has loaded,
 * and whoever asks must have an answer for that case.
 */
export interface Services {
  /** Delivers the component changes that the binding layer holds back for its next delivery. */
  deliverBindingUpdates(): void;
  /** The metadata of the element registered under a tag name, in lower case. */
  getElementMetadata(tagName: string): ElementSlots | undefined;
  /** The life-cycle state of a toolkit element. */
  getElementState(element: Element): ElementBindingState | undefined;
  popups: PopupService;
  components: ComponentsService;
  compositeViews: CompositeViewService;
  /** A key set that holds no key, for keeping track of expanded rows. */
  createExpandedKeySet(): ExpandedKeySet;
}

/** Its operations leave it as it is, and give the resulting set. */
export interface ExpandedKeySet<K = unknown> {
  add(keys: Iterable<K>): ExpandedKeySet<K>;
  addAll(): ExpandedKeySet<K>;
  clear(): ExpandedKeySet<K>;
  delete(keys: Iterable<K>): ExpandedKeySet<K>;
}

export interface ElementSlots {
  slots?: Record<string, { implicitBusyContext?: boolean } | undefined>;
}

export interface ElementBindingState {
  getBindingProviderType(): string;
  getUseObservablesFlag?(): boolean;
}

export interface PopupService {
  /** The layers of the open popups, in their order; the first element child of each is the popup. */
  findOpenPopups(): JQuery[];
  /** The layers of the open virtual-DOM popups. */
  findOpenVPopups(): HTMLElement[];
  isOpen(popup: JQuery): boolean;
  /** The element that hosts the floating content of a virtual-DOM element. */
  getLayerHost(element: HTMLElement): HTMLElement;
}

export interface ComponentsService {
  /** The function that calls the named widget on the element, or else the first one created there. */
  __GetWidgetConstructor(element: Element, widgetName?: string): WidgetFunction | null;
  /** Tells the components of a subtree that it is hidden, shown, attached or detached. */
  subtreeHidden(node: Node): void;
  subtreeShown(node: Node): void;
  subtreeAttached(node: Node): void;
  subtreeDetached(node: Node): void;
}

/** Calls a widget: with "option", "instance", "widget" or the name of one of its methods, and arguments. */
export type WidgetFunction = (method: string, ...args: unknown[]) => unknown;

/** Binds the views of composite elements. */
export interface CompositeViewService {
  /**
   * Binds the view to the view model and puts it into the element. The element's own children go to the view's slots.
   * @param variables further names for the expressions of the view
   */
  renderView(element: HTMLElement, view: Node[], viewModel: object, variables: Record<string, unknown>): void;
  /** Whether a node that is inserted there is a child for a slot, and no part of the view. */
  isSlotChange(element: Element, reference: Node | null): boolean;
  insertSlotChild(element: Element, child: Node, reference: Node | null): void;
  /** Takes a view away whose bindings have ended, and gives the element its own children back. */
  removeView(element: HTMLElement): void;
  /** Calls a callback of the view model, if it has one of that name. */
  invokeViewModelMethod(
    element: Element,
    viewModel: object | undefined,
    name: string,
    args: unknown[],
  ): unknown;
  createTracker(): PropertyTracker;
}

/** Lets the bindings of a view depend on a property of its composite. */
export interface PropertyTracker {
  /** Makes the binding that is being evaluated depend on the property. */
  read(): void;
  /** Updates the bindings that have read the property. */
  notify(): void;
}

export const services: Partial<Services> = {};
