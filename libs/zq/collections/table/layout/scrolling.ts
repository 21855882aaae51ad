import { DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
import { KeyUtils } from 'zqs/zqcore-base';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { DataProvider } from 'zqs/zqdataprovider';
import { DomUtils } from 'zqs/zqdomutils';
import { mayContainKey } from 'zqs/zqkeychecks';
import { findElementAt } from 'zqs/zqscroller';
import { getWantedPosition, type ItemNames } from 'zqs/zqscrollposition';
import { ScrollTracker } from 'zqs/zqscrolltracker';
import type { Reason } from '../rows/row-feed';
import type { TableRow } from '../rows/row-list';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';
import type { RowPlace, TableScrollPosition } from '../table-options';

const NAMES: ItemNames<TableScrollPosition> = {
  x: [['columnKey'], ['columnIndex']],
  y: [['rowKey'], ['rowIndex']],
};

/** Frames after which all rows in sight have the height that they keep. */
const SETTLING_FRAMES = 10;

/** Rows that stay in sight are measured where they would stand otherwise. */
function measureAtRest<T>({ classList, style }: HTMLElement, measure: () => T): T {
  if (!classList.contains(TABLE_CLASSES.stickyRow)) return measure();
  style.position = 'static';
  const result = measure();
  style.removeProperty('position');
  return result;
}

/** Reports where the table is scrolled to, and takes it elsewhere. */
export class Scrolling {
  #tracker?: ScrollTracker;
  #reported?: TableScrollPosition;
  /** A position whose row is still to be fetched. */
  #wanted?: TableScrollPosition;
  #whenThere?: () => void;
  /** Counts the ways to rows, since each one ends those before. */
  #wayCount = 0;

  constructor(private readonly table: Table) {}

  connect(): void {
    this.#tracker = new ScrollTracker(this.#getScroller(), (event) => this.#handleScroll(event));
  }

  disconnect(): void {
    this.#tracker?.stop();
    this.#tracker = undefined;
    this.#wanted = undefined;
  }

  /** Whether the table has to fetch rows to get to where it is to be scrolled. */
  wantsMore(): boolean {
    return this.#wanted !== undefined;
  }

  /** The first row that can be seen below the header. */
  findTopRow(): TableRow | undefined {
    return this.#findRowAt(this.#getVisible().top);
  }

  /** How many rows have to be there for the user to find everything as it is. */
  countRowsInUse(): number {
    const { rows, active } = this.table;
    const lowest = this.#findRowAt(this.#getVisible().bottom) ?? rows.at(rows.size - 1);
    return Math.max(rows.indexOf(lowest), rows.indexOf(active.getRow())) + 1;
  }

  /** To be called before rows are replaced. What it gives takes the user back to the same row, or to the top. */
  keepPlace(reason: Reason): () => void {
    const scroller = this.#getScroller();
    const top = scroller.scrollTop > 0 ? this.findTopRow() : undefined;
    const offset = top?.element.getBoundingClientRect().top;
    return () => {
      if (reason !== 'refresh') {
        if (!this.table.layout.isScrolledOutside()) scroller.scrollTop = 0;
        // Unless the page has set a position too.
        const position = this.table.getOption('scrollPosition') ?? {};
        if (!KeyUtils.equals(position, this.#reported ?? {})) this.sync();
      } else if (top && this.table.rows.get(top.key) === top) {
        scroller.scrollTop += top.element.getBoundingClientRect().top - Number(offset);
      }
    };
  }

  /** Takes the table to the position that the page has set, or notes that rows are needed to get there. */
  sync(position = this.#readPosition()): void {
    if (!this.table.layout.hasSize()) return;
    const { rowKey, x, y, offsetX = 0, offsetY = 0 } = position;
    const column = this.#findColumn(position);
    const left = column < 0 ? x : this.table.layout.getColumnStart(column) + offsetX;
    const scroller = this.#getScroller();
    const startTask = () => this.table.tasks.start('is scrolling');
    // As a scroll of the user's it would end the search for the row.
    if (typeof left === 'number') {
      this.#tracker?.scroll(() => DomUtils.setScrollLeft(scroller, Math.max(left, 0)), startTask);
    }
    // Whoever may not look for the row goes by its index.
    const wanted = rowKey == null || this.#mayGoTo(rowKey) ? position : { ...position, rowKey: null };
    const row = this.#findRow(wanted);
    if (!row && this.#mayFetch(wanted)) {
      if (wanted !== this.#wanted) this.#checkKey(wanted);
      this.#wanted = wanted;
      this.table.feed.fillViewport(true);
      return;
    }
    this.#wanted = undefined;
    const whenThere = this.#whenThere;
    this.#whenThere = undefined;
    if (row) whenThere?.();
    const top = row ? this.#getRowTop(row) + offsetY : y;
    if (typeof top !== 'number') {
      if (typeof left === 'number') this.#report();
      return;
    }
    this.#tracker?.scrollTo(top, startTask);
    // Rows below let it come to the top.
    const isTooShort = row && top - scroller.scrollTop >= 1;
    if (isTooShort && this.table.feed.hasMore()) this.#wanted = wanted;
    else {
      this.#report();
      if (row) this.#stayAt(row, offsetY);
    }
  }

  /** Takes the table back to where it was before it moved in the page. */
  restore(): void {
    if (this.#reported && this.table.queue.isIdle()) this.sync(this.#reported);
  }

  /** Scrolls to a row that may still have to be fetched, and calls back once it is there. */
  bring(place: RowPlace, callback: () => void): void {
    this.#whenThere = callback;
    this.sync(place);
  }

  /** Goes on to a position whose row was still to be fetched. */
  continue(): void {
    this.#markStuckRows();
    if (this.#wanted) this.sync(this.#wanted);
  }

  /** Scrolls as little as shows the whole element. */
  show(element: HTMLElement): void {
    const box = measureAtRest(element, () => element.getBoundingClientRect());
    const { top: edge, bottom } = this.#getVisible();
    const top = edge + this.#getStuckHeight(element);
    const scroller = this.#getScroller();
    if (box.top < top) scroller.scrollTop -= top - box.top;
    else if (box.bottom > bottom) scroller.scrollTop += Math.min(box.bottom - bottom, box.top - top);
  }

  showColumn(columnIndex: number): void {
    const { layout } = this.table;
    if (layout.getFrozenEdge(columnIndex)) return;
    const scroller = this.#getScroller();
    const start = layout.getColumnStart(columnIndex);
    const room = scroller.clientWidth - layout.getFrozenWidth('start') - layout.getFrozenWidth('end');
    const end = start + layout.getWidth(columnIndex) - room;
    const x = Math.abs(scroller.scrollLeft);
    if (x > start || end > start) DomUtils.setScrollLeft(scroller, start);
    else if (x < end) DomUtils.setScrollLeft(scroller, end);
  }

  /** Rows get their real heights only once they are in sight, and move those below them. */
  #stayAt(row: TableRow, offset: number): void {
    const way = ++this.#wayCount;
    const endTask = this.table.tasks.start('is scrolling to a row');
    const step = (frames: number) => {
      const isOver = way !== this.#wayCount || !this.#tracker || this.table.rows.get(row.key) !== row;
      if (isOver || frames === 0) {
        endTask();
        return;
      }
      const top = this.#getRowTop(row) + offset;
      if (Math.abs(top - this.#getScroller().scrollTop) >= 1) {
        this.#tracker?.scrollTo(top, () => this.table.tasks.start('is scrolling'));
        this.#report();
      }
      requestAnimationFrame(() => step(frames - 1));
    };
    requestAnimationFrame(() => step(SETTLING_FRAMES));
  }

  /** Lets the theme tell rows that stay in sight from those that stand at their own place. */
  #markStuckRows(): void {
    if (!this.table.getOption('rowSticky')) return;
    const elements = Array.from(this.table.rows, ({ element }) => element);
    const isStuck = elements.map((element, i) => {
      if (!element.classList.contains(TABLE_CLASSES.stickyRow) || !elements[i + 1]) return false;
      // Then it covers the row that follows it.
      return element.getBoundingClientRect().bottom - elements[i + 1].getBoundingClientRect().top >= 1;
    });
    elements.forEach(({ classList }, i) => {
      if (isStuck[i] !== classList.contains(TABLE_CLASSES.stuckRow)) classList.toggle(TABLE_CLASSES.stuckRow);
    });
  }

  /** What the last row that stays in sight covers of the rows behind it. */
  #getStuckHeight(element: HTMLElement): number {
    if (!this.table.getOption('rowSticky')) return 0;
    const { rows } = this.table;
    const before = [...rows].slice(0, Math.max(rows.indexOf(rows.find(element)), 0));
    const stuck = before.findLast((row) => row.element.classList.contains(TABLE_CLASSES.stickyRow));
    return stuck?.element.offsetHeight ?? 0;
  }

  #getScroller(): HTMLElement {
    return this.table.layout.getScroller();
  }

  /** The part of the window in which rows can be seen: what stays in sight covers the rest. */
  #getVisible(): { top: number; bottom: number } {
    const { top, bottom } = this.table.layout.getCovered();
    const scroller = this.#getScroller();
    const { scrollerOffsetTop = 0, scrollerOffsetBottom = 0 } =
      this.table.getOption('scrollPolicyOptions') ?? {};
    const edge = scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().top;
    const start = edge + scroller.clientTop;
    const [covered, coveredBelow] = this.table.layout.isScrolledOutside()
      ? [scrollerOffsetTop, scrollerOffsetBottom]
      : [0, 0];
    return {
      top: start + top + covered,
      bottom: start + scroller.clientHeight - bottom - coveredBelow,
    };
  }

  #findRowAt(line: number): TableRow | undefined {
    if (this.table.getOption('rowSticky')) return this.#findMovingRowAt(line);
    // A hair below, since what sticks to the line ends there too.
    const body = findElementAt(this.table.structure.bodies, line + 0.5);
    const element = body && findElementAt(body, line + 0.5);
    return element && this.table.rows.find(element);
  }

  /** Rows that stay in sight tell nothing of where the table stands. */
  #findMovingRowAt(line: number): TableRow | undefined {
    const rows = [...this.table.rows].filter(
      ({ element }) => !element.classList.contains(TABLE_CLASSES.stickyRow),
    );
    let [low, high] = [0, rows.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (rows[middle].element.getBoundingClientRect().bottom > line) high = middle;
      else low = middle + 1;
    }
    return rows[low];
  }

  /** How far the table is scrolled when the row is the first that can be seen. */
  #getRowTop({ element }: TableRow): number {
    const scroller = this.#getScroller();
    const edge = scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().top;
    const covered = this.#getVisible().top - edge - scroller.clientTop;
    const top = measureAtRest(element, () => DataCollectionUtils.calculateOffsetTop(scroller, element));
    return Math.max(top - covered, 0);
  }

  #readPosition(): TableScrollPosition {
    return getWantedPosition(this.table.getOption('scrollPosition') ?? {}, this.#reported, NAMES);
  }

  #findColumn({ columnKey, columnIndex = -1 }: TableScrollPosition): number {
    const { columns } = this.table;
    const place = columnKey == null ? -1 : columns.indexOf(columnKey);
    return place < 0 && columnIndex < columns.length ? columnIndex : place;
  }

  #findRow({ rowKey, rowIndex = -1 }: TableScrollPosition): TableRow | undefined {
    const { rows } = this.table;
    return (rowKey == null ? undefined : rows.get(rowKey)) ?? rows.at(rowIndex);
  }

  /** Whether the row is there, or may be fetched on the way to it. */
  #mayGoTo(key: unknown): boolean {
    const { rows } = this.table;
    const scrollToKey = this.table.getOption('scrollToKey');
    if (scrollToKey === 'never' || scrollToKey === 'always' || rows.has(key)) return scrollToKey !== 'never';
    const data = this.table.getOption('data');
    if (!DataProviderFeatureChecker.isDataProvider(data)) return true;
    return (data as DataProvider).getCapability?.('fetchFirst')?.iterationSpeed === 'immediate';
  }

  #mayFetch({ rowKey, rowIndex, y }: TableScrollPosition): boolean {
    const { rows, feed } = this.table;
    const { maxCount = Number.POSITIVE_INFINITY } = this.table.getOption('scrollPolicyOptions') ?? {};
    if (!feed.hasMore() || rows.size >= maxCount) return false;
    if (rowKey != null) return true;
    if (rowIndex !== undefined) return rowIndex < maxCount;
    const scroller = this.#getScroller();
    return Number(y) > scroller.scrollHeight - scroller.clientHeight;
  }

  /** Nobody has to read all rows to find out that one is not among them. */
  async #checkKey(position: TableScrollPosition): Promise<void> {
    const { provider } = this.table.feed;
    if (position.rowKey == null || !provider || (await mayContainKey(provider, position.rowKey))) return;
    if (this.#wanted === position) this.sync({ ...position, rowKey: null });
  }

  #handleScroll(event: Event): void {
    // The user goes elsewhere now.
    this.#wanted = undefined;
    this.#report(event);
  }

  #report(event?: Event): void {
    this.#markStuckRows();
    const position = this.#readCurrent();
    this.#reported = position;
    if (KeyUtils.equals(position, this.table.getOption('scrollPosition') ?? null)) return;
    this.table.setOption('scrollPosition', position, event);
  }

  /** A position that leads back to where the table stands now. */
  #readCurrent(): TableScrollPosition {
    const { columns, rows, layout } = this.table;
    if (!layout.hasSize()) return { x: 0, y: 0 };
    const scroller = this.#getScroller();
    const [x, y] = [Math.abs(scroller.scrollLeft), scroller.scrollTop];
    const columnIndex = columns.all.findLastIndex((_, i) => layout.getColumnStart(i) <= x);
    const row = this.findTopRow();
    return {
      x,
      y,
      ...(columnIndex >= 0 && {
        columnKey: columns.at(columnIndex)?.id,
        columnIndex,
        offsetX: x - layout.getColumnStart(columnIndex),
      }),
      ...(row && { rowKey: row.key, rowIndex: rows.indexOf(row), offsetY: y - this.#getRowTop(row) }),
    };
  }
}
