import type {
  DataProvider,
  DataProviderMutationEvent,
  DataProviderMutationEventDetail,
  FetchListIterator,
  FetchListParameters,
} from 'zqs/zqdataprovider';
import { DataProviderHandlerUtils, type KeyedItem } from 'zqs/zqdataproviderhandler';
import { whenReady } from '../../test/page';
import { toKeyedItem } from '../collections/item-list';
import { toItems } from '../contract/iteration';
import { WorkQueue } from '../contract/work-queue';

/** Reads rows in blocks and follows the events meanwhile, as a component does that shows them. */
export class Consumer<D> {
  items: KeyedItem<unknown, D>[] = [];
  #iterator?: FetchListIterator<unknown, D>;
  #isDone = false;
  /** What is still to be taken in. It waits for a block that was asked for before it, and the next one waits for it. */
  #changes: DataProviderMutationEventDetail<unknown, D>[] = [];
  readonly #queue = new WorkQueue();

  constructor(
    private readonly provider: DataProvider<unknown, D>,
    private readonly params: FetchListParameters<D> = {},
  ) {
    provider.addEventListener('mutate', ({ detail }: DataProviderMutationEvent<unknown, D>) => {
      this.#changes.push(detail);
      this.#queue.run(() => this.#takeInChanges());
    });
    provider.addEventListener('refresh', () => {
      this.#iterator = undefined;
      this.#changes = [];
      this.items = [];
    });
  }

  /** Waits until the events so far are taken in. */
  async whenReady(): Promise<void> {
    await whenReady();
    await this.#queue.run(() => {});
  }

  /** Gives whether further rows may follow. */
  async readOn(): Promise<boolean> {
    await this.whenReady();
    return this.readNow();
  }

  /** The same while changes may still be on their way. */
  readNow(): Promise<boolean> {
    return this.#queue.run(() => this.#readBlock());
  }

  async readAll(): Promise<void> {
    while (await this.readOn());
  }

  /** Reads until all rows are there and no event makes it begin anew. */
  async comeToRest(): Promise<void> {
    do {
      await this.readAll();
      await this.whenReady();
    } while (!this.#iterator || !this.#isDone);
  }

  async #takeInChanges(): Promise<void> {
    for (let detail = this.#changes.shift(); detail; detail = this.#changes.shift()) {
      const { getUpdatedItemsFromMutationDetail } = DataProviderHandlerUtils;
      this.items = await getUpdatedItemsFromMutationDetail(detail, this.items, this.provider);
    }
  }

  async #readBlock(): Promise<boolean> {
    while (this.#changes.length > 0) await this.#takeInChanges();
    if (!this.#iterator) {
      this.#iterator = this.provider.fetchFirst(this.params)[Symbol.asyncIterator]();
      this.#isDone = false;
      this.items = [];
    }
    if (this.#isDone) return false;
    const iterator = this.#iterator;
    const { value, done } = await iterator.next();
    if (iterator !== this.#iterator) return true;
    this.#isDone = Boolean(done);
    this.items = [...this.items, ...toItems(value).map(toKeyedItem)];
    return true;
  }
}
