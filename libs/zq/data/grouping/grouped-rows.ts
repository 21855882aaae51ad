import ZqSet from 'zqs/zqset';
import type {
  DataProviderMutationEventDetail,
  FetchListIterable,
  FetchListParameters,
  Item,
} from '../contract/data-provider';
import type { DataProviderMutationEvent } from '../contract/data-provider-events';
import { getGoneKeys, getMovedKeys } from '../contract/event-rows';
import { describeMutation } from '../contract/item-changes';
import { makeIterable, toBlock } from '../contract/iteration';
import { joinLateEvents } from '../contract/joined-events';
import { WorkQueue } from '../contract/work-queue';
import { applyMutation } from '../views/flat-mutations';
import type { FlatRow, RowSource } from '../views/flat-row';
import { FlatRows } from '../views/flat-rows';
import { runWhenFilled } from '../views/list-filling';
import type { Section } from './section';
import { SectionChanges, type SectionItem, SectionTree } from './section-tree';

/** How rows are grouped. */
export interface Grouping<K, D> {
  /** The labels that lead from the top level to the section of a row. */
  getLabels(row: D): K[];
  getKey(item: Item<K, D>): K;
  /** Whether a changed row goes to the section of its new labels. */
  movesRows: boolean;
}

/** When more rows are new, all are read anew, since each has to look for its place among the others. */
const MOST_NEW_ROWS = 100;

const DEFAULT_BLOCK_SIZE = 25;

/**
 * The rows of a provider in their sections, as far as they were read. A section ends for its readers where the rows of
 * another one begin; rows that turn up for it later are told as new.
 */
export class GroupedRows<K, D> {
  readonly #queue = new WorkQueue();
  #latestChange: Promise<unknown> = Promise.resolve();
  readonly #tree = new SectionTree<K, D>();
  readonly #rows: FlatRows<K, D>;
  /** The section of the row that was read last. */
  #latest = this.#tree.root;
  /** What is still to be taken over. */
  #changes: DataProviderMutationEvent<K, D>[] = [];
  /** Whether rows have come meanwhile, which may be from before these changes or from after them. */
  #areLate = false;
  /** For each read that is under way, what was told to have gone meanwhile. */
  readonly #goneKeys = new Set<Set<K>>();

  constructor(
    private readonly source: RowSource<K, D>,
    private readonly grouping: Grouping<K, D>,
    private readonly announce: (changes: SectionChanges<K, D>) => void,
    /** Called when a change can't be brought into the sections. */
    private readonly readAnew: () => void,
  ) {
    this.#rows = new FlatRows(source);
  }

  /** The section that stands for the whole tree. */
  get root(): Section<K, D> {
    return this.#tree.root;
  }

  get(key: K): SectionItem<K, D> | undefined {
    return this.#tree.get(key);
  }

  /** The number of children of a section; -1 while reading on may bring further ones. */
  count(section: Section<K, D>): number {
    return this.#isOpen(section) ? -1 : section.childData.peek().length;
  }

  iterate(
    section: Section<K, D>,
    params: FetchListParameters<D | Section<K, D>>,
  ): FetchListIterable<K, D | Section<K, D>> {
    const { size = -1, signal } = params;
    const place = section._places.add();
    const isWhole = size < 0 && section === this.root;
    const wants = () => {
      const wanted = isWhole ? Number.POSITIVE_INFINITY : place.offset + 1;
      return section.childData.peek().length < wanted && this.#isOpen(section);
    };
    const blockSize = size < 0 && !isWhole ? this.#rows.blockSize || DEFAULT_BLOCK_SIZE : size;
    const readBlock = async (goneKeys: Set<K>) => {
      await this.whenCurrent();
      while (wants()) {
        // The next section may be far away. Meanwhile others get what was read.
        await this.#queue.run(async () => wants() && this.#readRows(blockSize));
        await this.whenCurrent();
      }
      const children = section.childData.peek();
      const items = children.slice(place.offset, size < 0 ? undefined : place.offset + size);
      place.offset += items.length;
      const done = place.offset >= children.length && !this.#isOpen(section);
      section._isRead ||= done;
      // Readers take in changes only after the block that they wait for, and would lose what has come back.
      if (items.some(({ metadata }) => goneKeys.has(metadata.key))) this.readAnew();
      return { value: toBlock(items, params), done };
    };
    const next = async () => {
      const goneKeys = new ZqSet<K>();
      this.#goneKeys.add(goneKeys);
      try {
        return await readBlock(goneKeys);
      } finally {
        this.#goneKeys.delete(goneKeys);
      }
    };
    return makeIterable(next, signal);
  }

  /** Resolves once the changes so far have been taken over. */
  async whenCurrent(): Promise<void> {
    await this.#latestChange;
  }

  takeOver(event: DataProviderMutationEvent<K, D>): void {
    this.#changes.push(event);
    for (const key of event.detail.add?.keys ?? []) this.#rows.movingKeys.add(key);
    const change = this.#queue.runChange('Grouping changed rows', async () => {
      if (this.#changes.length === 0) return;
      const sum = joinLateEvents(this.#changes);
      this.#changes = [];
      this.#rows.movingKeys.clear();
      if (!sum || !(await this.#follow(this.#areLate ? this.#moveKnown(sum) : sum))) this.readAnew();
    });
    this.#latestChange = change.catch(() => {});
  }

  /** Nobody waits for changes any more, or hears of them. */
  abandon(): void {
    this.#queue.abandon();
  }

  /** New rows that have come already may stand behind one that they belong before. Then they only move there. */
  #moveKnown(detail: DataProviderMutationEventDetail<K, D>): DataProviderMutationEventDetail<K, D> {
    const { remove, add } = detail;
    if (!add) return detail;
    const isThere = (key?: K | null) => key != null && this.#rows.get(key) !== undefined;
    const staying = this.#rows.filter(
      ({ item: { metadata } }) => !remove?.keys.has(metadata.key) && !add.keys.has(metadata.key),
    );
    // A sum of changes tells only positions, in their order.
    const isBeforeOther = (i: number) =>
      add.addBeforeKeys ? isThere(add.addBeforeKeys[i]) : Number(add.indexes?.[i]) - i < staying.length;
    const known = [...add.keys].filter((key, i) => isThere(key) && isBeforeOther(i));
    if (known.length === 0) return detail;
    return { ...detail, remove: { ...remove, keys: new ZqSet([...(remove?.keys ?? []), ...known]) } };
  }

  /** Gives false when the rows must be read anew. */
  async #follow(detail: DataProviderMutationEventDetail<K, D>): Promise<boolean> {
    if (detail.add && detail.add.keys.size > MOST_NEW_ROWS) return false;
    const change = await applyMutation(this.#rows, this.source, detail);
    if (!change) return false;
    const changes = new SectionChanges<K, D>();
    // A row that has moved behind the others may have come already. Only reading anew from there brings it again.
    const movedKeys = getMovedKeys(detail);
    const isLost = (key: K) => movedKeys?.has(key) && !this.#rows.get(key);
    if (this.#areLate && change.removed.some(({ item }) => isLost(item.metadata.key)))
      this.#rows.restartReading(true);
    this.#areLate = false;
    const { getKey, getLabels, movesRows } = this.grouping;
    const isElsewhere = ({ item }: { item: Item<K, D> }) =>
      this.#tree.isUnderOthers(getKey(item), getLabels(item.data));
    const moved = new Set(movesRows ? change.updated.filter(isElsewhere) : []);
    const removedKeys = [...change.removed, ...moved].map(({ item }) => getKey(item));
    this.#tree.remove(removedKeys, changes);
    for (const { item } of [...change.added, ...moved]) {
      const row = this.#rows.get(item.metadata.key);
      if (row) this.#add(item, () => this.#getKeysBehind(row), changes);
    }
    for (const row of change.updated)
      if (!moved.has(row)) this.#tree.update(this.#toSectionItem(row.item), changes);
    this.#noteGone(changes);
    this.announce(changes);
    return true;
  }

  #noteGone(changes: SectionChanges<K, D>): void {
    if (this.#goneKeys.size === 0) return;
    for (const change of changes.values())
      for (const key of getGoneKeys(describeMutation(change)))
        for (const keys of this.#goneKeys) keys.add(key);
  }

  #isOpen(section: Section<K, D>): boolean {
    if (this.#rows.isComplete) return false;
    let open: Section<K, D> | undefined = this.#latest;
    while (open && open !== section) open = open._enclosing;
    return section === this.root || open === section;
  }

  async #readRows(size: number): Promise<void> {
    const start = this.#rows.length;
    const end = size < 0 ? Number.POSITIVE_INFINITY : start + size;
    this.#rows.noteBlockSize(size);
    await runWhenFilled(
      this.#rows,
      this.source,
      () => end,
      size,
      () => {},
    );
    this.#areLate = this.#changes.length > 0;
    const changes = new SectionChanges<K, D>();
    for (const { item } of this.#rows.slice(start, end)) this.#latest = this.#add(item, () => [], changes);
    for (const section of [...changes.keys()]) if (!section._isRead) changes.delete(section);
    this.announce(changes);
  }

  #add(item: Item<K, D>, getFollowers: () => Iterable<K>, changes: SectionChanges<K, D>): Section<K, D> {
    return this.#tree.add(
      this.#toSectionItem(item),
      this.grouping.getLabels(item.data),
      getFollowers,
      changes,
    );
  }

  *#getKeysBehind(row: FlatRow<K, D>): Generator<K> {
    for (const { item } of this.#rows.following(row)) yield this.grouping.getKey(item);
  }

  #toSectionItem(item: Item<K, D>): Item<K, D> {
    return { data: item.data, metadata: { key: this.grouping.getKey(item) } };
  }
}
