import type { PageData } from 'zqs/zqcore-base';
import type { FetchByKeysParameters, FetchByOffsetParameters, ItemMetadata } from '../contract/data-provider';
import { throwIfAborted } from '../contract/iteration';

export type RESTFetchType = 'fetchFirst' | 'fetchByKeys' | 'fetchByOffset';

/** What a request asks for: the rows of some keys, or a block of rows. */
export type RESTFetchParameters<K = unknown, D = unknown> = Partial<FetchByKeysParameters<K>> &
  FetchByOffsetParameters<D>;

/**
 * What an answer tells. Without `hasMore` and `totalSize` a block with fewer rows than asked for counts as the last,
 * so an endpoint that caps its blocks must tell one of them.
 */
export interface RESTFetchResult<K = unknown, D = unknown> {
  data: D[];
  /** The keys of the rows, in their order; read through the key attributes when absent. */
  keys?: K[];
  metadata?: ItemMetadata<K>[];
  /** How many rows the request's filter lets through. */
  totalSize?: number;
  /** Whether rows follow those of the answer. */
  hasMore?: boolean;
}

/** Fits one kind of request to the endpoint. What is left out is done in the standard way. */
export interface RESTTransform<K = unknown, D = unknown> {
  /**
   * Makes the request. The standard one is a GET that carries its parameters in the query. Where the path names the key
   * of a single row, the status 404 says that there is no such row; everywhere else it is a failure.
   */
  request?(options: { url: string; fetchParameters: RESTFetchParameters<K, D> }): Request | Promise<Request>;
  /** Reads the rows from the answer's parsed body. The standard is a list of rows, or a record of this result. */
  response?(options: {
    body: PageData;
    response: Response;
    fetchParameters: RESTFetchParameters<K, D>;
  }): RESTFetchResult<K, D> | Promise<RESTFetchResult<K, D>>;
}

export type RESTTransforms<K = unknown, D = unknown> = Partial<Record<RESTFetchType, RESTTransform<K, D>>>;

export interface RESTHelperOptions<K = unknown, D = unknown> {
  fetchType: RESTFetchType;
  fetchParameters: RESTFetchParameters<K, D>;
  url: string;
  transforms?: RESTTransforms<K, D>;
}

function toText(value: unknown): string {
  return typeof value === 'string' ? value : JSON.stringify(value);
}

/** The address with the parameters in its query. One that can have several values stands there once for each. */
export function writeAddress(
  url: string,
  fetchParameters: Omit<RESTFetchParameters, 'filterCriterion'> & { filterCriterion?: unknown },
): URL {
  const { keys, offset, size = -1, sortCriteria, filterCriterion, attributes } = fetchParameters;
  const address = new URL(url, document.baseURI);
  const query = address.searchParams;
  for (const key of keys ?? []) query.append('key', toText(key));
  if (offset !== undefined) query.set('offset', String(offset));
  if (size >= 0) query.set('size', String(size));
  for (const { attribute, direction } of sortCriteria ?? []) {
    query.append('sort', direction === 'descending' ? `-${attribute}` : attribute);
  }
  if (filterCriterion) query.set('filter', toText(filterCriterion));
  for (const attribute of attributes ?? []) query.append('attribute', toText(attribute));
  return address;
}

/** Whether an address is that of one row, and not of all rows or of a service that looks for them. */
function isAddressOf(keys: Set<unknown>, address: string, url: string): boolean {
  const segmentsOfAll = new URL(url, document.baseURI).pathname.split('/');
  const segments = new URL(address).pathname.split('/').filter((segment, i) => segment !== segmentsOfAll[i]);
  const names = (text: string) =>
    new RegExp(`(^|\\W)${text.replace(/\W/g, '\\$&')}(\\W|$)`).test(segments.join('/'));
  const parts = [...keys].flat().map(toText);
  return keys.size === 1 && parts.every((part) => names(encodeURIComponent(part)) || names(encodeURI(part)));
}

/** One request to a REST endpoint. */
export class RESTHelper<K = unknown, D = unknown> {
  constructor(private readonly options: RESTHelperOptions<K, D>) {}

  async fetch(): Promise<RESTFetchResult<K, D>> {
    const { signal } = this.options.fetchParameters;
    throwIfAborted(signal, 'Signal was previously aborted.');
    try {
      return await this.#exchange(signal);
    } catch (error) {
      throwIfAborted(signal);
      throw error;
    }
  }

  async #exchange(signal: AbortSignal | undefined): Promise<RESTFetchResult<K, D>> {
    const { fetchType, fetchParameters, url, transforms } = this.options;
    const transform = transforms?.[fetchType];
    const request = transform?.request
      ? await transform.request({ url, fetchParameters })
      : new Request(writeAddress(url, fetchParameters as RESTFetchParameters));

    const response = await fetch(request, { signal });
    // Anywhere else the endpoint itself is missing, which says nothing about the row.
    if (response.status === 404 && isAddressOf(fetchParameters.keys ?? new Set(), request.url, url)) {
      return { data: [] };
    }
    if (!response.ok)
      throw new Error(`${request.method} ${request.url} failed with status ${response.status}`);

    const body = await response.json();
    if (transform?.response) return transform.response({ body, response, fetchParameters });
    const result = Array.isArray(body) ? { data: body } : body;
    if (!Array.isArray(result?.data)) throw new Error(`${request.url} didn't answer with a list of rows`);
    return result;
  }
}
