/** What the element tells tests and pages of the parts of its chart. */
import type { Chart } from '../chart';
import { hasAxes } from '../model/chart-types';
import * as Data from '../model/data';
import * as Styles from '../model/styles';

/**
 * Numbers that an item doesn't have are null rather than undefined, so each field is present in
 * the record.
 */
export interface DataItemRecord {
  series: unknown;
  group: unknown;
  color: string;
  borderColor: string | null;
  value: number | null;
  x: unknown;
  z: number | null;
  low: number | null;
  high: number | null;
  open: number | null;
  close: number | null;
  volume: number | null;
  targetValue: number | null;
  selected: boolean;
}

export interface SeriesRecord {
  id: unknown;
  name: string;
  color: string;
}

export interface AreaRecord {
  bounds: { x: number; y: number; width: number; height: number };
}

export interface AxisRecord extends AreaRecord {
  title: string | null;
}

/**
 * Joins what the item itself says with what the data and style helpers work out for the same pair
 * of indexes, such as value and colour. The result is a new object, but series and group are
 * passed on as the helpers return them.
 */
export function describeItem(chart: Chart, seriesIndex: number, itemIndex: number): DataItemRecord | null {
  const item = Data.getDataItem(chart, seriesIndex, itemIndex);
  if (item === null) return null;
  // An item may be a bare number. For 5, the empty object leaves these fields undefined, and they
  // end up as null below, as does x; the value still comes from Data.getVal.
  const { open, close, volume, targetValue, z } = typeof item === 'object' ? item : {};
  return {
    series: Data.getSeries(chart, seriesIndex),
    group: Data.getGroup(chart, itemIndex),
    color: Styles.getColor(chart, seriesIndex, itemIndex),
    borderColor: Styles.getBorderColor(chart, seriesIndex, itemIndex) ?? null,
    value: Data.getVal(chart, seriesIndex, itemIndex),
    x: typeof item === 'object' ? (item.x ?? null) : null,
    z: z ?? null,
    low: Data.getLowVal(chart, seriesIndex, itemIndex),
    high: Data.getHighVal(chart, seriesIndex, itemIndex),
    open: open ?? null,
    close: close ?? null,
    volume: volume ?? null,
    targetValue: targetValue ?? null,
    selected: Data.isDataSelected(chart, seriesIndex, itemIndex),
  };
}

/**
 * The series is checked first, so an index without one gives null instead of a record. The colour
 * is asked for without an item index, for the series as a whole.
 */
export function describeSeries(chart: Chart, seriesIndex: number): SeriesRecord | null {
  if (!Data.getSeriesItem(chart, seriesIndex)) return null;
  return {
    id: Data.getSeries(chart, seriesIndex),
    name: Data.getSeriesLabel(chart, seriesIndex),
    color: Styles.getColor(chart, seriesIndex),
  };
}

/** On the stage; null for a chart that shows none. */
export function describePlotArea(chart: Chart): AreaRecord | null {
  const space = chart.__getPlotAreaSpace();
  return space && { bounds: { x: space.x, y: space.y, width: space.w, height: space.h } };
}

export function describeAxis(chart: Chart, name: 'xAxis' | 'yAxis' | 'y2Axis'): AxisRecord | null {
  const axis = chart[name];
  // A chart type without axes gives null here, and its axis isn't asked for bounds even if the
  // object exists.
  const bounds = hasAxes(chart) ? axis?.__getBounds() : null;
  if (!axis || !bounds) return null;
  // Bounds are in the axis's own coordinates, so the corner is moved to the stage while the size
  // stays. The title comes from the chart's options, not from the drawn axis.
  const { x, y } = axis.localToStage(bounds);
  return { bounds: { x, y, width: bounds.w, height: bounds.h }, title: chart.Options[name].title ?? null };
}

export { getGroup, getGroupCount, getSeriesCount } from '../model/data';
