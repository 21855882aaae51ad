import { KeyUtils } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type {
  DataProvider,
  DataProviderAddOperationEventDetail,
  DataProviderMutationEventDetail,
  DataProviderOperationEventDetail,
  Item,
  ItemMetadata,
} from '../contract/data-provider';

/** A row as components hold it. */
export interface KeyedItem<K = unknown, D = unknown> {
  data: D;
  key: K;
  metadata: ItemMetadata<K>;
}

type Provider<K, D> = Pick<DataProvider<K, D>, 'fetchByKeys'>;

export function toKeyedItem<K, D>({ data, metadata }: Item<K, D>): KeyedItem<K, D> {
  return { data, key: metadata.key, metadata };
}

/** The event's rows by their keys. Those that the event doesn't bring are fetched; some may be gone by then. */
export async function getRows<K, D>(
  { keys, data, metadata }: DataProviderOperationEventDetail<K, D>,
  provider: Provider<K, D>,
): Promise<Map<K, KeyedItem<K, D>>> {
  const rows = new ZqMap<K, KeyedItem<K, D>>();
  if (data?.length) {
    const keyList = [...keys];
    data.forEach((row, i) => {
      const key = metadata?.[i]?.key ?? keyList[i];
      rows.set(key, { data: row, key, metadata: metadata?.[i] ?? { key } });
    });
  } else if (keys.size > 0) {
    const { results } = await provider.fetchByKeys({ keys });
    for (const key of keys) {
      const item = results.get(key);
      if (item) rows.set(key, { data: item.data, key, metadata: item.metadata ?? { key } });
    }
  }
  return rows;
}

/**
 * An event may come late: the fetch that was under way then has brought its change already. So its rows are told apart
 * by their keys, and positions only say where new ones go.
 */
function remove<K, D>(
  items: KeyedItem<K, D>[],
  { keys, indexes = [] }: DataProviderOperationEventDetail<K, D>,
): KeyedItem<K, D>[] {
  if (keys.size === 0) return items.filter((_, i) => !indexes.includes(i));
  const gone = new ZqSet(keys);
  return items.filter(({ key }) => !gone.has(key));
}

function replace<K, D>(items: KeyedItem<K, D>[], rows: Map<K, KeyedItem<K, D>>): KeyedItem<K, D>[] {
  return items.map((item) => rows.get(item.key) ?? item);
}

/** Puts in one row after the other, each where the event says it stands then. */
function add<K, D>(
  items: KeyedItem<K, D>[],
  detail: DataProviderAddOperationEventDetail<K, D>,
  rows: Map<K, KeyedItem<K, D>>,
): KeyedItem<K, D>[] {
  const { indexes, addBeforeKeys } = detail;
  const afterKeys = detail.afterKeys && [...detail.afterKeys];
  const result = replace(items, rows);
  const held = new Set(result);
  const findPlace = (i: number): number => {
    if (indexes?.length) return indexes[i] ?? -1;
    const neighbour = (addBeforeKeys ?? afterKeys)?.[i];
    const place = result.findLastIndex(({ key }) => KeyUtils.equals(key, neighbour));
    return place < 0 || addBeforeKeys ? place : place + 1;
  };
  [...detail.keys].forEach((key, i) => {
    const row = rows.get(key);
    // A tree tells of the rows below the list's own too.
    if (!row || held.has(row) || detail.parentKeys?.[i] != null) return;
    const place = findPlace(i);
    result.splice(place < 0 ? result.length : place, 0, row);
  });
  return result;
}

/** The list that a change of the provider leads to. Neither the list nor the event is changed. */
export async function getUpdatedItemsFromMutationDetail<K, D>(
  detail: DataProviderMutationEventDetail<K, D> | null | undefined,
  currentItems: KeyedItem<K, D>[],
  dataProvider: Provider<K, D>,
): Promise<KeyedItem<K, D>[]> {
  let items = [...currentItems];
  if (detail?.remove) items = remove(items, detail.remove);
  if (detail?.add) items = add(items, detail.add, await getRows(detail.add, dataProvider));
  if (detail?.update) items = replace(items, await getRows(detail.update, dataProvider));
  return items;
}
