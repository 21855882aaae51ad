import type { RefObject } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { clamp } from 'zqs/zqcore-base';
import { roundToStep } from 'zqs/zqnumbersteps';
import { useTooltipControlled } from '../floating/tooltip';
import { useTabbableMode } from '../focus/tabbable-mode';
import { mergeProps } from '../input/merge-props';
import type { ValueUpdateDetail } from '../shared/types';
import { classNames } from '../style/class-names';
import { useIsRtl } from '../surroundings/environment';
import { usePointerEvents, useValueKeys } from './meter-events';
import css from './rating.module.css';
import { RatingGaugeItem } from './rating-star';
import { findThreshold, joinWords, type Threshold } from './thresholds';

export interface RatingGaugeProps {
  /** From 0 to `max`, fractions allowed. */
  value: number;
  /** How many stars there are. Default: 5. */
  max?: number;
  /** Between the values that the user can choose, such as 0.5. Default: 1. */
  step?: number;
  /** Default: "md". */
  size?: 'sm' | 'md' | 'lg';
  /** "gold", "neutral" or any colour. Default: "gold". */
  color?: string;
  isReadonly?: boolean;
  isDisabled?: boolean;
  /** Ranges of values, in rising order, with the words for them. */
  thresholds?: readonly Threshold[];
  /** Beside a rating that only shows. */
  tooltip?: string;
  /** Beside one that can be changed. */
  datatip?: string;
  accessibleLabel?: string;
  ariaLabelledBy?: string;
  ariaDescribedBy?: string;
  /** Hears of each value on the way. */
  onInput?(detail: ValueUpdateDetail<number>): void;
  /** Hears of the value that the user has chosen. */
  onCommit?(detail: ValueUpdateDetail<number>): void;
}

/** Where the row of stars lies along the window, in pixels. */
export interface RowDimensions {
  x: number;
  width: number;
}

/** The value at a place along the window; -1 as long as nobody knows where the row is. */
export function getValue(
  x: number,
  max: number,
  step: number,
  { current: row }: RefObject<RowDimensions>,
  isRtl: boolean,
): number {
  if (!row?.width) return -1;
  const distance = isRtl ? row.width - (x - row.x) : x - row.x;
  const value = (max * distance) / row.width;
  if (value < step / 2) return 0;
  // Whoever presses anywhere in a star means it whole. Fractions aren't exact.
  return roundToStep(Math.ceil(value / step - 1e-9) * step, { min: 0, max, step });
}

type Settings = Omit<RatingGaugeProps, 'max'> & { max: number };

export function getRatingAriaProps(props: Settings) {
  const { value, max, accessibleLabel, isDisabled, isReadonly, tooltip } = props;
  const isFixed = isReadonly && !isDisabled;
  return {
    role: 'slider',
    'aria-valuemin': '0',
    'aria-valuemax': String(max),
    'aria-valuenow': String(value),
    'aria-valuetext': joinWords(String(value), findThreshold(value, props.thresholds)?.accessibleLabel),
    'aria-label': accessibleLabel ?? (isFixed ? tooltip : undefined),
    'aria-labelledby': props.ariaLabelledBy,
    'aria-disabled': isDisabled || undefined,
    'aria-readonly': isFixed || undefined,
  } as object;
}

/** @param width of the row in pixels */
export function useTooltipOrDatatip(props: Settings & { width: number }) {
  const { max, value, isReadonly, isDisabled = false, width } = props;
  const [isOpen, setIsOpen] = useState(false);
  const variant = isReadonly && !isDisabled ? 'tooltip' : 'datatip';
  const text = props[variant] || findThreshold(value, props.thresholds)?.accessibleLabel;
  // Below the last star that the value reaches, counted in the direction in which people read.
  const star = Math.max(1, Math.ceil(value));
  const shift = ((star - (max + 1) / 2) * width) / max;
  const { tooltipContent, tooltipProps } = useTooltipControlled({
    text,
    isOpen,
    position: 'bottom',
    isDisabled: isDisabled || !text,
    anchor: { x: 'element', y: 'element' },
    offset: { mainAxis: 8, crossAxis: variant === 'tooltip' ? 0 : shift },
    variant,
    onToggle: (detail) => setIsOpen(detail.value),
  });
  const tipId = tooltipProps['aria-describedby'] as string | undefined;
  const describedBy = joinWords(props.ariaDescribedBy, tipId);
  return { tooltipContent, tooltipProps: { ...tooltipProps, 'aria-describedby': describedBy } };
}

/** Shows a rating as a row of stars, and lets the user choose another. */
export function RatingGauge(props: RatingGaugeProps) {
  const { value, max = 5, step = 1, size = 'md', color = 'gold', onCommit, onInput } = props;
  const { isReadonly = false, isDisabled = false } = props;
  const isEditable = !isReadonly && !isDisabled;
  const isRtl = useIsRtl();
  const { isTabbable } = useTabbableMode();
  const root = useRef<HTMLDivElement>(null);
  const row = useRef<RowDimensions>(null);
  const [width, setWidth] = useState(0);
  /** The value under a pointer or finger that hasn't chosen it yet. */
  const [previewed, setPreviewed] = useState<number>();
  const shown = previewed ?? value;
  // One that can't be changed hears nothing of the pointer, not even that it leaves.
  useLayoutEffect(() => setPreviewed(undefined), [isEditable]);

  useLayoutEffect(() => {
    const measure = () => setWidth(root.current!.offsetWidth);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(root.current!);
    return () => observer.disconnect();
  }, []);

  const readValue = ({ clientX }: PointerEvent) => {
    // Measured anew, since the page may have moved.
    row.current = root.current!.getBoundingClientRect();
    const entered = getValue(clientX, max, step, row, isRtl);
    return entered === -1 ? undefined : entered;
  };
  const pointerEvents = usePointerEvents(value, readValue, root, onCommit, onInput);
  const valueKeys = useValueKeys(value, { min: 0, max, step, isRtl, onCommit, onInput });
  const preview = {
    onPointerMove: (event: PointerEvent) => setPreviewed(readValue(event)),
    onPointerLeave: () => setPreviewed(undefined),
    onPointerUp: () => setPreviewed(undefined),
    onKeyDown: () => setPreviewed(undefined),
  };
  const settings = { ...props, max, value: shown, isReadonly, isDisabled };
  const { tooltipContent, tooltipProps } = useTooltipOrDatatip({ ...settings, width });
  const events = isEditable ? mergeProps<object>(pointerEvents, valueKeys, preview) : {};

  return (
    <>
      <div
        {...getRatingAriaProps({ ...settings, value })}
        {...mergeProps<object>(tooltipProps, events)}
        ref={root}
        tabIndex={isDisabled || !isTabbable ? -1 : 0}
        class={classNames([css.gauge, css[size], isEditable && css.editable])}
      >
        {Array.from({ length: max }, (_, place) => (
          <RatingGaugeItem
            key={place}
            fillRatio={clamp(shown - place, 0, 1)}
            isDisabled={isDisabled}
            isReadonly={isReadonly}
            color={color}
            isRtl={isRtl}
          />
        ))}
      </div>
      {tooltipContent}
    </>
  );
}
