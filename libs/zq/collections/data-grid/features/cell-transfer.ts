import { KeyUtils } from 'zqs/zqcore-base';
import type { SelectionRange } from '../element/grid-options';
import { getIndexes } from '../engine/contexts';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridFeature } from '../engine/grid-feature';
import type { GridItem } from '../engine/grid-items';
import { CLASSES } from '../style-classes';
import { isInPlace } from './range-keys';
import { RangeOutline } from './range-outline';
import { follow, isInside, toRectangle } from './selection-ranges';

type Action = 'cut' | 'copy';

/**
 * Lets users cut, copy and paste. With a data grid provider these are ranges of cells, and the application does it; with
 * a source that can move rows it is a row.
 */
export class CellTransfer implements GridFeature {
  /** The range that was cut or copied last. */
  #pending?: { action: Action; range: SelectionRange };
  /** Whether its rows may stand elsewhere. */
  #mayBeWrong = false;
  readonly #outline: RangeOutline;
  /** The key of a row that was cut. */
  #cutRow: unknown = null;

  constructor(private readonly grid: LumoDataGrid) {
    this.#outline = new RangeOutline(grid, 'zq-datagrid-pending-range');
  }

  isPending(): boolean {
    return this.#pending !== undefined || this.#cutRow !== null;
  }

  /** Whether users may do it with ranges of cells. */
  isEnabled(action: Action | 'paste'): boolean {
    const { isProvided, options, selection } = this.grid;
    return isProvided && options.cell?.[action] === 'enable' && (action === 'paste' || selection.isEnabled());
  }

  /** @param item what the command was chosen for; by default the last range, or the active row */
  cut(event: Event, item?: GridItem): boolean {
    return this.grid.isProvided ? this.#take('cut', event, item) : this.#cutRowOf(item);
  }

  copy(event: Event, item?: GridItem): boolean {
    return this.#take('copy', event, item);
  }

  paste(event: Event, item?: GridItem): boolean {
    return this.grid.isProvided ? this.#pasteCells(event) : this.#pasteRow(item);
  }

  /** Gives up what was cut or copied. False when there is nothing. */
  cancel(): boolean {
    if (!this.isPending()) return false;
    this.#forget();
    return true;
  }

  dress(item: GridItem): void {
    if (this.#cutRow === null || item.type === 'label') return;
    const key = item.type === 'cell' ? item.row.key : item.axis.startsWith('row') ? item.key : null;
    item.element.classList.toggle(CLASSES.cut, key != null && KeyUtils.equals(key, this.#cutRow));
  }

  place(): void {
    this.#outline.place();
  }

  followMove({
    axis,
    operation,
    index,
  }: {
    axis: 'row' | 'column';
    operation: 'insert' | 'delete';
    index: number;
  }): void {
    if (!this.#pending) return;
    const [range] = follow([this.#pending.range], axis, operation, index);
    if (!range) this.#forget();
    else {
      this.#pending.range = range;
      if (this.#outline.element.isConnected) this.#outline.show(toRectangle(range));
    }
  }

  followReorder(): void {
    this.#mayBeWrong = this.#pending !== undefined;
  }

  settle(): void {
    if (this.#mayBeWrong) this.#dropMoved();
  }

  reset(): void {
    this.#forget();
  }

  /** Where its rows stand elsewhere by now, others would be pasted. */
  async #dropMoved(): Promise<void> {
    this.#mayBeWrong = false;
    const { grid } = this;
    const pending = this.#pending;
    if (!pending) return;
    const endTask = grid.startQuietTask('looking for the cells that were cut or copied');
    if (!(await isInPlace(grid, pending.range)) && this.#pending === pending) this.#forget();
    endTask();
  }

  #take(action: Action, event: Event, item?: GridItem): boolean {
    const { grid } = this;
    if (!this.isEnabled(action)) return false;
    const { ranges } = grid.selection;
    const place = item?.type === 'cell' && getIndexes(item);
    const range = ranges.findLast((each) => place && isInside(toRectangle(each), place)) ?? ranges.at(-1);
    if (!range) return true;
    this.#outline.hide();
    this.#pending = { action, range };
    if (!grid.fireEvent(`${action}Request`, event, { action, sourceRange: range })) return true;
    this.#outline.show(toRectangle(range));
    grid.fill.hide();
    return true;
  }

  #pasteCells(event: Event): boolean {
    const { grid } = this;
    const { ranges, isDiscontiguous } = grid.selection;
    if (!this.isEnabled('paste')) return false;
    const pending = this.#pending;
    // With several ranges nobody knows which one is meant.
    if (pending && (ranges.length !== 1 || isDiscontiguous)) return true;
    const detail = {
      action: pending?.action ?? 'unknown',
      sourceRange: pending?.range ?? {},
      targetRange: ranges[0],
    };
    if (grid.fireEvent('pasteRequest', event, detail)) this.#forget();
    return true;
  }

  #cutRowOf(item = this.grid.active.getItem()): boolean {
    const row = this.grid.rowMove.findRow(item);
    if (!row) return false;
    this.#cutRow = row.key;
    this.#showCutRow();
    return true;
  }

  #pasteRow(item = this.grid.active.getItem()): boolean {
    const row = this.grid.rowMove.findRow(item);
    const key = this.#cutRow;
    if (key === null || !row) return false;
    this.#forget();
    if (!KeyUtils.equals(row.key, key)) this.grid.rowMove.move(key, row.key);
    return true;
  }

  #forget(): void {
    this.#outline.hide();
    this.#pending = undefined;
    if (this.#cutRow === null) return;
    // Nothing equals it, so that all marks go.
    this.#cutRow = undefined;
    this.#showCutRow();
    this.#cutRow = null;
  }

  #showCutRow(): void {
    const { cells, headers } = this.grid;
    for (const item of [...cells.getCells(), ...headers.row.getAll(), ...headers.rowEnd.getAll()])
      this.dress(item);
  }
}
