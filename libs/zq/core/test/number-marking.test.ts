/*
 * Checks that a double click which marks part of a number ends with the whole number marked. A
 * listener sets the partial selection at the second mouseup, in place of what the browser marked,
 * and the test reads the selection after the click. Selections made with Shift or by the page's
 * own click listener have to stay.
 */
import { expect, it, onTestFinished } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqdomutils';

/** Has the browser mark only this at the second press, as Firefox does with parts of numbers. */
function markOnly(field: HTMLInputElement, part: string): void {
  const start = field.value.indexOf(part);
  // detail counts the clicks, so the first press of the double click passes by. mouseup comes
  // before click, so the selection is in place by then.
  const mark = ({ detail }: MouseEvent) =>
    detail === 2 && field.setSelectionRange(start, start + part.length);
  addEventListener('mouseup', mark, true);
  onTestFinished(() => removeEventListener('mouseup', mark, true));
}

// Group separators, decimal signs and exponents belong to the number: "35" in "0.35" grows to all
// of it. A unit and the space before it do not, so "5 " in "3.5 kg" gives "3.5". A lone sign,
// times, names and a selection across two numbers stay as they are.
it.each([
  ['0.35', '35', '0.35'],
  ['1,234.50', '.', '1,234.50'],
  ['1’234.50 kg', '234', '1’234.50'],
  // On Windows, Firefox takes in the space.
  ['3.5 kg', '5 ', '3.5'],
  ['1.5e3', '5e3', '1.5e3'],
  ['١٬٢٣٤٫٥', '٢٣٤', '١٬٢٣٤٫٥'],
  ['-0.5', '-', '-'],
  ['12:30', '30', '30'],
  ['photo.jpg', 'jpg', 'jpg'],
  // People have gone on to mark more.
  ['1.5 to 2.5', '5 to 2', '5 to 2'],
])('marks whole numbers by a double click: of %s not only %s', async (value, part, marked) => {
  document.body.innerHTML = '<input>';
  const field = document.querySelector('input') as HTMLInputElement;
  field.value = value;
  markOnly(field, part);
  await userEvent.dblClick(field);
  expect(field.value.slice(field.selectionStart!, field.selectionEnd!)).toBe(marked);
});

it('leaves what people mark with Shift as it is', async () => {
  document.body.innerHTML = '<input value="12345.678">';
  const field = document.querySelector('input') as HTMLInputElement;
  markOnly(field, '345.6');
  await userEvent.dblClick(field, { modifiers: ['Shift'] });
  // "345.6" runs from 2 to 7 and is not widened to the whole 0 to 9.
  expect([field.selectionStart, field.selectionEnd]).toEqual([2, 7]);
});

it('leaves to the page what that marks by a click', async () => {
  document.body.innerHTML = '<input value="31.12.2026">';
  const field = document.querySelector('input') as HTMLInputElement;
  // Runs at the click, after the mouseup, and marks the "12" in the middle. The date must not be
  // taken for one number.
  field.addEventListener('click', () => field.setSelectionRange(3, 5));
  await userEvent.dblClick(field);
  expect([field.selectionStart, field.selectionEnd]).toEqual([3, 5]);
});
