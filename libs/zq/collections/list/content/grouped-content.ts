import { type DataProviderRefreshEvent, type TreeDataProvider, WorkQueue } from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { fetchUntilAborted, iterateOverOthers, toRows } from 'zqs/zqfetchedblock';
import { IdleWork } from 'zqs/zqidlework';
import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';
import type { ContentHost, ItemContext, ItemElement } from './content-handler';
import { showGroupSkeletons } from './group-skeletons';
import { countItems, getIndex, type Spot } from './item-places';
import { arrangeGroup } from './item-structure';
import { IteratingDataProviderContentHandler } from './iterating-content';
import { type UnreadGroup, UnreadGroups } from './unread-groups';

/** Rows of a group that come to it in one go. */
const ROWS_TOGETHER = 10;

/** The rows of a group, and what gives further ones. */
export interface Children<K, D> {
  rows: KeyedItem<K, D>[];
  unread?: UnreadGroup<K, D>;
}

/** Shows a tree: items with children are groups, which get them when they open. */
export class TreeDataProviderContentHandler<
  K = unknown,
  D = unknown,
> extends IteratingDataProviderContentHandler<K, D> {
  readonly #childProviders = new ZqMap<K, TreeDataProvider<K, D>>();
  readonly #unreadGroups: UnreadGroups<K, D>;
  readonly #turns = new WorkQueue();

  constructor(
    host: ContentHost,
    list: HTMLElement,
    private readonly tree: TreeDataProvider<K, D>,
  ) {
    super(host, list, tree);
    this.#unreadGroups = new UnreadGroups(host, (group) => this.#readOn(group));
  }

  override Destroy(): void {
    this.#unreadGroups.clear();
    super.Destroy();
  }

  override IsHierarchical(): boolean {
    return true;
  }

  /**
   * Gives the group with its items, or nothing when they couldn't be fetched. From a provider that doesn't have all of
   * them at once, the others come while the user scrolls. Skeletons stay until the engine
   * opens the group.
   */
  override async Expand(item: HTMLElement): Promise<HTMLElement | null> {
    const group = getGroup(item);
    const provider = this._getChildDataProvider(this.GetKey(item));
    if (!group || !provider) return null;
    // The header alone was made anew.
    if (group.firstElementChild) return group;
    const endStep = this.startStep('expanding an item');
    const timer = setTimeout(() => showGroupSkeletons(group), this.host._getShowStatusDelay());
    try {
      const { signal } = this.events;
      const { rows, unread } = await this.readChildren(provider, this.GetKey(item));
      // New data are on their way or there. The group opens with them.
      if (this.isDestroyed || signal.aborted || !group.isConnected) return group;
      await this.#insertRows(rows, group);
      if (unread) this.#unreadGroups.add(group, unread);
      return group;
    } catch (error) {
      Logger.error(error);
      return null;
    } finally {
      clearTimeout(timer);
      endStep();
    }
  }

  /** Reads the first rows below that of a key, and tells what gives the others where not all are there at once. */
  protected async readChildren(provider: TreeDataProvider<K, D>, _key: K): Promise<Children<K, D>> {
    const rows: KeyedItem<K, D>[] = [];
    const { signal } = this.events;
    const isPiecemeal = this.host.isLoadMoreOnScroll();
    const fetch = () => fetchUntilAborted(provider, { size: -1, signal });
    const startAnew = () =>
      iterateOverOthers(
        fetch,
        (key) => this.isInPlace(key),
        () => !this.events.isEmpty,
      );
    try {
      const iterator = fetch()[Symbol.asyncIterator]();
      let hasMore = true;
      while (hasMore && !(isPiecemeal && rows.length > 0)) {
        const { value, done } = await iterator.next();
        if (value) rows.push(...toRows(value));
        hasMore = !done;
      }
      return { rows, unread: hasMore ? { iterator, startAnew } : undefined };
    } catch (error) {
      if (this.host.isExpandable()) throw error;
      // The user can't open it again. It is read once more, and if that fails, too, its end says so.
      Logger.error(error);
      return { rows, unread: { iterator: startAnew(), startAnew } };
    }
  }

  protected override inTurn<T>(work: () => Promise<T>): Promise<T> {
    return this.#turns.run(work);
  }

  /** @param end given for an open group, behind which the user may be reading: what the rows come before */
  async #insertRows(rows: KeyedItem<K, D>[], group: HTMLElement, end?: Element | null): Promise<void> {
    this.noteLate(rows);
    const maxCount = this.getMaxCount();
    const first = end ? getIndex(end) : 0;
    const insert = (some: KeyedItem<K, D>[], place: number) => {
      for (const [i, row] of some.entries()) {
        if (this.places.size >= maxCount) return;
        this.makeWay(row.key);
        this.insertItem(row, end ?? null, group, first + place * ROWS_TOGETHER + i);
      }
    };
    const insertUnseen = (some: KeyedItem<K, D>[], place: number) =>
      this.host.keepPlace(() => insert(some, place));
    const work = end === undefined ? insert : insertUnseen;
    await this.inTurn(async () => !this.isDestroyed && new IdleWork().run(splitRows(rows), work, true));
  }

  async #readOn(group: HTMLElement): Promise<void> {
    // Its turn comes when the list settles.
    if (this.hasNews()) return;
    const unread = this.#unreadGroups.take(group);
    if (!unread) return;
    const endStep = this.startStep('fetching more items of a group');
    const { signal } = this.events;
    const isOver = () => this.isDestroyed || signal.aborted || this.#unreadGroups.get(group) !== unread;
    try {
      const { value, done } = await unread.iterator.next();
      // The group may have closed meanwhile, or got other items.
      if (isOver()) return;
      const rows = value ? toRows(value).filter(({ key }) => !this.isInPlace(key)) : [];
      const end = this.#unreadGroups.getEnd(group);
      await this.#insertRows(rows, group, end ?? null);
      if (done) this.host.keepPlace(() => this.#unreadGroups.delete(group));
      else this.#unreadGroups.check(group);
      this.afterChange(true);
    } catch (error) {
      Logger.error(error);
      if (!isOver()) this.#unreadGroups.showFailure(group, () => this.keepFocus());
    } finally {
      endStep();
    }
  }

  protected override settle(): void {
    const groups = this.#unreadGroups.findNext(this.host.wantsMore());
    for (const group of groups) this.#readOn(group);
    if (groups.length === 0) super.settle();
  }

  /** Nobody sees what comes behind a group that still goes on. */
  protected override mayFetchMore(): boolean {
    const last = [...this.root.children].findLast((element) => countItems(element) > 0);
    const group = last && getGroup(last as HTMLElement);
    return !group || !this.#unreadGroups.get(group);
  }

  override Collapse(group: HTMLElement): void {
    this.#unreadGroups.delete(group);
    this.forget(group);
    this.discardContent(group);
  }

  protected override forget(item: Element): void {
    super.forget(item);
    // A row that comes back may have other children.
    const below = item.querySelectorAll<ItemElement>(`.${this.host.classes.itemElement}`);
    for (const { key } of [item as ItemElement, ...below]) this.#childProviders.delete(key as K);
    for (const group of item.querySelectorAll<HTMLElement>('ul')) this.#unreadGroups.delete(group);
  }

  _getChildDataProvider(key: K | null): TreeDataProvider<K, D> | null {
    if (key === null) return this.tree;
    const provider = this.#childProviders.get(key) ?? this.tree.getChildDataProvider(key);
    if (provider) this.#childProviders.set(key, provider);
    return provider;
  }

  protected override getMetadata(key: K, list: HTMLElement) {
    const parent = list === this.list ? null : (list.parentElement as ItemElement);
    return {
      ...super.getMetadata(key, list),
      leaf: this._getChildDataProvider(key) === null,
      parentKey: parent?.key ?? null,
      depth: parent ? (parent.zqItemContext.depth ?? 0) + 1 : 0,
    };
  }

  protected override arrange(item: ItemElement, context: ItemContext<K, D>): void {
    if (context.leaf) super.arrange(item, context);
    else arrangeGroup(item, this.host, document.createElement('ul'));
  }

  protected override findList(parentKey: K | null | undefined): HTMLElement | undefined {
    if (parentKey == null) return this.root;
    const item = this.FindElementByKey(parentKey);
    const group = item && getGroup(item);
    // A closed group fetches its items when it opens.
    return group?.classList.contains(this.host.classes.groupExpanded) ? group : undefined;
  }

  protected override mayFetchInto(list: HTMLElement): boolean {
    return list === this.root ? super.mayFetchInto(list) : Boolean(this.#unreadGroups.get(list));
  }

  protected override getEnd(list: HTMLElement): Spot {
    return list === this.root ? super.getEnd(list) : { element: this.#unreadGroups.getEnd(list), offset: 0 };
  }

  /** The items of each group have places of their own. */
  protected override renumber(list: Element): void {
    super.renumber(list);
    for (const item of list.children) {
      const group = getGroup(item);
      if (group) this.renumber(group);
    }
  }

  protected override getRootCount(): number {
    return [...this.root.children].reduce((count, element) => count + countItems(element), 0);
  }

  protected override replaceRow(row: KeyedItem<K, D>): ItemElement | undefined {
    this.#childProviders.delete(row.key);
    const item = super.replaceRow(row);
    // Those below it haven't changed.
    return item && getGroup(item)?.firstElementChild ? undefined : item;
  }

  protected override updateItem(item: ItemElement, row: KeyedItem<K, D>, index: number): boolean {
    const isLeaf = this._getChildDataProvider(row.key) === null;
    return isLeaf === item.zqItemContext.leaf && super.updateItem(item, row, index);
  }

  /** An open group keeps its items: only its header is made anew. */
  protected override remakeItem(item: ItemElement, row: KeyedItem<K, D>, index: number): ItemElement {
    const isOpen = Boolean(getGroup(item)?.firstElementChild);
    if (!isOpen || this._getChildDataProvider(row.key) === null) return super.remakeItem(item, row, index);
    const [fresh, context] = this.renderItem(row, index, item.parentElement as HTMLElement);
    const header = item.firstElementChild as HTMLElement;
    const hadFocus = header.contains(document.activeElement);
    header.before(fresh.firstElementChild as HTMLElement);
    item.zqItemContext = context;
    this.host.itemRenderComplete(item, context);
    this.takeControlsOutOfTabOrder(item);
    if (hadFocus) this.host.restoreFocus(item, header);
    this.discard(header);
    return item;
  }

  protected override keepPlace(change: () => void, movedKeys: Set<K>): void {
    const isOpen = (key: K) => {
      const item = this.FindElementByKey(key);
      return Boolean(item && getGroup(item)?.firstElementChild);
    };
    if ([...movedKeys].some(isOpen)) this.#returnAfter(change);
    else super.keepPlace(change, movedKeys);
  }

  /** For a change after which open groups get their items anew. */
  #returnAfter(change: () => void): void {
    this.holdHeight();
    this.host.returnAfter(change);
  }

  protected override refresh(event: DataProviderRefreshEvent<K>): void {
    const keys = event.detail?.keys;
    if (!keys) {
      this.#childProviders.clear();
      this.#unreadGroups.clear();
      super.refresh(event);
      return;
    }
    this.#returnAfter(() => {
      for (const key of keys) this.#refreshChildren(key);
    });
    this.host.followLateItem(keys);
    this.host.ClearCache();
  }

  /** The group closes, and opens again with new items when it is to be open. */
  #refreshChildren(key: K): void {
    this.#childProviders.delete(key);
    const item = this.FindElementByKey(key);
    const group = item && getGroup(item);
    const { groupExpanded, groupCollapsed } = this.host.classes;
    // An open group may have been empty so far.
    if (!group || !(group.firstElementChild || group.classList.contains(groupExpanded))) return;
    for (const child of group.children) this.host.itemLeaves(child as HTMLElement, true);
    this.Collapse(group);
    group.classList.replace(groupExpanded, groupCollapsed);
    this.host.itemRenderComplete(item as ItemElement, (item as ItemElement).zqItemContext);
  }
}

function splitRows<T>(rows: T[]): T[][] {
  const count = Math.ceil(rows.length / ROWS_TOGETHER);
  return Array.from({ length: count }, (_, i) => rows.slice(i * ROWS_TOGETHER, (i + 1) * ROWS_TOGETHER));
}

function getGroup(item: Element): HTMLElement | null {
  return item.querySelector<HTMLElement>(':scope > ul');
}
