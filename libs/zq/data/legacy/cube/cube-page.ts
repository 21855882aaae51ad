import { type Aggregate, type CubeAggregation, readAggregate } from './aggregation';
import type { CubeAxis } from './cube-axis';
import { CubeKeys } from './cube-keys';

/** A position, or a range of them: without a start from the first one on, without a count a single one. */
export type CubeIndex = number | { start?: number; count?: number };

/** What a cube holds at one position of each axis. */
export class CubeDataValue {
  readonly value: number | null;
  readonly aggType?: CubeAggregation;
  /** The rows that went into it. */
  readonly rows?: unknown[];
  readonly square?: number;

  /** @param indexes the positions, one for each axis */
  constructor(
    readonly indexes: number[],
    private readonly cell?: Aggregate,
  ) {
    this.value = cell?.value ?? null;
    this.aggType = cell?.aggType;
    this.rows = cell?.rows;
    this.square = cell?.square;
  }

  /** The number to show; null where no row belongs. */
  getValue(): number | null {
    return this.cell ? readAggregate(this.cell) : null;
  }
}

/** The cells of a block, in lists within lists: the outermost is that of the first axis. */
export type CubeValues = CubeDataValue | CubeValues[];

/** The columns and rows of a cube for one choice of its page axes. */
export class CubePage {
  /** By the keys of the positions. */
  readonly cells = new Map<string, Aggregate>();

  constructor(readonly axes: CubeAxis[]) {}

  getValues(indexes: CubeIndex[]): CubeValues {
    const ranges = indexes.slice(0, this.axes.length).map((index, axis) => this.#clamp(index, axis));
    const read = (position: number[]): CubeValues => {
      const range = ranges[position.length];
      if (!range) return this.#readCell(position);
      return Array.from({ length: range.count }, (_, i) => read([...position, range.start + i]));
    };
    return read([]);
  }

  #clamp(index: CubeIndex, axis: number): { start: number; count: number } {
    const { start = 0, count = 1 } = typeof index === 'number' ? { start: index } : index;
    const extent = this.axes[axis].getExtent();
    const first = start >= 0 && start < extent ? start : 0;
    return { start: first, count: Math.min(count, extent - first) };
  }

  #readCell(position: number[]): CubeDataValue {
    const keys = new CubeKeys();
    for (const [axis, index] of position.entries()) this.axes[axis].GetCubeKeys(index, keys);
    return new CubeDataValue(position, this.cells.get(keys.GetHashCodes()[0].key));
  }
}
