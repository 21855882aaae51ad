/*
 * Checks what a navigation list does with a choice: selecting, telling the page, following links,
 * and being refused by it. The helper show binds the list to observables for selection and
 * expanded keys, so tests can act from either side, as user through clicks and keys or as page
 * through the observables, and compare both. Further tests cover groups that open in place, the
 * icon-only look, and the rule that icons and groups exclude each other.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { KeySetImpl, KeySetUtils } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqnavigationlist';
import { bind, whenReady } from '../../../test/page';

interface Place {
  id: number;
  name: string;
  href?: string;
  disabled?: boolean;
  children?: Place[];
}

/**
 * The keys start at 0 on purpose for these checks: 0 is a real key, and must not be mistaken for
 * no selection.
 */
const PLACES: Place[] = [
  { id: 0, name: 'Incidents' },
  { id: 1, name: 'Map', href: '#map' },
  { id: 2, name: 'Reports', disabled: true },
  { id: 3, name: 'Orders' },
];

/**
 * The template brings its own li, so the class for a disabled place sits on the item itself.
 * Places without a link get "#".
 */
const TEMPLATE = `<template slot="itemTemplate" data-zq-as="item"><li :class="[[{ 'zq-disabled': item.data.disabled }]]">
  <a :href="[[item.data.href || '#']]"><zq-bind-text value="[[item.data.name]]"></zq-bind-text></a></li></template>`;

async function show(places = PLACES, attributes = '') {
  const selection = ko.observable<unknown>(0);
  // A single place with children is enough to need a tree; flat places get the plain provider.
  const data = places.some(({ children }) => children)
    ? new ArrayTreeDataProvider(places, { keyAttributes: 'id' })
    : new ArrayDataProvider(places, { keyAttributes: 'id' });
  const expanded = ko.observable(new KeySetImpl<unknown>([]));
  const main = await bind(
    `<zq-navigation-list ${attributes} data="[[data]]" selection="{{selection}}" expanded="{{expanded}}">
      ${TEMPLATE}</zq-navigation-list><button>After</button>`,
    { data, selection, expanded },
  );
  const list = main.querySelector('zq-navigation-list')!;
  const getItem = (key: unknown) =>
    list.getNodeBySubId({ subId: 'zq-navigationlist-item', key }) as HTMLElement;
  // Reads what is rendered, so a test can compare it with the observable and find out when the two
  // differ.
  const getSelected = () =>
    [...list.querySelectorAll('[aria-selected="true"]')].map((item) => item.textContent?.trim());
  return { list, selection, expanded, getItem, getSelected };
}

it('takes another look also while it is out of the page', async () => {
  const { list } = await show();
  // Kept because a removed element has no parent to ask for.
  const parent = list.parentElement!;
  list.remove();
  await whenReady();
  list.setProperties({ display: 'icons' });
  parent.append(list);
  await whenReady();
  expect(list.classList.contains('zq-navigationlist-icon-only')).toBe(true);
});

describe('choosing a place', () => {
  it('selects it once, tells the page, and follows its link', async () => {
    const { list, selection, getItem, getSelected } = await show();
    const events: unknown[] = [];
    list.addEventListener('zqBeforeSelect', (event) => events.push(['before', event.detail.key]));
    // The item is read through a cast, as the declared type of the detail doesn't have it.
    list.addEventListener('selectionChanged', ({ detail }) =>
      events.push([
        'changed',
        detail.value,
        detail.updatedFrom,
        (detail as { item?: Element }).item?.localName,
      ]),
    );
    const { length } = history;
    await userEvent.click(getItem(3));
    // Choosing the selected place again must raise neither event, hence just one pair below.
    await userEvent.click(getItem(3));
    expect(events).toEqual([
      ['before', 3],
      ['changed', 3, 'internal', 'li'],
    ]);
    // "#" leads nowhere, so Back has nothing more to undo.
    expect(history.length).toBe(length);
    expect([selection(), getSelected()]).toEqual([3, ['Orders']]);

    await userEvent.click(getItem(1));
    expect(location.hash).toBe('#map');
    // Takes "#map" off the address again without a new history entry, so that the next tests start
    // from a plain address.
    history.replaceState(null, '', location.pathname + location.search);
  });

  it('works with the keyboard, past what is disabled', async () => {
    const { selection, getItem } = await show();
    await userEvent.tab();
    // Two arrows lead from 0 to 1 and then to 3, as 2 is disabled.
    await userEvent.keyboard('{ArrowDown}{ArrowDown}');
    expect(getItem(3).contains(document.activeElement)).toBe(true);
    await userEvent.keyboard('{Enter}');
    expect(selection()).toBe(3);
    // The blank after Home is the space key, which selects just as Enter does.
    await userEvent.keyboard('{Home} ');
    expect(selection()).toBe(0);
    // The list is a single stop for Tab, whatever item is current, so the next stop is the button
    // after it.
    await userEvent.tab();
    expect(document.activeElement?.textContent).toBe('After');
  });

  it('takes the page along to places outside the window', async () => {
    // Sixty places are meant to be higher than the window, so End and Home have to scroll the page
    // and not just move the focus.
    const { getItem } = await show(Array.from({ length: 60 }, (_, id) => ({ id, name: `Place ${id}` })));
    await userEvent.tab();
    for (const [key, id] of [
      ['End', 59],
      ['Home', 0],
    ] as const) {
      await userEvent.keyboard(`{${key}}`);
      const { top, bottom } = getItem(id).getBoundingClientRect();
      expect(top >= 0 && bottom <= innerHeight, `after ${key}`).toBe(true);
    }
  });

  it('can be refused, to the user and to the page', async () => {
    const { list, selection, getItem, getSelected } = await show();
    const changed = vi.fn();
    list.addEventListener('selectionChanged', changed);
    // Each refusal is good for one attempt, so the page's own attempt further down needs a
    // listener of its own.
    list.addEventListener('zqBeforeSelect', (event) => event.preventDefault(), { once: true });
    await userEvent.click(getItem(3));
    // Refusing the choice doesn't refuse the focus, which still goes to the clicked item.
    expect(getItem(3).contains(document.activeElement)).toBe(true);
    list.addEventListener('zqBeforeSelect', (event) => event.preventDefault(), { once: true });
    list.selection = 3;
    // A refused value has to be undone in all three places: the property, the bound observable and
    // the rendered item.
    expect([list.selection, selection(), getSelected()]).toEqual([0, 0, ['Incidents']]);
    // Forced, so that the click is made even though the place is disabled.
    await userEvent.click(getItem(2), { force: true });
    expect(changed).not.toHaveBeenCalled();
  });

  it('is up to the page too, which may also choose none', async () => {
    const { selection, getSelected } = await show();
    // From 3 to 0 to null: 0 selects "Incidents", and only null leaves nothing selected.
    for (const [key, selected] of [
      [3, ['Orders']],
      [0, ['Incidents']],
      [null, []],
    ]) {
      selection(key);
      await whenReady();
      expect(getSelected()).toEqual(selected);
    }
  });

  it('runs no script from a record', async () => {
    const error = vi.fn();
    // Catches what the list logs, so that the refused link can be seen as one error.
    Logger.option('writer', { error, warn: vi.fn(), info: vi.fn(), log: vi.fn() });
    const { selection } = await show([
      ...PLACES,
      { id: 4, name: 'Bad', href: 'javascript:window.wasRun=true' },
    ]);
    // Selected by the page and not by a click, since following the link is then up to the list
    // alone.
    selection(4);
    await whenReady();
    expect('wasRun' in window).toBe(false);
    expect(error).toHaveBeenCalledOnce();
  });
});

it('opens and closes groups in their place', async () => {
  const halls = [
    { id: 1, name: 'Hall 1', children: [{ id: 2, name: 'Press' }] },
    { id: 3, name: 'Yard' },
  ];
  const { expanded, selection, getItem } = await show(halls, 'drill-mode="collapsible"');
  // The item may not exist before its group is first opened, which counts as closed.
  const isOpen = () => getItem(2)?.checkVisibility() ?? false;
  await userEvent.click(getItem(1));
  await whenReady();
  // Clicking a group opens it and writes its key to the page's observable, but leaves the
  // selection at 0.
  expect([isOpen(), selection(), [...KeySetUtils.toArray(expanded())]]).toEqual([true, 0, [1]]);
  // Every key starts from what the one before left: open, closed by the left arrow, opened by the
  // right one, closed by Enter, opened by the space key.
  for (const [key, result] of [
    ['ArrowLeft', false],
    ['ArrowRight', true],
    ['Enter', false],
    [' ', true],
  ] as const) {
    await userEvent.keyboard(`{${key}}`);
    await whenReady();
    expect(isOpen(), `after ${key}`).toBe(result);
  }
  await userEvent.keyboard('{ArrowDown} ');
  expect(selection()).toBe(2);
});

// Both orders matter because icons with collapsible groups are refused. If display is set first,
// getting small passes through "icons" with "collapsible"; if drill-mode is set first, getting
// wide again does. The list must judge the pair only once both values are there.
it.each([
  'display="[[display()]]" drill-mode="[[drillMode()]]"',
  'drill-mode="[[drillMode()]]" display="[[display()]]"',
])('shows only icons where there is little room, and groups elsewhere, by %s', async (attributes) => {
  const isSmall = ko.observable(false);
  const display = () => (isSmall() ? 'icons' : 'all');
  const drillMode = () => (isSmall() ? 'none' : 'collapsible');
  // The empty children still make "Hall" a group, so it can look expandable.
  const data = new ArrayTreeDataProvider([{ id: 1, name: 'Hall', children: [] }], { keyAttributes: 'id' });
  const main = await bind(
    `<zq-navigation-list data="[[data]]" ${attributes}>${TEMPLATE}</zq-navigation-list>`,
    { data, display, drillMode },
  );
  // Goes small first and then back, so that each order of attributes meets its difficult change.
  for (const isNow of [true, false]) {
    isSmall(isNow);
    await whenReady();
    const looks = ['.zq-navigationlist-icon-only', '.zq-listview-expandable'];
    expect(looks.map((look) => main.firstElementChild?.matches(look))).toEqual([isNow, !isNow]);
  }
});

it('refuses groups that would have no labels', async () => {
  const { list } = await show();
  // The check is made at once, so the error reaches the caller of setProperties.
  expect(() => list.setProperties({ drillMode: 'collapsible', display: 'icons' })).toThrow(
    "Icon only navigation list should have drillMode set to 'none'.",
  );
});
