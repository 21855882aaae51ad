import { DocumentDbPersistenceStoreFactory } from 'persist/documentDbPersistenceStoreFactory';
import { type Machine, makeMachines } from './machines';

/** How the plant's server feels. */
export type ServerState = 'up' | 'slow' | 'failing' | 'absent';

export const SERVER = 'https://plant.example';

/** Milliseconds that an answer takes. */
const DELAYS = { up: 0, slow: 2000, failing: 100, absent: 100 };

/** Its data outlive the page, as those of any server do. They lie under the path of their address. */
const opening = DocumentDbPersistenceStoreFactory.createPersistenceStore('gallery-server').then(
  async (store) => {
    if ((await store.keys()).length === 0) {
      await store.upsertAll(
        makeMachines(500).map((machine) => ({
          key: `/machines/${machine.id}`,
          metadata: {},
          value: machine,
        })),
      );
    }
    const rows = await store.find<{ key: string; value: Machine | Blob }>({ fields: ['key', 'value'] });
    return { store, resources: new Map(rows.map(({ key, value }) => [key, value])) };
  },
);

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
  const { store, resources } = await opening;
  const { pathname, searchParams } = new URL(request.url);
  const [, kind, id] = pathname.split('/');
  if (!id) {
    const place = searchParams.get('place');
    const machines = [...resources.values()].filter((value): value is Machine => !(value instanceof Blob));
    const chosen = machines.filter((machine) => !place || machine.place === place);
    return Response.json(chosen.sort((machine1, machine2) => machine1.id - machine2.id));
  }
  if (request.method === 'PUT') {
    const content = await (kind === 'photos' ? request.blob() : request.json());
    resources.set(pathname, content);
    await store.upsert(pathname, {}, content);
  }
  const resource = resources.get(pathname);
  if (request.method === 'DELETE') {
    resources.delete(pathname);
    await store.removeByKey(pathname);
  }
  if (kind === 'photos') return new Response((resource as Blob | undefined) ?? drawPhoto(id));
  return resource ? Response.json(resource) : new Response(null, { status: 404 });
}

/** Puts the server behind the page's `fetch`. */
export function startServer(getState: () => ServerState): void {
  const { fetch } = window;
  window.fetch = async (input, init) => {
    const request = new Request(input, init);
    if (!request.url.startsWith(SERVER)) return fetch(request);
    const state = getState();
    await new Promise((resolve) => setTimeout(resolve, DELAYS[state]));
    if (state === 'absent') throw new TypeError('There is no network');
    return state === 'failing' ? new Response(null, { status: 503 }) : respond(request);
  };
}
