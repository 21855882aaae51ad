/*
 * Checks the parts of the grid that calculate without a page: sizes and positions along an axis,
 * scrolling through very tall content, ranges that follow inserted and deleted rows, and the
 * targets of filling and dropping. Each part is called directly with small numbers, so a failure
 * here points to the calculation and not to the browser.
 */
import { expect, it } from 'vitest';
import { AxisSizes } from '../engine/axis-sizes';
import { ScrollSpace } from '../engine/scroll-space';
import { getPosition } from '../features/drag-and-drop';
import { getFillTarget } from '../features/flood-fill';
import { cut, follow, type Rectangle } from '../features/selection-ranges';

// Makes 400 random changes both to `AxisSizes` and to a plain array of sizes, and compares the two
// after each one. The plain array is slow but simple enough to be taken as the truth.
it('knows where rows stand that have sizes of their own, as they come and go', () => {
  const sizes = new AxisSizes(20);
  const plain: number[] = new Array(200).fill(20);
  let seed = 5;
  const pick = (count: number) => {
    // A fixed seed gives the same sequence on every run, so a failure can be repeated. The first
    // value is 5 * 48271 = 241355, which picks index 5 of 150. The products stay far below 2^53
    // and are therefore exact.
    seed = (seed * 48271) % 2147483647;
    return seed % count;
  };
  const sum = (end: number) => plain.slice(0, end).reduce((total, size) => total + size, 0);
  for (let i = 0; i < 400; i++) {
    const [index, kind] = [pick(150), pick(4)];
    if (kind === 0) {
      sizes.insert(index, 2);
      plain.splice(index, 0, 20, 20);
    } else if (kind === 1) {
      sizes.remove(index, 2);
      plain.splice(index, 2);
    } else {
      const size = 10 * (1 + pick(5));
      sizes.setSize(index, size);
      plain[index] = size;
    }
    const place = pick(150);
    const start = sizes.getStart(place);
    expect([start, sizes.getSize(place)]).toEqual([sum(place), plain[place]]);
    // A row owns its first pixel but not the one after its last: with a start of 100 and a size of
    // 30, 100 and 129 belong to it, and 130 to the next.
    const ends = [start, start + plain[place] - 1, start + plain[place]];
    expect(ends.map((end) => sizes.getIndexAt(end))).toEqual([place, place, place + 1]);
  }
});

it('leads through content that is taller than the way', () => {
  const space = new ScrollSpace(10_000);
  space.setSizes(1_000_000, 100);
  // Small steps are exact, and both ends are reached.
  const offset = space.lead(500_000);
  expect([space.follow(offset), space.follow(offset + 30)]).toEqual([500_000, 500_030]);
  // The way ends at 10,000 - 100 = 9900, the content at 1,000,000 - 100 = 999,900.
  expect([space.follow(9900), space.follow(0)]).toEqual([999_900, 0]);
  // Whoever goes on in small steps gets to the end with the way.
  space.lead(999_000);
  // With `true`, the offset is put back in proportion: 999,000 / 999,900 * 9900 is about 9891.
  const last = space.lead(999_000, true);
  expect([space.follow(last), last]).toEqual([999_000, 9891]);
});

type Place = { row: number; column: number };
const range = (startIndex: Place, endIndex: Place) => ({ startIndex, endIndex });
/**
 * An end of -1 stands for the last column, whichever that is.
 */
const ROWS = range({ row: 4, column: 0 }, { row: 6, column: -1 });

it.each<['insert' | 'delete', number, [number, number] | null]>([
  ['delete', 4, [4, 5]],
  ['delete', 6, [4, 5]],
  ['delete', 2, [3, 5]],
  ['delete', 7, [4, 6]],
  ['insert', 4, [5, 7]],
  ['insert', 6, [4, 7]],
  ['insert', 7, [4, 6]],
])('keeps a selection of rows 4 to 6 on them: %s at %i', (operation, index, rows) => {
  const [followed] = follow([ROWS], 'row', operation, index);
  expect([followed.startIndex.row, followed.endIndex?.row]).toEqual(rows);
  // A range whose only row is deleted disappears, whereas one over all rows of a column stays as
  // it is.
  const single = range({ row: index, column: 0 }, { row: index, column: 0 });
  expect(follow([single], 'row', 'delete', index)).toEqual([]);
  const column = range({ row: 0, column: 2 }, { row: -1, column: 2 });
  expect(follow([column], 'row', operation, index)).toEqual([column]);
});

it('cuts a hole into a rectangle', () => {
  const whole: Rectangle = { rows: [0, 3], columns: [0, 3] };
  // The hole reaches beyond column 3, so no piece is left on its right. The rows above and below
  // keep their full width.
  const pieces = cut(whole, { rows: [1, 1], columns: [1, 9] });
  expect(pieces).toEqual([
    { rows: [0, 0], columns: [0, 3] },
    { rows: [1, 1], columns: [0, 0] },
    { rows: [2, 3], columns: [0, 3] },
  ]);
  expect(cut(whole, { rows: [4, 9], columns: [0, 9] })).toEqual([whole]);
});

// At row 3, column 0, the pointer is two rows above but only one column beside the source, so the
// fill goes upwards. Inside the source there is nothing to fill.
it.each<[number, number, Rectangle | undefined]>([
  [9, 2, { rows: [8, 9], columns: [1, 2] }],
  [3, 0, { rows: [3, 4], columns: [1, 2] }],
  [6, 5, { rows: [5, 7], columns: [3, 5] }],
  [5, 0, { rows: [5, 7], columns: [0, 0] }],
  [6, 2, undefined],
])('fills from rows 5 to 7 as far as row %i, column %i', (row, column, target) => {
  expect(getFillTarget({ rows: [5, 7], columns: [1, 2] }, { row, column })).toEqual(target);
});

// Only a parent can take something inside, in the middle of its height; other rows are split near
// the middle into before and after.
it.each<[number, string, string]>([
  [0.24, 'before', 'before'],
  [0.25, 'before', 'inside'],
  [0.4, 'before', 'inside'],
  [0.41, 'after', 'inside'],
  [0.76, 'after', 'after'],
])('drops at %f of a row %s it, and of a parent %s it', (place, position, ofParent) => {
  expect([getPosition(place, false), getPosition(place, true)]).toEqual([position, ofParent]);
});
