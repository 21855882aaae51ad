import type {
  DataProvider,
  DataProviderMutationEventDetail,
  DataProviderRefreshEventDetail,
} from 'zqs/zqdataprovider';
import { DataProviderHandlerUtils, type KeyedItem } from 'zqs/zqdataproviderhandler';
import { Logger } from 'zqs/zqlogger';
import ZqSet from 'zqs/zqset';
import type { DataProviderConfig } from './provider-config';
import { type FetchedData, findRows, isTreeProvider, ProviderRows } from './provider-rows';

type ChangeDetail = (DataProviderMutationEventDetail & DataProviderRefreshEventDetail) | undefined;

interface ChangeEvent {
  detail?: ChangeDetail;
}

/** What becomes of the rows. */
export interface RowsListener {
  onChange(): void;
  /**
   * @param removedKeys rows that are gone
   * @param changedRows those that may have changed inside; all when absent
   */
  onUpdate(data: FetchedData, removedKeys: unknown[], changedRows?: Set<unknown>): void;
  /** Resolves once the bindings have delivered what belongs together with a change, as a selection. */
  whenBound(): Promise<void>;
}

/** Reading rows, all of them or those that have changed. */
interface Reading {
  /** Higher than that of all earlier ones. */
  number: number;
  start: number;
  /** The nodes that were opened since it began, which may have passed them by then. */
  openedKeys: unknown[];
}

const EVENT_TYPES = ['mutate', 'refresh'];
const NO_ROWS: FetchedData = { data: [], keys: [], isIncomplete: true };

/** Milliseconds for which changes wait for an answer that is still to come. */
const PATIENCE = 300;

/**
 * The rows of one data provider. Changes that come while rows are being read are read together afterwards, and what has
 * been read shows, so that people see data that never stand still. An answer that fails to come holds up nothing.
 */
export class FollowedProvider {
  /** The rows as they are known; nothing before they were fetched. */
  data?: FetchedData;
  #fetch?: Promise<FetchedData>;
  #rows: ProviderRows;
  #changes: ChangeDetail[] = [];
  #isWaiting = false;
  #isReleased = false;
  readonly #readings = new Map<Reading, Promise<unknown>>();
  #count = 0;
  /** The newest reading whose rows are known. */
  #known = 0;
  readonly #follow = ({ detail }: ChangeEvent) => {
    this.listener.onChange();
    this.#changes.push(detail);
    this.#readChanges();
  };

  constructor(
    readonly provider: DataProvider,
    private readonly name: string,
    private readonly config: DataProviderConfig,
    private readonly listener: RowsListener,
  ) {
    this.#rows = this.#createRows();
    for (const type of EVENT_TYPES) provider.addEventListener(type, this.#follow);
  }

  /** Whether rows are still to come. */
  isReading(): boolean {
    return this.#changes.length > 0 || this.#readings.size > 0;
  }

  /** Gives all rows. A provider that fails has none. */
  fetch(): Promise<FetchedData> {
    this.#fetch ??= this.#startFetch();
    return this.#fetch;
  }

  /** Fetches the children of a node that is being opened. */
  fetchChildren(key: unknown, expandedKeys: DataProviderConfig['expandedKeySet']): Promise<FetchedData> {
    for (const { openedKeys } of this.#readings.keys()) openedKeys.push(key);
    return this.#rows.fetchChildren(key, expandedKeys);
  }

  /** Takes in what has been read, once the element has forgotten the rows before. */
  update(data: FetchedData): void {
    this.data = data;
    this.#fetch = Promise.resolve(data);
  }

  clear(): void {
    this.data = undefined;
    this.#fetch = undefined;
  }

  release(): void {
    this.#isReleased = true;
    for (const type of EVENT_TYPES) this.provider.removeEventListener(type, this.#follow);
  }

  #createRows(): ProviderRows {
    return new ProviderRows(this.provider, this.config.maxFetchDepth);
  }

  #startFetch(): Promise<FetchedData> {
    const fetch = this.#read(async (reading) => {
      const data = await this.#fetchAll(reading);
      if (!this.#take(reading)) return data;
      // Who has asked for it may have drawn older rows meanwhile.
      if (this.#fetch === fetch) this.data = data;
      else this.listener.onUpdate(data, []);
      return data;
    });
    return fetch;
  }

  /** Keeps account of a reading as long as it lasts. */
  #read<T>(work: (reading: Reading) => Promise<T>): Promise<T> {
    this.#count += 1;
    const reading = { number: this.#count, start: performance.now(), openedKeys: [] };
    const result = work(reading).finally(() => this.#readings.delete(reading));
    this.#readings.set(reading, result);
    return result;
  }

  /** Whether an answer counts. Then earlier ones come too late. */
  #take({ number }: Reading): boolean {
    if (this.#isReleased || number < this.#known) return false;
    this.#known = number;
    for (const reading of this.#readings.keys()) if (reading.number <= number) this.#readings.delete(reading);
    return true;
  }

  /** Reads all changes that wait, once the reading before is over or takes too long. */
  async #readChanges(): Promise<void> {
    if (this.#isWaiting) return;
    this.#isWaiting = true;
    await this.listener.whenBound();
    await this.#waitForLast();
    this.#isWaiting = false;
    if (this.#isReleased) return;
    const changes = this.#changes.splice(0);
    // What an overdue answer would have brought is missing.
    const isBehind = this.#readings.size > 0;
    this.#read(async (reading) => {
      const data = await this.#getChangedData(changes, reading, isBehind);
      await this.listener.whenBound();
      if (!this.#take(reading)) return;
      const changedKeys = isBehind ? undefined : findChangedKeys(changes);
      const changedRows = changedKeys && findRows(data, changedKeys, isTreeProvider(this.provider));
      this.listener.onUpdate(data, findRemovedKeys(changes), changedRows);
    });
  }

  async #waitForLast(): Promise<void> {
    const [reading, answer] = [...this.#readings].at(-1) ?? [];
    if (!reading) return;
    const patience = Math.max(reading.start + PATIENCE - performance.now(), 0);
    const isOverdue = new Promise((resolve) => setTimeout(resolve, patience));
    await Promise.race([answer, isOverdue]);
  }

  /**
   * Rows of a list are changed one by one. A tree is fetched again, since a change may be anywhere in it, and so is what
   * could not be read before.
   */
  async #getChangedData(
    changes: readonly ChangeDetail[],
    reading: Reading,
    isBehind: boolean,
  ): Promise<FetchedData> {
    const { data, provider } = this;
    if (!data || data.isIncomplete || isBehind || !changes.every(isMutation) || isTreeProvider(provider)) {
      return this.#fetchAll(reading);
    }
    let items = toItems(data);
    let isIncomplete = false;
    for (const change of changes) {
      try {
        items = await DataProviderHandlerUtils.getUpdatedItemsFromMutationDetail(change, items, provider);
      } catch (error) {
        Logger.error(`A change of '${this.name}' could not be read: %o`, error);
        isIncomplete = true;
      }
    }
    return { ...fromItems(items), isIncomplete };
  }

  #getExpandedKeys(): DataProviderConfig['expandedKeySet'] {
    const { expandedKeySet, keepsChildren } = this.config;
    if (!keepsChildren) return expandedKeySet;
    const before = this.#rows;
    return { has: (key) => expandedKeySet?.has(key) || before.hasChildren(key) };
  }

  async #fetchAll({ number, openedKeys }: Reading): Promise<FetchedData> {
    try {
      const rows = this.#createRows();
      const data = await rows.fetchAll(this.#getExpandedKeys());
      // More may come while these are read, and the set is another one then.
      for (const key of openedKeys) await rows.fetchExpanded([key], this.#getExpandedKeys());
      if (number >= this.#known) this.#rows = rows;
      return data;
    } catch (error) {
      Logger.error(`The rows of '${this.name}' could not be fetched: %o`, error);
      return NO_ROWS;
    }
  }
}

function isMutation(detail: ChangeDetail): boolean {
  return Boolean(detail && ('add' in detail || 'remove' in detail || 'update' in detail));
}

/** A row that has moved is removed and added. */
function findRemovedKeys(changes: readonly ChangeDetail[]): unknown[] {
  const keys = new ZqSet<unknown>();
  for (const change of changes) {
    for (const key of change?.remove?.keys ?? []) keys.add(key);
    for (const key of change?.add?.keys ?? []) keys.delete(key);
  }
  return [...keys];
}

/** The keys of rows that have changed, or whose children have. Nothing when it may be any. */
function findChangedKeys(changes: readonly ChangeDetail[]): Set<unknown> | undefined {
  const keys = new ZqSet<unknown>();
  for (const change of changes) {
    if (!isMutation(change) && !change?.keys) return undefined;
    for (const key of change?.update?.keys ?? change?.keys ?? []) keys.add(key);
  }
  return keys;
}

function toItems({ data, keys }: FetchedData): KeyedItem[] {
  return keys.map((key, i) => ({ data: data[i], key, metadata: { key } }));
}

function fromItems(items: KeyedItem[]): FetchedData {
  return { data: items.map(({ data }) => data), keys: items.map(({ key }) => key) };
}
