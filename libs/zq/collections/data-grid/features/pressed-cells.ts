import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridCell } from '../engine/grid-items';

/** Lets the controls in a cell stay while they are pressed. On new ones, the press would be no click. */
export class PressedCells {
  /** Cells that have news to show afterwards. */
  readonly #waiting = new Set<GridCell>();

  constructor(private readonly grid: LumoDataGrid) {}

  /** Whether a cell that is to be made anew has to wait. It is made anew after the press. */
  hold(cell: GridCell): boolean {
    if (!cell.isRendered || !cell.element.matches(':active')) return false;
    if (this.#waiting.size === 0) {
      const listening = new AbortController();
      const release = () => {
        listening.abort();
        // The click comes first.
        setTimeout(() => this.#catchUp());
      };
      for (const type of ['pointerup', 'pointercancel', 'dragend']) {
        window.addEventListener(type, release, { capture: true, signal: listening.signal });
      }
    }
    this.#waiting.add(cell);
    return true;
  }

  #catchUp(): void {
    const { grid } = this;
    const cells = [...this.#waiting].filter(
      (cell) => cell.element.isConnected && !grid.editing.isEdited(cell),
    );
    this.#waiting.clear();
    grid.keepFocus(() => {
      for (const cell of cells) grid.painter.repaintCell(cell);
      grid.tame(cells);
    });
  }
}
