/*
 * Routes each keydown on the grid's root to the first feature that takes it, and swallows the
 * event only if one did. The order decides who wins: a drag being cancelled, then an open editor,
 * then actionable mode, then a control that has the focus itself. Only when the focus is on the
 * grid's own target do commands, movement and the keys of single items follow, in that order. Each
 * step returns whether it used the key, and a false passes it on. The flag set on keydown is kept
 * until keyup, so that both halves of one press are treated alike.
 */
import type { GridIndexes } from 'zqs/zqgriddatasource';
import { letTabThrough } from 'zqs/zqkeyboardfocus-utils';
import { getPressedKey, isComposingKey } from 'zqs/zqpressedkey';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import { type GridItem, getDirection } from '../engine/grid-items';
import { toCurrentCell } from './active-cell';
import type { Direction } from './focus-moves';

/** Leads what users press to the feature that it is meant for. */
export class GridKeys {
  /** Whether the grid has used the last key. */
  #isUsed = false;

  constructor(private readonly grid: LumoDataGrid) {
    const { root } = grid;
    root.addEventListener('keydown', (event) => {
      // A key that something inside has already handled counts as not used, so its keyup passes
      // through as well.
      this.#isUsed = !event.defaultPrevented && this.#use(event);
      if (!this.#isUsed) return;
      event.preventDefault();
      event.stopPropagation();
      // Where reading on has failed, the next step tries again.
      grid.loading.follow();
    });
    // Popups close when Escape is released, but that key press was for the grid.
    root.addEventListener('keyup', (event) => {
      if (this.#isUsed && getPressedKey(event) === 'Escape') event.stopPropagation();
      this.#isUsed = false;
    });
  }

  #use(event: KeyboardEvent): boolean {
    const { active, editing, drags } = this.grid;
    // Keys that belong to composing text, as with an input method, must stay with it, even Escape.
    if (isComposingKey(event)) return false;
    // This stands before the editor and actionable mode, so that Escape ends a running drag and
    // leaves them as they are.
    if (getPressedKey(event) === 'Escape' && drags.cancel()) return true;
    if (editing.takesKeys()) return editing.useKey(event);
    if (active.actionableMode.isOn()) return active.actionableMode.handleKey(event);
    const item = active.getItem();
    if (!active.isFocusTarget(event.target)) return this.#useInControl(event);
    return this.#useCommand(event) || this.#move(event) || this.#useOnItem(event, item);
  }

  /** What users have clicked into gets its keys, but for those that lead on from it. */
  #useInControl(event: KeyboardEvent): boolean {
    const { active } = this.grid;
    const item = this.grid.findItem(event.target);
    const key = getPressedKey(event);
    if (key === 'Tab' && item) {
      // Nothing is moved here: the Tab key stays unused, so the browser moves the focus. For a
      // cell, the controls of its whole row are let through, not just its own.
      active.giveTabStopBack();
      const items = item.type === 'cell' ? new Set(item.row.cells) : [item];
      for (const each of items) if (each) letTabThrough(each.element);
    }
    if (key !== 'Escape' && key !== 'F2') return false;
    // Tab may have led on to another cell.
    if (!item || !active.moveTo(toCurrentCell(item), event)) active.focus();
    return true;
  }

  /** For keys that mean the same wherever the user is. */
  #useCommand(event: KeyboardEvent): boolean {
    const { selection, transfer, editing, fill } = this.grid;
    const key = getPressedKey(event);
    if (key === 'Escape') return transfer.cancel() || editing.leaveMode();
    // Either Ctrl or Meta will do, but with Alt or Shift added the key is no command and goes on
    // to the moves.
    if (!(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return false;
    switch (key.toLowerCase()) {
      case 'a':
        return selection.selectAll(event);
      case 'x':
        return transfer.cut(event);
      case 'c':
        return transfer.copy(event);
      case 'v':
        return transfer.paste(event);
      case 'd':
        return fill.fillFrom('up', event);
      case 'r':
        return fill.fillFrom('start', event);
      default:
        return false;
    }
  }

  #move(event: KeyboardEvent): boolean {
    if (event.altKey) return false;
    const key = getPressedKey(event);
    const direction = this.#getDirection(key);
    const isFar = event.ctrlKey || event.metaKey;
    if (direction)
      return event.shiftKey ? this.#extend(direction, isFar, event) : this.#step(direction, isFar, event);
    const { active, selection } = this.grid;
    // Beyond the cells, only arrows, Home and End lead on. Page keys return false here.
    if (active.current && active.current.type !== 'cell') return this.#moveAlongHeaders(key, event);
    const isExtending = event.shiftKey && selection.isMultiple();
    // Extending goes on from where the last extension ended, not from the active cell, which is
    // the fallback while there is no such place.
    const from = isExtending ? (selection.frontier ?? active.spot) : active.spot;
    const target = this.#getTarget(key, from, isFar);
    if (!target) return false;
    if (isExtending) this.#extendTo(target.indexes, event);
    else if (active.moveTo(target, event)) selection.selectActive(target, event);
    return true;
  }

  #moveAlongHeaders(key: string, event: Event): boolean {
    const { active, moves } = this.grid;
    if (active.current?.type !== 'header' || (key !== 'Home' && key !== 'End')) return false;
    const { axis, level } = active.current;
    const index = key === 'Home' ? 0 : moves.getReachable(getDirection(axis));
    active.moveTo({ type: 'header', axis, index, level }, event);
    return true;
  }

  #getTarget(key: string, from: GridIndexes, isFar: boolean) {
    const { moves } = this.grid;
    // Two rows less than are visible, but at least one: with 12 visible rows, PageDown leads from
    // row 25 to row 35, and with 2 it still moves by one. The step is limited to the rows that can
    // be reached.
    const page = Math.max(this.grid.getVisibleLength('row') - 2, 1);
    const end = moves.getFarthest(from, 'end');
    switch (key) {
      case 'Home':
        return moves.limit(isFar ? { row: 0, column: 0 } : { ...from, column: 0 });
      case 'End':
        // Goes to the last column first and down from there, which gives the last cell of the
        // grid.
        return isFar ? moves.getFarthest(end.indexes, 'down') : end;
      case 'PageUp':
        return moves.step(from, 'up', page);
      case 'PageDown':
        return moves.step(from, 'down', page);
      default:
        return undefined;
    }
  }

  /** From right to left, the two arrows along the text mean the opposite. */
  #getDirection(key: string): Direction | undefined {
    const [left, right]: Direction[] = this.grid.isRightToLeft() ? ['end', 'start'] : ['start', 'end'];
    const directions: Record<string, Direction> = {
      ArrowUp: 'up',
      ArrowDown: 'down',
      ArrowLeft: left,
      ArrowRight: right,
    };
    return directions[key];
  }

  #step(direction: Direction, isFar: boolean, event: Event): boolean {
    const { active, moves, selection } = this.grid;
    const isCell = active.current?.type === 'cell';
    // Jumping to the edge of a filled block works only between cells. From a header or label, Ctrl
    // with an arrow is a plain step.
    const target = isFar && isCell ? moves.getEdge(active.spot, direction) : moves.getNext(direction);
    if (target && active.moveTo(target, event) && target.type === 'cell')
      selection.selectActive(target, event);
    // True even if there was nowhere to go, so that an arrow at the edge doesn't scroll the page
    // instead.
    return true;
  }

  #extend(direction: Direction, isFar: boolean, event: Event): boolean {
    const { active, moves, selection } = this.grid;
    if (!selection.isMultiple()) return this.#step(direction, isFar, event);
    if (active.current && active.current.type !== 'cell') return this.#extendByHeader(direction, event);
    const from = selection.frontier ?? active.spot;
    const target = isFar ? moves.getEdge(from, direction) : moves.step(from, direction);
    this.#extendTo(target.indexes, event);
    return true;
  }

  /** Whole rows or columns, as far as the keyboard goes along their headers. */
  #extendByHeader(direction: Direction, event: Event): boolean {
    const { active, moves, selection } = this.grid;
    const [from, to] = [active.current, moves.getNext(direction)];
    // The key counts as used though nothing is extended, as when the way leads from a header into
    // the cells.
    if (from?.type !== 'header' || to?.type !== 'header' || !selection.canSelectBy(to)) return true;
    if (active.moveTo(to, event)) selection.extendHeaders(from, to, event);
    return true;
  }

  #extendTo(place: { row: number; column: number }, event: Event): void {
    const { active, selection, scrolling } = this.grid;
    // Has to be read before the selection is extended, since it is the place that the extension
    // starts from.
    const previous = selection.frontier ?? active.spot;
    selection.extendTo(place, event);
    scrolling.reveal(place);
    active.reach(previous);
  }

  /** For keys that mean something else on each kind of item. */
  #useOnItem(event: KeyboardEvent, item: GridItem | undefined): boolean {
    const { active, selection, sorting, disclosure, editing } = this.grid;
    const key = getPressedKey(event);
    if (key === ' ') return this.#select(event, item);
    if (item?.type === 'header' && key === 'Enter') {
      // Each is tried only if the one before declined, so Enter enters a header only when it
      // neither sorts nor discloses.
      return sorting.toggle(item, event) || disclosure.toggle(item, event) || active.enter();
    }
    // The editor is asked first, so F2 and Enter enter a cell only if no editing starts.
    if (active.current?.type === 'cell' && editing.start(event)) return true;
    if (key === 'F8' && event.shiftKey && selection.isMultiple()) {
      selection.isDiscontiguous = !selection.isDiscontiguous;
      return true;
    }
    return (key === 'F2' || key === 'Enter') && active.enter();
  }

  #select(event: KeyboardEvent, item: GridItem | undefined): boolean {
    const { selection } = this.grid;
    if (!selection.isEnabled() || !item) return false;
    // Shift with Space takes the row and Ctrl the column; with both, Shift wins.
    if (item.type === 'cell' && (event.shiftKey || event.ctrlKey)) {
      selection.selectWhole(event.shiftKey ? 'row' : 'column', event);
    } else selection.toggle(item, event);
    return true;
  }
}
