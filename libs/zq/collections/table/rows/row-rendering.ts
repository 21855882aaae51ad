import { CollectionUtils } from 'zqs/zqcore-base';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { services } from 'zqs/zqservices';
import { onNextTask } from 'zqs/zqtimerutils';
import { hashKey } from '../columns/cell-ids';
import type { Column } from '../columns/column-list';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';
import { getCellData, type RowView } from './contexts';
import type { TableRow } from './row-list';
import { isCustom, type Source } from './templates';

/** What ends a press, and may end what has been entered before it. */
const RELEASING = ['click', 'dragend'];
const CAPTURE = { capture: true };

/** Whether a record still says what it said when the row was shown. */
function isShown({ shown }: TableRow, data: unknown): boolean {
  if (!shown || !CollectionUtils.isPlainObject(data)) return false;
  const names = Object.keys(data);
  return (
    names.length === Object.keys(shown).length &&
    names.every((name) => Object.is(data[name], (shown as typeof data)[name]))
  );
}

/** Makes the elements of rows from their data, and keeps them up to date. */
export class RowRendering {
  /** Renderers and templates may put another element in the place of the one that they get, so it needs a parent. */
  readonly #holder = document.createDocumentFragment();
  #sources?: { row: Source; cells: Source[] };
  /** Rows with news, and the parts of them where these wait until the user is done with a control. */
  readonly #late = new Map<TableRow, Set<Element>>();
  readonly #followPress = () => onNextTask(() => this.catchUp());

  constructor(private readonly table: Table) {}

  /** Takes in that the columns, the templates or the renderer have changed. */
  forget(): void {
    this.#sources = undefined;
  }

  /** Whether rows hold nothing but texts. */
  isPlain(): boolean {
    const { row, cells } = this.#getSources();
    return !isCustom(row) && !cells.some(isCustom);
  }

  /** Gives a row its element. */
  make(row: TableRow, index: number): void {
    this.table.rows.setElement(row, this.#makeElement({ item: row, index, mode: 'navigation' }));
    this.#remember(row);
    this.table.tabStops.takeOut(row);
  }

  /**
   * Shows new data of a row.
   * @param isChanged whether the provider has told of a change, so that also what looks the same is made anew
   */
  update(row: TableRow, { data, metadata }: KeyedItem, index: number, isChanged: boolean): void {
    const isSame = !isChanged && isShown(row, data);
    Object.assign(row, { data, metadata });
    if (isSame) return;
    this.table.rows.changeCount++;
    this.stick(row);
    if (!row.made) return;
    this.table.edges.updateBox(row);
    const { row: rowSource, cells: sources } = this.#getSources();
    if (isCustom(rowSource)) {
      if (this.#isInUse(row, row.element)) this.#wait(row, row.element);
      else this.renew(row, index, 'navigation');
      return;
    }
    const view: RowView = { item: row, index, mode: 'navigation' };
    const cells = this.getCells(row.element);
    this.table.columns.all.forEach((column, i) => {
      if (!isCustom(sources[i])) this.#showText(cells[i], getCellData(row, column));
      else if (this.#isInUse(row, cells[i])) this.#wait(row, cells[i]);
      else this.#replaceCell(cells[i], view, column, i);
    });
    this.#remember(row);
    this.table.tabStops.takeOut(row);
  }

  /** Asks the page anew whether a row is to stay in sight. */
  stick(row: TableRow): void {
    const isSticky = this.table.askRow('rowSticky', row) === 'on';
    this.table.rows.setSticky(row, isSticky);
    row.made?.classList.toggle(TABLE_CLASSES.stickyRow, isSticky);
  }

  /** Shows the news that have waited for the user. */
  catchUp(): void {
    const { rows } = this.table;
    for (const [row, parts] of [...this.#late]) {
      const isThere = rows.get(row.key) === row;
      if (isThere && [...parts].every((part) => this.#isInUse(row, part))) continue;
      this.#late.delete(row);
      if (isThere) this.update(row, row, rows.indexOf(row), true);
    }
    if (this.#late.size > 0) return;
    for (const type of RELEASING) window.removeEventListener(type, this.#followPress, CAPTURE);
  }

  /** Makes the element of a row anew, as when it is to be edited. */
  renew(row: TableRow, index: number, mode: RowView['mode']): void {
    const { element } = row;
    const renewed = this.#makeElement({ item: row, index, mode });
    element.replaceWith(renewed);
    this.table.rows.setElement(row, renewed);
    this.#late.delete(row);
    this.#remember(row);
    this.table.tabStops.takeOut(row);
    this.discard(element);
    if (row === this.table.active.getRow()) this.table.active.refresh();
  }

  /** Takes an element out of the page, with all that is bound to it. */
  discard(element: Element): void {
    this.table.templates.clean(element);
    $(element).remove();
  }

  /** The cells of the columns, without those at the edges. A cell that spans several columns stands for each. */
  getCells(element: HTMLTableRowElement): HTMLTableCellElement[] {
    const { start, end } = this.table.edges.count();
    const cells = [...element.cells].slice(start, element.cells.length - end);
    if (!isCustom(this.#getSources().row)) return cells;
    return cells.flatMap((cell) => Array<HTMLTableCellElement>(cell.colSpan).fill(cell));
  }

  #wait(row: TableRow, part: Element): void {
    this.#late.set(row, (this.#late.get(row) ?? new Set()).add(part));
    for (const type of RELEASING) window.addEventListener(type, this.#followPress, CAPTURE);
  }

  /**
   * Whether the user is at work in a part of a row or in a popup that was opened there, presses something in it, or has
   * left an entry there.
   */
  #isInUse(row: TableRow, part: Element): boolean {
    const focused = document.activeElement ?? document.body;
    return (
      this.table.editing.isAt(row) ||
      DomUtils.isLogicalAncestorOrSelf(part, focused) ||
      part.matches(':active') ||
      services.keepsEntry?.(part) === true
    );
  }

  /** A copy tells later what has changed in a record that the application keeps. */
  #remember(row: TableRow): void {
    row.shown = CollectionUtils.isPlainObject(row.data) ? { ...row.data } : undefined;
  }

  #getSources(): { row: Source; cells: Source[] } {
    const { columns, templates } = this.table;
    this.#sources ??= {
      row: templates.choose(undefined, this.table.getOption('rowRenderer'), 'rowTemplate'),
      cells: columns.all.map(({ template, renderer }) =>
        templates.choose(template, renderer, 'cellTemplate'),
      ),
    };
    return this.#sources;
  }

  #makeElement(view: RowView): HTMLTableRowElement {
    const { table } = this;
    const { row: rowSource, cells: sources } = this.#getSources();
    const { item } = view;
    let element = document.createElement('tr');
    this.#holder.replaceChildren(element);
    if (isCustom(rowSource)) {
      element = this.#fillRow(element, view, rowSource);
    } else {
      table.columns.all.forEach((column, i) => {
        const cell = document.createElement('td');
        element.append(cell);
        if (isCustom(sources[i])) this.#dress(this.#fillCell(cell, view, column, i), i);
        else {
          this.#showText(cell, getCellData(item, column));
          this.#dress(cell, i);
        }
      });
    }
    const ids = `${table.id}:${hashKey(item.key)}_`;
    for (const cell of element.cells) cell.id ||= ids + cell.cellIndex;
    element.classList.add(TABLE_CLASSES.row);
    element.classList.toggle(TABLE_CLASSES.editedRow, view.mode === 'edit');
    if (table.askRow('rowSticky', item) === 'on') element.classList.add(TABLE_CLASSES.stickyRow);
    table.edges.addTo(element, item);
    if (table.structure.isRead)
      for (const cell of table.spoken.getRowHeaders(element)) cell.role ??= 'rowheader';
    table.boxes.label(element);
    table.selection.dressRow(element, item);
    return element;
  }

  #fillRow(element: HTMLTableRowElement, view: RowView, source: Source): HTMLTableRowElement {
    const { contexts, templates } = this.table;
    const getContext = () =>
      source.template ? contexts.forRowTemplate(view, element) : contexts.forRowRenderer(view, element);
    const filled = templates.fill(element, source, getContext, view.item.key);
    let columnIndex = 0;
    for (const cell of filled.cells) {
      this.#dress(cell, columnIndex);
      columnIndex += cell.colSpan;
    }
    return filled;
  }

  #replaceCell(cell: HTMLTableCellElement, view: RowView, column: Column, columnIndex: number): void {
    const renewed = document.createElement('td');
    cell.before(renewed);
    const filled = this.#fillCell(renewed, view, column, columnIndex);
    this.#dress(filled, columnIndex);
    filled.id ||= cell.id;
    filled.role ??= cell.role;
    this.discard(cell);
  }

  #fillCell(
    cell: HTMLTableCellElement,
    view: RowView,
    column: Column,
    columnIndex: number,
  ): HTMLTableCellElement {
    const { templates, contexts } = this.table;
    const source = this.#getSources().cells[columnIndex];
    const getContext = () =>
      source.template
        ? contexts.forCellTemplate(view, column, columnIndex)
        : contexts.forCellRenderer(view, column, columnIndex, cell);
    return templates.fill(cell, source, getContext, column.id);
  }

  #showText(cell: HTMLTableCellElement, value: unknown): void {
    const text = value == null ? '' : String(value);
    if (cell.textContent !== text) cell.textContent = text;
    // Numbers can be compared when they stand one below the other.
    const isNumber = typeof value === 'number';
    const { classList } = cell;
    if (isNumber !== classList.contains(TABLE_CLASSES.number)) classList.toggle(TABLE_CLASSES.number);
  }

  #dress(cell: HTMLTableCellElement, columnIndex: number): void {
    cell.classList.add(TABLE_CLASSES.cell);
    if (cell.colSpan > 1) cell.style.gridColumn = `span ${cell.colSpan}`;
    this.table.layout.place(cell, columnIndex);
    this.table.selection.dressCell(cell, columnIndex);
  }
}
