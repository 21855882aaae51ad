/** Which cells of a grid are taken. */
export class CellMap {
  readonly #rows: boolean[][] = [];
  readonly #numTaken: number[] = [];

  isRowFull(row: number, colCount: number): boolean {
    return this.#numTaken[row] >= colCount;
  }

  areFree(col: number, row: number, colSpan: number, rowSpan: number): boolean {
    for (let y = row; y < row + rowSpan; y++) {
      for (let x = col; x < col + colSpan; x++) if (this.#rows[y]?.[x]) return false;
    }
    return true;
  }

  occupy(col: number, row: number, colSpan: number, rowSpan: number): void {
    for (let y = row; y < row + rowSpan; y++) {
      this.#rows[y] ??= [];
      for (let x = col; x < col + colSpan; x++) this.#rows[y][x] = true;
      this.#numTaken[y] = (this.#numTaken[y] ?? 0) + colSpan;
    }
  }
}

/** A cell by its place in the grid. */
export interface Cell {
  col: number;
  row: number;
}

/**
 * Takes the next free block of cells, row by row from the top; nothing when none is large enough.
 * @param isVertical goes column by column. The map then has columns for rows.
 */
export function findNextAvailableCell(
  cellMap: CellMap,
  colSpan: number,
  rowSpan: number,
  colCount: number,
  rowCount: number,
  isVertical: boolean,
): Cell | null {
  if (isVertical) {
    const cell = findNextAvailableCell(cellMap, rowSpan, colSpan, rowCount, colCount, false);
    return cell && { col: cell.row, row: cell.col };
  }
  for (let row = 0; row <= rowCount - rowSpan; row++) {
    if (cellMap.isRowFull(row, colCount)) continue;
    for (let col = 0; col <= colCount - colSpan; col++) {
      if (!cellMap.areFree(col, row, colSpan, rowSpan)) continue;
      cellMap.occupy(col, row, colSpan, rowSpan);
      return { col, row };
    }
  }
  return null;
}
