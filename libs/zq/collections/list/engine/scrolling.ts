import type { OptionFlags } from 'zqs/zqcomponentcore';
import { KeyUtils } from 'zqs/zqcore-base';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { isOlderSource } from 'zqs/zqoldersource';
import { findElementAt, findScroller } from 'zqs/zqscroller';
import type { ScrollPosition } from 'zqs/zqscrollposition';
import { WayToRow } from 'zqs/zqwaytorow';
import { getIndex } from '../content/item-places';
import { ParkedRows } from '../content/parked-rows';
import type { ScrollPolicyOptions } from '../list-options';
import { ListItems } from './items';

const DEFAULT_FETCH_SIZE = 25;
/** On a list that something around it scrolls. */
const SCROLLED_OUTSIDE_CLASS = 'zq-listview-scrolled-outside';

function getMargin(element: Element): number {
  return Number.parseFloat(getComputedStyle(element).scrollMarginTop);
}

function getNext(element: Element): HTMLElement | null {
  return element.nextElementSibling as HTMLElement | null;
}

/** Knows what scrolls the list, reports where it stands and takes it elsewhere. */
export class ListScrolling extends ListItems {
  #scroller?: HTMLElement;
  /** How far the list was scrolled when it set out to an item. */
  #start?: number;
  /** Tells that the list is displayed again, also when it was hidden for less than a frame. */
  readonly #display = new ResizeObserver(() => {
    if (this.#isHidden()) return;
    this.#display.disconnect();
    this.continueScrolling();
    this.contentHandler?.checkViewport?.();
  });
  /** The item that was kept in its place last, and how far down in the window that is. */
  #kept?: { item: HTMLElement; top: number };
  readonly #way = new WayToRow<ScrollPosition>(this.component, this.tasks, {
    names: { y: [['key'], ['index', 'parent']] },
    keyName: 'key',
    getProvider: () => this.contentHandler?.getDataProvider?.(),
    canScroll: () => !this.#isHidden(),
    awaitDisplay: () => this.awaitDisplay(),
    isScrolledOutside: () => this._getScroller() !== this.container,
    isEmpty: () => this.getItems().length === 0,
    hasRow: (key) => this.bringItem(key) !== null,
    hasNews: () => this.contentHandler?.hasNews?.() ?? false,
    getLeft: ({ x, offsetX = 0 }) => (typeof x === 'number' ? x + offsetX : undefined),
    bringRow: (position) => this.#bringItemTop(position),
    mayFetch: (position) => this.#mayFetch(position),
    fetchMore: () => this.wantsMore() && this.contentHandler?.checkViewport?.(),
    // Those that come above the item move it, and those below let it come to the top.
    isUnsettled: (isBelow) => this.isOpeningGroups() || (isBelow && this.#hasMore()),
    notePlace: () => {
      this.#start = this._getScroller().scrollTop;
    },
    arrive: (position) => {
      const item = position.key == null ? this.#bringIndexed(position) : null;
      this.#report(this._getCurrentScrollPosition());
      this.followLateItem([item ? this.GetKey(item) : position.key]);
    },
  });

  _getScroller(): HTMLElement {
    this.#scroller ??=
      findScroller(this.GetOption('scrollPolicyOptions')?.scroller, this.container) ?? this.container;
    return this.#scroller;
  }

  getScrollPolicyOptions(): ScrollPolicyOptions {
    return { fetchSize: DEFAULT_FETCH_SIZE, ...this.GetOption('scrollPolicyOptions') };
  }

  isLoadMoreOnScroll(): boolean {
    const policy = this.GetOption('scrollPolicy');
    return policy === 'auto' ? !isOlderSource(this.GetOption('data')) : policy !== 'loadAll';
  }

  /** Whether scrolling tells the page where the list stands. */
  ShouldUpdateScrollPosition(): boolean {
    return this.ShouldUseGridRole();
  }

  /** Whether the list has to fetch rows to get to where it is to be scrolled. Those of opening groups come anyway. */
  wantsMore(): boolean {
    return this.#way.wantsMore() && !this.isOpeningGroups();
  }

  /** Whether the list isn't displayed. Then nobody knows where its items are. */
  #isHidden(): boolean {
    return this.container.offsetWidth === 0;
  }

  awaitDisplay(): void {
    this.#display.disconnect();
    if (this.#isHidden()) this.#display.observe(this.container);
  }

  protected trackScrolling(): void {
    const scroller = this._getScroller();
    this.container.classList.toggle(SCROLLED_OUTSIDE_CLASS, scroller !== this.container);
    this.#way.follow(scroller, (event) => this._handleScroll(event));
  }

  protected forgetScroller(): void {
    this.#way.stop();
    this.#display.disconnect();
    this.#scroller = undefined;
  }

  _handleScroll(event: Event): void {
    if (!this.contentHandler || this.getItems().length === 0) return;
    const flags = { _context: { originalEvent: event } };
    const { scrollTop } = this._getScroller();
    // The user goes elsewhere now. The event of a scroll from before may have come late.
    if (scrollTop !== this.#start) this.#way.wanted = undefined;
    if (!this.component._IsCustomElement()) this.SetOption('scrollTop', scrollTop, flags);
    // A list that doesn't tell the page still has to find back when it comes elsewhere.
    const isTold = this.ShouldUpdateScrollPosition();
    this.#report(this._getCurrentScrollPosition(), isTold ? flags : { _context: { skipEvent: true } });
  }

  #report(position: ScrollPosition, flags?: OptionFlags): void {
    this.#way.reported = position;
    if (!KeyUtils.equals(position, this.GetOption('scrollPosition'))) {
      this.SetOption('scrollPosition', position, flags);
    }
  }

  /** A position that leads back to where the list stands now. */
  _getCurrentScrollPosition(): ScrollPosition {
    const scroller = this._getScroller();
    const { scrollTop } = scroller;
    const x = Math.abs(scroller.scrollLeft);
    const edge = scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().top;
    const top = this.#findTopItem(this.list, edge + scroller.clientTop);
    if (!top) return { x, y: scrollTop };
    const parent = top.parentElement === this.list ? null : this.FindItem(top.parentElement);
    return {
      x,
      y: scrollTop,
      key: this.GetKey(top),
      index: getIndex(top),
      ...(parent && { parent: this.GetKey(parent) }),
      offsetX: 0,
      offsetY: scrollTop - this.getScrollTopFor(top),
    };
  }

  /** Lets the list come back to where it stands now when its items have been made anew. */
  noteScrollPosition(): void {
    if (!this.#isHidden()) this.returnTo(this._getCurrentScrollPosition());
  }

  /** Where the list is to be when its items have been made anew, unless the page wants it elsewhere. */
  protected returnTo(position: ScrollPosition): void {
    if (!this.#way.isSetByPage()) this.#report(position, { _context: { skipEvent: true } });
  }

  syncScrollPosition(): void {
    this.#way.go();
  }

  /** Whether items are about to come into sight. */
  protected isOpeningGroups(): boolean {
    return false;
  }

  /** Called when the item may have come that the page calls the current one. */
  followLateItem(_keys: Iterable<unknown>): void {}

  /** Else browsers leave a list as far down as its first new items allow, as if the user had gone there. */
  protected goToTop(): void {
    if (this.#scroller === this.container) this.#way.scrollTo(0);
  }

  protected continueScrolling(): void {
    this.#way.continue();
  }

  returnAfter(change: () => void): void {
    const position = this.#findSeenItems().length > 0 ? this._getCurrentScrollPosition() : undefined;
    change();
    if (position) this.#way.go(position);
  }

  keepPlace(change: () => void, hasMoved: (item: HTMLElement) => boolean = () => false): void {
    const scroller = this._getScroller();
    const isUnmoved = scroller.scrollTop === this.#start;
    const getPlace = (item: HTMLElement) => ({ item, top: item.getBoundingClientRect().top });
    const seen = this.#findSeenItems()
      .filter((item) => !hasMoved(item))
      .map(getPlace);
    // Cards that come one by one push each other sideways, until the same one is in the next row.
    const last = this.#kept;
    if (last && seen.some(({ item, top }) => item === last.item && Math.abs(top - last.top) < 1))
      seen.unshift(last);
    const isOnTheWay = this.#way.wanted !== undefined;
    change();
    const kept = seen.find(({ item }) => this.list.contains(item));
    this.#kept = kept;
    const hasArrived = isOnTheWay && !this.#way.wanted;
    if (!kept || hasArrived) return;
    // Where the browser has a rule for this, it has moved the rows back by now.
    const shift = getPlace(kept.item).top - kept.top;
    if (Math.abs(shift) >= 1) scroller.scrollTop += shift;
    // That was not the user, who may still be on the way to an item.
    if (isUnmoved) this.#start = scroller.scrollTop;
  }

  /** What is out of sight changes at once, or all else would move along. */
  protected isInSight(element: HTMLElement): boolean {
    return DataCollectionUtils.isElementIntersectingScrollerBounds(element, this._getScroller());
  }

  /** From the middle of a group that is about to close, the user goes back to its header. */
  protected scrollBackTo(group: HTMLElement): void {
    const scroller = this._getScroller();
    const top = this.getScrollTopFor(group);
    const isInMiddle = top < scroller.scrollTop && top + group.offsetHeight > scroller.scrollTop;
    if (isInMiddle) scroller.scrollTop = top;
  }

  /** The items that can be seen of a list that is scrolled. At its very top, what comes there is to be seen. */
  #findSeenItems(): HTMLElement[] {
    const scroller = this._getScroller();
    const top = scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().top;
    const bottom = top + scroller.clientHeight;
    const collect = (list: Element): HTMLElement[] => {
      const items: HTMLElement[] = [];
      let element = findElementAt(list, top) as HTMLElement | null | undefined;
      for (; element && element.getBoundingClientRect().top < bottom; element = getNext(element)) {
        const group = this.getGroup(element);
        if (group?.firstElementChild) items.push(...collect(group));
        else if ('key' in element) items.push(element);
      }
      return items;
    };
    const list = this.getItemList();
    return list && list.getBoundingClientRect().top < top ? collect(list) : [];
  }

  /** Scrolls as little as shows the whole item, or the header of a group. */
  _scrollToVisible(item: HTMLElement): void {
    const scroller = this._getScroller();
    const element = this.getHeader(item) ?? item;
    const top = this.getScrollTopFor(element);
    const bottom = this.getTop(element) + element.offsetHeight + getMargin(element);
    const [start, end] = [scroller.scrollTop, scroller.scrollTop + scroller.clientHeight];
    // An item may be higher than what can be seen at once.
    if (top < start && bottom < end) scroller.scrollTop = top;
    else if (top > start && bottom > end) scroller.scrollTop = Math.min(top, bottom - scroller.clientHeight);
  }

  /** Whether the list may fetch rows on its way to an item. */
  _isScrollToKey(): boolean {
    return this.#way.mayLookForRows();
  }

  /** How far the list is scrolled when the item is the first that can be seen. */
  protected getScrollTopFor(item: Element): number {
    return this.getTop(item) - this.#getHeightAbove(item);
  }

  /** Pixels from the top of what scrolls. */
  protected getTop(element: Element): number {
    return DataCollectionUtils.calculateOffsetTop(this._getScroller(), element);
  }

  /** Where the item of a position is; nothing for a position without one, or while it is still to be fetched. */
  #bringItemTop(position: ScrollPosition): number | undefined {
    const { key, index, parent, offsetY = 0 } = position;
    const item = key == null ? null : this.bringItem(key);
    if (item) return this.getScrollTopFor(item) + offsetY;
    if (typeof index !== 'number' || (key != null && this.#mayFetch(position))) return undefined;
    if (index === 0 && parent == null) return offsetY;
    const element = this.#bringIndexed(position);
    return element ? this.getScrollTopFor(element) + offsetY : undefined;
  }

  /** Gives the item at the index of a position. */
  #bringIndexed({ index, parent }: ScrollPosition): HTMLElement | null {
    const parentItem = parent == null ? undefined : this.FindElementByKey(parent);
    const list = parentItem === null ? null : this.getItemList(parentItem);
    return list && typeof index === 'number' ? this.bringItemAt(list, index) : null;
  }

  #mayFetch({ key, index }: ScrollPosition): boolean {
    return (key != null || typeof index === 'number') && (this.isOpeningGroups() || this.#hasMore());
  }

  #hasMore(): boolean {
    return this.contentHandler?.hasMoreToFetch?.() ?? false;
  }

  /** The item that begins what can be seen, below the headers that stay in sight. */
  #findTopItem(list: Element, line: number): HTMLElement | undefined {
    const element = findElementAt(list, line) as HTMLElement | undefined;
    const parked = element && ParkedRows.of(element);
    if (parked) {
      // The user got there before the rows came back.
      this.bringItem(parked.rows[parked.findAt(line)].key);
      return this.#findTopItem(list, line);
    }
    const group = element && this.getGroup(element);
    if (!group) return element;
    const headerHeight = this.getHeader(element)?.offsetHeight ?? 0;
    if (element.getBoundingClientRect().top + headerHeight > line) return element;
    return this.#findTopItem(group, this.#hasStickyHeaders() ? line + headerHeight : line) ?? element;
  }

  /** What belongs above an item: a card's distance to others, and the headers around it that stay in sight. */
  #getHeightAbove(element: Element): number {
    let height = getMargin(element);
    if (!this.#hasStickyHeaders()) return height;
    let group = this.FindItem(this.FindItem(element)?.parentElement ?? null);
    while (group) {
      height += this.getHeader(group)?.offsetHeight ?? 0;
      group = this.FindItem(group.parentElement);
    }
    return height;
  }

  #hasStickyHeaders(): boolean {
    return this.GetOption('groupHeaderPosition') === 'sticky';
  }
}
