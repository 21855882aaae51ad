/*
 * Runs both grid data sources over array data providers and checks what a grid would get from
 * them. The helper read asks for headers and cells together and notes the order of the answers,
 * while listen turns change events into short texts that a test can compare as a list. Tests
 * change an observable array and then await null, which lets the events through before the check.
 * Where a case needs a provider that cannot count, has no capabilities or changes at a certain
 * moment, a spy on the real provider brings it about.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { DataGridProviderDataGridDataSource } from 'zqs/zqdatagridproviderdatagriddatasource';
import { type DataProvider, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { DataProviderDataGridDataSource } from 'zqs/zqdataproviderdatagriddatasource';
import { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
import type {
  AxisRange,
  CellSet,
  DataGridDataSource,
  GridAxis,
  GridChange,
  HeaderSet,
} from 'zqs/zqgriddatasource';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';

interface Row {
  id: number;
  name: string;
}

/**
 * The id equals the first position, so with id as the key attribute a row's key tells where it
 * started.
 */
const makeRows = (count: number): Row[] =>
  Array.from({ length: count }, (_, id) => ({ id, name: `row ${id}` }));

/** Reads a block as a grid does: the headers together with the cells. */
async function read(source: DataGridDataSource, start: number, count: number, columnStart = 0, columns = 10) {
  const [rowRange, columnRange] = [
    { axis: 'row', start, count },
    { axis: 'column', start: columnStart, count: columns },
  ] satisfies AxisRange[];
  const answers: string[] = [];
  const fetchHeaders = (range: AxisRange) =>
    new Promise<(HeaderSet | null)[]>((resolve, error) => {
      const success = (headers: HeaderSet | null, answered: AxisRange, endHeaders: HeaderSet | null) => {
        // The source has to hand back the very range object it was given, not an equal one.
        expect(answered).toBe(range);
        answers.push(range.axis);
        resolve([headers, endHeaders]);
      };
      source.fetchHeaders(range, { success, error });
    });
  // Not awaited yet: a source may answer headers from the fetch of cells below, and waiting here
  // would then never end.
  const headers = Promise.all([fetchHeaders(rowRange), fetchHeaders(columnRange)]);
  const cells = await new Promise<CellSet>((resolve, error) => {
    const success = (set: CellSet) => {
      answers.push('cells');
      resolve(set);
    };
    source.fetchCells([rowRange, columnRange], { success, error });
  });
  const [[rowHeaders, rowEndHeaders], [columnHeaders]] = await headers;
  return { cells, rowHeaders, rowEndHeaders, columnHeaders, answers };
}

function listen(source: DataGridDataSource): string[] {
  const changes: string[] = [];
  source.on('change', ({ operation, indexes = [], result }: GridChange) => {
    // The indexes may be one or a list, and a change without them, such as a reread, becomes just
    // its operation.
    const rows = [indexes].flat().map(({ row }) => row);
    const texts = result && rows.map((row) => result.getData({ row, column: 1 })?.data);
    changes.push([operation, ...rows, ...(texts ?? [])].join(' '));
  });
  return changes;
}

const iterating = (provider: ArrayDataProvider<unknown, Row>) => {
  // With null for every feature, the source finds no sign that the provider can fetch by offset.
  vi.spyOn(provider, 'getCapability').mockReturnValue(null);
  return provider;
};

it.each([
  ['of random access', (provider: ArrayDataProvider<unknown, Row>) => provider],
  ['that can only iterate', iterating],
])('shows the rows of a provider %s', async (_, prepare) => {
  const provider = prepare(new ArrayDataProvider<unknown, Row>(makeRows(50), { keyAttributes: 'id' }));
  const source = new DataProviderDataGridDataSource(provider as DataProvider);
  expect(source.getCount('row')).toBe(-1);
  // Rows 40 to 59 and columns from 1 on are wanted, but there are 50 rows and two attributes, so
  // 10 rows and 1 column come back. Coming up short also tells the source the total.
  const first = await read(source, 40, 20, 1);
  expect(first.answers).toEqual(['column', 'row', 'cells']);
  const count = (axis: GridAxis) => first.cells.getCount(axis);
  expect([count('row'), count('column'), source.getCount('row')]).toEqual([10, 1, 50]);
  expect(first.cells.getData({ row: 49, column: 1 })?.data).toBe('row 49');
  expect(first.cells.getMetadata({ row: 49, column: 1 })?.keys).toEqual({ row: 49, column: 'name' });
  expect([first.rowHeaders, first.columnHeaders?.getData(1)]).toEqual([null, 'name']);

  source.sort({ key: 'id', direction: 'descending' });
  const sorted = await read(source, 0, 3);
  expect(sorted.columnHeaders?.getMetadata(0)).toEqual({ key: 'id', sortDirection: 'descending' });
  // In descending order the ids begin 49, 48, 47, so the key read at row 2 has to lead back to row
  // 2.
  expect(
    await source.indexes({ row: sorted.cells.getMetadata({ row: 2, column: 0 })?.keys.row, column: 'id' }),
  ).toEqual({ row: 2, column: 0 });
});

it('tells which rows have come, gone or changed, and asks to read again where only that tells', async () => {
  const rows = ko.observableArray(makeRows(20));
  const source = new DataProviderDataGridDataSource(
    new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' }) as DataProvider,
  );
  await read(source, 0, 20);
  const changes = listen(source);
  // The three changes run before the source hears of them, and it gets their sum. Ids 0, 1, 2
  // become 0, 1, 90, 91, 2, then 0 goes and 1 is replaced under its key. So row 0 is deleted by
  // its old position, while the insertions at 1 and 2 and the update at 0 go by the new ones.
  rows.splice(2, 0, { id: 90, name: 'a' }, { id: 91, name: 'b' });
  rows.splice(0, 1);
  rows.splice(0, 1, { id: 1, name: 'new' });
  await null;
  expect(changes).toEqual(['delete 0', 'insert 1 2 a b', 'update 0 new']);
  // 20 rows, two more and one less.
  expect(source.getCount('row')).toBe(21);
  source.sort({ key: 'name', direction: 'ascending' });
  await read(source, 0, 20);
  // Emptied in place, because the listener goes on writing to this same array.
  changes.length = 0;
  rows.splice(5, 1);
  // Waiting between the two changes keeps them apart as two events. Under the sort the removal
  // still has a position to tell, while the addition comes as a reread.
  await null;
  rows.push({ id: 99, name: 'z' });
  await null;
  expect(changes[0]).toMatch(/^delete \d+$/);
  expect(changes[1]).toBe('reread');
  source.Destroy();
  rows.pop();
  await null;
  // Still two: the row taken away after Destroy must not be announced.
  expect(changes).toHaveLength(2);
});

it('keeps all rows that pass a filter when one goes that did not', async () => {
  const rows = ko.observableArray(makeRows(60));
  const filter = new FilteringDataProviderView(new ArrayDataProvider<unknown, Row>(rows));
  // Of the names "row 0" to "row 59", those ending in 5 are 5, 15, 25, 35, 45 and 55, which makes
  // six.
  filter.setFilterCriterion({ op: '$ew', attribute: 'name', value: '5' });
  const source = new DataProviderDataGridDataSource(filter as DataProvider);
  await read(source, 0, 3);
  const changes = listen(source);
  // Row 1 does not pass the filter, so the six have to remain after its removal.
  rows.splice(1, 1);
  await null;
  expect(changes).toEqual(['reread']);
  await read(source, 0, 3);
  expect([source.getCountPrecision('row'), source.getCount('row')]).toEqual(['exact', 6]);
});

it('keeps the rows although nobody can count them', async () => {
  const provider = new ArrayDataProvider<unknown, Row>(makeRows(5), { keyAttributes: 'id' });
  // With no total to be had, the count of 5 has to follow from asking for 10 rows and getting 5.
  vi.spyOn(provider, 'getTotalSize').mockRejectedValue(new Error('no total'));
  const source = new DataProviderDataGridDataSource(provider as DataProvider);
  const { cells } = await read(source, 0, 10);
  expect([cells.getCount('row'), source.getCount('row')]).toEqual([5, 5]);
});

it.each([
  ['a data provider', (provider: DataProvider) => new DataProviderDataGridDataSource(provider)],
  [
    'a data grid provider',
    (provider: DataProvider) => new DataGridProviderDataGridDataSource(new RowDataGridProvider(provider)),
  ],
])('knows about how many rows %s has when they change while it counts', async (_, makeSource) => {
  const rows = ko.observableArray(makeRows(50));
  const provider = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
  const source = makeSource(provider as DataProvider);
  await read(source, 0, 5);
  // The refresh makes the source forget its total, so that the next read counts anew and meets the
  // spy below.
  provider.dispatchEvent(new DataProviderRefreshEvent());
  await null;
  // Just one count is replaced. It removes a row while it runs and still answers 50, which may
  // then count only as an estimate. The read after that reaches the real method and gets 49.
  vi.spyOn(provider, 'getTotalSize').mockImplementationOnce(async () => {
    rows.shift();
    return 50;
  });
  await read(source, 0, 5);
  expect([source.getCountPrecision('row'), source.getCount('row')]).toEqual(['estimate', 50]);
  await read(source, 0, 5);
  expect([source.getCountPrecision('row'), source.getCount('row')]).toEqual(['exact', 49]);
});

it('gives the rows and columns of a data grid provider keys that go with them', async () => {
  const rows = ko.observableArray(makeRows(10));
  // With id in the row header, name is the sole column of the body and has index 0.
  const provider = new RowDataGridProvider(
    new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' }),
    {
      columns: { rowHeader: ['id'] },
      columnHeaders: { column: [{ data: 'All', children: [{ data: 'name' }] }] } as never,
      headerLabels: { column: ['Group', 'Column'] },
    },
  );
  const source = new DataGridProviderDataGridDataSource(provider);
  const { cells, rowHeaders, columnHeaders } = await read(source, 2, 4);
  expect(cells.getMetadata({ row: 3, column: 0 })?.keys.row).toBe(3);
  expect(rowHeaders?.getMetadata(3, 0)?.key).toBe(3);
  const columnKey = cells.getMetadata({ row: 3, column: 0 })?.keys.column;
  expect(source.indexes({ row: 3, column: columnKey })).toEqual({ row: 3, column: 0 });
  expect(columnHeaders?.getLevelCount()).toBe(columnHeaders?.getMetadata(0, 1)?.key === columnKey ? 2 : 1);
  const changes = listen(source);
  rows.shift();
  await null;
  // Key 3 moves from row 3 to row 2 without another read, and the column's key stays where it was.
  expect([changes, source.indexes({ row: 3, column: columnKey })]).toEqual([
    ['delete 0'],
    { row: 2, column: 0 },
  ]);
});
