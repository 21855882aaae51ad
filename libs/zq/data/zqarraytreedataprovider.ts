import ko from 'knockout';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import type {
  DataProviderMutationEventDetail,
  FetchByKeysParameters,
  FetchByKeysResults,
  TreeDataProvider,
} from './data-provider';
import { DataProviderMutationEvent } from './data-provider-events';
import { TreeRows } from './tree-rows';
import { ArrayDataProvider, type ArrayDataProviderOptions } from './zqarraydataprovider';

export interface ArrayTreeDataProviderOptions extends ArrayDataProviderOptions {
  /** The field that holds the list of a row's children, "children" when absent. Leaves have none. */
  childrenAttribute?: string;
}

/** What all providers of one tree share. */
interface Tree<K, D> {
  root: ArrayTreeDataProvider<K, D>;
  rows: TreeRows<K, D>;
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
    data: D[] | ko.ObservableArray<D>,
    private readonly treeOptions: ArrayTreeDataProviderOptions = {},
    parent?: { tree: Tree<K, D>; key: K },
  ) {
    super(data, treeOptions);
    const { keyAttributes, childrenAttribute = 'children' } = treeOptions;
    this.#parentKey = parent?.key ?? null;
    this.#tree = parent?.tree ?? {
      root: this,
      rows: new TreeRows(ko.unwrap(data), keyAttributes, childrenAttribute),
      providers: new ZqMap(),
    };
  }

  getChildDataProvider(parentKey: K): ArrayTreeDataProvider<K, D> | null {
    const { rows, providers } = this.#tree;
    const known = providers.get(parentKey);
    if (known) return known;
    const row = rows.get(parentKey);
    const children = row && rows.getChildren(row);
    if (!children) return null;
    const provider = new ArrayTreeDataProvider(children, this.treeOptions, {
      tree: this.#tree,
      key: parentKey,
    });
    providers.set(parentKey, provider);
    return provider;
  }

  /** Finds rows at any depth. */
  override async fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>> {
    const { results, fetchParameters } = await super.fetchByKeys(params);
    for (const key of params.keys) {
      const row = results.has(key) ? undefined : this.#tree.rows.get(key);
      if (row !== undefined) results.set(key, { data: row, metadata: { key } });
    }
    return { results, fetchParameters };
  }

  override dispatchEvent(event: { readonly type: string }): boolean {
    if (event instanceof DataProviderMutationEvent) this.#announce(event);
    return super.dispatchEvent(event);
  }

  /** Keeps the tree's own records right, and lets the root tell what happens below it. */
  #announce({ detail }: DataProviderMutationEvent<K, D>): void {
    const { root, rows, providers } = this.#tree;
    rows.remove(detail.remove?.data ?? []);
    rows.add([...(detail.add?.data ?? []), ...(detail.update?.data ?? [])]);
    for (const part of [detail.remove, detail.update])
      for (const key of part?.keys ?? []) providers.delete(key);
    if (root !== this) root.#tell(detail, this.#parentKey as K);
  }

  #tell(detail: DataProviderMutationEventDetail<K, D>, parentKey: K): void {
    const { add } = detail;
    const parentKeys = [...(add?.keys ?? [])].map(() => parentKey);
    super.dispatchEvent(
      new DataProviderMutationEvent(add ? { ...detail, add: { ...add, parentKeys } } : detail),
    );
  }
}

registerLegacyNamespaceProp('ArrayTreeDataProvider', ArrayTreeDataProvider);

export default ArrayTreeDataProvider;
