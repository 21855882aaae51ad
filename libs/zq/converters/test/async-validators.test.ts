/*
 * Checks that asynchronous validators load their synchronous counterpart on demand, pass on its
 * results, and recover from a failed load.
 */
import { expect, test } from 'vitest';
import { AsyncRegExpValidator, SyncValidatorAdapter } from 'zqs/zqasyncvalidator-adapter';
import { ValidatorError } from 'zqs/zqvalidation-error';

test('loads its validator when first asked, then does as that does', async () => {
  const validator = new AsyncRegExpValidator({ pattern: '\\d+', hint: 'Digits' });
  await expect(validator.validate('12')).resolves.toBeNull();
  await expect(validator.validate('x')).rejects.toBeInstanceOf(ValidatorError);
  await expect(validator.hint).resolves.toBe('Digits');
});

test('tries again after a validator could not be loaded', async () => {
  class Flaky extends SyncValidatorAdapter {
    loads = 0;

    /**
     * Stands in for the real loading: the first attempt is rejected, later ones import the module.
     */
    override _InitLoadingPromise(): void {
      this.loads++;
      this._loadingPromise =
        this.loads === 1 ? Promise.reject(new Error('offline')) : import('zqs/zqvalidator-regexp');
    }
  }
  const validator = new Flaky({ pattern: 'a' });
  await expect(validator.validate('a')).rejects.toThrow('offline');
  await expect(validator.validate('a')).resolves.toBeNull();
  await expect(validator.hint).resolves.toBeNull();
  // Two loads for three uses: the failed one was not kept, while the successful one also served
  // the hint.
  expect(validator.loads).toBe(2);
});
