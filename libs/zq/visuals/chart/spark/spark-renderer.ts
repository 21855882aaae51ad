import type { ChartItem, ChartOptions } from '../model/options';
import type { SparkChart } from './spark-chart';
import type { SparkItem, SparkItemEntry, SparkOptions } from './spark-options';

/** Of the height of a chart, for the value nearest to 0. */
const LEAST_SHARE = 0.1;

/** What marks the first, the last, the greatest and the least item. */
type MarkedItems = Map<number, string>;

/** Draws the chart inside a spark chart, with room for markers at its edges. */
export function render(sparkChart: SparkChart, width: number, height: number): void {
  const { markerSize } = sparkChart.Options;
  const margin = needsMargin(sparkChart.Options) ? markerSize : 0;
  const chart = sparkChart.__getChart();
  chart.setTranslate(margin / 2, margin / 2);
  chart.render(
    _convertOptionsObj(sparkChart.Options),
    Math.max(width - margin, 0),
    Math.max(height - margin, 0),
  );
}

export function _getDataItems({ items }: SparkOptions): SparkItemEntry[] {
  return items ?? [];
}

function needsMargin(options: SparkOptions): boolean {
  if (options.type === 'bar') return false;
  if (options.lineType === 'none') return true;
  const items = _getDataItems(options);
  const { firstColor, lastColor, highColor, lowColor } = options;
  const isMarked = (item: SparkItemEntry) => typeof item === 'object' && item?.markerDisplayed === 'on';
  return (
    items.length > 0 && (Boolean(firstColor || lastColor || highColor || lowColor) || items.some(isMarked))
  );
}

/** A chart of one series, without anything around it. */
export function _convertOptionsObj(options: SparkOptions): Partial<ChartOptions> {
  const items = _getDataItems(options);
  const marked = findMarked(options, items);
  const hasTimes = items.some((item) => typeof item === 'object' && item?.date != null);
  const isHidden = { rendered: 'off' } as const;
  return {
    type: options.type,
    skin: options.skin,
    _isSpark: true,
    series: [
      {
        id: 'spark',
        items: items.map((item, i) => convertItem(item, marked.get(i), options)),
        color: options.color,
        areaColor: options.areaColor,
        svgClassName: options.svgClassName || null,
        svgStyle: options.svgStyle,
        areaSvgClassName: options.areaSvgClassName || null,
        areaSvgStyle: options.areaSvgStyle,
      },
    ],
    groups: hasTimes ? null : items.map((_, i) => String(i)),
    timeAxisType: hasTimes ? 'mixedFrequency' : 'disabled',
    animationOnDisplay: options.animationOnDisplay,
    animationOnDataChange: options.animationOnDataChange,
    dataCursor: 'off',
    emptyText: options.emptyText,
    translations: options.translations,
    _statusMessageStyle: options._statusMessageStyle,
    legend: { rendered: 'off', position: 'auto' },
    xAxis: isHidden,
    yAxis: {
      ...isHidden,
      ...getRange(options, items),
      baselineScaling: options.baselineScaling,
      referenceObjects: options.referenceObjects,
    },
    // The record is merged over the defaults, so it need not be whole.
    styleDefaults: getStyleDefaults(options) as ChartOptions['styleDefaults'],
    layout: { outerGapWidth: 0, outerGapHeight: 0, verticalAxisGap: 0 } as ChartOptions['layout'],
  };
}

/** The value axis reaches just as far as the values, since nobody reads round numbers on it. */
function getRange({ type, baselineScaling }: SparkOptions, items: readonly SparkItemEntry[]) {
  const values = items.flatMap((item) =>
    typeof item === 'object' ? [item?.value, item?.low, item?.high] : [item],
  );
  const known = values.filter((value) => value != null);
  if (baselineScaling === 'zero') known.push(0);
  const [min, max] = getEnds(known);
  if (min >= max) return {};
  if (type === 'line' || baselineScaling === 'zero') return { min, max };
  // The least bar or area is still to be seen. Those below 0 hang from the top.
  const rest = (max - min) * LEAST_SHARE;
  return max <= 0 ? { min, max: max + rest } : { min: min - rest, max };
}

function getEnds(values: readonly number[]): [min: number, max: number] {
  let [min, max] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const value of values) [min, max] = [Math.min(min, value), Math.max(max, value)];
  return [min, max];
}

function getStyleDefaults(options: SparkOptions): Partial<ChartOptions['styleDefaults']> {
  const { lineWidth, lineStyle, lineType, markerSize, markerShape, barGapRatio, animationDuration } = options;
  return {
    lineWidth,
    lineStyle,
    lineType,
    markerSize,
    markerShape,
    barGapRatio,
    markerDisplayed: lineType === 'none' ? 'on' : 'off',
    // Gaps between bars of a few pixels would leave nothing of them.
    dataItemGaps: '0%',
    ...(animationDuration === undefined ? {} : { animationDuration }),
  };
}

function getValue(item: SparkItemEntry): number | null {
  if (typeof item !== 'object' || item === null) return item;
  return item.value ?? item.high ?? item.low ?? null;
}

/** Later colours win where an item is marked twice. */
function findMarked(options: SparkOptions, items: readonly SparkItemEntry[]): MarkedItems {
  const marked: MarkedItems = new Map();
  const values = items.map(getValue);
  const [least, greatest] = getEnds(values.filter((value) => value !== null));
  const mark = (index: number, color: string) => {
    if (color && index >= 0) marked.set(index, color);
  };
  values.forEach((value, i) => {
    if (value === greatest) mark(i, options.highColor);
    if (value === least) mark(i, options.lowColor);
  });
  mark(
    values.findIndex((value) => value !== null),
    options.firstColor,
  );
  mark(
    values.findLastIndex((value) => value !== null),
    options.lastColor,
  );
  return marked;
}

function convertItem(
  item: SparkItemEntry,
  markColor: string | undefined,
  { type }: SparkOptions,
): ChartItem | null {
  if (item === null) return null;
  const { date, ...record }: SparkItem = typeof item === 'object' ? item : { value: item };
  const mark: ChartItem = markColor
    ? { color: record.color ?? markColor, markerDisplayed: type === 'bar' ? null : 'on' }
    : {};
  return { ...record, ...mark, x: date ?? null };
}
