import { Context } from 'zqs/zqcontext';
import { disableAllFocusableElements } from 'zqs/zqkeyboardfocus-utils';
import type { Table } from '../table';
import type { TableRow } from './row-list';

/** Takes the controls in new rows out of the tab order: Tab goes from the table to what follows it. */
export class TabStops {
  readonly #rows = new Set<TableRow>();
  /** Rows whose components may still make controls. */
  readonly #late = new Set<TableRow>();

  constructor(private readonly table: Table) {}

  /** Components need time to make their controls. */
  async takeOut(row: TableRow): Promise<void> {
    const { rendering, selection } = this.table;
    if (rendering.isPlain() && !selection.hasBoxes()) return;
    this.#rows.add(row);
    if (this.#rows.size > 1) return;
    // Rows come many at a time.
    await Promise.resolve();
    const rows = [...this.#rows];
    this.#rows.clear();
    for (const each of rows) this.#late.add(each);
    const bodies = new Set(rows.flatMap(({ made }) => made?.parentElement ?? []));
    await Promise.all(Array.from(bodies, (body) => Context.getContext(body).getBusyContext().whenReady()));
    this.catchUp(rows);
    for (const each of rows) this.#late.delete(each);
  }

  /** Also to be called when Tab is pressed: in rows that change all the time, components are never done. */
  catchUp(rows: Iterable<TableRow> = this.#late): void {
    const { editing, active } = this.table;
    for (const each of rows) {
      const isInUse = editing.isAt(each) || (active.actionableMode.isOn() && active.getRow() === each);
      if (each.made && !isInUse) disableAllFocusableElements(each.made, true);
    }
  }
}
