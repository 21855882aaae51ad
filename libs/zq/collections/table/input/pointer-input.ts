import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { DomUtils } from 'zqs/zqdomutils';
import { onNextTask } from 'zqs/zqtimerutils';
import type { TableRow } from '../rows/row-list';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';

/** The part of the table that a node is in. */
export interface Spot {
  row?: TableRow;
  kind?: 'header' | 'footer';
  /** -1 beside the columns. */
  columnIndex: number;
}

/** Takes in what the user does with mouse, pen or finger. */
export class PointerInput {
  /** Where a press began that may select a range of rows. */
  #start?: TableRow;

  constructor(private readonly table: Table) {
    const { element, structure } = table;
    const listen = (type: string, listener: (event: MouseEvent) => void) =>
      element.addEventListener(type, (event) => {
        if (!this.#isForOthers(event)) listener(event as MouseEvent);
      });
    listen('mousedown', (event) => this.#press(event));
    listen('mouseover', (event) => this.#enter(event));
    listen('click', (event) => this.#click(event));
    listen('dblclick', (event) => this.#edit(event));
    structure.container.addEventListener('focusin', (event) => table.active.takeFocus(event));
    structure.container.addEventListener('focusout', (event) => this.#loseFocus(event));
  }

  locate(node: Node): Spot {
    const { rows, structure, edges, rendering, columns } = this.table;
    const element = node instanceof Element ? node : node.parentElement;
    const row = rows.find(element);
    const parent =
      row?.element ?? [structure.headerRow, structure.footerRow].find((each) => each.contains(element));
    if (!element || !parent) return { columnIndex: -1 };
    const cell = [...parent.cells].find((each) => each.contains(element));
    if (row) {
      const columnIndex = cell ? rendering.getCells(parent).indexOf(cell) : -1;
      return { row, columnIndex };
    }
    const place = (cell?.cellIndex ?? -1) - edges.count().start;
    const kind = parent === structure.headerRow ? 'header' : 'footer';
    return { kind, columnIndex: place < columns.length ? Math.max(place, -1) : -1 };
  }

  /** Content that acts for itself, and everything while the page decides about an edit or has disabled the table. */
  #isForOthers(event: Event): boolean {
    const { table } = this;
    const isWaiting = table.isDisabled() || table.editing.isPending();
    return isWaiting || DataCollectionUtils.isEventClickthroughDisabled(event, table.element);
  }

  #press(event: MouseEvent): void {
    const { row, kind, columnIndex } = this.locate(event.target as Node);
    const { active, selection, element, editing, earlyKeys } = this.table;
    this.#start = undefined;
    earlyKeys.forget();
    if (event.shiftKey) {
      // The browser would also select the text between two clicks. Safari knows only this name.
      element.style.webkitUserSelect = 'none';
      setTimeout(() => {
        element.style.webkitUserSelect = '';
      });
      return;
    }
    if (row && !editing.isAt(row)) {
      if (!active.goToRow(row, event)) event.preventDefault();
      const canDrag = row.element.draggable || isForControl(event);
      if (DomUtils.isMainPress(event) && !canDrag && selection.hasBoxes()) this.#start = row;
    } else if (kind && !isHandle(event)) {
      active.goToColumn(kind, columnIndex, true);
    }
  }

  /** A press that is drawn over several rows selects them. */
  #enter(event: MouseEvent): void {
    if (!this.#start || DomUtils.isCompatibilityMouseEvent(event)) return;
    const { gestures, rows } = this.table;
    // The button may have been released outside of the window.
    if (event.buttons !== 1) this.#start = undefined;
    const row = rows.find(event.target as Node);
    if (!this.#start || !row) return;
    if (row !== this.#start) gestures.extendTo(row, event, this.#start);
    else if (gestures.getFrontier()) gestures.clearRows(event);
  }

  #click(event: MouseEvent): void {
    if (isForControl(event)) return;
    // Browsers follow a click on a label by one on what it names, which would take this one back.
    const named = (event.target as Element).closest('label')?.control;
    if (named?.matches('meter, output, progress')) event.preventDefault();
    const { row, kind, columnIndex } = this.locate(event.target as Node);
    const { gestures, active, editing, touchHandles } = this.table;
    // Fingers have no key to add something by. A footer selects its column alone.
    const isTap = kind !== 'footer' && DomUtils.recentTouchEnd(event.timeStamp);
    const isToggle = DomUtils.isMetaKeyPressed(event) || (isTap && gestures.addsByTap());
    if (row && !editing.isAt(row)) {
      if (active.actionableMode.isOn()) active.actionableMode.exit();
      if (event.shiftKey) gestures.extendTo(row, event);
      else gestures.pickRow(row, isToggle, event);
      if (event.shiftKey && !active.getRow()) active.goToRow(row, event);
      if (DomUtils.recentTouchEnd(event.timeStamp)) touchHandles.showAround(row);
      this.table.fireRowAction(row, event);
    } else if (kind && columnIndex >= 0) {
      this.#clickColumn(kind, columnIndex, isToggle, event);
    }
  }

  #clickColumn(kind: 'header' | 'footer', columnIndex: number, isToggle: boolean, event: MouseEvent): void {
    const { sorting, selection, gestures, active } = this.table;
    const isIcon = (event.target as Element).closest(`.${TABLE_CLASSES.sortIconContainer}`) !== null;
    const canSelect = selection.getMode('column') !== 'none';
    if (isHandle(event)) return;
    // Where columns can't be selected, the whole header sorts.
    if (kind === 'header' && sorting.canSort(columnIndex) && (isIcon || !canSelect)) {
      sorting.toggle(columnIndex, event);
    } else if (event.shiftKey) {
      // Without one to begin at, the next such click goes on from here.
      if ((active.getColumn() ?? -1) < 0) active.goToColumn(kind, columnIndex, true);
      gestures.extendToColumn(columnIndex, active.getColumn() ?? columnIndex, event);
    } else {
      gestures.pickColumn(columnIndex, isToggle, event);
    }
  }

  #edit(event: MouseEvent): void {
    const { row, columnIndex } = this.locate(event.target as Node);
    const { editing, columns, earlyKeys } = this.table;
    if (!row || editing.isAt(row) || isForControl(event)) return;
    const isAtEnd = columnIndex < 0 && (event.target as Element).matches('[class*="gutter-end"]');
    const column = isAtEnd ? columns.length - 1 : Math.max(columnIndex, 0);
    earlyKeys.keepUntil(editing.start(row, event, column));
  }

  #loseFocus({ relatedTarget }: FocusEvent): void {
    const { active, structure, rendering, header } = this.table;
    // A control that the user was at may have kept news from its row, or from the footer. What the page has made of an
    // entry there comes first.
    onNextTask(() => {
      rendering.catchUp();
      header.updateFooter();
    });
    // That mode knows by itself when the user is done.
    if (active.actionableMode.isOn()) return;
    if (relatedTarget instanceof Node && structure.container.contains(relatedTarget)) return;
    // When the whole window loses the focus, it comes back to the same place.
    if (!structure.container.contains(document.activeElement)) active.loseFocus();
  }
}

/** Whether a press is meant for a control in a cell. */
export function isForControl({ target }: Event): boolean {
  const isCell = (element: Element) => element.matches('td, th, tr');
  return DataCollectionUtils.isElementOrAncestorFocusable(target as Element, isCell);
}

function isHandle({ target }: Event): boolean {
  return (target as Element).classList.contains(TABLE_CLASSES.resizeHandle);
}
