import { ZqObject } from 'zqs/zqcore-base';
import { Translations } from 'zqs/zqtranslation';
import { getISOStrFormatInfo, getISOStrFormatType } from '../dates/iso-strings';
import { type DateTimeConverterOptions, IntlDateTimeConverter } from '../dates/zqconverter-datetime';
import { findInstant } from '../zones/zone-offsets';
import { ConverterUtils } from '../zqconverterutils';
import { IntlConverterUtils } from '../zqconverterutils-i18n';
import { RangeValidator, type RangeValidatorOptions } from './range-validator';
import { getShownTimeZone, toShownClock } from './shown-clock';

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
    const section = findSection(options?.translationKey);
    const converter =
      ConverterUtils.getConverterInstance(options?.converter) ??
      new IntlDateTimeConverter(section === 'time' ? { timeStyle: 'short' } : null);
    super(options ?? {}, section, converter);
  }

  /** Beside dates, a limit for each day must not show that of today. */
  protected override write(isoString: string): unknown {
    if (this.section === 'time' || !isoString.startsWith('T')) return super.write(isoString);
    const { hourCycle } = (this.converter.resolvedOptions?.() ?? {}) as DateTimeConverterOptions;
    return new IntlDateTimeConverter({ timeStyle: 'short', hourCycle }).format(isoString);
  }

  protected override measure(value: string, limit: string): [number, number] {
    const isForEachDay = limit.startsWith('T');
    const isWholeDay = !value.includes('T');
    // There is no time that could be out of the range.
    if (isForEachDay && isWholeDay) return [0, 0];
    const shownValue = isForEachDay ? toShownClock(value, this.converter) : value;
    // A range that begins during a day has that day in it.
    const shownLimit = isWholeDay ? toShownClock(limit, this.converter).split('T')[0] : limit;
    const completeLimit = IntlConverterUtils._minMaxIsoString(shownLimit, shownValue);
    const pair = IntlConverterUtils._makeIsoDateStringsDateComparable(shownValue, completeLimit);
    const areLocal = pair.every((isoString) => getISOStrFormatType(isoString) === 'local');
    // Two wall clocks compare as they are: a zone whose clocks change could swap them.
    const timeZone = areLocal ? 'UTC' : getShownTimeZone(this.converter);
    const [instant, limitInstant] = pair.map((isoString) =>
      findInstant(getISOStrFormatInfo(isoString), timeZone),
    );
    return [instant, limitInstant];
  }
}
ZqObject.createSubclass(DateTimeRangeValidator, RangeValidator, 'zq.DateTimeRangeValidator');

export default DateTimeRangeValidator;
