import type { Selector } from 'zqs/zqrowselector';
import { persistenceManager } from '../interception/persistence-manager';
import { EXPIRATION_HEADER, URL_HEADER } from '../records/headers';
import { isCachedResponse } from '../records/response-record';
import {
  compileSelector,
  type FindExpression,
  type SortCriterion,
  sortRows,
  walk,
} from '../stores/find-expression';
import { type StoreRow, toEntryId } from '../stores/store';
import { persistenceStoreManager } from '../stores/store-manager';
import type { NormalizedQuery, QueryHandler } from './endpoints';
import { resourceChanges } from './entity-rows';
import { parseWhereClause } from './where-clause';

const FIELD = 'value.';
const { compare } = new Intl.Collator('en', { numeric: true });
const compareKeys = (row1: StoreRow, row2: StoreRow) => compare(String(row1.key), String(row2.key));

/** The parameters of an address that don't name fields. */
export interface QueryParameters {
  /** The index of the first row. */
  offset?: string;
  /** The number of rows. */
  limit?: string;
  /** Conditions as SQL writes them, such as "hall = 2 AND (state = 'down' OR load > 90)". */
  where?: string;
}

/** Reads each parameter as the value that a field must have. */
export function _createQueryFromUrlParams(search?: string, ignored: string[] = []): FindExpression {
  const parameters = [...new URLSearchParams(search)].filter(([name]) => !ignored.includes(name));
  if (parameters.length === 0) return {};
  return { selector: Object.fromEntries(parameters.map(([name, value]) => [FIELD + name, value])) };
}

function addSelector(query: FindExpression, added: Selector): FindExpression {
  query.selector = query.selector ? { $and: [query.selector, added] } : added;
  return query;
}

/** Adds one more condition to the query, and gives it: that a field has a value. */
export function _addSearchCriteria(query: FindExpression, name: string, value: unknown): FindExpression {
  return addSelector(query, { [name]: { $eq: value } });
}

/** Reads the parameters that should name fields. */
const readFields = (url: string, { offset = '', limit = '', where = '' }: QueryParameters) =>
  _createQueryFromUrlParams(new URL(url).search, [offset, limit, where]);

function normalize(url: string, parameters: QueryParameters): NormalizedQuery {
  const { offset = '', limit = '', where = '' } = parameters;
  const { searchParams } = new URL(url);
  const clause = searchParams.get(where);
  const fields = readFields(url, parameters);
  const { selector } = clause ? addSelector(fields, parseWhereClause(clause, FIELD)) : fields;
  const readNumber = (name: string, fallback: number) => {
    const number = Number.parseInt(searchParams.get(name) ?? '', 10);
    return Number.isNaN(number) ? fallback : number;
  };
  const page = { offset: Math.max(0, readNumber(offset, 0)), limit: readNumber(limit, -1) };
  return selector ? { searchCriteria: selector, ...page } : page;
}

/** Whether the cache has no response to the very address, which may be newer than what is stored. */
const isUnanswered = async (request: Request) =>
  !(await persistenceManager.getCache()._internalMatch(request));

/**
 * Makes a handler that answers addresses with a query from the stored resources, once a response has brought all of them.
 * Without a network some are better than none. A parameter that no resource has as a field may mean anything, so such
 * addresses are left to the cache and the server.
 * @param storeName the store that the shredder names
 * @param parameters what the server calls those that don't name fields
 * @param sort paths into rows, such as "value.name". Default: the keys, numbers by their value
 */
export function createQueryHandler(
  storeName: string,
  parameters: QueryParameters = {},
  sort?: SortCriterion[],
): QueryHandler {
  const handler: QueryHandler = async (request, options = {}) => {
    const unshredder = options.jsonProcessor?.unshredder;
    if (!unshredder || !new URL(request.url).search) return undefined;
    const { searchCriteria, offset, limit } = normalize(request.url, parameters);
    const cache = persistenceManager.getCache();
    const collection = await cache._findCollection(request, storeName, options);
    // There may be more on the server.
    if (!collection && persistenceManager.isOnline()) return undefined;
    if (!collection && !(await isUnanswered(request))) return undefined;
    const store = await persistenceStoreManager.openStore(storeName);
    const all = await resourceChanges.run(() => store.find<StoreRow>({ fields: ['key', 'value'] }));
    // An empty list has no fields to tell, and nothing of it matches.
    const isField = (path: string) => all.length === 0 || all.some((row) => walk(row, path) !== undefined);
    if (!Object.keys(readFields(request.url, parameters).selector ?? {}).every(isField)) return undefined;
    // Not every kind of store takes the texts of an address for numbers.
    const matches = all.filter(compileSelector(searchCriteria));
    const ids = matches.map(({ key }) => toEntryId(storeName, key));
    const foreignIds = collection && (await cache._findForeignIds(request.url, collection, ids));
    const found = matches.filter((_, i) => !foreignIds?.has(ids[i]));
    // What the list lacks may have left it, unless it has yet to be sent.
    const isListed = ids.every((id) => collection?.ids.has(id) || foreignIds?.has(id));
    const isCertain =
      collection?.isCurrent &&
      all.length > 0 &&
      (isListed || !(await persistenceManager.getSyncManager()._isLogEmpty()));
    const sorted = sort ? sortRows(found, sort) : found.sort(compareKeys);
    const rows = sorted.slice(offset, limit < 0 ? undefined : offset + limit);
    // That none is stored doesn't mean that there is none.
    if (rows.length === 0 && !collection) return undefined;
    const [keys, data] = [rows.map(({ key }) => key), rows.map(({ value }) => value)];
    const headers = {
      'content-type': 'application/json',
      [EXPIRATION_HEADER]: '',
      [URL_HEADER]: request.url,
      // Has the server asked, where it can be.
      ...(collection && !isCertain && { 'cache-control': 'no-cache' }),
    };
    const response = await unshredder(
      [{ name: storeName, resourceType: 'collection', keys, data }],
      new Response(null, { headers }),
    );
    // Without the mark it would be cached as if the server had sent it.
    if (!isCachedResponse(response)) response.headers.set(EXPIRATION_HEADER, '');
    return response;
  };
  handler.normalizeQueryParameter = (url) => normalize(url, parameters);
  return handler;
}
