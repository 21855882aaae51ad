/** `zq-label`: the label of a field, with the marks beside it. */
export type { LabelProps } from './labels/label-element';
export type { LabelOptions, LabelWidget } from './labels/label-widget';

import './labels/label-element';
