import { URLError } from './url-error';

/** Null, what is absent and the empty text are no ids; 0 is one. */
export function isId(value: unknown): boolean {
  return value != null && value !== '' && !Number.isNaN(value);
}

/** An id may come as a number and as a text. */
export function areSameIds(id1: unknown, id2: unknown): boolean {
  if (!isId(id1) || !isId(id2)) return false;
  if (id1 === id2) return true;
  const areValues = typeof id1 !== 'object' && typeof id2 !== 'object';
  return areValues && typeof id1 !== typeof id2 && Number(id1) === Number(id2);
}

/** The same for all ids that count as the same. */
export function toIndexKey(id: unknown): unknown {
  const number = typeof id === 'string' ? Number(id) : Number.NaN;
  return Number.isNaN(number) ? id : number;
}

/** An id as a part of an address. */
export function encodeId(id: unknown): string {
  const text = String(id);
  // These survive encoding, and would lead to the addresses above.
  if (text === '.' || text === '..') throw new URLError(`"${text}" can't stand in an address`);
  return encodeURIComponent(text);
}
