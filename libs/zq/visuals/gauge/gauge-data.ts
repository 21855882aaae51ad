import { clamp } from 'zqs/zqcore-base';
import type { GaugeOptions, GaugeThreshold } from './gauge-options';

type GaugeData = Pick<GaugeOptions, 'min' | 'max' | 'value' | 'thresholds'>;
type GaugeColors = GaugeData & Pick<GaugeOptions, 'color' | 'borderColor' | '_thresholdColors'>;

export function hasRange({ min, max }: Pick<GaugeOptions, 'min' | 'max'>): boolean {
  return Number.isFinite(min) && Number.isFinite(max) && min < max;
}

/** Whether there is a range, and no value that isn't a number. */
export function hasValidData(data: GaugeData): boolean {
  return hasRange(data) && (data.value == null || Number.isFinite(data.value));
}

/** Whether there is something to draw. */
export function hasData<D extends GaugeData>(data: D): data is D & { value: number } {
  return hasValidData(data) && data.value != null;
}

export function compareThresholds(a: GaugeThreshold, b: GaugeThreshold): number {
  const [first, second] = [a.max ?? Number.POSITIVE_INFINITY, b.max ?? Number.POSITIVE_INFINITY];
  return first === second ? 0 : first - second;
}

/** The place of the threshold that holds a value; -1 for none. A value beyond the range counts as its end. */
export function getValThresholdIdx(data: GaugeData, value = data.value): number {
  if (value == null) return -1;
  const bounded = Math.min(value, data.max);
  return data.thresholds?.findIndex(({ max = data.max }) => bounded <= max) ?? -1;
}

export function getThreshold(data: GaugeData, index: number): GaugeThreshold | null {
  return data.thresholds?.[index] ?? null;
}

export function getThresholdColor(options: GaugeColors, index: number): string {
  return getThreshold(options, index)?.color ?? options._thresholdColors[index] ?? options.color;
}

/** The colour that tells of the value. */
export function getColor(options: GaugeColors): string {
  return getThresholdColor(options, getValThresholdIdx(options));
}

export function getBorderColor(options: GaugeColors): string | null {
  return getThreshold(options, getValThresholdIdx(options))?.borderColor ?? options.borderColor ?? null;
}

/** @param isUnbounded whether values beyond the range give less than 0 or more than 1, as texts need it */
export function getFillPercentage(
  _options: unknown,
  min: number,
  max: number,
  value: number,
  isUnbounded = false,
): number {
  const share = (value - min) / (max - min);
  return isUnbounded ? share : clamp(share, 0, 1);
}
