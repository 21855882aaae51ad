/*
 * Checks a table source over an array or an observable list, first by itself and then through the
 * adapter that turns it into a data provider. The source keeps state between calls, namely the
 * start of its window and its order, so later calls in a test build on earlier ones. `listen`
 * writes down the events as short texts, and `getNames` reads silently so that looking at the rows
 * adds nothing to that record. The adapter tests count refreshes, because an adapter has to tell
 * its own reading and sorting from that of others.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { ArrayTableDataSource } from 'zqs/zqarraytabledatasource';
import { TableDataSourceAdapter } from 'zqs/zqdataprovideradapter';
import type { RowSet, TableDataSource } from 'zqs/zqdatasource-common';
import { Consumer } from '../../test/consumer';
import { expectContract, makeRows, readAll, type TestRow } from '../../test/contract';

expectContract({
  title: 'the adapter of a table source',
  make: (rows) => new TableDataSourceAdapter(new ArrayTableDataSource<number, TestRow>(rows)),
});

/** Notes the events of a source with the keys that they tell. */
function listen(source: TableDataSource<unknown, unknown>): string[] {
  const events: string[] = [];
  const { EventType } = ArrayTableDataSource;
  // Takes the names from the source class itself, so an event that a test does not expect shows up
  // in the record too.
  for (const type of Object.values(EventType)) {
    source.on(type, (payload?: Partial<RowSet>) => {
      // Puts the type first, then the keys, then the indexes: 'remove a c 0 2' means that a left
      // index 0 and c index 2. A payload without keys or indexes leaves the bare type.
      events.push([type, ...(payload?.keys ?? []), ...(payload?.indexes ?? [])].join(' '));
    });
  }
  return events;
}

/**
 * The start has to be given, because a fetch without one begins where the one before it began.
 */
const getNames = async (source: TableDataSource<unknown, { name: string }>) =>
  (await source.fetch({ startIndex: 0, silent: true }))?.data.map(({ name }) => name).join('');

const makeNamed = (names: string) => Array.from(names, (name) => ({ id: name, name }));

describe('a table source over a list', () => {
  it('gives windows of rows, each from where the one before began', async () => {
    const source = new ArrayTableDataSource(makeRows(12));
    const events = listen(source);
    const options = { startIndex: 10, pageSize: 5 };
    expect(await source.fetch(options)).toMatchObject({ keys: [11, 12], startIndex: 10 });
    // The source writes `refresh` into the options object of its caller, so such an object comes
    // back changed.
    expect(options).toEqual({ startIndex: 10, pageSize: 5, refresh: true });
    expect(await source.fetch({ pageSize: 1 })).toMatchObject({ keys: [11], startIndex: 10 });
    // A start behind the end is pulled back to the number of rows, here from 20 to 12, and the
    // window is empty.
    expect(await source.fetch({ startIndex: 20 })).toEqual({ data: [], keys: [], startIndex: 12 });
    await source.fetch({ startIndex: 0, silent: true });
    // Three pairs for four fetches, as the silent one tells nothing. The last 'sync' has no keys
    // because its window was empty.
    expect(events).toEqual(['request', 'sync 11 12', 'request', 'sync 11', 'request', 'sync']);
  });

  it('adds and removes rows, each once', async () => {
    const source = new ArrayTableDataSource(makeNamed('abcd'), { idAttribute: 'id' });
    const events = listen(source);
    // Key c is named twice and x is unknown. The answer lists each removed row once, in the order
    // of the list and not of the request, with the indexes from before the removal.
    expect(await source.remove([{ id: 'c' }, { id: 'a' }, { id: 'c' }, { id: 'x' }] as never)).toMatchObject({
      keys: ['a', 'c'],
      indexes: [0, 2],
    });
    await source.add(makeNamed('ef'));
    // No row matches, so there must be no event at all. The silent addition after it leaves no
    // event either, but its row does appear among the names.
    await source.remove({ id: 'x' } as never);
    await source.add(makeNamed('g'), { silent: true });
    expect(await getNames(source)).toBe('bdefg');
    expect(events).toEqual(['remove a c 0 2', 'add e f 2 3']);
  });

  it('finds the keys of rows in one attribute, in several or in all', async () => {
    const rows = [
      { x: 1, y: ko.observable(2) },
      { x: 1, y: 3 },
    ];
    const getKeys = async (idAttribute?: string | string[]) =>
      (await new ArrayTableDataSource<unknown, object>(rows, { idAttribute }).fetch())?.keys;
    // Without an id attribute the key is an array of all values of the row, with observables
    // unwrapped: `{ x: 1, y: ko.observable(2) }` gives [1, 2].
    expect(await getKeys()).toEqual([
      [1, 2],
      [1, 3],
    ]);
    expect(await getKeys('y')).toEqual([2, 3]);
    const source = new ArrayTableDataSource<unknown, object>(rows, { idAttribute: 'z' });
    const failed = vi.fn();
    source.on('error', failed);
    // A missing attribute is reported twice, by the rejected promise and by an 'error' event.
    // `silent` suppresses neither.
    await expect(source.fetch({ silent: true })).rejects.toThrow('“z”');
    expect(failed).toHaveBeenCalledOnce();
    // The array is a new one, so keys made of several values have to be compared by content.
    expect(await new ArrayTableDataSource<unknown, object>(rows).get([1, 3])).toMatchObject({ index: 1 });
  });

  // The input order is b, –, a, 2. Rising puts the undefined value first, then the number, then
  // the letters. The function with two parameters gives b–a2, the places 0 to 3 in rising order,
  // although the direction is descending: its result is not turned round.
  it.each([
    ['rising', 'ascending', undefined, '–2ab'],
    ['falling', 'descending', undefined, 'ba2–'],
    ['the parts of a text', 'ascending', (row: { name: string }) => `x,${row.name}`, '–2ab'],
    ['a comparison', 'descending', (a: { place: number }, b: { place: number }) => a.place - b.place, 'b–a2'],
  ] as const)('sorts by %s', async (_, direction, comparator, order) => {
    const values = { b: 'b', '–': undefined, a: 'a', 2: 2 };
    const rows = ['b', '–', 'a', '2'].map((name, place) => ({ id: name, name, place }));
    const source = new ArrayTableDataSource<unknown, (typeof rows)[number]>(
      rows.map((row) => ({ ...row, value: values[row.name as 'a'] })),
    );
    source.comparator = comparator as never;
    expect(await source.sort({ key: 'value', direction })).toEqual({ header: 'value', direction });
    // The condition holds just for the function with one parameter, whose sort text is made from
    // the name and not from the value. The dash then counts as a character instead of as undefined
    // and comes last.
    expect(await getNames(source)).toBe(comparator && direction === 'ascending' ? '2ab–' : order);
  });

  it('keeps its order without criteria', async () => {
    const source = new ArrayTableDataSource(makeNamed('ba'));
    expect(await source.sort()).toEqual({ header: null, direction: null });
    expect(await getNames(source)).toBe('ba');
  });

  it('follows an observable list in whatever order it is itself', async () => {
    const rows = ko.observableArray(makeNamed('dbca'));
    const source = new ArrayTableDataSource(rows);
    await source.sort({ key: 'name', direction: 'ascending' });
    const written = await source.get('a');
    // Writes into the row that the sorted source gave out. The list still says 'a' further down,
    // so the source works on rows of its own here.
    (written as { data: { name: string } }).data.name = 'A';
    const events = listen(source);
    rows.splice(1, 1, ...makeNamed('x'));
    rows.reverse();
    expect(rows.peek().map(({ name }) => name)).toEqual(['a', 'c', 'x', 'd']);
    // The new row stands at index 1 of the list, but the sorted source appends it behind a, c and
    // d, at index 3. Just the first two events are compared, as reversing may add others.
    expect(events.slice(0, 2)).toEqual(['remove b 1', 'add x 3']);
    expect(await getNames(source)).toBe('Acdx');
    // Drops the source's own order and takes rows and order from the list again, so the written
    // 'A' is gone too.
    source.reset();
    expect(await getNames(source)).toBe('acxd');
  });
});

describe('the adapter of a table source', () => {
  it('reads again when somebody else reads or replaces the rows, and not for its own sake', async () => {
    const source = new ArrayTableDataSource(makeNamed('cab'));
    const adapters = [new TableDataSourceAdapter(source), new TableDataSourceAdapter(source)];
    const refresh = vi.fn();
    for (const adapter of adapters) adapter.addEventListener('refresh', refresh);
    const sortCriteria = [{ attribute: 'name', direction: 'ascending' as const }];
    expect((await readAll(adapters[0], { sortCriteria })).map(({ name }) => name).join('')).toBe('abc');
    // The other one shows rows that stand elsewhere now.
    expect(refresh).toHaveBeenCalledTimes(1);
    await source.fetch();
    source.handleEvent('refresh');
    await source.reset(makeNamed('xy'));
    // One refresh came from the sorted read, for the adapter that did not read. The fetch, the
    // event and the reset then reach both adapters: 1 + 3 × 2 = 7.
    expect(refresh).toHaveBeenCalledTimes(7);
    adapters[0].destroy();
    await source.reset();
    // A destroyed adapter no longer listens, so this reset adds one refresh and not two.
    expect(refresh).toHaveBeenCalledTimes(8);
  });

  it('lets the application sort after its own sorting has failed', async () => {
    const source = new ArrayTableDataSource(makeNamed('ab'));
    const adapter = new TableDataSourceAdapter(source);
    const refresh = vi.fn();
    adapter.addEventListener('refresh', refresh);
    source.comparator = (_a, _b) => {
      throw new Error('broken');
    };
    const sortCriteria = [{ attribute: 'name', direction: 'ascending' as const }];
    await expect(readAll(adapter, { sortCriteria })).rejects.toThrow('broken');
    source.comparator = 'name';
    await source.sort();
    // While an adapter sorts, it must not take the resulting event for somebody else's. If that
    // state outlived the failure, the sort by the application would go unnoticed and this count
    // would be 0.
    expect(refresh).toHaveBeenCalledOnce();
  });

  it('keeps the start of the next iteration with its row', async () => {
    const source = new ArrayTableDataSource(makeRows(20));
    const adapter = new TableDataSourceAdapter(source);
    source.handleEvent('request', { startIndex: 10 });
    expect(adapter._startIndex).toBe(10);
    await source.remove([{ id: 3 }, { id: 13 }] as never);
    // Id 3 stood before the start and moves it from 10 to 9; id 13 stood behind it and does not
    // count. Index 9 now holds id 11, the row that the iteration would have begun with anyway.
    expect(adapter._startIndex).toBe(9);
    expect((await readAll(adapter)).map(({ id }) => id)).toEqual([11, 12, 14, 15, 16, 17, 18, 19, 20]);
    source.handleEvent('refresh', { offset: 5 });
    expect(adapter._startIndex).toBe(9);
    // The same event has a different effect the second time: after the read, the first one leaves
    // the start at 9, and this one sets it to the offset.
    source.handleEvent('refresh', { offset: 5 });
    expect(adapter._startIndex).toBe(5);
  });

  it('keeps a component up to date', async () => {
    const source = new ArrayTableDataSource(makeNamed('abc'));
    const consumer = new Consumer(new TableDataSourceAdapter(source));
    await consumer.readAll();
    await source.add(makeNamed('d'));
    await source.remove({ id: 'b' } as never);
    // The component has read once and gets the later changes as events, which it works through
    // asynchronously; its items are complete only after this wait.
    await consumer.whenReady();
    expect(consumer.items.map(({ key }) => key).join('')).toBe('acd');
  });
});
