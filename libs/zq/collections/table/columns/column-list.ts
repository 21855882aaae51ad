import { ZqObject } from 'zqs/zqcore-base';
import type { TableColumn } from '../table-options';

export interface Column extends TableColumn {
  id: string;
}

const GENERATED_ID = 'zq-table-column-';

/** An id that the table makes up follows the column's place, so that it is the same each time. */
function toColumn(column: TableColumn, place: number): Column {
  return { ...column, id: column.id || GENERATED_ID + place };
}

const withoutText = (column: Column) => ({ ...column, headerText: undefined });

/** The columns of a table, in the order in which the user wants them. */
export class ColumnList {
  #given: Column[] = [];
  #columns: Column[] = [];

  get all(): readonly Column[] {
    return this.#columns;
  }

  get length(): number {
    return this.#columns.length;
  }

  at(index: number): Column | undefined {
    return this.#columns[index];
  }

  /** -1 when there is no such column. */
  indexOf(id: unknown): number {
    return this.#columns.findIndex((column) => column.id === id);
  }

  /** Takes in what the page says now, and forgets the user's order. False when it says nothing new. */
  set(columns: readonly TableColumn[] | null | undefined): boolean {
    const given = (columns ?? []).map(toColumn);
    if (ZqObject.compareValues(given, this.#given)) return false;
    this.#given = given;
    this.#columns = given;
    return true;
  }

  /** Whether rows have the same cells as with other columns, since at most the texts of headers differ. */
  needSameCells(others: readonly Column[]): boolean {
    return ZqObject.compareValues(this.#columns.map(withoutText), others.map(withoutText));
  }

  /** Takes columns out and puts them in again before another one, or at the end. */
  move(indexes: readonly number[], destination: number): void {
    const moved = indexes.map((index) => this.#columns[index]);
    const stay = (column: Column) => !moved.includes(column);
    const before = this.#columns.slice(0, destination).filter(stay);
    const behind = this.#columns.slice(destination).filter(stay);
    this.#columns = [...before, ...moved, ...behind];
  }

  /** Whether any of the columns has something to say above the rows. */
  needHeader(): boolean {
    return this.#columns.some(
      ({ headerText, headerStyle, sortable, sortProperty, headerRenderer }) =>
        headerText || headerStyle || (sortable && sortable !== 'disabled') || sortProperty || headerRenderer,
    );
  }
}
