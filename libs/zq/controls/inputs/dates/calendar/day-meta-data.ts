/** One level of a nested record, of which each has keys of its own. "*" stands for any key. */
interface MetaData {
  [key: string]: MetaData | object | undefined;
}

/** What a nested record says for the keys, one for each level. An exact key comes before "*". */
export function _getMetaData<T extends object>(
  record: MetaData | null | undefined,
  level: number,
  keys: readonly (string | number)[],
): T | undefined {
  if (!record || level === keys.length) return (record as T | null) ?? undefined;
  const find = (key: string | number) => _getMetaData<T>(record[key] as MetaData, level + 1, keys);
  return find(keys[level]) ?? find('*');
}
