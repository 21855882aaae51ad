import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type { Item } from '../contract/data-provider';
import type { AddedItem, PlacedItem } from '../contract/item-changes';
import { waitUnlessAborted } from '../contract/iteration';
import { ReadingPlaces } from '../contract/reading-places';
import { WorkQueue } from '../contract/work-queue';
import type { RowChange } from './flat-mutations';
import { BranchError, type FlatRow, type RowSource, toFlattenedItem } from './flat-row';
import { type FetchedRows, LevelReader } from './level-reader';

/** A level of which the list may lack some rows. */
interface OpenLevel<K, D> {
  parent: FlatRow<K, D> | null;
  reader: LevelReader<K, D>;
}

/** A row that was put in, after those before it. */
interface InsertedRow<K, D> {
  row: FlatRow<K, D>;
  index: number;
  /** The key of the row that follows; null for the end. */
  before: K | null;
}

/** Positions in the list, without the end. */
interface Range {
  start: number;
  end: number;
}

/**
 * The rows of a tree, or those below one row, in the order in which they are shown: what is below an open row follows
 * it, each level one deeper. The list is the beginning of the whole and grows at its end.
 */
export class FlatRows<K, D> {
  /** Whoever uses or changes the list does it in turn. Nobody fetches rows in here, since they may never come. */
  readonly queue = new WorkQueue();
  readonly places = new ReadingPlaces();
  /** The most rows that a reader has asked for at once; -1 for all. */
  blockSize = 0;
  /** Whether a change has been told that the list still has to take in. Rows that are fetched then have it already. */
  isBehind = false;
  /** The rows that such a change puts in or elsewhere. */
  readonly movingKeys = new ZqSet<K>();
  /** Whether nobody can tell if some rows came with their old places or with their new ones. */
  isDoubtful = false;
  #rows: FlatRow<K, D>[] = [];
  readonly #rowsByKey = new ZqMap<K, FlatRow<K, D>>();
  /** From the outermost level to the one that goes on behind the last row. */
  #openLevels: OpenLevel<K, D>[];
  /** Each list in here gets what is told of rows that aren't there yet. Whoever fetches a branch to put it in adds one. */
  readonly missedChanges = new Set<RowChange<K, D>[]>();
  /** Whoever waits for rows looks again after a change, which may have made them needless. */
  #waiting = new AbortController();

  constructor(
    private readonly source: RowSource<K, D>,
    root: FlatRow<K, D> | null = null,
  ) {
    this.#openLevels = [this.#makeLevel(root)];
  }

  get length(): number {
    return this.#rows.length;
  }

  /** Whether no row follows the last one. */
  get isComplete(): boolean {
    return this.#openLevels.length === 0;
  }

  get(key: K): FlatRow<K, D> | undefined {
    return this.#rowsByKey.get(key);
  }

  /** Whether nothing can be below any row. */
  isFlat(): boolean {
    return this.#rows.every(({ children }) => !children);
  }

  slice(start: number, end: number): FlatRow<K, D>[] {
    return this.#rows.slice(start, end);
  }

  filter(test: (row: FlatRow<K, D>) => boolean): FlatRow<K, D>[] {
    return this.#rows.filter(test);
  }

  /** The rows behind one. */
  *following(row: FlatRow<K, D>): Generator<FlatRow<K, D>> {
    for (let index = this.#rows.indexOf(row) + 1; index < this.#rows.length; index++) yield this.#rows[index];
  }

  /** Rows of the list with their positions, in its order. */
  locate(rows: Set<FlatRow<K, D>>): PlacedItem<K, D>[] {
    return this.#findPositions(rows).map((index) => ({ item: toFlattenedItem(this.#rows[index]), index }));
  }

  /** The same for rows that others take for new ones. */
  locateAdded(rows: Set<FlatRow<K, D>>): AddedItem<K, D>[] {
    const added: AddedItem<K, D>[] = [];
    let before: K | null = null;
    for (let index = this.#rows.length - 1; index >= 0; index--) {
      const row = this.#rows[index];
      if (rows.has(row)) added.push({ item: toFlattenedItem(row), index, before });
      else before = row.item.metadata.key;
    }
    return added.reverse();
  }

  /** The child at a position among its siblings, as far as the list holds it. */
  getChild(parent: FlatRow<K, D> | null, position: number): FlatRow<K, D> | undefined {
    let index = parent ? this.#rows.indexOf(parent) + 1 : 0;
    for (let i = 0; i < position && index < this.#rows.length; i++) index = this.#findEnd(index);
    const child = this.#rows[index];
    return child?.parent === parent ? child : undefined;
  }

  getNextSibling(row: FlatRow<K, D>): FlatRow<K, D> | undefined {
    const next = this.#rows[this.#findEnd(this.#rows.indexOf(row))];
    return next?.parent === row.parent ? next : undefined;
  }

  /** Whether reading on may bring further children of a row, or of the top level. */
  isReading(parent: FlatRow<K, D> | null): boolean {
    return this.#openLevels.some((level) => level.parent === parent);
  }

  /** Whether a row has no child from a position on, while more may come and none is on its way. */
  endsAt(parent: FlatRow<K, D> | null, position: number): boolean {
    const level = this.#openLevels.find((open) => open.parent === parent);
    return level !== undefined && !level.reader.missedChanges && !this.getChild(parent, position);
  }

  /** @param size how many rows a reader asks for at once; -1 for all */
  noteBlockSize(size: number): void {
    if (this.blockSize >= 0) this.blockSize = size < 0 ? size : Math.max(this.blockSize, size);
  }

  /** Takes over rows that have come until the list has a number of them, or all. Gives whether it has. */
  fill(count: number): boolean {
    for (;;) {
      const level = this.#openLevels.at(-1);
      if (level?.reader.isExhausted) this.#openLevels.pop();
      else if (!level || this.#rows.length >= count) return true;
      else {
        const item = level.reader.take();
        if (!item) return false;
        this.#append(item, level.parent);
      }
    }
  }

  /**
   * Fetches the rows that come next, for `accept`. Gives nothing if the list changes meanwhile.
   * @param size -1 for all rows of the level
   */
  fetch(size: number): Promise<FetchedRows<K, D> | undefined> {
    const { parent, reader } = this.#openLevels.at(-1)!;
    const fetched = reader
      .fetch(size, () => this.#getChildren(parent))
      .catch((error) => {
        throw parent ? new BranchError(parent.item.metadata.key, error) : error;
      });
    return waitUnlessAborted(fetched, this.#waiting.signal);
  }

  /** Lets fetched rows be taken over. Gives the row above them, null at the top; nothing when their level is gone. */
  accept(rows: FetchedRows<K, D>): FlatRow<K, D> | null | undefined {
    const isLevel = ({ parent, reader }: OpenLevel<K, D>) =>
      reader.accept(rows, () => this.#getChildren(parent), this.movingKeys);
    return this.#openLevels.find(isLevel)?.parent;
  }

  /** @param describe tells a change as far as it is about rows that the list lacks */
  missChange(describe: () => RowChange<K, D>): void {
    const fetches = this.#openLevels.map(({ reader }) => reader.missedChanges);
    for (const changes of [...fetches, ...this.missedChanges]) changes?.push(describe());
  }

  /**
   * What was fetched for rows to come may no longer hold.
   * @param hasGaps whether rows may be missing although the fetches have passed them
   */
  restartReading(hasGaps = false): void {
    for (const { reader } of this.#openLevels) reader.restart(hasGaps);
  }

  /** Drops what follows a row, to be read anew. */
  cutAfter(row: FlatRow<K, D>): void {
    this.#wakeReaders();
    this.#cut([{ start: this.#rows.indexOf(row) + 1, end: this.#rows.length }]);
    this.#openLevels = row.isOpen ? [this.#makeLevel(row)] : [];
    for (let child: FlatRow<K, D> | null = row; child; child = child.parent) {
      this.#openLevels.unshift(this.#makeLevel(child.parent, true));
    }
  }

  /**
   * Puts in a child of an open row, or of the top level: before one of its siblings, or as the last. The rows from the
   * first one put in on are then to be renumbered.
   */
  insert(item: Item<K, D>, parent: FlatRow<K, D> | null, sibling?: FlatRow<K, D>): InsertedRow<K, D> {
    const index = sibling
      ? this.#rows.indexOf(sibling)
      : this.#findEnd(parent ? this.#rows.indexOf(parent) : -1);
    const before = this.#rows[index]?.item.metadata.key ?? null;
    const row = this.#makeRow(item, parent, 0);
    this.#rows.splice(index, 0, row);
    this.places.insert(index);
    this.#wakeReaders();
    return { row, index, before };
  }

  /** Numbers the rows from a position on among their siblings. */
  renumber(start: number): void {
    // The number of the latest row, by depth.
    const latest: number[] = [];
    for (let row: FlatRow<K, D> | null = this.#rows[start - 1]; row; row = row.parent) {
      latest[row.treeDepth] = row.indexFromParent;
    }
    for (let index = start; index < this.#rows.length; index++) {
      const row = this.#rows[index];
      latest.length = row.treeDepth + 1;
      row.indexFromParent = (latest[row.treeDepth] ?? -1) + 1;
      latest[row.treeDepth] = row.indexFromParent;
    }
  }

  /** Takes out rows, with what is below them. */
  remove(rows: Set<FlatRow<K, D>>): PlacedItem<K, D>[] {
    const removed = this.#cut(this.#findRanges(rows, 0));
    if (removed.length > 0) this.renumber(removed[0].index);
    return removed;
  }

  /** Takes out what is below rows. */
  close(rows: Set<FlatRow<K, D>>): PlacedItem<K, D>[] {
    for (const row of rows) row.isOpen = false;
    return this.#cut(this.#findRanges(rows, 1));
  }

  /** Puts in what is below rows. Only what is below the last row of the list may be incomplete. */
  open(rowsBelow: Map<FlatRow<K, D>, FlatRows<K, D>>): AddedItem<K, D>[] {
    const added: AddedItem<K, D>[] = [];
    const rows = this.#rows;
    this.#wakeReaders();
    this.#rows = [];
    rows.forEach((row, i) => {
      this.#rows.push(row);
      const below = rowsBelow.get(row);
      if (!below) return;
      row.isOpen = true;
      this.#openLevels.push(...below.#openLevels);
      this.places.insert(this.#rows.length, below.length);
      const before = rows[i + 1]?.item.metadata.key ?? null;
      for (const child of below.#rows) {
        added.push({ item: toFlattenedItem(child), index: this.#rows.length, before });
        this.#rows.push(child);
        this.#rowsByKey.set(child.item.metadata.key, child);
      }
    });
    return added;
  }

  /** @param isStarted whether the list has rows of the level already */
  #makeLevel(parent: FlatRow<K, D> | null, isStarted = false): OpenLevel<K, D> {
    const { provider, criteria, clientId } = this.source;
    const params = { ...criteria, clientId };
    return { parent, reader: new LevelReader(parent?.children ?? provider, params, isStarted) };
  }

  #makeRow(item: Item<K, D>, parent: FlatRow<K, D> | null, indexFromParent: number): FlatRow<K, D> {
    const { key } = item.metadata;
    const children = this.source.getChildren(key);
    const treeDepth = parent ? parent.treeDepth + 1 : 0;
    const row = { item, parent, indexFromParent, treeDepth, children, isOpen: false };
    this.#rowsByKey.set(key, row);
    return row;
  }

  #append(item: Item<K, D>, parent: FlatRow<K, D> | null): void {
    const { key } = item.metadata;
    if (this.#rowsByKey.has(key)) return;
    let sibling = this.#rows.at(-1) ?? null;
    while (sibling && sibling.parent !== parent) sibling = sibling.parent;
    const row = this.#makeRow(item, parent, sibling ? sibling.indexFromParent + 1 : 0);
    this.#rows.push(row);
    row.isOpen = row.children !== null && this.source.isExpanded(key);
    if (row.isOpen) this.#openLevels.push(this.#makeLevel(row));
  }

  #getChildren(parent: FlatRow<K, D> | null): Item<K, D>[] {
    return this.#rows.filter((row) => row.parent === parent).map(({ item }) => item);
  }

  #wakeReaders(): void {
    this.#waiting.abort();
    this.#waiting = new AbortController();
  }

  #cut(ranges: Range[]): PlacedItem<K, D>[] {
    this.#wakeReaders();
    const cut = ranges.flatMap(({ start, end }) =>
      this.#rows.slice(start, end).map((row, i) => ({ item: toFlattenedItem(row), index: start + i })),
    );
    for (const { item } of cut) this.#rowsByKey.delete(item.metadata.key);
    let length = ranges[0]?.start ?? this.#rows.length;
    ranges.forEach(({ end }, i) => {
      const next = ranges[i + 1]?.start ?? this.#rows.length;
      for (let index = end; index < next; index++) this.#rows[length++] = this.#rows[index];
    });
    this.#rows.length = length;
    for (const { start, end } of ranges.toReversed()) this.places.remove(start, end - start);

    const firstClosed = this.#openLevels.findIndex(
      ({ parent }) => parent && !(parent.isOpen && this.get(parent.item.metadata.key) === parent),
    );
    if (firstClosed >= 0) this.#openLevels.length = firstClosed;
    return cut;
  }

  /** The stretches that rows take up with what is below them, the first ones of each left out. */
  #findRanges(rows: Set<FlatRow<K, D>>, omitted: number): Range[] {
    const ranges: Range[] = [];
    for (const index of this.#findPositions(rows)) {
      if (index >= (ranges.at(-1)?.end ?? 0))
        ranges.push({ start: index + omitted, end: this.#findEnd(index) });
    }
    return ranges;
  }

  #findPositions(rows: Set<FlatRow<K, D>>): number[] {
    if (rows.size <= 1) return Array.from(rows, (row) => this.#rows.indexOf(row));
    return this.#rows.flatMap((row, index) => (rows.has(row) ? index : []));
  }

  /** The position behind what is below a row; -1 stands for the root of the tree. */
  #findEnd(index: number): number {
    if (index < 0) return this.#rows.length;
    const { treeDepth } = this.#rows[index];
    let end = index + 1;
    while (end < this.#rows.length && this.#rows[end].treeDepth > treeDepth) end++;
    return end;
  }
}
