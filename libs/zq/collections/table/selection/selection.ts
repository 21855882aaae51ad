import { KeyUtils } from 'zqs/zqcore-base';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { lookUpRows } from 'zqs/zqkeychecks';
import { type KeySet, KeySetImpl, KeySetUtils } from 'zqs/zqkeyset';
import ZqMap from 'zqs/zqmap';
import type { TableRow } from '../rows/row-list';
import type { Table } from '../table';
import { SELECTED_CLASS } from '../table-names';
import type { SelectionRanges, TableOptions, TableSelection } from '../table-options';
import { nameKeys, type Places, toRanges, toSelected } from './selection-ranges';

export type Selected = { row: KeySet; column: KeySet };
type Axis = keyof Selected;

const { areKeySetsEqual } = DataCollectionUtils;
const NONE = new KeySetImpl();

const isEmpty = (keys: KeySet) => !keys.isAddAll() && KeySetUtils.toArray(keys).length === 0;

/** Knows which rows and columns are selected, and shows it. */
export class Selection {
  readonly #places: Record<Axis, Places>;
  /** Ranges that the page has set, whose rows may still come. */
  #ranges?: SelectionRanges;
  /** Whether there were rows that they could stand for. */
  #areRangesFound = false;
  /** Whether rows were read again, so that the page's ranges may stand for others. */
  #areRangesOld = false;
  /** The data of selected rows that aren't in the table. */
  readonly #lookedUp = new ZqMap<unknown, unknown>();
  #validation = 0;
  #isValidated = false;

  constructor(private readonly table: Table) {
    const { rows, columns, feed } = table;
    const getStart = () => feed.getStartIndex();
    this.#places = {
      row: {
        indexOf: (key) => (rows.has(key) ? rows.indexOf(rows.get(key)) + getStart() : -1),
        keyAt: (index) => rows.at(index - getStart())?.key,
      },
      column: { indexOf: (id) => columns.indexOf(id), keyAt: (index) => columns.at(index)?.id },
    };
  }

  getMode(axis: Axis): 'none' | 'single' | 'multiple' {
    return this.table.getOption('selectionMode')?.[axis] ?? 'none';
  }

  /** Whether rows have boxes to select them by. Each press on one adds a row. */
  hasBoxes(): boolean {
    return this.getMode('row') === 'multiple';
  }

  get(): Selected {
    const { row, column } = this.table.getOption('selected') ?? {};
    return { row: row ?? NONE, column: (column as KeySet | undefined) ?? NONE };
  }

  canSelect(item: KeyedItem): boolean {
    return this.getMode('row') !== 'none' && this.table.askRow('rowSelectable', item) === 'on';
  }

  isSelected(row: TableRow): boolean {
    return this.get().row.has(row.key) && this.canSelect(row);
  }

  getSelectedRows(): TableRow[] {
    return [...this.table.rows].filter((row) => this.isSelected(row));
  }

  getSelectedColumns(): number[] {
    const { column } = this.get();
    return this.table.columns.all.flatMap(({ id }, i) => (column.has(id) ? [i] : []));
  }

  // What the page sets

  /** Takes in what the page has selected from the start: ranges, unless it has also given keys. */
  begin(): void {
    const { row, column } = this.get();
    if (isEmpty(row) && isEmpty(column)) this.#expect(this.table.getOption('selection'));
    else this.#areRangesOld = true;
  }

  /** Makes the two options that hold the selection agree, when the page has set one of them. */
  complete(options: Partial<TableOptions>): void {
    if ('selected' in options) {
      this.#ranges = undefined;
      options.selection = toRanges(options.selected ?? {}, this.#places);
    } else if ('selection' in options) {
      const ranges = options.selection ?? [];
      this.#expect(ranges);
      options.selected = toSelected(ranges, this.#places);
    }
  }

  // What the user and the data change

  /** Selects something else. False when it changes nothing, or nothing would be selected that has to be. */
  set(selected: Selected, event: Event | null = null): boolean {
    const old = this.get();
    const isNone = isEmpty(selected.row) && isEmpty(selected.column);
    if (isNone && this.table.getOption('selectionRequired') && this.#findFirst()) return false;
    if (areKeySetsEqual(old.row, selected.row) && areKeySetsEqual(old.column, selected.column)) return false;
    this.#ranges = undefined;
    this.table.touchHandles.hide();
    this.table.setOption('selected', selected as TableSelection, event);
    this.table.setOption('selection', toRanges(selected as TableSelection, this.#places), event);
    this.show();
    return true;
  }

  /** Rows have gone. Those that only stand on another page now stay selected. */
  async forget(keys: unknown[]): Promise<void> {
    const { row } = this.get();
    const without = row.isAddAll() ? row.add(keys) : row.delete(keys);
    if (without === row) {
      this.require();
      return;
    }
    const { feed, tasks } = this.table;
    let gone = keys;
    if (feed.hasPages() && feed.provider?.containsKeys) {
      const endTask = tasks.start('is looking for selected rows on other pages');
      const there = await feed.provider
        .containsKeys({ keys: new Set(keys), scope: 'global' })
        .catch(() => null);
      gone = there ? keys.filter((key) => !there.results.has(key)) : [];
      endTask();
    }
    const { row: now, column } = this.get();
    const rest = now.isAddAll() ? now.add(gone) : now.delete(gone);
    if (!this.set({ row: rest, column }) && rest !== now) this.#selectFirst();
  }

  /** Keeps what the table tells of its first selected row up to date. */
  followUpdate(items: KeyedItem[]): void {
    for (const { key, data } of items) if (this.#lookedUp.has(key)) this.#lookedUp.set(key, data);
    this.#tellFirst();
  }

  /**
   * The rows may be others now. Ranges that the page has set for them, or before there were any, still wait for them.
   * @param isOtherData whether the page has replaced the data
   */
  expectOthers(isOtherData: boolean): void {
    this.#isValidated = false;
    const isNew = !this.#areRangesFound && (isOtherData || this.table.rows.size === 0);
    if (this.#ranges && isNew) return;
    this.#ranges = undefined;
    this.#areRangesOld = true;
  }

  /** Brings everything in line once the rows have come. */
  update(): void {
    if (this.#ranges) this.#followRanges(this.#ranges);
    if (this.#areRangesOld) this.#renewRanges();
    this.show();
    if (!this.#isValidated) this.#validate();
    else this.require();
  }

  #expect(ranges: SelectionRanges | undefined): void {
    this.#ranges = ranges;
    this.#areRangesFound = false;
  }

  #followRanges(ranges: SelectionRanges): void {
    this.#areRangesFound ||= this.table.rows.size > 0;
    const selected = toSelected(ranges, this.#places);
    this.#ranges = nameKeys(ranges, this.#places);
    this.#align('selected', selected);
  }

  /** The page is told where the selected rows are by now. */
  #renewRanges(): void {
    this.#areRangesOld = false;
    this.#align('selection', toRanges(this.get() as TableSelection, this.#places));
  }

  /** Brings one of the two options in line with the other. */
  #align<K extends 'selected' | 'selection'>(name: K, value: TableOptions[K]): void {
    const { table } = this;
    const isSame = table.component._CompareOptionValues(name, table.getOption(name), value);
    if (!isSame) table.setOption(name, value);
  }

  /** Selects the first row or column when nothing is selected, where the page wants something to be at all times. */
  require(): void {
    const { row, column } = this.get();
    if (this.table.getOption('selectionRequired') && isEmpty(row) && isEmpty(column)) this.#selectFirst();
  }

  #selectFirst(): void {
    const first = this.#findFirst();
    if (first) this.set(first);
  }

  /** The first row or column that can be selected, as a selection. */
  #findFirst(): Selected | undefined {
    const { rows, columns } = this.table;
    const row = this.getMode('row') === 'none' ? undefined : [...rows].find((each) => this.canSelect(each));
    if (row) return { row: new KeySetImpl([row.key]), column: NONE };
    if (this.getMode('column') === 'none' || columns.length === 0) return undefined;
    return { row: NONE, column: new KeySetImpl([columns.all[0].id]) };
  }

  /** Looks up selected rows that aren't in the table. Those that nobody can look for stay selected. */
  async #validate(): Promise<void> {
    this.#isValidated = true;
    const { rows, feed, tasks } = this.table;
    const validation = ++this.#validation;
    const { row: selected } = this.get();
    const unknown = selected.isAddAll() ? [] : KeySetUtils.toArray(selected).filter((key) => !rows.has(key));
    if (unknown.length > 0 && feed.provider) {
      const endTask = tasks.start('is looking for selected rows');
      const found = await lookUpRows(feed.provider, unknown);
      if (validation === this.#validation) {
        for (const [key, { data }] of found ?? []) this.#lookedUp.set(key, data);
        const gone =
          found && this.table.getOption('selectionRequired') ? unknown.filter((key) => !found.has(key)) : [];
        const { row, column } = this.get();
        if (gone.length > 0 && !this.set({ row: row.delete(gone), column })) this.#selectFirst();
      }
      endTask();
    }
    if (validation !== this.#validation) return;
    this.require();
    this.#tellFirst();
  }

  // Showing

  show(): void {
    const { rows, boxes, header } = this.table;
    for (const row of rows.made()) this.dressRow(row.made, row);
    const { row, column } = this.get();
    this.table.columns.all.forEach(({ id }, i) => {
      const isSelected = column.has(id);
      const cell = header.getHeaderCell(i) ?? header.getFooterCell(i);
      const [first] = rows.made();
      const shown = cell ?? (first && this.table.rendering.getCells(first.made)[i]);
      if (!shown || shown.classList.contains(SELECTED_CLASS) === isSelected) return;
      for (const each of this.#getColumnCells(i)) each?.classList.toggle(SELECTED_CLASS, isSelected);
    });
    boxes.show(row);
    this.table.columnDrag.showDraggable();
    this.#tellFirst();
  }

  dressRow(element: HTMLElement, item: KeyedItem): void {
    const isSelectable = this.canSelect(item);
    const isSelected = isSelectable && this.get().row.has(item.key);
    const { classList } = element;
    const wasSelectable = classList.contains('zq-choosable');
    // Thousands of rows are compared here after each click, and few of them change.
    if (wasSelectable === isSelectable && classList.contains(SELECTED_CLASS) === isSelected) return;
    classList.toggle('zq-choosable', isSelectable);
    classList.toggle(SELECTED_CLASS, isSelected);
    if (this.table.structure.isRead) element.ariaSelected = isSelectable ? String(isSelected) : null;
    this.table.rowDrag.dress(element, isSelected);
  }

  dressCell(cell: HTMLElement, columnIndex: number): void {
    const id = this.table.columns.at(columnIndex)?.id;
    if (id !== undefined && this.get().column.has(id)) cell.classList.add(SELECTED_CLASS);
  }

  #getColumnCells(columnIndex: number): (HTMLElement | undefined)[] {
    const { rows, rendering, header } = this.table;
    const cells = Array.from(rows.made(), ({ made }) => rendering.getCells(made)[columnIndex]);
    return [header.getHeaderCell(columnIndex), header.getFooterCell(columnIndex), ...cells];
  }

  #tellFirst(): void {
    const { rows } = this.table;
    const { row: selected } = this.get();
    const key = selected.isAddAll()
      ? [...rows].find((row) => selected.has(row.key))?.key
      : KeySetUtils.toArray(selected)[0];
    const data = key === undefined ? null : (rows.get(key)?.data ?? this.#lookedUp.get(key) ?? null);
    const first = { key: key ?? null, data };
    const told = this.table.getOption('firstSelectedRow');
    if (told?.data === data && KeyUtils.equals(told.key, first.key)) return;
    this.table.setOption('firstSelectedRow', first, null, { readOnly: true });
  }
}
