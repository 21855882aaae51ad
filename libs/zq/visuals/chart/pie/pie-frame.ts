import { Agent, Container, CSSStyle, Point, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Data from '../model/data';
import type { ChartOptions } from '../model/options';
import * as PieData from '../model/pie-data';
import { isSelectionExploded } from '../model/styles';
import { THREED_TILT } from './pie-geometry';
import { _FEELER_RAD_MINSIZE, fitsInside, measureOutsideLabels } from './pie-labels';
import type { LumoChartPieSlice } from './pie-slice';

export type PieLabelPosition = 'auto' | 'none' | 'center' | 'outsideSlice';

// Parts of the radius: the height of a pie in three dimensions, and what rings and pulled slices need around it.
const DEPTH = 0.15;
const MARGIN = 0.03;
const EXPLODE_MARGIN = 0.12;

/** How much of the width labels and their lines may take on each side. */
const MAX_LABEL_SHARE = 0.36;

/** Labels leave the pie this part of what there would be room for. */
const LEAST_RATIO = 0.4;
/** With less room beside it, a pie does without labels there. In pixels. */
const MIN_LABEL_ROOM = 50;

/** The first slice begins at the top. */
const START_ANGLE = 90;

/** Knows how large a pie is and how its slices share it. Sizes are in pixels. */
export abstract class PieFrame extends Container {
  protected _slices: LumoChartPieSlice[] = [];
  /** Those with labels beside the pie. */
  protected outsideSlices: LumoChartPieSlice[] = [];
  protected _center = new Point();
  protected _radiusX = 0;
  protected _radiusY = 0;
  protected _depth = 0;
  private readonly space: Rectangle;

  /** @param space for the pie and its labels */
  constructor(
    readonly chart: Chart,
    space: Rectangle,
  ) {
    super(chart.getCtx());
    this.space = space.clone();
  }

  /** The slices in the order in which they are drawn. It is the pie's own list. */
  __getSlices(): LumoChartPieSlice[] {
    return this._slices;
  }

  getSpace(): Rectangle {
    return this.space;
  }

  getCenter(): Point {
    return this._center;
  }

  getRadiusX(): number {
    return this._radiusX;
  }

  getRadiusY(): number {
    return this._radiusY;
  }

  getInnerRadius(): number {
    return this.chart.getOptions().styleDefaults.pieInnerRadius * this._radiusX;
  }

  getDepth(): number {
    return this._depth;
  }

  is3D(): boolean {
    return this.chart.getOptions().styleDefaults.threeDEffect === 'on';
  }

  getOptions(): ChartOptions {
    return this.chart.getOptions();
  }

  getTotalValue(): number {
    return this._slices.reduce((sum, slice) => sum + slice.getVal(), 0);
  }

  /** In seconds. */
  getAnimDuration(): number {
    return CSSStyle.getTimeMilliseconds(this.chart.getOptions().styleDefaults.animationDuration) / 1000;
  }

  getSeriesLabelPos(seriesIndex: number | null): PieLabelPosition {
    const item = seriesIndex === null ? null : Data.getDataItem(this.chart, seriesIndex, 0);
    const own = typeof item === 'object' ? item?.labelPosition : null;
    // The default is meant for charts with axes, which have no labels by themselves.
    const common = this.chart.getRawOptions().styleDefaults?.dataLabelPosition;
    return this.parseLabelPos([own || common || 'auto'].flat()[0]);
  }

  parseLabelPos(position: string): PieLabelPosition {
    if (position === 'none' || position === 'center' || position === 'outsideSlice') return position;
    if (position === 'insideBarEdge') return 'center';
    return position === 'outsideBarEdge' ? 'outsideSlice' : 'auto';
  }

  /** @param shift from the middle of the space */
  protected setRadius(radius: number, shift = 0): void {
    const { x, y, w, h } = this.space;
    this._radiusX = radius;
    this._radiusY = this.is3D() ? radius * THREED_TILT : radius;
    this._depth = this.is3D() ? radius * DEPTH : 0;
    this._center = new Point(x + w / 2 + shift, y + (h - this._depth) / 2);
  }

  /** Makes the pie as large as its labels allow, and gives each slice its place. */
  protected layOut(): void {
    const { w, h } = this.space;
    const full = this.#getRadiusFor(w, h);
    this.setRadius(full);
    this.#placeSlices();
    this.outsideSlices = [];
    const reachAtLeast = full * LEAST_RATIO * (1 + _FEELER_RAD_MINSIZE);
    const maxLabelRoom = Math.min(w * MAX_LABEL_SHARE, w / 2 - reachAtLeast);
    if (maxLabelRoom < MIN_LABEL_ROOM) return;
    let wanted = this.#findOutsideSlices();
    // A smaller pie has room for fewer labels inside, so more of them may need some beside it.
    while (wanted.length > this.outsideSlices.length) {
      const labels = measureOutsideLabels(this, wanted, maxLabelRoom);
      const room = (w - labels.left - labels.right) / (1 + _FEELER_RAD_MINSIZE);
      const radius = this.#getRadiusFor(room, h);
      // Away from the longer labels, as far as they need it.
      const reach = radius * (1 + _FEELER_RAD_MINSIZE);
      const [tooLeft, tooRight] = [labels.left + reach - w / 2, labels.right + reach - w / 2];
      this.setRadius(radius, Math.max(tooLeft, 0) - Math.max(tooRight, 0));
      this.#placeSlices();
      this.outsideSlices = wanted;
      wanted = this.#findOutsideSlices();
    }
  }

  #getRadiusFor(w: number, h: number): number {
    const isPulled = this._slices.some((slice) => slice.getExplode() > 0);
    const canBePulled = this.chart.isSelectionSupported() && isSelectionExploded(this.chart);
    const margin = MARGIN + (isPulled || canBePulled ? EXPLODE_MARGIN : 0);
    const heightRatio = this.is3D() ? 2 * THREED_TILT + DEPTH : 2;
    return Math.max(Math.min(w / 2, h / heightRatio) / (1 + margin), 0);
  }

  #findOutsideSlices(): LumoChartPieSlice[] {
    return this._slices.filter((slice) => {
      const position = this.getSeriesLabelPos(slice.getSeriesIndex());
      return position === 'outsideSlice' || (position === 'auto' && !fitsInside(this, slice));
    });
  }

  #placeSlices(): void {
    for (const [slice, start, extent] of this.#shareCircle()) slice.place(start, extent);
  }

  /** Only divides the circle anew, for slices that know their places. */
  protected turnSlices(): void {
    for (const [slice, start, extent] of this.#shareCircle()) slice.setAngles(start, extent);
  }

  /** Slices follow each other clockwise. */
  #shareCircle(): [slice: LumoChartPieSlice, start: number, extent: number][] {
    const total = this.getTotalValue();
    let angle = START_ANGLE;
    return this._slices.map((slice) => {
      const extent = total > 0 ? (slice.getVal() / total) * 360 : 0;
      angle -= extent;
      return [slice, angle, extent];
    });
  }

  /** The largest box in the hole, or in the pie itself if it has none. On the stage. */
  getCenterSpace(): Rectangle {
    const innerRadius = this.getInnerRadius() || this._radiusX;
    const half = innerRadius * Math.SQRT1_2;
    const halfHeight = (half * this._radiusY) / this._radiusX || 0;
    const { x, y } = this._center;
    return new Rectangle(x - half, y - halfHeight, 2 * half, 2 * halfHeight);
  }

  protected _createSlices(makeSlice: (seriesIndex: number | null) => LumoChartPieSlice): LumoChartPieSlice[] {
    const { chart } = this;
    const slices = PieData.getRenderedSeriesIndices(chart)
      .filter((i) => Data.isDataItemRendered(chart, i, 0))
      .map(makeSlice)
      .filter((slice) => slice.getVal() > 0);
    const isOtherHidden = Data.getHiddenCategories(chart).includes(PieData.OTHER_ID);
    if (PieData.getOtherVal(chart) > 0 && !isOtherHidden) {
      const otherSlice = makeSlice(null);
      if (chart.getOptions().sorting === 'ascending') slices.unshift(otherSlice);
      else slices.push(otherSlice);
    }
    return Agent.isRightToLeft(chart.getCtx()) ? slices.reverse() : slices;
  }
}
