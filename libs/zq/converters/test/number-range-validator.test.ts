/*
 * Checks that NumberRangeValidator accepts values from min to max, both included, and words its
 * hint and errors from the same limits. Numbers in these texts go through a number converter, a
 * default one or the one given.
 */
import { expect, test } from 'vitest';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import { ValidatorError } from 'zqs/zqvalidation-error';
import { NumberRangeValidator } from 'zqs/zqvalidator-numberrange';
import { switchLocale } from '../../test/page';

// Limits and values may be numeric texts. Null and empty text pass, as absence isn't the range's
// concern. A limit of 0 counts as a limit, and without options there is neither hint nor
// restriction.
test.each([
  [
    { min: 0.0001, max: 5000 },
    'Number from 0.0001 to 5,000',
    [0.0001, '5000', null, ''],
    [0, 5000.01, 'abc'],
  ],
  [{ min: '3' }, 'Minimum: 3', [3, Number.POSITIVE_INFINITY], [2.9, -4]],
  [{ max: 0 }, 'Maximum: 0', [0, -1], [1]],
  [null, null, [7], []],
])('a number must lie in the range %o', (options, hint, valid, invalid) => {
  const validator = new NumberRangeValidator(options);
  expect(validator.getHint()).toBe(hint);
  for (const value of valid) expect(validator.validate(value), `${value}`).toBeUndefined();
  for (const value of invalid) expect(() => validator.validate(value), `${value}`).toThrow(ValidatorError);
});

test('the range stands in the digits in which numbers are shown', async () => {
  await switchLocale('ar-EG');
  expect(new NumberRangeValidator({ min: 1234.5 }).getHint()).toContain(
    new IntlNumberConverter().format(1234.5),
  );
});

test('a converter writes the numbers in the texts', () => {
  // A format method is enough here. The summary is replaced, while the detail keeps its default
  // wording; both receive converted numbers.
  const converter = { format: (value: unknown) => `${value} kg` };
  const validator = new NumberRangeValidator({
    min: 2,
    converter,
    messageSummary: { rangeUnderflow: '<{min}' },
  });
  expect(validator.getHint()).toBe('Minimum: 2 kg');
  expect(() => validator.validate(1)).toThrow(
    expect.objectContaining({ summary: '<2 kg', detail: '1 kg is less than 2 kg.' }),
  );
});
