/*
 * Changes rows while a list is showing or fetching them, and checks that the list ends up with the
 * same rows in the same order. Rows mostly live in a knockout observable array that a provider
 * reads, so a test changes the array, waits with `whenReady` and compares the list's items with
 * it. One test instead tells the provider of changes directly, and the last one looks at the order
 * of events within a move.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { type DataProvider, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import 'zqs/zqlistview';
import { RESTDataProvider } from 'zqs/zqrestdataprovider';
import { makeRandom } from '../../../data/test/contract';
import { RESTServer, ROWS_URL } from '../../../data/test/rest-server';
import { whenReady } from '../../../test/page';
import { getItems, getKeys, makeRows, type Row, showList, whenScrolled } from './list-page';

type Rows = ko.ObservableArray<Row>;

/**
 * Both makers take the same observable array, so one sequence of changes can be run against local
 * rows and against a server's.
 */
const providers: Record<string, (rows: Rows) => DataProvider<unknown, Row>> = {
  'a list of rows': (rows) => new ArrayDataProvider<unknown, Row>(rows),
  'a server': (rows) => {
    const server = new RESTServer(rows as never);
    // `as const` keeps the type at the literal "lookup"; it would widen to `string` otherwise.
    const capabilities = { fetchByKeys: { implementation: 'lookup' as const } };
    return server.inform(new RESTDataProvider({ url: ROWS_URL, keyAttributes: 'id', capabilities })) as never;
  },
};

/**
 * Shows the index beside the name, so a row with the right key but an outdated place still fails
 * the comparison.
 */
const TEMPLATE = `<template slot="itemTemplate">
  <p data-bind="text: $current.data.name + ' at ' + $current.index"></p></template>`;

async function scrollToEnd(list: HTMLElement): Promise<void> {
  // Compares the height from before the last scroll with the present one. If 600 grows to 900, it
  // scrolls again; if it then stays at 900, nothing more was added and the loop ends.
  for (let height = 0; height !== list.scrollHeight; ) {
    height = list.scrollHeight;
    list.scrollTop = height;
    await whenScrolled();
  }
}

it.each(Object.entries(providers))(
  'shows what %s holds, whatever changes while rows are fetched',
  async (_, makeProvider) => {
    for (let seed = 1; seed <= 21; seed++) {
      const random = makeRandom(seed);
      // The first rows take the ids 0 to 29, so `makeRow` goes on from 30 and no key comes twice.
      let count = 30;
      const makeRow = () => ({ id: count++, name: 'new' });
      const rows = ko.observableArray(makeRows(count));
      const properties = { data: makeProvider(rows), scrollPolicyOptions: { fetchSize: 1 + random(12) } };
      const list = await showList(properties, TEMPLATE);
      for (let step = 0; step < 10; step++) {
        // May equal the number of rows. Inserting there appends, and removing or changing there
        // does nothing, which also covers an empty array.
        const place = random(rows().length + 1);
        // Moves are two splices, so the array reports a removal before the row is back. The
        // insertion of 15 rows is larger than any fetch size used here, and a changed row is a new
        // object with its old id.
        const changes = [
          () => rows.splice(place, 0, makeRow(), makeRow()),
          () => rows.splice(place, 0, ...Array.from({ length: 15 }, makeRow)),
          () => rows([]),
          () => rows.splice(place, 1),
          () => rows.push(...rows.splice(0, 1)),
          () => rows.splice(random(3), 0, ...rows.splice(place, 1)),
          () =>
            rows.splice(
              place,
              1,
              ...rows()
                .slice(place, place + 1)
                .map((row) => ({ ...row, name: 'changed' })),
            ),
          () => {
            list.scrollTop = random(list.scrollHeight);
          },
          () => new Promise(requestAnimationFrame),
        ];
        // Most of these return no promise, so several changes can pile up before the next frame.
        // Only the last one waits for a frame.
        await changes[random(changes.length)]();
      }
      await whenReady();
      // Rows are fetched as the list is scrolled, so without this the later ones could be absent
      // from the comparison.
      await scrollToEnd(list);
      expect(getKeys(list), `seed ${seed}`).toEqual(rows().map(({ id }) => id));
      expect(getItems(list).map((item) => item.textContent?.trim())).toEqual(
        rows().map(({ name }, index) => `${name} at ${index}`),
      );
    }
  },
);

it('takes the records that a page tells of, though nobody could look them up', async () => {
  new RESTServer(makeRows(3) as never);
  const provider = new RESTDataProvider<unknown, Row>({ url: ROWS_URL, keyAttributes: 'id' });
  const list = await showList({ data: provider });
  // The server's own rows stay as they were, so "new" and "changed" can only come from the data
  // given here. Key 7 goes before key 1, which makes the order 0, 7, 1, 2.
  provider.mutate({
    add: { keys: new Set([7]), data: [{ id: 7, name: 'new' }], addBeforeKeys: [1] },
    update: { keys: new Set([2]), data: [{ id: 2, name: 'changed' }] },
  });
  await whenReady();
  expect(getItems(list).map((item) => item.textContent?.trim())).toEqual([
    'row 0',
    'new',
    'row 1',
    'changed',
  ]);
});

// `removeAll` returns the rows that it took out, so the second case puts them back in their old
// order, after the array has been empty for a moment.
it.each<[string, (rows: Rows) => unknown]>([
  ['reversed', (rows) => rows.reverse()],
  ['taken out and put back', (rows) => rows(rows.removeAll())],
])('finds the place of a new row that comes with an answer, after all have been %s', async (_, change) => {
  const rows = ko.observableArray(makeRows(20));
  const data = new ArrayDataProvider<unknown, Row>(rows);
  const list = await showList({ data });
  const { fetchFirst } = data;
  // Replaced after the first load, so that the fetch caused by the refresh event below is the one
  // that meets the change. It puts the original back at once, and later fetches run as usual.
  data.fetchFirst = (parameters) => {
    data.fetchFirst = fetchFirst;
    const blocks = fetchFirst.call(data, parameters)[Symbol.asyncIterator]();
    const next = () => {
      // True only the first time: the new row makes it 21, so further blocks are read without
      // another change.
      if (rows().length === 20) {
        change(rows);
        rows.splice(5, 0, { id: 'new' });
      }
      return blocks.next();
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  };
  data.dispatchEvent(new DataProviderRefreshEvent());
  await whenReady();
  expect(getKeys(list)).toEqual(rows().map(({ id }) => id));
});

// The typed text is still uncommitted when the rows are reversed, and moving the third item to the
// front makes its field raise "change". The listener reads the title at that moment: it would be
// "2" if the index were updated after the move. The comparison also demands that the event comes
// exactly once.
it('tells a row its new place before a field in it hands on an entry, as it does when it moves', async () => {
  const rows = ko.observableArray(makeRows(3));
  const template = '<template slot="itemTemplate"><input :title="[[$current.index]]"></template>';
  const list = await showList({ data: new ArrayDataProvider<unknown, Row>(rows) }, template);
  const places: string[] = [];
  list.addEventListener('change', ({ target }) => places.push((target as HTMLElement).title));
  await userEvent.type(getItems(list)[2].querySelector('input') as Element, 'new');
  rows.reverse();
  await whenReady();
  expect(places).toEqual(['0']);
});
