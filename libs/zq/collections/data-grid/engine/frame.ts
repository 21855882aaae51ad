import { CONTEXT_ATTR } from 'zqs/zqattributes';
import type { HeaderAxis } from '../element/grid-options';
import { CLASSES } from '../style-classes';
import { getLastingHeaders, type LastingHeaders } from './lasting-headers';

/** Where the headers on two sides meet. Their labels stand there. */
export type Corner = 'topStart' | 'topEnd' | 'bottomStart' | 'bottomEnd';

function make(className: string, ...children: HTMLElement[]): HTMLElement {
  const element = document.createElement('div');
  element.className = className;
  element.setAttribute('role', 'presentation');
  element.append(...children);
  return element;
}

/**
 * What stands around the cells of a grid. All of it is in one element that scrolls, and the headers stick to its edges:
 * so the browser keeps them beside their cells, also while a finger flings them.
 */
export class GridFrame {
  readonly content = make(CLASSES.content);
  readonly bands: Record<HeaderAxis, HTMLElement> = {
    row: make(`${CLASSES.header} zq-datagrid-row-headers`),
    column: make(`${CLASSES.header} zq-datagrid-column-headers`),
    rowEnd: make(`${CLASSES.endheader} zq-datagrid-row-end-headers`),
    columnEnd: make(`${CLASSES.endheader} zq-datagrid-column-end-headers`),
  };
  readonly corners: Record<Corner, HTMLElement> = {
    topStart: make(`${CLASSES.corner} zq-datagrid-corner-start`),
    topEnd: make(`${CLASSES.corner} zq-datagrid-corner-end`),
    bottomStart: make(`${CLASSES.corner} zq-datagrid-corner-start`),
    bottomEnd: make(`${CLASSES.corner} zq-datagrid-corner-end`),
  };
  readonly #top = make('zq-datagrid-top', this.corners.topStart, this.bands.column, this.corners.topEnd);
  readonly #middle = make('zq-datagrid-middle', this.bands.row, this.content, this.bands.rowEnd);
  readonly #bottom = make(
    'zq-datagrid-bottom',
    this.corners.bottomStart,
    this.bands.columnEnd,
    this.corners.bottomEnd,
  );
  readonly scroller = make(CLASSES.scroller, this.#top, this.#middle, this.#bottom);
  readonly databody = make(CLASSES.databody, this.scroller);
  /** What can be seen of the cells, in pixels, once the headers have made way that don't stay. */
  viewport = { width: 0, height: 0 };
  #lasting: LastingHeaders = { row: 0, rowEnd: 0 };
  /** The room inside of the scroll bars, in pixels. Both are 0 while the grid is hidden. */
  #room = { width: 0, height: 0 };
  #contentSize = { width: 0, height: 0 };
  /** The space that each side's headers take, in pixels. */
  readonly #thickness: Record<HeaderAxis, number> = { row: 0, column: 0, rowEnd: 0, columnEnd: 0 };
  readonly #levels: Record<HeaderAxis, number[]> = { row: [], column: [], rowEnd: [], columnEnd: [] };

  constructor() {
    for (const axis of ['column', 'columnEnd'] as const) this.bands[axis].setAttribute('role', 'row');
    // Not a tab stop of its own, as browsers make of what scrolls.
    this.databody.tabIndex = -1;
    // What is in the cells can be waited for apart from the grid, which is busy itself meanwhile.
    this.content.setAttribute(CONTEXT_ATTR, '');
  }

  /** How far users scroll across until the headers before the cells have made way. */
  get headerWay(): number {
    return this.#thickness.row - this.#lasting.row;
  }

  /** By how many pixels the headers before the cells still have to make way. */
  getRestOfHeaderWay(): number {
    return Math.max(this.headerWay - Math.abs(this.databody.scrollLeft), 0);
  }

  /** Where the cells can be seen in the window. */
  getViewBox(isRightToLeft: boolean): DOMRect {
    const { databody, viewport } = this;
    const { left, top } = databody.getBoundingClientRect();
    const rest = this.getRestOfHeaderWay();
    const start =
      left + databody.clientLeft + (isRightToLeft ? this.#lasting.rowEnd : this.#lasting.row + rest);
    const above = top + databody.clientTop + this.#thickness.column;
    return new DOMRect(start, above, viewport.width - rest, viewport.height);
  }

  /**
   * Reads the room anew, and gives it: none for a hidden grid. That keeps its viewport, since nobody tells when it was
   * hidden for less than a frame.
   */
  measure(): { width: number; height: number } {
    const { clientWidth: width, clientHeight: height } = this.databody;
    if (width > 0 && height > 0) {
      this.#room = { width, height };
      this.#updateViewport();
    }
    return { width, height };
  }

  /** Takes in how many pixels each level of the headers on a side takes, from the outermost. */
  setLevels(axis: HeaderAxis, sizes: number[]): void {
    if (String(this.#levels[axis]) === String(sizes)) return;
    this.#levels[axis] = sizes;
    this.#thickness[axis] = sizes.reduce((total, size) => total + size, 0);
    const { row, column, rowEnd, columnEnd } = this.#thickness;
    this.#top.style.height = `${column}px`;
    this.#bottom.style.height = `${columnEnd}px`;
    this.bands.row.style.width = `${row}px`;
    this.bands.rowEnd.style.width = `${rowEnd}px`;
    for (const [corner, width] of [
      ['topStart', row],
      ['bottomStart', row],
      ['topEnd', rowEnd],
      ['bottomEnd', rowEnd],
    ] as const) {
      this.corners[corner].style.width = `${width}px`;
    }
    this.#updateViewport();
  }

  /** Makes room for all cells, in pixels. */
  setContentSize(width: number, height: number): void {
    const { row, rowEnd } = this.#thickness;
    const old = this.#contentSize;
    this.scroller.style.width = `${width + row + rowEnd}px`;
    if (width === old.width && height === old.height) return;
    this.#contentSize = { width, height };
    this.#middle.style.height = `${height}px`;
    for (const part of [this.content, this.bands.column, this.bands.columnEnd])
      part.style.width = `${width}px`;
    // A scroll bar that comes or goes takes room, or gives it back.
    const hasBars = (size: typeof old) =>
      `${size.width > this.viewport.width} ${size.height > this.viewport.height}`;
    if (hasBars(old) !== hasBars(this.#contentSize)) this.measure();
  }

  #updateViewport(): void {
    const { width, height } = this.#room;
    const { row, column, rowEnd, columnEnd } = this.#thickness;
    const lasting = getLastingHeaders(this.#levels, width);
    this.#lasting = lasting;
    this.viewport = {
      width: Math.max(width - lasting.row - lasting.rowEnd, 0),
      height: Math.max(height - column - columnEnd, 0),
    };
    // Headers that stick cover what lies below them, and what is scrolled into view must not end up there.
    this.databody.style.scrollPaddingBlock = `${column}px ${columnEnd}px`;
    this.databody.style.scrollPaddingInline = `${lasting.row}px ${lasting.rowEnd}px`;
    for (const [name, pixels] of Object.entries({
      'row-headers': lasting.row,
      'column-headers': column,
      'column-end-headers': columnEnd,
      'header-way': row - lasting.row,
      'end-header-way': rowEnd - lasting.rowEnd,
    })) {
      this.scroller.style.setProperty(`--zq-datagrid-${name}`, `${pixels}px`);
    }
  }
}
