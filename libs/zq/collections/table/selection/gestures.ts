import { DomUtils } from 'zqs/zqdomutils';
import { AllKeySetImpl, type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { ThemeUtils } from 'zqs/zqthemeutils';
import type { TableRow } from '../rows/row-list';
import type { Table } from '../table';
import type { Selected } from './selection';

const NONE = new KeySetImpl();

/** What is selected after a gesture on one thing among others. */
function pick(selected: KeySet, key: unknown, isToggle: boolean, isMultiple: boolean): KeySet {
  const isSelected = selected.has(key);
  if (isToggle && isMultiple) return isSelected ? selected.delete([key]) : selected.add([key]);
  return isSelected && (isToggle || ThemeUtils.getBehavior() !== 'tamsel') ? NONE : new KeySetImpl([key]);
}

/** Turns what pointer and keyboard do into selections. */
export class SelectionGestures {
  /** The end of the last range, from which the next one may grow or shrink. */
  #frontier?: TableRow;

  /** Whether the user has chosen that each tap adds a row. */
  #hasAddingTaps = false;

  constructor(private readonly table: Table) {}

  /** Whether a tap leaves selected what was selected before. */
  addsByTap(): boolean {
    return this.table.structure.isSticky || this.#hasAddingTaps;
  }

  /** Where header and footer are sections of their own, the user says what a finger does. */
  canChooseTaps(): boolean {
    const { structure, selection } = this.table;
    return !structure.isSticky && DomUtils.isTouchSupported() && selection.getMode('row') === 'multiple';
  }

  chooseTaps(areAdding: boolean): void {
    this.#hasAddingTaps = areAdding;
  }

  /** Where Shift and an arrow key go on. */
  getFrontier(): TableRow | undefined {
    return this.#frontier && this.table.rows.has(this.#frontier.key) ? this.#frontier : undefined;
  }

  forgetFrontier(): void {
    this.#frontier = undefined;
  }

  /** Selects a row, or takes it out. `isToggle` keeps the others, where several can be selected. */
  pickRow(row: TableRow, isToggle: boolean, event: Event | null): void {
    const { selection } = this.table;
    if (!selection.canSelect(row)) return;
    this.#frontier = undefined;
    const isMultiple = selection.getMode('row') === 'multiple';
    const rows = pick(selection.get().row, row.key, isToggle, isMultiple);
    this.#select({ row: rows, column: NONE }, event, () => selection.isSelected(row));
  }

  /** Selects all from the active row to this one, in place of what was selected. */
  extendTo(row: TableRow, event: Event | null, start = this.table.active.getRow()): void {
    const { selection, rows } = this.table;
    if (selection.getMode('row') !== 'multiple' || !start) {
      this.pickRow(row, false, event);
      return;
    }
    this.#frontier = row;
    const [from, to] = [rows.indexOf(start), rows.indexOf(row)].sort((place1, place2) => place1 - place2);
    const range = [...rows].slice(from, to + 1).filter((each) => selection.canSelect(each));
    selection.set({ row: new KeySetImpl(range.map(({ key }) => key)), column: NONE }, event);
  }

  /** All rows, also those that are still to come; or none when all were selected but for some. */
  toggleAll(event: Event | null): void {
    const { selection } = this.table;
    if (selection.get().row.isAddAll()) this.#select({ row: NONE, column: NONE }, event, () => false);
    else this.selectAll(event);
  }

  selectAll(event: Event | null): void {
    this.#select({ row: new AllKeySetImpl(), column: NONE }, event, () => true);
  }

  clearRows(event: Event | null): void {
    const { column } = this.table.selection.get();
    this.table.selection.set({ row: NONE, column }, event);
  }

  pickColumn(columnIndex: number, isToggle: boolean, event: Event | null): void {
    const { selection, columns } = this.table;
    const column = columns.at(columnIndex);
    const mode = selection.getMode('column');
    if (!column || mode === 'none') return;
    const ids = pick(selection.get().column, column.id, isToggle, mode === 'multiple');
    this.#select({ row: NONE, column: ids }, event, () => selection.get().column.has(column.id));
  }

  extendToColumn(columnIndex: number, startIndex: number, event: Event | null): void {
    const { selection, columns } = this.table;
    if (selection.getMode('column') !== 'multiple') {
      this.pickColumn(columnIndex, true, event);
      return;
    }
    const [from, to] = [startIndex, columnIndex].sort((place1, place2) => place1 - place2);
    const ids = columns.all.slice(from, to + 1).map(({ id }) => id);
    selection.set({ row: NONE, column: new KeySetImpl(ids) }, event);
  }

  /** @param isSelected tells whether what the gesture was for is selected afterwards */
  #select(selected: Selected, event: Event | null, isSelected: () => boolean): void {
    if (this.table.selection.set(selected, event)) this.table.spoken.announceSelection(isSelected());
  }
}
