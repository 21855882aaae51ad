import { Announcer } from 'zqs/zqannouncer';
import type { TableRow } from '../rows/row-list';
import type { Table } from '../table';

const getText = (element: Element | undefined) => element?.textContent?.trim() ?? '';

/** Tells people who use a screen reader where they are in the table, since it hears of no rows and columns itself. */
export class SpokenStatus {
  readonly #announcer = new Announcer();
  /** What the table is called while it has the focus, after its own name. */
  readonly #info = document.createElement('div');
  readonly #ownLabel: string[];

  constructor(private readonly table: Table) {
    const { structure, element, component, id } = table;
    this.#info.id = `${id}:state`;
    this.#info.className = 'zq-helper-hidden-accessible';
    structure.container.append(this.#info, this.#announcer.element);
    const labelledBy = element.getAttribute('aria-labelledby');
    if (!labelledBy && !element.hasAttribute('aria-label')) {
      element.setAttribute('aria-label', component.getTranslatedString('accessibleTable'));
    }
    element.id ||= `${id}:table`;
    this.#ownLabel = labelledBy ? [labelledBy] : [element.id];
    element.setAttribute('aria-labelledby', [...this.#ownLabel, this.#info.id].join(' '));
  }

  /** The cells that say which row it is: those of the first column, unless the page names others. */
  getRowHeaders(element: HTMLTableRowElement): HTMLElement[] {
    const { columns, rendering } = this.table;
    const { rowHeader } = this.table.getOption('accessibility') ?? {};
    const cells = rendering.getCells(element);
    const places = rowHeader === undefined ? [0] : [rowHeader].flat().map((id) => columns.indexOf(id));
    return [...new Set(places)].flatMap((place) => cells[place] ?? []);
  }

  announceActive(): void {
    const text = this.#describeActive();
    const isMoving = this.table.element === document.activeElement && this.#info.textContent !== '';
    this.#info.textContent = text;
    // The first text is read with the table's name.
    if (isMoving) this.#announcer.announce(text);
  }

  announceSelection(row: TableRow): void {
    const isSelected = this.table.selection.isSelected(row);
    this.#announcer.announce(
      this.#translate(isSelected ? 'accessibleStateSelected' : 'accessibleStateUnselected'),
    );
    this.#info.textContent = this.#describeActive();
  }

  announceSorting(columnIndex: number): void {
    this.#announcer.announce(this.#describeColumn(columnIndex));
  }

  #describeActive(): string {
    const { active, columns } = this.table;
    const part = active.get();
    switch (part?.kind) {
      case 'row':
        return this.#describeRow(part.row);
      case 'header':
      case 'footer': {
        const index = columns.indexOf(part.columnId);
        if (index < 0) return this.#translate('labelSelectAllRows');
        return this.#join(
          this.#describeColumn(index),
          part.kind === 'footer' ? getText(active.getElement()) : '',
        );
      }
      case 'addRow':
        return this.#translate('accessibleAddRow');
      default:
        return getText(active.getElement());
    }
  }

  #describeRow(row: TableRow): string {
    const headers = this.getRowHeaders(row.element).map(getText);
    const { selection } = this.table;
    return this.#join(
      ...headers,
      selection.isSelected(row) ? this.#translate('accessibleStateSelected') : '',
    );
  }

  #describeColumn(columnIndex: number): string {
    const { header, columns, sorting, selection } = this.table;
    const name = getText(header.getHeaderCell(columnIndex)) || (columns.at(columnIndex)?.headerText ?? '');
    const direction = sorting.getDirection(columnIndex);
    const order = direction === 'ascending' ? 'accessibleSortAscending' : 'accessibleSortDescending';
    const isSelected = selection.getSelectedColumns().includes(columnIndex);
    return this.#join(
      name,
      direction ? this.#translate(order) : '',
      isSelected ? this.#translate('accessibleStateSelected') : '',
    );
  }

  #translate(key: string): string {
    return this.table.component.getTranslatedString(key);
  }

  #join(...texts: string[]): string {
    return texts.filter(Boolean).join(', ');
  }
}
