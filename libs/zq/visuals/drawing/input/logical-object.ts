import type { LumoKeyboardEvent, LumoMouseEvent } from '../events/event-wrappers';
import type { Point } from '../geometry/point';
import type { Rectangle } from '../geometry/rectangle';
import type { Displayable } from '../scene/displayable';
import type { TipContent } from '../tooltips/tip-content';

/** Something that there is more to say of than what is drawn. */
export interface LumoTooltipSource {
  /**
   * The values of the object, which come before its plain tip.
   * @param x of the pointer on the stage, as is `y`
   * @returns true when the tip's element holds them already
   */
  getDatatip(target: Displayable | null, x: number, y: number): TipContent | true | null | undefined;
  getTooltip(target: Displayable | null, x: number, y: number): string | null | undefined;
  /** Of the tip's border. */
  getDatatipColor(): string | null | undefined;
}

/** Something that the keyboard can be at. */
export interface LumoKeyboardNavigable {
  /** Where the keyboard goes by this event: the object itself for a click, a neighbour for an arrow key, or nowhere. */
  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoKeyboardNavigable | null | undefined;
  /** On the stage, without rings around the object. */
  getKeyboardBoundingBox(target?: Displayable | null): Rectangle;
  getTargetElem(): Element | null;
  showKeyboardFocusEffect(): void;
  hideKeyboardFocusEffect(): void;
  isShowingKeyboardFocusEffect(): boolean;
  /** On the stage. Without it, the tip appears at the middle of the box. */
  getKeyboardTooltipLocation?(): Point;
}

/** Something that can be dragged to elsewhere. */
export interface LumoDraggable {
  /** What is dragged, or nothing when the object stays. */
  getDragTransferable(x: number, y: number): unknown;
  /** What the picture under the pointer shows. */
  getDragFeedback(x: number, y: number): Displayable | readonly Displayable[] | null | undefined;
  /** Puts back what was changed for the picture. */
  afterDragOverFeedback(feedback: Displayable | readonly Displayable[]): void;
}

/** Something that the user can select. */
export interface LumoSelectable {
  isSelectable(): boolean;
  isSelected(): boolean;
  /** @param isInitial for a selection that nobody makes just now, and that nothing needs to call attention to */
  setSelected(selected: boolean, isInitial?: boolean): void;
  getId(): unknown;
  /** Whether a click on the object leaves the selection alone. */
  isUnrelatedToSelection?(): boolean;
  showHoverEffect?(): void;
  hideHoverEffect?(): void;
}

/** Something that belongs to categories, by which it is highlighted together with others. */
export interface LumoCategorical {
  getCategories(): readonly unknown[] | null | undefined;
  /** Replaces the dimming of its displayables. */
  highlight?(isDimmed: boolean, alpha: number): void;
}

interface LumoDrawn {
  getAriaLabel(): string | null | undefined;
  getDisplayable(): Displayable | null | undefined;
  getDisplayables(): readonly Displayable[] | null | undefined;
}

/** What the application takes for one item, however many displayables draw it. It does as much of this as it can. */
export type LogicalObject = Partial<
  LumoTooltipSource & LumoKeyboardNavigable & LumoDraggable & LumoSelectable & LumoCategorical & LumoDrawn
>;

/** Whether the user can select the object now. */
export function isSelectable(object?: LogicalObject | null): object is LogicalObject & LumoSelectable {
  return object?.isSelectable?.() === true;
}

/** What draws the object, or nothing when it doesn't tell. */
export function findDisplayable(object: LogicalObject): Displayable | null {
  return object.getDisplayable?.() ?? object.getDisplayables?.()?.[0] ?? null;
}
