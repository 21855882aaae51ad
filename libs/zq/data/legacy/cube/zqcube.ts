export {
  type Aggregation,
  type AggregationCallback,
  type CubeAggregation,
  CubeAggType,
} from './aggregation';
export { Cube, type CubePin } from './cube';
export { CubeAxis, CubeAxisValue, type CubeLayout, type CubeLevel } from './cube-axis';
export { CubeKeys, type HashCode } from './cube-keys';
export { CubeDataValue, type CubeIndex, type CubeValues } from './cube-page';
export { CubeCellSet, CubeHeaderSet } from './cube-sets';
export { DataColumnCube, type DataColumnOptions } from './data-column-cube';
export { type CubeMeasure, DataValueAttributeCube } from './data-value-attribute-cube';
