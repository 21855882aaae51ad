/** The gauges as components of the drawing toolkit. */
export type * from './gauge-options';
export { LedGauge, type LedGaugeOptions } from './led-gauge';
export { RatingGauge } from './rating-gauge';
export type * from './rating-options';
export { StatusMeterGauge } from './status-meter-gauge';
export type * from './status-meter-options';
