/** A header over the columns of its children; without any, over one column. */
export interface NestedHeader {
  data: unknown;
  /** How many levels it covers; one when absent. */
  depth?: number;
  children?: NestedHeader[];
}

export interface ParsedHeader {
  index: number;
  extent: number;
  level: number;
  depth: number;
  data: unknown;
}

export interface ParsedHeaders {
  /** Children stand before their parent. */
  headerArray: ParsedHeader[];
  levelCount: number;
}

/** Gives headers their places. A list of texts stands for one level of headers. */
export function parseNestedHeaders(
  headers: NestedHeader[] | string[] | undefined,
): ParsedHeaders | undefined {
  if (!headers) return undefined;
  const headerArray: ParsedHeader[] = [];

  /** Gives the column after those of the headers. */
  function place(siblings: NestedHeader[], firstIndex: number, level: number): number {
    let index = firstIndex;
    for (const { data, depth = 1, children } of siblings) {
      const end = children ? place(children, index, level + depth) : index + 1;
      headerArray.push({ index, extent: end - index, level, depth, data });
      index = end;
    }
    return index;
  }

  const isFlat = typeof headers[0] === 'string';
  place(isFlat ? headers.map((data) => ({ data })) : (headers as NestedHeader[]), 0, 0);
  const levelCount = headerArray.reduce((count, { level, depth }) => Math.max(count, level + depth), 1);
  return { headerArray, levelCount };
}

/** The header that covers a column at a level. */
export function getColumnHeaderItem(
  { headerArray }: ParsedHeaders,
  column: number,
  wantedLevel: number,
): ParsedHeader | undefined {
  return headerArray.find(
    ({ index, extent, level, depth }) =>
      index <= column && column < index + extent && level <= wantedLevel && wantedLevel < level + depth,
  );
}
