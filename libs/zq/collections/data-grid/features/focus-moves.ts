import { clamp, KeyUtils } from 'zqs/zqcore-base';
import type { GridAxis, GridIndexes } from 'zqs/zqgriddatasource';
import type { CurrentCell, HeaderAxis } from '../element/grid-options';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import { getDirection, getWholeSpan } from '../engine/grid-items';
import { contains } from '../engine/spans';

/** Where a key leads: along the text, or across it. */
export type Direction = 'up' | 'down' | 'start' | 'end';

type Cell = CurrentCell & { type: 'cell' };
type Header = CurrentCell & { type: 'header' };
type Label = CurrentCell & { type: 'label' };

const isBack = (direction: Direction) => direction === 'up' || direction === 'start';
const getAxis = (direction: Direction): GridAxis =>
  direction === 'up' || direction === 'down' ? 'row' : 'column';

/** The headers behind each edge of the cells, and the way from them to the cells. */
const EDGES: Record<Direction, HeaderAxis> = { up: 'column', down: 'columnEnd', start: 'row', end: 'rowEnd' };
const INWARDS: Record<HeaderAxis, Direction> = {
  column: 'down',
  columnEnd: 'up',
  row: 'end',
  rowEnd: 'start',
};

export const makeCell = (row: number, column: number): Cell => ({ type: 'cell', indexes: { row, column } });

/** Leads the keyboard from cell to cell, into the headers and back. */
export class GridMoves {
  /** The row and column that the user moves along, also through cells that span several. */
  #lane: GridIndexes = { row: 0, column: 0 };

  constructor(private readonly grid: LumoDataGrid) {}

  /** The last row or column that there is, or at least the last one that was read. */
  getLast(axis: GridAxis): number {
    const count = this.grid.getCount(axis);
    return (Number.isFinite(count) ? count : this.grid.getLoaded()[axis].end) - 1;
  }

  /** The last one that users can jump to. Where rows only come as they scroll, the others aren't there yet. */
  getReachable(axis: GridAxis): number {
    return this.grid.isVirtual() ? this.getLast(axis) : this.grid.getLoaded()[axis].end - 1;
  }

  /** Goes to the first cell that can be seen, or to the text of an empty grid. */
  goToFirst(): boolean {
    const { active, cells } = this.grid;
    const { row, column } = this.grid.getVisible();
    if (this.grid.notice.getEmptyText()) return active.moveTo({ type: 'empty' }, null);
    // The row that the user was at may have gone meanwhile, and have been the last one.
    const spot = this.limit(active.spot).indexes;
    const isSpotInSight = contains(row, spot.row) && contains(column, spot.column);
    const first = isSpotInSight ? spot : { row: row.start, column: column.start };
    return (
      cells.getCell(first.row, first.column) !== undefined &&
      active.moveTo(makeCell(first.row, first.column), null)
    );
  }

  /** What lies next to what is active; nothing at the edge. */
  getNext(direction: Direction): CurrentCell | null {
    const { current, spot } = this.grid.active;
    if (!current) return this.limit(spot);
    if (current.type === 'cell') return this.#leaveCell(current, direction);
    if (current.type === 'header') return this.#leaveHeader(current, direction);
    if (current.type === 'label') return this.#leaveLabel(current, direction);
    const { row, column } = this.grid.getLoaded();
    return this.#enterHeaders(EDGES[direction], getAxis(direction) === 'row' ? column.start : row.start);
  }

  /** The place next to another one among the cells, behind the cell that covers that. */
  step(place: GridIndexes, direction: Direction, distance = 1): Cell {
    const axis = getAxis(direction);
    const cell = this.grid.cells.getCell(place.row, place.column);
    const [first, extent] = cell ? [cell[axis].index, cell[`${axis}Extent`]] : [place[axis], 1];
    return this.limit({
      ...place,
      [axis]: isBack(direction) ? first - distance : first + extent - 1 + distance,
    });
  }

  /** The first or last cell on the way. */
  getFarthest(place: GridIndexes, direction: Direction): Cell {
    const axis = getAxis(direction);
    return this.limit({ ...place, [axis]: isBack(direction) ? 0 : this.getReachable(axis) });
  }

  /**
   * Where filled cells end before a gap, or go on behind it, as in a spreadsheet. Without a gap among the cells in the
   * page, it is the first or last cell on the way.
   */
  getEdge(place: GridIndexes, direction: Direction): Cell {
    const isFilled = ({ row, column }: GridIndexes) => {
      const cell = this.grid.cells.getCell(row, column);
      return cell && cell.value != null && cell.value !== '';
    };
    let last = place;
    let next = this.step(place, direction).indexes;
    const isInBlock = isFilled(place) && isFilled(next);
    while (!KeyUtils.equals(next, last) && isFilled(next) !== undefined) {
      if (isInBlock && !isFilled(next)) return this.limit(last);
      if (!isInBlock && isFilled(next)) return this.limit(next);
      last = next;
      next = this.step(next, direction).indexes;
    }
    return this.getFarthest(place, direction);
  }

  limit({ row, column }: GridIndexes): Cell {
    const within = (axis: GridAxis, index: number) => clamp(index, 0, this.getReachable(axis));
    return makeCell(within('row', row), within('column', column));
  }

  #leaveCell({ indexes }: Cell, direction: Direction): CurrentCell | null {
    const cell = this.grid.cells.getCell(indexes.row, indexes.column);
    const extents = { row: cell?.rowExtent ?? 1, column: cell?.columnExtent ?? 1 };
    const across: GridAxis = getAxis(direction) === 'row' ? 'column' : 'row';
    const axis = getAxis(direction);
    const lane = this.#lane[across];
    const isInLane = lane >= indexes[across] && lane < indexes[across] + extents[across];
    const target = {
      ...indexes,
      [across]: isInLane ? lane : indexes[across],
      [axis]: isBack(direction) ? indexes[axis] - 1 : indexes[axis] + extents[axis],
    };
    if (target[axis] < 0 || target[axis] > this.getLast(axis)) {
      // More may be on its way.
      if (target[axis] > 0 && !Number.isFinite(this.grid.getCount(axis))) return null;
      return this.#enterHeaders(EDGES[direction], target[across]);
    }
    this.#lane = target;
    return makeCell(target.row, target.column);
  }

  #enterHeaders(axis: HeaderAxis, index: number): CurrentCell | null {
    const header = this.grid.headers[axis].get(index);
    return header ? { type: 'header', axis, index: header.index, level: header.level } : null;
  }

  #leaveHeader({ axis, index, level }: Header, direction: Direction): CurrentCell | null {
    const band = this.grid.headers[axis];
    const header = band.get(index, level);
    if (!header) return null;
    const along = getDirection(axis);
    if (getAxis(direction) === along) {
      const { start, end } = getWholeSpan(header);
      const next = isBack(direction) ? start - 1 : end;
      if (next < 0) return this.#getLabel(axis, level);
      if (next > this.getLast(along)) return null;
      const found = band.get(next, level);
      return { type: 'header', axis, index: found?.index ?? next, level: found?.level ?? level };
    }
    const isInwards = direction === INWARDS[axis];
    const next = band.get(index, isInwards ? header.level + header.depth : header.level - 1);
    if (next) return { type: 'header', axis, index: next.index, level: next.level };
    if (!isInwards) return null;
    if (this.getLast('row') < 0) return { type: 'empty' };
    const { row, column } = this.grid.getVisible();
    const near = { column: row.start, columnEnd: row.end - 1, row: column.start, rowEnd: column.end - 1 }[
      axis
    ];
    return this.limit(along === 'column' ? { row: near, column: index } : { row: index, column: near });
  }

  #getLabel(axis: HeaderAxis, level: number): Label | null {
    return this.grid.labels.get(axis, level) ? { type: 'label', axis, level } : null;
  }

  #leaveLabel({ axis, level }: Label, direction: Direction): CurrentCell | null {
    const along = getDirection(axis);
    if (getAxis(direction) !== along) {
      const next = level + (isBack(direction) ? -1 : 1);
      // Names of columns' levels stand above those of rows' levels.
      const other = axis === 'column' && !isBack(direction) ? this.#getLabel('row', 0) : null;
      return this.#getLabel(axis, next) ?? other;
    }
    if (!isBack(direction)) return { type: 'header', axis, index: 0, level };
    return axis === 'row' ? this.#getLabel('column', this.grid.levels.column.length - 1) : null;
  }
}
