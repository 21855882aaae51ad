/*
 * Tests functions of the table that need neither an element nor a page: sharing out column widths,
 * reading a value by its path, hashing row keys, and converting between key sets and ranges. Most
 * run from lists of input and expected result, so a new case is one more line. The conversion test
 * goes both ways through one pair of places, which stands in for the order of rows and columns.
 */
import { expect, it } from 'vitest';
import { KeySetImpl } from 'zqs/zqkeyset';
import { hashKey } from '../columns/cell-ids';
import { getValueAt } from '../columns/property-path';
import { type ColumnNeed, shareWidth } from '../layout/column-widths';
import { type Places, toRanges, toSelected } from '../selection/selection-ranges';

/**
 * By default the longest word takes half the width of the content, so need(400) can shrink to 200
 * by wrapping. No limits apply unless a case sets them.
 */
const need = (content: number, others: Partial<ColumnNeed> = {}): ColumnNeed => ({
  content,
  word: content / 2,
  min: 0,
  max: Number.POSITIVE_INFINITY,
  ...others,
});

// Where texts wrap, 400 and 100 in a room of 300 become 200 and 100. In a room of 200 even the
// words, 200 and 50, do not fit, so the full widths stay. Three equal columns in 100 give 33, 34
// and 33: whole pixels that still add up to the room.
it.each([
  ['the room is given out in proportion', [need(100), need(200)], 600, [200, 400]],
  ['a column at its limit leaves the rest to others', [need(100, { max: 120 }), need(100)], 600, [120, 480]],
  ['what is fixed stays', [need(100, { fixed: 50 }), need(100)], 600, [50, 550]],
  ['long texts take several lines first', [need(400), need(100)], 300, [200, 100]],
  ['with too little room the table scrolls', [need(400), need(100)], 200, [400, 100]],
  ['a minimum counts more than a maximum', [need(100, { min: 300, max: 200 }), need(100)], 400, [300, 100]],
  ['columns without content are equal', [need(0), need(0), need(0)], 100, [33, 34, 33]],
])('%s', (_, needs, room, widths) => expect(shareWidth(needs, room)).toEqual(widths));

// A step that is missing does not end the search: for 'a.b' the value of b is read from the record
// itself. A key that contains the dot is found as a whole, and a null record comes back as null.
it.each([
  [{ a: { b: 1 } }, 'a.b', 1],
  [{ lines: [{ text: 'x' }, { text: 'y' }] }, 'lines[1].text', 'y'],
  [{ lines: [] }, 'lines[9].text', undefined],
  [{ b: 2 }, 'a.b', 2],
  [{ 'x.y': 3 }, 'x.y', 3],
  [null, 'a', null],
])('reads %o at %s', (record, path, value) => expect(getValueAt(record, path)).toBe(value));

it('tells cells apart by the whole key of their row', () => {
  // The hash is 31 times the last value plus the next character code, in signed 32 bits: 'abc'
  // gives (97 * 31 + 98) * 31 + 99 = 96354, and longer keys wrap to negative numbers. A number is
  // hashed as its digits, so 1 gives 49.
  expect([hashKey('abc'), hashKey(1), hashKey('abcdef'), hashKey(12345678)]).toEqual([
    96354, 49, -1424385949, -1861353340,
  ]);
  expect(hashKey({ hall: 1, place: 2 })).not.toBe(hashKey({ hall: 1, place: 3 }));
});

it('turns selections into ranges and back', () => {
  // A key that is not in the list has the index -1, which is how row 99 ends up as a range with
  // keys but no indexes.
  const toPlaces = (keys: unknown[]): Places => ({
    indexOf: (key) => keys.indexOf(key),
    keyAt: (index) => keys[index],
  });
  const places = { row: toPlaces([0, 10, 20, 30]), column: toPlaces(['a', 'b']) };
  const selected = { row: new KeySetImpl([10, 99]), column: new KeySetImpl(['a']) };
  const ranges = toRanges(selected, places);
  expect([...ranges]).toEqual([
    { startKey: { row: 10 }, endKey: { row: 10 }, startIndex: { row: 1 }, endIndex: { row: 1 } },
    { startKey: { row: 99 }, endKey: { row: 99 } },
  ]);
  expect(toSelected(ranges, places).row).toEqual(selected.row);
  // The ends may come in either order: 3 to 1 covers the indexes 1, 2 and 3, thus the keys 10, 20
  // and 30.
  const byIndex = [{ startIndex: { row: 3 }, endIndex: { row: 1 } }];
  expect(toSelected(byIndex, places).row).toEqual(new KeySetImpl([10, 20, 30]));
  // An inverted list names what is not selected, so the result is a set of all keys except 0.
  const allButOne = Object.assign([{ startKey: { row: 0 } }], { inverted: true });
  const { row } = toSelected(allButOne, places);
  expect([row.isAddAll(), row.has(0), row.has(10)]).toEqual([true, false, true]);
});
