import 'zqdnd';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { GridAxis } from 'zqs/zqgriddatasource';
import { isForText } from 'zqs/zqpointerdrag';
import type { DataGridDropContext, GridDragOptions, GridDropOptions } from '../element/grid-options';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridFeature } from '../engine/grid-feature';
import { type GridHeader, type GridItem, getDirection, HEADER_AXES } from '../engine/grid-items';
import { CLASSES } from '../style-classes';
import { showDragImage } from './drag-image';
import { DropLine } from './drop-line';
import { isAll, isInside, toRectangle } from './selection-ranges';

interface Dragged {
  axis: GridAxis;
  /** What the user has taken hold of. */
  header: GridHeader;
  /** Those of all that is dragged. */
  headers: HTMLElement[];
  cells: HTMLElement[];
}

type Kind = 'rows' | 'columns';
type Position = DataGridDropContext['position'];

const KINDS: Record<GridAxis, Kind> = { row: 'rows', column: 'columns' };
const REFUSED_CLASS = 'zq-datagrid-drop-refused';

/** Where a drop lands by the pointer's place in what it is over, from 0 to 1. */
export function getPosition(place: number, canTakeIn: boolean): Position {
  if (canTakeIn && place >= 0.25 && place <= 0.75) return 'inside';
  return place > (canTakeIn ? 0.75 : 0.4) ? 'after' : 'before';
}

/**
 * Lets users drag selected rows or columns of a data grid provider by their headers, and drop on the grid what it takes
 * in. The application changes the data.
 */
export class GridDragAndDrop implements GridFeature {
  /** Between the rows or columns that a drop would land between. */
  readonly #line: DropLine;
  /** The headers into which a drop would land, with their cells. */
  #targets: HTMLElement[] = [];
  #drop: DataGridDropContext | null = null;
  /** Whether only `dragEnter` has allowed a drop so far, so that its place is still to be asked for. */
  #isUnasked = false;
  /** What is being dragged out of this grid. */
  #dragged: Dragged | null = null;

  constructor(private readonly grid: LumoDataGrid) {
    this.#line = new DropLine(grid);
    const { databody } = grid.frame;
    // The browser decides with the press whether it drags.
    databody.addEventListener('pointerdown', (event) => this.#prepare(event), { capture: true });
    databody.addEventListener('dragstart', (event) => this.#startDrag(event));
    databody.addEventListener('dragenter', (event) => {
      this.#enter(event);
      // The browser tells nothing else of the first step on an element, and a drop may follow at once. Whether it may is
      // for `dragOver` to say, whose answer doesn't show where `dragEnter` has prevented the default: then the drop asks.
      this.#isUnasked = event.defaultPrevented;
      if (!this.#isUnasked) this.#dragOver(event);
    });
    databody.addEventListener('dragover', (event) => this.#dragOver(event));
    databody.addEventListener('dragleave', (event) => this.#leave(event));
    databody.addEventListener('drop', (event) => this.#takeIn(event));
  }

  isDragging(): boolean {
    return this.#dragged !== null || this.#drop !== null;
  }

  reset(): void {
    this.#clearFeedback();
    this.#showDragged(null);
  }

  #getDragOptions(axis: GridAxis): GridDragOptions | null | undefined {
    return this.grid.isProvided ? this.grid.options.dnd?.drag?.[KINDS[axis]] : null;
  }

  /** A mouse drags what is selected. A finger can't select whole rows and then hold them as easily. */
  #prepare({ target, pointerType }: PointerEvent): void {
    const item = this.grid.findItem(target);
    if (item?.type !== 'header') return;
    const axis = getDirection(item.axis);
    const isSelected = this.grid.selection.getWholeSpan(axis, item.index) !== undefined;
    const isWanted = isSelected ? !this.#isMixed() : pointerType === 'touch';
    item.element.draggable = Boolean(this.#getDragOptions(axis)) && isWanted;
  }

  /** Whether both whole rows and whole columns are selected, which nobody could drop together. */
  #isMixed(): boolean {
    const rectangles = this.grid.selection.getRectangles();
    const hasRows = rectangles.some(({ rows, columns }) => isAll(columns) && !isAll(rows));
    return hasRows && rectangles.some(({ rows }) => isAll(rows));
  }

  #startDrag(event: DragEvent): void {
    const item = this.grid.findItem(event.target);
    const { dataTransfer } = event;
    if (item?.type !== 'header' || !dataTransfer || isForText(event.target as Node)) return;
    const axis = getDirection(item.axis);
    const options = this.#getDragOptions(axis);
    if (!options) return;
    if (!this.grid.selection.getWholeSpan(axis, item.index)) this.grid.selection.selectHeader(item, event);
    const { ranges } = this.grid.selection;
    const text = JSON.stringify(ranges);
    for (const type of [options.dataTypes ?? 'text/zq-datagrid-selection'].flat())
      dataTransfer.setData(type, text);
    const rectangles = ranges.map(toRectangle);
    const cells = [...this.grid.cells.getCells()].filter(({ row, column }) =>
      rectangles.some((each) => isInside(each, { row: row.index, column: column.index })),
    );
    showDragImage(this.grid, event, axis, item);
    this.#call(options, 'dragStart', event, { ranges });
    if (event.defaultPrevented) return;
    const headers = HEADER_AXES.filter((side) => getDirection(side) === axis)
      .flatMap((side) => [...this.grid.headers[side].getAll()])
      .filter(({ index, extent }) =>
        rectangles.some(({ [KINDS[axis]]: [first, last] }) => index >= first && index + extent - 1 <= last),
      );
    const getElements = (items: GridItem[]) => items.map(({ element }) => element);
    const dragged = { axis, header: item, headers: getElements(headers), cells: getElements(cells) };
    this.#showDragged(dragged);
    // The header itself hears of the end even when the drop has taken it out of the grid.
    const end = (endEvent: Event) => this.#endDrag(endEvent as DragEvent, dragged);
    event.target?.addEventListener('dragend', end, { once: true });
  }

  #endDrag(event: DragEvent, { axis, cells }: Dragged): void {
    this.#clearFeedback();
    this.#showDragged(null);
    this.#call(this.#getDragOptions(axis), 'dragEnd', event, axis === 'row' ? cells : undefined);
  }

  /** Which of the two a drag is, by the types of its data. Browsers give their names in lower case. */
  #getDropTarget({ dataTransfer }: DragEvent): { axis: GridAxis; options: GridDropOptions } | undefined {
    const { drop } = this.grid.options.dnd ?? {};
    const types = [...(dataTransfer?.types ?? [])];
    for (const axis of ['row', 'column'] as const) {
      const options = drop?.[KINDS[axis]];
      const accepted = [options?.dataTypes ?? []].flat().map((type) => type.toLowerCase());
      if (options && types.some((type) => accepted.includes(type.toLowerCase()))) return { axis, options };
    }
    return undefined;
  }

  #enter(event: DragEvent): void {
    const target = this.#getDropTarget(event);
    if (!target) return;
    const context = this.#describe(event, target.axis);
    if (this.grid.findItem(event.target)?.type === 'cell')
      context.index = this.grid.scrolling.getIndexesAt(event);
    this.#call(target.options, 'dragEnter', event, context);
  }

  #dragOver(event: DragEvent): void {
    this.#isUnasked = false;
    const target = this.#getDropTarget(event);
    if (!target) return;
    const { axis, options } = target;
    const context = this.#describe(event, axis);
    const isOwnChild = this.#isBelowDragged(axis, context.index as number);
    const answer = isOwnChild ? undefined : this.#call(options, 'dragOver', event, context);
    // Listeners allow a drop by preventing the default. On a plain element the answer false does as well.
    if (answer === false) event.preventDefault();
    this.#clearFeedback();
    if (event.defaultPrevented && !isOwnChild) this.#showFeedback(context);
  }

  #leave(event: DragEvent): void {
    const { databody } = this.grid.frame;
    if (databody.contains(event.relatedTarget as Node | null)) return;
    const target = this.#getDropTarget(event);
    const context = this.#drop;
    this.#clearFeedback();
    if (target) this.#call(target.options, 'dragLeave', event, context);
  }

  #takeIn(event: DragEvent): void {
    if (this.#isUnasked) this.#dragOver(event);
    const target = this.#getDropTarget(event);
    const context = this.#drop;
    this.#clearFeedback();
    if (!target || !context) return;
    event.preventDefault();
    this.#call(target.options, 'drop', event, context);
  }

  #describe(event: DragEvent, axis: GridAxis): DataGridDropContext {
    const { scrolling, sizes, frame } = this.grid;
    const isRightToLeft = this.grid.isRightToLeft();
    const index = scrolling.getIndexesAt(event)[axis];
    const box = frame.getViewBox(isRightToLeft);
    const place =
      axis === 'row'
        ? scrolling.place.y + event.clientY - box.top
        : scrolling.place.x + (isRightToLeft ? box.right - event.clientX : event.clientX - box.left);
    const share = (place - sizes[axis].getStart(index)) / sizes[axis].getSize(index);
    const item = this.grid.findItem(event.target);
    const { treeDepth, expanded } = (item?.metadata.metadata ?? {}) as PlainRecord;
    const canTakeIn = item?.type === 'header' && (treeDepth !== undefined || expanded !== undefined);
    return { axis, index, position: getPosition(share, canTakeIn) };
  }

  /** Nothing can go into itself. */
  #isBelowDragged(axis: GridAxis, index: number): boolean {
    if (this.#dragged?.axis !== axis) return false;
    const header = this.grid.headers[this.#dragged.header.axis].get(index);
    return header?.element.classList.contains(REFUSED_CLASS) ?? false;
  }

  #showFeedback(context: DataGridDropContext): void {
    this.#drop = context;
    const { axis, position } = context;
    const index = context.index as number;
    const { cells, headers } = this.grid;
    if (position === 'inside') {
      const header = headers[axis].get(index);
      const own = [...cells.getCells()].filter((cell) => cell[axis].index === index);
      this.#targets = [...(header ? [header] : []), ...own].map(({ element }) => element);
      for (const element of this.#targets) element.classList.add('zq-datagrid-drop-target');
      return;
    }
    this.#line.show(axis, position === 'after' ? index + 1 : index);
  }

  #clearFeedback(): void {
    this.#drop = null;
    this.#line.hide();
    for (const element of this.#targets) element.classList.remove('zq-datagrid-drop-target');
    this.#targets = [];
  }

  /** Shows what is on its way, and which headers can't take it in because they are below it. */
  #showDragged(dragged: Dragged | null): void {
    const old = this.#dragged;
    const getElements = (each: Dragged | null) => (each ? [...each.headers, ...each.cells] : []);
    for (const element of getElements(old)) element.classList.remove(CLASSES.cut);
    this.#dragged = dragged;
    for (const element of getElements(dragged)) element.classList.add(CLASSES.cut);
    const current = dragged ?? old;
    if (!current) return;
    const { axis, index: first, extent, level } = current.header;
    const getDepth = ({ metadata }: GridItem) =>
      Number(((metadata.metadata ?? {}) as PlainRecord).treeDepth ?? 0);
    const band = this.grid.headers[axis];
    for (const header of band.getAll()) {
      const isBelow = header.level > level && header.index >= first && header.index < first + extent;
      header.element.classList.toggle(REFUSED_CLASS, isBelow && dragged !== null);
    }
    // In a tree, they follow.
    for (let index = first + extent; dragged && index < band.getSpan().end; index++) {
      const header = band.get(index);
      if (!header || getDepth(header) <= getDepth(current.header)) return;
      header.element.classList.add(REFUSED_CLASS);
    }
  }

  #call(
    options: GridDragOptions | GridDropOptions | null | undefined,
    name: string,
    event: DragEvent,
    details: unknown,
  ): unknown {
    const callback = (options as PlainRecord | null | undefined)?.[name];
    if (typeof callback !== 'function') return undefined;
    const answer = callback(event, details);
    return this.grid.component._IsCustomElement() ? undefined : answer;
  }
}
