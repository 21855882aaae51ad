/** Whether there is anything to draw. */
import type { Chart } from '../chart';
import * as Types from './chart-types';
import { getGroupCount, getGroups } from './groups';
import { asRecord } from './items';
import { remember } from './remembering';
import { getSeriesCount, getSeriesItem } from './series';

export function hasData(chart: Chart): boolean {
  return (chart.getOptions()?.series ?? []).some(({ items }) => items?.length);
}

export function hasSeriesData(chart: Chart, seriesIndex: number): boolean {
  return getSeriesItem(chart, seriesIndex)?.items?.some((item) => item != null) === true;
}

function isMissing(time: unknown): boolean {
  return time == null || Number.isNaN(Number(time));
}

/** Whether a chart has nothing to put on its x axis, or on one of times something that is none. */
export function hasInvalidTimeData(chart: Chart): boolean {
  if (!Types.hasAxes(chart)) return false;
  if (getSeriesCount(chart) === 0 || getGroupCount(chart) === 0) return true;
  if (!Types.hasTimeAxis(chart)) return false;
  if (!Types.isMixedFrequency(chart)) return getGroups(chart).some(isMissing);
  const series = chart.getOptions().series!;
  return series.some(({ items }) => items?.some((item) => item != null && isMissing(asRecord(item)?.x)));
}

/** Whether the chart can't be drawn. */
export function hasInvalidData(chart: Chart): boolean {
  return remember(chart.getOptionsCache(), 'hasInvalidData', lacksData, chart);
}

function lacksData(chart: Chart): boolean {
  return !hasData(chart) || hasInvalidTimeData(chart);
}
