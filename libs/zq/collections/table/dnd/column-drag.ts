/*
 * Handles drags over a table's header: selected columns are moved within the table, and drags from
 * elsewhere are offered to the page's callbacks. A filled `#dragged` marks a drag as the table's
 * own, which decides at each later event whether the page is asked. While the pointer moves,
 * `#drop` holds the last accepted place and a class on that header shows it; the drop acts on this
 * place alone. The end of a drag clears both and takes the marks off the cells.
 */
import { DomUtils } from 'zqs/zqdomutils';
import { isForText } from 'zqs/zqpointerdrag';
import { hashText } from '../columns/cell-ids';
import type { Table } from '../table';
import type { DropTargetOptions } from '../table-options';
import { callPage, hasType } from './drag-callbacks';

const SOURCE_CLASS = 'zq-table-drag-source';
const BEFORE_CLASS = 'zq-table-column-drop-before';
const AFTER_CLASS = 'zq-table-column-drop-after';
/** Begins what a drag carries that only changes the order of columns. */
const REORDER_KEY = 'zq-table-columns';

/** Lets the user drag the headers of selected columns to another place, and drop columns from elsewhere. */
export class ColumnDrag {
  /** The columns of this table that are being dragged. What the drag itself carries may come from anywhere. */
  #dragged: number[] = [];
  #drop?: { columnIndex: number; isBefore: boolean };

  constructor(private readonly table: Table) {
    // The listeners sit on the header as a whole, so they go on working when its cells are made
    // anew.
    const { header } = table.structure;
    header.addEventListener('dragstart', (event) => this.#start(event));
    header.addEventListener('dragenter', (event) => this.#dragOver('dragEnter', event));
    header.addEventListener('dragover', (event) => this.#dragOver('dragOver', event));
    header.addEventListener('dragleave', (event) => this.#leave(event));
    header.addEventListener('drop', (event) => this.#dropColumns(event));
  }

  /** A column can be dragged while it is selected. */
  showDraggable(): void {
    // When reordering is off, the empty selection makes the loop take `draggable` away from
    // headers that still have it.
    const selected = this.#canReorder() ? this.table.selection.getSelectedColumns() : [];
    this.table.columns.all.forEach((_, i) => {
      const cell = this.table.header.getHeaderCell(i);
      const canDrag = selected.includes(i);
      if (!cell || cell.draggable === canDrag) return;
      cell.draggable = canDrag;
      cell.classList.toggle('zq-draggable', canDrag);
    });
  }

  #canReorder(): boolean {
    return this.table.getDnd()?.reorder?.columns === 'enabled';
  }

  #getDropOptions(): DropTargetOptions<{ columnIndex: number }> | null | undefined {
    return this.table.getDnd()?.drop?.columns;
  }

  #start(event: DragEvent): void {
    const { selection, columnResize, editing, id } = this.table;
    if (!this.#canReorder() || columnResize.isOn() || editing.isPending()) return;
    if (isForText(event.target as Node)) return;
    this.#dragged = selection.getSelectedColumns();
    // Columns 1 and 3 end the text with "1-3", after the key and the hash of the table's id.
    event.dataTransfer?.setData('Text', `${REORDER_KEY}:${hashText(id)}:${this.#dragged.join('-')}`);
    event.target?.addEventListener('dragend', () => this.#end(), { once: true });
    // The browser takes its picture of the header after this event.
    requestAnimationFrame(() => this.#mark(true));
  }

  #end(): void {
    this.#hide();
    // The marks have to go before the list is emptied, since `#mark` finds the cells through it.
    this.#mark(false);
    this.#dragged = [];
  }

  #mark(isDragged: boolean): void {
    const { header, rows, rendering } = this.table;
    const cells = Array.from(rows.made(), ({ made }) => rendering.getCells(made));
    for (const i of this.#dragged) {
      header.getHeaderCell(i)?.classList.toggle(SOURCE_CLASS, isDragged);
      for (const row of cells) row[i]?.classList.toggle(SOURCE_CLASS, isDragged);
    }
  }

  #dragOver(name: 'dragEnter' | 'dragOver', event: DragEvent): void {
    const { columnIndex } = this.table.pointer.locate(event.target as Node);
    if (columnIndex < 0 || !this.#accepts(name, columnIndex, event)) {
      this.#hide();
      return;
    }
    // Tells the browser that a drop is possible here; without it, no drop event would follow.
    event.preventDefault();
    // Has to run before `#drop` is replaced, or the header marked last would keep its class.
    this.#hide();
    const isBefore = this.#isBefore(columnIndex, event);
    this.#drop = { columnIndex, isBefore };
    // Beside a column that is being dragged, nothing would move.
    if (this.#dragged.includes(columnIndex + (isBefore ? -1 : 1))) return;
    this.table.layout.measureLines();
    this.table.header.getHeaderCell(columnIndex)?.classList.add(isBefore ? BEFORE_CLASS : AFTER_CLASS);
  }

  /**
   * For the table's own drag, every column is accepted except those being dragged, and the page
   * isn't asked. For others, drop options are needed, and then either the callback or a fitting
   * data type is enough.
   */
  #accepts(name: string, columnIndex: number, event: DragEvent): boolean {
    if (this.#dragged.length > 0) return !this.#dragged.includes(columnIndex);
    const options = this.#getDropOptions();
    if (!options) return false;
    return callPage(this.table, options, name, event, { columnIndex }) || hasType(event, options.dataTypes);
  }

  /**
   * A header from 100 to 180 has its middle at 140. A pointer at 130 means before it when reading
   * from left to right, and after it from right to left.
   */
  #isBefore(columnIndex: number, { clientX }: DragEvent): boolean {
    const box = this.table.header.getHeaderCell(columnIndex)?.getBoundingClientRect();
    const isAtLeft = box !== undefined && clientX <= box.left + box.width / 2;
    return isAtLeft !== (DomUtils.getReadingDirection() === 'rtl');
  }

  #leave(event: DragEvent): void {
    const { header } = this.table.structure;
    const columnIndex =
      this.#drop?.columnIndex ?? this.table.pointer.locate(event.target as Node).columnIndex;
    if (columnIndex >= 0 && this.#dragged.length === 0) {
      callPage(this.table, this.#getDropOptions(), 'dragLeave', event, { columnIndex });
    }
    // The event also comes when the pointer passes between elements inside the header, and then
    // the mark stays. Outside the window `relatedTarget` is null, which counts as having left.
    if (!header.contains(event.relatedTarget as Node | null)) this.#hide();
  }

  #dropColumns(event: DragEvent): void {
    // Read first, because `#hide` clears the field.
    const drop = this.#drop;
    this.#hide();
    if (!drop) return;
    event.preventDefault();
    const { columnIndex, isBefore } = drop;
    if (this.#dragged.length === 0) {
      // The page is asked once more at the drop itself, as its answer may have changed since the
      // last move.
      if (!this.#accepts('dragOver', columnIndex, event)) return;
      callPage(this.table, this.#getDropOptions(), 'drop', event, { columnIndex });
      return;
    }
    // Counts places in the order before the move: after column 3 is 4, before it is 3.
    const destination = columnIndex + (isBefore ? 0 : 1);
    if (this.#dragged.includes(destination)) return;
    const dragged = this.#dragged;
    // Ends the drag while the indexes still fit the cells, so the marks come off the right
    // columns. The array in `dragged` survives, as `#end` only puts a new one in the field.
    this.#end();
    this.table.moveColumns(dragged, destination);
  }

  #hide(): void {
    const cell = this.#drop && this.table.header.getHeaderCell(this.#drop.columnIndex);
    cell?.classList.remove(BEFORE_CLASS, AFTER_CLASS);
    this.#drop = undefined;
  }
}
