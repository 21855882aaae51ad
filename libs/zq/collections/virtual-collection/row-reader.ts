import {
  type DataProvider,
  type DataProviderMutationEvent,
  type DataProviderMutationEventDetail,
  type FetchListIterator,
  type Item,
  selectRows,
  toItems,
  WorkQueue,
  waitUnlessAborted,
} from 'zqs/zqdataprovider';
import { DataProviderHandlerUtils, type KeyedItem } from 'zqs/zqdataproviderhandler';
import {
  BranchError,
  FlattenedTreeDataProviderView,
  type FlattenedTreeItemMetadata,
} from 'zqs/zqflattenedtreedataproviderview';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';

const KEY_TYPES = ['string', 'number'];
/** Milliseconds in which the rows of a group may still come without anybody noticing. */
const PATIENCE = 250;

/** A row with its place in the tree. Those of flat data all stand at the top level. */
export interface ReadRow<K = unknown, D = unknown> extends KeyedItem<K, D> {
  metadata: FlattenedTreeItemMetadata<K>;
}

export interface RowReaderOwner<K = unknown> {
  /** Rows in a block; -1 for all at once. */
  fetchSize: number;
  /** The most rows that are shown. */
  maxCount?: number;
  expanded?: KeySet<K>;
  /** Called when anything that the reader tells has changed. */
  change(): void;
  /** The rows below some keys couldn't be read: they stay closed. */
  refuseExpanded(keys: K[]): void;
  /** Gives the function that ends the busy state. */
  addBusyState(description: string): () => void;
}

/**
 * Reads the rows of a data provider one block after the other, and keeps those that it has in step with the provider.
 * What is below an open row of a tree follows it. It knows nothing of how rows are shown.
 */
export class RowReader<K = unknown, D = unknown> {
  /** Whether the first rows have come, or failed to. */
  hasAnswer = false;
  /** Whether the last block was lost. The next one that is asked for takes its place. */
  hasFailed = false;
  /** The open rows whose children are late. */
  lateKeys: ReadonlySet<K> = new Set();
  readonly #view: FlattenedTreeDataProviderView<K, D>;
  /** Blocks are read one after the other. */
  readonly #reads = new WorkQueue();
  /** Changes of the rows wait for each other, but not for a block, which may never come. */
  readonly #changes = new WorkQueue();
  #rows: ReadRow<K, D>[] = [];
  /** What is told while a block is on its way. It may be from before that. */
  #toldMeanwhile?: DataProviderMutationEventDetail<K, D>[];
  #iterator?: FetchListIterator<K, D>;
  #isComplete = false;
  #expanded: KeySet<K>;
  /** The groups that were closed since the owner has said which are open. */
  #refusedKeys: K[] = [];
  /** Whether the rows are about to be compared with those of the view, which makes single changes needless. */
  #isRestarting = false;
  /** Whether something has changed since that has begun. */
  #isOutdated = false;
  /** Aborted when all rows come anew, so that nobody waits for those before. */
  #waiting = new AbortController();
  #isReleased = false;

  constructor(
    provider: DataProvider<K, D>,
    private readonly owner: RowReaderOwner<K>,
  ) {
    this.#expanded = owner.expanded ?? new KeySetImpl();
    this.#view = new FlattenedTreeDataProviderView(provider, { expanded: this.#expanded });
    this.#view.addEventListener('mutate', this.#handleMutation);
    this.#view.addEventListener('refresh', this.#restart);
  }

  get rows(): readonly ReadRow<K, D>[] {
    const { maxCount = Number.POSITIVE_INFINITY } = this.owner;
    return this.#rows.length > maxCount ? this.#rows.slice(0, maxCount) : this.#rows;
  }

  /** Whether more rows may follow. */
  get hasMore(): boolean {
    return !this.#isComplete && this.#rows.length < (this.owner.maxCount ?? Number.POSITIVE_INFINITY);
  }

  /** Reads the next block. Fails when that is lost. */
  read(): Promise<void> {
    return this.#run('reading rows', async () => {
      if (!this.#iterator) await this.#readAgain();
      else if (this.hasMore) await this.#readOn(this.#iterator);
    });
  }

  /** Opens and closes rows. Those that open show once all that is below them has come, or a block of it. */
  setExpanded(expanded: KeySet<K>): void {
    const before = this.#expanded;
    this.#expanded = expanded;
    this.#refusedKeys = [];
    const keys = this.#rows
      .filter(({ key, metadata }) => !metadata.isLeaf && expanded.has(key) && !before.has(key))
      .map(({ key }) => key);
    this.#view.setExpanded(expanded);
    if (keys.length > 0) this.#awaitChildren(keys);
  }

  release(): void {
    this.#isReleased = true;
    this.#waiting.abort();
    this.#view.removeEventListener('mutate', this.#handleMutation);
    this.#view.removeEventListener('refresh', this.#restart);
  }

  async #awaitChildren(keys: K[]): Promise<void> {
    let completion = Promise.resolve();
    const subscription = this.#view.getExpandedObservable().subscribe(({ completionPromise }) => {
      completion = completionPromise;
    });
    subscription.unsubscribe();
    const timer = setTimeout(() => this.#setLate([...this.lateKeys, ...keys]), PATIENCE);
    try {
      await completion;
      // The view has told of the new rows, which are still to be taken in.
      await this.#changes.run(() => undefined);
      if (this.#isRestarting) await this.#reads.run(() => undefined);
    } catch {
      if (!this.#isReleased) this.owner.refuseExpanded(keys.filter((key) => this.#expanded.has(key)));
    }
    clearTimeout(timer);
    const others = [...this.lateKeys].filter((key) => !keys.includes(key));
    if (others.length < this.lateKeys.size) this.#setLate(others);
  }

  #setLate(keys: K[]): void {
    this.lateKeys = new Set(keys);
    if (!this.#isReleased) this.owner.change();
  }

  readonly #handleMutation = ({ detail }: DataProviderMutationEvent<K, D>) => {
    this.#isOutdated = true;
    if (this.#isRestarting || !this.#iterator) return;
    this.#toldMeanwhile?.push(detail);
    this.#run('taking in changed rows', () => this.#takeIn([detail]), this.#changes).catch((error) =>
      Logger.error('Changed rows could not be taken in: %o', error),
    );
  };

  /** @param count how many rows had come when the changes were told */
  async #takeIn(
    changes: DataProviderMutationEventDetail<K, D>[],
    before = this.#rows,
    count = before.length,
  ): Promise<void> {
    let rows: KeyedItem<K, D>[] = before;
    const readKeys = new Set(before.map(({ key }) => key));
    const goneKeys = new Set<K>();
    for (const change of changes) {
      const add = this.#isComplete ? change.add : selectNear(change, readKeys, goneKeys, count);
      const detail = { ...change, add };
      rows = await DataProviderHandlerUtils.getUpdatedItemsFromMutationDetail(detail, rows, this.#view);
    }
    this.#rows = this.#check(rows) as ReadRow<K, D>[];
  }

  /** The rows stay as they are until others can take their place, so that the user keeps theirs. */
  readonly #restart = () => {
    this.#isOutdated = true;
    this.#waiting.abort();
    this.#waiting = new AbortController();
    if (this.#isRestarting) return;
    this.#isRestarting = true;
    this.#run('reading rows anew', () => this.#readAgain()).catch(() => {});
  };

  /** A block belongs behind the rows that were there when it was asked for. The changes since are brought into all. */
  async #readOn(iterator: FetchListIterator<K, D>): Promise<void> {
    const changes: DataProviderMutationEventDetail<K, D>[] = [];
    const { rows, reading } = await this.#changes.run(() => {
      this.#toldMeanwhile = changes;
      return { rows: this.#rows, reading: this.#readBlock(iterator) };
    });
    let block: Item<K, D>[];
    try {
      block = await reading;
    } finally {
      // Up to here and no further: the changes that are told from now on wait until these have been taken in.
      this.#toldMeanwhile = undefined;
    }
    // The iteration has fallen back, since rows before its place went and came again.
    if (isFromBefore(rows, block, changes)) return this.#readAgain();
    await this.#changes.run(() => this.#takeIn(changes, this.#join(rows, block), rows.length));
  }

  /** Reads as many rows as there were. The view still has most of them. */
  async #readAgain(): Promise<void> {
    const { fetchSize } = this.owner;
    const count = this.#rows.length;
    this.#isRestarting = true;
    this.#iterator = undefined;
    try {
      let rows: ReadRow<K, D>[];
      let iterator: FetchListIterator<K, D>;
      do {
        this.#isOutdated = false;
        const { signal } = this.#waiting;
        // One request for all that is missing.
        if (fetchSize > 0 && count > fetchSize) {
          const readAll = () => this.#view.fetchByOffset({ offset: 0, size: count, signal });
          await this.#readOpenGroups(readAll, signal);
        }
        iterator = this.#view.fetchFirst({ size: fetchSize, signal })[Symbol.asyncIterator]();
        rows = [];
        do rows = this.#join(rows, await this.#readBlock(iterator, signal));
        while (!signal.aborted && !this.#isComplete && rows.length < count);
      } while (this.#isOutdated && !this.#isReleased);
      this.#rows = rows;
      this.#iterator = iterator;
    } catch (error) {
      this.#fail(error);
      throw error;
    } finally {
      this.#isRestarting = false;
    }
  }

  async #readBlock(iterator: FetchListIterator<K, D>, signal = this.#waiting.signal): Promise<Item<K, D>[]> {
    try {
      const result = await this.#readOpenGroups(() => iterator.next(), signal);
      if (!result) return [];
      this.#isComplete = Boolean(result.done);
      this.hasFailed = false;
      return toItems(result.value);
    } catch (error) {
      this.#fail(error);
      throw error;
    }
  }

  /**
   * A group whose rows can't be read is closed, and the others come. One that shows rows already keeps them. Gives
   * nothing when all rows come anew.
   */
  async #readOpenGroups<T>(read: () => Promise<T>, signal: AbortSignal): Promise<T | undefined> {
    for (;;) {
      try {
        return await waitUnlessAborted(read(), signal);
      } catch (error) {
        if (
          !(error instanceof BranchError) ||
          this.#rows.some(({ metadata }) => metadata.parentKey === error.key)
        )
          throw error;
        logFailure(error);
        this.#refusedKeys.push(error.key);
        this.#expanded = this.#expanded.delete([error.key]);
        this.#view.setExpanded(this.#expanded);
        if (!this.#isReleased) this.owner.refuseExpanded([...this.#refusedKeys]);
      }
    }
  }

  #fail(error: unknown): void {
    if (this.hasFailed) return;
    this.hasFailed = true;
    logFailure(error);
  }

  /** An event may have brought rows before their block came, which knows best where they stand among the others. */
  #join(rows: ReadRow<K, D>[], block: Item<K, D>[]): ReadRow<K, D>[] {
    const items = block.map(({ data, metadata }) => ({ key: metadata.key, data, metadata }) as ReadRow<K, D>);
    // An invalid row takes those along that come with it.
    if (this.#check(items).length < items.length) return rows;
    const keys = new Set(items.map(({ key }) => key));
    return [...rows.filter(({ key }) => !keys.has(key)), ...items];
  }

  /** Leaves out rows that couldn't be told apart later. */
  #check(rows: KeyedItem<K, D>[]): KeyedItem<K, D>[] {
    const valid = rows.filter(({ key }) => KEY_TYPES.includes(typeof key));
    if (valid.length === rows.length) return rows;
    // The text is fixed, also its misspelt word.
    Logger.error(
      `encounted a key with invalid data type.  Acceptable data types for key are: ${KEY_TYPES.join()}`,
    );
    return valid;
  }

  async #run(description: string, step: () => Promise<void>, queue = this.#reads): Promise<void> {
    const endBusyState = this.owner.addBusyState(description);
    try {
      await queue.run(() => (this.#isReleased ? undefined : step()));
    } finally {
      this.hasAnswer = true;
      // The page isn't ready before the rows show.
      if (!this.#isReleased) this.owner.change();
      endBusyState();
    }
  }
}

/**
 * Gives the new rows of a change without those that stand behind others that are still to be read, and come with them.
 * @param readKeys is kept in step with the change
 * @param goneKeys gets the rows that leave by it
 * @param count how many rows had come when it was told
 */
function selectNear<K, D>(
  { remove, add }: DataProviderMutationEventDetail<K, D>,
  readKeys: Set<K>,
  goneKeys: Set<K>,
  count: number,
): typeof add {
  for (const key of remove?.keys ?? []) if (readKeys.delete(key)) goneKeys.add(key);
  let end = count - (remove?.indexes?.filter((index) => index < count).length ?? 0);
  return selectRows(add, (key, i) => {
    const isAmongRead = readKeys.has(key) || readKeys.has(add?.addBeforeKeys?.[i] as K);
    // A row that comes back may belong to a block that has come since.
    const isNear = isAmongRead || !(Number(add?.indexes?.[i]) > (goneKeys.has(key) ? readKeys.size : end));
    if (!isNear) return false;
    end++;
    readKeys.add(key);
    return true;
  });
}

/**
 * Whether a block brings rows that others follow already. Those that have moved meanwhile don't count.
 * @param changes what was told while the block was on its way
 */
function isFromBefore<K, D>(
  rows: ReadRow<K, D>[],
  block: Item<K, D>[],
  changes: DataProviderMutationEventDetail<K, D>[],
): boolean {
  const blockKeys = new Set(block.map(({ metadata }) => metadata.key));
  const hasMoved = (key: K) => changes.some(({ remove }) => remove?.keys.has(key));
  const first = rows.findIndex(({ key }) => blockKeys.has(key) && !hasMoved(key));
  return first >= 0 && rows.slice(first).some(({ key }) => !blockKeys.has(key));
}

function logFailure(error: unknown): void {
  Logger.error('an error occurred during data fetch, reason: %o', error);
}
