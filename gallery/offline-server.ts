/*
 * Plays a server inside the page: startServer replaces the window's fetch, and requests to SERVER
 * are answered by respond from two persistent stores, while others go on to the real fetch. The
 * state decides how long an answer takes and whether it comes at all.
 */
import { DocumentDbPersistenceStoreFactory } from 'persist/documentDbPersistenceStoreFactory';
import { type Machine, makeMachines } from './machines';

/** How the plant's server feels. */
export type ServerState = 'up' | 'slow' | 'failing' | 'absent';

export const SERVER = 'https://plant.example';

/** Milliseconds that an answer takes. */
const DELAYS = { up: 0, slow: 2000, failing: 100, absent: 100 };

const openStore = (kind: string) =>
  DocumentDbPersistenceStoreFactory.createPersistenceStore(`gallery-server-${kind}`);

/** The data outlive the page, and all pages see the same, as with any server. */
const stores = {
  machines: openStore('machines').then(async (store) => {
    // Only an empty store is filled, so changes last across page loads. Once all machines are
    // deleted, the next load brings the 500 back.
    const isNew = (await store.keys()).length === 0;
    if (isNew)
      await store.upsertAll(makeMachines(500).map((value) => ({ key: value.id, metadata: {}, value })));
    return store;
  }),
  photos: openStore('photos'),
};

/** A drawing for machines that nobody has taken a picture of. */
const drawPhoto = (id: string) =>
  new Blob(
    [
      `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 90" font-size="32" text-anchor="middle">
        <rect width="160" height="90" fill="hsl(${Number(id) * 47} 45% 35%)"/>
        <text x="80" y="56" fill="white" font-family="sans-serif">${Number(id)}</text>
      </svg>`,
    ],
    { type: 'image/svg+xml' },
  );

async function respond(request: Request): Promise<Response> {
  const { pathname, searchParams } = new URL(request.url);
  const [kind, id] = pathname.split('/').slice(1) as [keyof typeof stores, string?];
  const store = await stores[kind];
  if (!id) {
    const place = searchParams.get('place');
    // The store keeps each machine under "value" beside its key and metadata, hence the path in
    // the selector. Without a place the selector is empty and matches all.
    const machines = await store.find<Machine>({ selector: place ? { 'value.place': place } : {} });
    return Response.json(machines.sort((machine1, machine2) => machine1.id - machine2.id));
  }
  if (request.method === 'PUT') {
    await store.upsert(id, {}, await (kind === 'photos' ? request.blob() : request.json()));
  }
  // Read after a PUT and before a DELETE, so the answer holds what was just stored or what is
  // about to go.
  const resource = await store.findByKey<Machine | Blob>(id);
  if (request.method === 'DELETE') await store.removeByKey(id);
  // A photo is never missing: without a stored one the drawing is sent, where a machine would give
  // 404.
  if (kind === 'photos') return new Response((resource as Blob | undefined) ?? drawPhoto(id));
  return resource ? Response.json(resource) : new Response(null, { status: 404 });
}

/** Puts the server behind the page's `fetch`. */
export function startServer(getState: () => ServerState): void {
  // The real fetch must be taken before it is replaced, or the call below would run into itself.
  const { fetch } = window;
  window.fetch = async (input, init) => {
    const request = new Request(input, init);
    if (!request.url.startsWith(SERVER)) return fetch(request);
    // Asked anew for each request, so a change of state holds from the next one on.
    const state = getState();
    await new Promise((resolve) => setTimeout(resolve, DELAYS[state]));
    // A real fetch also rejects with a TypeError when the network fails, whereas a failing server
    // still gives a response.
    if (state === 'absent') throw new TypeError('There is no network');
    return state === 'failing' ? new Response(null, { status: 503 }) : respond(request);
  };
}
