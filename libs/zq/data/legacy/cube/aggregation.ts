export const CubeAggType = {
  SUM: 'sum',
  AVERAGE: 'average',
  COUNT: 'count',
  MIN: 'min',
  MAX: 'max',
  FIRST: 'first',
  LAST: 'last',
  /** Of the values as a whole, not as a sample of more. */
  VARIANCE: 'variance',
  STDDEV: 'stddev',
  /** What a callback gives. */
  CUSTOM: 'custom',
} as const;

export type CubeAggregation = (typeof CubeAggType)[keyof typeof CubeAggType];

/** Gives the new value of a cell for the one so far, which is absent at first, and a further number. */
export type AggregationCallback = (value: number | undefined, number: number, rows: unknown[]) => number;

export interface Aggregation {
  /** Default: the sum. */
  aggregation?: CubeAggregation;
  callback?: AggregationCallback;
}

/** What a cell holds. */
export interface Aggregate {
  value: number;
  aggType: CubeAggregation;
  /** The rows that went into it. */
  rows: unknown[];
  /** For the variance: the sum of the squared distances from the mean, which is the value then. */
  square?: number;
}

const FOLDS: Record<Exclude<CubeAggregation, 'custom' | 'variance' | 'stddev'>, Fold> = {
  sum: (value, number) => value + number,
  average: (value, number, count) => value + (number - value) / count,
  count: (_value, _number, count) => count,
  min: (value, number) => Math.min(value, number),
  max: (value, number) => Math.max(value, number),
  first: (value) => value,
  last: (_value, number) => number,
};

/** @param count how many numbers there are with the new one */
type Fold = (value: number, number: number, count: number) => number;

/** Adds a number of a row to a cell, which is absent at first. */
export function aggregate(
  cell: Aggregate | undefined,
  number: number,
  row: unknown,
  { aggregation = CubeAggType.SUM, callback }: Aggregation,
): Aggregate {
  const rows = cell?.rows ?? [];
  rows.push(row);
  const result = { value: number, aggType: aggregation, rows };
  if (aggregation === 'custom') return { ...result, value: callback?.(cell?.value, number, rows) ?? number };
  if (aggregation === 'variance' || aggregation === 'stddev') {
    const mean = cell ? FOLDS.average(cell.value, number, rows.length) : number;
    const distance = cell ? (number - cell.value) * (number - mean) : 0;
    return { ...result, value: mean, square: (cell?.square ?? 0) + distance };
  }
  const first = aggregation === 'count' ? 1 : number;
  return { ...result, value: cell ? FOLDS[aggregation](cell.value, number, rows.length) : first };
}

/** The number that a cell shows. */
export function readAggregate({ value, aggType, rows, square = 0 }: Aggregate): number {
  const variance = square / rows.length;
  if (aggType === 'variance') return variance;
  return aggType === 'stddev' ? Math.sqrt(variance) : value;
}
