import { Translations } from 'zqs/zqtranslation';
import { _IsoStrParts, dateToLocalIso, getISOStrFormatType, partsToIsoString } from './iso-strings';

export interface NamedIsoParts {
  fullYear: number;
  /** From 0, as the platform's dates count. */
  month: number;
  date: number;
  hours: number;
  minutes: number;
  seconds: number;
}

export function _getTodaysDateIsoStr(): string {
  return dateToLocalIso(new Date()).split('T')[0];
}

/** Completes a limit that is only a time with the date of the value that it limits. */
export function _minMaxIsoString(limit: string, value?: string | null): string {
  if (!limit?.startsWith('T')) return limit;
  const reference = value || dateToLocalIso(new Date());
  const timeStart = reference.indexOf('T');
  return timeStart > 0 ? reference.slice(0, timeStart) + limit : limit;
}

export function _verifyValueMinMax(value?: string | null, min?: string | null, max?: string | null): void {
  for (const [name, isoString] of Object.entries({ value, min, max })) {
    if (!isoString) continue;
    try {
      getISOStrFormatType(isoString);
    } catch (error) {
      throw new Error(`${name} must be an iso string: ${error}`);
    }
  }
}

/** Gives two strings the same portions: a time alone gets today's date, a date beside a time its midnight. */
export function _makeIsoDateStringsDateComparable(isoString1: string, isoString2: string): [string, string] {
  const complete = [isoString1, isoString2].map((isoString) =>
    isoString.startsWith('T') ? _getTodaysDateIsoStr() + isoString : isoString,
  );
  const areDatesOnly = complete.every((isoString) => !isoString.includes('T'));
  const [first, second] = complete.map((isoString) =>
    areDatesOnly || isoString.includes('T') ? isoString : `${isoString}T00:00:00`,
  );
  return [first, second];
}

export function _clearTime(isoString: string): string {
  const [year, month, day] = _IsoStrParts(isoString);
  return partsToIsoString([year, month, day, 0, 0, 0, 0]);
}

/** Reads the named parts of a string, or gives it without its zone and with these parts in place of its own. */
export function _dateTime<N extends keyof NamedIsoParts>(
  isoString: string,
  partNames: readonly N[],
  _parse?: boolean,
): Pick<NamedIsoParts, N>;
export function _dateTime(isoString: string, parts: Partial<NamedIsoParts>): string;
export function _dateTime(
  isoString: string,
  wanted: readonly (keyof NamedIsoParts)[] | Partial<NamedIsoParts>,
): Partial<NamedIsoParts> | string {
  const [fullYear, month, date, hours, minutes, seconds, milliseconds] = _IsoStrParts(isoString);
  const parts: NamedIsoParts = { fullYear, month: month - 1, date, hours, minutes, seconds };
  if (isNameList(wanted)) return Object.fromEntries(wanted.map((name) => [name, parts[name]]));
  const changed = { ...parts, ...wanted };
  return partsToIsoString([
    changed.fullYear,
    changed.month + 1,
    changed.date,
    changed.hours,
    changed.minutes,
    changed.seconds,
    milliseconds,
  ]);
}

function isNameList(wanted: object): wanted is readonly (keyof NamedIsoParts)[] {
  return Array.isArray(wanted);
}

/** Tells which values an option accepts; "" when there are none to tell. */
export function _getOptionValueDetailMessage(
  propertyName: string,
  accepted?: string | string[] | null,
): string {
  if (!accepted) return '';
  const isList = Array.isArray(accepted);
  const separator = Translations.getTranslatedString('zq-converter.plural-separator');
  return Translations.getTranslatedString(`zq-converter.optionHint.detail${isList ? '-plural' : ''}`, {
    propertyName,
    propertyValueValid: isList ? accepted.join(separator) : accepted,
  });
}
