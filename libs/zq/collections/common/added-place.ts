import type { DataProviderAddOperationEventDetail } from 'zqs/zqdataprovider';

/** What a collection knows of where its rows are. A place is whatever it needs to put a row there. */
export interface RowPlaces<K, P> {
  findKey(key: K): P | undefined;
  findIndex(index: number): P | undefined;
  getPlaceBehind(place: P): P;
  getEnd(): P;
  /** Whether rows follow that are still to be fetched. */
  hasMore(): boolean;
  /**
   * Whether a row of the event comes with those that are still to be fetched, although its position is among those that
   * are there. Asked only where the event calls it the last one, or puts it before one that isn't there.
   */
  comesLater?(i: number): boolean;
}

/**
 * Finds where a row goes that an event has told of. Nothing for one that is to be fetched with others later.
 * @param i which of the event's rows it is
 * @param afterKey the key that it follows, in events of the older form
 */
export function findAddedPlace<K, P>(
  { indexes, addBeforeKeys }: DataProviderAddOperationEventDetail<K>,
  i: number,
  places: RowPlaces<K, P>,
  afterKey?: K | null,
): P | undefined {
  const nextKey = addBeforeKeys?.[i];
  const next = nextKey == null ? undefined : places.findKey(nextKey);
  if (next !== undefined) return next;
  const previous = afterKey == null ? undefined : places.findKey(afterKey);
  if (previous !== undefined) return places.getPlaceBehind(previous);

  const index = indexes?.[i];
  const found = index === undefined ? undefined : places.findIndex(index);
  // The position may be from before the latest block.
  if (found !== undefined) return nextKey !== undefined && places.comesLater?.(i) ? undefined : found;
  // Behind the last row that was fetched, nobody knows whether the next block brings it: then it is there twice for
  // a moment.
  const isNext = index !== undefined && places.findIndex(index - 1) !== undefined;
  return isNext || index === 0 || !places.hasMore() ? places.getEnd() : undefined;
}
