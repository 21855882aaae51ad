import type { GridIndexes } from 'zqs/zqgriddatasource';
import type { SelectionRange } from '../element/grid-options';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridFeature } from '../engine/grid-feature';
import { CLASSES } from '../style-classes';
import { complete } from './range-keys';
import { RangeOutline } from './range-outline';
import { type Rectangle, toRange, toRectangle } from './selection-ranges';

const HANDLE_CLASS = 'zq-datagrid-fill-handle';
const HEADERS = `.${CLASSES.header}, .${CLASSES.endheader}, .${CLASSES.corner}`;
/** Pixels from the end of the cells, where the rounded corner of the grid would hide the handle. */
const ROOM_AT_END = 5;

/** What lies between a source and a place beyond one of its edges; nothing for a place inside. */
export function getFillTarget(
  { rows, columns }: Rectangle,
  { row, column }: GridIndexes,
): Rectangle | undefined {
  const beyond = (index: number, [first, last]: [number, number]) => Math.max(first - index, index - last, 0);
  const [down, across] = [beyond(row, rows), beyond(column, columns)];
  if (down === 0 && across === 0) return undefined;
  const extend = (index: number, [first, last]: [number, number]): [number, number] =>
    index < first ? [index, first - 1] : [last + 1, index];
  // The longer way counts.
  return down >= across ? { rows: extend(row, rows), columns } : { rows, columns: extend(column, columns) };
}

/** Lets users fill cells from the selected ones, by a handle at their corner. The application changes the data. */
export class FloodFill implements GridFeature {
  readonly #handle = document.createElement('div');
  readonly #outline: RangeOutline;
  /** Where the pointer is while users drag the handle. */
  #pointer?: PointerEvent;

  constructor(private readonly grid: LumoDataGrid) {
    this.#handle.className = HANDLE_CLASS;
    this.#outline = new RangeOutline(grid, 'zq-datagrid-fill-range');
    grid.drags.add((press) => {
      if (press.target !== this.#handle) return undefined;
      return {
        scrolls: true,
        move: ({ event }) => {
          this.#pointer = event;
          this.#aim(event);
        },
        end: (event, isCancelled) => {
          this.#pointer = undefined;
          const target = isCancelled ? undefined : this.#aim(event);
          this.#outline.hide();
          const source = grid.selection.ranges.at(-1);
          if (source && target) this.#request(source, target, event);
        },
      };
    });
  }

  isEnabled(): boolean {
    return this.grid.options.cell?.fill === 'enable' && this.grid.selection.isEnabled();
  }

  /** Fills the selected cells from those at one edge of them. */
  fillFrom(edge: 'up' | 'start', event: Event): boolean {
    const range = this.isEnabled() ? this.grid.selection.ranges.at(-1) : undefined;
    if (!range) return false;
    const { rows, columns } = toRectangle(range);
    const [first, last] = edge === 'up' ? rows : columns;
    if (first === last) return true;
    const split = (side: [number, number]): Rectangle =>
      edge === 'up' ? { rows: side, columns } : { rows, columns: side };
    this.#request(toRange(split([first, first]), false), split([first + 1, last]), event);
    return true;
  }

  /** Shows the handle where one range of cells is selected, for those who have a mouse. */
  followSelection(): void {
    const { selection, frame, touchHandles, active } = this.grid;
    const isWanted =
      this.isEnabled() &&
      !touchHandles.areWanted() &&
      selection.ranges.length === 1 &&
      active.current?.type === 'cell';
    if (!isWanted) {
      this.hide();
      return;
    }
    if (!this.#handle.isConnected) frame.content.append(this.#handle);
    this.place();
  }

  hide(): void {
    this.#handle.remove();
  }

  /** Rows may have come or gone below the pointer. */
  settle(): void {
    if (this.#pointer) this.#aim(this.#pointer);
  }

  place(): void {
    this.#outline.place();
    const range = this.grid.selection.ranges.at(-1);
    if (!this.#handle.isConnected || !range) return;
    const { sizes, moves } = this.grid;
    const { rows, columns } = toRectangle(range);
    const row = Math.min(rows[1], moves.getReachable('row'));
    const column = Math.min(columns[1], moves.getReachable('column'));
    const { width, height } = this.grid.getContentSize();
    const y = Math.min(sizes.row.getStart(row + 1), height - ROOM_AT_END);
    const x = Math.min(sizes.column.getStart(column + 1), width - ROOM_AT_END);
    this.#handle.style.top = `${y - this.grid.getShift()}px`;
    this.#handle.style.insetInlineStart = `${x}px`;
  }

  /** Shows and gives what would be filled from the cells that are selected by now. Over a header, that is nothing. */
  #aim(event: PointerEvent): Rectangle | undefined {
    const { selection, scrolling } = this.grid;
    const isOverHeader = document.elementFromPoint(event.clientX, event.clientY)?.closest(HEADERS);
    const source = isOverHeader ? undefined : selection.getRectangles().at(-1);
    const target = source && getFillTarget(source, scrolling.getIndexesAt(event));
    if (target) this.#outline.show(target);
    else this.#outline.hide();
    return target;
  }

  async #request(sourceRange: SelectionRange, target: Rectangle, event: Event): Promise<void> {
    const { grid } = this;
    const endTask = grid.startQuietTask('looking for the cells to fill');
    const [source, targetRange] = await Promise.all([
      complete(grid, sourceRange),
      complete(grid, toRange(target, grid.selection.isRowMode())),
    ]);
    grid.fireEvent('fillRequest', event, { action: 'flood', sourceRange: source, targetRange });
    endTask();
  }
}
