import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { CachedIteratorResultsDataProvider } from 'zqs/zqcachediteratorresultsdataprovider';
import { type DataProvider, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { getEnhancedDataProvider } from 'zqs/zqdataproviderfactory';
import { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
import { ListDataProviderView } from 'zqs/zqlistdataproviderview';
import { MutateEventFilteringDataProvider } from 'zqs/zqmutateeventfilteringdataprovider';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import { whenReady } from '../../test/page';
import { Consumer } from './consumer';
import { makeRandom, makeRows, type TestRow } from './contract';
import { Pace, SlowProvider } from './slow-provider';

type Rows = DataProvider<unknown, TestRow>;

/** What an open select reads its rows from. */
function makeSelected(source: Rows): FilteringDataProviderView<unknown, TestRow> {
  const rows = getEnhancedDataProvider(new ListDataProviderView(source), {
    fetchFirst: { caching: 'visitedByCurrentIterator' },
    eventFiltering: { type: 'iterator' },
  });
  return new FilteringDataProviderView(rows);
}

it.each<[string, (source: Rows) => Rows]>([
  ['a slow server', (source) => new MutateEventFilteringDataProvider(source)],
  [
    'a cache',
    (source) => new MutateEventFilteringDataProvider(new CachedIteratorResultsDataProvider(source)),
  ],
  [
    'a page',
    (source) => {
      const view = new PagingDataProviderView(source);
      view.setPage(0, { pageSize: 1000 });
      return new MutateEventFilteringDataProvider(view);
    },
  ],
  ['an open select', makeSelected],
  [
    'a select that searches',
    (source) => {
      const view = makeSelected(source);
      view.setFilterCriterion({ text: 'row' });
      return view;
    },
  ],
])('who reads %s holds each row once and in order, whatever happens meanwhile', async (_, makeView) => {
  for (let seed = 1; seed <= 30; seed++) {
    const random = makeRandom(seed * 7919);
    let count = 40;
    const rows = ko.observableArray(makeRows(random(count)));
    const makeNew = () => Array.from({ length: random(8) }, () => ({ id: ++count, name: `row ${count}` }));
    const source = new ArrayDataProvider<unknown, TestRow>(rows);
    const pace = new Pace(random);
    const consumer = new Consumer(makeView(new SlowProvider(source, pace)), { size: 3 + random(10) });
    const reads: Promise<boolean>[] = [];
    const pause = () => random(2) && new Promise((resolve) => setTimeout(resolve));
    const changes = [
      (place: number) => rows.splice(place, 0, ...makeNew()),
      (place: number) => rows.splice(place, random(8)),
      (place: number) => rows.splice(random(rows().length), 0, ...rows.splice(place, 2)),
      (place: number) => rows.splice(place, 1, ...rows.slice(place, place + 1).map((row) => ({ ...row }))),
      () => rows.reverse(),
      async (place: number) => {
        const [row, next] = rows.slice(place, place + 2);
        if (!next) return;
        rows.splice(place, 1, next);
        await pause();
        rows.splice(place + 1, 1, row);
      },
      async () => {
        const kept = rows();
        rows([]);
        await pause();
        rows(kept);
      },
      () => source.dispatchEvent(new DataProviderRefreshEvent()),
      () => reads.push(consumer.readNow()),
      () => reads.push(consumer.readNow()),
      () => pace.answer(),
      () => pace.answer(),
    ];
    for (let step = 0; step < 12; step++) {
      await changes[random(changes.length)](random(rows().length + 1));
      await pause();
    }
    pace.end();
    await Promise.all(reads);
    await whenReady();
    await consumer.readAll();
    await consumer.whenReady();
    expect(
      consumer.items.map(({ data }) => data),
      `seed ${seed}`,
    ).toEqual(rows());
  }
});
