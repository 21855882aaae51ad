import { __registerWidget, CustomElementBridge } from 'zqs/zqcomponentcore';
import type { ElementDescriptor } from 'zqs/zqcustomelement-registry';
import LumoAttributeUtils, {
  LumoBaseComponent,
  type RowContext,
  VISUAL_METHODS,
  type VisualMethods,
} from 'zqs/zqlumo-base';
import {
  CHART_PROPERTIES,
  GROUP_PROPERTIES,
  ITEM_PROPERTIES,
  SERIES_PROPERTIES,
  SHAPES,
} from './element/chart-metadata';
import type {
  ChartGroupProps,
  ChartItemProps,
  ChartProps,
  ChartSeriesProps,
  GroupTemplateContext,
  SeriesTemplateContext,
} from './element/chart-props';
import { ZqChart } from './element/chart-widget';

export type * from './element/chart-props';

type ParseFunction = NonNullable<ElementDescriptor['parseFunction']>;

interface ChartMethods
  extends VisualMethods,
    Pick<
      ZqChart,
      | 'getAutomation'
      | 'getContextByNode'
      | 'getDataItem'
      | 'getGroup'
      | 'getGroupCount'
      | 'getLegend'
      | 'getPlotArea'
      | 'getSeries'
      | 'getSeriesCount'
      | 'getValuesAt'
      | 'getXAxis'
      | 'getY2Axis'
      | 'getYAxis'
    > {}

declare global {
  interface TorvikComponents {
    /** Draws values as bars, lines, areas, points, bubbles, boxes, stocks, a pie, a funnel or a pyramid. */
    'zq-chart': { props: ChartProps; methods: ChartMethods };
    /** Says in the template "itemTemplate" of a chart what becomes of a row. */
    'zq-chart-item': { props: ChartItemProps };
    /** Says in the template "seriesTemplate" what a series looks like. */
    'zq-chart-series': { props: ChartSeriesProps };
    /** The same of a group, in the template "groupTemplate". */
    'zq-chart-group': { props: ChartGroupProps };
  }
}

__registerWidget('zq.zqChart', LumoBaseComponent, ZqChart);

const parseShape = LumoAttributeUtils.shapeParseFunction({ 'marker-shape': true }, SHAPES);
const parseDefaultShape = LumoAttributeUtils.shapeParseFunction(
  { 'style-defaults.marker-shape': true },
  SHAPES,
);

/** Sizes may be numbers or texts such as "30%", which only their values tell apart. */
const parseChartAttribute: ParseFunction = (value, name, metadata, parse) => {
  if (metadata.type === 'number|string') {
    const number = Number(value);
    return Number.isNaN(number) ? value : number;
  }
  if (name === 'style-defaults.data-label-style') return JSON.parse(value);
  return parseDefaultShape(value, name, metadata, parse);
};

CustomElementBridge.register('zq-chart', {
  metadata: {
    properties: CHART_PROPERTIES,
    events: {
      zqDrill: {},
      zqGroupDrill: {},
      zqItemDrill: {},
      zqMultiSeriesDrill: {},
      zqSelectInput: {},
      zqSeriesDrill: {},
      zqViewportChange: {},
      zqViewportChangeInput: {},
    },
    methods: {
      getAutomation: {},
      getContextByNode: {},
      getDataItem: {},
      getGroup: {},
      getGroupCount: {},
      getLegend: {},
      getPlotArea: {},
      getSeries: {},
      getSeriesCount: {},
      getValuesAt: {},
      getXAxis: {},
      getY2Axis: {},
      getYAxis: {},
      ...VISUAL_METHODS,
    },
    slots: {
      /** Makes an item of each row: it holds a `zq-chart-item`. */
      itemTemplate: { data: {} as RowContext },

      /** Says what a series looks like: it holds a `zq-chart-series`. */
      seriesTemplate: { data: {} as SeriesTemplateContext },

      /** Says what there is to know of a group: it holds a `zq-chart-group`. */
      groupTemplate: { data: {} as GroupTemplateContext },
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqChart', _ALIASED_PROPS: { chartTitle: 'title' } },
  },
  parseFunction: parseChartAttribute,
});

// Of these only the properties are read.
const extension = { _CONSTRUCTOR: class {} };

CustomElementBridge.register('zq-chart-item', {
  metadata: { properties: ITEM_PROPERTIES, extension },
  parseFunction: parseShape,
});

CustomElementBridge.register('zq-chart-series', {
  metadata: { properties: SERIES_PROPERTIES, extension },
  parseFunction: parseShape,
});

CustomElementBridge.register('zq-chart-group', { metadata: { properties: GROUP_PROPERTIES, extension } });
