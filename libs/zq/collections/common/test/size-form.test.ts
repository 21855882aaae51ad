/*
 * Drives a SizeForm in a browser as a user would, by keys and buttons, with an owner whose submit
 * and cancel are mocks that record what the form reports.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { SizeForm } from 'zqs/zqsizeform';
import { whenReady } from '../../../test/page';

it('gives the size that is typed, once it is one, and forgets what its user has given up', async () => {
  const owner = {
    field: { id: 'width', label: 'Width in pixels' },
    cancelButton: { id: 'cancel', label: 'Cancel' },
    submitButton: { id: 'ok', label: 'OK' },
    submit: vi.fn(),
    cancel: vi.fn(),
  };
  const form = new SizeForm(owner);
  form.show(120.4);
  document.body.append(form.field, ...form.buttons);
  await whenReady();
  const input = form.field.querySelector('input')!;
  const type = async (text: string) => {
    // The form selects the old size on focusin, so the focus has to come anew for the typed text
    // to replace it.
    input.blur();
    input.focus();
    await userEvent.keyboard(text);
    await whenReady();
  };
  expect(input.value).toBe('120');
  await type('wide{Enter}');
  await type('0{Enter}');
  expect(owner.submit).not.toHaveBeenCalled();
  expect(form.field.valid).toBe('invalidShown');
  await userEvent.click(document.getElementById('cancel')!);
  expect(owner.cancel).toHaveBeenCalledOnce();
  // The field was given 120 before, too, yet this has to replace the rejected 0 and end its
  // invalid state.
  form.show(120);
  await whenReady();
  expect([input.value, form.field.valid]).toEqual(['120', 'valid']);
  await type('85{Enter}');
  await type('90');
  await userEvent.click(document.getElementById('ok')!);
  await whenReady();
  expect(owner.submit.mock.calls).toEqual([[85], [90]]);
});
