// Lets fingers drag, too.
import 'zqdnd';
import type { TableRow } from '../rows/row-list';
import type { Table } from '../table';
import type { RowDragOptions } from '../table-options';
import { callPage, hasType, toTypes } from './drag-callbacks';

const SOURCE_CLASS = 'zq-table-drag-source';
const BEFORE_CLASS = 'zq-table-drop-before';
const AFTER_CLASS = 'zq-table-drop-after';
/** More rows than these make no better picture. */
const ROWS_IN_PICTURE = 5;

/** Lets the user drag the selected rows elsewhere, and drop rows among those that are there. */
export class RowDrag {
  /**
   * Filled by #start only once the page has let the drag begin, and emptied by #end. While it is
   * empty, drag events are not passed on to the page.
   */
  #dragged: TableRow[] = [];
  #picture?: HTMLElement;
  /** Where a drop would land now. */
  #drop?: { index: number; marked: Element };

  constructor(private readonly table: Table) {
    const { element, structure } = table;
    const { scroller } = structure;
    element.addEventListener('dragstart', (event) => this.#start(event));
    element.addEventListener('drag', (event) => {
      if (this.#dragged.length > 0) callPage(table, this.#getDragOptions(), 'drag', event);
    });
    // Also where it has no rows.
    scroller.addEventListener('dragenter', (event) => this.#dragOver('dragEnter', event));
    scroller.addEventListener('dragover', (event) => this.#dragOver('dragOver', event));
    scroller.addEventListener('dragleave', (event) => this.#leave(event));
    scroller.addEventListener('drop', (event) => this.#dropRows(event));
  }

  /** A selected row can be dragged. */
  dress(element: HTMLElement, isSelected: boolean): void {
    const canDrag = isSelected && this.#getDragOptions() !== undefined;
    if (canDrag === element.draggable) return;
    element.draggable = canDrag;
    element.classList.toggle('zq-draggable', canDrag);
  }

  /** Takes in that the page has changed what can be dragged. */
  refresh(): void {
    const { rows, selection } = this.table;
    for (const row of rows.made()) this.dress(row.made, selection.isSelected(row));
  }

  /**
   * The short form 'rows' gives empty options: rows can be dragged, but carry no data types and
   * have no callbacks. Null becomes undefined, since dress() compares with that alone.
   */
  #getDragOptions(): RowDragOptions | undefined {
    const drag = this.table.getDnd()?.drag;
    return drag === 'rows' ? {} : (drag?.rows ?? undefined);
  }

  #start(event: DragEvent): void {
    const { rows, selection, feed } = this.table;
    const pressed = rows.find(event.target as Node);
    const options = this.#getDragOptions();
    const { dataTransfer } = event;
    // A link, an image or selected text within a cell can be dragged as well. Its event has
    // another target than the row, and is left to the browser.
    if (!pressed || event.target !== pressed.element || !options || !dataTransfer) return;
    const dragged = selection.getSelectedRows();
    const start = feed.getStartIndex();
    const records = dragged.map((row) => {
      const { key, data, metadata } = row;
      // The index counts from the start of the feed: with a start of 20, the third row here gets 2
      // + 20 = 22.
      return { key, data, metadata, index: rows.indexOf(row) + start };
    });
    // Browsers let data be written only during dragstart. Each type gets the same JSON, and it is
    // there before the page is called, which can still replace it.
    for (const type of toTypes(options.dataTypes)) dataTransfer.setData(type, JSON.stringify(records));
    this.#picture = this.#makePicture(dragged);
    const { left, top } = pressed.element.getBoundingClientRect();
    // Keeps the pointer where it pressed: at (100, 215) on a row whose corner is at (40, 200), the
    // picture is held at (60, 15).
    dataTransfer.setDragImage(this.#picture, event.clientX - left, event.clientY - top);
    // A callback may refuse by returning false, which leaves the native event as it was, so the
    // event is cancelled here in either case.
    if (callPage(this.table, options, 'dragStart', event, { rows: records })) {
      event.preventDefault();
      this.#picture.remove();
      return;
    }
    this.#dragged = dragged;
    // The row itself hears of the end even when it is no longer in the table.
    pressed.element.addEventListener('dragend', (end) => this.#end(end), { once: true });
    // The browser takes the picture after this event.
    requestAnimationFrame(() => this.#mark(true));
  }

  #end(event: DragEvent): void {
    this.#picture?.remove();
    this.#hide();
    if (this.#dragged.length === 0) return;
    // Needs the list that the next line empties. The page is told last, when no trace of the drag
    // is left.
    this.#mark(false);
    this.#dragged = [];
    callPage(this.table, this.#getDragOptions(), 'dragEnd', event);
  }

  #mark(isDragged: boolean): void {
    // If the drag ends before the frame that #start has asked for, the list is empty by then and
    // no row stays marked.
    for (const { made } of this.#dragged) made?.classList.toggle(SOURCE_CLASS, isDragged);
  }

  /** The texts of the rows. A copy of their components would come to life. */
  #makePicture(rows: TableRow[]): HTMLElement {
    const { element, structure, rendering } = this.table;
    const picture = document.createElement('div');
    picture.className = 'zq-table-drag-picture zq-floating';
    picture.style.setProperty('--zq-table-columns', element.style.getPropertyValue('--zq-table-columns'));
    // Of seven dragged rows five are drawn, though the records hold all seven.
    for (const row of rows.slice(0, ROWS_IN_PICTURE)) {
      const line = document.createElement('div');
      const texts = rendering.getCells(row.element).map((cell) => cell.textContent?.trim() ?? '');
      // Empty cells leave no gap: "Oslo", "" and "12" become "Oslo · 12".
      line.textContent = texts.filter(Boolean).join(' · ');
      picture.append(line);
    }
    structure.container.append(picture);
    return picture;
  }

  #dragOver(name: 'dragEnter' | 'dragOver', event: DragEvent): void {
    const options = this.table.getDnd()?.drop?.rows;
    if (!options) return;
    const { index, marked, isBefore } = this.#findDrop(event);
    // The header and footer are ruled out first, so the page isn't asked about them.
    if (this.#isBesideRows(event) || !this.#accepts(name, index, event)) {
      this.#hide();
      return;
    }
    // Browsers allow a drop only where this event is cancelled, each time anew, so it must come
    // before the return for an unchanged place.
    event.preventDefault();
    // The index alone doesn't tell the place of the line: 3 is both below the row at 2 and above
    // the row at 3.
    if (this.#drop?.index === index && this.#drop.marked === marked) return;
    this.#hide();
    marked.classList.add(isBefore ? BEFORE_CLASS : AFTER_CLASS);
    this.#drop = { index, marked };
  }

  #accepts(name: string, rowIndex: number, event: DragEvent): boolean {
    const options = this.table.getDnd()?.drop?.rows;
    // The page is called first, so it hears of the event even when the types alone would do.
    // Either answer is enough.
    return callPage(this.table, options, name, event, { rowIndex }) || hasType(event, options?.dataTypes);
  }

  /** Header and footer take no rows. */
  #isBesideRows({ target }: DragEvent): boolean {
    const { header, footer } = this.table.structure;
    return header.contains(target as Node) || footer.contains(target as Node);
  }

  /** Below the rows a drop comes to stand behind the last one. */
  #findDrop({ target, clientY }: DragEvent): { index: number; marked: Element; isBefore: boolean } {
    const { rows, structure } = this.table;
    const hovered = rows.find(target as Node);
    const row = hovered ?? rows.at(rows.size - 1);
    if (!row) return { index: 0, marked: structure.rest.rows[0] ?? structure.rest, isBefore: true };
    const { top, height } = row.element.getBoundingClientRect();
    const isBefore = hovered !== undefined && clientY <= top + height / 2;
    // For the row at 2 with top 100 and height 40, a pointer at 120 gives index 2, and one at 121
    // gives 3. Below five rows it is 5.
    return { index: rows.indexOf(row) + (isBefore ? 0 : 1), marked: row.element, isBefore };
  }

  #leave(event: DragEvent): void {
    const options = this.table.getDnd()?.drop?.rows;
    if (!options) return;
    if (!this.#isBesideRows(event)) {
      // Prefers the place last shown. There is none if the drop was refused, so it is then worked
      // out from the event.
      const { index } = this.#drop ?? this.#findDrop(event);
      callPage(this.table, options, 'dragLeave', event, { rowIndex: index });
    }
    // This event also comes when the pointer passes from one cell to the next. The line goes only
    // when the scroller is left, or when nothing is named as entered.
    if (!this.table.structure.scroller.contains(event.relatedTarget as Node | null)) this.#hide();
  }

  #dropRows(event: DragEvent): void {
    const options = this.table.getDnd()?.drop?.rows;
    // Taken before #hide() clears it. The rows land where the line was last shown, not where this
    // event would put them, and nowhere if the last place was refused.
    const drop = this.#drop;
    this.#hide();
    if (!drop || !this.#accepts('dragOver', drop.index, event)) return;
    event.preventDefault();
    callPage(this.table, options, 'drop', event, { rowIndex: drop.index });
  }

  #hide(): void {
    this.#drop?.marked.classList.remove(BEFORE_CLASS, AFTER_CLASS);
    this.#drop = undefined;
  }
}
