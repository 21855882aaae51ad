import {
  Animator,
  type ComponentCallback,
  type Context,
  type Displayable,
  EventFactory,
  type FiredEvent,
  type LumoMouseEvent,
  type LumoTouchEvent,
  Point,
} from 'zqs/zqlumo-toolkit';
import { isOtherHandle, isSideHandle, isStartHandle } from './overview-parts';
import { OverviewUtils } from './overview-utils';
import { OverviewWindow } from './overview-window';
import { WindowHandle } from './window-handle';

/** What an owner hears of the window. Values that don't change are absent. */
export type OverviewEvent = ReturnType<typeof EventFactory.newOverviewEvent>;

type Edges = [x1?: number, x2?: number, y1?: number, y2?: number];

/** In seconds. */
const ANIMATION_TIME = 0.3;

/** Lets the window and its edges be moved, and tells the owner. */
export abstract class OverviewDragging extends OverviewWindow {
  /** The window or the handle that is dragged. */
  protected _moveDrawable: Displayable | null = null;
  /** Whether the pointer has moved since it was pressed. */
  protected _isDragPanning = false;
  /** On the stage, where an overview may get another place meanwhile. */
  #pressed = new Point(0, 0);
  /** Where it was last. */
  #pointer = this.#pressed;
  #isSideways = true;
  #animator: Animator | null = null;

  /**
   * @param callback hears of what the user does, and is called on `callbackObj`. Without both, there is no window.
   */
  constructor(
    context: Context,
    protected readonly _callback?: ComponentCallback | null,
    protected readonly _callbackObj?: unknown,
  ) {
    super(context);
  }

  isInteractive(): boolean {
    return Boolean(this._callback || this._callbackObj);
  }

  dispatchEvent(event: FiredEvent): void {
    this._callback?.call(this._callbackObj, event, this);
  }

  isHandle(drawable: Displayable): boolean {
    return isSideHandle(drawable) || isOtherHandle(drawable);
  }

  isLeftOrRightHandle(drawable: Displayable): boolean {
    return isSideHandle(drawable);
  }

  isTopOrBottomHandle(drawable: Displayable): boolean {
    return isOtherHandle(drawable);
  }

  isMovable(drawable: Displayable): boolean {
    return drawable.getId() === 'window' || this.isHandle(drawable);
  }

  /** Whether somebody holds the window. */
  isDragged(): boolean {
    return this._moveDrawable !== null;
  }

  /** Begins to drag the window or a handle. Coordinates are those of the overview. */
  beginDragPan(drawable: Displayable, x: number, y: number): void {
    this.stopAnimation();
    this._moveDrawable = drawable;
    this._isDragPanning = false;
    this.#pressed = this.localToStage(new Point(x, y));
    this.#pointer = this.#pressed;
    this._holdWindow(!isOtherHandle(drawable));
    if (!this.isHandle(drawable)) return;
    // Fingers show no cursor that would have to stay the same.
    if (!OverviewUtils.supportsTouch()) this.#enlargeHandle(drawable, Math.max(this.Width, this.Height));
    this.overrideCursors(this.#isSideways ? 'ew-resize' : 'ns-resize');
  }

  contDragPan(_event: LumoMouseEvent | LumoTouchEvent, x: number, y: number): void {
    const drawable = this._moveDrawable;
    if (!drawable) return;
    this._isDragPanning = true;
    this.#pointer = this.localToStage(new Point(x, y));
    const travelX = this.#pointer.x - this.#pressed.x;
    const travelY = this.#pointer.y - this.#pressed.y;
    if (isSideHandle(drawable)) this._dragLeftOrRightEdge(isStartHandle(drawable), travelX);
    else if (isOtherHandle(drawable)) this._dragTopOrBottomEdge(isStartHandle(drawable), travelY);
    else this.handleWindowDrag(travelX, travelY);
  }

  /** For owners that show the range at another scale: the window goes on from where it is now. */
  protected continueDrag(): void {
    this._holdWindow(this.#isSideways);
    this.#pressed = this.#pointer;
  }

  endDragPan(): void {
    const drawable = this._moveDrawable;
    if (!drawable) return;
    const hasMoved = this._isDragPanning;
    this._moveDrawable = null;
    this._isDragPanning = false;
    this.#enlargeHandle(drawable, 0);
    this.resetCursors();
    if (!hasMoved) return;
    if (this.isHandle(drawable)) this.finishHandleDrag();
    else this.reportScroll('scrollEnd');
  }

  /** Shows the same cursor all over the overview. */
  overrideCursors(cursor: string): void {
    this.#setCursors(cursor, cursor);
  }

  resetCursors(): void {
    this.#setCursors('move', 'default');
  }

  /** Tells the owner where the window stands now that one of its edges has been dragged. */
  finishHandleDrag(): void {
    const axis = this.#isSideways ? this.xAxis : this.yAxis;
    const [now, before, none] = [axis.getRange(), axis.getHeldRange(), [undefined, undefined] as const];
    const event = this.#isSideways
      ? EventFactory.newOverviewEvent('rangeChange', ...now, ...none, ...before)
      : EventFactory.newOverviewEvent('rangeChange', ...none, ...now, ...none, ...before);
    this.dispatchEvent(event);
  }

  /** Edges of a direction in which the window can't move are left out. */
  fireScrollEvent(subtype: string, ...[newX1, newX2, newY1, newY2]: Edges): void {
    const across = this.isHorizontalScrollingEnabled() ? [newX1, newX2] : [];
    const down = this.isVerticalScrollingEnabled() ? [newY1, newY2] : [];
    this.dispatchEvent(EventFactory.newOverviewEvent(subtype, across[0], across[1], down[0], down[1]));
  }

  /**
   * Moves the window to a place and then tells the owner.
   * @param x of its left edge; nothing leaves it where it is, as for the upper edge
   */
  animateSlidingWindow(x?: number | null, y?: number | null): void {
    const window = this.getSlidingWindow();
    if (!window) return;
    this.stopAnimation();
    const end = [x ?? window.getTranslateX(), y ?? window.getTranslateY()];
    if (this.Options.animationOnClick === 'off') {
      this.setWindowPlace(end);
      this.#reportJump();
      return;
    }
    this.#animator = new Animator(this.context, ANIMATION_TIME);
    const { TYPE_NUMBER_ARRAY } = Animator;
    this.#animator.addProp(TYPE_NUMBER_ARRAY, this, this.getWindowPlace, this.setWindowPlace, end);
    this.#animator.setOnEnd(this.#reportJump, this);
    this.#animator.play();
  }

  /** Remembers where the window is. @param isSideways whether it will be resized from left or right */
  _holdWindow(isSideways: boolean): void {
    this.#isSideways = isSideways;
    this.xAxis.hold();
    this.yAxis.hold();
  }

  /** @param travel pixels from where the window was held */
  _dragLeftOrRightEdge(isStart: boolean, travel: number): void {
    this.xAxis.dragEdge(isStart, travel, this.getLimitsX(), this.getMinimumWindowWidth());
    this.placeWindow();
  }

  _dragTopOrBottomEdge(isStart: boolean, travel: number): void {
    this.yAxis.dragEdge(isStart, travel, this.getLimitsY(), this.getMinimumWindowHeight());
    this.placeWindow();
  }

  protected handleWindowDrag(travelX: number, travelY: number): void {
    if (this.isHorizontalScrollingEnabled()) this.xAxis.drag(travelX, this.getLimitsX());
    if (this.isVerticalScrollingEnabled()) this.yAxis.drag(travelY, this.getLimitsY());
    this.placeWindow();
    this.reportScroll('scrollPos');
  }

  /** Tells the owner what the window marks now. */
  protected reportScroll(subtype: string): void {
    this.fireScrollEvent(subtype, ...this.xAxis.getRange(), ...this.yAxis.getRange());
  }

  /** Brings the window to where it is going. */
  protected stopAnimation(): void {
    this.#animator?.stop(true);
  }

  /** Leaves the window where it is, and tells nobody. */
  protected cancelAnimation(): void {
    this.#animator?.setOnEnd(null);
    this.#animator?.stop();
    this.#animator = null;
  }

  override _release(): void {
    this.cancelAnimation();
    super._release();
  }

  private getWindowPlace(): readonly number[] {
    const window = this.getSlidingWindow();
    return [window?.getTranslateX() ?? 0, window?.getTranslateY() ?? 0];
  }

  private setWindowPlace([x, y]: readonly number[]): void {
    const window = this.getSlidingWindow();
    if (!window) return;
    if (this.isHorizontalScrollingEnabled()) this.setSlidingWindowPosX(window, x);
    if (this.isVerticalScrollingEnabled()) this.setSlidingWindowPosY(window, y);
  }

  /** @param reach pixels around the handle where it takes the pointer as well */
  #enlargeHandle(part: Displayable, reach: number): void {
    const handle = part.getParent();
    if (handle instanceof WindowHandle) handle.setReach(reach);
    this.placeWindow();
  }

  #setCursors(ofWindow: string, ofPanels: string): void {
    this.getSlidingWindow()?.setCursor(ofWindow);
    this.getLeftBackground()?.setCursor(ofPanels);
    this.getRightBackground()?.setCursor(ofPanels);
  }

  #reportJump(): void {
    this.#animator = null;
    this.reportScroll('scrollTime');
    this.reportScroll('scrollEnd');
  }
}
