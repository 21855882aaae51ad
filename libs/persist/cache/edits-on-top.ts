/**
 * Answers of the server that are older than what people have written here. Who saves a record with its old values would
 * undo that, so they get the edits on top before anybody has them.
 */
import { ZqObject } from 'zqs/zqcore-base';
import { persistenceManager } from '../interception/persistence-manager';
import { logger } from '../logger';
import { URL_HEADER } from '../records/headers';
import { isCachedResponse } from '../records/response-record';
import { _getJsonProcessor, type ShreddedData } from './endpoints';
import { fillElement, getResourceIds, isRewritten, shredResponse, unshred } from './entity-rows';

/** What writes have made of resources, by the ids of these. Removed ones have the value null. */
export type Edits = ReadonlyMap<string, unknown>;

/** What the server has accepted while a read is on its way. */
interface Accepted {
  readonly url: string;
  readonly edits: Map<string, unknown>;
  /** The version of the address since then, if the server has told it. */
  tag?: string | null;
}

const acceptedMeanwhile = new Set<Accepted>();

/** Gives the answer as it is where it has no resources, or where the work on these fails. */
async function change(
  request: Request,
  answer: Response,
  work: (elements: ShreddedData[]) => Promise<Response>,
): Promise<Response> {
  const hasResources = request.method === 'GET' && answer.ok && _getJsonProcessor(request.url) != null;
  if (!hasResources || isCachedResponse(answer)) return answer;
  try {
    return await work((await shredResponse(request, answer)) ?? []);
  } catch (error) {
    logger.log(error);
    return answer;
  }
}

async function putOnTop(
  request: Request,
  answer: Response,
  elements: ShreddedData[],
  edits: Edits,
): Promise<Response> {
  const ids = elements.map(getResourceIds);
  if (!ids.flat().some((id) => edits.has(id))) return answer;
  const isGone = elements[0].resourceType === 'single' && ids.flat().every((id) => edits.get(id) === null);
  if (isGone) return new Response(null, { status: 404 });
  const edited = elements.map((element, i) => {
    const values = ids[i].map((id, j) => (edits.has(id) ? (edits.get(id) ?? undefined) : element.data?.[j]));
    return fillElement(element, values);
  });
  const response = new Response(null, answer);
  if (!response.headers.has(URL_HEADER)) response.headers.set(URL_HEADER, request.url);
  return unshred(request.url, edited, response);
}

/** Gives nothing where the log fails: people still want to have what the server says. */
async function askLog<T>(answer: Promise<T>): Promise<T | undefined> {
  try {
    return await answer;
  } catch (error) {
    logger.error(`What waits for the server can't be read: ${error}`);
    return undefined;
  }
}

/** Gives an answer with the edits on top that the server has yet to hear of, as people see them without a network. */
export async function withWaitingEdits(request: Request, answer: Response): Promise<Response> {
  const syncManager = persistenceManager.getSyncManager();
  if ((await askLog(syncManager._isLogEmpty())) !== false) return answer;
  return change(request, answer, async (elements) => {
    const edits = await syncManager._readEdits(elements.flatMap(getResourceIds));
    return putOnTop(request, answer, elements, edits);
  });
}

/**
 * Gives an answer the version that the edits expect which wait, if the server has something else than these and than what
 * they began with. Who saves them again has never seen what others have written since.
 */
async function withExpectedTag(request: Request, answer: Response): Promise<Response> {
  const tag = answer.headers.get('etag');
  if (!tag || isCachedResponse(answer)) return answer;
  const syncManager = persistenceManager.getSyncManager();
  const expected = await askLog(syncManager._findExpectedTag(request.url));
  if (!expected || expected === tag) return answer;
  return change(request, answer, async (elements) => {
    const ids = elements.flatMap(getResourceIds);
    const edits = await syncManager._readEdits(ids);
    // Not every server tells the version that a write has made, so an older one may be expected than people know.
    const originals = await syncManager._readOriginals(ids);
    const isKnown = elements.every((element) =>
      getResourceIds(element).every(
        (id, i) =>
          !edits.has(id) ||
          [edits, originals].some((values) => ZqObject.compareValues(values.get(id), element.data?.[i])),
      ),
    );
    if (isKnown) return answer;
    const response = new Response(answer.body, answer);
    response.headers.set('etag', expected);
    return response;
  });
}

/** Reads an answer, and puts on top what the server has accepted since it was asked. */
export async function withAcceptedEdits(request: Request, read: () => Promise<Response>): Promise<Response> {
  const accepted: Accepted = { url: request.url, edits: new Map() };
  acceptedMeanwhile.add(accepted);
  try {
    // Before anybody stores the answer: without a network people see the edits with that version, too.
    const answer = await withExpectedTag(request, await read());
    if (accepted.edits.size === 0) return answer;
    return await change(request, answer, async (elements) => {
      const { edits, tag } = accepted;
      const edited = await putOnTop(request, answer, elements, edits);
      if (tag && isRewritten(elements, edits)) edited.headers.set('etag', tag);
      return edited;
    });
  } finally {
    acceptedMeanwhile.delete(accepted);
  }
}

/** Tells the reads that are on their way what the server has accepted, and which version of an address that is. */
export function noteAcceptedEdits(edits: Edits, url: string, tag: string | null): void {
  if (edits.size === 0) return;
  for (const accepted of acceptedMeanwhile) {
    for (const [id, value] of edits) accepted.edits.set(id, value);
    if (accepted.url === url) accepted.tag = tag;
  }
}
