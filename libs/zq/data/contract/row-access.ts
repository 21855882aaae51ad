/** Reads a field by its dotted path. It is absent when something on the way is. */
export function readPath(row: unknown, path: string): unknown {
  if (!path.includes('.')) return (row as Record<string, unknown> | null | undefined)?.[path];
  let value = row;
  for (const name of path.split('.')) value = (value as Record<string, unknown> | null | undefined)?.[name];
  return value;
}

/** One field, several fields whose values make a list, "@value" for all of a row, or "@index" for rows without a key. */
export type KeyAttributes = string | string[];

/** Gives the key that a row holds; absent for "@index" and for rows without a value there. */
export function readKey(row: unknown, keyAttributes: KeyAttributes = 'id'): unknown {
  if (keyAttributes === '@index') return undefined;
  if (keyAttributes === '@value') {
    return Object(row) === row ? Object.keys(row as object).map((name) => readField(row, name)) : row;
  }
  return Array.isArray(keyAttributes)
    ? keyAttributes.map((name) => readAttribute(row, name))
    : readAttribute(row, keyAttributes);
}

/** A dotted name leads into a record of the row; where there is none, it is the name of a field. */
function readAttribute(row: unknown, name: string): unknown {
  const dot = name.indexOf('.');
  const record = dot > 0 && readField(row, name.slice(0, dot));
  return record ? readAttribute(record, name.slice(dot + 1)) : readField(row, name);
}

/** Observables and other functions are called for their value. */
function readField(row: unknown, name: string): unknown {
  const value = (row as Record<string, unknown> | null | undefined)?.[name];
  return typeof value === 'function' ? value.call(row) : value;
}
