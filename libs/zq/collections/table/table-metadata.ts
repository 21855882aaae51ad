/*
 * Describes the table to the component core: the type of each option, the texts it allows, some
 * defaults, and the events, methods and slots. The constants at the top are shared by more than
 * one entry, so a change to one reaches each place that uses it. The table reads its options by
 * these same names, as Selection does with selectionMode and selected. Where an option has no
 * default here, the code that reads it has to cope with undefined.
 */
import type { MetadataOf } from 'zqs/zqcomponentcore';
import { DRAG_METADATA, DROP_METADATA } from 'zqs/zqdragmetadata';
import { KeySetImpl } from 'zqs/zqkeyset';
import type {
  CellTemplateContext,
  ColumnTemplateContext,
  HeaderTemplateContext,
  RowTemplateContext,
  TableTemplateContext,
} from './rows/contexts';
import type { TableMethods, TableProps } from './table-options';

/**
 * T ties the default to the list: where T is "auto" or "enabled", a value of "top" doesn't
 * compile. The list isn't checked for being complete, so a text added to T has to be added to
 * enumValues by hand.
 */
type Texts<T extends string> = { type: 'string'; enumValues: T[]; value?: T };

/**
 * Serves the lines in both directions, so both options start at "auto" and accept the same texts.
 */
const LINES: Texts<'auto' | 'enabled' | 'disabled'> = {
  type: 'string',
  enumValues: ['auto', 'enabled', 'disabled'],
  value: 'auto',
};
/**
 * Has no default, so Selection.getMode reads a missing member as "none": with { row: "multiple" }
 * rows get boxes, while the mode for columns is "none".
 */
const SELECTION_MODE: Texts<'none' | 'single' | 'multiple'> = {
  type: 'string',
  enumValues: ['none', 'single', 'multiple'],
};
/**
 * The answer isn't described here: RowTest asks for "on" or "off", not a boolean. The const
 * assertion keeps the type as the literal "function", which would otherwise widen to string.
 */
const ROW_TEST = { type: 'function' } as const;
/**
 * Serves currentRow and editRow. The key may be of any type, while the index has to be a number.
 */
const ROW_PLACE = {
  type: 'object',
  writeback: true,
  properties: { rowKey: { type: 'any' }, rowIndex: { type: 'number' } },
} as const;

/**
 * The default of selected has to stay empty: Selection.begin takes in the page's selection ranges
 * only while both key sets are empty, so a default with a key in it would make it pass over them.
 * firstSelectedRow is read-only, and Selection sets it with a readOnly flag; its default equals
 * what Selection tells when no row is selected. The four zqBefore events can be cancelled, the
 * other three can't. In the slots, the cast objects are empty at run time and only carry the type
 * of the template's context.
 */
export const TABLE_METADATA: MetadataOf<TableProps, TableMethods> = {
  properties: {
    data: { type: 'object' },
    columns: { type: 'Array<object>' },
    accessibility: {
      type: 'object',
      properties: { rowHeader: { type: 'string|Array<string>' } },
    },
    addRowDisplay: { type: 'string', enumValues: ['top', 'hidden'], value: 'hidden' },
    currentRow: ROW_PLACE,
    disabled: { type: 'boolean', value: false },
    display: { type: 'string', enumValues: ['list', 'grid'] },
    dnd: {
      type: 'object',
      properties: {
        drag: {
          type: 'string|object',
          properties: {
            rows: DRAG_METADATA,
          },
        },
        drop: {
          type: 'object',
          properties: {
            rows: DROP_METADATA,
            columns: DROP_METADATA,
          },
        },
        reorder: {
          type: 'object',
          properties: { columns: { type: 'string', enumValues: ['enabled', 'disabled'] } },
        },
      },
    },
    editMode: { type: 'string', enumValues: ['none', 'rowEdit'], value: 'none' },
    editRow: ROW_PLACE,
    horizontalGridVisible: LINES,
    verticalGridVisible: LINES,
    layout: { type: 'string', enumValues: ['contentWidth', 'fixed'], value: 'contentWidth' },
    rowEditable: ROW_TEST,
    rowSelectable: ROW_TEST,
    rowSticky: ROW_TEST,
    rowRenderer: { type: 'function' },
    scrollPolicy: { type: 'string', enumValues: ['auto', 'loadMoreOnScroll', 'loadAll'], value: 'auto' },
    scrollPolicyOptions: {
      type: 'object',
      properties: {
        fetchSize: { type: 'number' },
        maxCount: { type: 'number' },
        scroller: { type: 'string|object' },
        scrollerOffsetTop: { type: 'number' },
        scrollerOffsetBottom: { type: 'number' },
        scrollerOffsetStart: { type: 'number' },
        scrollerOffsetEnd: { type: 'number' },
      },
    },
    scrollPosition: {
      type: 'object',
      writeback: true,
      properties: {
        x: { type: 'number' },
        y: { type: 'number' },
        rowIndex: { type: 'number' },
        rowKey: { type: 'any' },
        columnIndex: { type: 'number' },
        columnKey: { type: 'string' },
        offsetX: { type: 'number' },
        offsetY: { type: 'number' },
      },
    },
    scrollToKey: { type: 'string', enumValues: ['auto', 'always', 'never'], value: 'auto' },
    selected: {
      type: 'object',
      writeback: true,
      properties: { row: { type: 'object' }, column: { type: 'object' } },
      value: { row: new KeySetImpl(), column: new KeySetImpl() },
    },
    selection: { type: 'Array<object>', writeback: true },
    selectionMode: {
      type: 'object',
      properties: { row: SELECTION_MODE, column: SELECTION_MODE },
    },
    selectionRequired: { type: 'boolean', value: false },
    translations: {
      type: 'object',
      properties: {
        msgFetchingData: { type: 'string' },
        msgNoData: { type: 'string' },
        msgFetchFailed: { type: 'string' },
        labelSort: { type: 'string' },
        labelSortAsc: { type: 'string' },
        labelSortDsc: { type: 'string' },
        labelResizeColumn: { type: 'string' },
        labelColumnWidth: { type: 'string' },
        labelCancel: { type: 'string' },
        labelApply: { type: 'string' },
        labelSelectAllRows: { type: 'string' },
        tooltipRequired: { type: 'string' },
        accessibleTable: { type: 'string' },
        accessibleStateSelected: { type: 'string' },
        accessibleStateUnselected: { type: 'string' },
        accessibleSortAscending: { type: 'string' },
        accessibleSortDescending: { type: 'string' },
        accessibleAddRow: { type: 'string' },
      },
    },
    firstSelectedRow: {
      type: 'object',
      readOnly: true,
      writeback: true,
      value: { key: null, data: null },
    },
  },
  events: {
    zqReady: {},
    zqSort: {},
    zqRowAction: {},
    zqBeforeCurrentRow: { cancelable: true },
    zqBeforeRowEdit: { cancelable: true },
    zqBeforeRowEditEnd: { cancelable: true },
    zqBeforeRowAddEnd: { cancelable: true },
  },
  methods: {
    refresh: {},
    refreshRow: {},
    getDataForVisibleRow: {},
    getNodeBySubId: {},
    getSubIdByNode: {},
    _doSortHelper: {},
  },
  slots: {
    /** Fills the cells of columns that name no template or renderer. */
    cellTemplate: { data: {} as CellTemplateContext },

    /** Makes whole rows. It may hold a `tr`. */
    rowTemplate: { data: {} as RowTemplateContext },

    /** Fills the column headers. */
    headerTemplate: { data: {} as HeaderTemplateContext },

    /** Fills the cells of the footer. */
    footerTemplate: { data: {} as ColumnTemplateContext },

    /** Makes the row for a new record. */
    addRowTemplate: { data: {} as TableTemplateContext },

    /** Fills a cell of the row for a new record. */
    addRowCellTemplate: { data: {} as ColumnTemplateContext },

    /** A template that shows where there are no rows. */
    noData: {},

    /** Stands below the table, such as a `zq-paging-control`. */
    bottom: {},
    contextMenu: {},
  },
  extension: {
    _WIDGET_NAME: 'zqTable',
    _GLOBAL_TRANSFER_ATTRS: ['aria-label', 'aria-labelledby', 'aria-describedby'],
  },
};
