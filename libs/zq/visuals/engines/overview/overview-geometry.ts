import { Container, type Displayable, type Rect } from 'zqs/zqlumo-toolkit';
import { OverviewAxis, type Span } from './overview-axis';
import type { OverviewOptions } from './overview-options';
import type { ParsedOverview, ParsedRange } from './overview-parser';
import { OverviewUtils } from './overview-utils';

/** Within what the window stays, in pixels. */
export interface WindowLimits {
  xMin: number;
  xMax: number;
  yMin: number;
  yMax: number;
}

function makeAxis(range: ParsedRange | null, length: number, isReversed: boolean): OverviewAxis {
  return new OverviewAxis(range?.min ?? 0, range?.max ?? 0, length, isReversed);
}

/** The sizes and places in an overview. Positions are pixels in the direction of time, places pixels on the drawing. */
export abstract class OverviewGeometry extends Container {
  /** Pixels of the smallest window, where the owner names no smallest part of the range. */
  readonly MIN_WINDOW_SIZE = 10;
  readonly DEFAULT_VERTICAL_TIMEAXIS_SIZE = 40;
  readonly DEFAULT_HORIZONTAL_TIMEAXIS_SIZE = 20;
  /** Pixels by which a finger may miss a handle. */
  readonly HANDLE_PADDING_SIZE = 20;

  Width = 0;
  Height = 0;
  declare Options: OverviewOptions;
  /** For owners whose main view can't show everything. Default: the window stays on the overview. */
  _viewportConstraints: WindowLimits | null = null;
  protected parsed!: ParsedOverview;
  protected xAxis = makeAxis(null, 0, false);
  protected yAxis = makeAxis(null, 0, false);

  /** Takes over a size and a range. All that follows from earlier ones is forgotten. */
  protected setGeometry(parsed: ParsedOverview, width: number, height: number): void {
    const { x, y, isRtl } = parsed;
    this.parsed = parsed;
    this.Width = width;
    this.Height = height;
    // What has two directions is a picture. Only what runs along a line runs the way people read.
    this.xAxis = makeAxis(x, width, isRtl && y === null);
    this.yAxis = makeAxis(y, height, false);
    if (x) this.xAxis.setRange(x.start, x.end, this.getLimitsX());
    if (y) this.yAxis.setRange(y.start, y.end, this.getLimitsY());
  }

  get _xMin(): number {
    return this.xAxis.min;
  }

  get _xMax(): number {
    return this.xAxis.max;
  }

  get _yMin(): number {
    return this.yAxis.min;
  }

  get _yMax(): number {
    return this.yAxis.max;
  }

  isVertical(): boolean {
    return this.parsed.isVertical;
  }

  isRTL(): boolean {
    return this.parsed.isRtl;
  }

  isHorizontalRTL(): boolean {
    return !this.isVertical() && this.isRTL();
  }

  isOverviewAbove(): boolean {
    return this.Options.overviewPosition === 'above';
  }

  isFeatureOff(feature: string): boolean {
    return (this.Options.featuresOff ?? '').split(' ').includes(feature);
  }

  isHorizontalScrollingEnabled(): boolean {
    return this.parsed.x !== null;
  }

  isVerticalScrollingEnabled(): boolean {
    return this.parsed.y !== null;
  }

  getOverviewWidth(): number {
    return this.Width;
  }

  getOverviewHeight(): number {
    return this.Height;
  }

  /** In the direction of time. */
  getOverviewSize(): number {
    return this.isVertical() ? this.Height : this.Width;
  }

  getDateXPosition(time: number): number {
    return OverviewUtils.getDatePosition(this._xMin, this._xMax, time, this.Width);
  }

  getDateYPosition(time: number): number {
    return OverviewUtils.getDatePosition(this._yMin, this._yMax, time, this.Height);
  }

  getXPositionDate(position: number): number {
    return OverviewUtils.getPositionDate(this._xMin, this._xMax, position, this.Width);
  }

  getYPositionDate(position: number): number {
    return OverviewUtils.getPositionDate(this._yMin, this._yMax, position, this.Height);
  }

  /** The place of a time in the direction in which time runs. */
  getTimePlace(time: number): number {
    if (this.isVertical()) return this.getDateYPosition(time);
    const position = this.getDateXPosition(time);
    return this.xAxis.isReversed ? this.Width - position : position;
  }

  /** The place of a drawn thing in the direction in which time runs. */
  getX(drawable: Displayable): number {
    const { x, y } = drawable.getDimensions(this).getCenter();
    return this.isVertical() ? y : x;
  }

  getMinimumPositionX(): number {
    return this._viewportConstraints?.xMin ?? 0;
  }

  getMaximumPositionX(): number {
    return this._viewportConstraints?.xMax ?? this.Width;
  }

  getMinimumPositionY(): number {
    return this._viewportConstraints?.yMin ?? 0;
  }

  getMaximumPositionY(): number {
    return this._viewportConstraints?.yMax ?? this.Height;
  }

  getMinimumWindowWidth(): number {
    const { minimumWindowSize: size } = this.parsed;
    return size === null ? this.MIN_WINDOW_SIZE : this.getDateXPosition(this._xMin + size);
  }

  getMinimumWindowHeight(): number {
    const { minimumWindowSize: size } = this.parsed;
    return size === null ? this.MIN_WINDOW_SIZE : this.getDateYPosition(this._yMin + size);
  }

  getMaximumWindowHeight(): number {
    return this.Height;
  }

  /** Of the part in view. What is drawn may be larger, so that it can still be hit. */
  getSlidingWindowWidth(): number {
    if (!this.isHorizontalScrollingEnabled()) return this.Width;
    const { from, to } = this.xAxis.getWindow();
    return to - from;
  }

  getSlidingWindowHeight(): number {
    if (!this.isVerticalScrollingEnabled()) return this.Height;
    const { from, to } = this.yAxis.getWindow();
    return to - from;
  }

  /** In the direction of time. */
  getSlidingWindowSize(window: Rect): number {
    return this.isVertical() ? window.getHeight() : window.getWidth();
  }

  /** Of a vertical overview; 0 without a time axis. */
  getTimeAxisWidth(): number {
    const { timeAxis } = this.parsed;
    if (!timeAxis) return 0;
    return timeAxis.width < this.Width ? timeAxis.width : this.DEFAULT_VERTICAL_TIMEAXIS_SIZE;
  }

  /** Of a horizontal overview; 0 without a time axis. */
  getTimeAxisHeight(): number {
    const { timeAxis } = this.parsed;
    if (!timeAxis) return 0;
    return timeAxis.height < this.Height ? timeAxis.height : this.DEFAULT_HORIZONTAL_TIMEAXIS_SIZE;
  }

  /** Pixels of the window's edge by which it can be resized. Fingers need more of them. */
  getHandleSize(): number {
    const size = this.getGrippySize();
    return OverviewUtils.supportsTouch() ? size + this.HANDLE_PADDING_SIZE : size;
  }

  /** Pixels of the icon on a handle. */
  getGrippySize(): number {
    return this.Options.style.handleSize ?? this.MIN_WINDOW_SIZE;
  }

  /** How far the handles for fingers reach beyond the window. */
  getHandleStart(): number {
    return this.getGrippySize() + this.HANDLE_PADDING_SIZE;
  }

  protected getLimitsX(): Span {
    return { from: this.getMinimumPositionX(), to: this.getMaximumPositionX() };
  }

  protected getLimitsY(): Span {
    return { from: this.getMinimumPositionY(), to: this.getMaximumPositionY() };
  }
}
