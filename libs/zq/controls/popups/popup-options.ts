import type { AnyPosition } from './position/position';

/** A single element, as it is or in a collection of the DOM utility library. */
export type ElementOrCollection = HTMLElement | JQuery<HTMLElement>;

export function toElement(target: ElementOrCollection): HTMLElement;
export function toElement(target?: ElementOrCollection | null): HTMLElement | undefined;
export function toElement(target?: ElementOrCollection | null): HTMLElement | undefined {
  return target instanceof Element ? target : target?.[0];
}

/** The members of `PopupOptions`. */
export const OPTION = {
  POPUP: 'popup',
  LAUNCHER: 'launcher',
  POSITION: 'position',
  EVENTS: 'events',
  MODALITY: 'modality',
  LAYER_SELECTORS: 'layerSelectors',
  LAYER_LEVEL: 'layerLevel',
  CUSTOM_ELEMENT: 'customElement',
  CONTEXT: 'context',
} as const;

/** The members of `PopupEvents`. */
export const EVENT = {
  POPUP_BEFORE_OPEN: 'beforeOpen',
  POPUP_AFTER_OPEN: 'afterOpen',
  POPUP_BEFORE_CLOSE: 'beforeClose',
  POPUP_AFTER_CLOSE: 'afterClose',
  POPUP_CLOSE: 'close',
  POPUP_REMOVE: 'remove',
  POPUP_REFRESH: 'refresh',
  POPUP_AUTODISMISS: 'autoDismiss',
} as const;

export const MODALITY = { MODAL: 'modal', MODELESS: 'modeless' } as const;
export const LAYER_LEVEL = { TOP_LEVEL: 'topLevel', NEAREST_ANCESTOR: 'nearestAncestor' } as const;

export type Modality = (typeof MODALITY)[keyof typeof MODALITY];
export type LayerLevel = (typeof LAYER_LEVEL)[keyof typeof LAYER_LEVEL];

/** What a popup is opened, changed and closed with. Its callbacks get the record of the call that caused them. */
export interface PopupOptions {
  /** The root of what floats. */
  popup: ElementOrCollection;
  /** What opened the popup. It stacks above the popup that holds its launcher, and closes with it. */
  launcher?: ElementOrCollection | null;
  position?: AnyPosition;
  events?: PopupEvents;
  /** A modal popup covers all that lies behind it. */
  modality?: Modality;
  /** Whether the focus stays where it is when a modal popup opens. Otherwise its layer has it until the popup takes it. */
  leavesFocus?: boolean;
  /** Class names for the popup's layer, separated by blanks. */
  layerSelectors?: string;
  /** "topLevel" puts the popup above all others, whatever its launcher. */
  layerLevel?: LayerLevel;
  /** Whether the popup is a custom element. */
  customElement?: boolean;
  /** Handed to the callbacks as it is. */
  context?: unknown;
}

/** What the owner of a popup is called back for. */
export interface PopupEvents {
  /**
   * Shows and places the popup, which stands in its layer by now. A promise puts off the end of opening. Without
   * this callback the popup is shown at its position.
   */
  beforeOpen?(options: PopupOptions): unknown;
  afterOpen?(options: PopupOptions): void;
  /** Hides the popup, still in its layer. A promise puts off the end of closing. */
  beforeClose?(options: PopupOptions): unknown;
  /** The popup is back in its place. */
  afterClose?(options: PopupOptions): void;
  /** The popup must close at once, by `closeImplicitly`: the one around it closes, or it was taken out of the page. */
  close?(): void;
  /** The place to which the popup belongs has left the page. The popup must close at once. */
  remove?(): void;
  /** What the popup stands at may have moved. */
  refresh?(...args: unknown[]): void;
  /** The user pressed, tapped or focused something, in the popup or outside. */
  autoDismiss?(event: Event): void;
}
