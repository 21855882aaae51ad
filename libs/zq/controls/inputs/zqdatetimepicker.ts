/** `zq-input-date`, `zq-input-time` and `zq-input-date-time`: fields for dates and times, with their pickers. */
export { type InputDateProps, InputDateWidget } from './dates/date-input';
export { type InputDateTimeProps, InputDateTimeWidget } from './dates/date-time-input';
export { type InputTimeProps, InputTimeWidget } from './dates/time-input';
