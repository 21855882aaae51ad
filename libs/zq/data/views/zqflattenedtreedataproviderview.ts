import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqSet from 'zqs/zqset';
import type {
  DataProvider,
  DataProviderCapabilities,
  Item,
  TreeDataProvider,
} from '../contract/data-provider';
import { type DataProviderMutationEvent, DataProviderRefreshEvent } from '../contract/data-provider-events';
import { describeItems, describeMutation, dispatchMutation, type PlacedItem } from '../contract/item-changes';
import { type KeySet, KeySetImpl } from '../keys/key-sets';
import { catchUp, type FlatMutation, type RowChange, updateChildren } from './flat-mutations';
import { type FlatRow, toFlattenedItem } from './flat-row';
import { FlatRows } from './flat-rows';
import { KeptRowsView } from './kept-rows-view';
import { runWhenFilled } from './list-filling';

export { BranchError, type FlattenedTreeItemMetadata } from './flat-row';

/** Which rows are expanded, with the time from which on the view shows them so. */
export interface ExpandedChange<K = unknown> {
  value: KeySet<K>;
  completionPromise: Promise<void>;
}

export interface ExpandedObservable<K = unknown> {
  /** Calls back with the present state at once, and then with each new one. */
  subscribe(callback: (change: ExpandedChange<K>) => void): { unsubscribe(): void };
}

export interface FlattenedTreeDataProviderViewOptions<K = unknown> {
  /** The rows that are expanded from the start. */
  expanded?: KeySet<K>;
}

/** A tree, or rows that have none below them. */
type TreeOrRows<K, D> = DataProvider<K, D> & Partial<TreeDataProvider<K, D>>;

/**
 * Presents a tree as a flat list, in which the children of a row follow it while it is expanded. Rows of a flat
 * provider are its leaves.
 */
export class FlattenedTreeDataProviderView<K = unknown, D = unknown>
  extends KeptRowsView<K, D>
  implements TreeDataProvider<K, D>
{
  declare readonly dataProvider: TreeOrRows<K, D>;
  /** What the list shows as expanded. */
  #expanded: KeySet<K>;
  /** What was asked for last. */
  #latestChange: ExpandedChange<K>;
  readonly #subscribers = new Set<(change: ExpandedChange<K>) => void>();
  /** The rows that show what is below them as soon as that has come. */
  #opening = new Map<FlatRow<K, D>, Promise<void>>();

  constructor(
    dataProvider: TreeOrRows<K, D>,
    { expanded = new KeySetImpl<K>() }: FlattenedTreeDataProviderViewOptions<K> = {},
  ) {
    super(dataProvider, {
      getChildren: (key) => this.getChildDataProvider(key),
      isExpanded: (key) => this.#expanded.has(key),
    });
    this.#expanded = expanded;
    this.#latestChange = { value: expanded, completionPromise: Promise.resolve() };
  }

  getExpandedObservable(): ExpandedObservable<K> {
    return {
      subscribe: (callback) => {
        this.#subscribers.add(callback);
        callback(this.#latestChange);
        return { unsubscribe: () => this.#subscribers.delete(callback) };
      },
    };
  }

  setExpanded(value: KeySet<K>): void {
    const { list } = this;
    const completionPromise = list.queue.watchChange('Expanding rows', this.#expand(list, value));
    this.#latestChange = { value, completionPromise };
    for (const subscriber of [...this.#subscribers]) subscriber(this.#latestChange);
  }

  getChildDataProvider(parentKey: K): TreeDataProvider<K, D> | null {
    return this.dataProvider.getChildDataProvider?.(parentKey) ?? null;
  }

  override getCapability<N extends keyof DataProviderCapabilities>(
    name: N,
  ): DataProviderCapabilities[N] | null;
  override getCapability(name: keyof DataProviderCapabilities): object | null {
    const caching = 'visitedByCurrentIterator';
    if (name === 'fetchByOffset') return { caching, implementation: 'randomAccess' };
    if (name === 'fetchFirst') return { caching, iterationSpeed: 'delayed' };
    return super.getCapability(name);
  }

  override async getTotalSize(): Promise<number> {
    return this.list.isComplete ? this.list.length : -1;
  }

  protected override toItem(row: FlatRow<K, D>): Item<K, D> {
    return toFlattenedItem(row);
  }

  protected override followMutation(event: DataProviderMutationEvent<K, D>): void {
    this.takeOver(event, (change) => {
      if (change) this.#tellOf([change]);
      else this.dispatchEvent(new DataProviderRefreshEvent());
    });
  }

  protected override followRefresh({ detail }: DataProviderRefreshEvent<K>): void {
    const { list } = this;
    if (detail?.keys) {
      const { keys } = detail;
      list.queue.runChange('Dropping outdated rows', () => list === this.list && this.#refreshBelow(keys));
    } else {
      this.forgetRows();
      this.dispatchEvent(new DataProviderRefreshEvent());
    }
  }

  /** A new list shows at once what is to be expanded. */
  protected override forgetRows(): void {
    this.#expanded = this.#latestChange.value;
    this.#opening = new Map();
    super.forgetRows();
  }

  /** When only what is below some rows has changed, the list up to the first of them stays. */
  #refreshBelow(keys: Set<K>): void {
    const [first] = this.list.locate(new Set([...keys].flatMap((key) => this.list.get(key) ?? [])));
    const row = first && this.list.get(first.item.metadata.key);
    if (!row) return;
    row.isOpen = false;
    updateChildren(row, this.source);
    row.isOpen = this.#isToBeOpened(row);
    this.list.cutAfter(row);
    this.dispatchEvent(new DataProviderRefreshEvent({ keys: new ZqSet([row.item.metadata.key]) }));
  }

  /** Settles when the rows that this change opens show what is below them. It doesn't wait for others. */
  async #expand(list: FlatRows<K, D>, value: KeySet<K>): Promise<void> {
    const { opening } = await list.queue.run(() => {
      if (list !== this.list) return {};
      const before = this.#expanded;
      this.#expanded = value;
      this.#closeCollapsed();
      const rows = list.filter((row) => !before.has(row.item.metadata.key) && this.#isToBeOpened(row));
      return { opening: this.#showBelow(rows) };
    });
    await opening;
  }

  #closeCollapsed(): void {
    const collapsed = this.list.filter((row) => row.isOpen && !this.#expanded.has(row.item.metadata.key));
    const removed = this.list.close(new Set(collapsed));
    this.followRemoval(getKeys(removed));
    if (removed.length > 0)
      dispatchMutation(this, { remove: { ...describeItems(removed), transient: true } });
  }

  #isToBeOpened({ isOpen, children, item }: FlatRow<K, D>): boolean {
    return !isOpen && children !== null && this.#expanded.has(item.metadata.key);
  }

  /** Tells of changes in the list, and opens the rows that are expanded since. */
  #tellOf(changes: FlatMutation<K, D>[]): void {
    for (const change of changes) {
      this.followRemoval(getKeys(change.removed));
      dispatchMutation(this, describeMutation(change));
    }
    this.followChange(changes.flatMap(({ rows }) => rows));
  }

  /** Opens those of the rows that are expanded. */
  protected override followChange(rows: FlatRow<K, D>[]): void {
    const waiting = rows.filter((row) => this.#isToBeOpened(row));
    if (waiting.length > 0)
      this.list.queue.watchChange('Showing rows below others', this.#showBelow(waiting));
  }

  /** Shows what is below expanded rows as soon as it has come. */
  async #showBelow(rows: FlatRow<K, D>[]): Promise<void> {
    const { list } = this;
    const opening = this.#opening;
    const others = rows.filter((row) => !opening.has(row));
    if (others.length > 0) {
      const completion = this.#fetchBelow(list, others).finally(() => {
        for (const row of others) opening.delete(row);
      });
      for (const row of others) opening.set(row, completion);
    }
    await Promise.all(rows.map((row) => opening.get(row)));
    // Others may have been expanded meanwhile.
    if (list === this.list) this.followChange(list.slice(0, list.length));
  }

  /**
   * Puts in what is below rows. When that is more than a block, the list is cut off and goes on as it is read, so that a
   * large branch doesn't have to be read at once.
   */
  async #fetchBelow(list: FlatRows<K, D>, rows: FlatRow<K, D>[]): Promise<void> {
    const complete = new Map<FlatRow<K, D>, FlatRows<K, D>>();
    let incomplete: [FlatRow<K, D>, FlatRows<K, D>] | undefined;
    const missedChanges: RowChange<K, D>[] = [];
    list.missedChanges.add(missedChanges);
    try {
      const { blockSize } = list;
      let room = blockSize < 0 ? Number.POSITIVE_INFINITY : blockSize;
      for (const row of rows) {
        const below = new FlatRows(this.source, row);
        const end = room + 1;
        await runWhenFilled(
          below,
          this.source,
          () => end,
          blockSize,
          () => {},
        );
        room -= below.length;
        if (room < 0) {
          incomplete = [row, below];
          break;
        }
        complete.set(row, below);
      }
      await list.queue.run(() => {
        if (list === this.list) this.#open(complete, incomplete, missedChanges);
      });
      this.checkPlaces(list);
    } finally {
      list.missedChanges.delete(missedChanges);
    }
  }

  #open(
    complete: Map<FlatRow<K, D>, FlatRows<K, D>>,
    incomplete: [FlatRow<K, D>, FlatRows<K, D>] | undefined,
    missedChanges: RowChange<K, D>[],
  ): void {
    const { list, source } = this;
    // They may have gone meanwhile, or been collapsed.
    const isWaiting = (row: FlatRow<K, D>) =>
      list.get(row.item.metadata.key) === row && this.#isToBeOpened(row);
    const added = list.open(new Map([...complete].filter(([row]) => isWaiting(row))));
    if (added.length > 0) dispatchMutation(this, describeMutation({ added }));
    const newRows = added.flatMap(({ item }) => list.get(item.metadata.key) ?? []);
    this.#tellOf(catchUp(list, source, [...complete.keys()], newRows, missedChanges));
    if (incomplete && isWaiting(incomplete[0])) {
      const [row] = incomplete;
      list.cutAfter(row);
      list.open(new Map([incomplete]));
      catchUp(list, source, [row], [...list.following(row)], missedChanges);
      this.dispatchEvent(new DataProviderRefreshEvent({ disregardAfterKey: row.item.metadata.key }));
    }
    // Rows below these may have been collapsed since they came.
    this.#closeCollapsed();
  }
}

function getKeys<K, D>(places: PlacedItem<K, D>[]): K[] {
  return places.map(({ item }) => item.metadata.key);
}

registerLegacyNamespaceProp('FlattenedTreeDataProviderView', FlattenedTreeDataProviderView);

export default FlattenedTreeDataProviderView;
