import { DataProviderRefreshEvent, readBlocks, type TreeDataProvider } from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { DataProviderScroller } from 'zqs/zqdataproviderscroller';
import { fetchUntilAborted, toRows } from 'zqs/zqfetchedblock';
import type { HeldEvent } from 'zqs/zqheldevents';
import type { ContentHost, ItemContext, ItemElement } from 'zqs/zqlistview';
import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import { ITEM_SUB_ID } from './tree-classes';

const MUTATIONS_REFUSED = 'Mutations are not supported in selectionMode: leafOnly  ';

export type FetchState = 'begun' | 'over' | 'failed';

/** What the rows of a tree ask of it, beyond what those of a list do. */
export interface TreeHost extends ContentHost {
  /** Whether parents stand for their leaves in the selection, so that all levels must be known. */
  selectsLeaves(): boolean;
  _shouldExpand(key: unknown): boolean;
  /** All levels are about to be read anew. */
  forgetLevels(): void;
  /** Takes in rows of a level, which may not show yet. Null stands for the uppermost one. */
  noteLevel(parentKey: unknown, rows: KeyedItem[], isLeaf: (key: unknown) => boolean): void;
  /** Keeps only leaves in the selection, and shows what that means for their parents. */
  dropParents(): void;
  /** Tells those who can't see it how the rows of a level get on. Null stands for the uppermost one. */
  showFetching(parentKey: unknown, state: FetchState): void;
  /** The first child of an item has come. */
  turnIntoParent(item: ItemElement): void;
  /** The last child of an item has gone. */
  turnIntoLeaf(item: ItemElement): void;
}

/** Shows the rows of a data provider in a tree view. */
export class TreeContentHandler<
  K = unknown,
  D = unknown,
> extends DataProviderScroller.TreeDataProviderContentHandler<K, D> {
  declare protected readonly host: TreeHost;
  /** Rows of groups that open together with one around them: all that is open shows at once. */
  readonly #prepared = new ZqMap<K, Promise<KeyedItem<K, D>[]>>();
  /** Items that have lost their last child, though the provider may still know them as parents. */
  readonly #emptied = new ZqSet<K>();
  /** Items that lose children by the present event. */
  readonly #losing = new Set<ItemElement>();

  constructor(host: TreeHost, list: HTMLElement, tree: TreeDataProvider<K, D>) {
    super(host, list, tree);
  }

  /** Lets events wait until the function that it gives is called. */
  holdEvents(): () => void {
    return this.startStep('opening or closing an item');
  }

  override RenderContent(): void {
    this.host.forgetLevels();
    this.host.showFetching(null, 'begun');
    super.RenderContent();
  }

  // Reading

  protected override async prepareRows(rows: KeyedItem<K, D>[], parentKey: K | null = null): Promise<void> {
    // All are to come anew, and these may lack some.
    if (this.events.hasFullRefresh()) return;
    const { host } = this;
    const maxCount = this.getMaxCount();
    if (this.places.size + rows.length >= maxCount) {
      Logger.info(`ScrollPolicyOptions max count of [${maxCount}] has been reached.`);
    }
    host.noteLevel(parentKey, rows as KeyedItem[], (key) => this._getChildDataProvider(key as K) === null);
    const open = rows.filter(({ key }) => host.selectsLeaves() || host._shouldExpand(key));
    await Promise.all(open.map(({ key }) => this.#prepareChildren(key)));
  }

  async #prepareChildren(key: K): Promise<void> {
    const provider = this._getChildDataProvider(key);
    if (!provider || this.#prepared.has(key)) return;
    const reading = readLevel(provider, this.events.signal);
    this.#prepared.set(key, reading);
    try {
      await this.prepareRows(await reading, key);
    } catch (error) {
      // An item that is to open now fails by itself.
      if (this.host._shouldExpand(key)) return;
      this.#prepared.delete(key);
      Logger.error('A level of a tree could not be read: %o', error);
    }
  }

  /** Whole levels, since what is open shows at once. */
  protected override async readChildren(provider: TreeDataProvider<K, D>, key: K) {
    const prepared = this.#prepared.get(key);
    if (prepared) {
      prepared.catch(() => this.#prepared.delete(key));
      return { rows: await prepared };
    }
    const { host } = this;
    host.showFetching(key, 'begun');
    try {
      const rows = await readLevel(provider, this.events.signal);
      await this.prepareRows(rows, key);
      // The level was lost when all others were read.
      if (host.selectsLeaves() && !this.events.hasFullRefresh()) host.dropParents();
      host.showFetching(key, 'over');
      return { rows };
    } catch (error) {
      host.showFetching(key, 'failed');
      throw error;
    }
  }

  /** What was read may change from now on, unless the tree refuses changes. */
  protected override settle(): void {
    if (!this.host.selectsLeaves()) this.#prepared.clear();
    super.settle();
  }

  // Items

  /** What the provider says of a row stands beside what the tree knows, and never in its place. */
  protected override createContext(
    row: KeyedItem<K, D>,
    index: number,
    parentElement: HTMLElement,
    list: HTMLElement,
  ): ItemContext<K, D> {
    const context = super.createContext(row, index, parentElement, list);
    return { ...row.metadata, ...context, subId: ITEM_SUB_ID };
  }

  /** Levels count from 1. */
  protected override getMetadata(key: K, list: HTMLElement) {
    const metadata = super.getMetadata(key, list);
    return {
      ...metadata,
      leaf: metadata.leaf || this.#emptied.has(key),
      depth: metadata.depth || 1,
    };
  }

  // Changes

  protected override receive(event: HeldEvent<K, D>): void {
    if (event.type === 'mutate' && this.host.selectsLeaves()) Logger.error(MUTATIONS_REFUSED);
    else super.receive(event);
  }

  protected override refresh(event: DataProviderRefreshEvent<K>): void {
    this.#prepared.clear();
    const keys = event.detail?.keys;
    if (!keys || this.host.selectsLeaves()) {
      this.#emptied.clear();
      super.refresh(new DataProviderRefreshEvent());
      return;
    }
    for (const key of keys) {
      const item = this.#emptied.delete(key) && this.FindElementByKey(key);
      if (item) this.host.turnIntoParent(item);
    }
    super.refresh(event);
  }

  protected override findList(parentKey: K | null | undefined): HTMLElement | undefined {
    const parent = parentKey == null ? null : this.FindElementByKey(parentKey);
    if (!parent?.zqItemContext.leaf) return super.findList(parentKey);
    this.#emptied.delete(parentKey as K);
    // It fetches its children when it opens, as any closed item.
    this.host.turnIntoParent(parent);
    return undefined;
  }

  /** Groups that open again read what is below them anew: the change may have been there. */
  protected override keepPlace(change: () => void, movedKeys: Set<K>): void {
    this.#prepared.clear();
    super.keepPlace(change, movedKeys);
  }

  protected override removeItem(item: ItemElement, isAnimated: boolean, isMoved: boolean): void {
    const parent = item.parentElement?.closest<ItemElement>(`.${this.host.classes.itemElement}`);
    if (parent) this.#losing.add(parent);
    super.removeItem(item, isAnimated, isMoved);
  }

  protected override afterChange(hasMoved: boolean): void {
    for (const parent of this.#losing) {
      const key = this.GetKey(parent);
      const isEmpty = !this.#hasItems(parent);
      // It may have gone itself.
      if (!isEmpty || this.FindElementByKey(key) !== parent) continue;
      this.#emptied.add(key);
      this.host.turnIntoLeaf(parent);
    }
    this.#losing.clear();
    super.afterChange(hasMoved);
  }

  /** Whether children stay. Those on their way out can't be found any more. */
  #hasItems(parent: HTMLElement): boolean {
    const children = parent.querySelectorAll<ItemElement>(`.${this.host.classes.itemElement}`);
    return [...children].some((child) => this.FindElementByKey(this.GetKey(child)) === child);
  }
}

async function readLevel<K, D>(
  provider: TreeDataProvider<K, D>,
  signal: AbortSignal,
): Promise<KeyedItem<K, D>[]> {
  const rows = new ZqMap<K, KeyedItem<K, D>>();
  for await (const block of readBlocks(fetchUntilAborted(provider, { size: -1, signal }))) {
    for (const row of toRows(block)) {
      // One that has moved behind the others meanwhile comes twice.
      rows.delete(row.key);
      rows.set(row.key, row);
    }
  }
  return [...rows.values()];
}
