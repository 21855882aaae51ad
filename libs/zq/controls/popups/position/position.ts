/** A point of the popup or of its target. "start" and "end" follow the reading direction. */
export interface Alignment {
  horizontal?: 'start' | 'end' | 'left' | 'center' | 'right';
  vertical?: 'top' | 'center' | 'bottom';
}

/** Pixels, to the right and down. */
export interface Point {
  x?: number;
  y?: number;
}

/** What a popup does when it would leave the visible part of the page. */
export type Collision = 'none' | 'flip' | 'fit' | 'flipfit' | 'flipcenter';

/** Values for the style of a popup, in pixels. */
export interface Place {
  left: number;
  top: number;
}

/** Moves a popup in place of the toolkit. */
export type Using = (place: Place, feedback: PositionFeedback) => void;

/** Where a popup and its target stand. */
export interface PositionFeedback {
  target: PositionedBox;
  element: PositionedBox;
  /** The side of the popup that is at the target. */
  horizontal: 'left' | 'center' | 'right';
  vertical: 'top' | 'middle' | 'bottom';
}

/** In pixels of the page. */
export interface PositionedBox {
  element: JQuery;
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Where a popup stands, as components keep it in their options. */
export interface PopupPosition {
  /** The point of the popup that goes to the point `at` of its target. */
  my?: Alignment;
  at?: Alignment;
  offset?: Point;
  /** The target: a selector, "window", or a point of the page. */
  of?: string | Point | null;
  collision?: Collision;
  using?: Using;
}

/**
 * The same in words, such as "start top" or "end+10 bottom". "<" and ">" in place of the signs mean towards the start
 * and towards the end.
 */
export interface StringPosition {
  my?: string;
  at?: string;
  offset?: Point;
  /** Also an element, a collection, the window, or an event, at whose point the popup is to stand. */
  of?: unknown;
  collision?: string;
  using?: Using;
}

export type AnyPosition = PopupPosition | StringPosition;
