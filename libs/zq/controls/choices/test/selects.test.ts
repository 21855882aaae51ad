/*
 * Drives the select fields in a browser page and checks what users, screen readers and the bound
 * view model get from them. show binds one field, with CITIES as its options unless the view model
 * brings its own, and hands back the field and its combobox element. Tests then press keys, click
 * or change observables, wait where the field has to catch up, and read its value, its shown text
 * and the rows of the list. The later ones turn to fields for several values, to option elements
 * in the markup and to the platform's own control.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqdialog';
import 'zqs/zqselectcombobox';
import { bind, setPreference, whenReady } from '../../../test/page';
import { CITIES, getResults } from './cities';

const MANY = Array.from({ length: 30 }, (_, i) => ({ value: i, label: `Row ${i}` }));

async function show<T extends 'zq-select-one' | 'zq-select-many'>(
  tag: T,
  attributes: string,
  viewModel: object = {},
) {
  await bind(`<${tag} options="[[options]]" ${attributes}></${tag}>`, { options: CITIES, ...viewModel });
  const field = document.querySelector(tag)!;
  return { field, focus: field.querySelector<HTMLElement>('[role="combobox"]')! };
}

describe('a select for one choice', () => {
  it('is worked by keys alone, and finds a choice by its first letters', async () => {
    const { field, focus } = await show('zq-select-one', 'placeholder="City"');
    expect(focus.textContent).toBe('City');
    focus.focus();
    // Space opens the whole list, Escape closes it, and letters typed into the closed field open
    // it filtered. Berlin is current among the two rows left, so one ArrowDown leads to Bern,
    // whose value is 2.
    await userEvent.keyboard(' ');
    expect(getResults()).toHaveLength(3);
    await userEvent.keyboard('{Escape}be');
    await vi.waitFor(() => expect(getResults()).toEqual(['Berlin', 'Bern']));
    await userEvent.keyboard('{ArrowDown}{Enter}');
    expect([field.value, field.rawValue, focus.textContent]).toEqual([2, 'Bern', 'Bern']);
    expect([document.activeElement, getResults()]).toEqual([focus, []]);
  });

  it('lets screen readers say from the first letter on which choice Enter takes', async () => {
    const { field, focus } = await show('zq-select-one', '');
    // The current choice is read from the element that has the focus. Typing moves the focus from
    // the field into the search box, so the field itself must not carry the attribute then. null
    // means that nothing is current.
    const getCurrent = () => {
      const id = document.activeElement?.getAttribute('aria-activedescendant');
      return id && document.getElementById(id)?.textContent;
    };
    focus.focus();
    await userEvent.keyboard('o');
    expect([getCurrent(), focus.hasAttribute('aria-activedescendant')]).toEqual(['Oslo', false]);
    await userEvent.keyboard('{Backspace}b');
    await whenReady();
    expect(getCurrent()).toBe('Berlin');
    await userEvent.keyboard('{Enter}');
    expect([field.value, getCurrent()]).toEqual([1, null]);
  });

  it('gives what it marks a ground of its own in high contrast, where the letters have their own colour', async () => {
    await setPreference('forced-colors', 'active');
    const { focus } = await show('zq-select-one', '');
    focus.focus();
    await userEvent.keyboard('be');
    await whenReady();
    // What can be seen through is "rgba".
    expect(getComputedStyle(document.querySelector('mark')!).backgroundColor).toMatch(/^rgb\(/);
  });

  it('is called what its label says', async () => {
    const { field, focus } = await show('zq-select-one', 'label-hint="City"');
    const find = () => page.getByRole('combobox', { name: 'City' }).elements();
    expect(find()).toEqual([focus]);
    field.labelEdge = 'none';
    await whenReady();
    expect(find()).toEqual([focus]);
  });

  // The name has to survive a changed attribute, a new id and a switch to the other render mode.
  // Once the attribute is empty, nothing inside the field may refer to a label by id.
  it.each(['torvik', 'native'])('is called what the page calls it, as a %s one', async (mode) => {
    const { field } = await show('zq-select-one', `aria-label="City" render-mode="${mode}"`);
    const find = (name: string) => page.getByRole('combobox', { name, exact: true }).elements();
    expect(find('City')).toHaveLength(1);
    field.setAttribute('aria-label', 'Stadt');
    field.id = 'city';
    expect(find('Stadt')).toHaveLength(1);
    field.renderMode = mode === 'native' ? 'torvik' : 'native';
    field.refresh();
    expect(find('Stadt')).toHaveLength(1);
    field.setAttribute('aria-label', '');
    expect(field.querySelector('[aria-labelledby]')).toBeNull();
  });

  it('keeps its placeholder while the user is in its search box, and no longer', async () => {
    const { focus } = await show('zq-select-one', 'label-hint="Row" placeholder="Choose a row"', {
      options: MANY,
    });
    await userEvent.click(focus);
    await vi.waitFor(() => expect(document.activeElement?.matches('.zq-listbox-input')).toBe(true));
    expect(focus.textContent).toBe('Choose a row');
    (document.activeElement as HTMLElement).blur();
    expect(focus.textContent).toBe('');
  });

  it('keeps its choice when a letter is typed and taken back before the choices come, with less motion', async () => {
    await setPreference('prefers-reduced-motion', 'reduce');
    // Requests for the label of a value are answered at once, while those for the list wait until
    // the test calls this. The letter is thus typed and taken back while the list has no choices,
    // and 3 has to stay.
    let answer = (_: object[]) => {};
    const options = ({ value }: { value?: unknown }) =>
      value ? CITIES : new Promise<object[]>((resolve) => (answer = resolve));
    const { field, focus } = await show('zq-select-one', 'value="[[3]]"', { options });
    await userEvent.click(focus);
    await userEvent.keyboard('o{Backspace}');
    answer(CITIES);
    expect(field.value).toBe(3);
  });

  it('opens before there are choices, so that the page can load them, and begins at what is chosen', async () => {
    const options = ko.observableArray<object>();
    const load = vi.fn();
    const { field, focus } = await show('zq-select-one', 'value="{{city}}" on-zq-before-expand="[[load]]"', {
      options,
      load,
      city: ko.observable(1),
    });
    await userEvent.click(focus);
    expect(load).toHaveBeenCalledOnce();
    // The list is open but empty here, and filling the observable must fill it in place without
    // touching the value. Movement starts at the chosen Berlin, so one ArrowDown and Enter give 2.
    expect(document.querySelector('.zq-listbox-filter-message-text')!.textContent).toBe('No matches found');
    options(CITIES);
    await vi.waitFor(() => expect(getResults()).toHaveLength(3));
    expect([field.value, focus.textContent]).toEqual([1, 'Berlin']);
    await userEvent.keyboard('{ArrowDown}{Enter}');
    expect(field.value).toBe(2);
  });

  it('takes what the user is at when the page has emptied the open list and filled it again', async () => {
    const options = ko.observableArray(CITIES);
    const { field, focus } = await show('zq-select-one', 'value="[[1]]"', { options });
    await userEvent.click(focus);
    await userEvent.keyboard('{ArrowDown}{ArrowDown}');
    // Two steps from Berlin have led to Oslo. Waiting after each change makes the field go through
    // the empty list; without it, both updates might reach it as one. Enter must still take Oslo,
    // value 3.
    for (const choices of [[], [...CITIES]]) {
      options(choices);
      await whenReady();
    }
    await userEvent.keyboard('{Enter}');
    expect(field.value).toBe(3);
  });

  it('finds what is typed into the open list, too', async () => {
    const { focus } = await show('zq-select-one', '');
    await userEvent.click(focus);
    await userEvent.keyboard('o');
    await vi.waitFor(() => expect(getResults()).toEqual(['Oslo']));
  });

  it('lets the user take an optional choice back, by its placeholder or by key', async () => {
    const { field, focus } = await show('zq-select-one', 'placeholder="City" value="[[3]]"');
    await userEvent.click(focus);
    await userEvent.click(document.querySelector<HTMLElement>('.zq-listbox-placeholder')!);
    expect([field.value, field.valueOption, focus.textContent]).toEqual([
      null,
      { value: null, label: '' },
      'City',
    ]);
    await userEvent.click(focus);
    expect(getResults()).toEqual(['Berlin', 'Bern', 'Oslo']);
    await userEvent.keyboard('{ArrowDown}{Enter}{Delete}');
    expect(field.value).toBeNull();
    // Up to here the choice is optional and goes back to null by a click on the placeholder or by
    // Delete. A required field keeps its 1 when Delete is pressed.
    field.required = true;
    field.value = 1;
    await userEvent.keyboard('{Delete}{ArrowDown}');
    expect([field.value, getResults()[0]]).toEqual([1, 'Berlin']);
  });

  it('offers to search among many choices, where the focus goes then', async () => {
    const { focus } = await show('zq-select-one', 'value="[[20]]"', { options: MANY });
    // With 30 rows, a click moves the focus into the search box while Row 20, the field's value,
    // is marked in the list. The second click closes the list and has to bring the focus back.
    await userEvent.click(focus);
    const search = document.activeElement as HTMLInputElement;
    expect([search.ariaLabel, document.querySelector('.zq-hover')?.textContent]).toEqual([
      'Search',
      'Row 20',
    ]);
    await userEvent.click(focus);
    expect([document.activeElement, getResults()]).toEqual([focus, []]);
  });

  it('leads from its search box to the start of a dialog when it is the last field there', async () => {
    const content = '<input id="first"><zq-select-one options="[[options]]"></zq-select-one>';
    await bind(`<zq-dialog cancel-behavior="escape">${content}</zq-dialog>`, { options: CITIES });
    const dialog = document.querySelector('zq-dialog')!;
    dialog.open();
    await whenReady();
    dialog.querySelector<HTMLElement>('[role="combobox"]')!.focus();
    // The letter moves the focus into the search box. Tab must go on from the field's place in the
    // dialog, and as no field follows there, it comes round to the first input.
    await userEvent.keyboard('o{Tab}');
    expect(document.activeElement?.id).toBe('first');
  });

  it('leaves a value that it doesn’t offer, once it offers any', async () => {
    const options = ko.observable<object[]>([]);
    const { field, focus } = await show('zq-select-one', 'value="[[2]]"', { options });
    options(CITIES);
    await whenReady();
    expect(focus.textContent).toBe('Bern');
    // A value that isn't offered is put aside: value still reads 2, and 9 takes effect when Rome
    // arrives. valueOption brings its own label, so 7 is accepted without being among the options.
    field.value = 9;
    expect([field.value, focus.textContent]).toEqual([2, 'Bern']);
    options([...CITIES, { value: 9, label: 'Rome' }]);
    await whenReady();
    expect([field.value, focus.textContent]).toEqual([9, 'Rome']);
    field.valueOption = { value: 7, label: 'Kyiv' };
    expect([field.value, focus.textContent]).toEqual([7, 'Kyiv']);
  });

  it('takes the choice that it still shows for a record whose value it doesn’t offer', async () => {
    const value = ko.observable(2);
    const { field, focus } = await show('zq-select-one', 'value="{{value}}"', { value });
    value(9);
    await whenReady();
    // Validation must not write the shown 2 over the record's 9. The user's own choice does, even
    // though picking Bern changes nothing in what the field shows.
    await field.validate();
    expect([value(), focus.textContent]).toEqual([9, 'Bern']);
    focus.focus();
    await userEvent.keyboard('{ArrowDown}{Enter}');
    expect([value(), focus.textContent]).toEqual([2, 'Bern']);
  });
});

it('lets several be chosen, and never takes what was looked for as one of them', async () => {
  const { field, focus } = await show('zq-select-many', 'placeholder="Cities" value="[[[]]]"');
  expect(field.querySelector('li.zq-select-default')!.textContent).toBe('Cities');
  focus.focus();
  await userEvent.keyboard('os');
  await vi.waitFor(() => expect(getResults()).toEqual(['Oslo']));
  // Oslo has been found but not chosen, so validation must leave the value empty. Enter then adds
  // 3, and the placeholder item goes.
  expect(await field.validate()).toBe('valid');
  expect(field.value).toEqual([]);
  await userEvent.keyboard('{Enter}');
  expect([field.value, field.querySelector('.zq-select-default')]).toEqual([[3], null]);
});

it.each([
  ['zq-select-one', 'Enter'],
  ['zq-select-many', ' '],
] as const)('%s takes the choice to which the pointer has led, by key %j', async (tag, key) => {
  const { field, focus } = await show(tag, '');
  await userEvent.click(focus);
  await userEvent.hover(document.querySelectorAll('#zq-listbox-drop [role="option"]')[1]);
  await userEvent.keyboard(`{${key}}`);
  expect([field.value].flat()).toEqual([2]);
});

it.each(['zq-select-many', 'zq-combobox-many'] as const)(
  '%s forgets which chip Backspace was about to take when the field is pressed',
  async (tag) => {
    await bind(`<${tag} options="[[options]]" value="[[[1, 2]]]"></${tag}>`, { options: CITIES });
    const field = document.querySelector(tag)!;
    field.focus();
    // The first Backspace only marks the last chip, and a second would take it. The press on the
    // arrow drops the mark, so the next Backspace marks 2 again and leaves [1, 2]; one more gives
    // [1].
    await userEvent.keyboard('{Backspace}');
    await userEvent.click(field.querySelector<HTMLElement>('[class$="-arrow"]')!);
    await userEvent.keyboard('{Backspace}');
    expect(field.value).toEqual([1, 2]);
    await userEvent.keyboard('{Backspace}');
    expect(field.value).toEqual([1]);
  },
);

it('follows what its options and groups are bound to', async () => {
  const viewModel = { name: ko.observable('North'), isClosed: ko.observable(true) };
  const options = `<zq-option value="1" disabled="[[isClosed]]">Hall 1</zq-option><zq-option value="2">Hall 2</zq-option>`;
  await bind(
    `<zq-select-one><zq-optgroup label="[[name]]">${options}</zq-optgroup></zq-select-one>`,
    viewModel,
  );
  const field = document.querySelector('zq-select-one')!;
  await userEvent.click(field.querySelector('.zq-select-arrow')!);
  const getState = () => [
    document.querySelector('#zq-listbox-drop .zq-listbox-result-with-children > div')?.textContent,
    document.querySelector('#zq-listbox-drop .zq-disabled')?.textContent,
  ];
  expect(getState()).toEqual(['North', 'Hall 1']);
  // Both changes have to reach a list that is already open. undefined means that no disabled row
  // is left.
  viewModel.name('South');
  viewModel.isClosed(false);
  await vi.waitFor(() => expect(getState()).toEqual(['South', undefined]));
});

it('says that everything is chosen only while that is so', async () => {
  const options = Array.from({ length: 40 }, (_, value) => ({ value, label: `Row ${value}` }));
  // Rows 0 to 38 are chosen at first, and the list leaves chosen rows out, so it offers only Row
  // 39. Choosing that empties the list and brings the message; removing the first chip brings Row
  // 0 back, and the message has to go.
  const values = options.slice(0, -1).map(({ value }) => value);
  const { field } = await show('zq-select-many', 'value="[[values]]"', { options, values });
  const getMessage = () => document.querySelector('#zq-listbox-drop .zq-listbox-filter-message-text');
  await userEvent.click(field.querySelector('.zq-select-arrow')!);
  expect([getResults(), getMessage()]).toEqual([['Row 39'], null]);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await userEvent.keyboard(' ');
  expect([getResults(), getMessage()?.textContent]).toEqual([[], 'Everything is chosen']);
  await userEvent.click(field.querySelector<HTMLElement>('.zq-chip [role="button"]')!);
  expect([getResults(), getMessage()]).toEqual([['Row 0'], null]);
});

it('keeps its choices within reach when those in the field fill the window', async () => {
  const { field } = await show('zq-select-many', 'value="[[values]]"', {
    options: MANY,
    values: MANY.slice(1).map(({ value }) => value),
  });
  // So narrow a field has to stack its 29 chips and grows very tall. Row 0, the only one not
  // chosen, must still lie wholly inside the window and have a height.
  field.style.width = '6rem';
  await userEvent.click(field.querySelector('.zq-select-arrow')!);
  const { top, bottom } = document
    .querySelector('.zq-listbox-result:not(.zq-selected)')!
    .getBoundingClientRect();
  expect([top >= 0, bottom > top, bottom <= window.innerHeight]).toEqual([true, true, true]);
});

it('can be the platform’s own control, whose values keep their types', async () => {
  const city = ko.observable<unknown>();
  const { field } = await show('zq-select-one', 'render-mode="native" value="{{city}}"', { city });
  // The platform's select begins with its first option, so the undefined observable becomes 1.
  // Option elements hold strings, yet the number 3 has to come back, along with the choice it
  // belongs to.
  expect(city()).toBe(1);
  const select = field.querySelector<HTMLSelectElement>('.zq-select-select')!;
  await userEvent.selectOptions(select, 'Oslo');
  expect([city(), field.valueOption]).toEqual([3, CITIES[2]]);
  city(2);
  await whenReady();
  expect(select.selectedOptions[0].text).toBe('Bern');
});

it.each([
  ['zq-select-one', ['', 'Choose']],
  // Its label stands above all of it.
  ['zq-select-many', ['Choose', 'Choose']],
] as const)('shows no placeholder of a native %s where its label stands', async (tag, texts) => {
  const { field } = await show(tag, 'render-mode="native" label-hint="City" placeholder="Choose"');
  const select = field.querySelector<HTMLSelectElement>('.zq-select-select')!;
  // The first option carries the placeholder and is read before and after the focus arrives. In
  // the field for one choice it stays blank until then, because the label stands in its place.
  const before = select.options[0].text;
  select.focus();
  expect([before, select.options[0].text]).toEqual(texts);
});

it('takes the first choice of the platform’s own control only when its first ones come', async () => {
  const halls = ko.observableArray<string>([]);
  const hall = ko.observable<string | null>(null);
  await bind(
    `<zq-select-one render-mode="native" value="{{hall}}">
       <zq-bind-for-each data="[[halls]]"><template><zq-option value="[[$current.data]]">Hall</zq-option></template></zq-bind-for-each>
     </zq-select-one>`,
    { halls, hall },
  );
  // Going from no choices to the first ones picks north. After that, null is a value to keep:
  // neither further choices, nor an emptied and refilled list, nor a rebuild in the other mode may
  // replace it.
  halls(['north', 'south']);
  await whenReady();
  expect(hall()).toBe('north');
  hall(null);
  for (const choices of [['north', 'south', 'west'], [], ['east']]) {
    halls(choices);
    await whenReady();
    expect(hall()).toBeNull();
  }
  const field = document.querySelector('zq-select-one')!;
  for (const mode of ['torvik', 'native'] as const) {
    field.renderMode = mode;
    field.refresh();
    await whenReady();
    expect(hall()).toBeNull();
  }
});

it('keeps only the values that the platform’s own control offers, until it offers the others', async () => {
  const options = ko.observable<object[]>(CITIES);
  const { field } = await show('zq-select-many', 'render-mode="native" required', { options });
  // 9 isn't offered, so the value reads as empty and the required field is invalid. It is
  // remembered all the same: once Rome comes with 9, it is selected and the field becomes valid.
  field.value = [9];
  expect([field.value, field.valid]).toEqual([[], 'invalidHidden']);
  options([...CITIES, { value: 9, label: 'Rome' }]);
  await whenReady();
  expect([field.value, field.rawValue, field.valid]).toEqual([[9], ['Rome'], 'valid']);
});

it('takes a value that the page sets along with option elements for it', async () => {
  const halls = ko.observableArray<string>([]);
  const value = ko.observable(['north']);
  await bind(
    `<zq-select-many render-mode="native" value="{{value}}">
       <zq-bind-for-each data="[[halls]]"><template><zq-option value="[[$current.data]]">Hall</zq-option></template></zq-bind-for-each>
     </zq-select-many>`,
    { halls, value },
  );
  for (const choices of [['south', 'west'], ['east']]) {
    // The value is set before its options exist, with no wait between the two. The field must
    // neither drop it as unknown nor write an empty array back. In the second round none of the
    // former options stays.
    value(choices);
    halls(choices);
    await whenReady();
    expect([value(), document.querySelector('zq-select-many')!.value]).toEqual([choices, choices]);
  }
});

it('keeps the page’s value in the platform’s own control, also while that doesn’t know it', async () => {
  const city = ko.observable(2);
  const options = ko.observable<object[]>(CITIES);
  const { field } = await show('zq-select-one', 'render-mode="native" value="{{city}}"', { city, options });
  const select = field.querySelector<HTMLSelectElement>('.zq-select-select')!;
  const getState = () => [city(), select.selectedOptions[0]?.text, field.rawValue];
  expect(getState()).toEqual([2, 'Bern', 'Bern']);
  // Bern is taken away while its value is bound. The select then has nothing selected, hence
  // undefined and an empty rawValue, but city must stay 2 so that Bern returns with its option.
  options([CITIES[0]]);
  await whenReady();
  expect(getState()).toEqual([2, undefined, '']);
  options(CITIES);
  await whenReady();
  expect(getState()).toEqual([2, 'Bern', 'Bern']);
});
