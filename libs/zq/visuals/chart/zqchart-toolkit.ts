/** Charts themselves, without their elements, and the functions that work on them. */
import { LumoChartDataChange } from './animation/old-chart';
import { Chart } from './chart';

Chart.OldChart = LumoChartDataChange;

export * as LumoChartAxisUtils from './axes/axis-rules';
export * as LumoChartBehaviorUtils from './axes/behavior';
export { LumoChartObjPeer } from './interaction/object-peer';
export * as LumoChartTypeUtils from './model/chart-types';
export * as LumoChartDataUtils from './model/data';
export type * from './model/options';
export * as LumoChartStyleUtils from './model/styles';
export { SparkChart } from './spark/spark-chart';
export type * from './spark/spark-options';
export { Chart };
