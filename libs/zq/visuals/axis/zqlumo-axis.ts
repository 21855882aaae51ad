/** What the value axes of charts and the labels of gauges share. */
export { BaseAxisInfo } from './base-axis-info';
export { DataAxisInfoMixin } from './data-axis-info';
export { LinearScaleAxisValueFormatter } from './value-formatter';
