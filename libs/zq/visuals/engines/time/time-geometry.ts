import { clamp, type PlainRecord } from 'zqs/zqcore-base';
import { Agent, BaseComponent, type Container, Rectangle } from 'zqs/zqlumo-toolkit';

/**
 * Where times lie on a component. All of the range lies on the content, of which the canvas shows a part: the viewport.
 * Positions are pixels from the start of the content, places pixels from the left or the top of the canvas.
 */
export abstract class TimeGeometry<O extends object = PlainRecord> extends BaseComponent<O> {
  // Milliseconds.
  _start = 0;
  _end = 0;
  /** Nothing when the component is to choose. Until then it shows the whole range. */
  _viewStartTime: number | null = null;
  _viewEndTime: number | null = null;
  /** Whether time runs from top to bottom. */
  _isVertical = false;
  /** The upper left corner of the canvas. */
  _startX = 0;
  _startY = 0;
  /** The size of the canvas in the direction of time, and across it. */
  _canvasLength = 0;
  _canvasSize = 0;
  /** Holds all that moves with time. */
  _timeZoomCanvas: Container | null = null;

  isVertical(): boolean {
    return this._isVertical;
  }

  isRTL(): boolean {
    return Agent.isRightToLeft(this.context);
  }

  getStartXOffset(): number {
    return this._startX;
  }

  setStartXOffset(x: number): void {
    this._startX = x;
  }

  getStartYOffset(): number {
    return this._startY;
  }

  setStartYOffset(y: number): void {
    this._startY = y;
  }

  getViewportStartTime(): number {
    return this._viewStartTime ?? this._start;
  }

  setViewportStartTime(time: number | null): void {
    this._viewStartTime = time;
  }

  getViewportEndTime(): number {
    return this._viewEndTime ?? this._end;
  }

  setViewportEndTime(time: number | null): void {
    this._viewEndTime = time;
  }

  /** Where people drag and zoom. */
  getGraphicalAreaBounds(): Rectangle {
    return this.getCanvasBounds();
  }

  protected getCanvasBounds(): Rectangle {
    const [width, height] = this._isVertical
      ? [this._canvasSize, this._canvasLength]
      : [this._canvasLength, this._canvasSize];
    return new Rectangle(this._startX, this._startY, width, height);
  }

  getTimeZoomCanvas(): Container | null {
    return this._timeZoomCanvas;
  }

  /** Pixels of the whole range at the current zoom. */
  getContentLength(): number {
    const inView = this.getViewportEndTime() - this.getViewportStartTime();
    return inView > 0 ? (this._canvasLength * (this._end - this._start)) / inView : this._canvasLength;
  }

  /** All of the range is in view then. */
  getMinContentLength(): number {
    return this._canvasLength;
  }

  /** No millisecond is longer than a pixel. Components whose smallest unit is larger allow less. */
  getMaxContentLength(): number {
    return Math.max(this._end - this._start, this._canvasLength);
  }

  getDatePos(time: number): number {
    const range = this._end - this._start;
    return range > 0 ? ((time - this._start) * this.getContentLength()) / range : 0;
  }

  getPosDate(position: number): number {
    return this._start + position * this.getTimePerPixel();
  }

  /** The time at a place on the canvas. */
  getTimeAt(place: number): number {
    const travel = place * this.getTimePerPixel();
    return this.isReversed() ? this.getViewportEndTime() - travel : this.getViewportStartTime() + travel;
  }

  /** How far the content begins before the viewport: 0 or less. */
  getRelativeStartPos(): number {
    return -this.getDatePos(this.getViewportStartTime());
  }

  /** Lets the viewport begin at a position, with as much in it as before. */
  setRelativeStartPos(position: number): void {
    this.moveViewportTo(this.getPosDate(-position));
  }

  /** The place on the canvas at which the content begins, on the left or at the top. */
  getAbsoluteStartPos(): number {
    const start = this.getRelativeStartPos();
    return this.isReversed() ? this._canvasLength - this.getContentLength() - start : start;
  }

  /** Called after each change of the viewport. Components that draw only what is in view do so here. */
  applyTimeZoomCanvasPosition(): void {
    const start = this.getAbsoluteStartPos();
    if (this._isVertical) this._timeZoomCanvas?.setTranslate(this._startX, this._startY + start);
    else this._timeZoomCanvas?.setTranslate(this._startX + start, this._startY);
  }

  /** Moves the viewport over the content. @param length pixels, to the right or down */
  panZoomCanvasBy(length: number): void {
    const travel = length * this.getTimePerPixel();
    this.moveViewportTo(this.getViewportStartTime() + (this.isReversed() ? -travel : travel));
    this.applyTimeZoomCanvasPosition();
  }

  /** Moves the view over the content. Components whose content also scrolls across time do that here. */
  panBy(dx: number, dy = 0): void {
    const length = this._isVertical ? dy : dx;
    if (length !== 0) this.panZoomCanvasBy(length);
  }

  /** Whether the view can follow a move, as `panBy` takes it. The longer direction counts. */
  canPanBy(dx: number, dy: number): boolean {
    const isSideways = Math.abs(dx) > Math.abs(dy);
    const length = isSideways ? dx : dy;
    if (isSideways === this._isVertical) return this.canScrollBy(length);
    const isBack = length < 0 !== this.isReversed();
    const rest = isBack ? this.getViewportStartTime() - this._start : this._end - this.getViewportEndTime();
    // Calculated times are never quite those of the limits.
    return rest > this.getTimePerPixel() / 2;
  }

  /** Whether a move is for the view: sideways also at an end of that, where browsers would leave the page. */
  takesMove(dx: number, dy: number): boolean {
    return this.canPanBy(dx, dy) || (Math.abs(dx) > Math.abs(dy) && this.canPanBy(-dx, 0));
  }

  /**
   * Whether the content can be scrolled across time. Components that do so override it.
   * @param _length pixels, to the right or down
   */
  protected canScrollBy(_length: number): boolean {
    return false;
  }

  /** Whether time runs from right to left. */
  protected isReversed(): boolean {
    return !this._isVertical && this.isRTL();
  }

  protected getTimePerPixel(): number {
    const length = this.getContentLength();
    return length > 0 ? (this._end - this._start) / length : 0;
  }

  /** Keeps the viewport in the range. */
  protected moveViewportTo(start: number): void {
    const duration = this.getViewportEndTime() - this.getViewportStartTime();
    this._viewStartTime = clamp(start, this._start, this._end - duration);
    this._viewEndTime = this._viewStartTime + duration;
  }
}
