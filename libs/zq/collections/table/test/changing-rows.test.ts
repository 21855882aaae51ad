/*
 * Puts a table through random changes of its list while rows may still be on their way, and then
 * compares its texts with what a plain array provider gives for the same list. One seeded random
 * function picks the fetch size, the changes, their places and the delays of the slow provider.
 * The providers are built on one observable array, so changes of the list reach the table through
 * whichever is set. Before the comparison, the server is up again, failure notices are clicked
 * away and the table is scrolled until it stops growing.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import type { FetchListIterable, FetchListParameters } from 'zqs/zqdataprovider';
import { RESTDataProvider } from 'zqs/zqrestdataprovider';
import { makeRandom } from '../../../data/test/contract';
import { RESTServer, ROWS_URL } from '../../../data/test/rest-server';
import { whenReady } from '../../../test/page';
import {
  catchErrors,
  getHeader,
  getScroller,
  getTexts,
  type Machine,
  makeMachines,
  showTable,
  type TableElement,
  whenScrolled,
} from './table-page';

type Rows = ko.ObservableArray<Machine>;

/** Answers some frames later, and not always. */
class UncertainProvider extends ArrayDataProvider<unknown, Machine> {
  isDown = false;

  constructor(
    rows: Rows,
    private readonly random: (limit: number) => number,
  ) {
    super(rows, { keyAttributes: 'id' });
  }

  override fetchFirst(parameters: FetchListParameters<Machine>): FetchListIterable<unknown, Machine> {
    const iterator = super.fetchFirst(parameters)[Symbol.asyncIterator]();
    // Both the state of the server and the block are taken before the delay, so a block can arrive
    // after the list has changed again, and switching isDown meanwhile changes nothing for it.
    // While the server is down, the inner iterator is not moved on.
    const next = async () => {
      const { isDown } = this;
      const block = isDown ? undefined : await iterator.next();
      for (let frames = this.random(4); frames > 0; frames--) await new Promise(requestAnimationFrame);
      if (!block) throw new Error('The server is down');
      return block;
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  }
}

function makeServer(rows: Rows): RESTDataProvider<unknown, Machine> {
  const capabilities = { fetchByKeys: { implementation: 'lookup' as const } };
  const provider = new RESTDataProvider({ url: ROWS_URL, keyAttributes: 'id', capabilities });
  return new RESTServer(rows as never).inform(provider) as never;
}

const providers = {
  'a list of rows': (rows: Rows) => new ArrayDataProvider(rows, { keyAttributes: 'id' }),
  'a slow server that fails at times': (rows: Rows, random: (limit: number) => number) =>
    new UncertainProvider(rows, random),
  'a server': makeServer,
};

/**
 * Ends once a round adds no height: with 900, then 1500, then 1500 again, it scrolls twice.
 */
async function scrollToEnd(table: TableElement): Promise<void> {
  const scroller = getScroller(table);
  for (let height = 0; height !== scroller.scrollHeight; ) {
    height = scroller.scrollHeight;
    scroller.scrollTop = height;
    await whenScrolled();
  }
}

const getNotice = (table: TableElement) => table.querySelector<HTMLElement>('.zq-failure-notice');

const CASES = Object.entries(providers).flatMap(([name, makeProvider]) =>
  Array.from({ length: 12 }, (_, i) => [name, i + 1, makeProvider] as const),
);

it.each(CASES)(
  'shows what %s holds, whatever changes while rows are fetched (%i)',
  async (_, seed, makeProvider) => {
    catchErrors();
    const random = makeRandom(seed);
    let count = 30;
    // The id reads the counter before the name raises it, so the first new row is 30 and "new 30",
    // and no key is used twice.
    const makeRow = () => ({ id: count, name: `new ${count++}`, load: 0 });
    const rows = ko.observableArray(makeMachines(count));
    let provider = makeProvider(rows, random);
    const table = await showTable({ data: provider, scrollPolicyOptions: { fetchSize: 1 + random(12) } });
    for (let step = 0; step < 12; step++) {
      // The place may be just behind the last row, where inserting appends and removing takes
      // nothing.
      const place = random(rows().length + 1);
      const changes = [
        () => rows.splice(place, 0, makeRow(), makeRow()),
        () => rows.splice(place, 0, ...Array.from({ length: 30 }, makeRow)),
        () => rows([]),
        () => rows.splice(place, 1),
        () => rows.push(...rows.splice(0, 1)),
        () => rows.splice(random(3), 0, ...rows.splice(place, 1)),
        () => {
          const changed = rows().slice(place, place + 1);
          rows.splice(place, 1, ...changed.map((row) => ({ ...row, load: 100 + step })));
        },
        () => getHeader(table, 0).click(),
        () => {
          provider = makeProvider(rows, random);
          table.data = provider;
        },
        () => {
          if (provider instanceof UncertainProvider) provider.isDown = !provider.isDown;
        },
        () => {
          getScroller(table).scrollTop = random(getScroller(table).scrollHeight);
        },
        () => new Promise(requestAnimationFrame),
      ];
      // Most changes return no promise, so the next one follows at once, while fetches are still
      // running.
      await changes[random(changes.length)]();
    }
    await whenReady();
    if (provider instanceof UncertainProvider) provider.isDown = false;
    for (let tries = 0; getNotice(table) && tries < 5; tries++) {
      getNotice(table)?.click();
      await whenReady();
    }
    await scrollToEnd(table);
    // Header clicks are random too, so the expected order is read from the header; without a
    // sorted column it is that of the list.
    const order = table.querySelector('.zq-table-sorted')
      ? table.querySelector('.zq-table-column-header-asc-icon')
        ? ('ascending' as const)
        : ('descending' as const)
      : undefined;
    const sortCriteria = order && [{ attribute: 'name', direction: order }];
    const all = new ArrayDataProvider(rows(), { keyAttributes: 'id' });
    const { results } = await all.fetchByOffset({
      offset: 0,
      size: -1,
      ...(sortCriteria && { sortCriteria }),
    });
    expect(getTexts(table)).toEqual(results.map(({ data }) => data.name));
    // Changed rows keep their names, so only the load shows whether the table has the latest
    // record.
    expect(getTexts(table, 1)).toEqual(results.map(({ data }) => String(data.load)));
  },
);
