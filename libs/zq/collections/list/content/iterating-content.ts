import { KeyUtils } from 'zqs/zqcore-base';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { DataProvider, DataProviderRefreshEvent, FetchListIterator } from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import {
  type FetchedBlock,
  fetchUntilAborted,
  iterateUntilAborted,
  joinBlocks,
  readBlock,
  toRows,
} from 'zqs/zqfetchedblock';
import { getRowClick } from 'zqs/zqfocusway';
import { type HeldEvent, isFullRefresh } from 'zqs/zqheldevents';
import { IdleWork } from 'zqs/zqidlework';
import { Logger } from 'zqs/zqlogger';
import { iterateAnew } from 'zqs/zqrowsbehind';
import { DomScroller } from '../zqdomscroller';
import { makeCardRow } from './card-row';
import type { ContentHost, ItemElement } from './content-handler';
import { ParkingContentHandler } from './parking-content';
import { Placeholders } from './placeholders';

/** On a list whose next rows are on their way. At its end, the page around it must not scroll on instead. */
const WAITING_CLASS = 'zq-listview-waiting';

/** Milliseconds in which blocks are read on the way to a row before they are shown. */
const READING_TIME = 10;

function hasRow({ metadata }: FetchedBlock, item?: ItemElement): boolean {
  return metadata.some(({ key }) => KeyUtils.equals(key, item?.zqItemContext.key));
}

/** Fetches the rows of a data provider and shows them: all of them, or block by block while the user scrolls. */
export class IteratingDataProviderContentHandler<K = unknown, D = unknown> extends ParkingContentHandler<
  K,
  D
> {
  readonly #placeholders: Placeholders;
  readonly #rendering = new IdleWork();
  #domScroller?: DomScroller<K, D>;
  #hasMore = true;
  /** Ends the step that a fetch of the scroller has begun. */
  #endFetch?: () => void;
  /** Whether more rows may fit in since somebody looked. */
  #mayHaveRoom = false;
  /** The item that the user is at while all others are made anew. */
  #edited?: ItemElement;
  #isHeightHeld = false;
  /** Whether events had told of all rows of the last block, so that the user has got nothing for it. */
  #hasNoNews = false;

  /** @param list holds the items or, in a list of cards, the one row that they stand in */
  constructor(
    host: ContentHost,
    protected readonly list: HTMLElement,
    dataProvider: DataProvider<K, D>,
  ) {
    super(host, list, dataProvider);
    this.#placeholders = new Placeholders(host);
  }

  IsHierarchical(): boolean {
    return false;
  }

  async Expand(_item: HTMLElement): Promise<HTMLElement | null> {
    return null;
  }

  Collapse(_group: HTMLElement): void {}

  RenderContent(): void {
    this.#hasMore = true;
    this.hasFailed = false;
    this.#placeholders.hideOutdated();
    if (this.places.size === 0) this.host.announceLoading();
    this.fetchRows();
    this.#showRowCount();
  }

  override Destroy(): void {
    this.#domScroller?.destroy();
    this.#rendering.cancel();
    this.#placeholders.hideOutdated();
    this.#freeHeight();
    super.Destroy();
    this.#clearList();
  }

  /** Shows that rows are on their way. The list calls it when they are late. */
  renderInitialSkeletons(): void {
    if (this.places.size > 0) return;
    this.host.itemsLeave();
    this.#placeholders.hideMore();
    this.#clearList();
    this.root = this.list;
    this.#placeholders.showInitial(this.list);
  }

  getLoadingIndicator(): HTMLElement | null {
    return this.#placeholders.indicator;
  }

  hasMoreToFetch(): boolean {
    return this.#hasMore;
  }

  /** Who comes back to a list that couldn't be read wants it to be tried again. */
  notifyShown(): void {
    if (this.hasFailed && this.IsReady() && this.list.checkVisibility()) this.RenderContent();
    else this.checkViewport();
  }

  notifyAttached(): void {
    this.notifyShown();
  }

  protected override handleFolded(): void {
    this.checkViewport();
  }

  HandleResize(): void {
    this.#domScroller?.setFetchTrigger(this.#getIndicatorHeight());
    this.checkViewport();
  }

  /** Rows that wait to be shown needn't be when all are to come anew. */
  protected override receive(event: HeldEvent<K, D>): void {
    super.receive(event);
    if (isFullRefresh(event as HeldEvent)) this.#rendering.cancel();
  }

  protected getMaxCount(): number {
    return this.host.getScrollPolicyOptions().maxCount ?? Number.POSITIVE_INFINITY;
  }

  protected refresh(_event: DataProviderRefreshEvent<K>): void {
    this.#domScroller?.destroy();
    this.#domScroller = undefined;
    // Some filters act while people still type in them.
    this.isFromBeside ||= !this.isRefilled && !this.host.hasFocus();
    if (this.#staysInPlace()) this.host.noteScrollPosition();
    else this.host.adjustScrollPositionValueOnFetch();
    this.RenderContent();
  }

  protected async fetchRows(): Promise<void> {
    const { host } = this;
    const endStep = this.startStep('fetching the first rows');
    let hasRead = false;
    try {
      const isPiecemeal = host.isLoadMoreOnScroll();
      const parameters = this.#makeParameters(this.#countWanted());
      const iterator = fetchUntilAborted(this.dataProvider, parameters)[Symbol.asyncIterator]();
      const [first] = await Promise.all([this.#readFirst(iterator), this.loadTemplateEngine()]);
      if (this.isDestroyed || this.events.hasFullRefresh()) return;
      hasRead = true;
      let isShown = await this.#replaceRows(first);
      while (isShown && this.#hasMore && !isPiecemeal) {
        isShown = await this.#showBlock(await this.#read(iterator, this.places.size));
      }
      if (!isShown) return;
      if (this.#hasMore) this.#registerDomScroller(iterator);
      host.renderComplete(false);
    } catch (error) {
      this.#hasMore = false;
      this.hasFailed = !hasRead;
      this.#handleFetchError(error);
    } finally {
      endStep();
    }
  }

  /** Whether the user goes on where they are when all rows come anew. */
  #staysInPlace(): boolean {
    return this.isRefilled || this.findItemInHand() !== undefined;
  }

  /** How many rows have to come at once, so that those that the user is at are among them. */
  #countWanted(): number {
    return this.#staysInPlace() ? this.getRootCount() : 0;
  }

  /** @param wanted for more rows than a block has */
  #makeParameters(wanted = 0) {
    const { host } = this;
    const { fetchSize = 0 } = host.getScrollPolicyOptions();
    const size = host.isLoadMoreOnScroll() ? Math.max(fetchSize, wanted) || undefined : -1;
    // Said for the adapters of older sources, which would else give a list only what a table still needs.
    return { size, offset: 0, signal: this.events.signal };
  }

  /** A server may give fewer rows than it was asked for, and have new ones before that which the user is at. */
  async #readFirst(iterator: FetchListIterator<K, D>): Promise<FetchedBlock<K, D>> {
    let first = await this.#read(iterator, 0);
    const hasMore = () => !first.done && !first.maxCountReached;
    const readOn = async () => {
      first = joinBlocks([first, await this.#read(iterator, first.data.length)]);
    };
    while (hasMore() && first.data.length < this.#countWanted()) await readOn();
    const edited = this.IsHierarchical() ? undefined : this.findItemInHand();
    if (edited && hasMore() && !hasRow(first, edited)) await readOn();
    return first;
  }

  async #read(iterator: FetchListIterator<K, D>, rowCount: number): Promise<FetchedBlock<K, D>> {
    const block = await readBlock(iterator, rowCount, this.getMaxCount());
    await this.prepareRows(toRows(block));
    return block;
  }

  /** Fetches what has to be there before the first rows show. */
  protected async prepareRows(_rows: KeyedItem<K, D>[]): Promise<void> {}

  /**
   * Shows the first rows. What was there before goes only now that there is something to take its place. Gives false
   * when the rows needn't be shown any more.
   */
  async #replaceRows(block: FetchedBlock<K, D>): Promise<boolean> {
    const { host } = this;
    const pressed = this.findItemInHand();
    // Who has pressed the list on the way from a filter sees the first of its rows, unless their own is among them.
    const areOthers =
      this.isFromBeside &&
      this.#staysInPlace() &&
      !this.#hasMostRows(block) &&
      !hasRow(block, this.#findGroupAround(pressed));
    this.#edited = areOthers && !hasRow(block, pressed) ? undefined : pressed;
    const isInPlace = !this.IsHierarchical() && (this.#edited || (this.isRefilled && !areOthers));
    const click = getRowClick(this.list);
    if (click) {
      this.#renewPressed(toRows(block));
      await click;
      if (this.isDestroyed || this.events.hasFullRefresh()) return false;
      // A renderer has made another item for the new record by now.
      if (this.#edited) this.#edited = this.FindElementByKey(this.GetKey(this.#edited)) ?? undefined;
    }
    if (areOthers) host.beginAtTop();
    this.isRefilled = this.isFromBeside = false;
    if (!isInPlace) {
      if (this.IsHierarchical() && this.places.size > 0) this.holdHeight();
      this.#prepareList();
      return this.#showBlock(block, true);
    }
    const scroller = host._getScroller();
    const { scrollTop } = scroller;
    let showing = Promise.resolve(false);
    const replace = () => {
      this.#prepareList();
      showing = this.#showBlock(block, true, true);
      this.dropHeldItems(true);
      scroller.scrollTop = scrollTop;
    };
    host.keepPlace(replace, (item) => item !== this.#edited);
    this.#edited = undefined;
    this.bringNearRows();
    host.noteScrollPosition();
    return showing;
  }

  /** What people press stays where it is until they have clicked there, but has its new record by then. */
  #renewPressed(rows: KeyedItem<K, D>[]): void {
    for (const row of rows) {
      const item = this.places.get(row.key);
      if (item instanceof HTMLElement && getRowClick(item)) this.replaceRow(row);
    }
  }

  /** The outermost group that an item is in. */
  #findGroupAround(item: ItemElement | undefined): ItemElement | undefined {
    const groups = [...this.root.children] as ItemElement[];
    return item && groups.find((group) => group !== item && group.contains(item));
  }

  /** Whether most of the rows that are there come again. */
  #hasMostRows({ metadata }: FetchedBlock<K, D>): boolean {
    return metadata.filter(({ key }) => this.places.has(key)).length > this.getRootCount() / 2;
  }

  /**
   * Groups get their items one after the other. If the list were lower meanwhile, it would scroll, as it would if the
   * browser held on to one of the items that come.
   */
  protected holdHeight(): void {
    this.#isHeightHeld = true;
    this.list.style.minHeight = `${this.list.offsetHeight}px`;
    this.list.style.setProperty('overflow-anchor', 'none');
  }

  #releaseHeight(): void {
    if (!this.#isHeightHeld) return;
    this.#isHeightHeld = false;
    // The last group has its items, but is still to open.
    requestAnimationFrame(() => {
      if (this.#isHeightHeld || this.isDestroyed) return;
      this.#freeHeight();
      // Rows may have gone meanwhile, and the height has hidden that others can be seen now.
      this.checkViewport();
    });
  }

  #freeHeight(): void {
    for (const name of ['min-height', 'overflow-anchor']) this.list.style.removeProperty(name);
  }

  #prepareList(): void {
    const { host } = this;
    const isCardRow = host.isCardLayout() && host.ShouldUseGridRole() && !this.IsHierarchical();
    if (this.#placeholders.isInitial()) {
      this.#placeholders.hideInitial();
    } else {
      if (!this.#edited) host.itemsLeave();
      this.holdItems(this.#edited);
      this.empty();
      this.#placeholders.hideMore();
      this.#clearList();
    }
    if (isCardRow && this.#edited) return;
    this.root = isCardRow ? makeCardRow(this.list, host) : this.list;
  }

  /** Other elements than items are the page's own, such as what shows that the user pulls the list down. */
  #clearList(): void {
    for (const node of [...this.list.childNodes]) {
      const isOwn = !(node instanceof Element) || node instanceof HTMLLIElement;
      if (isOwn && !node.contains(this.#edited ?? null)) node.remove();
    }
  }

  /**
   * Gives false when the rows needn't be shown any more.
   * @param isAwaited whether the user sees that they are missing
   * @param isAtOnce shows all of them before anything else happens
   */
  async #showBlock(
    block: FetchedBlock<K, D>,
    isAwaited = false,
    isAtOnce = this.host.wantsMore(),
  ): Promise<boolean> {
    if (this.isDestroyed || this.events.hasFullRefresh()) return false;
    const rows = toRows(block);
    const count = this.places.size;
    if (!(await this.#showRows(rows, isAwaited, isAtOnce))) return false;

    this.#hasMore = !block.done && !block.maxCountReached;
    this.#hasNoNews = this.#hasMore && rows.length > 0 && this.places.size === count;
    if (this.#hasMore) {
      this.#placeholders.showMore(this.root);
    } else {
      this.#placeholders.hideMore();
      this.#showRowCount();
    }
    this.showSuggestions();
    this.host.ClearCache();
    this.#mayHaveRoom = true;
    return true;
  }

  /** Groups that open while other rows come let those come first. */
  protected inTurn<T>(work: () => Promise<T>): Promise<T> {
    return work();
  }

  async #showRows(rows: KeyedItem<K, D>[], isAwaited: boolean, isAtOnce: boolean): Promise<boolean> {
    this.noteLate(rows);
    const firstIndex = this.getRootCount();
    const needed = this.countNeeded(rows.length);
    const show = (row: KeyedItem<K, D>, i: number) => this.#showRow(row, firstIndex + i);
    if (isAtOnce) {
      // On the way to a row, nobody wants to see the others, and each look at them takes time.
      rows.slice(0, needed).forEach(show);
    } else if (needed > 0) {
      const render = () => this.#rendering.run(rows.slice(0, needed), show, isAwaited);
      if (!(await this.inTurn(render))) return false;
    }
    for (const row of rows.slice(needed)) this.#showRow(row);
    this.endParking();
    if (needed > 0) this.parkFarItems();
    // Events had brought some of them already.
    if (this.getRootCount() < firstIndex + rows.length) this.renumber(this.root);
    return true;
  }

  /** @param index absent for a row that nobody sees soon */
  #showRow(row: KeyedItem<K, D>, index?: number): void {
    const edited = this.#edited;
    // What the user is at keeps the focus only as long as it isn't moved. Others come before it until it is its turn.
    const isHeld = edited?.key === undefined && edited?.parentElement === this.root;
    const element = isHeld ? edited : this.getEnd(this.root).element;
    if (this.isInPlace(row.key)) return;
    this.makeWay(row.key);
    const isFar = index === undefined && !(isHeld && KeyUtils.equals(row.key, edited.zqItemContext.key));
    if (isFar) this.parkRow(row, element);
    else this.insertItem(row, element, this.root, index ?? this.getRootCount());
  }

  protected override getRootCount(): number {
    return this.places.size;
  }

  #registerDomScroller(iterator: FetchListIterator<K, D>): void {
    const { host } = this;
    const scroller = host._getScroller();
    const isOwn = scroller === host.GetRootElement();
    const isLastItemOutOfView = () => {
      const last = this.#placeholders.indicator?.previousElementSibling;
      return Boolean(last && !DataCollectionUtils.isElementIntersectingScrollerBounds(last, scroller));
    };
    this.#domScroller = new DomScroller(scroller, this.dataProvider, {
      asyncIterator: iterator,
      startAnew: () => this.#iterateAnew(),
      maxCount: this.getMaxCount(),
      initialRowCount: this.places.size,
      fetchTrigger: this.#getIndicatorHeight(),
      contentElement: isOwn ? null : this.list,
      // The last row of cards may have room left, and around the list there may be other things.
      isOverflow: isOwn && !host.isCardLayout() ? undefined : isLastItemOutOfView,
      beforeFetch: () => this.#beginFetch(),
      success: (block) => this.#addBlock(block, this.#domScroller?._isEndReached()),
      error: (reason) => this.#failFetch(reason),
      localKeyValidator: (key) => this.places.has(key),
    });
  }

  /** Goes on behind the rows that are there, after an iteration has failed. */
  #iterateAnew(): FetchListIterator<K, D> {
    const rows = {
      countFetched: () => this.getRootCount(),
      areOutdated: () => !this.events.isEmpty,
      hasFetched: (key: K) => this.isInPlace(key),
      isLeaving: (key: K) => this.events.takesAway(key),
    };
    const parameters = this.#makeParameters();
    return iterateUntilAborted(iterateAnew(this.dataProvider, rows, parameters), parameters);
  }

  #getIndicatorHeight(): number {
    return this.#placeholders.indicator?.offsetHeight ?? 0;
  }

  checkViewport(): void {
    this.#mayHaveRoom = true;
    if (this.IsReady()) this.settle();
  }

  protected override afterChange(hasMoved: boolean): void {
    super.afterChange(hasMoved);
    if (!hasMoved) return;
    this.#mayHaveRoom = true;
    if (!this.#hasMore) this.#showRowCount();
  }

  /** Fetches until the rows fill what can be seen, and hold the item that the list is to go to. */
  protected settle(): void {
    this.#edited = undefined;
    this.dropHeldItems(true);
    this.#releaseHeight();
    const wantsMore = this.host.wantsMore() || this.#hasNoNews;
    if (this.#mayHaveRoom || wantsMore) this.#fetchMore(wantsMore);
  }

  /** @param isForced whether more is wanted than what can be seen at once */
  #fetchMore(isForced: boolean): void {
    if (!this.#domScroller) return;
    this.#mayHaveRoom = false;
    this.host.awaitDisplay();
    if (!this.IsHierarchical() && this.#placeholders.followRows())
      this.#domScroller.setFetchTrigger(this.#getIndicatorHeight());
    this.#domScroller.checkViewport(isForced).then(
      async (block) => block && this.#addBlock(await this.#readOn(block), true),
      (reason) => this.#failFetch(reason),
    );
  }

  /**
   * On the way to a row, or to the first one that is new, blocks that come at once are shown together: each showing
   * takes time. An event counts only for those that were asked for before it.
   */
  async #readOn(block: FetchedBlock<K, D>): Promise<FetchedBlock<K, D>> {
    const end = performance.now() + READING_TIME;
    const blocks = [block];
    const isKnown = ({ key }: { key: K }) => this.isInPlace(key);
    // Asked once: each look at the page takes time.
    const isOnTheWay = this.host.wantsMore();
    const wantsMore = () => isOnTheWay || Boolean(blocks.at(-1)?.metadata.every(isKnown));
    while (wantsMore() && this.events.isEmpty && performance.now() < end) {
      // What fails here fails again when the list goes on.
      const next = await this.#domScroller?._fetchMoreRows().catch(() => null);
      if (!next) break;
      blocks.push(next);
    }
    return joinBlocks(blocks);
  }

  /** Whether further rows could be seen. */
  protected mayFetchMore(): boolean {
    return true;
  }

  #beginFetch(): boolean {
    if (!this.IsReady() || !this.mayFetchMore()) {
      this.#mayHaveRoom = true;
      return false;
    }
    this.#placeholders.showMore(this.root);
    this.host.GetRootElement().classList.add(WAITING_CLASS);
    this.#endFetch = this.startStep('fetching more rows');
    return true;
  }

  async #addBlock(block: FetchedBlock<K, D>, isAwaited = false): Promise<void> {
    try {
      if (await this.#showBlock(block, isAwaited)) this.host.renderComplete(true);
    } finally {
      this.#finishFetch();
    }
  }

  #failFetch(reason: unknown): void {
    this.#handleFetchError(reason);
    this.#finishFetch();
  }

  #finishFetch(): void {
    const endFetch = this.#endFetch;
    this.#endFetch = undefined;
    this.host.GetRootElement().classList.remove(WAITING_CLASS);
    endFetch?.();
  }

  #handleFetchError(reason: unknown): void {
    if (this.isDestroyed) {
      Logger.info('handleFetchError: widget has already been destroyed');
      return;
    }
    Logger.error(reason);
    const text = this.host.getTranslatedString('msgFetchFailed');
    const tryAgain = () => this.#tryAgain();
    if (this.hasFailed && this.places.size > 0) this.#placeholders.showOutdated(text, tryAgain);
    else this.#placeholders.showFailure(this.root, text, tryAgain);
    this.host.renderComplete(true);
  }

  #tryAgain(): void {
    if (!this.IsReady()) return;
    this.keepFocus();
    if (this.#domScroller) {
      this.#domScroller.forgetFailure();
      this.#fetchMore(true);
    } else {
      this.#placeholders.showMore(this.root);
      this.RenderContent();
    }
  }

  /** The message that has the focus is about to go. The list leads the focus to an item, which may be far away. */
  protected keepFocus(): void {
    const scroller = this.host._getScroller();
    const { scrollTop } = scroller;
    this.list.focus({ preventScroll: true });
    scroller.scrollTop = scrollTop;
  }

  /** Tells assistive technology how many rows there are, also of those that are still to be fetched. */
  async #showRowCount(): Promise<void> {
    const { host } = this;
    if (!host.ShouldUseGridRole() || !host.isLoadMoreOnScroll() || this.IsHierarchical()) return;
    const total = this.#hasMore ? await this.dataProvider.getTotalSize().catch(() => -1) : 0;
    if (this.isDestroyed) return;
    const { maxCount = -1 } = host.getScrollPolicyOptions();
    // All of them may have come meanwhile.
    const count = !this.#hasMore ? this.places.size : total < 0 ? maxCount : total;
    this.list.setAttribute('aria-rowcount', String(count));
  }
}
