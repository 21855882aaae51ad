export type { DateTimeConverterOptions } from './intl-datetime-converter';
export { DateTimeConverter, IntlDateTimeConverter } from './intl-datetime-converter';
export type { RelativeDateOptions } from './relative-date-formatter';
export { RelativeDateTimeFormatter } from './relative-date-formatter';
