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

  forHeader(column: Column, columnIndex: number, parentElement: HTMLElement): PlainRecord {
    const headerContext = this.#forRenderer(parentElement);
    const { id: columnKey, headerText: data } = column;
    return { ...this.#getBase(), columnIndex, columnKey, data, headerContext, parentElement };
  }

  forFooter(column: Column, columnIndex: number, parentElement: HTMLElement): PlainRecord {
    const footerContext = this.#forRenderer(parentElement);
    return { ...this.#getBase(), columnIndex, columnKey: column.id, footerContext, parentElement };
  }

  forRowRenderer(view: RowView, parentElement: HTMLElement): PlainRecord {
    const { data } = view.item;
    return { data, row: data, rowContext: this.#forRenderer(parentElement, view), parentElement };
  }

  forCellRenderer(
    view: RowView,
    column: Column,
    columnIndex: number,
    parentElement: HTMLElement,
  ): PlainRecord {
    const { item } = view;
    const cellContext = this.#forRenderer(parentElement, view);
    return { columnIndex, data: getCellData(item, column), row: item.data, cellContext, parentElement };
  }

  forRowTemplate(view: RowView, parentElement: HTMLElement): PlainRecord {
    const { item, index, mode } = view;
    return {
      ...copyMetadata(item),
      ...this.#getBase(),
      data: item.data,
      index,
      key: item.key,
      mode,
      item: toItem(item),
      editable: this.table.askRow('rowEditable', item),
      rowContext: this.#forRenderer(parentElement, view),
    };
  }

  forCellTemplate({ item, index, mode }: RowView, column: Column, columnIndex: number): PlainRecord {
    return {
      ...copyMetadata(item),
      ...this.forAddRowCell(column, columnIndex),
      data: getCellData(item, column),
      row: item.data,
      index,
      key: item.key,
      mode,
      item: toItem(item),
      rowEditable: this.table.askRow('rowEditable', item),
    };
  }

  forAddRow(): PlainRecord {
    return this.#getBase();
  }

  forAddRowCell({ id: columnKey }: Column, columnIndex: number): PlainRecord {
    return { ...this.#getBase(), columnIndex, columnKey };
  }

  #getBase(): PlainRecord {
    return { componentElement: this.table.component._getRootElement(), datasource: this.#getSource() };
  }

  #forRenderer(parentElement: HTMLElement, view?: RowView): PlainRecord {
    const { component } = this.table;
    const context: PlainRecord = {
      component: Components.__GetWidgetConstructor(component.element[0], 'zqTable'),
      datasource: this.#getSource(),
      parentElement,
    };
    if (view) {
      const { item, index: rowIndex, mode } = view;
      Object.assign(context, { status: { rowIndex, rowKey: item.key }, mode }, copyMetadata(item));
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
