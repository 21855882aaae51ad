import type { CallbackObjects, Callbacks } from './callbacks';
import type { AxisRange, GridAxis, HeaderSet } from './grid-data-source';

interface HeaderRequest {
  range: AxisRange;
  callbacks?: Callbacks | null;
  callbackObjects?: CallbackObjects | null;
}

/** Header requests that wait for the rows which a fetch of cells brings. Each axis has one at most. */
export class PendingHeaders {
  readonly #requests = new Map<GridAxis, HeaderRequest>();

  add(range: AxisRange, callbacks?: Callbacks | null, callbackObjects?: CallbackObjects | null): void {
    this.#requests.set(range.axis, { range, callbacks, callbackObjects });
  }

  /**
   * @param rowStart where the fetched rows begin: headers of other rows wait on
   * @param makeEndHeaders absent where the far ends have none
   */
  answer(
    rowStart: number,
    makeHeaders: (range: AxisRange) => HeaderSet | null,
    makeEndHeaders?: (range: AxisRange) => HeaderSet | null,
  ): void {
    for (const { range, callbacks, callbackObjects } of this.#take(rowStart)) {
      const endHeaders = makeEndHeaders?.(range) ?? null;
      callbacks?.success?.call(callbackObjects?.success, makeHeaders(range), range, endHeaders);
    }
  }

  fail(rowStart: number, error: unknown): void {
    for (const { range, callbacks, callbackObjects } of this.#take(rowStart)) {
      callbacks?.error?.call(callbackObjects?.error, error, range);
    }
  }

  /** What a callback asks for anew waits for the next fetch. */
  #take(rowStart: number): HeaderRequest[] {
    return (['column', 'row'] as const).flatMap((axis) => {
      const request = this.#requests.get(axis);
      if (!request || (axis === 'row' && request.range.start !== rowStart)) return [];
      this.#requests.delete(axis);
      return request;
    });
  }
}
