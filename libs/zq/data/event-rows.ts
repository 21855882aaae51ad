import ZqSet from 'zqs/zqset';
import type { DataProviderAddOperationEventDetail, ItemMetadata } from './data-provider';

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
