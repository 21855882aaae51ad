import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { CachedIteratorResultsDataProvider } from 'zqs/zqcachediteratorresultsdataprovider';
import type { DataProvider } from 'zqs/zqdataprovider';
import { MutateEventFilteringDataProvider } from 'zqs/zqmutateeventfilteringdataprovider';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import { Consumer } from './consumer';
import { makeRandom } from './contract';

interface Row {
  id: number;
  kind: number;
}

it.each<[string, (source: DataProvider<unknown, Row>) => DataProvider<unknown, Row>]>([
  ['a provider', (source) => source],
  ['a cache', (source) => new CachedIteratorResultsDataProvider(source)],
  [
    'a page',
    (source) => {
      const view = new PagingDataProviderView(source);
      view.setPage(0, { pageSize: 100 });
      return view;
    },
  ],
])('who reads %s and follows its events holds all rows, however they change', async (_, makeView) => {
  const filterCriterion = { op: '$ne', attribute: 'kind', value: 0 } as const;
  const sortCriteria = [{ attribute: 'kind', direction: 'ascending' } as const];
  for (let seed = 1; seed <= 60; seed++) {
    const random = makeRandom(seed);
    let count = 0;
    const makeRow = () => ({ id: count++, kind: random(4) });
    const rows = ko.observableArray(Array.from({ length: 12 }, makeRow));
    const view = new MutateEventFilteringDataProvider(makeView(new ArrayDataProvider(rows)));
    const params = [{}, { filterCriterion }, { sortCriteria }][seed % 3];
    const consumer = new Consumer(view, { ...params, size: 1 + random(5) });
    for (let step = 0; step < 8; step++) {
      const place = random(rows().length + 1);
      const changes = [
        () => rows.splice(place, 0, makeRow()),
        () => rows.splice(place, 1),
        () => rows.push(...rows.splice(0, 1)),
        () => rows.splice(random(3), 0, ...rows.splice(place, 1)),
        () => consumer.readOn(),
      ];
      await changes[random(changes.length)]();
    }
    await consumer.readAll();
    const expected = rows().filter(({ kind }) => params.filterCriterion === undefined || kind !== 0);
    const order = (row1: Row, row2: Row) =>
      params.sortCriteria ? row1.kind - row2.kind || row1.id - row2.id : 0;
    const held = consumer.items.map(({ data }) => data);
    expect(held.sort(order), `seed ${seed}`).toEqual(expected.sort(order));
  }
});
