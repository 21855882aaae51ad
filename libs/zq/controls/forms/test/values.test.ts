/*
 * Checks how text becomes a value: the converter reads it, validators and then async validators
 * judge it, and the outcome shows in the value, the valid state and the two lists of messages. The
 * first tests mostly drive PlainField by calls, with enter and describeState as their hands and
 * eyes. Later ones type, click and tap, because the fate of a refused or half typed entry depends
 * on what its user did last when the page gives a new record. The end covers form resets and text
 * that the browser fills in. Bindings and promises settle later, so whenReady has to come before
 * what depends on them is read.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import ArrayDataProvider from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqcheckboxset';
import { Composite } from 'zqs/zqcomposite';
import { Context } from 'zqs/zqcontext';
import { AgentUtils } from 'zqs/zqcore-base';
import 'zqs/zqdatetimepicker';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import { Logger } from 'zqs/zqlogger';
import { Message } from 'zqs/zqmessaging';
import 'zqs/zqradioset';
import 'zqs/zqselectcombobox';
import { services } from 'zqs/zqservices';
import 'zqs/zqslider';
import 'zqs/zqswitch';
import 'zqs/zqvalidation-base';
import { ValidatorError } from 'zqs/zqvalidation-error';
import { tap } from '../../../test/fingers';
import { bind, whenReady } from '../../../test/page';
import { getField, type PlainField } from './plain-field';

/** Reads and writes whole numbers with a plus sign. */
const converter = {
  // 13 stands for a value that can be set but not shown. Null and undefined both give empty text.
  format: (value: number | null) => {
    if (value === 13) throw new Error('unlucky');
    return value == null ? '' : `+${value}`;
  },
  // Both '7' and '+7' give 7, and empty text gives null. A single space is not empty, so it fails
  // the pattern and is refused.
  parse: (text: string) => {
    if (text && !/^\+?\d+$/.test(text)) throw new ValidatorError('No number', `${text} is no number.`);
    return text ? Number(text) : null;
  },
};

/**
 * The limit itself still passes: refuse(50, 'Much') lets 50 through and throws for 51. Null passes
 * too, since null compares as 0.
 */
const refuse = (limit: number, name: string) => (value: number) => {
  if (value > limit) throw new ValidatorError(name, `${value} is more than ${limit}`);
};

/** Answers its calls when it's told to, in any order. */
function makeServer() {
  // Holds one function for each check in the order in which the checks began, so calls[1] answers
  // the second one. A check stays open until its function is called.
  const calls: ((isGood: boolean) => void)[] = [];
  const validate = (value: unknown) =>
    new Promise<void>((resolve, reject) => {
      // A promise settles once, so answering the same check again changes nothing. Tests can
      // therefore answer the whole list without caring which checks are already done.
      calls.push((isGood) => (isGood ? resolve() : reject(new ValidatorError('Taken', `${value}`))));
    });
  return { validate, calls };
}

/**
 * Lets a test decide when a converter arrives. The function given to Promise runs at once, so
 * resolve is set before it is returned.
 */
function makeLoad() {
  let resolve!: (converter: object) => void;
  const promise = new Promise<object>((settle) => {
    resolve = settle;
  });
  return { promise, resolve };
}

/**
 * The field has to be bound before getField can find its widget, hence the wait. The id city turns
 * up again in the reasons that the busy context gives.
 */
async function makeField(markup = '', viewModel: object = {}) {
  await bind(`<zq-plain-field id="city" ${markup}></zq-plain-field>`, viewModel);
  const element = document.querySelector('zq-plain-field')!;
  return { element, field: getField(element), input: element.querySelector('input')! };
}

/**
 * Does what the change listener of PlainField does, without a real event on the input. The text
 * has to be in the input as well, since the field reads it again when its rules change. The answer
 * is true once the entry has become the value, and false if something else overtook it.
 */
function enter(field: PlainField, text: string) {
  field.element.val(text);
  return field._SetValue(text, new Event('change'));
}

/**
 * Gives the value, the valid state, and the summaries of the shown and the hidden messages, in
 * this order. Two messages read as 'Much,Too much', none as empty text.
 */
function describeState({ options }: PlainField) {
  const list = (messages: readonly Message[]) => messages.map(({ summary }) => summary).join();
  return [options.value, options.valid, list(options.messagesShown), list(options.messagesHidden)];
}

type Step = [name: string, act: (field: PlainField) => unknown, state: ReturnType<typeof describeState>];

const REQUIRED = 'Required field';
const CUSTOM = [new Message('From the server', '', 'error')];

it('makes validators by their type names, and says so where it can’t', async () => {
  const error = vi.fn();
  // Takes the place of the log's writer, so that the test can see what is reported.
  Logger.option('writer', { error });
  const validators = [{ type: 'length', options: { max: 5 } }];
  const { field } = await makeField('validators="[[validators]]"', { validators });
  // Bergen has six letters and the limit is five, so the value stays unset. Oslo with its four
  // gets through.
  await enter(field, 'Bergen');
  expect([field.options.value, field.options.valid]).toEqual([undefined, 'invalidShown']);
  await enter(field, 'Oslo');
  expect([field.options.value, field.options.valid]).toEqual(['Oslo', 'valid']);
  expect(error).not.toHaveBeenCalled();
  // No validator goes by the name weight. The report carries the whole description, so that the
  // page's author can find it.
  field.option('validators', [{ type: 'weight' }]);
  await enter(field, 'Bergen');
  expect(error).toHaveBeenCalledWith('Unable to parse the validator provided:', { type: 'weight' });
});

it('takes entries, values of the page, resets and changed rules to the state that they mean', async () => {
  // The limits overlap on purpose: 99 breaks both 50 and 90, which shows that the messages of all
  // validators are gathered rather than just the first.
  const { field } = await makeField('required converter="[[converter]]" validators="[[validators]]"', {
    converter,
    validators: [{ validate: refuse(50, 'Much') }, { validate: refuse(90, 'Too much') }],
  });
  // The steps form a chain: each starts from the state that the one before has left, so none can
  // be moved alone. While 99 is refused the value stays 7; once the limit is 100, the same text is
  // checked again and becomes the value. Missing input is shown as an error after an entry, but
  // stays hidden when the page itself sets null. What is entered while the field is disabled
  // waits: 8 becomes the value when the field is enabled again.
  const steps: Step[] = [
    ['creation', () => {}, [undefined, 'invalidHidden', '', REQUIRED]],
    ['asking for messages', () => field.showMessages(), [undefined, 'invalidShown', REQUIRED, '']],
    ['an entry', () => enter(field, '7'), [7, 'valid', '', '']],
    ['one that can not be read', () => enter(field, 'x'), [7, 'invalidShown', 'No number', '']],
    ['one that all refuse', () => enter(field, '99'), [7, 'invalidShown', 'Much,Too much', '']],
    [
      'other rules',
      () => field.option('validators', [{ validate: refuse(100, 'Far') }]),
      [99, 'valid', '', ''],
    ],
    ['a wrong entry and a reset', () => [enter(field, 'x'), field.reset()], [99, 'valid', '', '']],
    ['an empty entry', () => enter(field, ' '), [99, 'invalidShown', 'No number', '']],
    ['no entry', () => enter(field, ''), [99, 'invalidShown', REQUIRED, '']],
    [
      'a value that follows from another option',
      () => field._setOption('value', 6, { _context: { doNotClearMessages: true } }),
      [6, 'valid', '', ''],
    ],
    ['a value of the page', () => field.option('value', 5), [5, 'valid', '', '']],
    ['none from the page', () => field.option('value', null), [null, 'invalidHidden', '', REQUIRED]],
    ['no more need', () => field.option('required', false), [null, 'valid', '', '']],
    [
      'the page’s message',
      () => field.option('messagesCustom', CUSTOM),
      [null, 'invalidShown', 'From the server', ''],
    ],
    ['a wrong entry beside it', () => enter(field, 'x'), [null, 'invalidShown', 'No number', '']],
    [
      'both',
      () => field.option('messagesCustom', CUSTOM),
      [null, 'invalidShown', 'No number,From the server', ''],
    ],
    ['a right entry', () => enter(field, '8'), [8, 'valid', '', '']],
    ['a cleared field', () => enter(field, ''), [null, 'valid', '', '']],
    ['a value that can not be shown', () => field.option('value', 13), [13, 'invalidShown', 'Error', '']],
    ['checking it', () => field.validate(), [13, 'invalidShown', 'Error', '']],
    ['out of use', () => [field.option('disabled', true), enter(field, '8')], [13, 'valid', '', '']],
    ['back in use', () => field.option('disabled', false), [8, 'valid', '', '']],
    [
      'a wrong entry out of use',
      () => [enter(field, 'x'), field.option('disabled', true)],
      [8, 'valid', '', ''],
    ],
    ['the same back in use', () => field.option('disabled', false), [8, 'invalidShown', 'No number', '']],
  ];
  for (const [name, act, state] of steps) {
    // Nothing is awaited here. Without async validators or a loading converter, the new state has
    // to be there as soon as the call returns.
    act(field);
    // The name stands in both lists so that a failure tells which step it was.
    expect([name, ...describeState(field)]).toEqual([name, ...state]);
  }
});

it('lets only the newest of several checks decide, and keeps the page busy until the last one has ended', async () => {
  const server = makeServer();
  const { element, field } = await makeField('async-validators="[[validators]]"', {
    validators: [server],
  });
  // Tests wait on the busy context, so it must not turn ready while a check is still open.
  const isBusy = () => !Context.getContext(element).getBusyContext().isReady();

  // The first and the third text are the same. An answer must therefore be matched to its check
  // and not to its text.
  const answers = ['ann', 'anna', 'ann'].map((text) => enter(field, text));
  expect(describeState(field)).toEqual([undefined, 'pending', '', '']);
  // The answers come in the wrong order, and neither belongs to the newest entry. Both entries end
  // with false, and the field goes on waiting for the third.
  server.calls[1](false);
  server.calls[0](true);
  expect([await answers[0], await answers[1]]).toEqual([false, false]);
  expect([field.options.valid, isBusy()]).toEqual(['pending', true]);
  server.calls[2](true);
  expect(await answers[2]).toBe(true);
  await whenReady();
  expect(describeState(field)).toEqual(['ann', 'valid', '', '']);

  enter(field, 'eve');
  // A changed rule doesn't end the waiting: eve is still undecided.
  field.option('required', true);
  expect(field.options.valid).toBe('pending');
  field.option('value', 'bob');
  // The first three calls were answered above. These belong to eve, which the page's value bob has
  // replaced, so even a good answer must not bring eve back.
  for (const answer of server.calls.slice(3)) answer(true);
  await whenReady();
  expect([...describeState(field), field._GetDisplayValue()]).toEqual(['bob', 'valid', '', '', 'bob']);

  enter(field, 'zoe');
  // The message comes while zoe is being checked. The good answer makes zoe the value but doesn't
  // wipe the message away.
  field.option('messagesCustom', CUSTOM);
  server.calls.at(-1)!(true);
  await whenReady();
  expect(describeState(field)).toEqual(['zoe', 'invalidShown', 'From the server', '']);
  field.option('value', 'bob');

  // validate asks the server again about a value that is already in place. A refusal marks the
  // field invalid, and bob stays the value.
  const validity = element.validate();
  server.calls.at(-1)!(false);
  expect([await validity, ...describeState(field)]).toEqual(['invalid', 'bob', 'invalidShown', 'Taken', '']);
});

it('checks an entry again that is entered again, unless that was refused', async () => {
  // The first check fails for a reason that says nothing about the entry, as when the network is
  // down. The later ones are real refusals.
  const validate = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch'));
  validate.mockRejectedValue(new ValidatorError('Taken', 'ann'));
  const { field } = await makeField('async-validators="[[[{ validate }]]]"', { validate });
  for (const summary of ['Error', 'Taken', 'Taken']) {
    await enter(field, 'ann');
    expect(describeState(field)).toEqual([undefined, 'invalidShown', summary, '']);
  }
  // Three entries make two checks. After the TypeError the same text is checked again; after the
  // ValidatorError the refusal is remembered, and the third entry shows it without asking.
  expect(validate).toHaveBeenCalledTimes(2);
});

it('keeps what a listener says of a value, whoever has set that', async () => {
  const { element, field } = await makeField('messages-custom="[[messages]]"', { messages: CUSTOM });
  // The listener runs in the middle of setting the value. A field that cleared its messages after
  // telling of the change would wipe out what the listener has just said.
  element.addEventListener('valueChanged', () => {
    element.messagesCustom = [new Message('Taken', '', 'error')];
  });
  element.value = 'Oslo';
  expect(describeState(field)).toEqual(['Oslo', 'invalidShown', 'Taken', '']);
  // Here the text reaches the value through validate and not through the page, and the listener's
  // message has to survive that as well.
  field.element.val('Bergen');
  await element.validate();
  expect(describeState(field)).toEqual(['Bergen', 'invalidShown', 'Taken', '']);
});

it('shows what the page says of a value together with it, and nothing of that beside the next one', async () => {
  const { element, field } = await makeField('', {});
  // The message is set before the value, in the same turn. It belongs to the new value all the
  // same, so setting that must not clear it. After whenReady the turn is over, and the next value
  // does clear it.
  Object.assign(element, { messagesCustom: CUSTOM, value: 'Oslo' });
  expect(describeState(field)).toEqual(['Oslo', 'invalidShown', 'From the server', '']);
  await whenReady();
  element.value = 'Bergen';
  expect(describeState(field)).toEqual(['Bergen', 'valid', '', '']);
});

it('never says what is typed into a password field', async () => {
  const server = makeServer();
  const { element, field } = await makeField('async-validators="[[validators]]"', { validators: [server] });
  const getReasons = () => String(Context.getContext(element).getBusyContext());
  enter(field, 'open sesame');
  // For ordinary text the reason names the entry, which shows that the check below looks in the
  // right place.
  expect(getReasons()).toContain('async validators for displayValue open sesame for "city" to finish.');
  field.element.attr('type', 'password');
  enter(field, 'secret');
  expect(getReasons()).not.toContain('secret');
  for (const answer of server.calls) answer(true);
  // Read-only fields get a div that shows their text. An input's own value is no part of
  // textContent, so only such a div could give the password away here.
  field.option('readOnly', true);
  server.calls.at(-1)!(true);
  expect(element.textContent).not.toContain('secret');
});

it('reads nothing with a converter that another has replaced, and shows that it waits only when it is long', async () => {
  const loads = [makeLoad(), makeLoad()];
  const { element, field, input } = await makeField();
  input.setAttribute('aria-label', 'City');
  // The factor shows which converter has read the 3: the second makes 6 of it, the first would
  // make 300.
  const times = (factor: number) => ({ parse: (text: string) => Number(text) * factor, format: String });
  field.option('converter', loads[0].promise);
  const answer = enter(field, '3');
  // The class comes after a delay, so the test waits for it instead of looking at once.
  await vi.waitFor(() => expect(element.classList).toContain('zq-loading'));
  expect([input.getAttribute('aria-label'), field.options.valid]).toEqual(['Loading', 'pending']);
  field.option('converter', loads[1].promise);
  // The newer converter arrives first. If the last one to arrive won, the value would be 300. The
  // entry's own answer is false, since its first reading was overtaken; the 6 comes from reading
  // the text again.
  loads[1].resolve(times(2));
  loads[0].resolve(times(100));
  await whenReady();
  expect([await answer, field.options.value]).toEqual([false, 6]);
  expect([input.getAttribute('aria-label'), element.className]).toEqual([
    'City',
    expect.not.stringContaining('zq-loading'),
  ]);
});

it('shows values as they are and reads none when its converter could not be loaded', async () => {
  const log = vi.fn();
  Logger.option('writer', { error: log });
  const { field } = await makeField('value="7" converter="[[converter]]"', {
    converter: Promise.reject(new Error('offline')),
  });
  // The failure is logged once, and the value shows as plain text.
  expect([log.mock.calls.length, field._GetDisplayValue()]).toEqual([1, '7']);
  enter(field, '8');
  expect(describeState(field)).toEqual(['7', 'invalidShown', 'Error', '']);
  // The text 8 was kept while nothing could read it. Without a converter it is read again and
  // becomes the value, as a string.
  field.option('converter', null);
  expect(describeState(field)).toEqual(['8', 'valid', '', '']);
});

it('keeps what a value holds beyond its text, unless its user has changed the text', async () => {
  // Formatting loses digits: 1.26 shows as 1.3. Reading the shown text back would change the value
  // although nobody has touched it.
  const converter = { format: (value: number) => value?.toFixed(1) ?? '', parse: Number };
  const { element, field, input } = await makeField('value="[[1.26]]" converter="[[converter]]"', {
    converter,
  });
  // validate finds the text as the field itself wrote it, so it keeps 1.26 instead of taking 1.3.
  expect([await element.validate(), field.options.value]).toEqual(['valid', 1.26]);
  await userEvent.fill(input, '1.4');
  await userEvent.tab();
  expect(field.options.value).toBe(1.4);
});

it('leaves what is typed while an earlier entry is checked, and shows the value when nothing comes of it', async () => {
  const server = makeServer();
  const { field, input } = await makeField('converter="[[converter]]" async-validators="[[validators]]"', {
    converter,
    validators: [server],
  });
  const answer = enter(field, '7');
  // fill sends an input event but no change event, so 72 is typed and not yet entered while 7 is
  // still being checked.
  await userEvent.fill(input, '72');
  // Changing a rule starts the check of 7 anew, so there may be more than one call to answer. The
  // first entry ends with false, yet 7 becomes the value by the later check.
  field.option('required', true);
  for (const settle of server.calls) settle(true);
  await whenReady();
  expect([await answer, field.options.value, input.value, field.options.rawValue]).toEqual([
    false,
    7,
    '72',
    '72',
  ]);
  // The value is 7 already, so this entry changes nothing. The 72 still has to make way for the
  // formatted value.
  enter(field, '7');
  expect([field.options.value, input.value]).toEqual([7, '+7']);
});

it('waits for the converter of the moment alone, then formats what was set meanwhile and checks by its rules', async () => {
  const { element, field, input } = await makeField('value="[[1]]"');
  // This converter never arrives. If the field went on waiting for it after the next line but one,
  // whenReady would not end.
  element.converter = makeLoad().promise;
  const load = makeLoad();
  element.converter = load.promise;
  // Set while no converter is there to format it. Once the converter has loaded, the text has to
  // be +3 and not the plain 3.
  element.value = 3;
  load.resolve(converter);
  await whenReady();
  expect(input.value).toBe('+3');
  // After a refresh the converter that has been loaded still has to serve: 4 shows as +4, and no
  // sign of loading remains.
  field.refresh();
  element.value = 4;
  await whenReady();
  expect([input.value, element.className]).toEqual(['+4', expect.not.stringContaining('zq-loading')]);
});

it('enters what was typed only when it has been locked meanwhile', async () => {
  const { element, input } = await makeField();
  await userEvent.fill(input, 'Os');
  // Both options are false already, so setting them locks nothing and the typed text stays
  // unentered.
  element.disabled = false;
  element.readonly = false;
  expect(element.value ?? null).toBeNull();
  // Locking the field is what enters the text, as its user can no longer do so. Unlocking merely
  // leaves it there.
  element.readonly = true;
  element.readonly = false;
  expect(element.value).toBe('Os');
});

it('takes what is entered while its first converter loads', async () => {
  const load = makeLoad();
  // Set up by hand, because the converter has to be given before the field is first created.
  document.body.innerHTML = '<zq-plain-field value="1" data-zq-binding-provider="none"></zq-plain-field>';
  const element = document.querySelector('zq-plain-field')!;
  element.converter = load.promise;
  await vi.waitFor(() => expect(element.querySelector('input')).not.toBeNull());
  const input = element.querySelector('input')!;
  // 7 is entered by leaving the field, while 72 is half typed when the converter arrives. So the
  // value becomes 7, and the text on the screen stays 72.
  await userEvent.fill(input, '7');
  await userEvent.tab();
  await userEvent.fill(input, '72');
  load.resolve(converter);
  await whenReady();
  expect([element.value, input.value]).toEqual([7, '72']);
});

it.each([
  '<zq-input-text required></zq-input-text>',
  '<zq-checkboxset><zq-option value="late">Late</zq-option><zq-option value="night">Night</zq-option></zq-checkboxset>',
])('keeps the focus while it is only read for a moment: %s', async (markup) => {
  const main = await bind(markup);
  const field = main.firstElementChild as HTMLElementTagNameMap['zq-plain-field'];
  // For the checkbox set this is the second box, so a focus that simply went back to the first one
  // would be noticed.
  const input = [...main.querySelectorAll('input')].at(-1)!;
  input.focus();
  // The letter is for the text field, and the space also ticks a focused checkbox.
  await userEvent.keyboard('a ');
  for (const readonly of [true, false]) {
    field.readonly = readonly;
    await whenReady();
    // While the field is read-only the focus may rest on another part of it, but must not fall
    // back to the page. Afterwards it has to be on the same input again.
    expect(field.contains(document.activeElement)).toBe(true);
  }
  expect(document.activeElement).toBe(input);
});

it.each(['[[record().name]]', '{{record().name}}'])(
  'shows %s again in place of a refused entry once people go on from it, but not beside the page’s messages',
  async (value) => {
    // Makes a new object with the same name in it. The value that the field gets is equal to the
    // old one, so comparing values can't tell that a new record has come.
    const load = () => ({ name: 'Oslo' });
    const record = ko.observable(load());
    const { element, input } = await makeField(`required value="${value}"`, { record });
    const loadAgain = async () => {
      record(load());
      await whenReady();
      return [input.value, element.valid];
    };
    await userEvent.clear(input);
    await userEvent.keyboard('{Enter}');
    expect(element.valid).toBe('invalidShown');
    // Typing goes on after the refusal, so the new record must not replace the text. The same
    // holds for a field that has been emptied again.
    await userEvent.keyboard('Ber');
    expect(await loadAgain()).toEqual(['Ber', 'invalidShown']);
    await userEvent.clear(input);
    expect(await loadAgain()).toEqual(['', 'invalidShown']);
    // A function key counts as going on from the entry. From then on a new record puts Oslo back
    // and clears the error.
    await userEvent.keyboard('{F8}');
    expect(await loadAgain()).toEqual(['Oslo', 'valid']);
    element.messagesCustom = CUSTOM;
    expect(await loadAgain()).toEqual(['Oslo', 'invalidShown']);
  },
);

it.each([
  ['takes', '', 'Oslo'],
  ['never takes', '{F8}', null],
])(
  '%s an entry that is still being checked after “%s” when the page gives a new record',
  async (_, keys, name) => {
    const record = ko.observable<{ name: string | null }>({ name: null });
    const { validate, calls } = makeServer();
    const attributes =
      'value="{{record().name}}" async-validators="[[validators]]" on-valid-changed="[[note]]"';
    // The page answers a change of the valid state with a copy of its record, so new records come
    // in while the entry is being checked.
    const note = () => record({ ...record() });
    const { input } = await makeField(attributes, { record, validators: [{ validate }], note });
    input.focus();
    await userEvent.keyboard('Oslo');
    await whenReady();
    await userEvent.keyboard(`{Enter}${keys}`);
    note();
    // Brings the new record to the field at once, so that it is there before the answer of the
    // server in the next line.
    services.deliverBindingUpdates?.();
    calls[0](true);
    await whenReady();
    // After Enter alone the checked entry still gets into the record. After F8 the new record
    // wins, and the good answer comes too late to write Oslo into it.
    expect([input.value, record().name]).toEqual([name ?? '', name]);
  },
);

// The first three are keys by which people may have asked the page for something else, so the text
// must not get into the new record. Copying and moving the caret are part of editing, and 7 is
// still entered.
it.each([
  ['{F8}', null],
  ['{Alt>}n{/Alt}', null],
  ['{Escape}', null],
  ['{Control>}c{/Control}', '7'],
  ['{Home}', '7'],
])('after “%s” enters %s of what was half typed when the page gave a new record', async (keys, size) => {
  // Alt writes letters on a Mac.
  const info = AgentUtils.getAgentInfo();
  // Replaces the system alone and keeps the rest of the real answer.
  vi.spyOn(AgentUtils, 'getAgentInfo').mockReturnValue({ ...info, os: 'Windows' });
  const record = ko.observable<{ size: string | null }>({ size: null });
  const { input } = await makeField('value="{{record().size}}"', { record });
  input.focus();
  await userEvent.keyboard(`7${keys}`);
  record({ size: null });
  // The value has yet to show.
  input.blur();
  await whenReady();
  expect([input.value, record().size]).toEqual([size ?? '', size]);
});

it('keeps what is half typed when its user writes a sign by its number', async () => {
  const record = ko.observable({ size: null });
  const { input } = await makeField('value="{{record().size}}"', { record });
  await userEvent.fill(input, '7');
  // On Windows, Alt with digits of the number pad writes a character. This Alt is typing and not a
  // shortcut, so the 7 has to stay.
  const location = KeyboardEvent.DOM_KEY_LOCATION_NUMPAD;
  input.dispatchEvent(new KeyboardEvent('keydown', { key: '1', altKey: true, location, bubbles: true }));
  record({ size: null });
  await whenReady();
  expect(input.value).toBe('7');
});

it.each(['showMessages', 'validate'] as const)(
  'leaves a refused entry there when a press on “Save” has the page call “%s”, until the next press',
  async (name) => {
    const record = ko.observable({ size: 5 });
    const validators = [{ validate: refuse(9, 'Too much') }];
    const attributes = 'value="[[record().size]]" validators="[[validators]]"';
    const { element, input } = await makeField(attributes, { record, validators });
    const save = document.createElement('button');
    element.after(save);
    await userEvent.fill(input, '99');
    const shown = [];
    // On the first press the page asks the field for its state, which marks the new record as an
    // answer to the entry: 99 stays. The second press asks nothing, so the same kind of record
    // brings back 5.
    for (const answer of [() => element[name](), () => {}]) {
      save.onclick = answer;
      await userEvent.click(save);
      record({ size: 5 });
      await whenReady();
      shown.push(input.value, element.valid);
    }
    expect(shown).toEqual(['99', 'invalidShown', '5', 'valid']);
  },
);

// Passes value and rules on in one direction. One row of the table on selects further down uses
// it.
Composite.register('own-limited', {
  metadata: { properties: { value: { type: 'any' }, limits: { type: 'any' } } },
  view: '<zq-plain-field value="[[$properties.value]]" validators="[[$properties.limits]]"></zq-plain-field>',
  viewModel: class {},
});

it('enters nothing inside a composite either that was typed for the record before', async () => {
  Composite.register('own-measure', {
    metadata: { properties: { value: { type: 'any', writeback: true } } },
    view: '<zq-plain-field value="{{$properties.value}}"></zq-plain-field>',
    viewModel: class {},
  });
  // The value crosses two bindings, from the record to the composite and from there to the field.
  // The field inside has to notice the new record all the same and leave its size null.
  const record = ko.observable<{ size: string | null }>({ size: null });
  const main = await bind('<own-measure value="{{record().size}}"></own-measure>', { record });
  const input = main.querySelector('input')!;
  input.focus();
  await userEvent.keyboard('7{F8}');
  record({ size: null });
  input.blur();
  await whenReady();
  expect([input.value, record().size]).toEqual(['', null]);
});

it.each([
  ['an input', '99'],
  ['a select', '99'],
  ['a button', '5'],
])('follows new rules that come by %s with the value %s', async (name, size) => {
  const limits = ko.observable([{ validate: refuse(9, 'Too much') }]);
  // Raises the limit from 9 to 200, so that 99 would now be allowed.
  const raise = () => limits([{ validate: refuse(200, 'Too much') }]);
  const { element, input } = await makeField('value="5" validators="[[limits()]]"', { limits });
  const others = {
    'an input': document.createElement('input'),
    'a select': document.createElement('select'),
    'a button': document.createElement('button'),
  };
  const other = others[name as keyof typeof others];
  other.append(new Option('1'), new Option('2'));
  element.after(other);
  // Some controls send both events. Raising the limit twice gives equal rules, so that does no
  // harm.
  for (const type of ['change', 'click']) other.addEventListener(type, raise);
  await userEvent.fill(input, '99');
  await userEvent.tab();
  expect(element.valid).toBe('invalidShown');
  if (other instanceof HTMLSelectElement) await userEvent.selectOptions(other, '2');
  else await userEvent.click(other);
  await whenReady();
  // Changing an input or a select counts as staying with the form: 99 is checked again and becomes
  // the value. Pressing a button counts as going on, so 99 is dropped and 5 shows.
  expect([input.value, element.value, element.valid]).toEqual([size, size, 'valid']);
});

it.each([
  [
    'to a field',
    '<zq-plain-field value="[[record().size]]" validators="[[record().limits]]"></zq-plain-field>',
  ],
  ['to a composite', '<own-limited value="[[record().size]]" limits="[[record().limits]]"></own-limited>'],
  ['by hand', '<zq-plain-field value="5" validators="[[first.limits]]"></zq-plain-field>'],
])(
  'takes nothing into the record that people choose in a select and the page gives %s',
  async (way, markup) => {
    // Both records have the size 5, and 99 is allowed by the second one's limit. A field that
    // checked the refused 99 again under the new rules would write it into the wrong record.
    const [first, next] = [9, 200].map((limit) => ({
      size: 5,
      limits: [{ validate: refuse(limit, 'Much') }],
    }));
    const record = ko.observable(first);
    const main = await bind(`${markup}<select><option>1<option>2</select>`, { record, first });
    const field = main.querySelector('zq-plain-field')!;
    const input = field.querySelector('input')!;
    const values: unknown[] = [];
    // Gathers the values on the way too, since 99 must not become the value even for a moment
    // before 5 shows.
    field.addEventListener('valueChanged', () => values.push(field.value));
    const select = main.querySelector('select')!;
    select.onchange = () => {
      // The rules are set before the value, so for a moment the new limit meets the old text 99.
      // That is the moment in which it could slip in.
      if (way === 'by hand') Object.assign(field, { validators: next.limits, value: next.size });
      else record(next);
    };
    await userEvent.fill(input, '99');
    await userEvent.tab();
    expect(field.valid).toBe('invalidShown');
    await userEvent.selectOptions(select, '2');
    await whenReady();
    expect([input.value, field.valid, values]).toEqual(['5', 'valid', expect.not.arrayContaining(['99'])]);
  },
);

/** A form whose page makes a new record of everything that its fields tell, with a size of 9 at most. */
async function makeForm(record: string, size: number | null) {
  const rows = ko.observableArray([{ id: 1, size, name: 'Ann' }]);
  // Puts a changed copy in place of the row, so that the page has a new object after each call
  // even if nothing in it differs.
  const take = (change: object) => rows.splice(0, 1, { ...rows()[0], ...change });
  // The size field reports its valid state, its raw text and the loss of focus, and the page
  // answers all three with a new record. The name field changes the record by its value.
  const fields = `
    <zq-plain-field id="size" value="[[${record}.size]]" validators="[[limits]]" on-valid-changed="[[note]]"
      on-raw-value-changed="[[note]]" on-focusout="[[note]]"></zq-plain-field>
    <zq-plain-field id="name" value="[[${record}.name]]" on-value-changed="[[rename]]"></zq-plain-field>
    <button on-click="[[note]]">Cancel</button><p>Sizes are in metres.</p>
    <i tabindex="-1" on-mousedown="[[choose]]">Next</i>`;
  const main = await bind(
    record === 'row.data'
      ? `<zq-bind-for-each data="[[provider]]"><template data-zq-as="row">${fields}</template></zq-bind-for-each>`
      : fields,
    {
      rows,
      provider: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
      limits: [{ validate: refuse(9, 'Too much') }],
      note: ({ type }: Event) => take({ noted: type }),
      // As data grids do.
      choose: ({ target }: Event) => {
        (target as HTMLElement).focus();
        take({});
      },
      rename: ({ detail }: CustomEvent) => take({ name: detail.value }),
    },
  );
  const [element, other] = main.querySelectorAll('zq-plain-field');
  const [input, otherInput] = main.querySelectorAll('input');
  // Waits first, so that the records made by earlier events have reached the fields.
  const read = async () => {
    await whenReady();
    return [input.value, element.valid, other.value];
  };
  return { main, input, otherInput, read, load: () => take({}) };
}

it.each([
  ['rows()[0]', 5, '5'],
  ['rows()[0]', null, ''],
  ['row.data', 5, '5'],
])(
  'keeps what it has refused while the page answers to fields by a new record in %s with the size %s',
  async (record, size, shown) => {
    // The size in the record stays as it was all along. What the field shows tells whether it took
    // a new record for an answer or for a reason to start afresh.
    const { main, input, otherInput, read, load } = await makeForm(record, size);
    const cancel = main.querySelector('button')!;
    await userEvent.click(input);
    await userEvent.keyboard('{ControlOrMeta>}a{/ControlOrMeta}99');
    expect(await read()).toEqual(['99', 'valid', 'Ann']);
    await userEvent.tab();
    expect(await read()).toEqual(['99', 'invalidShown', 'Ann']);
    // Work in another field of the form leaves the refused 99 alone, although renaming makes a new
    // record as well.
    await userEvent.fill(otherInput, 'Bob');
    await userEvent.tab();
    expect(await read()).toEqual(['99', 'invalidShown', 'Bob']);
    // The answer of the server comes late.
    load();
    expect(await read()).toEqual(['99', 'invalidShown', 'Bob']);
    // Pressing a button ends the protection, and the record that the press brings puts the old
    // size back.
    await userEvent.click(cancel);
    expect(await read()).toEqual([shown, 'valid', 'Bob']);

    await userEvent.fill(otherInput, 'Eve');
    await userEvent.fill(input, '99');
    await userEvent.keyboard('{Enter}');
    load();
    expect(await read()).toEqual(['99', 'invalidShown', 'Eve']);
    // Escape does the same from the keyboard after Enter has refused the entry again.
    await userEvent.keyboard('{Escape}');
    load();
    expect(await read()).toEqual([shown, 'valid', 'Eve']);
  },
);

it.each([
  ['p', '99'],
  ['button', '5'],
  ['i', '5'],
])('takes a tap right from a field for what it is: on %s it leaves %s there', async (target, shown) => {
  // The paragraph can't be used for anything, so a tap there just leaves the field. The button and
  // the focusable element make the page act, and its new record may replace 99.
  const { main, input, read } = await makeForm('rows()[0]', 5);
  await userEvent.fill(input, '99');
  const { x, y, width, height } = main.querySelector(target)!.getBoundingClientRect();
  await tap({ x: x + width / 2, y: y + height / 2 });
  // The focus leaves some time after the tap, and reading before that would see the field as it
  // was.
  await vi.waitFor(() => expect(document.activeElement).not.toBe(input));
  expect((await read())[0]).toBe(shown);
});

it.each(['record()', 'records[place()]'])(
  'shows the value of another record in place of what it has refused, also when people go to %s by a field',
  async (shown) => {
    // The sizes are equal, so the size field gets no different value when the record changes. It
    // still has to drop the 99.
    const records = [
      { size: 5, name: 'Ann' },
      { size: 5, name: 'Bob' },
    ];
    const record = ko.observable(records[0]);
    // Text, because that is what a field without a converter gives. As an index into records it
    // works like the number.
    const place = ko.observable('0');
    const main = await bind(
      `<zq-plain-field value="[[${shown}.size]]" validators="[[limits]]"></zq-plain-field>
      <zq-plain-field value="{{${shown}.name}}"></zq-plain-field>
      <zq-plain-field value="{{place}}" on-value-changed="[[choose]]"></zq-plain-field>`,
      {
        record,
        records,
        limits: [{ validate: refuse(9, 'Too much') }],
        place,
        choose: ({ detail }: CustomEvent) => record(records[detail.value]),
      },
    );
    const [size, name, chooser] = main.querySelectorAll('input');
    await userEvent.fill(size, '99');
    // Here a field, and not a button, leads to the other record. It does so by place itself in one
    // row of the table and by choose in the other.
    await userEvent.fill(chooser, '1');
    await userEvent.tab();
    await whenReady();
    expect([size.value, name.value]).toEqual(['5', 'Bob']);

    await userEvent.fill(name, 'Eve');
    await userEvent.fill(size, '99');
    await userEvent.tab();
    await userEvent.keyboard('{F8}');
    // Eve went into the second record. Back at the first one, Ann must still be there, and 99 must
    // be gone.
    place('0');
    await whenReady();
    expect([size.value, name.value]).toEqual(['5', 'Ann']);
  },
);

describe('the reset of a form', () => {
  async function show(provider: string, markup: string) {
    const main = document.createElement('main');
    main.innerHTML = `<form data-zq-binding-provider="${provider}">${markup}</form>`;
    document.body.append(main);
    // Only a page with observables needs its bindings applied; the other providers are left with
    // the attribute alone.
    if (provider === 'observable') ko.applyBindings({}, main);
    await whenReady();
    const form = main.querySelector('form')!;
    const field = form.firstElementChild as HTMLElementTagNameMap['zq-input-text'];
    const parts = () => [
      ...field.querySelectorAll<HTMLInputElement & HTMLOptionElement>('input, textarea, option'),
    ];
    // Reads the native parts along with the value, so that a reset that mends one and forgets the
    // other is found. Empty raw text and none count as the same.
    const read = () => [
      field.value,
      field.valid,
      field.rawValue || null,
      ...parts().flatMap(({ value, checked, selected }) => [value, checked, selected]),
    ];
    return { form, field, read };
  }

  const OPTIONS = '<zq-option value="a">Ann</zq-option><zq-option value="b">Bob</zq-option>';

  it.each([
    ['zq-input-text', 'required', 'Bob'],
    ['zq-text-area', 'value="Ann"', 'Bob'],
    ['zq-input-number', 'value="1250"', 45],
    ['zq-input-date', 'value="2024-05-14"', '2024-05-15'],
    ['zq-select-one', 'value="a"', 'b'],
    ['zq-select-many', `render-mode="native" value='["b"]'`, ['a']],
    ['zq-combobox-one', '', 'b'],
    ['zq-radioset', 'value="a"', 'b'],
    ['zq-checkboxset', '', ['a', 'b']],
    ['zq-switch', 'value="true"', false],
    ['zq-slider', 'value="20"', 30],
  ])('takes %s %s back to that at once, and leaves the next record alone', async (name, attributes, next) => {
    const { form, field, read } = await show('none', `<${name} ${attributes}>${OPTIONS}</${name}>`);
    const first = read();
    field.value = next;
    await whenReady();
    const second = read();
    // Makes sure that there is something to take back. Otherwise the reset below would prove
    // nothing.
    expect(second).not.toEqual(first);
    form.reset();
    // Nothing is awaited after the reset, as a page may read or send the values right away.
    expect(read()).toEqual(first);
    // Setting the same value as before the reset has to work again, so the field must not think
    // that it still holds it.
    field.value = next;
    await whenReady();
    expect(read()).toEqual(second);
  });

  it('takes back what is half typed or refused, but nothing where the page prevents it', async () => {
    const { form, field } = await show('none', '<zq-input-number value="5" max="9"></zq-input-number>');
    const input = field.querySelector('input')!;
    await userEvent.click(input);
    // Adds a 9 to the 5. The text 59 is above the maximum of 9 and is refused when the field is
    // left.
    await userEvent.keyboard('9');
    input.blur();
    // Prevents one reset only, so the second one further down goes through.
    form.addEventListener('reset', (event) => event.preventDefault(), { once: true });
    form.reset();
    expect([input.value, field.valid]).toEqual(['59', 'invalidShown']);
    await userEvent.click(input);
    await userEvent.keyboard('7');
    form.reset();
    // The field is left after the reset. The browser may still send a change event then, and the 7
    // must not be entered by it.
    input.blur();
    expect([input.value, field.value, field.valid]).toEqual(['5', 5, 'valid']);
  });

  it.each(['observable', 'vdom'])('leaves the values of a page to itself that is %s', async (provider) => {
    const { form, field } = await show(provider, '<zq-input-text></zq-input-text>');
    // The page owns the value here, so a reset of the form must not put back what stood there at
    // first.
    field.value = 'Bob';
    form.reset();
    await whenReady();
    expect(field.value).toBe('Bob');
  });
});

it('shows what the page knows where the browser has filled in what stood there before, and keeps what is typed', async () => {
  const main = await bind(`<zq-input-text value="Press"></zq-input-text><zq-switch value="true"></zq-switch>
    <zq-input-text></zq-input-text><zq-combobox-one></zq-combobox-one>`);
  const [text, box, typed, search] = main.querySelectorAll('input');
  await userEvent.type(typed, 'Oven');
  await userEvent.type(search, 'Sa');
  const hear = vi.fn();
  // Listening in the capture phase hears the fields' events from main even if they don't bubble.
  for (const type of ['valueChanged', 'rawValueChanged']) main.addEventListener(type, hear, true);
  // Setting the properties sends no events, just as text that the browser restores may come
  // unheard.
  text.value = 'Belt';
  box.checked = false;
  dispatchEvent(new PageTransitionEvent('pageshow'));
  // The first two fields go back to the page's values. Oven and Sa came from the user's keyboard,
  // so they stay.
  expect([text.value, box.checked, typed.value, search.value]).toEqual(['Press', true, 'Oven', 'Sa']);
  expect(hear).not.toHaveBeenCalled();
});

it('takes what the browser has filled in again for the value where that sends the form, and tells nobody', async () => {
  const main = document.createElement('main');
  main.innerHTML = `<form data-zq-binding-provider="none"><zq-input-text name="city" value="Halle"></zq-input-text>
    <zq-input-text name="code" pattern="[a-z]+" length.max="9"></zq-input-text><zq-input-text name="shift"></zq-input-text>
    <zq-input-text></zq-input-text>
    <zq-input-text><input slot="end" name="unit" value="kPa"></zq-input-text></form>`;
  // The fields haven't been created yet, so the one native input there is belongs to the slot of
  // the last field.
  const unit = main.querySelector('input')!;
  unit.value = 'bar';
  document.body.append(main);
  await whenReady();
  const fields = [...main.querySelectorAll('zq-input-text')];
  // The page gives this field a value after its creation, which has to win over what the browser
  // fills in.
  fields[2].value = 'Late';
  const hear = vi.fn();
  for (const type of ['valueChanged', 'rawValueChanged']) main.addEventListener(type, hear, true);
  // Where nobody has changed it, browsers bring back nothing, and the next record shows.
  expect([main.querySelector('input')!.defaultValue, unit.defaultValue]).toEqual(['Halle', 'kPa']);
  for (const input of main.querySelectorAll('input')) input.value = 'Jena';
  dispatchEvent(new PageTransitionEvent('pageshow'));
  // The first field takes Jena. The second refuses it for its capital letter but keeps the text
  // and shows the error. The third keeps the page's Late. The last two have no name, so the form
  // wouldn't send them, and they become empty again.
  expect(fields.map(({ value, rawValue, valid }) => [value, rawValue, valid])).toEqual([
    ['Jena', 'Jena', 'valid'],
    [null, 'Jena', 'invalidShown'],
    ['Late', 'Late', 'valid'],
    [null, null, 'valid'],
    [null, null, 'valid'],
  ]);
  const shown = [...main.querySelectorAll('input')].map(({ value }) => value);
  // The last input is the page's own in the slot, and the field leaves its Jena alone.
  expect(shown).toEqual(['Jena', 'Jena', 'Late', '', '', 'Jena']);
  expect(hear).not.toHaveBeenCalled();
});
