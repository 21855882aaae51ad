/** Where a cell of a form stands. Rows and columns count from 0. */
export interface CellPlace {
  row: number;
  column: number;
  span: number;
}

/**
 * Places cells side by side.
 * @param spans how many columns each wants; anything below one counts as one
 * @param isWrapping lets a cell that doesn't fit into its row begin the next one, in place of being cut
 */
export function placeCells(spans: readonly unknown[], columns: number, isWrapping: boolean): CellPlace[] {
  let row = 0;
  let column = 0;
  return spans.map((wanted) => {
    const span = Math.min(Math.max(1, Math.floor(Number(wanted)) || 1), columns);
    const isNextRow = column === columns || (isWrapping && column + span > columns);
    if (isNextRow) {
      row++;
      column = 0;
    }
    const place = { row, column, span: Math.min(span, columns - column) };
    column += place.span;
    return place;
  });
}
