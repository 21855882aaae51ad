import type { HeaderRecord } from './headers';

const CREDENTIALS = /authorization|cookie|csrf|xsrf|api-?key|token|session|secret|password/i;

/**
 * Whether a header proves who the user is, or lets somebody do so. Such headers are never stored, never part of a key and
 * never logged. Who sends a stored request adds them anew.
 */
export function isCredential(headerName: string): boolean {
  return CREDENTIALS.test(headerName);
}

/** Gives what may be stored of headers. */
export const omitCredentials = (headers: HeaderRecord): HeaderRecord =>
  Object.fromEntries(Object.entries(headers).filter(([name]) => !isCredential(name)));
