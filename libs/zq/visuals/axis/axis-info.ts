import { clamp } from 'zqs/zqcore-base';
import {
  type BackgroundMultilineText,
  type BackgroundOutputText,
  type Container,
  type Context,
  type MultilineText,
  type OutputText,
  Rectangle,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import type { AxisOptions, AxisPosition } from './axis-options';
import { BaseAxisInfo } from './base-axis-info';
import {
  isAnyOverlapping,
  isOverlapping,
  type LabelDims,
  skipLabels,
  skipTangentialLabels,
} from './label-skipping';

/** A label as it is drawn: of one or more lines, with or without a ground. */
export type AxisLabel = OutputText | MultilineText | BackgroundOutputText | BackgroundMultilineText;

/** The least distance between labels beside and above each other, in heights of a label. */
const CATEGORY_GAPS = { across: 0.24, upwards: 0.08 };
const VALUE_GAPS = { across: 0.79, upwards: 0.28 };

type AxisKind = 'group' | 'data' | 'time';
type AxisInfoConstructor = new (context: Context, options: AxisOptions, space: Rectangle) => LumoAxisInfo;

/**
 * What there is to know of an axis in one layout: which value stands where, and which labels there are.
 *
 * Coordinates are pixels along the axis, in the drawing of the axis. Around a polar chart they are angles in radians,
 * clockwise from the top, and on the axis that begins at its centre distances from there. Values of category axes are
 * the indexes of the categories, those of time axes milliseconds. Linear values are those that grow evenly along the
 * axis, such as the powers of ten on a logarithmic one.
 */
export abstract class LumoAxisInfo extends BaseAxisInfo {
  static readonly _constructors = new Map<string, AxisInfoConstructor>();

  Options: AxisOptions;
  Position: AxisPosition;

  constructor(
    private readonly context: Context,
    options: AxisOptions,
    _space: Rectangle,
  ) {
    super();
    this.Options = options;
    this.Position = options.position;
  }

  static newInstance(context: Context, options: AxisOptions, space: Rectangle): LumoAxisInfo {
    const { timeAxisType, _isGroupAxis } = options;
    const isTime = timeAxisType && timeAxisType !== 'disabled';
    const kind: AxisKind = isTime ? 'time' : _isGroupAxis ? 'group' : 'data';
    const AxisInfo = LumoAxisInfo.getConstructor(kind);
    return new AxisInfo(context, options, space);
  }

  static registerConstructor(kind: AxisKind, AxisInfo: AxisInfoConstructor): void {
    LumoAxisInfo._constructors.set(kind, AxisInfo);
  }

  static getConstructor(kind: AxisKind): AxisInfoConstructor {
    return LumoAxisInfo._constructors.get(kind)!;
  }

  getCtx(): Context {
    return this.context;
  }

  // Places and values

  /** The place of a value, or null for one that isn't to be seen. */
  getCoordAt(value: number | null): number | null {
    const coord = this.getUnboundedCoordAt(value);
    return coord !== null && this.isOnAxis(coord) ? coord : null;
  }

  /** The place of a value; for one that isn't to be seen the end that is nearest to it. */
  getBoundedCoordAt(value: number | null): number | null {
    const coord = this.getUnboundedCoordAt(value);
    if (coord === null) return null;
    const [low, high] = this.getLowAndHighCoord();
    return clamp(coord, low, high);
  }

  /** The value at a place, or null beyond the axis. */
  getValAt(coord: number | null): number | null {
    return coord !== null && this.isOnAxis(coord) ? this.getUnboundedValAt(coord) : null;
  }

  abstract getUnboundedCoordAt(value: number | null): number | null;
  abstract getUnboundedValAt(coord: number | null): number | null;

  actualToLinear(value: number | null): number | null {
    return value;
  }

  linearToActual(value: number | null): number | null {
    return value;
  }

  /** Where bars and areas begin. */
  getBaselineCoord(): number | null {
    return this.getStartCoord();
  }

  /** Where the part to be seen begins. On a vertical value axis this is at the bottom. */
  abstract getStartCoord(): number;
  abstract getEndCoord(): number;

  // Ranges, as values

  abstract getViewportMin(): number;
  abstract getViewportMax(): number;
  abstract getGlobalMin(): number;
  abstract getGlobalMax(): number;
  abstract getDataMin(): number | null;
  abstract getDataMax(): number | null;

  getLinearViewportMin(): number {
    return this.actualToLinear(this.getViewportMin())!;
  }

  getLinearViewportMax(): number {
    return this.actualToLinear(this.getViewportMax())!;
  }

  getLinearGlobalMin(): number {
    return this.actualToLinear(this.getGlobalMin())!;
  }

  getLinearGlobalMax(): number {
    return this.actualToLinear(this.getGlobalMax())!;
  }

  /** The least part that the user may zoom to, as a difference of linear values. */
  abstract getMinExtent(): number;
  /** The pixels that a category takes, or the time from one item to the next on average. */
  abstract getGroupWidth(): number;

  // Ticks

  abstract getMajorTickCoords(): number[];
  getMinorTickCoords(): number[] {
    return [];
  }

  getMajorTickCount(): number | null {
    return null;
  }

  getMinorTickCount(): number | null {
    return null;
  }

  /** Where the first tick is, in steps from the start of what is to be seen. */
  getFirstTickOffset(): number {
    return 0;
  }

  getLogScaleUnit(): number | null {
    return null;
  }

  alignLogScaleToTickCount(scaleUnit: number, _tickCount: number): number {
    return scaleUnit;
  }

  // Labels

  /** The labels of a level that have room, from the outermost level 0. Null for a level that there isn't. */
  abstract getLabels(context: Context, level?: number): (AxisLabel | null)[] | null;

  /**
   * The levels of labels from the plot area outwards. A category axis has its outermost categories farthest away.
   */
  getLevels(): number[] {
    return [0];
  }

  isLabelRotated(_level?: number): boolean {
    return false;
  }

  getTickLabelHeight(): number {
    return TextUtils.getTextStringHeight(this.context, this.Options.tickLabel.style);
  }

  /** How far labels need room beyond the ends of a horizontal axis, in pixels. The axis is that much shorter. */
  getLeftOverflow(): number {
    return 0;
  }

  getRightOverflow(): number {
    return 0;
  }

  /** The text of a value for tips. */
  formatLabel(value: number): string {
    return String(value);
  }

  // Categories

  isGroupAxis(): boolean {
    return this instanceof LumoAxisInfo.getConstructor('group');
  }

  /** The key of a category: a list on an axis with several levels, from the outermost to the innermost. */
  getGroup(_index: number, _level?: number): unknown {
    return null;
  }

  /** The places of a category and of those that it lies in, each among its neighbours. */
  getIndexPath(index: number, _level?: number): number[] {
    return [index];
  }

  /** The index of the category that a label names. */
  getLabelIdx(_label: AxisLabel): number | null {
    return null;
  }

  getDatatip(_index: number, _level?: number): string | null {
    return null;
  }

  isDrillable(_index: number, _level?: number): boolean {
    return false;
  }

  // What the kinds of axes do alike with their labels

  IsOverlappingDims(first: LabelDims, second: LabelDims): boolean {
    return isOverlapping(first, second);
  }

  GetTickLabelGapSize(): number {
    const isUpwards = ['left', 'right', 'radial'].includes(this.Position) || this.isLabelRotated();
    const { across, upwards } = this.isGroupAxis() ? CATEGORY_GAPS : VALUE_GAPS;
    return this.getTickLabelHeight() * (isUpwards ? upwards : across);
  }

  /** Whether labels would run into each other of which so many are left out after each one. */
  IsOverlapping(dims: readonly LabelDims[], skipCount: number): boolean {
    const gap = this.GetTickLabelGapSize();
    const isVertical = ['left', 'right', 'radial'].includes(this.Position);
    return isAnyOverlapping(dims, skipCount, isVertical ? 0 : gap, isVertical ? gap : 0);
  }

  SkipLabels<L>(labels: L[], dims: readonly LabelDims[]): L[] {
    return skipLabels(labels, (skipCount) => this.IsOverlapping(dims, skipCount));
  }

  SkipTangentialLabels<L>(labels: L[], dims: readonly LabelDims[]): L[] {
    return skipTangentialLabels(labels, dims);
  }

  /** The boxes of labels in a container. @param level of labels that have their middle where they stand */
  GetLabelDims(labels: readonly (AxisLabel | null)[], container: Container, level?: number): LabelDims[] {
    const isRotated = this.isLabelRotated(level);
    return labels.map((label) => {
      if (!label) return null;
      const { x, y, w, h } = label.getDimensions(container);
      if (w === 0 || h === 0) return null;
      if (level === undefined) return new Rectangle(x, y, w, h);
      const [centerX, centerY] = isRotated
        ? [label.getTranslateX(), label.getTranslateY()]
        : [label.getX(), label.getY()];
      return new Rectangle(centerX - w / 2, centerY - h / 2, w, h);
    });
  }

  private getLowAndHighCoord(): [low: number, high: number] {
    const [start, end] = [this.getStartCoord(), this.getEndCoord()];
    return start < end ? [start, end] : [end, start];
  }

  /** Sums of fractions may miss the ends by a little. */
  private isOnAxis(coord: number): boolean {
    const [low, high] = this.getLowAndHighCoord();
    return coord >= low - 1e-6 && coord <= high + 1e-6;
  }
}
