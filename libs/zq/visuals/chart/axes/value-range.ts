import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { asRecord } from '../model/items';
import type { AxisType } from '../model/options';
import { isVolumeSeries } from '../model/series';
import { getMarkerSize, isStackLabelRendered } from '../model/styles';
import { toValue } from '../model/values';
import { _getAxisValueRange } from '../plot/markers';
import { isLog } from './axis-parts';
import { getViewportMinMaxGroupIdx, getXAxisViewportMinMax, type ValueRange } from './viewport';
import { getXValues, toNumber } from './x-values';

/** How far a bubble may reach over the edge of the plot area, in pixels. */
const BUBBLE_OVERLAP = 8;

/** Grows to hold all values that it meets. */
class Extent {
  min = Number.POSITIVE_INFINITY;
  max = Number.NEGATIVE_INFINITY;

  /** @param isPositiveOnly for a logarithmic axis, which has no place for others */
  constructor(private readonly isPositiveOnly = false) {}

  add(value: number | null | undefined, margin = 0): void {
    if (value == null || Number.isNaN(value) || (this.isPositiveOnly && value <= 0)) return;
    const [low, high] = this.isPositiveOnly
      ? [value / 10 ** margin, value * 10 ** margin]
      : [value - margin, value + margin];
    if (low < this.min) this.min = low;
    if (high > this.max) this.max = high;
  }

  toRange(): ValueRange {
    return this.min > this.max ? { min: null, max: null } : { min: this.min, max: this.max };
  }
}

/**
 * The least and the greatest value of the data on an axis. Value axes of charts with groups or times follow what is to
 * be seen of the other axis.
 * @param isPlain leaves out the room that bubbles need around their values
 */
export function getMinMaxVal(chart: Chart, axis: AxisType, isPlain = false): ValueRange {
  const extent = new Extent(isLog(chart, axis));
  const hasBubbles = Types.isBubble(chart) && !isPlain;
  for (const seriesIndex of getCountedSeries(chart, axis)) {
    if (hasBubbles) addBubbles(extent, chart, axis, seriesIndex);
    else if (axis === 'x') addXValues(extent, chart, seriesIndex);
    else addValues(extent, chart, seriesIndex);
  }
  return extent.toRange();
}

/** Whether there must be room beyond the ends of bars and stacks. */
export function isYAdjustmentNeeded(chart: Chart): boolean {
  if (isStackLabelRendered(chart)) return true;
  if (!Data.hasBarSeries(chart)) return false;
  return (
    [chart.getOptions().styleDefaults.dataLabelPosition].flat().includes('outsideBarEdge') ||
    Boolean(chart.getOptionsCache().getFromCache('hasDataOutsideBarEdge'))
  );
}

/** Hidden series keep their room on an axis, unless the chart is to make the best of what is left there. */
function getCountedSeries(chart: Chart, axis: AxisType): number[] {
  const isOnAxis = (i: number) => axis === 'x' || Data.isAssignedToY2(chart, i) === (axis === 'y2');
  const all = Array.from({ length: Data.getSeriesCount(chart) }, (_, i) => i).filter(isOnAxis);
  if (chart.getOptions().hideAndShowBehavior !== 'withRescale') return all;
  const shown = all.filter((i) => Data.isSeriesRendered(chart, i));
  return shown.length > 0 ? shown : all;
}

function addXValues(extent: Extent, chart: Chart, seriesIndex: number): void {
  const { min, minPositive, max } = getXValues(chart, seriesIndex);
  for (const value of [min, minPositive, max]) extent.add(value);
}

function addValues(extent: Extent, chart: Chart, seriesIndex: number): void {
  // The heights of volumes are compared, also where prices begin near their least value.
  if (isVolumeSeries(chart, seriesIndex)) extent.add(0);
  const isFollowing = Types.isBLAC(chart) && !Types.isPolar(chart);
  const last = Data.getGroupCount(chart) - 1;
  const { min, max } = isFollowing ? getViewportMinMaxGroupIdx(chart, seriesIndex) : { min: 0, max: last };
  const addItem = getItemReader(extent, chart, seriesIndex);
  // The page may want to see far more than there is.
  for (let i = Math.max(min, 0); i <= Math.min(max, last); i++) addItem(i);
  if (isFollowing) addCutLines(extent, chart, seriesIndex, min, max);
}

/** What an item reaches over depends on what its series is drawn as. */
function getItemReader(extent: Extent, chart: Chart, seriesIndex: number): (groupIndex: number) => void {
  const type = Data.getSeriesType(chart, seriesIndex);
  if (type === 'candlestick' || type === 'boxPlot' || Data.isRangeSeries(chart, seriesIndex)) {
    return (i) => {
      extent.add(Data.getLowVal(chart, seriesIndex, i));
      extent.add(Data.getHighVal(chart, seriesIndex, i));
      extent.add(Data.getVal(chart, seriesIndex, i));
      if (type === 'boxPlot') addBox(extent, chart, seriesIndex, i);
    };
  }
  const readers = getValueReaders(chart);
  return (i) => {
    for (const read of readers) extent.add(read(chart, seriesIndex, i));
  };
}

/** What is left of a stack closes up. Without rescaling, the axis still has the room of the whole. */
function getValueReaders(chart: Chart): (typeof Data.getCumulativeVal)[] {
  if (!Data.isStacked(chart)) return [Data.getVal];
  const isRescaled = chart.getOptions().hideAndShowBehavior === 'withRescale';
  const hasGap = !isRescaled && Data.getHiddenCategories(chart).length > 0;
  return hasGap ? [Data.getCumulativeVal, Data.getWholeCumulativeVal] : [Data.getCumulativeVal];
}

/** Boxes may have no whiskers, and values outside them. */
function addBox(extent: Extent, chart: Chart, seriesIndex: number, groupIndex: number): void {
  const item = asRecord(Data.getDataItem(chart, seriesIndex, groupIndex));
  for (const quartile of [item?.q1, item?.q2, item?.q3]) extent.add(toValue(quartile));
  const count = Data.getNestedDataItemCount(chart, seriesIndex, groupIndex);
  for (let i = 0; i < count; i++) extent.add(Data.getVal(chart, seriesIndex, groupIndex, i));
}

/** Lines go on to the items beyond the edges. Where they cross these counts, so that the axis changes smoothly. */
function addCutLines(extent: Extent, chart: Chart, seriesIndex: number, first: number, last: number): void {
  if (!['line', 'area', 'lineWithArea'].includes(Data.getSeriesType(chart, seriesIndex))) return;
  const viewport = getXAxisViewportMinMax(chart, true);
  const readers = getValueReaders(chart);
  const addCrossing = (edge: number | null, outer: number, inner: number) => {
    const [outerX, innerX] = [outer, inner].map((i) => toNumber(Data.getXVal(chart, seriesIndex, i)));
    if (edge === null || outerX === null || innerX === null || outerX === innerX) return;
    const ratio = (edge - innerX) / (outerX - innerX);
    if (!(ratio > 0 && ratio < 1)) return;
    for (const read of readers) {
      const [outerValue, innerValue] = [outer, inner].map((i) => read(chart, seriesIndex, i));
      if (outerValue === null || innerValue === null) continue;
      extent.add(innerValue + ratio * (outerValue - innerValue));
    }
  };
  if (first > 0) addCrossing(viewport.min, first - 1, first);
  if (last < Data.getGroupCount(chart) - 1) addCrossing(viewport.max, last + 1, last);
}

function addBubbles(extent: Extent, chart: Chart, axis: AxisType, seriesIndex: number): void {
  const space = chart.__getAxisSpace();
  const length = axis === 'x' ? space?.w : space?.h;
  const unitsPerPixel = length ? _getAxisValueRange(chart, axis === 'x' ? 'x' : 'y') / length : 0;
  for (let i = 0; i < Data.getGroupCount(chart); i++) {
    const value =
      axis === 'x' ? toNumber(Data.getXVal(chart, seriesIndex, i)) : Data.getVal(chart, seriesIndex, i);
    if (value === null) continue;
    const radius = getMarkerSize(chart, seriesIndex, i) / 2;
    extent.add(value, Math.max(radius - BUBBLE_OVERLAP, 0) * unitsPerPixel);
  }
}
