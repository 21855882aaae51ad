/*
 * Splits a response into named records for the cache, and puts such records back into a response
 * payload. The resource type noted while splitting decides whether the payload becomes one record
 * or a list.
 */
import type { JsonProcessor } from '../cache/endpoints';
import { URL_HEADER } from '../records/headers';
import { persistenceUtils } from '../records/persistence-utils';

interface Machine {
  id: number;
}

/** Keeps machines apart from the lists and details that they come in. */
export const machineProcessor: JsonProcessor = {
  async shredder(response) {
    const { pathname } = new URL(response.headers.get(URL_HEADER)!);
    // The path starts with a slash, so '/machines/2' splits into '', 'machines' and '2'.
    const name = pathname.split('/')[1];
    const text = await response.text();
    // An empty body would make `JSON.parse` throw.
    if (!text) return [{ name, resourceType: 'single' }];
    if (name === 'photos') {
      return [{ name, resourceType: 'single', keys: [pathname.split('/')[2]], data: [text] }];
    }
    const body: Machine | Machine[] = JSON.parse(text);
    const data = [body].flat();
    const resourceType = Array.isArray(body) ? 'collection' : 'single';
    return [{ name, resourceType, keys: data.map(({ id }) => id), data }];
  },

  async unshredder([{ resourceType, data = [] }], response) {
    return persistenceUtils.setResponsePayload(response, resourceType === 'single' ? data[0] : data);
  },
};
