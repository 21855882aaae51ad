import { DomUtils } from 'zqs/zqdomutils';
import { Logger } from 'zqs/zqlogger';
import { findScroller } from 'zqs/zqscroller';
import type { Column } from '../columns/column-list';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';
import type { Length } from '../table-options';
import { type ColumnNeed, getPaperTracks, shareWidth, sum } from './column-widths';

/** Milliseconds in which several changes of the table's size lead to one new layout. */
const RESIZE_PAUSE = 50;
/** Rows that tell how wide the columns need to be. */
const MEASURED_ROWS = 50;
/** Longer texts take several lines. */
const WIDEST_CONTENT = 'fit-content(24rem)';
/** Pixels that are more than any page gives a table. */
const UNLIMITED = 99_999;
/** Pixels that the narrowest column still has. */
const NARROWEST = 48;
/** The part of the table's width that columns may take up which stay in sight. With more, no other could be read. */
const FROZEN_PART = 0.6;

const EDGES = ['start', 'end'] as const;
type Edge = (typeof EDGES)[number];

/** Its cells stay in their rows, so that those of the next columns keep their places. */
const isHidden = ({ width }: Column) => Number.parseFloat(String(width)) === 0;

function getRowWidths(row: Element): number[] {
  return getComputedStyle(row).gridTemplateColumns.split(' ').map(Number.parseFloat);
}

/** Knows what scrolls the table, and how wide its columns are. */
export class TableLayout {
  #scroller?: HTMLElement;
  /** Whether the content has to be measured, and whether that was done when there were rows. */
  #isUnknown = true;
  #hasMeasuredRows = false;
  /** What the texts and the words in each column need, those beside the columns included. */
  #content: number[] = [];
  #words: number[] = [];
  /** Below these widths no column gives way: the words, or more where the user has changed a column before it. */
  #least: number[] = [];
  #room = 0;
  #widths: number[] = [];
  /** Whether columns have got other widths, and rows other heights. */
  #areHeightsOld = false;
  /** By column id, with the column as the page has described it then. */
  readonly #userWidths = new Map<string, { pixels: number; column: Column }>();
  readonly #handleResize = () => this.table.fit();
  /** Begins anew each time that something waits, or it would miss a table that was hidden for less than a frame. */
  readonly #display = new ResizeObserver(() => {
    if (!this.hasSize()) return;
    this.#display.disconnect();
    requestAnimationFrame(this.#handleResize);
  });

  constructor(private readonly table: Table) {}

  connect(): void {
    if (this.table.getOption('layout') === 'fixed' && !this.table.structure.isSticky) {
      Logger.error(
        'The current theme does not support the layout="fixed" attribute setting of the <zq-table>.',
      );
    }
    const { container, bottomSlot } = this.table.structure;
    for (const element of [container, bottomSlot]) {
      DomUtils.addResizeListener(element, this.#handleResize, RESIZE_PAUSE, true);
    }
  }

  disconnect(): void {
    const { container, bottomSlot } = this.table.structure;
    for (const element of [container, bottomSlot]) DomUtils.removeResizeListener(element, this.#handleResize);
    this.#display.disconnect();
    this.#scroller = undefined;
  }

  /** The element that scrolls the rows: the table's own one, or one around the table. */
  getScroller(): HTMLElement {
    const { container, scroller } = this.table.structure;
    this.#scroller ??=
      findScroller(this.table.getOption('scrollPolicyOptions')?.scroller, container) ?? scroller;
    return this.#scroller;
  }

  isScrolledOutside(): boolean {
    return this.getScroller() !== this.table.structure.scroller;
  }

  forgetScroller(): void {
    this.#scroller = undefined;
  }

  /** Lets the content decide anew how wide the columns are. */
  forgetContent(): void {
    this.#isUnknown = true;
  }

  /** False while the table isn't displayed. */
  hasSize(): boolean {
    return this.table.structure.container.offsetWidth > 0;
  }

  /** Lets the table settle once it is displayed. */
  awaitSize(): void {
    this.#display.disconnect();
    if (!this.hasSize()) this.#display.observe(this.table.structure.container);
  }

  /** Whether the table is displayed, and its columns have widths. */
  isSized(): boolean {
    return this.table.element.classList.contains('zq-table-sized') && this.hasSize();
  }

  /** Keeps a cell in sight whose column wants that, or out of it. */
  place(cell: HTMLElement, columnIndex: number): void {
    const column = this.table.columns.at(columnIndex);
    if (column && isHidden(column)) cell.classList.add(TABLE_CLASSES.hiddenCell);
    const edge = column?.frozenEdge;
    if (!edge) return;
    cell.classList.add(edge === 'start' ? TABLE_CLASSES.frozenStart : TABLE_CLASSES.frozenEnd);
    const offset = `var(--zq-table-${edge}-${columnIndex}) + var(--zq-table-offset-${edge}, 0px)`;
    cell.style.setProperty(`inset-inline-${edge}`, `calc(${offset})`);
  }

  /** Lets a mark at the edge of a header reach down to the last row that can be seen. */
  measureLines(): void {
    const { element } = this.table;
    const height = Math.min(this.getScroller().clientHeight, element.offsetHeight);
    element.style.setProperty('--zq-table-line', `${height}px`);
  }

  /** Pixels that header and footer cover of what scrolls. */
  getCovered(): { top: number; bottom: number } {
    const { header, footer, isSticky } = this.table.structure;
    return isSticky ? { top: header.offsetHeight, bottom: footer.offsetHeight } : { top: 0, bottom: 0 };
  }

  /** The edge at which a column stays in sight, if it does. */
  getFrozenEdge(columnIndex: number): Edge | undefined {
    return this.#isNarrow() ? undefined : this.table.columns.at(columnIndex)?.frozenEdge;
  }

  getWidth(columnIndex: number): number {
    return this.#widths[columnIndex + this.table.edges.count().start];
  }

  /** Pixels at an edge that columns take up which stay in sight there. */
  getFrozenWidth(edge: Edge): number {
    if (this.#isNarrow()) return 0;
    const { start, end } = this.table.edges.count();
    const outer = edge === 'start' ? this.#widths.slice(0, start) : end > 0 ? this.#widths.slice(-end) : [];
    const frozen = this.table.columns.all.map((column, i) =>
      column.frozenEdge === edge ? this.getWidth(i) : 0,
    );
    return sum(outer) + sum(frozen);
  }

  /** How far the table is scrolled sideways when the column is the first that can be seen. */
  getColumnStart(columnIndex: number): number {
    const start = this.#getStart();
    if (columnIndex === 0) return start;
    const { columns, edges } = this.table;
    const others = columns.all.map((_, i) => i).slice(0, columnIndex);
    const moving = others.filter((i) => this.getFrozenEdge(i) !== 'start');
    // What stands beside the columns scrolls with them only when they all do.
    const beside = this.#isNarrow() ? this.#widths.slice(0, edges.count().start) : [];
    return sum([start, ...beside, ...moving.map((i) => this.getWidth(i))]);
  }

  /** Brings the columns in line with the room that there is. Without news it changes nothing. */
  update(): void {
    if (!this.hasSize()) {
      this.awaitSize();
      return;
    }
    this.#limitHeight();
    const { container, scroller } = this.table.structure;
    const room = this.isScrolledOutside() ? container.clientWidth : scroller.clientWidth;
    const needsMeasuring = this.#isUnknown || (!this.#hasMeasuredRows && this.table.rows.size > 0);
    const isNew = needsMeasuring || room !== this.#room;
    if (!isNew && !this.#areHeightsOld) return;
    const restorePlace = this.table.sight.holdPlace();
    if (needsMeasuring) this.#measure();
    this.#isUnknown = false;
    this.#room = room;
    if (isNew) this.#apply();
    this.#areHeightsOld = false;
    this.table.rows.bodies.forgetHeights();
    this.table.farRows.forgetRowHeight();
    restorePlace();
  }

  /**
   * Pages that have hidden a table may show it again as a block. Then the rows don't give way by themselves to what
   * stands below them.
   */
  #limitHeight(): void {
    const { container, scroller, element, isSticky, bottomSlot } = this.table.structure;
    const { style } = isSticky ? scroller : element;
    if (this.isScrolledOutside() || getComputedStyle(container).display === 'flex') {
      style.removeProperty('min-height');
      style.removeProperty('max-height');
      return;
    }
    const ruler = document.createElement('div');
    ruler.style.height = `${UNLIMITED}px`;
    container.append(ruler);
    const room = container.clientHeight;
    ruler.remove();
    const below = bottomSlot.offsetHeight;
    style.minHeight = `calc(100% - ${below}px)`;
    style.maxHeight = room < UNLIMITED ? `${room - below}px` : 'none';
  }

  /** To be called before the user changes a column's width: the others are to stay as they are. */
  keepWidths(columnIndex: number): void {
    const { columns, edges } = this.table;
    const { start } = edges.count();
    columns.all.forEach((column, i) => {
      if (isHidden(column)) return;
      const width = this.getWidth(i);
      if (i < columnIndex) this.#userWidths.set(column.id, { pixels: width, column });
      if (i <= columnIndex || this.#userWidths.has(column.id)) return;
      // What is behind it shares the room that becomes free.
      this.#content[i + start] = width;
      this.#least[i + start] = width;
    });
  }

  setWidth(columnIndex: number, width: number): void {
    const column = this.table.columns.all[columnIndex];
    this.#userWidths.set(column.id, { pixels: width, column });
    this.#apply();
  }

  /** Pixels before the table in what scrolls it, without those that something else covers there. */
  #getStart(): number {
    if (!this.isScrolledOutside()) return 0;
    const scroller = this.getScroller();
    const { left, right } = this.table.element.getBoundingClientRect();
    const edge = scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().left;
    const before =
      DomUtils.getReadingDirection() === 'rtl'
        ? edge + scroller.clientLeft + scroller.clientWidth - right
        : left - edge - scroller.clientLeft;
    const { scrollerOffsetStart = 0 } = this.table.getOption('scrollPolicyOptions') ?? {};
    return before + Math.abs(scroller.scrollLeft) - scrollerOffsetStart;
  }

  /** Whether there is no room for columns that stay in sight, or the theme has none. */
  #isNarrow(): boolean {
    return this.table.element.classList.contains('zq-table-narrow');
  }

  /** Lets the rows say what they need, all in one layout of the page for each question. */
  #measure(): void {
    const { structure, rows, header } = this.table;
    const { scroller, headerRow, footerRow } = structure;
    const { scrollLeft, scrollTop } = scroller;
    const top = Math.max(rows.indexOf(this.table.sight.findTopRow()), 0);
    const places = Array.from({ length: MEASURED_ROWS }, (_, i) => top + i);
    const measured = places.flatMap((place) => rows.at(place)?.element ?? []);
    if (measured[0]) header.align(measured[0]);
    // Rows that haven't been painted yet say nothing of their content, unless they have to be.
    const unseen = new Set(measured.flatMap((row) => [row, row.parentElement as HTMLElement]));
    for (const { style } of unseen) style.setProperty('content-visibility', 'visible');
    const others = [footerRow, ...measured].filter((row) => row.isConnected);
    const isFixed = this.table.getOption('layout') === 'fixed' && structure.isSticky;
    const size = isFixed ? '0px' : WIDEST_CONTENT;
    const words = size === '0px' ? size : 'min-content';
    const headers = headerRow.isConnected ? [headerRow] : [];
    this.#content = this.#ask(measured.length > 0 ? others : [...headers, ...others], size);
    this.#words = this.#ask([...headers, ...others], words);
    // A header may take several lines before all rows below it do.
    this.#content = this.#content.map((width, i) => Math.max(width, this.#words[i]));
    this.#least = [...this.#words];
    for (const { style } of unseen) style.removeProperty('content-visibility');
    this.#hasMeasuredRows = rows.size > 0;
    // For a moment the table may have been too small for where it stood.
    Object.assign(scroller, { scrollLeft, scrollTop });
  }

  /** The width that each column gets when all columns are sized in a way of CSS. */
  #ask(rows: HTMLTableRowElement[], size: string): number[] {
    const { edges, columns, element, rendering } = this.table;
    const { start, end } = edges.count();
    // Without columns, the page's own rows say how many there are.
    const count = columns.length || Math.max(...rows.map((row) => rendering.getCells(row).length), 0);
    const beside = (cells: number) => Array<string>(cells).fill('max-content');
    const tracks = [...beside(start), ...Array<string>(count).fill(size), ...beside(end)];
    element.style.setProperty('--zq-table-columns', tracks.join(' '));
    // They take what they need only where there is room for it.
    element.style.setProperty('--zq-table-width', `${UNLIMITED}px`);
    const widths = rows.map(getRowWidths);
    return tracks.map((_, i) => Math.ceil(Math.max(...widths.map((row) => row[i] ?? 0), 0)));
  }

  #apply(): void {
    const { element, columns, edges, structure } = this.table;
    const { start, end } = edges.count();
    const needs: ColumnNeed[] = this.#content.map((content, i) => {
      const isBeside = i < start || i >= this.#content.length - end;
      if (isBeside) return { content, word: content, fixed: content, min: content, max: content };
      return { content, word: this.#least[i], ...this.#readLimits(columns.at(i - start)) };
    });
    this.#widths = shareWidth(needs, this.#room);
    const { style, classList } = element;
    style.setProperty('--zq-table-columns', this.#widths.map((width) => `${width}px`).join(' '));
    style.setProperty('--zq-table-width', `${sum(this.#widths)}px`);
    const { tracks, width } = getPaperTracks(needs, this.#words);
    style.setProperty('--zq-table-paper-columns', tracks.join(' '));
    structure.container.style.setProperty('--zq-table-paper-width', `${width}px`);
    structure.container.style.setProperty('--zq-table-screen-width', `${sum(this.#widths)}px`);
    classList.remove('zq-table-narrow');
    const frozen = sum(EDGES.map((edge) => this.getFrozenWidth(edge)));
    classList.toggle('zq-table-narrow', frozen > this.#room * FROZEN_PART || !structure.isSticky);
    this.#placeFrozen();
    classList.add('zq-table-sized');
    this.#areHeightsOld = true;
    if (!this.table.getOption('rowSticky')) return;
    // Rows that stay in sight do so below the header.
    style.setProperty('--zq-table-header-height', `${this.table.structure.header.offsetHeight}px`);
  }

  #readLimits(column: Column | undefined): Omit<ColumnNeed, 'content' | 'word'> {
    if (!column) return { min: NARROWEST, max: Number.POSITIVE_INFINITY };
    const { width, minWidth, maxWidth } = column;
    if (isHidden(column)) return { fixed: 0, min: 0, max: 0 };
    return {
      fixed: this.#getUserWidth(column) ?? this.#toPixels(width),
      min: this.#toPixels(minWidth) ?? NARROWEST,
      max: this.#toPixels(maxWidth) ?? Number.POSITIVE_INFINITY,
    };
  }

  /** Holds until the page gives the column another width, or shows another one in its place. */
  #getUserWidth({ id, field, width }: Column): number | undefined {
    const { pixels, column } = this.#userWidths.get(id) ?? {};
    if (column?.field === field && column?.width === width) return pixels;
    this.#userWidths.delete(id);
    return undefined;
  }

  /** Nothing for a length that leaves the width open. */
  #toPixels(length: Length | null | undefined): number | undefined {
    if (length == null || length === '' || length === 'auto') return undefined;
    const pixels = Number(length);
    if (!Number.isNaN(pixels)) return pixels;
    const ruler = document.createElement('div');
    ruler.style.width = String(length);
    if (!ruler.style.width) return undefined;
    this.table.structure.container.append(ruler);
    const { width } = ruler.getBoundingClientRect();
    ruler.remove();
    return width;
  }

  /** Columns that stay in sight stand side by side there. */
  #placeFrozen(): void {
    const { columns, edges, element } = this.table;
    const { start, end } = edges.count();
    const outer = {
      start: sum(this.#widths.slice(0, start)),
      end: end > 0 ? sum(this.#widths.slice(-end)) : 0,
    };
    const places = columns.all.map((_, i) => i);
    for (const edge of EDGES) {
      let offset = outer[edge];
      for (const i of edge === 'start' ? places : places.reverse()) {
        if (columns.at(i)?.frozenEdge !== edge) continue;
        element.style.setProperty(`--zq-table-${edge}-${i}`, `${offset}px`);
        offset += this.getWidth(i);
      }
    }
  }
}
