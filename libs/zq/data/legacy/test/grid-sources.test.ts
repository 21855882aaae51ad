/*
 * Reads grid sources over lists, collections, pages and trees through the calls that a grid makes,
 * and compares cells, headers and told changes as short texts. The helpers at the top ask for
 * ranges and turn the answers into text, and listen does the same with changes. A row is known by
 * a key that stays with it while its index moves, so many tests watch keys and indexes together.
 * Sources over a list give numbers as keys, those over a collection or a tree use ids, and the
 * paged source counts rows from the start of its page.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { ArrayDataGridDataSource, type ArrayDataGridDataSourceOptions } from 'zqs/zqarraydatagriddatasource';
import { CollectionDataGridDataSource } from 'zqs/zqcollectiondatagriddatasource';
import type { AxisRange, CellSet, GridChange, GridDataSource, HeaderSet } from 'zqs/zqdatasource-common';
import { FlattenedTreeDataGridDataSource } from 'zqs/zqflattenedtreedatagriddatasource';
import { JsonTreeDataSource } from 'zqs/zqjsontreedatasource';
import { Logger } from 'zqs/zqlogger';
import { Collection, type Model } from 'zqs/zqmodel';
import { PagingDataGridDataSource } from 'zqs/zqpagingdatagriddatasource';
import { whenReady } from '../../../test/page';
import { makeRows } from '../../test/contract';
import { RECORDS_URL, RecordServer } from './record-server';

/**
 * Ten columns are more than the rows here have, and the answers are cut down to what exists.
 */
const makeRanges = (start: number, count: number, columns = 10): AxisRange[] => [
  { axis: 'row', start, count },
  { axis: 'column', start: 0, count: columns },
];

/** Asks as a grid does, which knows an answer by the very ranges. */
function fetchCells(source: GridDataSource, ranges: AxisRange[]): Promise<CellSet> {
  return new Promise((resolve, reject) => {
    const success = (cells: CellSet, answered: AxisRange[]) => {
      expect(answered).toBe(ranges);
      resolve(cells);
    };
    source.fetchCells(ranges, { success, error: reject });
  });
}

/**
 * null is a proper answer here: it stands for a grid without headers on that axis.
 */
function fetchHeaders(source: GridDataSource, axis: 'row' | 'column', start = 0, count = 10) {
  const range: AxisRange = { axis, start, count };
  return new Promise<HeaderSet | null>((resolve, reject) => {
    const success = (headers: HeaderSet | null, answered: AxisRange) => {
      expect(answered).toBe(range);
      resolve(headers);
    };
    source.fetchHeaders(range, { success, error: reject });
  });
}

/** "a1 b2" stands for two rows with two columns. */
function write(cells: CellSet): string {
  // Indexes count from the start of the source, not of the answer: two rows asked for from 25 are
  // read at 25 and 26.
  const list = (axis: 'row' | 'column') =>
    Array.from({ length: cells.getCount(axis) }, (_, i) => cells.getStart(axis) + i);
  return list('row')
    .map((row) =>
      list('column')
        .map((column) => cells.getData({ row, column })?.data)
        .join(''),
    )
    .join(' ');
}

/**
 * The first letter of the sort direction is put behind a header, so "named" is name, sorted
 * descending.
 */
function writeHeaders(headers: HeaderSet | null): string | null {
  if (!headers) return null;
  const indexes = Array.from({ length: headers.getCount() }, (_, i) => headers.getStart() + i);
  return indexes
    .map((index) => `${headers.getData(index)}${headers.getMetadata(index)?.sortDirection?.[0] ?? ''}`)
    .join(' ');
}

const readCells = async (source: GridDataSource, start = 0, count = 10) =>
  write(await fetchCells(source, makeRanges(start, count)));

function listen(source: Pick<PagingDataGridDataSource, 'on'>): string[] {
  const changes: string[] = [];
  source.on('change', ({ operation, keys = [], indexes = [] }: GridChange) => {
    // Keys and indexes come alone or as lists and belong together by their order. "delete 1@1 3@3"
    // has two rows, and changes without keys leave just the operation.
    const rows = [keys].flat().map(({ row }, i) => `${row}@${[indexes].flat()[i].row}`);
    changes.push([operation, ...rows].join(' '));
  });
  return changes;
}

/**
 * The place is the position at the start, so the digits tell later where a row has come from:
 * "bca" sorted descending reads c1 b0 a2.
 */
const makeLetters = (text: string) => Array.from(text, (name, place) => ({ name, place }));

describe('a grid source over a list', () => {
  it('shows the attributes of the rows as columns', async () => {
    const rows = makeLetters('ab');
    const source = new ArrayDataGridDataSource(rows);
    expect(await readCells(source)).toBe('a0 b1');
    expect(writeHeaders(await fetchHeaders(source, 'column'))).toBe('name place');
    const cells = await fetchCells(source, makeRanges(1, 1, 1));
    const cell = cells.getData({ row: 1, column: 0 }) as { data: unknown };
    // Setting the data of a cell writes into the row itself.
    cell.data = 'x';
    expect([rows[1].name, cell.data, Object.keys(cell)]).toEqual(['x', 'x', ['data']]);
    expect(cells.getMetadata({ row: 1, column: 0 })).toEqual({ keys: { row: 1, column: 'name' } });
    await expect(fetchCells(source, [makeRanges(0, 1)[0]])).rejects.toThrow('range');
  });

  it.each<[ArrayDataGridDataSourceOptions['rowHeader'], string | null, string]>([
    [undefined, '0 1', 'name place'],
    [{ default: 'index' }, '0 1', 'name place'],
    [{ default: 'none' }, null, 'name place'],
    ['name', 'a b', 'place'],
  ])('has the row headers %j', async (rowHeader, rowHeaders, columnHeaders) => {
    const source = new ArrayDataGridDataSource(makeLetters('ab'), { rowHeader });
    expect(writeHeaders(await fetchHeaders(source, 'row'))).toBe(rowHeaders);
    expect(writeHeaders(await fetchHeaders(source, 'column'))).toBe(columnHeaders);
  });

  it('has columns once there are rows', async () => {
    const rows: object[] = [];
    const source = new ArrayDataGridDataSource(rows);
    expect([source.getCount('row'), source.getCount('column')]).toEqual([0, 0]);
    // A plain array tells nobody of the new row, so the source has to look at the rows again when
    // it is read.
    rows.push(...makeLetters('a'));
    expect(await readCells(source)).toBe('a0');
  });

  it('sorts without touching the rows of the application', async () => {
    const rows = makeLetters('bca');
    const source = new ArrayDataGridDataSource(rows);
    const success = vi.fn();
    source.sort({ key: 'name', direction: 'descending' }, { success });
    expect(success).toHaveBeenCalledOnce();
    expect(await readCells(source)).toBe('c1 b0 a2');
    // c now stands first but keeps the key 1, its position in the list of the application.
    expect(source.keys({ row: 0, column: 1 })).toEqual({ row: 1, column: 'place' });
    expect(source.indexes({ row: 1, column: 'place' })).toEqual({ row: 0, column: 1 });
    expect(writeHeaders(await fetchHeaders(source, 'column'))).toBe('named place');
    expect(rows.map(({ name }) => name).join('')).toBe('bca');
  });

  it.each([
    ['a list', (letters: string) => makeLetters(letters)],
    ['an observable list', (letters: string) => ko.observableArray(makeLetters(letters))],
  ])('moves rows of %s', async (_, make) => {
    const rows = make('abc');
    const source = new ArrayDataGridDataSource(rows);
    const changes = listen(source);
    // Unlike sorting, moving changes the list of the application. The second argument is the key
    // of the row to go in front of, and null means the end. A row put before itself is taken out
    // and put back, so both changes are told.
    source.move(2, 0);
    expect(await readCells(source)).toBe('c2 a0 b1');
    source.move(2, 2);
    source.move(2, null);
    expect(
      ko
        .unwrap(rows)
        .map(({ name }) => name)
        .join(''),
    ).toBe('abc');
    expect(changes).toEqual([
      'delete 2@2',
      'insert 2@0',
      'delete 2@0',
      'insert 2@0',
      'delete 2@0',
      'insert 2@2',
    ]);
    const error = vi.fn();
    // An unknown row or an unknown reference leads to the error callback and leaves the list as it
    // is.
    source.move(9, 0, null, { error });
    source.move(0, 9, null, { error });
    expect([error.mock.calls.length, await readCells(source)]).toEqual([2, 'a0 b1 c2']);
  });

  it('takes a row for one that has moved when pages take it out and put it in again', async () => {
    const rows = ko.observableArray(makeLetters('abcd'));
    const source = new ArrayDataGridDataSource(rows);
    const changes = listen(source);
    const moved: unknown[] = [];
    source.on('change', ({ movedKeys }: GridChange) => moved.push(...(movedKeys ?? [])));
    const [last] = rows.splice(3, 1);
    rows.splice(1, 1);
    rows.splice(0, 0, last);
    // The three splices are gathered and told in a microtask, so nothing has been heard yet. Then
    // d, the same object, comes back with its key 3 and is listed as moved, and the indexes of the
    // deletion are those from before the first splice.
    expect([source.getCount('row'), changes]).toEqual([3, []]);
    await Promise.resolve();
    expect([changes, moved]).toEqual([['delete 1@1 3@3', 'insert 3@0'], [3]]);
    expect(await readCells(source)).toBe('d3 a0 c2');
  });

  it('follows an observable list while it is sorted', async () => {
    const rows = ko.observableArray(makeLetters('bca'));
    const source = new ArrayDataGridDataSource(rows);
    source.sort({ key: 'name', direction: 'ascending' });
    const changes = listen(source);
    // c is taken out at its sorted index 2. The new row is not sorted in: it comes first, though x
    // would be last by name, and gets the unused key 3.
    rows.splice(1, 1, { name: 'x', place: 9 });
    expect(await readCells(source)).toBe('x9 a2 b0');
    expect(changes).toEqual(['delete 1@2', 'insert 3@0']);
  });

  it('keeps a sorted list in its order while pages load the same records anew, and shows others as they have them', async () => {
    const rows = ko.observableArray(makeLetters('abc'));
    const source = new ArrayDataGridDataSource(rows, { rowHeader: 'place' });
    source.sort({ key: 'name', direction: 'descending' });
    for (const [letters, expected, header] of [
      ['xyz', 'z y x', 'named'],
      ['cdab', 'c d a b', 'name'],
      ['dcab', 'd c a b', 'name'],
    ]) {
      // Rows are known by their place here. xyz has the places 0 to 2 again, so the order 2, 1, 0
      // stays and reads z y x. cdab brings a place 3, which ends the sorting, and from then on the
      // list is shown as it is.
      rows(makeLetters(letters));
      expect([await readCells(source), writeHeaders(await fetchHeaders(source, 'column'))]).toEqual([
        expected,
        header,
      ]);
    }
    source.sort({ key: 'name', direction: 'ascending' });
    // Two rows instead of four are another list too, so b stays before a although the names were
    // sorted ascending.
    rows(makeLetters('ba'));
    expect(await readCells(source)).toBe('b a');
  });

  // A record that is known again keeps its key, with an update if the order holds and with a
  // deletion and an insertion if not. In "aabc" the header a occurs twice and can not tell which
  // of them is the old row, so both come in with the new keys 3 and 4.
  it.each<[string, string, string[]]>([
    ['in its place', 'abc', ['update 0@0 1@1 2@2']],
    ['among others that come and go', 'xac', ['delete 1@1', 'insert 3@0', 'update 0@1 2@2']],
    ['elsewhere', 'bca', ['delete 0@0 1@1 2@2', 'insert 1@0 2@1 0@2']],
    ['beside another with its header', 'aabc', ['delete 0@0', 'insert 3@0 4@1', 'update 1@2 2@3']],
  ])('knows a row by its header or id when pages put a new record %s', async (_, letters, expected) => {
    // The id equals the name, so both settings of the loop below have to tell the same changes.
    const makeRecords = (text: string) => makeLetters(text).map((row) => ({ id: row.name, ...row }));
    for (const rowHeader of ['name', undefined]) {
      const rows = ko.observableArray(makeRecords('abc'));
      const source = new ArrayDataGridDataSource(rows, { rowHeader });
      const changes = listen(source);
      rows(makeRecords(letters));
      await Promise.resolve();
      expect(changes).toEqual(expected);
    }
  });

  it('knows a row by its place when a page puts a single new record there, and nothing else tells them apart', async () => {
    const rows = ko.observableArray(makeLetters('abc'));
    const changes = listen(new ArrayDataGridDataSource(rows));
    // One new record in the place of an old one counts as an update of key 1. Further down the old
    // one goes and a new one comes in at the end, so that counts as another row, with the key 3.
    rows.splice(1, 1, { name: 'x', place: 1 });
    await Promise.resolve();
    rows.splice(1, 1);
    rows.push({ name: 'x', place: 1 });
    await Promise.resolve();
    expect(changes).toEqual(['update 1@1', 'delete 1@1', 'insert 3@2']);
  });
});

describe('a grid source over a collection', () => {
  async function makeSource(count = 60) {
    const server = new RecordServer(makeRows(count));
    // With 25 records for each request, the rows from 25 on need a second one.
    const collection = new Collection(null, { url: RECORDS_URL, fetchSize: 25 });
    return { server, collection, source: new CollectionDataGridDataSource(collection, { rowHeader: 'id' }) };
  }

  it('gives headers with the cells that they belong to, whatever the order of the answers', async () => {
    const { server, source } = await makeSource();
    expect([source.getCount('row'), source.getCount('column')]).toEqual([-1, -1]);
    // From here on the server holds its answers back as functions, and the test decides when they
    // go out.
    server.waiting = [];
    const first = fetchCells(source, makeRanges(0, 2));
    const headers = [fetchHeaders(source, 'column'), fetchHeaders(source, 'row', 25, 2)];
    const second = fetchCells(source, makeRanges(25, 2));
    // Two held answers are enough for the four askings: headers need none of their own and come
    // with the cells.
    await vi.waitUntil(() => server.waiting?.length === 2);
    server.waiting[0]();
    expect(write(await first)).toBe('row 1 row 2');
    server.waiting[1]();
    expect(write(await second)).toBe('row 26 row 27');
    expect((await Promise.all(headers)).map(writeHeaders)).toEqual(['name', '26 27']);
    expect([source.getCount('row'), source.getCountPrecision('row')]).toEqual([60, 'exact']);
  });

  it('finds rows by position and key', async () => {
    const { source } = await makeSource();
    expect(await source.keys({ row: 30, column: 0 })).toEqual({ row: 31, column: 'name' });
    expect(await source.keys({ row: 60, column: 0 })).toEqual({ row: null, column: null });
    expect(await source.indexes({ row: 58, column: 'name' })).toEqual({ row: 57, column: 0 });
    expect(await source.indexes({ row: 'none', column: 'x' })).toEqual({ row: -1, column: -1 });
  });

  it('tells all that wait of a failure', async () => {
    const { server, source } = await makeSource();
    const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    server.status = 500;
    // Headers wait for the cells, so a failed request has to reject them as well, or a grid would
    // wait without end.
    const waiting = [
      fetchHeaders(source, 'column'),
      fetchHeaders(source, 'row'),
      fetchCells(source, makeRanges(0, 5)),
    ];
    const results = await Promise.allSettled(waiting);
    expect(results.map(({ status }) => status)).toEqual(['rejected', 'rejected', 'rejected']);
    log.mockRestore();
  });

  it('sorts, moves and changes with the collection', async () => {
    const collection = new Collection(makeLetters('bca').map((row) => ({ id: row.name, ...row })));
    const source = new CollectionDataGridDataSource(collection, { columns: ['name'] });
    const changes = listen(source);
    source.sort({ key: 'name', direction: 'ascending' });
    expect([await readCells(source), changes]).toEqual(['a b c', []]);
    const move = (key: string, reference: string | null) =>
      new Promise((success, error) => source.move(key, reference, null, { success, error }));
    // Without a comparator the collection keeps the order that the moves give it.
    collection.comparator = null;
    // From a b c, a goes before c to index 1, counted without a itself. Then b goes from 0 to the
    // end at 2.
    await move('a', 'c');
    await move('b', null);
    await move('c', 'c');
    await expect(move('x', 'a')).rejects.toThrow();
    expect(await readCells(source)).toBe('a c b');
    (collection.get('a') as Model).set('name', 'A');
    collection.reset();
    expect(changes).toEqual(
      ['delete a@0', 'insert a@1', 'delete b@0', 'insert b@2', 'delete c@1', 'insert c@1'].concat([
        'update a@0',
        'reset',
      ]),
    );
  });
});

describe('a paged grid source', () => {
  function makePaged() {
    const rows = new ArrayDataGridDataSource(makeRows(35), { rowHeader: 'id' });
    return { rows, source: new PagingDataGridDataSource(rows) };
  }

  it('shows the rows of a page, counted from 0', async () => {
    const { source } = makePaged();
    expect(await readCells(source)).toBe('');
    const changes = listen(source);
    // Pages count from 0, so page 3 has the rows from 30 on, and 5 of them are left. The page may
    // also come as text.
    await source.setPage('3', { pageSize: 10 });
    // The paged source needs other rows from below than the grid asks for here, and must not write
    // that into the ranges of the grid.
    const ranges = makeRanges(0, 25);
    const cells = await fetchCells(source, ranges);
    expect([write(cells), ranges[0]]).toEqual([
      'row 31 row 32 row 33 row 34 row 35',
      { axis: 'row', start: 0, count: 25 },
    ]);
    // A smaller fetch in between must not narrow the headers and the indexes that follow.
    await fetchCells(source, makeRanges(1, 2));
    expect(writeHeaders(await fetchHeaders(source, 'row'))).toBe('31 32 33 34 35');
    expect([source.getStartItemIndex(), source.getEndItemIndex(), source.getCount('row')]).toEqual([
      30, 34, 5,
    ]);
    // The key 31 is the position in the whole list, while the header of that row reads 32.
    expect(await source.keys({ row: 1, column: 0 })).toEqual({ row: 31, column: 'name' });
    expect(await source.indexes({ row: 3, column: 'name' })).toEqual({ row: -1, column: 0 });
    expect(changes).toEqual(['sync']);
  });

  it('leads the changes of the rows to the grid or to the paging control', async () => {
    const { rows, source } = makePaged();
    await source.setPage(1, { pageSize: 10 });
    const changes = listen(source);
    const [added, removed, paged] = [vi.fn(), vi.fn(), vi.fn()];
    source.on('add', added);
    source.on('remove', removed);
    source.on('page', paged);
    // Moving is told to the paging control, with indexes of the whole list, and adds nothing to
    // changes.
    rows.move(12, null);
    expect(removed).toHaveBeenCalledWith({ index: 12 });
    expect(added).toHaveBeenCalledWith({ index: 34 });
    // The page holds the rows 10 to 19. Row 3 is not on it and gets the index -1, row 13 becomes
    // 13 - 10 = 3.
    rows.handleEvent('change', { operation: 'update', keys: { row: 3 }, indexes: { row: 3, column: -1 } });
    rows.handleEvent('change', { operation: 'update', keys: { row: 13 }, indexes: { row: 13, column: -1 } });
    rows.handleEvent('change', { operation: 'refresh' });
    expect(changes).toEqual(['update 3@-1', 'update 13@3', 'sync']);
    expect(paged).toHaveBeenCalledWith({ page: 0, previousPage: 1 });
  });

  it('has the page read again where it stands when other rows move those on it', async () => {
    const rows = ko.observableArray(makeRows(13));
    const source = new PagingDataGridDataSource(new ArrayDataGridDataSource(rows));
    await source.setPage(1, { pageSize: 10 });
    const changes = listen(source);
    rows.shift();
    expect([changes, await readCells(source)]).toEqual([['reread'], '12row 12 13row 13']);
    rows.push({ id: 14, name: 'new' });
    expect([changes, await readCells(source)]).toEqual([['reread', 'reread'], '12row 12 13row 13 14new']);
  });

  it.each<[string, number, string]>([
    ['a page', 0, 'b c a d e'],
    ['the last page', 1, 'a b c e d'],
  ])('leaves a row that goes behind the last one of %s there', async (_, page, expected) => {
    const rows = ko.observableArray([...'abcde'].map((name) => ({ name })));
    const source = new PagingDataGridDataSource(new ArrayDataGridDataSource(rows));
    await source.setPage(page, { pageSize: 3 });
    const { row } = await source.keys({ row: 0, column: 0 });
    // No reference means behind the last row of the page, not of the list: on page 0 a goes behind
    // c and stays before d.
    await new Promise<void>((success, error) => source.move(row, null, 'before', { success, error }));
    expect(rows.peek().map(({ name }) => name)).toEqual(expected.split(' '));
  });

  it('lets people stay where they are when their page is filled up or grows', async () => {
    const { source } = makePaged();
    const changes = listen(source);
    // sync is told when the page begins elsewhere, reread when it begins at the same row, even
    // with 20 rows instead of 10.
    await source.setPage(1, { pageSize: 10 });
    await source.setPage(1);
    await source.setPage(0);
    await source.setPage(0, { pageSize: 20 });
    expect(changes).toEqual(['sync', 'reread', 'sync', 'reread']);
  });

  it('gives only the rows that were asked for last', async () => {
    const server = new RecordServer(makeRows(40));
    const collection = new Collection(null, { url: RECORDS_URL, fetchSize: 10 });
    const source = new PagingDataGridDataSource(new CollectionDataGridDataSource(collection));
    await source.setPage(0, { pageSize: 10 });
    server.waiting = [];
    const late = vi.fn();
    const turning = source.setPage(1);
    // The second asking below takes the place of this one, which then gets no answer.
    source.fetchCells(makeRanges(0, 10), { success: late });
    const cells = fetchCells(source, makeRanges(0, 10));
    await vi.waitUntil(() => server.waiting?.length);
    const { waiting } = server;
    server.waiting = undefined;
    for (const answer of waiting) answer();
    await turning;
    expect(write(await cells)).toMatch(/^11row 11 /);
    expect(late).not.toHaveBeenCalled();
  });
});

describe('a grid source over a tree', () => {
  const makeSource = (rowHeader?: string) => {
    const nodes = [
      {
        id: 'a',
        name: 'A',
        children: [
          { id: 'b', name: 'B' },
          { id: 'c', name: 'C' },
        ],
      },
      { id: 'd', name: 'D' },
    ];
    return new FlattenedTreeDataGridDataSource(new JsonTreeDataSource(nodes), {
      columns: ['name'],
      rowHeader,
    });
  };

  it('tells of the rows below an expanded one', async () => {
    const source = makeSource('id');
    const headers = fetchHeaders(source, 'row');
    expect([await readCells(source), writeHeaders(await headers)]).toEqual(['A D', 'a d']);
    const changes: GridChange[] = [];
    source.on('change', (change) => changes.push(change));
    const expanded = vi.fn();
    source.on('expand', expanded);
    source.expand('a');
    await whenReady();
    expect(changes[0]).toMatchObject({
      operation: 'insert',
      keys: [{ row: 'b' }, { row: 'c' }],
      indexes: [
        { row: 1, column: -1 },
        { row: 2, column: -1 },
      ],
    });
    // The insertion brings the cells and headers of the new rows with it, so they can be shown
    // without being asked for.
    expect([write(changes[0].result as CellSet), writeHeaders(changes[0].header as HeaderSet)]).toEqual([
      'B C',
      'b c',
    ]);
    expect(expanded).toHaveBeenCalledWith({ rowKey: 'a' });
    expect(await source.keys({ row: 1, column: 0 })).toEqual({ row: 'b', column: 'name' });
    expect(await source.keys({ row: 4, column: 1 })).toEqual({ row: null, column: null });
    source.collapse('a');
    await whenReady();
    expect(changes[1]).toMatchObject({ operation: 'delete', keys: [{ row: 'b' }, { row: 'c' }] });
  });

  it('sorts the tree', async () => {
    const source = makeSource();
    await new Promise<void>((success) => source.sort({ key: 'name', direction: 'descending' }, { success }));
    // a is shut, so just the two roots show their new order.
    expect(await readCells(source)).toBe('D A');
    expect(writeHeaders(await fetchHeaders(source, 'column'))).toBe('named');
  });
});
