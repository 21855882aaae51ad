import { clamp } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { letTabThrough } from 'zqs/zqkeyboardfocus-utils';
import { getPressedKey, isComposingKey } from 'zqs/zqpressedkey';
import type { Table } from '../table';

/** Takes in keys while the table itself has the focus, and leads into what can be done in it. */
export class Keyboard {
  /** Whether the table has used the last key. */
  #isKeyUsed = false;

  constructor(private readonly table: Table) {
    const { container } = table.structure;
    container.addEventListener('keydown', (event) => {
      this.#isKeyUsed = !event.defaultPrevented && !table.isDisabled() && this.#handle(event);
      if (!this.#isKeyUsed) return;
      event.preventDefault();
      event.stopPropagation();
    });
    container.addEventListener('keyup', (event) => {
      // Popups close when Escape is released, but that key press was for the table.
      if (this.#isKeyUsed && getPressedKey(event) === 'Escape') event.stopPropagation();
      this.#isKeyUsed = false;
    });
  }

  /** Whether the table uses the key. */
  #handle(event: KeyboardEvent): boolean {
    const { active, editing, addRow, element, columnResize, rows, earlyKeys, tabStops } = this.table;
    const key = getPressedKey(event);
    // An input method takes keys for the text that it still composes.
    if (isComposingKey(event)) return false;
    if (key === 'Escape' && columnResize.cancel()) return true;
    if (earlyKeys.keep(event)) return true;
    if (key === 'Enter' && takesEnter(event)) return false;
    const row = rows.find(event.target as Node);
    // While a row is edited, other controls keep their keys. So does the new row, also once Escape has led out of it.
    const isAtTable = event.target === element && active.get()?.kind !== 'addRow';
    const isForEdit = row ? editing.isAt(row) : isAtTable;
    if (isForEdit && (editing.isOn() || editing.isPending())) return editing.handleKey(key, event);
    if (addRow.contains(event.target as Node)) return addRow.handleKey(key, event);
    if (active.actionableMode.isOn()) return active.actionableMode.handleKey(event);
    if (key === 'Tab') {
      tabStops.catchUp();
      if (row) letTabThrough(row.element);
    }
    // A control that a click has given the focus keeps its keys. With Alt they are the browser's.
    if (event.target !== element || event.altKey) return false;
    return this.#navigate(key, event);
  }

  #navigate(key: string, event: KeyboardEvent): boolean {
    const { active } = this.table;
    if (!active.getElement()) active.establish(event);
    const column = active.getColumn();
    switch (key) {
      case 'ArrowUp':
      case 'ArrowDown':
        return this.#moveVertically(key === 'ArrowDown', event);
      case 'ArrowLeft':
      case 'ArrowRight':
        // From a row, the browser scrolls the table.
        return column !== undefined && this.#moveSideways(column, (key === 'ArrowRight') !== isRightToLeft());
      case 'Home':
      case 'End':
        return this.#goToEdge(key === 'End', event);
      case 'PageUp':
      case 'PageDown':
        return this.#goToPage(key === 'PageDown', event);
      case ' ':
        this.#select(event);
        return true;
      case 'Enter':
        return this.#act(event);
      case 'F2':
        this.table.earlyKeys.keepUntil(this.#enterControls(event));
        return true;
      case 'a':
      case 'A':
        return this.#selectAll(event);
      default:
        return false;
    }
  }

  #moveVertically(isForward: boolean, event: KeyboardEvent): boolean {
    const { active, rows, gestures, selection } = this.table;
    const isExtending = event.shiftKey && selection.getMode('row') === 'multiple';
    const part = active.get();
    if (part?.kind === 'row') {
      const from = (isExtending && gestures.getFrontier()) || part.row;
      const next = rows.at(rows.indexOf(from) + (isForward ? 1 : -1));
      if (next) this.#goToRow(next, isExtending, event);
      else if (!isExtending) this.#leaveRows(isForward);
      return true;
    }
    const isAbove = part?.kind === 'header' || part?.kind === 'addRow';
    if (part?.kind === 'header' && isForward && this.table.addRow.element) active.goTo('addRow');
    else if (part?.kind === 'addRow' && !isForward) this.#leaveRows(false, true);
    else if (part?.kind === 'message') this.#leaveRows(isForward);
    else if (isAbove === isForward) this.#enterRows(isForward, event);
    return true;
  }

  #goToRow(row: NonNullable<ReturnType<Table['rows']['at']>>, isExtending: boolean, event: Event): void {
    const { active, gestures, scrolling, rows, feed, spoken } = this.table;
    if (isExtending) {
      gestures.extendTo(row, event);
      spoken.announceRow(row);
    } else {
      gestures.forgetFrontier();
      if (!active.goToRow(row, event)) return;
    }
    scrolling.show(row.element);
    // What stands around the table may scroll too.
    row.element.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    if (row === rows.at(rows.size - 1) && feed.hasMore()) feed.fillViewport(true);
  }

  #enterRows(isForward: boolean, event: Event): void {
    const { rows, active, rest } = this.table;
    const row = rows.at(isForward ? 0 : rows.size - 1);
    if (row) this.#goToRow(row, false, event);
    else if (rest.getMessage()) active.goTo('message');
  }

  /** Goes on above or below the rows, where there is something. */
  #leaveRows(isForward: boolean, skipsAddRow = false): void {
    const { active, structure, addRow } = this.table;
    if (isForward) {
      if (structure.footerRow.isConnected) active.goToColumn('footer', this.#findColumn(0, 1) ?? 0);
    } else if (addRow.element && !skipsAddRow) active.goTo('addRow');
    else if (structure.headerRow.isConnected) active.goToColumn('header', this.#findColumn(0, 1) ?? 0);
  }

  #moveSideways(column: number, isForward: boolean): boolean {
    const { active, selection } = this.table;
    const { kind } = active.get() as { kind: 'header' | 'footer' };
    const step = isForward ? 1 : -1;
    // The boxes stand before all columns.
    const edge = !isForward && column >= 0 && selection.hasBoxes() ? -1 : undefined;
    const next = this.#findColumn(column + step, step) ?? edge;
    if (next !== undefined) active.goToColumn(kind, next);
    return true;
  }

  /** The next column that has a width. */
  #findColumn(start: number, step: 1 | -1): number | undefined {
    const { columns, layout } = this.table;
    for (let i = start; i >= 0 && i < columns.length; i += step) if (layout.getWidth(i) > 0) return i;
    return undefined;
  }

  #goToEdge(isLast: boolean, event: KeyboardEvent): boolean {
    const { active, columns, rows, selection } = this.table;
    const part = active.get();
    if (part?.kind === 'header' || part?.kind === 'footer') {
      const column = isLast ? this.#findColumn(columns.length - 1, -1) : this.#findColumn(0, 1);
      if (column !== undefined) active.goToColumn(part.kind, column);
      return true;
    }
    const row = rows.at(isLast ? rows.size - 1 : 0);
    if (row) this.#goToRow(row, event.shiftKey && selection.getMode('row') === 'multiple', event);
    return true;
  }

  /** Goes as far as can be seen at once. */
  #goToPage(isForward: boolean, event: KeyboardEvent): boolean {
    const { active, rows, layout, selection, gestures } = this.table;
    const isExtending = event.shiftKey && selection.getMode('row') === 'multiple';
    const from = (isExtending && gestures.getFrontier()) || active.getRow();
    if (!from) return false;
    const { top, bottom } = layout.getCovered();
    const room = layout.getScroller().clientHeight - top - bottom;
    const count = Math.max(Math.floor(room / from.element.offsetHeight) - 1, 1);
    const place = rows.indexOf(from) + (isForward ? count : -count);
    const row = rows.at(clamp(place, 0, rows.size - 1));
    if (row) this.#goToRow(row, isExtending, event);
    return true;
  }

  #select(event: Event): void {
    const { active, gestures, selection } = this.table;
    const row = active.getRow();
    const column = active.getColumn();
    if (row) gestures.pickRow(row, true, event);
    else if (column !== undefined && column >= 0) gestures.pickColumn(column, true, event);
    else if (active.get()?.kind === 'header' && selection.hasBoxes()) gestures.toggleAll(event);
  }

  #selectAll(event: KeyboardEvent): boolean {
    const { gestures, selection } = this.table;
    if (!DomUtils.isMetaKeyPressed(event) || !selection.hasBoxes()) return false;
    gestures.selectAll(event);
    return true;
  }

  #act(event: KeyboardEvent): boolean {
    const { active, sorting } = this.table;
    const row = active.getRow();
    const column = active.getColumn() ?? -1;
    if (row) this.table.fireRowAction(row, event);
    else if (active.get()?.kind === 'header' && sorting.canSort(column)) sorting.toggle(column, event);
    else if (active.get()?.kind === 'addRow') return active.enterControls();
    else return false;
    return true;
  }

  /** Where rows can be edited, that comes first. */
  async #enterControls(event: Event): Promise<boolean> {
    const { active, editing } = this.table;
    const row = active.getRow();
    return (row !== undefined && (await editing.start(row, event))) || active.enterControls();
  }
}

/** Whether Enter presses a button or link, or breaks the line of a text area, where Control lets it end the row. */
function takesEnter({ target, ctrlKey }: KeyboardEvent): boolean {
  return (target as Element).matches(`button, a[href], [role=button]${ctrlKey ? '' : ', textarea'}`);
}

function isRightToLeft(): boolean {
  return DomUtils.getReadingDirection() === 'rtl';
}
