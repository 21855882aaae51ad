import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';
import type { TableRow } from './row-list';

type Part = 'header' | 'body' | 'footer';

const FROZEN = { start: TABLE_CLASSES.frozenStart, end: TABLE_CLASSES.frozenEnd };

/** What stands beside the columns: empty gutters, where the theme wants them, and the boxes to select rows by. */
export class RowEdges {
  #gutters?: { start: boolean; end: boolean };

  constructor(private readonly table: Table) {}

  /** Takes in another look of the table. */
  forget(): void {
    this.#gutters = undefined;
  }

  /** How many cells stand before and behind the columns. */
  count(): { start: number; end: number } {
    const { start, end } = this.#getGutters();
    return { start: Number(start) + Number(this.table.selection.hasBoxes()), end: Number(end) };
  }

  /** @param item absent for the row in which a new one is entered */
  addTo(row: HTMLTableRowElement, item?: KeyedItem): void {
    this.#add(row, 'body', () => this.table.boxes.makeCell(item));
  }

  /** Gives a row a box to select it by, or takes it away, as the page wants it now. */
  updateBox(row: TableRow): void {
    const { boxes, selection } = this.table;
    const old = row.made?.querySelector(`:scope > .${TABLE_CLASSES.selectorCell}`);
    if (!old || old.childElementCount > 0 === selection.canSelect(row)) return;
    const cell = boxes.makeCell(row);
    cell.classList.add(FROZEN.start);
    old.replaceWith(cell);
    boxes.label(row.element);
  }

  addToHeader(row: HTMLTableRowElement): void {
    this.#add(row, 'header', () => this.table.boxes.makeHeaderCell());
  }

  addToFooter(row: HTMLTableRowElement): void {
    this.#add(row, 'footer', () => this.table.boxes.makeFooterCell());
  }

  #add(row: HTMLTableRowElement, part: Part, makeSelectorCell: () => HTMLElement): void {
    const { start, end } = this.#getGutters();
    if (this.table.selection.hasBoxes()) {
      const cell = makeSelectorCell();
      cell.classList.add(FROZEN.start);
      row.prepend(cell);
    }
    if (start) row.prepend(makeGutter(part, 'start'));
    if (end) row.append(makeGutter(part, 'end'));
  }

  #getGutters(): { start: boolean; end: boolean } {
    if (!this.#gutters) {
      const style = getComputedStyle(this.table.structure.container);
      const isWanted = (edge: string) =>
        this.table.structure.isSticky &&
        this.table.getOption('display') !== 'grid' &&
        style.getPropertyValue(`--zq-core-gutter-${edge}`).trim() !== '';
      this.#gutters = { start: isWanted('start'), end: isWanted('end') };
    }
    return this.#gutters;
  }
}

function makeGutter(part: Part, edge: 'start' | 'end'): HTMLElement {
  const cell = document.createElement(part === 'header' ? 'th' : 'td');
  cell.className = `zq-table-gutter-${edge}-${part}-cell ${FROZEN[edge]}`;
  return cell;
}
