import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type { Aggregation } from './aggregation';
import { Cube } from './cube';
import type { CubeAxisValue, CubeLayout } from './cube-axis';
import type { CubeKeys } from './cube-keys';

/** An attribute whose values are the numbers of a measure. Without an aggregation they are summed up. */
export interface CubeMeasure extends Aggregation {
  attribute: string;
  /** The text of its headers. */
  label?: string;
}

type Row = Record<string, unknown>;

/** A cube of rows with several numbers each, in attributes of their own. */
export class DataValueAttributeCube extends Cube<Row> {
  constructor(
    rows: Row[],
    layout: CubeLayout[],
    private readonly measures: CubeMeasure[],
  ) {
    super(rows, layout);
  }

  /** @param isNoted whether the keys have the values of the levels from here on already */
  protected override enterRow(row: Row, parent: CubeAxisValue, keys: CubeKeys, isNoted = false): void {
    const level = parent.levels[parent.level + 1];
    if (!level) return;
    if (!level.isDataValue) {
      const value = row[level.attribute];
      if (!isNoted) keys.UpdateKeys(level.attribute, value);
      this.enterRow(row, parent.add(value), keys, isNoted);
      return;
    }
    const held = this.measures.filter(({ attribute }) => Object.hasOwn(row, attribute));
    for (const [i, { attribute, label }] of held.entries()) {
      keys.AddDataValue(attribute, row[attribute]);
      this.enterRow(row, parent.add(attribute, label), keys, isNoted || i > 0);
    }
  }

  protected override getAggregation(measure: unknown): Aggregation {
    return this.measures.find(({ attribute }) => attribute === measure) ?? {};
  }
}

registerLegacyNamespaceProp('DataValueAttributeCube', DataValueAttributeCube);
