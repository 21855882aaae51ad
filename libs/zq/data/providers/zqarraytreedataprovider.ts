import ko from 'knockout';
import { KeyUtils, registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type { DataProviderMutationEventDetail, Item, TreeDataProvider } from '../contract/data-provider';
import { DataProviderRefreshEvent } from '../contract/data-provider-events';
import { addParentKey, selectRows } from '../contract/event-rows';
import type { Filter, FilterCriterion } from '../contract/filter-definition';
import { dispatchMutation } from '../contract/item-changes';
import { readPath } from '../contract/row-access';
import { ArrayDataProvider, type ArrayDataProviderOptions, countKeys } from './zqarraydataprovider';

export interface ArrayTreeDataProviderOptions extends ArrayDataProviderOptions {
  /** The field that holds the list of a row's children, "children" when absent. Leaves have none. */
  childrenAttribute?: string;
}

type Rows<D> = D[] | ko.Subscribable<D[]>;

/** A row with the key of the one above it; null at the top level. */
interface Node<K, D> {
  row: D;
  parentKey: K | null;
}

/** What all providers of one tree share. */
interface Tree<K, D> {
  root: ArrayTreeDataProvider<K, D>;
  /** The rows of all levels. */
  nodes: Map<K, Node<K, D>>;
  /** The providers made so far, by the keys of their parents. */
  providers: Map<K, ArrayTreeDataProvider<K, D>>;
}

/** A provider over nested lists of rows, whose keys are fields. The root tells the changes of the whole tree. */
export class ArrayTreeDataProvider<K = unknown, D = unknown>
  extends ArrayDataProvider<K, D>
  implements TreeDataProvider<K, D>
{
  declare protected readonly options: ArrayTreeDataProviderOptions;
  readonly #tree: Tree<K, D>;
  readonly #parentKey: K | null;

  constructor(
    data: Rows<D>,
    options: ArrayTreeDataProviderOptions = {},
    parent?: { tree: Tree<K, D>; key: K },
  ) {
    super(data, options, parent?.tree.root._makeKey ?? keepKeys(data, options));
    this.#parentKey = parent?.key ?? null;
    this.#tree = parent?.tree ?? { root: this, nodes: new ZqMap(), providers: new ZqMap() };
    if (!parent) this.#enter(ko.utils.peekObservable(data), null);
  }

  getChildDataProvider(parentKey: K): ArrayTreeDataProvider<K, D> | null {
    const { nodes, providers } = this.#tree;
    const known = providers.get(parentKey);
    if (known) return known;
    const children = this.#getChildren(nodes.get(parentKey)?.row);
    if (!children) return null;
    const parent = { tree: this.#tree, key: parentKey };
    const provider = new ArrayTreeDataProvider(children, this.options, parent);
    providers.set(parentKey, provider);
    return provider;
  }

  /** Rows that lead to one that passes pass too. */
  override _getFilter(criterion: FilterCriterion<D>): Filter<D> {
    const { filter } = super._getFilter(criterion);
    return {
      filter: (row) => {
        for (const rowBelow of walk([row], this.options)) if (filter(rowBelow)) return true;
        return false;
      },
    };
  }

  /** Finds rows of all levels. */
  override _findItem(key: K): Item<K, D> | undefined {
    const node = this.#tree.nodes.get(key);
    return super._findItem(key) ?? (node && { data: node.row, metadata: { key } });
  }

  override _announce(detail: DataProviderMutationEventDetail<K, D>): void {
    const { root, nodes, providers } = this.#tree;
    // A provider may outlive its place in the tree.
    if (root !== this && providers.get(this.#parentKey as K) !== this) {
      super._announce(detail);
      return;
    }
    const { remove, add, update } = detail;
    // A row may come to its new level before it leaves the old one. In the tree it is there once.
    const told = { ...detail, remove: selectRows(remove, (key) => this.#isHere(key)) };
    this.#leave(remove?.data ?? [], this.#parentKey);
    const movedKeys = [...(add?.keys ?? [])].filter((key) => nodes.has(key));
    for (const key of movedKeys) {
      const { row, parentKey } = nodes.get(key) as Node<K, D>;
      this.#leave([row], parentKey);
    }
    if (movedKeys.length > 0) dispatchMutation(root, { remove: { keys: new ZqSet(movedKeys) } });
    this.#enter(add?.data ?? [], this.#parentKey);
    const keys = this.#renew(update?.data ?? []);
    dispatchMutation(root, addParentKey(told, this.#parentKey));
    if (root !== this) super._announce(detail);
    if (keys.size > 0) root.dispatchEvent(new DataProviderRefreshEvent({ keys }));
  }

  override _announceRefresh(): void {
    const { root } = this.#tree;
    if (root !== this)
      root.dispatchEvent(new DataProviderRefreshEvent({ keys: new ZqSet([this.#parentKey]) }));
    super._announceRefresh();
  }

  #isHere(key: K): boolean {
    const node = this.#tree.nodes.get(key);
    return node !== undefined && KeyUtils.equals(node.parentKey, this.#parentKey);
  }

  #enter(rows: Iterable<D>, parentKey: K | null, passed = new Set<D>()): void {
    for (const row of rows) {
      // Some data lead back to themselves.
      if (passed.has(row)) continue;
      passed.add(row);
      const key = this._getKey(row);
      const children = this.#getChildren(row);
      this.#tree.nodes.set(key, { row, parentKey });
      // Its changes count even while nobody has asked for the children.
      if (ko.isObservable(children)) this.getChildDataProvider(key);
      this.#enter(ko.utils.peekObservable(children ?? []), key, passed);
    }
  }

  /** Forgets rows of a level with all that is below them, unless they are elsewhere by now. */
  #leave(rows: Iterable<D>, parentKey: K | null): void {
    const { nodes, providers } = this.#tree;
    for (const row of rows) {
      const key = this._getKey(row);
      const node = nodes.get(key);
      if (!node || !KeyUtils.equals(node.parentKey, parentKey)) continue;
      nodes.delete(key);
      providers.delete(key);
      this.#leave(ko.utils.peekObservable(this.#getChildren(row) ?? []), key);
    }
  }

  /** Takes over rows that replace others, and gives the keys of those that have other children now. */
  #renew(rows: Iterable<D>): Set<K> {
    const keys = new ZqSet<K>();
    for (const row of rows) {
      const key = this._getKey(row);
      const before = this.#tree.nodes.get(key)?.row;
      if (this.#getChildren(before) === this.#getChildren(row)) {
        this.#tree.nodes.set(key, { row, parentKey: this.#parentKey });
        continue;
      }
      if (before) this.#leave([before], this.#parentKey);
      this.#enter([row], this.#parentKey);
      keys.add(key);
    }
    return keys;
  }

  #getChildren(row: D | undefined): Rows<D> | undefined {
    return getChildren(row, this.options);
  }
}

function getChildren<D>(row: D | undefined, options: ArrayTreeDataProviderOptions): Rows<D> | undefined {
  return readPath(row, options.childrenAttribute ?? 'children') as Rows<D> | undefined;
}

/** Gives the rows with all that is below them, each of them once. */
function* walk<D>(rows: Iterable<D>, options: ArrayTreeDataProviderOptions): Generator<D> {
  const waiting = [...rows];
  const passed = new Set<D>();
  for (let row = waiting.pop(); row !== undefined; row = waiting.pop()) {
    if (passed.has(row)) continue;
    passed.add(row);
    yield row;
    for (const child of ko.utils.peekObservable(getChildren(row, options) ?? [])) waiting.push(child);
  }
}

/** Makes keys for the rows of a tree that have none. A row gets the same one each time: its level and the tree both ask. */
function keepKeys<D>(data: Rows<D>, options: ArrayTreeDataProviderOptions): (row: D) => number {
  const makeKey = countKeys(walk(ko.utils.peekObservable(data), options), options.keyAttributes);
  const keys = new WeakMap<object, number>();
  return (row) => {
    if (Object(row) !== row) return makeKey();
    const key = keys.get(row as object) ?? makeKey();
    keys.set(row as object, key);
    return key;
  };
}

registerLegacyNamespaceProp('ArrayTreeDataProvider', ArrayTreeDataProvider);

export default ArrayTreeDataProvider;
