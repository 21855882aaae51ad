import {
  __registerWidget,
  CustomElementBridge,
  createDynamicPropertyGetter,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import LumoAttributeUtils, { type RowContext, VISUAL_METHODS } from 'zqs/zqlumo-base';
import { getDefaultDateConverter, LumoTimeComponent } from 'zqs/zqtime-base';
import type { TimelineSeriesContext } from './element/rows-to-series';
import type {
  TimelineItemContext,
  TimelineItemProps,
  TimelineMethods,
  TimelineProps,
  TimelineSeriesProps,
} from './element/timeline-props';
import { ZqTimeline } from './element/timeline-widget';
import type { TimelineBubbleContext } from './items/series-node';

export type * from './element/timeline-props';

__registerWidget('zq.zqTimeline', LumoTimeComponent, ZqTimeline);

const converter = createDynamicPropertyGetter(getDefaultDateConverter);
setDefaultOptions({ zqTimeline: { majorAxis: { converter }, minorAxis: { converter } } });

declare global {
  interface TorvikComponents {
    'zq-timeline': { props: TimelineProps; methods: TimelineMethods };
    /** Says in the template "itemTemplate" of a timeline what becomes of a row. */
    'zq-timeline-item': { props: TimelineItemProps };
    /** Says in the template "seriesTemplate" of a timeline what there is to know of a series. */
    'zq-timeline-series': { props: TimelineSeriesProps };
  }
}

const AXIS = { scale: { type: 'string|object' }, converter: { type: 'object' } } as const;
const STATES: ('enabled' | 'disabled')[] = ['enabled', 'disabled'];

CustomElementBridge.register('zq-timeline', {
  metadata: {
    properties: {
      start: { type: 'string' },
      end: { type: 'string' },
      viewportStart: { type: 'string', writeback: true },
      viewportEnd: { type: 'string', writeback: true },
      viewportNavigationMode: { type: 'string', enumValues: ['continuous', 'discrete'] },
      orientation: { type: 'string', enumValues: ['horizontal', 'vertical'] },
      minorAxis: {
        type: 'object',
        writeback: true,
        properties: { ...AXIS, zoomOrder: { type: 'Array<string|object>' } },
      },
      majorAxis: { type: 'object', writeback: true, properties: AXIS },
      series: { type: 'Array<object>' },
      data: { type: 'object' },
      selection: { type: 'Array<any>', writeback: true },
      selectionMode: { type: 'string', enumValues: ['single', 'multiple', 'none'] },
      dragMode: { type: 'string', enumValues: ['pan', 'select'] },
      overview: {
        type: 'object',
        properties: { rendered: { type: 'string', enumValues: ['on', 'off'] } },
      },
      referenceObjects: { type: 'Array<string>' },
      dnd: {
        type: 'object',
        properties: {
          move: { type: 'object', properties: { items: { type: 'string', enumValues: STATES } } },
        },
      },
      itemDefaults: {
        type: 'object',
        properties: {
          resizable: { type: 'string', enumValues: STATES },
          feelers: { type: 'string', enumValues: ['on', 'off'] },
        },
      },
      styleDefaults: { type: 'object' },
      valueFormats: { type: 'object' },
      itemBubbleContentRenderer: { type: 'function' },
      tooltip: { type: 'object', properties: { renderer: { type: 'function' } } },
      animationOnDisplay: { type: 'string', enumValues: ['auto', 'none'] },
      animationOnDataChange: { type: 'string', enumValues: ['auto', 'none'] },
      trackResize: { type: 'string', enumValues: ['on', 'off'] },
    },
    events: { zqViewportChange: {}, zqMove: {}, zqResize: {} },
    methods: { getContextByNode: {}, ...VISUAL_METHODS },
    slots: {
      /** Makes an item of each row: it holds a `zq-timeline-item`. */
      itemTemplate: { data: {} as RowContext },

      /** Says what there is to know of a series that rows name: it holds a `zq-timeline-series`. */
      seriesTemplate: { data: {} as TimelineSeriesContext },

      /** Makes what the bubble of an item shows. */
      itemBubbleContentTemplate: { data: {} as TimelineBubbleContext },

      /** Makes what tips show. */
      tooltipTemplate: { data: {} as TimelineItemContext },
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqTimeline' },
  },
});

CustomElementBridge.register('zq-timeline-item', {
  metadata: {
    properties: {
      label: { type: 'string' },
      description: { type: 'string' },
      start: { type: 'string' },
      end: { type: 'string' },
      itemType: { type: 'string', enumValues: ['auto', 'event', 'duration-bar', 'duration-event'] },
      seriesId: { type: 'any' },
      thumbnail: { type: 'string' },
      shortDesc: { type: 'string|function' },
      background: { type: 'string' },
      durationFillColor: { type: 'string' },
      svgStyle: { type: 'string|object' },
    },
    // Only its properties are read.
    extension: { _CONSTRUCTOR: class {} },
  },
  parseFunction: LumoAttributeUtils.shapeParseFunction({}),
});

CustomElementBridge.register('zq-timeline-series', {
  metadata: {
    properties: {
      label: { type: 'string' },
      emptyText: { type: 'string' },
      itemLayout: { type: 'string', enumValues: ['auto', 'topToBottom', 'bottomToTop'] },
      svgStyle: { type: 'string|object' },
    },
    extension: { _CONSTRUCTOR: class {} },
  },
});
