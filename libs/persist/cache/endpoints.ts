import type { Selector } from 'zqs/zqrowselector';

/** The resources of one kind in a response. */
export interface ShreddedData {
  /** The name of the store for this kind. */
  name: string;
  /** What tells this version of the resource from others, an entity tag. */
  resourceIdentifier?: string;
  resourceType: 'single' | 'collection';
  /** The keys of the resources, in the order of the body. */
  keys?: (string | number)[];
  /** The resources, in the order of the keys. */
  data?: unknown[];
}

/**
 * Splits a response into resources, each kind for a store of its own. A response may lack a body, as that to a DELETE
 * does: then the element names its store and has no keys. "x-kestavo-stvk-response-url" tells which address it answers.
 * It reads that response alone: a request of its own could wait for the very response to be stored.
 */
export type Shredder = (response: Response) => Promise<ShreddedData[] | undefined>;

/** Gives the response with the body that the stored resources make. */
export type Unshredder = (data: ShreddedData[], response: Response) => Promise<Response>;

export interface JsonProcessor {
  shredder: Shredder;
  unshredder: Unshredder;
}

export interface NormalizedQuery {
  /** Present when the address asks for some of the collection only. */
  searchCriteria?: Selector;
  offset: number;
  /** Negative for all rows. */
  limit: number;
}

/** Answers a reading request from the stored resources, or gives nothing when it can't. */
export interface QueryHandler {
  (request: Request, options?: EndpointOptions): Promise<Response | undefined>;
  normalizeQueryParameter?(url: string): NormalizedQuery;
}

/** What a scope of addresses says about its resources. */
export interface EndpointOptions {
  /**
   * Keeps resources apart from the responses that they came in, so that a write shows in all of these. It takes both
   * functions.
   */
  jsonProcessor?: Partial<JsonProcessor>;
  queryHandler?: QueryHandler;
}

/** The options of the requests that are being handled. Each has an entry of its own, also among equal addresses. */
export const _endpointToOptionsMap = new Map<string, EndpointOptions>();

let lastNumber = 0;

/** Lets everybody find the options by the address for as long as the work goes on. */
export async function withEndpoint<T>(
  url: string,
  options: EndpointOptions,
  work: () => Promise<T>,
): Promise<T> {
  lastNumber += 1;
  const key = JSON.stringify({ url, number: lastNumber });
  _endpointToOptionsMap.set(key, options);
  try {
    return await work();
  } finally {
    _endpointToOptionsMap.delete(key);
  }
}

function findOptions(url: string): EndpointOptions | undefined {
  for (const [key, options] of _endpointToOptionsMap) if (JSON.parse(key).url === url) return options;
  return undefined;
}

export function _getJsonProcessor(url: string): JsonProcessor | undefined {
  const { shredder, unshredder } = findOptions(url)?.jsonProcessor ?? {};
  return shredder && unshredder && { shredder, unshredder };
}

export function _getQueryHandler(url: string): QueryHandler | undefined {
  return findOptions(url)?.queryHandler;
}
