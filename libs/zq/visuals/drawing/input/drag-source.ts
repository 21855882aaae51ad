import { Point } from '../geometry/point';
import { DRAG_FEEDBACK_MARGIN, getDragFeedbackBounds } from '../page/drag-feedback';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import type { LogicalObject } from './logical-object';

export const DragAndDropUtils = { getDragFeedbackBounds };

type Feedback = Displayable | readonly Displayable[] | null;

/** What is dragged out of a component, or would be. */
export class DragSource {
  static readonly DRAG_FEEDBACK_MARGIN = DRAG_FEEDBACK_MARGIN;

  private _dragCandidate: LogicalObject | null = null;
  private _dragObj: LogicalObject | null = null;
  private _dragCoords: Point | null = null;

  constructor(private readonly _context: LumoContext) {}

  /** @param object what the pointer has come down on, if that can be dragged */
  setDragCandidate(object?: LogicalObject | null): void {
    this._dragCandidate = object ?? null;
  }

  getDragCandidate(): LogicalObject | null {
    return this._dragCandidate;
  }

  /** What was dragged last. */
  getDragObject(): LogicalObject | null {
    return this._dragObj;
  }

  /** Where on the stage the drag has begun. */
  getDragCoords(): Point | null {
    return this._dragCoords;
  }

  /** Begins a drag at a place on the stage. Gives what is dragged, or nothing when there is nothing to drag. */
  getDragTransferable(x: number, y: number): unknown {
    if (!this._dragCandidate) return null;
    this._dragObj = this._dragCandidate;
    this._dragCoords = new Point(x, y);
    return this._dragObj.getDragTransferable?.(x, y) ?? null;
  }

  /** What the picture under the pointer shows. */
  getDragOverFeedback(x: number, y: number): Feedback {
    // The picture must not show the tip.
    this._context.getTooltipManager().hideTooltip();
    return this._dragObj?.getDragFeedback?.(x, y) ?? null;
  }

  /** Where in the picture the pointer is, in pixels. */
  getDragOffset(x: number, y: number): Point {
    const feedback = this.getDragOverFeedback(x, y);
    const bounds = getDragFeedbackBounds(feedback, this._context.getStage());
    this.restoreFeedback(feedback);
    if (!bounds) return new Point(0, 0);
    return new Point(x - bounds.x + DRAG_FEEDBACK_MARGIN, y - bounds.y + DRAG_FEEDBACK_MARGIN);
  }

  /** Lets the dragged object put back what it has changed for its picture. */
  restoreFeedback(feedback: Feedback): void {
    if (feedback) this._dragObj?.afterDragOverFeedback?.(feedback);
  }
}
