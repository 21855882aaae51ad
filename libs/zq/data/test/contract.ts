import ko from 'knockout';
import { describe, expect, it } from 'vitest';
import type { DataProvider, FetchListIterator, FetchListParameters } from 'zqs/zqdataprovider';

export interface TestRow {
  id: number;
  name: string;
}

/** A provider under test. */
interface Subject {
  title: string;
  /** Makes the provider, or a stack of them, over the rows. */
  make(
    rows: ko.ObservableArray<TestRow>,
  ): DataProvider<unknown, TestRow> | Promise<DataProvider<unknown, TestRow>>;
  /** What the provider does not do by its nature, such as following changes of its source. */
  without?: ('mutation' | 'blocks by offset')[];
}

export function makeRows(count: number): TestRow[] {
  return Array.from({ length: count }, (_, i) => ({ id: i + 1, name: `row ${i + 1}` }));
}

/** Makes whole numbers below a limit that look random but are the same each time. */
export function makeRandom(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    state = (state * 48271) % 2147483647;
    return state % limit;
  };
}

export function readAll<D>(
  provider: DataProvider<unknown, D>,
  params?: FetchListParameters<D>,
): Promise<D[]> {
  return readRest(provider.fetchFirst(params)[Symbol.asyncIterator]());
}

/** Reads an iteration to its end as a consumer does: the rows that come with the end count too. */
export async function readRest<D>(iterator: FetchListIterator<unknown, D>): Promise<D[]> {
  const rows: D[] = [];
  for (;;) {
    const { value, done } = await iterator.next();
    expect(value.metadata).toHaveLength(value.data.length);
    rows.push(...value.data);
    if (done) return rows;
  }
}

const getIds = (rows: TestRow[]) => rows.map(({ id }) => id);

/** What holds for every provider, alone or stacked on others. Each file adds its own by one call. */
export function expectContract({ title, make, without = [] }: Subject): void {
  describe(`${title} as a provider`, () => {
    it('gives each row once and in order, for each of its readers', async () => {
      const rows = makeRows(60);
      const provider = await make(ko.observableArray(rows));
      const [first, second] = await Promise.all([
        readAll(provider, { size: 7 }),
        readAll(provider, { size: 7 }),
      ]);
      expect(getIds(first)).toEqual(getIds(rows));
      expect(getIds(second)).toEqual(getIds(rows));
      expect(getIds(await readAll(provider, { size: -1 }))).toEqual(getIds(rows));
    });

    it('finds rows by their keys, and leaves out those that it lacks', async () => {
      const provider = await make(ko.observableArray(makeRows(60)));
      const keys = new Set<unknown>([3, 59, 'none']);
      const { results } = await provider.fetchByKeys({ keys });
      expect([...results.values()].map(({ data }) => data.id).sort((a, b) => a - b)).toEqual([3, 59]);
      expect([...(await provider.containsKeys({ keys })).results].sort()).toEqual([3, 59]);
    });

    it.skipIf(without.includes('blocks by offset'))(
      'gives the rows from an offset on, and says when none follow',
      async () => {
        const provider = await make(ko.observableArray(makeRows(18)));
        const read = async (offset: number, size: number) => {
          const { results, done } = await provider.fetchByOffset({ offset, size });
          return [results.map(({ data }) => data.id), done];
        };
        expect(await read(5, 10)).toEqual([[6, 7, 8, 9, 10, 11, 12, 13, 14, 15], false]);
        expect(await read(15, 10)).toEqual([[16, 17, 18], true]);
      },
    );

    it('reads nothing for a consumer that has lost interest', async () => {
      const provider = await make(ko.observableArray(makeRows(5)));
      const iterator = provider.fetchFirst({ signal: AbortSignal.abort() })[Symbol.asyncIterator]();
      await expect(iterator.next()).rejects.toMatchObject({ name: 'AbortError' });
    });

    it.skipIf(without.includes('mutation'))(
      'goes on where it stands when rows change meanwhile',
      async () => {
        const rows = ko.observableArray(makeRows(20));
        const provider = await make(rows);
        const iterator = provider.fetchFirst({ size: 7 })[Symbol.asyncIterator]();
        const seen = getIds((await iterator.next()).value.data);
        rows.splice(2, 1);
        rows.splice(9, 1);
        rows.push({ id: 99, name: 'new' });
        seen.push(...getIds(await readRest(iterator)));
        expect(seen).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 12, 13, 14, 15, 16, 17, 18, 19, 20, 99]);
      },
    );
  });
}
