/*
 * Draws one box around a range of cells, placed by the grid's size tables and not by the cells'
 * elements. The rectangle shown last is kept, so the box can be placed anew when sizes or loaded
 * rows change.
 */
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { Rectangle } from './selection-ranges';

/** A line around some cells, which goes with them. */
export class RangeOutline {
  readonly element = document.createElement('div');
  #rectangle?: Rectangle;

  constructor(
    private readonly grid: LumoDataGrid,
    className: string,
  ) {
    this.element.className = `zq-datagrid-range ${className}`;
    this.element.setAttribute('role', 'presentation');
  }

  show(rectangle: Rectangle): void {
    this.#rectangle = rectangle;
    this.place();
  }

  hide(): void {
    this.#rectangle = undefined;
    this.element.remove();
  }

  /**
   * Does nothing without a rectangle, so a call after hide() can't bring the line back.
   */
  place(): void {
    const { grid, element } = this;
    if (!this.#rectangle) return;
    const { sizes, frame } = grid;
    const loaded = grid.getLoaded();
    // Both ends of a rectangle belong to it, hence each + 1. For rows 5 to 500 with 100 to 149
    // loaded (end 150), top is 99 and bottom 151.
    const { rows, columns } = this.#rectangle;
    // What goes on outside of what is in the page needs no line there.
    const [top, bottom] = [
      Math.max(rows[0], loaded.row.start - 1),
      Math.min(rows[1] + 1, loaded.row.end + 1),
    ];
    const last = grid.moves.getReachable('column') + 1;
    const [start, end] = [columns[0], Math.min(columns[1] + 1, last)];
    element.hidden = bottom <= top || end <= start;
    const endOfRows = Math.min(bottom, grid.moves.getReachable('row') + 1);
    const { style } = element;
    const y = sizes.row.getStart(top);
    const x = sizes.column.getStart(start);
    style.top = `${y - grid.getShift()}px`;
    style.height = `${sizes.row.getStart(endOfRows) - y}px`;
    style.insetInlineStart = `${x}px`;
    style.width = `${sizes.column.getStart(end) - x}px`;
    if (!element.isConnected) frame.content.append(element);
  }
}
