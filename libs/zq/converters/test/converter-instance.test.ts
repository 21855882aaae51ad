/*
 * Checks how a converter is obtained from an object, a type name or a type with options, and what
 * happens when the name or the registry is absent.
 */
import { expect, it, vi } from 'vitest';
import zq from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqvalidation';
import { ConverterUtils } from 'zqs/zqconverterutils';

/**
 * Taken off its object, so these calls also show that it works without a receiver.
 */
const { getConverterInstance } = ConverterUtils;

it('takes what formats or parses as it is', () => {
  for (const converter of [{ format: () => '' }, { parse: () => null }]) {
    // Identity matters: either method alone is enough, and the object is not wrapped or copied.
    expect(getConverterInstance(converter)).toBe(converter);
  }
});

it('makes a converter by its type name', () => {
  expect(getConverterInstance('datetime')?.format?.('2024-05-14')).toBe('5/14/2024');
  const year = getConverterInstance({ type: 'datetime', options: { year: 'numeric' } });
  expect(year?.format?.('2024-05-14')).toBe('2024');
  for (const nothing of [null, undefined, '', {}, 'unknown'])
    expect(getConverterInstance(nothing)).toBeNull();
});

it('says what is missing on a page without the registry', () => {
  const { Validation } = zq;
  // Keeps the expected error out of the log and records it for the check below.
  const error = vi.spyOn(Logger, 'error').mockReturnValue(undefined as never);
  zq.Validation = undefined;
  expect(getConverterInstance('datetime')).toBeNull();
  expect(error).toHaveBeenCalledWith(expect.stringContaining('"zqvalidation-base" module'));
  // The registry is shared by the whole page, so it has to be put back after the test.
  zq.Validation = Validation;
  error.mockRestore();
});
