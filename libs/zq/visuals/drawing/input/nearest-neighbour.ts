import { LumoKeyboardEvent } from '../events/event-wrappers';
import type { Rectangle } from '../geometry/rectangle';
import type { LumoKeyboardNavigable } from './logical-object';

const { UP_ARROW, DOWN_ARROW, LEFT_ARROW, RIGHT_ARROW } = LumoKeyboardEvent;

/** Pixels by which edges may differ that are meant to touch. */
const TOLERANCE = 1;
/** In radians. */
const ANGLE_TOLERANCE = 0.001;

/** Degrees from the way of the key, above which a neighbour counts as that many times as far away. */
const FAR_OFF = { angle: 40, factor: 6 };
const OFF = { angle: 15, factor: 2 };

function isVertical(keyCode: number): boolean {
  return keyCode === UP_ARROW || keyCode === DOWN_ARROW;
}

function isHorizontal(keyCode: number): boolean {
  return keyCode === LEFT_ARROW || keyCode === RIGHT_ARROW;
}

function getBox(object: LumoKeyboardNavigable): Rectangle {
  return object.getKeyboardBoundingBox();
}

export function areEqual(first: number, second: number): boolean {
  return Math.abs(first - second) <= TOLERANCE;
}

/** Also for angles that differ by whole turns. */
export function areAnglesEqual(first: number, second: number): boolean {
  const turn = 2 * Math.PI;
  const difference = Math.abs(first - second) % turn;
  return Math.min(difference, turn - difference) <= ANGLE_TOLERANCE;
}

/** Whether one box lies above the other, at least in part. */
export function isVerticallyAligned(first: Rectangle, second: Rectangle): boolean {
  return first.x < second.x + second.w && second.x < first.x + first.w;
}

export function isHorizontallyAligned(first: Rectangle, second: Rectangle): boolean {
  return first.y < second.y + second.h && second.y < first.y + first.h;
}

/** Whether the key leads straight to some part of the candidate, or straight away from it. */
export function isInBounds(current: Rectangle, candidate: Rectangle, keyCode: number): boolean {
  if (isVertical(keyCode)) return isVerticallyAligned(current, candidate);
  return isHorizontal(keyCode) && isHorizontallyAligned(current, candidate);
}

/** Whether the candidate touches the current object, or overlaps it, on the side of the key. */
export function isInContact(
  candidate: LumoKeyboardNavigable,
  current: LumoKeyboardNavigable,
  keyCode: number,
): boolean {
  const [to, from] = [getBox(candidate), getBox(current)];
  if (!isInBounds(from, to, keyCode)) return false;
  const reaches = (near: number, far: number) => near <= far || areEqual(near, far);
  if (keyCode === UP_ARROW) return reaches(from.y, to.y + to.h);
  if (keyCode === DOWN_ARROW) return reaches(to.y, from.y + from.h);
  if (keyCode === RIGHT_ARROW) return reaches(to.x, from.x + from.w);
  return reaches(from.x, to.x + to.w);
}

/** How far the middles are apart, and farther for a candidate that lies to the side of the key's way. */
export function getWeightedDistance(
  candidate: LumoKeyboardNavigable,
  current: LumoKeyboardNavigable,
  keyCode: number,
): number {
  const [to, from] = [getBox(candidate).getCenter(), getBox(current).getCenter()];
  const [dx, dy] = [Math.abs(to.x - from.x), Math.abs(to.y - from.y)];
  const angle = (Math.atan2(dy, dx) * 180) / Math.PI;
  const distance = Math.hypot(dx, dy);
  let deviation = 0;
  if (isHorizontal(keyCode)) deviation = angle;
  else if (isVertical(keyCode)) deviation = 90 - angle;
  if (deviation > FAR_OFF.angle) return distance * FAR_OFF.factor;
  return deviation > OFF.angle ? distance * OFF.factor : distance;
}

/** @param comparesCentres whether most of the candidate must lie that way, not only an edge */
export function isValidDestination(
  candidate: LumoKeyboardNavigable,
  current: LumoKeyboardNavigable,
  keyCode: number,
  comparesCentres: boolean,
): boolean {
  const [to, from] = [getBox(candidate), getBox(current)];
  if (comparesCentres) {
    const [target, start] = [to.getCenter(), from.getCenter()];
    if (keyCode === UP_ARROW) return target.y < start.y;
    if (keyCode === DOWN_ARROW) return to.y > start.y;
    if (keyCode === RIGHT_ARROW) return target.x > start.x;
    return keyCode !== LEFT_ARROW || target.x < start.x;
  }
  if (isVertical(keyCode)) return areEqual(to.y, from.y) || to.y < from.y === (keyCode === UP_ARROW);
  return !isHorizontal(keyCode) || areEqual(to.x, from.x) || to.x < from.x === (keyCode === LEFT_ARROW);
}

/** The nearest of some objects in the direction of an arrow key; nothing for any other key. */
export function findNearest<T extends LumoKeyboardNavigable>(
  current: T,
  keyCode: number,
  objects: readonly T[],
  isEligible: (candidate: T) => boolean,
): T | null {
  if (!isVertical(keyCode) && !isHorizontal(keyCode)) return null;
  let nearest: T | null = null;
  let shortest = Number.POSITIVE_INFINITY;
  for (const candidate of objects) {
    if (candidate === current || !isEligible(candidate)) continue;
    const distance = getWeightedDistance(candidate, current, keyCode);
    if (distance >= shortest) continue;
    nearest = candidate;
    shortest = distance;
  }
  return nearest;
}
