/*
 * Checks how the choice fields behave while the answers to their requests come late, out of order
 * or not at all. makeServer plays the source: its options function goes into the view model, and
 * what a field asks for waits in calls until a test answers or fails it. show binds one field to
 * such a server and hands back both. A test then acts on the field, settles the requests in the
 * order it needs, and looks at the value, the shown text or the list.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqselectcombobox';
import { services } from 'zqs/zqservices';
import { bind, whenReady } from '../../../test/page';
import type { ChoicesRequest } from '../sources/remote-choices';
import { getResults } from './cities';

const CITIES = [
  { value: 1, label: 'Berlin' },
  { value: 2, label: 'Bern' },
];

/** Answers its requests when it's told to, in any order. */
function makeServer() {
  const calls: { request: ChoicesRequest; answer(): void; fail(): void }[] = [];
  const options = (request: ChoicesRequest) =>
    new Promise<object[]>((resolve, reject) => {
      // A request with value asks for labels, so only those values fit. Otherwise the term may
      // stand anywhere in the label, in either case: "ber" fits Berlin and Bern, "bern" only Bern,
      // and a missing term both.
      const fits = ({ value, label }: (typeof CITIES)[number]) =>
        request.value
          ? request.value.includes(value)
          : label.toLowerCase().includes((request.term ?? '').toLowerCase());
      calls.push({
        request,
        // A promise settles once, so answering a call again, or after it has failed, changes
        // nothing. The loops that answer all of calls on every attempt count on that.
        answer: () => resolve(CITIES.filter(fits)),
        fail: () => reject(new Error('offline')),
      });
    });
  return { options, calls };
}

const TAGS = ['zq-combobox-one', 'zq-combobox-many', 'zq-select-one', 'zq-select-many'] as const;

async function show(tag: (typeof TAGS)[number], attributes = '', viewModel: object = {}) {
  const server = makeServer();
  await bind(`<${tag} options="[[options]]" ${attributes}></${tag}>`, { ...server, ...viewModel });
  const field = document.querySelector(tag)!;
  const toValue = (value: number) => (tag.endsWith('many') ? [value] : value);
  return { field, toValue, ...server };
}

it.each(TAGS)('%s shows the label of its latest value, in whatever order labels come', async (tag) => {
  const { field, toValue, calls } = await show(tag);
  field.value = toValue(1) as never;
  field.value = toValue(2) as never;
  expect(calls.map(({ request }) => request.value)).toEqual([[1], [2]]);
  // The newer request is answered first. A field that took whatever label came last would end with
  // Berlin, although its value is 2.
  calls[1].answer();
  calls[0].answer();
  await whenReady();
  expect([field.rawValue].flat()).toEqual(['Bern']);
});

it.each(TAGS)('%s shows a value as it is when nobody can tell its label', async (tag) => {
  const warn = vi.spyOn(Logger, 'warn').mockImplementation(() => {});
  const { field, toValue, calls } = await show(tag);
  field.value = toValue(2) as never;
  calls[0].fail();
  await whenReady();
  expect([field.rawValue, field.value].flat()).toEqual(['2', 2]);
  expect([warn.mock.calls.length, field.classList.contains('zq-loading')]).toEqual([1, false]);
  warn.mockRestore();
});

// Berlin stands before Bern, so "be" and "ber" lead to 1, while "Bern" fits only 2. No choice fits
// Rome, which the comboboxes take as its own text, and the last row keeps the order of entry.
it.each([
  ['zq-select-one', 'be{Enter}', 1],
  ['zq-combobox-one', 'ber{ArrowDown}{Enter}', 1],
  ['zq-combobox-one', 'ber{ArrowDown}{Enter}{Tab}', 1],
  ['zq-combobox-one', 'Bern{Enter}', 2],
  ['zq-combobox-one', 'Bern{Tab}', 2],
  ['zq-combobox-one', 'Rome{Tab}', 'Rome'],
  ['zq-combobox-many', 'Bern{Enter}Rome{Enter}Berlin{Tab}', [2, 'Rome', 1]],
] as const)('%s takes from “%s” the same on a slow line as on a fast one', async (tag, keys, value) => {
  const { field, calls } = await show(tag);
  const changes = vi.fn();
  field.addEventListener('valueChanged', (event) => changes((event as CustomEvent).detail.value));
  field.querySelector<HTMLElement>('[role="combobox"]')!.focus();
  await userEvent.keyboard(keys);
  expect(changes).not.toHaveBeenCalled();
  // Answering can lead to further requests, so each attempt answers whatever calls holds by then.
  // Exactly one event is expected: a second valueChanged would fail this, too.
  await vi.waitFor(() => {
    for (const { answer } of calls) answer();
    expect([changes.mock.calls, field.valid]).toEqual([[[value]], 'valid']);
  });
  expect(document.getElementById('zq-listbox-drop')).toBeNull();
});

it.each([
  ['zq-select-one', 'be{Enter}'],
  ['zq-combobox-one', 'ber{ArrowDown}{Enter}'],
  ['zq-combobox-many', 'ber{ArrowDown}{Enter}'],
] as const)('%s takes nothing from “%s” once its user has gone on to another record', async (tag, keys) => {
  // Both records have a city of null, so the value alone doesn't tell the field that its record
  // has changed. The late answers must leave it at null.
  const record = ko.observable({ city: null });
  const { field, calls } = await show(tag, 'value="[[record().city]]"', { record });
  field.querySelector<HTMLElement>('[role="combobox"]')!.focus();
  await userEvent.keyboard(`${keys}{F8}`);
  record({ city: null });
  services.deliverBindingUpdates?.();
  for (const { answer } of calls) answer();
  await whenReady();
  expect([[field.value].flat(), document.getElementById('zq-listbox-drop')]).toEqual([[null], null]);
});

it.each([
  ['zq-select-one', 'Tab', () => userEvent.tab({ shift: true })],
  ['zq-select-many', 'a press', (next: Element) => userEvent.click(next)],
] as const)(
  '%s leaves the keyboard to who has gone on by %s before its choices come',
  async (tag, _, goOn) => {
    const { field, calls } = await show(tag, 'minimum-results-for-search="1"');
    // It stands before the field so that Shift+Tab reaches it. The letters typed at the end go to
    // whatever has the focus, so "on" in here shows that the late choices didn't pull it back.
    const next = document.createElement('input');
    field.before(next);
    field.querySelector<HTMLElement>('[role="combobox"]')!.focus();
    await userEvent.keyboard('{ArrowDown}{ArrowDown}');
    await goOn(next);
    calls[0].answer();
    await whenReady();
    await userEvent.keyboard('on');
    expect([next.value, document.getElementById('zq-listbox-drop')]).toEqual(['on', null]);
  },
);

it('keeps what the user types while an older entry is still being read', async () => {
  const { field, calls } = await show('zq-combobox-one');
  const input = field.querySelector('input')!;
  await userEvent.type(input, 'Bern{Enter}');
  // The answer for the entered "Bern" comes between two more letters. It must neither set the
  // value nor replace the text, so "Berner" stays; two Backspaces restore "Bern", which Tab enters
  // anew for 2.
  await userEvent.type(input, 'e');
  calls[0].answer();
  await userEvent.type(input, 'r');
  expect([field.value, input.value]).toEqual([null, 'Berner']);
  await userEvent.keyboard('{Backspace}{Backspace}{Tab}');
  await vi.waitFor(() => {
    for (const { answer } of calls) answer();
    expect(field.value).toBe(2);
  });
});

it('asks again after a search has failed, for an open list and for a name that is entered', async () => {
  const warn = vi.spyOn(Logger, 'warn').mockImplementation(() => {});
  const { field, calls, options } = await show('zq-combobox-one');
  await userEvent.fill(field.querySelector('input')!, 'Bern');
  await vi.waitFor(() => expect(calls).toHaveLength(1));
  calls[0].fail();
  await whenReady();
  field.options = (request) => options(request);
  await vi.waitFor(() => expect(calls).toHaveLength(2));
  calls[1].fail();
  await whenReady();
  await userEvent.keyboard('{Enter}');
  // The first two requests have been rejected and can't be answered any more, so a value of 2
  // proves that a further one was sent.
  calls.at(-1)!.answer();
  await whenReady();
  expect([field.value, warn.mock.calls.length]).toEqual([2, 2]);
  warn.mockRestore();
});

it('never shows what was found for an older text', async () => {
  const { field, calls } = await show('zq-combobox-one');
  const input = field.querySelector('input')!;
  await userEvent.fill(input, 'ber');
  await vi.waitFor(() => expect(calls).toHaveLength(1));
  await userEvent.fill(input, 'bern');
  // Both requests have to be out before either is answered. If the older answer were used, the
  // list would read "BerlinBern".
  await vi.waitFor(() => expect(calls).toHaveLength(2));
  calls[1].answer();
  calls[0].answer();
  await whenReady();
  expect(document.querySelector('#zq-listbox-drop ul')!.textContent).toBe('Bern');
});

it('offers nothing of the former choices when it opens before others have come', async () => {
  const { field, calls, options } = await show('zq-combobox-one');
  const input = field.querySelector('input')!;
  await userEvent.click(input);
  calls[0].answer();
  await whenReady();
  expect(getResults()).toEqual(['Berlin', 'Bern']);
  await userEvent.keyboard('{Escape}');
  field.options = (request) => options(request);
  await userEvent.keyboard('{ArrowDown}');
  expect(getResults()).toEqual([]);
  calls[1].answer();
  await whenReady();
  expect(getResults()).toEqual(['Berlin', 'Bern']);
});
