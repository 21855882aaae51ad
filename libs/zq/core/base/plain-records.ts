export type PlainRecord = Record<string, unknown>;

/** What only the page knows, such as its rows, their keys and what its server answers: it fits whatever the page has there. */
// biome-ignore lint/suspicious/noExplicitAny: everything else would need a cast in strict pages
export type PageData = any;

/** True for records made by a literal or as a new empty object; false for lists, dates and class instances. */
export function isPlainObject(value: unknown): value is PlainRecord {
  try {
    return value != null && Object.getPrototypeOf(value) === Object.prototype;
  } catch {
    return false;
  }
}

/** Members that would reach into every object's prototype if a record from outside could set them. */
export function isSafeName(name: string): boolean {
  return name !== '__proto__';
}

/** Whether a path stays inside its record: some names lead from there to what all objects share. */
export function isSafePath(names: readonly string[]): boolean {
  return !names.some((name) => name === '__proto__' || name === 'constructor' || name === 'prototype');
}
