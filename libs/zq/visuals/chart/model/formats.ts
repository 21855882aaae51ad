/** How values of the data become texts. */
import { LinearScaleAxisValueFormatter } from 'zqs/zqlumo-axis';
import type { Chart } from '../chart';
import type { ChartValueFormat, ValueKind } from './options';

/** What the application says of values of a kind. */
export function getValueFormat(chart: Chart, kind: ValueKind): ChartValueFormat {
  return chart.getOptions().valueFormats?.[kind] ?? {};
}

/** The power of ten that a value begins with; -Infinity for 0. */
function getMagnitude(value: number): number {
  return Math.floor(Math.log10(Math.abs(value)));
}

/** More digits would only say how the value was calculated: three behind the point, or four in all of a short text. */
function round(value: number, isShort: boolean): number {
  const digits = Math.max(3, 3 - getMagnitude(value));
  if (isShort) return Number(value.toPrecision(4));
  return digits <= 100 ? Number(value.toFixed(digits)) : value;
}

/**
 * Writes a number as the format says.
 * @param min of the values that the text stands among, which share their scale; default: the value alone
 * @param increment between those values, which says how many digits make sense
 */
export function formatVal(
  component: Pick<Chart, 'getOptions' | 'getOptionsCache'>,
  { converter, scaling }: ChartValueFormat,
  value: number,
  min?: number,
  max?: number,
  increment?: number,
): string {
  const convert = converter as { format(value: number): string } | null | undefined;
  if (convert && !scaling) return convert.format(value);
  const isShort = Boolean(scaling && scaling !== 'none');
  // One formatter serves all values of the same magnitude.
  const magnitude = 10 ** getMagnitude(value);
  const args = [min ?? magnitude, max ?? magnitude, increment ?? 0] as const;
  const key = [...args, scaling].join();
  const cache = component.getOptionsCache();
  let formatter = cache.getFromCachedMap('formatters', key) as LinearScaleAxisValueFormatter | undefined;
  if (!formatter) {
    const { translations = {} } = component.getOptions();
    const precision = increment ? 'on' : 'off';
    formatter = new LinearScaleAxisValueFormatter(...args, scaling ?? 'none', precision, translations);
    cache.putToCachedMap('formatters', key, formatter);
  }
  return formatter.format(increment ? value : round(value, isShort), convert);
}

/** Writes a time in milliseconds. Null without a converter, and for what is no time. */
export function formatDateVal({ converter }: ChartValueFormat, value: unknown): string | null {
  const time = new Date(value as number);
  if (!converter || value == null || Number.isNaN(time.getTime())) return null;
  // Converters of dates take texts, not numbers.
  return (converter as { format(value: string): string | null }).format(time.toISOString());
}
