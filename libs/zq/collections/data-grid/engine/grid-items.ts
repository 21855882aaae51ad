import type { PlainRecord } from 'zqs/zqcore-base';
import type { GridExtent } from 'zqs/zqgriddatasource';
import type { HeaderAxis } from '../element/grid-options';
import type { Span } from './spans';

/** A row in the page. It holds its cells, so that it moves with them. */
export interface GridRow {
  index: number;
  key: unknown;
  element: HTMLElement;
  /** What covers each column in the page. A spanning cell stands at all of its places. */
  cells: GridCell[];
}

export interface GridColumn {
  index: number;
  key: unknown;
}

export interface GridCell {
  type: 'cell';
  element: HTMLElement;
  /** The first row and column that it covers in the page, and how many. */
  row: GridRow;
  column: GridColumn;
  rowExtent: number;
  columnExtent: number;
  /** What the cell set gave. */
  data: unknown;
  /** The value when it was shown: the data may have changed since. */
  value: unknown;
  metadata: PlainRecord;
  /** All that its look depends on, for comparisons. */
  basis?: unknown[];
  /** What renderers get. Made when somebody wants it. */
  context?: PlainRecord;
  /** Whether the application fills it. */
  isRendered: boolean;
}

export interface GridHeader {
  type: 'header';
  element: HTMLElement;
  axis: HeaderAxis;
  /** The first row or column that it stands for in the page, and how many. */
  index: number;
  extent: number;
  /** How many more it stands for that are not in the page, on either side of those. */
  before: number;
  after: number;
  level: number;
  depth: number;
  key: unknown;
  data: unknown;
  value: unknown;
  metadata: PlainRecord;
  /** All that its look depends on, for comparisons. */
  basis?: unknown[];
  context?: PlainRecord;
  isRendered: boolean;
}

export interface GridLabel {
  type: 'label';
  element: HTMLElement;
  axis: HeaderAxis;
  level: number;
  data: unknown;
  metadata: PlainRecord;
  context?: PlainRecord;
  isRendered: boolean;
}

export type GridItem = GridCell | GridHeader | GridLabel;

const ITEM = Symbol('item of a grid');
type ItemElement = Element & { [ITEM]?: GridItem };

export function setItem(item: GridItem): void {
  (item.element as ItemElement)[ITEM] = item;
}

/** The cell, header or label that a node is in, up to the root of its grid. */
export function findItem(node: EventTarget | null, root: Element): GridItem | undefined {
  let element = (node instanceof Element ? node : (node as Node | null)?.parentElement) as ItemElement | null;
  let found: GridItem | undefined;
  // A grid inside a cell has cells of its own.
  for (; element && element !== root; element = element.parentElement) found = element[ITEM] ?? found;
  return element ? found : undefined;
}

/** The value of a cell or header: most sources give a record around it. */
export function getValue(data: unknown): unknown {
  return typeof data === 'object' && data !== null && 'data' in data ? data.data : data;
}

/** What a source says of a span: a number, or also whether it goes on outside of the block. */
export function readExtent(extent: number | GridExtent | undefined): GridExtent {
  if (typeof extent === 'object') return extent;
  return { extent: extent ?? 1, more: { before: false, after: false } };
}

/** All that a header stands for, also outside of the page. */
export function getWholeSpan({
  index,
  extent,
  before,
  after,
}: Pick<GridHeader, 'index' | 'extent' | 'before' | 'after'>): Span {
  return { start: index - before, end: index + extent + after };
}

/** "row" for the headers on both sides of the rows, else "column". */
export function getDirection(axis: HeaderAxis): 'row' | 'column' {
  return axis === 'row' || axis === 'rowEnd' ? 'row' : 'column';
}

export const HEADER_AXES: HeaderAxis[] = ['row', 'column', 'rowEnd', 'columnEnd'];
