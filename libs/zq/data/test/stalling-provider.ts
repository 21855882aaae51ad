import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import type {
  FetchByKeysParameters,
  FetchByOffsetParameters,
  FetchListIterable,
  FetchListParameters,
} from 'zqs/zqdataprovider';
import { makeIterable } from '../contract/iteration';

/** Has rows whose server doesn't answer at times. */
export class StallingProvider<D> extends ArrayDataProvider<unknown, D> {
  isStalled = false;
  /** How many requests have met a silent server. */
  stalledCount = 0;
  /** Answers what was asked meanwhile, with the rows as they were then. */
  answerLate = () => {};
  readonly #isOver = new Promise<void>((resolve) => {
    this.answerLate = resolve;
  });

  override fetchFirst(params?: FetchListParameters<D>): FetchListIterable<unknown, D> {
    const iterator = super.fetchFirst(params)[Symbol.asyncIterator]();
    return makeIterable<unknown, D>(() => this.#answer(iterator.next()));
  }

  override fetchByOffset(params: FetchByOffsetParameters<D>) {
    return this.#answer(super.fetchByOffset(params));
  }

  override fetchByKeys(params: FetchByKeysParameters<unknown>) {
    return this.#answer(super.fetchByKeys(params));
  }

  async #answer<T>(answer: Promise<T>): Promise<T> {
    if (this.isStalled) {
      this.stalledCount++;
      await this.#isOver;
    }
    return answer;
  }
}
