import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import { getRows, type KeyedItem } from '../collections/item-list';
import { canCompose, composeMutations } from '../contract/composed-mutations';
import type {
  DataProviderAddOperationEventDetail,
  DataProviderMutationEventDetail,
  DataProviderOperationEventDetail,
  Item,
} from '../contract/data-provider';
import { readEventRows, selectRows } from '../contract/event-rows';
import { giveAllInOrder } from '../contract/fetch-criteria';
import type { AddedItem, PlacedItem } from '../contract/item-changes';
import { sumUp } from '../contract/joined-events';
import { type FlatRow, type FlattenedTreeItemMetadata, type RowSource, toFlattenedItem } from './flat-row';
import type { FlatRows } from './flat-rows';

/** A change of the source with the rows that it brings. */
export interface RowChange<K, D> extends Pick<DataProviderMutationEventDetail<K, D>, 'remove' | 'add'> {
  /** The whole change, as the source has told it. */
  detail: DataProviderMutationEventDetail<K, D>;
  newItems: Map<K, KeyedItem<K, D>>;
  changedItems: Map<K, KeyedItem<K, D>>;
}

/** What a change of the source has done to a list. */
export interface FlatMutation<K, D> {
  removed: PlacedItem<K, D>[];
  added: AddedItem<K, D>[];
  updated: PlacedItem<K, D>[];
  /** New and changed rows, below which others may have to be shown now. */
  rows: FlatRow<K, D>[];
}

/**
 * When more rows than this come at once in the place of others, the list is read anew instead, as far as it was: most
 * of them may stand further behind.
 */
const MOST_REPLACED = 500;

/** Brings a change into a list; null when the rows must be read anew for that. */
export async function applyMutation<K, D>(
  list: FlatRows<K, D>,
  source: RowSource<K, D>,
  detail: DataProviderMutationEventDetail<K, D>,
): Promise<FlatMutation<K, D> | null> {
  const { remove, add, update } = detail;
  if (add && !giveAllInOrder(source.criteria)) return null;
  if (add && add.keys.size > MOST_REPLACED && isReplaced(list, getKnown(list, remove?.keys), add))
    return null;
  let items: Map<K, KeyedItem<K, D>>[];
  try {
    const parts = [add, update].map((part) => part ?? { keys: new Set<K>() });
    items = await Promise.all(parts.map((part) => getRows<K, D>(part, source.provider)));
  } catch (error) {
    Logger.error('Changed rows could not be fetched: %o', error);
    return null;
  }
  const [newItems, changedItems] = items;
  const mutation = changeRows(list, source, { detail, remove, add, newItems, changedItems });
  list.missChange(() => {
    const removedKeys = new ZqSet(mutation.removed.map(({ item }) => item.metadata.key));
    const isMissing = (key: K) => !list.get(key);
    return {
      detail,
      remove: selectRows(remove, (key) => !removedKeys.has(key)),
      // The rows that are there may come and go until the others have come.
      add: moveIndexes(
        selectRows(add, isMissing),
        (parentKey) => -countChildren(list, parentKey, () => true),
      ),
      newItems,
      changedItems: new ZqMap([...changedItems].filter(([key]) => isMissing(key))),
    };
  });
  return mutation;
}

/** Whether most rows of the list go, and few of them come back to where it reaches. */
function isReplaced<K, D>(
  list: FlatRows<K, D>,
  removed: Set<FlatRow<K, D>>,
  add: DataProviderAddOperationEventDetail<K, D>,
): boolean {
  const { length } = list;
  if (removed.size <= length / 2 || removed.size > MOST_REPLACED) return removed.size > length / 2;
  const returned = readEventRows(add).filter(
    ({ key, index = length }) => index < length && removed.has(list.get(key)!),
  );
  return removed.size - returned.length > length / 2;
}

/**
 * Brings changes into rows that were on their way when they were told.
 * @param parents the rows below which they are; null for the top level
 * @param rows those that have come. The others of the list have the changes already
 */
export function catchUp<K, D>(
  list: FlatRows<K, D>,
  source: RowSource<K, D>,
  parents: (FlatRow<K, D> | null)[],
  rows: FlatRow<K, D>[],
  changes: RowChange<K, D>[],
): FlatMutation<K, D>[] {
  const newKeys = new ZqSet(rows.map(({ item }) => item.metadata.key));
  const isNew = (key: K) => newKeys.has(key);
  const isMisled = ({ add }: RowChange<K, D>) =>
    add?.addBeforeKeys?.some((key) => key != null && !isNew(key) && hasMoved(list, changes, key));
  const details = changes.map(({ detail }) => detail);
  if (hasReturned(details, isNew) || changes.some(isMisled)) {
    const sum = list.isFlat() && canCompose(details) ? sumUp(details) : undefined;
    // Only positions tell where rows go among those that have come.
    if (sum) return [takeInSum(list, source, composeMutations([sum]), isNew)];
    list.isDoubtful = true;
  }
  const parentKeys = new ZqSet(parents.map((parent) => (parent ? parent.item.metadata.key : null)));
  const isBelow = (parentKey: K | null) => parentKeys.has(parentKey) || isNew(parentKey as K);
  // Rows that have moved from here to the others have come there as they are now.
  const hasCome = (key: K) => !isNew(key) && list.get(key) !== undefined;
  const countOthers = (parentKey: K | null) => countChildren(list, parentKey, (key) => !isNew(key));
  const mutations = changes.map(({ detail, remove, add, newItems, changedItems }) => {
    const mutation = changeRows(list, source, {
      detail,
      remove: selectRows(remove, isNew),
      add: moveIndexes(
        selectRows(add, (key, i) => isBelow(add?.parentKeys?.[i] ?? null) && !hasCome(key)),
        countOthers,
      ),
      newItems,
      changedItems: new ZqMap([...changedItems].filter(([key]) => !hasCome(key))),
    });
    for (const { item } of mutation.added) newKeys.add(item.metadata.key);
    return mutation;
  });
  return mutations;
}

/** Whether a row that stood further behind has come into the list by one of the changes. */
function hasMoved<K, D>(list: FlatRows<K, D>, changes: RowChange<K, D>[], key: K): boolean {
  return Boolean(list.get(key)) && changes.some(({ detail }) => detail.remove?.keys.has(key));
}

/** Brings the sum of all changes into rows that were on their way, some of which have moved meanwhile. */
function takeInSum<K, D>(
  list: FlatRows<K, D>,
  source: RowSource<K, D>,
  detail: DataProviderMutationEventDetail<K, D>,
  isNew: (key: K) => boolean,
): FlatMutation<K, D> {
  const remove = selectRows(detail.remove, isNew);
  const [newItems, changedItems] = [detail.add, selectRows(detail.update, isNew)].map(
    (part) => new ZqMap(readEventRows(part).map((row) => [row.key, row as KeyedItem<K, D>])),
  );
  const mutation = changeRows(list, source, { detail, remove, add: detail.add, newItems, changedItems });
  // A row that has moved behind the others may have come already with its new place. Only reading anew brings it again.
  if (mutation.removed.some(({ item }) => !list.get(item.metadata.key))) list.restartReading(true);
  return mutation;
}

/** Whether one of some rows goes by a change and comes back, by the same one or later. */
function hasReturned<K, D>(
  details: DataProviderMutationEventDetail<K, D>[],
  isConcerned: (key: K) => boolean,
): boolean {
  const goneKeys = new ZqSet<K>();
  return details.some(({ remove, add }) => {
    for (const key of remove?.keys ?? []) if (isConcerned(key)) goneKeys.add(key);
    return [...(add?.keys ?? [])].some((key) => goneKeys.has(key));
  });
}

/** Moves the positions of added rows among their siblings, where nothing else tells their places. */
function moveIndexes<K, D>(
  add: DataProviderAddOperationEventDetail<K, D> | null | undefined,
  getDistance: (parentKey: K | null) => number,
): typeof add {
  if (!add?.indexes || add.addBeforeKeys) return add;
  const distances = new ZqMap<K | null, number>();
  const indexes = add.indexes.map((index, i) => {
    const parentKey = add.parentKeys?.[i] ?? null;
    const distance = distances.get(parentKey) ?? getDistance(parentKey);
    distances.set(parentKey, distance);
    return index + distance;
  });
  return { ...add, indexes };
}

function countChildren<K, D>(
  list: FlatRows<K, D>,
  parentKey: K | null,
  isCounted: (key: K) => boolean,
): number {
  const parent = parentKey === null ? null : list.get(parentKey);
  return list.filter((row) => row.parent === parent && isCounted(row.item.metadata.key)).length;
}

function changeRows<K, D>(
  list: FlatRows<K, D>,
  source: RowSource<K, D>,
  { remove, add, newItems, changedItems }: RowChange<K, D>,
): FlatMutation<K, D> {
  list.restartReading();
  const removed = list.remove(getKnown(list, remove?.keys));
  const changedRows = new Set<FlatRow<K, D>>();
  const added = add
    ? insertRows(list, source, add, newItems, changedRows, findRoom(list, removed, remove))
    : [];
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

function getKnown<K, D>(list: FlatRows<K, D>, keys: Iterable<K> = []): Set<FlatRow<K, D>> {
  return new Set([...keys].flatMap((key) => list.get(key) ?? []));
}

interface Room<K> {
  /** How many rows have gone. */
  count: number;
  /** The positions behind the last rows that are left, by the keys of the rows above them. */
  places: Map<K | null, number>;
}

/** Finds out where the last rows of the list have gone, as far as it agrees with the source on their places. */
function findRoom<K, D>(
  list: FlatRows<K, D>,
  removed: PlacedItem<K, D>[],
  remove: DataProviderOperationEventDetail<K, D> | null | undefined,
): Room<K> {
  const places = new ZqMap<K | null, number>();
  // Whoever has read all takes in whatever comes.
  if (list.isComplete) return { count: 0, places };
  const told = new ZqMap(Array.from(remove?.keys ?? [], (key, i) => [key, remove?.indexes?.[i]]));
  const firstRows = new ZqMap<K | null, FlattenedTreeItemMetadata<K>>();
  for (const { item } of removed) {
    const metadata = item.metadata as FlattenedTreeItemMetadata<K>;
    if (!firstRows.has(metadata.parentKey)) firstRows.set(metadata.parentKey, metadata);
  }
  for (const [parentKey, { key, indexFromParent }] of firstRows) {
    const parent = parentKey === null ? null : list.get(parentKey);
    const isAgreed = told.get(key) === indexFromParent;
    if (isAgreed && parent !== undefined && list.endsAt(parent, indexFromParent))
      places.set(parentKey, indexFromParent);
  }
  return { count: removed.length, places };
}

/**
 * Puts in the new rows that belong among those of the list.
 * @param changedRows gets the rows that were leaves before, and those that had come with older data
 * @param room where rows can take the place of others that were the last ones
 */
function insertRows<K, D>(
  list: FlatRows<K, D>,
  source: RowSource<K, D>,
  add: DataProviderAddOperationEventDetail<K, D>,
  items: Map<K, KeyedItem<K, D>>,
  changedRows: Set<FlatRow<K, D>>,
  room: Room<K>,
): AddedItem<K, D>[] {
  const inserted: ReturnType<typeof list.insert>[] = [];
  const { places } = room;
  let { count } = room;
  [...add.keys].forEach((key, i) => {
    const item = items.get(key);
    const parentKey = add.parentKeys?.[i] ?? null;
    const parent = parentKey === null ? null : list.get(parentKey);
    const known = list.get(key);
    if (known && item && known.item.data !== item.data) {
      // Its block was on its way when it came, and may have brought it as it was then.
      known.item = toItem(item);
      changedRows.add(known);
    }
    if (!item || known || parent === undefined) return;
    if (parent && updateChildren(parent, source)) changedRows.add(parent);
    if (parent && !parent.isOpen) return;
    const sibling = findNextSibling(list, parent, add, i);
    // What belongs behind the rows that were read comes when reading goes on, unless it takes the place of others.
    const fills = count > 0 && places.has(parentKey) && places.get(parentKey) === add.indexes?.[i];
    if (fills) count--;
    if (!fills && !sibling && list.isReading(parent)) return;
    if (places.has(parentKey)) places.set(parentKey, places.get(parentKey)! + 1);
    inserted.push(list.insert(toItem(item), parent, sibling));
  });
  // Whoever reads on would get these rows once more.
  if (count < room.count) list.restartReading(true);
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
