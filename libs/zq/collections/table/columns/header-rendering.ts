/*
 * Builds the header and footer cells of a table from its columns, filling each with plain text or
 * with what a template or renderer makes. A full render decides whether the two rows show, empties
 * them and makes their cells anew; after changes of the rows, the footer alone can be rebuilt. A
 * body row later tells which columns hold numbers, and that knowledge is kept so that footer cells
 * made afterwards get the same alignment. Cells are found by column index, shifted by the edge
 * cells at the start.
 */
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { isCustom } from '../rows/templates';
import type { Table } from '../table';
import { TABLE_CLASSES } from '../table-names';
import type { Column } from './column-list';

/**
 * Strings among the children become text nodes, so markup in them is not parsed.
 */
function make(tag: string, className: string, ...children: (Node | string)[]): HTMLElement {
  const element = document.createElement(tag);
  element.className = className;
  element.append(...children);
  return element;
}

/** Makes what stands above and below the columns. */
export class HeaderRendering {
  /** How many changes of the rows the footer knows of. */
  #knownChanges = 0;
  /** Whether each column shows numbers. */
  #areNumbers: boolean[] = [];

  constructor(private readonly table: Table) {}

  render(): void {
    const { structure, columns, templates, edges } = this.table;
    const { headerRow, footerRow } = structure;
    const hasFooter = columns.all.some(
      ({ footerRenderer, footerTemplate }) => footerRenderer || templates.get(footerTemplate),
    );
    const hasHeader = columns.all.some(({ headerTemplate }) => templates.get(headerTemplate));
    // Showing or hiding has to come first, since the checks of `parentNode` further down rely on
    // whether the row is in place.
    structure.showHeader(
      columns.needHeader() || hasHeader || Boolean(templates.getDefault('headerTemplate')),
    );
    structure.showFooter(hasFooter || Boolean(templates.getDefault('footerTemplate')));
    this.#empty(headerRow);
    this.#empty(footerRow);
    // The flags go by column index and may not fit the new columns. Until `align` runs again, no
    // footer cell is made with the number class.
    this.#areNumbers = [];
    if (headerRow.parentNode) {
      columns.all.forEach((column, i) => {
        this.#addHeaderCell(column, i);
      });
      edges.addToHeader(headerRow);
    }
    this.#renderFooter();
  }

  /** What a column says below its rows may depend on them. Whoever is at work there is left alone until later. */
  updateFooter(): void {
    const { structure, rows } = this.table;
    const { footerRow } = structure;
    const hasFocus = DomUtils.isLogicalAncestorOrSelf(footerRow, document.activeElement ?? document.body);
    // With the focus in the footer, `#knownChanges` stays as it was, so a later call still sees
    // that the footer is behind.
    if (this.#knownChanges === rows.changeCount || hasFocus) return;
    // Rebuilding during a press would remove the pressed element before its click. As `#goOn` is
    // one and the same function, repeated calls in one press register it just once.
    if (!footerRow.matches(':active')) this.#renderFooter();
    else document.addEventListener('pointerup', this.#goOn, { once: true, capture: true });
  }

  /** After what the press does. */
  readonly #goOn = () => setTimeout(() => this.updateFooter());

  #renderFooter(): void {
    const { structure, columns, edges, rows } = this.table;
    const { footerRow } = structure;
    // Noted even when the footer isn't shown, so that `updateFooter` doesn't come back for the
    // same changes.
    this.#knownChanges = rows.changeCount;
    if (!footerRow.parentNode) return;
    this.#empty(footerRow);
    columns.all.forEach((column, i) => {
      this.#addFooterCell(column, i);
    });
    edges.addToFooter(footerRow);
  }

  /** Lets headers stand above numbers, and totals below them, as those do. */
  align(row: HTMLTableRowElement): void {
    const cells = this.table.rendering.getCells(row);
    // Kept beyond this call, because `#renderFooter` makes new cells that need the class without
    // another `align`.
    this.#areNumbers = cells.map(({ classList }) => classList.contains(TABLE_CLASSES.number));
    this.#areNumbers.forEach((isNumber, i) => {
      for (const cell of [this.getHeaderCell(i), this.getFooterCell(i)]) {
        cell?.classList.toggle(TABLE_CLASSES.number, isNumber);
      }
    });
  }

  /**
   * With one edge cell at the start, column 2 is cell 3. An index without a cell gives undefined,
   * which callers have to expect.
   */
  getHeaderCell(columnIndex: number): HTMLTableCellElement | undefined {
    return this.table.structure.headerRow.cells[columnIndex + this.table.edges.count().start];
  }

  getFooterCell(columnIndex: number): HTMLTableCellElement | undefined {
    return this.table.structure.footerRow.cells[columnIndex + this.table.edges.count().start];
  }

  /**
   * Goes through a copy, since `children` shrinks with each removal. Templates are cleaned while
   * their cell is still in the row, and jQuery's `remove` also drops the data and handlers it
   * holds for the content.
   */
  #empty(row: HTMLElement): void {
    for (const cell of [...row.children]) {
      this.table.templates.clean(cell);
      $(cell).remove();
    }
  }

  #addHeaderCell(column: Column, columnIndex: number): void {
    const { table } = this;
    const { id, headerText, headerStyle, resizable, sortable, showRequired } = column;
    const cell = document.createElement('th');
    cell.className = TABLE_CLASSES.headerCell;
    cell.id = `${table.id}:${id}`;
    cell.scope = 'col';
    if (headerText) {
      cell.abbr = headerText;
      cell.title = headerText;
    }
    // The cell joins the row before it is filled, so a template or renderer works on an element
    // that already has its place.
    table.structure.headerRow.append(cell);
    const text = make('div', TABLE_CLASSES.headerText);
    const content = make('div', TABLE_CLASSES.headerContent, text);
    cell.append(content);
    this.#fillHeader(text, column, columnIndex);
    if (showRequired === true && table.structure.isSticky) content.append(this.#makeRequiredIcon());
    if (sortable === 'enabled') {
      cell.dataset.zqSortable = 'enabled';
      content.append(table.sorting.makeIcon());
    }
    if (resizable === 'enabled') {
      cell.dataset.zqResizable = 'enabled';
      cell.append(make('div', TABLE_CLASSES.resizeHandle));
    }
    if (headerStyle) DataCollectionUtils.applyMergedInlineStyles(cell, headerStyle, '');
    table.layout.place(cell, columnIndex);
    table.selection.dressCell(cell, columnIndex);
  }

  #fillHeader(text: HTMLElement, column: Column, columnIndex: number): void {
    const { templates, contexts } = this.table;
    // Without a custom source, the column's text is used, and a column without one gets an empty
    // header.
    const source = templates.choose(column.headerTemplate, column.headerRenderer, 'headerTemplate');
    if (!isCustom(source)) text.append(column.headerText ?? '');
    else templates.fill(text, source, () => contexts.forHeader(column, columnIndex, text), column.id);
  }

  #addFooterCell(column: Column, columnIndex: number): void {
    const { templates, contexts, structure, layout, selection, id } = this.table;
    const empty = document.createElement('td');
    structure.footerRow.append(empty);
    const source = templates.choose(column.footerTemplate, column.footerRenderer, 'footerTemplate');
    const getContext = () => contexts.forFooter(column, columnIndex, empty);
    // The filling may give back another cell than the one passed in, so everything below works on
    // the result.
    const cell = templates.fill(empty, source, getContext, column.id);
    cell.classList.add(TABLE_CLASSES.footerCell);
    if (this.#areNumbers[columnIndex]) cell.classList.add(TABLE_CLASSES.number);
    // An id that the cell already has is kept. Otherwise table "t" and column "c" make "t:c:ftr".
    cell.id ||= `${id}:${column.id}:ftr`;
    layout.place(cell, columnIndex);
    selection.dressCell(cell, columnIndex);
  }

  #makeRequiredIcon(): HTMLElement {
    const icon = make('span', TABLE_CLASSES.requiredIcon);
    icon.setAttribute('role', 'img');
    icon.title = this.table.component.getTranslatedString('tooltipRequired');
    return icon;
  }
}
