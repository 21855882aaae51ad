import { Context } from 'zqs/zqcontext';
import { getFocusableElementsInNode } from 'zqs/zqkeyboardfocus-utils';
import { findRefusedEntry } from 'zqs/zqvalidmembers';
import { isSameRow, nameRow } from '../input/active-part';
import type { TableRow } from '../rows/row-list';
import type { Table } from '../table';
import type { RowPlace } from '../table-options';
import { askPage } from './ask-page';
import { showPending } from './pending-row';
import { RowEntries } from './row-entries';

const NO_ROW: RowPlace = { rowKey: null, rowIndex: -1 };

/** Lets the user edit one row at a time. The page keeps what was entered. */
export class RowEditing {
  #row?: TableRow;
  #entries = new RowEntries();
  /** The end of an edit, while the page decides about it. */
  #ending?: Promise<boolean>;
  /** Counts what begins and ends edits, since each of these overtakes those before. */
  #startCount = 0;
  /** Whether the option `editRow` waits for the first rows, or for changes that may bring its row. */
  #isDue = true;

  constructor(private readonly table: Table) {}

  isOn(): boolean {
    return this.#row !== undefined;
  }

  isAt(row: TableRow): boolean {
    return row === this.#row;
  }

  isPending(): boolean {
    return this.#ending !== undefined;
  }

  /**
   * Ends another edit first. False when the row can't be edited, or the page doesn't want it.
   * @param column whose control gets the focus, or that of the next column that has one
   */
  async start(row: TableRow, event: Event | null, column = 0, isForward = true): Promise<boolean> {
    const { table } = this;
    if (!this.#canEdit(row)) return false;
    const others = this.end(false, event);
    const count = this.#startCount;
    if (!(await others) || count !== this.#startCount) return false;
    const endTask = table.tasks.start('is about to edit a row');
    try {
      const isAccepted = await askPage(table.component, 'beforeRowEdit', event, this.#describe(row));
      // The user may have gone on meanwhile, or the row has.
      if (!isAccepted || count !== this.#startCount || table.rows.get(row.key) !== row) return false;
      table.active.goToRow(row, event);
      this.#row = row;
      this.#entries = new RowEntries();
      this.renew(row);
      this.#tell(nameRow(table, row), event);
      table.scrolling.show(row.element);
      await this.#whenRendered(row);
      if (row === this.#row) this.#focus(row, column, isForward);
      return true;
    } finally {
      endTask();
    }
  }

  /** Makes the fields of the edited row, or makes them anew. */
  renew(row: TableRow): void {
    this.#entries.follow(row.data);
    this.table.rendering.renew(row, this.table.rows.indexOf(row), 'edit');
  }

  /** Ends the edit, if there is one, or is about to be. False when the page wants the user to go on. */
  end(isCancelled: boolean, event: Event | null): Promise<boolean> {
    this.#startCount++;
    if (!this.#row) return Promise.resolve(true);
    this.#ending ??= this.#end(this.#row, isCancelled, event).finally(() => {
      this.#ending = undefined;
    });
    return this.#ending;
  }

  /** The row has gone, and with it all that was entered. */
  abandon(gone: ReadonlySet<TableRow>): void {
    if (!this.#row || !gone.has(this.#row)) return;
    this.#row = undefined;
    // The page may have named another one by now.
    if (!this.#isDue) this.#tell(NO_ROW, null);
  }

  /** Begins with the row that the page has wanted before it was there. */
  continue(): void {
    if (this.#isDue) this.followOption();
  }

  /** Takes in the option `editRow`. */
  followOption(): void {
    const wanted = this.table.getOption('editRow');
    const { rowKey, rowIndex = -1 } = wanted ?? {};
    const { rows, scrolling, feed, queue } = this.table;
    const find = () => (rowKey == null ? rows.at(rowIndex) : rows.get(rowKey));
    const isNamed = rowKey != null || rowIndex >= 0;
    // The page may have added the row just now.
    const isComing = isNamed && !find() && !queue.isIdle();
    this.#isDue = rows.size === 0 || feed.isOutdated() || isComing;
    if (this.#isDue) return;
    if (!isNamed) {
      this.end(false, null);
      return;
    }
    const start = () => {
      const row = find();
      // On the way there, the page or the user may have gone on to another row.
      const isWanted = isSameRow(wanted, this.table.getOption('editRow'));
      if (row && row !== this.#row && isWanted) this.start(row, null);
    };
    if (find()) start();
    // Near its old place the row may be there, too.
    else scrolling.bring({ rowKey, rowIndex }, start);
  }

  /** Whether the edit uses the key. */
  handleKey(key: string, event: KeyboardEvent): boolean {
    const row = this.#row;
    if (!row || this.isPending()) return true;
    switch (key) {
      case 'Escape':
      case 'F2':
        this.end(key === 'Escape', event);
        return true;
      case 'Enter':
        this.table.earlyKeys.keepUntil(this.#goOn(row, !event.shiftKey, event));
        return true;
      case 'Tab': {
        const controls = getFocusableElementsInNode(row.element);
        if (event.target !== controls.at(event.shiftKey ? 0 : -1)) return false;
        this.table.earlyKeys.keepUntil(this.#goOn(row, !event.shiftKey, event));
        return true;
      }
      default:
        return false;
    }
  }

  #canEdit(row: TableRow): boolean {
    return this.table.getOption('editMode') === 'rowEdit' && this.table.askRow('rowEditable', row) === 'on';
  }

  async #end(row: TableRow, isCancelled: boolean, event: Event | null): Promise<boolean> {
    const { table } = this;
    const endTask = table.tasks.start('is about to end an edit');
    try {
      const focused = document.activeElement as HTMLElement | null;
      const wasAtWork = row.element.contains(focused);
      // Fields take their entry when they lose the focus.
      if (wasAtWork) table.active.focus();
      await this.#whenRendered(row);
      // What a field has refused would be lost. The page may end an edit all the same.
      if (event && !isCancelled && row === this.#row && returnToRefusedEntry(table, row.element))
        return false;
      if (!isCancelled) this.#entries.bringInto(row.data);
      const detail = { ...this.#describe(row), cancelEdit: isCancelled };
      const isAccepted = await askPage(table.component, 'beforeRowEditEnd', event, detail, () =>
        showPending(table, row.element),
      );
      if (row !== this.#row) return true;
      if (!isAccepted) {
        if (wasAtWork && !isUserElsewhere(table.element)) focused?.focus();
        return false;
      }
      this.#row = undefined;
      table.rendering.renew(row, table.rows.indexOf(row), 'navigation');
      table.rendering.catchUp();
      this.#tell(NO_ROW, event);
      return true;
    } finally {
      endTask();
    }
  }

  /** Edits the next row, or the one before. False behind the last one, where the keyboard is at the table again. */
  async #goOn(row: TableRow, isForward: boolean, event: KeyboardEvent): Promise<boolean> {
    const { table } = this;
    const controls = getFocusableElementsInNode(row.element);
    const focused = table.pointer.locate(controls.find((each) => each === event.target) ?? row.element);
    if (!(await this.end(false, event)) || isUserElsewhere(table.element)) return false;
    const rows = [...table.rows];
    const place = rows.indexOf(row);
    const others = isForward ? rows.slice(place + 1) : rows.slice(0, place).reverse();
    const next = others.find((each) => this.#canEdit(each));
    const isByTab = event.key === 'Tab';
    const column = isByTab ? (isForward ? 0 : table.columns.length - 1) : Math.max(focused.columnIndex, 0);
    if (next && (await this.start(next, event, column, isForward || !isByTab))) return true;
    table.active.focus();
    return false;
  }

  /** Gives the focus to the control of a column, or else to the next one that there is. */
  #focus(row: TableRow, column: number, isForward: boolean): void {
    const cells = this.table.rendering.getCells(row.element);
    const [wanted, others] = [cells.slice(column, column + 1), isForward ? cells : cells.toReversed()];
    const [control] = [...wanted, ...others].flatMap((cell) => getFocusableElementsInNode(cell));
    if (!control) return;
    control.focus();
    (control as HTMLInputElement).select?.();
    if (column >= 0) this.table.scrolling.showColumn(this.table.pointer.locate(control).columnIndex);
  }

  #whenRendered({ element }: TableRow): Promise<void> {
    return Context.getContext(element).getBusyContext().whenReady();
  }

  #describe(row: TableRow) {
    return { rowContext: Object.assign(nameRow(this.table, row), { data: row.data }) };
  }

  #tell(place: RowPlace, event: Event | null): void {
    this.table.setOption('editRow', place, event);
  }
}

/** Leads the user back to a field that has refused its entry, but nobody who has left the table. False when there is none. */
export function returnToRefusedEntry({ element }: Table, row: HTMLElement): boolean {
  const field = findRefusedEntry(row);
  if (field && !isUserElsewhere(element)) field.focus();
  return field !== undefined;
}

/**
 * Whether the user has left the table meanwhile. A dialog in which the page has asked about the row is no other place, but
 * the calendar of a field is.
 */
export function isUserElsewhere(table: HTMLElement): boolean {
  const { activeElement, body } = document;
  const dialog = activeElement?.closest('dialog, [role=dialog]:not([data-zq-internal]), [role=alertdialog]');
  return activeElement !== table && activeElement !== body && (!dialog || dialog.contains(table));
}
