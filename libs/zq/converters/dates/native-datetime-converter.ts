import { Config } from 'zqs/zqconfig';
import { NativeConverterErrorHandler } from '../converter-errors';
import { findInstant, getDeviceTimeZone } from '../zones/zone-offsets';
import { LocaleData } from '../zqlocaledata';
import { type DateEngineOptions, fillParseOptions, type ResolvedDateOptions } from './date-options';
import { derivePattern } from './derived-pattern';
import { getISOStrFormatInfo, normalizeIsoString, partsToUtc } from './iso-strings';
import { NativeParserImpl } from './native-parser';
import { getDateTimeFormat } from './platform-formatters';
import { type CalendarNames, CalendarUtils } from './zqcalendarutils';

const SAMPLE = '1998-11-29T15:45:31';

/** Writes dates through the platform's formatter and reads them by its pattern, both for one locale. */
export class NativeDateTimeConverter {
  readonly locale = Config.getLocale();
  readonly bundle = LocaleData.__getBundle();
  readonly intlFormatter: Intl.DateTimeFormat;
  readonly resOptions: ResolvedDateOptions;
  /** Whether the options name a zone. The platform always resolves one. */
  readonly inputTimeZone: boolean;
  /** The pattern that typed texts are read by, once it is known. */
  protected pattern?: string;
  /**
   * Writes strings without a zone of their own, which are passed on as if they were in UTC: so no clock change can
   * move them. Absent when the text tells the zone.
   */
  readonly #wallClockFormatter?: Intl.DateTimeFormat;
  readonly #deviceTimeZone = getDeviceTimeZone();
  #calendar?: CalendarNames;

  constructor(options: DateEngineOptions) {
    const timeZone = options.timeZone || this.#deviceTimeZone;
    this.intlFormatter = getDateTimeFormat(this.locale, { ...options, timeZone });
    this.resOptions = {
      ...options,
      ...this.intlFormatter.resolvedOptions(),
      // Safari resolves one for each clock of twelve hours, and would then write "in the afternoon" in place of "PM".
      dayPeriod: options.dayPeriod,
      ...fillParseOptions(options),
    } as ResolvedDateOptions;
    this.inputTimeZone = Boolean(options.timeZone);
    const { timeZoneName, timeStyle } = options;
    if (!timeZoneName && timeStyle !== 'full' && timeStyle !== 'long') {
      this.#wallClockFormatter = getDateTimeFormat(this.locale, { ...options, timeZone: 'UTC' });
    }
  }

  /** Whether the locale, its data and the device's zone are still those that it was made for. */
  get isCurrent(): boolean {
    return (
      this.locale === Config.getLocale() &&
      this.bundle === LocaleData.__getBundle() &&
      this.#deviceTimeZone === getDeviceTimeZone()
    );
  }

  format(isoString: string): string {
    const info = getISOStrFormatInfo(isoString);
    if (info.format === 'local' && this.#wallClockFormatter) {
      return this.#wallClockFormatter.format(partsToUtc(info.isoStrParts));
    }
    return this.intlFormatter.format(findInstant(info, this.namedTimeZone));
  }

  parse(text: string): string {
    if (!text) throw new Error('input value of the parse method cannot be empty');
    const options = { ...this.resOptions, timeZone: this.namedTimeZone };
    try {
      const pattern = this._getPatternFromOptions();
      return NativeParserImpl.parseImpl(text, pattern, options, this.bundle, this.calendar).value;
    } catch (error) {
      throw NativeConverterErrorHandler.processError(error, text, this.getHintValue());
    }
  }

  resolvedOptions(): ResolvedDateOptions {
    this.resOptions.patternFromOptions ??= this._getPatternFromOptions();
    return this.resOptions;
  }

  /** An example of what to type; "" when there is none. */
  getHintValue(): string {
    try {
      return this.format(SAMPLE);
    } catch {
      return '';
    }
  }

  _getPatternFromOptions(): string {
    this.pattern ??= derivePattern(this.intlFormatter, this.calendar);
    return this.pattern;
  }

  protected get calendar(): CalendarNames {
    this.#calendar ??= CalendarUtils.getCalendar(this.locale, this.resOptions.calendar);
    return this.#calendar;
  }

  normalizeIsoString(isoString: string): string {
    return normalizeIsoString(isoString);
  }

  /** The zone that the options name. */
  protected get namedTimeZone(): string | undefined {
    return this.inputTimeZone ? this.resOptions.timeZone : undefined;
  }
}
