/*
 * Describes the grid element's properties, events, methods and slots as plain data, which the
 * widget hands to CustomElementBridge when it registers the tag. Small descriptors for looks,
 * switches, counts and lines are defined first and then reused throughout the one large record.
 * Nothing here acts by itself.
 */
import type { MetadataOf } from 'zqs/zqcomponentcore';
import { DRAG_METADATA, DROP_METADATA } from 'zqs/zqdragmetadata';
import type { CellTemplateContext, HeaderTemplateContext, LabelTemplateContext } from '../engine/contexts';
import type { DataGridMethods, DataGridProps } from './grid-options';

/**
 * Spread into cells and headers, which add entries of their own, but used as it stands for header
 * labels. An entry added here reaches all three.
 */
const LOOK = {
  className: { type: 'string|function' },
  style: { type: 'string|function' },
  renderer: { type: 'function' },
} as const;

/**
 * The cast hides enumValues from the type checker, though the object still carries them, so a
 * misspelt value here brings no compile error. One object serves every switch: changing it in
 * place would change them all.
 */
const SWITCH = { type: 'string', enumValues: ['enable', 'disable'] } as { type: 'string' };

/**
 * Serves all four sides. Sortable and resizable also take functions, and their strings are not
 * listed as enum values, so "auto" for sortable is not named here.
 */
const HEADER = {
  type: 'object',
  properties: {
    ...LOOK,
    sortable: { type: 'string|function' },
    resizable: {
      type: 'object',
      properties: { width: { type: 'string|function' }, height: { type: 'string|function' } },
    },
    label: { type: 'object', properties: LOOK },
  },
} as const;

/**
 * Judges row and cell separately. Row "single" with cell "multiple" fits both enums, yet the
 * widget's _checkSelectionMode throws for the pair.
 */
const COUNT = { type: 'string', enumValues: ['none', 'single', 'multiple'] } as { type: 'string' };
/**
 * Serves horizontal and vertical lines alike, with the same cast as the switches.
 */
const LINE = { type: 'string', enumValues: ['visible', 'hidden'] } as { type: 'string' };

/**
 * The properties marked writeback are those with a matching "Changed" callback in DataGridProps,
 * and the cancelable events are those typed CancelableAction there; keep both pairs in step. The
 * defaults "auto" and "none" also stand in the widget's static options. Slot data are empty
 * objects whose casts only carry the context types.
 */
export const GRID_METADATA: MetadataOf<DataGridProps, DataGridMethods> = {
  properties: {
    data: { type: 'object' },
    cell: {
      type: 'object',
      properties: { ...LOOK, cut: SWITCH, copy: SWITCH, paste: SWITCH, fill: SWITCH },
    },
    header: {
      type: 'object',
      properties: { row: HEADER, column: HEADER, rowEnd: HEADER, columnEnd: HEADER },
    },
    bandingInterval: {
      type: 'object',
      properties: { row: { type: 'number' }, column: { type: 'number' } },
    },
    gridlines: { type: 'object', properties: { horizontal: LINE, vertical: LINE } },
    scrollPolicy: { type: 'string', enumValues: ['auto', 'loadMoreOnScroll', 'scroll'], value: 'auto' },
    scrollPolicyOptions: {
      type: 'object',
      properties: { maxRowCount: { type: 'number' }, maxColumnCount: { type: 'number' } },
    },
    scrollPosition: {
      type: 'object',
      writeback: true,
      properties: {
        x: { type: 'number' },
        y: { type: 'number' },
        rowKey: { type: 'any' },
        rowIndex: { type: 'number' },
        columnKey: { type: 'any' },
        columnIndex: { type: 'number' },
        offsetX: { type: 'number' },
        offsetY: { type: 'number' },
      },
    },
    selectionMode: { type: 'object', properties: { row: COUNT, cell: COUNT } },
    selection: { type: 'Array<object>', writeback: true },
    currentCell: { type: 'object', writeback: true },
    editMode: {
      type: 'string',
      enumValues: ['none', 'cellNavigation', 'cellEdit'],
      value: 'none',
      writeback: true,
    },
    dnd: {
      type: 'object',
      properties: {
        drag: { type: 'object', properties: { rows: DRAG_METADATA, columns: DRAG_METADATA } },
        drop: { type: 'object', properties: { rows: DROP_METADATA, columns: DROP_METADATA } },
        reorder: { type: 'object', properties: { rows: SWITCH } },
      },
    },
    translations: { type: 'object' },
  },
  events: {
    zqReady: {},
    zqScroll: {},
    zqResize: {},
    zqSortRequest: {},
    zqExpandRequest: {},
    zqCollapseRequest: {},
    zqBeforeCurrentCell: { cancelable: true },
    zqBeforeEdit: { cancelable: true },
    zqBeforeEditEnd: { cancelable: true },
    zqCutRequest: { cancelable: true },
    zqCopyRequest: { cancelable: true },
    zqPasteRequest: { cancelable: true },
    zqFillRequest: { cancelable: true },
  },
  methods: { getContextByNode: {}, getNodeBySubId: {}, getSubIdByNode: {}, refresh: {} },
  slots: {
    /** Fills the cells. */
    cellTemplate: { data: {} as CellTemplateContext },

    /** Fills the headers of rows. */
    rowHeaderTemplate: { data: {} as HeaderTemplateContext },

    /** Fills the headers of columns. */
    columnHeaderTemplate: { data: {} as HeaderTemplateContext },

    /** Fills the headers at the end of rows. */
    rowEndHeaderTemplate: { data: {} as HeaderTemplateContext },

    /** Fills the headers at the end of columns. */
    columnEndHeaderTemplate: { data: {} as HeaderTemplateContext },

    /** Fills the label of a level of row headers. */
    rowHeaderLabelTemplate: { data: {} as LabelTemplateContext },

    /** Fills the label of a level of column headers. */
    columnHeaderLabelTemplate: { data: {} as LabelTemplateContext },

    /** Fills the label of a level of headers at the end of rows. */
    rowEndHeaderLabelTemplate: { data: {} as LabelTemplateContext },

    /** Fills the label of a level of headers at the end of columns. */
    columnEndHeaderLabelTemplate: { data: {} as LabelTemplateContext },
    contextMenu: {},
  },
  extension: { _WIDGET_NAME: 'zqDataGrid' },
};
