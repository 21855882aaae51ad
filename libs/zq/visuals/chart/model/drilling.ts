/** Behind what there is more to see. */
import type { Chart } from '../chart';
import { asRecord, getDataItem, getNestedDataItem, type Index } from './items';
import type { DrillMode } from './options';
import { getSeriesItem } from './series';

/**
 * Drilling is settled by the nearest explicit word: 'on' or 'off' on the series or item itself
 * wins, and anything else leaves it to the chart's mode. With 'seriesOnly' there, series can be
 * drilled but items can't.
 */
function isDrillable(own: string | null | undefined, chart: Chart, modes: readonly DrillMode[]): boolean {
  if (own === 'on' || own === 'off') return own === 'on';
  return modes.includes(chart.getOptions().drilling);
}

export function isSeriesDrillable(chart: Chart, seriesIndex: number): boolean {
  return isDrillable(getSeriesItem(chart, seriesIndex)?.drilling, chart, ['on', 'seriesOnly']);
}

export function isDataItemDrillable(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex?: Index,
): boolean {
  // Without a valid itemIndex the nested lookup gives null, so the group's own item decides.
  const item =
    getNestedDataItem(chart, seriesIndex, groupIndex, itemIndex) ??
    getDataItem(chart, seriesIndex, groupIndex);
  return isDrillable(asRecord(item)?.drilling, chart, ['on']);
}
