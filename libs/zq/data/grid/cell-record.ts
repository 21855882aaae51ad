import type { GridCell } from './grid-data-source';

/** A row whose values are reached through operations, as those of a model are. */
interface OperatedRow {
  get(attribute: string): unknown;
  set(attribute: string, value: unknown): unknown;
}

function isOperated(row: object): row is OperatedRow {
  return 'get' in row && typeof row.get === 'function' && 'set' in row && typeof row.set === 'function';
}

export function readCell(row: object, attribute: string): unknown {
  return isOperated(row) ? row.get(attribute) : (row as Record<string, unknown>)[attribute];
}

/** The whole row; of one that is reached through operations, some of its attributes. */
export function readCells(row: object, attributes: string[]): object {
  return isOperated(row) ? Object.fromEntries(attributes.map((name) => [name, row.get(name)])) : row;
}

/** A cell that stays in touch with its row. */
export function makeCell(row: object, attribute: string): GridCell {
  return {
    get data() {
      return readCell(row, attribute);
    },
    set data(value) {
      if (isOperated(row)) row.set(attribute, value);
      else (row as Record<string, unknown>)[attribute] = value;
    },
  };
}
