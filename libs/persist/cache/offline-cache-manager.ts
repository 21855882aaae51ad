/*
 * Shares one cache object per name, so its users see the same keys and pending writes until a
 * delete succeeds.
 */
import { logger } from '../logger';
import { OfflineCache } from './offline-cache';

/** Opens caches by name, each once. */
export class OfflineCacheManager {
  readonly _caches = new Map<string, OfflineCache>();

  /**
   * The callback counts only on the first call for a name; a known cache keeps the one it has.
   */
  open(name: string, handleResourcesStored?: () => Promise<void>): OfflineCache {
    const known = this._caches.get(name);
    if (known) return known;
    const cache = new OfflineCache(name, name, handleResourcesStored);
    this._caches.set(name, cache);
    return cache;
  }

  /** Clears and forgets a cache. Tells whether it did. */
  async delete(name: string): Promise<boolean> {
    logger.log(`Stowvane Toolkit OfflineCacheManager: delete() for name: ${name}`);
    const cache = this._caches.get(name);
    // A failed `clear` gives undefined instead of rejecting, so the cache stays known here.
    if (!cache || !(await cache.clear())) return false;
    this._caches.delete(name);
    return true;
  }
}

export const offlineCacheManager = new OfflineCacheManager();
