import type { PlainRecord } from 'zqs/zqcore-base';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { GridAxis } from 'zqs/zqgriddatasource';
import type { CurrentCell, HeaderAxis } from '../element/grid-options';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import { type GridHeader, type GridItem, getDirection, HEADER_AXES } from '../engine/grid-items';

/** Texts that only screen readers read. */
export class SpokenTexts {
  /** How large the grid is. */
  readonly summary = makeText();
  /** Where the active cell is, and what else belongs to it. */
  readonly context = makeText();
  readonly state = makeText();
  readonly elements = [this.summary, this.context, this.state];
  /** What the content of a cell has told of it. */
  accessibleContext = '';
}

export interface AccessibleContext {
  context?: string;
  state?: string;
  /** The rows above, such as those of a tree. */
  ancestors?: { key: unknown; label: string }[];
}

function makeText(): HTMLElement {
  const element = document.createElement('span');
  element.id = ElementUtils.getUniqueId();
  element.className = 'zq-helper-hidden-accessible';
  return element;
}

/** The header of a row or column with those above it and the names of their levels, from the outermost. */
function getChain(grid: LumoDataGrid, axis: HeaderAxis, index: number, innermost?: number): GridItem[] {
  const band = grid.headers[axis];
  const chain: GridItem[] = [];
  for (let level = 0; level <= (innermost ?? band.levelCount - 1); ) {
    const header = band.get(index, level);
    if (!header) break;
    const label = grid.labels.get(axis, level);
    chain.push(...(label ? [label] : []), header);
    level = header.level + header.depth;
  }
  return chain;
}

/** What is new on the way from one place to another. The header itself is always named. */
function getNew(chain: GridItem[], previous: GridItem[]): string[] {
  return chain
    .filter((item, i) => i === chain.length - 1 || previous[i] !== item)
    .map(({ element }) => element.id);
}

/** Gives what is active its name: the headers that are new to the user, its own content, and where it is. */
export function describeActive(grid: LumoDataGrid, item: GridItem, previous: CurrentCell | null): void {
  const { element } = item;
  element.id = ElementUtils.getUniqueId(element.id);
  const { spokenTexts: texts } = grid;
  texts.context.textContent = getContext(grid, item, previous);
  const headers = item.type === 'cell' ? getHeaderIds(grid, item, previous) : getOuterIds(grid, item);
  element.setAttribute(
    'aria-labelledby',
    [...headers, element.id, texts.context.id, texts.state.id].join(' '),
  );
}

function getHeaderIds(grid: LumoDataGrid, item: GridItem, previous: CurrentCell | null): string[] {
  if (item.type !== 'cell') return [];
  return HEADER_AXES.flatMap((axis) => {
    const direction = getDirection(axis);
    const { index } = item[direction];
    const old = previous?.type === 'cell' ? previous.indexes[direction] : undefined;
    if (old === index) return [];
    return getNew(getChain(grid, axis, index), old === undefined ? [] : getChain(grid, axis, old));
  });
}

function getOuterIds(grid: LumoDataGrid, item: GridItem): string[] {
  if (item.type !== 'header') return [];
  const chain = getChain(grid, item.axis, item.index, (item as GridHeader).level);
  return chain.filter((each) => each !== item).map(({ element }) => element.id);
}

/** Without headers, numbers tell where the user is. */
function getContext(grid: LumoDataGrid, item: GridItem, previous: CurrentCell | null): string {
  const { accessibleContext } = grid.spokenTexts;
  if (item.type !== 'cell') return '';
  const old = previous?.type === 'cell' ? previous.indexes : undefined;
  const tell = (axis: GridAxis, key: string) => {
    const { index } = item[axis];
    const hasHeader = grid.headers[axis].get(index) ?? grid.headers[`${axis}End`].get(index);
    return hasHeader || old?.[axis] === index ? [] : [grid.getText(key, { index: index + 1 })];
  };
  return [
    ...tell('row', 'accessibleRowContext'),
    ...tell('column', 'accessibleColumnContext'),
    accessibleContext,
  ]
    .filter(Boolean)
    .join(', ');
}

/** Tells how large the grid is, as far as anybody knows. */
export function describeSize(grid: LumoDataGrid): void {
  const getCount = (axis: GridAxis) => {
    const count = grid.getCount(axis);
    return Number.isFinite(count) ? count : undefined;
  };
  const [rows, columns] = [getCount('row'), getCount('column')];
  grid.root.ariaRowCount = String(rows ?? -1);
  grid.root.ariaColCount = String(columns ?? -1);
  const { row, column } = grid.getLoaded();
  const counts: PlainRecord = { rownum: rows ?? row.end, colnum: columns ?? column.end };
  const expanded = grid.source?.getExpandedKeys?.();
  grid.spokenTexts.summary.textContent = [
    grid.getText('accessibleSummaryExact', counts),
    ...(expanded ? [grid.getText('accessibleSummaryExpanded', { num: expanded.length })] : []),
  ].join('. ');
}

/** Rows and their headers are in different parts of the page, but one row for screen readers. */
export function joinHeaders(grid: LumoDataGrid): void {
  const bands = [grid.headers.row, grid.headers.rowEnd];
  for (const { element, index } of grid.cells.rows) {
    const headers = bands.flatMap((band) =>
      Array.from({ length: band.levelCount }, (_, level) => band.get(index, level)),
    );
    const own = new Set(headers.filter((header) => header?.index === index));
    const ids = [...own].map((header) => header?.element.id).join(' ');
    if (ids !== (element.getAttribute('aria-owns') ?? '')) element.setAttribute('aria-owns', ids);
  }
}

/** Takes in what the content of a cell tells of it, such as a row expander. */
export function takeContext(grid: LumoDataGrid, { context, state, ancestors }: AccessibleContext): void {
  const { spokenTexts: texts } = grid;
  if (context !== undefined) texts.accessibleContext = context;
  if (state !== undefined) texts.state.textContent = state;
  if (!ancestors || grid.active.current?.type !== 'cell') return;
  const names = ancestors.flatMap(({ key, label }) => {
    const text = grid.cells.findRow(key)?.cells[0]?.element.textContent.trim();
    return text === undefined ? [] : [`${label} ${text}`];
  });
  texts.accessibleContext = [...names, texts.accessibleContext].filter(Boolean).join(', ');
}
