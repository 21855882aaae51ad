/** What the parts of a circular meter measure. Style lengths stand for those that the theme or the page decides. */
import type { RefObject } from 'preact';
import { clamp } from 'zqs/zqcore-base';
import { roundToStep } from 'zqs/zqnumbersteps';
import { type CircleSection, convertToPolar, getCenterCoord, getClipPath, getPositiveAngle } from './circle';
import { getFraction } from './use-meter';

export type CircleSize = 'sm' | 'md' | 'lg' | 'fit';

export interface MeterInfo {
  value: number;
  min: number;
  max: number;
  startAngle: number;
  angleExtent: number;
  size: CircleSize;
  section: CircleSection;
  isRtl: boolean;
}

export interface CircleReferenceLine {
  value: number;
  color?: string;
}

const TRACK_SIZES: Record<CircleSize, string> = { sm: '0.5rem', md: '0.75rem', lg: '1rem', fit: '0.75rem' };
const DIAMETERS = { sm: '5rem', md: '8rem', lg: '12rem' };

export function getTrackSize(size: CircleSize): string {
  return TRACK_SIZES[size];
}

/** @param innerRadius in pixels, for a circle that is as large as there is room */
export function getDiameter(size: CircleSize, innerRadius: number): string {
  return size === 'fit' ? `(${2 * innerRadius}px + 2 * ${TRACK_SIZES.fit})` : DIAMETERS[size];
}

/** @param element the ring, whose border is the track */
export function getInnerAndOuterRadius(
  { clientWidth, clientHeight }: Pick<Element, 'clientWidth' | 'clientHeight'>,
  { width, height }: Pick<DOMRect, 'width' | 'height'>,
  section: CircleSection,
): { innerRadius: number; outerRadius: number } {
  if (section === 'full') return { innerRadius: clientWidth / 2, outerRadius: width / 2 };
  return section === 'top' || section === 'bottom'
    ? { innerRadius: clientHeight, outerRadius: width / 2 }
    : { innerRadius: clientWidth, outerRadius: height / 2 };
}

/** How many degrees of the arc belong to a value. */
export function getValueExtent(value: number, { min, max, angleExtent }: MeterInfo): number {
  return getFraction(value, { min, max }) * angleExtent;
}

/** The box, the thickness and the visible arc of the indicator's ring, which lies in the middle of the track. */
export function getIndicatorProps(info: MeterInfo, indicatorSize: number, innerRadius: number) {
  const { size, section, startAngle, isRtl } = info;
  const part = clamp(indicatorSize, 0, 1);
  const track = getTrackSize(size);
  const diameter = `(${getDiameter(size, innerRadius)} - ${1 - part} * ${track})`;
  const radius = `${diameter} / 2`;
  return {
    section,
    width: `calc(${section === 'left' || section === 'right' ? radius : diameter})`,
    height: `calc(${section === 'top' || section === 'bottom' ? radius : diameter})`,
    size: `calc(${track} * ${part})`,
    clipPath: getClipPath(startAngle, getValueExtent(info.value, info), isRtl, section),
  };
}

/** Opens a gap of one pixel between neighbouring bands: what to add to the start and to the extent of one. */
export function getThresholdsBuffer(
  innerRadius: number,
  angleExtent: number,
  isFirst: boolean,
  isLast: boolean,
  isRtl: boolean,
): { startOffset: number; extentOffset: number } {
  if (!innerRadius) return { startOffset: 0, extentOffset: 0 };
  const gap = 360 / (2 * Math.PI * innerRadius);
  const isOpen = angleExtent < 360;
  return {
    startOffset: isOpen && isFirst ? 0 : (isRtl ? gap : -gap) / 2,
    extentOffset: isOpen && (isFirst || isLast) ? -gap / 2 : -gap,
  };
}

export function getReferenceLinesProps(
  info: MeterInfo,
  { value, color }: CircleReferenceLine,
  innerRadius: number,
) {
  const track = getTrackSize(info.size);
  const extent = getValueExtent(value, info);
  return {
    radius: `(${getDiameter(info.size, innerRadius)} / 2 - ${track})`,
    length: track,
    angle: info.isRtl ? info.startAngle + extent : info.startAngle - extent,
    color,
  };
}

/** The value under the pointer; nothing beside the arc. */
export function getValue(
  { clientX, clientY }: Pick<PointerEvent, 'clientX' | 'clientY'>,
  min: number,
  max: number,
  step: number,
  { current: box }: RefObject<Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>>,
  startAngle: number,
  angleExtent: number,
  section: CircleSection,
  isRtl: boolean,
): number | undefined {
  if (!box) return undefined;
  const { x, y } = getCenterCoord(section);
  const center = { x: box.width * x, y: box.height * y };
  const { angle } = convertToPolar(center, { x: clientX - box.left, y: clientY - box.top });
  const arc = getPositiveAngle(isRtl ? angle - startAngle : startAngle - angle);
  if (arc > angleExtent) return undefined;
  return roundToStep(min + (arc * (max - min)) / angleExtent, { min, max, step });
}
