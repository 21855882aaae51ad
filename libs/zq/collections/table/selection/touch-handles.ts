import { followDrags, passTapsOn } from 'zqs/zqpointerdrag';
import type { TableRow } from '../rows/row-list';
import type { Table } from '../table';

const AREA_CLASS = 'zq-table-body-row-touch-selection-affordance-touch-area';

/** Two handles at the ends of selected rows, by which a finger makes the selection longer or shorter. */
export class TouchHandles {
  #ends?: [first: TableRow, last: TableRow];
  readonly #handles = (['top', 'bottom'] as const).map((edge) => {
    const handle = document.createElement('div');
    handle.className = `${AREA_CLASS} zq-table-touch-handle-${edge}`;
    passTapsOn(handle);
    return handle;
  });
  /** At the top of what scrolls, so that the handles scroll with the rows. */
  readonly #holder = document.createElement('div');
  #listening?: AbortController;
  /** Whether the selection changes because of the handles. */
  #isExtending = false;

  constructor(private readonly table: Table) {
    this.#holder.className = 'zq-table-touch-handles';
    this.#holder.append(...this.#handles);
  }

  /** Shows the handles around the selected rows that a tapped one is among. */
  showAround(row: TableRow): void {
    const { rows, selection } = this.table;
    if (selection.getMode('row') !== 'multiple' || !selection.isSelected(row)) return;
    const isSelected = (index: number) => {
      const other = rows.at(index);
      return other !== undefined && selection.isSelected(other);
    };
    let [first, last] = [rows.indexOf(row), rows.indexOf(row)];
    while (isSelected(first - 1)) first--;
    while (isSelected(last + 1)) last++;
    this.#show(rows.at(first) as TableRow, rows.at(last) as TableRow);
  }

  /** To be called when the selection changes, and when its rows go. */
  hide(): void {
    if (this.#isExtending) return;
    this.#ends = undefined;
    this.#listening?.abort();
    this.#holder.remove();
  }

  /** Follows the rows to where they are now. */
  update(): void {
    if (!this.#ends) return;
    const { rows, layout } = this.table;
    if (this.#ends.some((row) => rows.get(row.key) !== row)) {
      this.hide();
      return;
    }
    const scroller = layout.getScroller();
    const { top } = this.#holder.getBoundingClientRect();
    const boxes = this.#ends.map((row) => row.element.getBoundingClientRect());
    const edges = [boxes[0].top - top, boxes[1].bottom - top];
    const middle = Math.abs(scroller.scrollLeft) + scroller.clientWidth / 2;
    this.#handles.forEach(({ style }, i) => {
      style.insetBlockStart = `${edges[i]}px`;
      style.insetInlineStart = `${middle}px`;
    });
  }

  #show(first: TableRow, last: TableRow): void {
    this.hide();
    this.#ends = [first, last];
    this.table.structure.bodies.prepend(this.#holder);
    this.#listening = new AbortController();
    const { signal } = this.#listening;
    this.#handles.forEach((handle, i) => {
      // The other end stays where it is when the drag starts.
      let fixed = [last, first][i];
      const start = () => {
        fixed = this.#ends?.[1 - i] ?? fixed;
      };
      const move = (_x: number, _y: number, event: PointerEvent) => this.#extend(event, fixed);
      const canStart = () => !this.table.isDisabled();
      followDrags(handle, { canStart, start, move, end: () => {} }, signal);
    });
    this.update();
  }

  #extend(event: PointerEvent, fixed: TableRow): void {
    const { rows, gestures, scrolling, element } = this.table;
    const row = document
      .elementsFromPoint(event.clientX, event.clientY)
      .filter((each) => element.contains(each))
      .map((each) => rows.find(each))
      .find(Boolean);
    if (!row) return;
    this.#isExtending = true;
    gestures.extendTo(row, event, fixed);
    this.#isExtending = false;
    this.#ends = rows.indexOf(row) < rows.indexOf(fixed) ? [row, fixed] : [fixed, row];
    scrolling.show(row.element);
    this.update();
  }
}
