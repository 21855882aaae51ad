/*
 * Exercises the select for one row in a real browser: choosing by pointer and keys, searching by
 * typing, leaving the field, changes by the page, phones and the page's own templates. Its value
 * is the key of a row, while the input shows the name, so most checks compare the two. Each test
 * binds a page of its own, acts as a user or as the page would, and waits until the page is ready.
 * Some leave that wait out on purpose, to act while rows are still being looked for. One group of
 * tests runs for the combobox and the select for many rows as well.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Announcer } from 'zqs/zqannouncer';
import 'zqs/zqbindings';
import ArrayDataProvider from 'zqs/zqarraydataprovider';
import ArrayTreeDataProvider from 'zqs/zqarraytreedataprovider';
import { Config } from 'zqs/zqconfig';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqselectcombobox';
import 'zqs/zqselectsingle';
import { services } from 'zqs/zqservices';
import { bind, whenReady } from '../../../test/page';

/**
 * The keys count from 1: Berlin is 1, Bern 2 and Oslo 3. The text 'ber' fits the first two, 'bern'
 * the second alone and 'x' none, which the searches below rely on.
 */
const ROWS = ['Berlin', 'Bern', 'Oslo'].map((name, i) => ({ id: i + 1, name }));

/**
 * Binds a page with one select. A `data` in the view model replaces the one made here, and
 * `content` goes between the tags, for templates.
 */
async function show(attributes = '', viewModel: object = {}, content = '') {
  const data = new ArrayDataProvider(ROWS, { keyAttributes: 'id' });
  const markup = `<zq-select-single data="[[data]]" item-text="name" ${attributes}>${content}</zq-select-single>`;
  await bind(markup, { data, ...viewModel });
  const field = document.querySelector('zq-select-single')!;
  return { field, input: field.querySelector('input')! };
}

/**
 * Reads the rows from the whole document by the id of the drop-down. It gives an empty list when
 * the drop-down is closed, and also when that holds just a message.
 */
function getRows(): (string | null)[] {
  const rows = document.querySelectorAll('#zq-listbox-drop .zq-listview-item');
  return [...rows].map(({ textContent }) => textContent);
}

describe('a select for one row', () => {
  it('shows the row of its value, and gives the page what is chosen with all that is known of it', async () => {
    const value = ko.observable<unknown>(3);
    const { field, input } = await show('value="{{value}}"', { value });
    expect([input.value, field.valueItem]).toEqual(['Oslo', { key: 3, data: ROWS[2], metadata: { key: 3 } }]);
    const act = vi.fn();
    // Notes the bound value at the moment of the event; the 2 beside the detail below shows that
    // the binding has been written by then.
    field.addEventListener('zqValueAction', ({ detail }) => act(detail, value()));
    await userEvent.click(input);
    await whenReady();
    expect(getRows()).toEqual(['Berlin', 'Bern', 'Oslo']);
    await userEvent.click(document.querySelectorAll('#zq-listbox-drop .zq-listview-item')[1]);
    await whenReady();
    const itemContext = { key: 2, data: ROWS[1], metadata: { key: 2 } };
    expect(act.mock.calls).toEqual([[{ value: 2, itemContext, previousValue: 3 }, 2]]);
    expect([input.value, field.valueItem, getRows()]).toEqual(['Bern', itemContext, []]);
    // Takes the row again that is chosen already. The page still hears of it, with 2 as both the
    // new and the previous value.
    await userEvent.keyboard('{ArrowDown}{Enter}');
    await whenReady();
    expect(act).toHaveBeenLastCalledWith({ value: 2, itemContext, previousValue: 2 }, 2);
    expect(getRows()).toEqual([]);
  });

  it('offers all rows when the page empties their list and fills it again while they are being read', async () => {
    const rows = ko.observableArray(Array.from({ length: 30 }, (_, id) => ({ id, name: `Hall ${id}` })));
    const { input } = await show('', { data: new ArrayDataProvider(rows) });
    // Each round lets one more turn pass between the opening and the change of the list, so that
    // the change meets the reading of the rows at another stage.
    for (let pause = 0; pause < 12; pause++) {
      input.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
      for (let i = 0; i < pause; i++) await null;
      const kept = rows();
      rows([]);
      // The order is turned round each time. Rows left over from before the change would thus show
      // in the wrong order, and rows read while the list was empty would be missing.
      rows(kept.toReversed());
      await whenReady();
      expect(getRows().slice(0, 25), `after ${pause} turns`).toEqual(
        rows()
          .slice(0, 25)
          .map(({ name }) => name),
      );
      // Closes the drop-down, so that the next round opens it and reads the rows anew.
      await userEvent.keyboard('{Escape}');
    }
  });

  it('takes the first row that fits, however fast it is asked for, and none for an emptied field', async () => {
    // Spies on the prototype, as the test has no hold of the announcer that the field uses.
    const announce = vi.spyOn(Announcer.prototype, 'announce');
    const { field, input } = await show('value="[[3]]"');
    await userEvent.fill(input, 'ber');
    // Enter comes before the rows for 'ber' are there. The field has to remember it and take
    // Berlin once they have come; Tab does the same for 'bern' below.
    await userEvent.keyboard('{Enter}');
    await whenReady();
    expect([field.value, input.value]).toEqual([1, 'Berlin']);
    await userEvent.fill(input, 'bern');
    await userEvent.tab();
    await whenReady();
    expect([field.value, input.value]).toEqual([2, 'Bern']);
    // Nothing fits 'x', so Enter changes no value and the name of the chosen row returns.
    await userEvent.fill(input, 'x');
    await userEvent.keyboard('{Enter}');
    await whenReady();
    expect([field.value, input.value]).toEqual([2, 'Bern']);
    // The same text again, but with time to look: now the message shows and is announced. Tab then
    // drops the text and closes the drop-down.
    await userEvent.fill(input, 'x');
    await whenReady();
    expect(document.getElementById('zq-listbox-drop')?.textContent).toBe('No matches found');
    expect(announce).toHaveBeenLastCalledWith('No matches found');
    await userEvent.tab();
    expect([field.value, input.value, document.getElementById('zq-listbox-drop')]).toEqual([2, 'Bern', null]);
    // An empty text isn't a search for the first row. It means no row, and the item then has null
    // in all its parts.
    await userEvent.fill(input, '');
    await userEvent.keyboard('{Enter}');
    await whenReady();
    expect([field.value, field.valueItem]).toEqual([null, { key: null, data: null, metadata: null }]);
  });

  it('keeps its row when the name of that is typed again, and others have the same', async () => {
    // The keys are the positions here, so the two Millers are 0 and 1. The 0 is a key like any
    // other and must not pass for no value.
    const names = ['Miller', 'Miller', 'Smith'];
    const data = new ArrayDataProvider(
      names.map((name, id) => ({ id, name })),
      { keyAttributes: 'id' },
    );
    const { field, input } = await show('value="[[1]]"', { data });
    const values = [];
    // Row 1 is chosen at first, and its own name keeps it, in capitals or not. After 'smi' has led
    // to row 2, 'Miller' is no longer the name of the chosen row, so the first that fits is taken:
    // row 0.
    for (const text of ['Miller', 'miller', 'smi', 'Miller']) {
      await userEvent.fill(input, text);
      await userEvent.keyboard('{Enter}');
      await whenReady();
      values.push(field.value);
    }
    expect(values).toEqual([1, 1, 2, 0]);
  });

  it('takes no row that it was still looking for when its user went on to another record', async () => {
    // Both records have the place 3, so the value alone doesn't show that the user has gone on to
    // another one.
    const record = ko.observable({ place: 3 });
    const { field, input } = await show('value="[[record().place]]"', { record });
    await userEvent.fill(input, 'bern');
    // Enter starts to look for 'bern', and F8, by which the user goes on, follows with no wait
    // between them. The search is therefore still under way when the next record comes.
    for (const key of ['Enter', 'F8'])
      input.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    record({ place: 3 });
    // Has the bindings updated at once, before the search can end.
    services.deliverBindingUpdates?.();
    await whenReady();
    // Bern, with key 2, belonged to the record before. Taking it now would change the wrong
    // record.
    expect([field.value, input.value]).toEqual([3, 'Oslo']);
  });

  // The first two entries fill the title. The key is what tells the cases apart, since the page
  // does the same in both; the last entry holds the text before Enter and the value after it.
  it.each([
    ['keeps', 'is given the same record again', '', ['berl', 1]],
    ['drops', 'goes on to the next record', 'F8', ['', null]],
  ])('%s what is looked for when its user %s', async (_verb, _event, key, expected) => {
    const record = ko.observable({ place: null });
    const { field, input } = await show('value="[[record().place]]"', { record });
    // What an earlier search has ended with counts for nothing.
    await userEvent.type(input, 'os{Escape}');
    await userEvent.fill(input, 'berl');
    await whenReady();
    if (key) await userEvent.keyboard(`{${key}}`);
    // A new object with the same empty place. Without a key before it this is just the page
    // rendering again, and the user's text has to stay.
    record({ place: null });
    await whenReady();
    // Read before Enter, which changes the text. With 'berl' kept, Enter takes Berlin, key 1; with
    // the text dropped, there is nothing to take.
    const shown = input.value;
    await userEvent.keyboard('{Enter}');
    await whenReady();
    expect([shown, field.value]).toEqual(expected);
  });

  it('looks for another row as soon as the user types, wherever the keyboard is', async () => {
    const { field, input } = await show('value="[[3]]"');
    await userEvent.click(input);
    await userEvent.keyboard('berlix');
    await whenReady();
    // The drop-down counts as open although no row fits 'berlix'.
    expect([input.value, input.getAttribute('aria-expanded'), getRows()]).toEqual(['berlix', 'true', []]);
    // There is no row for ArrowDown to go to, and Backspace must still reach the text. It leaves
    // 'berli', which fits Berlin.
    await userEvent.keyboard('{ArrowDown}{Backspace}');
    await whenReady();
    expect([input.value, getRows()]).toEqual(['berli', ['Berlin']]);
    await userEvent.keyboard('{Enter}');
    await whenReady();
    expect([field.value, input.getAttribute('aria-expanded')]).toEqual([1, 'false']);
  });

  it('stays open while a page that renders names its rows by a new function, and follows it once it has closed', async () => {
    const { field, input } = await show('value="[[3]]"');
    // Sets a new function with each call, as a page does that creates its functions while it
    // renders.
    const nameRows = (hall: string) => {
      field.itemText = ({ data }) => `${(data as (typeof ROWS)[0]).name}, ${hall}`;
    };
    nameRows('hall 1');
    await userEvent.click(input);
    await whenReady();
    nameRows('hall 2');
    await whenReady();
    // The open rows keep the names that they were opened with, so that they don't change under the
    // user's hand. The new names count as soon as the drop-down has closed, hence 'Bern, hall 2'
    // in the input.
    expect(getRows()).toEqual(['Berlin, hall 1', 'Bern, hall 1', 'Oslo, hall 1']);
    await userEvent.click(document.querySelectorAll('#zq-listbox-drop .zq-listview-item')[1]);
    await vi.waitFor(() => expect([field.value, input.value]).toEqual([2, 'Bern, hall 2']));
  });

  it('takes what its user has typed, and asks nobody for its row, while a page renders functions for its names', async () => {
    const data = new ArrayDataProvider(ROWS, { keyAttributes: 'id' });
    const { field, input } = await show('value="[[3]]"', { data });
    const render = () => {
      field.itemText = (item) => (item.data as (typeof ROWS)[0]).name;
    };
    render();
    await whenReady();
    // Spies only now, after the row of the first value has been looked up, so that the list of
    // calls holds what comes later.
    const fetchByKeys = vi.spyOn(data, 'fetchByKeys');
    await userEvent.fill(input, 'ber');
    // Sent as a bare event, so that the page renders straight after it, while the row for 'ber' is
    // still being looked for.
    input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }));
    render();
    await whenReady();
    // The row comes from the answer to the search, so no look-up by key is needed to show its
    // name.
    expect([field.value, input.value, fetchByKeys.mock.calls]).toEqual([1, 'Berlin', []]);
  });

  it('looks for another row also after its text has been pressed three times', async () => {
    const { input } = await show('value="[[3]]"');
    // Three presses on one spot select the whole text in a browser. The letters then replace
    // 'Oslo' and are not added to it.
    for (let i = 0; i < 3; i++) await userEvent.click(input, { position: { x: 20, y: 20 } });
    await whenReady();
    await userEvent.keyboard('bern');
    await whenReady();
    expect([input.value, getRows()]).toEqual(['bern', ['Bern']]);
  });

  it('shows what is chosen again when the user goes from the rows to elsewhere', async () => {
    const { input } = await show('value="[[3]]"');
    await userEvent.fill(input, 'ber');
    // Leads from the input into the rows, so that the focus leaves the field from there and not
    // from the input.
    await userEvent.keyboard('{ArrowDown}');
    await whenReady();
    const button = document.createElement('button');
    button.style.cssText = 'position: fixed; inset-block-end: 0';
    document.body.append(button);
    await userEvent.click(button);
    // Going elsewhere chooses nothing: 'ber' is dropped, and the name of row 3 returns.
    await vi.waitFor(() => expect([input.value, getRows()]).toEqual(['Oslo', []]));
  });

  it.each([
    ['presses there', (button: HTMLElement) => userEvent.click(button)],
    ['gets there by a key of the page', (button: HTMLElement) => button.focus()],
  ])('has no row once the user has deleted its name and %s', async (_way, goOn) => {
    const { field, input } = await show('value="[[3]]"');
    const button = document.createElement('button');
    button.style.cssText = 'position: fixed; inset-block-end: 0';
    document.body.append(button);
    await userEvent.fill(input, '');
    // The whole page loses the focus for a while.
    input.dispatchEvent(new FocusEvent('blur'));
    // The input is still the active element after that event, so the user hasn't left it. The
    // value stays until the focus has really gone elsewhere.
    expect([field.value, input.value]).toEqual([3, '']);
    await goOn(button);
    await whenReady();
    // Leaving with an empty text means no row. The focus must stay where the user went and not be
    // drawn back to the field.
    expect([field.value, input.value, document.activeElement, getRows()]).toEqual([null, '', button, []]);
  });

  it.each(['readonly', 'disabled'] as const)(
    'keeps its row when the page makes it %s meanwhile',
    async (lock) => {
      const { field, input } = await show('value="[[3]]"');
      await userEvent.fill(input, '');
      // The field loses the focus here because of the page and not because the user has finished.
      // The emptied text therefore doesn't count, and the name of row 3 returns.
      field[lock] = true;
      await vi.waitFor(() =>
        expect([document.activeElement === input, input.value]).toEqual([false, 'Oslo']),
      );
      expect(field.value).toBe(3);
    },
  );

  it('tells of an emptied field when a dialog around it is about to close', async () => {
    const { field, input } = await show('value="[[3]]"');
    await userEvent.fill(input, '');
    await whenReady();
    // Asks the fields within the body to tell of what has been entered. The emptied field does so
    // while it keeps the focus, which would otherwise have to leave it first.
    services.tellEntry!(document.body);
    expect([field.value, input.value, document.activeElement]).toEqual([null, '', input]);
  });

  it('never tells of an emptied field while the row is fetched that the user has taken', async () => {
    const data = new ArrayDataProvider(ROWS, { keyAttributes: 'id' });
    const { field, input } = await show('value="[[3]]"', { data });
    const told = vi.fn();
    field.addEventListener('valueChanged', ({ detail }) => told(detail.value));
    await userEvent.fill(input, '');
    await userEvent.keyboard('{ArrowDown}');
    await whenReady();
    // Makes Berlin the current row, while the text in the input is still empty.
    await userEvent.keyboard('{Home}');
    const { fetchByKeys } = data;
    let answer = () => {};
    // The function given to a promise runs at once, so `answer` is the real one before anything
    // calls it.
    const asked = new Promise<void>((resolve) => {
      answer = resolve;
    });
    vi.spyOn(data, 'fetchByKeys').mockImplementation((params) =>
      asked.then(() => fetchByKeys.call(data, params)),
    );
    // Tab takes Berlin while its look-up is held back. Here the text is empty and the focus
    // leaves, which would otherwise mean no row.
    await userEvent.tab();
    answer();
    await whenReady();
    // The page hears once, of key 1, with no null before it.
    expect([input.value, told.mock.calls]).toEqual(['Berlin', [[1]]]);
  });

  it('leads into its rows by key, and on behind the field with Tab', async () => {
    const { field, input } = await show();
    // Gives Tab somewhere to go behind the field.
    document.body.append(document.createElement('button'));
    input.focus();
    await userEvent.keyboard('{ArrowDown}');
    await whenReady();
    // The first press, above, has opened the rows. These two lead on to Bern, key 2, which Tab
    // takes on its way out.
    await userEvent.keyboard('{ArrowDown}{ArrowDown}');
    await userEvent.tab();
    await whenReady();
    expect([field.value, document.activeElement?.localName, getRows()]).toEqual([2, 'button', []]);
  });

  it('keeps its value when a row can’t be fetched, and loses it with the row', async () => {
    const warn = vi.spyOn(Logger, 'warn').mockImplementation(() => {});
    const rows = ko.observableArray([...ROWS]);
    const data = new ArrayDataProvider<number, (typeof ROWS)[number]>(rows, { keyAttributes: 'id' });
    const { field, input } = await show('value="[[3]]"', { data });
    // Fails for the next look-up alone. Choosing row 1 then ends with false, and row 3 stays.
    vi.spyOn(data, 'fetchByKeys').mockRejectedValueOnce(new Error('offline'));
    expect(await field._selectItemByValue(1)).toBe(false);
    expect([field.value, input.value]).toEqual([3, 'Oslo']);
    // Unlike a look-up that fails, a row that is gone takes the value with it. There is one
    // warning for each of the two cases.
    rows.remove(ROWS[2]);
    await whenReady();
    expect([field.value, input.value, warn.mock.calls.length]).toEqual([null, '', 2]);
  });

  it('asks again when it opens after a search that has failed', async () => {
    const { input } = await show();
    // Spies on the prototype, since `show` makes the provider and doesn't return it.
    const fetchFirst = vi.spyOn(ArrayDataProvider.prototype, 'fetchFirst');
    await userEvent.fill(input, 'ber');
    await whenReady();
    expect(getRows()).toEqual(['Berlin', 'Bern']);
    const error = vi.spyOn(Logger, 'error').mockReturnValue(undefined as never);
    // From here on, reading fails at the first block, as with a server that is down.
    fetchFirst.mockImplementation(() => ({
      [Symbol.asyncIterator]: () => ({ next: () => Promise.reject(new Error('server down')) }),
    }));
    await userEvent.fill(input, '');
    await whenReady();
    // The rows of the last search that worked stay, although the text is empty by now.
    expect(getRows()).toEqual(['Berlin', 'Bern']);
    expect(error).toHaveBeenCalled();
    vi.restoreAllMocks();
    // The rows still shown belong to 'ber'. Opening again must not reuse them for the empty text,
    // so all three have to be read.
    await userEvent.keyboard('{Escape}{ArrowDown}');
    await whenReady();
    expect(getRows()).toEqual(['Berlin', 'Bern', 'Oslo']);
  });

  it('never takes a row that has gone while the user was looking for it', async () => {
    const rows = ko.observableArray([...ROWS]);
    const warn = vi.spyOn(Logger, 'warn').mockImplementation(() => {});
    const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    const { field, input } = await show('value="[[1]]"', { data });
    await userEvent.fill(input, 'ber');
    await whenReady();
    // Berlin is both the chosen row and the first one that fits. The value goes with it, but the
    // user's text 'ber' stays.
    rows.remove(ROWS[0]);
    await whenReady();
    expect([field.value, input.value, warn.mock.calls.length]).toEqual([null, 'ber', 1]);
    // Takes from the rows as they are now, where Bern, key 2, is the first that fits.
    await userEvent.keyboard('{Enter}');
    await whenReady();
    expect([field.value, input.value]).toEqual([2, 'Bern']);
  });

  it('shows what fits in all groups of a tree, and never takes a group', async () => {
    const toGroup = (name: string, children: object[]) => ({ id: name, name, children });
    // Berlin fits below a group that doesn't, Bern below one that fits as well, and Norway has
    // nothing that fits.
    const groups = [
      toGroup('Norway', [ROWS[2]]),
      toGroup('Germany', [ROWS[0]]),
      toGroup('Bernese', [ROWS[1]]),
    ];
    const data = new ArrayTreeDataProvider(groups, { keyAttributes: 'id' });
    const { field, input } = await show('', { data });
    await userEvent.fill(input, 'ber');
    await whenReady();
    // Germany shows because of the row below it, and Norway is gone with Oslo. The pattern allows
    // for space between the names.
    expect(document.getElementById('zq-listbox-drop')?.textContent).toMatch(
      /^Germany\s*Berlin\s*Bernese\s*Bern/,
    );
    // Presses the first group, Germany, which must leave the value as it is.
    await userEvent.click(document.querySelector('#zq-listbox-drop [role="row"]')!);
    await whenReady();
    expect(field.value).toBeNull();
    // The keys end at Bern, key 2, although its group, Bernese, stands between it and Berlin.
    await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
    await whenReady();
    expect(field.value).toBe(2);
  });

  it('takes a value from the row that the page gives, and needs no look-up then', async () => {
    const item = { key: 2, data: ROWS[1], metadata: { key: 2 } };
    const data = new ArrayDataProvider(ROWS, { keyAttributes: 'id' });
    // Set before the page is bound, so that a look-up for the first value would count, too.
    const fetchByKeys = vi.spyOn(data, 'fetchByKeys');
    const value = ko.observable();
    const { input } = await show('value="{{value}}" value-item="[[item]]"', { data, item, value });
    // The key is taken from the item and written back to the page's value, and the name comes from
    // the data of the item.
    expect([value(), input.value, fetchByKeys.mock.calls]).toEqual([2, 'Bern', []]);
  });

  it('looks a row up of which the page gives only the key', async () => {
    const { field, input } = await show('value="[[1]]"');
    // An item without data is enough to choose a row, but not to name it. The field looks up the
    // rest and completes its item.
    field.valueItem = { key: 3, data: null, metadata: null };
    await whenReady();
    expect([field.value, input.value, field.valueItem.data]).toEqual([3, 'Oslo', ROWS[2]]);
  });
});

// The first two entries fill the title. The select for many rows has lists as its values, so no
// value is an empty list there and null for the others.
it.each([
  ['zq-select-single', 'value-item', 'data', 1, 3, null],
  ['zq-combobox-one', 'value-option', 'options', 1, 3, null],
  ['zq-select-many', 'value-options', 'options', [1], [3], []],
])(
  '%s keeps a value that comes along with an empty %s, and none without',
  async (tag, option, source, first, second, none) => {
    // The markup names no field for the text, so the rows have their names under `label` here.
    const data = new ArrayDataProvider(
      ROWS.map(({ id, name }) => ({ value: id, label: name })),
      { keyAttributes: 'value' },
    );
    const value = ko.observable<unknown>(first);
    const chosen = ko.observable<unknown>();
    const markup = `<${tag} ${source}="[[data]]" value="{{value}}" ${option}="{{chosen}}"></${tag}>`;
    await bind(markup, { data, value, chosen });
    // The page sets a value and empties the item in one go. The value wins, and the item is filled
    // from its row; the same holds below with the two in the other order.
    value(second);
    chosen(null);
    await whenReady();
    // The items of these elements differ in shape, so the check looks just for the name of the row
    // in their text.
    expect([value(), JSON.stringify(chosen())]).toEqual([second, expect.stringContaining('Oslo')]);
    chosen(null);
    value(first);
    await whenReady();
    expect([value(), JSON.stringify(chosen())]).toEqual([first, expect.stringContaining('Berlin')]);
    // Emptied alone, with no value beside it, the item takes the value away.
    chosen(null);
    await whenReady();
    expect(value()).toEqual(none);
  },
);

it('covers the window on a phone, where the rows have a field to search them', async () => {
  // Has to come before the page is bound, so that the select is a phone's from the start.
  vi.spyOn(Config, 'getDeviceRenderMode').mockReturnValue('phone');
  const { field, input } = await show('value="[[3]]" virtual-keyboard="number"');
  await userEvent.click(input);
  await whenReady();
  const panel = document.querySelector<HTMLElement>('#zq-listbox-drop')!;
  expect(panel.offsetWidth).toBe(window.innerWidth);
  // The focus moves from the field of the page to the one in the panel, where the search text is
  // typed.
  expect(document.activeElement).toBe(panel.querySelector('input'));
  await userEvent.click(document.activeElement!);
  expect((document.activeElement as HTMLInputElement).inputMode).toBe('decimal');
  await userEvent.keyboard('bern');
  await vi.waitFor(() => expect(getRows()).toEqual(['Bern']));
  // The search happens in the panel, so the field behind it keeps the name of the chosen row.
  expect(input.value).toBe('Oslo');
  // Closes the panel without choosing, which leaves the value for the next step to clear.
  await userEvent.click(panel.querySelector<HTMLElement>('[role="button"]')!);
  expect(getRows()).toEqual([]);
  await userEvent.click(field.querySelector<HTMLElement>('.zq-searchselect-clear-value')!);
  expect([field.value, document.activeElement]).toEqual([null, input]);
});

it('shows its rows as the page’s templates say', async () => {
  // Adds the search text to each name. Before anything is typed it must be an empty text, or the
  // rows would read 'Berlinundefined' or the like.
  const item = `<template slot="itemTemplate" data-zq-as="item">
    <b><zq-bind-text value="[[item.data.name + item.searchText]]"></zq-bind-text></b></template>`;
  const { input } = await show('', {}, item);
  await userEvent.click(input);
  await whenReady();
  expect(getRows().map((text) => text?.trim())).toEqual(['Berlin', 'Bern', 'Oslo']);
});

it('can show its rows in a collection of the page’s', async () => {
  // The list gets its rows and its selection from the context, and writes the chosen row back to
  // `selectedItem`, by which the select learns of it. The input takes its label from the select's
  // `itemText`, so it is found as 'name' further down.
  const collection = `<template slot="collectionTemplate" data-zq-as="collection">
    <input :aria-label="[[collection.componentElement.itemText]]"><zq-list-view data="[[collection.data]]" selection-mode="single" selected="[[collection.selected]]"
      first-selected-item="{{collection.selectedItem}}">
      <template slot="itemTemplate" data-zq-as="item"><i style="display: block; width: 20rem"><zq-bind-text value="[[item.data.name]]"></zq-bind-text></i></template>
    </zq-list-view></template>`;
  const { field, input } = await show('value="[[1]]"', {}, collection);
  // Makes the field narrower than the rows, 10rem against 20rem, and puts it at the right edge, so
  // that the drop-down has to grow to the left.
  field.style.cssText = 'width: 10rem; margin-inline-start: auto';
  await userEvent.click(input);
  await whenReady();
  // A table gets the room that it needs, as far as the window has it.
  const dropDown = document.getElementById('zq-listbox-drop')!;
  await vi.waitFor(() => expect(dropDown.getBoundingClientRect().right).toBe(window.innerWidth));
  expect(dropDown.offsetWidth).toBeGreaterThan(320);
  // Chooses the third row by the page's own content. The list has no handler for it; the item that
  // it writes back is what changes the value.
  await userEvent.click(document.querySelectorAll('#zq-listbox-drop i')[2]);
  await whenReady();
  expect([field.value, input.value]).toEqual([3, 'Oslo']);
  // By key, too, whether it is the collection's or that of the select. What is around the rows has keys of its own.
  for (const [keys, value] of [
    ['{Home}{ArrowDown}{Enter}', 2],
    ['{Home} ', 1],
  ] as const) {
    // The first press opens the drop-down and the second leads into the rows. From there, Home and
    // ArrowDown reach Bern for Enter, and Home alone reaches Berlin for the space bar.
    await userEvent.keyboard('{ArrowDown}');
    await whenReady();
    await userEvent.keyboard('{ArrowDown}');
    await whenReady();
    await userEvent.keyboard(keys);
    await whenReady();
    expect([field.value, getRows()]).toEqual([value, []]);
  }
  await userEvent.keyboard('{ArrowDown}');
  await whenReady();
  const own = document.querySelector<HTMLInputElement>('#zq-listbox-drop [aria-label="name"]')!;
  // The space and Enter belong to the page's input here. They must neither choose a row nor close
  // the drop-down, so the text is complete and the three rows remain.
  await userEvent.type(own, 'a b{Enter}');
  expect([own.value, getRows().length]).toEqual(['a b', 3]);
});
