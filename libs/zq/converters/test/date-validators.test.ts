/*
 * Runs values through a range validator and a day restriction validator, which throw a
 * ValidatorError for what they refuse. An accepted value comes back from the restriction
 * validator, whereas the range validator returns undefined. Both compare in the zone of the
 * converter they are given, so an instant in UTC may count for the next day. The hints and
 * messages built from limits and values are checked too.
 */
import { expect, test, vi } from 'vitest';
import { IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { ValidatorError } from 'zqs/zqvalidation-error';
import { DateRestrictionValidator, type DayInfo } from 'zqs/zqvalidator-daterestriction';
import { DateTimeRangeValidator } from 'zqs/zqvalidator-datetimerange';

/**
 * A fixed zone keeps the expected results independent of the device, and Tokyo has no summer time
 * to allow for.
 */
const IN_TOKYO = new IntlDateTimeConverter({
  timeZone: 'Asia/Tokyo',
  dateStyle: 'short',
  timeStyle: 'short',
});

// Limits and values may differ in kind. A limit that is only a time holds on each day: 23:30Z is
// 08:30 in Tokyo and passes, 08:31Z is 17:31 and comes a minute too late. A value that is only a
// date isn't measured by the time of a limit, so 2024-05-10 passes a minimum of 10:00 on that day.
test.each([
  ['a date', '2024-05-10', '2024-05-20', ['2024-05-10', '2024-05-20'], ['2024-05-09', '2024-05-21']],
  [
    'a time of any day',
    'T08:00:00',
    'T17:30:00',
    // Tokyo is nine hours ahead of UTC.
    ['T08:00:00', '2024-05-09T23:30:00Z', '2024-05-10T17:30:00', '2024-05-10'],
    ['2024-05-10T07:59:00', '2024-05-09T08:31:00Z'],
  ],
  // Midnight in Tokyo is 15:00 of the day before in UTC.
  [
    'an instant',
    '2024-05-09T15:00:00Z',
    null,
    ['2024-05-10', '2024-05-10T00:00:00'],
    ['2024-05-09T23:59:59'],
  ],
  ['a time of one day', '2024-05-10T10:00:00', null, ['2024-05-10'], ['2024-05-09', '2024-05-10T09:59:00']],
  ['another offset', '', '2024-05-10T10:00:00+02:00', ['2024-05-10T17:00:00'], ['2024-05-10T08:01:00Z']],
  ['no limits', undefined, null, ['2024-05-10'], []],
])('%s limits a range, its limits included', (_, min, max, valid, invalid) => {
  const validator = new DateTimeRangeValidator({ min, max, converter: IN_TOKYO });
  for (const value of [...valid, null, '']) expect(validator.validate(value), `${value}`).toBeUndefined();
  for (const value of invalid) expect(() => validator.validate(value), value).toThrow(ValidatorError);
});

test('a range is described in the texts of its kind', () => {
  const [min, max] = ['2024-05-10', '2024-05-20'];
  expect(new DateTimeRangeValidator({ max, translationKey: 'date' }).getHint()).toBe(
    'Latest date: 5/20/2024',
  );
  // There is no special text for a week here; the hint is worded as for date and time.
  expect(new DateTimeRangeValidator({ min, translationKey: 'week' }).getHint()).toBe(
    'Earliest date and time: 5/10/2024',
  );
  expect(new DateTimeRangeValidator({ min: 'T09:00', translationKey: 'time' }).getHint()).toMatch(/9:00\sAM/);
  expect(new DateTimeRangeValidator().getHint()).toBeNull();

  const hours = new DateTimeRangeValidator({ min: 'T09:00', max: 'T17:00' });
  // The formatter may put a narrow no-break space before AM and PM, which is replaced to allow a
  // plain comparison.
  expect(hours.getHint()?.replaceAll('\u202f', ' ')).toBe('Date and time from 9:00 AM to 5:00 PM');
  expect(() => hours.validate('2024-05-10T18:00')).toThrow(/is later than 5:00\sPM/);

  // Custom texts replace only their own entry: the summary for a late date changes, while its
  // detail and the message for an early date keep the default wording.
  const validator = new DateTimeRangeValidator({
    min,
    max,
    translationKey: 'date',
    hint: { inRange: '{min} to {max}' },
    messageSummary: { rangeOverflow: 'Over {max}' },
  });
  expect(validator.getHint()).toBe('5/10/2024 to 5/20/2024');
  expect(() => validator.validate('2024-05-09')).toThrow('5/9/2024 is earlier than 5/10/2024.');
  expect(() => validator.validate('2024-05-21')).toThrow(
    expect.objectContaining({ summary: 'Over 5/20/2024', detail: '5/21/2024 is later than 5/20/2024.' }),
  );
});

test('the day that counts is the one that the user sees', () => {
  // 23:30Z on the 10th is 08:30 on the 11th in Tokyo and is refused; a day later it is already the
  // 12th there.
  const dayFormatter = ({ date }: DayInfo) => ({ disabled: date === 11 });
  const validator = new DateRestrictionValidator({ dayFormatter, converter: IN_TOKYO });
  expect(() => validator.validate('2024-05-10T23:30:00Z')).toThrow(ValidatorError);
  expect(validator.validate('2024-05-11T23:30:00Z')).toBe('2024-05-11T23:30:00Z');
});

test('a day that the application disables is refused', () => {
  // Covers three answers for a day: disabled, an object without that flag, and null. Only the
  // first refuses the day.
  const dayFormatter = vi.fn(({ date }: DayInfo) =>
    date === 2 ? { disabled: true } : date === 3 ? {} : null,
  );
  const validator = new DateRestrictionValidator({ dayFormatter, messageSummary: 'Not on {value}' });
  for (const value of ['2024-01-01', '2024-01-03T10:00:00']) expect(validator.validate(value)).toBe(value);
  // The formatter gets months counted from 1, unlike those of Date.
  expect(dayFormatter).toHaveBeenCalledWith({ fullYear: 2024, month: 1, date: 1 });
  expect(() => validator.validate('2024-01-02')).toThrow(
    expect.objectContaining({
      summary: 'Not on 1/2/2024',
      detail: '1/2/2024 can’t be chosen. Choose another date.',
    }),
  );

  // Earlier calls are forgotten first, so that the check below proves that null never reaches the
  // formatter.
  dayFormatter.mockClear();
  expect(validator.validate(null)).toBeNull();
  expect(dayFormatter).not.toHaveBeenCalled();
  expect(new DateRestrictionValidator().validate('2024-01-02')).toBe('2024-01-02');
});
