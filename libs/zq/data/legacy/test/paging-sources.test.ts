/*
 * Checks paging over a list, a collection and a table source, first with one set of tests for all
 * three, then with what is particular to collections and table sources. Pages and item indexes
 * count from 0, and -1 stands for none. A source needs a page size before it shows rows; setPage
 * then announces beforePage, reads, and announces page and, if it differs, the new pageCount. For
 * collections a RecordServer answers, at once or when told to. For table sources a consumer reads
 * through an adapter, while the tests change the rows underneath.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { ArrayPagingDataSource } from 'zqs/zqarraypagingdatasource';
import { ArrayTableDataSource } from 'zqs/zqarraytabledatasource';
import { CollectionPagingDataSource } from 'zqs/zqcollectionpagingdatasource';
import { TableDataSourceAdapter } from 'zqs/zqdataprovideradapter';
import { Collection } from 'zqs/zqmodel';
import type { PageChange, PagingModel } from 'zqs/zqpagingmodel';
import { PagingTableDataSource } from 'zqs/zqpagingtabledatasource';
import { Consumer } from '../../test/consumer';
import { makeRows, type TestRow } from '../../test/contract';
import { RECORDS_URL, RecordServer } from './record-server';

interface PagingSource extends PagingModel {
  setPage(page: number | string, options?: { pageSize?: number }): Promise<null>;
  /**
   * A payload of type never lets handlers for any kind of payload be passed here.
   */
  on(eventType: string, handler: (payload: never) => void): void;
}

/**
 * Gives the page, the indexes of its first and last item, both inclusive, and the number of pages.
 * With 23 rows and a page size of 10, page 1 is [1, 10, 19, 3].
 */
const describePage = (source: PagingSource) => [
  source.getPage(),
  source.getStartItemIndex(),
  source.getEndItemIndex(),
  source.getPageCount(),
];

/**
 * Writes each event as a short text, such as 'page 1>2' for a turn from 1 to 2, so that one
 * comparison covers both the order and the values. A page count carries only its new number.
 */
function listen(source: PagingSource): string[] {
  const events: string[] = [];
  for (const type of ['beforePage', 'page'])
    source.on(type, ({ page, previousPage }: PageChange) => events.push(`${type} ${previousPage}>${page}`));
  source.on('pageCount', (count) => events.push(`${count} pages`));
  return events;
}

describe.each<[string, (rows: TestRow[]) => PagingSource]>([
  ['a list', (rows) => new ArrayPagingDataSource(rows)],
  ['a collection without a server', (rows) => new CollectionPagingDataSource(new Collection(rows))],
  ['a table source', (rows) => new PagingTableDataSource(new ArrayTableDataSource(rows))],
])('the pages of %s', (_, make) => {
  it('are shown one at a time', async () => {
    const source = make(makeRows(23));
    const events = listen(source);
    // The page may also be a text, as long as it is a number. Before the first call the page is
    // -1, which is where '-1>1' comes from.
    await source.setPage('1', { pageSize: 10 });
    expect(describePage(source)).toEqual([1, 10, 19, 3]);
    await source.setPage(2);
    // The last page ends with the last row: 23 rows leave three for page 2, at the indexes 20 to
    // 22.
    expect(describePage(source)).toEqual([2, 20, 22, 3]);
    await source.setPage(0, { pageSize: 25 });
    expect(describePage(source)).toEqual([0, 0, 22, 1]);
    // The count is announced only when it differs: turning to page 2 keeps it at 3, while a page
    // size of 25 brings it down to 1.
    expect(events).toEqual(
      ['beforePage -1>1', 'page -1>1', '3 pages', 'beforePage 1>2', 'page 1>2'].concat([
        'beforePage 2>0',
        'page 2>0',
        '1 pages',
      ]),
    );
  });

  it('change only when nobody objects', async () => {
    const source = make(makeRows(23));
    await source.setPage(1, { pageSize: 10 });
    // A handler of beforePage objects by throwing. Its error reaches the caller through the
    // promise, and neither the page nor the page size of 5 is taken over.
    source.on('beforePage', () => {
      throw new Error('unsaved');
    });
    await expect(source.setPage(0, { pageSize: 5 })).rejects.toThrow('unsaved');
    // The handler above still objects, yet the error is a RangeError: the page is checked before
    // anyone is asked.
    await expect(source.setPage('next')).rejects.toThrow(RangeError);
    expect(describePage(source)).toEqual([1, 10, 19, 3]);
  });
});

describe('the pages of a collection', () => {
  async function makeSource() {
    const server = new RecordServer(makeRows(40));
    // The fetch size equals the page size, so one request brings exactly the page. The same answer
    // also tells the total of 40.
    const collection = new Collection(null, { url: RECORDS_URL, fetchSize: 10 });
    const source = new CollectionPagingDataSource(collection);
    await source.setPage(1, { pageSize: 10 });
    return { server, source };
  }

  it('come from the server, and stay when it fails', async () => {
    const { server, source } = await makeSource();
    expect(ko.unwrap(source.getWindowObservable()).map(({ id }) => id)).toEqual([
      11, 12, 13, 14, 15, 16, 17, 18, 19, 20,
    ]);
    expect([source.totalSize(), server.requests.length]).toEqual([40, 1]);
    server.status = 500;
    await expect(source.setPage(3, { pageSize: 5 })).rejects.toThrow('Refused');
    // Four pages show that the old page size is back as well: 40 rows with a page size of 5 would
    // make eight.
    expect(describePage(source)).toEqual([1, 10, 19, 4]);
  });

  it('end with the one that was asked for last, whatever the order of the answers', async () => {
    const { server, source } = await makeSource();
    const events = listen(source);
    // From here on the server holds its answers, one function for each, in the order in which they
    // became ready.
    server.waiting = [];
    const changes = [source.setPage(2), source.setPage(3)];
    await vi.waitUntil(() => server.waiting?.length === 2);
    // Lets the answer for page 3 go first. The one for page 2 follows only when page 3 is shown,
    // so it arrives late and must change nothing.
    server.waiting[1]();
    await vi.waitUntil(() => source.getStartItemIndex() === 30);
    server.waiting[0]();
    // The change that was overtaken must end too, without an error, or this would fail or wait
    // forever.
    await Promise.all(changes);
    expect(describePage(source)).toEqual([3, 30, 39, 4]);
    // The second beforePage counts from page 2, which was already asked for, but page counts from
    // 1, the last page that was really shown. Page 2 never gets a page event.
    expect(events).toEqual(['beforePage 1>2', 'beforePage 2>3', 'page 1>3']);
  });
});

describe('a component over a paged table source', () => {
  // Stacks the layers from the rows to the reader: the table source holds all rows, the paging
  // source cuts out a page, the adapter offers it to a component, and the consumer reads like one.
  // Changes made to rows have to come up through all of them.
  function makePaged() {
    const rows = new ArrayTableDataSource(makeRows(23));
    const source = new PagingTableDataSource(rows);
    const adapter = new TableDataSourceAdapter(source);
    const consumer = new Consumer(adapter, { size: 4 });
    const readIds = async () => {
      await consumer.readAll();
      return consumer.items.map(({ key }) => key);
    };
    return { rows, source, adapter, readIds };
  }

  it('shows the page, with the changes of its rows', async () => {
    const { rows, source, adapter, readIds } = makePaged();
    expect(await readIds()).toEqual([]);
    // The turn is not awaited on purpose: whoever reads while it is under way must already get the
    // new page.
    const turning = source.setPage(1, { pageSize: 5 });
    expect(await readIds()).toEqual([6, 7, 8, 9, 10]);
    await turning;
    expect(adapter.getStartItemIndex()).toBe(5);
    const removed = vi.fn();
    source.on('remove', removed);
    // Row 1 lies before the page and row 7 on it. Only 7 is reported, with its place 1 within the
    // page. The page still begins with row 6, although that row has moved forward by one, and it
    // is not filled up with row 11.
    await rows.remove([{ id: 1 }, { id: 7 }] as never);
    expect(removed.mock.calls[0][0]).toMatchObject({ keys: [7], indexes: [1], index: 5, startIndex: 5 });
    expect(await readIds()).toEqual([6, 8, 9, 10]);
  });

  it('gets the rows that a paging control adds', async () => {
    const { source, adapter, readIds } = makePaged();
    await source.setPage(0, { pageSize: 5 });
    expect(await readIds()).toEqual([1, 2, 3, 4, 5]);
    // A start index without a change of page adds rows to those shown. The adapter then begins at
    // 5 and offers only the new ones, while the source counts both parts and ends at 9.
    await source.fetch({ startIndex: 5, pageSize: 5 });
    // A table keeps what it has then.
    expect(adapter._startIndex).toBe(5);
    expect(await readIds()).toEqual([6, 7, 8, 9, 10]);
    expect([source.getStartItemIndex(), source.getEndItemIndex()]).toEqual([0, 9]);
    // Without a start index the source goes back to the page itself.
    await source.fetch();
    expect(await readIds()).toEqual([1, 2, 3, 4, 5]);
  });

  it('keeps its rows when a paging control finds no more, and follows them to the last one', async () => {
    const { rows, source } = makePaged();
    // The order matters: sorted by id, the rows 0, -1 and -2 added later go before the ten that
    // are shown.
    await rows.sort({ key: 'id', direction: 'ascending' });
    await source.setPage(0, { pageSize: 5 });
    await source.fetch({ startIndex: 5, pageSize: 5 });
    const removed = vi.fn();
    const counted = vi.fn();
    source.on('remove', removed);
    source.on('pageCount', counted);
    await rows.add([0, -1, -2].map((id) => ({ id, name: 'new' })));
    // The ten rows shown stay and the three new ones join them, so the last index is 12. There are
    // now 26 rows, which makes six pages of 5.
    expect(source.getEndItemIndex()).toBe(12);
    expect(counted).toHaveBeenLastCalledWith(6);
    // Row 10 is the last one shown and row 11 the first beyond it, so only 10 is reported. The 24
    // rows left make five pages.
    await rows.remove([{ id: 10 }, { id: 11 }] as never);
    expect(removed.mock.lastCall?.[0]).toMatchObject({ keys: [10] });
    expect(counted).toHaveBeenLastCalledWith(5);
    // Index 60 is beyond the end, so this fetch finds nothing and the end index becomes -1. The
    // rows shown are kept all the same: 13 less the removed one are 12.
    await source.fetch({ startIndex: 60, pageSize: 5 });
    expect(source.getEndItemIndex()).toBe(-1);
    expect((await source._readShown(0))?.keys).toHaveLength(12);
  });

  it('shows other rows as far as they fit on the page, or from the beginning', async () => {
    const { rows, source, readIds } = makePaged();
    await source.setPage(4, { pageSize: 5 });
    expect(await readIds()).toEqual([21, 22, 23]);
    // The page starts at index 20. With 40 rows it stays and fills up to five. With 7 rows nothing
    // is left at that index, so the source returns to page 0.
    await rows.reset(makeRows(40));
    expect(await readIds()).toEqual([21, 22, 23, 24, 25]);
    await rows.reset(makeRows(7));
    expect(await readIds()).toEqual([1, 2, 3, 4, 5]);
    expect(source.getPage()).toBe(0);
  });

  it('reads nothing before there is a page size', async () => {
    const { source } = makePaged();
    // A start index alone is not enough: without a page size there is no telling how much to read,
    // so the answer is null.
    expect(await source.fetch({ startIndex: 5 })).toBeNull();
    expect(source.getEndItemIndex()).toBe(-1);
  });

  it.each(['the listener', 'the type'])('hears of no more once %s has ended', async (ended) => {
    const { rows, source } = makePaged();
    const listener = vi.fn();
    for (const type of ['add', 'page', 'sync']) source.on(type, listener);
    // With a listener, off removes that one; without it, off removes whatever listens to the type.
    for (const type of ['add', 'page', 'sync'])
      source.off(type, ended === 'the listener' ? listener : undefined);
    await source.setPage(0, { pageSize: 5 });
    await rows.add({ id: 0, name: 'new' });
    expect(listener).not.toHaveBeenCalled();
  });
});
