import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqcheckboxset';
import { Color } from 'zqs/zqcolor';
import 'zqs/zqcolorspectrum';
import 'zqs/zqdatetimepicker';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import 'zqs/zqradioset';
import 'zqs/zqselectcombobox';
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

it.each([
  ['zq-input-text', 'disabled', 'Press 4'],
  ['zq-input-text', 'readonly', 'Press 4'],
  ['zq-text-area', 'disabled', 'Press 4'],
  ['zq-input-number', 'disabled', 45],
  ['zq-combobox-one', 'disabled', 'Press 4'],
  ['zq-combobox-one', 'readonly', 'Press 4'],
  ['zq-combobox-many', 'disabled', ['Press 4']],
])('%s keeps what was typed before it was %s for a while', async (name, lock, expected) => {
  const viewModel = { value: ko.observable<unknown>(null), isSaving: ko.observable(false) };
  const main = await bind(`<${name} value="{{value}}" ${lock}="[[isSaving]]"></${name}>`, viewModel);
  await userEvent.type(main.querySelector('input, textarea')!, String(expected));
  viewModel.isSaving(true);
  await whenReady();
  viewModel.isSaving(false);
  await whenReady();
  expect(viewModel.value()).toEqual(expected);
});

it.each([
  ['zq-input-text', '45'],
  ['zq-input-password', '45'],
  ['zq-text-area', '45'],
  ['zq-input-number', 45],
  ['zq-combobox-one', '45'],
  ['zq-combobox-many', ['45']],
])('%s takes what a password manager fills in while nobody is there', async (name, expected) => {
  const value = ko.observable<unknown>(null);
  const main = await bind(`<${name} value="{{value}}"></${name}>`, { value });
  const input = main.querySelector<HTMLInputElement>('input, textarea')!;
  input.value = '45';
  for (const type of ['input', 'change']) input.dispatchEvent(new Event(type, { bubbles: true }));
  expect(value()).toEqual(expected);
});

it.each(['zq-input-text', 'zq-input-password', 'zq-combobox-one'])(
  '%s tells the page that it is left, with the new value, also when it could only be read at first',
  async (name) => {
    const value = ko.observable('');
    const isLocked = ko.observable(true);
    const told: string[] = [];
    const main = await bind(
      `<${name} value="{{value}}" readonly="[[isLocked]]" on-focus="[[tell]]" on-blur="[[tell]]"></${name}>`,
      { value, isLocked, tell: ({ type }: Event) => told.push(`${type} ${value()}`) },
    );
    isLocked(false);
    await whenReady();
    await userEvent.type(main.querySelector('input')!, 'Press 4');
    await userEvent.tab();
    expect(told).toEqual(['focus ', 'blur Press 4']);
  },
);
