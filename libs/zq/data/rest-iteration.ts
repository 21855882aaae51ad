import ZqSet from 'zqs/zqset';
import type {
  DataProviderMutationEventDetail,
  FetchListParameters,
  FetchListResult,
  Item,
} from './data-provider';
import { toBlock } from './iteration';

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
    private readonly readBlock: (offset: number) => Promise<Block<K, D>>,
  ) {}

  async next(): Promise<IteratorResult<FetchListResult<K, D>, FetchListResult<K, D>>> {
    const items = this.hasMore ? await this.#readNextBlock() : [];
    return { value: toBlock(items, this.params), done: !this.hasMore };
  }

  /** Keeps the place when rows go or come before it. Those below other rows of a tree don't count. */
  follow({ remove, add }: DataProviderMutationEventDetail<K, D>): void {
    if (remove || add) this.#changes++;
    for (const key of remove?.keys ?? []) if (this.#passedKeys.delete(key)) this.offset--;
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

    for (const { metadata } of block.items) this.#passedKeys.add(metadata.key);
    this.offset += block.items.length;
    this.hasMore = block.hasMore;
    return block.items;
  }
}
