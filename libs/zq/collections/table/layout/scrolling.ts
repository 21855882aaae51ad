import { KeyUtils } from 'zqs/zqcore-base';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { DomUtils } from 'zqs/zqdomutils';
import { WayToRow } from 'zqs/zqwaytorow';
import type { Reason } from '../rows/row-feed';
import type { TableRow } from '../rows/row-list';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';
import type { RowPlace, TableScrollPosition } from '../table-options';

/** Frames without a change after which all rows in sight have the height that they keep. */
const SETTLING_FRAMES = 2;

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
  readonly #way: WayToRow<TableScrollPosition>;
  #whenThere?: () => void;
  /** Counts the ways to rows, since each one ends those before. */
  #wayCount = 0;
  /** All columns have room on paper, and browsers forget there how far the table was scrolled sideways. */
  readonly #keepLeft = () => {
    const scroller = this.#getScroller();
    const { scrollLeft } = scroller;
    window.addEventListener('afterprint', () => Object.assign(scroller, { scrollLeft }), { once: true });
  };

  constructor(private readonly table: Table) {
    const { component, tasks, layout, sight, rows } = table;
    this.#way = new WayToRow(component, tasks, {
      names: { x: [['columnKey'], ['columnIndex']], y: [['rowKey'], ['rowIndex']] },
      keyName: 'rowKey',
      getProvider: () => table.feed.provider,
      canScroll: () => layout.isSized() && !table.feed.isOutdated(),
      awaitDisplay: () => layout.awaitSize(),
      isScrolledOutside: () => layout.isScrolledOutside(),
      isEmpty: () => rows.size === 0,
      hasRow: (key) => rows.has(key),
      hasNews: () => !table.queue.isIdle(),
      getLeft: (position) => this.#getLeft(position),
      bringRow: (position) => this.#bringRowTop(position),
      mayFetch: (position) => this.#mayFetch(position),
      fetchMore: () => table.feed.fillViewport(true),
      // Rows below it let it come to the top.
      isUnsettled: (isBelow) => isBelow && table.feed.hasMore(),
      notePlace: () => sight.notePlace(),
      arrive: (position) => this.#arrive(position),
    });
  }

  /** A table that comes into the page goes to where the page wants it, or where it was when it left. */
  connect(): void {
    this.#way.follow(this.#getScroller(), (event) => this.#handleScroll(event));
    this.#way.wanted ??= this.table.getOption('scrollPosition') ?? undefined;
    window.addEventListener('beforeprint', this.#keepLeft);
  }

  disconnect(): void {
    this.#way.stop();
    window.removeEventListener('beforeprint', this.#keepLeft);
  }

  /** Other data begin at the top, unless the page has set a position for them. */
  expectOthers(): void {
    const position = this.table.getOption('scrollPosition') ?? {};
    this.#way.wanted = KeyUtils.equals(position, this.#way.reported ?? {}) ? undefined : position;
    this.#way.reported = undefined;
  }

  /** Whether the table has to fetch rows to get to where it is to be scrolled. */
  wantsMore(): boolean {
    return this.#way.wantsMore();
  }

  /**
   * Whether the way to a row goes on behind some that are about to be shown.
   * @param count the rows that the table then has
   */
  leadsBeyond(coming: readonly KeyedItem[], count: number): boolean {
    const { wanted } = this.#way;
    if (!wanted || !this.#way.canScroll()) return false;
    const { rows, farRows } = this.table;
    const { rowKey, rowIndex, y = 0 } = wanted;
    const known = rowKey == null ? undefined : rows.get(rowKey);
    if (rowKey != null && !known) {
      if (coming.some(({ key }) => KeyUtils.equals(key, rowKey))) return false;
      if (this.#way.mayGoTo(rowKey)) return true;
    }
    // Rows below it let it come to the top.
    const rowHeight = farRows.getRowHeight();
    const place = known ? rows.indexOf(known) : (rowIndex ?? y / rowHeight);
    return place + this.#getScroller().clientHeight / rowHeight >= count;
  }

  /** How many rows have to be there for the user to find everything as it is. */
  countRowsInUse(): number {
    const { rows, active, sight, layout } = this.table;
    const { rowKey, rowIndex = -1 } = this.#way.wanted ?? {};
    const lowest = layout.hasSize()
      ? (sight.findRowAt(sight.getRoom().bottom) ?? rows.at(rows.size - 1))
      : undefined;
    const inUse = [lowest, active.getRow(), rows.get(rowKey)].map((row) => rows.indexOf(row));
    return Math.max(...inUse, rowIndex) + 1;
  }

  /** To be called before rows are replaced. What it gives takes the user back to the same row. */
  keepPlace(reason: Reason): () => void {
    if (reason === 'refresh') return this.table.sight.holdPlace();
    // Of other data, the page may have set a position already.
    if (reason === 'sort' && !this.table.layout.hasSize()) this.#way.wanted = undefined;
    this.goToTop();
    return () => {};
  }

  /** To be called before the rows of other data, or in another order, take the place of those that are there. */
  goToTop(): void {
    const { layout } = this.table;
    if (layout.isScrolledOutside()) return;
    // Browsers take what is shown again back to where it was.
    if (!layout.hasSize()) this.#way.wanted ??= { y: 0 };
    if (this.#getScroller().scrollTop === 0) return;
    this.#way.scrollTo(0);
    this.table.sight.notePlace();
    this.#way.wanted ??= { y: 0 };
  }

  /** Takes the table to the position that the page has set. */
  sync(): void {
    // It may name a column that has come along with it.
    if (this.table.areColumnsDue) queueMicrotask(() => this.#way.go());
    else this.#way.go();
  }

  /** Takes the table back to where it was before it moved in the page. */
  restore(): void {
    this.#way.wanted ??= this.#way.reported;
    if (this.table.queue.isIdle()) this.continue();
  }

  /** Scrolls to a row that may still have to be fetched, and calls back once it is there. */
  bring(place: RowPlace, callback: () => void): void {
    this.#whenThere = callback;
    this.#way.go(place);
  }

  /** Goes on to a position that had to wait. */
  continue(): void {
    this.#markStuckRows();
    this.#way.continue();
  }

  /** Scrolls as little as shows the whole element. */
  show(element: HTMLElement): void {
    const box = measureAtRest(element, () => element.getBoundingClientRect());
    const { top: edge, bottom } = this.table.sight.getRoom();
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
    const { scrollerOffsetStart = 0, scrollerOffsetEnd = 0 } =
      this.table.getOption('scrollPolicyOptions') ?? {};
    const covered = layout.isScrolledOutside() ? scrollerOffsetStart + scrollerOffsetEnd : 0;
    const frozen = layout.getFrozenWidth('start') + layout.getFrozenWidth('end');
    const room = scroller.clientWidth - frozen - covered;
    const end = start + layout.getWidth(columnIndex) - room;
    const x = Math.abs(scroller.scrollLeft);
    if (x > start || end > start) DomUtils.setScrollLeft(scroller, start);
    else if (x < end) DomUtils.setScrollLeft(scroller, end);
  }

  #arrive(position: TableScrollPosition): void {
    this.#report();
    // It no longer stays at the row before.
    this.#wayCount++;
    const row = this.#findRow(position);
    if (row) this.#stayAt(row, position.offsetY);
  }

  /** Rows get their real heights only once they are in sight, and move those below them. */
  #stayAt(row: TableRow, offset = 0): void {
    const way = this.#wayCount;
    const endTask = this.table.tasks.start('is scrolling to a row');
    const step = (frames: number) => {
      const isOver = way !== this.#wayCount || !this.#way.canScroll() || this.table.rows.get(row.key) !== row;
      if (isOver || frames === 0) {
        endTask();
        return;
      }
      const scroller = this.#getScroller();
      const { scrollTop } = scroller;
      const top = this.#getRowTop(row) + offset;
      if (Math.abs(top - scrollTop) >= 1) this.#way.scrollTo(top);
      // One of the last rows may never come to the top.
      const hasMoved = scroller.scrollTop !== scrollTop;
      if (hasMoved) this.#report();
      requestAnimationFrame(() => step(hasMoved ? SETTLING_FRAMES : frames - 1));
    };
    requestAnimationFrame(() => step(SETTLING_FRAMES));
  }

  /** Lets the theme tell rows that stay in sight from those that stand at their own place. */
  #markStuckRows(): void {
    if (!this.table.getOption('rowSticky')) return;
    const { rows, sight } = this.table;
    const sticky = [...rows.made()].filter((row) => row.isSticky);
    const isStuck = sticky.map((row) => {
      const next = rows.at(rows.indexOf(row) + 1);
      // Then it covers the row that follows it.
      return next !== undefined && row.made.getBoundingClientRect().bottom - sight.getTop(next) >= 1;
    });
    sticky.forEach(({ made }, i) => {
      made.classList.toggle(TABLE_CLASSES.stuckRow, isStuck[i]);
    });
  }

  /** What the last row that stays in sight covers of the rows behind it. */
  #getStuckHeight(element: HTMLElement): number {
    if (!this.table.getOption('rowSticky')) return 0;
    const { rows } = this.table;
    const place = rows.indexOf(rows.find(element));
    const stuck = [...rows.made()].findLast((row) => row.isSticky && rows.indexOf(row) < place);
    return stuck?.made.offsetHeight ?? 0;
  }

  /** The first row that can be seen, below those that stay in sight. */
  #findTopRow(): TableRow | undefined {
    const { sight } = this.table;
    const row = sight.findTopRow();
    const stuckHeight = row ? this.#getStuckHeight(row.element) : 0;
    return stuckHeight > 0 ? sight.findRowAt(sight.getRoom().top + stuckHeight) : row;
  }

  #getScroller(): HTMLElement {
    return this.table.layout.getScroller();
  }

  /** How far the table is scrolled when the row is the first that can be seen. */
  #getRowTop({ element }: TableRow): number {
    const scroller = this.#getScroller();
    const edge = scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().top;
    const covered =
      this.table.sight.getRoom().top - edge - scroller.clientTop + this.#getStuckHeight(element);
    const top = measureAtRest(element, () => DataCollectionUtils.calculateOffsetTop(scroller, element));
    return Math.max(top - covered, 0);
  }

  #getLeft(position: TableScrollPosition): number | undefined {
    const { x, offsetX = 0 } = position;
    const column = this.#findColumn(position);
    return column < 0 ? x : this.table.layout.getColumnStart(column) + offsetX;
  }

  #findColumn({ columnKey, columnIndex = -1 }: TableScrollPosition): number {
    const { columns } = this.table;
    const place = columnKey == null ? -1 : columns.indexOf(columnKey);
    return place < 0 && columnIndex < columns.length ? columnIndex : place;
  }

  /** The index counts only when the row of the key can't come any more. */
  #findRow(position: TableScrollPosition): TableRow | undefined {
    const { rows } = this.table;
    const { rowKey, rowIndex = -1 } = position;
    const row = rowKey == null ? undefined : rows.get(rowKey);
    return row ?? (rowKey != null && this.#mayFetch(position) ? undefined : rows.at(rowIndex));
  }

  #bringRowTop(position: TableScrollPosition): number | undefined {
    const row = this.#findRow(position);
    const whenThere = this.#whenThere;
    // The way also ends when there is no such row.
    if (row || !this.#mayFetch(position)) this.#whenThere = undefined;
    if (!row) return undefined;
    whenThere?.();
    if (row.body && !row.made) {
      // Those around it are made with it, in one layout of the page.
      const { sight, farRows } = this.table;
      this.#way.scrollTo(this.#getScroller().scrollTop + sight.getTop(row) - sight.getRoom().top);
      farRows.makeVisible();
    }
    return this.#getRowTop(row) + (position.offsetY ?? 0);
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

  #handleScroll(event: Event): void {
    // The user goes elsewhere now, unless the table itself has kept what is read in its place.
    if (!this.table.sight.isAtPlace()) {
      this.#way.wanted = undefined;
      this.#whenThere = undefined;
    }
    // Rows that were made since the last frame may have moved what is read.
    this.table.sight.update();
    this.#report(event);
  }

  #report(event?: Event): void {
    this.table.farRows.makeVisible();
    this.#markStuckRows();
    const position = this.#readCurrent();
    this.table.sight.notePlace();
    this.#way.reported = position;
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
    const row = this.#findTopRow();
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
