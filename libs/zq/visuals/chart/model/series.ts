/** Which series there are, and what each is drawn as. */
import type { Chart } from '../chart';
import * as Types from './chart-types';
import { isEqualId } from './data-item';
import type { ChartSeries, ChartType, SeriesType } from './options';
import { rememberSeries } from './remembering';

const DEFAULT_TYPES: { [K in ChartType]?: SeriesType } = {
  bar: 'bar',
  line: 'line',
  area: 'area',
  lineWithArea: 'lineWithArea',
  stock: 'candlestick',
  boxPlot: 'boxPlot',
};

/** What the series of a combination are in turn. */
export const _SERIES_TYPE_RAMP: readonly SeriesType[] = ['bar', 'line'];

/** The key of the series that the chart adds for the volumes of a stock. */
export const VOLUME_ID = '_lumoVolume';

export function isVolumeSeries(chart: Chart, seriesIndex: number): boolean {
  return getSeriesItem(chart, seriesIndex)?.id === VOLUME_ID;
}

export function getSeriesCount(chart: Chart): number {
  return chart.getOptions().series?.length ?? 0;
}

export function getSeriesItem(chart: Chart, seriesIndex: number): ChartSeries | undefined {
  return chart.getOptions().series?.[seriesIndex] ?? undefined;
}

/** The key by which the application knows the series. */
export function getSeries(chart: Chart, seriesIndex: number): unknown {
  const series = getSeriesItem(chart, seriesIndex);
  if (!series) return null;
  return series.id || (series.name ?? String(seriesIndex));
}

/** @param key also as text, as attributes of elements have it */
export function getSeriesIdx(chart: Chart, key: unknown): number {
  // biome-ignore lint/suspicious/noDoubleEquals: the text 1 is the key 1 here
  return (chart.getOptions().series ?? []).findIndex((_, i) => getSeries(chart, i) == key);
}

/** What people read of the series. */
export function getSeriesLabel(chart: Chart, seriesIndex: number): string {
  const series = getSeriesItem(chart, seriesIndex);
  return String(series?.name ?? getSeries(chart, seriesIndex) ?? '');
}

/**
 * Gives new series their places in the order of looks. Those that were there before keep theirs, as long as there are
 * colours for all.
 */
export function keepSeriesStyles(chart: Chart): void {
  const keys = chart.SeriesStyleArray;
  const places = Array.from({ length: getSeriesCount(chart) }, (_, i) => {
    const key = getSeries(chart, i);
    return keys.findIndex((known) => isEqualId(known, key));
  });
  const colorCount = chart.getOptions().styleDefaults.colors?.length || 1;
  const usedColors = new Set(places.filter((place) => place >= 0).map((place) => place % colorCount));
  for (const [i, known] of places.entries()) {
    const place = known < 0 ? findFreePlace(keys, usedColors, colorCount) : known;
    keys[place] = getSeries(chart, i);
    usedColors.add(place % colorCount);
    chart.getOptionsCache().putToCachedMap('seriesStyleIdx', i, place);
  }
}

/** When each colour was given once, new series get those of series that have gone, which are forgotten. */
function findFreePlace(keys: unknown[], usedColors: ReadonlySet<number>, colorCount: number): number {
  if (keys.length < colorCount || usedColors.size >= colorCount) return keys.length;
  let color = 0;
  while (usedColors.has(color)) color += 1;
  for (let place = color; place < keys.length; place += colorCount) keys[place] = undefined;
  return color;
}

/** The place that gives a series its colour, its marker and, in a combination, its type. */
export function getSeriesStyleIdx(chart: Chart, seriesIndex: number): number {
  return (chart.getOptionsCache().getFromCachedMap('seriesStyleIdx', seriesIndex) as number) ?? seriesIndex;
}

/** Whether the second value axis measures the series. */
export function isAssignedToY2(chart: Chart, seriesIndex: number): boolean {
  const isPossible = Types.isBLAC(chart) && !Types.isPolar(chart);
  return isPossible && getSeriesItem(chart, seriesIndex)?.assignedToY2 === 'on';
}

/** What the series is drawn as. "auto" for charts whose series have no types. */
export function getSeriesType(chart: Chart, seriesIndex: number): SeriesType | 'auto' {
  return rememberSeries(chart.getOptionsCache(), 'seriesType', calcSeriesType, chart, seriesIndex);
}

function calcSeriesType(chart: Chart, seriesIndex: number): SeriesType | 'auto' {
  if (!Types.isBLAC(chart)) return 'auto';
  const type = getSeriesItem(chart, seriesIndex)?.type;
  const isPossible = type !== 'candlestick' || Types.isStock(chart);
  if (type && type !== 'auto' && isPossible) return type;
  const styleIndex = getSeriesStyleIdx(chart, seriesIndex);
  return DEFAULT_TYPES[chart.getOptions().type] ?? _SERIES_TYPE_RAMP[styleIndex % _SERIES_TYPE_RAMP.length];
}
