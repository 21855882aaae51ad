/*
 * Puts small sets of records into cubes and compares what comes out, written as text, with results
 * worked out by hand. A layout says which attributes and measures stand on which axis, the cube
 * groups the records by them, and write makes one line of text for each row. Other tests look at
 * how pins choose a page, how keys are made and how a grid reads a cube.
 */
import { expect, it } from 'vitest';
import {
  type Aggregation,
  type Cube,
  CubeAggType,
  type CubeDataValue,
  CubeKeys,
  type CubeLayout,
  type CubeValues,
  DataColumnCube,
  DataValueAttributeCube,
} from 'zqs/zqcube';
import { CubeDataGridDataSource } from 'zqs/zqcubedatagriddatasource';
import type { AxisRange, CellSet, HeaderSet } from 'zqs/zqdatasource-common';

/**
 * The first and the last record share site, line and year, so they fall into one cell: units 10
 * and 40, scrap 1 and 5. Linz has no scrap, which gives cells without a value.
 */
const ROWS = [
  { site: 'Graz', line: 1, year: 2023, units: 10, scrap: 1 },
  { site: 'Linz', line: 1, year: 2023, units: 20 },
  { site: 'Graz', line: 2, year: 2024, units: 30, scrap: 3 },
  { site: 'Graz', line: 1, year: 2023, units: 40, scrap: 5 },
];

const level = (attribute: string) => ({ attribute });
const MEASURES = { attribute: 'measure', isDataValue: true };

/** Writes the rows of a cube, with "–" for cells without a value. */
function write(cube: Cube): string[] {
  const [columns, rows] = cube.getAxes();
  const all = (count: number) => ({ start: 0, count });
  const lists = cube.getValues([all(columns.getExtent()), all(rows.getExtent())]) as CubeDataValue[][];
  return Array.from({ length: rows.getExtent() }, (_, row) =>
    lists.map((list) => list[row].getValue() ?? '–').join(' '),
  );
}

it('sums up what has the same place on all axes', () => {
  const layout: CubeLayout[] = [
    { axis: 0, levels: [level('year'), MEASURES] },
    { axis: 1, levels: [level('site'), level('line')] },
  ];
  const cube = new DataValueAttributeCube(ROWS, layout, [
    { attribute: 'units', label: 'Units' },
    { attribute: 'scrap', aggregation: CubeAggType.MAX },
  ]);
  // Graz 1, Graz 2 and Linz 1, by units and scrap of 2023 and units and scrap of 2024.
  expect(write(cube)).toEqual(['50 5 – –', '– – 30 3', '20 – – –']);
  // A plain number asks for one place and gives a list of one, even at 9 on an axis with four
  // columns.
  expect(cube.getValues([9, { start: 2, count: 9 }])).toHaveLength(1);
  expect(((cube.getValues([0, 0]) as CubeValues[][])[0][0] as CubeDataValue).rows).toEqual([
    ROWS[0],
    ROWS[3],
  ]);
  const [years] = cube.getAxes();
  // 2023 takes columns 0 and 1, one for each measure, so 2024 starts at 2.
  expect(years.root.GetChild({ year: 2024 })?.start).toBe(2);
  expect(years.root.GetChild({ year: 0 })).toBeNull();
});

it('takes the names of measures from the rows', () => {
  // Units gets the amounts 1 and 3, whose average is 2, where a sum would give 4. Scrap has the
  // single amount 2.
  const rows = ['units', 'scrap', 'units'].map((measure, i) => ({ measure, amount: i + 1, site: 'Graz' }));
  const layout = [
    { axis: 0, levels: [MEASURES] },
    { axis: 1, levels: [level('site')] },
  ];
  const aggregations = [{ value: 'units', aggregation: CubeAggType.AVERAGE }];
  expect(write(new DataColumnCube(rows, layout, { valueAttribute: 'amount', aggregations }))).toEqual([
    '2 2',
  ]);
});

// The values are 2, 9 and 1 with the mean 4, so the squares of the distances are 4, 25 and 9.
// Their sum 38 is divided by the count 3, not by 2. The callback gets no value at first, starts
// from 1 by its default and comes to 1 * 2 * 9 * 1 = 18.
it.each<[string, Aggregation, number]>([
  ['a sum', {}, 12],
  ['an average', { aggregation: 'average' }, 4],
  ['a count', { aggregation: 'count' }, 3],
  ['the least', { aggregation: 'min' }, 1],
  ['the greatest', { aggregation: 'max' }, 9],
  ['the first', { aggregation: 'first' }, 2],
  ['the last', { aggregation: 'last' }, 1],
  ['the variance', { aggregation: 'variance' }, 38 / 3],
  ['the standard deviation', { aggregation: 'stddev' }, Math.sqrt(38 / 3)],
  ['what a callback gives', { aggregation: 'custom', callback: (value = 1, number) => value * number }, 18],
])('puts numbers together to %s', (_, defaultAggregation, result) => {
  const rows = [2, 9, 1].map((value) => ({ value, measure: 'x' }));
  const options = { valueAttribute: 'value', defaultAggregation };
  const cube = new DataColumnCube(rows, [{ axis: 0, levels: [MEASURES] }], options);
  expect(Number(write(cube)[0])).toBeCloseTo(result);
});

it('shows one page at a time, which has only what belongs to it', () => {
  const layout = [
    { axis: 3, levels: [MEASURES] },
    { axis: 2, levels: [level('site')] },
    { axis: 0, levels: [level('line')] },
  ];
  const cube = new DataValueAttributeCube(ROWS, layout, [{ attribute: 'units' }, { attribute: 'scrap' }]);
  expect(write(cube)).toEqual(['50 30']);
  cube.setPin(3, 1);
  expect(write(cube)).toEqual(['6 3']);
  // Site 1 is Linz, which has no scrap, so the page has no columns at all rather than columns with
  // empty cells.
  cube.setPin(2, 1);
  expect(write(cube)).toEqual(['']);
  cube.setPin(3, 0);
  expect(write(cube)).toEqual(['20']);
});

it('makes the same key of the same values', () => {
  const keys = new CubeKeys();
  keys.UpdateKeys('site', 'Graz');
  expect(keys.GetHashCodes()).toEqual([{ key: '{"site":"Graz"}' }]);
  keys.AddDataValue('units', 5);
  // Assigning this name to a plain object makes no property of it, so the key has to be put
  // together in a way that keeps it.
  keys.AddDataValue('__proto__');
  expect(keys.GetHashCodes()).toEqual([
    { key: '{"site":"Graz","units":"units"}', dataValue: 'units', value: 5 },
    { key: '{"site":"Graz","__proto__":"__proto__"}', dataValue: '__proto__', value: undefined },
  ]);
});

it('feeds a data grid, with headers on several levels', () => {
  const layout = [
    { axis: 0, levels: [level('site'), MEASURES] },
    { axis: 1, levels: [level('line')] },
  ];
  const source = new CubeDataGridDataSource(
    new DataValueAttributeCube(ROWS, layout, [
      { attribute: 'units', label: 'Units' },
      { attribute: 'scrap' },
    ]),
  );
  // The range of rows runs past the end: of the two lines, row 1 alone is left, hence the counts 1
  // and 2 below.
  const ranges: AxisRange[] = [
    { axis: 'row', start: 1, count: 5 },
    { axis: 'column', start: 0, count: 2 },
  ];
  let cells: CellSet | undefined;
  let headers: HeaderSet | undefined;
  source.fetchCells(ranges, { success: (answer) => (cells = answer) });
  source.fetchHeaders(ranges[1], { success: (answer) => (headers = answer) });
  expect([cells?.getCount('row'), cells?.getCount('column')]).toEqual([1, 2]);
  expect(cells?.getData({ row: 1, column: 1 })).toEqual({ data: 3 });
  expect([headers?.getData(0, 0), headers?.getExtent(0, 0), headers?.getData(0, 1)]).toEqual([
    'Graz',
    2,
    'Units',
  ]);
  const keys = source.keys({ row: 1, column: 1 });
  expect(cells?.getMetadata({ row: 1, column: 1 })).toEqual({ keys });
  expect([headers?.getMetadata(1, 1)?.key, source.indexes(keys)]).toEqual([
    keys.column,
    { row: 1, column: 1 },
  ]);
});
