import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { classNames } from '../style/class-names';
import { type CircleSection, getCenterCoord, getCircleSection, getClipPath, toRadians } from './circle';
import {
  type CircleReferenceLine,
  type CircleSize,
  getDiameter,
  getIndicatorProps,
  getInnerAndOuterRadius,
  getReferenceLinesProps,
  getThresholdsBuffer,
  getTrackSize,
  getValue,
  type MeterInfo,
} from './circle-geometry';
import css from './meters.module.css';
import {
  findThreshold,
  getLumoThresholdColor,
  getThresholdColorFromValue,
  getTrackColor,
} from './thresholds';
import { getBands, getIndicatorSize, getMeterRange, type MeterProps, useMeter } from './use-meter';

export interface MeterCircleProps extends MeterProps {
  /** With "fit" it is as wide as its surroundings. Default: "md". */
  size?: CircleSize;
  /**
   * Where the arc begins, in degrees from the right counter-clockwise. Default: 90, which is the top. For an arc that is
   * to stay in its place also where people read from right to left, give its other end there: the angle less
   * `angleExtent`.
   */
  startAngle?: number;
  /** How long the arc is, in degrees in the direction in which people read. Default: 360. */
  angleExtent?: number;
  /** Lines across the ring. */
  referenceLines?: readonly CircleReferenceLine[];
  /** What stands in the middle, such as the value. */
  children?: ComponentChildren;
}

export interface CircularReferenceLineProps {
  color?: string;
  angle: number;
  /** From the centre to where the line begins, as a style length. */
  radius: string;
  length: string;
  section?: CircleSection;
}

export function CircularReferenceLine(props: CircularReferenceLineProps) {
  const { color, angle, radius, length, section = 'full' } = props;
  const { x, y } = getCenterCoord(section);
  return (
    <div
      class={css.circleLine}
      style={{
        left: `calc(${x * 100}% + ${Math.cos(toRadians(angle))} * ${radius})`,
        top: `calc(${y * 100}% - ${Math.sin(toRadians(angle))} * ${radius})`,
        width: `calc(${length})`,
        transform: `translate(0, -1px) rotate(${360 - angle}deg)`,
        background: color
          ? getLumoThresholdColor(color)
          : 'var(--zq-c-PRIVATE-DO-NOT-USE-lumo-reference-object-line-color)',
        borderBottom: '1px solid var(--zq-c-PRIVATE-DO-NOT-USE-lumo-contrast-line-color)',
      }}
    />
  );
}

/** The inner radius of a ring in pixels, 0 before it is measured. */
function useInnerRadius(section: CircleSection) {
  const ring = useRef<HTMLDivElement>(null);
  const [innerRadius, setInnerRadius] = useState(0);
  useLayoutEffect(() => {
    const element = ring.current!;
    const measure = () =>
      setInnerRadius(getInnerAndOuterRadius(element, element.getBoundingClientRect(), section).innerRadius);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [section]);
  return { ring, innerRadius };
}

const RATIOS: Record<CircleSection, string> = {
  full: '1',
  top: '2',
  bottom: '2',
  left: '1 / 2',
  right: '1 / 2',
};

/** The size of the box that holds a section of the circle. */
function getBox(size: CircleSize, section: CircleSection) {
  const isHalfWidth = section === 'left' || section === 'right';
  const width = size === 'fit' ? '100%' : `calc(${getDiameter(size, 0)} / ${isHalfWidth ? 2 : 1})`;
  return { width, aspectRatio: RATIOS[section] };
}

/** Shows a value as an arc, and lets the user change it where there are callbacks. */
export function MeterCircle(props: MeterCircleProps) {
  const { value, size = 'md', startAngle = 90, angleExtent = 360, referenceLines = [], thresholds } = props;
  const { thresholdDisplay = 'onIndicator' } = props;
  const range = getMeterRange(props);
  const root = useRef<HTMLDivElement>(null);
  const { isEditable, isRtl, datatipContent, meterProps } = useMeter(props, root, (event) => {
    // Measured anew, since the page may have moved.
    const box = { current: root.current!.getBoundingClientRect() };
    const { min, max, step } = range;
    return getValue(event, min, max, step, box, startAngle, angleExtent, section, isRtl);
  });
  const section = getCircleSection(startAngle, angleExtent, isRtl);
  const { ring, innerRadius } = useInnerRadius(section);
  const info: MeterInfo = { ...range, value, startAngle, angleExtent, size, section, isRtl };

  const trackColor =
    getTrackColor(thresholdDisplay, findThreshold(value, thresholds), props.trackColor) ??
    'var(--zq-c-PRIVATE-DO-NOT-USE-meter-track-bg-color)';
  const color =
    thresholdDisplay === 'onIndicator'
      ? getThresholdColorFromValue(value, props.color, thresholds)
      : props.color;
  const indicatorSize = getIndicatorSize(props);
  const indicator = getIndicatorProps(info, indicatorSize, innerRadius);
  const margin = `calc(${(1 - indicatorSize) / 2} * ${getTrackSize(size)})`;
  const ringClass = classNames([css.ring, css[section]]);
  const bands = getBands(props, range);
  const showArc = (arcStart: number, extent: number, borderColor: string) => ({
    borderWidth: getTrackSize(size),
    borderColor,
    clipPath: getClipPath(arcStart, extent, isRtl, section),
  });

  return (
    <div
      {...meterProps}
      ref={root}
      class={classNames([css.meter, isEditable && css.circle, isEditable && css.editable])}
      style={getBox(size, section)}
    >
      <div
        ref={ring}
        class={classNames([ringClass, css.wholeRing])}
        style={showArc(startAngle, angleExtent, trackColor)}
      />
      {bands.map(({ start, end, color: bandColor }, index) => {
        const [isFirst, isLast] = [index === 0, index === bands.length - 1];
        const gap = getThresholdsBuffer(innerRadius, angleExtent, isFirst, isLast, isRtl);
        const bandStart = startAngle + (isRtl ? 1 : -1) * start * angleExtent + gap.startOffset;
        const bandExtent = (end - start) * angleExtent + gap.extentOffset;
        const shown = bandColor
          ? getLumoThresholdColor(bandColor)
          : 'var(--zq-c-PRIVATE-DO-NOT-USE-meter-threshold-color)';
        return (
          <div
            key={start}
            class={classNames([ringClass, css.wholeRing, css.ringBand])}
            style={showArc(bandStart, bandExtent, shown)}
          />
        );
      })}
      <div
        class={ringClass}
        style={{
          width: indicator.width,
          height: indicator.height,
          top: section === 'bottom' ? 0 : margin,
          left: section === 'right' ? 0 : margin,
          borderWidth: indicator.size,
          borderColor: color
            ? getLumoThresholdColor(color)
            : 'var(--zq-c-PRIVATE-DO-NOT-USE-meter-value-bg-color)',
          clipPath: indicator.clipPath,
        }}
      />
      {referenceLines.map((line) => (
        <CircularReferenceLine
          key={line.value}
          {...getReferenceLinesProps(info, line, innerRadius)}
          section={section}
        />
      ))}
      <div class={classNames([css.center, css[section]])}>{props.children}</div>
      {datatipContent}
    </div>
  );
}
