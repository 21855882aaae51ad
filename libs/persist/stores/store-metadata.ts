import type { PersistenceStoreFactory } from './store-factory';

/** What the manager knows of a store. */
export class PersistenceStoreMetadata {
  constructor(
    readonly name: string,
    /** Makes the stores of this name, if any does. */
    readonly persistenceStoreFactory: PersistenceStoreFactory | undefined,
    /** The versions that were ever opened, the first one first. */
    readonly versions: string[],
  ) {}
}
