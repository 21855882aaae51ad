export type { CallbackObjects, Callbacks } from '../../grid/callbacks';
export { DataSource } from '../../grid/data-source';
export {
  type AxisRange,
  type CellSet,
  DataGridDataSource,
  type GridAxis,
  type GridCell,
  type GridChange,
  type GridDataSource,
  type GridExtent,
  type GridIndexes,
  type GridKeys,
  type GridLabel,
  type GridSortOrder,
  type HeaderMetadata,
  type HeaderSet,
} from '../../grid/grid-data-source';
export {
  type DiagramChange,
  type DiagramData,
  DiagramDataSource,
  type DiagramLinkData,
  type DiagramNodeData,
} from './diagram-data-source';
export {
  type RowSet,
  type SortOrder,
  type SortResult,
  TableDataSource,
  type TableFetchOptions,
  type TableFetchResult,
  type TableRow,
} from './table-data-source';
export {
  type NodeMetadata,
  type NodeRange,
  type NodeSet,
  type TreeChange,
  TreeDataSource,
  type TreeSortOrder,
} from './tree-data-source';
