import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqcheckboxset';
import { Color } from 'zqs/zqcolor';
import 'zqs/zqcolorspectrum';
import 'zqs/zqdatetimepicker';
import 'zqs/zqinputnumber';
import 'zqs/zqradioset';
import 'zqs/zqslider';
import 'zqs/zqswitch';
import { bind, whenReady } from '../../../test/page';

const OPTIONS = '<zq-option value="a">A</zq-option><zq-option value="b">B</zq-option>';

it.each([
  ['zq-checkboxset', ['b'], ' ', ['a', 'b']],
  ['zq-radioset', 'a', '{ArrowDown}', 'b'],
  ['zq-switch', false, ' ', true],
  ['zq-input-number', 5, '{ArrowUp}', 6],
  ['zq-input-date', '2024-05-14', '{ArrowRight}{Enter}', '2024-05-15'],
  ['zq-input-time', 'T10:00:00', '{ArrowUp}{Enter}', 'T11:00:00'],
  [
    'zq-input-date-time',
    '2024-05-14T10:00:00',
    '{Escape}{End}{Backspace}{Backspace}PM{Enter}',
    '2024-05-14T22:00:00',
  ],
  ['zq-slider', 5, '{ArrowUp}', 6],
  ['zq-range-slider', { start: 5, end: null }, '{ArrowUp}', { start: 6, end: null }],
  ['zq-color-spectrum', Color.BLACK, '{Home}', new Color('white')],
] as const)('%s works on when it has left the page and come back', async (name, start, keys, expected) => {
  const value = ko.observable<unknown>(start);
  const main = await bind(`<${name} value="{{value}}">${/set$/.test(name) ? OPTIONS : ''}</${name}>`, {
    value,
  });
  const field = main.querySelector<HTMLElement>(name)!;
  field.remove();
  main.append(field);
  await whenReady();
  field.focus();
  await userEvent.keyboard(keys);
  expect(value()).toEqual(expected);
});
