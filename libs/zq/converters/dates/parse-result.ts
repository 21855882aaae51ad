import { Logger } from 'zqs/zqlogger';
import { findInstant, getOffsetAt } from '../zones/zone-offsets';
import type { ResolvedDateOptions } from './date-options';
import {
  getISOStrFormatInfo,
  type IsoFormatInfo,
  parseOffset,
  partsToIsoString,
  utcToParts,
  writeIsoOffset,
} from './iso-strings';

/** Without a time zone, the device's own holds. */
export type ParseOptions = Partial<ResolvedDateOptions>;

const MINUTE = 60_000;

/** 0 for a date, 1 for a time, 2 for both. */
export function _dateTimeStyle(options: ParseOptions): number {
  const { year, month, day, weekday, dateStyle } = options;
  const { hour, minute, second, fractionalSecondDigits, timeStyle } = options;
  const hasTime = hour || minute || second || fractionalSecondDigits;
  const hasDate = year || month || day || weekday;
  if (hasTime || hasDate) return hasTime ? (hasDate ? 2 : 1) : 0;
  if (timeStyle) return dateStyle ? 2 : 1;
  return 0;
}

export function _createISOStrParts(style: number, parts: readonly number[]): string {
  const isoString = partsToIsoString(parts);
  const timeStart = isoString.indexOf('T');
  if (style === 2) return isoString;
  return style === 0 ? isoString.slice(0, timeStart) : isoString.slice(timeStart);
}

/** Minutes east of UTC of the zone in which the result is given. */
function findOffset(info: IsoFormatInfo, instant: number, { timeZone, isoStrFormat }: ParseOptions): number {
  if (isoStrFormat === 'zulu') return 0;
  const keepsOwn = info.format !== 'local' && !timeZone && (isoStrFormat ?? 'auto') === 'auto';
  return keepsOwn ? parseOffset(info.timeZone) : getOffsetAt(instant, timeZone);
}

/**
 * Brings what was read into the converter's zone and the form that the options ask for.
 * @param isTyped whether it was a text and not an ISO string already
 */
export function finishIsoString(
  isoString: string,
  style: number,
  isTyped: boolean,
  options: ParseOptions,
): string {
  const { timeZone, isoStrFormat = 'auto' } = options;
  const info = getISOStrFormatInfo(isoString);
  // A date is the same everywhere.
  if (style === 0) return _createISOStrParts(style, info.isoStrParts);

  const namesZone = info.format !== 'local';
  const mustNameZone = style === 2 && isTyped;
  if (isoStrFormat === 'local' && mustNameZone) {
    Logger.warn(
      'isoStrFormat was set to local for date-time ISO string. local was ignored and parse returned an ISO string with offset.',
    );
  }
  const isLocal =
    isoStrFormat === 'local'
      ? !mustNameZone
      : isoStrFormat === 'auto' && !namesZone && !(timeZone && style === 2);
  if (isLocal && !namesZone) return _createISOStrParts(style, info.isoStrParts);

  const instant = findInstant(info, timeZone);
  const offset = findOffset(info, instant, options);
  const text = _createISOStrParts(style, utcToParts(instant + offset * MINUTE));
  return isLocal ? text : text + writeIsoOffset(offset);
}
