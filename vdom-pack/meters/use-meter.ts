import type { RefObject } from 'preact';
import { clamp } from 'zqs/zqcore-base';
import { useTabbableMode } from '../focus/tabbable-mode';
import { mergeProps } from '../input/merge-props';
import type { ValueUpdateDetail } from '../shared/types';
import { useIsRtl } from '../surroundings/environment';
import { useMeterDatatip, usePointerEvents, useValueKeys } from './meter-events';
import { getMeterAriaProps, type Threshold, type ThresholdDisplay } from './thresholds';

/** What meters of all shapes have. */
export interface MeterProps {
  value: number;
  /** Default: 0. */
  min?: number;
  /** Default: 100. */
  max?: number;
  /** Between the values that the user can enter. Default: 1. */
  step?: number;
  /** Of the indicator: "danger", "warning", "success" or any colour. Default: the theme's. */
  color?: string;
  /** Default: the theme's. */
  trackColor?: string;
  /** How much of the track's thickness the indicator takes, from 0 to 1. Default: 1, or 0.5 on coloured bands. */
  indicatorSize?: number;
  /** Bands of values, in rising order. */
  thresholds?: readonly Threshold[];
  /** Where their colours show. Default: "onIndicator". */
  thresholdDisplay?: ThresholdDisplay;
  /** A text beside the pointer: null for none. Default: the value. */
  datatip?: string | null;
  accessibleLabel?: string;
  ariaLabelledBy?: string;
  ariaDescribedBy?: string;
  /** Whether the value only shows, although there are callbacks. Default: false. */
  isReadonly?: boolean;
  /** Hears of each value on the way. */
  onInput?(detail: ValueUpdateDetail<number>): void;
  /** Hears of the value that the user has come to. With this or `onInput` the meter takes values. */
  onCommit?(detail: ValueUpdateDetail<number>): void;
}

export interface MeterRange {
  min: number;
  max: number;
  step: number;
}

export function getMeterRange({ min = 0, max = 100, step = 1 }: Partial<MeterRange>): MeterRange {
  return { min, max, step };
}

/** How far a value is on the way from the least to the greatest, from 0 to 1. */
export function getFraction(value: number, { min, max }: Pick<MeterRange, 'min' | 'max'>): number {
  return max > min ? clamp((value - min) / (max - min), 0, 1) : 0;
}

export function getIndicatorSize({ indicatorSize, thresholdDisplay }: MeterProps): number {
  return clamp(indicatorSize ?? (thresholdDisplay === 'all' ? 0.5 : 1), 0, 1);
}

/** The bands that show on the track, each from one fraction of it to another. */
export function getBands({ thresholds = [], thresholdDisplay }: MeterProps, range: MeterRange) {
  if (thresholdDisplay !== 'all') return [];
  return thresholds
    .map(({ max, color }, index) => ({
      color,
      start: index === 0 ? 0 : getFraction(thresholds[index - 1].max, range),
      end: getFraction(max, range),
    }))
    .filter(({ start, end }) => end > start);
}

/** What the element of a meter needs to be one: for people who read it, point at it and turn it. */
export function useMeter(
  props: MeterProps,
  targetRef: RefObject<Element>,
  getValue: (event: PointerEvent) => number | undefined,
) {
  const { value, onCommit, onInput, isReadonly = false } = props;
  const { min, max, step } = getMeterRange(props);
  const isRtl = useIsRtl();
  const { tabbableModeProps } = useTabbableMode();
  const isEditable = !isReadonly && Boolean(onCommit || onInput);
  const pointerEvents = usePointerEvents(value, getValue, targetRef, onCommit, onInput);
  const valueKeys = useValueKeys(value, { min, max, step, isRtl, onCommit, onInput });
  const { datatipContent, datatipProps } = useMeterDatatip(value, props.datatip, props.ariaDescribedBy);
  const { accessibleLabel, ariaLabelledBy, thresholds } = props;
  const ariaProps = getMeterAriaProps(
    value,
    min,
    max,
    String(value),
    accessibleLabel,
    ariaLabelledBy,
    thresholds,
  );
  const meterProps = isEditable
    ? mergeProps<object>(tabbableModeProps, datatipProps, pointerEvents, valueKeys, ariaProps, {
        role: 'slider',
      })
    : mergeProps<object>(datatipProps, ariaProps, { role: 'meter' });
  return { isEditable, isRtl, datatipContent, meterProps };
}
