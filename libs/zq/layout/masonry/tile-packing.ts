/** How many columns and rows a tile covers. */
export interface TileSpan {
  colSpan: number;
  rowSpan: number;
}

/** The cell at a tile's corner where reading begins. */
export interface TileCell {
  column: number;
  row: number;
}

const SIZE_CLASS = /(?:^|\s)(zq-masonrylayout-tile-([1-9]\d*)x([1-9]\d*))(?=\s|$)/;

/** The class that says how large a tile is, such as "zq-masonrylayout-tile-2x1". */
export function getSizeClass({ className }: HTMLElement): string | undefined {
  return SIZE_CLASS.exec(className)?.[1];
}

export function _getTileSpan({ className }: HTMLElement): TileSpan {
  const [, , colSpan = '1', rowSpan = '1'] = SIZE_CLASS.exec(className) ?? [];
  return { colSpan: Number(colSpan), rowSpan: Number(rowSpan) };
}

/** Puts each tile at the first free place, row by row. One that is wider than the grid is cut to its width. */
export function packTiles(spans: TileSpan[], columnCount: number): { cells: TileCell[]; rowCount: number } {
  const rows: boolean[][] = [];
  /** All rows before this one are full. */
  let firstRow = 0;
  const isFree = (column: number, row: number, { colSpan, rowSpan }: TileSpan) => {
    for (let r = row; r < Math.min(row + rowSpan, rows.length); r++) {
      for (let c = column; c < column + colSpan; c++) if (rows[r][c]) return false;
    }
    return true;
  };
  const findCell = (span: TileSpan): TileCell => {
    for (let row = firstRow; ; row++) {
      for (let column = 0; column + span.colSpan <= columnCount; column++) {
        if (isFree(column, row, span)) return { column, row };
      }
    }
  };
  const cells = spans.map(({ colSpan, rowSpan }) => {
    const span = { colSpan: Math.min(colSpan, columnCount), rowSpan };
    const cell = findCell(span);
    for (let row = cell.row; row < cell.row + rowSpan; row++) {
      rows[row] ??= Array(columnCount).fill(false);
      rows[row].fill(true, cell.column, cell.column + span.colSpan);
    }
    while (rows[firstRow]?.every(Boolean)) firstRow++;
    return cell;
  });
  return { cells, rowCount: rows.length };
}
