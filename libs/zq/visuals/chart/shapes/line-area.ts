import {
  Container,
  type Displayable,
  type Fill,
  Path,
  PathUtils,
  Point,
  Polygon,
  Polyline,
  type Rectangle,
  type Shape,
  type Stroke,
} from 'zqs/zqlumo-toolkit';
import ZqSet from 'zqs/zqset';
import { isGridPolygonal } from '../axes/axis-rules';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import { convertAxisCoord } from '../model/coordinates';
import * as Data from '../model/data';
import type { LineType } from '../model/options';
import { getGroupWidth } from '../model/styles';
import { getAreaPath } from './area-path';
import { LumoChartCoord } from './coord';
import { _getCurvedPathCommands, type PointList } from './curve-path';
import { _convertToPointCoords, getPointArrays, type LineFrame } from './line-points';

/** Shows beside a point whether its value has grown or shrunk. */
export interface ValueIndicator {
  indicator: Displayable;
  isUp: boolean;
}

/** The line or the area of a series. */
export class LumoChartLineArea extends Container {
  /** Between a point and its indicator, in pixels. */
  static readonly _INDICATOR_OFFSET = 8;
  static readonly _convertToPointCoords = _convertToPointCoords;
  static readonly _getCurvedPathCommands = _getCurvedPathCommands;

  readonly chartShapeType = 'lineArea';
  /** By the indexes of their groups. */
  readonly _indicatorMap = new Map<number, ValueIndicator>();
  _arCoord: readonly LumoChartCoord[] = [];
  _arBaseCoord: readonly LumoChartCoord[] | null = null;

  /**
   * @param availSpace the plot area, whose middle is the pole of polar charts
   * @param baseline along the value axis, in pixels
   * @param fill of an area
   * @param stroke of a line
   * @param baseType how the lower edge of an area runs. Default: as the upper one.
   * @param arBaseCoord the lower edge, with a coordinate for each of the upper one. Default: the baseline.
   */
  constructor(
    private readonly chart: Chart,
    private readonly bArea: boolean,
    private readonly availSpace: Rectangle,
    private readonly baseline: number,
    private readonly inlineStyle: object | null,
    private readonly styleClass: string | null,
    private readonly areaFill: Fill | null,
    private readonly lineStroke: Stroke | null,
    private readonly type: LineType,
    arCoord: readonly LumoChartCoord[],
    private readonly baseType: LineType = type,
    arBaseCoord: readonly LumoChartCoord[] | null = null,
  ) {
    super(chart.getCtx());
    this.setCoords(arCoord, arBaseCoord);
  }

  isArea(): boolean {
    return this.bArea;
  }

  getCoords(): readonly LumoChartCoord[] {
    return this._arCoord;
  }

  getBaseCoords(): readonly LumoChartCoord[] | null {
    return this._arBaseCoord;
  }

  getBaseline(): number {
    return this.baseline;
  }

  /** Draws the shape anew. */
  setCoords(arCoord: readonly LumoChartCoord[], arBaseCoord: readonly LumoChartCoord[] | null = null): void {
    this._arCoord = arCoord;
    this._arBaseCoord = arBaseCoord;
    const previous = Array.from({ length: this.getNumChildren() }, (_, i) => this.getChildAt(i));
    if (this.bArea) this.#renderArea();
    else this._renderLines();
    // Only now, so that a gradient that both use stays.
    for (const child of previous) {
      child?.removeFromParent();
      child?.destroy();
    }
    this._positionIndicators();
  }

  /** Forgets the points that it doesn't draw, since they would come back with animation parameters. */
  dropFilteredCoords(): void {
    const { _arCoord: coords, _arBaseCoord: baseCoords } = this;
    const isDrawn = (_: unknown, i: number) => !coords[i].filtered || baseCoords?.[i].filtered === false;
    if (coords.every(isDrawn)) return;
    this.setCoords(coords.filter(isDrawn), baseCoords?.filter(isDrawn));
  }

  /** Four numbers for each coordinate, then as many for each of the lower edge. */
  getAnimParams(): number[] {
    return [...this._arCoord, ...(this._arBaseCoord ?? [])].flatMap(({ x, y1, y2, groupIndex }) =>
      x === null
        ? [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY, groupIndex]
        : [x, y1 as number, y2 as number, groupIndex],
    );
  }

  setAnimParams(params: readonly number[]): void {
    const coords = LumoChartLineArea._animParamsToCoords(params);
    if (!this._arBaseCoord) this.setCoords(coords);
    else this.setCoords(coords.slice(0, coords.length / 2), coords.slice(coords.length / 2));
  }

  /** What is between a missing value and a present one counts as missing. */
  static _animParamsToCoords(params: readonly number[]): LumoChartCoord[] {
    const coords: LumoChartCoord[] = [];
    for (let i = 0; i + 3 < params.length; i += 4) {
      const [x, y1, y2, groupIndex] = params.slice(i, i + 4);
      coords.push(
        Number.isFinite(x)
          ? new LumoChartCoord(x, y1, y2, groupIndex)
          : new LumoChartCoord(null, null, null, groupIndex),
      );
    }
    return coords;
  }

  /** The groups in which both shapes draw a point, by their indexes here. */
  getCommonGroupIndices(other: LumoChartLineArea): number[] {
    const isDrawn = ({ filtered, x }: LumoChartCoord) => !filtered && x !== null;
    const groups = new ZqSet(other._arCoord.filter(isDrawn).map(({ group }) => group));
    return this._arCoord
      .filter((coord) => isDrawn(coord) && groups.has(coord.group))
      .map(({ groupIndex }) => groupIndex);
  }

  /** Has an indicator follow the point of a group. */
  addIndicator(groupIndex: number, indicator: Displayable, isUp: boolean): void {
    this._indicatorMap.set(groupIndex, { indicator, isUp });
  }

  #renderArea(): void {
    const { type, baseType } = this;
    const frame = {
      ...this.#getFrame(),
      splineType: this._getSplineType(),
      isPolar: Types.isPolar(this.chart),
    };
    const base = this._arBaseCoord && { coords: this._arBaseCoord, type: baseType };
    const path = new Path(this.getCtx(), getAreaPath({ coords: this._arCoord, type }, base, frame));
    path.setFillRule('evenodd');
    path.setFill(this.areaFill);
    this.#addStyled(path);
  }

  _renderLines(): void {
    for (const points of this._getPointArrays(this._arCoord, this.type)) {
      if (points.length > 0) this.#addLine(points);
    }
  }

  #addLine(points: PointList): void {
    const context = this.getCtx();
    let line: Shape;
    if (this.type === 'curved') {
      line = new Path(context, _getCurvedPathCommands(points, false, this._getSplineType()));
    } else {
      // Each segment is a line by itself, also around a centre.
      const LineShape = this._isRing() && this.type !== 'segmented' ? Polygon : Polyline;
      line = new LineShape(context, points as number[]);
    }
    line.setStroke(this.lineStroke);
    this.#addStyled(line);
  }

  #addStyled(shape: Shape): void {
    if (this.styleClass) shape.setClassName(this.styleClass);
    if (this.inlineStyle) shape.setStyle(this.inlineStyle);
    this.addChild(shape);
  }

  /** One list of points in the plot area for each unbroken piece. */
  _getPointArrays(coords: readonly LumoChartCoord[], type: LineType): PointList[] {
    const arrays = getPointArrays(coords, type, this.#getFrame());
    // Around a centre, the last group is followed by the first one, also in a line that has gaps elsewhere.
    const isJoined = this._hasAllGroups() && coords[0]?.x !== null && coords.at(-1)?.x !== null;
    if (!isJoined || arrays.length < 2 || type === 'segmented') return arrays;
    const [first, ...others] = arrays;
    return [[...others.pop()!, ...first], ...others];
  }

  #getFrame(): LineFrame {
    const { chart, baseline } = this;
    return {
      baseline,
      isRing: this._isRing(),
      groupWidth: getGroupWidth(chart) * (Types.isLeftwards(chart) ? -1 : 1),
      isRound: Types.isPolar(chart) && !isGridPolygonal(chart),
      pushCoord: (points, x, y) => this._pushCoord(points, x, y),
    };
  }

  /** Tenths of a pixel keep the drawing small. */
  _pushCoord(points: PointList, x: number, y: number): void {
    const point = convertAxisCoord(this.chart, new Point(x, y), this.availSpace);
    points.push(Math.round(point.x * 10) / 10, Math.round(point.y * 10) / 10);
  }

  /** Whether the last group is joined to the first one, around the centre. */
  _isRing(): boolean {
    return this._hasAllGroups() && this._arCoord.every(({ x }) => x !== null);
  }

  /** Whether there is a coordinate for each group around a centre. */
  _hasAllGroups(): boolean {
    const { chart, _arCoord } = this;
    return Types.isPolar(chart) && Types.hasGroupAxis(chart) && _arCoord.length >= Data.getGroupCount(chart);
  }

  _getSplineType(): string {
    const { chart } = this;
    if (Types.isScatterBubble(chart)) return PathUtils.SPLINE_TYPE_CARDINAL;
    if (Types.isPolar(chart)) {
      return this._isRing() ? PathUtils.SPLINE_TYPE_CARDINAL_CLOSED : PathUtils.SPLINE_TYPE_CARDINAL;
    }
    return Types.isHorizontal(chart)
      ? PathUtils.SPLINE_TYPE_MONOTONE_HORIZONTAL
      : PathUtils.SPLINE_TYPE_MONOTONE_VERTICAL;
  }

  _positionIndicators(): void {
    for (const coord of this._indicatorMap.size > 0 ? this._arCoord : []) {
      const entry = this._indicatorMap.get(coord.groupIndex);
      if (!entry || coord.x === null) continue;
      const y = coord.getValueCoord(this.baseline);
      const offset = entry.isUp ? -LumoChartLineArea._INDICATOR_OFFSET : LumoChartLineArea._INDICATOR_OFFSET;
      const point = convertAxisCoord(this.chart, new Point(coord.x, y + offset), this.availSpace);
      entry.indicator.setTranslate(point.x, point.y);
      entry.indicator.setAlpha(1);
      entry.indicator.getParent()?.addChild(entry.indicator);
    }
  }
}
