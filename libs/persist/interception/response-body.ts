/*
 * Turns raw bytes into the value for the requested type. Bytes and blobs leave undecoded, while
 * JSON, documents and text share one decoded string.
 */
import { getContentType, type HeaderRecord } from '../records/headers';

/** Decodes a text as its content type says. */
function decode(bytes: ArrayBuffer, contentType: string): string {
  const [, charset = 'utf-8'] = /charset="?([^";\s]+)/i.exec(contentType) ?? [];
  try {
    // An unknown charset label makes the constructor throw, so the bytes are then read as UTF-8.
    return new TextDecoder(charset).decode(bytes);
  } catch {
    return new TextDecoder().decode(bytes);
  }
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function parseDocument(text: string, contentType: string): Document | null {
  const [type] = contentType.split(';');
  // Parameters are cut off first: "image/svg+xml;charset=utf-8" ends in "+xml" and is parsed as
  // application/xml, whereas "application/json" gives null.
  if (type !== 'text/html' && !/[/+]xml$/.test(type)) return null;
  return new DOMParser().parseFromString(text, type === 'text/html' ? type : 'application/xml');
}

/** Gives the bytes of a response as what a request object was asked for. */
export function readResponseBody(
  bytes: ArrayBuffer,
  headers: HeaderRecord,
  type: XMLHttpRequestResponseType,
): unknown {
  const contentType = getContentType(headers);
  if (type === 'arraybuffer') return bytes;
  if (type === 'blob') return new Blob([bytes], { type: contentType });
  const text = decode(bytes, contentType);
  if (type === 'json') return parseJson(text);
  return type === 'document' ? parseDocument(text, contentType) : text;
}
