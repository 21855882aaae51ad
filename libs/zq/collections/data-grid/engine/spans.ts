/** Some rows or columns that stand one behind the other. */
export interface Span {
  start: number;
  /** The one behind the last. */
  end: number;
}

export const EMPTY_SPAN: Span = { start: 0, end: 0 };

export function getLength({ start, end }: Span): number {
  return Math.max(end - start, 0);
}

export function contains(span: Span, index: number): boolean {
  return index >= span.start && index < span.end;
}

export function covers(span: Span, other: Span): boolean {
  return getLength(other) === 0 || (span.start <= other.start && span.end >= other.end);
}

export function overlap(span: Span, other: Span): Span {
  const start = Math.max(span.start, other.start);
  return { start, end: Math.max(Math.min(span.end, other.end), start) };
}

/** Whether the two overlap or adjoin. */
export function touch(span: Span, other: Span): boolean {
  return getLength(span) > 0 && getLength(other) > 0 && span.start <= other.end && other.start <= span.end;
}

/** @param count what both ends have to keep to; not a number where nobody knows it */
export function widen({ start, end }: Span, margin: number, count = Number.POSITIVE_INFINITY): Span {
  const widened = { start: Math.max(start - margin, 0), end: Math.min(end + margin, count) };
  return widened.start < widened.end ? widened : { start: widened.end, end: widened.end };
}

/** The part of the wanted span that is to be read next to what is there; nothing when all is there. */
export function findMissing(there: Span, wanted: Span): Span | undefined {
  if (covers(there, wanted)) return undefined;
  if (!touch(there, wanted)) return wanted;
  return wanted.end > there.end
    ? { start: there.end, end: wanted.end }
    : { start: wanted.start, end: there.start };
}
