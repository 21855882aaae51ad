/*
 * Draws a value as a straight bar, horizontal or vertical, and turns pointer places along it back
 * into values. MeterBar works out one range from its props, and bands, indicator, reference lines
 * and pointer reading all measure against it, so they agree on where a value lies. Places along
 * the track are percentages, while thicknesses are style lengths built from theme variables.
 * Events, text direction and datatip come from useMeter, which gets the root element and a
 * function that reads the pointer.
 */
import { useRef } from 'preact/hooks';
import { roundToStep } from 'zqs/zqnumbersteps';
import { classNames } from '../style/class-names';
import css from './meters.module.css';
import {
  findThreshold,
  getLumoThresholdColor,
  getThresholdColorFromValue,
  getTrackColor,
} from './thresholds';
import {
  getBands,
  getFraction,
  getIndicatorSize,
  getMeterRange,
  type MeterProps,
  useMeter,
} from './use-meter';

type Orientation = 'horizontal' | 'vertical';

export interface BarReferenceLine {
  /**
   * Placed by its share of the meter's range. It is also the line's key among its siblings, so
   * lines of one meter need different values.
   */
  value: number;
  color?: string;
  /** The side of the track on which it stands out: above or before it, or below or after it. Default: "end". */
  position?: 'start' | 'end';
}

export interface MeterBarProps extends MeterProps {
  /** Default: "horizontal". */
  orientation?: Orientation;
  /** The thickness of the track. Default: "md". */
  size?: 'sm' | 'md' | 'lg';
  /** How long the bar is, as a style length. Default: as wide as its surroundings, or 12rem high. */
  length?: string;
  /** Lines at values of their own. */
  referenceLines?: readonly BarReferenceLine[];
}

/**
 * Covers the track and what stands out on one side of it, not the overhang alone. The sums in
 * getComponentSize and MeterBar rest on this.
 */
const REFLINE_SIZE = 'var(--zq-c-PRIVATE-DO-NOT-USE-meter-bar-refline-size)';
const getTrackSize = (size: string) => `var(--zq-c-PRIVATE-DO-NOT-USE-meter-bar-${size}-size)`;

/** On which sides of the track lines stand out. */
export function getRefLinesInfo(lines: readonly BarReferenceLine[] = []): { start: boolean; end: boolean } {
  // A line without a position counts as "end", and without lines both sides are false.
  return {
    start: lines.some(({ position }) => position === 'start'),
    end: lines.some(({ position = 'end' }) => position === 'end'),
  };
}

/** How thick the bar is with its lines. */
export function getComponentSize({ start, end }: { start: boolean; end: boolean }, size: string): string {
  // Both lengths include the track, so it is taken off once. With lines of 20px and a track of
  // 12px that gives 28px: 8 above, 12 of track, 8 below.
  if (start && end) return `calc((2 * ${REFLINE_SIZE}) - ${getTrackSize(size)})`;
  return start || end ? REFLINE_SIZE : getTrackSize(size);
}

export interface ReferenceLineBarProps {
  orientation: Orientation;
  /** How far along the track, as a style length. */
  percentage: string;
  isRtl: boolean;
  color?: string;
  position?: 'start' | 'end';
}

export function ReferenceLineBar({ orientation, percentage, isRtl, color, position }: ReferenceLineBarProps) {
  // Vertical bars grow upwards whatever the text direction; only horizontal ones start from the
  // right in right-to-left text.
  const edge = orientation === 'vertical' ? 'bottom' : isRtl ? 'right' : 'left';
  // Only "start" needs a class, so a missing position falls to the end side, as getRefLinesInfo
  // counts it.
  const isStart = position === 'start' && css.startSide;
  const background = color
    ? getLumoThresholdColor(color)
    : 'var(--zq-c-PRIVATE-DO-NOT-USE-lumo-reference-object-line-color)';
  return (
    <div
      class={classNames([css.referenceLine, css[`${orientation}Line`], isStart])}
      style={{ [edge]: percentage, background }}
    />
  );
}

export interface ThresholdBarProps {
  color?: string;
  /** A style length along the track. */
  length: string;
  orientation: Orientation;
  class?: string;
}

/**
 * Takes no starting place: a band lies where its order among its siblings puts it, so bands must
 * be rendered in sequence.
 */
export function ThresholdBar({ color, length, orientation, class: className }: ThresholdBarProps) {
  const isVertical = orientation === 'vertical';
  const background = color
    ? getLumoThresholdColor(color)
    : 'var(--zq-c-PRIVATE-DO-NOT-USE-meter-threshold-color)';
  return (
    <div
      class={classNames([css.band, className])}
      style={{ width: isVertical ? '100%' : length, height: isVertical ? length : '100%', background }}
    />
  );
}

const toPercentage = (fraction: number) => `${fraction * 100}%`;

/** Shows a value as a bar, and lets the user change it where there are callbacks. */
export function MeterBar(props: MeterBarProps) {
  const { value, orientation = 'horizontal', size = 'md', length, referenceLines = [], thresholds } = props;
  const isVertical = orientation === 'vertical';
  const range = getMeterRange(props);
  const root = useRef<HTMLDivElement>(null);
  const track = useRef<HTMLDivElement>(null);
  // Must not run before useMeter has returned, because isRtl is only set by that call, nor before
  // the track is mounted.
  const getValue = ({ clientX, clientY }: PointerEvent) => {
    const box = track.current!.getBoundingClientRect();
    const fromStart = isRtl ? box.right - clientX : clientX - box.left;
    // Not limited to 0 to 1 here; roundToStep gets the whole range along with the result. For a
    // track from 100 to 300 and a pointer at 150, the fraction is 0.25, or 0.75 from right to
    // left. Between 0 and 80 that means 20 or 60 before rounding.
    const fraction = isVertical ? (box.bottom - clientY) / box.height : fromStart / box.width;
    return roundToStep(range.min + fraction * (range.max - range.min), range);
  };
  const { isEditable, isRtl, datatipContent, meterProps } = useMeter(props, root, getValue);

  const sides = getRefLinesInfo(referenceLines);
  const [trackSize, barSize] = [getTrackSize(size), getComponentSize(sides, size)];
  // Moves the track by the overhang of the lines before it, 8px for lines of 20px and a track of
  // 12px. Lines at the end need no shift, as their room follows the track.
  const trackStart = sides.start ? `calc(${REFLINE_SIZE} - ${trackSize})` : 0;
  const threshold = findThreshold(value, thresholds);
  const { thresholdDisplay = 'onIndicator' } = props;
  const trackColor =
    getTrackColor(thresholdDisplay, threshold, props.trackColor) ??
    'var(--zq-c-PRIVATE-DO-NOT-USE-meter-track-bg-color)';
  // The threshold colours the indicator only in this display; in others the indicator keeps the
  // colour from the props.
  const color =
    thresholdDisplay === 'onIndicator'
      ? getThresholdColorFromValue(value, props.color, thresholds)
      : props.color;
  const indicatorSize = getIndicatorSize(props);
  // Half of what the indicator leaves free goes before it, which centres it across the track: a
  // size of 0.5 gives a thickness of 50% and a margin of 25%.
  const [thickness, margin] = [toPercentage(indicatorSize), toPercentage((1 - indicatorSize) / 2)];
  const filled = toPercentage(getFraction(value, range));

  // The shared props are spread first, so the ref, class and style given here win over any of the
  // same name.
  return (
    <div
      {...meterProps}
      {...(isEditable && { 'aria-orientation': orientation })}
      ref={root}
      class={classNames([css.meter, css[`${orientation}Bar`], isEditable && css.editable])}
      style={isVertical ? { width: barSize, height: length } : { width: length, height: barSize }}
    >
      <div
        ref={track}
        class={css.track}
        style={
          isVertical
            ? { insetInlineStart: trackStart, top: 0, bottom: 0, width: trackSize, background: trackColor }
            : { top: trackStart, left: 0, right: 0, height: trackSize, background: trackColor }
        }
      >
        <div class={css.bands}>
          {getBands(props, range).map(({ start, end, ...band }) => (
            <ThresholdBar
              key={start}
              {...band}
              length={toPercentage(end - start)}
              orientation={orientation}
            />
          ))}
        </div>
        <div
          class={css.indicator}
          style={{
            ...(isVertical
              ? { width: thickness, height: filled, insetInlineStart: margin }
              : { width: filled, height: thickness, top: margin }),
            background: color
              ? getLumoThresholdColor(color)
              : 'var(--zq-c-PRIVATE-DO-NOT-USE-meter-value-bg-color)',
          }}
        />
        {referenceLines.map((line) => (
          <ReferenceLineBar
            key={line.value}
            {...line}
            orientation={orientation}
            isRtl={isRtl}
            percentage={toPercentage(getFraction(line.value, range))}
          />
        ))}
      </div>
      {datatipContent}
    </div>
  );
}
