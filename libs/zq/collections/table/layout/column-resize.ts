/*
 * Turns a drag on a handle in the header into a new width for one column. `connect` gives the
 * steps to `followDrags`: the start stores the column and its width and holds the queue, moves set
 * widths from what was stored, and the end releases the queue. The column index also tells whether
 * a drag is under way, so moves and ends do nothing while it is -1.
 */
import { DomUtils } from 'zqs/zqdomutils';
import { followDrags } from 'zqs/zqpointerdrag';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';

/** Lets the user draw the edge of a column to another place. Rows wait until that is done. */
export class ColumnResize {
  #listening = new AbortController();
  #column = -1;
  #startWidth = 0;
  #release?: () => void;

  constructor(private readonly table: Table) {}

  connect(): void {
    // An aborted controller stays aborted, so connecting again takes a new one.
    this.#listening = new AbortController();
    const { header } = this.table.structure;
    const steps = {
      canStart: ({ target }: PointerEvent) =>
        (target as Element).classList.contains(TABLE_CLASSES.resizeHandle) && !this.table.isDisabled(),
      start: ({ target }: PointerEvent) => this.#start(this.table.pointer.locate(target as Node).columnIndex),
      move: (x: number, _y: number, event: PointerEvent) => this.#move(x, event),
      end: (_event: PointerEvent, isCancelled: boolean) => (isCancelled ? this.cancel() : this.#end()),
    };
    followDrags(header, steps, this.#listening.signal);
  }

  disconnect(): void {
    this.#listening.abort();
    // Without this, leaving in the middle of a drag would keep the queue on hold.
    this.#end();
  }

  isOn(): boolean {
    return this.#column >= 0;
  }

  /** Gives the column its old width back. False when none is being changed. */
  cancel(): boolean {
    if (!this.isOn()) return false;
    // Comes before `disconnect`, which resets the column to -1.
    this.table.layout.setWidth(this.#column, this.#startWidth);
    this.disconnect();
    this.connect();
    return true;
  }

  #start(column: number): void {
    const { layout, queue, element } = this.table;
    this.#column = column;
    this.#startWidth = layout.getWidth(column);
    layout.keepWidths(column);
    layout.measureLines();
    this.#release = queue.hold('is waiting for the width of a column');
    element.classList.add('zq-table-resizing');
    this.table.header.getHeaderCell(column)?.classList.add('zq-table-resized');
  }

  #move(x: number, { buttons }: PointerEvent): void {
    if (!this.isOn()) return;
    // The button may have been released where nobody saw it.
    if (buttons === 0) {
      this.disconnect();
      this.connect();
      return;
    }
    const isRightToLeft = DomUtils.getReadingDirection() === 'rtl';
    // From a start at 120, an `x` of 30 gives 150, or 90 from right to left.
    this.table.layout.setWidth(this.#column, this.#startWidth + (isRightToLeft ? -x : x));
  }

  #end(): void {
    if (!this.isOn()) return;
    this.table.header.getHeaderCell(this.#column)?.classList.remove('zq-table-resized');
    this.table.element.classList.remove('zq-table-resizing');
    // Reset before the release, so that whatever this sets going finds `isOn` false.
    this.#column = -1;
    this.#release?.();
  }
}
