interface Span {
  start: number;
  end: number;
}

/**
 * Gives each span the lowest level, from 1, on which no earlier one is that it touches.
 * @param spans in the order of their starts
 */
export function assignLevels(spans: readonly Span[]): number[] {
  /** By level, where its last span ends. */
  const ends: number[] = [];
  return spans.map(({ start, end }) => {
    const free = ends.findIndex((last) => last < start);
    const level = free < 0 ? ends.length : free;
    ends[level] = end;
    return level + 1;
  });
}
