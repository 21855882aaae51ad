import { LumoKeyboardEvent } from 'zqs/zqlumo-toolkit';
import { OverviewTouch } from './overview-touch';

/** Of the window's size, by which an arrow key moves it. */
const MOVE_STEP = 0.1;
/** How much longer or shorter the window gets by a key. */
const ZOOM_FACTOR = 1.2;

type Direction = readonly [x: number, y: number];

/** How many windows each arrow moves on. */
const ARROWS = new Map<number, Direction>([
  [LumoKeyboardEvent.LEFT_ARROW, [-MOVE_STEP, 0]],
  [LumoKeyboardEvent.RIGHT_ARROW, [MOVE_STEP, 0]],
  [LumoKeyboardEvent.UP_ARROW, [0, -MOVE_STEP]],
  [LumoKeyboardEvent.DOWN_ARROW, [0, MOVE_STEP]],
]);

/** Lets the keyboard do what the pointer does. */
export abstract class OverviewKeys extends OverviewTouch {
  /** What the key that is held down has done. The owner hears of the end when it is released. */
  #keyAction: 'move' | 'resize' | null = null;

  /** Whether the key has done something. */
  HandleKeyDown(event: LumoKeyboardEvent): boolean {
    const travel = this.#getTravel(event);
    if (travel) return this.#moveByKey(travel);
    // With Control, these keys zoom the page.
    if (event.ctrlKey) return false;
    const isZoomIn = LumoKeyboardEvent.isPlus(event) || LumoKeyboardEvent.isEquals(event);
    const isZoomOut = LumoKeyboardEvent.isMinus(event) || LumoKeyboardEvent.isUnderscore(event);
    if ((!isZoomIn && !isZoomOut) || this.isFeatureOff('zoom')) return false;
    this.#scaleByKey(isZoomIn ? 1 / ZOOM_FACTOR : ZOOM_FACTOR);
    return true;
  }

  HandleKeyUp(_event?: LumoKeyboardEvent): void {
    this.#endAction();
  }

  #beginAction(action: 'move' | 'resize'): void {
    this.stopAnimation();
    // Another key may still be held down.
    if (this.#keyAction === action) return;
    this.#endAction();
    this.#keyAction = action;
    this._holdWindow(this.isHorizontalScrollingEnabled());
  }

  #endAction(): void {
    const action = this.#keyAction;
    this.#keyAction = null;
    if (action === 'move') this.reportScroll('scrollEnd');
    else if (action === 'resize') this.finishHandleDrag();
  }

  /** In windows. */
  #getTravel({ keyCode }: LumoKeyboardEvent): Direction | null {
    const step = { [LumoKeyboardEvent.PAGE_UP]: -1, [LumoKeyboardEvent.PAGE_DOWN]: 1 }[keyCode];
    if (!step) return ARROWS.get(keyCode) ?? null;
    if (!this.isHorizontalScrollingEnabled()) return [0, step];
    return [this.xAxis.isReversed ? -step : step, 0];
  }

  #moveByKey([x, y]: Direction): boolean {
    const canMove = x === 0 ? this.isVerticalScrollingEnabled() : this.isHorizontalScrollingEnabled();
    if (!canMove) return false;
    this.#beginAction('move');
    // Each step goes on from the last.
    this._holdWindow(x !== 0);
    this.handleWindowDrag(x * this.getSlidingWindowWidth(), y * this.getSlidingWindowHeight());
    return true;
  }

  #scaleByKey(factor: number): void {
    this.#beginAction('resize');
    if (this.isHorizontalScrollingEnabled())
      this.xAxis.scale(factor, this.getLimitsX(), this.getMinimumWindowWidth());
    else this.yAxis.scale(factor, this.getLimitsY(), this.getMinimumWindowHeight());
    this.placeWindow();
  }
}
