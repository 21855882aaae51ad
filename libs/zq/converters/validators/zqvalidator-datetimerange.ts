import { ZqObject } from 'zqs/zqcore-base';
import { Translations } from 'zqs/zqtranslation';
import { getISOStrFormatInfo, getISOStrFormatType, partsToIsoString } from '../dates/iso-strings';
import { IntlDateTimeConverter } from '../dates/zqconverter-datetime';
import { findInstant, getClockAt } from '../zones/zone-offsets';
import { ConverterUtils } from '../zqconverterutils';
import { IntlConverterUtils } from '../zqconverterutils-i18n';
import { RangeValidator, type RangeValidatorOptions } from './range-validator';

/** Values and limits are ISO strings. A limit without a date, such as "T09:00:00", holds for each day. */
export interface DateTimeRangeValidatorOptions extends RangeValidatorOptions<string> {
  /** Which texts to use: "datetime" when absent, "date" or "time". */
  translationKey?: string | null;
}

const DEFAULT_SECTION = 'datetime';

function findSection(name?: string | null): string {
  const probe = `zq-validator.range.${name}.messageSummary.rangeOverflow`;
  return name && Translations._getResourceString(probe) ? name : DEFAULT_SECTION;
}

/** Refuses dates and times outside a range. It compares instants, so each may be given for another zone. */
export class DateTimeRangeValidator extends RangeValidator<string> {
  constructor(options?: DateTimeRangeValidatorOptions | null) {
    const converter = ConverterUtils.getConverterInstance(options?.converter) ?? new IntlDateTimeConverter();
    super(options ?? {}, findSection(options?.translationKey), converter);
  }

  protected override measure(value: string, limit: string): [number, number] {
    const isForEachDay = limit.startsWith('T');
    const shownValue = isForEachDay ? this.#toWallClock(value) : value;
    const completeLimit = IntlConverterUtils._minMaxIsoString(limit, shownValue);
    const pair = IntlConverterUtils._makeIsoDateStringsDateComparable(shownValue, completeLimit);
    const areLocal = pair.every((isoString) => getISOStrFormatType(isoString) === 'local');
    // Two wall clocks compare as they are: a zone whose clocks change could swap them.
    const timeZone = areLocal ? 'UTC' : this.#getTimeZone();
    const [instant, limitInstant] = pair.map((isoString) =>
      findInstant(getISOStrFormatInfo(isoString), timeZone),
    );
    return [instant, limitInstant];
  }

  /** The date and time that the user sees, whatever zone the string names: they may be of another day there. */
  #toWallClock(isoString: string): string {
    const info = getISOStrFormatInfo(isoString);
    if (info.format === 'local') return isoString;
    return partsToIsoString(getClockAt(findInstant(info), this.#getTimeZone()));
  }

  /** The converter's zone; without one that of the device holds. */
  #getTimeZone(): string | undefined {
    return (this.converter.resolvedOptions?.() as { timeZone?: string } | undefined)?.timeZone;
  }
}
ZqObject.createSubclass(DateTimeRangeValidator, RangeValidator, 'zq.DateTimeRangeValidator');

export default DateTimeRangeValidator;
