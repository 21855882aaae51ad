/*
 * Splits multipart text at the boundary that its content type names, then reads each piece into
 * header parameters and data. A missing or empty boundary throws, while a picture whose Base64
 * can't be decoded only gets null as its data. The form code shares the boundary reader and the
 * line-end constants.
 */
import { logger } from '../logger';

export interface MultipartPart {
  /** Parameters such as "name" and "filename". */
  headers: Record<string, string>;
  data: string | Blob | null;
}

export const INVALID_FORM = 'not a valid multipart form data value.';
export const LINE_END = '\r\n';
export const BLANK_LINE = LINE_END + LINE_END;

export function getBoundary(contentType: string): string {
  // An unquoted boundary ends at the next semicolon: "boundary=abc; charset=x" gives "abc".
  const [, quoted, plain] = /boundary=(?:"([^"]*)"|([^;]*))/i.exec(contentType) ?? [];
  const boundary = quoted ?? plain;
  if (!boundary) throw new Error(INVALID_FORM);
  return boundary;
}

function readBytes(bytes: ArrayBuffer): string {
  return Array.from(new Uint8Array(bytes), (byte) => String.fromCharCode(byte)).join('');
}

function readImage(base64: string, type: string): Blob | null {
  try {
    return new Blob([Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))], { type });
  } catch {
    return null;
  }
}

function parsePart(text: string): MultipartPart {
  const [head, body = ''] = text.split(BLANK_LINE);
  let type = '';
  const headers: [string, string][] = [];
  for (const line of head.split(LINE_END)) {
    if (line.startsWith('Content-Type') && !line.includes(';')) type = line.split(':')[1]?.trim() ?? '';
    else {
      const parameters = line.split(';').filter((parameter) => parameter.includes('='));
      for (const [name, value] of parameters.map((parameter) => parameter.split('='))) {
        // Cuts off the quotes, so name="photo" is kept as photo.
        headers.push([name.trim(), value.slice(1, -1)]);
      }
    }
  }
  const [data] = body.split(LINE_END);
  return {
    headers: Object.fromEntries(headers),
    data: type.includes('image') ? readImage(data, type) : data,
  };
}

/** Reads form data that somebody has written as text, pictures as Base64. */
export function parseMultipartFormData(body: string | ArrayBuffer, contentType: string): MultipartPart[] {
  logger.log('Stowvane Toolkit persistenceUtils: parseMultipartFormData()');
  const text = typeof body === 'string' ? body : readBytes(body);
  // Two parts make four pieces: the first holds what precedes the opening boundary, the last the
  // "--" that closes the form, and both are dropped.
  return text.split(getBoundary(contentType)).slice(1, -1).map(parsePart);
}
