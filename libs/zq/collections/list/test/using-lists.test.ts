/*
 * Tests the list view with data providers in a browser: selecting, keyboard use, trees, messages,
 * renderers and scrolling. A test usually makes rows, wraps them in a provider keyed by `id`, and
 * puts a list on the page with `showList`, which is awaited, or with `addList`, where it has to
 * act before the list is ready. It then acts by real input, by setting properties or by changing a
 * Knockout array, and waits for `whenReady` or `whenScrolled` before it reads keys, marks or
 * positions. These waits matter, because the list fetches and draws its rows asynchronously. Some
 * tests replace `fetchFirst` or `getCapability` on their own provider instance to stage a failure
 * or a limited source.
 */
import ko from 'knockout';
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import $ from 'zqs/zqjquery';
import { KeySetImpl, KeySetUtils } from 'zqs/zqkeyset';
import { _zqListView, type ListViewProps } from 'zqs/zqlistview';
import { PullToRefreshUtils } from 'zqs/zqpulltorefresh';
import { holdAnswers } from '../../../data/test/held-answers';
import { bind, takeTabStop, whenReady } from '../../../test/page';
import {
  addList,
  catchErrors,
  getItem,
  getItems,
  getKeys,
  type ListElement,
  listen,
  makeRows,
  type Row,
  showList,
  whenScrolled,
} from './list-page';

/**
 * Given an observable array, the provider passes later changes of it on to the list; a plain array
 * serves for rows that stay as they are.
 */
const toData = (rows: object[] | ko.ObservableArray<object>) =>
  new ArrayDataProvider<unknown, object>(rows, { keyAttributes: 'id' });
const showRows = (properties: Partial<ListViewProps> = {}, count = 6) =>
  showList({ data: toData(makeRows(count)), ...properties });
const getSelected = ({ selected }: ListElement) => [...KeySetUtils.toArray(selected!)];

describe('selecting', () => {
  // Each case gives the mode, the clicks in order, and the keys left selected. In the last case
  // the range keeps its start at 1 through all the Shift clicks, so ending it at 2 after 4 shrinks
  // it to 1 and 2 instead of adding to it.
  it.each([
    ['none', ['1'], []],
    ['single', ['1', '3'], [3]],
    ['multiple', ['1', '3'], [3]],
    ['multiple', ['1', 'ControlOrMeta+3'], [1, 3]],
    ['multiple', ['1', 'ControlOrMeta+3', 'ControlOrMeta+1'], [3]],
    ['multiple', ['1', 'Shift+4'], [1, 2, 3, 4]],
    ['multiple', ['1', 'Shift+4', 'Shift+4', 'Shift+2'], [1, 2]],
  ] as const)('with the mouse, in the mode %s: %o', async (selectionMode, clicks, expected) => {
    const list = await showRows({ selectionMode });
    for (const click of clicks) {
      // Reversing puts the key first whether or not there is a modifier: `Shift+4` gives `4` and
      // `Shift`, while a plain `1` leaves `modifier` undefined.
      const [key, modifier] = click.split('+').reverse();
      await userEvent.click(getItem(list, Number(key)), {
        modifiers: modifier ? [modifier as 'Shift' | 'ControlOrMeta'] : [],
      });
    }
    expect(getSelected(list)).toEqual(expected);
    // Browsers extend the text selection on a Shift click, so the list has to keep that from
    // happening.
    expect(String(getSelection())).toBe('');
    // `aria-selected` may stand on the item or on an element inside it. `querySelector` looks only
    // at descendants, hence the extra `matches`.
    const marked = getItems(list).filter(
      (item) => item.querySelector('[aria-selected="true"]') ?? item.matches('[aria-selected="true"]'),
    );
    expect(marked.map((item) => (item as unknown as { key: unknown }).key)).toEqual(expected);
  });

  it('begins with an array of no keys', async () => {
    expect((await showRows()).selection).toEqual([]);
  });

  it('shows what the page selects while the items are being made', async () => {
    // Each `await null` lets one turn of the microtask queue pass. Going from 0 to 9 turns sets
    // `selected` at different moments of the list’s start, since an assignment between two of its
    // steps could otherwise get lost.
    for (let steps = 0; steps < 10; steps++) {
      const list = addList({ data: toData(makeRows(3)), selectionMode: 'single' });
      for (let i = 0; i < steps; i++) await null;
      list.selected = new KeySetImpl([2]);
      await whenReady();
      expect(getItem(list, 2).querySelector('[aria-selected="true"]'), `after ${steps} steps`).not.toBeNull();
    }
  });

  it('keeps one selected where that is required, also after it has gone', async () => {
    const rows = makeRows(3);
    const list = await showList({ data: toData(rows), selectionMode: 'single', selectionRequired: true });
    expect(getSelected(list)).toEqual([0]);
    await userEvent.click(getItem(list, 0));
    // A click on the selected item doesn’t clear it, as that would leave nothing selected.
    expect(getSelected(list)).toEqual([0]);
    // Row 0 is missing from the new data, so the selection moves to the first row that is left,
    // and `firstSelectedItem` must carry that row’s data as well as its key.
    list.data = toData(rows.slice(1));
    await whenReady();
    expect(getSelected(list)).toEqual([1]);
    expect(list.firstSelectedItem).toEqual({ key: 1, data: rows[1] });
  });

  it('selects an item where that is required as soon as there is one', async () => {
    const rows = ko.observableArray<object>();
    const list = await showList({ data: toData(rows), selectionMode: 'single', selectionRequired: true });
    // The list was empty when it started, so the required selection can only be made once this row
    // arrives.
    rows.push({ id: 1 });
    await whenReady();
    expect(getSelected(list)).toEqual([1]);
  });

  it('selects another item where that is required when the data tell of its row for the last time', async () => {
    const rows = ko.observableArray<object>(makeRows(4));
    const data = toData(rows);
    // With no capabilities reported, the list can’t count on the provider to look rows up by key
    // and has to work from what the change events tell it.
    data.getCapability = () => null;
    const list = await showList({ data, selectionRequired: true, selectionMode: 'single', selection: [1] });
    rows([3, 2, 1, 0].map((place) => rows()[place]));
    await whenReady();
    expect(getSelected(list)).toEqual([1]);
    // The order is now 3, 2, 1, 0. The first call removes the selected row 1, which brings row 0
    // to index 2, and the second removes that too. Rows 3 and 2 remain, and the first of them gets
    // selected.
    rows.splice(2, 1);
    rows.splice(2, 1);
    await whenReady();
    expect(getSelected(list)).toEqual([3]);
  });

  it('goes on with a range whose end has changed or is far away', async () => {
    const rows = ko.observableArray<object>(makeRows(700));
    const list = await showList({
      data: toData(rows),
      selectionMode: 'multiple',
      scrollPolicyOptions: { fetchSize: 350 },
    });
    await userEvent.click(getItem(list, 3));
    await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}');
    // The new object has the same key as the end of the range, which must go on from there: 3 to 4
    // becomes 3 to 5.
    rows.splice(4, 1, { id: 4, name: 'new' });
    await whenReady();
    await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}');
    expect(getSelected(list)).toEqual([3, 4, 5]);
    // At the bottom, the range’s end is far out of view. The next Shift and Down must still extend
    // it from 5 to 6, not from a row that happens to be in sight.
    list.scrollTop = list.scrollHeight;
    await whenScrolled();
    await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}');
    expect(getSelected(list)).toEqual([3, 4, 5, 6]);
  });

  it('lets the page judge rows in a range by all that it knows of them, also where they are far away', async () => {
    const data = toData(makeRows(900));
    const list = await showList({
      data,
      selectionMode: 'multiple',
      item: {
        // The answer depends on the element, the data source and the index. If the context lacked
        // one of these for rows out of view, they would count as not selectable and be missing
        // from the range.
        selectable: ({ componentElement, datasource, index }) =>
          (componentElement as Element).localName === 'zq-list-view' &&
          datasource === data &&
          Number(index) % 2 === 0,
      },
      scrollPolicyOptions: { fetchSize: 900 },
    });
    await userEvent.click(getItem(list, 0));
    list.scrollTop = list.scrollHeight;
    await whenScrolled();
    await userEvent.click(getItem(list, 898), { modifiers: ['Shift'] });
    // The range covers the indices 0 to 898, of which the even ones can be selected: 450 keys, the
    // last being 2 × 449 = 898.
    expect(getSelected(list)).toEqual(Array.from({ length: 450 }, (_, i) => 2 * i));
  });

  it('leaves clicks on a label and on another list to those', async () => {
    const template = `<template slot="itemTemplate"><p><label>Done <input type="checkbox"></label></p>
      <zq-list-view selection-mode="single"><li id="part">Part</li></zq-list-view></template>`;
    const list = await showList({ data: toData(makeRows(1)), selectionMode: 'single' }, template);
    // The position near the left edge hits the word “Done” and not the checkbox, so it is the
    // label that has to pass the click on. If the list cancelled the click, the box would stay
    // unchecked.
    await userEvent.click(list.querySelector('label')!, { position: { x: 3, y: 5 } });
    await userEvent.click(document.getElementById('part')!);
    expect(list.querySelector('input')!.checked).toBe(true);
    expect(getSelected(list.querySelector('zq-list-view')!)).toEqual(['part']);
    expect(getSelected(list)).toEqual([]);
  });

  // The number at the end of each case is how many actions are expected and also how many items
  // end up selected: a press left to the control brings neither, a press taken for the item brings
  // one of each.
  it.each([
    ['a button that Tab passes by', '<button tabindex="-1"></button>', 0],
    ['the icon of a field', '<a role="button" tabindex="-1"></a>', 0],
    [
      'a button that the page takes for a part of the item',
      '<button tabindex="-1" data-zq-tabmod="-1"></button>',
      1,
    ],
  ])('leaves a press to a control, unless the page doesn’t: on %s', async (_, control, actions) => {
    const template = `<template slot="itemTemplate"><p><input>${control}</p></template>`;
    const list = await showList({ data: toData(makeRows(1)), selectionMode: 'single' }, template);
    const action = listen(list, 'zqItemAction');
    // Calling `click` needs no spot to aim at, which suits controls without content. The selector
    // takes the last child because an input stands before the control.
    list.querySelector<HTMLElement>('p > :last-child')!.click();
    expect(action).toHaveBeenCalledTimes(actions);
    expect(getSelected(list)).toHaveLength(actions);
  });

  it('follows rows that change or go', async () => {
    const rows = ko.observableArray<object>(makeRows(3));
    const data = new ArrayDataProvider<unknown, object>(rows, { keyAttributes: 'id' });
    const list = await showList({ data, selectionMode: 'single', selectionRequired: true });
    // The key stays the same while the row object is new, so the selection holds but
    // `firstSelectedItem` must give the new data.
    rows.splice(0, 1, { id: 0, name: 'new' });
    await whenReady();
    expect(list.firstSelectedItem).toEqual({ key: 0, data: { id: 0, name: 'new' } });
    rows.shift();
    await whenReady();
    expect(getSelected(list)).toEqual([1]);
    // The row count told to assistive technology has to follow the removal as well: three rows
    // less one.
    expect(list.querySelector('ul')!.ariaRowCount).toBe('2');
  });

  it.each([
    ['selected', null],
    ['selectionMode', 'none'],
  ] as const)('marks nothing any more when the page sets %s to %s', async (name, value) => {
    const list = await showRows({ selectionMode: 'single', selected: new KeySetImpl([1]) });
    list.setProperty(name, value as never);
    await whenReady();
    expect(list.querySelector('.zq-selected, [aria-selected="true"]')).toBeNull();
    // Setting `selected` to null must also empty the older property `selection`, which stays an
    // array.
    if (name === 'selected') expect(list.selection).toEqual([]);
  });
});

it('is one stop for Tab, and leads through its items by the arrows', async () => {
  // Item 2 refuses the focus, so the arrows have to step over it.
  const list = await showRows({ selectionMode: 'multiple', item: { focusable: (item) => item.key !== 2 } });
  const action = listen(list, 'zqItemAction');
  // Gives Tab somewhere to go after the list, which shows that one press leaves it.
  document.body.append(document.createElement('button'));
  await userEvent.tab();
  expect(list.currentItem).toBe(0);
  // From 0, the first Down goes to 1 and the second to 3, past 2. The space between the braces is
  // a key press too and selects item 3; Enter then triggers its action.
  await userEvent.keyboard('{ArrowDown}{ArrowDown} {Enter}');
  expect([list.currentItem, getSelected(list)]).toEqual([3, [3]]);
  expect(action.mock.calls[0][0].context.key).toBe(3);
  await userEvent.keyboard('{Shift>}{ArrowDown}{ArrowDown}{/Shift}');
  expect(getSelected(list)).toEqual([3, 4, 5]);
  await userEvent.keyboard('{Home}');
  expect(list.currentItem).toBe(0);
  await userEvent.tab();
  expect(document.activeElement?.localName).toBe('button');
  // Home made item 0 the current one, so coming back into the list has to put the focus there.
  takeTabStop(list);
  expect(getItem(list, 0).contains(document.activeElement)).toBe(true);
});

it('lets the keyboard into the controls of an item with F2, and out with Escape', async () => {
  const template =
    '<template slot="itemTemplate"><p><button>Start</button><button>Stop</button></p></template>';
  const list = await showList({ data: toData(makeRows(3)) }, template);
  await userEvent.tab();
  await userEvent.keyboard('{F2}');
  expect(document.activeElement?.textContent).toBe('Start');
  await userEvent.tab();
  expect(document.activeElement?.textContent).toBe('Stop');
  // Tab goes round within the item: after the last button comes the first one again, until Escape
  // gives the arrows back to the list.
  await userEvent.tab();
  expect(document.activeElement?.textContent).toBe('Start');
  await userEvent.keyboard('{Escape}{ArrowDown}');
  expect(list.currentItem).toBe(1);
});

describe('a tree', () => {
  // Each call makes a new provider, so no test sees rows or state of another.
  const makeTree = () =>
    new ArrayTreeDataProvider<unknown, object>(
      [
        {
          id: 'a',
          name: 'Hall 1',
          children: [
            { id: 'a1', name: 'Press' },
            { id: 'a2', name: 'Oven' },
          ],
        },
        { id: 'b', name: 'Yard', children: [{ id: 'b1', name: 'Crane' }] },
      ],
      { keyAttributes: 'id' },
    );

  it('opens and closes its groups, by the keys and from outside, and lets the page refuse', async () => {
    const list = await showList({ data: makeTree(), expanded: new KeySetImpl(['b']) });
    expect(getKeys(list)).toEqual(['a', 'b', 'b1']);
    const log: string[] = [];
    for (const type of ['zqBeforeExpand', 'zqExpand', 'zqCollapse']) {
      list.addEventListener(type, (event) => log.push(`${type} ${(event as CustomEvent).detail.key}`));
    }
    await userEvent.tab();
    await userEvent.keyboard('{ArrowRight}');
    await whenReady();
    expect(getKeys(list)).toEqual(['a', 'a1', 'a2', 'b', 'b1']);
    expect(log).toEqual(['zqBeforeExpand a', 'zqExpand a']);
    // Assigning the set from outside replaces it as a whole: `a` stays open, and `b`, which isn’t
    // in it, has to close and lose its items.
    list.setProperty('expanded', new KeySetImpl(['a']));
    await whenReady();
    expect(getItem(list, 'b').querySelector('.zq-listview-group li')).toBeNull();

    list.addEventListener('zqBeforeExpand', (event) => event.preventDefault());
    // With `b` closed, it is the last item, so End reaches it and the right arrow asks to open it.
    // The listener refuses, and `expanded` must not contain the key even though the user asked.
    await userEvent.keyboard('{End}{ArrowRight}');
    await whenReady();
    expect(list.expanded!.has('b')).toBe(false);
  });

  it('shows cards side by side in their groups, and leads from one group to the next', async () => {
    const list = addList({ data: makeTree(), display: 'card', expanded: new KeySetImpl(['a', 'b']) });
    // Narrow cards make sure that a1 and a2 fit next to each other; the equal `offsetTop` below
    // confirms that they share a row.
    list.style.setProperty('--zq-listview-card-width', '5rem');
    await whenReady();
    expect(getItem(list, 'a1').offsetTop).toBe(getItem(list, 'a2').offsetTop);
    await userEvent.click(getItem(list, 'a1'));
    const visited = [];
    for (const key of ['Down', 'Down', 'Up', 'Up']) {
      await userEvent.keyboard(`{Arrow${key}}`);
      visited.push(list.currentItem);
    }
    // Down from a1 goes to the header `b`, not to a2 beside it, and then to b1. Going back up past
    // `b` enters the group above at its last card, a2.
    expect(visited).toEqual(['b', 'b1', 'b', 'a2']);
    expect(getComputedStyle(document.activeElement!).outlineStyle).toBe('solid');
  });

  it('keeps the controls of its items out of the tab order, also of those that come later', async () => {
    const children = ko.observableArray<object>(makeRows(2));
    const data = new ArrayTreeDataProvider<unknown, object>([{ id: 'a', children }], { keyAttributes: 'id' });
    const template = '<template slot="itemTemplate"><p><button>Start</button></p></template>';
    const list = await showList({ data, expanded: new KeySetImpl(['a']) }, template);
    // The new child gets its button after the list has already dealt with the others. The group’s
    // own item has one too, which makes three buttons in all.
    children.splice(0, 1, { id: 0, name: 'new' });
    await whenReady();
    const buttons = [...list.querySelectorAll('button')];
    expect(buttons.map(({ tabIndex }) => tabIndex)).toEqual([-1, -1, -1]);
  });

  it('keeps its open groups filled when all rows come anew', async () => {
    // Builds new objects with the same keys on each call, so open groups can be recognised only by
    // key, not by object. It hides the imported `makeRows` within this test.
    const makeRows = () => [{ id: 'a', children: [{ id: 'a1', children: [{ id: 'a2' }] }] }, { id: 'b' }];
    const rows = ko.observableArray<object>(makeRows());
    const data = new ArrayTreeDataProvider<unknown, object>(rows, { keyAttributes: 'id' });
    const list = await showList({ data, expanded: new KeySetImpl(['a', 'a1']) });
    rows(makeRows());
    await whenReady();
    expect(getKeys(list)).toEqual(['a', 'a1', 'a2', 'b']);
  });

  it('keeps the items of a group that a slow device takes long to make', async () => {
    const children = Array.from({ length: 40 }, (_, id) => ({ id }));
    const renderer = () => {
      const end = performance.now() + 10;
      // Keeps the thread busy for 10 ms a row, so the 40 children take at least 400 ms. The group
      // must not be taken for finished, or be cut short, in that time.
      while (performance.now() < end);
      return 'row';
    };
    const list = await showList({
      data: new ArrayTreeDataProvider<unknown, object>([{ id: 'a', children }], { keyAttributes: 'id' }),
      expanded: new KeySetImpl(['a']),
      item: { renderer },
    });
    // The 40 children and the item of the group itself.
    expect(getKeys(list)).toHaveLength(41);
  });

  it('does what the page says while a group opens', async () => {
    const list = await showList({ data: makeTree() });
    list.expanded = new KeySetImpl(['a', 'b']);
    // Comes right after the first assignment, before the rows of either group can be there. Group
    // `a` must not turn up later from work already begun for it.
    list.expanded = new KeySetImpl(['b']);
    await whenReady();
    expect(getKeys(list)).toEqual(['a', 'b', 'b1']);
  });

  it.each([
    ['itself', false],
    ['by a binding', true],
  ])('keeps one group open when the page says so %s before each opens', async (_, isBound) => {
    const expanded = ko.observable(new KeySetImpl<unknown>());
    const markup = '<zq-list-view data="[[data]]" expanded="{{expanded}}"></zq-list-view>';
    const list = (await bind(markup, { data: makeTree(), expanded })).querySelector('zq-list-view')!;
    // Runs before a group opens and leaves only its key in the set. The two cases reach the list
    // by different ways: one writes the observable, which the two-way binding passes on, and the
    // other sets the property directly.
    list.addEventListener('zqBeforeExpand', ({ detail }) => {
      const keys = new KeySetImpl([detail.key]);
      if (isBound) expanded(keys);
      else list.expanded = keys;
    });
    // The second click comes while the first group still opens.
    for (const key of ['a', 'b']) (getItem(list, key).firstElementChild as HTMLElement).click();
    await whenReady();
    // Opening `b` replaced the set that held `a`, so `a` must end up closed although its opening
    // had begun first.
    expect(getKeys(list)).toEqual(['a', 'b', 'b1']);
  });

  it('keeps the items of a group that take long to make', async () => {
    const data = new ArrayTreeDataProvider([{ id: 'a', children: makeRows(20) }], { keyAttributes: 'id' });
    // This renderer returns nothing and takes 20 ms for each item, so the group and its 20
    // children need at least 420 ms.
    const renderer = () => {
      const end = performance.now() + 20;
      while (performance.now() < end);
    };
    const list = await showList({ data, item: { renderer }, expanded: new KeySetImpl(['a']) }, '');
    expect(getKeys(list)).toHaveLength(21);
  });
});

it('shows the items of its own markup, also after a refresh', async () => {
  // Without `data`, the `li` elements are the items and their ids the keys. The refresh must find
  // them again with their text and order unchanged, not add or lose any.
  const list = await showList({ selectionMode: 'single' }, '<li id="one">One</li><li id="two">Two</li>');
  await userEvent.click(document.getElementById('two')!);
  expect(getSelected(list)).toEqual(['two']);
  list.refresh();
  await whenReady();
  expect(getItems(list).map(({ textContent }) => textContent)).toEqual(['One', 'Two']);
});

it('says that there is nothing, or that the rows couldn’t be had', async () => {
  const list = await showList({ data: toData([]) });
  expect(list.textContent).toContain('Nothing to show');
  const error = catchErrors();
  const data = toData(makeRows(3));
  // Throws at once instead of returning an iterator that fails later, so the list has to catch
  // errors of the call itself too.
  data.fetchFirst = () => {
    throw new Error('server down');
  };
  list.data = data;
  await whenReady();
  expect(list.textContent).toContain('couldn’t be loaded');
  // A failed fetch says nothing about whether there are rows, so the text for an empty list must
  // not appear beside the error.
  expect(list.textContent).not.toContain('Nothing to show');
  expect(error).toHaveBeenCalledOnce();
});

it('says that there is nothing in the words of the page, and not before it knows', async () => {
  // The promise’s `resolve` is kept here, so the test decides when the provider answers.
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const list = addList({ data: holdAnswers(toData([]), () => answered) });
  // The role shows that the list has set itself up. `whenReady` can’t serve here, as the fetch is
  // still being held.
  await expect.poll(() => list.querySelector('ul')?.role).toBe('grid');
  // The text changes while the fetch is pending: it mustn’t show yet, but must be the one used as
  // soon as the empty answer arrives.
  list.setProperty('translations.msgNoData', 'No machines');
  expect(list.textContent).not.toContain('No machines');
  answer();
  await whenReady();
  expect(list.textContent).toContain('No machines');
});

it('marks the suggestions that it begins with', async () => {
  const rows = ko.observableArray<Row>(makeRows(5));
  const data = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
  // Kept before it is replaced, and called with `data` as `this` below, since the method has been
  // taken off its object.
  const { fetchFirst } = data;
  const suggested = [0, 1, 3];
  data.fetchFirst = (parameters) => {
    const blocks = fetchFirst.call(data, parameters)[Symbol.asyncIterator]();
    // Passes each block on unchanged apart from a `suggestion` flag in the metadata of every item,
    // true for the keys 0, 1 and 3.
    const next = async () => {
      const result = await blocks.next();
      for (const item of result.value.metadata) item.suggestion = suggested.includes(item.key as number);
      return result;
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  };
  const list = await showList({ data });
  const getMarked = () =>
    getKeys(list).filter((key) => getItem(list, key).matches('.zq-listview-suggestion'));
  // Only an unbroken run of suggestions from the top is marked. Row 2 ends it, so 3 stays unmarked
  // for all its flag.
  expect(getMarked()).toEqual([0, 1]);
  rows.splice(2, 1);
  await whenReady();
  // Without row 2, the run reaches 3. A new row at index 1, which is no suggestion, then cuts it
  // down to 0 alone, so the marks have to be worked out again after each change.
  expect(getMarked()).toEqual([0, 1, 3]);
  rows.splice(1, 0, { id: 'new' });
  await whenReady();
  expect(getMarked()).toEqual([0]);
});

it('leaves what shows that the user pulls it down', async () => {
  const list = addList({ data: toData(makeRows(3)) });
  PullToRefreshUtils.setupPullToRefresh(list, async () => list.refresh(), {});
  await whenReady();
  // The link belongs to the pull-to-refresh panel inside the list, and clicking it refreshes the
  // list. The refresh must rebuild the items without sweeping that panel away.
  list.querySelector('a')!.click();
  await whenReady();
  expect([list.querySelector('a')?.textContent, getKeys(list)]).toEqual(['Refresh', [0, 1, 2]]);
});

it('lets renderers reach the component, also on a plain element', async () => {
  const element = document.createElement('ul');
  document.body.replaceChildren(element);
  const modes: unknown[] = [];
  const renderer = ({ component }: { component?: (...call: string[]) => unknown }) => {
    modes.push(component?.('option', 'selectionMode'));
  };
  const options = { data: toData(makeRows(1)), selectionMode: 'multiple', item: { renderer } };
  // Creates the list through the jQuery plugin on a plain `ul`, where there is no custom element.
  // Renderers must still get `component`, a function that takes the name of a method and its
  // arguments.
  ($(element) as unknown as { zqListView(options: object): void }).zqListView(options);
  await whenReady();
  expect(modes).toEqual(['multiple']);
});

it('takes records from a theme, quoted or not', () => {
  const { documentElement } = document;
  documentElement.style.setProperty('--zq-test-quoted', `'{"effect": "fadeIn"}'`);
  // `String.raw` keeps the backslashes, so they reach the style sheet value and have to be taken
  // out before the JSON can be parsed.
  documentElement.style.setProperty('--zq-test-escaped', String.raw`"{\"effect\": \"fadeIn\"}"`);
  documentElement.style.setProperty('--zq-test-bare', '[{"effect": "fadeIn"}]');
  const names = { quoted: '--zq-test-quoted', escaped: '--zq-test-escaped', bare: '--zq-test-bare' };
  expect(_zqListView.getComplexCSSVariable(names)).toEqual({
    quoted: { effect: 'fadeIn' },
    escaped: { effect: 'fadeIn' },
    bare: [{ effect: 'fadeIn' }],
  });
  // The properties stand on the root element, which outlives this test.
  documentElement.removeAttribute('style');
});

describe('scrolling', () => {
  it('goes to a row that is still to be fetched, and tells the page where it stands', async () => {
    const list = await showRows({ scrollPosition: { key: 300 } }, 500);
    const { top } = getItem(list, 300).getBoundingClientRect();
    // With 0 digits, `toBeCloseTo` allows a difference of less than half a pixel, which leaves
    // room for fractional layouts.
    expect(top).toBeCloseTo(list.getBoundingClientRect().top, 0);
    list.scrollTop = 0;
    await whenScrolled();
    expect(list.scrollPosition).toMatchObject({ key: 0, y: 0 });
  });

  it.each([
    ['the key of a row still to be fetched', 300, { key: 300 }],
    ['its index', 300, { index: 300 }],
    ['the key of a row near the end of those fetched', 24, { key: 24 }],
  ])('goes to where the page wants it later: to %s', async (_, key, scrollPosition) => {
    const list = await showRows({}, 500);
    // `getBoundingClientRect` includes the border, so the row has to come to rest 10 px below the
    // list’s outer edge. Measuring from that edge without the border would put the row in the
    // wrong place.
    list.style.border = '10px solid';
    list.scrollPosition = scrollPosition;
    await whenReady();
    const { top } = getItem(list, key).getBoundingClientRect();
    expect(top).toBeCloseTo(list.getBoundingClientRect().top + 10, 0);
    expect(list.scrollPosition).toMatchObject({ key, offsetY: 0 });
  });

  it('goes back to where it was, also where it may not look for keys, and to a card', async () => {
    const data = toData(makeRows(200));
    data.getCapability = () => null;
    // Key and index name the same row, so the index can lead there when the key can’t be looked
    // up. The list must report all three values back, also the 5 px into the row.
    const scrollPosition = { key: 100, index: 100, offsetY: 5 };
    const list = await showList({ data, scrollPosition });
    expect(list.scrollPosition).toMatchObject(scrollPosition);
    const cards = await showRows({ display: 'card', scrollPosition: { index: 100 } }, 200);
    expect(cards.scrollPosition).toMatchObject({ key: 100, offsetY: 0 });
  });

  it('stays where it is when the current row goes far away from there', async () => {
    const rows = ko.observableArray<object>(makeRows(50));
    const list = await showList({ data: toData(rows) });
    await userEvent.click(getItem(list, 0));
    list.scrollTop = 400;
    await whenScrolled();
    const { key } = list.scrollPosition!;
    // Removes the current row 0, so row 1 becomes current. It lies far above the visible part, and
    // making it current must not scroll the list up to it: the key at the top stays the same.
    rows.shift();
    await whenReady();
    await whenScrolled();
    expect([list.currentItem, list.scrollPosition!.key]).toEqual([1, key]);
  });

  it('stays in an item that is higher than the list, and shows the start of the next one', async () => {
    const list = await showRows({}, 3);
    for (const { style } of getItems(list)) style.height = '500px';
    list.scrollTop = 150;
    getItem(list, 0).click();
    // Item 0 fills the list at 150 px down, so there is nothing to bring into view; jumping to its
    // start would move what the user is reading.
    expect(list.scrollTop).toBe(150);
    getItem(list, 1).click();
    const { top } = getItem(list, 1).getBoundingClientRect();
    expect(top).toBeCloseTo(list.getBoundingClientRect().top, 0);
  });

  it('stays where the user is who has pressed the list only to scroll it', async () => {
    const list = await showRows({}, 100);
    // A scripted `mousedown` doesn’t move the focus as a real one does, so the next line does that
    // by hand. Focus that came by the mouse must not pull the list back to its current item.
    list.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    list.querySelector('ul')!.focus();
    list.scrollTop = 400;
    await whenScrolled();
    // More than 25 items show that scrolling has fetched further rows, and that their arrival has
    // left the position alone too.
    expect([getItems(list).length > 25, list.scrollTop]).toEqual([true, 400]);
  });

  it('stays where it is when the page moves the list', async () => {
    const list = await showRows({ scrollPosition: { key: 15 } }, 50);
    const { scrollTop } = list;
    // Appending an element that is already in the page takes it out and puts it in again, and the
    // browser then drops its scroll position. The list has to restore it.
    document.body.append(list);
    await whenReady();
    // The check for more than 0 makes sure that there was a position to lose.
    expect([scrollTop > 0, list.scrollTop]).toEqual([true, scrollTop]);
  });

  it.each([
    ['the list', undefined],
    ['the page', 'html'],
  ])(
    'goes to a row below the headers of its groups, which stay in sight when %s scrolls',
    async (_, scroller) => {
      // Enough for the row to come to the top of a high window.
      const halls = Array.from({ length: 6 }, (_, i) => ({
        id: `hall ${i}`,
        name: `Hall ${i}`,
        children: makeRows(20).map(({ name }, j) => ({ id: 100 * i + j, name })),
      }));
      const plant = { id: 'plant', name: 'Plant', children: halls };
      const list = addList({
        data: new ArrayTreeDataProvider<unknown, object>([plant], { keyAttributes: 'id' }),
        expanded: new KeySetImpl(['plant', ...halls.map(({ id }) => id)]),
        scrollPolicyOptions: { scroller },
        scrollPosition: { key: 105 },
      });
      // A list as high as its content can’t scroll itself, so the page has to.
      if (scroller) list.style.height = 'auto';
      await whenReady();
      const [plantBox, hallBox, rowBox] = ['plant', 'hall 1', 105].map((key) => {
        const item = getItem(list, key);
        // The element of a group also spans its children, so for the plant and the hall only the
        // header inside it is measured. Row 105 has no such header and is measured itself; it is
        // the row at index 5 in hall 1.
        return (item.querySelector(':scope > .zq-listview-group-item') ?? item).getBoundingClientRect();
      });
      // The headers stack up: the plant at the top of whatever scrolls, which is 0 for the window,
      // then the hall below it, then the row. A scroll that ignored the headers would leave the
      // row hidden behind them.
      expect(plantBox.top).toBeCloseTo(scroller ? 0 : list.getBoundingClientRect().top, 0);
      expect(hallBox.top).toBeCloseTo(plantBox.bottom, 0);
      expect(rowBox.top).toBeCloseTo(hallBox.bottom, 0);
      expect(list.scrollPosition).toMatchObject({ key: 105, offsetY: 0 });
    },
  );

  it('makes only what can be seen of the thousands that fill an empty list', async () => {
    const rows = ko.observableArray<object>([]);
    const list = await showList({ data: toData(rows) });
    rows(makeRows(5000));
    await whenReady();
    // The rows come by a change of the array and not by a fetch in blocks, so nothing but the list
    // itself limits how many elements get made.
    expect(getItems(list).length).toBeLessThan(60);
    expect(getKeys(list).slice(0, 3)).toEqual([0, 1, 2]);
  });

  it('keeps the elements of a long list few', async () => {
    const list = await showRows({ scrollPolicyOptions: { fetchSize: 200 } }, 5000);
    // Each jump to the end calls for the next block of 200 rows, so far more rows than 700 get
    // loaded while the elements of those out of sight have to go.
    for (let i = 0; i < 12; i++) {
      list.scrollTop = list.scrollHeight;
      await whenScrolled();
    }
    expect(getItems(list).length).toBeLessThan(700);
    // Elements that are gone must keep their room, and their data must stay within reach, as the
    // lookup of index 1000 shows.
    expect(list.scrollHeight).toBeGreaterThan(1500 * 20);
    expect(list.getDataForVisibleItem({ index: 1000 })).toMatchObject({ id: 1000 });
    // All rows are equally high, so 310 heights down row 310 must start exactly at the top. An
    // error in the room kept for removed rows would show as another key or an offset.
    list.scrollTop = 310 * getItems(list)[0].offsetHeight;
    await whenScrolled();
    expect(list.scrollPosition).toMatchObject({ key: 310, offsetY: 0 });
  });
});

it('keeps as much room for a row to come as the others take', async () => {
  const list = addList({ data: toData(makeRows(60)), scrollPolicyOptions: { fetchSize: 10 } });
  const style = document.createElement('style');
  style.textContent = '.zq-listview-item-element { height: 70px }';
  // The style goes in before the first `await`, so the rows have their 70 px from the time they
  // are first measured. The placeholder for rows to come must take up the same height.
  list.before(style);
  await whenReady();
  const placeholder = list.querySelector<HTMLElement>('.zq-listview-load-more .zq-listview-item')!;
  expect(placeholder.offsetHeight).toBe(70);
});
