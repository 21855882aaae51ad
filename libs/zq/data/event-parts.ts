import ZqSet from 'zqs/zqset';
import type { DataProviderAddOperationEventDetail } from './data-provider';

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
