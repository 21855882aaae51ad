import type { Chart } from '../chart';
import * as Types from './chart-types';
import { asRecord, getCategories } from './items';
import type { ChartItemEntry, ChartSeries } from './options';
import { remember } from './remembering';
import { getSeriesType, VOLUME_ID } from './series';

function hasVolume(item: ChartItemEntry): boolean {
  return asRecord(item)?.volume != null;
}

function toVolume(item: ChartItemEntry): ChartItemEntry {
  const { volume, x, color } = asRecord(item) ?? {};
  return volume == null ? null : { value: volume, x, color };
}

/** The stock itself, to which volumes and tips belong. Its average may be listed before it. */
export function getStockIdx(chart: Chart): number {
  return remember(chart.getOptionsCache(), 'stockIdx', findStock, chart);
}

function findStock(chart: Chart): number {
  const series = chart.getOptions().series ?? [];
  const traded = findTraded(series);
  const index = traded < 0 ? series.findIndex((_, i) => getSeriesType(chart, i) === 'candlestick') : traded;
  return Math.max(index, 0);
}

function findTraded(series: readonly ChartSeries[]): number {
  return series.findIndex(({ items }) => items?.some(hasVolume));
}

/** Draws the volumes of a stock as bars of their own. The small chart of an overview has no room for them. */
export function addVolumes(chart: Chart): void {
  const options = chart.getOptions();
  const series = options.series ?? [];
  // The options may be those of another chart, which has added them already.
  const stocks = series.filter(({ id }) => id !== VOLUME_ID);
  const traded = findTraded(series);
  if (traded < 0 || Types.isOverview(chart)) {
    options.series = stocks;
    return;
  }
  const volumes: ChartSeries = {
    id: VOLUME_ID,
    name: options.translations?.labelVolume,
    type: 'bar',
    assignedToY2: 'on',
    categories: [...getCategories(chart, traded)],
    displayInLegend: 'off',
    drilling: 'off',
    _selectable: 'off',
    items: series[traded].items?.map(toVolume),
  };
  options.series = [...stocks, volumes];
  // Prices begin near the lowest one, but the least volume is still more than none.
  if (options.y2Axis.baselineScaling === 'auto') options.y2Axis.baselineScaling = 'zero';
}
