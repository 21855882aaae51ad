import type { CallbackObjects, Callbacks } from './callbacks';
import type { AxisRange } from './grid-data-source';
import type { Page } from './page-turner';

/** Makes the rows of ranges count among all, and end with the page. */
function enterPage(ranges: AxisRange[], { startIndex, pageSize }: Page): void {
  for (const range of ranges.filter(({ axis }) => axis === 'row')) {
    if (pageSize > 0) range.count = Math.min(range.count, pageSize - range.start);
    range.start += startIndex;
  }
}

/** A grid that gets fewer rows than the range says asks for no further ones. */
function leavePage(ranges: AxisRange[], { startIndex }: Page): void {
  for (const range of ranges.filter(({ axis }) => axis === 'row')) {
    range.start -= startIndex;
    range.count++;
  }
}

/** One request of a grid at a time, led to a source that knows the rows of all pages, and back. */
export class PageRequest {
  /** What the grid asked for last; answers to anything else come too late. */
  #pending?: AxisRange | AxisRange[];

  /**
   * Changes the ranges in place, since the grid knows the answer by them.
   * @param convert gives what the grid is called back with for an answer
   */
  lead<A extends unknown[]>(
    request: AxisRange | AxisRange[],
    page: Page,
    convert: (...answer: A) => unknown[],
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): Callbacks {
    const ranges = [request].flat();
    enterPage(ranges, page);
    this.#pending = request;
    const end = (callBack: () => void) => {
      if (request !== this.#pending) return;
      this.#pending = undefined;
      leavePage(ranges, page);
      callBack();
    };
    return {
      success: (...answer: A) =>
        end(() => callbacks?.success?.call(callbackObjects?.success, ...convert(...answer))),
      error: (error: unknown) => end(() => callbacks?.error?.call(callbackObjects?.error, error, request)),
    };
  }
}
