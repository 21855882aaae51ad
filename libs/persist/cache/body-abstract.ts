/*
 * Keeps a short JSON note of the resources in a response body, and compares such notes to find
 * resources that only the given responses use.
 */
import { logger } from '../logger';
import { toEntryId } from '../stores/store';
import type { CacheEntry } from './cache-handler';
import type { ShreddedData } from './endpoints';
import { isKey } from './entity-rows';

function isNamed(key: unknown): boolean {
  if (!isKey(key)) logger.warn('should not have undefined key in the shredded data');
  return isKey(key);
}

/** Notes in place of a body which stored resources it is made of. */
export function writeAbstract(elements: ShreddedData[]): string {
  // The data itself is left out. Unusable keys go first, since JSON would turn an undefined one
  // into null.
  return JSON.stringify(
    elements.map(({ name, keys, resourceType }) => ({ name, keys: keys?.filter(isNamed), resourceType })),
  );
}

export function readAbstract({ responseData }: CacheEntry['value']): ShreddedData[] | undefined {
  return responseData.bodyAbstract ? JSON.parse(responseData.bodyAbstract) : undefined;
}

/** Gives the resources of some responses that no other response needs. */
export function selectUnshared(values: CacheEntry['value'][], others: CacheEntry['value'][]): ShreddedData[] {
  const needed = new Set(
    others
      .flatMap((value) => readAbstract(value) ?? [])
      .flatMap(({ name, keys = [] }) => keys.map((key) => toEntryId(name, key))),
  );
  // If these values note keys 1 and 2 of a name and the others note 2, key 1 remains. An element
  // whose keys are all needed stays, with an empty list.
  return values
    .flatMap((value) => readAbstract(value) ?? [])
    .map(({ name, keys, ...rest }) => ({
      ...rest,
      name,
      keys: keys?.filter((key) => !needed.has(toEntryId(name, key))),
    }));
}
