import { clamp, type PlainRecord } from 'zqs/zqcore-base';
import { EventManager, type FiredEvent, type LumoMouseEvent } from 'zqs/zqlumo-toolkit';
import { TimeGeometry } from './time-geometry';
import { type ZoomButtonProps, ZoomControls } from './zoom-controls';

/** What a turned wheel asks a view of time for. */
export interface TimeWheelEvent extends LumoMouseEvent {
  /** In lines, above 0 to the left. */
  wheelDeltaX?: number;
  /** The time under the pointer, its place on the canvas, and by how much the content is to become longer. */
  zoomTime?: number;
  zoomCompLoc?: number;
  zoomWheelDelta?: number;
}

/** What a line of the wheel adds to the length of the content. */
const WHEEL_STEP = 0.02;
/** How much longer the content gets by a button or a key. */
const ZOOM_STEP = 1.5;

/** What two fingers hold. */
interface Pinch {
  place: number;
  time: number;
  distance: number;
  contentLength: number;
}

/** Lets people see more or less of the time at once. */
export abstract class TimeZoom<O extends object = PlainRecord> extends TimeGeometry<O> {
  /** The height of a line for wheels that tell pixels. */
  static readonly SCROLL_LINE_HEIGHT = 15;
  readonly WHEEL_UNITS_PER_LINE = 40;

  /** Whether a gesture has moved the viewport, so that its end is to be reported. */
  _triggerViewportChange = false;
  #pinch: Pinch | null = null;
  readonly #controls = new ZoomControls(this);

  /** Whether there is anything to zoom. */
  abstract hasValidOptions(): boolean;

  abstract createViewportChangeEvent(): FiredEvent;

  /**
   * Makes the content as long as asked, as far as its limits go.
   * @param time stays at its place on the canvas
   * @param isReported whether the host hears of it
   */
  handleZoomWheel(contentLength: number, time: number, place: number, isReported: boolean): void {
    const [min, max] = [this.getMinContentLength(), this.getMaxContentLength()];
    const length = clamp(contentLength, min, max);
    if (!(length > 0)) return;
    const timePerPixel = (this._end - this._start) / length;
    const duration = timePerPixel * this._canvasLength;
    const before = timePerPixel * (this.isReversed() ? this._canvasLength - place : place);
    // The range can't be left on either side.
    const start = clamp(time - before, this._start, this._end - duration);
    this._viewStartTime = start;
    this._viewEndTime = Math.min(start + duration, this._end);
    this.applyTimeZoomCanvasPosition();
    if (isReported) this.dispatchEvent(this.createViewportChangeEvent());
  }

  /** Reads what the wheel asks for. Components then zoom by it. */
  HandleMouseWheel(event: TimeWheelEvent): void {
    EventManager.consumeEvent(event);
    if (!this.hasValidOptions()) return;
    event.wheelDeltaX = this.readSidewaysWheel(event);
    if (!event.wheelDelta) return;
    const { x, y } = this.context.pageToStageCoords(event.pageX, event.pageY);
    const place = this._isVertical ? y - this._startY : x - this._startX;
    event.zoomCompLoc = place;
    event.zoomTime = this.getTimeAt(place);
    event.zoomWheelDelta = event.wheelDelta * WHEEL_STEP + 1;
  }

  /** @param ratio 2 shows twice the detail */
  zoomBy(ratio: number): void {
    const place = (this._isVertical ? this.Height : this.Width) / 2;
    this.handleZoomWheel(this.getContentLength() * ratio, this.getTimeAt(place), place, true);
  }

  zoomIn(): void {
    this.zoomBy(ZOOM_STEP);
  }

  zoomOut(): void {
    this.zoomBy(1 / ZOOM_STEP);
  }

  /** Buttons that zoom, in place of earlier ones. */
  renderZoomControls(props: { zoomInProps: ZoomButtonProps; zoomOutProps: ZoomButtonProps }): void {
    const [zoomIn, zoomOut] = [() => this.zoomIn(), () => this.zoomOut()];
    this.#controls.render(props.zoomInProps, props.zoomOutProps, zoomIn, zoomOut);
    this.#updateControls();
  }

  /** For a view that has nothing to show. */
  removeZoomControls(): void {
    this.#controls.remove();
  }

  override applyTimeZoomCanvasPosition(): void {
    super.applyTimeZoomCanvasPosition();
    this.#updateControls();
  }

  /** Where two fingers come down on the stage. What lies midway between them stays there. */
  beginPinchZoom(x1: number, y1: number, x2: number, y2: number): void {
    const place = this._isVertical ? (y1 + y2) / 2 - this._startY : (x1 + x2) / 2 - this._startX;
    this.#pinch = {
      place,
      time: this.getTimeAt(place),
      distance: Math.hypot(x2 - x1, y2 - y1),
      contentLength: this.getContentLength(),
    };
  }

  contPinchZoom(x1: number, y1: number, x2: number, y2: number): void {
    const pinch = this.#pinch;
    // Fingers that came down at one point can't tell a ratio.
    if (!pinch || pinch.distance === 0) return;
    const distance = Math.hypot(x2 - x1, y2 - y1);
    if (distance !== pinch.distance) this._triggerViewportChange = true;
    const contentLength = (distance / pinch.distance) * pinch.contentLength;
    this.handleZoomWheel(contentLength, pinch.time, pinch.place, false);
  }

  protected isPinching(): boolean {
    return this.#pinch !== null;
  }

  endPinchZoom(): void {
    this.#pinch = null;
    this.reportViewportChange();
  }

  /** Tells the host where a gesture has brought the viewport, if it has moved it. */
  protected reportViewportChange(): void {
    if (!this._triggerViewportChange) return;
    this._triggerViewportChange = false;
    this.dispatchEvent(this.createViewportChangeEvent());
  }

  #updateControls(): void {
    const length = this.getContentLength();
    // Calculated lengths are never quite those of the limits.
    const isShorter = length < this.getMaxContentLength() * 0.999;
    this.#controls.setEnabled(isShorter, length > this.getMinContentLength() * 1.001);
  }

  /** In lines, above 0 to the left. */
  protected readSidewaysWheel(wheelEvent: TimeWheelEvent): number | undefined {
    const event = wheelEvent.getNativeEvent() as WheelEvent & { wheelDeltaX?: number };
    if (event.wheelDeltaX !== undefined) return event.wheelDeltaX / this.WHEEL_UNITS_PER_LINE;
    if (event.deltaX === undefined) return undefined;
    const isInLines = event.deltaMode === WheelEvent.DOM_DELTA_LINE;
    return -event.deltaX / (isInLines ? 1 : TimeZoom.SCROLL_LINE_HEIGHT);
  }
}
