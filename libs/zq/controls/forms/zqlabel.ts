/** `zq-label`: the label of a field, with the marks beside it. */
export type { LabelProps } from './label-element';
export type { LabelOptions, LabelWidget } from './label-widget';

import './label-element';
