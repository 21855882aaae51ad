/*
 * Runs the shared contract against a class that brings nothing but fetchFirst. The mixins have to
 * be applied before the contract makes an instance, and the tests for mutation are left out.
 */
import type { DataProvider } from 'zqs/zqdataprovider';
import { FetchByKeysMixin, FetchByOffsetMixin, type FetchListParameters } from 'zqs/zqdataprovider';
import { expectContract, type TestRow } from './contract';

/** Can only iterate, and gives the last rows together with the end. */
class IteratingProvider {
  constructor(private readonly rows: TestRow[]) {}

  fetchFirst({ size = -1, signal }: FetchListParameters = {}) {
    const blocks = [...this.rows];
    const next = async () => {
      signal?.throwIfAborted();
      // Takes rows off a copy made for each fetch. Three rows at size 2 give two rows, then one
      // together with done; no rows give an empty block with done.
      const data = blocks.splice(0, size < 0 ? blocks.length : size);
      const metadata = data.map(({ id }) => ({ key: id }));
      return { value: { fetchParameters: {}, data, metadata }, done: blocks.length === 0 };
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  }
}
FetchByKeysMixin.applyMixin(IteratingProvider);
FetchByOffsetMixin.applyMixin(IteratingProvider);

expectContract({
  title: 'A class that can only iterate, with the mixins,',
  make: (rows) => new IteratingProvider(rows()) as unknown as DataProvider<unknown, TestRow>,
  without: ['mutation'],
});
