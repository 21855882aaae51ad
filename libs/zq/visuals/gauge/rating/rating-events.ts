/*
 * Turns pointer moves over an interactive rating into a preview of the value at that point, and
 * takes the preview back when the pointer leaves.
 */
import type { LumoMouseEvent, Point } from 'zqs/zqlumo-toolkit';
import { LumoGaugeEventManager } from '../gauge-events';
import type { RatingGauge } from './rating-gauge';

/** Shows people which rating they would give, also before they press the button of the mouse. */
export class LumoRatingGaugeEventManager extends LumoGaugeEventManager {
  declare protected readonly _gauge: RatingGauge;
  #isHovering = false;

  override __isMouseEditing(): boolean {
    // Hovering counts as editing, so the tooltip describes the value under the pointer and not the
    // one that is set.
    return this.#isHovering || super.__isMouseEditing();
  }

  override OnMouseMove(event: LumoMouseEvent): void {
    this.#isHovering = this._gauge.IsInteractive();
    if (this.#isHovering) this.followDrag(this.getPoint(event));
    super.OnMouseMove(event);
  }

  override OnMouseOut(event: LumoMouseEvent): void {
    super.OnMouseOut(event);
    this.#isHovering = false;
    this._gauge.__showHover(null);
  }

  protected override followDrag({ x, y }: Point): void {
    this._gauge.__showHover(this._gauge.GetValueAt(x, y));
  }
}
