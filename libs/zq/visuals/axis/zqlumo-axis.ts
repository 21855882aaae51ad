/** What the value axes of charts, the labels of gauges and the axes of time share. */
export { BaseAxisInfo } from './base-axis-info';
export { DataAxisInfoMixin } from './data-axis-info';
export * from './time-steps';
export { LinearScaleAxisValueFormatter } from './value-formatter';
