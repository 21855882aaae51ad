import type { DataProvider, ItemMetadata } from 'zqs/zqdataprovider';
import ZqMap from 'zqs/zqmap';

interface FoundRow<K, D> {
  data: D;
  metadata: ItemMetadata<K>;
}

/** Whether the provider has a row of that key. One that can't tell may have it. */
export async function mayContainKey<K>(provider: DataProvider<K>, key: K): Promise<boolean> {
  // Providers of applications may lack it.
  if (!provider.containsKeys) return true;
  try {
    return (await provider.containsKeys({ keys: new Set([key]) })).results.size > 0;
  } catch {
    return false;
  }
}

/**
 * Finds the rows of keys that a collection hasn't fetched. Those that aren't among them have gone. Nothing when the
 * provider can't look rows up, or fails: then nobody knows.
 */
export async function lookUpRows<K, D>(
  provider: DataProvider<K, D>,
  keys: readonly K[],
): Promise<Map<K, FoundRow<K, D>> | undefined> {
  if (keys.length === 0) return new ZqMap();
  const implementation = provider.getCapability?.('fetchByKeys')?.implementation;
  if (implementation !== 'lookup' && implementation !== 'batchLookup') return undefined;
  try {
    return (await provider.fetchByKeys({ keys: new Set(keys), scope: 'global' })).results;
  } catch {
    return undefined;
  }
}
