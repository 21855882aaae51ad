import { __registerWidget, CustomElementBridge } from 'zqs/zqcomponentcore';
import LumoAttributeUtils, {
  LumoBaseComponent,
  type RowContext,
  VISUAL_METHODS,
  type VisualMethods,
} from 'zqs/zqlumo-base';
import { SHAPES } from './element/chart-metadata';
import { SPARK_ITEM_PROPERTIES, SPARK_PROPERTIES } from './spark/spark-metadata';
import type { SparkChartItemProps, SparkChartProps } from './spark/spark-props';
import { ZqSparkChart } from './spark/spark-widget';

declare global {
  interface TorvikComponents {
    /** A small chart without axes, for a cell or a line of text. */
    'zq-spark-chart': {
      props: SparkChartProps;
      methods: Pick<ZqSparkChart, 'getDataItem'> & VisualMethods;
    };
    /** Says in the template "itemTemplate" of a spark chart what becomes of a row. */
    'zq-spark-chart-item': { props: SparkChartItemProps };
  }
}

__registerWidget('zq.zqSparkChart', LumoBaseComponent, ZqSparkChart);

const parseFunction = LumoAttributeUtils.shapeParseFunction({ 'marker-shape': true }, SHAPES);

CustomElementBridge.register('zq-spark-chart', {
  metadata: {
    properties: SPARK_PROPERTIES,
    methods: { ...VISUAL_METHODS, getDataItem: {} },
    slots: {
      /** Makes an item of each row: it holds a `zq-spark-chart-item`. */
      itemTemplate: { data: {} as RowContext },
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqSparkChart' },
  },
  parseFunction,
});

CustomElementBridge.register('zq-spark-chart-item', {
  // Only its properties are read.
  metadata: { properties: SPARK_ITEM_PROPERTIES, extension: { _CONSTRUCTOR: class {} } },
  parseFunction,
});
