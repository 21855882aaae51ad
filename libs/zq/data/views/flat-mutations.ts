import { Logger } from 'zqs/zqlogger';
import { getRows, type KeyedItem } from '../collections/item-list';
import type {
  DataProviderAddOperationEventDetail,
  DataProviderMutationEventDetail,
  Item,
} from '../contract/data-provider';
import { giveAllInOrder } from '../contract/fetch-criteria';
import type { AddedItem, PlacedItem } from '../contract/item-changes';
import { type FlatRow, type RowSource, toFlattenedItem } from './flat-row';
import type { FlatRows } from './flat-rows';

/** What a change of the source has done to a list. */
export interface FlatMutation<K, D> {
  removed: PlacedItem<K, D>[];
  added: AddedItem<K, D>[];
  updated: PlacedItem<K, D>[];
  /** New and changed rows, below which others may have to be shown now. */
  rows: FlatRow<K, D>[];
}

/**
 * Brings a change into a list; null when the rows must be read anew for that.
 * @param fetchCount the number of fetches when the event came
 */
export async function applyMutation<K, D>(
  list: FlatRows<K, D>,
  source: RowSource<K, D>,
  { remove, add, update }: DataProviderMutationEventDetail<K, D>,
  fetchCount: number,
): Promise<FlatMutation<K, D> | null> {
  if (add && !giveAllInOrder(source.criteria)) return null;
  // A row that was fetched after the event came may have been put in anew since.
  const removedRows = [...(remove?.keys ?? [])].flatMap((key) => list.get(key) ?? []);
  if (removedRows.some(({ latestFetch }) => latestFetch > fetchCount)) return null;
  let items: Map<K, KeyedItem<K, D>>[];
  try {
    const parts = [add, update].map((part) => part ?? { keys: new Set<K>() });
    items = await Promise.all(parts.map((part) => getRows<K, D>(part, source.provider)));
  } catch (error) {
    Logger.error('Changed rows could not be fetched: %o', error);
    return null;
  }
  const [newItems, changedItems] = items;
  list.restartReading();
  const removed = list.remove(new Set(removedRows));

  const changedRows = new Set<FlatRow<K, D>>();
  const added = add ? insertRows(list, source, add, newItems, changedRows) : [];
  for (const [key, item] of changedItems) {
    const row = list.get(key);
    if (!row) continue;
    row.item = toItem(item);
    updateChildren(row, source);
    changedRows.add(row);
  }

  const updated = list.locate(changedRows);
  const rows = [...added, ...updated].flatMap(({ item }) => list.get(item.metadata.key) ?? []);
  return { removed, added, updated, rows };
}

/**
 * Puts in the new rows that belong among those of the list.
 * @param changedRows gets the rows that were leaves before
 */
function insertRows<K, D>(
  list: FlatRows<K, D>,
  source: RowSource<K, D>,
  add: DataProviderAddOperationEventDetail<K, D>,
  items: Map<K, KeyedItem<K, D>>,
  changedRows: Set<FlatRow<K, D>>,
): AddedItem<K, D>[] {
  const inserted: ReturnType<typeof list.insert>[] = [];
  [...add.keys].forEach((key, i) => {
    const item = items.get(key);
    const parentKey = add.parentKeys?.[i] ?? null;
    const parent = parentKey === null ? null : list.get(parentKey);
    if (!item || list.get(key) || parent === undefined) return;
    if (parent && updateChildren(parent, source)) changedRows.add(parent);
    if (parent && !parent.isOpen) return;
    const sibling = findNextSibling(list, parent, add, i);
    // What belongs behind the rows that were read comes when reading goes on.
    if (sibling || !list.isReading(parent)) inserted.push(list.insert(toItem(item), parent, sibling));
  });
  list.renumber(inserted.reduce((first, { index }) => Math.min(first, index), list.length));
  return inserted.map(({ row, ...place }) => ({ item: toFlattenedItem(row), ...place }));
}

/** Gives whether a row has become a leaf or ceased to be one. */
export function updateChildren<K, D>(row: FlatRow<K, D>, { getChildren }: RowSource<K, D>): boolean {
  if (row.isOpen) return false;
  const wasLeaf = !row.children;
  row.children = getChildren(row.item.metadata.key);
  const isLeaf = !row.children;
  return isLeaf !== wasLeaf;
}

function toItem<K, D>({ data, metadata }: KeyedItem<K, D>): Item<K, D> {
  return { data, metadata };
}

function findNextSibling<K, D>(
  list: FlatRows<K, D>,
  parent: FlatRow<K, D> | null,
  { addBeforeKeys, indexes, afterKeys }: DataProviderAddOperationEventDetail<K, D>,
  i: number,
): FlatRow<K, D> | undefined {
  if (addBeforeKeys) return addBeforeKeys[i] == null ? undefined : list.get(addBeforeKeys[i]);
  if (indexes) return list.getChild(parent, indexes[i]);
  const previousKey = afterKeys && [...afterKeys][i];
  const previous = previousKey == null ? undefined : list.get(previousKey);
  return previous && list.getNextSibling(previous);
}
