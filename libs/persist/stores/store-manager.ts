import { WorkQueue } from 'zqs/zqworkqueue';
import { logger } from '../logger';
import { DocumentDbPersistenceStoreFactory } from './document-store';
import type { PersistenceStore, StoreOptions } from './store';
import type { PersistenceStoreFactory } from './store-factory';
import { PersistenceStoreMetadata } from './store-metadata';

const PREFIX = 'Stowvane Toolkit PersistenceStoreManager: ';

/** Keys that every kind of store takes: the document database keeps those with a leading underscore for itself. */
const encodeName = (name: string) => encodeURIComponent(name).replaceAll('_', '%5F');

/** Opens the stores of the layer, each name and version once, and knows which there have ever been. */
export class PersistenceStoreManager {
  readonly _DEFAULT_STORE_FACTORY_NAME = '_defaultFactory';
  readonly _METADATA_STORE_NAME = 'systemCache-metadataStore';
  /** The open and opening stores of each name, by version. */
  readonly _stores = new Map<string, Map<string, Promise<PersistenceStore>>>();
  readonly _factories = new Map<string, PersistenceStoreFactory>();
  readonly _storeNameMapping = new Map<string, string>();
  readonly #metadataChanges = new WorkQueue();

  /** Chooses the kind of the stores of one name, before the first is opened. */
  setStoreFactory(name: string, factory: PersistenceStoreFactory): void {
    this._factories.set(this._mapStoreName(name), factory);
  }

  /** Chooses the kind of all stores whose names have no factory of their own. */
  setDefaultStoreFactory(factory: PersistenceStoreFactory): void {
    this._factories.set(this._DEFAULT_STORE_FACTORY_NAME, factory);
  }

  #findFactory(name: string): PersistenceStoreFactory | undefined {
    return this._factories.get(name) ?? this._factories.get(this._DEFAULT_STORE_FACTORY_NAME);
  }

  /** Addresses serve as names, but not every storage takes their "://". */
  _mapStoreName(name: string): string {
    const known = this._storeNameMapping.get(name);
    if (known != null) return known;
    const at = name.lastIndexOf('://');
    const mapped = at < 0 ? name : name.slice(0, at) + name.slice(at + '://'.length);
    this._storeNameMapping.set(name, mapped);
    return mapped;
  }

  async openStore(name: string, options: StoreOptions = {}): Promise<PersistenceStore> {
    logger.log(`${PREFIX}openStore() for name: ${name}`);
    const mapped = this._mapStoreName(name);
    const version = String(options.version || '0');
    const versions = this._stores.get(mapped) ?? new Map<string, Promise<PersistenceStore>>();
    this._stores.set(mapped, versions);
    const known = versions.get(version);
    if (known) return known;
    const opening = this.#createStore(mapped, version, options);
    versions.set(version, opening);
    opening.catch(() => versions.delete(version));
    return opening;
  }

  async #createStore(name: string, version: string, options: StoreOptions): Promise<PersistenceStore> {
    const factory = this.#findFactory(name);
    if (!factory) throw new Error('no factory is registered to create the store.');
    logger.log(`${PREFIX}Calling createPersistenceStore on factory`);
    const store = await factory.createPersistenceStore(name, options);
    if (options.skipMetadata) return store;
    try {
      await this.#metadataChanges.run(() => this._updateStoreMetadata(name, version));
    } catch {
      logger.log(`updating store metadata for store ${name} failed`);
    }
    return store;
  }

  _getMetadataStore(): Promise<PersistenceStore> {
    const name = this._METADATA_STORE_NAME;
    if (!this.#findFactory(name)) this._factories.set(name, DocumentDbPersistenceStoreFactory);
    return this.openStore(name, { skipMetadata: true });
  }

  async #readVersions(name: string): Promise<string[]> {
    const store = await this._getMetadataStore();
    return (await store.findByKey<string[]>(encodeName(name))) ?? [];
  }

  async _updateStoreMetadata(name: string, version: string): Promise<void> {
    let versions: string[];
    try {
      versions = await this.#readVersions(name);
    } catch (error) {
      logger.log(`error getting store metadata for store ${name}`);
      throw error;
    }
    if (versions.includes(version)) return;
    const store = await this._getMetadataStore();
    await store.upsert(encodeName(name), {}, [...versions, version]);
  }

  /** Gives what is known of each store, whether it is open or not. */
  async getStoresMetadata(): Promise<Map<string, PersistenceStoreMetadata>> {
    const result = new Map<string, PersistenceStoreMetadata>();
    try {
      const store = await this._getMetadataStore();
      const rows = await store.find<{ key: string; value: string[] }>({ fields: ['key', 'value'] });
      for (const { key, value } of rows) {
        const name = decodeURIComponent(key);
        result.set(name, new PersistenceStoreMetadata(name, this.#findFactory(name), value));
      }
    } catch {
      logger.log('error occured getting store metadata.');
    }
    return result;
  }

  /** Empties every version of a store, also those that are not open. Who has one open goes on using it. */
  async deleteStore(name: string): Promise<void> {
    const mapped = this._mapStoreName(name);
    const open = this._stores.get(mapped)?.keys() ?? [];
    const versions = new Set([...open, ...(await this.#readVersions(mapped))]);
    await Promise.all(
      Array.from(versions, async (version) => (await this.openStore(name, { version })).delete()),
    );
  }
}

/** The one manager that all of the layer uses. */
export const persistenceStoreManager = new PersistenceStoreManager();
