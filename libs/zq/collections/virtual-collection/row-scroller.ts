import { DomScroller } from 'zqs/zqdomscroller';
import type { RowReader } from './row-reader';

export interface RowScrollerOptions {
  /** What the rows are in, when an element around the collection scrolls. */
  contentElement?: HTMLElement | null;
  /** Tells in place of the scroller whether the rows fill what can be seen. */
  isOverflow?(): boolean;
  /** Pixels at the end that only stand for rows to come. */
  getPlaceholderHeight?(): number;
}

/** Lets a reader read on while the user scrolls, and while its rows don't fill what can be seen. */
export class RowScroller {
  readonly #domScroller: DomScroller;

  constructor(
    scroller: HTMLElement,
    private readonly reader: RowReader,
    private readonly options: RowScrollerOptions = {},
  ) {
    const next = async () => {
      await reader.read();
      // The reader keeps the rows, and knows whether others follow.
      return { value: { fetchParameters: {}, data: [], metadata: [] }, done: false as const };
    };
    this.#domScroller = new DomScroller<unknown, unknown>(scroller, null, {
      asyncIterator: { next },
      contentElement: options.contentElement,
      isOverflow: options.isOverflow?.bind(options),
      // What was lost may be a second reading of all rows.
      beforeFetch: () => reader.hasMore || reader.hasFailed,
      success() {},
      error() {},
    });
  }

  /** To be called whenever the rows show as the reader has them. */
  check(): void {
    const { reader } = this;
    // What was lost comes when the user scrolls on, or says so.
    if (!reader.hasMore || !reader.hasAnswer || reader.hasFailed) return;
    this.#domScroller.setFetchTrigger(this.options.getPlaceholderHeight?.() ?? 0);
    this.#domScroller.setRowCount(reader.rows.length);
    this.#readOn(false);
  }

  /** Reads what was lost. */
  tryAgain(): void {
    this.#domScroller.forgetFailure();
    this.#readOn(true);
  }

  release(): void {
    this.#domScroller.destroy();
  }

  #readOn(isForced: boolean): void {
    // The reader has told of the failure.
    this.#domScroller.checkViewport(isForced).catch(() => {});
  }
}
