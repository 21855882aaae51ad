/*
 * Describes the element `zq-list-view` as plain data: its properties, events, methods and slots.
 * `list-widget.ts` hands this to the custom element bridge when it registers the element, while
 * the widget class keeps its own table of allowed values and its own defaults. A property states
 * its type and, where it has them, its allowed strings and starting value. Those marked
 * `writeback` are the ones that have an `on...Changed` callback in `ListViewProps`, since the list
 * itself changes them. Only the two `zqBefore...` events are cancelable, because they come before
 * a group opens or closes.
 */
import type { MetadataOf } from 'zqs/zqcomponentcore';
import { DRAG_METADATA, DROP_METADATA } from 'zqs/zqdragmetadata';
import { KeySetImpl } from 'zqs/zqkeyset';
import type { ItemContext } from './content/content-handler';
import { _zqListViewExpandedKeySet } from './engine/expansion';
import type { ListViewMethods, ListViewProps } from './list-options';

/**
 * A string added to `selectionMode`, `drillMode`, `scrollPolicy` or `groupHeaderPosition` must
 * also go into `VALUES` of the widget: `checkOption` throws for one that it doesn't find there, so
 * a mode "range" listed just here would end in "Invalid value: range for key: selectionMode".
 * Starting values stand a second time in the widget's static options and have to change together
 * with these. `firstSelectedItem` is read-only yet has `writeback`: the list reports it, and
 * `checkOption` refuses it from outside. The slot's `{} as ItemContext` carries a type for the
 * compiler; at run time it is an empty object.
 */
export const LIST_METADATA: MetadataOf<ListViewProps, ListViewMethods> = {
  properties: {
    data: { type: 'object' },
    item: {
      type: 'object',
      properties: {
        renderer: { type: 'function' },
        focusable: { type: 'boolean|function' },
        selectable: { type: 'boolean|function' },
      },
    },
    display: { type: 'string', enumValues: ['list', 'card'], value: 'list' },
    drillMode: { type: 'string', enumValues: ['collapsible', 'none'], value: 'collapsible' },
    expanded: { type: 'object', writeback: true, value: new _zqListViewExpandedKeySet() },
    gridlines: {
      type: 'object',
      properties: { item: { type: 'string', enumValues: ['visible', 'hidden'] } },
    },
    groupHeaderPosition: { type: 'string', enumValues: ['static', 'sticky'], value: 'sticky' },
    scrollPolicy: { type: 'string', enumValues: ['auto', 'loadMoreOnScroll', 'loadAll'], value: 'auto' },
    scrollPolicyOptions: {
      type: 'object',
      properties: {
        fetchSize: { type: 'number' },
        maxCount: { type: 'number' },
        scroller: { type: 'string|object' },
      },
    },
    scrollPosition: {
      type: 'object',
      writeback: true,
      properties: {
        x: { type: 'number' },
        y: { type: 'number' },
        key: { type: 'any' },
        index: { type: 'number' },
        parent: { type: 'any' },
        offsetX: { type: 'number' },
        offsetY: { type: 'number' },
      },
    },
    scrollToKey: { type: 'string', enumValues: ['auto', 'always', 'never'], value: 'auto' },
    selectionMode: { type: 'string', enumValues: ['none', 'single', 'multiple'], value: 'none' },
    selected: { type: 'object', writeback: true, value: new KeySetImpl() },
    selection: { type: 'Array<any>', writeback: true, value: [] },
    selectionRequired: { type: 'boolean', value: false },
    currentItem: { type: 'any', writeback: true },
    dnd: {
      type: 'object',
      properties: {
        drag: {
          type: 'object',
          properties: {
            items: DRAG_METADATA,
          },
        },
        drop: {
          type: 'object',
          properties: {
            items: DROP_METADATA,
          },
        },
        reorder: {
          type: 'object',
          properties: { items: { type: 'string', enumValues: ['enabled', 'disabled'] } },
        },
      },
    },
    translations: {
      type: 'object',
      properties: {
        msgFetchingData: { type: 'string' },
        msgNoData: { type: 'string' },
        msgFetchFailed: { type: 'string' },
        accessibleExpandCollapseInstructionText: { type: 'string' },
        accessibleNavigateSkipItems: { type: 'string' },
      },
    },
    firstSelectedItem: {
      type: 'object',
      readOnly: true,
      writeback: true,
      value: { key: null, data: null },
    },
  },
  events: {
    zqItemAction: {},
    zqBeforeExpand: { cancelable: true },
    zqExpand: {},
    zqBeforeCollapse: { cancelable: true },
    zqCollapse: {},
    zqCut: {},
    zqCopy: {},
    zqPaste: {},
    zqReorder: {},
  },
  methods: {
    getContextByNode: {},
    getDataForVisibleItem: {},
    getNodeBySubId: {},
    getSubIdByNode: {},
    refresh: {},
    scrollToItem: {},
  },
  slots: {
    /** Fills an item. */
    itemTemplate: { data: {} as ItemContext },
    contextMenu: {},
  },
  extension: {
    _WIDGET_NAME: 'zqListView',
    _INNER_ELEM: 'ul',
    _GLOBAL_TRANSFER_ATTRS: ['aria-label', 'aria-labelledby', 'aria-describedby'],
  },
};
