/*
 * Puts six wrapping providers, one after the other, over a provider that withholds its answers,
 * and checks that an abort alone ends what is being read. One signal goes to a first block, a read
 * by offset and a look-up by key. The abort waits until a request hangs below, and the answers are
 * let go only after the outcomes have been checked.
 */
import { expect, it, vi } from 'vitest';
import { BufferingDataProvider } from 'zqs/zqbufferingdataprovider';
import { CachedIteratorResultsDataProvider } from 'zqs/zqcachediteratorresultsdataprovider';
import type { DataProvider } from 'zqs/zqdataprovider';
import { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { GroupingDataProvider } from 'zqs/zqgroupingdataprovider';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import { makeRows, type TestRow } from './contract';
import { StallingProvider } from './stalling-provider';

it.each<
  [
    string,
    (
      provider: DataProvider<unknown, TestRow>,
    ) => Pick<DataProvider, 'fetchFirst' | 'fetchByOffset' | 'fetchByKeys'>,
  ]
>([
  ['a flattened tree', (provider) => new FlattenedTreeDataProviderView(provider)],
  ['kept rows', (provider) => new CachedIteratorResultsDataProvider(provider)],
  ['sections', (provider) => new GroupingDataProvider(provider, ({ name }) => name)],
  ['filtered rows', (provider) => new FilteringDataProviderView(provider)],
  ['edited rows', (provider) => new BufferingDataProvider(provider)],
  [
    'a page',
    (provider) => {
      const view = new PagingDataProviderView(provider);
      view.setPage(0, { pageSize: 5 });
      return view;
    },
  ],
])('a read of %s fails at once when it is aborted, though the server is silent', async (_, makeView) => {
  const provider = new StallingProvider<TestRow>(makeRows(5));
  provider.isStalled = true;
  const view = makeView(provider);
  const abortion = new AbortController();
  const { signal } = abortion;
  const reads = [
    view.fetchFirst({ signal })[Symbol.asyncIterator]().next(),
    view.fetchByOffset({ signal }),
    view.fetchByKeys({ keys: new Set([1]), signal }),
  ];
  // Turns failures into values. It is called before the abort, so that each rejection has a
  // handler and one doesn't hide the others.
  const outcomes = Promise.allSettled(reads);
  // A view may take asynchronous steps before it asks the provider; aborting sooner would test a
  // read that hasn't got that far.
  await vi.waitFor(() => expect(provider.stalledCount).toBeGreaterThan(0));
  abortion.abort();
  // A look-up ends too, though some need no server for it.
  const [block, rows] = await outcomes;
  expect([block, rows]).toMatchObject([
    { reason: { name: 'AbortError' } },
    { reason: { name: 'AbortError' } },
  ]);
  provider.answerLate();
});
