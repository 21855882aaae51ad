import { LumoKeyboardEvent, type Point } from 'zqs/zqlumo-toolkit';
import type { MapLayers } from '../map-layers';
import type { LumoMapLinkPeer } from './link-object';
import type { LumoMapObjPeer } from './map-object';

const { OPEN_BRACKET, CLOSE_BRACKET, OPEN_ANGLED_BRACKET, CLOSE_ANGLED_BRACKET } = LumoKeyboardEvent;
const { UP_ARROW, DOWN_ARROW, LEFT_ARROW, RIGHT_ARROW } = LumoKeyboardEvent;

type Key = Pick<LumoKeyboardEvent, 'keyCode' | 'altKey'>;

/** Whether a key leads from a marker to its links. */
export function isLinkKey({ keyCode, altKey }: Key): boolean {
  return altKey && (keyCode === OPEN_ANGLED_BRACKET || keyCode === CLOSE_ANGLED_BRACKET);
}

/** Whether a key leads from areas to markers to links, or back. */
export function isLevelKey({ keyCode }: Key): boolean {
  return keyCode === OPEN_BRACKET || keyCode === CLOSE_BRACKET;
}

/** Whether an arrow key leads from one place towards another. */
export function isAhead({ keyCode }: Key, from: Point, to: Point): boolean {
  if (keyCode === UP_ARROW) return to.y < from.y;
  if (keyCode === DOWN_ARROW) return to.y > from.y;
  if (keyCode === LEFT_ARROW) return to.x < from.x;
  return keyCode === RIGHT_ARROW && to.x > from.x;
}

function getDistance({ x, y }: Point, other: Point): number {
  return Math.hypot(x - other.x, y - other.y);
}

/** The nearest object on the level below, or on the one above. */
function findOnOtherLevel(
  layers: MapLayers,
  object: LumoMapObjPeer,
  { keyCode }: Key,
): LumoMapObjPeer | null {
  const levels: (readonly LumoMapObjPeer[])[] = [
    layers.getNavigableAreas(),
    layers.getNavigableMarkers(),
    layers.getNavigableLinks(),
  ].filter((level) => level.length > 0);
  const current = levels.findIndex((level) => level.includes(object));
  const next = levels[current + (keyCode === OPEN_BRACKET ? 1 : -1)] ?? [];
  const center = object.getOrigin();
  return next.reduce<LumoMapObjPeer | null>((nearest, candidate) => {
    const isNearer =
      !nearest || getDistance(candidate.getCenter(), center) < getDistance(nearest.getCenter(), center);
    return isNearer ? candidate : nearest;
  }, null);
}

/** Where a key leads from an object; nothing for a key that leads nowhere. */
export function findNextObject(
  layers: MapLayers,
  object: LumoMapObjPeer,
  event: LumoKeyboardEvent,
): LumoMapObjPeer | null {
  if (isLevelKey(event)) return findOnOtherLevel(layers, object, event);
  return isLinkKey(event)
    ? getFirstNavigableLink(object, event, object.getLinksAround())
    : object.findNeighbour(event);
}

/** The next link around a marker: clockwise for ">", the other way for "<". */
export function getFirstNavigableLink(
  object: LumoMapObjPeer,
  { keyCode }: Key,
  links: readonly LumoMapLinkPeer[],
): LumoMapLinkPeer | null {
  const center = object.getOrigin();
  const getAngle = (link: LumoMapLinkPeer) => {
    const { x, y } = link.getOtherEnd(center);
    return Math.atan2(y - center.y, x - center.x);
  };
  const sorted = [...links].sort((link, other) => getAngle(link) - getAngle(other));
  const step = keyCode === CLOSE_ANGLED_BRACKET ? 1 : -1;
  const current = sorted.indexOf(object as LumoMapLinkPeer);
  if (current < 0) return sorted.at(step === 1 ? 0 : -1) ?? null;
  return sorted.at((current + step) % sorted.length) ?? null;
}
