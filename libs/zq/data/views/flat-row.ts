import type { DataProvider, Item, ItemMetadata } from '../contract/data-provider';
import type { Criteria } from '../contract/fetch-criteria';

export interface FlattenedTreeItemMetadata<K = unknown> extends ItemMetadata<K> {
  /** Null at the top level. */
  parentKey: K | null;
  /** The position among the rows with the same parent. */
  indexFromParent: number;
  /** 0 at the top level. */
  treeDepth: number;
  isLeaf: boolean;
}

/** A row with its place in the tree. */
export interface FlatRow<K, D> {
  item: Item<K, D>;
  parent: FlatRow<K, D> | null;
  indexFromParent: number;
  treeDepth: number;
  /** Null for a leaf. Held for as long as the row, since only a provider that lives tells its changes. */
  children: DataProvider<K, D> | null;
  /** Whether the rows below it belong to the list; never for a leaf. */
  isOpen: boolean;
}

/** The rows below one couldn't be fetched. */
export class BranchError<K> extends Error {
  constructor(
    readonly key: K,
    cause: unknown,
  ) {
    super(`The rows below ${JSON.stringify(key)} could not be fetched: ${cause}`, { cause });
  }
}

/** What rows come from. */
export interface RowSource<K, D> {
  provider: DataProvider<K, D>;
  criteria: Criteria<D>;
  /** By which the provider knows who reads. */
  clientId: symbol;
  /** Gives null for a leaf. */
  getChildren(key: K): DataProvider<K, D> | null;
  isExpanded(key: K): boolean;
}

/** The part of a source that says that nothing is below its rows. */
export const WITHOUT_CHILDREN = { getChildren: () => null, isExpanded: () => false };

export function toFlattenedItem<K, D>(row: FlatRow<K, D>): Item<K, D> {
  const { item, parent, indexFromParent, treeDepth } = row;
  const metadata: FlattenedTreeItemMetadata<K> = {
    ...item.metadata,
    parentKey: parent ? parent.item.metadata.key : null,
    indexFromParent,
    treeDepth,
    isLeaf: !row.children,
  };
  return { data: item.data, metadata };
}
