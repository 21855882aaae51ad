/*
 * Checks a provider that lays a user's edits over another provider without changing it. The tests
 * make edits, change the list below, or take an edit through "submitting" to "submitted" or back.
 * Then they compare the rows that a consumer holds after following the events, the rows that a
 * fresh read gives, and the edits still to be sent. Order can differ between the first two: a
 * saved new row keeps its place on the screen, but a fresh read gives it where the wrapped
 * provider has it.
 */
import ko from 'knockout';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import { BufferingDataProvider, type EditItem } from 'zqs/zqbufferingdataprovider';
import { type DataProvider, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import { RESTDataProvider } from 'zqs/zqrestdataprovider';
import { whenReady } from '../../test/page';
import { Consumer } from './consumer';
import { expectContract, makeRows, readAll, readRest, type TestRow } from './contract';
import { RESTServer, ROWS_URL } from './rest-server';

type Provider = DataProvider<unknown, TestRow>;

expectContract({
  title: 'BufferingDataProvider',
  make: (rows) => new BufferingDataProvider(new ArrayDataProvider(rows)),
});
expectContract({
  title: 'BufferingDataProvider with edits',
  make(rows) {
    const provider = new BufferingDataProvider(new ArrayDataProvider(rows));
    // The three edits cancel one another, so the shared checks run on a provider that has held
    // edits and must show the plain rows again.
    const added = { data: { id: 1000, name: '' }, metadata: { key: 1000 } };
    provider.addItem(added);
    provider.updateItem(added);
    provider.removeItem(added);
    return provider;
  },
});
expectContract({
  title: 'BufferingDataProvider over itself and a REST endpoint',
  make(rows) {
    const options = { url: ROWS_URL, keyAttributes: 'id' };
    const endpoint = new RESTServer(rows).inform(new RESTDataProvider<unknown, TestRow>(options));
    return new BufferingDataProvider(new BufferingDataProvider(endpoint));
  },
});

const toItem = (id: number, name = `row ${id}`) => ({ data: { id, name }, metadata: { key: id as unknown } });
const getIds = (rows: TestRow[]) => rows.map(({ id }) => id);

function makeProvider(count = 5) {
  const rows = ko.observableArray(makeRows(count));
  const base = new ArrayDataProvider<unknown, TestRow>(rows);
  return { rows, base, provider: new BufferingDataProvider(base) };
}

/** Shows all rows and follows their changes, as components do. */
async function showRows(provider: Provider) {
  // A size of -1 asks for all rows in one block, so one read is enough and later changes come by
  // events.
  const user = new Consumer(provider, { size: -1 });
  await user.readOn();
  return async () => {
    await user.whenReady();
    return user.items.map(({ key, data }) => `${key} ${data.name}`);
  };
}

describe('edits of rows', () => {
  function edit(provider: BufferingDataProvider<unknown, TestRow>) {
    provider.addItem(toItem(8));
    provider.addItem(toItem(9));
    provider.updateItem(toItem(2, 'changed'));
    provider.removeItem(toItem(1));
  }

  it('show in every way of reading, and leave the wrapped provider alone', async () => {
    const { provider, base } = makeProvider();
    edit(provider);
    const rows = await readAll(provider, { size: 2 });
    expect(getIds(rows)).toEqual([9, 8, 2, 3, 4, 5]);
    expect(rows[2].name).toBe('changed');
    // The window begins in the added rows and ends in the wrapped ones: index 1 is row 8, index 2
    // is row 2, because row 1 is removed.
    const { results } = await provider.fetchByOffset({ offset: 1, size: 2 });
    expect(getIds(results.map(({ data }) => data))).toEqual([8, 2]);
    const keys = new Set<unknown>([1, 2, 3, 8]);
    expect([...(await provider.containsKeys({ keys })).results]).toEqual([2, 8, 3]);
    expect((await provider.fetchByKeys({ keys })).results.get(2)?.data.name).toBe('changed');
    expect(await provider.getTotalSize()).toBe(6);
    expect(getIds(await readAll(base))).toEqual([1, 2, 3, 4, 5]);
  });

  it.each([
    ['an update waits', toItem(701, 'changed'), undefined],
    ['a row is new', undefined, toItem(2000)],
  ])('take one request for distant rows while %s', async (_, updated, added) => {
    const server = new RESTServer(makeRows(900));
    const provider = new BufferingDataProvider(
      new RESTDataProvider<unknown, TestRow>({
        url: ROWS_URL,
        keyAttributes: 'id',
        capabilities: { fetchByOffset: { implementation: 'randomAccess' } },
      }),
    );
    if (updated) provider.updateItem(updated);
    if (added) provider.addItem(added);
    // An update moves nothing, so index 700 is row 701. A new row at the top pushes the others
    // down by one, so index 700 is then row 700. The single request shows that the rows before
    // aren't read to find this out.
    const { results } = await provider.fetchByOffset({ offset: 700, size: 2 });
    expect(results.map(({ data }) => data.name)).toEqual(
      updated ? ['changed', 'row 702'] : ['row 700', 'row 701'],
    );
    expect(server.requests).toHaveLength(1);
  });

  it.each<[string, (provider: BufferingDataProvider<unknown, TestRow>) => void, number[] | undefined]>([
    ['are updated', (provider) => provider.updateItem(toItem(2, 'changed')), [4]],
    ['come', (provider) => provider.addItem(toItem(1000)), [5]],
    ['go', (provider) => provider.removeItem(toItem(2)), undefined],
  ])(
    'leave it to the keys where rows are only while some %s that move single ones',
    async (_, edit, indexes) => {
      const { rows, provider } = makeProvider();
      edit(provider);
      const listener = vi.fn();
      provider.addEventListener('mutate', listener);
      // Moves row 1 to the end, as a removal and then an addition at index 4. An added row at the
      // top makes that 5. While a removed row is still in the wrapped list, no index is told and
      // the keys have to do.
      rows.push(...rows.splice(0, 1));
      expect(listener.mock.lastCall?.[0].detail.add.indexes).toEqual(indexes);
    },
  );

  it('show at once to those who have read the rows', async () => {
    const { provider } = makeProvider();
    const getRows = await showRows(provider);
    edit(provider);
    expect(await getRows()).toEqual(['9 row 9', '8 row 8', '2 changed', '3 row 3', '4 row 4', '5 row 5']);
    // Removing an added row drops it altogether. Adding a removed row puts it at the top, above
    // row 8, and not where the wrapped provider has it.
    provider.removeItem(toItem(9));
    provider.addItem(toItem(1, 'back'));
    expect((await getRows()).slice(0, 3)).toEqual(['1 back', '8 row 8', '2 changed']);
  });

  it('come newest first, also to those who wait for the first rows', async () => {
    const { provider } = makeProvider(0);
    const placed: unknown[] = [];
    provider.addEventListener('mutate', ({ detail }) => placed.push(detail.add.addBeforeKeys[0]));
    // The iteration is opened before the rows come but asks for its first block afterwards, so
    // that block holds both. The first addition has null for the key to go before, as the list is
    // empty.
    const iterator = provider.fetchFirst()[Symbol.asyncIterator]();
    for (const id of [7, 8]) provider.addItem(toItem(id));
    expect(getIds((await iterator.next()).value.data)).toEqual([8, 7]);
    provider.addItem(toItem(9));
    expect(placed).toEqual([null, 7, 8]);
  });

  it('take the place that order and filter give them', async () => {
    const { provider } = makeProvider();
    provider.addItem(toItem(8, 'row 2b'));
    provider.addItem(toItem(9, 'other'));
    // Row 1 would come last in descending order, but its new name lifts it between "row 5" and
    // "row 4". With blocks of two it belongs in the first one, long before the order of the
    // wrapped rows would bring it. Row 9 falls to the filter.
    provider.updateItem(toItem(1, 'row 4b'));
    const sortCriteria = [{ attribute: 'name', direction: 'descending' as const }];
    const filterCriterion = { op: '$sw' as const, attribute: 'name', value: 'row' };
    for (const size of [2, -1]) {
      const rows = await readAll(provider, { size, sortCriteria, filterCriterion });
      expect(getIds(rows)).toEqual([5, 1, 4, 3, 8, 2]);
    }
  });

  it('during a read come neither twice nor at the wrong place', async () => {
    // There are nine rows, so the keys 8 and 9 that are added later exist below as well. Their
    // additions stand at the top, which the iteration has passed, so they don't come at the end
    // either. The read by offset in between must not move the iteration's place.
    const { provider } = makeProvider(9);
    const iterator = provider.fetchFirst({ size: 3 })[Symbol.asyncIterator]();
    const ids = getIds((await iterator.next()).value.data);
    await provider.fetchByOffset({ offset: 5, size: 2 });
    edit(provider);
    provider.removeItem(toItem(6));
    ids.push(...getIds(await readRest(iterator)));
    expect(ids).toEqual([1, 2, 3, 4, 5, 7]);
  });
});

describe('an edit that is submitted', () => {
  /** Edits as an application does it; `save` brings the change into the wrapped provider. */
  function submit(
    provider: BufferingDataProvider<unknown, TestRow>,
    { save, isSavedFirst, newKey }: { save: () => void; isSavedFirst: boolean; newKey?: unknown },
  ) {
    // Takes the first edit that waits, so a test with several makes the one to be sent first.
    const [editItem] = provider.getSubmittableItems();
    provider.setItemStatus(editItem, 'submitting');
    expect(provider.getSubmittableItems()).not.toContain(editItem);
    // The row can arrive while its edit is still "submitting", or only after the edit counts as
    // done. Both orders must lead to the same rows.
    if (isSavedFirst) save();
    provider.setItemStatus(editItem, 'submitted', undefined, newKey);
    if (!isSavedFirst) save();
  }

  describe.each([
    ['after', true],
    ['before', false],
  ])('%s the wrapped provider has it', (_, isSavedFirst) => {
    it.each([
      ['under a key of its own', 8, undefined],
      ['under a key that the server repeats', 8, 8],
      ['under a generated key', null, 8],
    ])('leaves an added row in its place: %s', async (_title, key, newKey) => {
      const { provider, rows } = makeProvider(3);
      const getRows = await showRows(provider);
      provider.addItem({ data: { id: 8, name: 'first' }, metadata: { key } });
      const save = () => rows.push({ id: 8, name: 'saved' });
      const [editItem] = provider.getSubmittableItems();
      provider.addItem(toItem(9));
      expect(editItem.operation).toBe('add');
      submit(provider, { save, isSavedFirst, newKey });
      // The saved row joins the wrapped list at its end but keeps its place on the screen, and is
      // there once. A fresh read gives it at the end. The size is made of three old rows, the
      // saved one and the one that still waits.
      expect(await getRows()).toEqual(['9 row 9', '8 saved', '1 row 1', '2 row 2', '3 row 3']);
      expect(await provider.getTotalSize()).toBe(5);
      expect(getIds(await readAll(provider))).toEqual([9, 1, 2, 3, 8]);
    });

    it('shows an added row as the user has changed it since', async () => {
      const { provider, rows } = makeProvider(1);
      const getRows = await showRows(provider);
      provider.addItem(toItem(8, 'first'));
      const save = () => {
        // This change comes after the edit was sent, so the answer settles only what was sent. The
        // text "mine" has to stay over the row that arrives as "first".
        provider.updateItem(toItem(8, 'mine'));
        rows.push(toItem(8, 'first').data);
      };
      submit(provider, { save, isSavedFirst });
      expect(await getRows()).toEqual(['8 mine', '1 row 1']);
    });

    it('leaves a row that was put back while its removal was being submitted', async () => {
      const { provider, rows } = makeProvider(3);
      const getRows = await showRows(provider);
      provider.removeItem(toItem(2));
      const save = () => {
        // The user puts the row back before the wrapped list loses it. Its going then completes
        // the old removal and must not take the new row along.
        provider.addItem(toItem(2, 'back'));
        rows.splice(1, 1);
      };
      submit(provider, { save, isSavedFirst });
      expect(await getRows()).toEqual(['2 back', '1 row 1', '3 row 3']);
      expect(getIds(await readAll(provider))).toEqual([2, 1, 3]);
    });

    it('shows what the server has made of an update, and removes a row once', async () => {
      const { provider, rows } = makeProvider(3);
      const getRows = await showRows(provider);
      provider.updateItem(toItem(2, 'changed'));
      // Once the update is submitted, its data gives way to what the wrapped provider holds, here
      // "saved" instead of "changed".
      submit(provider, { save: () => rows.splice(1, 1, { id: 2, name: 'saved' }), isSavedFirst });
      provider.removeItem(toItem(1));
      submit(provider, { save: () => rows.shift(), isSavedFirst });
      expect(await getRows()).toEqual(['2 saved', '3 row 3']);
      expect(await provider.getTotalSize()).toBe(2);
    });
  });

  it('is no copy of the row that the provider gives only later', async () => {
    const rows = ko.observableArray(makeRows(5));
    // It announces no row that it hasn't given yet.
    const base = new FlattenedTreeDataProviderView(new ArrayTreeDataProvider<unknown, TestRow>(rows));
    const provider = new BufferingDataProvider(base);
    const user = new Consumer(provider, { size: 2 });
    // Only rows 1 and 2 have been read, so row 8 comes up in a later read, when the screen has it
    // at the top already.
    await user.readOn();
    provider.addItem({ data: { id: 0, name: 'new' }, metadata: { key: null } });
    submit(provider, { save: () => rows.push(toItem(8).data), isSavedFirst: false, newKey: 8 });
    await user.readAll();
    expect(user.items.map(({ key }) => key)).toEqual([8, 1, 2, 3, 4, 5]);
  });

  it('takes along what the user did with a new row while it was being saved', () => {
    const { provider, rows } = makeProvider();
    const [first, second] = ['first', 'second'].map((name) => {
      provider.addItem({ data: { id: 0, name }, metadata: { key: null } });
      // Edits that are being submitted are left out of this list, so the last one is the row just
      // added.
      const editItem = provider.getSubmittableItems().at(-1)!;
      provider.setItemStatus(editItem, 'submitting');
      return editItem;
    });
    // Neither row has a key from the server yet, so these edits use the generated ones. The
    // answers carry them over to 21 and 22. As the rows then exist, the change turns into an
    // update, and the removal has to be sent too.
    provider.updateItem({ ...first.item, data: { id: 0, name: 'changed' } });
    provider.removeItem(second.item);
    provider.setItemStatus(first, 'submitted', undefined, 21);
    provider.setItemStatus(second, 'submitted', undefined, 22);
    rows.push(toItem(21).data, toItem(22).data);
    const edits = provider.getSubmittableItems().map(({ operation, item }) => [operation, item.metadata.key]);
    expect(edits).toEqual([
      ['update', 21],
      ['remove', 22],
    ]);
  });

  it.each<[string, (server: ReturnType<typeof makeProvider>) => void, string[]]>([
    [
      'updated by others',
      ({ rows }) => rows.splice(1, 1, { id: 8, name: 'theirs' }),
      ['8 theirs', '1 row 1'],
    ],
    ['removed by others', ({ rows }) => rows.pop(), ['1 row 1']],
    [
      'removed under its real key',
      ({ provider, rows }) => {
        provider.removeItem(toItem(8));
        submit(provider, { save: () => rows.pop(), isSavedFirst: true });
      },
      ['1 row 1'],
    ],
  ])('shows a new row once: %s before the answer has come', async (_, change, shown) => {
    const server = makeProvider(1);
    const { provider, rows } = server;
    const getRows = await showRows(provider);
    provider.addItem({ data: { id: 0, name: 'new' }, metadata: { key: null } });
    const [editItem] = provider.getSubmittableItems();
    provider.setItemStatus(editItem, 'submitting');
    // The saved row turns up while the provider can't know that key 8 belongs to the new row.
    // Whatever happens to row 8 until the answer names the key must count for the new row as well.
    rows.push(toItem(8).data);
    change(server);
    provider.setItemStatus(editItem, 'submitted', undefined, 8);
    expect(await getRows()).toEqual(shown);
  });

  it('leaves a new row that is edited before its old key is gone from the screen', async () => {
    const { provider, rows } = makeProvider(1);
    const getRows = await showRows(provider);
    provider.addItem({ data: { id: 0, name: 'new' }, metadata: { key: 'generated' } });
    const [editItem] = provider.getSubmittableItems();
    // Changed after the application has asked for the edits, and before it tells that it sends them.
    provider.updateItem({ ...editItem.item, data: { id: 0, name: 'newer' } });
    provider.setItemStatus(editItem, 'submitting');
    rows.push(toItem(8).data);
    provider.setItemStatus(editItem, 'submitted', undefined, 8);
    // The item still has the key "generated", which by now stands for 8. One update of row 8 must
    // come of it, in which "newest" replaces "newer", the text that was never sent.
    provider.updateItem({ ...editItem.item, data: { id: 8, name: 'newest' } });
    expect(provider.getSubmittableItems()).toMatchObject([
      { operation: 'update', item: { data: { name: 'newest' }, metadata: { key: 8 } } },
    ]);
    expect(await getRows()).toEqual(['8 newest', '1 row 1']);
    expect(getIds(await readAll(provider))).toEqual([1, 8]);
  });

  it.each([
    ['before', false],
    ['after', true],
  ])('leaves the next new row alone that gets the same key %s the saved one is read', async (_, isRead) => {
    const { provider, rows } = makeProvider(1);
    const getRows = await showRows(provider);
    const toNewItem = (name: string) => ({ data: { id: 0, name }, metadata: { key: 'new' } });
    const save = () => rows.push(toItem(8, 'first').data);
    provider.addItem(toNewItem('first'));
    // With `isRead` the saved row comes before the second new row takes the key "new", otherwise
    // after it.
    submit(provider, { save: () => isRead && save(), isSavedFirst: false, newKey: 8 });
    provider.addItem(toNewItem('second'));
    if (!isRead) save();
    // From here on "new" means the second row. If the key still led to row 8, this would change
    // the saved row and leave the second one as it was.
    provider.updateItem(toNewItem('changed'));
    expect(provider.getSubmittableItems()).toMatchObject([{ operation: 'add', item: toNewItem('changed') }]);
    expect((await getRows()).sort()).toEqual(['1 row 1', '8 first', 'new changed']);
    provider.removeItem(toNewItem('changed'));
    expect(provider.getSubmittableItems()).toEqual([]);
    expect((await getRows()).sort()).toEqual(['1 row 1', '8 first']);
  });

  it.each([
    ['add update', 'add'],
    ['add remove', undefined],
    ['update remove', 'remove'],
    ['remove add', 'update'],
    ['add submit remove done', 'remove'],
    ['add submit update fail', 'add'],
    ['add submit remove fail', undefined],
    ['update submit fail', 'update'],
    ['remove submit add fail', 'update'],
  ])('is combined with what the user did before and since: %s', (steps, operation) => {
    const { provider } = makeProvider();
    let sent: EditItem<unknown, TestRow> | undefined;
    const actions: Record<string, () => void> = {
      add: () => provider.addItem(toItem(2, 'latest')),
      update: () => provider.updateItem(toItem(2, 'latest')),
      remove: () => provider.removeItem(toItem(2, 'latest')),
      submit() {
        [sent] = provider.getSubmittableItems();
        provider.setItemStatus(sent, 'submitting');
      },
      done: () => provider.setItemStatus(sent, 'submitted'),
      fail: () => provider.setItemStatus(sent, 'unsubmitted', new Error('refused')),
    };
    // Row 2 exists below, so adding it after a removal makes an update. A removal during an
    // addition depends on the answer: after "done" the row is saved and the removal has to be
    // sent, after "fail" there is nothing to remove. A failed edit waits again, with the latest
    // data.
    for (const step of steps.split(' ')) actions[step]();
    const edits = provider.getSubmittableItems();
    expect(edits.map((editItem) => editItem.operation)).toEqual(operation ? [operation] : []);
    if (operation) expect(edits[0].item.data.name).toBe('latest');
  });
});

describe('changes of the wrapped provider', () => {
  it('show where they belong among the edits', async () => {
    const { provider, rows } = makeProvider(6);
    const getRows = await showRows(provider);
    provider.addItem(toItem(8));
    provider.removeItem(toItem(3));
    provider.updateItem(toItem(5, 'mine'));
    // The row that follows the new one is row 3, which the screen doesn't show. Row 10 has to go
    // before the next visible one, row 4.
    rows.splice(2, 0, { id: 10, name: 'before a removed one' });
    rows.splice(0, 1);
    // The user's own edit stays over a change from below, so row 5 shows "mine". Row 6 has no edit
    // and shows "theirs".
    rows.splice(4, 1, { id: 5, name: 'theirs' });
    rows.splice(5, 1, { id: 6, name: 'theirs' });
    rows.push({ id: 11, name: 'last' });
    // The removed row moves, and a new one comes before it.
    rows([...rows().filter(({ id }) => id !== 3), makeRows(3)[2]]);
    // The wrapped list now ends with row 12 and the removed row 3, so row 12 has to come last on
    // the screen.
    rows.splice(-1, 0, { id: 12, name: 'very last' });
    const expected = [
      '8 row 8',
      '2 row 2',
      '10 before a removed one',
      '4 row 4',
      '5 mine',
      '6 theirs',
      '11 last',
      '12 very last',
    ];
    expect(await getRows()).toEqual(expected);
    expect((await readAll(provider)).map(({ id, name }) => `${id} ${name}`)).toEqual(expected);
  });

  it('drop the edits of rows that are gone, but not of those that a view leaves out', async () => {
    const { base, rows } = makeProvider(6);
    const view = new PagingDataProviderView(base);
    await view.setPage(0, { pageSize: 2 });
    const provider = new BufferingDataProvider<unknown, TestRow>(view);
    for (const id of [1, 2]) provider.updateItem(toItem(id, 'changed'));
    const getEditedKeys = () => provider.getSubmittableItems().map(({ item }) => item.metadata.key);

    // The page shows rows 3 and 4 now. Rows 1 and 2 are out of view but still exist, so their
    // edits stay.
    await view.setPage(1);
    await whenReady();
    expect(getEditedKeys()).toEqual([1, 2]);
    // Row 1 is really gone, while row 2 is only on another page. The refresh doesn't tell which,
    // so the provider has to find out by key.
    rows.shift();
    view.dispatchEvent(new DataProviderRefreshEvent());
    await whenReady();
    expect(getEditedKeys()).toEqual([2]);

    // A look-up that fails doesn't prove that row 2 is gone, so its edit stays. The refresh is
    // passed on all the same, once.
    vi.spyOn(base, 'fetchByKeys').mockRejectedValue(new Error('offline'));
    const listener = vi.fn();
    provider.addEventListener('refresh', listener);
    view.dispatchEvent(new DataProviderRefreshEvent());
    await whenReady();
    expect(getEditedKeys()).toEqual([2]);
    expect(listener).toHaveBeenCalledOnce();
  });
});

it('gives added rows keys of their own', () => {
  const { base } = makeProvider();
  const data = { id: 7, name: 'new' };
  const add = (provider: BufferingDataProvider<unknown, TestRow>) => {
    provider.addItem({ data, metadata: { key: null } });
    return provider.getSubmittableItems()[0].item.metadata.key;
  };
  expect(add(new BufferingDataProvider(base, { keyGenerator: ({ id }) => `new ${id}` }))).toBe('new 7');
  // The form of a random UUID: the third group begins with 4, the fourth with 8, 9, a or b.
  const uuid = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/;
  expect(add(new BufferingDataProvider(base))).toMatch(uuid);
  // Registered before the global is replaced, so that the real one comes back even when the check
  // fails.
  onTestFinished(() => void vi.unstubAllGlobals());
  // Leaves out `randomUUID`, which browsers offer only in secure contexts, so the key has to be
  // made from random values. The native method needs its own receiver, hence `bind`.
  vi.stubGlobal('crypto', { getRandomValues: crypto.getRandomValues.bind(crypto) });
  expect(add(new BufferingDataProvider(base))).toMatch(uuid);
});

it('stops waiting for rows when the consumer loses interest', async () => {
  const { provider, base } = makeProvider();
  // This promise never settles, so only the abort can end the read. The reason is a mere text and
  // has to become the message of an AbortError.
  vi.spyOn(base, 'fetchByKeys').mockReturnValue(new Promise(() => {}));
  const controller = new AbortController();
  const reading = provider.fetchByKeys({ keys: new Set([1]), signal: controller.signal });
  controller.abort('left the page');
  await expect(reading).rejects.toMatchObject({ name: 'AbortError', message: 'left the page' });
});
