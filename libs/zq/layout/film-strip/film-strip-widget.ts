import { CONTEXT_ATTR } from 'zqs/zqattributes';
import {
  BaseComponent,
  type ComponentOptions,
  Components,
  getOwnContent,
  type OptionFlags,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { followDrags } from 'zqs/zqpointerdrag';
import { getPressedKey } from 'zqs/zqpressedkey';
import { type CurrentItem, findItemIndex, findTargetPage, toCurrentItem } from './current-item';
import type { FilmStripProps } from './film-strip-props';
import { PageTurner, type Side } from './page-turner';
import { type FilmStripPageChange, FilmStripPagingModel } from './paging-model';

type FilmStripOptions = ComponentOptions & Required<Omit<FilmStripProps, 'onCurrentItemChanged'>>;

const ARROW_CLASS = 'zq-filmstrip-arrow';
const HOVER_CLASS = 'zq-filmstrip-hover';
const ENDS = ['start', 'end', 'top', 'bottom'];
/** The part of a page by which a finger has to move it to turn it. */
const TURNING_PART = 0.2;
/** Here a mouse selects text, and a finger moves a cursor. */
const EDITABLE = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';

export class FilmStripWidget extends BaseComponent {
  static override options: Partial<FilmStripOptions> = {
    orientation: 'horizontal',
    maxItemsPerPage: 0,
    looping: 'off',
    arrowPlacement: 'adjacent',
    arrowVisibility: 'auto',
    currentItem: 0,
  };
  declare options: FilmStripOptions;
  declare _pagingModel: FilmStripPagingModel;
  declare _turner: PageTurner;
  declare _viewport: HTMLElement;
  /** Holds the items, and moves while a page turns. */
  declare _row: HTMLElement;
  declare _pageInfoElem: HTMLElement;
  declare _prevButton: HTMLElement;
  declare _nextButton: HTMLElement;
  /** Pixels that an item needs; -1 while that is to be measured. */
  declare _itemSize: number;
  /** Keeps the page where the reader is while items come and go. */
  declare _currentElement?: Element;
  declare _itemObserver: MutationObserver;
  declare _layoutListener: () => void;
  declare _dragging: AbortController;
  /** Something has changed while a page was turning. */
  declare _isLayoutLate: boolean;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const [root] = this.element;
    this.element.addClass('zq-filmstrip zq-component').attr({ tabindex: this.element.attr('tabindex') ?? 0 });
    this._pageInfoElem = make('span', 'zq-helper-hidden-accessible');
    this._pageInfoElem.id = ElementUtils.getUniqueId();
    if (!this.element.is('[aria-label], [aria-labelledby]')) {
      this.element.attr('aria-labelledby', this._pageInfoElem.id);
    }
    if (!this.element.is('[role]')) this.element.attr('role', 'group');
    this._row = make('div', 'zq-filmstrip-items', ...getOwnContent(root));
    // Tells by itself when everything in it is ready.
    this._row.setAttribute(CONTEXT_ATTR, '');
    // Pictures have their sizes only when they have come.
    const handleLoad = ({ target }: Event) => this._turner.isMeasured(target as Node) && this._measureAnew();
    this._row.addEventListener('load', handleLoad, true);
    this._viewport = make('div', 'zq-filmstrip-viewport', this._row);
    this._pagingModel = new FilmStripPagingModel((change) => this._handlePage(change));
    this._itemObserver = new MutationObserver(() => {
      const isFirst = this._itemSize < 0;
      this._layOut();
      if (isFirst) this._measureReadyItems();
    });
    this._layoutListener = () => this._layOut();
    this._on({ keydown: this._handleKeyDown, mouseenter: this._handleHover, mouseleave: this._handleHover });
    this._arrange();
    Components.subtreeAttached(this._row);
  }

  /** Puts everything where the options want it. */
  _arrange(): void {
    const [root] = this.element;
    const { arrowPlacement, arrowVisibility } = this.options;
    const isHorizontal = this._isHorizontal();
    this.element
      .toggleClass('zq-filmstrip-vertical', !isHorizontal)
      .toggleClass('zq-filmstrip-overlay', arrowPlacement === 'overlay');
    for (const visibility of ['hidden', 'hover']) {
      this.element.toggleClass(`zq-filmstrip-arrows-${visibility}`, arrowVisibility === visibility);
    }
    this._turner = new PageTurner(this._row, isHorizontal);
    this._prevButton = this._createArrow(isHorizontal ? 'start' : 'top', 'PreviousPage', () =>
      this._prevPage(),
    );
    this._nextButton = this._createArrow(isHorizontal ? 'end' : 'bottom', 'NextPage', () => this._nextPage());
    const { _pageInfoElem, _prevButton, _viewport, _nextButton } = this;
    Element.prototype.prepend.call(root, _pageInfoElem, _prevButton, _viewport, _nextButton);
    this._itemSize = -1;
  }

  _createArrow(end: string, name: string, turn: () => void): HTMLElement {
    const arrow = make(
      'div',
      `${ARROW_CLASS} zq-default zq-enabled zq-${end}`,
      make('span', `zq-filmstrip-arrow-icon zq-${end} zq-component-icon zq-icon-directional`),
    );
    arrow.id = ElementUtils.getUniqueId();
    arrow.title = this.getTranslatedString(`tipArrow${name}`);
    arrow.tabIndex = -1;
    arrow.setAttribute('role', 'button');
    arrow.setAttribute('aria-label', this.getTranslatedString(`labelAccArrow${name}`));
    // The page is read first, then where the arrow leads.
    arrow.setAttribute('aria-labelledby', `${this._pageInfoElem.id} ${arrow.id}`);
    arrow.addEventListener('click', turn);
    // The focus stays in the item where it is.
    arrow.addEventListener('mousedown', (event) => event.preventDefault());
    this._AddHoverable($(arrow));
    this._AddActiveable($(arrow));
    return arrow;
  }

  override _SetupResources(): void {
    super._SetupResources();
    this._itemObserver.observe(this._row, { childList: true });
    // After the report: browsers call it an error to change other sizes meanwhile.
    DomUtils.addResizeListener(this._viewport, this._layoutListener, 1, true);
    this._followDrags();
    this._measureReadyItems();
  }

  /** Components inside have their sizes only when they are ready. */
  async _measureReadyItems(): Promise<void> {
    await this._whileBusy('measuring the items', async () => {
      await Context.getContext(this._row).getBusyContext().whenReady();
      this._measureAnew();
    });
  }

  _measureAnew(): void {
    this._itemSize = -1;
    this._layOut();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._itemObserver.disconnect();
    DomUtils.removeResizeListener(this._viewport, this._layoutListener);
    this._dragging.abort();
  }

  override __getContentElement({ slot }: Element): Element | undefined {
    return slot ? undefined : this._row;
  }

  _isHorizontal(): boolean {
    return this.options.orientation === 'horizontal';
  }

  _isLoopingPage(): boolean {
    return this.options.looping === 'page' && this._pagingModel.getPageCount() > 1;
  }

  _getItems(): HTMLElement[] {
    return ([...this._row.children] as HTMLElement[]).filter(({ localName }) => localName !== 'template');
  }

  _getPageItems(page: number): HTMLElement[] {
    const { itemsPerPage } = this._turner;
    return this._getItems().slice(page * itemsPerPage, (page + 1) * itemsPerPage);
  }

  /** Finds how many items fit, and shows the page with the current one at once. */
  _layOut(): void {
    this._isLayoutLate = this._turner.isTurning;
    const size = this._isHorizontal() ? this._viewport.clientWidth : this._viewport.clientHeight;
    const items = this._getItems();
    if (this._isLayoutLate || size === 0) return;
    if (this._itemSize < 0 && items.length > 0) this._itemSize = this._turner.measure();
    const fitting = Math.max(Math.floor(size / Math.max(this._itemSize, 1)), 1);
    const itemsPerPage = Math.min(fitting, this.options.maxItemsPerPage || fitting);
    this._turner.itemsPerPage = itemsPerPage;
    const page = this._findCurrentPage(items);
    this._pagingModel.setItems(items.length, itemsPerPage, page);
    this._turner.show(page < 0 ? [] : this._getPageItems(page));
    this._showPageState();
  }

  _findCurrentPage(items: HTMLElement[]): number {
    if (items.length === 0) return -1;
    // Who works in an item stays in it when fewer fit. A popup of one may have led on to another page.
    const focused = document.activeElement ?? document.body;
    const worked = items.findIndex(
      (item) => DomUtils.isLogicalAncestorOrSelf(item, focused) && item.checkVisibility(),
    );
    const index = worked < 0 ? items.indexOf(this._currentElement as HTMLElement) : worked;
    return index < 0
      ? Math.max(this._findNamedPage(items), 0)
      : Math.floor(index / this._turner.itemsPerPage);
  }

  /** The page with the item that the option names, or -1 when there is none. */
  _findNamedPage(items: HTMLElement[]): number {
    const item = toCurrentItem(this.options.currentItem);
    const ids = items.map(({ id }) => id);
    return item ? findTargetPage(item, ids, this._turner.itemsPerPage) : -1;
  }

  // Turning pages

  _prevPage(): void {
    this._goTo(this._pagingModel.getPage() - 1);
  }

  _nextPage(): void {
    this._goTo(this._pagingModel.getPage() + 1);
  }

  /** @param page one before the first or behind the last leads round to the other end, where pages do */
  _goTo(page: number): void {
    const count = this._pagingModel.getPageCount();
    if (page >= 0 && page < count) this._pagingModel.setPage(page);
    else if (!this._isLoopingPage()) return;
    else if (page < 0) this._pagingModel.setPage(count - 1, { loopDirection: 'prev' });
    else this._pagingModel.setPage(0, { loopDirection: 'next' });
  }

  async _handlePage({ page, previousPage, loopDirection }: FilmStripPageChange): Promise<void> {
    const side = loopDirection ? (loopDirection === 'next' ? 1 : -1) : page > previousPage ? 1 : -1;
    const items = this._getPageItems(page);
    [this._currentElement] = items;
    this._showPageState();
    // What has it is about to go.
    if (this._row.contains(document.activeElement)) this.element[0].focus({ preventScroll: true });
    await this._whileBusy('turning the page', () => this._turner.turn(items, side));
  }

  async _whileBusy(reason: string, action: () => Promise<void>): Promise<void> {
    const [root] = this.element;
    const description = `FilmStrip (id='${root.id}'): ${reason}`;
    const endBusyState = Context.getContext(root).getBusyContext().addBusyState({ description });
    try {
      await action();
      if (this._isLayoutLate) this._layOut();
    } finally {
      endBusyState();
    }
  }

  /** Tells everybody which page it is. */
  _showPageState(): void {
    const [page, pageCount] = [this._pagingModel.getPage(), this._pagingModel.getPageCount()];
    const isLooping = this._isLoopingPage();
    this._prevButton.classList.toggle('zq-filmstrip-unneeded', !isLooping && page <= 0);
    this._nextButton.classList.toggle('zq-filmstrip-unneeded', !isLooping && page >= pageCount - 1);
    const pageInfo = { pageIndex: String(page + 1), pageCount: String(pageCount) };
    this._pageInfoElem.textContent = page < 0 ? '' : this.getTranslatedString('labelAccFilmStrip', pageInfo);
    if (page >= 0) this._storeCurrentItem(this._getItems());
  }

  /** Keeps the item that the page has named while its page shows, and gives the first one of another page. */
  _storeCurrentItem(items: HTMLElement[]): void {
    const named = toCurrentItem(this.options.currentItem);
    const ids = items.map(({ id }) => id);
    const first = this._pagingModel.getStartItemIndex();
    const namedIndex = named ? findItemIndex(named, ids) : -1;
    const isShown = namedIndex >= first && namedIndex <= this._pagingModel.getEndItemIndex();
    const index = isShown ? namedIndex : first;
    this._currentElement = items[index];
    const item: CurrentItem = { index, id: ids[index] };
    if (isShown && named?.index === index && (named.id ?? '') === ids[index]) return;
    super._setOption('currentItem', item, { _context: { internalSet: true, writeback: true } });
  }

  _handleKeyDown(event: JQuery.TriggeredEvent): void {
    if (event.target !== this.element[0] || event.isDefaultPrevented()) return;
    const { _pagingModel: model } = this;
    const page = model.getPage();
    const forward = DomUtils.getReadingDirection() === 'rtl' ? -1 : 1;
    const target = new Map([
      ['ArrowRight', page + forward],
      ['ArrowLeft', page - forward],
      ['ArrowDown', page + 1],
      ['ArrowUp', page - 1],
      ['Home', 0],
      ['End', model.getPageCount() - 1],
    ]).get(getPressedKey(event as unknown as KeyboardEvent));
    if (target === undefined) return;
    event.preventDefault();
    this._goTo(target);
  }

  /** Not by the common class: everything inside would look hovered. */
  _handleHover({ type }: JQuery.TriggeredEvent): void {
    const isOver = type === 'mouseenter' || type === 'mouseover';
    this.element.toggleClass(HOVER_CLASS, isOver && !this.element.hasClass('zq-disabled'));
  }

  /** The page follows a finger or the mouse, and turns when it has come far enough. */
  _followDrags(): void {
    this._dragging = new AbortController();
    let way = 0;
    const getSide = (): Side => (way < 0 ? 1 : -1);
    const getTarget = () => this._pagingModel.getPage() + getSide();
    const steps = {
      canStart: ({ target }: PointerEvent) =>
        this._pagingModel.getPageCount() > 1 &&
        !this._turner.isTurning &&
        !(target as Element).closest(EDITABLE),
      start: () => {
        way = 0;
        this._row.classList.add('zq-filmstrip-dragged');
      },
      move: (x: number, y: number) => {
        const isMirrored = this._isHorizontal() && DomUtils.getReadingDirection() === 'rtl';
        way = this._isHorizontal() ? (isMirrored ? -x : x) : y;
        const pageCount = this._pagingModel.getPageCount();
        const isThere = this._isLoopingPage() || (getTarget() >= 0 && getTarget() < pageCount);
        const items = isThere ? this._getPageItems((getTarget() + pageCount) % pageCount) : [];
        // Where nothing follows, the page gives way a little.
        this._turner.drag(items, getSide(), isThere ? way : way / 4);
      },
      end: (_event: PointerEvent, isCancelled: boolean) => {
        this._row.classList.remove('zq-filmstrip-dragged');
        const size = this._isHorizontal() ? this._viewport.clientWidth : this._viewport.clientHeight;
        const { _pagingModel: model } = this;
        const page = model.getPage();
        if (!isCancelled && Math.abs(way) > size * TURNING_PART) this._goTo(getTarget());
        if (model.getPage() === page) this._whileBusy('moving the page back', () => this._turner.moveBack());
      },
    };
    followDrags(this._viewport, steps, this._dragging.signal);
  }

  /** Gives the model that a paging control beside the strip can drive. */
  getPagingModel(): FilmStripPagingModel {
    return this._pagingModel;
  }

  override refresh(): void {
    super.refresh();
    const [root] = this.element;
    // The page has written all that is in the strip anew, by "innerHTML" and the like.
    if (!root.contains(this._row)) {
      this._takeApart();
      this._row.replaceChildren(...getOwnContent(root));
      this._arrange();
      this._measureReadyItems();
    }
    this._measureAnew();
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    super._setOption(name, value, flags);
    if (name === 'currentItem') this._showCurrentItem();
    else if (name === 'maxItemsPerPage') this._layOut();
    else if (name === 'looping') this._showPageState();
    else if (['orientation', 'arrowPlacement', 'arrowVisibility'].includes(name)) {
      this._takeApart();
      this._arrange();
      this._layOut();
    }
    return this;
  }

  _showCurrentItem(): void {
    this._currentElement = undefined;
    // Without a size or items, it counts as soon as there are some.
    if (this._pagingModel.getPage() < 0) return;
    // For an item that isn't there, nothing moves.
    this._pagingModel.setPage(this._findNamedPage(this._getItems()));
    this._showPageState();
  }

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    if (!locator) return super.getNodeBySubId(locator);
    const end = ENDS.find((name) => locator.subId === toSubId(name));
    return end ? this.element[0].querySelector(`:scope > .${ARROW_CLASS}.zq-${end}`) : null;
  }

  /** Names the part that a node belongs to. */
  override getSubIdByNode(node: Node): SubIdLocator | null {
    const subIds = ENDS.map((end) => ({ subId: toSubId(end) }));
    return subIds.find((locator) => this.getNodeBySubId(locator)?.contains(node)) ?? null;
  }

  _takeApart(): void {
    this._turner.destroy();
    for (const arrow of [this._prevButton, this._nextButton]) {
      this._UnregisterChildNode(arrow);
      arrow.remove();
    }
  }

  override _destroy(): void {
    this._takeApart();
    this._pageInfoElem.remove();
    this._viewport.replaceWith(...this._row.childNodes);
  }
}

function make(tag: string, className: string, ...content: Node[]): HTMLElement {
  const element = document.createElement(tag);
  element.className = className;
  element.append(...content);
  return element;
}

function toSubId(end: string): string {
  return `zq-filmstrip-${end}-arrow`;
}
