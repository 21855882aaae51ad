/*
 * Checks that putting a key on the disabled list turns its exception into a printed warning, while
 * another key throws even when listed.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { TransformerError } from '../reports';

const print = vi.spyOn(console, 'log').mockReturnValue();
// The list is set on the class itself, so it would outlast the test that set it.
afterEach(() => TransformerError.setDisabledList());

it('warns of an error that is disabled, where its kind allows that', () => {
  const report = (key: 'MISSING_DYNAMIC_SLOT_DEF' | 'INVALID_SINCE') =>
    TransformerError.reportException(key, 'Tank', 'It leaks.');
  expect(() => report('MISSING_DYNAMIC_SLOT_DEF')).toThrow(new TransformerError('Tank', 'It leaks.'));
  TransformerError.setDisabledList(['MISSING_DYNAMIC_SLOT_DEF', 'INVALID_SINCE']);
  report('MISSING_DYNAMIC_SLOT_DEF');
  expect(print).toHaveBeenCalledExactlyOnceWith('Tank: It leaks.');
  expect(() => report('INVALID_SINCE')).toThrow('Tank: It leaks.');
});
