/*
 * Checks a date against an application's callback and throws when that callback marks the day as
 * disabled. The value is first turned into the clock time the user sees, then split into year,
 * month and day for the callback. The same converter decides the zone for that step and writes the
 * date in the error texts, so the day judged is the day shown.
 */
import { ZqObject } from 'zqs/zqcore-base';
import { IntlDateTimeConverter } from '../dates/zqconverter-datetime';
import type { ConverterInstance, ConverterOption } from '../zqconverter';
import { ConverterUtils } from '../zqconverterutils';
import { IntlConverterUtils } from '../zqconverterutils-i18n';
import { toShownClock } from './shown-clock';
import { type CustomTexts, describeTexts, fillText } from './validator-texts';
import { ValidatorError } from './zqvalidation-error';
import { Validator } from './zqvalidator';

/** A day of the calendar, its month counted from 1. */
export interface DayInfo {
  fullYear: number;
  month: number;
  date: number;
}

export interface DateRestrictionValidatorOptions extends Omit<CustomTexts, 'hint'> {
  /** Tells what is special about a day. */
  dayFormatter?: ((day: DayInfo) => { disabled?: boolean } | null | undefined) | null;
  /** Writes the date in the texts. */
  converter?: ConverterOption | null;
}

/** Refuses dates on the days that an application has disabled. */
export class DateRestrictionValidator extends Validator<string> {
  readonly #options: DateRestrictionValidatorOptions;
  readonly #converter: ConverterInstance;

  constructor(options?: DateRestrictionValidatorOptions | null) {
    super();
    this.#options = options ?? {};
    this.#converter =
      ConverterUtils.getConverterInstance(this.#options.converter) ?? new IntlDateTimeConverter();
  }

  /** @returns the value */
  override validate(value: string | null | undefined): string | null | undefined {
    // Null, undefined and an empty string pass without the callback being asked.
    if (!value) return value;
    const { dayFormatter, messageSummary, messageDetail } = this.#options;
    // In a zone nine hours ahead of UTC, "2024-03-31T23:30:00Z" is already 1 April, and that is
    // the day to look up.
    const shownValue = toShownClock(value, this.#converter);
    const { fullYear, month, date } = IntlConverterUtils._dateTime(shownValue, ['fullYear', 'month', 'date']);
    // `_dateTime` counts months from 0, the callback from 1: March arrives as 2 and goes out as 3.
    // Without a callback, or when it returns nothing, the value passes.
    if (!dayFormatter?.({ fullYear, month: month + 1, date })?.disabled) return value;

    const parameters = { value: this.#converter.format?.(value) ?? value };
    throw new ValidatorError(
      fillText(messageSummary, 'zq-validator.restriction.date.messageSummary', parameters),
      fillText(messageDetail, 'zq-validator.restriction.date.messageDetail', parameters),
      describeTexts(messageSummary, messageDetail),
    );
  }
}
ZqObject.createSubclass(DateRestrictionValidator, Validator, 'zq.DateRestrictionValidator');

/**
 * The asynchronous adapter constructs whatever its dynamic import finds as `default`.
 */
export default DateRestrictionValidator;
