import { Context } from 'zqs/zqcontext';
import type { LumoDataGrid } from './data-grid-engine';
import type { GridRow } from './grid-items';
import { contains } from './spans';

/** More rows at once nobody can follow. */
const MAXIMUM_NEW = 10;
/** Milliseconds that rows are on their way. */
const DURATION = 240;
/** Milliseconds between two animations. In a steady stream of changes everything would float. */
const PAUSE = 400;

const reducedMotion = window.matchMedia('(prefers-reduced-motion: reduce)');
let lastStart = Number.NEGATIVE_INFINITY;

/** Where the rows of a grid stand in what users see, in pixels. */
export type RowPlaces = Map<GridRow, number>;

// Where the grid moves on with its rows, they stand still for the user.
const getPlace = (grid: LumoDataGrid, { index }: GridRow) =>
  grid.sizes.row.getStart(index) - grid.scrolling.place.y;

export function notePlaces(grid: LumoDataGrid): RowPlaces {
  return new Map(grid.cells.rows.map((row) => [row, getPlace(grid, row)]));
}

/**
 * Changes the rows of a grid, and lets those that the user sees glide to their new places. Users needn't wait for that,
 * but the page is ready only when the rows have come to rest.
 * @param before where the rows were, when that was before now
 */
export function glideRows(grid: LumoDataGrid, change: () => void, before = notePlaces(grid)): void {
  const isWanted = !reducedMotion.matches && !document.hidden && performance.now() - lastStart > PAUSE;
  if (!isWanted) {
    change();
    return;
  }
  change();
  const visible = grid.getVisible().row;
  const rows = grid.cells.rows.filter(({ index }) => contains(visible, index));
  const added = rows.filter((row) => !before.has(row));
  const moved = rows.filter((row) => before.has(row) && before.get(row) !== getPlace(grid, row));
  if (before.size === 0 || added.length > MAXIMUM_NEW || added.length + moved.length === 0) return;
  lastStart = performance.now();
  const options = { duration: DURATION, easing: 'cubic-bezier(0.2, 0, 0, 1)' };
  const animations: Animation[] = [];
  const animate = (row: GridRow, frames: Keyframe[]) => {
    for (const element of [row.element, ...getHeaderElements(grid, row)])
      animations.push(element.animate(frames, options));
  };
  for (const row of added) animate(row, [{ opacity: 0 }, { opacity: 1 }]);
  for (const row of moved) {
    const way = (before.get(row) as number) - getPlace(grid, row);
    animate(row, [{ translate: `0 ${way}px` }, { translate: '0 0' }]);
  }
  const description = 'waiting for the rows of a data grid to come to rest';
  const endWaiting = Context.getContext(grid.root).getBusyContext().addBusyState({ description });
  // In a hidden page, animations stand still.
  setTimeout(() => {
    for (const animation of animations) animation.finish();
    endWaiting();
  }, DURATION);
}

/** The headers that begin with a row. They have to stay beside its cells all the way. */
function getHeaderElements({ headers }: LumoDataGrid, { index }: GridRow): Set<HTMLElement> {
  const own = [headers.row, headers.rowEnd].flatMap((band) =>
    Array.from({ length: band.levelCount }, (_, level) => band.get(index, level)),
  );
  return new Set(own.flatMap((header) => (header?.index === index ? header.element : [])));
}
