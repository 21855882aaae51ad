/** Tells rows apart while they are rendered: a text may spell a number that is another row's key. */
export function toNodeKey(key: unknown): string {
  return `${typeof key} ${key}`;
}

/** The attributes by which an element tells the key of its row. */
export function getKeyAttributes(key: unknown) {
  return {
    'data-zq-key': String(key),
    'data-zq-key-type': typeof key === 'number' ? 'number' : undefined,
  };
}

/** The key of the row that an element shows. */
export function getItemKey({ dataset: { zqKey = '', zqKeyType } }: HTMLElement): string | number {
  return zqKeyType === 'number' ? Number(zqKey) : zqKey;
}
