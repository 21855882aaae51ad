/** The gauges as components of the drawing toolkit. */
export type * from './gauge-options';
export { LedGauge, type LedGaugeOptions } from './led/led-gauge';
export { RatingGauge } from './rating/rating-gauge';
export type * from './rating/rating-options';
export { StatusMeterGauge } from './status-meter/status-meter-gauge';
export type * from './status-meter/status-meter-options';
