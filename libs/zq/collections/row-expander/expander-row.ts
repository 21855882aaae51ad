import type { PlainRecord } from 'zqs/zqcore-base';

/** What a table or data grid tells the content of a cell: the data, and what is known of the cell's row. */
export interface ExpanderContext extends PlainRecord {
  /** What the table or grid shows: a `FlattenedTreeDataProviderView`, or an older source of a flattened tree. */
  datasource: unknown;
  /** The element of the table or grid. */
  componentElement?: Element | null;
}

/** The place of a row in its tree. */
export interface ExpanderRow {
  key: unknown;
  /** Null at the top level, whose `depth` is 1. */
  parentKey: unknown;
  depth: number;
  /** Its place among the rows with the same parent, from 0. */
  index: number;
  isLeaf: boolean;
  /** Older sources say at first whether it is "expanded". */
  state?: unknown;
}

/** What providers and older sources say of a row. They count the levels from 0 and from 1. */
interface RowMetadata {
  key?: unknown;
  parentKey?: unknown;
  treeDepth?: number;
  indexFromParent?: number;
  isLeaf?: boolean;
  depth?: number;
  index?: number;
  leaf?: boolean;
  state?: unknown;
}

interface CellMetadata extends RowMetadata {
  /** The cell of a data grid has the row that it comes from. */
  rowItem?: { metadata: RowMetadata };
}

interface CellContext {
  /** Templates get the row or the cell as an item. */
  item?: { metadata?: CellMetadata; rowIndex?: number };
  metadata?: CellMetadata;
  indexes?: { row: number };
  datasource?: { getRowMetadata?(index: number): RowMetadata | null } | null;
}

function findMetadata(context: ExpanderContext): RowMetadata {
  const { item, metadata, indexes, datasource } = context as CellContext;
  const cell = item?.metadata ?? metadata ?? (context as CellMetadata);
  const row = cell.rowItem?.metadata ?? cell;
  if (row.treeDepth !== undefined || row.depth !== undefined) return row;
  // Cells of older data grids know only their places.
  return datasource?.getRowMetadata?.(indexes?.row ?? item?.rowIndex ?? -1) ?? row;
}

export function readRow(context: ExpanderContext): ExpanderRow {
  const { key, parentKey = null, treeDepth, indexFromParent, isLeaf, ...older } = findMetadata(context);
  return {
    key,
    parentKey,
    depth: treeDepth === undefined ? (older.depth ?? 1) : treeDepth + 1,
    index: indexFromParent ?? older.index ?? 0,
    isLeaf: isLeaf ?? older.leaf ?? false,
    state: older.state,
  };
}
