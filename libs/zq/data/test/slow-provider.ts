import type {
  DataProvider,
  FetchByOffsetParameters,
  FetchListParameters,
  TreeDataProvider,
} from 'zqs/zqdataprovider';
import { WrappingProvider } from '../views/wrapping-provider';

/** Decides when a server answers. */
export class Pace {
  #waiting: (() => void)[] = [];
  #isOver = false;

  constructor(private readonly random: (limit: number) => number) {}

  /** Lets some work wait now and then, before it is done and afterwards. */
  async slow<T>(work: () => Promise<T>): Promise<T> {
    await this.#wait();
    const result = await work();
    await this.#wait();
    return result;
  }

  /** Ends one of the waits. */
  answer(): void {
    this.#waiting.splice(this.random(this.#waiting.length || 1), 1)[0]?.();
  }

  /** Nobody waits any more. */
  end(): void {
    this.#isOver = true;
    for (const resolve of this.#waiting.splice(0)) resolve();
  }

  async #wait(): Promise<void> {
    if (this.#isOver || this.random(2)) return;
    await new Promise<void>((resolve) => this.#waiting.push(resolve));
  }
}

/** Has rows whose blocks may come after further changes, from before these or from after them. */
export class SlowProvider<K, D> extends WrappingProvider<K, D> {
  constructor(
    dataProvider: DataProvider<K, D>,
    protected readonly pace: Pace,
  ) {
    super(dataProvider);
  }

  override fetchFirst(params?: FetchListParameters<D>) {
    const iterator = super.fetchFirst(params)[Symbol.asyncIterator]();
    const next = () => this.pace.slow(() => iterator.next());
    return { [Symbol.asyncIterator]: () => ({ next }) };
  }

  override fetchByOffset(params: FetchByOffsetParameters<D>) {
    return this.pace.slow(() => super.fetchByOffset(params));
  }
}

export class SlowTree<K, D> extends SlowProvider<K, D> implements TreeDataProvider<K, D> {
  constructor(
    private readonly tree: TreeDataProvider<K, D>,
    pace: Pace,
  ) {
    super(tree, pace);
  }

  getChildDataProvider(key: K): TreeDataProvider<K, D> | null {
    const children = this.tree.getChildDataProvider(key);
    return children && new SlowTree(children, this.pace);
  }
}
