import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { NativeConverterErrorHandler } from '../converter-errors';
import { Converter } from '../zqconverter';
import type { DateEngineOptions, ResolvedDateOptions } from './date-options';
import { DateTimePreferencesUtils } from './datetime-preferences';
import { _IsoStrParts, partsToUtc } from './iso-strings';
import { NativeDateTimeConverter } from './native-datetime-converter';
import { NativeDateTimePatternConverter } from './pattern-datetime-converter';
import { type RelativeDateOptions, RelativeDateTimeFormatter } from './relative-date-formatter';

type DateStyle = Intl.DateTimeFormatOptions['dateStyle'];

/** Options in the platform's words, and in older ones that are translated into them. */
export interface DateTimeConverterOptions extends DateEngineOptions {
  formatType?: 'date' | 'time' | 'datetime';
  dateFormat?: DateStyle;
  timeFormat?: DateStyle;
  /** Shows milliseconds, whatever its value. */
  millisecond?: unknown;
  'two-digit-year-start'?: number;
}

/** A converter between ISO strings and their texts. */
export abstract class DateTimeConverter extends Converter<string, DateTimeConverterOptions> {}
ZqObject.createSubclass(DateTimeConverter, Converter, 'zq.DateTimeConverter');

/** Options that show single fields. The platform takes no style beside them. */
const FIELDS =
  'era year month day weekday dayPeriod hour minute second fractionalSecondDigits timeZoneName'.split(' ');

const DAY = 86_400_000;

/** The fields that styles show, with the seconds that milliseconds belong to. */
function findFields(
  styles: Pick<DateEngineOptions, 'dateStyle' | 'timeStyle' | 'hour12'>,
): DateEngineOptions {
  const pattern = new NativeDateTimeConverter(styles)._getPatternFromOptions();
  const { opts } = NativeDateTimePatternConverter._getOptionsFromPattern(pattern);
  return { ...opts, second: '2-digit' };
}

/** Shows dates and times as they are written in the current locale, and reads them as people type them. */
export class IntlDateTimeConverter extends DateTimeConverter {
  /** 29 November 1998, 15:45:31 on the device's clock: a date whose fields can't be mistaken for each other. */
  static readonly _DEFAULT_DATE = new Date(1998, 10, 29, 15, 45, 31);
  readonly #given: DateTimeConverterOptions;
  #engine?: NativeDateTimeConverter;

  /** Throws what the platform's formatter doesn't know. */
  constructor(options?: DateTimeConverterOptions | null) {
    super(options);
    this.#given = { ...options };
    this._getWrapped();
  }

  override Init(options?: DateTimeConverterOptions | null): void {
    const mapped = options ? IntlDateTimeConverter.mapOptions(options) : undefined;
    const merged = DateTimePreferencesUtils.getPreferencesMergedWithConverterOptions(mapped);
    const isGiven = Object.keys(merged).length > 0;
    const complete = isGiven ? merged : { year: 'numeric', month: 'numeric', day: 'numeric' };
    // The digits and the calendar that typed dates are read in.
    super.Init({ ...complete, numberingSystem: 'latn', calendar: 'gregory' } as DateTimeConverterOptions);
  }

  override format(value: string | null | undefined): string {
    if (!value || !String(value).trim()) return '';
    try {
      return this._getWrapped().format(value);
    } catch (error) {
      throw NativeConverterErrorHandler.processError(error, value, this.getHint());
    }
  }

  /** The date as seen from now, such as "in 3 hours" or "tomorrow at 15:00". */
  formatRelative(value: string | null | undefined, options?: RelativeDateOptions): string {
    const { timeZone } = this.getOptions();
    return value ? RelativeDateTimeFormatter.format(value, { timeZone, ...options }) : '';
  }

  override parse(text: string | null | undefined): string | null {
    const typed = text?.trim();
    return typed ? this._getWrapped().parse(typed) : null;
  }

  /** The record stays the same as long as the locale does: copy it before changing it. */
  override resolvedOptions(): ResolvedDateOptions {
    return this._getWrapped().resolvedOptions();
  }

  override getHint(): string {
    return this._getWrapped().getHintValue();
  }

  /** The number of the date's week, from 1 to 53. Weeks begin on Monday; the first one has the year's first Thursday. */
  calculateWeek(isoString: string): number {
    const [year, month, day] = _IsoStrParts(isoString);
    const date = partsToUtc([year, month, day]);
    const thursday = new Date(date + (4 - (new Date(date).getUTCDay() || 7)) * DAY);
    const yearStart = partsToUtc([thursday.getUTCFullYear(), 1, 1]);
    return Math.trunc(Math.round((thursday.getTime() - yearStart) / DAY) / 7) + 1;
  }

  /** The engine for the current locale and the zone that the device is in. */
  _getWrapped(): NativeDateTimeConverter {
    if (this.#engine?.isCurrent) return this.#engine;
    // Where only the form of the time is the user's own, the options hold the former locale's pattern for the date.
    if (this.#engine) this.Init(this.#given);
    const options = this.getOptions();
    this.#engine = options.pattern
      ? new NativeDateTimePatternConverter({ ...options, pattern: options.pattern })
      : new NativeDateTimeConverter(options);
    return this.#engine;
  }

  static isECMAOptionSet(options: object): boolean {
    return FIELDS.some((field) => (options as Record<string, unknown>)[field] !== undefined);
  }

  /** Translates the older words into those of the platform. */
  static mapOptions(options: DateTimeConverterOptions): DateTimeConverterOptions {
    const { formatType, millisecond, 'two-digit-year-start': firstYear, ...others } = options;
    const mapped: DateTimeConverterOptions = others;
    if (millisecond !== undefined) mapped.fractionalSecondDigits = 3;
    if (firstYear !== undefined) mapped.twoDigitYearStart = firstYear;
    if (IntlDateTimeConverter.isECMAOptionSet(options)) {
      return formatType ? { ...mapped, formatType } : mapped;
    }
    const { dateFormat, timeFormat, dateStyle, timeStyle } = options;
    // Without a type the older words mean a date, unless the platform's say what is meant.
    const impliedType = (dateFormat || timeFormat) && !dateStyle && !timeStyle ? 'date' : undefined;
    const type = formatType ?? impliedType;
    if (type === 'date' || type === 'datetime') mapped.dateStyle ??= dateFormat || 'short';
    if (type === 'time' || type === 'datetime') mapped.timeStyle ??= timeFormat || 'short';
    if (millisecond === undefined || !(mapped.dateStyle || mapped.timeStyle)) return mapped;
    const { dateStyle: date, timeStyle: time = 'short', ...fields } = mapped;
    return { ...findFields({ dateStyle: date, timeStyle: time, hour12: mapped.hour12 }), ...fields };
  }
}
ZqObject.createSubclass(IntlDateTimeConverter, DateTimeConverter, 'zq.IntlDateTimeConverter');

registerLegacyNamespaceProp('IntlDateTimeConverter', IntlDateTimeConverter);
