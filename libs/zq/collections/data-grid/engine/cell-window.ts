import { KeyUtils } from 'zqs/zqcore-base';
import type { CellSet, GridAxis } from 'zqs/zqgriddatasource';
import ZqMap from 'zqs/zqmap';
import type { GridCell, GridColumn, GridRow } from './grid-items';
import { EMPTY_SPAN, type Span } from './spans';

/** Puts into the page what the window holds. */
export interface CellPainter {
  /** @param next what the row goes before */
  addRow(row: GridRow, next: HTMLElement | null): void;
  /**
   * Has a field tell of what users have typed there, before its row or cell leaves the page and stays in the data. After a
   * refresh nobody knows that: another row may have its place, and would get the text.
   */
  takeEntry(part: HTMLElement): void;
  removeRow(row: GridRow): void;
  /** Brings a row to where its index says. */
  placeRow(row: GridRow): void;
  makeCell(set: CellSet, place: Pick<GridCell, 'row' | 'column' | 'rowExtent' | 'columnExtent'>): GridCell;
  /** Takes in what a set says of a cell that may have changed. True when it was painted anew. */
  updateCell(cell: GridCell, set: CellSet): boolean;
  removeCell(cell: GridCell): void;
  /** Brings a cell to where its column says, with the size of all that it covers. */
  placeCell(cell: GridCell): void;
}

const SINGLE = { extent: 1, more: { before: false, after: false } };

/** The rows and columns of a grid that are in the page, and which cell covers which place. */
export class CellWindow {
  rows: GridRow[] = [];
  columns: GridColumn[] = [];
  /** Cells that cover more than one place. Most grids have none. */
  readonly #spanning = new Set<GridCell>();
  /** Rows that have left their place, and may come back at another one at once. Until then they stay in sight. */
  readonly aside = new Set<GridRow>();

  constructor(private readonly painter: CellPainter) {}

  getSpan(axis: GridAxis): Span {
    const items: { index: number }[] = axis === 'row' ? this.rows : this.columns;
    return items.length === 0 ? EMPTY_SPAN : { start: items[0].index, end: items[0].index + items.length };
  }

  /** The end of the rows that are in sight, also of those without a place. */
  getEndOfRows(): number {
    return Math.max(0, ...[...this.rows.slice(-1), ...this.aside].map(({ index }) => index + 1));
  }

  getRow(index: number): GridRow | undefined {
    return this.rows[index - this.rows[0]?.index];
  }

  getColumn(index: number): GridColumn | undefined {
    return this.columns[index - this.columns[0]?.index];
  }

  /** The cell that covers a place. */
  getCell(row: number, column: number): GridCell | undefined {
    return this.getRow(row)?.cells[column - this.columns[0]?.index];
  }

  /** Whether a row stays at its place when a block takes that of all that is there. */
  isKept({ index, key }: GridRow, set: CellSet): boolean {
    return isWithin(set, 'row', index) && KeyUtils.equals(readKey(set, 'row', index), key);
  }

  /** Each cell once, row by row. */
  *getCells(): Generator<GridCell> {
    for (const row of this.rows) {
      for (const [i, cell] of row.cells.entries()) {
        if (cell?.row === row && cell.column === this.columns[i]) yield cell;
      }
    }
  }

  /** The cells that cover more than one place. */
  getSpanning(): Iterable<GridCell> {
    return this.#spanning;
  }

  hasSpanning(): boolean {
    return this.#spanning.size > 0;
  }

  findRow(key: unknown): GridRow | undefined {
    return key == null ? undefined : this.rows.find((row) => KeyUtils.equals(row.key, key));
  }

  findColumn(key: unknown): GridColumn | undefined {
    return key == null ? undefined : this.columns.find((column) => KeyUtils.equals(column.key, key));
  }

  /** Takes in a block that adjoins what is there. Gives the new cells. */
  add(set: CellSet): GridCell[] {
    const rows = makeItems(set, 'row');
    const columns = makeItems(set, 'column').filter(({ index }) => !this.getColumn(index));
    const isBefore = columns[0]?.index < this.columns[0]?.index;
    if (isBefore) this.columns.unshift(...columns);
    else this.columns.push(...columns);
    if (isBefore) for (const row of this.rows) row.cells.unshift(...new Array(columns.length));
    const made: GridCell[] = [];
    const newRows = rows.filter(({ index }) => !this.getRow(index)).map(toRow);
    const isAbove = newRows[0]?.index < this.rows[0]?.index;
    const next = (isAbove && this.rows[0]?.element) || null;
    if (isAbove) this.rows.unshift(...newRows);
    else this.rows.push(...newRows);
    for (const { index } of rows) this.#fillRow(this.getRow(index) as GridRow, set, made);
    for (const row of newRows) this.painter.addRow(row, next);
    return made;
  }

  /**
   * Puts a block in the place of all that is there. Rows and cells that are the same stay, with the focus and whatever
   * else they have. Gives the cells that are new or painted anew.
   */
  replace(set: CellSet): GridCell[] {
    for (const cell of this.#spanning) this.#uncover(cell);
    this.#spanning.clear();
    // Several rows may have the same key, and those that are still to be read have none.
    const old = new Set([...this.rows, ...this.aside]);
    const known = new ZqMap([...old].map((row) => [row.key, row]));
    const unused = new Set(old);
    this.aside.clear();
    const oldColumns = this.columns;
    this.columns = makeItems(set, 'column');
    const places = this.columns.map(({ key }, i) =>
      KeyUtils.equals(oldColumns[i]?.key, key)
        ? i
        : oldColumns.findIndex((column) => KeyUtils.equals(column.key, key)),
    );
    const made: GridCell[] = [];
    const rows = makeItems(set, 'row').map((item) => {
      const row = item.key == null ? undefined : known.get(item.key);
      if (!row || !unused.delete(row)) return toRow(item);
      row.index = item.index;
      return row;
    });
    for (const row of unused) this.painter.removeRow(row);
    this.rows = rows;
    const oldCells = rows.map(({ cells }) => cells);
    // All of them first, since a cell may reach down into the next rows.
    for (const row of rows) row.cells = [];
    for (const [i, row] of rows.entries()) {
      const own = oldCells[i];
      this.#fillRow(row, set, made, (offset) => own[places[offset]]);
      const stays = new Set(row.cells);
      for (const cell of own) if (cell && !stays.has(cell)) this.painter.removeCell(cell);
    }
    this.#orderRows(old);
    return made;
  }

  /** Takes in what a set says of rows that are there already. Gives the cells that are painted anew. */
  update(set: CellSet): GridCell[] {
    return this.rows.flatMap((row) => this.#updateRow(row, set));
  }

  /**
   * Makes room for a row. Its cells come with the next block, or from the set, unless it has moved. Gives the cells that
   * are new or painted anew.
   */
  insertRow(index: number, key: unknown, set: CellSet | null): GridCell[] {
    const offset = index - this.rows[0].index;
    for (const row of this.rows.slice(offset)) this.#moveRow(row, 1);
    const moved = this.findAside(key);
    if (moved) {
      this.aside.delete(moved);
      moved.index = index;
      this.rows.splice(offset, 0, moved);
      this.#orderRows(new Set(this.rows));
      return set ? this.#updateRow(moved, set) : [];
    }
    const row = toRow({ index, key });
    const next = this.rows[offset]?.element ?? null;
    const made: GridCell[] = [];
    this.rows.splice(offset, 0, row);
    if (set) this.#fillRow(row, set, made);
    this.painter.addRow(row, next);
    return made;
  }

  /** @param isMove whether the row comes back at once. It stays as it is until then. */
  removeRow(index: number, isMove: boolean): void {
    const offset = index - this.rows[0].index;
    const [row] = this.rows.splice(offset, 1);
    for (const cell of this.#spanning) {
      if (!row.cells.includes(cell)) continue;
      cell.rowExtent--;
      if (cell.row === row && cell.rowExtent > 0) this.#startIn(cell, this.rows[offset]);
      else if (cell.rowExtent === 0) this.#spanning.delete(cell);
    }
    if (isMove && this.#spanning.size === 0) this.aside.add(row);
    else this.painter.removeRow(row);
    for (const each of this.rows.slice(offset)) this.#moveRow(each, -1);
    for (const cell of this.#spanning) this.painter.placeCell(cell);
  }

  /**
   * Takes all rows from their places.
   * @param count by how many rows they are to stand elsewhere in sight
   */
  setAside(count: number): void {
    for (const cell of this.#spanning) this.#uncover(cell);
    this.#spanning.clear();
    for (const row of this.rows) this.aside.add(row);
    this.rows = [];
    for (const row of this.aside) this.#moveRow(row, count);
  }

  findAside(key: unknown): GridRow | undefined {
    return key == null ? undefined : [...this.aside].find((row) => KeyUtils.equals(row.key, key));
  }

  /** Follows rows that have come or gone before those in the page. */
  shiftRows(count: number): void {
    for (const row of this.rows) this.#moveRow(row, count);
  }

  placeAll(): void {
    this.placeRows();
    for (const cell of this.getCells()) this.painter.placeCell(cell);
  }

  placeRows(): void {
    for (const row of this.rows) this.painter.placeRow(row);
    for (const cell of this.#spanning) this.painter.placeCell(cell);
  }

  trimRows(keep: Span): void {
    const isKept = ({ index }: GridRow) => index >= keep.start && index < keep.end;
    const removed = this.rows.filter((row) => !isKept(row));
    if (removed.length === 0) return;
    this.rows = this.rows.filter(isKept);
    for (const cell of this.#spanning) {
      const end = Math.min(cell.row.index + cell.rowExtent, keep.end);
      const start = Math.max(cell.row.index, keep.start);
      if (start >= end) this.#spanning.delete(cell);
      else if (end - start < cell.rowExtent) {
        cell.rowExtent = end - start;
        this.#startIn(cell, this.getRow(start) as GridRow);
        this.painter.placeCell(cell);
      }
    }
    for (const row of removed) {
      this.painter.takeEntry(row.element);
      this.painter.removeRow(row);
    }
  }

  trimColumns(keep: Span): void {
    const isKept = ({ index }: GridColumn) => index >= keep.start && index < keep.end;
    const old = this.columns;
    this.columns = old.filter(isKept);
    if (this.columns.length === old.length) return;
    const offset = old.indexOf(this.columns[0]);
    for (const cell of this.#spanning) {
      const end = Math.min(cell.column.index + cell.columnExtent, keep.end);
      const start = Math.max(cell.column.index, keep.start);
      if (start >= end || end - start === cell.columnExtent) continue;
      cell.columnExtent = end - start;
      cell.column = this.getColumn(start) as GridColumn;
      this.painter.placeCell(cell);
    }
    for (const row of this.rows) {
      const cells = row.cells.slice(offset, offset + this.columns.length);
      for (const cell of row.cells) {
        if (cell?.row !== row || isKept(cell.column)) continue;
        this.#spanning.delete(cell);
        this.painter.takeEntry(cell.element);
        this.painter.removeCell(cell);
      }
      row.cells = cells;
    }
  }

  clear(): void {
    for (const row of [...this.rows, ...this.aside]) this.painter.removeRow(row);
    this.aside.clear();
    this.#spanning.clear();
    this.rows = [];
    this.columns = [];
  }

  #updateRow(row: GridRow, set: CellSet): GridCell[] {
    if (!isWithin(set, 'row', row.index)) return [];
    row.key = readKey(set, 'row', row.index) ?? row.key;
    return row.cells.filter((cell) => cell && isIn(set, cell) && this.painter.updateCell(cell, set));
  }

  #moveRow(row: GridRow, count: number): void {
    row.index += count;
    this.painter.placeRow(row);
  }

  /** @param find gives the cell that may go on at a place of the window */
  #fillRow(
    row: GridRow,
    set: CellSet,
    made: GridCell[],
    find?: (offset: number) => GridCell | undefined,
  ): void {
    for (const [offset, column] of this.columns.entries()) {
      if (row.cells[offset] || !isWithin(set, 'column', column.index)) continue;
      const extents = set.getExtent?.({ row: row.index, column: column.index });
      const { row: down = SINGLE, column: across = SINGLE } = extents ?? {};
      const [rowExtent, columnExtent] = [down.extent, across.extent];
      const old = find?.(offset);
      if (old) {
        Object.assign(old, { column, rowExtent, columnExtent });
        if (this.painter.updateCell(old, set)) made.push(old);
        this.#cover(old, row, offset, rowExtent, columnExtent);
        continue;
      }
      if (extents && this.#join(row, offset, down, across)) continue;
      const cell = this.painter.makeCell(set, { row, column, rowExtent, columnExtent });
      made.push(cell);
      this.#cover(cell, row, offset, rowExtent, columnExtent);
    }
  }

  /** Lets a cell of a block before this one go on, which it is a part of. */
  #join(row: GridRow, offset: number, down: typeof SINGLE, across: typeof SINGLE): boolean {
    const above = down.more.before ? this.getRow(row.index - 1)?.cells[offset] : undefined;
    const below = down.more.after ? this.getRow(row.index + down.extent)?.cells[offset] : undefined;
    const before = across.more.before ? row.cells[offset - 1] : undefined;
    const after = across.more.after ? row.cells[offset + across.extent] : undefined;
    const cell = above ?? below ?? before ?? after;
    if (!cell) return false;
    const [first, column] = [
      cell === below ? row : cell.row,
      cell === after ? this.columns[offset] : cell.column,
    ];
    if (cell === above || cell === below) cell.rowExtent += down.extent;
    else cell.columnExtent += across.extent;
    cell.column = column;
    this.#startIn(cell, first);
    this.#cover(cell, row, offset, down.extent, across.extent);
    return true;
  }

  #cover(cell: GridCell, row: GridRow, offset: number, rowExtent: number, columnExtent: number): void {
    for (let i = 0; i < rowExtent; i++) {
      const covered = this.getRow(row.index + i);
      for (let j = 0; covered && j < columnExtent && offset + j < this.columns.length; j++) {
        covered.cells[offset + j] = cell;
      }
    }
    if (rowExtent * columnExtent > 1 || cell.rowExtent * cell.columnExtent > 1) this.#spanning.add(cell);
    this.painter.placeCell(cell);
  }

  #startIn(cell: GridCell, row: GridRow): void {
    if (cell.row === row) return;
    cell.row = row;
    row.element.append(cell.element);
  }

  /** Leaves a spanning cell at its first place alone, from where it may go on with another size. */
  #uncover(cell: GridCell): void {
    for (const row of this.rows) {
      row.cells.forEach((each, i) => {
        const isFirst = row === cell.row && this.columns[i] === cell.column;
        if (each === cell && !isFirst) row.cells[i] = undefined as never;
      });
    }
  }

  /**
   * Moves as few elements as possible, since one that moves loses the focus and its place when scrolled. The row with the
   * focus stays, and the others go around it.
   */
  #orderRows(old: Set<GridRow>): void {
    const { rows } = this;
    const put = (row: GridRow, isInOrder: boolean, next: Element | null) => {
      if (!old.has(row)) this.painter.addRow(row, next as HTMLElement | null);
      else {
        this.painter.placeRow(row);
        if (!isInOrder) row.element.parentElement?.insertBefore(row.element, next);
      }
    };
    const focused = rows.findIndex((row) => old.has(row) && row.element.matches(':focus-within'));
    const fixed = focused < 0 ? rows.length - 1 : focused;
    for (let i = fixed; i >= 0; i--) {
      const next = i < fixed ? rows[i + 1].element : null;
      put(rows[i], !next || isBefore(rows[i].element, next), next);
    }
    for (let i = fixed + 1; i < rows.length; i++) {
      const previous = rows[i - 1].element;
      put(rows[i], isBefore(previous, rows[i].element), previous.nextElementSibling);
    }
  }
}

function isBefore(element: Element, other: Element): boolean {
  return Boolean(element.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING);
}

function isWithin(set: CellSet, axis: GridAxis, index: number): boolean {
  const start = set.getStart(axis);
  return index >= start && index < start + set.getCount(axis);
}

function isIn(set: CellSet, { row, column }: GridCell): boolean {
  return isWithin(set, 'row', row.index) && isWithin(set, 'column', column.index);
}

/** The rows or columns of a set with their keys. */
function makeItems(set: CellSet, axis: GridAxis): { index: number; key: unknown }[] {
  const start = set.getStart(axis);
  return Array.from({ length: set.getCount(axis) }, (_, i) => ({
    index: start + i,
    key: readKey(set, axis, start + i),
  }));
}

/** Without a cell in it, a set doesn't know the key of a row or column. */
function readKey(set: CellSet, axis: GridAxis, index: number): unknown {
  if (set.getCount(axis === 'row' ? 'column' : 'row') === 0) return null;
  const first = { row: set.getStart('row'), column: set.getStart('column') };
  return set.getMetadata({ ...first, [axis]: index })?.keys[axis] ?? null;
}

function toRow({ index, key }: { index: number; key: unknown }): GridRow {
  const element = document.createElement('div');
  return { index, key, element, cells: [] };
}
