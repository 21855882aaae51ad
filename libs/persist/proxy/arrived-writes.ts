import { CollectionUtils, ZqObject } from 'zqs/zqcore-base';
import { persistenceManager } from '../interception/persistence-manager';
import { isFulfilled } from '../sync/acceptance';

/** What says which version a request expects, and what its body is. */
const WRITE_HEADERS = /^(if|content)-/;

/** Whether each value that was sent is there. Servers add some of their own. */
async function holds(found: Response, sent: Request): Promise<boolean> {
  try {
    const [now, wanted] = (await Promise.all([found.text(), sent.text()])).map((text) => JSON.parse(text));
    if (![now, wanted].every(CollectionUtils.isPlainObject)) return ZqObject.compareValues(now, wanted);
    return Object.entries(wanted).every(([name, value]) => ZqObject.compareValues(now[name], value));
  } catch {
    return false;
  }
}

/**
 * Reads what the server has, and gives it where a write has nothing more to do: the write has arrived before, and only
 * the answer was lost.
 */
export async function readIfDone(request: Request): Promise<Response | undefined> {
  const { url, method, credentials, signal } = request;
  const headers = [...request.headers].filter(([name]) => !WRITE_HEADERS.test(name));
  const reading = new Request(url, { headers, credentials, signal, cache: 'no-store' });
  const found = await persistenceManager.browserFetch(reading);
  const isDone = found.ok
    ? method === 'PUT' && (await holds(found.clone(), request))
    : isFulfilled(request, found);
  return isDone ? found : undefined;
}
