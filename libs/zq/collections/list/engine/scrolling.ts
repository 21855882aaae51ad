import { DataProviderFeatureChecker, type OptionFlags } from 'zqs/zqcomponentcore';
import { KeyUtils } from 'zqs/zqcore-base';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { DataProvider } from 'zqs/zqdataprovider';
import { DomUtils } from 'zqs/zqdomutils';
import { mayContainKey } from 'zqs/zqkeychecks';
import { isOlderSource } from 'zqs/zqoldersource';
import { findElementAt, findScroller } from 'zqs/zqscroller';
import { getWantedPosition, type ItemNames, type ScrollPosition } from 'zqs/zqscrollposition';
import { ScrollTracker } from 'zqs/zqscrolltracker';
import { getIndex } from '../content/item-places';
import { ParkedRows } from '../content/parked-rows';
import type { ScrollPolicyOptions } from '../list-options';
import { ListItems } from './items';

const DEFAULT_FETCH_SIZE = 25;
const ITEM_NAMES: ItemNames<ScrollPosition> = { y: [['key'], ['index', 'parent']] };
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
  #tracker?: ScrollTracker;
  #reported?: ScrollPosition;
  /** A position whose item is still to be fetched, or that waits for the list to be displayed. */
  #wanted?: ScrollPosition;
  /** How far the list was scrolled when it set out to go there. */
  #wantedFrom?: number;
  /** Tells that the list is displayed again, also when it was hidden for less than a frame. */
  readonly #display = new ResizeObserver(() => {
    if (this.#isHidden()) return;
    this.#display.disconnect();
    this.continueScrolling();
  });
  /** The item that was kept in its place last, and how far down in the window that is. */
  #kept?: { item: HTMLElement; top: number };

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
    return this.#wanted !== undefined && !this.isOpeningGroups() && !this.#isHidden();
  }

  /** Whether the list isn't displayed. Then nobody knows where its items are. */
  #isHidden(): boolean {
    return this.container.offsetWidth === 0;
  }

  protected trackScrolling(): void {
    const scroller = this._getScroller();
    this.container.classList.toggle(SCROLLED_OUTSIDE_CLASS, scroller !== this.container);
    this.#tracker?.stop();
    this.#tracker = new ScrollTracker(scroller, (event) => this._handleScroll(event));
  }

  protected forgetScroller(): void {
    this.#tracker?.stop();
    this.#display.disconnect();
    this.#tracker = undefined;
    this.#scroller = undefined;
    this.#wanted = undefined;
  }

  _handleScroll(event: Event): void {
    if (!this.contentHandler || this.getItems().length === 0) return;
    const flags = { _context: { originalEvent: event } };
    const { scrollTop } = this._getScroller();
    // The user goes elsewhere now. The event of a scroll from before may have come late.
    if (scrollTop !== this.#wantedFrom) this.#wanted = undefined;
    if (!this.component._IsCustomElement()) this.SetOption('scrollTop', scrollTop, flags);
    // A list that doesn't tell the page still has to find back when it comes elsewhere.
    const isTold = this.ShouldUpdateScrollPosition();
    this.#report(this._getCurrentScrollPosition(), isTold ? flags : { _context: { skipEvent: true } });
  }

  #report(position: ScrollPosition, flags?: OptionFlags): void {
    this.#reported = position;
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
    if (this.#isHidden()) return;
    this.SetOption('scrollPosition', this._getCurrentScrollPosition(), { _context: { skipEvent: true } });
  }

  /** Takes the list to the position that the page has set, or notes that rows are needed to get there. */
  syncScrollPosition(
    wanted = getWantedPosition(this.GetOption('scrollPosition') ?? {}, this.#reported, ITEM_NAMES),
  ): void {
    if (this.#isHidden()) {
      // What is around the list goes its own way meanwhile.
      this.#wanted = this._getScroller() === this.container ? wanted : undefined;
      this.#display.disconnect();
      this.#display.observe(this.container);
      return;
    }
    const { x, y, key, offsetX = 0 } = wanted;
    // Whoever may not look for the row goes by its index, unless the row comes on the way there.
    const position = key == null || this.#mayGoTo(key) ? wanted : { ...wanted, key: null };
    if (typeof x === 'number') DomUtils.setScrollLeft(this._getScroller(), x + offsetX);
    const itemTop = this.#getItemTop(position);
    if (itemTop === undefined && this.#mayFetch(position)) {
      if (wanted !== this.#wanted) this.#checkKey(position);
      this.#want(wanted);
      return;
    }
    this.#wanted = undefined;
    const top = itemTop ?? y;
    if (typeof top !== 'number') return;
    this.#tracker?.scrollTo(top, () => this.signalTaskStart('waiting for scroll handler'));
    const isTooShort = itemTop !== undefined && itemTop - this._getScroller().scrollTop >= 1;
    // Rows below the item let it come to the top, and those that come above it move it.
    if (this.isOpeningGroups() || (isTooShort && this.contentHandler?.hasMoreToFetch?.())) this.#want(wanted);
    else this.#report(this._getCurrentScrollPosition());
  }

  #want(position: ScrollPosition): void {
    this.#wanted = position;
    this.#wantedFrom = this._getScroller().scrollTop;
    if (this.wantsMore()) this.contentHandler?.checkViewport?.();
  }

  /** Whether items are about to come into sight. */
  protected isOpeningGroups(): boolean {
    return false;
  }

  /** Goes on to a position that had to wait. */
  protected continueScrolling(): void {
    const position = this.GetOption('scrollPosition');
    // While nobody sees the list, rows may come and go above those that were read.
    if (position?.y && this.#isHidden()) this.#wanted ??= position;
    if (this.#wanted) this.syncScrollPosition(this.#wanted);
  }

  returnAfter(change: () => void): void {
    const position = this.#findSeenItems().length > 0 ? this._getCurrentScrollPosition() : undefined;
    change();
    if (position) this.syncScrollPosition(position);
  }

  keepPlace(change: () => void, hasMoved: (item: HTMLElement) => boolean = () => false): void {
    const scroller = this._getScroller();
    const isUnmoved = scroller.scrollTop === this.#wantedFrom;
    const getPlace = (item: HTMLElement) => ({ item, top: item.getBoundingClientRect().top });
    const seen = this.#findSeenItems()
      .filter((item) => !hasMoved(item))
      .map(getPlace);
    // Cards that come one by one push each other sideways, until the same one is in the next row.
    const last = this.#kept;
    if (last && seen.some(({ item, top }) => item === last.item && Math.abs(top - last.top) < 1))
      seen.unshift(last);
    change();
    const kept = seen.find(({ item }) => this.list.contains(item));
    this.#kept = kept;
    if (!kept) return;
    // Where the browser has a rule for this, it has moved the rows back by now.
    const shift = getPlace(kept.item).top - kept.top;
    if (Math.abs(shift) >= 1) scroller.scrollTop += shift;
    // That was not the user, who may still be on the way to an item.
    if (isUnmoved) this.#wantedFrom = scroller.scrollTop;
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
    if (top < scroller.scrollTop) scroller.scrollTop = top;
    else if (bottom > scroller.scrollTop + scroller.clientHeight)
      scroller.scrollTop = bottom - scroller.clientHeight;
  }

  /** Whether the list may fetch rows on its way to an item. */
  _isScrollToKey(): boolean {
    const scrollToKey = this.GetOption('scrollToKey');
    if (scrollToKey === 'never' || scrollToKey === 'always') return scrollToKey === 'always';
    const data = this.GetOption('data');
    if (!DataProviderFeatureChecker.isDataProvider(data)) return true;
    return (data as DataProvider).getCapability('fetchFirst')?.iterationSpeed === 'immediate';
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
  #getItemTop(position: ScrollPosition): number | undefined {
    const { key, index, parent, offsetY = 0 } = position;
    const item = key == null ? null : this.bringItem(key);
    if (item) return this.getScrollTopFor(item) + offsetY;
    if (typeof index !== 'number' || (key != null && this.#mayFetch(position))) return undefined;
    if (index === 0 && parent == null) return offsetY;
    const parentItem = parent == null ? undefined : this.FindElementByKey(parent);
    const list = parentItem === null ? null : this.getItemList(parentItem);
    const element = list && this.bringItemAt(list, index);
    return element ? this.getScrollTopFor(element) + offsetY : undefined;
  }

  #mayFetch({ key, index }: ScrollPosition): boolean {
    if (!this.isOpeningGroups() && !this.contentHandler?.hasMoreToFetch?.()) return false;
    return key != null || typeof index === 'number';
  }

  #mayGoTo(key: unknown): boolean {
    return this.bringItem(key) !== null || this._isScrollToKey();
  }

  /** Fetching all rows would be in vain when none of them has the key. */
  async #checkKey(position: ScrollPosition): Promise<void> {
    const provider = this.contentHandler?.getDataProvider?.();
    if (!provider || position.key == null) return;
    const endTask = this.signalTaskStart('Checking for keys');
    const isThere = await mayContainKey(provider, position.key);
    if (!isThere && position === this.#wanted) this.syncScrollPosition({ ...position, key: null });
    endTask();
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
