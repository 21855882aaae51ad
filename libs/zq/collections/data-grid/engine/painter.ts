import type { PlainRecord } from 'zqs/zqcore-base';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { CellSet, GridAxis, HeaderSet } from 'zqs/zqgriddatasource';
import type { GridOptions, HeaderAxis } from '../element/grid-options';
import { AXIS_CLASSES, CLASSES } from '../style-classes';
import type { AxisSizes } from './axis-sizes';
import type { CellPainter } from './cell-window';
import type { GridContent } from './content';
import { refreshPlaces, refreshRecord } from './contexts';
import type { GridFrame } from './frame';
import { type GridCell, type GridHeader, type GridRow, getDirection, getValue, setItem } from './grid-items';
import type { HeaderPainter, HeaderPlace } from './header-band';

/** What the painter needs of the grid. */
export interface PainterHost {
  frame: GridFrame;
  content: GridContent;
  options: GridOptions;
  sizes: Record<GridAxis, AxisSizes>;
  /** The sizes of the levels of headers on each side, in pixels. */
  levels: Record<HeaderAxis, number[]>;
  /** By how many pixels rows stand higher in the page than in a very tall content. */
  getShift(): number;
  /** Whether the user is at work in the cell, so that it has to stay as it is. It is painted anew afterwards. */
  isHeld(cell: GridCell, hasNewValue: boolean): boolean;
  /** Called before the element of an item changes or goes. */
  leave(item: GridCell | GridHeader): void;
  /** Called when an item has been painted, for all that shows on it beside its content. */
  dress(item: GridCell | GridHeader): void;
}

const listMembers = (record: unknown): unknown[] => Object.entries(record ?? {}).flat();

const isSame = (parts: unknown[], others: unknown[] = []) =>
  parts.length === others.length && parts.every((part, i) => Object.is(part, others[i]));

const sum = (sizes: number[], from: number, to: number) =>
  sizes.slice(from, to).reduce((total, size) => total + size, 0);

/** Makes the elements of cells and headers, and brings them to their places. */
export class GridPainter implements CellPainter, HeaderPainter {
  /** Grows whenever everything is to be painted anew with the next answer. */
  #version = 0;

  constructor(private readonly host: PainterHost) {}

  /** Has the next answer paint everything anew, also what is the same as before. */
  forgetLooks(): void {
    this.#version++;
  }

  addRow(row: GridRow, next: HTMLElement | null): void {
    row.element.className = CLASSES.row;
    row.element.setAttribute('role', 'row');
    this.placeRow(row);
    this.host.frame.content.insertBefore(row.element, next);
  }

  takeEntry(part: HTMLElement): void {
    const focused = document.activeElement as HTMLElement;
    // Browsers tell of no entry once its field is out of the page.
    if (part.contains(focused) && !focused.matches(`.${CLASSES.cell}`)) focused.blur();
  }

  removeRow(row: GridRow): void {
    const own = row.cells.filter((cell) => cell?.row === row);
    for (const cell of own) this.host.leave(cell);
    if (own.some(({ isRendered }) => isRendered)) this.host.content.remove(row.element);
    else row.element.remove();
  }

  placeRow(row: GridRow): void {
    const { sizes, options } = this.host;
    const { element, index } = row;
    element.style.top = `${sizes.row.getStart(index) - this.host.getShift()}px`;
    element.style.height = `${sizes.row.getSize(index)}px`;
    element.ariaRowIndex = String(index + 1);
    element.classList.toggle(CLASSES.banded, isBanded(index, options.bandingInterval?.row));
    for (const cell of row.cells) if (cell?.context) refreshPlaces(cell);
  }

  makeCell(set: CellSet, place: Pick<GridCell, 'row' | 'column' | 'rowExtent' | 'columnExtent'>): GridCell {
    const indexes = { row: place.row.index, column: place.column.index };
    const data = set.getData(indexes);
    const cell: GridCell = {
      type: 'cell',
      element: document.createElement('div'),
      ...place,
      data,
      value: getValue(data),
      metadata: set.getMetadata(indexes) ?? {},
      isRendered: false,
    };
    cell.basis = this.#listBasis(cell, set.getRecord?.(indexes));
    cell.element.setAttribute('role', 'gridcell');
    setItem(cell);
    this.paintCell(cell);
    place.row.element.append(cell.element);
    return cell;
  }

  updateCell(cell: GridCell, set: CellSet): boolean {
    const indexes = { row: cell.row.index, column: cell.column.index };
    const data = set.getData(indexes);
    const metadata: PlainRecord = set.getMetadata(indexes) ?? {};
    const value = getValue(data);
    const { basis, value: oldValue } = cell;
    Object.assign(cell, { data, value, metadata });
    refreshRecord(cell);
    cell.basis = this.#listBasis(cell, set.getRecord?.(indexes));
    if (isSame(cell.basis, basis) || this.host.isHeld(cell, !Object.is(value, oldValue))) return false;
    this.repaintCell(cell);
    return true;
  }

  /** Shows the cell anew, as when its data has changed. */
  repaintCell(cell: GridCell): void {
    this.#clear(cell);
    this.paintCell(cell);
    this.placeCell(cell);
  }

  paintCell(cell: GridCell): void {
    const { content, options } = this.host;
    const { element, column } = cell;
    element.className = CLASSES.cell;
    const { row: rows, column: columns } = options.bandingInterval ?? {};
    if (!rows && isBanded(column.index, columns)) element.classList.add('zq-datagrid-banded-column');
    if (options.cell?.className || options.cell?.style) applyLook(element, content.getLook(cell));
    content.fill(cell, element);
    this.host.dress(cell);
  }

  removeCell(cell: GridCell): void {
    this.host.leave(cell);
    if (cell.isRendered) this.host.content.remove(cell.element);
    else cell.element.remove();
  }

  placeCell(cell: GridCell): void {
    const { sizes } = this.host;
    const { element, row, column, rowExtent, columnExtent } = cell;
    const start = sizes.column.getStart(column.index);
    const width =
      columnExtent === 1
        ? sizes.column.getSize(column.index)
        : sizes.column.getStart(column.index + columnExtent) - start;
    element.style.insetInlineStart = `${start}px`;
    element.style.width = `${width}px`;
    element.ariaColIndex = String(column.index + 1);
    if (rowExtent > 1 || element.ariaRowSpan) {
      const height = sizes.row.getStart(row.index + rowExtent) - sizes.row.getStart(row.index);
      element.style.height = rowExtent > 1 ? `${height}px` : '';
      element.ariaRowSpan = rowExtent > 1 ? String(rowExtent) : null;
    }
    if (columnExtent > 1 || element.ariaColSpan) {
      element.ariaColSpan = columnExtent > 1 ? String(columnExtent) : null;
    }
    if (!cell.isRendered && rowExtent * columnExtent > 1) holdText(element);
    if (cell.context) refreshPlaces(cell);
  }

  makeHeader(set: HeaderSet, place: HeaderPlace): GridHeader {
    const { axis, index, level } = place;
    const data = set.getData(index, level);
    const metadata = set.getMetadata(index, level) ?? { key: null };
    const element = document.createElement('div');
    const header: GridHeader = {
      type: 'header',
      element,
      ...place,
      key: metadata.key,
      data,
      value: getValue(data),
      metadata,
      isRendered: false,
    };
    header.basis = this.#listBasis(header);
    element.id = ElementUtils.getUniqueId();
    element.setAttribute('role', getDirection(axis) === 'row' ? 'rowheader' : 'columnheader');
    setItem(header);
    this.paintHeader(header);
    this.host.frame.bands[axis].append(element);
    return header;
  }

  updateHeader(header: GridHeader, set: HeaderSet): boolean {
    const data = set.getData(header.index, header.level);
    const metadata = set.getMetadata(header.index, header.level) ?? { key: null };
    const { basis } = header;
    Object.assign(header, { data, value: getValue(data), metadata, key: metadata.key });
    header.basis = this.#listBasis(header);
    if (isSame(header.basis, basis)) return false;
    this.repaintHeader(header);
    return true;
  }

  repaintHeader(header: GridHeader): void {
    this.#clear(header);
    this.paintHeader(header);
    this.placeHeader(header);
  }

  paintHeader(header: GridHeader): void {
    const { content, options } = this.host;
    const { element, axis } = header;
    const isEnd = axis === 'rowEnd' || axis === 'columnEnd';
    element.className = `${isEnd ? CLASSES.endheadercell : CLASSES.headercell} ${AXIS_CLASSES[axis]}`;
    const { className, style } = options.header?.[axis] ?? {};
    if (className || style) applyLook(element, content.getLook(header));
    const text = document.createElement('span');
    text.className = 'zq-datagrid-header-content';
    element.replaceChildren(text);
    content.fill(header, text);
    this.host.dress(header);
  }

  placeHeader(header: GridHeader): void {
    const { sizes, levels } = this.host;
    const { element, axis, index, extent, level, depth } = header;
    const direction = getDirection(axis);
    const along = sizes[direction];
    const start = along.getStart(index);
    const size = along.getStart(index + extent) - start;
    // The innermost level is next to the cells on either side.
    const levelStart =
      axis === 'row' || axis === 'column'
        ? sum(levels[axis], 0, level)
        : sum(levels[axis], level + depth, levels[axis].length);
    const levelSize = sum(levels[axis], level, level + depth);
    const { style } = element;
    const isRow = direction === 'row';
    style.top = `${isRow ? start - this.host.getShift() : levelStart}px`;
    style.height = `${isRow ? size : levelSize}px`;
    style.insetInlineStart = `${isRow ? levelStart : start}px`;
    style.width = `${isRow ? levelSize : size}px`;
    element.classList.toggle('zq-datagrid-group', extent > 1);
    if (isRow) element.ariaRowIndex = String(index + 1);
    else element.ariaColIndex = String(index + 1);
    refreshPlaces(header);
  }

  removeHeader(header: GridHeader): void {
    this.host.leave(header);
    if (header.isRendered) this.host.content.remove(header.element);
    else header.element.remove();
  }

  /** Takes away what an item shows, so that it can be painted anew. */
  #clear(item: GridCell | GridHeader): void {
    this.host.leave(item);
    if (item.isRendered) this.host.content.empty(item.element);
    item.context = undefined;
    item.element.removeAttribute('style');
  }

  /**
   * Lists all that the look of an item can depend on. It is a copy, since each answer brings new records, and pages may
   * change the old ones.
   * @param record the row of a cell, where its source knows it
   */
  #listBasis(item: GridCell | GridHeader, record?: unknown): unknown[] {
    const { value, metadata } = item;
    const isOwn = this.host.content.isOwn(item);
    const basis = [this.#version, value];
    if (item.type === 'cell' && !isOwn) return basis;
    // Keys say which item it is, and may come as new records.
    const { keys: _keys, key: _key, metadata: inner, ...outer } = metadata;
    const { rowItem, key: _ownKey, ...own } = (inner ?? {}) as PlainRecord;
    basis.push(...listMembers(outer), ...listMembers(own));
    if (isOwn) basis.push(...listMembers((rowItem as PlainRecord | undefined)?.data), ...listMembers(record));
    return basis;
  }
}

/** Gives the text of a spanning cell an element of its own, which stays in sight as long as some of the cell does. */
function holdText(element: HTMLElement): void {
  if (element.firstElementChild) return;
  const text = document.createElement('span');
  text.className = 'zq-datagrid-spanning-text';
  text.append(...element.childNodes);
  element.append(text);
}

function isBanded(index: number, interval = 0): boolean {
  return interval > 0 && Math.floor(index / interval) % 2 === 1;
}

/** Gives an element what the application says of its looks. */
export function applyLook(
  element: HTMLElement,
  { className, style }: { className: string; style: string },
): void {
  element.classList.add(...className.split(/\s+/).filter(Boolean));
  if (style) DataCollectionUtils.applyMergedInlineStyles(element, style, '');
}
