import { clamp } from 'zqs/zqcore-base';
import { addSteps, getIntervalNumber, getIntervalStart } from 'zqs/zqlumo-timeviews';

/** Milliseconds, as all times here. */
interface Range {
  start: number;
  end: number;
}

type GetPage = (offset: number) => Range;

/** Counts whole days or months between two times, if they are that. */
function countUnits({ start, end }: Range, scale: 'days' | 'months'): number {
  if (getIntervalStart(start, scale, 0) !== start || getIntervalStart(end, scale, 0) !== end) return 0;
  return getIntervalNumber(end, scale) - getIntervalNumber(start, scale);
}

/** Pages of whole months or days follow the calendar, all others are of the same length. */
function makePages(first: Range): GetPage {
  for (const scale of ['months', 'days'] as const) {
    const count = countUnits(first, scale);
    if (count > 0) {
      return (offset) => ({
        start: addSteps(first.start, scale, offset * count),
        end: addSteps(first.start, scale, (offset + 1) * count),
      });
    }
  }
  const length = first.end - first.start;
  return (offset) => ({ start: first.start + offset * length, end: first.end + offset * length });
}

/** The pages of a timeline that people turn. One that would stick out of the range is moved back into it. */
export class Pages {
  readonly #getPage: GetPage;
  #offset = 0;

  /**
   * @param current what is in view
   * @param range of the timeline, which may change while people turn its pages
   */
  constructor(
    public current: Range,
    public range: Range,
  ) {
    this.#getPage = makePages(current);
  }

  has({ start, end }: Range): boolean {
    return this.current.start === start && this.current.end === end;
  }

  canTurn(steps: number): boolean {
    const { current, range } = this;
    return steps < 0 ? current.start > range.start : current.end < range.end;
  }

  turn(steps: number): boolean {
    if (!this.canTurn(steps)) return false;
    const { start, end } = this.#getPage(this.#offset);
    // Where a page stuck out of the range, the rest of it may have come since.
    const isSeenToEnd = steps < 0 ? this.current.start <= start : this.current.end >= end;
    if (isSeenToEnd) this.#offset += steps;
    this.#show();
    return true;
  }

  /** Turns to the page that a time is on, or to the nearest one. */
  turnTo(wantedTime: number): boolean {
    const before = this.current;
    const time = clamp(wantedTime, this.range.start, this.range.end - 1);
    const length = Math.max(before.end - before.start, 1);
    this.#offset += Math.floor((time - before.start) / length);
    // Months differ in length.
    while (this.#getPage(this.#offset).start > time) this.#offset -= 1;
    while (this.#getPage(this.#offset).end <= time) this.#offset += 1;
    this.#show();
    return !this.has(before);
  }

  #show(): void {
    this.current = this.#fit(this.#getPage(this.#offset));
  }

  #fit({ start, end }: Range): Range {
    const { range } = this;
    if (start < range.start)
      return { start: range.start, end: Math.min(range.start + end - start, range.end) };
    if (end > range.end) return { start: Math.max(range.end - (end - start), range.start), end: range.end };
    return { start, end };
  }
}
