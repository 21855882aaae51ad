import ZqSet from 'zqs/zqset';
import type {
  DataProviderAddOperationEventDetail,
  DataProviderMutationEventDetail,
  ItemMetadata,
} from './data-provider';

/** What an event tells of one row. */
export interface EventRow<K, D> {
  key: K;
  metadata: ItemMetadata<K>;
  data?: D;
  index?: number;
  /** The key before which an added row stands; null for the end, absent when the event doesn't say. */
  before?: K | null;
  parentKey?: K | null;
}

export function readEventRows<K, D>(
  part: DataProviderAddOperationEventDetail<K, D> | null | undefined,
): EventRow<K, D>[] {
  return [...(part?.keys ?? [])].map((key, i) => ({
    key,
    metadata: part?.metadata?.[i] ?? { key },
    data: part?.data?.[i],
    index: part?.indexes?.[i],
    before: part?.addBeforeKeys?.[i],
    parentKey: part?.parentKeys?.[i],
  }));
}

/** A part of an event about the rows, without their positions. */
export function describeEventRows<K, D>(rows: EventRow<K, D>[]): DataProviderAddOperationEventDetail<K, D> {
  const collect = <F extends keyof EventRow<K, D>>(field: F) => {
    const values = rows.map((row) => row[field]);
    return values.includes(undefined as never)
      ? undefined
      : (values as Exclude<EventRow<K, D>[F], undefined>[]);
  };
  return {
    keys: new ZqSet(rows.map(({ key }) => key)),
    metadata: rows.map(({ metadata }) => metadata),
    data: collect('data') ?? null,
    addBeforeKeys: collect('before'),
    parentKeys: collect('parentKey'),
  };
}

/** The keys of rows that are gone after a mutation. A row that only moves is removed and added in one. */
export function getGoneKeys<K, D>({ remove, add }: DataProviderMutationEventDetail<K, D>): K[] {
  const addedKeys = new ZqSet(add?.keys);
  return [...(remove?.keys ?? [])].filter((key) => !addedKeys.has(key));
}

/** The keys of rows that a mutation takes out and puts in again in another place; absent where there are none. */
export function getMovedKeys<K, D>({
  remove,
  add,
}: DataProviderMutationEventDetail<K, D>): Set<K> | undefined {
  if (!remove || !add) return undefined;
  const addedKeys = new ZqSet(add.keys);
  const moved = [...remove.keys].filter((key) => addedKeys.has(key));
  return moved.length > 0 ? new ZqSet(moved) : undefined;
}

/**
 * A copy of a part of a mutation that holds only some of its rows; absent when it would hold none.
 * @param test gets the key of each row and its position in the part
 */
export function selectRows<K, D>(
  part: DataProviderAddOperationEventDetail<K, D> | null | undefined,
  test: (key: K, i: number, part: DataProviderAddOperationEventDetail<K, D>) => boolean,
): DataProviderAddOperationEventDetail<K, D> | undefined {
  if (!part) return undefined;
  const isSelected = [...part.keys].map((key, i) => test(key, i, part));
  if (!isSelected.includes(true)) return undefined;
  const select = <T>(list: Iterable<T>) => [...list].filter((_, i) => isSelected[i]);
  const { data, metadata, indexes, addBeforeKeys, afterKeys, parentKeys } = part;
  return {
    ...part,
    keys: new ZqSet(select(part.keys)),
    ...(data && { data: select(data) }),
    ...(metadata && { metadata: select(metadata) }),
    ...(indexes && { indexes: select(indexes) }),
    ...(addBeforeKeys && { addBeforeKeys: select(addBeforeKeys) }),
    ...(afterKeys && { afterKeys: select(afterKeys) }),
    ...(parentKeys && { parentKeys: select(parentKeys) }),
  };
}

/** A mutation at one level of a tree as the root tells it: new rows come with the key of the row above them. */
export function addParentKey<K, D>(
  detail: DataProviderMutationEventDetail<K, D>,
  parentKey: K | null,
): DataProviderMutationEventDetail<K, D> {
  const { add } = detail;
  return add ? { ...detail, add: { ...add, parentKeys: [...add.keys].map(() => parentKey) } } : detail;
}
