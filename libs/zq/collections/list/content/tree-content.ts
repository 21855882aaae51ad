/*
 * Shows a tree whose groups are filled on demand. The inherited code looks after the top level,
 * while Expand fetches all children of one group and Collapse throws them away, so that opening it
 * again fetches anew. Whether an item is a group depends on its child provider, which is asked for
 * while the item's metadata are made and then kept for Expand. When a row changes or is refreshed,
 * its provider has to be forgotten first, or the old answer would decide again.
 */
import { type DataProviderRefreshEvent, readBlocks, type TreeDataProvider } from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';
import { toRows } from '../common/fetched-block';
import { IdleWork } from '../common/idle-work';
import type { ContentHost, ItemContext, ItemElement } from './content-handler';
import { countItems } from './item-places';
import { arrangeGroup } from './item-structure';
import { IteratingDataProviderContentHandler } from './iterating-content';
import { makeSkeletonItem } from './placeholders';

/** Skeleton rows in a group whose items are late. */
const NUM_CHILD_SKELETONS = 3;

/** Shows a tree: items with children are groups, which get them when they open. */
export class TreeDataProviderContentHandler<
  K = unknown,
  D = unknown,
> extends IteratingDataProviderContentHandler<K, D> {
  /**
   * Holds only providers that exist. For a leaf the tree is asked each time.
   */
  readonly #childProviders = new ZqMap<K, TreeDataProvider<K, D>>();

  constructor(
    host: ContentHost,
    list: HTMLElement,
    private readonly tree: TreeDataProvider<K, D>,
  ) {
    super(host, list, tree);
  }

  override IsHierarchical(): boolean {
    return true;
  }

  /** Gives the group with its items, or nothing when they couldn't be fetched. */
  override async Expand(item: HTMLElement): Promise<HTMLElement | null> {
    const group = getGroup(item);
    const provider = this._getChildDataProvider(this.GetKey(item));
    // A leaf has neither a group nor a provider, so there is nothing to open.
    if (!group || !provider) return null;
    // The header alone was made anew.
    if (group.firstElementChild) return group;
    const endStep = this.startStep('expanding an item');
    // Skeletons appear only when fetching outlasts the delay; a quick answer cancels them.
    const timer = setTimeout(() => showSkeletons(group), this.host._getShowStatusDelay());
    try {
      // Rows of all blocks are gathered before the first becomes an item, so a fetch that fails
      // halfway leaves no partial group.
      const rows: KeyedItem<K, D>[] = [];
      for await (const block of readBlocks(provider.fetchFirst({ size: -1 }))) rows.push(...toRows(block));
      // While the rows were on their way, the list may have been destroyed or the group taken out
      // of the page.
      if (this.isDestroyed || !group.isConnected) return null;
      // Skeletons that came while the items are made would take them along when they go.
      clearTimeout(timer);
      hideSkeletons(group);
      await new IdleWork().run(rows, (row, i) => this.insertItem(row, null, group, i), true);
      return group;
    } catch (error) {
      Logger.error(error);
      return null;
    } finally {
      clearTimeout(timer);
      // After a success this does nothing, since the class that marks skeletons is already gone.
      // After a failure it empties the group, so that the next Expand fetches again.
      hideSkeletons(group);
      endStep();
    }
  }

  override Collapse(group: HTMLElement): void {
    // Works on a copy, because discarding changes the live collection: with a, b and c, removing a
    // would make the loop go on with c and miss b.
    for (const item of [...group.children]) {
      this.forget(item);
      this.discard(item);
    }
  }

  _getChildDataProvider(key: K | null): TreeDataProvider<K, D> | null {
    // The null key stands for the top of the tree.
    if (key === null) return this.tree;
    const provider = this.#childProviders.get(key) ?? this.tree.getChildDataProvider(key);
    if (provider) this.#childProviders.set(key, provider);
    return provider;
  }

  protected override getMetadata(key: K, list: HTMLElement) {
    // The list of a child is the "ul" directly inside its parent item. A parent of depth 0 thus
    // gives its children depth 1, and items at the top have no parent.
    const parent = list === this.list ? null : (list.parentElement as ItemElement);
    return {
      ...super.getMetadata(key, list),
      leaf: this._getChildDataProvider(key) === null,
      parentKey: parent?.key ?? null,
      depth: parent ? (parent.zqItemContext.depth ?? 0) + 1 : 0,
    };
  }

  protected override arrange(item: ItemElement, context: ItemContext<K, D>): void {
    // A group starts with an empty "ul", which is how Expand can tell that it still has to fetch.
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
    // Only the top level is read on bit by bit, as Expand reads a group to its end.
    return list === this.root && super.mayFetchInto(list);
  }

  protected override getRootCount(): number {
    // One element can stand for many parked rows, so counting the elements wouldn't do.
    return [...this.root.children].reduce((count, element) => count + countItems(element), 0);
  }

  /** An open group keeps its items: only its header is made anew. */
  protected override replaceRow(row: KeyedItem<K, D>): ItemElement | undefined {
    // Comes first, so that the check below asks the tree anew. An open group whose row has become
    // a leaf is then replaced as a whole.
    this.#childProviders.delete(row.key);
    const item = this.FindElementByKey(row.key);
    const isOpen = Boolean(item && getGroup(item)?.firstElementChild);
    if (!item || !isOpen || this._getChildDataProvider(row.key) === null) return super.replaceRow(row);
    // A complete item is rendered, but only its header is used; its empty group is dropped with
    // the rest.
    const [fresh, context] = this.renderItem(
      row,
      item.zqItemContext.index,
      item.parentElement as HTMLElement,
    );
    const header = item.firstElementChild as HTMLElement;
    // Read before anything moves. The old header stays until the focus has been restored, and is
    // discarded last.
    const hadFocus = header.contains(document.activeElement);
    header.before(fresh.firstElementChild as HTMLElement);
    // The element stays the same, so it has to be given the context that the new header was
    // rendered with.
    item.zqItemContext = context;
    this.host.itemRenderComplete(item, context);
    this.takeControlsOutOfTabOrder(item);
    if (hadFocus) this.host.restoreFocus(item, header);
    this.discard(header);
    return undefined;
  }

  protected override refresh(event: DataProviderRefreshEvent<K>): void {
    const keys = event.detail?.keys;
    if (!keys) {
      this.#childProviders.clear();
      super.refresh(event);
      return;
    }
    // With keys, only the groups of those items lose their children; the other items stay as they
    // are.
    for (const key of keys) this.#refreshChildren(key);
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
    // The host hears of the leaving items while they are still in the group, before Collapse
    // removes them.
    for (const child of group.children) this.host.itemLeaves(child as HTMLElement, true);
    this.Collapse(group);
    group.classList.replace(groupExpanded, groupCollapsed);
    // Comes after the group is emptied and marked as closed: Expand returns a group that still has
    // a child without fetching.
    this.host.itemRenderComplete(item as ItemElement, (item as ItemElement).zqItemContext);
  }
}

function getGroup(item: HTMLElement): HTMLElement | null {
  // Looks only at direct children, so a list within the item's content isn't taken for its group.
  return item.querySelector<HTMLElement>(':scope > ul');
}

function showSkeletons(group: HTMLElement): void {
  group.classList.add('zq-listview-skeleton-container');
  group.append(...Array.from({ length: NUM_CHILD_SKELETONS }, makeSkeletonItem));
}

function hideSkeletons(group: HTMLElement): void {
  // The class tells skeletons from real items. Without this check, the call at the end of Expand
  // would remove the items just inserted.
  if (!group.classList.contains('zq-listview-skeleton-container')) return;
  group.classList.remove('zq-listview-skeleton-container');
  group.replaceChildren();
}
