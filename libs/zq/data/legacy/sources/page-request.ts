import { clamp } from 'zqs/zqcore-base';
import type { CallbackObjects, Callbacks } from '../../grid/callbacks';
import type { AxisRange } from '../../grid/grid-data-source';
import type { Page } from './page-turner';

/** Makes the rows of ranges count among all, and end with the page. Gives the function that undoes it. */
function enterPage(ranges: AxisRange[], { startIndex, pageSize }: Page): () => void {
  const rowRanges = ranges.filter(({ axis }) => axis === 'row');
  const wanted = rowRanges.map(({ start, count }) => ({ start, count }));
  for (const range of rowRanges) {
    if (pageSize > 0) range.count = clamp(range.count, 0, pageSize - range.start);
    range.start += startIndex;
  }
  return () => rowRanges.forEach((range, i) => void Object.assign(range, wanted[i]));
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
    const leavePage = enterPage([request].flat(), page);
    this.#pending = request;
    const end = (callBack: () => void) => {
      if (request !== this.#pending) return;
      this.#pending = undefined;
      leavePage();
      callBack();
    };
    return {
      success: (...answer: A) =>
        end(() => callbacks?.success?.call(callbackObjects?.success, ...convert(...answer))),
      error: (error: unknown) => end(() => callbacks?.error?.call(callbackObjects?.error, error, request)),
    };
  }
}
