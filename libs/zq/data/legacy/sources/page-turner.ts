import type { EventSource } from 'zqs/zqcore-base';
import { type PageChange, PagingModel } from '../../contract/zqpagingmodel';

export interface PageOptions {
  pageSize?: number;
}

export interface Page {
  /** -1 as long as none is shown. */
  page: number;
  /** -1 for all rows on one page. */
  pageSize: number;
  /** The position of the first row among all. */
  startIndex: number;
}

const NO_PAGE: Page = { page: -1, pageSize: -1, startIndex: 0 };

/**
 * Moves a source from page to page. The page counts from the moment it is asked for, so that its rows can be read; when
 * that fails, the one that was shown last comes back.
 */
export class PageTurner {
  current = NO_PAGE;
  /** That of the next page, unless it comes with one. */
  pageSize = NO_PAGE.pageSize;
  #shown = NO_PAGE;
  #latest?: Promise<void>;
  #pageCount = -1;

  /** @param read gets the rows of the current page */
  constructor(
    private readonly source: Pick<EventSource, 'handleEvent'> & Pick<PagingModel, 'getPageCount'>,
    private readonly read: (page: Page) => Promise<unknown>,
  ) {}

  /** Settles when the newest page that was asked for is shown, or can't be. */
  async setPage(page: number | string, { pageSize = this.pageSize }: PageOptions = {}): Promise<null> {
    const number = Number.parseInt(String(page), 10);
    if (!(number >= 0)) throw new RangeError(`There is no page ${page}`);
    const change: PageChange = { page: number, previousPage: this.current.page };
    // A listener refuses the change by throwing.
    this.source.handleEvent(PagingModel.EventType.BEFOREPAGE, change);
    this.pageSize = pageSize;
    this.current = { page: number, pageSize, startIndex: pageSize > 0 ? number * pageSize : 0 };
    let turning = this.#turnTo(this.current);
    this.#latest = turning;
    await turning.catch(() => {});
    // Whoever asked for a page that others have overtaken waits for theirs.
    while (turning !== this.#latest) {
      turning = this.#latest;
      await turning.catch(() => {});
    }
    await turning;
    return null;
  }

  /** Begins at the first page again, and leaves it to others to read it. */
  restart(): void {
    if (this.#shown === NO_PAGE) return;
    this.current = { page: 0, pageSize: this.pageSize, startIndex: 0 };
    this.#show(this.current);
  }

  async #turnTo(page: Page): Promise<void> {
    try {
      await this.read(page);
    } catch (error) {
      if (page === this.current) {
        this.current = this.#shown;
        this.pageSize = this.#shown.pageSize;
      }
      throw error;
    }
    if (page === this.current) this.#show(page);
  }

  #show(page: Page): void {
    const change: PageChange = { page: page.page, previousPage: this.#shown.page };
    this.#shown = page;
    this.source.handleEvent(PagingModel.EventType.PAGE, change);
    this.tellPageCount();
  }

  /** Tells of another number of pages, to be called whenever rows may have come or gone. */
  tellPageCount(): void {
    if (this.#shown === NO_PAGE) return;
    const pageCount = this.source.getPageCount();
    if (pageCount === this.#pageCount) return;
    this.#pageCount = pageCount;
    this.source.handleEvent(PagingModel.EventType.PAGECOUNT, pageCount);
  }
}

/** Negative when the number of rows isn't known. */
export function countPages(totalSize: number, pageSize: number): number {
  if (totalSize < 0) return -1;
  return pageSize > 0 ? Math.ceil(totalSize / pageSize) : 1;
}
