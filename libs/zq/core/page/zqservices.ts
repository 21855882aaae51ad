/**
 * What the lower layers ask of higher ones. Each member is absent until the module that offers it has loaded,
 * and whoever asks must have an answer for that case.
 */
export interface Services {
  /** Delivers the component changes that the binding layer holds back for its next delivery. */
  deliverBindingUpdates(): void;
  /** Resolves once the component changes that the binding layer holds back have been applied. */
  whenBindingUpdatesDelivered(): Promise<void>;
  getBindingLibraryVersion(): string;
  /** The metadata of the element registered under a tag name, in lower case. */
  getElementMetadata(tagName: string): ElementSlots | undefined;
  /** The life-cycle state of a toolkit element. */
  getElementState(element: Element): ElementBindingState | undefined;
  /** Whether a field shows an entry in place of its value: half typed, still being checked, or refused. */
  hasEntry(field: Element): boolean;
  /** Has the field in which people type tell what they have entered, as if they had left it, if it is inside an element. */
  tellEntry(place: Element): void;
  /** Whether the user of a field has gone on from it, counting on something that is still being looked up. */
  isAwaited(field: Element): boolean;
  /** Whether a field, or one inside an element, shows what people have typed or seen refused, and keeps that for now. */
  keepsEntry(field: Element): boolean;
  /** Whether an element has a field inside whose entry may go when the page gives its value again. */
  hasLostEntry(element: Element): boolean;
  /** Tells a field that its page gives its value again, which shows a little later. */
  noteValue(field: Element): void;
  /** Tells that a field is changing what may say which record shows. */
  noteRecordChoice(field: Element): void;
  /** Whether a field itself says that something is wrong with it, and not only its page. */
  showsOwnError(field: Element): boolean;
  popups: PopupsService;
  components: ComponentsService;
  compositeViews: CompositeViewService;
  localeData: LocaleDataService;
  timezoneData: TimezoneDataService;
}

/** Takes the facts of a locale at each switch. */
export interface LocaleDataService {
  __updateBundle(elements: object): void;
}

/** Takes the names of time zones at each switch, after the other facts. */
export interface TimezoneDataService {
  /** What follows the locale in the ids of the bundles to load. */
  __getBundleNames(): string[];
  __mergeIntoLocaleElements(names: object): void;
}

export interface ElementSlots {
  slots?: Record<string, { implicitBusyContext?: boolean } | undefined>;
}

export interface ElementBindingState {
  getBindingProviderType(): string;
  getUseObservablesFlag?(): boolean;
}

/** What floats above the page. */
export interface PopupsService {
  /** The layers of the open popups, in their order; the first element child of each is the popup. */
  findOpenPopups(): JQuery[];
  /** The layers of the open virtual-DOM popups. */
  findOpenVPopups(): HTMLElement[];
  isOpen(popup: JQuery): boolean;
  /** The element that hosts the floating content of a virtual-DOM element. */
  getLayerHost(element: HTMLElement): HTMLElement;
  /** Opens a host for a single floating surface. Popups that are opened from the surface stand above it. */
  openLayerHost(modality: 'modal' | 'modeless', launcher?: HTMLElement): HTMLElement;
  closeLayerHost(host: HTMLElement): void;
  /** The element that stands where an open popup stood; nothing for a node that is no open popup. */
  getPlaceholder(popup: Node): Element | undefined;
  /** Keeps the page from scrolling until every holder has let go. */
  lockScrolling(holder: object): void;
  unlockScrolling(holder: object): void;
  /** Hides from assistive technology all that lies behind an element, until the function that it gives is called. */
  hideBackground(front: Element): () => void;
  /** Whether no modal layer covers the element. */
  isAboveTopModalLayer(element: Element): boolean;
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
  /** Shows in each slot what the view itself has for it, but only while no child shows anything there. */
  updateFallbacks(element: Element): void;
  /** Ends the bindings of a view, and leaves those of the element's own children alone. */
  endView(element: HTMLElement): void;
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
