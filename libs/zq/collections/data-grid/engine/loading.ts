import { getFocusArrival } from 'zqs/zqfocusway';
import type { GridAxis } from 'zqs/zqgriddatasource';
import { Logger } from 'zqs/zqlogger';
import type { GridBlock } from './block-reader';
import { covers, findMissing, getLength, overlap, type Span, touch, widen } from './spans';

export type Spans = Record<GridAxis, Span>;

/** Whether a block comes beside what is there, in its place, or with news about some of it. */
export type ShowMode = 'add' | 'replace' | 'update';

/** Something that has to wait for its turn. */
export interface GridWork {
  run(): void | Promise<void>;
  /** Whether rows stand elsewhere afterwards, so that those which are just being read may be wrong. */
  movesRows: boolean;
}

/** What the loading asks of the grid. */
export interface LoadingHost {
  /** Keeps the page busy until the function that it gives is called. */
  startTask(description: string): () => void;
  /** Whether there is data, and the grid can be seen. */
  canLoad(): boolean;
  /** What the user sees, in rows and columns. */
  getVisible(): Spans;
  /** What is in the page. */
  getLoaded(): Spans;
  /** What can be there at all. Infinity where nobody knows the end yet. */
  getCount(axis: GridAxis): number;
  /** Whether a cell in the page, or a header beside the rows, covers more than one place. */
  hasSpans(): boolean;
  /** Whether rows and columns come and go as the user scrolls. Otherwise they only come, from the first one on. */
  isVirtual(): boolean;
  /**
   * Resolves when people have clicked in the row that they press.
   * @param block is to take the place of all rows. Where it leaves that one there, nobody has to wait.
   */
  getClick(block: GridBlock): Promise<void> | undefined;
}

/** What has the blocks read, and shows them. */
export interface LoadingView {
  read(spans: Spans): Promise<GridBlock>;
  /** Reads the first block, or another one in the place of all. Answers false when it has to be read again. */
  load(read: (spans: Spans) => Promise<GridBlock | null>): Promise<boolean>;
  /** @param isJump whether it replaces the rest only because the user has gone far away. What was there is right then. */
  show(block: GridBlock, wanted: Spans, mode: ShowMode, isJump?: boolean): void;
  /** Takes out what lies outside. */
  trim(keep: Spans): void;
  /** Everything is there that the user could see. */
  settle(): void;
  /** Nothing could be read at all. */
  showFailure(): void;
  /**
   * What the user has scrolled to could not be read. The rest stays.
   * @param isPartial whether some of what was read before can still be seen
   */
  showGap(isPartial: boolean): void;
  hideGap(): void;
}

/** How many rows and columns may be in the page before the first of them go. */
const MAXIMUM: Record<GridAxis, number> = { row: 31, column: 21 };

const AXES: GridAxis[] = ['row', 'column'];

/** How many rows or columns beyond the visible ones are kept ready. */
function getMargin(visible: Span): number {
  return Math.max(Math.ceil(getLength(visible) / 2), 3);
}

/** Brings what the user sees into the page, and changes of the data in between: one step after another. */
export class GridLoading {
  #works: GridWork[] = [];
  /** The steps that are under way. The function ends their busy state. */
  #run: { end(): void } | null = null;
  #isLoaded = false;
  /** Grows whenever all that was asked for has become needless. */
  #generation = 0;
  /** Rows that are there but may have changed. */
  #stale: Span | null = null;
  /** Whether the last answer came too late. The next one counts in any case, or steady changes would leave blanks. */
  #hasDropped = false;
  /** Whether the last block didn't come. The user's next step tries again. */
  #isStalled = false;

  constructor(
    private readonly host: LoadingHost,
    private readonly view: LoadingView,
  ) {}

  isLoaded(): boolean {
    return this.#isLoaded;
  }

  /** Whether a step is under way or due. */
  isBusy(): boolean {
    return this.#run !== null;
  }

  /** Whether changes of the data wait for their turn. */
  hasWork(): boolean {
    return this.#works.length > 0;
  }

  /** Has something done when what is being read is there. */
  add(work: GridWork): void {
    if (!this.#isLoaded && !this.#run) {
      // Data that tells of changes may be there again.
      this.reload();
      return;
    }
    this.#works.push(work);
    this.#isStalled = false;
    this.request();
  }

  /** Has everything read anew. What is in the page stays until the new is there. */
  reload(): void {
    this.#generation++;
    this.#isLoaded = false;
    this.#isStalled = false;
    this.#hasDropped = false;
    this.#stale = null;
    this.request();
  }

  /** Has rows that are there read again. All of them when absent. */
  markStale(rows: Span = { start: 0, end: Number.POSITIVE_INFINITY }): void {
    this.#noteStale(rows);
    this.request();
  }

  /** Has some rows read again, or all where cells or headers span several: a change of one may part or join others. */
  markRowsStale(rows: Span): void {
    this.markStale(this.host.hasSpans() ? undefined : rows);
  }

  /** Follows a row that has come or gone before those that are to be read again, or among them. */
  shiftStale(index: number, count: 1 | -1): void {
    if (!this.#stale) return;
    const { start, end } = this.#stale;
    const isBefore = index < start || (index === start && count > 0);
    this.#stale = { start: isBefore ? start + count : start, end: index < end ? end + count : end };
  }

  /** Called when the user has moved on. Where nothing could be read at all, a button tries again. */
  follow(): void {
    if (this.#isLoaded && this.#isStalled) {
      this.#isStalled = false;
      if (!this.#findGap()) this.view.hideGap();
    }
    this.request();
  }

  /** Takes out of the page what lies outside, by default what is far from what users see. */
  trim(keep = this.#getNearSpans()): void {
    this.view.trim(keep);
  }

  /** Forgets everything, as when the grid leaves the page. Whoever begins anew doesn't wait for an old answer. */
  stop(): void {
    this.#generation++;
    this.#run?.end();
    this.#run = null;
    this.#works = [];
    this.#stale = null;
    this.#isLoaded = false;
  }

  /** Does what is due. The first step begins at once. */
  async request(): Promise<void> {
    if (this.#run) return;
    let step = this.#getNextStep();
    if (!step) return;
    const run = { end: this.host.startTask('loading cells') };
    this.#run = run;
    try {
      while (step) {
        await (getFocusArrival() ?? step());
        step = run === this.#run ? this.#getNextStep() : undefined;
      }
      if (run === this.#run && this.#isLoaded) this.view.settle();
    } catch (error) {
      Logger.error('A data grid could not take in its data: %o', error);
      if (run === this.#run) this.#isStalled = true;
    }
    // Who has stopped this run may have begun another one.
    if (run !== this.#run) return;
    this.#run = null;
    run.end();
    // Settling may have scrolled the grid.
    this.request();
  }

  #getNextStep(): (() => void | Promise<void>) | undefined {
    if (!this.host.canLoad()) return undefined;
    if (!this.#isLoaded) return this.#isStalled ? undefined : () => this.#load();
    if (this.#works.length > 0) return () => this.#works.shift()?.run();
    if (this.#isStalled) return undefined;
    if (this.#stale) return () => this.#readAgain();
    const missing = this.#findMissing();
    return missing && (() => this.#extend(missing));
  }

  async #load(): Promise<void> {
    // The block knows of them already.
    this.#works = [];
    const generation = this.#generation;
    try {
      const isDone = await this.view.load((spans) => this.#read(spans, generation, true));
      if (generation !== this.#generation) return;
      this.#isLoaded = isDone;
      // In a steady stream of changes there is always a next step.
      if (isDone) this.view.settle();
    } catch (error) {
      if (generation !== this.#generation) return;
      Logger.error('The data of a data grid could not be read: %o', error);
      this.#isStalled = true;
      this.view.showFailure();
    }
  }

  /**
   * Gives nothing when the rows have moved meanwhile, and asks for nothing that has become needless.
   * @param isWhole whether the block takes the place of all that is there
   */
  async #read(spans: Spans, generation = this.#generation, isWhole = false): Promise<GridBlock | null> {
    if (generation !== this.#generation) return null;
    const block = await this.view.read(spans);
    const click = isWhole && this.host.getClick(block);
    if (click) await click;
    if (generation !== this.#generation) return null;
    const hasMoved = this.#works.some(({ movesRows }) => movesRows);
    if (hasMoved && !this.#hasDropped) {
      this.#hasDropped = true;
      return null;
    }
    if (hasMoved) this.#stale = { start: 0, end: Number.POSITIVE_INFINITY };
    this.#hasDropped = false;
    return block;
  }

  async #readAgain(): Promise<void> {
    const stale = this.#stale as Span;
    const loaded = this.host.getLoaded();
    const row = overlap(stale, loaded.row);
    this.#stale = null;
    const isWhole = covers(stale, loaded.row);
    if (getLength(row) === 0 && !isWhole) return;
    const wanted = isWhole ? this.#getFarSpans() : { row, column: loaded.column };
    await this.#fetch(wanted, isWhole ? 'replace' : 'update', stale);
  }

  async #extend(missing: Spans): Promise<void> {
    const loaded = this.host.getLoaded();
    const adjoins =
      (touch(missing.row, loaded.row) && covers(loaded.column, missing.column)) ||
      (touch(missing.column, loaded.column) && covers(loaded.row, missing.row));
    await this.#fetch(missing, adjoins ? 'add' : 'replace');
    if (this.host.isVirtual()) this.trim();
  }

  /** @param stale what is still to be read again when this fails */
  async #fetch(wanted: Spans, mode: ShowMode, stale: Span | null = null): Promise<void> {
    const generation = this.#generation;
    try {
      const block = await this.#read(wanted);
      if (generation !== this.#generation) return;
      if (!block) {
        if (stale) this.markStale(stale);
        return;
      }
      this.view.show(block, wanted, mode, mode === 'replace' && !stale);
      // A block that brings nothing new would be asked for again and again.
      const missing = this.#findMissing();
      this.#isStalled = !stale && this.#works.length === 0 && isSame(missing, wanted);
    } catch (error) {
      if (generation !== this.#generation) return;
      Logger.error('More cells of a data grid could not be read: %o', error);
      this.#isStalled = true;
      if (stale) this.#noteStale(stale);
      const gap = this.#findGap();
      if (gap) this.view.showGap(gap === 'partial');
    }
  }

  /** Whether users see that something is missing, or would take the last row that was read for the last one of all. */
  #findGap(): 'whole' | 'partial' | undefined {
    const [visible, loaded] = [this.host.getVisible(), this.host.getLoaded()];
    if (AXES.some((axis) => getLength(overlap(visible[axis], loaded[axis])) === 0)) return 'whole';
    const isAtEnd = (axis: GridAxis) =>
      visible[axis].end >= loaded[axis].end && loaded[axis].end < this.host.getCount(axis);
    return AXES.some(isAtEnd) ? 'partial' : undefined;
  }

  #noteStale(rows: Span): void {
    const { start, end } = this.#stale ?? rows;
    this.#stale = { start: Math.min(start, rows.start), end: Math.max(end, rows.end) };
  }

  /** What is to be read next, so that the user doesn't see the end of what is there. */
  #findMissing(): Spans | undefined {
    const { host } = this;
    const [visible, loaded, far] = [host.getVisible(), host.getLoaded(), this.#getFarSpans()];
    if (AXES.some((axis) => getLength(far[axis]) === 0)) return undefined;
    if (AXES.some((axis) => !touch(loaded[axis], far[axis]))) return far;
    for (const axis of AXES) {
      const near = widen(visible[axis], getMargin(visible[axis]) >> 1, host.getCount(axis));
      if (covers(loaded[axis], near)) continue;
      const span = findMissing(loaded[axis], far[axis]);
      if (span) return { ...loaded, [axis]: span };
    }
    return undefined;
  }

  #getFarSpans(): Spans {
    const visible = this.host.getVisible();
    const getSpan = (axis: GridAxis) => {
      const [margin, count] = [getMargin(visible[axis]), this.host.getCount(axis)];
      if (this.host.isVirtual()) return widen(visible[axis], margin, count);
      // Users get only as far as was read, so that more should be there.
      const { end } = widen(visible[axis], 2 * margin, count);
      return { start: 0, end: Math.max(end, this.host.getLoaded()[axis].end) };
    };
    return { row: getSpan('row'), column: getSpan('column') };
  }

  /** Small grids keep everything, so that they don't read the same again and again. */
  #getNearSpans(): Spans {
    const [visible, loaded] = [this.host.getVisible(), this.host.getLoaded()];
    const getKept = (axis: GridAxis) =>
      getLength(loaded[axis]) > MAXIMUM[axis]
        ? widen(visible[axis], getMargin(visible[axis]) * 2)
        : loaded[axis];
    return { row: getKept('row'), column: getKept('column') };
  }
}

function isSame(spans: Spans | undefined, other: Spans): boolean {
  return AXES.every(
    (axis) => spans?.[axis].start === other[axis].start && spans[axis].end === other[axis].end,
  );
}
