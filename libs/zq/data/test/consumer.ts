import type {
  DataProvider,
  DataProviderMutationEvent,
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
  /** Events that come during a read wait for its rows. */
  readonly #queue = new WorkQueue();

  constructor(
    private readonly provider: DataProvider<unknown, D>,
    private readonly params: FetchListParameters<D> = {},
  ) {
    provider.addEventListener('mutate', ({ detail }: DataProviderMutationEvent<unknown, D>) => {
      const iterator = this.#iterator;
      this.#queue.run(async () => {
        // An iteration that has begun since gives the rows as they are after the change.
        if (iterator !== this.#iterator) return;
        const { getUpdatedItemsFromMutationDetail } = DataProviderHandlerUtils;
        this.items = await getUpdatedItemsFromMutationDetail(detail, this.items, provider);
      });
    });
    provider.addEventListener('refresh', () => {
      this.#iterator = undefined;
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

  async #readBlock(): Promise<boolean> {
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
