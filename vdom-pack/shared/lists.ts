/** A list as it is, and anything else as the only entry of one. */
export function coerceArray<T>(value: T | readonly T[]): readonly T[] {
  return Array.isArray(value) ? value : [value as T];
}

/** The list itself, whose type then knows each of its texts. */
export function stringLiteralArray<T extends string>(list: T[]): T[] {
  return list;
}
