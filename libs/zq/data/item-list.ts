import ZqMap from 'zqs/zqmap';
import type {
  DataProvider,
  DataProviderAddOperationEventDetail,
  DataProviderMutationEventDetail,
  DataProviderOperationEventDetail,
  Item,
  ItemMetadata,
} from './data-provider';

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

/** Where each key stands in a list; the last place for a key that stands there twice. */
function mapPositions<K, D>(items: KeyedItem<K, D>[]): Map<K, number> {
  return new ZqMap(items.map(({ key }, i) => [key, i]));
}

/** The event's rows by their keys. Those that the event doesn't bring are fetched; some may be gone by then. */
async function getRows<K, D>(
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

function remove<K, D>(
  items: KeyedItem<K, D>[],
  { keys, indexes }: DataProviderOperationEventDetail<K, D>,
): KeyedItem<K, D>[] {
  const positions = mapPositions(items);
  const gone = new Set(indexes?.length ? indexes : [...keys].map((key) => positions.get(key)));
  return items.filter((_, i) => !gone.has(i));
}

/** Puts in one row after the other, each where the event says it stands then. */
async function add<K, D>(
  items: KeyedItem<K, D>[],
  detail: DataProviderAddOperationEventDetail<K, D>,
  provider: Provider<K, D>,
): Promise<KeyedItem<K, D>[]> {
  const rows = await getRows(detail, provider);
  const { indexes, addBeforeKeys } = detail;
  const afterKeys = detail.afterKeys && [...detail.afterKeys];
  const positions = mapPositions(items);
  const result = [...items];
  const findPlace = (i: number): number => {
    if (indexes?.length) return indexes[i] ?? -1;
    if (!addBeforeKeys && !afterKeys) return -1;
    const neighbour = mapPositions(result).get((addBeforeKeys ?? afterKeys)?.[i] as K);
    if (neighbour === undefined) return -1;
    return addBeforeKeys ? neighbour : neighbour + 1;
  };
  [...detail.keys].forEach((key, i) => {
    const row = rows.get(key);
    if (!row) return;
    // A fetch that was under way when the event came may have brought the row already.
    const held = positions.get(key);
    if (held !== undefined) {
      result[result.indexOf(items[held])] = row;
      return;
    }
    const place = findPlace(i);
    result.splice(place < 0 ? result.length : place, 0, row);
  });
  return result;
}

async function update<K, D>(
  items: KeyedItem<K, D>[],
  detail: DataProviderOperationEventDetail<K, D>,
  provider: Provider<K, D>,
): Promise<KeyedItem<K, D>[]> {
  const rows = await getRows(detail, provider);
  const positions = mapPositions(items);
  const result = [...items];
  [...detail.keys].forEach((key, i) => {
    const position = detail.indexes?.length ? detail.indexes[i] : positions.get(key);
    const row = rows.get(key);
    if (row && position !== undefined && position in result) result[position] = row;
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
  if (detail?.add) items = await add(items, detail.add, dataProvider);
  if (detail?.update) items = await update(items, detail.update, dataProvider);
  return items;
}
