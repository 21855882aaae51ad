import ZqSet from 'zqs/zqset';

/** Keys as a component hands them over: a list or a set. */
export type Keys<K = unknown> = Iterable<K>;

/** The keys with some added: a copy, or the same set when it has them all. */
export function withKeys<K>(held: Set<K>, keys: Keys<K>): Set<K> {
  const missing = [...keys].filter((key) => !held.has(key));
  if (missing.length === 0) return held;
  const copy = new ZqSet(held);
  for (const key of missing) copy.add(key);
  return copy;
}

/** The keys with some removed: a copy, or the same set when it has none of them. */
export function withoutKeys<K>(held: Set<K>, keys: Keys<K>): Set<K> {
  const present = [...keys].filter((key) => held.has(key));
  if (present.length === 0) return held;
  const copy = new ZqSet(held);
  for (const key of present) copy.delete(key);
  return copy;
}
