import { type Container, Dimension, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import type { AxisType } from '../model/options';
import { _alignYAxes, alignYToY2, isYFollowing, releaseSteps } from './axis-alignment';
import { _createXAxis, _createY2Axis, _createYAxis, measureAxis } from './axis-creation';
import {
  _addAxisGaps,
  _getSplitAvailSpace,
  _positionAxis,
  _setOverflow,
  type AxisRecord,
} from './axis-placement';
import { getTickLabelGapSize, getTickLabelHeight } from './tick-labels';

/** The part of the prices of a stock, above the volumes. */
const STOCK_SPLIT = 0.75;

/** From one of two axes beside each other to the next, in heights of a label. */
const LABELS_BETWEEN = 1.2;

const createAxis = { x: _createXAxis, y: _createYAxis, y2: _createY2Axis };

/**
 * Finds the places of the axes around a plot area. How high those across the chart are says how long the upright ones
 * can be, and how wide these are, how long the others.
 */
export class CartesianLayout {
  readonly records: Record<AxisType, AxisRecord | null> = { x: null, y: null, y2: null };
  readonly #total: Rectangle;
  readonly #across: readonly AxisType[];
  readonly #upright: readonly AxisType[];
  readonly #isSplit: boolean;
  readonly #isYFollowing: boolean;

  /** @param space of which the plot area is left */
  constructor(
    private readonly chart: Chart,
    private readonly container: Container,
    private readonly space: Rectangle,
  ) {
    keepWholePixels(space);
    this.#total = space.clone();
    const isHorizontal = Types.isHorizontal(chart);
    this.#across = isHorizontal ? ['y', 'y2'] : ['x'];
    this.#upright = isHorizontal ? ['x'] : ['y', 'y2'];
    this.#isSplit = Data.isSplitDualY(chart);
    this.#isYFollowing = isYFollowing(chart);
    _addAxisGaps(chart, space);
  }

  place(): void {
    const { space } = this;
    const whole = space.clone();
    this.#measure(this.#across);
    for (let pass = 0; pass < 2; pass++) {
      const height = this.#getHeight();
      Object.assign(space, whole);
      this.#position(this.#across);
      this.#measure(this.#upright);
      this.#position(this.#upright);
      // With less width, labels may need more height, for which there must be room first.
      this.#measure(this.#across);
      if (Math.abs(this.#getHeight() - height) <= 1) break;
    }
    for (const type of this.#across) this.records[type]?.axis.setTranslateX(space.x);
    const [first, second] = this.#across.flatMap((type) => this.records[type] ?? []);
    if (second) this.#shareOverflow(first, second);
    _setOverflow(space, first, ...this.#upright.map((type) => this.records[type]));
  }

  draw(): void {
    const { x, y, y2 } = this.records;
    this.#drawAxis('y');
    if (!this.#isSplit) _alignYAxes(this.chart, y, y2);
    this.#drawAxis('y2');
    if (x) this.#drawAxis('x');
  }

  #drawAxis(type: AxisType): void {
    const record = this.records[type];
    if (!record) return;
    const { axis, options, dim } = record;
    if (!this.#isSplit || type === 'x') {
      axis.render(options, dim.w, dim.h);
      return;
    }
    // Both axes have the whole plot area for their places, and draw in their part of it.
    const { x, y, w, h } = this.#getPart(this.space, type);
    if (Types.isHorizontal(this.chart)) axis.render(options, w, dim.h, x, 0);
    else axis.render(options, dim.w, h, 0, y);
  }

  #measure(types: readonly AxisType[]): void {
    if (types.includes('y')) releaseSteps(this.records.y, this.records.y2);
    for (const type of types) this.#measureAxis(type);
    const { y, y2 } = this.records;
    if (!types.includes('y') || !y || !y2 || this.#isSplit) return;
    if (this.#isYFollowing) {
      alignYToY2(y, y2);
      this.#measureAxis('y');
    }
    _alignYAxes(this.chart, y, y2);
    this.#measureAxis('y2');
  }

  #measureAxis(type: AxisType): void {
    const { chart, container, space } = this;
    const own = this.#isSplit && type !== 'x' ? this.#getPart(space, type) : space;
    const record = this.records[type];
    if (record) measureAxis(chart, record, type, own, this.#total);
    else this.records[type] = createAxis[type](chart, container, own, this.#total);
    const dim = this.records[type]?.dim;
    if (!dim || own === space) return;
    if (Types.isHorizontal(chart)) dim.w = space.w;
    else dim.h = space.h;
  }

  #position(types: readonly AxisType[]): void {
    const { y, y2 } = this.records;
    const areInLine = this.#isSplit && y && y2 && y.options.position === y2.options.position;
    const isTogether = areInLine && types.includes('y');
    if (isTogether) {
      // Each fills its part of the same place.
      y.dim = new Dimension(Math.max(y.dim.w, y2.dim.w), Math.max(y.dim.h, y2.dim.h));
      y2.dim = y.dim;
    }
    for (const type of isTogether ? (['y'] as const) : types) {
      _positionAxis(this.space, this.records[type], getTickLabelGapSize(this.chart, type));
    }
    if (isTogether) y2.axis.setTranslate(y.axis.getTranslateX(), y.axis.getTranslateY());
  }

  /** What all axes across the chart need. */
  #getHeight(): number {
    return this.#across.reduce((height, type) => height + (this.records[type]?.dim.h ?? 0), 0);
  }

  #getPart(space: Rectangle, type: 'y' | 'y2'): Rectangle {
    const { splitterPosition } = this.chart.getOptions();
    const first = Types.isStock(this.chart) ? STOCK_SPLIT : splitterPosition;
    const isSecond = type === 'y2';
    const isHorizontal = Types.isHorizontal(this.chart);
    const part = _getSplitAvailSpace(space, isSecond ? 1 - first : first, isHorizontal, isSecond);
    if (isSecond) return part;
    // The last label of one axis stands beside the first one of the other.
    const gap = LABELS_BETWEEN * getTickLabelHeight(this.chart, type);
    if (isHorizontal) part.w = Math.max(part.w - 2 * gap, 0);
    else part.h = Math.max(part.h - gap, 0);
    return part;
  }

  /** Two axes along the same plot area begin and end at the same places. */
  #shareOverflow(first: AxisRecord, second: AxisRecord): void {
    const axes = [first.axis, second.axis];
    const overflow = {
      left: Math.max(...axes.map((axis) => axis.getLeftOverflow())),
      right: Math.max(...axes.map((axis) => axis.getRightOverflow())),
    };
    for (const type of this.#across) {
      this.records[type]!.options._leastOverflow = overflow;
      this.#measureAxis(type);
    }
  }
}

/** Lines along the edges of the plot area are only sharp between pixels. */
function keepWholePixels(space: Rectangle): void {
  const [right, bottom] = [Math.floor(space.x + space.w), Math.floor(space.y + space.h)];
  space.x = Math.ceil(space.x);
  space.y = Math.ceil(space.y);
  space.w = Math.max(right - space.x, 0);
  space.h = Math.max(bottom - space.y, 0);
}
