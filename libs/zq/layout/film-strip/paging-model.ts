import { EventSource } from 'zqs/zqcore-base';
import { type PageChange, PagingModel, type SizeConfidence } from 'zqs/zqpagingmodel';

/** The way from one end of the pages round to the other. */
export type LoopDirection = 'prev' | 'next';

export interface FilmStripPageChange extends PageChange {
  loopDirection?: LoopDirection;
}

/** Knows which page of items a film strip shows. A paging control beside the strip can drive it. */
export class FilmStripPagingModel extends EventSource implements PagingModel {
  #page = -1;
  #itemCount = 0;
  #itemsPerPage = 1;

  /** @param show brings a page to sight */
  constructor(private readonly show: (change: FilmStripPageChange) => Promise<void>) {
    super();
  }

  /** Negative while there are no items. */
  getPage(): number {
    return this.#page;
  }

  getPageCount(): number {
    return Math.ceil(this.#itemCount / this.#itemsPerPage);
  }

  /** Pages that aren't there are refused. */
  async setPage(
    page: number,
    { loopDirection }: { pageSize?: number; loopDirection?: LoopDirection } = {},
  ): Promise<void> {
    const previousPage = this.#page;
    if (page === previousPage || !(page >= 0 && page < this.getPageCount())) return;
    this.#page = page;
    const change = { page, previousPage, loopDirection };
    const whenShown = this.show(change);
    this.handleEvent(PagingModel.EventType.PAGE, change);
    await whenShown;
  }

  getStartItemIndex(): number {
    return Math.max(this.#page, 0) * this.#itemsPerPage;
  }

  getEndItemIndex(): number {
    return Math.min(this.getStartItemIndex() + this.#itemsPerPage, this.#itemCount) - 1;
  }

  totalSize(): number {
    return this.#itemCount;
  }

  totalSizeConfidence(): SizeConfidence {
    return 'actual';
  }

  /** Takes in other items, or another number of them on a page. The page is one that shows already. */
  setItems(itemCount: number, itemsPerPage: number, page: number): void {
    const before = { page: this.#page, pageCount: this.getPageCount() };
    this.#itemCount = itemCount;
    this.#itemsPerPage = itemsPerPage;
    this.#page = page;
    if (this.getPageCount() !== before.pageCount) this.handleEvent(PagingModel.EventType.PAGECOUNT, before);
    if (page !== before.page) {
      this.handleEvent(PagingModel.EventType.PAGE, { page, previousPage: before.page });
    }
  }
}
