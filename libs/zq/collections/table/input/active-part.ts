import { ActionableMode } from 'zqs/zqactionablemode';
import { KeyUtils } from 'zqs/zqcore-base';
import type { FocusHandler } from 'zqs/zqdomutils';
import { takeEntry } from 'zqs/zqfocusway';
import type { TableRow } from '../rows/row-list';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';
import type { RowPlace } from '../table-options';

/** What keys act on. Columns are known by their ids; the boxes beside the rows have none. */
export type Part =
  | { kind: 'row'; row: TableRow }
  | { kind: 'header' | 'footer'; columnId: string | null }
  | { kind: 'addRow' | 'message' };

/** Knows the one part of the table that the keyboard is at. The table itself keeps the focus for it. */
export class ActivePart {
  #part?: Part;
  /** Whether the table or something in it has the focus. */
  #hasFocus = false;
  /** Whether the page calls a row the current one that is still to come. */
  #isDue = false;
  #highlight: FocusHandler = () => {};
  #unhighlight: FocusHandler = () => {};
  readonly actionableMode: ActionableMode;

  constructor(private readonly table: Table) {
    const { structure, component } = table;
    this.actionableMode = new ActionableMode({
      root: structure.container,
      focusItem: () => this.focus(),
      leave: () => this.loseFocus(),
    });
    component._focusable({
      element: component.element,
      applyHighlight: true,
      setupHandlers: (focusIn, focusOut) => {
        this.#highlight = focusIn;
        this.#unhighlight = focusOut;
      },
    });
  }

  get(): Part | undefined {
    return this.#part;
  }

  getRow(): TableRow | undefined {
    return this.#part?.kind === 'row' ? this.#part.row : undefined;
  }

  /** Which column of the header or the footer is active; -1 for the boxes beside the rows. */
  getColumn(): number | undefined {
    if (this.#part?.kind !== 'header' && this.#part?.kind !== 'footer') return undefined;
    return this.table.columns.indexOf(this.#part.columnId);
  }

  getElement(): HTMLElement | undefined {
    const { header, structure, rest, addRow } = this.table;
    const column = this.getColumn() ?? -1;
    switch (this.#part?.kind) {
      case 'row':
        return this.#part.row.element;
      case 'header':
        return column < 0
          ? (structure.headerRow.querySelector<HTMLElement>(`.${TABLE_CLASSES.selectorHeader}`) ?? undefined)
          : header.getHeaderCell(column);
      case 'footer':
        return header.getFooterCell(column);
      case 'addRow':
        return addRow.element;
      case 'message':
        return rest.getMessage();
      default:
        return undefined;
    }
  }

  /** False when the page wants the keyboard to stay where it is. */
  goToRow(row: TableRow, event: Event | null): boolean {
    if (row === this.getRow() && row === this.#findCurrent()) {
      this.#show();
      return true;
    }
    const { component, structure } = this.table;
    takeEntry(structure.container, row.element, event);
    const currentRow = nameRow(this.table, row);
    const previousCurrentRow = this.table.getOption('currentRow') ?? null;
    if (!isSameRow(currentRow, previousCurrentRow)) {
      if (!component._trigger('beforeCurrentRow', event, { currentRow, previousCurrentRow })) return false;
      this.table.setOption('currentRow', currentRow, event);
    }
    this.#set({ kind: 'row', row });
    return true;
  }

  /** @param isPressed the column then stays under the pointer, also where it is cut off */
  goToColumn(kind: 'header' | 'footer', columnIndex: number, isPressed = false): void {
    this.#set({ kind, columnId: this.table.columns.at(columnIndex)?.id ?? null });
    if (columnIndex >= 0 && !isPressed) this.table.scrolling.showColumn(columnIndex);
  }

  goTo(kind: 'addRow' | 'message'): void {
    this.#set({ kind });
  }

  /** The row that the page calls the current one. False when it isn't there. */
  followOption(): boolean {
    const row = this.#findCurrent();
    if (row) this.#set({ kind: 'row', row });
    this.#isDue = !row;
    return row !== undefined;
  }

  #findCurrent(): TableRow | undefined {
    const { rowKey, rowIndex = -1 } = this.table.getOption('currentRow') ?? {};
    const { rows } = this.table;
    return (rowKey == null ? undefined : rows.get(rowKey)) ?? rows.at(rowIndex);
  }

  /** Finds something to begin with: the current row or the first one, else what the table has instead. */
  establish(event: Event | null): void {
    if (this.getElement() || this.followOption()) return;
    const { rows, structure, rest, sight, scrolling, columns, layout } = this.table;
    // Browsers bring the middle or the end of a long table into sight when it gets the focus.
    const hasJumped = !sight.isAtPlace();
    const isSeen = sight.findNear(rows.bodies.all, 0).length > 0;
    const first = (hasJumped ? undefined : sight.findTopRow()) ?? rows.at(0);
    if (first) {
      this.goToRow(first, event);
      if (hasJumped) scrolling.show(first.element);
      else if (!isSeen) this.#showAfterJump(first);
    } else if (structure.headerRow.isConnected && columns.length > 0) {
      const shown = columns.all.findIndex((_, i) => layout.getWidth(i) > 0);
      this.goToColumn('header', Math.max(shown, 0));
    } else if (rest.getMessage()) this.goTo('message');
  }

  /** Safari tells of the focus first, and sets a timer for the jump. That runs before the second one here. */
  #showAfterJump(row: TableRow): void {
    const { layout, scrolling } = this.table;
    const scroller = layout.getScroller();
    const { scrollTop } = scroller;
    const show = () => {
      if (scroller.scrollTop !== scrollTop && row === this.getRow()) scrolling.show(row.element);
    };
    setTimeout(() => setTimeout(show));
  }

  /**
   * Rows are about to go. The keyboard moves on to one that stays.
   * @param mayReturn the row is the current one all the same, and has the keyboard again once it is back
   * @param coming the keys of rows that take their place at once
   * @returns the row that becomes the current one
   */
  leave(
    gone: ReadonlySet<TableRow>,
    mayReturn: boolean,
    coming?: ReadonlySet<unknown>,
  ): TableRow | undefined {
    const row = this.getRow();
    if (!row || !gone.has(row)) return undefined;
    // What people choose there would be done to the next row. First, since a menu that closes gives the focus back.
    if (!coming?.has(row.key)) this.table.component._CloseContextMenu();
    if (mayReturn) {
      const hadFocus = row.element.contains(document.activeElement);
      this.actionableMode.exit();
      this.#hide();
      this.#part = undefined;
      if (hadFocus) this.focus();
      return undefined;
    }
    const { rows } = this.table;
    const all = [...rows];
    const place = rows.indexOf(row);
    const stays = (each: TableRow) => !gone.has(each);
    const next = all.slice(place).find(stays) ?? all.slice(0, place).findLast(stays);
    const hadFocus = row.element.contains(document.activeElement);
    this.actionableMode.exit();
    this.#hide();
    this.#part = next && { kind: 'row', row: next };
    if (hadFocus) this.focus();
    else this.#show();
    this.table.spoken.announceActive();
    return next;
  }

  /** The element of the active part may have been made anew. */
  refresh(): void {
    const { rowKey } = this.table.getOption('currentRow') ?? {};
    // While the user is at a control, the keyboard stays there, and nothing else shows where it is.
    const isAtControl = this.#hasFocus && document.activeElement !== this.table.element;
    const isDue = (this.#isDue && !isAtControl) || !this.#part;
    if (isDue && rowKey != null && this.table.rows.get(rowKey)) this.followOption();
    if (!isAtControl) this.#show();
  }

  /** Gives the focus back to the table. */
  focus(): void {
    this.table.element.focus({ preventScroll: true });
    this.#show();
  }

  takeFocus(event: Event): void {
    const { element, structure } = this.table;
    this.#hasFocus = true;
    // A press beside the rows goes to what scrolls, which has no use for keys.
    if (event.target === structure.scroller) element.focus({ preventScroll: true });
    if (event.target !== element || this.table.isDisabled()) return;
    this.establish(event);
    this.table.spoken.refresh();
    this.#show();
  }

  loseFocus(): void {
    this.#hasFocus = false;
    this.actionableMode.exit();
    this.#hide();
  }

  /** Lets the keyboard into the controls of the active part. False when it has none. */
  enterControls(): boolean {
    const element = this.getElement();
    if (!element || !this.actionableMode.enter(element)) return false;
    this.#hide();
    return true;
  }

  #set(part: Part): void {
    this.actionableMode.exit();
    this.#hide();
    this.#part = part;
    this.#isDue = false;
    this.#show();
    this.table.spoken.announceActive();
  }

  #show(): void {
    const element = this.getElement();
    element?.classList.add(TABLE_CLASSES.active);
    if (element && this.#hasFocus && !this.actionableMode.isOn()) this.#highlight(element);
  }

  #hide(): void {
    const element = this.getElement();
    element?.classList.remove(TABLE_CLASSES.active);
    if (element) this.#unhighlight(element);
  }
}

/** Names a row to the page, which may act on its place long after others have come or gone before it. */
export function nameRow({ rows }: Table, row: TableRow): RowPlace {
  const { key: rowKey } = row;
  const rowIndex = rows.indexOf(row);
  return {
    rowKey,
    get rowIndex() {
      return rows.findPlace(rowKey, rowIndex);
    },
  };
}

/** Whether two values of an option such as `currentRow` name the same row. */
export function isSameRow(row1: RowPlace | null | undefined, row2: RowPlace | null | undefined): boolean {
  if (!row1 || !row2) return !row1 && !row2;
  return row1.rowIndex === row2.rowIndex && KeyUtils.equals(row1.rowKey, row2.rowKey);
}
