import { clamp } from 'zqs/zqcore-base';
import type { Rectangle } from 'zqs/zqlumo-toolkit';
import { isHorizontal } from './axis-ends';
import type { AxisOptions } from './axis-options';
import { type Ends, type FixedEnds, fitGivenSteps, fitSteps, getUsualStep } from './numeric-range';

/** What is to be seen of a numeric axis, in linear values. */
export interface NumericScale {
  isLog: boolean;
  globalMin: number;
  globalMax: number;
  /** Of the part to be seen. */
  min: number;
  max: number;
  /** The distance of labels that the page asks for; 0 if it doesn't. */
  ownStep: number;
  /** The distance of labels that suits the part to be seen. */
  scaleUnit: number;
}

/** From one label to the next there should be this many heights of a label. */
const HEIGHTS_PER_STEP = { across: 4.5, upwards: 2.2 };
/** More steps than this help nobody to read the values. */
const MAX_COUNT = 7;
/** The same where the page says how large they are. */
const MAX_OWN_COUNT = 1000;
/** How much of the values' range is left free at the ends of an axis that follows them. */
const FREE_PART = 0.05;
/** The length of the shortest bar: a part of the values' range, or of the way from one power of ten to the next. */
const LEAST_BAR = 0.02;
/** Powers of ten on an axis without values. */
const EMPTY_DECADES = 2;
/** What differs by no more of itself is the same value, calculated in two ways. */
const SAME_PART = 1e-13;
/** Beyond these, the ends of an axis and the distances on it could no longer be told as numbers. */
const GREATEST = 1e300;
const LEAST_RANGE = 1e-90;

export function findNumericScale(options: AxisOptions, space: Rectangle, labelHeight: number): NumericScale {
  const maxCount = getMaxCount(options, space, labelHeight);
  const isLog = options.scale === 'log';
  const toLinear = (value: number | null | undefined) => {
    if (value == null || !Number.isFinite(value) || (isLog && value <= 0)) return null;
    return isLog ? Math.log10(value) : clamp(value, -GREATEST, GREATEST);
  };
  const fixed = getFixedEnds(toLinear(options.min), toLinear(options.max));
  const values = [toLinear(options.dataMin), toLinear(options.dataMax)] as const;
  const [low, high] = options._holdsBars ? leaveRoomForBars(...values, options) : values;
  const numbers = getNumbers(low, high, fixed, options);
  const ownStep = getOwnStep(options.step, numbers);
  const step = ownStep || Math.max(getUsualStep((numbers[1] - numbers[0]) / maxCount), options.minStep ?? 0);
  const [globalMin, globalMax] = isLog
    ? getLogEnds(low, high, fixed, options)
    : getLinearEnds(numbers, fixed, options, step);
  let min = Math.max(toLinear(options.viewportMin) ?? globalMin, globalMin);
  let max = Math.min(toLinear(options.viewportMax) ?? globalMax, globalMax);
  if (max <= min) [min, max] = [globalMin, globalMax];
  const range = { isLog, globalMin, globalMax, min, max, ownStep };
  const unit = (max - min) / maxCount;
  if (isLog) return { ...range, scaleUnit: options._logScaleUnit ?? Math.max(Math.ceil(unit), 1) };
  // Ends on whole steps may lie so far apart that larger steps would suit them, which they wouldn't be whole steps of.
  const isWhole = min === globalMin && max === globalMax;
  return { ...range, scaleUnit: isWhole ? step : getUsualStep(unit) };
}

/** Where an axis doesn't begin at 0, the shortest bar would have no length if its value were the end of the axis. */
function leaveRoomForBars(
  low: number | null,
  high: number | null,
  { scale, baselineScaling }: AxisOptions,
): readonly [low: number | null, high: number | null] {
  if (low === null || high === null) return [low, high];
  if (scale === 'log') return [low - LEAST_BAR, high];
  const room = baselineScaling === 'min' ? (high - low) * LEAST_BAR : 0;
  return [low > 0 ? Math.max(low - room, 0) : low, high < 0 ? Math.min(high + room, 0) : high];
}

/** An axis can't end before it begins. */
function getFixedEnds(min: number | null, max: number | null): FixedEnds {
  const isImpossible = min !== null && max !== null && max <= min;
  return isImpossible ? { min: null, max: null } : { min, max };
}

/** The distance of labels that the page asks for, unless there would be more of them than anybody can draw. */
function getOwnStep(step: number | null | undefined, [low, high]: Ends): number {
  return step && step > 0 && (high - low) / step <= MAX_OWN_COUNT ? step : 0;
}

function getMaxCount(options: AxisOptions, { w, h }: Rectangle, labelHeight: number): number {
  const isAcross = isHorizontal(options);
  const length = options.position === 'radial' ? (options._radius ?? Math.min(w, h) / 2) : isAcross ? w : h;
  const stepLength = (isAcross ? HEIGHTS_PER_STEP.across : HEIGHTS_PER_STEP.upwards) * labelHeight;
  // A chart that isn't shown yet may know neither its length nor that of its labels.
  return Math.min(Math.floor(length / stepLength) || 1, MAX_COUNT);
}

/** The values that the axis must hold, which are never all the same. */
function getNumbers(low: number | null, high: number | null, fixed: FixedEnds, options: AxisOptions): Ends {
  const isFromZero = options.baselineScaling !== 'min';
  let min = fixed.min ?? low ?? Math.min(fixed.max ?? 0, 0);
  let max = fixed.max ?? high ?? Math.max(min, 0);
  if (isFromZero && fixed.min === null) min = Math.min(min, 0);
  if (isFromZero && fixed.max === null) max = Math.max(max, 0);
  if (max - min > Math.max(SAME_PART * Math.abs(max), LEAST_RANGE)) return [min, max];
  const margin = Math.abs(min) / 10 || 1;
  if (fixed.max !== null) return [max - margin, max];
  return fixed.min !== null || (isFromZero && min === 0) ? [min, min + margin] : [min - margin, min + margin];
}

function getLinearEnds(values: Ends, fixed: FixedEnds, options: AxisOptions, step: number): Ends {
  const [low, high] = values;
  const count = options._majorTickCount;
  if (count) return fitGivenSteps(values, fixed, { count, offset: options._firstTickOffset ?? 0 });
  if (options._continuousExtent !== 'on') return fitSteps(values, fixed, step);
  const margin = (high - low) * FREE_PART;
  const isBaseline = (value: number) => value === 0 && options.baselineScaling !== 'min';
  return [
    fixed.min ?? (isBaseline(low) ? 0 : low - margin),
    fixed.max ?? (isBaseline(high) ? 0 : high + margin),
  ];
}

/** Whole powers of ten. */
function getLogEnds(low: number | null, high: number | null, fixed: FixedEnds, options: AxisOptions): Ends {
  const min = fixed.min ?? Math.floor(low ?? (fixed.max ?? EMPTY_DECADES) - EMPTY_DECADES);
  const count = options._majorTickCount;
  if (count && fixed.max === null) {
    const unit = options._logScaleUnit ?? Math.max(Math.ceil(((high ?? min) - min) / count), 1);
    return [min, min + count * unit];
  }
  const max = fixed.max ?? Math.ceil(high ?? min + EMPTY_DECADES);
  return [Math.min(min, max), max > min ? max : min + 1];
}
