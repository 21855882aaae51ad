import { withErrorInfo } from '../engine-error';

/** How a string tells its zone: not at all, as UTC, or as an offset from it. */
export type IsoFormat = 'local' | 'zulu' | 'offset';

/** Year, month (1 to 12), day, hours, minutes, seconds and milliseconds. */
export type IsoParts = [number, number, number, number, number, number, number];

export interface IsoFormatInfo {
  format: IsoFormat;
  /** The string without its zone. */
  dateTime: string;
  /** "Z" or the offset as it stands there; "" for the local form. */
  timeZone: string;
  isoStrParts: IsoParts;
}

const MINUTE = 60_000;
const DAY = 86_400_000;
const DAYS_OF_MONTHS = [31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];
const DAYS_OF_400_YEARS = 146_097;
const TIME = String.raw`T\d{2}:\d{2}(?::\d{2}(?:[.,]\d+)?)?`;
const ZONE = String.raw`(Z|[+-](?:[01]\d|2[0-3])(?::?[0-5]\d)?)?`;

/** A date, a time, or both. The zone is in the first group behind a date, else in the second. */
export const _ISO_DATE_REGEXP = new RegExp(
  String.raw`^(?:-?\d{4}-\d{2}-\d{2}(?:${TIME}${ZONE})?|${TIME}${ZONE})$`,
);

export function padZeros(number: number, width: number): string {
  const text = String(Math.abs(number)).padStart(width, '0');
  return number < 0 ? `-${text}` : text;
}

/** "Z" or the offset of a string; "" when it names no zone. */
function findZone(isoString: string): string {
  const match = _ISO_DATE_REGEXP.exec(isoString);
  if (match) return match[1] ?? match[2] ?? '';
  const error = new SyntaxError(`The string ${isoString} is not a valid ISO 8601 string.`);
  throw withErrorInfo(error, 'invalidISOString', { isoString });
}

function getFormat(timeZone: string): IsoFormat {
  if (!timeZone) return 'local';
  return timeZone === 'Z' ? 'zulu' : 'offset';
}

export function getISOStrFormatType(isoString: string): IsoFormat {
  return getFormat(findZone(isoString));
}

export function getISOStrFormatInfo(isoString: string): IsoFormatInfo {
  const timeZone = findZone(isoString);
  const dateTime = isoString.slice(0, isoString.length - timeZone.length);
  return { format: getFormat(timeZone), dateTime, timeZone, isoStrParts: readParts(isoString) };
}

export function _throwInvalidISOStringRange(
  isoString: string,
  propertyName: string,
  value: string | number,
  minValue: string | number,
  maxValue: string | number,
): never {
  const error = new RangeError(
    `The string ${isoString} is not a valid ISO 8601 string: ${value} is out of range.  Enter a value between ` +
      `${minValue} and ${maxValue} for ${propertyName}`,
  );
  throw withErrorInfo(error, 'isoStringOutOfRange', { isoString, value, minValue, maxValue, propertyName });
}

/** The days of a month, counted from 1. */
export function countDays(year: number, month: number): number {
  const isLeapYear = year % 4 === 0 && (year % 100 !== 0 || year % 400 === 0);
  return month === 2 && isLeapYear ? 29 : DAYS_OF_MONTHS[month - 1];
}

function checkPart(isoString: string, name: string, value: number, low: number, high: number): void {
  if (value < low || value > high) _throwInvalidISOStringRange(isoString, name, value, low, high);
}

/** Reads digits one by one, since charts and tables read thousands of dates at once. */
function readNumber(text: string, start: number, length: number): number {
  let number = 0;
  for (let i = start; i < start + length; i++) number = number * 10 + text.charCodeAt(i) - 48;
  return number;
}

function readDate(isoString: string): [year: number, month: number, day: number] {
  const start = isoString.startsWith('-') ? 1 : 0;
  const year = readNumber(isoString, start, 4) * (start ? -1 : 1);
  const month = readNumber(isoString, start + 5, 2);
  const day = readNumber(isoString, start + 8, 2);
  checkPart(isoString, 'month', month, 1, 12);
  checkPart(isoString, 'day', day, 1, countDays(year, month));
  return [year, month, day];
}

function getToday(): [year: number, month: number, day: number] {
  const now = new Date();
  return [now.getFullYear(), now.getMonth() + 1, now.getDate()];
}

/** The parts of a string that is known to match the pattern, which tells the place of each. */
function readParts(isoString: string): IsoParts {
  const start = isoString.indexOf('T') + 1;
  const [year, month, day] = start === 1 ? getToday() : readDate(isoString);
  if (start === 0) return [year, month, day, 0, 0, 0, 0];
  const hours = readNumber(isoString, start, 2);
  const minutes = readNumber(isoString, start + 3, 2);
  const seconds = isoString[start + 5] === ':' ? readNumber(isoString, start + 6, 2) : 0;
  const hasFraction = isoString[start + 8] === '.' || isoString[start + 8] === ',';
  const fraction = hasFraction ? Number.parseFloat(`0.${isoString.slice(start + 9, start + 12)}`) : 0;
  checkPart(isoString, 'hour', hours, 0, 23);
  checkPart(isoString, 'minute', minutes, 0, 59);
  checkPart(isoString, 'second', seconds, 0, 59);
  return [year, month, day, hours, minutes, seconds, Math.round(fraction * 1000)];
}

/** The parts of a string, whatever its zone. A time without a date is one of today, a date without a time midnight. */
export function _IsoStrParts(isoString: string): IsoParts {
  findZone(isoString);
  return readParts(isoString);
}

function toFraction(milliseconds: number): string {
  return milliseconds > 0 ? `.${padZeros(milliseconds, 3).replace(/0+$/, '')}` : '';
}

export function partsToIsoString(parts: readonly number[]): string {
  const [year, month, day, hours, minutes, seconds, milliseconds] = parts;
  const date = [padZeros(year, 4), padZeros(month, 2), padZeros(day, 2)].join('-');
  const time = [hours, minutes, seconds].map((part) => padZeros(part, 2)).join(':');
  return `${date}T${time}${toFraction(milliseconds)}`;
}

/** The date and time that clocks of the device's zone show at the instant. */
export function dateToLocalIso(date: Date): string {
  return partsToIsoString([
    date.getFullYear(),
    date.getMonth() + 1,
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
    date.getSeconds(),
    date.getMilliseconds(),
  ]);
}

/** The date at which clocks of the device's zone show the parts. */
export function partsToLocalDate([year, month, ...parts]: readonly number[]): Date {
  const date = new Date(year, month - 1, ...parts);
  // Years below 100 would be taken for those of the last century.
  if (year >= 0 && year < 100) date.setFullYear(year, month - 1, parts[0]);
  return date;
}

/** A date whose local fields are those of the string, whatever zone it names. */
export function _isoToLocalDateIgnoreTimezone(isoString: string): Date {
  return partsToLocalDate(_IsoStrParts(isoString));
}

/** Milliseconds since the epoch at which clocks that keep UTC show the parts. */
export function partsToUtc(parts: readonly number[]): number {
  const [year, month, day, hours = 0, minutes = 0, seconds = 0, milliseconds = 0] = parts;
  // Years below 100 would be taken for others here too. The calendar repeats itself every 400 years.
  const shift = year >= 0 && year < 100 ? 400 : 0;
  const time = Date.UTC(year + shift, month - 1, day, hours, minutes, seconds, milliseconds);
  return shift ? time - DAYS_OF_400_YEARS * DAY : time;
}

/** What clocks that keep UTC show at a time in milliseconds since the epoch. */
export function utcToParts(time: number): IsoParts {
  const date = new Date(time);
  return [
    date.getUTCFullYear(),
    date.getUTCMonth() + 1,
    date.getUTCDate(),
    date.getUTCHours(),
    date.getUTCMinutes(),
    date.getUTCSeconds(),
    date.getUTCMilliseconds(),
  ];
}

/** Minutes east of UTC. */
export function parseOffset(timeZone: string): number {
  if (timeZone === 'Z') return 0;
  const [, sign, hours, minutes] = /([+-])(\d{2}):?(\d{2})?/.exec(timeZone) as RegExpExecArray;
  return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes ?? 0));
}

/** The instant that the string stands for. One without a zone is what clocks of the device's zone show. */
export function isoToLocalDate(isoString: string): Date {
  const timeZone = findZone(isoString);
  if (!timeZone) return _isoToLocalDateIgnoreTimezone(isoString);
  return new Date(partsToUtc(readParts(isoString)) - parseOffset(timeZone) * MINUTE);
}

/**
 * Writes an offset from UTC: "Z" for none, else a sign with hours and minutes.
 * @param reverseSign for offsets as the platform counts them, in minutes west of UTC
 * @param alwaysMinutes writes "+05:00" instead of "+5"
 */
export function getTimeStringFromOffset(
  prefix: string,
  offset: number,
  reverseSign?: boolean,
  alwaysMinutes?: boolean,
): string {
  if (offset === 0) return 'Z';
  const isNegative = reverseSign ? offset > 0 : offset < 0;
  const hours = Math.trunc(Math.abs(offset) / 60);
  const minutes = Math.abs(offset) % 60;
  const hoursText = alwaysMinutes ? padZeros(hours, 2) : String(hours);
  const minutesText = minutes > 0 || alwaysMinutes ? `:${padZeros(minutes, 2)}` : '';
  return prefix + (isNegative ? '-' : '+') + hoursText + minutesText;
}

/** Writes an offset in minutes east of UTC as it stands in ISO strings, such as "+05:30" or "Z". */
export function writeIsoOffset(offset: number): string {
  return getTimeStringFromOffset('', offset, false, true);
}

/** Adds the device's zone to a string without one, as UTC or as an offset. */
export function convertISOString(isoString: string, format: IsoFormat | 'auto' | string): string {
  if (format === 'zulu') {
    return `${partsToIsoString(utcToParts(_isoToLocalDateIgnoreTimezone(isoString).getTime()))}Z`;
  }
  if (format !== 'offset') return isoString;
  const date = isoString.startsWith('T') ? new Date() : _isoToLocalDateIgnoreTimezone(isoString);
  // A date alone can't name a zone.
  const complete = isoString.includes('T') ? isoString : `${isoString}T00:00:00`;
  return complete + writeIsoOffset(-date.getTimezoneOffset());
}

/** The full date and time of a string that may lack one of them, with its zone. */
export function normalizeIsoString(isoString: string): string {
  const { timeZone, isoStrParts } = getISOStrFormatInfo(isoString);
  return partsToIsoString(isoStrParts) + timeZone;
}

/** The date of the target with the time of the source; midnight when the source has none. */
export function _copyTimeOver(source: string, target: string): string {
  if (!source || !target) throw new Error('Provided invalid arguments');
  const [date] = normalizeIsoString(target).split('T');
  const time = source.includes('T') ? source.slice(source.indexOf('T')) : 'T00:00:00';
  return date + time;
}
