const CREDENTIALS = /authorization|cookie|csrf|xsrf|api-?key|token|session|secret|password/i;

/**
 * Whether a request header proves who the user is. Such headers are never stored, never part of a key and never
 * logged. Who sends a stored request adds them anew.
 */
export function isCredential(headerName: string): boolean {
  return CREDENTIALS.test(headerName);
}
