/** `zq-paging-control`: moves a collection from page to page, or lets it show more and more rows. */
import { render } from 'preact';
import {
  __registerWidget,
  type Action,
  BaseComponent,
  type ComponentOptions,
  CustomElementBridge,
  type OptionFlags,
  type OwnProperties,
} from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import { Logger } from 'zqs/zqlogger';
import type { PagingModel } from 'zqs/zqpagingmodel';
import { TouchGestures } from 'zqs/zqtouchgestures';
import { LatestCall } from './paging/latest-call';
import { LoadMore } from './paging/load-more';
import { type GetText, PageNavigation, type PagingText } from './paging/page-navigation';
import { PagedRows } from './paging/paged-rows';

export interface PageOptions {
  /** The most links to pages. Default: 6. */
  maxPageLinks?: number;
  /** "dots" shows all pages, as a dot each. Default: "numbers". */
  type?: 'numbers' | 'dots';
  /** The direction of the pages, in which a finger turns them. Default: "horizontal". */
  orientation?: 'horizontal' | 'vertical';
}

export interface PagingControlProps {
  /** What the collection beside shows: a `PagingDataProviderView`, or an older paging data source. */
  data?: PagingModel | null;
  /** Pages to go to, or one button that loads more. */
  mode?: 'page' | 'loadMore';
  /** Rows on a page, or in a block that is loaded. Default: 25. */
  pageSize?: number;
  /** How the links to pages look. */
  pageOptions?: PageOptions;
  /** `maxCount` is the most rows that are shown. Default: 500. */
  loadMoreOptions?: { maxCount?: number };
  /** The control's own texts, in place of those that come with the page's language. */
  translations?: Partial<Record<PagingText, string>>;
  /** Raised when the control shows what has changed. */
  onZqReady?: Action;
}

export interface PagingControlMethods {
  /** Pages are counted from 0. Going to one that isn't there is refused. */
  page(page: number): Promise<null>;
  /** Goes one page back. */
  previousPage(): Promise<null>;
  /** Goes one page on. */
  nextPage(): Promise<null>;
}

type PagingOptions = ComponentOptions & OwnProperties<PagingControlProps>;

const DEFAULTS = { maxPageLinks: 6, maxCount: 500 };
/** Milliseconds that resizes are gathered. */
const RESIZE_TIME = 50;

class PagingControlWidget extends BaseComponent implements PagingControlMethods {
  static override options: Partial<PagingOptions> = {
    data: null,
    mode: 'page',
    pageSize: 25,
    pageOptions: {},
    loadMoreOptions: {},
  };
  declare options: PagingOptions;
  declare _content: HTMLElement;
  declare _announcement: HTMLElement;
  declare _rows?: PagedRows;
  declare _moves: LatestCall<unknown>;
  declare _refreshes: LatestCall<void>;
  declare _gestures?: TouchGestures;
  declare _resized: () => void;
  declare _endListening?: () => void;
  /** While the control is connected. */
  declare _busyStates?: Set<() => void>;
  declare _isLoadingMore: boolean;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._moves = new LatestCall();
    this._refreshes = new LatestCall();
    this._isLoadingMore = false;
    this._resized = () => this._queueRefresh();
    const id = this.element.attr('id') ?? '';
    const prefix = id || ElementUtils.getUniqueId();
    this._announcement = this._addHiddenText('span', `${prefix}_acc_page_label`);
    this._announcement.setAttribute('role', 'status');
    this._announcement.setAttribute('aria-live', 'assertive');
    const label = this._addHiddenText('label', `${prefix}_zq_pgCtrl_acc_label`);
    label.textContent = id + this.getTranslatedString('labelAccPaging');
    this._content = document.createElement('div');
    this._content.className = 'zq-pagingcontrol-content';
    this._content.setAttribute('role', 'region');
    this._content.setAttribute('aria-labelledby', label.id);
    this.element.append(this._content).addClass('zq-pagingcontrol zq-component');
  }

  _addHiddenText(tag: string, id: string): HTMLElement {
    const text = document.createElement(tag);
    text.id = id;
    text.className = 'zq-helper-hidden-accessible';
    this.element.append(text);
    return text;
  }

  override _SetupResources(): void {
    super._SetupResources();
    this._busyStates = new Set();
    DomUtils.addResizeListener(this.element[0], this._resized, RESIZE_TIME);
    this._listenToSwipes();
    this._followData();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    DomUtils.removeResizeListener(this.element[0], this._resized);
    this._gestures?.destroy();
    this._gestures = undefined;
    this._endListening?.();
    this._rows = undefined;
    // What is still under way then finds nothing more to end.
    for (const endBusyState of this._busyStates ?? []) {
      this._busyStates?.delete(endBusyState);
      endBusyState();
    }
    this._busyStates = undefined;
  }

  override _destroy(): void {
    render(null, this._content);
    this.element.empty();
    super._destroy();
  }

  /** A model that nobody has moved yet holds its rows back until the first page has been asked for. */
  _followData(): void {
    const { data } = this.options;
    if (data === (this._rows?.model ?? null)) return;
    this._endListening?.();
    this._rows = data ? new PagedRows(data) : undefined;
    this._endListening = this._rows?.follow({
      changed: () => this._queueRefresh(),
      rowsMoved: (isShown) => this._readAgain(isShown),
    });
    if (this._rows && this._rows.size === 0) {
      const pageSize = this._getPageSize();
      this._queuePage(this.options.mode === 'loadMore' ? 0 : this._rows.getFirstPage(pageSize));
    }
    this._queueRefresh();
  }

  /** The older data sources leave it to the control to fill up a page from which a row has gone. */
  _readAgain(isShown: boolean): void {
    const { _rows: rows } = this;
    if (!rows) return;
    const lastPage = Math.max(rows.pageCount - 1, 0);
    const isBeyond = rows.pageCount >= 0 && rows.page > lastPage;
    const pageSize = this._getPageSize();
    // What "load more" has added stays as it is. Only the first block is filled up.
    const isRun = this.options.mode === 'loadMore' && rows.addsBlocks && rows.size > 0;
    const missing = Math.min(pageSize, rows.total) - rows.size;
    if (this.options.mode === 'page' && isBeyond) this._queuePage(lastPage);
    else if (isShown && !isRun) this._queuePage(rows.page, Math.max(rows.size, pageSize));
    else if (isShown && missing > 0) this._go(() => this._loadMore(missing));
    else this._queueRefresh();
  }

  // Moving

  async page(page: number): Promise<null> {
    const target = Number.parseInt(String(page), 10);
    const { _rows: rows } = this;
    if (!rows || Number.isNaN(target) || !rows.hasPage(target)) throw new Error(`There is no page ${page}`);
    await this._setPage(target);
    return null;
  }

  previousPage(): Promise<null> {
    return this.page((this._rows?.page ?? 0) - 1);
  }

  nextPage(): Promise<null> {
    return this.page((this._rows?.page ?? 0) + 1);
  }

  /** For moves that nobody waits for. What fails here shows in the collection, which reads the same rows. */
  _go(move: () => Promise<unknown>): void {
    move().catch((error) => Logger.error('A paging control stays as it is: %o', error));
  }

  _queuePage(page: number, pageSize?: number): void {
    const move = () => this._setPage(page, pageSize);
    this._go(() => this._whileBusy('is setting page.', () => this._moves.call(move)));
  }

  async _setPage(page: number, pageSize = this._getPageSize()): Promise<void> {
    const { _rows: rows } = this;
    if (!rows) return;
    try {
      await this._whileBusy('is setting page.', () => rows.setPage(page, pageSize));
    } finally {
      // What the user has typed may not be the page that is shown.
      this._queueRefresh();
    }
  }

  /** A block counts when it has arrived; taps on the way there ask for nothing more. */
  async _loadMore(count = this._getPageSize(this._rows?.size)): Promise<void> {
    const { _rows: rows } = this;
    if (!rows || this._isLoadingMore) return;
    this._isLoadingMore = true;
    try {
      await this._whileBusy('is loading more rows.', () => rows.loadMore(count));
    } finally {
      this._isLoadingMore = false;
      this._queueRefresh();
    }
  }

  async _whileBusy(step: string, run: () => Promise<unknown>): Promise<void> {
    const { _busyStates: states } = this;
    if (!states) return;
    const description = `The component identified by '${this.element.attr('id') ?? ''}' ${step}`;
    const end = Context.getContext(this.element[0]).getBusyContext().addBusyState({ description });
    states.add(end);
    try {
      await run();
    } finally {
      if (states.delete(end)) end();
    }
  }

  /** @param numShown the rows that the next ones are added to, of which there may only be so many */
  _getPageSize(numShown = 0): number {
    const pageSize = Number(this.options.pageSize) || 25;
    return this.options.mode === 'loadMore' ? Math.min(pageSize, this._getMaxCount() - numShown) : pageSize;
  }

  _getMaxCount(): number {
    return this.options.loadMoreOptions?.maxCount || DEFAULTS.maxCount;
  }

  _listenToSwipes(): void {
    if (!DomUtils.isTouchSupported() || this.options.mode !== 'page') return;
    const isVertical = this.options.pageOptions?.orientation === 'vertical';
    this._gestures = new TouchGestures(this._content, { swipe: isVertical ? 'vertical' : 'horizontal' });
    this._gestures.on(isVertical ? 'swipeup' : 'swipeleft', () => this._turnPage(1));
    this._gestures.on(isVertical ? 'swipedown' : 'swiperight', () => this._turnPage(-1));
  }

  /** Beyond the first and last page a finger finds nothing, which is no error. */
  _turnPage(step: 1 | -1): void {
    const page = (this._rows?.page ?? 0) + step;
    if (this._rows?.hasPage(page)) this._go(() => this.page(page));
  }

  // What shows

  /** As "26–50 / 120"; with "+" where there may be more rows. */
  _describeRows({ start, size, total, isExact }: PagedRows): string {
    if (size === 0) return '';
    const range = `${start + 1}–${start + size}`;
    return total > 0 ? `${range} / ${total}${isExact ? '' : '+'}` : range;
  }

  _queueRefresh(): void {
    const refresh = async () => {
      if (!this._busyStates) return;
      this._refresh();
      this._trigger('ready');
    };
    this._go(() => this._whileBusy('is refreshing.', () => this._refreshes.call(refresh)));
  }

  _refresh(): void {
    const { _rows: rows } = this;
    const { mode, pageOptions } = this.options;
    if (!rows) {
      render(null, this._content);
      return;
    }
    const getText: GetText = (key, parameters) => this.getTranslatedString(key, parameters);
    this._tellPage(rows, getText);
    const shown = { rows: this._describeRows(rows), getText };
    const view =
      mode === 'loadMore' ? (
        <LoadMore
          {...shown}
          size={rows.start + rows.size}
          total={rows.total}
          isExact={rows.isExact}
          maxCount={this._getMaxCount()}
          onLoad={() => this._go(() => this._loadMore())}
        />
      ) : (
        <PageNavigation
          {...shown}
          page={rows.page}
          lastPage={rows.lastPage}
          hasPage={(page) => rows.hasPage(page)}
          type={pageOptions?.type ?? 'numbers'}
          maxPageLinks={pageOptions?.maxPageLinks || DEFAULTS.maxPageLinks}
          onGo={(page) => this._go(() => this.page(page))}
        />
      );
    render(view, this._content);
  }

  /** Not only this control turns pages: Back, searches and removals do, too. */
  _tellPage({ model, page }: PagedRows, getText: GetText): void {
    const text = getText('labelAccPageNumber', { pageNum: page + 1 });
    // Before the first page there is nothing to tell, and a text that is written again may be spoken again.
    if (model.getPage() < 0 || this._announcement.textContent === text) return;
    this._announcement.textContent = text;
  }

  /** Whatever changes leads back to the first page. */
  override _setOption(name: string, value: unknown, flags: OptionFlags = {}): this {
    super._setOption(name, value, flags);
    if (!this._busyStates) return this;
    if (name === 'data') {
      this._followData();
      return this;
    }
    this._gestures?.destroy();
    this._listenToSwipes();
    this._queuePage(0);
    this._queueRefresh();
    return this;
  }
}

declare global {
  interface TorvikComponents {
    /** Leads through the pages of a collection, or loads more of it. */
    'zq-paging-control': {
      props: PagingControlProps;
      methods: PagingControlMethods & Pick<BaseComponent, 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
    };
  }
}

__registerWidget('zq.zqPagingControl', BaseComponent, PagingControlWidget);
CustomElementBridge.register('zq-paging-control', {
  metadata: {
    properties: {
      data: { type: 'object' },
      mode: { type: 'string', enumValues: ['page', 'loadMore'], value: 'page' },
      pageSize: { type: 'number', value: 25 },
      pageOptions: {
        type: 'object',
        properties: {
          maxPageLinks: { type: 'number' },
          type: { type: 'string', enumValues: ['numbers', 'dots'] },
          orientation: { type: 'string', enumValues: ['horizontal', 'vertical'] },
        },
      },
      loadMoreOptions: { type: 'object', properties: { maxCount: { type: 'number' } } },
      translations: {
        type: 'object',
        properties: {
          labelAccPageNumber: { type: 'string' },
          labelAccPaging: { type: 'string' },
          labelNavInputPage: { type: 'string' },
          tipNavInputPage: { type: 'string' },
          labelNavPreviousPage: { type: 'string' },
          labelNavNextPage: { type: 'string' },
          labelLoadMore: { type: 'string' },
          labelLoadMoreMaxRows: { type: 'string' },
        },
      },
    },
    events: { zqReady: {} },
    methods: {
      getNodeBySubId: {},
      getSubIdByNode: {},
      nextPage: {},
      page: {},
      previousPage: {},
      refresh: {},
    },
    slots: { contextMenu: {} },
    extension: { _WIDGET_NAME: 'zqPagingControl' },
  },
});
