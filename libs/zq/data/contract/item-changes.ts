import ZqSet from 'zqs/zqset';
import type {
  DataProvider,
  DataProviderMutationEventDetail,
  DataProviderOperationEventDetail,
  Item,
} from './data-provider';
import { DataProviderMutationEvent } from './data-provider-events';

/** An item with its position. */
export interface PlacedItem<K, D> {
  item: Item<K, D>;
  index: number;
}

/** An item that was put in, after those before it. */
export interface AddedItem<K, D> extends PlacedItem<K, D> {
  /** The key of the item that follows; null for the end. */
  before: K | null;
}

export function describeItems<K, D>(places: PlacedItem<K, D>[]): DataProviderOperationEventDetail<K, D> {
  return {
    keys: new ZqSet(places.map(({ item }) => item.metadata.key)),
    metadata: places.map(({ item }) => item.metadata),
    data: places.map(({ item }) => item.data),
    indexes: places.map(({ index }) => index),
  };
}

/** The detail of a mutation, with the parts that have items. */
export function describeMutation<K, D>({
  removed = [],
  added = [],
  updated = [],
}: {
  removed?: PlacedItem<K, D>[];
  added?: AddedItem<K, D>[];
  updated?: PlacedItem<K, D>[];
}): DataProviderMutationEventDetail<K, D> {
  return {
    ...(removed.length > 0 && { remove: describeItems(removed) }),
    ...(added.length > 0 && {
      add: { ...describeItems(added), addBeforeKeys: added.map(({ before }) => before) },
    }),
    ...(updated.length > 0 && { update: describeItems(updated) }),
  };
}

/** Tells of a mutation, unless nothing has changed. */
export function dispatchMutation<K, D>(
  provider: Pick<DataProvider<K, D>, 'dispatchEvent'>,
  detail: DataProviderMutationEventDetail<K, D>,
): void {
  if (detail.remove || detail.add || detail.update)
    provider.dispatchEvent(new DataProviderMutationEvent(detail));
}
