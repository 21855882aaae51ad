/*
 * Drives form controls with focus, keys and clicks while their values and locks are bound to
 * Knockout observables, and checks what they report at awkward moments: after a move in the page,
 * under a passing lock, in a closing dialog or as focus wanders between their parts. Handlers push
 * into a plain array, so an expectation covers the number and order of events as well as their
 * content. Waits for readiness stand where a control has to take in a changed observable or a new
 * place before the next step.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqcheckboxset';
import { Color } from 'zqs/zqcolor';
import 'zqs/zqcolorpalette';
import 'zqs/zqcolorspectrum';
import 'zqs/zqdatetimepicker';
import 'zqs/zqdialog';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import 'zqs/zqradioset';
import 'zqs/zqselectcombobox';
import 'zqs/zqslider';
import 'zqs/zqswitch';
import { bind, whenReady } from '../../../test/page';

const OPTIONS = '<zq-option value="a">A</zq-option><zq-option value="b">B</zq-option>';

// Each row gives the start value, the keys and the result. The checkbox set starts with "b"; Space
// ticks the first box, and the result follows the order of the options, not of the ticking. For
// date and time, the two Backspaces remove the last two characters of the entry and PM takes their
// place, so 10:00 becomes 22:00.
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
  // Only names ending in "set" get options, which here means the checkbox set and the radio set.
  const main = await bind(`<${name} value="{{value}}">${/set$/.test(name) ? OPTIONS : ''}</${name}>`, {
    value,
  });
  const field = main.querySelector<HTMLElement>(name)!;
  // The same element goes out and back in, with its Knockout binding still attached, so a later
  // key press must still reach the observable.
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
  // The expected value doubles as the text to type: 45 becomes "45" and ['Press 4'] becomes "Press
  // 4". Focus stays in the field, so the lock arrives before anything has been confirmed by
  // leaving.
  await userEvent.type(main.querySelector('input, textarea')!, String(expected));
  viewModel.isSaving(true);
  // The control needs time to take on the lock; setting true and false back to back could pass it
  // by unnoticed.
  await whenReady();
  viewModel.isSaving(false);
  await whenReady();
  expect(viewModel.value()).toEqual(expected);
});

it.each([
  ['zq-input-text', 'Press 4', 'Press 4'],
  ['zq-text-area', 'Press 4', 'Press 4'],
  ['zq-input-number', '1,250', 1250],
  ['zq-input-date', '{Escape}05/14/2024', '2024-05-14'],
])('%s tells its entry once, and before the page hears “change”', async (name, keys, expected) => {
  const told: string[] = [];
  const value = ko.observable<unknown>(null);
  // The handler notes the observable's value at the moment of each event. "change 1250" therefore
  // proves that the number had been written before the page heard of the change.
  const main = await bind(
    `<${name} value="{{value}}" on-value-changed="[[tell]]" on-change="[[tell]]" on-blur="[[tell]]"></${name}>`,
    { value, tell: ({ type }: Event) => told.push(`${type} ${value()}`) },
  );
  await userEvent.click(main.querySelector('input, textarea')!);
  await userEvent.keyboard(keys);
  // Drops what the click and the typing caused, focus for instance, so that the list holds only
  // what Tab sets off.
  told.length = 0;
  await userEvent.tab();
  expect(told).toEqual(['valueChanged', 'change', 'blur'].map((type) => `${type} ${expected}`));
});

it.each([
  ['zq-input-text', 'Press 4', 'Press 4'],
  ['zq-input-number', '1,250', 1250],
  ['zq-input-date', '05/14/2024', '2024-05-14'],
  ['zq-combobox-one', 'Press 4', 'Press 4'],
  ['zq-combobox-one', 'hall{ArrowDown}', 'h2'],
  ['zq-combobox-many', 'Press 4', ['Press 4']],
])('%s tells of “%s” before a dialog around it asks whether it may close', async (name, keys, expected) => {
  const value = ko.observable<unknown>(null);
  const told: unknown[] = [];
  // Entry and question land in one list, which shows that the value came first and came once.
  value.subscribe((entry) => told.push(entry));
  const refuse = (event: Event) => {
    told.push('asked');
    // Refusing keeps the dialog open, which is why focus is still expected in its input at the
    // end.
    event.preventDefault();
  };
  const content = name.startsWith('zq-combobox') ? '<zq-option value="h2">Hall 2</zq-option>' : '';
  await bind(
    `<zq-dialog initial-visibility="show" on-zq-before-close="[[refuse]]">
      <${name} value="{{value}}">${content}</${name}></zq-dialog>`,
    { value, refuse },
  );
  const dialog = document.querySelector('zq-dialog')!;
  // Nothing is clicked first, so the keys rely on the opened dialog having put focus into its
  // input. With "hall{ArrowDown}" the option Hall 2 is picked, and the value is its "h2", not the
  // typed text.
  await userEvent.keyboard(keys);
  await whenReady();
  dialog.close();
  expect(told).toEqual([expected, 'asked']);
  expect(document.activeElement).toBe(dialog.querySelector('input'));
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
  // The input never gets focus, so no blur can deliver the value; these two events have to be
  // enough. The check follows without a wait, so the observable must be written while they are
  // being dispatched.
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
    main.querySelector('input')!.blur();
    // The value is still empty on focus, hence the trailing space in "focus ". "blur Press 4"
    // shows that the entry is written before the page is told of the leaving.
    expect(told).toEqual(['focus ', 'blur Press 4']);
  },
);

it.each([
  ['zq-input-text', ''],
  ['zq-combobox-one', OPTIONS],
  ['zq-radioset', OPTIONS],
  ['zq-color-palette', ''],
])('%s tells of no leaving while a page that saves another field has it only read', async (name, content) => {
  const isSaving = ko.observable(false);
  const left: string[] = [];
  // Runs on the blur of either field and locks both, so the second field turns readonly just as
  // focus arrives in it.
  const save = ({ target }: Event) => {
    left.push((target as Element).localName);
    isSaving(true);
  };
  const options = 'readonly="[[isSaving]]" on-blur="[[save]]"';
  const main = await bind(
    `<zq-input-number ${options}></zq-input-number><${name} ${options}>${content}</${name}>`,
    { isSaving, save },
  );
  await userEvent.type(main.querySelector('input')!, '4');
  await userEvent.tab();
  const field = main.lastElementChild!;
  // Saving is already on when the loop starts. Round one finds the field locked and unlocks it,
  // round two locks it again, round three unlocks it; focus must be inside the field at each look.
  for (const isLocked of [false, true, false]) {
    await whenReady();
    expect(field.contains(document.activeElement)).toBe(true);
    isSaving(isLocked);
  }
  await whenReady();
  expect(left).toEqual(['zq-input-number']);
  // Only now is the field really left, so its name joins the list once.
  await userEvent.tab();
  expect(left).toEqual(['zq-input-number', name]);
});

it.each(['zq-radioset', 'zq-checkboxset'])(
  '%s is not left by who presses the label of another choice',
  async (name) => {
    const told: string[] = [];
    const main = await bind(`<${name} on-focus="[[tell]]" on-blur="[[tell]]">${OPTIONS}</${name}>`, {
      tell: ({ type }: Event) => told.push(type),
    });
    const [first, second] = main.querySelectorAll('input');
    first.focus();
    await userEvent.click(second.labels![0]);
    // Pressing a label can take focus off the active input before the click passes it to the
    // label's own input. That gap must not show up as a blur followed by a second focus.
    expect([second.checked, document.activeElement, told]).toEqual([true, second, ['focus']]);
  },
);

it.each(['zq-radioset', 'zq-checkboxset'])(
  '%s takes the choice whose label is pressed also while a text is marked in the field before',
  async (name) => {
    const main = await bind(`<input value="Press 4"><${name}>${OPTIONS}</${name}>`);
    const [text, first, second] = main.querySelectorAll('input');
    // The text is marked before focus moves on by script, so the selection is already there when
    // the label is pressed.
    text.select();
    first.focus();
    await userEvent.click(second.labels![0]);
    expect(second.checked).toBe(true);
  },
);

it('lets people Tab through a password that is only read while the page saves it', async () => {
  const isSaving = ko.observable(false);
  const main = await bind(
    '<zq-input-password readonly="[[isSaving]]" on-blur="[[save]]"></zq-input-password><button>Log in</button>',
    { isSaving, save: () => isSaving(true) },
  );
  await userEvent.type(main.querySelector('input')!, '45');
  await userEvent.tab();
  await whenReady();
  // The first Tab has to stay within the control, so no blur reports and nothing is saved yet. The
  // second Tab leaves; the handler then locks the field, and focus must still arrive at the
  // button.
  expect(isSaving()).toBe(false);
  await userEvent.tab();
  expect([isSaving(), document.activeElement]).toEqual([true, main.querySelector('button')]);
});

it.each([
  ['zq-radioset', '', OPTIONS],
  ['zq-checkboxset', 'options="[[data]]"', ''],
  ['zq-range-slider', '', ''],
  ['zq-color-spectrum', '', ''],
])(
  '%s %s tells once that it is reached and left, whichever part people press',
  async (name, attributes, content) => {
    const told: string[] = [];
    const main = await bind(
      `<${name} ${attributes} on-focus="[[tell]]" on-blur="[[tell]]">${content}</${name}><button>Save</button>`,
      {
        data: new ArrayDataProvider([{ value: 'a' }, { value: 'b' }], { keyAttributes: 'value' }),
        tell: ({ type }: Event) => told.push(type),
      },
    );
    const [first, second] = main.querySelectorAll<HTMLElement>(
      '[type="radio"], [type="checkbox"], [role="slider"]',
    );
    // Focus enters at the second part and then goes to and fro, so a control that reported each
    // part would list more than one "focus".
    for (const part of [second, first, second]) part.focus();
    expect(told).toEqual(['focus']);
    // The button stands outside the control, so this is the first real leaving and adds a single
    // "blur".
    main.querySelector<HTMLElement>('button:last-child')!.focus();
    expect(told).toEqual(['focus', 'blur']);
  },
);
