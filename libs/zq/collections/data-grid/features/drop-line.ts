import type { GridAxis } from 'zqs/zqgriddatasource';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import { getDirection, HEADER_AXES } from '../engine/grid-items';
import { CLASSES } from '../style-classes';

/** Shows between which rows or columns something would land, across the cells and their headers on both sides. */
export class DropLine {
  #pieces: HTMLElement[] = [];

  constructor(private readonly grid: LumoDataGrid) {}

  /** @param index the row or column before which it would land */
  show(axis: GridAxis, index: number): void {
    this.hide();
    const { frame, sizes, headers } = this.grid;
    const start = sizes[axis].getStart(index);
    const sides = HEADER_AXES.filter((each) => getDirection(each) === axis && headers[each].levelCount > 0);
    this.#pieces = [frame.content, ...sides.map((side) => frame.bands[side])].map((part) => {
      const piece = document.createElement('div');
      piece.className = `${CLASSES.drop} ${CLASSES.drop}-${axis}`;
      piece.setAttribute('role', 'presentation');
      if (axis === 'row') piece.style.top = `${start - this.grid.getShift()}px`;
      else piece.style.insetInlineStart = `${start}px`;
      part.append(piece);
      return piece;
    });
  }

  hide(): void {
    for (const piece of this.#pieces) piece.remove();
    this.#pieces = [];
  }
}
