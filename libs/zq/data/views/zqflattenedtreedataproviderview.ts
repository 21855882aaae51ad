import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqSet from 'zqs/zqset';
import type {
  DataProvider,
  DataProviderCapabilities,
  Item,
  TreeDataProvider,
} from '../contract/data-provider';
import { type DataProviderMutationEvent, DataProviderRefreshEvent } from '../contract/data-provider-events';
import { describeItems, describeMutation, dispatchMutation } from '../contract/item-changes';
import { type KeySet, KeySetImpl } from '../keys/key-sets';
import { updateChildren } from './flat-mutations';
import { type FlatRow, toFlattenedItem } from './flat-row';
import { FlatRows } from './flat-rows';
import { KeptRowsView } from './kept-rows-view';

export type { FlattenedTreeItemMetadata } from './flat-row';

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
    const completionPromise = list.queue.runChange('Expanding rows', () => this.#expand(list, value));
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
    this.takeOver(event, async (change) => {
      if (change) {
        dispatchMutation(this, describeMutation(change));
        await this.#showBelow(change.rows.filter((row) => this.#isToBeOpened(row)));
      } else {
        this.dispatchEvent(new DataProviderRefreshEvent());
      }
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

  async #expand(list: FlatRows<K, D>, value: KeySet<K>): Promise<void> {
    if (list !== this.list) return;
    this.#expanded = value;
    const collapsed = list.filter((row) => row.isOpen && !value.has(row.item.metadata.key));
    const removed = list.close(new Set(collapsed));
    if (removed.length > 0)
      dispatchMutation(this, { remove: { ...describeItems(removed), transient: true } });
    await this.#showBelow(list.filter((row) => this.#isToBeOpened(row)));
  }

  #isToBeOpened({ isOpen, children, item }: FlatRow<K, D>): boolean {
    return !isOpen && children !== null && this.#expanded.has(item.metadata.key);
  }

  /**
   * Shows what is below expanded rows. When that is more than a block, the list is cut off and goes on as it is read,
   * so that a large branch doesn't have to be read at once.
   */
  async #showBelow(rows: FlatRow<K, D>[]): Promise<void> {
    const complete = new Map<FlatRow<K, D>, FlatRows<K, D>>();
    let incomplete: [FlatRow<K, D>, FlatRows<K, D>] | undefined;
    const { list } = this;
    const { blockSize } = list;
    let room = blockSize < 0 ? Number.POSITIVE_INFINITY : blockSize;
    for (const row of rows) {
      const below = new FlatRows(this.source, row);
      await below.fill(room + 1, blockSize);
      room -= below.length;
      if (room < 0) {
        incomplete = [row, below];
        break;
      }
      complete.set(row, below);
    }
    if (list !== this.list) return;
    if (complete.size > 0) dispatchMutation(this, describeMutation({ added: list.open(complete) }));
    if (!incomplete) return;
    const [row] = incomplete;
    list.cutAfter(row);
    list.open(new Map([incomplete]));
    this.dispatchEvent(new DataProviderRefreshEvent({ disregardAfterKey: row.item.metadata.key }));
  }
}

registerLegacyNamespaceProp('FlattenedTreeDataProviderView', FlattenedTreeDataProviderView);

export default FlattenedTreeDataProviderView;
