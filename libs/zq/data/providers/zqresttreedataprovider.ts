import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type {
  DataProvider,
  DataProviderMutationEventDetail,
  DataProviderOperationEventDetail,
  DataProviderRefreshEventDetail,
  Item,
  TreeDataProvider,
} from '../contract/data-provider';
import { LevelViews } from './level-views';
import { TreeLevel } from './tree-level';
import { RESTDataProvider, type RESTDataProviderOptions } from './zqrestdataprovider';

export interface RESTTreeDataProviderOptions<K = unknown, D = unknown> extends RESTDataProviderOptions<K, D> {
  /** Gives the provider of an item's children, and nothing for a leaf. The item is absent when it wasn't read yet. */
  getChildDataProvider(item: Item<K, D> | undefined): DataProvider<K, D> | null | undefined | false;
}

/** The children of one row, from a provider that knows of no tree. */
class TreeDataProviderWrapper<K, D> extends TreeLevel<K, D> {
  constructor(
    dataProvider: DataProvider<K, D>,
    private readonly tree: RESTTreeDataProvider<K, D>,
  ) {
    super(dataProvider);
  }

  getChildDataProvider(parentKey: K): TreeDataProvider<K, D> | null {
    return this.tree.getChildDataProvider(parentKey);
  }
}

/** A tree whose top level are the rows of a REST endpoint, and whose further levels the application gives. */
export class RESTTreeDataProvider<K = unknown, D = unknown> extends TreeLevel<K, D> {
  readonly _baseDataProvider: RESTDataProvider<K, D>;
  readonly #wrappers = new LevelViews<DataProvider<K, D>, TreeDataProvider<K, D>>(
    (children) => new TreeDataProviderWrapper(children, this),
  );

  constructor(readonly options: RESTTreeDataProviderOptions<K, D>) {
    const base = new RESTDataProvider(options);
    super(base);
    this._baseDataProvider = base;
  }

  getChildDataProvider(parentKey: K): TreeDataProvider<K, D> | null {
    const children = this.options.getChildDataProvider(this.root._mapKeyToItem.get(parentKey));
    if (!children) return null;
    const level =
      'getChildDataProvider' in children
        ? (children as TreeDataProvider<K, D>)
        : this.#wrappers.get(children);
    if (level instanceof TreeLevel) this.adopt(level, parentKey);
    return level;
  }

  /** Tells that rows were removed, added or updated at the endpoint. Iterations under way keep their place. */
  mutate(detail: DataProviderMutationEventDetail<K, D>): void {
    const { remove, add, update } = detail;
    this.doubt(detail);
    this._baseDataProvider.mutate({
      ...(remove && { remove: withMetadata(remove) }),
      ...(add && { add: withMetadata(add) }),
      ...(update && { update: withMetadata(update) }),
    });
  }

  /** Tells that what was fetched before may no longer hold. */
  refresh(detail?: DataProviderRefreshEventDetail<K>): void {
    this._baseDataProvider.refresh(detail);
  }
}

function withMetadata<P extends DataProviderOperationEventDetail>(part: P): P {
  return part.metadata?.length ? part : { ...part, metadata: [...part.keys].map((key) => ({ key })) };
}

registerLegacyNamespaceProp('RESTTreeDataProvider', RESTTreeDataProvider);
