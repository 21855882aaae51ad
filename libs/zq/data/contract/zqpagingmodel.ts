import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';

/** How far a total can be trusted. With "atLeast" and "estimate" there may be a page beyond the known ones. */
export type SizeConfidence = 'actual' | 'estimate' | 'atLeast';

/** What the paging control drives: rows of which one page is shown at a time. Pages are counted from 0. */
export interface PagingModel {
  getPage(): number;
  /** The number of pages, or of those known so far unless the total is exact. Negative when the model cannot tell. */
  getPageCount(): number;
  /** Settles when the page is shown. */
  setPage(page: number, options?: { pageSize?: number }): Promise<unknown>;
  /** Position of the page's first row among all rows. */
  getStartItemIndex(): number;
  /** Position of the page's last row among all rows; -1 when the page has no row. */
  getEndItemIndex(): number;
  /** Number of rows on all pages; -1 when the model cannot tell. */
  totalSize(): number;
  totalSizeConfidence(): SizeConfidence;
}

/** The detail of the events about a page change. */
export interface PageChange {
  page: number;
  previousPage: number;
}

export const PagingModel = {
  EventType: {
    /** Before anything changes; a listener refuses the change by throwing. */
    BEFOREPAGE: 'beforePage',
    PAGE: 'page',
    PAGECOUNT: 'pageCount',
  },
} as const;

registerLegacyNamespaceProp('PagingModel', PagingModel);
