import type { EventHandler } from 'zqs/zqcore-base';
import type { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import type { PageChange, PagingModel } from 'zqs/zqpagingmodel';

/** Rows that came into an older data source, or went. */
interface RowChange {
  /** The first one among all rows. */
  index?: number;
  /** Where there are pages, they count from the first row of the page. */
  indexes?: number[];
}

/** What a paging control wants to hear. */
export interface PagedRowsListener {
  /** Something that shows has changed. */
  changed(): void;
  /** Rows have come or gone that the source leaves to the control to read again. */
  rowsMoved(isShown: boolean): void;
}

interface EventModel {
  on(type: string, handler: EventHandler): void;
  off(type: string, handler: EventHandler): void;
}

interface BlockModel extends PagingModel {
  fetch(block: { startIndex: number; pageSize: number }): Promise<unknown>;
}

/** The rows of a paging model, of a data provider's view or of an older data source. */
export class PagedRows {
  constructor(readonly model: PagingModel) {}

  /** Counted from 0. A model that has lost all its rows may still stand at a later page. */
  get page(): number {
    return this.total === 0 ? 0 : Math.max(this.model.getPage(), 0);
  }

  /** Where to begin: at the page that the application has asked for already, or else at the first. */
  getFirstPage(pageSize: number): number {
    const model = this.model as Partial<PagingDataProviderView>;
    const page = model.__getFirstPage?.() ?? this.page;
    return this.isExact && this.total > 0 ? Math.min(page, Math.ceil(this.total / pageSize) - 1) : page;
  }

  get isExact(): boolean {
    return this.model.totalSizeConfidence() === 'actual';
  }

  get pageCount(): number {
    return this.model.getPageCount();
  }

  /** Rows on all pages; negative when unknown. */
  get total(): number {
    return this.model.totalSize();
  }

  get start(): number {
    return this.model.getStartItemIndex();
  }

  /** The number of rows that are shown. */
  get size(): number {
    const end = this.model.getEndItemIndex();
    return this.total !== 0 && end >= 0 ? end - this.start + 1 : 0;
  }

  /** The last page that can be asked for, counted from 1. While the total isn't exact there may always be another. */
  get lastPage(): number {
    if (this.pageCount > 0 && this.isExact) return this.pageCount;
    if (this.size === 0) return this.page + 1;
    return this.isExact ? this.page + 2 : Math.max(this.pageCount, this.page + 1) + 1;
  }

  /** Whether the source adds blocks to a run of its own. Those with a window show what they have fetched last. */
  get addsBlocks(): boolean {
    return isEventModel(this.model) && 'fetch' in this.model && !('getWindow' in this.model);
  }

  hasPage(page: number): boolean {
    return page >= 0 && (!this.isExact || this.pageCount < 0 || page < this.pageCount);
  }

  setPage(page: number, pageSize: number): Promise<unknown> {
    return this.model.setPage(page, { pageSize });
  }

  /** Shows another block below the rows that are shown. */
  loadMore(pageSize: number): Promise<unknown> {
    const { size, model } = this;
    if (this.addsBlocks) return (model as BlockModel).fetch({ startIndex: size, pageSize });
    return model.setPage(0, { pageSize: size + pageSize });
  }

  /** @returns ends the listening */
  follow({ changed, rowsMoved }: PagedRowsListener): () => void {
    const { model } = this;
    if (!isEventModel(model)) {
      const target = model as unknown as EventTarget;
      const types = ['page', 'pagecount', 'mutate', 'refresh'];
      for (const type of types) target.addEventListener(type, changed);
      return () => {
        for (const type of types) target.removeEventListener(type, changed);
      };
    }
    const added = (change: RowChange) => rowsMoved(this.#isShown(change));
    // The last one stood behind those that are left.
    const removed = (change: RowChange) => rowsMoved(this.#isShown(change, 1));
    const page = (change?: PageChange) => {
      if (change?.page !== change?.previousPage) changed();
    };
    // The first page may have failed, and nobody else asks for it again.
    const renewed = () => (model.getPage() < 0 ? rowsMoved(true) : changed());
    const handlers = {
      page,
      pageCount: changed,
      sync: changed,
      reset: renewed,
      refresh: renewed,
      add: added,
      remove: removed,
    };
    for (const [type, handler] of Object.entries(handlers)) model.on(type, handler as EventHandler);
    return () => {
      for (const [type, handler] of Object.entries(handlers)) model.off(type, handler as EventHandler);
    };
  }

  /** @param reach how many rows behind the last one count, too */
  #isShown({ index, indexes = [] }: RowChange, reach = 0): boolean {
    const { start } = this;
    // While a page is under way, its end isn't known yet.
    const end = Math.max(this.model.getEndItemIndex() + reach, start);
    return (index === undefined ? indexes : [index]).some((place) => place >= start && place <= end);
  }
}

function isEventModel(model: object): model is PagingModel & EventModel {
  return !('fetchFirst' in model) && 'on' in model;
}
