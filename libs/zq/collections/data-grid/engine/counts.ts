import type { CellSet, GridAxis } from 'zqs/zqgriddatasource';
import type { LumoDataGrid } from './data-grid-engine';
import type { Spans } from './loading';

const NOBODY_KNOWS = Number.POSITIVE_INFINITY;

/** How many rows and columns there are, as far as anybody knows. */
export class GridCounts {
  /** Where those end that the source can't count. */
  #ends: Record<GridAxis, number> = { row: NOBODY_KNOWS, column: NOBODY_KNOWS };

  constructor(private readonly grid: LumoDataGrid) {}

  /** Infinity as long as nobody knows. */
  get(axis: GridAxis): number {
    const { options } = this.grid;
    const { maxRowCount = 0, maxColumnCount = 0 } = options.scrollPolicyOptions ?? {};
    const maximum = axis === 'row' ? maxRowCount : maxColumnCount;
    const count = this.#getExact(axis) ?? this.#ends[axis];
    return maximum > 0 && !this.grid.isVirtual() ? Math.min(count, maximum) : count;
  }

  /** What the source expects, where it can't tell; 0 when it has no idea. */
  getEstimate(axis: GridAxis): number {
    return Math.max(this.grid.source?.getCount(axis) ?? 0, 0);
  }

  /** A block that is shorter than wanted ends with the last row or column. */
  learn(cells: CellSet, wanted: Spans): void {
    for (const axis of ['row', 'column'] as const) {
      const end = cells.getStart(axis) + cells.getCount(axis);
      if (end < wanted[axis].end) this.#ends[axis] = Math.max(end, 0);
      else if (end > this.#ends[axis]) this.#ends[axis] = NOBODY_KNOWS;
    }
  }

  /** Follows rows or columns that have come or gone. */
  shift(axis: GridAxis, count: number): void {
    this.#ends[axis] += count;
  }

  forget(): void {
    this.#ends = { row: NOBODY_KNOWS, column: NOBODY_KNOWS };
  }

  #getExact(axis: GridAxis): number | undefined {
    const { source } = this.grid;
    if (!source || source.getCountPrecision(axis) === 'estimate') return undefined;
    const count = source.getCount(axis);
    return count < 0 ? undefined : count;
  }
}
