import { KeyUtils } from 'zqs/zqcore-base';
import type { GridAxis } from 'zqs/zqgriddatasource';
import { Logger } from 'zqs/zqlogger';
import { isForText } from 'zqs/zqpointerdrag';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridFeature } from '../engine/grid-feature';
import type { GridItem, GridRow } from '../engine/grid-items';
import { CLASSES } from '../style-classes';
import { DropLine } from './drop-line';

/** Lets users drag rows to another place, where the data source can move them. */
export class RowMove implements GridFeature {
  /** Shows where the row would go. */
  readonly #line: DropLine;
  #dragged: { key: unknown; way: number } | null = null;

  constructor(private readonly grid: LumoDataGrid) {
    this.#line = new DropLine(grid);
    grid.drags.add((press, item) => {
      const row = press.ctrlKey || press.metaKey ? undefined : this.findRow(item);
      if (!row || !this.#isHandle(item, row, press)) return undefined;
      let gap = row.index;
      return {
        scrolls: true,
        move: ({ event, y }) => {
          this.#dragged = { key: row.key, way: y };
          const target = document.elementFromPoint(event.clientX, event.clientY);
          const isInGrid = grid.frame.databody.contains(target);
          gap = isInGrid ? this.#getGap(event) : row.index;
          if (isInGrid) this.#line.show('row', gap);
          else this.#line.hide();
          this.#showDragged();
        },
        end: (_event, isCancelled) => {
          this.#dragged = null;
          this.#line.hide();
          this.#showDragged();
          const isElsewhere = gap !== row.index && gap !== row.index + 1;
          if (!isCancelled && isElsewhere) this.#moveTo(row.key, gap);
        },
      };
    });
  }

  isEnabled(): boolean {
    const { source, options } = this.grid;
    const isPossible = typeof source?.move === 'function' && source.getCapability('move') !== 'none';
    return isPossible && options.dnd?.reorder?.rows === 'enable';
  }

  /** The row of a cell or header, when users may move it. */
  findRow(item: GridItem | undefined): GridRow | undefined {
    if (!item || item.type === 'label' || !this.isEnabled()) return undefined;
    if (item.type === 'cell') return item.row;
    return item.axis.startsWith('row') && item.extent === 1 ? this.grid.cells.getRow(item.index) : undefined;
  }

  /** Has the source move a row before another one, or to the end for null. The keyboard stays with it. */
  move(key: unknown, referenceKey: unknown): void {
    const { active, selection, source } = this.grid;
    selection.clear(null);
    active.expectMove(key);
    const error = (reason: unknown) => {
      active.expectMove(null);
      Logger.error('A row of a data grid could not be moved: %o', reason);
    };
    source?.move?.(key, referenceKey, null, { error }, this.grid.receivers);
  }

  settle(): void {
    this.grid.root.classList.toggle('zq-datagrid-movable', this.isEnabled());
  }

  followOptions(): void {
    this.settle();
  }

  dress(item: GridItem): void {
    if (this.#dragged && item.type !== 'label') this.#showDragged();
  }

  /** Cells of a row can be dragged once the row is active, unless users select cells by that. */
  #isHandle(item: GridItem | undefined, row: GridRow, press: PointerEvent): boolean {
    const { selection, active } = this.grid;
    if (isForText(press.target as Node)) return false;
    // A finger scrolls by the headers, until it has chosen one.
    if (item?.type === 'header') return press.pointerType !== 'touch' || active.getItem() === item;
    const isActive = active.current?.type === 'cell' && active.current.indexes.row === row.index;
    return isActive && (selection.isRowMode() || !selection.isMultiple());
  }

  /** The row before which the pointer is. */
  #getGap(event: PointerEvent): number {
    const { scrolling, sizes, frame } = this.grid;
    const { row } = scrolling.getIndexesAt(event);
    const box = frame.getViewBox(this.grid.isRightToLeft());
    const place = scrolling.place.y + event.clientY - box.top;
    return place > sizes.row.getStart(row) + sizes.row.getSize(row) / 2 ? row + 1 : row;
  }

  /** The row and its headers follow the pointer. */
  #showDragged(): void {
    const { cells, headers } = this.grid;
    const show = (element: HTMLElement, key: unknown) => {
      const isDragged = this.#dragged !== null && KeyUtils.equals(key, this.#dragged.key);
      element.classList.toggle(CLASSES.drag, isDragged);
      element.style.translate = isDragged ? `0 ${this.#dragged?.way}px` : '';
    };
    for (const { element, key } of cells.rows) show(element, key);
    for (const axis of ['row', 'rowEnd'] as const) {
      for (const { element, index } of headers[axis].getAll()) show(element, cells.getRow(index)?.key);
    }
  }

  /** Only the data knows what comes behind the rows in the page. */
  async #moveTo(key: unknown, gap: number): Promise<void> {
    const axis: GridAxis = 'row';
    const next = this.grid.cells.getRow(gap);
    try {
      const count = this.grid.getCount(axis);
      const found = next || gap >= count ? null : await this.grid.source?.keys({ row: gap, column: 0 });
      this.move(key, next?.key ?? found?.row ?? null);
    } catch (error) {
      Logger.error('The new place of a row could not be found: %o', error);
    }
  }
}
