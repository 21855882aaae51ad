/*
 * Drives a RowReader through blocks of 25 rows while its source changes, fails or doesn't answer,
 * and compares the keys that it shows with those that the source has by then. The reader asks for
 * nothing when it is made, so the tests call read() before they change or open anything. Changes
 * are made through Knockout observables and refresh events, and are waited for before the keys are
 * compared.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import { type DataProvider, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';
import { RowReader, type RowReaderOwner } from 'zqs/zqvcollection';
import { holdAnswers } from '../../../data/test/held-answers';
import { whenReady } from '../../../test/page';

interface Row {
  id: unknown;
  children?: ko.ObservableArray<Row>;
}

const makeRows = (count: number, first = 0): Row[] =>
  Array.from({ length: count }, (_, i) => ({ id: first + i }));
const makeGroup = (id: string, count: number, first: number): Row => ({
  id,
  children: ko.observableArray(makeRows(count, first)),
});

/** Two large groups, a small one and many single rows. */
class Source {
  /**
   * With all groups closed these are 83 rows, or four blocks. The children's ids begin at 100, 200
   * and 300, so they never meet those of the single rows, 0 to 79.
   */
  readonly rows = ko.observableArray([
    makeGroup('a', 60, 100),
    makeGroup('b', 60, 200),
    makeGroup('c', 3, 300),
    ...makeRows(80),
  ]);
  isDown = false;
  readonly provider = holdAnswers(
    new ArrayTreeDataProvider<unknown, Row>(this.rows, { keyAttributes: 'id' }),
    async () => {
      await new Promise((resolve) => setTimeout(resolve, 5));
      // Looked at after the delay, so the flag counts as it is when the answer is due, not when it
      // was asked for.
      if (this.isDown) throw new Error('The answer was lost');
    },
  );

  /**
   * Walks the tree as it is at the time of the call. The children of an open group come right
   * behind it: with only c open, c is followed by 300, 301, 302 and then 0.
   */
  getExpected(expanded: KeySet): unknown[] {
    const list = (rows: Row[]): unknown[] =>
      rows.flatMap(({ id, children }) => [id, ...(children && expanded.has(id) ? list(children()) : [])]);
    return list(this.rows());
  }
}

function makeReader(provider: DataProvider, owner: Partial<RowReaderOwner> = {}) {
  const change = vi.fn();
  const refuseExpanded = vi.fn();
  const addBusyState = () => () => {};
  const reader = new RowReader(provider, { fetchSize: 25, change, refuseExpanded, addBusyState, ...owner });
  return { reader, change, refuseExpanded, getKeys: () => reader.rows.map(({ key }) => key) };
}

function catchErrors() {
  const error = vi.fn();
  Logger.option('writer', { error, warn: vi.fn(), info: vi.fn(), log: vi.fn() });
  return error;
}

const open = (...keys: unknown[]) => new KeySetImpl(keys);

describe('reading a tree on while it changes', () => {
  it.each<[string, KeySet, (source: Source, reader: RowReader) => void]>([
    ['a large group opens above another', open('a', 'b'), (_, reader) => reader.setExpanded(open('a', 'b'))],
    [
      'a group opens and closes again',
      open('c'),
      (_, reader) => {
        reader.setExpanded(open('a'));
        reader.setExpanded(open('c'));
      },
    ],
    [
      'rows come before the block that is on its way',
      open(),
      ({ rows }, reader) => {
        // Isn't awaited, so that the changes meet a block on its way: one row comes before the 25
        // that are there, another at index 40 behind them.
        reader.read();
        rows.unshift({ id: 'new' });
        rows.splice(10, 1);
        rows.splice(40, 0, { id: 'later' });
      },
    ],
    [
      'a row moves to the end while several blocks are awaited',
      open(),
      ({ rows }, reader) => {
        for (let i = 0; i < 5; i++) reader.read();
        // Index 20 lies in the first block, which has come: the row has to leave there and show
        // again only at the end.
        rows.push(...rows.splice(20, 1));
      },
    ],
    [
      'all rows come anew while a group opens',
      open('b'),
      ({ rows, provider }, reader) => {
        reader.setExpanded(open('b'));
        provider.dispatchEvent(new DataProviderRefreshEvent());
        // Has to come before the order is reversed, after which b no longer stands at index 1.
        rows()[1].children?.shift();
        rows.reverse();
      },
    ],
    [
      'two groups get other rows',
      open('a', 'c'),
      ({ rows, provider }, reader) => {
        reader.setExpanded(open('a', 'c'));
        provider.dispatchEvent(new DataProviderRefreshEvent({ keys: new Set(['c']) }));
        rows()[0].children?.push({ id: 'last' });
        provider.dispatchEvent(new DataProviderRefreshEvent({ keys: new Set(['a']) }));
        reader.read();
      },
    ],
  ])('%s: nothing is missing, and nothing is there twice', async (_, expanded, happen) => {
    const source = new Source();
    const { reader, getKeys } = makeReader(source.provider);
    await reader.read();
    expect(getKeys()).toEqual(source.getExpected(open()).slice(0, 25));
    happen(source, reader);
    await whenReady();
    // Reads run one after the other, so this one ends after those that the case has started.
    await reader.read();
    expect(getKeys()).toEqual(source.getExpected(expanded).slice(0, getKeys().length));
    // The limit keeps a reader that never finishes from hanging the test. The largest case has 203
    // rows, which make nine blocks.
    for (let i = 0; i < 20 && reader.hasMore; i++) await reader.read();
    expect(getKeys()).toEqual(source.getExpected(expanded));
  });

  it('goes on behind its rows when an answer was lost', async () => {
    const error = catchErrors();
    const source = new Source();
    const { reader, getKeys } = makeReader(source.provider);
    source.isDown = true;
    await expect(reader.read()).rejects.toThrow();
    expect([reader.hasAnswer, reader.hasFailed, reader.rows.length]).toEqual([true, true, 0]);
    source.isDown = false;
    await reader.read();
    source.isDown = true;
    await expect(reader.read()).rejects.toThrow();
    // Two lost answers make two log entries: a failure is logged only while `hasFailed` isn't set,
    // and the successful read between them has cleared it.
    expect([reader.hasFailed, getKeys().length, error.mock.calls.length]).toEqual([true, 25, 2]);
    source.rows.shift();
    await whenReady();
    source.isDown = false;
    while (reader.hasMore) await reader.read();
    expect([reader.hasFailed, getKeys()]).toEqual([false, source.getExpected(open())]);
  });

  it('shows the rest when an open group can not be read, and keeps the rows of one that fails later', async () => {
    catchErrors();
    const source = new Source();
    const expanded = open('a', 'b', 'c');
    const broken = new Set<unknown>(['a', 'c']);
    const getChildren = source.provider.getChildDataProvider.bind(source.provider);
    source.provider.getChildDataProvider = (key) => {
      const children = getChildren(key);
      return (
        children &&
        holdAnswers(children, async () => {
          if (broken.has(key)) throw new Error('The answer was lost');
        })
      );
    };
    const { reader, refuseExpanded, getKeys } = makeReader(source.provider, { expanded });
    await reader.read();
    // Only a is refused so far: a, b and 23 children of b fill the first block, so c isn't
    // reached.
    expect(refuseExpanded).toHaveBeenLastCalledWith(['a']);
    expect(getKeys()).toEqual(source.getExpected(open('b', 'c')).slice(0, 25));
    broken.add('b');
    // b shows rows already, so its failure makes the read fail instead of closing the group.
    await expect(reader.read()).rejects.toThrow();
    expect([reader.hasFailed, getKeys().length]).toEqual([true, 25]);
    broken.delete('b');
    while (reader.hasMore) await reader.read();
    // Refused keys add up until `setExpanded` is called, so a is told again along with c.
    expect(refuseExpanded).toHaveBeenLastCalledWith(['a', 'c']);
    expect([reader.hasFailed, getKeys()]).toEqual([false, source.getExpected(open('b'))]);
  });

  it('shows changes, and opens groups, while the next block does not come', async () => {
    const rows = ko.observableArray([makeGroup('a', 3, 100), ...makeRows(80)]);
    let isNextLost = false;
    const provider = holdAnswers(
      new ArrayTreeDataProvider<unknown, Row>(rows, { keyAttributes: 'id' }),
      async () => {
        if (!isNextLost) return;
        // Holds back a single answer for ever; later requests get theirs.
        isNextLost = false;
        await new Promise(() => {});
      },
    );
    const { reader, getKeys } = makeReader(provider);
    await reader.read();
    isNextLost = true;
    reader.read();
    await vi.waitFor(() => expect(isNextLost).toBe(false));
    rows.splice(1, 2);
    reader.setExpanded(open('a'));
    await vi.waitFor(() => expect(getKeys().slice(0, 5)).toEqual(['a', 100, 101, 102, 2]));
    // Ends the wait for the block that never comes, which would hold up all reads behind it.
    provider.dispatchEvent(new DataProviderRefreshEvent());
    await reader.read();
    // Of 25 rows 2 have gone and 3 children have come. Reading anew until there are at least 26
    // takes two blocks, and the read after that brings a third.
    expect(getKeys()).toHaveLength(75);
  });

  it('says which groups could not be opened', async () => {
    catchErrors();
    const source = new Source();
    const { reader, refuseExpanded, getKeys } = makeReader(source.provider);
    await reader.read();
    source.isDown = true;
    reader.setExpanded(open('a'));
    await whenReady();
    await vi.waitFor(() => expect(refuseExpanded).toHaveBeenCalledWith(['a']));
    // The reader takes the key off `lateKeys` in the same step in which it tells of the refusal,
    // so nothing more has to be awaited.
    expect([getKeys().slice(0, 2), reader.lateKeys.size]).toEqual([['a', 'b'], 0]);
  });
});

it('shows no more rows than it may, but knows the others', async () => {
  const rows = ko.observableArray(makeRows(100));
  const provider = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
  const { reader, getKeys } = makeReader(provider, { maxCount: 40 });
  // Ends after two blocks: 50 rows are there, and 40 of them show.
  while (reader.hasMore) await reader.read();
  expect(getKeys()).toEqual(makeRows(40).map(({ id }) => id));
  rows.splice(0, 15);
  await whenReady();
  // Without the first 15 rows 35 are left, fewer than 40, so another block is read. That makes 60,
  // of which 15 to 54 show.
  await reader.read();
  expect(getKeys()).toEqual(makeRows(40, 15).map(({ id }) => id));
});

it('leaves out only the block that has a key of another kind', async () => {
  const error = catchErrors();
  const rows = ko.observableArray(makeRows(60));
  // Lies in the second block, 25 to 49, which is left out as a whole.
  rows()[30].id = { plant: 1 };
  const provider = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
  const { reader, getKeys } = makeReader(provider);
  while (reader.hasMore) await reader.read();
  expect(getKeys()).toEqual([...makeRows(25), ...makeRows(10, 50)].map(({ id }) => id));
  expect(error).toHaveBeenCalledExactlyOnceWith(
    'encounted a key with invalid data type.  Acceptable data types for key are: string,number',
  );
  // Rows that an event brings are checked singly, unlike those of a block: `new` joins the 35
  // others, and only the row beside it is left out.
  rows.unshift({ id: 'new' }, { id: { plant: 2 } });
  await whenReady();
  await reader.read();
  expect([getKeys().length, getKeys()[0]]).toEqual([36, 'new']);
});
