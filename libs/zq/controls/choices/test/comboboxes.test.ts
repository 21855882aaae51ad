/*
 * Drives the combobox fields in a browser by the keys and clicks of a user, and compares their
 * value, the text of their input and the open list. Most tests show a field with showCombobox, act
 * on it through userEvent, wait with whenReady where the answer comes later, and check several
 * results in one array, so that a failure shows them side by side. The list is looked up in the
 * document by its id, not inside the field. Choices and values held in observables let a test
 * change them while the field is in use.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import ArrayDataProvider from 'zqs/zqarraydataprovider';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqselectcombobox';
import { bind, whenReady } from '../../../test/page';
import { pressEnter, writeWord } from '../../../test/phone-keyboard';
import { CITIES, getResults, showCombobox } from './cities';

/**
 * Gives undefined both while there is no list and while nothing in it is highlighted.
 */
const getHighlighted = () => document.querySelector('#zq-listbox-drop .zq-hover')?.textContent;

describe('a combobox for one choice', () => {
  it('shows the label of its value, and gives the page the value of what is chosen', async () => {
    const city = ko.observable<unknown>(3);
    const changes = vi.fn();
    city.subscribe(changes);
    const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]" value="{{city}}"', {
      city,
    });
    const options = vi.fn();
    // The option is read at the moment of the event, so this also checks that it is up to date by
    // the time the page hears of the new value.
    field.addEventListener('valueChanged', () => options(field.valueOption));
    expect([input.value, field.valueOption]).toEqual(['Oslo', CITIES[2]]);
    await userEvent.click(input);
    expect([getResults(), getHighlighted()]).toEqual([['Berlin', 'Bern', 'Oslo'], 'Oslo']);
    // The list opens at Oslo, its last entry. The first key goes round to Berlin, the second on to
    // Bern, which has the value 2.
    await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
    await whenReady();
    expect([city(), input.value, field.valueOption, getResults()]).toEqual([2, 'Bern', CITIES[1], []]);
    // One call each: passing Berlin on the way tells the page nothing, and the value is written
    // back once.
    expect([changes.mock.calls, options.mock.calls]).toEqual([[[2]], [[CITIES[1]]]]);
  });

  it('finds what fits a text, and takes the text itself when nothing is chosen', async () => {
    const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]"');
    const updated = vi.fn();
    field.addEventListener('zqValueUpdated', ({ detail }) => updated(detail));
    await userEvent.type(input, 'ber');
    await whenReady();
    // Typing changes rawValue alone. The value stays null until something is chosen or the text is
    // taken.
    expect([getResults(), field.rawValue, field.value]).toEqual([['Berlin', 'Bern'], 'ber', null]);
    await userEvent.keyboard('{ArrowDown}{Enter}');
    expect(field.value).toBe(1);
    // No city is called Rome, so Tab takes the text itself as the value, without the spaces around
    // it.
    await userEvent.fill(input, ' Rome ');
    await userEvent.tab();
    expect([field.value, input.value]).toEqual(['Rome', 'Rome']);
    // Two updates for two decisions; the letters typed in between have caused none.
    expect(updated.mock.calls).toEqual([
      [{ value: 1, previousValue: null }],
      [{ value: 'Rome', previousValue: 1 }],
    ]);
  });

  it('finds, marks and knows Turkish names also by a plain “i”', async () => {
    // In lower case “İ” turns into two characters, an “i” and a combining dot, so a plain search
    // for “ist” in the lower-case name would find nothing.
    const options = [...CITIES, { value: 4, label: 'İstanbul' }];
    const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]"', { options });
    await userEvent.type(input, 'ist');
    await whenReady();
    // The mark has to cover three characters of the name as it is written, not as it was typed.
    expect([getResults(), document.querySelector('mark')?.textContent]).toEqual([['İstanbul'], 'İst']);
    // With the letters from before this makes “istanbul”, the whole name but for its first letter,
    // so Tab takes choice 4 and not a text.
    await userEvent.type(input, 'anbul');
    await userEvent.tab();
    expect(field.value).toBe(4);
  });

  it.each(['one', 'many'] as const)(
    'of the kind “%s” tells nothing when a letter is typed and deleted again',
    async (kind) => {
      // A page may bind either of the two for no value. The field has to give null for both, and
      // must not report the difference as a change.
      for (const value of [undefined, null]) {
        const validate = vi.fn();
        const attributes = 'options="[[options]]" value="[[value]]" validators="[[validators]]"';
        const { field, input } = await showCombobox(`zq-combobox-${kind}`, attributes, {
          value,
          validators: [{ validate }],
        });
        const told = vi.fn();
        // One mock hears both events, so a single empty list of calls rules out both.
        for (const type of ['valueChanged', 'zqValueUpdated']) field.addEventListener(type, told);
        await userEvent.type(input, 'a{Backspace}');
        await userEvent.tab();
        await whenReady();
        expect([field.value, told.mock.calls]).toEqual([null, []]);
        // Those of pages count on what the field has always given them.
        expect(validate.mock.calls).toEqual([[kind === 'one' ? '' : []]]);
        // showCombobox takes the first element of this tag in the document, which in the second
        // round could otherwise be the field of the first.
        field.remove();
      }
    },
  );

  it('asks for no choices before the text is as long as it must be', async () => {
    // Gives all cities whatever it is asked, so the count of results below also shows whether the
    // field filters the answer once more.
    const ask = vi.fn(async () => CITIES);
    const attributes = 'options="[[ask]]" min-length="2"';
    const { input } = await showCombobox('zq-combobox-one', attributes, { ask });
    await userEvent.click(input);
    // One letter is less than the two required, so neither the typing nor the arrow key may lead
    // to a request.
    await userEvent.keyboard('b{ArrowDown}');
    await whenReady();
    expect([ask.mock.calls, getResults()]).toEqual([[], []]);
    await userEvent.keyboard('e');
    await whenReady();
    // The second letter leads to one request. All 3 cities show, though “be” is in just two of the
    // names: what fits is up to the function of the page.
    expect([ask.mock.calls.length, getResults().length]).toEqual([1, 3]);
  });

  it('knows a choice by its whole name, however fast that is typed', async () => {
    const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]"');
    // Nothing waits between the last letter and Enter. The choice has to be found by the text
    // itself, whether or not the list has caught up.
    await userEvent.type(input, 'Oslo{Enter}');
    expect(field.value).toBe(3);
  });

  it('puts what is typed in the place of the name that it shows', async () => {
    const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]" value="[[3]]"');
    await userEvent.click(input);
    // The click has to leave “Oslo” selected. With the caret behind it the text would become
    // “OsloBern”, which is no choice and would be taken as a text.
    await userEvent.keyboard('Bern{Enter}');
    expect(field.value).toBe(2);
    // Who leaves it with its text selected comes back to that.
    await userEvent.click(input);
    await userEvent.tab();
    await userEvent.click(input);
    await userEvent.keyboard('Berlin{Enter}');
    expect(field.value).toBe(1);
    // Escape leaves the text selected, too.
    await userEvent.click(input);
    await userEvent.keyboard('{Escape}');
    await userEvent.click(input);
    await userEvent.keyboard('Oslo{Enter}');
    expect(field.value).toBe(3);
  });

  it('keeps its choice when the name of that is typed again, and others have the same', async () => {
    // Two choices with one name: a search by name alone ends at the first, 1. The field holds 2,
    // so a result of 2 shows that the present choice goes before the others of its name.
    const options = ko.observableArray([1, 2].map((value) => ({ value, label: 'Miller' })));
    const attributes = 'options="[[options]]" value="[[2]]"';
    const { field, input } = await showCombobox('zq-combobox-one', attributes, { options });
    const enter = async (text: string) => {
      await userEvent.fill(input, text);
      await userEvent.keyboard('{Enter}');
      return field.value;
    };
    // The calls run one after the other, from left to right, and each starts from the value that
    // the former has left. “Rome” fits no choice yet and becomes a text.
    expect([await enter('Miller'), await enter('miller'), await enter('Rome')]).toEqual([2, 2, 'Rome']);
    // A text of its own is no choice yet.
    options.push({ value: 3, label: 'Rome' });
    await whenReady();
    // The text is the same as before, but now a row has that name, so entering it again turns the
    // value “Rome” into 3.
    expect(await enter('Rome')).toBe(3);
    // Nor is one that has gone.
    options([{ value: 4, label: 'Rome' }]);
    await whenReady();
    expect(await enter('Rome')).toBe(4);
  });

  it('keeps its choice among others of that name when the rows change and can’t be asked for', async () => {
    // Keeps the warning out of the log and counts it.
    const warn = vi.spyOn(Logger, 'warn').mockImplementation(() => {});
    const rows = ko.observableArray([1, 2].map((value) => ({ value, label: 'Miller' })));
    const options = new ArrayDataProvider(rows, { keyAttributes: 'value' });
    const attributes = 'options="[[options]]" value="[[2]]"';
    const { field, input } = await showCombobox('zq-combobox-one', attributes, { options });
    // The request fails from here on, not from the start, so the field has already learnt that 2
    // is called Miller.
    vi.spyOn(options, 'fetchByKeys').mockRejectedValue(new Error('offline'));
    rows.push({ value: 3, label: 'Smith' });
    await whenReady();
    input.focus();
    // The letter comes and goes, which leaves “Miller” as a text that was typed. Without knowing
    // its former choice, the field would take the first of that name, 1.
    await userEvent.keyboard('{End}s{Backspace}{Enter}');
    await whenReady();
    // The one warning shows that the field did ask for its value again after the change, and
    // failed.
    expect([field.value, warn.mock.calls.length]).toEqual([2, 1]);
  });

  it('leaves what another field has refused there when Escape closes its list', async () => {
    const record = ko.observable({ size: null, city: null });
    // A validator refuses a value by throwing.
    const refuse = () => {
      throw new Error('refused');
    };
    await bind(
      `<zq-combobox-one validators="[[validators]]" value="[[record().size]]"></zq-combobox-one>
      <zq-combobox-one options="[[options]]" value="[[record().city]]"></zq-combobox-one>`,
      { record, options: CITIES, validators: [{ validate: refuse }] },
    );
    const [size, city] = document.querySelectorAll<HTMLInputElement>('zq-combobox-one input');
    await userEvent.type(size, '99');
    // Typing here takes the focus from the first field, which makes that one check “99”. It is
    // refused, but stays in the input for its user to correct.
    await userEvent.type(city, 'b');
    await whenReady();
    expect(getResults()).toEqual(['Berlin', 'Bern']);
    await userEvent.keyboard('{Escape}');
    // A new object with the same contents makes both value expressions run again with unchanged
    // results. That must not wipe the refused text from the first field.
    record({ ...record() });
    await whenReady();
    // The “b” has gone with Escape, while the “99” of the other field is still there.
    expect([size.value, city.value]).toEqual(['99', '']);
  });

  it('takes a corrected number for what it shows', async () => {
    const converter = new IntlNumberConverter();
    const attributes = 'value="[[1250]]" converter="[[converter]]"';
    const { field, input } = await showCombobox('zq-combobox-one', attributes, { converter });
    input.focus();
    // Without its last digit, what the input shows of 1250 is read as 125. The input then shows
    // that number formatted anew.
    await userEvent.keyboard('{End}{Backspace}{Enter}');
    expect([field.value, input.value]).toEqual([125, '125']);
  });

  it('can be emptied, by Enter and by Tab', async () => {
    const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]" value="[[3]]"');
    for (const key of ['Enter', 'Tab']) {
      // The former round has emptied the field, so each key needs a choice to start from.
      field.value = 3;
      await userEvent.fill(input, '');
      await whenReady();
      // The empty text filters nothing: the list offers all cities, not just the one that was
      // chosen.
      expect(getResults().length).toBe(3);
      await userEvent.keyboard(`{${key}}`);
      await whenReady();
      // An emptied field gives the empty text, not null. The key is in the comparison to tell
      // which round has failed.
      expect([key, field.value, input.value]).toEqual([key, '', '']);
    }
  });

  it('takes the whole text by Enter of a phone, and stays closed when the keyboard ends the word', async () => {
    const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]"');
    input.focus();
    await writeWord('Bern');
    await pressEnter();
    await whenReady();
    expect([field.value, input.value]).toEqual([2, 'Bern']);
    // The composition ends after Enter has already taken the word. The field must not mistake this
    // event for more typing and open its list again.
    input.dispatchEvent(new CompositionEvent('compositionend'));
    await whenReady();
    expect(getResults()).toEqual([]);
  });

  it('tells of no other value when a letter is typed and taken back', async () => {
    const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]" value="[[3]]"');
    const updated = vi.fn();
    field.addEventListener('zqValueUpdated', updated);
    input.focus();
    // End puts the caret behind “Oslo”, so that the x is added to the name and Backspace brings
    // back exactly what was there.
    await userEvent.keyboard('{End}x{Backspace}{Tab}');
    expect([field.value, updated.mock.calls]).toEqual([3, []]);
  });

  it('keeps Enter and Escape from what is around it only while it is open', async () => {
    const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]" value="[[3]]"');
    const heard = vi.fn();
    // A listener on the parent hears just the keys that the field lets through.
    field.parentElement!.addEventListener('keydown', ({ key }) => heard(key));
    await userEvent.click(input);
    await userEvent.keyboard('{Enter}');
    // The Enter above closed the list that the click had opened. ArrowDown opens it again, the x
    // changes the text, and Escape closes the list and brings “Oslo” back.
    await userEvent.keyboard('{ArrowDown}x{Escape}');
    expect(input.value).toBe('Oslo');
    await userEvent.keyboard('{Escape}');
    // The Enter and the first Escape are missing, as the list was open for both. The second Escape
    // met a closed list and got through.
    expect(heard.mock.calls.flat()).toEqual(['ArrowDown', 'x', 'Escape']);
  });
});

// Neither null nor “Rome” is among the choices, so nothing in the list is highlighted when it
// opens.
it.each([
  ['zq-combobox-one', null],
  ['zq-combobox-one', 'Rome'],
  ['zq-combobox-many', ['Rome']],
] as const)(
  '%s with the value %j closes by Enter when nothing else is chosen or typed',
  async (tag, value) => {
    const { field, input } = await showCombobox(tag, 'options="[[options]]" value="[[value]]"', { value });
    await userEvent.click(input);
    // All three show although “Rome” fits none of them: the text of the present value is no filter
    // until the user types.
    expect(getResults()).toHaveLength(3);
    await userEvent.keyboard('{Enter}');
    expect([getResults(), field.value]).toEqual([[], value]);
  },
);

// The first field gets its choices while the event before opening is still being handled. The
// second gets an empty list then, and the cities after the click.
it.each([
  ['zq-combobox-one', 'at once', CITIES],
  ['zq-combobox-many', 'later', []],
] as const)(
  '%s opens once it has the choices that the page gives %s when asked for them',
  async (tag, _, given) => {
    const options = ko.observable<readonly object[]>([]);
    const load = vi.fn(() => options(given));
    const attributes = 'options="[[options]]" on-zq-before-expand="[[load]]"';
    const { input } = await showCombobox(tag, attributes, { options, load });
    await userEvent.click(input);
    options(CITIES);
    await vi.waitFor(() => expect(getResults()).toHaveLength(3));
    // Choices that arrive late open the list without asking the page a second time.
    expect(load).toHaveBeenCalledOnce();
    await userEvent.keyboard('{Escape}');
    // Escape has ended the wish to open. Emptying and filling the choices again must not bring the
    // list back.
    options([]);
    await whenReady();
    options(CITIES);
    await whenReady();
    expect(getResults()).toEqual([]);
  },
);

it('opens a very long list at what is chosen, and goes round it by key', async () => {
  const options = Array.from({ length: 10_000 }, (_, value) => ({ value, label: `Press ${value}` }));
  const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]" value="[[5000]]"', {
    options,
  });
  await userEvent.click(input);
  expect(getHighlighted()).toBe('Press 5000');
  // Rendering is limited to a part of the list, or 10,000 entries would slow down each opening.
  expect(document.querySelectorAll('.zq-listbox-result').length).toBeLessThan(300);
  const list = document.querySelector('.zq-listbox-results')!;
  list.scrollTop = 0;
  // With fewer than 300 entries in the document, the top of what is rendered need not be the start
  // of the list. The position has to leave 0 by itself, or the user could not scroll further up.
  await vi.waitFor(() => expect(list.scrollTop).toBeGreaterThan(0));
  await userEvent.keyboard('{Escape}');
  field.value = 0;
  // ArrowDown merely opens the list, at the chosen 0. ArrowUp then goes from the first entry round
  // to the last, 9999.
  await userEvent.keyboard('{ArrowDown}{ArrowUp}');
  expect(getHighlighted()).toBe('Press 9999');
  await userEvent.keyboard('{ArrowDown}');
  expect(getHighlighted()).toBe('Press 0');
});

it('stays closed when the user has left and come back before it gets the choices that they asked for', async () => {
  const options = ko.observable<readonly object[]>([]);
  const { input } = await showCombobox('zq-combobox-one', 'options="[[options]]"', { options });
  await userEvent.click(input);
  // Leaving the field ends the request to open that the click has made. Getting the focus back
  // does not renew it.
  input.blur();
  input.focus();
  options(CITIES);
  await whenReady();
  expect(getResults()).toEqual([]);
});

it('offers only what fits the typed text once it gets the choices that the user has asked for', async () => {
  const options = ko.observable<readonly object[]>([]);
  const { input } = await showCombobox('zq-combobox-one', 'options="[[options]]"', { options });
  // There is nothing to offer yet, so both the text and the wish to open have to be kept until the
  // choices come. Then “be” leaves out Oslo.
  await userEvent.type(input, 'be{ArrowDown}');
  options(CITIES);
  await whenReady();
  expect(getResults()).toEqual(['Berlin', 'Bern']);
});

it('keeps in sight what the user is at in a long list, and the page’s own button above it', async () => {
  const options = Array.from({ length: 1000 }, (_, value) => ({ value, label: `Press ${value}` }));
  const header = '<div class="zq-listbox-header"><ul><li><button>New</button></li></ul></div>';
  const attributes = 'options="[[options]]" value="[[500]]"';
  const { input } = await showCombobox('zq-combobox-one', attributes, { options }, header);
  // Tells for the highlighted entry and for the button whether they lie within the frame of the
  // list from top to bottom. One that is partly cut off counts as out of sight.
  const areInSight = () => {
    const frame = document.getElementById('zq-listbox-drop')!.getBoundingClientRect();
    return ['.zq-hover', 'button'].map((part) => {
      const { top, bottom } = document.querySelector(`#zq-listbox-drop ${part}`)!.getBoundingClientRect();
      return top >= frame.top && bottom <= frame.bottom;
    });
  };
  await userEvent.click(input);
  expect([getHighlighted(), ...areInSight()]).toEqual(['Press 500', true, true]);
  // Twenty steps lead from 500 to 520, far enough to make the list scroll. The button above must
  // not scroll away with the entries.
  await userEvent.keyboard('{ArrowDown}'.repeat(20));
  expect([getHighlighted(), ...areInSight()]).toEqual(['Press 520', true, true]);
  expect(document.querySelectorAll('.zq-listbox-result').length).toBeLessThan(300);
});

it('keeps the place of the user when the choices change', async () => {
  const options = ko.observable(
    Array.from({ length: 100 }, (_, value) => ({ value, label: `Press ${value}` })),
  );
  const { input } = await showCombobox('zq-combobox-one', 'options="[[options]]"', { options });
  await userEvent.click(input);
  // Presses the key 40 times before letting it go, which takes the highlight far enough down for
  // the list to scroll.
  await userEvent.keyboard('{ArrowDown>40/}');
  const list = document.querySelector('.zq-listbox-results')!;
  const getOffset = () => document.querySelector('.zq-hover')!.getBoundingClientRect().top;
  const [highlighted, offset] = [getHighlighted(), getOffset()];
  // The new first entry pushes the others down by one. The highlight must stay on the same entry,
  // and that entry at the same height on the screen.
  options([{ value: 100, label: 'Oven' }, ...options()]);
  await whenReady();
  expect([getHighlighted(), Math.round(getOffset() - offset)]).toEqual([highlighted, 0]);
  // The list has to be scrolled here, as it is the scroll position that makes up for the height of
  // the new entry.
  expect(list.scrollTop).toBeGreaterThan(0);
});

it('takes the choice that its user is at when the page loads the elements of its choices anew', async () => {
  const cities = ko.observable(CITIES);
  const content = `<zq-bind-for-each data="[[cities]]"><template>
      <zq-option value="[[$current.data.value]]"><zq-bind-text value="[[$current.data.label]]"></zq-bind-text></zq-option>
    </template></zq-bind-for-each>`;
  const { field, input } = await showCombobox('zq-combobox-one', '', { cities }, content);
  await userEvent.type(input, 'berl');
  await whenReady();
  await userEvent.keyboard('{ArrowDown}');
  // Equal copies are still new objects, so the page makes the elements of the options anew. The
  // highlight has to be found again by what the choice is, not by its old element.
  cities(CITIES.map((city) => ({ ...city })));
  await whenReady();
  // Were the highlight lost, Enter would take the typed “berl” as a text.
  await userEvent.keyboard('{Enter}');
  expect(field.value).toBe(1);
});

it('goes through what the page has put above the choices', async () => {
  const add = vi.fn();
  const header = `<div class="zq-listbox-header"><ul><li id="add"><button on-click="[[add]]">New</button></li>
    <li id="all"><a href="#">All</a></li></ul></div>`;
  const { input } = await showCombobox('zq-combobox-one', 'options="[[options]]"', { add }, header);
  await userEvent.click(input);
  const path = [];
  // Nothing is highlighted at first, so ArrowUp starts at the last city. ArrowDown goes round to
  // the header, through “New” and “All”, and on to Berlin; two steps up lead back to “New”.
  for (const key of ['ArrowUp', 'ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowUp']) {
    await userEvent.keyboard(`{${key}}`);
    // The focus stays in the input all the while. The entry that the user is at is known by the id
    // in this attribute.
    const active = document.getElementById(input.getAttribute('aria-activedescendant')!);
    path.push(active?.textContent);
  }
  expect(path).toEqual(['Oslo', 'New', 'All', 'Berlin', 'All', 'New']);
  // At an entry of the header, Enter presses its button and chooses nothing.
  await userEvent.keyboard('{Enter}');
  expect(add).toHaveBeenCalledOnce();
});

it('shows choices as the page does, and texts never as markup', async () => {
  // Covers three ways for a renderer to answer: a string to insert, an element to insert, or null
  // after it has written into the parent itself.
  const optionRenderer = ({ data, parentElement }: { data: unknown; parentElement: HTMLElement }) => {
    const { value, label } = data as (typeof CITIES)[number];
    if (value === 1) return { insert: `<b>${label}</b>` };
    if (value === 2) return { insert: Object.assign(document.createElement('b'), { textContent: label }) };
    parentElement.textContent = `${label}!`;
    return null;
  };
  const attributes = 'options="[[options]]" option-renderer="[[optionRenderer]]"';
  const { input } = await showCombobox('zq-combobox-one', attributes, { optionRenderer });
  await userEvent.click(input);
  // The string shows with its tags, as text, while the element goes in as it is.
  expect(getResults()).toEqual(['<b>Berlin</b>', 'Bern', 'Oslo!']);
  // A lone bracket is an error in a regular expression. The field has to treat it as plain text
  // that fits nothing, and say so.
  await userEvent.keyboard('(');
  await whenReady();
  expect(document.querySelector('.zq-listbox-filter-message-text')!.textContent).toBe('No matches found');
});

it('goes with the page that holds it', async () => {
  const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]"');
  await userEvent.click(input);
  field.remove();
  // The list lives outside the field, so removing the field does not take it along by itself.
  await vi.waitFor(() => expect(document.getElementById('zq-listbox-drop')).toBeNull());
});

it('chooses by value, one after the other, whatever takes longer', async () => {
  const { field } = await showCombobox('zq-combobox-many', 'options="[[options]]"');
  // The second call starts before the first has ended. Its value still has to come last, and
  // neither call may overwrite what the other adds.
  const answers = await Promise.all([field._selectItemByValue([2, 'Rome']), field._selectItemByValue(1)]);
  expect([answers, field.value]).toEqual([
    [true, true],
    [2, 'Rome', 1],
  ]);
});

describe('a combobox for several choices', () => {
  it('takes choices and texts in their order, and gives them back by key and by pointer', async () => {
    // The outer two brackets mark the expression, the innermost pair is the list with the value 3.
    const { field, input } = await showCombobox('zq-combobox-many', 'options="[[options]]" value="[[[3]]]"');
    const getChips = () =>
      [...field.querySelectorAll('.zq-chip-label')].map(({ textContent }) => textContent);
    await userEvent.click(input);
    // What is chosen shows as a chip and is no longer offered in the list.
    expect([getChips(), getResults()]).toEqual([['Oslo'], ['Berlin', 'Bern']]);
    expect(document.getElementById(input.getAttribute('aria-describedby')!)!.textContent).toBe('Oslo');
    await userEvent.keyboard('{ArrowDown}{Enter}');
    await userEvent.keyboard('Rome');
    // The text counts in rawValue as it is typed, but becomes a value and a chip only when Tab
    // takes it below.
    expect(field.rawValue).toEqual(['Oslo', 'Berlin', 'Rome']);
    await userEvent.tab();
    expect([field.value, getChips(), input.value]).toEqual([[3, 1, 'Rome'], ['Oslo', 'Berlin', 'Rome'], '']);
    expect(field.valueOptions?.map(({ label }) => label)).toEqual(['Oslo', 'Berlin', 'Rome']);

    // The first button in the field belongs to the first chip, Oslo, so 3 goes and the order of
    // the rest stays.
    await userEvent.click(field.querySelector<HTMLElement>('[role="button"]')!);
    expect(field.value).toEqual([1, 'Rome']);
    input.focus();
    // In the empty input the first Backspace just marks the last chip and describes it. It takes
    // the second to let go of it, so one press too many while deleting text costs no choice.
    await userEvent.keyboard('{Backspace}');
    expect(field.querySelector('.zq-combobox-description')!.textContent).toContain('Rome');
    await userEvent.keyboard('{Backspace}');
    expect(field.querySelector('.zq-combobox-description')!.textContent).toBe('Rome, Not selected');
    expect(field.value).toEqual([1]);
    field.readonly = true;
    input.blur();
    // A field that can only be read still passes the focus on to its input.
    field.focus();
    expect(document.activeElement).toBe(input);
  });

  it('knows a choice by its name in any capitals, and by just these first', async () => {
    const options = [...CITIES, { value: 4, label: 'OSLO' }];
    const attributes = 'options="[[options]]" value="[[[1]]]"';
    const { field, input } = await showCombobox('zq-combobox-many', attributes, { options });
    // 1 is chosen already, so “berlin” adds nothing. “OSLO” is exactly the name of 4. “oslo” is
    // nobody’s exact name, and in capitals the first to fit is “Oslo”, 3.
    await userEvent.type(input, 'berlin{Enter}OSLO{Enter}oslo{Enter}');
    expect(field.value).toEqual([1, 4, 3]);
  });

  it('knows a choice by its name without the spaces around it, unless another is called just that', async () => {
    // The values are the positions in the list, from “Eve ” as 0 to the two spaces as 4.
    const options = ['Eve ', 'Eve', 'bob', 'Bob ', '  '].map((label, value) => ({ value, label }));
    const { field, input } = await showCombobox('zq-combobox-many', 'options="[[options]]"', { options });
    // “Bob” is “Bob ” without its space, 3, which goes before “bob” in other capitals. “eve” fits
    // “Eve”, 1, in capitals before any spaces are cut off. The last Enter meets an emptied input,
    // which must not stand for the name made of spaces.
    await userEvent.type(input, 'Bob{Enter}eve{Enter}x{Backspace}{Enter}');
    expect(field.value).toEqual([3, 1]);
  });

  it('lets go of the chip that is pressed, and neither of the focus nor of what is being typed', async () => {
    const { field, input } = await showCombobox(
      'zq-combobox-many',
      'options="[[options]]" value="[[[3, 1]]]"',
    );
    await userEvent.type(input, 'Rome');
    // The press must not move the focus to the chip, as leaving the input would take “Rome” as a
    // choice before it is finished.
    await userEvent.click(field.querySelector<HTMLElement>('.zq-chip [role="button"]')!);
    expect([field.value, input.value, document.activeElement]).toEqual([[1], 'Rome', input]);
    await userEvent.keyboard('{Enter}');
    await whenReady();
    expect([field.value, input.value]).toEqual([[1, 'Rome'], '']);
  });

  it('keeps its choices below the field, also when that needs another line to write in', async () => {
    const { field } = await showCombobox('zq-combobox-many', 'options="[[options]]" value="[[[3]]]"');
    await userEvent.click(field.querySelector('.zq-combobox-arrow')!);
    const frame = field.querySelector<HTMLElement>('.zq-text-field-container')!;
    // Stands in for a field that grows by another line. The open list has to move down with its
    // lower edge.
    frame.style.height = '200px';
    const list = document.getElementById('zq-listbox-drop')!;
    await vi.waitFor(() =>
      expect(list.getBoundingClientRect().top).toBeGreaterThan(frame.getBoundingClientRect().bottom),
    );
  });

  it('closes when all rows of a data provider are chosen, however many there are', async () => {
    const rows = Array.from({ length: 60 }, (_, id) => ({ id, label: `Press ${id}` }));
    const options = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    // Leaves out the last row alone. Rows are read 25 at a time, so the first two blocks hold
    // nothing but chosen ones, and the list has to read on to the third to find “Press 59”.
    const values = rows.slice(0, -1).map(({ id }) => id);
    const attributes = 'options="[[options]]" value="[[values]]"';
    const { field, input } = await showCombobox('zq-combobox-many', attributes, { options, values });
    await userEvent.click(input);
    await whenReady();
    expect(getResults()).toEqual(['Press 59']);
    // The last ArrowDown asks for the list again, now with all 60 rows chosen. It must end up
    // closed, not open and empty.
    await userEvent.keyboard('{ArrowDown}{Enter}{ArrowDown}');
    await whenReady();
    expect([field.value?.length, document.getElementById('zq-listbox-drop')]).toEqual([60, null]);
  });

  it('shows its placeholder also while it is disabled', async () => {
    const { input } = await showCombobox('zq-combobox-many', 'placeholder="Cities" disabled');
    expect([input.placeholder, input.checkVisibility()]).toEqual(['Cities', true]);
  });

  it('closes when there is nothing left to choose', async () => {
    const { input } = await showCombobox('zq-combobox-many', 'options="[[options]]" value="[[[1, 2]]]"');
    // With 1 and 2 chosen, Oslo is all that is left to offer, and taking it leaves nothing to open
    // for.
    await userEvent.click(input);
    expect(getResults()).toEqual(['Oslo']);
    await userEvent.keyboard('{ArrowDown}{Enter}');
    await userEvent.keyboard('{ArrowDown}');
    await whenReady();
    expect(getResults()).toEqual([]);
  });

  it('lets a click reach what stands below, though the line of its input goes', async () => {
    // So long a text fills the width of the field, which leaves the input a line of its own while
    // it has the focus.
    const values = ['A choice as wide as the field, whatever that is. '.repeat(9)];
    const { field, input } = await showCombobox('zq-combobox-many', 'value="[[values]]"', { values });
    const button = document.createElement('button');
    const onClick = vi.fn();
    button.addEventListener('click', onClick);
    field.after(button);
    input.focus();
    const height = field.offsetHeight;
    // The press takes the focus from the field, which then gets lower and lets the button move up.
    // If that happened before the release, the pointer would no longer be on the button and there
    // would be no click.
    await userEvent.click(button);
    expect(onClick).toHaveBeenCalledOnce();
    await expect.poll(() => field.offsetHeight).toBeLessThan(height);
  });
});

it('keeps what is being typed when the row of the former choice goes', async () => {
  const rows = ko.observableArray([...CITIES]);
  const options = new ArrayDataProvider(rows, { keyAttributes: 'value' });
  const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]" value="[[3]]"', {
    options,
  });
  await userEvent.fill(input, 'Rome');
  rows.remove(CITIES[2]);
  await whenReady();
  // The value goes with its row, but the text belongs to the user, who is still typing.
  expect([field.value, input.value]).toEqual([null, 'Rome']);
  await userEvent.keyboard('{Enter}');
  await whenReady();
  expect(field.value).toBe('Rome');
});

// Each row holds the text that stays, what the page does, the value after Enter, and the act
// itself. An equal list changes nothing and keeps “We”; another list or a reset drops it.
it.each<[string, string, unknown[], (field: HTMLElementTagNameMap['zq-combobox-many']) => void]>([
  ['We', 'gives the same list again', [1, 'Weld'], (field) => field.setProperty('value', field.value)],
  ['We', 'gives an equal list', [1, 'Weld'], (field) => field.setProperty('value', [1])],
  ['', 'gives another list', [2, 'ld'], (field) => field.setProperty('value', [2])],
  ['', 'resets the field', [1, 'ld'], (field) => field.reset()],
])('keeps "%s" of what is being typed when the page %s', async (text, _, value, act) => {
  const { field, input } = await showCombobox('zq-combobox-many', 'options="[[options]]" value="[[[1]]]"');
  await userEvent.type(input, 'We');
  act(field);
  await whenReady();
  expect(input.value).toBe(text);
  // Completes “We” to “Weld” where that was kept, and stands alone as “ld” where it was not.
  await userEvent.keyboard('ld{Enter}');
  expect([field.value, input.value]).toEqual([value, '']);
});

it('learns from its list how a value reads that could not be asked for', async () => {
  const warn = vi.spyOn(Logger, 'warn').mockImplementation(() => {});
  const options = new ArrayDataProvider(CITIES, { keyAttributes: 'value' });
  // Only the request by key fails. Reading the rows for the list still works.
  vi.spyOn(options, 'fetchByKeys').mockRejectedValue(new Error('offline'));
  const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]" value="[[3]]"', {
    options,
  });
  // Without a name for it, the field shows the value itself.
  expect([input.value, warn.mock.calls.length]).toEqual(['3', 1]);
  await userEvent.click(input);
  await whenReady();
  // The rows of the list hold the name of 3, so the input and the option are put right without
  // another choice.
  expect([input.value, field.valueOption?.label]).toEqual(['Oslo', 'Oslo']);
});

it('reaches all rows of a provider that gives fewer than it is asked for', async () => {
  const rows = Array.from({ length: 60 }, (_, id) => ({ id, label: `Press ${id}` }));
  const options = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  // Taken before the spy replaces it; read from the object later, it would be the mock, which
  // would then call itself.
  const { fetchFirst } = options;
  // The field wants 25 rows and gets 20, so it has to read a second block before it stops at 40.
  // The last 20 come when the user scrolls on.
  vi.spyOn(options, 'fetchFirst').mockImplementation((parameters) =>
    fetchFirst.call(options, { ...parameters, size: 20 }),
  );
  const { input } = await showCombobox('zq-combobox-one', 'options="[[options]]"', { options });
  await userEvent.click(input);
  await whenReady();
  // The browser limits the position to the end of the list, which is where more rows are asked
  // for.
  document.querySelector('.zq-listbox-results')!.scrollTop = 1e6;
  await vi.waitFor(() => expect(getResults()).toHaveLength(60));
});

it('lets a binding show and hide what stands at its end', async () => {
  const isShown = ko.observable(false);
  const end = `<zq-bind-if test="[[isShown]]"><button slot="end">Clear</button></zq-bind-if>`;
  const { field } = await showCombobox('zq-combobox-one', 'options="[[options]]"', { isShown }, end);
  const findButton = () => field.querySelector('.zq-text-field-end > button')?.textContent;
  expect(findButton()).toBeUndefined();
  isShown(true);
  // Nothing waits here: the button has to be in its place as soon as the observable changes.
  expect(findButton()).toBe('Clear');
  // A click on what the page has put there belongs to the page and must not open the list.
  await userEvent.click(field.querySelector('button')!);
  await whenReady();
  expect(getResults()).toEqual([]);
  isShown(false);
  expect(findButton()).toBeUndefined();
});

it('ends the bindings of choices that no longer show', async () => {
  const unit = ko.observable('!');
  // The text of each choice reads unit, so every choice that is rendered with this template
  // subscribes to it.
  const template = `<script type="text/html" id="choice"><!-- ko text: label + $root.unit() --><!-- /ko --></script>`;
  await bind(
    `${template}<input data-bind="zqComponent: { component: 'zqCombobox', options: options, optionTemplate: 'choice' }">`,
    { options: CITIES, unit },
  );
  const input = document.querySelector('input')!;
  for (const text of ['be', 'ber', 'os']) {
    await userEvent.fill(input, text);
    await whenReady();
  }
  // One subscription is left, that of Oslo. Those of Berlin and Bern would pile up with each
  // search if their bindings outlived them.
  expect([getResults(), unit.getSubscriptionsCount()]).toEqual([['Oslo!'], 1]);
});

it('takes its choices from the markup, in groups, and follows what the page changes there', async () => {
  const halls = ko.observableArray([{ id: 1, name: 'Hall <1>' }]);
  const content = `<zq-optgroup label="North"><zq-bind-for-each data="[[halls]]"><template>
      <zq-option value="[[$current.data.id]]"><b>!</b> <zq-bind-text value="[[$current.data.name]]"></zq-bind-text></zq-option>
    </template></zq-bind-for-each></zq-optgroup>
    <zq-option value="9" disabled>Yard</zq-option>`;
  const { field, input } = await showCombobox('zq-combobox-one', 'value="[[2]]"', { halls }, content);
  // No option has the value 2 yet, so the input shows the value itself until one appears.
  expect(input.value).toBe('2');
  // The page changes nothing but its markup here. The field has to notice that by itself and look
  // up the name of its value again.
  halls.push({ id: 2, name: 'Hall 2' });
  await vi.waitFor(() => expect(input.value).toBe('! Hall 2'));
  await userEvent.click(input);
  // The name of the hall keeps its angle brackets as text, and a disabled choice is listed like
  // the others.
  expect(getResults()).toEqual(['! Hall <1>', '! Hall 2', 'Yard']);
  // An entry in a group is labelled by two elements: first the name of the group, then its own
  // text. The ids are resolved in that order.
  const names = [...document.querySelectorAll('.zq-listbox-result-sub [role="option"]')].map((option) =>
    option
      .getAttribute('aria-labelledby')!
      .split(' ')
      .map((id) => document.getElementById(id)!.textContent),
  );
  expect(names).toEqual([
    ['North', '! Hall <1>'],
    ['North', '! Hall 2'],
  ]);
  // The click on the disabled Yard must leave the value at 2.
  await userEvent.click(document.querySelector<HTMLElement>('#zq-listbox-drop .zq-disabled')!);
  expect(field.value).toBe(2);
});
