/*
 * Checks how Message reads severities, which may be names, numbers or absent, and how these decide
 * whether a list of messages is valid. Names and numbers are brought to one scale, on which a
 * higher level is more severe. ComponentMessage adds a display option, which decides whether it
 * can be shown.
 */
import { describe, expect, it } from 'vitest';
import { Message, type Severity } from 'zqs/zqmessaging';

const { ComponentMessage } = Message;

function messages(...severities: (Severity | undefined)[]) {
  return severities.map((severity) => new Message('summary', 'detail', severity));
}

describe('a severity', () => {
  // What isn't recognised counts as an error, level 4. Names must match in case, so "Warning" is
  // an error, and numbers must be whole and in range: 5 is fatal, while 0, 6, -1 and 2.5 fall back
  // to 4.
  it.each([
    [undefined, 'error', 4],
    ['', 'error', 4],
    [0, 'error', 4],
    ['info', 'info', 2],
    [2, 'info', 2],
    ['Warning', 'error', 4],
    [5, 'fatal', 5],
    [6, 'error', 4],
    [-1, 'error', 4],
    [2.5, 'error', 4],
  ])('given as %o means "%s"', (severity, type, level) => {
    expect(Message.getSeverityType(severity)).toBe(type);
    expect(Message.getSeverityLevel(severity)).toBe(level);
  });
});

it('judges a list of messages by its most severe one, whatever form the severities have', () => {
  // "info" is 2 and the number 3 outranks it, so names and numbers are compared as levels.
  expect(Message.getMaxSeverity(messages('info', 3, 'confirmation'))).toBe(Message.SEVERITY_LEVEL.WARNING);
  expect(Message.isValid([])).toBe(true);
  expect(Message.isValid(messages('warning', 2))).toBe(true);
  expect(Message.isValid(messages('info', 'fatal'))).toBe(false);
  // A missing severity counts as an error and makes the list invalid.
  expect(Message.isValid(messages('info', undefined))).toBe(false);
});

it('holds a component message back only when its display says so', () => {
  const { SHOWN, HIDDEN } = ComponentMessage.DISPLAY;
  // Called without an argument, this passes an undefined display, which counts as shown.
  const canDisplay = (display?: number) =>
    new ComponentMessage('Required', 'Enter a value.', 'error', { display }).canDisplay();
  expect([canDisplay(SHOWN), canDisplay(HIDDEN), canDisplay()]).toEqual([true, false, true]);
});
