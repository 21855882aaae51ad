import ZqSet from 'zqs/zqset';

/** Keys as a component hands them over: a list or a set. */
export type Keys<K = unknown> = Iterable<K>;

/** A copy of the keys with some of them added; the same set when it has them all. */
export function withKeys<K>(held: Set<K>, keys: Keys<K>): Set<K> {
  const copy = new ZqSet(held);
  for (const key of keys) copy.add(key);
  return copy.size > held.size ? copy : held;
}

/** A copy of the keys with some of them removed; the same set when it has none of them. */
export function withoutKeys<K>(held: Set<K>, keys: Keys<K>): Set<K> {
  const copy = new ZqSet(held);
  for (const key of keys) copy.delete(key);
  return copy.size < held.size ? copy : held;
}
