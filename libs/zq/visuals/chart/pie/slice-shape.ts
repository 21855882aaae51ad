import {
  ColorUtils,
  type Fill,
  type Line,
  LinearGradientFill,
  type MultilineText,
  type OutputText,
  PatternFill,
  type Point,
  type Shape,
  SolidFill,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Data from '../model/data';
import * as PieData from '../model/pie-data';
import * as Styles from '../model/styles';
import { getGradientAlphas, getGradientColors } from './gradients';
import type { LumoChartPie } from './pie';
import type { PieFrame } from './pie-frame';
import { normalizeAngle, reflectAngleOverYAxis } from './pie-geometry';

/** How far a slice is pulled out, as a part of the radius. */
const EXPLODE_DISTANCE = 0.12;

/** The largest gap between two slices, in pixels. */
const MAX_GAP = 3;

/** Where a slice is and how it looks. Angles are in degrees from the right, against the clock. */
export class PieSliceShape {
  protected readonly _chart: Chart;
  protected readonly _groupIndex = 0;
  protected _value: number;
  protected _fillColor: string;
  protected _strokeColor: string;
  /** Whether it only takes room while the others come. */
  protected _bFillerSlice = false;
  protected _explode = 0;

  _angleStart = 0;
  _angleExtent = 0;
  // In pixels.
  _radiusX = 0;
  _radiusY = 0;
  _centerX = 0;
  _centerY = 0;
  _depth = 0;

  _topSurface: Shape[] = [];
  _leftSurface: Shape[] = [];
  _rightSurface: Shape[] = [];
  _crustSurface: Shape[] = [];
  _sliceLabel: OutputText | MultilineText | null = null;
  _hasFeeler = false;
  _outsideFeelerStart: Point | null = null;
  _outsideFeelerMid: Point | null = null;
  _outsideFeelerEnd: Point | null = null;
  _feelerRad: Line | null = null;
  _feelerHoriz: Line | null = null;
  #labelText: string | null = null;

  /** @param _seriesIndex null for the slice that stands for all small series, and for a filler */
  constructor(
    protected _pieChart: LumoChartPie,
    protected readonly _seriesIndex: number | null = null,
  ) {
    const { chart } = _pieChart;
    this._chart = chart;
    const isOther = _seriesIndex === null;
    this._value = isOther ? PieData.getOtherVal(chart) : (Data.getVal(chart, _seriesIndex, 0) ?? 0);
    this._fillColor = isOther
      ? chart.getOptions().styleDefaults.otherColor
      : Styles.getColor(chart, _seriesIndex, 0);
    this._strokeColor = (!isOther && Styles.getBorderColor(chart, _seriesIndex, 0)) || 'none';
  }

  getPieChart(): LumoChartPie {
    return this._pieChart;
  }

  getSeriesIndex(): number | null {
    return this._seriesIndex;
  }

  getVal(): number {
    return this._value;
  }

  isFiller(): boolean {
    return this._bFillerSlice;
  }

  getFillColor(): string {
    return this._fillColor;
  }

  getStrokeColor(): string {
    return this._strokeColor;
  }

  getBorderWidth(): number {
    return this._seriesIndex === null ? 0 : Styles.getBorderWidth(this._chart, this._seriesIndex, 0);
  }

  getSliceGap(): number {
    return Styles.getDataItemGaps(this._chart) * MAX_GAP;
  }

  /** As much of the radius as the pie's own hole has. */
  getInnerRadius(): number {
    return (this._pieChart.getInnerRadius() / this._pieChart.getRadiusX()) * this._radiusX || 0;
  }

  getMiddleAngle(): number {
    return normalizeAngle(this._angleStart + this._angleExtent / 2);
  }

  getTopFill(): Fill {
    const { _chart: chart, _fillColor: color, _seriesIndex } = this;
    const pattern = _seriesIndex === null ? null : Styles.getPattern(chart, _seriesIndex, 0);
    if (pattern) return new PatternFill(pattern, color);
    if (Styles.getSeriesEffect(chart) !== 'gradient') return new SolidFill(color);
    const colors = getGradientColors(ColorUtils.getRGB(color), '2D') ?? [];
    const alphas = getGradientAlphas(ColorUtils.getAlpha(color), '2D')?.slice(0, colors.length);
    return new LinearGradientFill(270, colors, alphas, [0, 1]);
  }

  /** Takes its place in a pie that isn't being animated. */
  place(angleStart: number, angleExtent: number): void {
    this.setAngles(angleStart, angleExtent);
    const pie = this._pieChart;
    this._radiusX = pie.getRadiusX();
    this._radiusY = pie.getRadiusY();
    this._depth = pie.getDepth();
    this.#placeCenter();
  }

  setAngles(angleStart: number, angleExtent: number): void {
    this._angleStart = angleStart;
    this._angleExtent = angleExtent;
  }

  #placeCenter(): void {
    const { x, y } = this._pieChart.getCenter();
    const distance = this._explode * EXPLODE_DISTANCE;
    const [dx, dy] = [distance * this._radiusX, distance * this._radiusY];
    const center = reflectAngleOverYAxis(this.getMiddleAngle(), x, y, dx, dy);
    this._centerX = center.x;
    this._centerY = center.y;
  }

  getExplode(): number {
    return this._explode;
  }

  /** @param explode from 0 for a slice in its place to 1 for one that is pulled out */
  setExplode(explode: number): void {
    const [x, y] = [this._centerX, this._centerY];
    this._explode = explode;
    this.#placeCenter();
    for (const displayable of this.getDisplayables()) {
      const [tx, ty] = [displayable.getTranslateX(), displayable.getTranslateY()];
      displayable.setTranslate(tx + this._centerX - x, ty + this._centerY - y);
    }
  }

  getDisplayables(): (Shape | MultilineText)[] {
    return [
      ...this._topSurface,
      ...this._leftSurface,
      ...this._rightSurface,
      ...this._crustSurface,
      ...[this._sliceLabel, this._feelerRad, this._feelerHoriz].filter((part) => part !== null),
    ];
  }

  getSliceLabelString(): string | null {
    return this.#labelText;
  }

  setSliceLabelString(text: string): void {
    this.#labelText = text;
  }

  GetAnimParams(): number[] {
    const { _fillColor: color } = this;
    return [
      this._value,
      this._radiusX,
      this._radiusY,
      this._explode,
      this._centerX,
      this._centerY,
      this._depth,
      ColorUtils.getRed(color),
      ColorUtils.getGreen(color),
      ColorUtils.getBlue(color),
      ColorUtils.getAlpha(color),
    ];
  }

  /** The pie draws its slices anew afterwards. */
  SetAnimParams(params: readonly number[]): void {
    const [value, radiusX, radiusY, explode, centerX, centerY, depth, red, green, blue, alpha] = params;
    this._value = value;
    this._radiusX = radiusX;
    this._radiusY = radiusY;
    this._explode = explode;
    this._centerX = centerX;
    this._centerY = centerY;
    this._depth = depth;
    this._fillColor = ColorUtils.makeRGBA(Math.round(red), Math.round(green), Math.round(blue), alpha);
  }

  /** The state of a slice that nothing is left of, at its place in a pie. */
  getDeletedAnimParams(pie: PieFrame = this._pieChart): number[] {
    const { x, y } = pie.getCenter();
    const color = this.GetAnimParams().slice(7);
    return [0, pie.getRadiusX(), pie.getRadiusY(), 0, x, y, pie.getDepth(), ...color];
  }

  /** @param x in the pie, as is `y` */
  contains(x: number, y: number): boolean {
    const center = this._pieChart.getCenter();
    const [u, v] = [(x - center.x) / this._radiusX, (y - center.y) / this._radiusY];
    let angle = (-Math.atan2(v, u) * 180) / Math.PI;
    while (angle < this._angleStart) angle += 360;
    while (angle - this._angleStart >= 360) angle -= 360;
    const distance = Math.hypot(u, v);
    const isInRing = distance > this._pieChart.getInnerRadius() / this._radiusX && distance ** 2 <= 1;
    return isInRing && angle <= this._angleStart + this._angleExtent;
  }
}
