/*
 * Loads zqvalidation for its side effects, then checks that the exports of its three modules stand
 * on the zq namespace and that each listed type name leads to a factory making the right kind of
 * object.
 */
import { expect, test } from 'vitest';
import zq from 'zqs/zqcore-base';
import 'zqs/zqvalidation';
import * as base from 'zqs/zqvalidation-base';
import * as datetime from 'zqs/zqvalidation-datetime';
import * as number from 'zqs/zqvalidation-number';

test('one load puts every converter and validator on the namespace, also by type name', () => {
  expect(zq).toMatchObject({ ...base, ...datetime, ...number });
  for (const type of ['number', 'datetime']) {
    expect(zq.Validation.converterFactory(type).createConverter()).toBeInstanceOf(zq.Converter);
  }
  for (const type of ['length', 'numberRange', 'dateTimeRange', 'dateRestriction']) {
    expect(zq.Validation.validatorFactory(type).createValidator()).toBeInstanceOf(zq.Validator);
  }
});
