/** Prepares the options that an application gives, once for all that is drawn from them. */
import type { Chart } from '../chart';
import { calcAverageGroupZ } from './average-weight';
import * as Types from './chart-types';
import { asRecord } from './items';
import type { ChartItemEntry, ChartSeries, ItemLooks } from './options';
import { keepSeriesStyles } from './series';
import { convertTimes } from './times';
import { addVolumes } from './volumes';

export { _sanitizeDateTime } from './times';

/** A legend for more series would say nothing that anybody could find. */
const LARGE_SERIES_COUNT = 100;

export function processDataObj(chart: Chart): void {
  const options = chart.getOptions();
  if (Types.isStock(chart)) addVolumes(chart);
  // Before anything is remembered of the groups.
  convertTimes(chart);
  keepSeriesStyles(chart);
  setFlags(chart, options.series ?? []);
  options._averageGroupZ = calcAverageGroupZ(chart);
}

function isOutsideBarEdge({ labelPosition }: ItemLooks): boolean {
  return [labelPosition].flat().includes('outsideBarEdge');
}

function isNegative(item: ChartItemEntry): boolean {
  const record = asRecord(item);
  return Number(record ? (record.close ?? record.value ?? record.y) : item) < 0;
}

/** Keeps what tells the functions for single items that they needn't look at each. */
function setFlags(chart: Chart, series: readonly ChartSeries[]): void {
  const items = series.flatMap((each) => each.items ?? []);
  const records = items.map(asRecord).filter((item) => item !== null);
  const flags = {
    hasLargeSeriesCount: series.length > LARGE_SERIES_COUNT,
    hasSeriesDisplayedInLegend: series.some(({ displayInLegend }) => displayInLegend === 'on'),
    hasDrillableSeries: series.some(({ drilling }) => drilling === 'on'),
    hasNegativeValues: items.some(isNegative),
    hasLowHighSeries: records.some(({ low, high }) => low != null || high != null),
    hasConstantZValue: records.every(({ z }) => z == null),
    hasDataOutsideBarEdge: series.some(isOutsideBarEdge) || records.some(isOutsideBarEdge),
  };
  const cache = chart.getOptionsCache();
  for (const [name, isSet] of Object.entries(flags)) cache.putToCache(name, isSet);
}
