import type { LumoTouchEvent } from 'zqs/zqlumo-toolkit';
import { OverviewDragging } from './overview-dragging';

interface Place {
  pageX: number;
  pageY: number;
}

/** Pixels by which a tapping finger may shift. */
const TAP_TOLERANCE = 3;
/** Pixels by which two fingers may differ in height to resize the window. */
const LEVEL_TOLERANCE = 20;
/** How many moves are let go by between two changes of the window, since each is costly for the owner. */
const SKIPPED_MOVES = 50;

/** Lets a finger tap on the overview, and two of them make the window wider where it moves sideways. */
export abstract class OverviewTouch extends OverviewDragging {
  /** Where the only finger came down, as long as it may become a tap. */
  #tap: Place | null = null;
  /** Where the second of two fingers came down, and where it was last. */
  #widening: { from: number; last: number } | null = null;
  #skippedMoves = 0;

  /** What a tap or a click means. */
  abstract HandleShapeClick(event: LumoTouchEvent, pageX: number, pageY: number): unknown;

  HandleTouchStart(event: LumoTouchEvent): void {
    const [first, second] = event.touches;
    this.#tap = event.touches.length === 1 ? first : null;
    this.#widening = null;
    if (event.touches.length !== 2) return;
    event.preventDefault();
    // The first finger may have begun to drag the window.
    this.endDragPan();
    const canWiden = this.isHorizontalScrollingEnabled() && !this.isFeatureOff('zoom');
    if (!canWiden || Math.abs(first.pageY - second.pageY) >= LEVEL_TOLERANCE) return;
    this.#widening = { from: second.pageX, last: second.pageX };
    this.#skippedMoves = 0;
    this._holdWindow(true);
  }

  HandleTouchMove(event: LumoTouchEvent): void {
    event.preventDefault();
    const [first, second] = event.touches;
    if (this.#widening && second) {
      this.#widening.last = second.pageX;
      this.#skippedMoves += 1;
      if (this.#skippedMoves > SKIPPED_MOVES) this.#widen();
    } else if (this.#tap && isFar(this.#tap, first)) {
      this.#tap = null;
    }
  }

  HandleTouchEnd(event: LumoTouchEvent): void {
    const [tap, isWidening] = [this.#tap, this.#widening !== null];
    if (isWidening) {
      this.#widen();
      this.finishHandleDrag();
    }
    this.#tap = null;
    this.#widening = null;
    if (tap) this.HandleShapeClick(event, tap.pageX, tap.pageY);
  }

  #widen(): void {
    if (!this.#widening) return;
    const [from, last] = [this.#widening.from, this.#widening.last].map(
      (pageX) => this.getCtx().pageToStageCoords(pageX, 0).x,
    );
    this.#skippedMoves = 0;
    this._dragLeftOrRightEdge(false, last - from);
  }
}

function isFar(from: Place, to: Place): boolean {
  return Math.abs(to.pageX - from.pageX) > TAP_TOLERANCE || Math.abs(to.pageY - from.pageY) > TAP_TOLERANCE;
}
