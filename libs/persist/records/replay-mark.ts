// A header instead would fail the checks that servers of other origins make before a request.
const ids = new WeakMap<Request, string>();

/** Marks a request from the sync log, which nobody may log again or answer without the server. */
export function markReplay(request: Request, id: string): Request {
  ids.set(request, id);
  return request;
}

export const isReplayRequest = (request: Request): boolean => ids.has(request);

/** Gives the id that a replayed request has in the log. */
export const getReplayId = (request: Request): string | undefined => ids.get(request);
