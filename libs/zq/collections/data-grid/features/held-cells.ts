import { getFocusedField, isAtPlainText } from 'zqs/zqfollowingcontext';
import { services } from 'zqs/zqservices';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridCell } from '../engine/grid-items';

/** What may come and go while somebody uses the controls in a cell. */
const RELEASING = ['pointerup', 'pointercancel', 'dragend', 'focusout'];

/** Lets the controls in a cell stay while they are used. On new ones, a press would be no click. */
export class HeldCells {
  /** Cells that have news to show afterwards, and whether a new value of their own is among it. */
  readonly #waiting = new Map<GridCell, boolean>();
  #listening?: AbortController;

  constructor(private readonly grid: LumoDataGrid) {}

  /** Whether a cell that is to be made anew has to wait. It is made anew when its controls are free. */
  hold(cell: GridCell, hasNewValue: boolean): boolean {
    if (!isUsed(cell, hasNewValue)) return false;
    this.#waiting.set(cell, hasNewValue || this.#waiting.get(cell) === true);
    if (!this.#listening) {
      this.#listening = new AbortController();
      const options = { capture: true, signal: this.#listening.signal };
      // The click comes first.
      for (const type of RELEASING)
        window.addEventListener(type, () => setTimeout(() => this.#catchUp()), options);
    }
    return true;
  }

  #catchUp(): void {
    const { grid } = this;
    const free = [...this.#waiting].filter(([cell, hasNewValue]) => !isUsed(cell, hasNewValue));
    for (const [cell] of free) this.#waiting.delete(cell);
    if (this.#waiting.size === 0) {
      this.#listening?.abort();
      this.#listening = undefined;
    }
    const late = free.filter(([cell]) => cell.element.isConnected && !grid.editing.isEdited(cell));
    if (late.length === 0) return;
    grid.keepFocus(() => {
      for (const [cell, hasNewValue] of late) grid.painter.showNews(cell, hasNewValue);
      grid.tame(late.map(([cell]) => cell));
    });
  }
}

/** Of fields of the browser's own nobody knows whether what they show is new. */
function isTyping({ following }: GridCell): boolean {
  const field = getFocusedField();
  if (field) return services.getOpenEntry?.(field) === 'typed';
  return following?.hasEntry === true && isAtPlainText();
}

/** Controls that only have the focus make way for a new value of their cell, which keeps the focus. */
function isUsed(cell: GridCell, hasNewValue: boolean): boolean {
  const { element, isRendered } = cell;
  if (!isRendered) return false;
  const hasFocus = element !== document.activeElement && element.matches(':focus-within');
  return element.matches(':active') || (hasFocus && (!hasNewValue || isTyping(cell)));
}
