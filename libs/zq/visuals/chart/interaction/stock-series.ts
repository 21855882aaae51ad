import type { Chart } from '../chart';
import { isStock } from '../model/chart-types';
import { getSeriesItem, isVolumeSeries, VOLUME_ID } from '../model/series';
import { getStockIdx } from '../model/volumes';

/** The series that the application knows of: the bars of the volumes belong to the stock itself. */
export function getOwnSeriesIdx(chart: Chart, seriesIndex: number): number {
  return isStock(chart) && isVolumeSeries(chart, seriesIndex) ? getStockIdx(chart) : seriesIndex;
}

/** The indexes of all series that the application knows of. */
export function getOwnSeriesIndices(chart: Chart): number[] {
  const series = chart.getOptions().series ?? [];
  return [...series.keys()].filter((i) => getSeriesItem(chart, i)?.id !== VOLUME_ID);
}
