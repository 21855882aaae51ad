/*
 * Finds the element that a part's name stands for, and names the part that a node is in. Both ways
 * go by places, not keys, so a locator from namePart may lead findPart elsewhere once rows or
 * columns have moved.
 */
import type { SubIdLocator } from 'zqs/zqcomponentcore';
import type { Table } from './table';
import { TABLE_CLASSES } from './table-names';

/** The names of the parts for tests and automation. */
const PARTS = {
  cell: 'zq-table-cell',
  header: 'zq-table-header',
  footer: 'zq-table-footer',
  ascending: 'zq-table-sort-ascending',
  descending: 'zq-table-sort-descending',
};

export function findPart({ rows, rendering, header }: Table, locator: SubIdLocator): Element | null {
  const { subId } = locator;
  // A text such as "2" becomes 2 and a missing member NaN, so a cell locator without columnIndex
  // ends in null.
  const [index, rowIndex, columnIndex] = [locator.index, locator.rowIndex, locator.columnIndex].map(Number);
  if (subId === PARTS.cell) {
    const row = rows.at(rowIndex);
    return (row && rendering.getCells(row.element)[columnIndex]) ?? null;
  }
  if (subId === PARTS.footer) return header.getFooterCell(index) ?? null;
  const cell = header.getHeaderCell(index) ?? null;
  if (subId === PARTS.header) return cell;
  const isIcon = subId === PARTS.ascending || subId === PARTS.descending;
  return isIcon ? (cell?.querySelector(`.${TABLE_CLASSES.sortIconContainer}`) ?? null) : null;
}

export function namePart(
  { pointer, rows, sorting }: Table,
  node: Node,
  ignoresIcons: boolean,
): SubIdLocator | null {
  const { row, kind, columnIndex } = pointer.locate(node);
  if (columnIndex < 0) return null;
  if (row) return { subId: PARTS.cell, rowIndex: rows.indexOf(row), columnIndex };
  if (kind === 'footer') return { subId: PARTS.footer, index: columnIndex };
  const element = node instanceof Element ? node : node.parentElement;
  const isIcon = element?.closest(`.${TABLE_CLASSES.sortIconContainer}`) && !ignoresIcons;
  const direction = isIcon ? sorting.getDirection(columnIndex) : undefined;
  // Without a direction, a node in the icon container is named as the header, just as it is when
  // icons are ignored.
  return { subId: direction ? PARTS[direction] : PARTS.header, index: columnIndex };
}
