import type { GridAxis } from 'zqs/zqgriddatasource';
import type { HeaderAxis } from '../element/grid-options';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { AxisMove, GridFeature } from '../engine/grid-feature';
import { type GridHeader, type GridItem, type GridLabel, getDirection } from '../engine/grid-items';
import type { Size } from '../engine/size-cache';
import { setLevels } from '../engine/sizing';

export const RESIZER_CLASS = 'zq-datagrid-resizer';
/** Shows on the headers whose edge moves, with the name of that. */
const RESIZED_CLASS = 'zq-datagrid-resized';
const EDGES = ['start', 'end', 'top', 'bottom'] as const;
/** Pixels below which nobody could take hold of a header any more. */
const MINIMUM = 24;

type Dimension = keyof Size;

/** What users change: a row or column, or a level of headers. */
interface Resized {
  axis: HeaderAxis;
  dimension: Dimension;
  /** The row or column. Nothing for a level. */
  index?: number;
  level: number;
}

/** Lets users change the sizes of rows, columns and levels of headers by the edges of the headers. */
export class GridResizing implements GridFeature {
  #resized?: Resized;

  constructor(private readonly grid: LumoDataGrid) {
    grid.drags.add((press, item) => {
      const dimension = getDimension(press.target);
      if (!dimension || !item || item.type === 'cell') return undefined;
      // A finger that has not chosen the header before is there to scroll.
      if (press.pointerType === 'touch' && grid.active.getItem() !== item) return undefined;
      const resized = this.#describe(item, dimension);
      const old = this.#getSize(resized);
      const sign = dimension === 'width' && grid.isRightToLeft() ? -1 : 1;
      // Headers at the far end grow towards the cells.
      const isTowards = resized.index === undefined && resized.axis.endsWith('End') ? -1 : 1;
      return {
        start: () => {
          this.#resized = resized;
          this.#showEdge(resized);
        },
        move: ({ x, y }) => this.#setSize(resized, old + (dimension === 'width' ? x : y) * sign * isTowards),
        end: (event, isCancelled) => {
          this.#resized = undefined;
          this.#hideEdge();
          if (isCancelled) this.#setSize(resized, old);
          else this.#finish(resized, old, event);
        },
      };
    });
    grid.frame.databody.addEventListener('dblclick', (event) => {
      const item = grid.findItem(event.target);
      const dimension = getDimension(event.target);
      if (!dimension || item?.type !== 'header') return;
      event.stopPropagation();
      // Those of groups have no contents of their own.
      if (grid.headers[item.axis].get(item.index) !== item) return;
      const resized = this.#describe(item, dimension);
      if (resized.index !== undefined) this.#resizeAll(resized, event, (each) => this.#measure(each));
    });
  }

  /** Whether users may change the width or height of a header. */
  isEnabled(item: GridHeader | GridLabel, dimension: Dimension): boolean {
    const option = this.grid.options.header?.[item.axis]?.resizable?.[dimension];
    return (typeof option === 'function' ? option(this.grid.content.getContext(item)) : option) === 'enable';
  }

  /** The size that a user who types one begins with. */
  getSize(item: GridHeader, dimension: Dimension): number {
    return this.#getSize(this.#describe(item, dimension));
  }

  /** Gives a row, column or level the size that a user has typed. */
  resize(item: GridHeader, dimension: Dimension, size: number, event: Event): void {
    this.#resizeAll(this.#describe(item, dimension), event, () => size);
  }

  dress(item: GridItem): void {
    if (item.type === 'cell') return;
    for (const old of item.element.querySelectorAll(`:scope > .${RESIZER_CLASS}`)) old.remove();
    for (const dimension of ['width', 'height'] as const) {
      // A label stands for its level alone.
      const isForLevel = (dimension === 'width') === (getDirection(item.axis) === 'row');
      if ((item.type === 'label' && !isForLevel) || !this.isEnabled(item, dimension)) continue;
      const resizer = document.createElement('span');
      resizer.className = `${RESIZER_CLASS} ${RESIZER_CLASS}-${dimension}`;
      resizer.dataset.dimension = dimension;
      item.element.append(resizer);
    }
  }

  /** The column may move below the user's hand. */
  followMove({ axis, operation, index }: AxisMove): void {
    const resized = this.#resized;
    if (resized?.index === undefined || getDirection(resized.axis) !== axis || index > resized.index) return;
    resized.index += operation === 'insert' ? 1 : -1;
  }

  /** The edge of a header over several columns is that of the last one. */
  #describe(item: GridHeader | GridLabel, dimension: Dimension): Resized {
    const { axis, level } = item;
    const isLevel = (dimension === 'width') === (getDirection(axis) === 'row');
    if (item.type === 'label' || isLevel) {
      return { axis, dimension, level: item.type === 'header' ? level + item.depth - 1 : level };
    }
    return { axis, dimension, level, index: item.index + item.extent - 1 };
  }

  /** Marks all headers whose edge the user moves: that of a group is the edge of its last column as well. */
  #showEdge(resized: Resized): void {
    const { axis, index, level } = resized;
    const { headers, labels } = this.grid;
    const moved: (GridHeader | GridLabel | undefined)[] = [...headers[axis].getAll()].filter((header) =>
      index === undefined
        ? header.level + header.depth - 1 === level
        : header.index + header.extent - 1 === index,
    );
    if (index === undefined) moved.push(labels.get(axis, level));
    for (const item of moved) item?.element.classList.add(`${RESIZED_CLASS}-${this.#getEdge(resized)}`);
  }

  /** Levels of headers at the far ends have theirs towards the cells. "start" is on the left in both directions. */
  #getEdge({ axis, dimension, index }: Resized): (typeof EDGES)[number] {
    const isTowards = index === undefined && axis.endsWith('End');
    if (dimension === 'height') return isTowards ? 'top' : 'bottom';
    return isTowards === this.grid.isRightToLeft() ? 'end' : 'start';
  }

  #hideEdge(): void {
    for (const name of EDGES.map((edge) => `${RESIZED_CLASS}-${edge}`)) {
      for (const element of this.grid.root.querySelectorAll(`.${name}`)) element.classList.remove(name);
    }
  }

  #getSize({ axis, index, level }: Resized): number {
    const { sizes, levels } = this.grid;
    return index === undefined ? levels[axis][level] : sizes[getDirection(axis)].getSize(index);
  }

  #setSize({ axis, index, level }: Resized, wanted: number): void {
    const { grid } = this;
    const size = Math.max(Math.round(wanted), MINIMUM);
    if (index === undefined) {
      grid.sizeCache.chosenLevels[axis][level] = size;
      setLevels(grid, axis, grid.levels[axis]);
    } else {
      const direction: GridAxis = getDirection(axis);
      grid.sizes[direction].setSize(index, size);
      grid.sizeCache.choose(direction, this.#getKey(direction, index), size);
    }
    grid.layOut();
    if (index === undefined) grid.scrolling.restore();
    grid.loading.follow();
  }

  #getKey(axis: GridAxis, index: number): unknown {
    const { cells } = this.grid;
    return (axis === 'row' ? cells.getRow(index) : cells.getColumn(index))?.key;
  }

  /** Other rows or columns that are selected with the one get the same size. */
  #finish(resized: Resized, old: number, event: Event): void {
    const size = this.#getSize(resized);
    if (size === old) return;
    for (const index of this.#getOthers(resized)) this.#setSize({ ...resized, index }, size);
    this.#report(resized, old, event);
  }

  #resizeAll(resized: Resized, event: Event, getSize: (resized: Resized) => number): void {
    const old = this.#getSize(resized);
    for (const index of [resized.index, ...this.#getOthers(resized)]) {
      const each = { ...resized, index };
      this.#setSize(each, getSize(each));
    }
    if (this.#getSize(resized) !== old) this.#report(resized, old, event);
  }

  #getOthers({ axis, index }: Resized): number[] {
    if (index === undefined) return [];
    const direction = getDirection(axis);
    const [first, last] = this.grid.selection.getWholeSpan(direction, index) ?? [index, index];
    const { start, end } = this.grid.getLoaded()[direction];
    const [from, to] = [Math.max(first, start), Math.min(last, end - 1)];
    return Array.from({ length: Math.max(to - from + 1, 0) }, (_, i) => from + i).filter(
      (each) => each !== index,
    );
  }

  /** What the contents of a row or column take that are in the page. */
  #measure(resized: Resized): number {
    const { grid } = this;
    const { axis, dimension, index = 0 } = resized;
    const direction = getDirection(axis);
    const header = grid.headers[axis].get(index);
    const cells = [...grid.cells.getCells()].filter(
      (cell) => cell[direction].index === index && cell[`${direction}Extent`] === 1,
    );
    const elements = [...cells, ...(header?.extent === 1 ? [header] : [])].map(({ element }) => element);
    const known = elements.map(({ style }) => style[dimension]);
    for (const { style } of elements) style[dimension] = 'max-content';
    const sizes = elements.map((element) => Math.ceil(element.getBoundingClientRect()[dimension]));
    for (const [i, { style }] of elements.entries()) style[dimension] = known[i];
    return Math.max(...sizes, MINIMUM);
  }

  #report(resized: Resized, old: number, event: Event): void {
    const { grid } = this;
    const { axis, dimension, index, level } = resized;
    const header =
      index === undefined
        ? grid.headers[axis].get(grid.getLoaded()[getDirection(axis)].start, level)
        : grid.headers[axis].get(index);
    const box = header?.element.getBoundingClientRect();
    const newDimensions = { width: Math.round(box?.width ?? 0), height: Math.round(box?.height ?? 0) };
    const change = this.#getSize(resized) - old;
    grid.fireEvent('resize', event, {
      header: header?.key,
      oldDimensions: { ...newDimensions, [dimension]: newDimensions[dimension] - change },
      newDimensions,
      size: `${newDimensions[dimension]}px`,
    });
  }
}

function getDimension(target: EventTarget | null): Dimension | undefined {
  const isResizer = target instanceof HTMLElement && target.classList.contains(RESIZER_CLASS);
  return isResizer ? (target.dataset.dimension as Dimension) : undefined;
}
