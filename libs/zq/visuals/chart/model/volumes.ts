import type { Chart } from '../chart';
import * as Types from './chart-types';
import { asRecord, getCategories } from './items';
import type { ChartItemEntry, ChartSeries } from './options';
import { VOLUME_ID } from './series';

function hasVolume(item: ChartItemEntry): boolean {
  return asRecord(item)?.volume != null;
}

function toVolume(item: ChartItemEntry): ChartItemEntry {
  const { volume, x, color } = asRecord(item) ?? {};
  return volume == null ? null : { value: volume, x, color };
}

/** Draws the volumes of a stock as bars of their own. The small chart of an overview has no room for them. */
export function addVolumes(chart: Chart): void {
  const options = chart.getOptions();
  const series = options.series ?? [];
  // The options may be those of another chart, which has added them already.
  const stocks = series.filter(({ id }) => id !== VOLUME_ID);
  const traded = series.findIndex(({ items }) => items?.some(hasVolume));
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
