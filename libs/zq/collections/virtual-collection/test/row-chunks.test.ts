/*
 * Checks what divideRows carries over from one division of rows to the next. The tests start from
 * 250 rows in chunks of 100, 100 and 50, and hand the chunks of one call to the next as the
 * previous ones. What counts is which chunk objects come back, which ids the rows keep and whether
 * their order holds.
 */
import { describe, expect, it } from 'vitest';
import { divideRows, type ReadRow, type RowChunk } from 'zqs/zqvcollection';

const makeRow = (key: number) => ({ key, data: {}, metadata: {} }) as unknown as ReadRow;
/**
 * Made once and shared, since a chunk counts as unchanged only while it holds the very same row
 * objects.
 */
const all = Array.from({ length: 400 }, (_, key) => makeRow(key));
const getKeys = (chunks: RowChunk[]) => chunks.flatMap(({ rows }) => rows.map(({ key }) => key));

/** The id of the chunk that each row is in. */
function getHomes(chunks: RowChunk[]): Map<unknown, number> {
  return new Map(chunks.flatMap(({ id, rows }) => rows.map(({ key }) => [key, id] as const)));
}

describe('dividing rows into chunks', () => {
  const first = divideRows(all.slice(0, 250), []);

  it.each([
    ['more at the end', all.slice(0, 275), 2],
    ['one at the top', [makeRow(900), ...all.slice(0, 250)], 3],
    ['one in the middle', [...all.slice(0, 130), makeRow(900), ...all.slice(130, 250)], 2],
    ['one gone', all.slice(0, 250).filter(({ key }) => key !== 120), 2],
    ['one changed', all.slice(0, 250).map((row) => (row.key === 120 ? makeRow(120) : row)), 2],
    ['nothing new', all.slice(0, 250), 3],
  ])('renders the others again as little as it can after %s', (_, rows, sameCount) => {
    const next = divideRows(rows, first);
    expect(getKeys(next)).toEqual(rows.map(({ key }) => key));
    // Compares by identity: 25 more rows at the end go into the chunk of 50, so only the two full
    // ones come back.
    expect(next.filter((chunk) => first.includes(chunk)).length).toBe(sameCount);
    const [homes, nextHomes] = [getHomes(first), getHomes(next)];
    // An element that moved into another chunk would be made anew, with all that was typed in it.
    for (const [key, id] of nextHomes) if (homes.has(key)) expect(id).toBe(homes.get(key));
  });

  it('makes no chunk for each of many rows that come at the top', () => {
    let rows = all.slice(0, 250);
    let chunks = first;
    for (let key = 1000; key < 1300; key++) {
      rows = [makeRow(key), ...rows];
      chunks = divideRows(rows, chunks);
    }
    // A chunk at the top takes rows until it has 100, so the 300 new ones add three chunks to the
    // first three.
    expect(chunks.length).toBeLessThan(8);
  });

  it('keeps all rows in their order, whatever happens to them', () => {
    let chunks = first;
    // Fixed, so that each run makes the same moves.
    let seed = 7;
    const random = (limit: number) => {
      seed = (seed * 16807) % 2147483647;
      return seed % limit;
    };
    for (let round = 0; round < 200; round++) {
      const rows = chunks.flatMap((chunk) => [...chunk.rows]);
      // The first row taken out may return elsewhere and split a chunk, whose rest then needs an
      // id of its own.
      const [moved] = rows.splice(random(rows.length), 1 + random(3));
      rows.splice(random(rows.length), 0, random(2) ? moved : makeRow(1000 + round));
      chunks = divideRows(rows, chunks);
      expect(getKeys(chunks)).toEqual(rows.map(({ key }) => key));
      expect(new Set(chunks.map(({ id }) => id)).size).toBe(chunks.length);
    }
  });
});
