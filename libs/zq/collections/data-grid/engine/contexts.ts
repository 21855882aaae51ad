import { KeyUtils, type PlainRecord } from 'zqs/zqcore-base';
import type { GridIndexes } from 'zqs/zqgriddatasource';
import type { HeaderItem } from '../element/grid-options';
import { type GridCell, type GridHeader, type GridItem, type GridLabel, getValue } from './grid-items';

/** What contexts are made with. */
export interface ContextHost {
  /** What pages get in place of the widget. */
  component: unknown;
  /** What the application has set as data. */
  datasource: unknown;
  /** Whether a data grid provider feeds the grid. Its cells keep the record around their value. */
  isProvided: boolean;
  /** Gives a copy as the application gets it. */
  fix(context: PlainRecord): PlainRecord;
}

/** Records from outside may name anything, also what renderers fill and what the grid keeps up to date. */
const KEPT = new Set(['__proto__', 'parentElement', 'indexes', 'extents']);

function addMetadata(context: PlainRecord, metadata: PlainRecord): void {
  for (const [name, value] of Object.entries(metadata)) if (!KEPT.has(name)) context[name] = value;
}

function makeCellContext(cell: GridCell, { isProvided }: ContextHost): PlainRecord {
  return {
    indexes: getIndexes(cell),
    cell: cell.data,
    data: isProvided ? cell.data : getValue(cell.data),
    mode: 'navigation',
    extents: getExtents(cell),
  };
}

function makeHeaderContext({ axis, index, data, level, depth, extent }: GridHeader): PlainRecord {
  return { axis, index, data, level, depth, extent };
}

function makeLabelContext({ axis, level, data }: GridLabel): PlainRecord {
  return { axis, level, data };
}

/** @param parentElement what renderers fill */
export function makeContext(item: GridItem, host: ContextHost, parentElement?: Element): PlainRecord {
  const own =
    item.type === 'cell'
      ? makeCellContext(item, host)
      : item.type === 'header'
        ? makeHeaderContext(item)
        : makeLabelContext(item);
  const { component, datasource } = host;
  const context = { ...own, component, datasource, ...(parentElement && { parentElement }) };
  addMetadata(context, item.metadata);
  return host.fix(context);
}

export function getIndexes({ row, column }: GridCell): GridIndexes {
  return { row: row.index, column: column.index };
}

function getExtents({ rowExtent, columnExtent }: GridCell): GridIndexes {
  return { row: rowExtent, column: columnExtent };
}

/**
 * Brings the places in a context up to date, which change as rows and columns come and go. The records stay, since
 * renderers and templates hold on to them.
 */
export function refreshPlaces(item: GridItem): void {
  const { context } = item;
  if (!context) return;
  if (item.type === 'cell') {
    Object.assign(context.indexes as GridIndexes, getIndexes(item));
    Object.assign(context.extents as GridIndexes, getExtents(item));
  } else if (item.type === 'header') {
    Object.assign(context, { index: item.index, extent: item.extent });
  }
}

/**
 * Does the same for what the data says of a cell whose content stays. While rows come faster than they can be read, another
 * row may stand there for a moment.
 */
export function refreshRecord({ context, data, metadata }: GridCell): void {
  if (!context || !KeyUtils.equals(context.keys, metadata.keys)) return;
  Object.assign(context, { cell: data, metadata: metadata.metadata });
}

/** A header as templates and events get it. */
export function describeHeader(header: GridHeader): HeaderItem {
  const { data, axis, level, depth, extent, metadata } = header;
  return {
    ...{ data, metadata: metadata.metadata, axis, level, depth, extent },
    get index() {
      return header.index;
    },
  };
}

interface TemplateContext<Item> extends PlainRecord {
  item: Item;
  /** The element of the grid. */
  componentElement: unknown;
  /** What the grid shows. */
  datasource: unknown;
}

/** What templates of cells are told. */
export interface CellTemplateContext
  extends TemplateContext<{
    data: unknown;
    metadata: unknown;
    rowIndex: number;
    columnIndex: number;
    /** How many rows the cell covers. */
    rowExtent: number;
    columnExtent: number;
  }> {
  /** "edit" while the user edits the cell. */
  mode: unknown;
}

/** What templates of headers are told. */
export type HeaderTemplateContext = TemplateContext<HeaderItem>;

/** What templates of header labels are told. */
export type LabelTemplateContext = TemplateContext<Pick<GridLabel, 'axis' | 'level' | 'data' | 'metadata'>>;

/** What templates get of an item. */
export function makeTemplateContext(
  item: GridItem,
  context: PlainRecord,
): CellTemplateContext | HeaderTemplateContext | LabelTemplateContext {
  const { componentElement, datasource } = context;
  if (item.type === 'header') return { item: describeHeader(item), componentElement, datasource };
  if (item.type === 'label') {
    const { axis, level, data, metadata } = item;
    return { item: { axis, level, data, metadata }, componentElement, datasource };
  }
  const indexes = context.indexes as GridIndexes;
  return {
    item: {
      data: context.data,
      /** It has the row's record, which pages save as a whole after another cell may have changed a part of it. */
      get metadata() {
        return context.metadata;
      },
      get rowIndex() {
        return indexes.row;
      },
      get columnIndex() {
        return indexes.column;
      },
      rowExtent: item.rowExtent,
      columnExtent: item.columnExtent,
    },
    componentElement,
    datasource,
    mode: context.mode,
  };
}
