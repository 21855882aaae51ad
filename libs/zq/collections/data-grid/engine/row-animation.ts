import type { LumoDataGrid } from './data-grid-engine';
import type { GridRow } from './grid-items';
import { contains } from './spans';

/** More rows at once nobody can follow. */
const MAXIMUM_NEW = 10;
/** Milliseconds between two animations. In a steady stream of changes everything would float. */
const PAUSE = 400;

const reducedMotion = window.matchMedia('(prefers-reduced-motion: reduce)');
let lastStart = Number.NEGATIVE_INFINITY;

/**
 * Changes the rows of a grid, and lets those that the user sees glide to their new places. They are there at once: users
 * and the page needn't wait for the movement.
 */
export function glideRows(grid: LumoDataGrid, change: () => void): void {
  const isWanted = !reducedMotion.matches && !document.hidden && performance.now() - lastStart > PAUSE;
  if (!isWanted) {
    change();
    return;
  }
  // Where the grid moves on with its rows, they stand still for the user.
  const getPlace = ({ index }: GridRow) => grid.sizes.row.getStart(index) - grid.scrolling.place.y;
  const before = new Map(grid.cells.rows.map((row) => [row, getPlace(row)]));
  change();
  const visible = grid.getVisible().row;
  const rows = grid.cells.rows.filter(({ index }) => contains(visible, index));
  const added = rows.filter((row) => !before.has(row));
  const moved = rows.filter((row) => before.has(row) && before.get(row) !== getPlace(row));
  if (before.size === 0 || added.length > MAXIMUM_NEW || added.length + moved.length === 0) return;
  lastStart = performance.now();
  const options = { duration: 240, easing: 'cubic-bezier(0.2, 0, 0, 1)' };
  const animate = (row: GridRow, frames: Keyframe[]) => {
    for (const element of [row.element, ...getHeaderElements(grid, row)]) element.animate(frames, options);
  };
  for (const row of added) animate(row, [{ opacity: 0 }, { opacity: 1 }]);
  for (const row of moved) {
    const way = (before.get(row) as number) - getPlace(row);
    animate(row, [{ translate: `0 ${way}px` }, { translate: '0 0' }]);
  }
}

/** The headers that begin with a row. They have to stay beside its cells all the way. */
function getHeaderElements({ headers }: LumoDataGrid, { index }: GridRow): Set<HTMLElement> {
  const own = [headers.row, headers.rowEnd].flatMap((band) =>
    Array.from({ length: band.levelCount }, (_, level) => band.get(index, level)),
  );
  return new Set(own.flatMap((header) => (header?.index === index ? header.element : [])));
}
