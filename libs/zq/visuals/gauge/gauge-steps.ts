import { clamp } from 'zqs/zqcore-base';
import type { GaugeOptions } from './gauge-options';

type Range = Pick<GaugeOptions, 'min' | 'max' | 'step'>;

/** More digits than people enter, and fewer than those in which binary fractions go wrong. */
const DIGITS = 12;
/** Without a step, a key moves the value by this part of the range. */
const KEY_PART = 0.01;

function dropNoise(value: number): number {
  return Number(value.toPrecision(DIGITS));
}

/** Brings a value up to the next multiple of the step. Close to nought, a range without negative values begins. */
export function adjustForStep(range: Range, value: number): number {
  const step = Number(range.step);
  if (!(step > 0)) return value;
  const count = dropNoise(value / step);
  if (count < 0.5 && range.min >= 0) return range.min;
  return clamp(dropNoise(Math.ceil(count) * step), range.min, range.max);
}

/** The value after one press of a key. @param direction 1 or -1 */
export function moveByStep(range: Range, value: number, direction: number): number {
  if (range.step != null) return adjustForStep(range, value + direction * Number(range.step));
  const moved = value + direction * (range.max - range.min) * KEY_PART;
  return clamp(dropNoise(moved), range.min, range.max);
}

/** A value without digits that nobody could have aimed at. @param accuracy the least difference that can be seen */
export function roundTo(accuracy: number, value: number): number {
  const power = 10 ** Math.floor(Math.log10(accuracy));
  return dropNoise(Math.round(value / power) * power);
}
