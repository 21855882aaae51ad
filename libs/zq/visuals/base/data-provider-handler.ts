import type { DataProvider } from 'zqs/zqdataprovider';
import { FollowedProvider } from './followed-provider';
import type { DataProviderConfigs } from './provider-config';
import type { FetchedData } from './provider-rows';

/** What the handler tells its element. */
export type ProviderEvent =
  | { type: 'notReady' }
  | { type: 'removeKeys'; detail: { dataProperty: string; keys: unknown[] } }
  | { type: 'clearState'; detail: { dataProperty: string; changedRows?: Set<unknown> } }
  | { type: 'dataUpdated'; detail: { data: FetchedData } };

/** The rows of the data providers that an element was given, which follow the providers' changes. */
export class DataProviderHandler {
  /** By option. */
  readonly #providers = new Map<string, FollowedProvider>();

  /** @param whenBound resolves once the bindings have delivered what belongs together with a change, as a selection */
  constructor(
    private readonly configs: DataProviderConfigs,
    private readonly listener: (event: ProviderEvent) => void,
    private readonly whenBound: () => Promise<void>,
  ) {}

  /** The rows as they are known; nothing before they were fetched. */
  getFetchedData(dataProperty: string): FetchedData | undefined {
    return this.#providers.get(dataProperty)?.data;
  }

  /** Whether rows are still to come. */
  isReading(): boolean {
    return [...this.#providers.values()].some((provider) => provider.isReading());
  }

  /** Gives all rows. A provider that fails has none. */
  fetchData(dataProperty: string, provider: DataProvider): Promise<FetchedData> {
    return this.#connect(dataProperty, provider).fetch();
  }

  /** Fetches the children of a row that is being expanded. */
  async fetchChildrenData(
    dataProperty: string,
    rootDataProvider: DataProvider,
    nodeKey: unknown,
    expandedKeySet: DataProviderConfigs[string]['expandedKeySet'],
  ): Promise<FetchedData> {
    return this.#connect(dataProperty, rootDataProvider).fetchChildren(nodeKey, expandedKeySet);
  }

  /** Forgets the rows, so that they are fetched anew. */
  clear(dataProperty: string): void {
    this.#providers.get(dataProperty)?.clear();
  }

  /** Stops following a provider. Without an option all are let go. */
  release(dataProperty?: string): void {
    for (const name of dataProperty === undefined ? [...this.#providers.keys()] : [dataProperty]) {
      this.#providers.get(name)?.release();
      this.#providers.delete(name);
    }
  }

  #connect(dataProperty: string, provider: DataProvider): FollowedProvider {
    const current = this.#providers.get(dataProperty);
    if (current?.provider === provider) return current;
    this.release(dataProperty);
    const followed = new FollowedProvider(provider, dataProperty, this.configs[dataProperty], {
      onChange: () => this.listener({ type: 'notReady' }),
      onUpdate: (data, keys, changedRows) => {
        if (keys.length > 0) this.listener({ type: 'removeKeys', detail: { dataProperty, keys } });
        this.listener({ type: 'clearState', detail: { dataProperty, changedRows } });
        followed.update(data);
        this.listener({ type: 'dataUpdated', detail: { data } });
      },
      whenBound: this.whenBound,
    });
    this.#providers.set(dataProperty, followed);
    return followed;
  }
}
