/** What a server says of a resource that is gone. */
const GONE = [404, 410];

/** Whether the server is now as a write wants it. What is gone needs no removing. */
export function isFulfilled({ method }: Request, { ok, status }: Response): boolean {
  return ok || (method === 'DELETE' && GONE.includes(status));
}
