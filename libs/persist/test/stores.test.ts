/*
 * Holds every kind of store to one set of rules, so that code written for one also works with
 * another. Each test opens a store under a new name, writes through `upsert` or `upsertAll` and
 * reads back by key or by query. Two tests allow for a difference between kinds: moving a missing
 * entry, and opening a store again. Where the order of keys isn't promised, the tests sort them
 * before comparing.
 */
import { describe, expect, it } from 'vitest';
import { Logger } from 'zqs/zqlogger';
import type { PersistenceStore, StoreRow } from '../stores/store';
import { makeName, STORE_KINDS } from './store-kinds';

/**
 * What isn't a blob passes unchanged, so a failing comparison shows what came instead.
 */
const readText = async (value: unknown) => (value instanceof Blob ? value.text() : value);

/**
 * Keys count up while `created` counts down, so sorting by one can't pass for sorting by the
 * other. For three rows the keys are 1, 2, 3, `created` is 3, 2, 1 and `hall` is 0, 1, 0.
 */
function makeRows(count: number): StoreRow[] {
  return Array.from({ length: count }, (_, key) => ({
    key: key + 1,
    metadata: { created: count - key },
    value: { name: `Press ${key + 1}`, hall: key % 2 },
  }));
}

describe.each(Object.entries(STORE_KINDS))('a store in the %s', (kind, factory) => {
  const open = (name = makeName(), version = '0') => factory.createPersistenceStore(name, { version });

  async function openWithRows(count: number): Promise<PersistenceStore> {
    const store = await open();
    await store.upsertAll(makeRows(count));
    return store;
  }

  it('starts empty, and has what was written', async () => {
    const store = await open();
    expect(await store.find()).toEqual([]);
    await store.upsert('a', { created: 1 }, { name: 'Press' });
    await store.upsert('a', { created: 2 }, { name: 'Oven' });
    expect(await store.findByKey('a')).toEqual({ name: 'Oven' });
    expect(await store.findByKey('b')).toBeUndefined();
    expect(await store.find()).toEqual([{ name: 'Oven' }]);
    const [row] = await store.find<StoreRow>({ fields: ['key', 'metadata.created'] });
    // The second write replaced the metadata along with the value, and the value is left out
    // because `fields` doesn't name it.
    expect(row).toEqual({ key: 'a', metadata: { created: 2 } });
  });

  it('takes a number and its text for the same key', async () => {
    const store = await openWithRows(3);
    await store.upsert('2', {}, 'changed');
    expect(await store.findByKey(2)).toBe('changed');
    // The answer follows the list of keys: same order, a repeated key answered twice, and
    // undefined where there is no entry.
    expect(await store.findAllByKey([3, 'none', '2', 3])).toEqual([
      { name: 'Press 3', hall: 0 },
      undefined,
      'changed',
      { name: 'Press 3', hall: 0 },
    ]);
    expect((await store.keys()).sort()).toEqual(['1', '2', '3']);
    // Key 2 alone is outside the list, though the list mixes a number and a text.
    await store.delete({ selector: { key: { $nin: [1, '3'] } } });
    expect((await store.keys()).sort()).toEqual(['1', '3']);
    expect(await store.removeByKey('1')).toBe(true);
    // The result tells whether there was an entry to remove.
    expect(await store.removeByKey(1)).toBe(false);
  });

  it('selects and sorts', async () => {
    const store = await openWithRows(12);
    const sorted = await store.find<{ name: string }>({
      selector: { 'value.hall': '1', 'metadata.created': { $lt: 10 } },
      sort: ['metadata.created'],
    });
    // Hall 1 has the even presses, and `created` is 13 minus the number. Press 2 has 11 and drops
    // out, Press 4 has 9 and stays. Ascending by `created`, Press 12 comes first with 1. The text
    // `1` in the selector matches the number 1.
    expect(sorted.map(({ name }) => name)).toEqual(['Press 12', 'Press 10', 'Press 8', 'Press 6', 'Press 4']);
    const keys = await store.find({
      fields: ['key'],
      selector: { $or: [{ key: 3 }, { key: { $eq: '7' } }] },
    });
    expect(keys).toEqual(expect.arrayContaining([{ key: '3' }, { key: '7' }]));
    expect(keys).toHaveLength(2);
    // A condition on one field may have one operator. Two are refused even where the second would
    // exclude nothing.
    await expect(store.find({ selector: { key: { $eq: 1, $nin: [] } } })).rejects.toThrow('parsing error ');
  });

  it('writes over a version only when that is the expected one', async () => {
    const store = await open();
    // Nothing is stored yet, so there is no version that the expected one could differ from.
    await store.upsert('a', { versionIdentifier: '1' }, 'first', 'any');
    // The stored version is 1 and the caller expects 2, so the write is refused and the old value
    // stays.
    await expect(store.upsert('a', { versionIdentifier: '3' }, 'lost', '2')).rejects.toEqual({ status: 409 });
    expect(await store.findByKey('a')).toBe('first');
    await store.upsert('a', { versionIdentifier: '2' }, 'second', '1');
    expect(await store.findByKey('a')).toBe('second');
  });

  it('moves an entry, and keeps one that moves to where it is', async () => {
    const store = await openWithRows(2);
    await store.updateKey(1, 2);
    // The entry that was at key 2 is overwritten by the one that moves there.
    expect(await store.find()).toEqual([{ name: 'Press 1', hall: 0 }]);
    // Both are the same key. A move that writes the new key and then removes the old one would
    // lose the entry here.
    await store.updateKey(2, '2');
    expect(await store.find()).toEqual([{ name: 'Press 1', hall: 0 }]);
    Logger.option('writer', {});
    const missing = store.updateKey('none', 'other');
    // The document database lets a missing key pass in silence. The others reject with a bare
    // text, not an `Error`.
    if (kind === 'document database') await missing;
    else await expect(missing).rejects.toBe('No existing key found to update');
  });

  it('keeps binaries with their type and name, wherever they are in a value', async () => {
    const store = await open();
    const photo = new File(['photo'], 'press.jpg', { type: 'image/jpeg', lastModified: 5 });
    const value = {
      'a.b': photo,
      list: [{ scan: new Blob(['scan'], { type: 'image/png' }) }, null],
      bytes: new TextEncoder().encode('bytes').buffer,
      $binary: 'a name like any other',
    };
    await store.upsertAll([
      { key: 'parts', metadata: {}, value },
      { key: 'whole', metadata: {}, value: photo },
    ]);
    const parts = (await store.findByKey<typeof value>('parts'))!;
    expect(parts['a.b']).toMatchObject({ name: 'press.jpg', type: 'image/jpeg', lastModified: 5 });
    expect(await readText(parts['a.b'])).toBe('photo');
    const { scan } = parts.list[0]!;
    // The null beside the blob stays in its place in the list.
    expect([scan.type, await readText(scan), parts.list[1]]).toEqual(['image/png', 'scan', null]);
    expect(await new Response(parts.bytes).text()).toBe('bytes');
    expect(parts.$binary).toBe('a name like any other');
    const whole = (await store.findByKey<File>('whole'))!;
    expect([whole.name, whole.type, await whole.text()]).toEqual(['press.jpg', 'image/jpeg', 'photo']);
    const [found] = await store.find<typeof value>({ selector: { key: 'parts' } });
    expect(await readText(found['a.b'])).toBe('photo');
  });

  it('takes any text for a key', async () => {
    const store = await open();
    // These are awkward for one kind or another: PouchDB reserves ids that start with an
    // underscore, and slashes or dots mean something in file paths.
    const keys = ['_hidden', 'a/b?c=1', '$', '../x', 'Öfen'];
    await store.upsertAll(keys.map((key) => ({ key, metadata: {}, value: key })));
    // `sort` also reorders `keys` itself. The next check still holds, as it asks with the same
    // list that it compares with.
    expect((await store.keys()).sort()).toEqual(keys.sort());
    expect(await store.findAllByKey(keys)).toEqual(keys);
    await store.delete({ selector: { key: '_hidden' } });
    expect(await store.removeByKey('../x')).toBe(true);
    expect(await store.keys()).toHaveLength(3);
  });

  it('empties itself and goes on', async () => {
    const store = await openWithRows(120);
    await store.delete();
    expect(await store.keys()).toEqual([]);
    await store.upsert(1, {}, 'new');
    // The store object stays usable after it has been emptied, without being opened again.
    expect(await store.find()).toEqual(['new']);
  });

  it('lets the last of many writes win', async () => {
    const store = await open();
    // None of these writes waits for the one before. The store has to finish them in the order of
    // the calls, without reporting a conflict.
    await Promise.all(Array.from({ length: 20 }, (_, i) => store.upsert('a', {}, { turn: i })));
    expect(await store.find()).toEqual([{ turn: 19 }]);
    // When one list has a key several times, its last row counts.
    await store.upsertAll([1, 2, 3].map((turn) => ({ key: 'a', metadata: {}, value: { turn } })));
    expect(await store.find()).toEqual([{ turn: 3 }]);
  });

  it('holds apart names and versions, and opens again with what it had', async () => {
    const name = makeName('../x/');
    const [first, second] = await Promise.all([open(name, '1'), open(name, '2')]);
    await first.upsert('a', { created: 1 }, 'one');
    await second.upsert('a', { created: 1 }, 'two');
    const again = await open(name, '1');
    // A store in memory starts empty each time it is created, even under the same name and
    // version.
    expect(await again.findByKey('a')).toBe(kind === 'memory' ? undefined : 'one');
  });

  it('keeps what it gives and gets as its own', async () => {
    const store = await open();
    const value = { name: 'Press', parts: [{ id: 1 }] };
    await store.upsert('a', {}, value);
    // Changes made by the caller after writing, or to a value it has read, must not reach the
    // store, so it has to copy in both directions.
    value.parts[0].id = 2;
    const read = (await store.findByKey<typeof value>('a'))!;
    read.name = 'Oven';
    expect(await store.findByKey('a')).toEqual({ name: 'Press', parts: [{ id: 1 }] });
  });
});
