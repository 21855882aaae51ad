/*
 * Checks where the focus, the caret and typed text are after rows change, move, go or are read
 * anew, and after dialogs or menus close. The tests share rows and list: a test fills rows, itself
 * or through show(), and assigns the list it puts on the page, because expectFocusOn() looks into
 * whatever list holds at that moment. The usual path is to place the focus by mouse or keys,
 * change the data, await whenReady() and look at the active element, often with one more key to
 * see that the keyboard goes on from the right row.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbutton';
import { DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import 'zqs/zqdatetimepicker';
import 'zqs/zqdialog';
import { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
import { GroupingDataProvider } from 'zqs/zqgroupingdataprovider';
import { IndexerModelTreeDataProvider } from 'zqs/zqindexermodeltreedataprovider';
import { KeySetImpl } from 'zqs/zqkeyset';
import type { ListViewProps } from 'zqs/zqlistview';
import 'zqs/zqmenu';
import { OffcanvasUtils } from 'zqs/zqoffcanvas';
import 'zqs/zqpopup';
import 'zqs/zqselectcombobox';
import { StallingProvider } from '../../../data/test/stalling-provider';
import { whenReady } from '../../../test/page';
import {
  addFilter,
  getItem,
  getKeys,
  type ListElement,
  listen,
  makeRows,
  type Row,
  showList,
  whenScrolled,
} from './list-page';

const rows = ko.observableArray<Row>();
let list: ListElement;

/**
 * Fills the shared rows and shows them without a template. Tests that need controls in the rows
 * use the returned data for a second list and assign that to list.
 */
async function show(count: number): Promise<ArrayDataProvider<unknown, Row>> {
  rows(makeRows(count));
  const data = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
  list = await showList({ data, selectionMode: 'single' });
  return data;
}

/**
 * The focus may be on the item or on something inside it. The current item is compared as well,
 * since the arrow keys and the page rely on it and it could differ from what has the focus.
 */
function expectFocusOn(key: unknown): void {
  expect(
    getItem(list, key).contains(document.activeElement),
    `focus on ${document.activeElement?.outerHTML}`,
  ).toBe(true);
  expect(list.currentItem).toBe(key);
}

it.each([
  ['the page refreshes the list', () => list.refresh()],
  ['the data are to be read anew', (data) => data.dispatchEvent(new DataProviderRefreshEvent())],
  ['the row changes', () => rows.splice(2, 1, { id: 2, name: 'new' })],
  ['a row before it goes', () => rows.splice(0, 1)],
  ['the row moves', () => rows([2, 0, 1, 3, 4].map((place) => rows()[place])), 0],
] as [string, (data: ArrayDataProvider<unknown, Row>) => unknown, number?][])(
  'when %s',
  async (_, change, next = 3) => {
    const data = await show(5);
    await userEvent.click(getItem(list, 2));
    change(data);
    await whenReady();
    expectFocusOn(2);
    // Shows that the list knows the new place of the row and doesn't merely keep the element
    // focused.
    await userEvent.keyboard('{ArrowDown}');
    expectFocusOn(next);
  },
);

it('on the next row when its own goes, and on the text of an empty list until a row comes', async () => {
  await show(3);
  await userEvent.click(getItem(list, 1));
  rows.splice(1, 1);
  await whenReady();
  expectFocusOn(2);
  // Only rows 0 and 2 are left, so this removes the last one. No row follows it, and the focus
  // goes back to row 0.
  rows.splice(1, 1);
  await whenReady();
  expectFocusOn(0);
  rows([]);
  await whenReady();
  expect(document.activeElement?.textContent).toBe('Nothing to show');
  const act = listen(list, 'zqItemAction');
  // With no row left, Enter has nothing to act on and must not report an action.
  await userEvent.keyboard('{Enter}');
  expect(act).not.toHaveBeenCalled();
  rows([{ id: 7 }]);
  await whenReady();
  expectFocusOn(7);
});

it.each([
  ['by keys alone', async () => userEvent.keyboard('{Tab}{ArrowDown}{F2}{Tab}{Enter}')],
  [
    'by keys alone, with a button that is locked meanwhile, and so loses the focus',
    async () => {
      // Tab enters the list, the arrow goes to row 1, F2 goes to its controls and the second Tab
      // from the field to the button.
      await userEvent.keyboard('{Tab}{ArrowDown}{F2}{Tab}{Enter}');
      await whenReady();
      // Takes the focus from whatever has it once the dialog is open, so that closing can't rely
      // on an element that still holds it.
      (document.activeElement as HTMLElement).blur();
    },
  ],
  [
    'from a field that people have clicked',
    async () => {
      await userEvent.click(getItem(list, 1).querySelector('input')!);
      await userEvent.keyboard('{Tab}{Enter}');
    },
  ],
])('on the next row when a dialog deletes its own, %s', async (_, press) => {
  rows(makeRows(3));
  const template = '<template slot="itemTemplate"><input><button>Delete</button></template>';
  list = await showList(
    { data: new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' }) },
    template,
  );
  const dialog = document.createElement('zq-dialog');
  dialog.dataset.zqBindingProvider = 'none';
  list.after(dialog);
  await whenReady();
  for (const button of list.querySelectorAll('button')) button.onclick = () => dialog.open();
  await press();
  await whenReady();
  // Makes sure that the dialog has really taken the focus; otherwise the list would never have to
  // get it back.
  expect(list.contains(document.activeElement)).toBe(false);
  // The row goes while the dialog is still open, so the button that opened it no longer exists
  // when the focus returns.
  rows.splice(1, 1);
  dialog.close();
  await whenReady();
  expectFocusOn(2);
});

it.each([
  ['main', 'at once'],
  ['zq-dialog', 'at once'],
  ['main', 'once a server has answered'],
])(
  'on no button of another row once people have clicked the one that deletes theirs, in a %s, %s',
  async (place, time) => {
    const data = await show(4);
    list = await showList({ data }, '<template slot="itemTemplate">Press <button>Delete</button></template>');
    // The type is that of the dialog for both places. A main element has no open(), hence the
    // optional call below.
    const surface = document.createElement(place) as HTMLElementTagNameMap['zq-dialog'];
    surface.dataset.zqBindingProvider = 'none';
    surface.append(list);
    document.body.append(surface);
    await whenReady();
    surface.open?.();
    await whenReady();
    // In the late case the click only returns false, and the row goes after the click is over.
    const press = vi.fn(() => time === 'at once' && rows.splice(1, 1));
    for (const button of list.querySelectorAll('button')) button.onclick = press;
    await userEvent.click(getItem(list, 1).querySelector('button')!);
    if (time !== 'at once') rows.splice(1, 1);
    await whenReady();
    // Space would press a focused button. If the focus had gone to the Delete button of the next
    // row, press would run twice, and in the cases at once another row would go.
    await userEvent.keyboard(' ');
    await whenReady();
    expect(press).toHaveBeenCalledOnce();
    expect(getKeys(list)).toEqual([0, 2, 3]);
  },
);

it.each<[string, string, (surface: HTMLElementTagNameMap['zq-dialog']) => unknown]>([
  ['popup', '<zq-popup id="surface">', (popup) => popup.open()],
  [
    'dialog',
    '<zq-dialog id="surface" modality="modeless" cancel-behavior="escape">',
    (dialog) => dialog.open(),
  ],
  [
    'panel',
    '<div class="zq-offcanvas-outer-wrapper" style="height: 300px"><div id="surface" class="zq-offcanvas-start">',
    (selector) => OffcanvasUtils.open({ selector }),
  ],
])(
  'inside a %s while people click the buttons that delete all rows, so that Tab leads to the next one and Escape closes it',
  async (_, markup, open) => {
    const data = await show(3);
    list = await showList({ data }, '<template slot="itemTemplate">Press <button>Delete</button></template>');
    // The markup leaves its tags open; the HTML parser closes them at the end of the string.
    list.insertAdjacentHTML('afterend', `<main data-zq-binding-provider="none">${markup}`);
    const surface = document.getElementById('surface') as HTMLElementTagNameMap['zq-dialog'];
    surface.append(list);
    await whenReady();
    await open(surface);
    await whenReady();
    for (const key of [0, 1, 2]) {
      const button = getItem(list, key).querySelector('button')!;
      button.onclick = () => rows.shift();
      await userEvent.click(button);
      await whenReady();
      // The third click has emptied the list, so there is no next row for Tab to reach.
      if (key === 2) break;
      await userEvent.keyboard('{Tab}');
      // The click on the button of row 0 removes that row, and Tab then leads to row 1, not past
      // the list.
      expectFocusOn(key + 1);
    }
    await userEvent.keyboard('{Escape}');
    // A surface may hide by the CSS property visibility, which checkVisibility() ignores unless it
    // is asked to look at it.
    await vi.waitFor(() => expect(list.checkVisibility({ visibilityProperty: true })).toBe(false));
  },
);

it('leaves the keys that scroll a modal dialog to who clicks a button that deletes a row there', async () => {
  const data = await show(60);
  list = await showList({ data }, '<template slot="itemTemplate">Press <button>Delete</button></template>');
  list.insertAdjacentHTML(
    'afterend',
    '<main data-zq-binding-provider="none"><zq-dialog style="height: 300px">',
  );
  const dialog = document.querySelector('zq-dialog')!;
  // With its full height the list doesn't scroll itself, so that the dialog with its 300 pixels is
  // what Page Down has to move.
  list.style.height = 'auto';
  dialog.append(list);
  await whenReady();
  await dialog.open();
  await whenReady();
  const button = getItem(list, 1).querySelector('button')!;
  button.onclick = () => rows.splice(1, 1);
  await userEvent.click(button);
  await whenReady();
  const getPlace = () => getItem(list, 0).getBoundingClientRect().top;
  const place = getPlace();
  await userEvent.keyboard('{PageDown}');
  // Polls because the scrolling may take several frames. Row 0 has to move up by more than 50
  // pixels.
  await expect.poll(getPlace).toBeLessThan(place - 50);
});

it.each([
  ['press a key in', '<button>Delete</button>', () => userEvent.keyboard('{Tab}{ArrowDown}{Enter}')],
  ['click', '<a href="#">Delete</a>', () => userEvent.click(getItem(list, 1).querySelector('a')!)],
] as const)(
  'on the next row when theirs goes some time after they %s its only control, %s',
  async (_, control, use) => {
    const data = await show(4);
    list = await showList({ data }, `<template slot="itemTemplate">Press ${control}</template>`);
    // Keeps the link from going to its target. It removes nothing, so the row is still there when
    // the click is over.
    const press = vi.fn((event: Event) => event.preventDefault());
    list.addEventListener('click', press);
    await use();
    expect(press).toHaveBeenCalledOnce();
    // Removed here, after the click, the way a late answer from a server would do it.
    rows.splice(1, 1);
    await whenReady();
    expectFocusOn(2);
  },
);

it('on the next row when people go on pressing one that is on its way out', async () => {
  const data = await show(3);
  const template = '<template slot="itemTemplate"><p>Press <button>Delete</button></p></template>';
  list = await showList({ data, selectionMode: 'single' }, template);
  // Set by the listener below, which the compiler can't see, hence the exclamation mark.
  let endAnimation!: () => void;
  // Takes over the animation from the list, which leaves the row on the page until endCallback is
  // called. That gives the test time to click on a row that is already gone from the data.
  const hold = (event: Event) => {
    event.preventDefault();
    endAnimation = (event as CustomEvent).detail.endCallback;
  };
  list.addEventListener('zqAnimateStart', hold, { once: true });
  const button = getItem(list, 1).querySelector('button')!;
  const press = vi.fn(() => rows.splice(1, 1));
  button.onclick = press;
  await userEvent.click(button);
  const { left, top } = button.getBoundingClientRect();
  // Once where the button is and once to the right of it, so that both the control and the rest of
  // the row are pressed.
  for (const x of [left + 5, left + 100]) {
    // Clicks at a point instead of an element, and with force, since the row that is leaving need
    // not accept clicks any more.
    await userEvent.click(document.body, { position: { x, y: top + 5 }, force: true });
  }
  expect(press).toHaveBeenCalledOnce();
  expectFocusOn(2);
  // The presses must select neither the row that is leaving nor the one that follows.
  expect([...(list.selected as KeySetImpl<unknown>).values()]).toEqual([]);
  endAnimation();
  await whenReady();
  // The end of the animation removes the element for good, which must not take the focus along.
  expectFocusOn(2);
});

it.each([
  ['the row', 'p'],
  ['the dialog, where a button that only shows under the pointer has led to that', 'button'],
])('in a dialog, once another dialog above closes, on %s', async (_, clicked) => {
  const data = await show(3);
  const [lower, upper] = Array.from({ length: 2 }, () => document.createElement('zq-dialog'));
  for (const dialog of [lower, upper]) dialog.dataset.zqBindingProvider = 'none';
  list = await showList(
    { data },
    '<template slot="itemTemplate"><p>Press <button>Ask</button></p></template>',
  );
  lower.append(list);
  document.body.append(lower, upper);
  await whenReady();
  lower.open();
  await whenReady();
  // Listens on the whole list, so a click on the text opens the upper dialog as well as one on the
  // button.
  list.addEventListener('click', () => upper.open());
  const target = getItem(list, 1).querySelector<HTMLElement>(clicked)!;
  await userEvent.click(target, { position: { x: 5, y: 5 } });
  await whenReady();
  // A hidden element can't take the focus, so the upper dialog has nothing to give it back to. The
  // focus then belongs on the lower dialog, which keeps the keyboard inside it.
  if (clicked === 'button') target.style.visibility = 'hidden';
  await userEvent.keyboard('{Escape}');
  await whenReady();
  if (clicked === 'button') expect(document.activeElement).toBe(lower);
  else expectFocusOn(1);
});

it('on nothing while people type elsewhere, also where a quick press in the list has led them there', async () => {
  await show(3);
  const field = document.createElement('input');
  list.before(field);
  await userEvent.click(getItem(list, 0));
  // A press without a release, so the list may still have work to do for it when the field gets
  // the focus.
  getItem(list, 1).dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  field.focus();
  // Removes the current row, which would move the focus to the next one if the focus were still in
  // the list.
  rows.splice(0, 1);
  await whenReady();
  expect(document.activeElement).toBe(field);
});

it('on the text of an empty list when all rows go at once', async () => {
  await show(3);
  await userEvent.click(getItem(list, 0));
  rows([]);
  await whenReady();
  expect(document.activeElement?.textContent).toBe('Nothing to show');
});

// Goes through three changes in one list, each of which starts from the focus that the one before
// has left.
it('in a tree, when all comes anew, when the page goes to another group, and when the header of that changes', async () => {
  const makeHall = (id: string) => ({ id, children: [{ id: `${id} 1` }, { id: `${id} 2` }] });
  const halls = ko.observableArray<object>([makeHall('a'), makeHall('b')]);
  const data = new ArrayTreeDataProvider<unknown, object>(halls, { keyAttributes: 'id' });
  list = await showList({ data, expanded: new KeySetImpl(['a', 'b']) });
  await userEvent.click(getItem(list, 'a 2'));
  list.refresh();
  await whenReady();
  expectFocusOn('a 2');
  list.scrollToItem({ key: 'b' });
  // Checked without waiting: scrolling to the header of b puts the focus on the first row of that
  // group, and the arrow key below then goes up to the header.
  expectFocusOn('b 1');
  await userEvent.keyboard('{ArrowUp}');
  // Replaces the whole group by one with equal keys, so the header has to be found again by its
  // key.
  halls.splice(1, 1, { ...makeHall('b'), name: 'new' });
  await whenReady();
  expectFocusOn('b');
});

it('on the next group when people close one and go on at once', async () => {
  const halls = ['a', 'b'].map((id) => ({ id, children: [{ id: `${id} 1` }] }));
  const data = new ArrayTreeDataProvider<unknown, object>(halls, { keyAttributes: 'id' });
  list = await showList({ data, expanded: new KeySetImpl(['a']) });
  await userEvent.tab();
  // Both keys come without a pause, so row a 1 may still be on the page while its group closes.
  // The arrow has to skip it and reach b.
  await userEvent.keyboard('{ArrowLeft}{ArrowDown}');
  await whenReady();
  expectFocusOn('b');
});

it('on the control that the user is at when the row changes', async () => {
  rows(makeRows(2));
  const template =
    '<template slot="itemTemplate"><p><button>Start</button><button>Stop</button></p></template>';
  list = await showList({ data: new ArrayDataProvider<unknown, Row>(rows) }, template);
  await userEvent.tab();
  // F2 goes to the first button of the row and Tab to the second, so Stop has the focus when the
  // row is replaced.
  await userEvent.keyboard('{F2}{Tab}');
  rows.splice(0, 1, { id: 0, name: 'new' });
  await whenReady();
  expect(document.activeElement?.textContent).toBe('Stop');
  // Escape goes back from the button to the row, from where the arrow keys move between rows
  // again.
  await userEvent.keyboard('{Escape}{ArrowDown}');
  expectFocusOn(1);
});

it('on the next control of the row at Tab, from the last one behind the list', async () => {
  rows(makeRows(4));
  const template = '<template slot="itemTemplate"><p><input><button>Save</button></p></template>';
  list = await showList(
    { data: new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' }) },
    template,
  );
  const next = document.createElement('button');
  document.body.append(next);
  // The keyboard was at a row further down.
  await userEvent.click(getItem(list, 3), { position: { x: 390, y: 5 } });
  const [field, button] = getItem(list, 1).querySelectorAll<HTMLElement>('input, button');
  // Gives 0 for the field, 1 for the button, 2 for the button behind the list and -1 for any other
  // place.
  const readPlace = () => [field, button, next].indexOf(document.activeElement as HTMLElement);
  await userEvent.click(field);
  const places: number[] = [];
  for (const keys of ['x{Tab}', '{Shift>}{Tab}{/Shift}', '{Tab}', '{Tab}']) {
    await userEvent.keyboard(keys);
    places.push(readPlace());
  }
  // Typing and Tab lead to the button, Shift and Tab back to the field, and two more Tabs over the
  // button out of the list, without a stop at row 3.
  expect(places).toEqual([1, 0, 1, 2]);
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  // Coming back from behind, the focus goes to the row where the keyboard was, as clicking a field
  // of row 1 hasn't made that one current.
  expectFocusOn(3);
  // The button was added to the body directly, so the test takes it away itself.
  next.remove();
});

/**
 * Makes new fields at each call, so a list that renders a row again gets elements that hold
 * neither the text nor the focus.
 */
const makeFields = () => {
  const content = document.createElement('p');
  content.innerHTML = '<input><input>';
  return content;
};

it('on a field that people type in while a row comes that the page has named the current one', async () => {
  rows(makeRows(3));
  list = await showList(
    { data: new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' }) },
    '<template slot="itemTemplate"><p><input size="5"></p></template>',
  );
  // Makes row 0 current by a click beside its field, while the typing takes place in row 1.
  await userEvent.click(getItem(list, 0), { position: { x: 390, y: 5 } });
  const field = getItem(list, 1).querySelector('input')!;
  await userEvent.type(field, 'a');
  rows.push({ id: 9 });
  // Naming the row asks for the focus on it once it has come. The letter b shows that the field
  // has kept the focus nevertheless.
  list.currentItem = 9;
  await whenReady();
  await userEvent.keyboard('b');
  expect(field.value).toBe('ab');
});

// Each case gives the new names in the order of the ids, so the second name is that of row 1,
// which has the focus. The expected order holds letters for headers and numbers for rows.
it.each([
  ['its new name takes it to a new letter', 'Albert Bob Carl Cora', ['A', 0, 'B', 1, 'C', 2, 3]],
  ['its new name takes it to another letter', 'Albert Carla Carl Cora', ['A', 0, 'C', 2, 1, 3]],
  ['it takes the place of another one', 'Albert Carla Abel Cora', ['A', 2, 0, 'C', 1, 3]],
  ['the one before it goes to the next letter', 'Bob Anna Carl Cora', ['A', 1, 'B', 0, 'C', 2, 3]],
])('in an alphabetic list, when %s', async (_, names, order) => {
  // Ids follow the place of a name in the text. Setting all rows at once means that changes and
  // moves arrive together.
  const rename = (text: string) => rows(text.split(' ').map((name, id) => ({ id, name })));
  rename('Albert Anna Carl Cora');
  const data = new IndexerModelTreeDataProvider<unknown, Row>(rows, {
    groupingAttribute: 'name',
    keyAttributes: 'id',
    // Puts the rows in order within their letter: Abel, row 2, comes before Albert, row 0.
    sortComparatorFunction: (row1, row2) => row1.name!.localeCompare(row2.name!),
  });
  list = await showList({ data, drillMode: 'none' });
  await userEvent.click(getItem(list, 1));
  rename(names);
  await whenReady();
  expect(getKeys(list)).toEqual(order);
  expectFocusOn(1);
});

it.each(['rows', 'groups'])(
  'on the row that people scroll away from, though the page has named one behind further %s',
  async (kind) => {
    rows(makeRows(60));
    const data = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
    // With ten rows to a group, row 99 falls into group 9, behind groups 0 to 5.
    const groups = new GroupingDataProvider(data, ({ id }) => `group ${Math.floor(Number(id) / 10)}`);
    list = await showList({ data: kind === 'rows' ? data : groups, drillMode: 'none' });
    await userEvent.click(getItem(list, 1));
    rows.push({ id: 99 });
    // The named row isn't on the page yet. The list has to fetch on as the user scrolls, without
    // running to it or moving the focus.
    list.currentItem = 99;
    await whenReady();
    while (!getItem(list, 99)) {
      list.scrollTop = list.scrollHeight;
      // Read back because the browser limits the value to the greatest possible one. A larger
      // value after the new rows have come would mean that the list has scrolled on by itself.
      const { scrollTop } = list;
      await whenScrolled();
      expect(list.scrollTop).toBeLessThanOrEqual(scrollTop);
    }
    expect(getItem(list, 1).contains(document.activeElement)).toBe(true);
  },
);

it.each([{ key: 50 }, { index: 50 }])(
  'on a row that the page names and goes to by %o, though it is still to be fetched',
  async (scrollPosition) => {
    await show(60);
    await userEvent.click(getItem(list, 1));
    // Both are set in one go, while row 50 isn't there yet, so the focus has to wait for the row
    // that the scrolling fetches.
    Object.assign(list, { currentItem: 50, scrollPosition });
    await whenReady();
    expectFocusOn(50);
  },
);

it('on the row of a field that people leave by Shift and Tab, which stays where it is', async () => {
  rows(makeRows(60));
  list = await showList(
    { data: new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' }) },
    '<template slot="itemTemplate"><p><input></p></template>',
  );
  list.scrollTop = 300;
  await whenScrolled();
  await userEvent.click(getItem(list, 18).querySelector('input')!);
  const { scrollTop } = list;
  // Row 18 has one field, so going back from it leads to the row itself and not to the row above.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expectFocusOn(18);
  // The second entry makes sure that the list was scrolled at all; two zeros would prove nothing.
  expect([list.scrollTop, scrollTop > 0]).toEqual([scrollTop, true]);
});

it.each<[string, Partial<ListViewProps>, (data: ArrayDataProvider<unknown, Row>) => unknown]>([
  ['all rows are read anew', {}, (data) => data.dispatchEvent(new DataProviderRefreshEvent())],
  [
    'a function makes the row anew',
    { item: { renderer: makeFields } },
    () => rows.splice(0, 1, { id: 0, name: 'new' }),
  ],
])('in the next field of the row at Tab, though %s after each entry', async (_, properties, save) => {
  rows(makeRows(2));
  const data = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
  const template = '<template slot="itemTemplate"><p><input><input></p></template>';
  list = await showList({ data, ...properties }, template);
  const entries: string[] = [];
  list.addEventListener('change', ({ target }) => {
    // The browser fires change when Tab leaves a field that was edited, so the save begins just
    // while the focus moves to the next field.
    entries.push((target as HTMLInputElement).value);
    save(data);
  });
  await userEvent.click(getItem(list, 0).querySelector('input')!);
  await userEvent.keyboard('name{Tab}size{Tab}');
  await whenReady();
  // If the focus were lost on the way, size would reach no field and the second change would not
  // come.
  expect(entries).toEqual(['name', 'size']);
});

it('on the first row that passes when people go from a filter into the list', async () => {
  const data = new FilteringDataProviderView(
    new ArrayDataProvider<unknown, Row>(makeRows(60), { keyAttributes: 'id' }),
  );
  list = await showList({ data });
  const filter = addFilter(list, (value) => data.setFilterCriterion({ op: '$co', attribute: 'name', value }));
  await userEvent.click(filter);
  // Tab follows the last letter at once, so the focus enters the list before the matches need be
  // there. Of the names that contain row 2, that of row 2 comes first, before row 20.
  await userEvent.keyboard('row 2{Tab}');
  await whenReady();
  expectFocusOn(2);
});

it('on its row, in sight again, when people come back by Tab to a list that they have scrolled', async () => {
  await show(50);
  const field = addFilter(list, () => {});
  await userEvent.click(getItem(list, 1));
  list.scrollTop = 400;
  await whenScrolled();
  await userEvent.click(field);
  // The click on the field takes the focus from row 1, which must not scroll the list back to it
  // yet.
  expect(list.scrollTop).toBe(400);
  await userEvent.tab();
  expectFocusOn(1);
  const [row, view] = [getItem(list, 1), list].map((element) => element.getBoundingClientRect());
  // Precision 0 allows for less than half a pixel, so the row has to be at the top edge of the
  // list.
  expect(row.top).toBeCloseTo(view.top, 0);
});

it('on a control that the user has pressed when that changes the row, and on the next row when it removes it', async () => {
  rows(makeRows(3));
  const template = '<template slot="itemTemplate"><p><button>Start</button></p></template>';
  list = await showList({ data: new ArrayDataProvider<unknown, Row>(rows) }, template);
  const press = async (change: () => void) => {
    // Runs the change within the click, and only once, so that the second press brings its own.
    list.addEventListener('click', change, { once: true });
    await userEvent.click(getItem(list, 1).querySelector('button')!);
    await whenReady();
  };
  await press(() => rows.splice(1, 1, { id: 1, name: 'started' }));
  // Looks the button up again, since the changed row may have a new one.
  expect(document.activeElement).toBe(getItem(list, 1).querySelector('button'));
  await press(() => rows.splice(1, 1));
  // With the row its button is gone too, so the focus goes to the row that follows.
  expectFocusOn(2);
});

it('after Shift and a click, and after a menu that was opened by the keyboard', async () => {
  await show(4);
  const template = '<template slot="itemTemplate"><p>Row</p></template>';
  const menu = '<zq-menu slot="contextMenu"><zq-option>Open</zq-option></zq-menu>';
  list = await showList(
    { data: new ArrayDataProvider<unknown, Row>(rows), selectionMode: 'multiple' },
    template + menu,
  );
  await userEvent.click(getItem(list, 1));
  await userEvent.click(getItem(list, 3), { modifiers: ['Shift'] });
  // The click with Shift selects up to row 3, but the keyboard stays at row 1, where the selection
  // starts.
  expectFocusOn(1);
  await userEvent.keyboard('{Shift>}{F10}{/Shift}');
  await whenReady();
  expect(document.activeElement?.closest('zq-menu')).not.toBeNull();
  await userEvent.keyboard('{Escape}');
  await whenReady();
  expectFocusOn(1);
});

it('on the next row when its own goes, and the menu that was opened for it', async () => {
  rows(makeRows(5));
  const menu = '<zq-menu slot="contextMenu"><zq-option>Delete</zq-option></zq-menu>';
  list = await showList(
    { data: new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' }) },
    `<template slot="itemTemplate"><p>Row</p></template>${menu}`,
  );
  await userEvent.click(getItem(list, 2));
  await userEvent.keyboard('{Shift>}{F10}{/Shift}');
  await whenReady();
  const getMenu = () => document.activeElement?.closest('zq-menu');
  // Another row goes first, then all are read anew. Neither concerns row 2, so its menu has to
  // stay open.
  rows.splice(1, 1);
  await whenReady();
  list.refresh();
  await whenReady();
  expect(getMenu()).not.toBeNull();
  // Row 2 has moved up to place 1, so this time it is the row of the menu that goes.
  rows.splice(1, 1);
  await whenReady();
  expect(getMenu()).toBeNull();
  expectFocusOn(3);
  await userEvent.keyboard('{Shift>}{F10}{/Shift}');
  await whenReady();
  expect(getMenu()).not.toBeNull();
  // A filter, or an answer of the server, may leave it out.
  list.data = new ArrayDataProvider<unknown, Row>([{ id: 0 }, { id: 4 }], { keyAttributes: 'id' });
  await whenReady();
  expect(getMenu()).toBeNull();
  expectFocusOn(0);
});

it.each([
  ['a list', 'refreshes', {}],
  ['a list', 'is emptied and filled again', {}],
  ['a list of cards', 'refreshes', { display: 'card' }],
  ['a tree', 'refreshes', { expanded: new KeySetImpl(['a', 'b']) }],
] as const)('in a text that the user types far down in %s when that %s', async (_, change, options) => {
  const items = ko.observableArray<object>(makeRows(60));
  // In the tree the rows are the children of a, with a second group behind them, so the field lies
  // inside an open group.
  const halls = ['a', 'b'].map((id) => ({ id, children: id === 'a' ? items : [{ id: 'other' }] }));
  const data =
    'expanded' in options
      ? new ArrayTreeDataProvider<unknown, object>(halls, { keyAttributes: 'id' })
      : new ArrayDataProvider<unknown, object>(items, { keyAttributes: 'id' });
  const content = '<template slot="itemTemplate"><p><input></p></template>';
  list = await showList({ data, ...options, scrollPolicyOptions: { fetchSize: 15 } }, content);
  // Blocks of 15 rows mean that several have to be fetched before row 40 is on the page.
  while (!getItem(list, 40)) {
    list.scrollTop = list.scrollHeight;
    await whenScrolled();
  }
  const getInput = (key: number) => getItem(list, key).querySelector('input')!;
  const input = getInput(40);
  // Puts the field well inside the list before its place is measured, so that the click needn't
  // scroll it there.
  input.scrollIntoView({ block: 'center' });
  await whenScrolled();
  const { top } = input.getBoundingClientRect();
  // Text in a field without the focus has to survive as well. Only the element holds it, so this
  // shows that row 3 wasn't made anew.
  getInput(3).value = 'kept';
  await userEvent.click(input);
  await userEvent.keyboard('ab');
  if (change === 'refreshes') data.dispatchEvent(new DataProviderRefreshEvent());
  else items(items.removeAll());
  await whenReady();
  await userEvent.keyboard('c');
  // Comparing the element itself shows that the field is the same one and not a copy with the text
  // put back.
  expect([input.value, getInput(40), getInput(3).value]).toEqual(['abc', input, 'kept']);
  // Precision -1 allows for less than 5 pixels.
  expect(input.getBoundingClientRect().top).toBeCloseTo(top, -1);
});

it('in a text of a group that people have begun before the matches of their filter came', async () => {
  const source = new StallingProvider<Row>(makeRows(9), { keyAttributes: 'id' });
  const matches = new FilteringDataProviderView(source);
  const data = new GroupingDataProvider<unknown, Row>(matches, ({ id }) => `group ${Number(id) % 3}`);
  const content = '<template slot="itemTemplate"><p><input></p></template>';
  list = await showList({ data, drillMode: 'none' }, content);
  // Only the answer to the filter hangs, so the user types in a row of the old list while the
  // matches are on their way.
  source.isStalled = true;
  matches.setFilterCriterion({ op: '$eq', attribute: 'id', value: 4 });
  await userEvent.click(getItem(list, 4).querySelector('input')!);
  await userEvent.keyboard('ab');
  source.answerLate();
  await whenReady();
  await userEvent.keyboard('c');
  // 4 % 3 is 1, so row 4 stays in group 1 and the two other groups go.
  expect(getKeys(list)).toEqual(['group 1', 4]);
  expect(getItem(list, 4).querySelector('input')?.value).toBe('abc');
});

it.each([
  ['a select', `<zq-select-one options='[{ "value": 1 }]'></zq-select-one>`],
  ['a date field', '<zq-input-date></zq-input-date>'],
  [
    'a menu button',
    '<zq-menu-button><zq-menu slot="menu"><zq-option>Stop</zq-option></zq-menu></zq-menu-button>',
  ],
])('in what %s has opened far down in a list when that refreshes', async (_, field) => {
  const data = new ArrayDataProvider<unknown, Row>(makeRows(30), { keyAttributes: 'id' });
  const content = `<template slot="itemTemplate"><p>${field}</p></template>`;
  list = await showList({ data, scrollPosition: { key: 15 } }, content);
  const item = getItem(list, 15);
  // The select and the date field have an element with the role combobox, the menu button has a
  // button inside.
  item.querySelector<HTMLElement>('[role="combobox"], button')?.focus();
  await userEvent.keyboard('{Alt>}{ArrowDown}{/Alt}');
  await whenReady();
  const { activeElement } = document;
  // Popups are moved to a common layer of the page, so the one opened last isn't inside the row.
  const popup = document.querySelector('#zq-popup-layers')?.lastElementChild;
  data.dispatchEvent(new DataProviderRefreshEvent());
  await whenReady();
  // A popup that had never opened would give undefined here, which fails too.
  expect([document.activeElement, popup?.isConnected, getItem(list, 15)]).toEqual([
    activeElement,
    true,
    item,
  ]);
  // The list was shown with row 15 at its top edge, and the refresh must not move that.
  expect(item.getBoundingClientRect().top).toBeCloseTo(list.getBoundingClientRect().top);
});

// Three new rows shift the others down by three. Row 899 gets place 902 and so falls out of the
// first two blocks of 450, which held it before; row 880 stays in the second block and row 10 in
// the first.
it.each([10, 880, 899])(
  'in a text that the user types in row %i of 900 when the server has got others before',
  async (key) => {
    const old = makeRows(900);
    const data = new ArrayDataProvider<unknown, Row>(old, { keyAttributes: 'id' });
    const content = '<template slot="itemTemplate"><p><input></p></template>';
    list = await showList(
      { data, scrollPolicyOptions: { fetchSize: 450 }, scrollPosition: { key } },
      content,
    );
    const input = getItem(list, key).querySelector('input')!;
    await userEvent.click(input);
    await userEvent.keyboard('ab');
    const { top } = input.getBoundingClientRect();
    const others = [-1, -2, -3].map((id) => ({ id }));
    const present = new ArrayDataProvider<unknown, Row>([...others, ...old], { keyAttributes: 'id' });
    // Lets the same provider answer with other rows, so that the list only learns of them by
    // reading again after the refresh event.
    data.fetchFirst = (parameters) => present.fetchFirst(parameters);
    data.dispatchEvent(new DataProviderRefreshEvent());
    await whenReady();
    await userEvent.keyboard('c');
    expect([input.value, getItem(list, key).contains(input)]).toEqual(['abc', true]);
    // Though three rows have come in above, the field has to stay within 5 pixels of its old
    // place.
    expect(input.getBoundingClientRect().top).toBeCloseTo(top, -1);
  },
);

it.each<[string, Partial<ListViewProps>, string?]>([
  [
    'a template',
    {},
    `<template slot="itemTemplate" data-zq-as="row"><p><input><button :disabled="[[row.data.name === 'locked']]">Lock
      </button><button>Open</button><zq-bind-text value="[[row.data.name]]"></zq-bind-text></p></template>`,
  ],
  [
    'a function',
    {
      item: {
        // Makes all the elements of a row anew at each call, so the list has to keep the field in
        // use by itself. The name is added as text and not as markup.
        renderer: ({ data }) => {
          const { name } = data as Row;
          const content = document.createElement('p');
          content.innerHTML = `<input><button ${name === 'locked' ? 'disabled' : ''}>Lock</button><button>Open</button>`;
          content.append(name ?? '');
          return content;
        },
      },
    },
    '',
  ],
])(
  'in a text that the user types, and never on the next button, in rows of %s',
  async (_, properties, content) => {
    rows(makeRows(5));
    const data = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
    list = await showList({ data, ...properties }, content);
    const change = async (name: string) => {
      // Replaces whatever row is at place 1, so it fits row 1 only while that is its place.
      rows.splice(1, 1, { id: 1, name });
      await whenReady();
    };
    const input = getItem(list, 1).querySelector('input')!;
    await userEvent.click(input);
    await userEvent.keyboard('ab');
    // Puts the caret between a and b, so that the next character tells whether the caret has been
    // kept along with the focus.
    input.setSelectionRange(1, 1);
    await change('new');
    await change('newer');
    // Each order holds places in the present array. The first takes row 1 to the end, 0 2 3 4 1,
    // and the second brings it back, 0 1 2 3 4, as change() needs it there afterwards.
    for (const order of [
      [0, 2, 3, 4, 1],
      [0, 4, 1, 2, 3],
    ]) {
      rows(order.map((place) => rows()[place]));
      await whenReady();
    }
    await userEvent.keyboard('-');
    expect(document.activeElement).toBe(input);
    expect(input.value).toBe('a-b');
    await userEvent.click(getItem(list, 1).querySelector('button')!);
    // Disables the very button that has just been pressed, which then can no longer hold the
    // focus.
    await change('locked');
    // Makes sure that the new state is on the page before the keys are pressed.
    expect(getItem(list, 1).textContent).toContain('locked');
    // Enter would press Open if the focus had slipped from the locked button to the next one.
    const open = listen(getItem(list, 1).querySelectorAll('button')[1], 'click');
    await userEvent.keyboard('{Enter}{ArrowDown}');
    expect(open).not.toHaveBeenCalled();
    expectFocusOn(2);
    // Reverses a copy, since reverse() would turn round the array that rows itself holds.
    rows([...rows()].reverse());
    await whenReady();
    expectFocusOn(2);
  },
);
