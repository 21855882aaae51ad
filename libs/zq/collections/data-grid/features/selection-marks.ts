/*
 * Turns the selection's rectangles into classes and ARIA state on cells and headers, and into one
 * outline for each rectangle. After a change, showAll goes over all of them, while show handles a
 * single item. Both read the rectangles anew, so the only state kept here is which cells carry
 * marks and which outlines exist.
 */
import type { LumoDataGrid } from '../engine/data-grid-engine';
import {
  type GridCell,
  type GridHeader,
  type GridItem,
  getDirection,
  getWholeSpan,
  HEADER_AXES,
} from '../engine/grid-items';
import { overlap } from '../engine/spans';
import { CLASSES } from '../style-classes';
import { RangeOutline } from './range-outline';
import type { GridSelection } from './selection';
import { isAll, isInside, type Rectangle } from './selection-ranges';

/** Shows on cells and headers what is selected. */
export class SelectionMarks {
  /** The cells that carry marks now. */
  readonly #marked = new Set<GridCell>();
  /** The lines around the ranges. */
  readonly outlines: RangeOutline[] = [];

  constructor(
    private readonly grid: LumoDataGrid,
    private readonly selection: GridSelection,
  ) {}

  show(item: GridItem): void {
    if (item.type === 'label') return;
    const rectangles = this.selection.getRectangles();
    if (item.type === 'header') this.#showOnHeader(item, rectangles);
    else this.#showOnCell(item, rectangles);
  }

  showAll(): void {
    const rectangles = this.selection.getRectangles();
    for (const cell of this.grid.cells.getCells()) this.#showOnCell(cell, rectangles);
    for (const axis of HEADER_AXES) {
      for (const header of this.grid.headers[axis].getAll()) this.#showOnHeader(header, rectangles);
    }
    // Outlines are reused by position. With three outlines and one rectangle, two are hidden as
    // they are dropped, because nothing here could reach them later.
    while (this.outlines.length > rectangles.length) this.outlines.pop()?.hide();
    for (const [i, rectangle] of rectangles.entries()) {
      this.outlines[i] ??= new RangeOutline(this.grid, 'zq-datagrid-selected-range');
      this.outlines[i].show(rectangle);
    }
  }

  place(): void {
    for (const outline of this.outlines) outline.place();
  }

  /** Tells people who can't see it how many cells are selected. */
  announce(): void {
    const num = this.selection.getRectangles().reduce((total, { rows, columns }) => {
      // Whole rows end at Infinity, so the end is capped at the last real index. Rows 2 to 4 with
      // a last column of 9 give 3 * 10 = 30 cells.
      const count = (axis: 'row' | 'column', [first, last]: [number, number]) =>
        Math.min(last, this.grid.moves.getLast(axis)) - first + 1;
      return total + count('row', rows) * count('column', columns);
    }, 0);
    this.grid.announcer.announce(this.grid.getText('accessibleMultiCellSelected', { num }));
  }

  #showOnCell(cell: GridCell, rectangles: Rectangle[]): void {
    const place = { row: cell.row.index, column: cell.column.index };
    const isSelected = rectangles.some((each) => isInside(each, place));
    // Cells that are neither selected nor marked are left untouched, which spares most DOM writes.
    if (!isSelected && !this.#marked.has(cell)) return;
    if (isSelected) this.#marked.add(cell);
    else this.#marked.delete(cell);
    cell.element.classList.toggle(CLASSES.selected, isSelected);
    cell.element.ariaSelected = isSelected ? 'true' : null;
  }

  /**
   * Drops only the record, so that the set doesn't hold on to cells that have left. The element
   * keeps its class.
   */
  forget(item: GridItem): void {
    if (item.type === 'cell') this.#marked.delete(item);
  }

  /** A header tells whether all that is behind it is selected, or some. */
  #showOnHeader(header: GridHeader, rectangles: Rectangle[]): void {
    const { element, axis } = header;
    const isRow = getDirection(axis) === 'row';
    const own = getWholeSpan(header);
    const touched = rectangles.filter(({ rows, columns }) => {
      const [first, last] = isRow ? rows : columns;
      // Ranges include their last index but spans end before theirs, hence the 1. Infinity stays
      // Infinity.
      const { start, end } = overlap({ start: first, end: last + 1 }, own);
      return end > start;
    });
    const isWhole = touched.some(({ rows, columns }) => {
      const [across, along] = isRow ? [columns, rows] : [rows, columns];
      // One rectangle must do it alone: two that each cover half of the header leave it partial. A
      // finite end across, even at the last column, doesn't count as whole either.
      return isAll(across) && along[0] <= own.start && along[1] >= own.end - 1;
    });
    element.classList.toggle('zq-datagrid-header-all-selected', isWhole);
    element.classList.toggle('zq-datagrid-header-partial-selected', touched.length > 0 && !isWhole);
  }
}
