/*
 * Puts single stores into surroundings that fail or differ: a file that can't be written, a closed
 * database connection, an unknown adapter, a browser that refuses binaries, and a query plug-in.
 * Most of these are brought about by replacing methods on prototypes, which all later users in the
 * same window would share. So the replacements are taken back, or made in a separate page that is
 * closed at the end. The last test needs no store and sorts plain rows with `findRows`.
 */
import Database from 'pouchdb-browser';
import { afterEach, expect, it, vi } from 'vitest';
import { listFiles, openDirectory, openRoot } from '../stores/device-files';
import { findRows } from '../stores/find-expression';
import { openPage, Plant } from './plant';
import { makeName, STORE_KINDS } from './store-kinds';

afterEach(() => {
  // A PouchDB plug-in puts its methods on the shared prototype. Left there, they would also answer
  // the queries of document databases opened by later tests. Deleting a name that is absent does
  // no harm, so this can run after each test.
  for (const name of ['find', 'createIndex']) Reflect.deleteProperty(Database.prototype, name);
});

it('keeps what a file store has when the disk is full', async () => {
  const { createPersistenceStore } = STORE_KINDS['device files'];
  const name = makeName();
  const store = await createPersistenceStore(name);
  await store.upsert('a', {}, 'old');
  // The prototype is reached through an object, and replacing `write` on it also affects the
  // writers that the store makes for itself.
  const prototype = Object.getPrototypeOf(await getWriter());
  const write = vi.spyOn(prototype, 'write').mockImplementation(function (this: { onerror(): void }) {
    // The handler is called while `write` is still running, so the store must have set it before
    // it starts to write.
    this.onerror();
  });
  await expect(store.upsert('a', {}, 'new')).rejects.toBeDefined();
  write.mockRestore();
  expect(await store.findByKey('a')).toBe('old');
  // Opening the name once more looks beyond what the first store object may remember.
  expect(await (await createPersistenceStore(name)).findByKey('a')).toBe('old');
});

it('leaves no files behind that no entry is in', async () => {
  const name = makeName();
  const store = await STORE_KINDS['device files'].createPersistenceStore(name);
  const directory = await openDirectory(await openRoot(), `${name}.0`);
  for (const value of ['one', 'two', 'three']) await store.upsert('a', {}, value);
  await store.upsert('b', {}, 'four');
  // Four writes to two keys leave two files, so the file of a replaced value has to go.
  expect(await listFiles(directory)).toHaveLength(2);
  await store.updateKey('a', 'b');
  // The entry of `a` takes the place of the one at `b`, and the file that held `four` goes with
  // it.
  expect(await listFiles(directory)).toHaveLength(1);
  await store.delete();
  expect(await listFiles(directory)).toEqual([]);
});

/** Gives an object of the browser's own that writes into a file. */
function getWriter(): Promise<object> {
  return new Promise((resolve, reject) =>
    window.requestFileSystem!(
      1,
      0,
      ({ root }) =>
        root.getFile(
          makeName('probe'),
          { create: true },
          (file) =>
            (file as unknown as { createWriter(resolve: unknown, reject: unknown): void }).createWriter(
              resolve,
              reject,
            ),
          reject,
        ),
      reject,
    ),
  );
}

it('leaves queries to the plug-in of the document database where there is one', async () => {
  const createIndex = vi.fn(async () => {});
  // This has to be a `function`, since `this` is the database that is being queried. It ignores
  // the selector and gives back all documents, so the checks below are about what the store asks
  // for and how it shapes the answer.
  const find = vi.fn(async function (this: Database, request: { selector: object; fields?: string[] }) {
    const { rows } = await this.allDocs({ include_docs: true });
    return { docs: rows.map(({ doc }) => doc), request };
  });
  const store = await STORE_KINDS['document database'].createPersistenceStore('rows', {
    version: crypto.randomUUID(),
    index: ['key', 'metadata.url', 'metadata.created'],
    adapter: { name: 'idb', plugin: { createIndex, find } },
  });
  // The store's name and both fields run together, with the first dot left out. `key` is in the
  // list given to the store but not in the index.
  const name = 'rowsmetadataurlmetadata.created';
  expect(createIndex).toHaveBeenCalledWith({ index: { fields: ['metadata.url', 'metadata.created'], name } });

  const photo = new Blob(['photo']);
  await store.upsert(5, { url: '/5' }, { photo, name: 'Press' });
  const [{ photo: found }] = await store.find<{ photo: Blob }>();
  expect(await found.text()).toBe('photo');
  // A query without a selector still sends one: every document id is greater than null, so it
  // matches them all.
  expect(find).toHaveBeenLastCalledWith({ selector: { _id: { $gt: null } }, limit: expect.any(Number) });
  const selector = { 'value.name': { $eq: 'Press' } };
  expect(await store.find({ selector, fields: ['key', 'value.name'] })).toEqual([
    { key: '5', value: { name: 'Press' } },
  ]);
  await store.find({ selector, fields: ['key'] });
  // Asked for the key alone, the store also requests `_id`.
  expect(find).toHaveBeenLastCalledWith({ selector, fields: ['key', '_id'], limit: expect.any(Number) });
  await store.delete({ selector });
  expect(await store.keys()).toEqual([]);
});

it('opens the document database again when the browser has ended its connection, also after a failure', async () => {
  // Taken before the spy goes in, so that the refusal below can call the browser's own method.
  const { open } = IDBFactory.prototype;
  const opening = vi.spyOn(IDBFactory.prototype, 'open');
  const endConnections = () => {
    // Each result is an open request, whose `result` is the connection. Reading it throws while
    // the request is pending or when it has failed, so this may run only after successful
    // openings.
    for (const { value } of opening.mock.results) value.result.close();
    opening.mockClear();
  };
  const store = await STORE_KINDS['document database'].createPersistenceStore(makeName());
  await store.upsert('a', {}, 'kept');
  endConnections();
  expect(await store.findByKey('a')).toBe('kept');
  endConnections();
  // The browser refuses an older version.
  opening.mockImplementationOnce((name) => open.call(indexedDB, name, 1));
  await expect(store.findByKey('a')).rejects.toMatchObject({ status: 500 });
  // The refusal holds for one call, so this read passes only if the failed opening isn't kept for
  // later ones.
  expect(await store.findByKey('a')).toBe('kept');
  opening.mockRestore();
});

it('says when the document database can’t be opened', async () => {
  const opening = STORE_KINDS['document database'].createPersistenceStore('rows', {
    adapter: { name: 'none' },
  });
  await expect(opening).rejects.toThrow();
});

it('opens the document database also where the browser keeps no binaries, and says once what that means', async () => {
  // The page has a window of its own, so changing its prototypes leaves the test's window alone.
  // Stores and blobs must come from that window too: `instanceof` fails for a `Blob` of another
  // one.
  const { view, load, close } = await openPage(new Plant());
  const { put } = view.IDBObjectStore.prototype;
  view.IDBObjectStore.prototype.put = function (value, ...key) {
    if (!(value instanceof view.Blob)) return put.call(this, value, ...key);
    put.call(this, null, ...key);
    // The line before has just filled this key, so `add` fails with a constraint error. That gives
    // a request that really fails, as a refused binary would.
    const refused = this.add(null, ...key);
    // Private windows of Safari never answer what else was asked in the transaction.
    if (this.transaction.objectStoreNames.length > 1) this.transaction.abort();
    return refused;
  };
  const { logger } = await load<typeof import('../logger')>('../logger.ts');
  const warn = vi.spyOn(logger, 'warn').mockReturnValue();
  const { STORE_KINDS } = await load<typeof import('./store-kinds')>('./store-kinds.ts');
  const { createPersistenceStore } = STORE_KINDS['document database'];
  const name = makeName();
  await (await createPersistenceStore(name)).upsert('a', {}, { photo: new view.Blob(['photo']) });
  const again = await createPersistenceStore(name);
  expect(await (await again.findByKey<{ photo: Blob }>('a'))!.photo.text()).toBe('photo');
  // The name was opened twice and a blob was written, yet there is one warning.
  expect(warn.mock.calls).toEqual([[expect.stringContaining('private window')]]);
  close();
});

it('sorts texts by their code units, numbers by size and what is absent first', () => {
  const rows = [10, 9, '9.5', undefined, 'Zoo', 'apple'].map((value, i) => ({ key: i, metadata: {}, value }));
  const sort = (values: unknown[], direction: string) =>
    findRows(
      rows.filter(({ value }) => values.includes(value)),
      { sort: [{ value: direction }] },
    );
  // Next to numbers a text counts by its numeric value, so `9.5` lands between 9 and 10.
  expect(sort([10, 9, '9.5', undefined], 'ASC')).toEqual([undefined, 9, '9.5', 10]);
  // `a` has the code unit 97 and `Z` 90, so `apple` comes first when descending.
  expect(sort(['Zoo', 'apple'], 'descending')).toEqual(['apple', 'Zoo']);
  // One sort entry may name one field, since the order of two would be unclear.
  expect(() => findRows(rows, { sort: [{ a: 'asc', b: 'asc' }] })).toThrow('invalid sort criteria');
});
