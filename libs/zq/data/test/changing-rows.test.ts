/*
 * Changes an array of rows at random while a Consumer reads it in small blocks through different
 * providers, then compares what it holds with the array itself. The first test varies the view and
 * the fetch parameters, the second puts a filtering view over several sources. The expected rows
 * are worked out here in plain array code, apart from the providers. Random choices come from the
 * seed, which a failure names so that the run can be repeated.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { CachedIteratorResultsDataProvider } from 'zqs/zqcachediteratorresultsdataprovider';
import type { DataProvider, FilterDefinition } from 'zqs/zqdataprovider';
import { getEnhancedDataProvider } from 'zqs/zqdataproviderfactory';
import { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
import { ListDataProviderView } from 'zqs/zqlistdataproviderview';
import { MutateEventFilteringDataProvider } from 'zqs/zqmutateeventfilteringdataprovider';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import { RESTDataProvider } from 'zqs/zqrestdataprovider';
import { Consumer } from './consumer';
import { makeRandom, type TestRow } from './contract';
import { RESTServer, ROWS_URL } from './rest-server';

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
      // The array starts with 12 rows and gains at most one in each of 8 steps, so 20 rows at the
      // most fit on this page and none is cut off.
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
    // The remainder picks the case: seed 1 filters, seed 2 sorts, seed 3 does neither, which gives
    // 20 seeds to each.
    const params = [{}, { filterCriterion }, { sortCriteria }][seed % 3];
    const consumer = new Consumer(view, { ...params, size: 1 + random(5) });
    for (let step = 0; step < 8; step++) {
      // May be the place after the last row, where an insertion appends and a removal takes
      // nothing.
      const place = random(rows().length + 1);
      // Only the chosen function runs. In the move, the inner splice takes the row out before the
      // outer one puts it back at one of the first three places.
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
    // With sort criteria both sides are brought into order by kind and id, so the check is which
    // rows are held. Otherwise 0 leaves both as they are, because sort is stable, and their order
    // counts too.
    const order = (row1: Row, row2: Row) =>
      params.sortCriteria ? row1.kind - row2.kind || row1.id - row2.id : 0;
    const held = consumer.items.map(({ data }) => data);
    expect(held.sort(order), `seed ${seed}`).toEqual(expected.sort(order));
  }
});

/**
 * Names are single letters, so containing x means the same as being x, which is how the expected
 * rows are picked below. The text criterion finds the same rows, as the numeric ids hold no
 * letter.
 */
const areNamed = { op: '$co', attribute: 'name', value: 'x' } as const;

it.each<[string, FilterDefinition, (rows: ko.ObservableArray<TestRow>) => DataProvider<unknown, TestRow>]>([
  ['a list', areNamed, (rows) => new ArrayDataProvider(rows)],
  ['a list by a text', { text: 'x' }, (rows) => new ArrayDataProvider(rows)],
  [
    'a server',
    areNamed,
    (rows) => new RESTServer(rows).inform(new RESTDataProvider({ url: ROWS_URL, keyAttributes: 'id' })),
  ],
  [
    'what selects read',
    { text: 'x' },
    (rows) =>
      getEnhancedDataProvider(new ListDataProviderView(new ArrayDataProvider<unknown, TestRow>(rows)), {
        fetchFirst: { caching: 'visitedByCurrentIterator' },
        eventFiltering: { type: 'iterator' },
      }),
  ],
])('who filters %s holds the rows that match, in their order', async (_, criterion, makeProvider) => {
  for (let seed = 1; seed <= 200; seed++) {
    const random = makeRandom(seed);
    let count = 0;
    // The default draws a new id only when none is passed. A replacement passes the old one, so a
    // row keeps its key while its new name may make it start or stop matching.
    const makeRow = (id = count++) => ({ id, name: 'abcx'[random(4)] });
    const rows = ko.observableArray(Array.from({ length: 12 }, () => makeRow()));
    const view = new FilteringDataProviderView(makeProvider(rows));
    // The criterion is set on the view before the Consumer exists, and the fetch parameters carry
    // only the size.
    view.setFilterCriterion(criterion);
    const consumer = new Consumer(view, { size: 1 + random(5) });
    for (let step = 0; step < 8; step++) {
      // At most 8 of the 12 rows can go, so this is the place of an existing row. Appending
      // therefore needs its own change.
      const place = random(rows().length);
      const changes = [
        () => rows.splice(place, 0, makeRow()),
        () => rows.push(makeRow()),
        () => rows.splice(place, 1),
        () => rows.splice(place, 1, makeRow(rows()[place]?.id)),
        () => rows.splice(random(3), 0, ...rows.splice(place, 1)),
        () => consumer.readOn(),
      ];
      await changes[random(changes.length)]();
    }
    await consumer.readAll();
    const expected = rows().filter(({ name }) => name === 'x');
    // Compared without sorting: a row that starts to match has to appear between its right
    // neighbours, not just somewhere.
    expect(
      consumer.items.map(({ data }) => data),
      `seed ${seed}`,
    ).toEqual(expected);
  }
});
