import type {
  CellSet,
  GridAxis,
  GridCell,
  GridIndexes,
  GridKeys,
  HeaderMetadata,
  HeaderSet,
} from '../../grid/grid-data-source';
import type { Cube } from './cube';
import type { CubeAxis, CubeAxisValue } from './cube-axis';
import { CubeKeys } from './cube-keys';
import { CubeDataValue, type CubeValues } from './cube-page';

/** The positions of the grid's axes among those of the cube. */
export const AXIS_NUMBERS: Record<GridAxis, number> = { column: 0, row: 1 };

interface Range {
  start: number;
  count: number;
}

/** The key of a position, or of its header on a level; null for a position that doesn't exist. */
export function getPositionKey(axis: CubeAxis | undefined, index: number, level?: number): string | null {
  if (!axis || index < 0 || index >= axis.getExtent()) return null;
  const keys = new CubeKeys();
  axis.GetPartialCubeKeys(index, level ?? axis.levels.length - 1, keys);
  return keys.GetHashCodes()[0].key;
}

const toList = (values: CubeValues): CubeValues[] => (Array.isArray(values) ? values : [values]);

/** A block of a cube as the cells of a grid. */
export class CubeCellSet implements CellSet {
  readonly #start: GridIndexes;
  /** The cells of each column. */
  readonly #columns: CubeValues[][];
  readonly #rowCount: number;

  constructor(
    private readonly cube: Cube,
    { row = { start: 0, count: 0 }, column = { start: 0, count: 0 } }: Partial<Record<GridAxis, Range>>,
  ) {
    this.#start = { row: row.start, column: column.start };
    this.#columns = toList(cube.getValues([column, row])).map(toList);
    this.#rowCount = this.#columns[0]?.length ?? row.count;
  }

  getData({ row, column }: GridIndexes): GridCell | null {
    const value = this.#columns[column - this.#start.column]?.[row - this.#start.row];
    return value instanceof CubeDataValue ? { data: value.getValue() } : null;
  }

  getMetadata({ row, column }: GridIndexes): { keys: GridKeys } {
    const [columns, rows] = this.cube.getAxes();
    return { keys: { row: getPositionKey(rows, row), column: getPositionKey(columns, column) } };
  }

  getStart(axis: GridAxis): number {
    return this.#start[axis];
  }

  getCount(axis: GridAxis): number {
    return axis === 'row' ? this.#rowCount : this.#columns.length;
  }
}

/** The headers of an axis, on as many levels as the axis has. */
export class CubeHeaderSet implements HeaderSet {
  constructor(
    private readonly axis: CubeAxis,
    private readonly range: Range,
  ) {}

  getData(index: number, level = 0): unknown {
    const value = this.#getValue(index, level);
    return value?.label ?? value?.value ?? null;
  }

  getMetadata(index: number, level = 0): HeaderMetadata {
    return { key: getPositionKey(this.axis, index, level) };
  }

  getStart(): number {
    return this.range.start;
  }

  getCount(): number {
    return Math.min(this.range.count, this.axis.getExtent() - this.range.start);
  }

  getLevelCount(): number {
    return this.axis.levels.length;
  }

  /** A header that begins before the position counts from there. */
  getExtent(index: number, level = 0): number {
    const value = this.#getValue(index, level);
    return value ? value.start + value.extent - index : 0;
  }

  getSpan(index: number, level = 0): { start: number; end: number } {
    const { start, extent } = this.#getValue(index, level) ?? { start: index, extent: 1 };
    return { start, end: start + extent };
  }

  getDepth(): 1 {
    return 1;
  }

  #getValue(index: number, level: number): CubeAxisValue | undefined {
    return this.axis.getValues(index)[level];
  }
}
