/*
 * Follows stores through the manager: opened by name and version, created by a factory, listed,
 * and emptied. Every test gets a new manager that creates stores in memory unless told otherwise.
 * The last test makes its own managers over local storage, because it needs entries that outlive
 * the manager that wrote them.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { LocalPersistenceStoreFactory } from '../stores/local-store';
import { ArrayPersistenceStoreFactory } from '../stores/memory-store';
import { PersistenceStoreManager } from '../stores/store-manager';
import { makeName } from './store-kinds';

let manager: PersistenceStoreManager;

beforeEach(() => {
  manager = new PersistenceStoreManager();
  manager.setDefaultStoreFactory(ArrayPersistenceStoreFactory);
});

it('opens each version of a store once, whoever asks at the same time', async () => {
  const [first, second] = await Promise.all([
    manager.openStore('https://plant/machines'),
    manager.openStore('https://plant/machines', { version: '0' }),
  ]);
  // A store opened without a version has the version `0`, and two requests at the same time share
  // one opening.
  expect(second).toBe(first);
  // The name is compared without `://`, so both spellings lead to one store.
  expect(await manager.openStore('httpsplant/machines')).toBe(first);
  expect(await manager.openStore('httpsplant/machines', { version: '1' })).not.toBe(first);
});

it('tries again after a factory has failed, and needs one', async () => {
  const createPersistenceStore = vi
    .fn(ArrayPersistenceStoreFactory.createPersistenceStore)
    .mockRejectedValueOnce(new Error('The disk is full'));
  manager.setStoreFactory('machines', { createPersistenceStore });
  await expect(manager.openStore('machines')).rejects.toThrow('The disk is full');
  // The factory fails once. This passes only if the rejected opening isn't kept as the store's
  // result.
  expect(await (await manager.openStore('machines')).keys()).toEqual([]);
  await expect(new PersistenceStoreManager().openStore('machines')).rejects.toThrow(
    'no factory is registered to create the store.',
  );
});

it('lists the stores that there have been, with their versions', async () => {
  await Promise.all(['2', '1', '2'].map((version) => manager.openStore('_a/b', { version })));
  await manager.openStore('hidden', { skipMetadata: true });
  const stores = await manager.getStoresMetadata();
  expect([...stores.keys()]).toEqual(['_a/b']);
  expect(stores.get('_a/b')).toMatchObject({
    persistenceStoreFactory: ArrayPersistenceStoreFactory,
    versions: ['2', '1'],
  });
});

it('empties all versions of a store, also those of an earlier visit', async () => {
  const name = makeName();
  const open = (version: string) => {
    // A new manager for each call knows nothing of the stores opened before, as after a reload.
    const visit = new PersistenceStoreManager();
    visit.setDefaultStoreFactory(LocalPersistenceStoreFactory);
    return visit.openStore(name, { version }).then((store) => ({ visit, store }));
  };
  for (const version of ['1', '2']) await (await open(version)).store.upsert('a', {}, version);
  const { visit, store } = await open('2');
  await visit.deleteStore(name);
  expect(await store.keys()).toEqual([]);
  // This manager opened only version 2, so it has to learn of version 1 from what was stored.
  expect(await (await open('1')).store.keys()).toEqual([]);
  await store.upsert('a', {}, 'new');
  expect(await store.find()).toEqual(['new']);
});
