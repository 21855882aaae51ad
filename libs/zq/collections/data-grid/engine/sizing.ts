import type { CellSet, GridAxis, HeaderSet } from 'zqs/zqgriddatasource';
import type { HeaderAxis } from '../element/grid-options';
import { readText } from './content';
import type { LumoDataGrid } from './data-grid-engine';
import { type GridHeader, getDirection, getValue, HEADER_AXES } from './grid-items';
import type { Size } from './size-cache';

/** Which size of a header is that of its row or column. Its other one is that of the level. */
const DIMENSIONS: Record<GridAxis, keyof Size> = { row: 'height', column: 'width' };
const getLevelDimension = (axis: HeaderAxis): keyof Size =>
  getDirection(axis) === 'row' ? 'width' : 'height';

/** Looks that depend on the single header can't say what is usual. */
function getUsualLook(grid: LumoDataGrid, axis: HeaderAxis) {
  const { className, style } = grid.options.header?.[axis] ?? {};
  const read = (option: typeof className) =>
    typeof option === 'function' ? '' : readText(option, () => ({}));
  return { className: read(className), style: read(style) };
}

/** Measures what a row, a column and a level of headers usually take. */
export function learnUsualSizes(grid: LumoDataGrid): void {
  for (const axis of ['row', 'column'] as const) {
    const size = Math.max(grid.sizeCache.measure(axis, getUsualLook(grid, axis))[DIMENSIONS[axis]], 1);
    if (size !== grid.sizes[axis].getUsualSize()) grid.sizes[axis].clear(size);
  }
}

/** Gives the rows and columns in the page the sizes that a new look of their headers says. */
export function learnSizesAnew(grid: LumoDataGrid): void {
  learnUsualSizes(grid);
  for (const axis of ['row', 'column'] as const) {
    for (const { index, key } of grid.cells[`${axis}s`]) {
      const header = grid.headers[axis].get(index);
      const measure = () =>
        header
          ? grid.sizeCache.measure(axis, grid.content.getLook(header))
          : measureHeader(grid, axis, { index, level: 0, key }, null);
      setSize(grid, axis, { index, key }, measure);
    }
  }
}

/**
 * Learns the sizes of the levels of headers. Those that are known stay: users may have changed them. Where there is no
 * header yet, nothing tells the others.
 */
export function learnLevels(grid: LumoDataGrid, headers: Record<HeaderAxis, HeaderSet | null>): void {
  for (const axis of HEADER_AXES) {
    const set = headers[axis];
    const known = grid.levels[axis].slice(0, set?.getLevelCount() ?? 0);
    if (!set || set.getCount() === 0) {
      setLevels(grid, axis, known);
      continue;
    }
    const measure = (level: number) =>
      measureHeader(grid, axis, { index: set.getStart(), level }, set)[getLevelDimension(axis)];
    const sizes = Array.from({ length: set.getLevelCount() }, (_, level) => known[level] ?? measure(level));
    setLevels(grid, axis, sizes);
  }
}

/** Gives the levels the sizes that a new look of their headers says. */
export function learnLevelsAnew(grid: LumoDataGrid): void {
  for (const axis of HEADER_AXES) {
    const band = grid.headers[axis];
    const sizes = grid.levels[axis].map((size, level) => {
      const header = band.get(band.getSpan().start, level);
      const look = header && grid.content.getLook(header);
      return look ? grid.sizeCache.measure(axis, look)[getLevelDimension(axis)] : size;
    });
    setLevels(grid, axis, sizes);
  }
  grid.layOut();
}

/** @param sizes what the looks of the headers say. What users have chosen counts more. */
export function setLevels(grid: LumoDataGrid, axis: HeaderAxis, sizes: number[]): void {
  const chosen = grid.sizeCache.chosenLevels[axis];
  grid.levels[axis] = sizes.map((size, level) => chosen[level] ?? size);
  grid.frame.setLevels(axis, grid.levels[axis]);
}

/** Learns the sizes of the rows and columns of a block: what users have chosen, or else what the headers' look says. */
export function learnSizes(
  grid: LumoDataGrid,
  cells: CellSet,
  headers: Record<HeaderAxis, HeaderSet | null>,
): void {
  const [rowStart, columnStart] = [cells.getStart('row'), cells.getStart('column')];
  for (const axis of ['row', 'column'] as const) {
    if (cells.getCount(axis === 'row' ? 'column' : 'row') === 0) continue;
    for (let i = 0; i < cells.getCount(axis); i++) {
      const place =
        axis === 'row'
          ? { row: rowStart + i, column: columnStart }
          : { row: rowStart, column: columnStart + i };
      const key = cells.getMetadata(place)?.keys[axis];
      const [index, set] = [place[axis], headers[axis]];
      const level = set ? set.getLevelCount() - 1 : 0;
      setSize(grid, axis, { index, key }, () => measureHeader(grid, axis, { index, level, key }, set));
    }
  }
}

/** @param measure measures the header, which may have a look of its own */
function setSize(
  grid: LumoDataGrid,
  axis: GridAxis,
  { index, key }: { index: number; key: unknown },
  measure: () => Size,
): void {
  const { className, style } = grid.options.header?.[axis] ?? {};
  const isSingle = typeof className === 'function' || typeof style === 'function';
  const own = isSingle ? measure()[DIMENSIONS[axis]] : grid.sizes[axis].getUsualSize();
  grid.sizes[axis].setSize(index, grid.sizeCache.getChosen(axis, key) ?? own);
}

/** Measures a header by its look. Also where none are shown, it says how large rows and columns are. */
function measureHeader(
  grid: LumoDataGrid,
  axis: HeaderAxis,
  { index, level, key = null }: { index: number; level: number; key?: unknown },
  headers: HeaderSet | null,
): Size {
  const data = headers?.getData(index, level) ?? null;
  const header: GridHeader = {
    ...{ type: 'header', axis, index, extent: 1, before: 0, after: 0, level, depth: 1 },
    ...{ key, data, value: getValue(data), isRendered: false },
    metadata: headers?.getMetadata(index, level) ?? { key },
    element: document.createElement('div'),
  };
  return grid.sizeCache.measure(axis, grid.content.getLook(header));
}
