/*
 * Checks how Validation stores factories by type name and checks them against a contract. The
 * first tests pass a registry object of their own, so they leave the shared one alone; the last
 * uses the built-in length factory.
 */
import { expect, test } from 'vitest';
import { ConverterFactory, Validation } from 'zqs/zqvalidationfactory-base';
import { LengthValidator } from 'zqs/zqvalidator-length';

const contract = { type: ConverterFactory, name: 'ConverterFactory' };

test('finds a factory by its type name in any case, the one registered last', () => {
  const factories = {};
  const [first, second] = [{ createConverter() {} }, { createConverter() {}, more: 1 }];
  Validation._registerFactory('MONEY', first, factories, contract);
  expect(Validation._getFactory('money', factories)).toBe(first);
  Validation._registerFactory('Money', second, factories, contract);
  expect(Validation._getFactory('mOnEy', factories)).toBe(second);
  // "constructor" exists on any plain object by inheritance, so the lookup must consider
  // registered names alone.
  for (const unknown of ['weight', 'constructor']) {
    expect(Validation._getFactory(unknown, factories)).toBeNull();
  }
});

test('refuses a factory that lacks a function of its contract', () => {
  const factories = {};
  for (const factory of [{}, { createConverter: 'yes' }]) {
    const register = () => Validation._registerFactory('money', factory, factories, contract);
    expect(register).toThrow('ConverterFactory');
  }
  // The check comes before the storing, so a refused factory leaves no trace.
  expect(factories).toEqual({});
});

test('makes a length validator by its type name', () => {
  const validator = Validation.validatorFactory('LENGTH')?.createValidator({ max: 2 });
  expect(validator).toBeInstanceOf(LengthValidator);
  expect(() => validator?.validate('abc')).toThrow();
});
