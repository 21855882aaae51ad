import { extractBaseUrl } from '../cache/cache-keys';
import { forbidsStoring } from '../cache/cache-strategies';
import { noteAcceptedEdits } from '../cache/edits-on-top';
import { resourceChanges } from '../cache/entity-rows';
import { persistenceManager } from '../interception/persistence-manager';
import { getReplayId } from '../records/replay-mark';
import { asksToSignIn } from '../records/response-record';
import { toEntryId } from '../stores/store';
import { applyUndoRedo, getResourceIds } from '../sync/undo-redo';
import { getItemId } from './offline-answers';
import {
  applyChanges,
  getChangedIds,
  planChanges,
  REPLACING,
  type ResourceChange,
  readChanges,
  toEdits,
  toRemoval,
} from './resource-writes';

/**
 * Logs a write that the server doesn't know of. Its writer hears either that it is saved, or that it isn't and will never
 * be sent.
 * @param mayHaveArrived whether it went out, and nobody knows what became of it
 */
export async function keepWrite(
  request: Request,
  answer: Response,
  place: number,
  mayHaveArrived: boolean,
): Promise<void> {
  const syncManager = persistenceManager.getSyncManager();
  // Shredders are the application's and may take their time, so nobody else waits for them.
  const changes = await readChanges(request, answer);
  await persistenceManager.getCache()._whenStored();
  await resourceChanges.run(async () => {
    request.signal.throwIfAborted();
    const undoRedo = await planChanges(changes);
    const requestId = await syncManager.insertRequest(request, {
      undoRedoDataArray: undoRedo,
      place,
      mayHaveArrived,
    });
    if (!requestId) return;
    try {
      // Only now, so that nobody sees an edit after a crash that will never be sent.
      await syncManager._redoLog((id) => id >= requestId, getResourceIds(undoRedo));
      request.signal.throwIfAborted();
    } catch (error) {
      // What can't be taken out of the log again will be sent, and so is saved.
      if (!(await syncManager.removeRequest(requestId))) return;
      await applyUndoRedo(undoRedo, 'undo');
      throw error;
    }
  });
}

/**
 * Gives what a write may leave on the device when the server's answer may not stay there: what the page has sent, of
 * resources that the server lets people keep when they read them. What only the answer tells has to be read anew; until
 * then people have what was known before.
 */
async function omitAnswer(request: Request, changes: ResourceChange[]): Promise<ResourceChange[]> {
  const cache = persistenceManager.getCache();
  const kept = await cache._getStoresInUse();
  const isKept = ({ storeName }: ResourceChange) => kept.has(storeName);
  const sent = REPLACING.includes(request.method) ? await readChanges(request, new Response()) : [];
  const known = new Set(sent.flatMap(getChangedIds));
  const written = changes.filter(({ operation }) => operation === 'upsert').flatMap(getChangedIds);
  const untold = new Set(written.filter((id) => !known.has(id)));
  if (untold.size > 0) {
    await cache._noteOutdated(({ elements }) =>
      elements.some(({ name, resourceType, keys = [] }) =>
        // What is new, or otherwise now, may belong into any list.
        resourceType === 'collection'
          ? changes.some(({ storeName }) => storeName === name)
          : keys.some((key) => untold.has(toEntryId(name, key))),
      ),
    );
  }
  const forgotten = changes.filter((change) => change.operation === 'remove' || !isKept(change));
  return [...forgotten.map(toRemoval), ...sent.filter(isKept)];
}

/** Brings log and stored resources to what the server has made of a write. */
export async function noteAcceptedWrite(request: Request, answer: Response, place: number): Promise<void> {
  if (await asksToSignIn(answer)) return;
  const syncManager = persistenceManager.getSyncManager();
  const replayId = getReplayId(request);
  if (!replayId && REPLACING.includes(request.method)) await syncManager._removeReplaced(request.url, place);
  let changes = await readChanges(request, answer);
  const edits = toEdits(changes);
  const tag = answer.headers.get('etag');
  noteAcceptedEdits(edits, request.url, tag);
  const cache = persistenceManager.getCache();
  // What the server said before must not end up above this.
  await cache._whenStored();
  // What was written offline is stored already and stays.
  if (forbidsStoring(answer)) changes = replayId ? [] : await omitAnswer(request, changes);
  await resourceChanges.run(async () => {
    await cache._updateShreddedStoreNames(changes.map(({ storeName }) => storeName));
    await applyChanges(changes);
    // The server's answer may be older than the edits that wait.
    await syncManager._redoLog((id) => !replayId || id > replayId, changes.flatMap(getChangedIds));
  });
  // Whoever changes them without a network expects this version. Old values keep the one that they had.
  if (tag && edits.size > 0) await cache._noteTag(request.url, tag, replayId ? edits : toEdits(changes));
  // Only the server can tell where a new resource belongs, and what it has made of one without a word.
  if (request.method === 'POST' || (request.method === 'PATCH' && edits.size === 0)) {
    const [address, id] = [extractBaseUrl(request.url), getItemId(request.url)];
    await cache._noteOutdated(
      ({ baseUrl, elements }) =>
        baseUrl === address || elements.some(({ keys }) => keys?.some((key) => String(key) === id)),
    );
  }
}
