import { holdsEntry } from 'zqs/zqheldentries';
import { onNextTask } from 'zqs/zqtimerutils';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridCell } from '../engine/grid-items';

/** What may come and go while somebody uses the controls in a cell. */
const RELEASING = ['pointerup', 'pointercancel', 'click', 'dragend', 'focusout'];

/** Lets the controls in a cell stay while they are used. On new ones, a press would be no click. */
export class HeldCells {
  /** Cells that have news to show afterwards, and whether a new value of their own is among it. */
  readonly #waiting = new Map<GridCell, boolean>();
  #listening?: AbortController;

  constructor(private readonly grid: LumoDataGrid) {}

  /** Whether a cell that is to be made anew has to wait. It is made anew when its controls are free. */
  hold(cell: GridCell, hasNewValue: boolean): boolean {
    const isNews = hasNewValue || this.#waiting.get(cell) === true;
    if (!isUsed(cell, isNews)) return false;
    this.#waiting.set(cell, isNews);
    if (!this.#listening) {
      this.#listening = new AbortController();
      const options = { capture: true, signal: this.#listening.signal };
      // The click comes first.
      for (const type of RELEASING)
        window.addEventListener(type, () => onNextTask(() => this.#catchUp()), options);
    }
    return true;
  }

  #catchUp(): void {
    const { grid } = this;
    const free = [...this.#waiting].flatMap(([cell, hasNewValue]) => (isUsed(cell, hasNewValue) ? [] : cell));
    for (const cell of free) this.#waiting.delete(cell);
    if (this.#waiting.size === 0) {
      this.#listening?.abort();
      this.#listening = undefined;
    }
    const cells = free.filter((cell) => cell.element.isConnected && !grid.editing.isEdited(cell));
    if (cells.length === 0) return;
    grid.keepFocus(() => {
      for (const cell of cells) grid.painter.repaintCell(cell);
      grid.tame(cells);
    });
  }
}

/** Buttons that only have the focus make way for a new value of their cell, which keeps the focus. */
function isUsed({ element, isRendered }: GridCell, hasNewValue: boolean): boolean {
  if (!isRendered) return false;
  const hasFocus = element !== document.activeElement && element.matches(':focus-within');
  const makesWay = hasNewValue && document.activeElement?.matches('a, button, [role=button]');
  return element.matches(':active') || (hasFocus && !makesWay) || holdsEntry(element);
}
