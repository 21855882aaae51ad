import type { PlainRecord } from 'zqs/zqcore-base';
import { logger } from '../logger';
import { isCredential } from '../records/credentials';
import type { FindExpression } from '../stores/find-expression';
import type { EntryMetadata } from '../stores/store';
import { takeTime } from './clock';

export interface RequestMetadata extends EntryMetadata {
  url: string;
  /** The address without its query. */
  baseUrl: string;
  method: string;
  /** When this record was made: a later one has a higher number. */
  created: number;
}

/** What a search of the cache leaves out of account. */
export interface LookupOptions {
  ignoreSearch?: boolean;
  ignoreMethod?: boolean;
  /** Takes responses whatever the headers that they vary with. */
  ignoreVary?: boolean;
  /** Gives responses without the body that is made of stored resources. */
  ignoreBody?: boolean;
}

const METHODS = /GET|PUT|DELETE|POST|PATCH|CONNECT|OPTIONS|TRACE/g;
/** What keys say of a header that the request lacks. */
const ABSENT = 'undefined';

export function extractBaseUrl(url: unknown): string {
  return typeof url === 'string' ? url.split('?')[0] : '';
}

export function constructMetadata(
  { url, method }: Pick<Request, 'url' | 'method'>,
  created = takeTime(),
): RequestMetadata {
  return { url, baseUrl: extractBaseUrl(url), method, created };
}

/** The request headers that a response depends on. Who the user is counts for nothing here. */
export function readVary(vary: string | null | undefined): string[] {
  const names = vary?.split(',').map((name) => name.trim()) ?? [];
  return names.filter((name) => !isCredential(name));
}

export function _constructCacheKey(request: Request, response: Response): string | number {
  const vary = response.headers.get('vary');
  // Nothing tells which requests such a response would answer, so it gets a key of its own.
  if (vary?.trim() === '*') return Date.now() * 1000 + Math.floor(Math.random() * 1000);
  const fields = readVary(vary).map((name) => `${name}=${request.headers.get(name) || ABSENT};`);
  return `${request.url}$${request.method}$${fields.join('')}`;
}

export function constructSearchCriteria(request: Request, options: LookupOptions = {}): FindExpression {
  logger.log('Stowvane Toolkit DefaultCacheHandler: constructSearchCriteria()');
  const selector: PlainRecord = options.ignoreSearch
    ? { 'metadata.baseUrl': extractBaseUrl(request.url) }
    : { 'metadata.url': request.url };
  if (!options.ignoreMethod) selector['metadata.method'] = request.method;
  return { selector, sort: ['metadata.created'] };
}

/** What follows a sign inside a value may look like a name, and browsers refuse to look for most of that. */
const readHeader = (request: Request, name: string) =>
  (/^[\w-]+$/.test(name) && request.headers.get(name)) || ABSENT;

function matchesVary(request: Request, vary: string): boolean {
  if (!vary) return true;
  if (!vary.includes(';')) return false;
  const fields = vary.slice(0, vary.lastIndexOf(';')).split(';');
  return fields.every((field) => {
    const [name, value] = field.split('=');
    return readHeader(request, name) === value;
  });
}

/** The headers in a key of the older form, which has no signs between its parts. */
export function getVariesRegExp(key: unknown): string {
  if (typeof key !== 'string') return '';
  const last = [...key.matchAll(METHODS)].at(-1);
  return last ? key.slice(last.index + last[0].length) : key;
}

/** Where one value ends and the next name begins only shows by what the request says. */
function matchesOlderVary(request: Request, vary: string): boolean {
  if (!vary) return true;
  const pieces = vary.split('=');
  if (pieces.length === 2) return readHeader(request, pieces[0]) === pieces[1];
  let name = pieces[0];
  for (const piece of pieces.slice(1)) {
    const parts = piece.split(readHeader(request, name));
    if (parts.length !== 2 && parts[0] !== '') return false;
    if (parts[1]?.startsWith(',')) return false;
    name = parts[1];
  }
  return true;
}

function matchesOlderKey(key: string, request: Request, url: string, options: LookupOptions): boolean {
  const { ignoreSearch, ignoreMethod, ignoreVary } = options;
  if (!key.startsWith(url)) return false;
  const rest = key.slice(url.length);
  if (ignoreSearch && rest.startsWith('/')) return false;
  const { method } = request;
  if (!ignoreMethod && !(ignoreSearch ? rest.includes(method) : rest.startsWith(method))) return false;
  if (ignoreVary) return true;
  const vary = ignoreMethod ? getVariesRegExp(key) : key.slice(key.lastIndexOf(method) + method.length);
  return matchesOlderVary(request, vary);
}

/** Gives those of the keys that stand for responses to the request. */
export function getMatchedCacheKeys<K extends string | number>(
  request: Request,
  options: LookupOptions = {},
  keys: K[] = [],
): K[] {
  const { ignoreSearch, ignoreMethod, ignoreVary } = options;
  const url = ignoreSearch ? extractBaseUrl(request.url) : request.url;
  return keys.filter((key) => {
    // Addresses may hold a "$", too.
    const [, address, method, vary] = /^(.*)\$([A-Z]+)\$(.*)$/s.exec(String(key)) ?? [];
    if (method == null) return matchesOlderKey(String(key), request, url, options);
    return (
      (ignoreSearch ? extractBaseUrl(address) : address) === url &&
      (ignoreMethod || method === request.method) &&
      (ignoreVary || matchesVary(request, vary))
    );
  });
}
