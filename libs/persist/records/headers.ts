/** Headers that the layer adds to the responses it makes. */

/** When a cached response expires, or the empty text. Only responses that this layer made have it. */
export const EXPIRATION_HEADER = 'x-kestavo-stvk-cache-expiration-date';
/** The address of the request that the response answers. A response made by a script has none of its own. */
export const URL_HEADER = 'x-kestavo-stvk-response-url';
/** An entity tag that the layer has made up while there was no server to ask. */
export const MADE_TAG_HEADER = 'x-kestavo-stvk-etag-generated';
/** "single" for a response rebuilt from one stored resource. */
export const RESOURCE_TYPE_HEADER = 'x-kestavo-stvk-resource-type';

export type HeaderRecord = Record<string, string>;

/** The type and its parameters, as headers and bodies both need them. */
export const getContentType = (headers: HeaderRecord | Headers): string =>
  (headers instanceof Headers ? headers.get('content-type') : headers['content-type']) ?? '';

const MADE = 'made-';

/** Makes an entity tag up, which no server gives. */
export const makeTag = (): string => `${MADE}${Date.now() + Math.floor(Math.random() * 1_000_000)}`;

export const isMadeTag = (tag: string): boolean => tag.startsWith(MADE);
