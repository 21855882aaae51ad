import { PathUtils, Rectangle } from 'zqs/zqlumo-toolkit';
import { findLabelBox, getBox } from './label-box';

type Ring = readonly (readonly number[])[];

export interface AreaBoxes {
  /** Around the outline. */
  bounds: Rectangle;
  /** Where there is room for a label. */
  label: Rectangle;
}

const CURVES = /[ACQST]/;
/** Into how many lines a ring with curves is divided. */
const CURVE_PARTS = 100;

function getSize(ring: Ring): number {
  const [, , w, h] = getBox(ring);
  return w * h;
}

export function getBounds(rings: readonly Ring[]): Rectangle {
  return rings.length > 0 ? Rectangle.create(getBox(rings.flat())) : new Rectangle();
}

/** The largest part of an area has its label. @param parts the outline of each, and then its holes */
export function measureParts(parts: readonly (readonly Ring[])[]): AreaBoxes {
  const largest = parts.reduce((part, other) => (getSize(other[0]) > getSize(part[0]) ? other : part));
  return { bounds: getBounds(parts.flat()), label: Rectangle.create(findLabelBox(largest)) };
}

/** Places along a path with curves. */
function followCurves(path: string): Ring {
  const element = document.createElementNS('http://www.w3.org/2000/svg', 'path');
  element.setAttribute('d', path);
  const length = element.getTotalLength();
  return Array.from({ length: CURVE_PARTS }, (_, i) => {
    const { x, y } = element.getPointAtLength((i / CURVE_PARTS) * length);
    return [x, y];
  });
}

/** The closed rings of path data, the largest first. The others may be parts or holes. */
export function readRings(outline: string): Ring[] {
  // All steps, each with its letter and from the origin.
  const path = PathUtils.simplifyPath(PathUtils.createPathArray(outline) ?? [], 0);
  const parts = path.split(/(?=M)/).filter(Boolean);
  const rings = parts.map((part) => {
    const steps = part.split(/[A-Z]/).filter(Boolean);
    const ring = CURVES.test(part) ? followCurves(part) : steps.map((step) => step.split(',').map(Number));
    return [...ring, ring[0]];
  });
  return rings.sort((a, b) => getSize(b) - getSize(a));
}
