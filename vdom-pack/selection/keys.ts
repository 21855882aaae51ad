/** Keys of items, and sets of them. */
import ZqSet, { withKeys, withoutKeys } from 'zqs/zqset';

/** The selected keys: those that are listed, or all but some. */
export type SelectedKeys<K = unknown> =
  { readonly all: false; readonly keys: Set<K> } | { readonly all: true; readonly deletedKeys: Set<K> };

export function selectKeys<K>(keys: Iterable<K> = []): SelectedKeys<K> {
  return { all: false, keys: new ZqSet(keys) };
}

/** Whether there is a key at all. Zero is one. */
export function isKeyGiven<K>(key: K | null | undefined): key is K {
  return key !== null && key !== undefined && key !== '';
}

export function containsKey<K>(selected: SelectedKeys<K>, key: K): boolean {
  return selected.all ? !selected.deletedKeys.has(key) : selected.keys.has(key);
}

/** The same record when it has the key already. */
export function addKey<K>(selected: SelectedKeys<K>, key: K): SelectedKeys<K> {
  return selected.all
    ? withDeletedKeys(selected, withoutKeys(selected.deletedKeys, [key]))
    : withListedKeys(selected, withKeys(selected.keys, [key]));
}

/** The same record when it hasn't the key. */
export function removeKey<K>(selected: SelectedKeys<K>, key: K): SelectedKeys<K> {
  return selected.all
    ? withDeletedKeys(selected, withKeys(selected.deletedKeys, [key]))
    : withListedKeys(selected, withoutKeys(selected.keys, [key]));
}

function withListedKeys<K>(selected: SelectedKeys<K> & { all: false }, keys: Set<K>): SelectedKeys<K> {
  return keys === selected.keys ? selected : { all: false, keys };
}

function withDeletedKeys<K>(selected: SelectedKeys<K> & { all: true }, deletedKeys: Set<K>): SelectedKeys<K> {
  return deletedKeys === selected.deletedKeys ? selected : { all: true, deletedKeys };
}
