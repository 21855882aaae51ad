import {
  type CustomAnimation,
  type Displayable,
  type Fill,
  Path,
  PathUtils,
  type Point,
  Rectangle,
  SelectionEffectUtils,
  Stroke,
} from 'zqs/zqlumo-toolkit';
import { isGridPolygonal } from '../axes/axis-rules';
import type { Chart } from '../chart';
import { polarToCartesian } from '../model/coordinates';
import { getDataItemGaps } from '../model/styles';
import { INNER_BORDER_WIDTH, OUTER_BORDER_WIDTH } from './nested-borders';
import { addFadeIn, animateParams, animateRemoval } from './shape-animations';

/** Strokes run along the middle of an outline, so each ring is half as wide as what sticks out of the one within. */
const INNER_STROKE_WIDTH = 2 * INNER_BORDER_WIDTH;
const OUTER_STROKE_WIDTH = 2 * (INNER_BORDER_WIDTH + OUTER_BORDER_WIDTH);

/** A bar around the centre of a polar chart. Radii are in pixels, angles in radians clockwise from the top. */
export class LumoChartPolarBar extends Path {
  // In pixels.
  static readonly _MIN_BAR_LENGTH_FOR_GAPS = 4;
  static readonly _MAX_DATA_ITEM_GAP = 3;

  readonly _dataItemGaps: number;
  readonly _availSpace: Rectangle;
  readonly #isStraight: boolean;
  _bbox: Rectangle | null = null;
  _baselineCoord = 0;
  _endCoord = 0;
  _x1 = 0;
  _x2 = 0;

  /**
   * @param _axisCoord the radius that bars grow from
   * @param x1 the angle of one edge
   * @param availSpace the plot area, whose middle is the pole
   */
  constructor(
    chart: Chart,
    readonly _axisCoord: number,
    baselineCoord: number,
    endCoord: number,
    x1: number,
    x2: number,
    availSpace: Rectangle,
  ) {
    super(chart.getCtx());
    this._dataItemGaps = getDataItemGaps(chart) * LumoChartPolarBar._MAX_DATA_ITEM_GAP;
    this._availSpace = availSpace.clone();
    this.#isStraight = isGridPolygonal(chart);
    this._setBarCoords(baselineCoord, endCoord, x1, x2);
  }

  /** @param color that the rings of hovered bars are derived from */
  setLook(
    fill: Fill,
    stroke: Stroke | null,
    color: string,
    [innerColor, outerColor]: readonly [string, string],
    className?: string | null,
    style?: object | null,
  ): void {
    this.setFill(fill);
    this.setStroke(stroke);
    const inner = new Stroke(innerColor, 1, INNER_STROKE_WIDTH);
    this.setHoverStroke(
      inner,
      new Stroke(SelectionEffectUtils.getHoverBorderColor(color), 1, OUTER_STROKE_WIDTH),
    );
    this.setSelectedStroke(inner, new Stroke(outerColor, 1, OUTER_STROKE_WIDTH));
    if (className) this.setClassName(className);
    if (style) this.setStyle(style);
  }

  _setBarCoords(baselineCoord: number, endCoord: number, x1: number, x2: number): void {
    this._baselineCoord = baselineCoord;
    this._endCoord = endCoord;
    this._x1 = x1;
    this._x2 = x2;
    this._bbox = null;
    this.setCmds(this.#getOutline());
  }

  #getOutline(): string {
    let [inner, outer] = [this._baselineCoord, this._endCoord].sort((a, b) => a - b);
    const hasGaps = outer - inner >= LumoChartPolarBar._MIN_BAR_LENGTH_FOR_GAPS;
    const gap = hasGaps ? this._dataItemGaps : 0;
    // The pole has no neighbour.
    if (inner > 0) inner += gap / 2;
    outer -= gap / 2;
    const [start, end] = this.#getAngles(outer, gap);
    const [innerStart, innerEnd] = this.#getAngles(inner, gap);
    const first = this.#toPoint(outer, start);
    const parts = [PathUtils.moveTo(first.x, first.y), this.#drawEdge(outer, start, end, 1)];
    const corner = this.#toPoint(inner, innerEnd);
    parts.push(PathUtils.lineTo(corner.x, corner.y));
    if (inner > 0) parts.push(this.#drawEdge(inner, innerEnd, innerStart, 0));
    return `${parts.join('')}Z`;
  }

  /** The edges at a radius. The gap is as wide there as anywhere, so it takes a greater angle near the pole. */
  #getAngles(radius: number, gap: number): [start: number, end: number] {
    const [start, end] = [Math.min(this._x1, this._x2), Math.max(this._x1, this._x2)];
    const isWhole = end - start >= 2 * Math.PI - 0.001;
    const inset = radius > 0 && !isWhole ? Math.min(gap / 2 / radius, (end - start) / 2) : 0;
    return [start + inset, end - inset];
  }

  #drawEdge(radius: number, from: number, to: number, direction: 0 | 1): string {
    const end = this.#toPoint(radius, to);
    if (this.#isStraight) return PathUtils.lineTo(end.x, end.y);
    const extent = Math.abs(to - from);
    if (extent < 2 * Math.PI - 0.001) return PathUtils.arcTo(radius, radius, extent, direction, end.x, end.y);
    // An arc that ends where it starts draws nothing.
    const middle = this.#toPoint(radius, (from + to) / 2);
    return [middle, end]
      .map(({ x, y }) => PathUtils.arcTo(radius, radius, Math.PI, direction, x, y))
      .join('');
  }

  #toPoint(radius: number, angle: number): Point {
    return polarToCartesian(radius, angle, this._availSpace);
  }

  getAnimParams(): number[] {
    return [this._baselineCoord, this._endCoord, this._x1, this._x2];
  }

  setAnimParams([baseline, end, x1, x2]: readonly number[]): void {
    this._setBarCoords(baseline, end, x1, x2);
  }

  /** Lets the bar grow while it turns to its place from the top. */
  getDisplayAnim(duration: number): CustomAnimation {
    return animateParams(this, duration, [this._axisCoord, this._axisCoord, 0, 0], this.getAnimParams());
  }

  /** Grows the bar in its place. */
  getInsertAnim(duration: number): CustomAnimation {
    return addFadeIn(animateParams(this, duration, this.#getEmptyState(), this.getAnimParams()), this);
  }

  getDeleteAnim(duration: number): CustomAnimation {
    return animateRemoval(this, duration, this.#getEmptyState());
  }

  #getEmptyState(): number[] {
    return [this._baselineCoord, this._baselineCoord, this._x1, this._x2];
  }

  /** The box around the corners and the points of the outline that lie farthest out. */
  override getDimensionsSelf(target?: Displayable | null): Rectangle {
    this._bbox ??= this.#findBounds();
    return this.ConvertCoordSpaceRect(this._bbox, target);
  }

  #findBounds(): Rectangle {
    const [start, end] = this.#getAngles(0, 0);
    const angles = [start, end];
    const quarter = Math.PI / 2;
    const last = Math.min(end, start + 2 * Math.PI);
    for (let angle = Math.ceil(start / quarter) * quarter; angle < last; angle += quarter) angles.push(angle);
    const points = [this._baselineCoord, this._endCoord].flatMap((radius) =>
      angles.map((angle) => this.#toPoint(radius, angle)),
    );
    const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
    const [left, top] = [Math.min(...xs), Math.min(...ys)];
    return new Rectangle(left, top, Math.max(...xs) - left, Math.max(...ys) - top);
  }
}
