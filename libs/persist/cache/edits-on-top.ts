/**
 * Answers of the server that are older than what people have written here. Who saves a record with its old values would
 * undo that, so they get the edits on top before anybody has them.
 */
import { persistenceManager } from '../interception/persistence-manager';
import { logger } from '../logger';
import { URL_HEADER } from '../records/headers';
import { isCachedResponse } from '../records/response-record';
import { toEntryId } from '../stores/store';
import { _getJsonProcessor } from './endpoints';
import { fillElement, shredResponse, unshred } from './entity-rows';

/** What writes have made of resources, by the ids of these. Removed ones have the value null. */
export type Edits = ReadonlyMap<string, unknown>;
type EditSearch = (resourceIds: string[]) => Promise<Edits>;

/** What the server has accepted while reads are on their way, for each of them. */
const acceptedMeanwhile = new Set<Map<string, unknown>>();

async function edit(request: Request, answer: Response, findEdits: EditSearch): Promise<Response> {
  const elements = (await shredResponse(request, answer)) ?? [];
  const ids = elements.map(({ name, keys = [] }) => keys.map((key) => toEntryId(name, key)));
  const edits = await findEdits(ids.flat());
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

/** Gives the answer as it is where there is nothing to edit, or where that fails. */
async function putOnTop(request: Request, answer: Response, findEdits: EditSearch): Promise<Response> {
  const hasResources = request.method === 'GET' && answer.ok && _getJsonProcessor(request.url) != null;
  if (!hasResources || isCachedResponse(answer)) return answer;
  try {
    return await edit(request, answer, findEdits);
  } catch (error) {
    logger.log(error);
    return answer;
  }
}

/** Gives an answer with the edits on top that the server has yet to hear of, as people see them without a network. */
export async function withWaitingEdits(request: Request, answer: Response): Promise<Response> {
  const syncManager = persistenceManager.getSyncManager();
  try {
    if (await syncManager._isLogEmpty()) return answer;
  } catch (error) {
    logger.error(`What waits for the server can't be read: ${error}`);
    return answer;
  }
  return putOnTop(request, answer, (ids) => syncManager._readEdits(ids));
}

/** Reads an answer, and puts on top what the server has accepted since it was asked. */
export async function withAcceptedEdits(request: Request, read: () => Promise<Response>): Promise<Response> {
  const edits = new Map<string, unknown>();
  acceptedMeanwhile.add(edits);
  try {
    const answer = await read();
    return edits.size === 0 ? answer : await putOnTop(request, answer, async () => edits);
  } finally {
    acceptedMeanwhile.delete(edits);
  }
}

/** Tells the reads that are on their way what the server has accepted. */
export function noteAcceptedEdits(accepted: Edits): void {
  for (const edits of acceptedMeanwhile) for (const [id, value] of accepted) edits.set(id, value);
}
