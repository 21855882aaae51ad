import { randomUUID, timingSafeEqual } from 'node:crypto';
import { EventEmitter, once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { type AddressInfo, isIP } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import type { User } from '../www/services/records';
import { USERS } from './catalogue';
import { Plant } from './plant';
import { QueryError } from './query';
import { RestError, RestService, Svg } from './rest';
import { SearchService } from './search';

const PREFIX = /^\/(?:quillon|velderon)\/private(?:client|web)api\//;
const NEEDS_APP_CONTEXT = ['/dataSets/', '/incident/_search', '/incidents/', '/metric/_search', '/rules/'];
const LONGEST_BODY = 1_000_000;

export interface PlantServerOptions {
  /** 0, the default, takes any free port. */
  port?: number;
  seed?: number;
  /** The password of every sample user. */
  password?: string;
  /** Whether records change only by what is written to the server, and not as time goes on. */
  standsStill?: boolean;
}

/** How the server behaves until told otherwise, so that the app can be seen with a bad one. */
export interface Behaviour {
  /** Milliseconds before each answer. */
  delay?: number;
  /** The status with which every request fails. */
  failure?: number;
  /** Every request gets this in place of its answer, as from a server of another kind. */
  answer?: unknown;
  /** Connections end without an answer, as when the server can't be reached. */
  away?: boolean;
  /** Writes wait until the server is told to behave otherwise, and are then treated so. */
  holdsWrites?: boolean;
  /** Writes are done, but their answers wait until the server is told to behave otherwise. */
  holdsAnswers?: boolean;
  /** Writes are done, but their connections end without an answer. */
  losesAnswers?: boolean;
}

export interface PlantServer {
  url: string;
  plant: Plant;
  behave(behaviour: Behaviour): void;
  close(): Promise<void>;
}

/**
 * Starts a stand-in for the monitoring server, on loopback only. While it runs, `PUT /behaviour` with a
 * `Behaviour` as JSON makes it slow, failing or absent.
 */
export async function startPlantServer(options: PlantServerOptions = {}): Promise<PlantServer> {
  const { port = 0, seed = 1, password = 'plant', standsStill = false } = options;
  const plant = new Plant(seed, Date.now());
  const rest = new RestService(plant);
  const search = new SearchService(plant);
  const csrfTokens = new Map<string, string>();
  let behaviour: Behaviour = {};
  const changes = new EventEmitter();
  const behave = (next: Behaviour) => {
    behaviour = next;
    changes.emit('change');
  };

  const server = createServer(async (request, response) => {
    allowLocalPages(request, response);
    try {
      checkHost(request);
      if (request.method === 'OPTIONS') {
        response.writeHead(204).end();
        return;
      }
      if (request.method === 'PUT' && request.url === '/behaviour') {
        checkOrigin(request);
        behave(await readBody(request));
        response.writeHead(204).end();
        return;
      }
      const isWrite = request.method !== 'GET' && !request.url?.endsWith('/_search');
      while (isWrite && behaviour.holdsWrites) await once(changes, 'change');
      if (behaviour.delay) await wait(behaviour.delay);
      if (behaviour.away) {
        request.destroy();
        return;
      }
      if (behaviour.failure) throw new RestError(behaviour.failure, 'The server was told to fail');
      const content = behaviour.answer ?? (await answer(request, response));
      while (isWrite && behaviour.holdsAnswers) await once(changes, 'change');
      if (behaviour.losesAnswers && isWrite) {
        // Browsers send again what ends without a sign of an answer.
        response.writeHead(200, { 'Content-Length': 1 }).flushHeaders();
        response.destroy();
        return;
      }
      send(response, 200, content);
    } catch (error) {
      const status = error instanceof RestError ? error.status : error instanceof QueryError ? 400 : 500;
      send(response, status, { status, detail: (error as Error).message });
    }
  });

  /** Gives the user who asks, and refuses a request that lacks what it must carry. */
  function authorize(request: IncomingMessage, response: ServerResponse, pathname: string): User {
    const user = USERS.find(({ userName }) => isSignedIn(request, userName, password));
    if (!user) throw new RestError(401, 'The user name or password is wrong');
    if (pathname.replace(PREFIX, '') === 'users/current') {
      // Signing in gives the token that every later request must carry, unless it only reads an address.
      const token = csrfTokens.get(user.userName) ?? randomUUID();
      csrfTokens.set(user.userName, token);
      response.setHeader('X-CSRF-TOKEN', token);
    } else if (
      request.method !== 'GET' &&
      request.headers['x-csrf-token'] !== csrfTokens.get(user.userName)
    ) {
      throw new RestError(403, 'The CSRF token is missing or wrong');
    }
    const needsContext = NEEDS_APP_CONTEXT.some((fragment) => pathname.includes(fragment));
    if (needsContext && request.headers['x-kestavo-application-context'] !== 'QV') {
      throw new RestError(400, 'The application context is missing');
    }
    return user;
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<unknown> {
    const url = new URL(request.url ?? '/', 'http://localhost');
    if (!PREFIX.test(url.pathname)) throw new RestError(404, 'There is nothing here');
    const user = authorize(request, response, url.pathname);
    const path = url.pathname.replace(PREFIX, '').split('/').map(decodeURIComponent);
    const method = request.method ?? 'GET';
    const body = method === 'GET' ? {} : await readBody<Record<string, unknown>>(request);
    const now = Date.now();
    if (standsStill) plant.measure(now);
    else plant.live(now);
    if (path[0] === 'search' && path[3] === '_search') return search.search(path[1], path[2], body, now);
    return rest.handle(method, path, { user, now, query: url.searchParams, body });
  }

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, '127.0.0.1', resolve);
  });
  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    plant,
    behave,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

/** Refuses names that lead here: a page from anywhere can have its own name point to this machine. */
function checkHost({ headers }: IncomingMessage): void {
  const name = (headers.host ?? '').replace(/:\d+$/, '').replace(/^\[(.*)\]$/, '$1');
  if (name !== 'localhost' && !isIP(name)) throw new RestError(403, `This server has no name "${name}"`);
}

const LOCAL_PAGE = /^https?:\/\/(localhost|127\.0\.0\.1)(:\d+)?$/;

/** Refuses pages that this machine doesn't serve. "null" is the origin of any page in a sandbox. */
function checkOrigin({ headers: { origin } }: IncomingMessage): void {
  if (origin !== undefined && !LOCAL_PAGE.test(origin))
    throw new RestError(403, 'Only local pages may do this');
}

/** Lets pages served from this machine read the answers, and the app as a phone opens it, which has no origin. */
function allowLocalPages(request: IncomingMessage, response: ServerResponse): void {
  const origin = request.headers.origin ?? '';
  if (!['null', 'file://'].includes(origin) && !LOCAL_PAGE.test(origin)) return;
  response.setHeader('Access-Control-Allow-Origin', origin);
  response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PUT, PATCH, DELETE');
  response.setHeader(
    'Access-Control-Allow-Headers',
    'Authorization, Content-Type, X-CSRF-TOKEN, X-Kestavo-Application-Context, X-Requested-With',
  );
  response.setHeader('Access-Control-Expose-Headers', 'X-CSRF-TOKEN');
  response.setHeader('Access-Control-Max-Age', '600');
  response.setHeader('Vary', 'Origin');
}

function isSignedIn(request: IncomingMessage, userName: string, password: string): boolean {
  const expected = Buffer.from(
    `Basic ${Buffer.from(`${userName}:${password}`, 'latin1').toString('base64')}`,
  );
  const given = Buffer.from(request.headers.authorization ?? '');
  return given.length === expected.length && timingSafeEqual(given, expected);
}

async function readBody<T>(request: IncomingMessage): Promise<T> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of request) {
    length += chunk.length;
    if (length > LONGEST_BODY) throw new RestError(413, 'The body is too long');
    chunks.push(chunk);
  }
  try {
    return JSON.parse(Buffer.concat(chunks).toString() || '{}') ?? {};
  } catch {
    throw new RestError(400, 'The body is no JSON');
  }
}

function send(response: ServerResponse, status: number, content: unknown): void {
  const isDrawing = content instanceof Svg;
  // Drawings stay as they are, and a map shows the same ones again and again.
  if (isDrawing) response.setHeader('Cache-Control', 'private, max-age=3600');
  response.writeHead(status, { 'Content-Type': isDrawing ? 'image/svg+xml' : 'application/json' });
  response.end(isDrawing ? content.markup : JSON.stringify(content));
}
