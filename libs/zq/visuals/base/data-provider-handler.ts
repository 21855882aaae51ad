import {
  type DataProvider,
  type DataProviderMutationEventDetail,
  type DataProviderRefreshEventDetail,
  WorkQueue,
} from 'zqs/zqdataprovider';
import { DataProviderHandlerUtils, type KeyedItem } from 'zqs/zqdataproviderhandler';
import { Logger } from 'zqs/zqlogger';
import ZqSet from 'zqs/zqset';
import type { DataProviderConfigs } from './provider-config';
import { type FetchedData, isTreeProvider, ProviderRows } from './provider-rows';

/** What the handler tells its element. */
export type ProviderEvent =
  | { type: 'notReady' }
  | { type: 'removeKeys'; detail: { dataProperty: string; keys: unknown[] } }
  | { type: 'clearState'; detail: { dataProperty: string } }
  | { type: 'dataUpdated'; detail: { data: FetchedData } };

type ProviderChange = { detail?: DataProviderMutationEventDetail & DataProviderRefreshEventDetail };

/** How the provider of one option is followed. */
interface Connection {
  provider: DataProvider;
  listener: (change: ProviderChange) => void;
  /** Each change starts from what the one before has left. */
  queue: WorkQueue;
  waitingChanges: number;
  rows: ProviderRows;
  /** The nodes that were opened since all rows began to be fetched. That may have passed them by then. */
  openedKeys: unknown[];
  fetch?: Promise<FetchedData>;
}

const NO_ROWS: FetchedData = { data: [], keys: [] };

/** The rows of the data providers that an element was given, which follow the providers' changes. */
export class DataProviderHandler {
  readonly #connections = new Map<string, Connection>();
  readonly #fetchedData = new Map<string, FetchedData>();

  /** @param whenBound resolves once the bindings have delivered what belongs together with a change, as a selection */
  constructor(
    private readonly configs: DataProviderConfigs,
    private readonly listener: (event: ProviderEvent) => void,
    private readonly whenBound: () => Promise<void>,
  ) {}

  /** The rows as they are known; nothing before they were fetched. */
  getFetchedData(dataProperty: string): FetchedData | undefined {
    return this.#fetchedData.get(dataProperty);
  }

  /** Gives all rows. A provider that fails has none. */
  fetchData(dataProperty: string, provider: DataProvider): Promise<FetchedData> {
    const connection = this.#connect(dataProperty, provider);
    connection.fetch ??= this.#startFetch(dataProperty, connection);
    return connection.fetch;
  }

  /** Fetches the children of a row that is being expanded. */
  async fetchChildrenData(
    dataProperty: string,
    rootDataProvider: DataProvider,
    nodeKey: unknown,
    expandedKeySet: DataProviderConfigs[string]['expandedKeySet'],
  ): Promise<FetchedData> {
    const { rows, openedKeys } = this.#connect(dataProperty, rootDataProvider);
    openedKeys.push(nodeKey);
    return rows.fetchChildren(nodeKey, expandedKeySet);
  }

  /** Forgets the rows, so that they are fetched anew. */
  clear(dataProperty: string): void {
    this.#fetchedData.delete(dataProperty);
    const connection = this.#connections.get(dataProperty);
    if (connection) connection.fetch = undefined;
  }

  /** Stops following a provider. Without an option all are let go. */
  release(dataProperty?: string): void {
    for (const name of dataProperty === undefined ? [...this.#connections.keys()] : [dataProperty]) {
      const { provider, listener } = this.#connections.get(name) ?? {};
      if (listener) for (const type of EVENT_TYPES) provider?.removeEventListener(type, listener);
      this.clear(name);
      this.#connections.delete(name);
    }
  }

  #connect(dataProperty: string, provider: DataProvider): Connection {
    const current = this.#connections.get(dataProperty);
    if (current?.provider === provider) return current;
    this.release(dataProperty);
    const connection: Connection = {
      provider,
      listener: (change) => this.#follow(dataProperty, connection, change),
      queue: new WorkQueue(),
      waitingChanges: 0,
      rows: this.#createRows(dataProperty, provider),
      openedKeys: [],
    };
    this.#connections.set(dataProperty, connection);
    for (const type of EVENT_TYPES) provider.addEventListener(type, connection.listener);
    return connection;
  }

  #createRows(dataProperty: string, provider: DataProvider): ProviderRows {
    return new ProviderRows(provider, this.configs[dataProperty].maxFetchDepth);
  }

  #startFetch(dataProperty: string, connection: Connection): Promise<FetchedData> {
    const fetch = connection.queue.run(async () => {
      const data = await this.#fetchAll(dataProperty, connection);
      if (connection.fetch === fetch) this.#fetchedData.set(dataProperty, data);
      return data;
    });
    return fetch;
  }

  async #fetchAll(dataProperty: string, connection: Connection): Promise<FetchedData> {
    const config = this.configs[dataProperty];
    connection.openedKeys = [];
    try {
      const rows = this.#createRows(dataProperty, connection.provider);
      const data = await rows.fetchAll(config.expandedKeySet);
      // More may come while these are read.
      for (const key of connection.openedKeys) await rows.fetchExpanded([key], config.expandedKeySet);
      connection.rows = rows;
      return data;
    } catch (error) {
      Logger.error(`The rows of '${dataProperty}' could not be fetched: %o`, error);
      return NO_ROWS;
    }
  }

  #follow(dataProperty: string, connection: Connection, { detail }: ProviderChange): void {
    this.listener({ type: 'notReady' });
    if (!isMutation(detail)) {
      // All rows come anew, so nothing that is still on its way is waited for.
      connection.queue = new WorkQueue();
      connection.waitingChanges = 0;
    }
    const { queue } = connection;
    connection.waitingChanges += 1;
    queue.run(async () => {
      const data = await this.#getChangedData(dataProperty, connection, detail);
      await this.whenBound();
      if (queue !== connection.queue) return;
      connection.waitingChanges -= 1;
      if (this.#connections.get(dataProperty) === connection)
        this.#update(dataProperty, connection, data, detail);
    });
  }

  /** Rows of a list are changed one by one. A tree is fetched again, since a change may be anywhere in it. */
  async #getChangedData(
    dataProperty: string,
    connection: Connection,
    detail: ProviderChange['detail'],
  ): Promise<FetchedData> {
    const { provider } = connection;
    const current = this.#fetchedData.get(dataProperty);
    if (!isMutation(detail) || !current || isTreeProvider(provider))
      return this.#fetchAll(dataProperty, connection);
    try {
      return fromItems(
        await DataProviderHandlerUtils.getUpdatedItemsFromMutationDetail(detail, toItems(current), provider),
      );
    } catch (error) {
      Logger.error(`A change of '${dataProperty}' could not be read: %o`, error);
      return current;
    }
  }

  #update(
    dataProperty: string,
    connection: Connection,
    data: FetchedData,
    detail: ProviderChange['detail'],
  ): void {
    // A row that has moved is removed and added.
    const addedKeys = new ZqSet(detail?.add?.keys);
    const keys = [...(detail?.remove?.keys ?? [])].filter((key) => !addedKeys.has(key));
    if (keys.length > 0) this.listener({ type: 'removeKeys', detail: { dataProperty, keys } });
    this.listener({ type: 'clearState', detail: { dataProperty } });
    this.#fetchedData.set(dataProperty, data);
    connection.fetch = Promise.resolve(data);
    // The last of several changes shows them all.
    if (connection.waitingChanges === 0) this.listener({ type: 'dataUpdated', detail: { data } });
  }
}

function isMutation(detail: ProviderChange['detail']): detail is DataProviderMutationEventDetail {
  return Boolean(detail && ('add' in detail || 'remove' in detail || 'update' in detail));
}

const EVENT_TYPES = ['mutate', 'refresh'];

function toItems({ data, keys }: FetchedData): KeyedItem[] {
  return keys.map((key, i) => ({ data: data[i], key, metadata: { key } }));
}

function fromItems(items: KeyedItem[]): FetchedData {
  return { data: items.map(({ data }) => data), keys: items.map(({ key }) => key) };
}
