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

/**
 * Gives the value of a field, or the values of several as a list. Observables and other functions are called for it.
 */
export function readAttributes(row: unknown, names: KeyAttributes): unknown {
  return Array.isArray(names) ? names.map((name) => readAttribute(row, name)) : readAttribute(row, names);
}

/** A dotted name leads into a record of the row; where there is none, it is the name of a field. */
function readAttribute(row: unknown, name: string): unknown {
  const fields = Object(row) as Record<string, unknown>;
  const dot = name.indexOf('.');
  const record = dot > 0 ? fields[name.slice(0, dot)] : undefined;
  if (record) return readAttribute(record, name.slice(dot + 1));
  const value = fields[name];
  return typeof value === 'function' ? value.call(row) : value;
}
