/*
 * Drives a search field in a real browser by keys and pointer, and compares what the page gets
 * with what the user sees. A test binds a page of its own, sends keys, waits until the page is
 * ready and then reads the text, the value and the suggestions. The raw value follows every
 * letter, while the value changes when something is taken, with Enter, by a click or by key. The
 * rows are shared by the tests, so one that changes its rows works on a copy.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import ArrayDataProvider from 'zqs/zqarraydataprovider';
import { Config } from 'zqs/zqconfig';
import 'zqs/zqinputsearch';
import ListDataProviderView from 'zqs/zqlistdataproviderview';
import { bind, whenReady } from '../../../test/page';

/**
 * The keys count from 1, so Oslo is 3. The text 'ber' fits three rows, and in 'New Bern' it stands
 * in the middle, so that this row can be suggested but can't complete what is typed.
 */
const ROWS = ['Berlin', 'Bern', 'Oslo', 'New Bern'].map((label, i) => ({ id: i + 1, label }));

/**
 * Binds a page with one field. The view model is spread last, so a test's own `data` takes the
 * place of the one made here; the `data` that is returned is still the one made here.
 */
async function show(attributes = 'suggestions="[[data]]"', viewModel: object = {}) {
  const value = ko.observable<string | null>(null);
  const data = new ArrayDataProvider(ROWS, { keyAttributes: 'id' });
  const markup = `<zq-input-search id="search" ${attributes} value="{{value}}"></zq-input-search>`;
  await bind(markup, { data, value, ...viewModel });
  const field = document.querySelector('zq-input-search')!;
  const look = vi.fn();
  // Notes the bound value at the moment of the event, which shows that the value has been written
  // before the page hears of it.
  field.addEventListener('zqValueAction', ({ detail }) => look(detail, value()));
  return { field, value, look, data, input: field.querySelector('input')! };
}

/**
 * Waits after the keys, so that the suggestions for them have come. Tests that need the time
 * before that send their keys directly.
 */
async function type(keys: string) {
  await userEvent.keyboard(keys);
  await whenReady();
}

/**
 * Searches the whole document by the id of the drop-down. A closed drop-down gives an empty list,
 * and so do skeletons, as they have no options.
 */
function getSuggestions(): (string | null)[] {
  return [...document.querySelectorAll('#zq-listbox-drop [role="option"]')].map((row) => row.textContent);
}

/**
 * Gives the selected part of the text, which is where the field puts the letters that it has added
 * by itself.
 */
function getSelection({ value, selectionStart, selectionEnd }: HTMLInputElement): string {
  return value.slice(selectionStart!, selectionEnd!);
}

describe('a search field', () => {
  it('tells the page what is typed, and with Enter what to look for', async () => {
    const { field, input, value, look } = await show('');
    input.focus();
    await type('bolt');
    // Without suggestions the field has no role of its own, and the value waits for Enter.
    expect([field.rawValue, value(), input.getAttribute('role')]).toEqual(['bolt', null, null]);
    await type('{Enter}');
    await type('s{Enter}');
    expect(look.mock.calls).toEqual([
      [{ value: 'bolt', itemContext: null, previousValue: null }, 'bolt'],
      [{ value: 'bolts', itemContext: null, previousValue: 'bolt' }, 'bolts'],
    ]);
  });

  it('is empty again when the page takes the text back as soon as it hears of it', async () => {
    const { field, input, value } = await show('');
    // The value goes from null to 'bolt' and back to null around one event, so it ends as it
    // began. The field must empty its text all the same.
    field.addEventListener('zqValueAction', () => value(null));
    input.focus();
    await type('bolt{Enter}');
    expect([input.value, field.rawValue, value()]).toEqual(['', '', null]);
  });

  it('keeps the letters that come while a page takes those before them as the value, and no others', async () => {
    const { input, value } = await show('');
    await userEvent.type(input, 'bo');
    // The page takes 'bo' while the user is already at 'bol'. The longer text has to survive this,
    // whereas 'nut', which nobody typed, replaces it.
    value('bo');
    input.value = 'bol';
    input.dispatchEvent(new InputEvent('input', { bubbles: true }));
    await whenReady();
    expect(input.value).toBe('bol');
    value('nut');
    await whenReady();
    expect(input.value).toBe('nut');
  });

  it('keeps the letters that come just before a page renders with those before them', async () => {
    const { field, input } = await show('');
    const letters = [...'bolt'];
    const type = () => {
      input.value += letters.shift() ?? '';
      input.dispatchEvent(new InputEvent('input', { bubbles: true }));
    };
    let text = '';
    // Timers with the same delay run in the order in which they were set. The next letter
    // therefore comes just before the page writes the text that it has heard of, and swapping the
    // two would lose that case.
    field.addEventListener('rawValueChanged', ({ detail }) => {
      text = detail.value;
      if (letters.length > 0) setTimeout(type);
      setTimeout(() => {
        field.value = text;
      });
    });
    type();
    // The letters come over a chain of timers, so the end is polled for.
    await vi.waitFor(() => expect([field.value, input.value]).toEqual(['bolt', 'bolt']));
  });

  it('completes what is typed from the first suggestion, which Enter takes', async () => {
    const { input, look } = await show();
    input.focus();
    await type('ber');
    expect(getSuggestions()).toEqual(['Berlin', 'Bern', 'New Bern']);
    // The typed letters keep their case: 'ber' becomes 'berlin' with 'lin' selected. The next
    // letter replaces the selection, which gives 'bern' and not 'berlinn'.
    expect([input.value, getSelection(input)]).toEqual(['berlin', 'lin']);
    await type('n');
    expect([input.value, getSuggestions()]).toEqual(['bern', ['Bern', 'New Bern']]);
    await type('{Enter}');
    const itemContext = { key: 2, data: ROWS[1], metadata: { key: 2 } };
    // Enter takes the text of the row, 'Bern', and not the 'bern' in the field, and hands over the
    // row with it.
    expect(look.mock.calls).toEqual([[{ value: 'Bern', itemContext, previousValue: null }, 'Bern']]);
    expect([input.value, getSuggestions()]).toEqual(['Bern', []]);
  });

  it('leaves the text alone while the user takes letters away, and takes it as it is then', async () => {
    const { input, value } = await show();
    input.focus();
    await type('ber');
    // The first Backspace removes just the selected 'lin', and the second one the 'r'. Neither may
    // bring a completion back, or the user could never shorten the text.
    await type('{Backspace}');
    expect(input.value).toBe('ber');
    await type('{Backspace}');
    expect([input.value, getSuggestions().length]).toEqual(['be', 3]);
    await type('{Enter}');
    expect(value()).toBe('be');
  });

  it('goes through the suggestions by key, and back to the text with Escape', async () => {
    const { field, input, value, look } = await show();
    input.focus();
    await type('bern');
    await type('{ArrowDown}');
    // 'New Bern' doesn't begin with 'bern', so it can't be completed in the input. It shows beside
    // the text, which stays as typed.
    expect(field.querySelector('.zq-inputsearch-autocomplete-floating-text')?.textContent).toContain(
      'New Bern',
    );
    const active = document.getElementById(input.getAttribute('aria-activedescendant')!);
    expect([active?.textContent, input.value]).toEqual(['New Bern', 'bern']);
    await type('{Escape}');
    expect([input.value, getSuggestions(), look.mock.calls]).toEqual(['bern', [], []]);
    // Opens the suggestions for 'bern' again, where New Bern is the second. The click must leave
    // the focus in the input.
    await type('{ArrowDown}');
    await userEvent.click(document.querySelectorAll('#zq-listbox-drop [role="option"]')[1]);
    await whenReady();
    expect([value(), document.activeElement]).toEqual(['New Bern', input]);
  });

  it('marks only one suggestion, whether keys or the pointer have led there', async () => {
    const { input } = await show();
    await userEvent.click(input);
    await whenReady();
    // Goes by the colour that is drawn and not by a class, so that a mark counts whatever has
    // caused it. A transparent background means no mark.
    const getMarked = () =>
      [...document.querySelectorAll('#zq-listbox-drop [role="option"]')].flatMap((option, i) =>
        getComputedStyle(option).backgroundColor === 'rgba(0, 0, 0, 0)' ? [] : i,
      );
    await userEvent.hover(document.querySelectorAll('#zq-listbox-drop [role="option"]')[2]);
    expect(getMarked()).toEqual([2]);
    // The pointer still rests on the third row, but the keys begin at the first one and take the
    // mark with them.
    await userEvent.keyboard('{ArrowDown}');
    await vi.waitFor(() => expect(getMarked()).toEqual([0]));
    await userEvent.hover(document.querySelectorAll('#zq-listbox-drop [role="option"]')[1]);
    await vi.waitFor(() => expect(getMarked()).toEqual([1]));
  });

  it('shows only what fits the latest text, and takes the typed text before that has come', async () => {
    const { input, data, value } = await show();
    const answers: (() => void)[] = [];
    const { fetchFirst } = data;
    // Holds each answer back until the test calls its entry in `answers`, which has one for each
    // request. The original method is taken before the spy replaces it, as the mock would
    // otherwise call itself.
    vi.spyOn(data, 'fetchFirst').mockImplementation((parameters) => {
      const rows = fetchFirst.call(data, parameters)[Symbol.asyncIterator]();
      const arrival = new Promise<void>((resolve) => answers.push(resolve));
      const next = () => arrival.then(() => rows.next());
      return { [Symbol.asyncIterator]: () => ({ next }) };
    });
    input.focus();
    await userEvent.keyboard('o');
    await vi.waitFor(() => expect(answers.length).toBe(1));
    await userEvent.keyboard('s');
    await vi.waitFor(() => expect(answers.length).toBe(2));
    // The answers come in reverse order: that for 'os' first, then the outdated one for 'o', which
    // must change nothing.
    answers[1]();
    await vi.waitFor(() => expect(getSuggestions()).toEqual(['Oslo']));
    answers[0]();
    await whenReady();
    expect(getSuggestions()).toEqual(['Oslo']);
    // The answer for 'osl' is never let through, so Enter takes the letters themselves and not
    // 'oslo'.
    await userEvent.keyboard('l');
    await userEvent.keyboard('{Enter}');
    await whenReady();
    expect([value(), input.value]).toEqual(['osl', 'osl']);
  });

  it('says when nothing fits, and follows rows that come', async () => {
    const rows = ko.observableArray([...ROWS]);
    const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    const { field, input } = await show(undefined, { data });
    input.focus();
    await type('x');
    const status = field.querySelector('[aria-live]')!;
    expect([status.textContent, getSuggestions()]).toEqual(['No suggestions found', []]);
    // The provider tells of the new row, and the field repeats its last search, for 'x', without
    // another key.
    rows.push({ id: 5, label: 'Xanten' });
    await whenReady();
    // A no-break space stands in the status while there is nothing to say.
    expect([status.textContent, getSuggestions()]).toEqual(['\u00a0', ['Xanten']]);
  });

  it('looks for a row by key, and rejects when there is none', async () => {
    const { field, value } = await show();
    await field._testChangeValueByKey(3);
    await whenReady();
    expect(value()).toBe('Oslo');
    const error = 'zq-input-search: No row found in DataProvider for key: 9';
    await expect(field._testChangeValueByKey(9)).rejects.toThrow(error);
  });
});

it('has a panel of its own on phones, which drops what was typed when the user goes back', async () => {
  // Has to come before the page is bound, so that the field is a phone's from the start.
  vi.spyOn(Config, 'getDeviceRenderMode').mockReturnValue('phone');
  const { field, value } = await show();
  const closedField = field.querySelector('.zq-inputsearch-input-displayonly')!;
  await userEvent.click(closedField);
  const panel = document.querySelector<HTMLElement>('#zq-listbox-drop')!;
  const input = panel.querySelector('input')!;
  expect([panel.offsetWidth, document.activeElement]).toEqual([window.innerWidth, input]);
  await type('osl');
  // A value from the page doesn't disturb the user, who still sees 'osl' completed to 'oslo'. It
  // shows once the user has gone back.
  value('Bern');
  await whenReady();
  expect(input.value).toBe('oslo');
  await userEvent.click(panel.querySelector('button')!);
  await whenReady();
  expect([closedField.textContent, field.rawValue, getSuggestions()]).toEqual(['Bern', 'Bern', []]);
  await userEvent.click(closedField);
  await vi.waitFor(() => expect(document.activeElement).toBe(input));
  await userEvent.click(panel.querySelector('.zq-inputsearch-clear-button')!);
  await vi.waitFor(() => expect([input.value, document.activeElement]).toEqual(['', input]));
  await type('x');
  expect(panel.textContent).toBe('No suggestions found');
  await userEvent.keyboard('{Backspace}');
  // Enter follows the letters at once, before their suggestions have come, so the value is 'osl'
  // without a completion.
  await type('osl{Enter}');
  await vi.waitFor(() =>
    expect([closedField.textContent, document.activeElement]).toEqual(['osl', closedField]),
  );
});

it('lets go of its rows with the page, and of their list', async () => {
  // A view is used as it is and not wrapped in another one, so the spies see the very object that
  // the field listens to.
  const data = new ListDataProviderView(new ArrayDataProvider(ROWS, { keyAttributes: 'id' }));
  const listeners = new Set<unknown>();
  vi.spyOn(data, 'addEventListener').mockImplementation((_, listener) => void listeners.add(listener));
  vi.spyOn(data, 'removeEventListener').mockImplementation((_, listener) => void listeners.delete(listener));
  const { field, input } = await show(undefined, { data });
  input.focus();
  await type('o');
  // The field listens to two events with one and the same function, which the set holds once.
  expect([listeners.size, getSuggestions()]).toEqual([1, ['Oslo']]);
  field.remove();
  await whenReady();
  expect([listeners.size, getSuggestions()]).toEqual([0, []]);
});
