import { ParkedRows } from './parked-rows';

/** Where an item stands or goes: at an element of its list, or at the end. */
export interface Spot {
  element: Element | null;
  /** Where the element stands for several items: how many of them come first. */
  offset: number;
}

/** What stands in a list for each row: its item, or the parked rows that it is among. */
export type ItemPlaces<K, D> = Map<K, Element | ParkedRows<K, D>>;

/** How many items an element in a list stands for: none for placeholders and for items on their way out. */
export function countItems(element: Element): number {
  return 'key' in element ? 1 : (ParkedRows.of(element)?.rows.length ?? 0);
}

/** The keys of the items that an element in a list stands for. */
export function getKeys<K>(element: Element | null): K[] {
  if (!element) return [];
  return (
    'key' in element ? [element.key] : (ParkedRows.of(element)?.rows.map(({ key }) => key) ?? [])
  ) as K[];
}

/** The place of an item among those in its list, from 0. */
export function getIndex(item: Element): number {
  let index = 0;
  for (let other = item.previousElementSibling; other; other = other.previousElementSibling) {
    index += countItems(other);
  }
  return index;
}

/** Finds where the item with that index is, or nothing when the list has fewer. */
export function findSpot(list: Element, index: number): Spot | undefined {
  let offset = index;
  for (const element of list.children) {
    const count = countItems(element);
    if (offset >= 0 && offset < count) return { element, offset };
    offset -= count;
  }
  return undefined;
}

export function findSpotOf<K, D>(places: ItemPlaces<K, D>, key: K): Spot | undefined {
  const place = places.get(key);
  if (place instanceof ParkedRows) return { element: place.element, offset: place.find(key) };
  return place && { element: place, offset: 0 };
}

export function getSpotBehind({ element, offset }: Spot): Spot {
  const isParked = element && ParkedRows.of(element);
  return isParked
    ? { element, offset: offset + 1 }
    : { element: element?.nextElementSibling ?? null, offset: 0 };
}

/** Tells the list that a row is in, and its position there. */
export function locate<K, D>(
  places: ItemPlaces<K, D>,
  key: K,
): { list: Element | null; index: number } | undefined {
  const { element, offset } = findSpotOf(places, key) ?? {};
  return element ? { list: element.parentElement, index: getIndex(element) + Number(offset) } : undefined;
}
