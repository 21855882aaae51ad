import { WorkQueue } from 'zqs/zqworkqueue';
import type { PersistenceStore, StoreOptions } from './store';

/** Makes the stores of one kind. */
export interface PersistenceStoreFactory {
  /** Gives a new store that is ready for use. */
  createPersistenceStore(name: string, options?: StoreOptions): Promise<PersistenceStore>;
}

type StoreClass = new (name: string) => PersistenceStore;

export function makeStoreFactory(Store: StoreClass): PersistenceStoreFactory {
  return {
    async createPersistenceStore(name, options) {
      const store = new Store(name);
      await store.Init(options);
      return store;
    },
  };
}

/**
 * Lets each operation of a store wait until the one before it has ended, so that none sees what another has half done.
 * What an operation calls of its own store runs at once.
 */
function runInTurns(store: PersistenceStore): PersistenceStore {
  const queue = new WorkQueue();
  return new Proxy(store, {
    get(target, name) {
      const member: unknown = Reflect.get(target, name, target);
      if (typeof member !== 'function') return member;
      return (...values: unknown[]) =>
        queue.run(() => target._operate(async () => member.apply(target, values)));
    },
  });
}

/** Makes the factory of a kind of store whose operations take several steps. */
export function makeQueuedStoreFactory(Store: StoreClass): PersistenceStoreFactory {
  const { createPersistenceStore } = makeStoreFactory(Store);
  return {
    createPersistenceStore: async (name, options) => runInTurns(await createPersistenceStore(name, options)),
  };
}
