/*
 * Presents one fetched block as the cell and header sets that a grid reads. Both constructors file
 * the block's items under the positions they cover, cut to the block, so that the getters can look
 * them up directly. Callers pass positions in the whole grid, and the block's offset is taken off
 * just before the lookup. Keys come from key maps that the caller hands in and that outlast the
 * block. A position without an item gives null, empty metadata or a single extent instead of an
 * error.
 */
import type {
  DataGridBodyItem,
  DataGridFetchResult,
  DataGridHeaderItem,
  DataGridLabelItem,
} from '../contract/zqdatagridprovider';
import type {
  CellSet,
  GridAxis,
  GridCell,
  GridExtent,
  GridIndexes,
  GridKeys,
  GridLabel,
  HeaderMetadata,
  HeaderSet,
} from './grid-data-source';
import type { DataGridProviderDataGridDataSourceKeyMap as KeyMap } from './grid-key-map';

export type ProvidedAxis = 'row' | 'column' | 'rowEnd' | 'columnEnd';

/** What an item covers, as far as it lies in a block. */
function clip(first: number, extent: number, start: number, count: number): GridExtent {
  // Ends are exclusive. An item at 3 with extent 4 in a block from 5 with count 10 ends at 7, so 2
  // of it lie in the block, with more before and none after.
  const [end, blockEnd] = [first + extent, start + count];
  return {
    extent: Math.min(end, blockEnd) - Math.max(first, start),
    more: { before: first < start, after: end > blockEnd },
  };
}

const SINGLE: GridExtent = { extent: 1, more: { before: false, after: false } };

/** Where each item of a block lies, so that nobody has to search for it. The first one at a place counts. */
class Places<T> {
  readonly #items: T[][] = [];

  /**
   * Both ranges exclude their end, and one whose end is not above its start files nothing.
   */
  add(item: T, rows: [from: number, to: number], columns: [from: number, to: number]): void {
    for (let row = rows[0]; row < rows[1]; row++) {
      this.#items[row] ??= [];
      for (let column = columns[0]; column < columns[1]; column++) this.#items[row][column] ??= item;
    }
  }

  get(row: number, column: number): T | undefined {
    return this.#items[row]?.[column];
  }
}

/**
 * Gives the part of an item that lies in a block, counted from the block's start. With start 40
 * and count 20, an item at 38 with extent 5 gives 0 to 3. One at 30 with extent 5 gives 0 to -5,
 * over which the loops in Places do not run.
 */
const within = (start: number, first: number, extent: number, count: number): [number, number] => [
  Math.max(first - start, 0),
  Math.min(first + extent - start, count),
];

/** The body of a block that a data grid provider gave. */
export class DataGridProviderCellSet implements CellSet {
  readonly #places = new Places<DataGridBodyItem>();

  constructor(
    private readonly block: DataGridFetchResult,
    private readonly keys: Record<GridAxis, KeyMap>,
  ) {
    const { rowOffset, rowCount, columnOffset, columnCount } = block;
    for (const item of block.results.databody ?? []) {
      this.#places.add(
        item,
        within(rowOffset, item.rowIndex, item.rowExtent, rowCount),
        within(columnOffset, item.columnIndex, item.columnExtent, columnCount),
      );
    }
  }

  getData(indexes: GridIndexes): GridCell | null {
    return this.#find(indexes)?.data ?? null;
  }

  /**
   * The key maps make up a key for a position that has none and keep it, so reading metadata can
   * add to them.
   */
  getMetadata(indexes: GridIndexes): { keys: GridKeys; metadata: object } {
    const { row, column } = this.keys;
    const keys = { row: row.getAt(indexes.row), column: column.getAt(indexes.column) };
    return { keys, metadata: this.#find(indexes)?.metadata ?? {} };
  }

  getStart(axis: GridAxis): number {
    return this.block[`${axis}Offset`];
  }

  getCount(axis: GridAxis): number {
    return this.block[`${axis}Count`];
  }

  getExtent(indexes: GridIndexes): Record<GridAxis, GridExtent> {
    const item = this.#find(indexes);
    // A place that no item covers counts as one plain cell, so the grid can still lay it out.
    if (!item) return { row: SINGLE, column: SINGLE };
    const { rowOffset, rowCount, columnOffset, columnCount } = this.block;
    return {
      row: clip(item.rowIndex, item.rowExtent, rowOffset, rowCount),
      column: clip(item.columnIndex, item.columnExtent, columnOffset, columnCount),
    };
  }

  #find({ row, column }: GridIndexes): DataGridBodyItem | undefined {
    return this.#places.get(row - this.block.rowOffset, column - this.block.columnOffset);
  }
}

/** The headers on one side of such a block. */
export class DataGridProviderHeaderSet implements HeaderSet {
  readonly #places = new Places<DataGridHeaderItem>();
  readonly #labels: DataGridLabelItem[];
  readonly #start: number;
  readonly #count: number;
  readonly #levelCount: number;

  constructor(
    { results, ...block }: DataGridFetchResult,
    axis: ProvidedAxis,
    private readonly keys: KeyMap,
  ) {
    // The start and end headers of a side run along the same axis, so "rowEnd" takes its offset
    // and count from the rows.
    const along = axis.startsWith('row') ? 'row' : 'column';
    this.#start = block[`${along}Offset`];
    this.#count = block[`${along}Count`];
    this.#labels = results[`${axis}HeaderLabel`] ?? [];
    const items = results[`${axis}Header`] ?? [];
    // The deepest end of the headers decides: one at level 1 with depth 1 gives 1 + 1 = 2 levels.
    // Without headers the zero keeps it at 1.
    this.#levelCount = 1 + Math.max(0, ...items.map(({ level, depth }) => level + depth - 1));
    for (const item of items) {
      const { index, extent, level, depth } = item;
      // Levels are filed as they are, since a block cuts headers along its axis but not across
      // levels.
      this.#places.add(item, within(this.#start, index, extent, this.#count), [level, level + depth]);
    }
  }

  getData(index: number, level = 0): unknown {
    return this.#find(index, level)?.data ?? null;
  }

  getMetadata(index: number, level = 0): HeaderMetadata {
    const item = this.#find(index, level);
    const { sortDirection } = item?.metadata ?? {};
    // The key is asked for with the item's own first index and level, so that each position under
    // a spanning header gives the same key. A place without an item is treated as a header of
    // depth 1.
    const place = item ?? { index, level, depth: 1 };
    return {
      metadata: item?.metadata ?? {},
      key: this.keys.get(place.index, place.level, this.#levelCount, place.depth),
      sortDirection: sortDirection === 'unsorted' ? null : (sortDirection as string | undefined),
    };
  }

  getStart(): number {
    return this.#start;
  }

  getCount(): number {
    return this.#count;
  }

  getLevelCount(): number {
    return this.#levelCount;
  }

  getExtent(index: number, level = 0): GridExtent {
    const item = this.#find(index, level);
    return item ? clip(item.index, item.extent, this.#start, this.#count) : SINGLE;
  }

  /**
   * Unlike getExtent, this is not cut to the block: a header at 3 with extent 4 gives 3 to 7 even
   * where the block starts at 5.
   */
  getSpan(position: number, level = 0): { start: number; end: number } {
    const { index, extent } = this.#find(position, level) ?? { index: position, extent: 1 };
    return { start: index, end: index + extent };
  }

  getDepth(index: number, level = 0): number {
    return this.#find(index, level)?.depth ?? 1;
  }

  /** The provider lists them from the innermost level. */
  getLabel(level: number): GridLabel | null {
    // With two levels, level 0 reads the label at 1 and level 1 the one at 0.
    return this.#labels[this.#levelCount - 1 - level] ?? null;
  }

  #find(index: number, level: number): DataGridHeaderItem | undefined {
    return this.#places.get(index - this.#start, level);
  }
}
