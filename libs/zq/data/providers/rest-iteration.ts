import ZqSet from 'zqs/zqset';
import type {
  DataProviderMutationEventDetail,
  FetchListParameters,
  FetchListResult,
  Item,
} from '../contract/data-provider';
import { toBlock } from '../contract/iteration';

export interface BlockParameters<D> extends FetchListParameters<D> {
  size: number;
}

export interface Block<K, D> {
  items: Item<K, D>[];
  hasMore: boolean;
}

/** How often a block is asked for while rows come and go. More would let a stream of changes stop the reader. */
const MAXIMUM_ATTEMPTS = 3;

/** One reader's way through the rows of an endpoint, which may change meanwhile. */
export class RESTIteration<K, D> {
  hasMore = true;
  /** Position of the next block's first row. */
  offset = 0;
  /** The keys of the rows before that. */
  readonly #passedKeys = new ZqSet<K>();
  #changes = 0;

  constructor(
    private readonly params: BlockParameters<D>,
    /** Whether all rows come, in the order of the endpoint, so that the positions told of changes hold. */
    private readonly isInOrder: boolean,
    private readonly readBlock: (offset: number) => Promise<Block<K, D>>,
  ) {}

  async next(): Promise<IteratorResult<FetchListResult<K, D>, FetchListResult<K, D>>> {
    let items: Item<K, D>[] = [];
    // A block may hold nothing but rows that were met before.
    while (this.hasMore && items.length === 0) items = await this.#readNextBlock();
    return { value: toBlock(items, this.params), done: !this.hasMore };
  }

  /**
   * Keeps the place when rows go or come before it. Those below other rows of a tree don't count. Where the place can't
   * be told, it is rather set too early, since rows that are met again are left out.
   */
  follow({ remove, add }: DataProviderMutationEventDetail<K, D>): void {
    if (remove || add) this.#changes++;
    for (const key of remove?.keys ?? []) {
      if (this.#passedKeys.delete(key) || !this.isInOrder) this.offset = Math.max(this.offset - 1, 0);
    }
    if (add && !this.isInOrder) {
      this.hasMore = true;
      return;
    }
    [...(add?.keys ?? [])].forEach((key, i) => {
      if (add?.parentKeys?.[i] != null) return;
      const index = add?.indexes?.[i] ?? Number.POSITIVE_INFINITY;
      if (index < this.offset || this.#passedKeys.has(add?.addBeforeKeys?.[i] as K)) {
        this.#passedKeys.add(key);
        this.offset++;
      } else {
        this.hasMore = true;
      }
    });
  }

  async #readNextBlock(): Promise<Item<K, D>[]> {
    let block: Block<K, D>;
    let changes: number;
    let attempts = 0;
    do {
      changes = this.#changes;
      block = await this.readBlock(this.offset);
      // An answer that was under way during a change may be from before it or from after it.
    } while (changes !== this.#changes && ++attempts < MAXIMUM_ATTEMPTS);

    const items = block.items.filter(({ metadata }) => !this.#passedKeys.has(metadata.key));
    for (const { metadata } of items) this.#passedKeys.add(metadata.key);
    this.offset += block.items.length;
    this.hasMore = block.hasMore;
    return items;
  }
}
