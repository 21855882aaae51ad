import type { PropertyChangeDetail } from 'zqs/zqcustomelement';
import { DomUtils } from 'zqs/zqdomutils';
import { services } from 'zqs/zqservices';
import { onNextTask } from 'zqs/zqtimerutils';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import { findItem, type GridCell } from '../engine/grid-items';

/** What may come and go while somebody uses the controls in a cell. */
const RELEASING = ['pointerup', 'pointercancel', 'click', 'dragend', 'focusout'];

/** By these, controls tell of what users enter. */
const ENTERING = ['change', 'valueChanged'];

/** Lets the controls in a cell stay while they are used. On new ones, a press would be no click. */
export class HeldCells {
  /** Cells that have news to show afterwards, and whether a button there makes way for it. */
  readonly #waiting = new Map<GridCell, boolean>();
  #listening?: AbortController;
  /** Whether the button that has the focus was pressed. Who only comes by on the way to the next field goes on there. */
  #isPressed = false;

  constructor(private readonly grid: LumoDataGrid) {
    const note = ({ type }: Event) => {
      this.#isPressed = type === 'click' && isAtButton();
    };
    for (const type of ['focusin', 'click']) grid.root.addEventListener(type, note, { capture: true });
    // The cell no longer shows what its record says, which may come again as it was.
    const forgetBasis = ({ target, detail }: Event & { detail?: Partial<PropertyChangeDetail> }) => {
      const item = detail?.updatedFrom === 'external' ? undefined : findItem(target, grid.root);
      if (item?.type === 'cell') item.basis = undefined;
    };
    for (const type of ENTERING) grid.root.addEventListener(type, forgetBasis, { capture: true });
  }

  /** Whether a cell that is to be made anew has to wait. It is made anew when its controls are free. */
  hold(cell: GridCell, hasNewValue: boolean): boolean {
    const makesWay = (hasNewValue && this.#isPressed) || this.#waiting.get(cell) === true;
    if (!isUsed(cell, makesWay)) return false;
    this.#waiting.set(cell, makesWay);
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
    const free = [...this.#waiting].flatMap(([cell, makesWay]) => (isUsed(cell, makesWay) ? [] : cell));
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

function isAtButton(): boolean {
  return document.activeElement?.matches('a, button, [role=button]') === true;
}

/** @param makesWay whether a button there, pressed before, makes way for what came of it. The cell keeps the focus. */
function isUsed({ element, isRendered }: GridCell, makesWay: boolean): boolean {
  if (!isRendered) return false;
  const focused = document.activeElement ?? document.body;
  // Or in a popup that was opened there.
  const hasFocus = element !== focused && DomUtils.isLogicalAncestorOrSelf(element, focused);
  return (
    element.matches(':active') ||
    (hasFocus && !(makesWay && isAtButton())) ||
    services.keepsEntry?.(element) === true
  );
}
