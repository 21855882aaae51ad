import ZqMap from 'zqs/zqmap';
import type { Item } from '../contract/data-provider';
import type { AddedItem, PlacedItem } from '../contract/item-changes';
import { ReadingPlaces } from '../contract/reading-places';
import { WorkQueue } from '../contract/work-queue';
import { type FlatRow, type RowSource, toFlattenedItem } from './flat-row';
import { LevelReader } from './level-reader';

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
  /** Of all lists, so that fetches and events can be put in order. */
  static #fetchCount = 0;
  /** Reads and changes of the list run one after the other. */
  readonly queue = new WorkQueue();
  readonly places = new ReadingPlaces();
  /** The most rows that a reader has asked for at once; -1 for all. */
  blockSize = 0;
  #rows: FlatRow<K, D>[] = [];
  readonly #rowsByKey = new ZqMap<K, FlatRow<K, D>>();
  /** From the outermost level to the one that goes on behind the last row. */
  #openLevels: OpenLevel<K, D>[];

  constructor(
    private readonly source: RowSource<K, D>,
    root: FlatRow<K, D> | null = null,
  ) {
    this.#openLevels = [this.#makeLevel(root)];
  }

  static getFetchCount(): number {
    return FlatRows.#fetchCount;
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

  /**
   * Reads on until the list has a number of rows, or all.
   * @param size rows to fetch at a time; -1 for all of a level
   */
  async fill(count: number, size: number): Promise<void> {
    if (this.blockSize >= 0) this.blockSize = size < 0 ? size : Math.max(this.blockSize, size);
    while (this.#rows.length < count) {
      const level = this.#openLevels.at(-1);
      if (!level) return;
      const item = level.reader.take();
      if (item) this.#append(item, level.parent);
      else if (level.reader.isDone) this.#openLevels.pop();
      else {
        await level.reader.fetch(size);
        FlatRows.#fetchCount++;
      }
    }
  }

  /** What was fetched for rows to come may no longer hold. */
  restartReading(): void {
    for (const { reader } of this.#openLevels) reader.restart();
  }

  /** Drops what follows a row, to be read anew. */
  cutAfter(row: FlatRow<K, D>): void {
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
    const { provider, criteria } = this.source;
    const getTaken = () => this.#rows.filter((row) => row.parent === parent).map(({ item }) => item);
    return { parent, reader: new LevelReader(parent?.children ?? provider, criteria, getTaken, isStarted) };
  }

  #makeRow(item: Item<K, D>, parent: FlatRow<K, D> | null, indexFromParent: number): FlatRow<K, D> {
    const { key } = item.metadata;
    const children = this.source.getChildren(key);
    const treeDepth = parent ? parent.treeDepth + 1 : 0;
    const row = { item, parent, indexFromParent, treeDepth, children, isOpen: false, latestFetch: 0 };
    this.#rowsByKey.set(key, row);
    return row;
  }

  #append(item: Item<K, D>, parent: FlatRow<K, D> | null): void {
    const { key } = item.metadata;
    const known = this.#rowsByKey.get(key);
    if (known) {
      known.latestFetch = FlatRows.#fetchCount;
      return;
    }
    let sibling = this.#rows.at(-1) ?? null;
    while (sibling && sibling.parent !== parent) sibling = sibling.parent;
    const row = this.#makeRow(item, parent, sibling ? sibling.indexFromParent + 1 : 0);
    this.#rows.push(row);
    row.latestFetch = FlatRows.#fetchCount;
    row.isOpen = row.children !== null && this.source.isExpanded(key);
    if (row.isOpen) this.#openLevels.push(this.#makeLevel(row));
  }

  #cut(ranges: Range[]): PlacedItem<K, D>[] {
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
