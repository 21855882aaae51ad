/** A small server, and pages with the offline layer that talk to it. */
import { expect } from 'vitest';
import { stayOnline } from '../../zq/test/online';

/**
 * The proxy in lookAfter is registered for this same origin, so what address builds falls under
 * it.
 */
const ORIGIN = 'https://plant.example';
export const address = (path: string) => ORIGIN + path;

export interface Machine {
  id: number;
  name: string;
  hall?: number;
}

type State = 'up' | 'failing' | 'absent';

/** Holds machines and photos, and remembers what it was asked. */
export class Plant {
  state: State = 'up';
  readonly machines = new Map<string, Machine>();
  readonly photos = new Map<string, string>();
  /**
   * Counts accepted writes per id; an id without an entry stands at 0.
   */
  readonly versions = new Map<string, number>();
  /** What changed something, in the order in which it arrived. */
  readonly writes: string[] = [];
  /**
   * Counts only what gets to read: a 404 is included, a request met by 'failing' or 'absent' is
   * not.
   */
  reads = 0;

  constructor(names: string[] = []) {
    // Names ['a', 'b'] get the keys '1' and '2', as text because ids are looked up as they stand
    // in a path.
    for (const [i, name] of names.entries()) this.machines.set(String(i + 1), { id: i + 1, name });
  }

  /** Tests replace it to answer late or otherwise. */
  answer = async (request: Request): Promise<Response> => {
    // A server out of reach rejects, as fetch does without a network, whereas a failing one still
    // gives a response.
    if (this.state === 'absent') throw new TypeError('Failed to fetch');
    if (this.state === 'failing') return new Response('broken', { status: 503 });
    return request.method === 'GET' ? this.read(request) : this.write(request);
  };

  /** Keeps the next request with a text on its way, and gives what lets it arrive. */
  hold(text: string): Promise<() => void> {
    // Call hold before sending and await it afterwards, since it resolves only once a matching
    // request has arrived.
    const { answer } = this;
    return new Promise((resolve) => {
      this.answer = async (request) => {
        // A body can be read only once, so the clone leaves the original for write.
        if ((await request.clone().text()).includes(text)) {
          // Put back before the wait, so that later requests pass while this one is held.
          this.answer = answer;
          await new Promise<void>((letGo) => resolve(letGo));
        }
        return answer(request);
      };
    });
  }

  read({ url }: Request): Response {
    this.reads += 1;
    // '/machines/5' gives 'machines' and '5'; '/machines' leaves id undefined, which stands for
    // the whole list. The query plays no part.
    const [, kind, id] = new URL(url).pathname.split('/');
    const found = kind === 'photos' ? this.photos.get(id) : this.#find(id);
    return found == null ? new Response(null, { status: 404 }) : this.#respond(found, id);
  }

  #find(id: string | undefined): string | undefined {
    // An empty list is still truthy and becomes '[]', so only an unknown id leads to a 404.
    const machine = id ? this.machines.get(id) : [...this.machines.values()];
    return machine && JSON.stringify(machine);
  }

  #respond(body: string, id: string): Response {
    const headers = { 'content-type': 'application/json', etag: `"${this.versions.get(id) ?? 0}"` };
    return new Response(body, { headers });
  }

  async write(request: Request): Promise<Response> {
    const { pathname } = new URL(request.url);
    const [, kind, id] = pathname.split('/');
    const body = await request.text();
    // Read after the last await: check and change then run in one go, and two writes that expect
    // the same version can't both pass.
    const version = this.versions.get(id) ?? 0;
    const expected = request.headers.get('if-match');
    // With version 2, an if-match of "1" is refused before anything is noted or changed. Without
    // the header there is no check.
    if (expected && expected !== `"${version}"`) return new Response(null, { status: 412 });
    this.writes.push(`${request.method} ${pathname} ${body}`);
    this.versions.set(id, version + 1);
    // Taken before the deletion, because DELETE answers with what it removed.
    const removed = this.#find(id);
    if (kind === 'photos') this.photos.set(id, body);
    else if (request.method === 'DELETE') this.machines.delete(id);
    else this.machines.set(id, JSON.parse(body));
    const answer = request.method === 'DELETE' ? removed : body;
    return answer == null ? new Response(null, { status: 404 }) : this.#respond(answer, id);
  }
}

/**
 * These types vanish at run time, so the layer isn't loaded into the test's own window; openPage
 * loads it inside each frame.
 */
type Manager = typeof import('../interception/persistence-manager');
type Proxies = typeof import('../proxy/response-proxy');
type Stores = typeof import('../stores/store-manager');
type Kinds = typeof import('./store-kinds');
type Processor = typeof import('./machine-processor');

export type StoreKind = keyof Kinds['STORE_KINDS'];

declare global {
  interface Window {
    __vitest_browser_runner__?: unknown;
  }
}

/** Opens a page of its own that shares nothing with others but what the browser stores. */
export async function openPage(plant: Plant, kind: StoreKind = 'local storage') {
  const frame = document.createElement('iframe');
  document.body.append(frame);
  // contentWindow is null until the frame is in the document.
  const view = frame.contentWindow as Window & typeof globalThis;
  view.__vitest_browser_runner__ = window.__vitest_browser_runner__;
  stayOnline(view);
  view.fetch = (input, init) => {
    const request = new view.Request(input, init);
    // The plant doesn't look at the signal, so cancelling settles the promise here, while the
    // request still arrives there.
    return new view.Promise((resolve, reject) => {
      const cancel = () => reject(request.signal.reason);
      // A signal that is already aborted fires no more events.
      if (request.signal.aborted) cancel();
      request.signal.addEventListener('abort', cancel);
      plant.answer(request).then(resolve, reject);
    });
  };
  // Evaluated in the frame, the import gives each page its own module instances and state.
  const load = <M>(path: string): Promise<M> =>
    (view as unknown as { eval(code: string): Promise<M> }).eval(
      `import(${JSON.stringify(new URL(path, import.meta.url).pathname)})`,
    );
  const { persistenceManager } = await load<Manager>('../interception/persistence-manager.ts');
  const { DefaultResponseProxy } = await load<Proxies>('../proxy/response-proxy.ts');
  const { persistenceStoreManager } = await load<Stores>('../stores/store-manager.ts');
  const { STORE_KINDS } = await load<Kinds>('./store-kinds.ts');
  const { machineProcessor } = await load<Processor>('./machine-processor.ts');
  persistenceStoreManager.setDefaultStoreFactory(STORE_KINDS[kind]);
  persistenceManager.init();

  // Text goes out unchanged, other values as JSON; init comes last and can override both method
  // and body.
  const send = (method: string, path: string, body?: unknown, init?: RequestInit) =>
    view.fetch(address(path), {
      method,
      body: body === undefined || typeof body === 'string' ? (body as string) : JSON.stringify(body),
      ...init,
    });

  return {
    view,
    load,
    persistenceManager,
    DefaultResponseProxy,
    sync: persistenceManager.getSyncManager(),
    send,
    read: async (path: string) => (await send('GET', path)).json(),
    /** Tells which requests wait, in their order. */
    async readLog(): Promise<string[]> {
      // Entries look like those in the plant's writes, so the two can be compared.
      const log = await persistenceManager.getSyncManager().getSyncLog();
      return Promise.all(
        log.map(
          async ({ request }) => `${request.method} ${new URL(request.url).pathname} ${await request.text()}`,
        ),
      );
    },
    /** Looks after the machines with a proxy, in place of an earlier one. */
    lookAfter(options: ConstructorParameters<typeof DefaultResponseProxy>[0] = {}) {
      // An earlier registration left in place could answer first.
      for (const registration of persistenceManager.getRegistrations()) registration.unregister();
      // Options come last, so an explicit jsonProcessor of undefined switches the default off.
      const proxy = new DefaultResponseProxy({ jsonProcessor: machineProcessor, ...options });
      return persistenceManager.register(ORIGIN).addEventListener('fetch', proxy.getFetchEventListener());
    },
    // What the page stored stays behind for the next one.
    close: () => frame.remove(),
  };
}

export type Page = Awaited<ReturnType<typeof openPage>>;

/** Opens the first page of a test, over stores that hold nothing. */
export async function openFirstPage(plant: Plant, kind?: StoreKind): Promise<Page> {
  const page = await openPage(plant, kind);
  // Stores outlive the frames, so leftovers of an earlier test have to go before the proxy starts.
  await page.persistenceManager.getCache().clear();
  for (const { requestId } of await page.sync.getSyncLog()) await page.sync.removeRequest(requestId);
  expect(await page.readLog()).toEqual([]);
  page.lookAfter();
  return page;
}
