import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type { Aggregation } from './aggregation';
import { Cube } from './cube';
import type { CubeAxisValue, CubeLayout } from './cube-axis';
import type { CubeKeys } from './cube-keys';

export interface DataColumnOptions {
  /** The attribute that holds the number of a row. */
  valueAttribute: string;
  /** How the numbers of single measures are put together. */
  aggregations?: (Aggregation & { value: unknown })[];
  /** How all others are. Default: they are summed up. */
  defaultAggregation?: Aggregation;
}

type Row = Record<string, unknown>;

/** A cube of rows with one number each. The attribute of the level for measures names what the number is. */
export class DataColumnCube extends Cube<Row> {
  constructor(
    rows: Row[],
    layout: CubeLayout[],
    private readonly options: DataColumnOptions,
  ) {
    super(rows, layout);
  }

  protected override enterRow(row: Row, parent: CubeAxisValue, keys: CubeKeys): void {
    const level = parent.levels[parent.level + 1];
    if (!level) return;
    const value = row[level.attribute];
    if (level.isDataValue) keys.AddDataValue(value, row[this.options.valueAttribute]);
    else keys.UpdateKeys(level.attribute, value);
    this.enterRow(row, parent.add(value), keys);
  }

  protected override getAggregation(measure: unknown): Aggregation {
    const { aggregations = [], defaultAggregation = {} } = this.options;
    const own = aggregations.find(({ value }) => value === measure);
    return own?.aggregation ? own : defaultAggregation;
  }
}

registerLegacyNamespaceProp('DataColumnCube', DataColumnCube);
