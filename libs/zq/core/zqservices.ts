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
  /** Tells the components of a subtree that it is hidden, shown, attached or detached. */
  subtreeHidden(node: Element): void;
  subtreeShown(node: Element): void;
  subtreeAttached(node: Element): void;
  subtreeDetached(node: Element): void;
}

export const services: Partial<Services> = {};
