import ko from 'knockout';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type { DataProviderMutationEventDetail, Item, TreeDataProvider } from '../contract/data-provider';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from '../contract/data-provider-events';
import { addParentKey } from '../contract/event-rows';
import type { Filter, FilterCriterion } from '../contract/filter-definition';
import { readKey, readPath } from '../contract/row-access';
import { ArrayDataProvider, type ArrayDataProviderOptions } from './zqarraydataprovider';

export interface ArrayTreeDataProviderOptions extends ArrayDataProviderOptions {
  /** The field that holds the list of a row's children, "children" when absent. Leaves have none. */
  childrenAttribute?: string;
}

type Rows<D> = D[] | ko.Subscribable<D[]>;

/** What all providers of one tree share. */
interface Tree<K, D> {
  root: ArrayTreeDataProvider<K, D>;
  /** The rows of all levels. */
  rows: Map<K, D>;
  /** The providers made so far, by the keys of their parents. */
  providers: Map<K, ArrayTreeDataProvider<K, D>>;
}

/** A provider over nested lists of rows, whose keys are fields. The root tells the changes of the whole tree. */
export class ArrayTreeDataProvider<K = unknown, D = unknown>
  extends ArrayDataProvider<K, D>
  implements TreeDataProvider<K, D>
{
  readonly #tree: Tree<K, D>;
  readonly #parentKey: K | null;

  constructor(
    data: Rows<D>,
    private readonly treeOptions: ArrayTreeDataProviderOptions = {},
    parent?: { tree: Tree<K, D>; key: K },
  ) {
    super(data, treeOptions);
    this.#parentKey = parent?.key ?? null;
    this.#tree = parent?.tree ?? { root: this, rows: new ZqMap(), providers: new ZqMap() };
    if (!parent) this.#enter(ko.utils.peekObservable(data));
  }

  getChildDataProvider(parentKey: K): ArrayTreeDataProvider<K, D> | null {
    const { rows, providers } = this.#tree;
    const known = providers.get(parentKey);
    if (known) return known;
    const children = this.#getChildren(rows.get(parentKey));
    if (!children) return null;
    const parent = { tree: this.#tree, key: parentKey };
    const provider = new ArrayTreeDataProvider(children, this.treeOptions, parent);
    providers.set(parentKey, provider);
    return provider;
  }

  /** Rows that lead to one that passes pass too. */
  override _getFilter(criterion: FilterCriterion<D>): Filter<D> {
    const { filter } = super._getFilter(criterion);
    return {
      filter: (row) => {
        for (const rowBelow of this.#walk([row])) if (filter(rowBelow)) return true;
        return false;
      },
    };
  }

  /** Finds rows of all levels. */
  override _findItem(key: K): Item<K, D> | undefined {
    const data = this.#tree.rows.get(key);
    return super._findItem(key) ?? (data && { data, metadata: { key } });
  }

  override _announce(detail: DataProviderMutationEventDetail<K, D>): void {
    const { root, providers } = this.#tree;
    // A provider may outlive its place in the tree.
    if (root !== this && providers.get(this.#parentKey as K) !== this) {
      super._announce(detail);
      return;
    }
    this.#leave(detail.remove?.data ?? []);
    this.#enter(detail.add?.data ?? []);
    const keys = this.#renew(detail.update?.data ?? []);
    if (root !== this)
      root.dispatchEvent(new DataProviderMutationEvent(addParentKey(detail, this.#parentKey)));
    super._announce(root === this ? addParentKey(detail, null) : detail);
    if (keys.size > 0) root.dispatchEvent(new DataProviderRefreshEvent({ keys }));
  }

  #enter(rows: Iterable<D>): void {
    for (const row of this.#walk(rows)) {
      const key = this.#getKey(row);
      this.#tree.rows.set(key, row);
      // Its changes count even while nobody has asked for the children.
      if (ko.isObservable(this.#getChildren(row))) this.getChildDataProvider(key);
    }
  }

  #leave(rows: Iterable<D>): void {
    for (const row of this.#walk(rows)) {
      const key = this.#getKey(row);
      this.#tree.rows.delete(key);
      this.#tree.providers.delete(key);
    }
  }

  /** Takes over rows that replace others, and gives the keys of those that have other children now. */
  #renew(rows: Iterable<D>): Set<K> {
    const keys = new ZqSet<K>();
    for (const row of rows) {
      const key = this.#getKey(row);
      const before = this.#tree.rows.get(key) as D;
      if (this.#getChildren(before) === this.#getChildren(row)) {
        this.#tree.rows.set(key, row);
        continue;
      }
      this.#leave([before]);
      this.#enter([row]);
      keys.add(key);
    }
    return keys;
  }

  #getKey(row: D): K {
    return readKey(row, this.treeOptions.keyAttributes) as K;
  }

  #getChildren(row: D | undefined): Rows<D> | undefined {
    return readPath(row, this.treeOptions.childrenAttribute ?? 'children') as Rows<D> | undefined;
  }

  /** Gives the rows with all that is below them, each of them once, since some data lead back to themselves. */
  *#walk(rows: Iterable<D>): Generator<D> {
    const waiting = [...rows];
    const passed = new Set<D>();
    for (let row = waiting.pop(); row !== undefined; row = waiting.pop()) {
      if (passed.has(row)) continue;
      passed.add(row);
      yield row;
      for (const child of ko.utils.peekObservable(this.#getChildren(row) ?? [])) waiting.push(child);
    }
  }
}

registerLegacyNamespaceProp('ArrayTreeDataProvider', ArrayTreeDataProvider);

export default ArrayTreeDataProvider;
