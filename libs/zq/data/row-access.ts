/** Reads a field by its dotted path. It is absent when something on the way is. */
export function readPath(row: unknown, path: string): unknown {
  if (!path.includes('.')) return (row as Record<string, unknown> | null | undefined)?.[path];
  let value = row;
  for (const name of path.split('.')) value = (value as Record<string, unknown> | null | undefined)?.[name];
  return value;
}

/** One field, several fields whose values make a list, or "@index" for rows without any key field. */
export type KeyAttributes = string | string[];

/** Gives the key that a row holds; absent for "@index" and for rows without a value there. */
export function readKey(row: unknown, keyAttributes: KeyAttributes = 'id'): unknown {
  if (keyAttributes === '@index') return undefined;
  return Array.isArray(keyAttributes)
    ? keyAttributes.map((attribute) => readPath(row, attribute))
    : readPath(row, keyAttributes);
}
