/*
 * Makes a table out of a `<table>` element and registers it both as the widget `zqTable` and as
 * the custom element `zq-table`. The widget keeps little itself: one `Table` does the work, and
 * the lifecycle methods here tell it when it is connected, moved, shown or removed. New options
 * are first compared, then stored, and then `takeInOptions` learns which of them differ, since the
 * parts of the table read their values from the stored options. The `Table` exists from
 * `_ComponentCreate` on; `widget` and `_setOptions` also work before that.
 */
import {
  __registerWidget,
  BaseComponent,
  CustomElementBridge,
  createDynamicPropertyGetter,
  type Menu,
  type OptionFlags,
  type SubIdLocator,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { ContextMenuGesture } from 'zqs/zqgestureutils';
import $ from 'zqs/zqjquery';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { takeInOptions } from './option-changes';
import { Table } from './table';
import { findPart, namePart } from './table-locators';
import { TABLE_METADATA } from './table-metadata';
import type {
  RowRecord,
  SelectionRanges,
  TableMethods,
  TableOptions,
  TableProps,
  TableSelection,
} from './table-options';
import { TableTheme } from './table-theme';

const NONE = new KeySetImpl();

/** Shows rows of data in columns. */
class TableWidget extends BaseComponent implements TableMethods {
  /**
   * `display` has no entry here, because its default depends on the theme and comes from the
   * getter given to `setDefaultOptions`.
   */
  static override options: Partial<TableOptions> = {
    data: null,
    columns: null,
    accessibility: {},
    addRowDisplay: 'hidden',
    currentRow: null,
    disabled: false,
    dnd: null,
    editMode: 'none',
    editRow: null,
    horizontalGridVisible: 'auto',
    verticalGridVisible: 'auto',
    layout: 'contentWidth',
    scrollPolicy: 'auto',
    scrollPolicyOptions: {},
    scrollPosition: {},
    scrollToKey: 'auto',
    selected: { row: NONE, column: NONE as KeySet<string> },
    selectionMode: {},
    selectionRequired: false,
    firstSelectedRow: { key: null, data: null },
  };
  static defaultElement = '<table>';
  static widgetEventPrefix = 'zq';
  declare options: TableOptions;
  /**
   * Undefined until `_ComponentCreate` has run, though the type doesn't say so.
   */
  declare table: Table;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    if (!(this.element[0] instanceof HTMLTableElement)) {
      throw new RangeError('Invalid element type\nA table can only be made of a table element.');
    }
    this.table = new Table(this);
    // Runs once `this.table` is set, so that an option stored from within goes the full way
    // through `_setOptions`.
    this.table.selection.begin();
    if (this.options.disabled) this.disable();
  }

  /**
   * May run several times in the life of one widget. The same `Table` is connected again and reads
   * its data anew, but makes its columns only the first time or when a change to them is still
   * due.
   */
  override _SetupResources(): void {
    super._SetupResources();
    this.table.connect();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this.table.disconnect();
  }

  /** A table that only moves keeps its rows. */
  override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  /** Browsers put a table that moves back to its top. */
  override __handleConnected(): void {
    super.__handleConnected();
    this.table.scrolling.restore();
  }

  override _NotifyAttached(): void {
    super._NotifyAttached();
    this.table.scrolling.restore();
  }

  /**
   * A size may have changed while the table was hidden. With an idle queue the whole table settles
   * at once, otherwise just the part behind the rows is fitted for now.
   */
  override _NotifyShown(): void {
    super._NotifyShown();
    this.table.fit();
  }

  override _destroy(): void {
    // Empties the table element and puts it where the container stood, so the rows and sections
    // are gone afterwards.
    this.table.structure.remove();
    super._destroy();
  }

  override widget(): JQuery<HTMLElement> {
    return this.table ? $(this.table.structure.container) : super.widget();
  }

  override _GetDefaultContextMenu(): Element | null {
    return this.table.menu.getOwn();
  }

  override _NotifyContextMenuGesture(_menu: Menu, event: Event, gesture: ContextMenuGesture): void {
    this.table.menu.open(this._contextMenuGestureInit as Element, event, gesture);
  }

  override _setOptions(options: Partial<TableOptions>, flags: OptionFlags = {}): this {
    const { table } = this;
    if (!table) return super._setOptions(options, flags);
    // `complete` works by changing the object it gets, so it gets a copy and the caller's object
    // stays as it was. The names are listed afterwards, to include whatever it has added.
    const values = { ...options };
    table.selection.complete(values);
    const names = Object.keys(values) as (keyof TableOptions)[];
    // Has to come before the options are stored: after that, old and new values would be the same
    // and no change would be found.
    const changed = names.filter(
      (name) => !this._CompareOptionValues(name, this.options[name], values[name]),
    );
    const old = this.options.scrollPolicyOptions;
    super._setOptions(values, flags);
    if (changed.length > 0) takeInOptions(table, new Set(changed), old);
    return this;
  }

  /**
   * Decides what counts as a change in `_setOptions`. For the first three options undefined equals
   * null, so setting `currentRow` from null to undefined leaves the table alone.
   */
  override _CompareOptionValues(option: string, value1: unknown, value2: unknown): boolean {
    if (option === 'columns' || option === 'currentRow' || option === 'scrollPolicyOptions') {
      return ZqObject.compareValues(value1 ?? null, value2 ?? null);
    }
    if (option === 'selected') return areSelectionsEqual(value1 as TableSelection, value2 as TableSelection);
    if (option !== 'selection') return super._CompareOptionValues(option, value1, value2);
    // `inverted` is a property of the array itself and gets lost when the ranges are spread, so it
    // is compared apart. Undefined equals an empty array, but not an empty array with `inverted`
    // set.
    const [ranges1, ranges2] = [value1, value2].map((ranges) => (ranges ?? []) as SelectionRanges);
    const isSameKind = Boolean(ranges1.inverted) === Boolean(ranges2.inverted);
    return isSameKind && ZqObject.compareValues([...ranges1], [...ranges2]);
  }

  override refresh(): void {
    super.refresh();
    this.table.refresh();
  }

  /**
   * Resolves to false without a data provider, and rejects if no row has the index at the time of
   * the call.
   */
  async refreshRow(rowIndex: number): Promise<boolean> {
    const { rows, rendering, feed, queue } = this.table;
    if (!feed.provider) return false;
    if (!rows.at(rowIndex)) {
      throw new RangeError(`Invalid row index\nThe table has no row with the index ${rowIndex}.`);
    }
    await queue.run('is making a row anew', () => {
      // Looked up again, since rows may have come or gone while the task waited in the queue. If
      // none is left at the index, nothing is made and the result is still true.
      const row = rows.at(rowIndex);
      if (row) rendering.update(row, row, rowIndex, true);
    });
    return true;
  }

  getDataForVisibleRow(rowIndex: number): RowRecord | null {
    const row = this.table.rows.at(rowIndex);
    if (!row) return null;
    const { key, data, metadata } = row;
    // `rowIndex` counts from the first row in the table, the result from the start of the data:
    // with a start index of 100, row 3 gets the index 103.
    return { key, data, metadata, index: rowIndex + this.table.feed.getStartIndex() };
  }

  /** For tests: sorts by a column, or says why it can't. */
  _doSortHelper(columnKey: string, direction: 'ascending' | 'descending'): string | null {
    const { columns, sorting } = this.table;
    const index = columns.indexOf(columnKey);
    if (index < 0) return 'Invalid header.';
    if (!sorting.canSort(index)) return 'Sort is not enabled for given header.';
    if (sorting.getDirection(index) === direction) return `Column is already sorted in ${direction} order.`;
    sorting.sort(index, direction === 'ascending' ? 'ascending' : 'descending', null);
    return null;
  }

  override getNodeBySubId(locator: SubIdLocator | null): Element | null {
    return locator ? findPart(this.table, locator) : super.getNodeBySubId(locator);
  }

  override getSubIdByNode(node: Node, ignoreSortIcons = false): SubIdLocator | null {
    return namePart(this.table, node, ignoreSortIcons);
  }
}

/**
 * Both axes must match. An axis missing on both sides is equal, but a missing one differs from an
 * empty key set.
 */
function areSelectionsEqual(selected1?: TableSelection | null, selected2?: TableSelection | null): boolean {
  return (['row', 'column'] as const).every((axis) => {
    const [keys1, keys2] = [selected1?.[axis], selected2?.[axis]] as (KeySet | undefined)[];
    return keys1 && keys2 ? DataCollectionUtils.areKeySetsEqual(keys1, keys2) : !keys1 && !keys2;
  });
}

declare global {
  interface TorvikComponents {
    /**
     * Rows of data in columns: people sort and size the columns, select, edit, add and drag rows.
     *
     * In a pane beside others, as next to a sidebar, its columns may make the page wider than the window. Give such a pane
     * `min-width: 0` where it is part of a flexible box, and `minmax(0, 1fr)` in place of `1fr` where it is a column of a
     * grid: then the table scrolls.
     */
    'zq-table': { props: TableProps; methods: TableMethods };
  }
}

__registerWidget('zq.zqTable', BaseComponent, TableWidget);
// Older pages listen to tables on plain elements under these names.
Object.assign($.event.special, {
  zqtablebeforecurrentrow: { bindType: 'zqbeforecurrentrow' },
  zqtablesort: { bindType: 'zqsort' },
});
// The theme is asked inside the function, not while the module loads. A theme that says nothing
// gives `list`.
setDefaultOptions({
  zqTable: { display: createDynamicPropertyGetter(() => new TableTheme().get('display') || 'list') },
});
CustomElementBridge.register('zq-table', {
  metadata: TABLE_METADATA,
  // Gives the widget the `<table>` it insists on. A sticky layout leaves the scroller as direct
  // child, the other one the table element, so removing one match is enough.
  innerDomFunction: (element) => {
    // A copy of a table that was there before has old parts.
    element.querySelector(':scope > :is(.zq-table-scroller, .zq-table-element)')?.remove();
    const table = document.createElement('table');
    element.append(table);
    return table;
  },
});
