import { Announcer } from 'zqs/zqannouncer';
import { sum } from '../layout/column-widths';
import type { TableRow } from '../rows/row-list';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';

/** What a table in a cell says of itself, and what nobody has chosen in a list, doesn't belong to its content. */
const SILENT = '[aria-live], option:not(:checked)';

/**
 * In contrast to `textContent`, this keeps words apart that stand in elements of their own.
 * @param readField says what a field holds, which is no text of the page
 */
function getText(node: Node | undefined, readField = (_field: HTMLInputElement) => ''): string {
  if (node instanceof Text) return node.data;
  if (node instanceof Element) {
    if (node.matches(SILENT) || getComputedStyle(node).display === 'none') return '';
    if (node.matches('input, textarea')) return readField(node as HTMLInputElement);
  }
  const words = Array.from(node?.childNodes ?? [], (child) => getText(child, readField));
  return words.join(' ').replace(/\s+/g, ' ').trim();
}

/** Whether a column without width holds the cell. */
const isHidden = ({ classList }: HTMLElement) => classList.contains(TABLE_CLASSES.hiddenCell);

/** Tells people who use a screen reader where they are in the table, since it hears of no rows and columns itself. */
export class SpokenStatus {
  readonly #announcer = new Announcer();
  /** What the table is called while it has the focus, after its own name. */
  readonly #info = document.createElement('div');
  readonly #ownLabel: string[];

  constructor(private readonly table: Table) {
    const { structure, element, component, id } = table;
    this.#info.id = `${id}:state`;
    // Read with the table's name only, not as a text of the page.
    this.#info.hidden = true;
    structure.container.append(this.#info, this.#announcer.element);
    const labelledBy = element.getAttribute('aria-labelledby');
    if (!labelledBy && !element.hasAttribute('aria-label')) {
      element.setAttribute('aria-label', component.getTranslatedString('accessibleTable'));
    }
    element.id ||= `${id}:table`;
    this.#ownLabel = labelledBy ? [labelledBy] : [element.id];
    element.setAttribute('aria-labelledby', [...this.#ownLabel, this.#info.id].join(' '));
  }

  /** The cells that say which row it is: that of the first column which is shown, unless the page names others. */
  getRowHeaders(element: HTMLTableRowElement): HTMLElement[] {
    const { columns, rendering } = this.table;
    const { rowHeader } = this.table.getOption('accessibility') ?? {};
    const cells = rendering.getCells(element);
    if (rowHeader === undefined) return cells.filter((cell) => !isHidden(cell)).slice(0, 1);
    const places = new Set([rowHeader].flat().map((id) => columns.indexOf(id)));
    return [...places].flatMap((place) => cells[place] ?? []).filter((cell) => !isHidden(cell));
  }

  /** Lets the table's name say what holds now. */
  refresh(): void {
    this.#info.textContent = this.#describeActive();
  }

  /** For screen readers that go through the rows by themselves, of which more may come while people scroll. */
  showRowCount(): void {
    const { structure, element, feed, rows } = this.table;
    if (!structure.isRead) return;
    const others = [structure.header, structure.rest, structure.footer].map((section) => section.rows.length);
    element.ariaRowCount = String(feed.hasMore() ? -1 : sum([rows.size, ...others]));
  }

  announceActive(): void {
    const text = this.#describeActive();
    const isMoving = this.table.element === document.activeElement && this.#info.textContent !== '';
    this.#info.textContent = text;
    // The first text is read with the table's name.
    if (isMoving) this.#announcer.announce(text);
  }

  announceSelection(isSelected: boolean): void {
    this.#announcer.announce(
      this.#translate(isSelected ? 'accessibleStateSelected' : 'accessibleStateUnselected'),
    );
    this.refresh();
  }

  /** For a selection that the keyboard has drawn as far as this row. */
  announceRow(row: TableRow): void {
    this.#announcer.announce(this.#describeRow(row));
  }

  announceSorting(columnIndex: number): void {
    this.#announcer.announce(this.#describeColumn(columnIndex));
    this.refresh();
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
          part.kind === 'footer' ? this.#readCell(active.getElement()) : '',
        );
      }
      case 'addRow':
        return this.#translate('accessibleAddRow');
      default:
        return getText(active.getElement());
    }
  }

  /** What the row is comes first, so that people can go on before they have heard all of it. */
  #describeRow(row: TableRow): string {
    const { selection, rendering } = this.table;
    const headers = this.getRowHeaders(row.element);
    const cells = rendering.getCells(row.element);
    const others = cells.flatMap((cell, i) =>
      headers.includes(cell) || cells.indexOf(cell) < i || isHidden(cell) ? [] : this.#describeCell(cell, i),
    );
    return this.#join(
      ...headers.map((cell) => this.#readCell(cell)),
      selection.isSelected(row) ? this.#translate('accessibleStateSelected') : '',
      ...others,
    );
  }

  #describeCell(cell: HTMLElement, columnIndex: number): string {
    const text = this.#readCell(cell);
    return text && `${this.#getColumnName(columnIndex)} ${text}`.trim();
  }

  #readCell(cell: HTMLElement | undefined): string {
    return getText(cell, ({ type, checked, value }) => {
      if (type === 'password') return '';
      if (type !== 'checkbox' && type !== 'radio') return value;
      return this.#translate(checked ? 'accessibleStateSelected' : 'accessibleStateUnselected');
    });
  }

  #getColumnName(columnIndex: number): string {
    const { header, columns } = this.table;
    return getText(header.getHeaderCell(columnIndex)) || (columns.at(columnIndex)?.headerText ?? '');
  }

  #describeColumn(columnIndex: number): string {
    const { sorting, selection } = this.table;
    const direction = sorting.getDirection(columnIndex);
    const order = direction === 'ascending' ? 'accessibleSortAscending' : 'accessibleSortDescending';
    const isSelected = selection.getSelectedColumns().includes(columnIndex);
    return this.#join(
      this.#getColumnName(columnIndex),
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
