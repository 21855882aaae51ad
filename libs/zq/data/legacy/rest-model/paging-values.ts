/** The names under which a server sends its paging values, where they are others than the standard ones. */
export type PagingNames = Partial<Record<'totalSize' | 'hasMore', string>>;

function readMember(response: unknown, name: keyof PagingNames, names?: PagingNames): unknown {
  const member = names?.[name] ?? name;
  const isRecord = typeof response === 'object' && response !== null && !Array.isArray(response);
  return isRecord && Object.hasOwn(response, member)
    ? (response as Record<string, unknown>)[member]
    : undefined;
}

/** Reads a whole number from the beginning of a value; absent without one. */
export function readPagingNumber(
  names: PagingNames | undefined,
  response: unknown,
  name: keyof PagingNames,
): number | undefined {
  const number = Number.parseInt(String(readMember(response, name, names)), 10);
  return Number.isNaN(number) ? undefined : number;
}

/** Whether the answer says that records follow it; absent when it doesn't say. */
export function readHasMore(names: PagingNames | undefined, response: unknown): boolean | undefined {
  const hasMore = readMember(response, 'hasMore', names);
  return hasMore == null ? undefined : hasMore !== 'false' && Boolean(hasMore);
}
