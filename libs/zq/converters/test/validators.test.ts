/*
 * Checks the validators for required values, patterns and lengths, each of which passes silently
 * or throws a ValidatorError. The check helper turns that into undefined or the error's message,
 * so that both outcomes can be compared as values. Besides the limits themselves, the tests fix
 * how labels, typed values and custom texts get into messages and hints.
 */
import { expect, test } from 'vitest';
import { Message } from 'zqs/zqmessaging';
import { ValidatorError } from 'zqs/zqvalidation-error';
import type { Validator } from 'zqs/zqvalidator';
import { LengthValidator } from 'zqs/zqvalidator-length';
import { RegExpValidator } from 'zqs/zqvalidator-regexp';
import { RequiredValidator } from 'zqs/zqvalidator-required';

/** The message of the failure, or undefined when the value passes. */
function check(validator: Validator, value: unknown) {
  try {
    validator.validate(value);
    return undefined;
  } catch (error) {
    expect(error).toBeInstanceOf(ValidatorError);
    return (error as ValidatorError).getMessage();
  }
}

test('a required value may be anything that is there', () => {
  const validator = new RequiredValidator({ label: 'Plant', messageSummary: '{label} is missing' });
  for (const value of [0, false, {}, ' ']) expect(check(validator, value)).toBeUndefined();
  // An empty array counts as missing, but 0, false, an empty object and a single space don't.
  for (const value of [null, undefined, '', []]) {
    expect(check(validator, value)).toEqual({
      summary: 'Plant is missing',
      detail: 'Fill in this field.',
      severity: Message.SEVERITY_LEVEL.ERROR,
    });
  }
});

test('a required field without a label takes its older message as detail', () => {
  // The older "message" option fills in for an absent messageDetail, and a token without a value
  // becomes empty text.
  const validator = new RequiredValidator({ message: 'Enter [{label}]', messageDetail: null });
  expect(check(validator, '')?.detail).toBe('Enter []');
  expect(validator.getHint()).toBeNull();
});

// The pattern is tried as one unit against the whole text, so a|b refuses "ab". Simply put between
// brackets and anchors, a)|(b would turn into two half-anchored choices and accept "ax" and "xb".
// Null and empty text pass whatever the pattern; numbers are matched as text.
test.each([
  ['a|b', ['a', 'b', ''], ['ab', 'c']],
  ['\\d+', [12, null], ['12a', '1 2']],
  ['a)|(b', [], ['ax', 'xb']],
  [undefined, ['', undefined], ['a']],
])('the pattern %s must match a text as a whole', (pattern, valid, invalid) => {
  const validator = new RegExpValidator({ pattern });
  for (const value of valid) expect(check(validator, value), `${value}`).toBeUndefined();
  for (const value of invalid) expect(check(validator, value), `${value}`).toBeDefined();
});

test('what a user typed goes into a message as it is', () => {
  const validator = new RegExpValidator({ pattern: 'x', messageSummary: '{value} {label}', label: 'L' });
  // Inserted values must not be expanded again: neither tokens such as {label} nor $&, which
  // String.replace treats specially. Markup isn't escaped either, as the message is plain text.
  for (const value of ['{label}', '{pattern}', '$&$1', '<img src=x onerror=alert(1)>', '&amp;']) {
    expect(check(validator, value)).toMatchObject({
      summary: `${value} L`,
      detail: `“${value}” doesn’t match the pattern x.`,
    });
  }
});

// Limits may be numeric texts and lose their fraction: 5.9 becomes 5. Null has length zero, so it
// fails a minimum but meets a maximum. The emoji counts as one character by default.
test.each([
  [{ min: '3', max: 5.9 }, 'Number of characters: 3 to 5', ['abc', 'abcde'], ['ab', 'abcdef', null]],
  [{ min: 2, max: 2 }, 'Number of characters: 2', ['ab'], ['a', 'abc']],
  [{ min: 1 }, 'Number of characters: 1 or more', ['a'], ['']],
  [{ max: 1 }, 'Number of characters: 1 or fewer', ['', null, '😀'], ['ab']],
  [undefined, null, ['', 'abc'], []],
])('the length limits %o give a hint, which also explains a failure', (options, hint, valid, invalid) => {
  const validator = new LengthValidator(options);
  expect(validator.getHint()).toBe(hint);
  for (const value of valid) expect(check(validator, value), `${value}`).toBeUndefined();
  for (const value of invalid) expect(check(validator, value), `${value}`).toMatchObject({ detail: hint });
});

test('a length takes a text of its own for each case', () => {
  const validator = new LengthValidator({
    min: 2,
    max: 3,
    hint: { inRange: '{min}-{max}', exact: 'unused' },
    messageSummary: { tooShort: 'under {min}' },
    messageDetail: { tooLong: 'over {max}' },
  });
  expect(validator.getHint()).toBe('2-3');
  expect(check(validator, 'a')).toMatchObject({ summary: 'under 2', detail: 'Number of characters: 2 to 3' });
  expect(check(validator, 'abcd')).toMatchObject({ summary: 'The text is too long.', detail: 'over 3' });
});

test('characters count by code unit or by code point', () => {
  const isTwoLong = (countBy: string) =>
    check(new LengthValidator({ min: 2, max: 2, countBy }), '😀😀') === undefined;
  expect(isTwoLong('codeUnit')).toBe(false);
  expect(isTwoLong('CODEPOINT')).toBe(true);
});

// Both limits are checked for being numbers before either is checked for its size, min first each
// time. So min -1 with max null complains about max, and null is not taken as an absent limit.
test.each([
  [{ min: 'few', max: 'many' }, "length validator's min option is not a number. min option is few"],
  [{ min: -1, max: null }, "length validator's max option is not a number. max option is null"],
  [{ min: -1, max: 0 }, "length validator's min option cannot be less than 0. min option is -1"],
  [{ max: 0 }, "length validator's max option cannot be less than 1. max option is 0"],
])('refuses the length limits %o', (options, message) => {
  // The constructor itself refuses, so a wrong limit shows before any value is validated.
  expect(() => new LengthValidator(options as { max: number })).toThrow(message);
});
