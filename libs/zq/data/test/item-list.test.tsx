/*
 * Two layers are tested: the function that applies a mutation event to a list of keyed items, and
 * a component that withDataProvider feeds from a data provider. The component is rendered into the
 * document body and reports its work as busy states on the page's context. Waiting for the page to
 * be ready is therefore how a test knows that the rows on show are settled. Providers that answer
 * late or not at all check that old fetches neither block the page nor overwrite newer rows.
 */
import ko from 'knockout';
import { render } from 'preact';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { Context } from 'zqs/zqcontext';
import { type DataProviderMutationEventDetail, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { DataProviderHandlerUtils, type KeyedItem, withDataProvider } from 'zqs/zqdataproviderhandler';
import { StallingProvider } from './stalling-provider';

const toItem = (key: number): KeyedItem => ({ data: `row ${key}`, key, metadata: { key } });
/**
 * Knows row 2 only, for the test in which an event names updated rows without bringing their data.
 */
const provider = new ArrayDataProvider([{ id: 2, fetched: true }]);
const update = DataProviderHandlerUtils.getUpdatedItemsFromMutationDetail;

describe('a list of items', () => {
  // Has no position of its own. The cases add indexes, neighbouring keys or parent keys to it.
  const added = { data: ['a', 'b'], metadata: [{ key: 8 }, { key: 9 }], keys: new Set([8, 9]) };

  // All cases start from keys 1 to 4. Removal indexes refer to the list before the event: 0 and 2
  // take out 1 and 3. Additions are made one by one, so 8 and then 9 at index 0 give 9, 8, and 9
  // can be placed behind the 8 just added. A null in addBeforeKeys means the end, and a null
  // parent key the top level. Where key and index disagree, as with key 7 at index 0, the item
  // found there stays.
  it.each<[string, DataProviderMutationEventDetail, number[]]>([
    ['removals by position', { remove: { keys: new Set([1, 3]), indexes: [0, 2] } }, [2, 4]],
    ['removals by key', { remove: { keys: new Set([3, 77]), indexes: [] } }, [1, 2, 4]],
    [
      'additions at positions, one after the other',
      { add: { ...added, indexes: [0, 0] } },
      [9, 8, 1, 2, 3, 4],
    ],
    ['additions before others', { add: { ...added, addBeforeKeys: [3, null] } }, [1, 2, 8, 3, 4, 9]],
    ['additions behind others', { add: { ...added, afterKeys: [1, 8] } }, [1, 8, 9, 2, 3, 4]],
    ['additions without a place', { add: added }, [1, 2, 3, 4, 8, 9]],
    [
      'additions, but not those to other levels of a tree',
      { add: { ...added, parentKeys: [1, null] } },
      [1, 2, 3, 4, 9],
    ],
    [
      'an event whose changes it has already',
      {
        remove: { keys: new Set([7]), indexes: [0] },
        add: { keys: new Set([3]), data: ['c'], indexes: [0] },
      },
      [1, 2, 3, 4],
    ],
    [
      'removals before additions',
      { remove: { keys: new Set([1]), indexes: [0] }, add: { ...added, addBeforeKeys: [2, 2] } },
      [8, 9, 2, 3, 4],
    ],
  ])('takes over %s', async (_, detail, keys) => {
    const items = [1, 2, 3, 4].map(toItem);
    expect((await update(detail, items, provider)).map(({ key }) => key)).toEqual(keys);
    // The function returns a new list and must leave the one passed in as it was.
    expect(items).toHaveLength(4);
  });

  it('fetches updated rows that the event lacks, and pairs them by key', async () => {
    // The indexes are crossed on purpose: item 2 gets the fetched row only if pairing goes by key.
    // Item 1 is unknown to the provider and keeps its old data.
    const detail = { update: { keys: new Set<unknown>([1, 2]), indexes: [1, 0] } };
    const items = await update(detail, [toItem(1), toItem(2)], provider);
    expect(items.map(({ data }) => data)).toEqual(['row 1', { id: 2, fetched: true }]);
  });
});

describe('a component over a data provider', () => {
  const page = Context.getPageContext().getBusyContext();
  // Puts the component's busy states on the page's context, so that page.whenReady() waits for its
  // fetches.
  const addBusyState = (description: string) => page.addBusyState({ description });
  const Names = ({ data }: { data: KeyedItem<number, { id: number }>[] }) => (
    <p>{data.map(({ key }) => key).join()}</p>
  );
  const List = withDataProvider(Names, 'data');

  const show = (data: unknown) => render(<List data={data} addBusyState={addBusyState} />, document.body);
  afterEach(() => render(null, document.body));

  it('shows its rows and follows their changes, also during a fetch', async () => {
    const rows = ko.observableArray([{ id: 1 }, { id: 2 }]);
    show(new ArrayDataProvider(rows));
    // Both changes come right after rendering, without a wait, so they have to be merged with the
    // first fetch.
    rows.push({ id: 3 });
    rows.shift();
    await page.whenReady();
    expect(document.body.textContent).toBe('2,3');
    rows.shift();
    rows.push({ id: 4 });
    await page.whenReady();
    expect(document.body.textContent).toBe('3,4');
    show(null);
    await page.whenReady();
    expect(document.body.textContent).toBe('');
  });

  it('lets go of a provider that another one replaces', async () => {
    const old = new ArrayDataProvider([{ id: 1 }]);
    const release = vi.spyOn(old, 'removeEventListener');
    show(old);
    // Replaces the first provider before anything has been awaited. Both of its listeners must be
    // removed all the same, each once.
    show(new ArrayDataProvider([{ id: 5 }]));
    await page.whenReady();
    expect(document.body.textContent).toBe('5');
    expect(release.mock.calls.map(([type]) => type)).toEqual(['mutate', 'refresh']);
  });

  it.each([
    ['it gets another one', () => show(new ArrayDataProvider([{ id: 5 }])), '5'],
    ['it is gone', () => render(null, document.body), ''],
  ])('waits for a silent provider only until %s', async (_, end, text) => {
    let answer!: () => void;
    const next = () =>
      new Promise((resolve) => {
        answer = () => resolve({ done: true, value: { data: [], metadata: [] } });
      });
    const silent = new ArrayDataProvider([]);
    vi.spyOn(silent, 'fetchFirst').mockReturnValue({ [Symbol.asyncIterator]: () => ({ next }) } as never);
    show(silent);
    // The function is set when the component asks for its first block, so from here on a fetch is
    // known to be pending.
    await vi.waitFor(() => expect(answer).toBeDefined());
    expect(page.isReady()).toBe(false);
    end();
    await page.whenReady();
    // The late answer is an empty last block. If it were still taken, it would wipe out the "5" of
    // the new provider.
    answer();
    await new Promise((resolve) => setTimeout(resolve));
    expect(document.body.textContent).toBe(text);
  });

  it('shows the newest rows though a refresh before them hangs', async () => {
    const rows = ko.observableArray([{ id: 1 }]);
    const slow = new StallingProvider(rows);
    show(slow);
    await page.whenReady();
    slow.isStalled = true;
    slow.dispatchEvent(new DataProviderRefreshEvent());
    await vi.waitFor(() => expect(slow.stalledCount).toBe(1));
    // Reset before the second refresh, so that only the first one hangs.
    slow.isStalled = false;
    rows([{ id: 2 }]);
    slow.dispatchEvent(new DataProviderRefreshEvent());
    await page.whenReady();
    expect(document.body.textContent).toBe('2');
    slow.answerLate();
    // Gives the callbacks of the late answer time to run; without this the check could pass too
    // early.
    await new Promise((resolve) => setTimeout(resolve));
    expect(document.body.textContent).toBe('2');
  });
});
