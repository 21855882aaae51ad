import type { FetchListParameters, SortCriterion } from 'zqs/zqdataprovider';
import { isOlderArray, isOlderTable } from 'zqs/zqoldersource';
import type { Reason } from '../rows/row-feed';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';
import type { Column } from './column-list';

type Direction = SortCriterion['direction'];

/** The class of the icon, by the order that the rows have. */
const ICONS: Record<Direction | 'none', string> = {
  ascending: 'zq-table-column-header-asc-icon',
  descending: 'zq-table-column-header-dsc-icon',
  none: 'zq-table-column-header-default-sort-icon',
};

/** What an older source tells of its order. */
interface OlderSource {
  sortCriteria?: { key: string; direction: Direction } | null;
  getWrappedDataSource?(): OlderSource;
  on(type: string, handler: (order?: { header: string | null; direction: Direction }) => void): void;
  off(type: string, handler: unknown): void;
}

const getAttribute = ({ sortProperty, field }: Column) => sortProperty || field || '';

/** Sorts the rows by a column. The data provider does it; the table says what it wants with each fetch. */
export class Sorting {
  #criterion?: SortCriterion;
  /** What held before a sort that the data hasn't answered yet. */
  #previous?: { criterion?: SortCriterion };
  #source?: OlderSource;
  #data: unknown;

  constructor(private readonly table: Table) {}

  /** Begins to follow the data. Others than before have their own order, and an older source may have been sorted. */
  connect(data: unknown): void {
    const isSame = data === this.#data;
    this.#data = data;
    this.#source = isOlderTable(data) ? (data as OlderSource) : undefined;
    this.#source?.on('sort', this.#followSource);
    this.#source?.on('reset', this.#followReset);
    if (isSame && !this.#source) return;
    const order = (this.#source?.getWrappedDataSource?.() ?? this.#source)?.sortCriteria;
    this.#previous = undefined;
    this.#show(order?.key ? { attribute: order.key, direction: order.direction } : undefined);
  }

  disconnect(): void {
    this.#source?.off('sort', this.#followSource);
    this.#source?.off('reset', this.#followReset);
    this.#source = undefined;
  }

  /** Whether the table asks for an order with every fetch. Two tables at one older source would sort it for ever. */
  isSending(): boolean {
    return this.#criterion !== undefined && !this.#source;
  }

  /** What a fetch has to ask for. */
  getCriteria(reason: Reason): SortCriterion[] | undefined {
    const isAsked = this.isSending() || reason === 'sort';
    return isAsked && this.#criterion ? [this.#criterion] : undefined;
  }

  getDirection(columnIndex: number): Direction | undefined {
    const column = this.table.columns.at(columnIndex);
    const isSorted = column && this.#criterion && getAttribute(column) === this.#criterion.attribute;
    return isSorted ? this.#criterion?.direction : undefined;
  }

  canSort(columnIndex: number): boolean {
    return this.table.columns.at(columnIndex)?.sortable === 'enabled';
  }

  /** Sorts by a column or, when it is sorted by that already, the other way round. */
  toggle(columnIndex: number, event: Event | null): void {
    this.sort(
      columnIndex,
      this.getDirection(columnIndex) === 'ascending' ? 'descending' : 'ascending',
      event,
    );
  }

  async sort(columnIndex: number, direction: Direction, event: Event | null): Promise<void> {
    const column = this.table.columns.at(columnIndex);
    if (!column || !this.canSort(columnIndex)) return;
    // Whoever is at work in a row keeps what is done so far.
    if (!(await this.table.editing.end(false, event))) return;
    const attribute = getAttribute(column);
    this.#previous ??= { criterion: this.#criterion };
    this.#show({ attribute, direction });
    if (this.table.feed.provider) {
      this.table.component._trigger('sort', event, { header: attribute, direction });
      this.table.feed.read('sort');
    }
    this.table.spoken.announceSorting(columnIndex);
  }

  /** Takes in what the data say of their order. */
  follow(parameters: FetchListParameters | undefined): void {
    if (!parameters || this.#source) return;
    this.#show(parameters.sortCriteria?.[0]);
  }

  /** The rows have come in the order that was asked for. */
  confirm(): void {
    this.#previous = undefined;
  }

  /** After a sort that has failed, the old order holds. Gives what tries the sort once more. */
  takeBack(reason: Reason): (() => void) | undefined {
    if (reason !== 'sort' || !this.#previous) return undefined;
    const wanted = this.#criterion;
    this.#show(this.#previous.criterion);
    this.#previous = undefined;
    return () => {
      this.#previous = { criterion: this.#criterion };
      this.#show(wanted);
      this.table.feed.read('sort');
    };
  }

  /** Gives the order up when no column stands for it any more. */
  checkColumns(): void {
    const { columns, feed } = this.table;
    this.#show(this.#criterion);
    if (!this.isSending() || columns.all.some((_, i) => this.getDirection(i))) return;
    this.#show(undefined);
    feed.read('sort');
  }

  makeIcon(): HTMLElement {
    const icon = document.createElement('span');
    icon.className = `zq-component-icon ${ICONS.none}`;
    const container = document.createElement('span');
    container.className = TABLE_CLASSES.sortIconContainer;
    container.append(icon);
    return container;
  }

  readonly #followSource = (order?: { header: string | null; direction: Direction }) =>
    this.#show(order?.header ? { attribute: order.header, direction: order.direction } : undefined);

  /** An array source keeps its criteria, but not the order. */
  readonly #followReset = () => {
    if (isOlderArray(this.#source)) this.#show(undefined);
  };

  #show(criterion: SortCriterion | undefined): void {
    this.#criterion = criterion;
    const { columns, header, component, structure } = this.table;
    columns.all.forEach((_, i) => {
      const cell = header.getHeaderCell(i);
      const container = cell?.querySelector<HTMLElement>(`.${TABLE_CLASSES.sortIconContainer}`);
      if (!cell || !container) return;
      const direction = this.getDirection(i);
      cell.classList.toggle('zq-table-sorted', direction !== undefined);
      if (structure.isRead) cell.ariaSort = direction ?? 'none';
      (container.firstElementChild as Element).className = `zq-component-icon ${ICONS[direction ?? 'none']}`;
      // The title says what a press does.
      const label = direction === 'ascending' ? 'labelSortDsc' : 'labelSortAsc';
      container.title = component.getTranslatedString(label);
    });
  }
}
