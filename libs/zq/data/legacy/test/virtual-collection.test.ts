/*
 * Checks a collection that knows the length of the whole but loads blocks of records when a
 * position is asked for. `makeCollection` joins an observable list of rows, the server that
 * answers from it, the collection and a spy for 'ready'; changing the rows directly plays the part
 * of other users. Most tests compare the ids at given positions and the offsets of the requests,
 * to show that no record is missed or asked for needlessly. The cases at the end replace `sync` to
 * check how the total is read from an answer.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { Collection, type CollectionOptions, type Model } from 'zqs/zqmodel';
import { makeRows } from '../../test/contract';
import { RECORDS_URL, RecordServer } from './record-server';

/**
 * Gives null for a position that is not loaded and also for a new record without an id, so the two
 * look alike in a comparison.
 */
const getIds = (models: (Model | null | undefined)[]) => models.map((model) => model?.id ?? null);

function makeCollection(count: number, options?: CollectionOptions) {
  const rows = ko.observableArray(makeRows(count));
  const server = new RecordServer(rows);
  // The options come last, so a test can override the block size as well as add a limit.
  const collection = new Collection(null, { url: RECORDS_URL, fetchSize: 5, ...options });
  const ready = vi.fn();
  collection.on('ready', ready);
  // One number for each request in the order of sending, so the result also tells how many there
  // were.
  const getOffsets = () => server.requests.map((query) => Number(query.get('offset')));
  return { rows, server, collection, ready, getOffsets };
}

describe('a virtual collection', () => {
  it('fetches what is missing, one request after the other', async () => {
    const { collection, ready, getOffsets } = makeCollection(12);
    const models = await Promise.all([
      collection.at(7),
      collection.at(8),
      collection.at(0),
      collection.at(12),
    ]);
    // Index 8 is in the block that index 7 brings, and index 12 is just behind the end and gives
    // null without a request of its own.
    expect(getIds(models)).toEqual([8, 9, 1, null]);
    // The length is the total that the server tells, while `size()` counts what is loaded: 7 to 11
    // and 0 to 4 make 10.
    expect([getOffsets(), collection.length, collection.size()]).toEqual([[7, 0], 12, 10]);
    expect(ready).toHaveBeenCalledOnce();
    expect(getIds(await collection.IterativeAt(10, 15))).toEqual([11, 12]);
    expect(getIds([await collection.at(-1)])).toEqual([12]);
    expect(getIds((await collection.first(3)) as Model[])).toEqual([1, 2, 3]);
    expect(getOffsets()).toEqual([7, 0]);
  });

  it('gives the range that there is, without asking twice', async () => {
    const { collection, getOffsets } = makeCollection(12);
    // A range without rows needs nothing, so it counts as local even before the first request.
    expect(collection.isRangeLocal(0, 0)).toBe(true);
    expect(collection.isRangeLocal(0, 1)).toBe(false);
    expect(await collection.setRangeLocal(3, 7)).toMatchObject({ start: 3, count: 7 });
    expect(getIds((await collection.setRangeLocal(8, 10)).models)).toEqual([9, 10, 11, 12]);
    await collection.setRangeLocal(4, 8);
    // The first range needs 3 to 9 and gets it in one request, though it is longer than a block.
    // The second begins at 8 but lacks its rows from 10 on; the third lies within what is there.
    expect(getOffsets()).toEqual([3, 10]);
    // The range from 8 to 17 reaches behind the end, but the total of 12 is known and nothing is
    // missing up to there. The indexes 0 to 2 were not asked for.
    expect([collection.isRangeLocal(8, 10), collection.isRangeLocal(0, 5)]).toEqual([true, false]);
  });

  it('fails what waits behind a failure, and recovers', async () => {
    const { server, collection, ready } = makeCollection(12);
    server.status = 500;
    const failed = vi.fn();
    collection.on('error', failed);
    const results = await Promise.allSettled([collection.at(0), collection.at(5)]);
    const [first, second] = results.map((result) => (result as PromiseRejectedResult).reason);
    expect(first).toMatchObject({ message: 'Refused', status: 'error', collection });
    // The second read waits for the first and fails with the very same error object, without a
    // request of its own.
    expect([second === first, server.calls.length]).toEqual([true, 1]);
    // The failure is told by the promises alone, not by an 'error' event.
    expect([ready.mock.calls.length, failed.mock.calls.length]).toEqual([0, 0]);
    server.status = 200;
    expect(getIds([await collection.at(5)])).toEqual([6]);
    expect(ready).toHaveBeenCalledOnce();
  });

  it('lets go of what was used longest ago, but never of edits', async () => {
    const { collection } = makeCollection(20, { modelLimit: 10 });
    const edited = (await collection.at(0)) as Model;
    edited.set('name', 'edited');
    await collection.at(5);
    await collection.at(10);
    // Three blocks bring 15 models, so five have to go. The oldest are the ids 1 to 5, but 1 is
    // edited and stays; id 6 from the next block leaves in its place.
    expect(getIds(collection.models.slice(0, 8))).toEqual([1, null, null, null, null, null, 7, 8]);
    expect(collection.size()).toBe(10);
    expect(getIds([await collection.at(1)])).toEqual([2]);
    expect(edited.get('name')).toBe('edited');
  });

  it('keeps its place when the page or others add and remove records', async () => {
    const { rows, collection } = makeCollection(12);
    await collection.setRangeLocal(0, 5);
    collection.add({ name: 'new' }, { at: 2 });
    // The new record takes position 2 and shows as null. The others stand one further on, so
    // positions behind it have to be converted before they are used as offsets for the server.
    expect(getIds((await collection.setRangeLocal(0, 8)).models)).toEqual(
      [1, 2, undefined, 3, 4, 5, 6, 7].map((id) => id ?? null),
    );
    rows.push({ id: 13, name: 'b' });
    // The answer to this range reveals the new total. That is the number of the server's records,
    // without the unsaved one, which must still be there exactly once.
    await collection.setRangeLocal(10, 2);
    // The positions have another meaning now.
    expect(collection.totalResults).toBe(13);
    expect(collection.models.filter((model) => model?.get('name') === 'new')).toHaveLength(1);
  });

  it('misses no record when the total changes while a new one stands before it', async () => {
    const { rows, collection } = makeCollection(12);
    await collection.setRangeLocal(0, 5);
    collection.add({ name: 'new' }, { at: 2 });
    rows.push({ id: 13, name: 'b' });
    await collection.at(6);
    // The first 13 positions hold the 13 records of the server in their order, so the new record
    // no longer stands among them.
    expect(getIds(await collection.IterativeAt(0, 13))).toEqual(rows().map(({ id }) => id));
  });

  it('misses no record behind one that the page has put between them and saved', async () => {
    const { rows, collection } = makeCollection(20, { modelLimit: 10 });
    await collection.setRangeLocal(0, 5);
    const model = collection.add({ name: 'new' }, { at: 7 }) as Model;
    await model.save();
    const ids = rows().map(({ id }) => id);
    // The server appends the saved record at the end, while the collection keeps it at position 7
    // where the page put it. The expected order is built by moving the last id there.
    ids.splice(7, 0, ids.pop() as number);
    expect(getIds(await collection.IterativeAt(0, 25))).toEqual(ids);
    // With a limit of 10 for 21 records, much of the first pass has been dropped again, so this
    // pass has to load anew and still must neither repeat nor skip one.
    expect(getIds(await collection.IterativeAt(0, 25))).toEqual(ids);
  });

  it('keeps the others when one leaves that the server still has', async () => {
    const { collection, getOffsets } = makeCollection(12);
    await collection.setRangeLocal(0, 5);
    collection.remove(2);
    expect(getIds(await collection.IterativeAt(0, 14))).toEqual([1, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12]);
    // Twelve records in blocks of five take three requests. More would mean that the removal had
    // shifted the offsets or thrown away loaded rows.
    expect(getOffsets()).toHaveLength(3);
  });

  it('misses no record when the page creates one before the end is known', async () => {
    const { rows, server, collection } = makeCollection(12);
    server.tellsOnlyRows = true;
    await collection.setRangeLocal(0, 5);
    await new Promise((success) => collection.create({ name: 'new' }, { success: () => success(null) }));
    // A count of -1 asks for everything up to the end, which the collection has to find by itself
    // here.
    const { models } = await collection.setRangeLocal(0, -1);
    // Compared as sets, because the position of the created record is left open.
    expect(new Set(getIds(models))).toEqual(new Set(rows().map(({ id }) => id)));
  });

  it('gives all that there is in spite of its limit, also beside a new record', async () => {
    const { collection } = makeCollection(12, { modelLimit: 5 });
    await collection.setRangeLocal(0, 5);
    collection.add({ name: 'new' });
    // The limit of 5 must not drop models of the range that is being given: 12 records and the new
    // one make 13.
    expect(await collection.setRangeLocal(0, -1)).toMatchObject({ count: 13 });
  });

  it('knows how many there are once one has been destroyed', async () => {
    const { collection } = makeCollection(11);
    await ((await collection.at(10)) as Model).destroy();
    expect([collection.length, collection.totalResults]).toEqual([10, 10]);
  });

  it('is sorted by the server, and keeps edits meanwhile', async () => {
    const { server, collection } = makeCollection(7);
    ((await collection.at(6)) as Model).set('name', 'edited');
    const refresh = vi.fn();
    collection.on('refresh', refresh);
    collection.comparator = 'id';
    collection.sortDirection = -1;
    // Announces itself with one 'refresh' at once; the rows in their new order are loaded when
    // they are asked for.
    collection.sort();
    expect(refresh).toHaveBeenCalledOnce();
    expect(getIds([await collection.at(1)])).toEqual([6]);
    expect(((await collection.at(0)) as Model).get('name')).toBe('edited');
    // A falling direction is sent as a minus before the attribute. Of the ids 7 to 1, position 0
    // is therefore the edited 7 and position 1 is 6.
    expect(server.requests.at(-1)?.get('sort')).toBe('-id');
    // With part of the records loaded, a minimum over them could be wrong, so the method throws
    // and names itself in the message.
    expect(() => collection.min(() => 1)).toThrow('min');
  });

  it('has room for what the page has created when it is sorted', async () => {
    const { collection } = makeCollection(7);
    await collection.at(0);
    await (collection.add({ name: 'new' }) as Model).save();
    collection.sort();
    // Checked straight after sorting, before any new answer: seven rows and the created one must
    // already be counted.
    expect(collection.length).toBe(8);
  });

  it('asks the server for what has certain attributes', async () => {
    const { collection } = makeCollection(7);
    const sync = vi.fn<Collection['sync']>(
      (_method, _collection, { success }) => void success?.([{ id: 3 }]),
    );
    collection.sync = sync;
    // Objects in the array become parts separated by a comma, conditions within one object are
    // joined by a plus, and the empty object leaves no trace.
    const found = await collection.where([
      {
        age: [
          { value: 20, comparator: '>' },
          { value: 30, comparator: '<' },
        ],
      },
      {},
      { name: 'a' },
    ]);
    expect(getIds(found)).toEqual([3]);
    // What was found is given to the caller without being put into the collection.
    expect(collection.size()).toBe(0);
    const address = collection._getReadAddress(sync.mock.calls[0][2]);
    // `searchParams.get` would turn a bare plus into a space, so this also shows that the address
    // encodes it.
    expect(new URL(address).searchParams.get('filter')).toBe('age>20+age<30,name=a');
  });

  it('ends all requests at once', async () => {
    const { server, collection } = makeCollection(7);
    expect(await collection.abort()).toBeNull();
    server.waiting = [];
    const waiting = Promise.allSettled([collection.at(0), collection.setRangeLocal(3, 2)]);
    // Both requests have to be under way, or the abort would have nothing to end.
    await vi.waitUntil(() => server.calls.length === 2);
    expect(await collection.abort()).toBeNull();
    expect((await waiting).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
    expect(collection._xhrs.size).toBe(0);
    // Releases the held answers after the abort, so that none of them stays open behind the test.
    server.waiting.forEach((answer) => void answer());
  });
});

// A text counts by its leading number. Without a total, two items in a block of five mean that the
// end is reached, so the total is 2; if the answer says that more follow, the total stays unknown,
// written as -1.
it.each<[string, object, object, number | undefined]>([
  ['a number', { totalSize: 25 }, {}, 25],
  ['a text', { totalSize: '25 rows' }, {}, 25],
  ['another name', { count: 9 }, { pagingNames: { totalSize: 'count' } }, 9],
  ['a last block', {}, {}, 2],
  ['a block that others follow', { hasMore: true }, {}, -1],
])('reads the total from %s', async (_, answer, options, total) => {
  const collection = new Collection(null, { url: 'items', fetchSize: 5, ...options });
  collection.sync = (_method, _collection, request) => {
    request.success?.({ ...answer, items: [{ id: 1 }, { id: 2 }] });
    return undefined;
  };
  // The replaced `sync` calls back before it returns, so the results can be read on the next line
  // without waiting.
  collection.fetch();
  expect(collection.totalResults).toBe(total);
  // Two items are loaded, so more are to come if the total is 25, 9 or unknown, but not if it is
  // 2.
  expect(collection.hasMore).toBe(total !== 2);
});
