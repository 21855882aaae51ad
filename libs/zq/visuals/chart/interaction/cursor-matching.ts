/** Finds the item that a data cursor is at, without a look at all others. */
import { findFirst } from 'zqs/zqcore-base';
import type { LogicalObject, Rectangle } from 'zqs/zqlumo-toolkit';

/** A drawn item that the data cursor may show. */
export interface CursorMatch {
  /** The box of its marker, on the stage. */
  matchRegion: Rectangle;
  logicalObject: LogicalObject;
}

/** Whether an object isn't dimmed. */
export type HighlightTest = (object: LogicalObject) => boolean;

interface Place {
  middle: number;
  match: CursorMatch;
  /** In the order in which the matches were drawn. */
  index: number;
}

interface PlaceList {
  isHorizontal: boolean;
  places: readonly Place[];
}

/** The pointer asks the same list many times. */
const placesByList = new WeakMap<readonly CursorMatch[], PlaceList>();

function getMiddle({ x, y, w, h }: Rectangle, isVertical: boolean): number {
  return isVertical ? y + h / 2 : x + w / 2;
}

/** The matches as they lie one behind the other along the groups. */
function getPlaces(matches: readonly CursorMatch[], isHorizontal: boolean): readonly Place[] {
  const known = placesByList.get(matches);
  if (known?.isHorizontal === isHorizontal) return known.places;
  const places = matches.map((match, index) => ({
    middle: getMiddle(match.matchRegion, isHorizontal),
    match,
    index,
  }));
  places.sort((first, second) => first.middle - second.middle);
  placesByList.set(matches, { isHorizontal, places });
  return places;
}

/** All matches that are nearest along the groups, to a pixel. Goes outwards from the pointer. */
export function getClosestMatchesFirstDirection(
  matches: readonly CursorMatch[],
  isHorizontal: boolean,
  x: number,
  y: number,
  isHighlightMatched: HighlightTest,
): CursorMatch[] {
  const places = getPlaces(matches, isHorizontal);
  const coord = isHorizontal ? y : x;
  const getDistance = (place?: Place) => (place ? Math.abs(place.middle - coord) : Number.POSITIVE_INFINITY);
  const closest: Place[] = [];
  let after = findFirst(places, ({ middle }) => middle >= coord);
  let before = after - 1;
  let shortest = Number.POSITIVE_INFINITY;
  while (before >= 0 || after < places.length) {
    const isBefore = getDistance(places[before]) <= getDistance(places[after]);
    const place = places[isBefore ? before-- : after++];
    const distance = Math.round(getDistance(place));
    if (distance > shortest) break;
    if (!isHighlightMatched(place.match.logicalObject)) continue;
    shortest = distance;
    closest.push(place);
  }
  return closest.sort((first, second) => first.index - second.index).map(({ match }) => match);
}

/** The match that is nearest across the groups. Of several, the one that was drawn last lies on top. */
export function getClosestMatchSecondDirection(
  matches: readonly CursorMatch[],
  isHorizontal: boolean,
  x: number,
  y: number,
): CursorMatch | null {
  const coord = isHorizontal ? x : y;
  let closest: CursorMatch | null = null;
  let shortest = Number.POSITIVE_INFINITY;
  for (const match of matches.toReversed()) {
    const distance = Math.round(Math.abs(getMiddle(match.matchRegion, !isHorizontal) - coord));
    if (distance >= shortest) continue;
    closest = match;
    shortest = distance;
  }
  return closest;
}
