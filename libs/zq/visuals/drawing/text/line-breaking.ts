type Granularity = 'word' | 'grapheme';

const segmenters: Partial<Record<Granularity, Intl.Segmenter>> = {};

function getSegments(text: string, granularity: Granularity): Intl.SegmentData[] {
  segmenters[granularity] ??= new Intl.Segmenter(undefined, { granularity });
  return [...segmenters[granularity].segment(text)];
}

/** Where a line may end: at blanks and behind hyphens, and between words that are written without blanks. */
function findBreaks(text: string): number[] {
  const segments = getSegments(text, 'word');
  return segments.flatMap(({ index, isWordLike }, i) => {
    const previous = segments[i - 1];
    if (!previous) return [];
    const mayBreak = /^(?:\s+|-)$/.test(previous.segment) || (isWordLike && previous.isWordLike);
    return mayBreak ? [index] : [];
  });
}

/** The last of some places at which the start of the text still fits, or 0. */
function findLastFitting(text: string, places: number[], fits: (line: string) => boolean): number {
  let [fitting, end] = [-1, places.length];
  while (end - fitting > 1) {
    const middle = (fitting + end) >> 1;
    if (fits(text.slice(0, places[middle]).trimEnd())) fitting = middle;
    else end = middle;
  }
  return places[fitting] ?? 0;
}

/**
 * Breaks a text into lines. The last one that is allowed takes all that is left, whether it fits or not.
 * @returns nothing when not even a single sign fits
 */
export function breakLines(text: string, maxLines: number, fits: (line: string) => boolean): string[] | null {
  const lines: string[] = [];
  let rest = text;
  while (lines.length < maxLines - 1 && !fits(rest)) {
    const end =
      findLastFitting(rest, findBreaks(rest), fits) ||
      findLastFitting(
        rest,
        getSegments(rest, 'grapheme')
          .map(({ index }) => index)
          .slice(1),
        fits,
      );
    if (end === 0) return null;
    lines.push(rest.slice(0, end).trimEnd());
    rest = rest.slice(end).trimStart();
  }
  return [...lines, rest];
}
