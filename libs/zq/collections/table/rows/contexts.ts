import { Components } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import type { Column } from '../columns/column-list';
import { getValueAt } from '../columns/property-path';
import type { Table } from '../table';

/** A row as it is to be shown. */
export interface RowView {
  item: KeyedItem;
  /** Its place among the rows. */
  index: number;
  mode: 'navigation' | 'edit';
}

/** What every template of a table is told. */
export interface TableTemplateContext extends PlainRecord {
  /** The element of the table. */
  componentElement: Element;
  /** What the table shows. */
  datasource: unknown;
}

export interface ColumnTemplateContext extends TableTemplateContext {
  columnIndex: number;
  /** The column's id. */
  columnKey: string;
}

export interface HeaderTemplateContext extends ColumnTemplateContext {
  /** The text of the header. */
  data: unknown;
}

/** What templates are told of a row. What its provider says of it stands there as well. */
interface RowFacts {
  /** Its place among the rows, from 0. */
  index: number;
  key: unknown;
  /** "edit" while the user edits the row. */
  mode: RowView['mode'];
  /** The row's data, key and metadata. */
  item: KeyedItem;
}

export interface RowTemplateContext extends TableTemplateContext, RowFacts {
  /** The row's data. */
  data: unknown;
  /** "off" where the user may not edit the row. */
  editable: 'on' | 'off';
}

export interface CellTemplateContext extends ColumnTemplateContext, RowFacts {
  /** What the column's field holds. */
  data: unknown;
  /** The data of the whole row. */
  row: unknown;
  /** "off" where the user may not edit the row. */
  rowEditable: 'on' | 'off';
}

interface PagingSource {
  setPage?: unknown;
  getWrappedDataSource?(): unknown;
}

/** Servers choose the names in the metadata of rows. */
function copyMetadata({ metadata }: KeyedItem): PlainRecord {
  const { ['__proto__']: _, ...fields } = metadata;
  return fields;
}

function toItem({ key, data, metadata }: KeyedItem): KeyedItem {
  return { key, data, metadata };
}

export function getCellData({ data }: KeyedItem, { field }: Column): unknown {
  return field ? getValueAt(data, field) : undefined;
}

/** Writes the records by which renderers and templates know what they are for. */
export class RenderContexts {
  constructor(private readonly table: Table) {}

  forHeader(column: Column, columnIndex: number, parentElement: HTMLElement): HeaderTemplateContext {
    const headerContext = this.#forRenderer(parentElement);
    const { id: columnKey, headerText: data } = column;
    return { ...this.#getBase(), columnIndex, columnKey, data, headerContext, parentElement };
  }

  forFooter(column: Column, columnIndex: number, parentElement: HTMLElement): ColumnTemplateContext {
    const footerContext = this.#forRenderer(parentElement);
    return { ...this.#getBase(), columnIndex, columnKey: column.id, footerContext, parentElement };
  }

  forRowRenderer(view: RowView, parentElement: HTMLElement): PlainRecord {
    const { data } = view.item;
    const rowContext = this.#forRenderer(parentElement, view);
    return this.#followRecord({ data, row: data, rowContext, parentElement }, view, 'data', 'row');
  }

  forCellRenderer(
    view: RowView,
    column: Column,
    columnIndex: number,
    parentElement: HTMLElement,
  ): PlainRecord {
    const { item } = view;
    const cellContext = this.#forRenderer(parentElement, view);
    const data = getCellData(item, column);
    const context = { columnIndex, data, row: item.data, cellContext, parentElement };
    return this.#followRecord(context, view, 'row');
  }

  forRowTemplate(view: RowView, parentElement: HTMLElement): RowTemplateContext {
    const { item, mode } = view;
    const getIndex = () => this.#getIndex(view);
    const context = {
      ...copyMetadata(item),
      ...this.#getBase(),
      data: item.data,
      get index() {
        return getIndex();
      },
      key: item.key,
      mode,
      item: this.#followRecord(toItem(item), view, 'data'),
      editable: this.table.askRow('rowEditable', item),
      rowContext: this.#forRenderer(parentElement, view),
    };
    return this.#followRecord(context, view, 'data');
  }

  forCellTemplate(view: RowView, column: Column, columnIndex: number): CellTemplateContext {
    const { item, mode } = view;
    const getIndex = () => this.#getIndex(view);
    const context = {
      ...copyMetadata(item),
      ...this.forAddRowCell(column, columnIndex),
      data: getCellData(item, column),
      row: item.data,
      get index() {
        return getIndex();
      },
      key: item.key,
      mode,
      item: this.#followRecord(toItem(item), view, 'data'),
      rowEditable: this.table.askRow('rowEditable', item),
    };
    return this.#followRecord(context, view, 'row');
  }

  forAddRow(): TableTemplateContext {
    return this.#getBase();
  }

  forAddRowCell({ id: columnKey }: Column, columnIndex: number): ColumnTemplateContext {
    return { ...this.#getBase(), columnIndex, columnKey };
  }

  #getBase(): TableTemplateContext {
    return { componentElement: this.table.component._getRootElement(), datasource: this.#getSource() };
  }

  /** Pages may save by a row's place long after its cells were made, when others have come or gone before it. */
  #getIndex({ item, index }: RowView): number {
    return this.table.rows.findPlace(item.key, index);
  }

  /**
   * A cell in use isn't made anew, so members that hold the row's record give the present one whenever the page asks.
   * What a template writes there takes its place. The fields of an edited row go on with the record that they began with.
   */
  #followRecord<C extends object>(context: C, { item, mode }: RowView, ...names: (keyof C)[]): C {
    if (mode === 'edit') return context;
    const get = () => (this.table.rows.get(item.key) ?? item).data;
    for (const name of names) {
      const set = (value: unknown) => Object.defineProperty(context, name, { value, writable: true });
      Object.defineProperty(context, name, { get, set });
    }
    return context;
  }

  #forRenderer(parentElement: HTMLElement, view?: RowView): PlainRecord {
    const { component } = this.table;
    const context: PlainRecord = {
      component: Components.__GetWidgetConstructor(component.element[0], 'zqTable'),
      datasource: this.#getSource(),
      parentElement,
    };
    if (view) {
      const { item, mode } = view;
      const getIndex = () => this.#getIndex(view);
      const status = {
        get rowIndex() {
          return getIndex();
        },
        rowKey: item.key,
      };
      Object.assign(context, { status, mode }, copyMetadata(item));
    }
    return component._FixRendererContext(context);
  }

  /** Of an older source that shows pages, the one that has all rows. */
  #getSource(): unknown {
    const data = this.table.getOption('data') as PagingSource | null;
    // A tree of rows wraps another source, too, but only itself can expand them.
    return (data?.setPage && data.getWrappedDataSource?.()) ?? data;
  }
}
