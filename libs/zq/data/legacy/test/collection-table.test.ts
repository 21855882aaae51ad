/*
 * Puts a collection of models behind CollectionTableDataSource and the TableDataSourceAdapter, and
 * checks what a table gets to read and to hear. Both kinds of collection go through
 * expectContract: one holds its rows itself, the other fetches them from a RecordServer, so that a
 * server has to be made before such a collection first asks. The tests after that take the data
 * source alone for lookups, sorting and events, and the adapter for reading block by block. In
 * these, a change goes to the model, the collection or the server, and the expectations follow it
 * up to the events and rows of the source.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { CollectionTableDataSource } from 'zqs/zqcollectiontabledatasource';
import { TableDataSourceAdapter } from 'zqs/zqdataprovideradapter';
import { type Attributes, Collection, type Model } from 'zqs/zqmodel';
import { Consumer } from '../../test/consumer';
import { expectContract, makeRows, readAll, type TestRow } from '../../test/contract';
import { RECORDS_URL, RecordServer } from './record-server';

const adapt = (collection: Collection) =>
  new TableDataSourceAdapter(new CollectionTableDataSource(collection)) as TableDataSourceAdapter<
    unknown,
    never
  >;

expectContract({
  title: 'the adapter of a collection',
  make(rows) {
    const collection = new Collection(rows.peek());
    // Removal goes by id because the index of a deleted entry counts in the array before the
    // change, whereas the index of an added one counts in the array after it and can serve as the
    // place to insert.
    const follow = (changes: ko.utils.ArrayChanges<TestRow>) => {
      for (const { status, value, index } of changes) {
        if (status === 'deleted') collection.remove(value.id);
        if (status === 'added') collection.add(value, { at: index });
      }
    };
    rows.subscribe(follow, null, 'arrayChange');
    return adapt(collection);
  },
});

expectContract({
  title: 'the adapter of a virtual collection',
  make(rows) {
    // Nothing holds the instance: the collection reaches the server through RECORDS_URL alone.
    new RecordServer(rows);
    return adapt(new Collection(null, { url: RECORDS_URL, fetchSize: 8 }));
  },
  without: ['mutation'],
});

it('gives rows that stay in touch with their models', async () => {
  const collection = new Collection(makeRows(3));
  const source = new CollectionTableDataSource(collection);
  const changed = vi.fn();
  collection.on('change', changed);
  const row = (await source.fetch())?.data[1] as { name: string };
  // Writing to a row changes the attribute of its model without a 'change' event. In the other
  // direction, a set() on the model shows in the row that was read earlier.
  row.name = 'typed';
  expect([(collection.get(2) as Model).get('name'), changed.mock.calls.length]).toEqual(['typed', 0]);
  (collection.get(2) as Model).set('name', 'saved');
  expect(row.name).toBe('saved');
  expect(await source.at(5)).toBeNull();
  expect(await source.at(0)).toMatchObject({ key: 1, index: 0, data: { id: 1 } });
});

it('tells of what happens to the models', async () => {
  const collection = new Collection(makeRows(2));
  const source = new CollectionTableDataSource(collection);
  const events: string[] = [];
  for (const type of ['add', 'remove', 'change', 'sort', 'refresh', 'reset'])
    source.on(type, (payload) =>
      events.push([type, payload?.keys ?? '', payload?.indexes ?? ''].join(' ').trim()),
    );
  const added = collection.add({ name: 'new' }, { at: 1 }) as Model;
  added.set('name', 'newer');
  // The server has given it an id.
  added.set('id', 9);
  // The new id has replaced the cid as the key. That is why setting it is told as a 'refresh'
  // without keys, and why this removal names 9.
  collection.remove(9);
  // The order lands on the collection itself: 'descending' becomes a sortDirection of -1, and the
  // record with id 2 moves to the front.
  expect(await source.sort({ key: 'name', direction: 'descending' })).toEqual({
    header: 'name',
    direction: 'descending',
  });
  expect([collection.comparator, collection.sortDirection, collection.models[0]?.id]).toEqual([
    'name',
    -1,
    2,
  ]);
  collection.reset();
  expect(events).toEqual([
    `add ${added.cid} 1`,
    `change ${added.cid} 1`,
    'refresh',
    'remove 9 1',
    'sort',
    'reset',
  ]);
});

it('tells of rows by the keys that the collection gives them', async () => {
  const collection = new Collection([{ code: 'a' }, { code: 'b' }], {
    modelId: ({ code }: Attributes) => code,
  });
  const source = new CollectionTableDataSource(collection);
  const events: unknown[] = [];
  for (const type of ['change', 'refresh', 'remove'])
    source.on(type, (rows) => events.push(type, rows?.keys));
  // The key comes from code, so this changes the key from 'a' to 'c' and is told as a 'refresh'.
  // The change of name leaves the key alone and is a 'change' of 'c'.
  collection.models[0]?.set('code', 'c');
  collection.models[0]?.set('name', 'new');
  collection.remove('c');
  expect(events).toEqual(['refresh', undefined, 'change', ['c'], 'remove', ['c']]);
});

it('finds rows before anybody has read them, or tells why not', async () => {
  const server = new RecordServer(makeRows(3));
  server.status = 500;
  const source = new CollectionTableDataSource(new Collection(null, { url: RECORDS_URL }));
  const failed = vi.fn();
  source.on('error', failed);
  await expect(source.get(3)).rejects.toThrow('Refused');
  expect(failed).toHaveBeenCalledOnce();
  // A failed lookup must not stick: the same source asks again and finds key 3 at index 2.
  server.status = 200;
  expect([await source.get(3), await source.at(0)]).toMatchObject([{ key: 3, index: 2 }, { key: 1 }]);
});

it('reads again when the application has fetched, and not for its own fetches', async () => {
  const rows = ko.observableArray(makeRows(12));
  const server = new RecordServer(rows);
  const collection = new Collection(null, { url: RECORDS_URL, fetchSize: 5 });
  const adapters = [adapt(collection), adapt(collection)];
  const refresh = vi.fn();
  for (const adapter of adapters) adapter.addEventListener('refresh', refresh);
  const sortCriteria = [{ attribute: 'name', direction: 'ascending' as const }];
  expect((await readAll(adapters[0], { size: 5, sortCriteria })).length).toBe(12);
  // The other one shows rows in the order of before.
  expect(refresh).toHaveBeenCalledTimes(1);
  // Without sort criteria this read is served from what the collection has. The count stays at the
  // 3 requests of the first read, for 5, 5 and 2 rows.
  await readAll(adapters[1], { size: 5 });
  expect([refresh.mock.calls.length, server.calls.length]).toEqual([1, 3]);
  // Looking something up changes nothing.
  expect(await collection.get(99, { deferred: true })).toBeNull();
  expect([refresh.mock.calls.length, server.calls.length]).toEqual([1, 4]);
  // A fetch by the application concerns both adapters, which share one listener: 1 + 2 = 3 calls.
  await new Promise((success) => collection.fetch({ success }));
  expect(refresh).toHaveBeenCalledTimes(3);
});

it('misses no row when a record is destroyed while the next ones are on their way', async () => {
  const server = new RecordServer(ko.observableArray(makeRows(12)));
  const collection = new Collection(null, { url: RECORDS_URL, fetchSize: 5 });
  const blocks = adapt(collection).fetchFirst({ size: 5 })[Symbol.asyncIterator]();
  const ids: number[] = [];
  // The value is read before done is looked at, so the final result has to carry data too.
  const readBlock = async () => {
    const { value, done } = await blocks.next();
    ids.push(...value.data.map(({ id }: TestRow) => id));
    return !done;
  };
  await readBlock();
  server.waiting = [];
  const reading = readBlock();
  // Without the record with id 2, the one with id 6 moves from position 5 to 4. A second block
  // that simply starts at 5 would leave it out.
  await server.answerAfter(() => (collection.models[1] as Model).destroy());
  await reading;
  while (await readBlock());
  expect(ids).toEqual(makeRows(12).map(({ id }) => id));
});

it('tells of a failure, and a component can read again', async () => {
  const server = new RecordServer(makeRows(3));
  server.status = 500;
  const source = new CollectionTableDataSource(new Collection(null, { url: RECORDS_URL, fetchSize: 5 }));
  const failed = vi.fn();
  source.on('error', failed);
  const consumer = new Consumer(new TableDataSourceAdapter(source));
  await expect(consumer.readAll()).rejects.toThrow('Refused');
  expect(failed).toHaveBeenCalledOnce();
  // After the failure the size is unknown, told as -1 with 'atLeast'. The second read by the same
  // consumer turns it into an actual 3.
  expect([source.totalSize(), source.totalSizeConfidence()]).toEqual([-1, 'atLeast']);
  server.status = 200;
  await consumer.readAll();
  expect([consumer.items.length, source.totalSize(), source.totalSizeConfidence()]).toEqual([3, 3, 'actual']);
});
