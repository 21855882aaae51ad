/*
 * Provider wrappers and views are read here over a source whose fetchFirst is an async generator.
 * Such a source closes with an undefined value and done set to true, so a reader that takes data
 * from the last result unchecked would fail. The wrappers in the table are read through to that
 * end under one filter. The flattened tree view is also led through a block that fails once, which
 * finishes the generator it was reading from.
 */
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { BufferingDataProvider } from 'zqs/zqbufferingdataprovider';
import { CachedIteratorResultsDataProvider } from 'zqs/zqcachediteratorresultsdataprovider';
import CachingDataProvider from 'zqs/zqcachingdataprovider';
import {
  type DataProvider,
  type FetchListParameters,
  type FetchListResult,
  type FilterDefinition,
  readBlocks,
} from 'zqs/zqdataprovider';
import { DedupDataProvider } from 'zqs/zqdedupdataprovider';
import { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import { ListDataProviderView } from 'zqs/zqlistdataproviderview';
import { MutateEventFilteringDataProvider } from 'zqs/zqmutateeventfilteringdataprovider';
import { makeRows, type TestRow } from './contract';

/** Written as a generator: its end comes without a block, and after a failure there is nothing but the end. */
class GeneratorProvider extends ArrayDataProvider<unknown, TestRow> {
  /** The row at which the server fails once. */
  failsAt?: number;

  /**
   * Nothing is read yet when this returns: the generator body, with its call of the base
   * fetchFirst, starts at the first next().
   */
  override fetchFirst(params: FetchListParameters<TestRow> = {}) {
    return this.#iterate(params) as unknown as ReturnType<ArrayDataProvider<unknown, TestRow>['fetchFirst']>;
  }

  async *#iterate(params: FetchListParameters<TestRow>): AsyncGenerator<FetchListResult<unknown, TestRow>> {
    for await (const block of readBlocks(super.fetchFirst(params))) {
      // The check comes before the yield, so a failing block is lost whole. With failsAt 10 and
      // blocks of 7, rows 8 to 14 are replaced by the error.
      if (block.data.some(({ id }) => id === this.failsAt)) {
        // Cleared before the throw, so that a new iteration gets past this row. The generator that
        // threw can only report its end from then on.
        this.failsAt = undefined;
        throw new Error('server down');
      }
      yield block;
    }
  }
}

const ANY_NAME: FilterDefinition = { op: '$co', attribute: 'name', value: 'row' };

it.each<[string, (provider: DataProvider<unknown, TestRow>) => DataProvider<unknown, TestRow>]>([
  ['BufferingDataProvider', (provider) => new BufferingDataProvider(provider)],
  ['CachedIteratorResultsDataProvider', (provider) => new CachedIteratorResultsDataProvider(provider)],
  ['CachingDataProvider', (provider) => new CachingDataProvider(provider)],
  ['DedupDataProvider', (provider) => new DedupDataProvider(provider)],
  ['FilteringDataProviderView', (provider) => new FilteringDataProviderView(provider)],
  ['ListDataProviderView', (provider) => new ListDataProviderView(provider)],
  ['MutateEventFilteringDataProvider', (provider) => new MutateEventFilteringDataProvider(provider)],
])('%s reads on to an end that comes without a block', async (_, wrap) => {
  const provider = new GeneratorProvider(makeRows(20), { keyAttributes: 'id' });
  // Whatever capability a wrapper asks for, the answer is null, so it learns nothing about what
  // the source can do by itself.
  provider.getCapability = () => null;
  const rows: TestRow[] = [];
  const blocks = wrap(provider).fetchFirst({ size: 7, filterCriterion: ANY_NAME });
  for await (const { data } of readBlocks(blocks)) rows.push(...data);
  // The filter lets all 20 rows through, so a row that is lost, doubled or out of order shows up
  // here.
  expect(rows).toEqual(makeRows(20));
});

it('shows the rows of a flat provider as leaves, also those behind a failure', async () => {
  const provider = new GeneratorProvider(makeRows(20), { keyAttributes: 'id' });
  provider.failsAt = 10;
  const view = new FlattenedTreeDataProviderView(provider, { expanded: new AllKeySetImpl() });
  const iterator = view.fetchFirst({ size: 7 })[Symbol.asyncIterator]();
  // Reads one block per call. An end without a block would surface as a TypeError, not as an empty
  // list.
  const keys = async () => (await iterator.next()).value.metadata.map(({ key }) => key);
  expect(await keys()).toEqual([1, 2, 3, 4, 5, 6, 7]);
  await expect(keys()).rejects.toThrow('server down');
  // These rows cannot come from the iterator that threw, so the view has to read anew without
  // repeating rows 1 to 7.
  expect(await keys()).toEqual([8, 9, 10, 11, 12, 13, 14]);
  const { results, done } = await view.fetchByOffset({ offset: 14 });
  expect(done).toBe(true);
  expect(results.map(({ metadata }) => metadata)).toMatchObject(
    [15, 16, 17, 18, 19, 20].map((key) => ({ key, parentKey: null, treeDepth: 0, isLeaf: true })),
  );
});
