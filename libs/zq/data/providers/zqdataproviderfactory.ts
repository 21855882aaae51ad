import ZqSet from 'zqs/zqset';
import type { DataProvider, DataProviderCapabilities, TreeDataProvider } from '../contract/data-provider';
import { WrappingProvider } from '../views/wrapping-provider';
import { CachedIteratorResultsDataProvider } from '../views/zqcachediteratorresultsdataprovider';
import { DedupDataProvider } from '../views/zqdedupdataprovider';
import { MutateEventFilteringDataProvider } from '../views/zqmutateeventfilteringdataprovider';
import { LevelViews } from './level-views';

/** Capabilities that a component needs, with the values that it needs them to have. */
export interface ProviderNeeds {
  fetchFirst?: Pick<DataProviderCapabilities['fetchFirst'], 'caching'>;
  dedup?: DataProviderCapabilities['dedup'];
  eventFiltering?: DataProviderCapabilities['eventFiltering'];
}

/** A tree whose levels each have what a component needs. */
export class EnhancedTreeDataProvider<K = unknown, D = unknown>
  extends WrappingProvider<K, D>
  implements TreeDataProvider<K, D>
{
  static readonly _REFRESH = 'refresh';
  static readonly _MUTATE = 'mutate';
  readonly #levels = new LevelViews<TreeDataProvider<K, D>, TreeDataProvider<K, D>>(
    (level) => new EnhancedTreeDataProvider(level, this.needs, this.shownKeys, true),
  );

  /** @param shownKeys the keys of the rows that the tree has given */
  constructor(
    private readonly tree: TreeDataProvider<K, D>,
    private readonly needs: ProviderNeeds,
    private readonly shownKeys: Set<K> = new ZqSet(),
    isLevel = false,
  ) {
    super(addLayers(tree, needs, shownKeys, isLevel));
  }

  getChildDataProvider(parentKey: K): TreeDataProvider<K, D> | null {
    return this.#levels.get(this.tree.getChildDataProvider(parentKey));
  }
}

/** Gives a provider over the given one that has the capabilities that a component needs. */
export function getEnhancedDataProvider<K, D>(
  dataProvider: DataProvider<K, D>,
  needs: ProviderNeeds,
): DataProvider<K, D> {
  return 'getChildDataProvider' in dataProvider
    ? new EnhancedTreeDataProvider(dataProvider as TreeDataProvider<K, D>, needs)
    : addLayers(dataProvider, needs);
}

function addLayers<K, D>(
  dataProvider: DataProvider<K, D>,
  needs: ProviderNeeds,
  shownKeys?: Set<K>,
  isLevel?: boolean,
): DataProvider<K, D> {
  const lacks = (name: keyof ProviderNeeds) => {
    const capability: object = dataProvider.getCapability(name) ?? {};
    return Object.entries(needs[name] ?? {}).some(([field, value]) => capability[field as never] !== value);
  };
  let enhanced = dataProvider;
  if (lacks('fetchFirst')) enhanced = new CachedIteratorResultsDataProvider(enhanced);
  if (lacks('dedup')) enhanced = new DedupDataProvider(enhanced);
  if (lacks('eventFiltering')) enhanced = new MutateEventFilteringDataProvider(enhanced, shownKeys, isLevel);
  return enhanced;
}
