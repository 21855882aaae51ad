import { findFirst } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import type { DataProviderMutationEventDetail, Item } from '../contract/data-provider';
import { type AddedItem, describeMutation, type PlacedItem } from '../contract/item-changes';

/** Finds the longest series of growing numbers in a list. Negative ones never belong to it. */
function findGrowingSeries(numbers: number[]): Set<number> {
  // For each length, the place where the series ends that ends with the smallest number.
  const ends: number[] = [];
  const previous: (number | undefined)[] = [];
  numbers.forEach((number, i) => {
    if (number < 0) return;
    const place = findFirst(ends, (end) => numbers[end] >= number);
    previous[i] = ends[place - 1];
    ends[place] = i;
  });
  const series = new Set<number>();
  for (let i = ends.at(-1); i !== undefined; i = previous[i]) series.add(numbers[i]);
  return series;
}

/**
 * Gives for each item where it stood before: -1 for a new one, and for one that has changed its order with others. As
 * few as possible count as moved.
 */
export function findOldPlaces<K, D>(before: Item<K, D>[], after: Item<K, D>[]): number[] {
  const placesByKey = new ZqMap(before.map(({ metadata }, place) => [metadata.key, place]));
  const places = after.map(({ metadata }) => placesByKey.get(metadata.key) ?? -1);
  const staying = findGrowingSeries(places);
  return places.map((place) => (staying.has(place) ? place : -1));
}

/**
 * Tells how one list of items became another. Items that have moved are removed and added again.
 * @param offset the position of both lists in the whole
 */
export function describeChange<K, D>(
  before: Item<K, D>[],
  after: Item<K, D>[],
  offset: number,
): DataProviderMutationEventDetail<K, D> {
  const places = findOldPlaces(before, after);
  const staying = new Set(places);
  const removed = before
    .map((item, place) => ({ item, index: offset + place }))
    .filter((_, place) => !staying.has(place));
  const added: AddedItem<K, D>[] = [];
  const updated: PlacedItem<K, D>[] = [];
  let follower: K | null = null;
  for (let i = after.length - 1; i >= 0; i--) {
    const placed = { item: after[i], index: offset + i };
    if (places[i] < 0) {
      added.push({ ...placed, before: follower });
      continue;
    }
    if (after[i] !== before[places[i]]) updated.push(placed);
    follower = after[i].metadata.key;
  }
  return describeMutation({ removed, added: added.reverse(), updated: updated.reverse() });
}
