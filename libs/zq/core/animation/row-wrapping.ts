/**
 * The height of a table row can't be animated: it is as high as its cells need. So while a row expands or
 * collapses, the content of each cell stands in an outer wrapper, whose height can be limited, around an inner
 * one, which takes over the cell's padding.
 */
interface WrappedCell extends HTMLTableCellElement {
  /** The inline padding from before; present while the content is wrapped. */
  _zqSavedPadding?: string;
}

interface WrappedRow extends HTMLTableRowElement {
  /** The inline height from before; present while the cells are wrapped. */
  _zqSavedHeight?: string;
}

/** Gives the outer wrappers. Those that a persistent collapse has left are used again, at the row's own height. */
export function wrapRow(row: WrappedRow): HTMLElement[] {
  const cells = [...row.cells];
  const paddings = cells.map((cell) => getComputedStyle(cell).padding);
  row._zqSavedHeight ??= row.style.height;
  row.style.height = row._zqSavedHeight;
  return cells.map((cell, i) => wrapCell(cell, paddings[i]));
}

function wrapCell(cell: WrappedCell, padding: string): HTMLElement {
  if (cell._zqSavedPadding !== undefined) return cell.firstElementChild as HTMLElement;
  const inner = document.createElement('div');
  inner.style.padding = padding;
  inner.append(...cell.childNodes);
  const outer = document.createElement('div');
  outer.append(inner);
  cell.append(outer);
  cell._zqSavedPadding = cell.style.padding;
  cell.style.padding = '0';
  return outer;
}

export function unwrapRow(row: WrappedRow): void {
  for (const cell of row.cells) unwrapCell(cell);
  if (row._zqSavedHeight === undefined) return;
  row.style.height = row._zqSavedHeight;
  delete row._zqSavedHeight;
}

function unwrapCell(cell: WrappedCell): void {
  if (cell._zqSavedPadding === undefined) return;
  const outer = cell.firstElementChild as HTMLElement;
  const inner = outer.firstElementChild as HTMLElement;
  outer.replaceWith(...inner.childNodes);
  cell.style.padding = cell._zqSavedPadding;
  delete cell._zqSavedPadding;
}
