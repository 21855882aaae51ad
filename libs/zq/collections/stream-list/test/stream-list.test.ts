/*
 * Runs the stream list in a real browser page, against array providers whose answers can be held
 * back or made to fail. Most tests call `show`, which binds a list with rows of a fixed height,
 * then scroll, type or change the observable rows, and wait with `whenReady` before they look at
 * the page. Because the heights are fixed, scroll offsets can be worked out from row numbers. The
 * tests cover reading on, scroll positions, groups, the focus, and skeletons for late rows.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { type DataProvider, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { KeySetImpl } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';
import { StreamList } from 'zqs/zqstreamlist';
import { holdAnswers } from '../../../data/test/held-answers';
import { bind, takeTabStop, whenReady } from '../../../test/page';
import { catchErrors } from '../../test/collection-page';

interface Row {
  id: number;
  name: string;
  children?: ko.ObservableArray<Row>;
}

/**
 * Ids run on from `first`, and the name repeats the id, so a text in the page tells which key it
 * belongs to.
 */
const makeRows = (count: number, first = 0): Row[] =>
  Array.from({ length: count }, (_, i) => ({ id: first + i, name: `row ${first + i}` }));
/**
 * The children take the ids right after the group's own: `makeGroup(200, 60)` uses 201 to 260.
 * Groups in one tree must therefore lie further apart than their counts, or keys would occur
 * twice.
 */
const makeGroup = (id: number, count: number): Row => ({
  id,
  name: `group ${id}`,
  children: ko.observableArray(makeRows(count, id + 1)),
});
const toRows = (rows: Row[] | ko.ObservableArray<Row>) =>
  new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
const toTree = (rows: Row[] | ko.ObservableArray<Row>) =>
  new ArrayTreeDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });

/**
 * Every row is 20 pixels high in a list of 200, so ten fill it and row n of a flat list starts at
 * n × 20. The buttons around the list give Tab a place to come from and to go to. A `data` in
 * `viewModel` replaces the first argument, which lets a test pass an observable and change the
 * provider later.
 */
async function show(data: DataProvider, attributes = '', viewModel: object = {}) {
  const main = await bind(
    `<style>zq-stream-list { height: 200px } .zq-stream-list-item, .zq-stream-list-group {
        height: 20px; min-height: 0; padding: 0; border: none; }</style>
      <button>Before</button>
      <zq-stream-list aria-label="Rows" data="[[data]]" ${attributes}>
        <template slot="itemTemplate" data-zq-as="item">
          <zq-bind-text value="[[item.data.name]]"></zq-bind-text><input type="text" style="height: 10px">
        </template>
        <template slot="groupTemplate" data-zq-as="group">
          <zq-bind-text value="[[group.data.name]]"></zq-bind-text>
          <i :hidden="[[!group.metadata.expanded]]"></i>
        </template>
      </zq-stream-list><button>After</button>`,
    { data, ...viewModel },
  );
  const list = main.querySelector('zq-stream-list')!;
  // Looks the rows up anew at each call, since they come and go. Skeletons have the role
  // `presentation` and are not counted.
  const getItems = () => [...list.querySelectorAll<HTMLElement>('[role="listitem"], [role="treeitem"]')];
  const getTexts = () => getItems().map((item) => item.textContent?.trim());
  // For a text that is not shown the index is -1, which gives undefined. One test relies on that
  // to show that a row has not been read.
  const getItem = (text: string) => getItems()[getTexts().indexOf(text)];
  return { list, getItems, getTexts, getItem };
}

/**
 * The browser sends scroll events with the next frame, so the first wait lets the list hear of the
 * move and the second lets a frame pass with what it did. A `top` beyond the end is cut to the
 * end, which is why tests may pass `scrollHeight`.
 */
async function scrollTo(list: HTMLElement, top: number): Promise<void> {
  list.scrollTop = top;
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  await whenReady();
}

/**
 * An input has no text content, so this tells rows and buttons apart but gives an empty text for a
 * field. Tests compare fields with `document.activeElement` itself.
 */
const getFocused = () => document.activeElement?.textContent?.trim();

describe('a stream of rows', () => {
  it('reads on as the user scrolls, up to what it may show', async () => {
    const { list, getTexts } = await show(toRows(makeRows(200)), 'scroll-policy-options.max-count="60"');
    expect(getTexts()).toEqual(makeRows(25).map(({ name }) => name));
    expect([list.querySelector('[role="list"]')?.ariaLabel, getTexts().length]).toEqual(['Rows', 25]);
    // At 25 rows a time, two more reads reach the limit of 60. The further rounds show that the
    // list stops there, though the provider has 200 rows.
    for (let i = 0; i < 6; i++) await scrollTo(list, list.scrollHeight);
    expect(getTexts()).toEqual(makeRows(60).map(({ name }) => name));
    expect(list.querySelector('.zq-stream-list-skeleton')).toBeNull();
  });

  it('reads until it is full, and all when the page wants that', async () => {
    const rows = toRows(makeRows(90));
    // Three rows make 60 of the 200 pixels, so one read can't fill the list. It has to go on
    // without any scrolling until more than ten rows are there.
    expect((await show(rows, 'scroll-policy-options.fetch-size="3"')).getTexts().length).toBeGreaterThan(10);
    expect((await show(rows, 'scroll-policy="loadAll"')).getTexts().length).toBe(90);
  });

  it('reads on once it is shown again when all of its rows have gone meanwhile', async () => {
    const rows = ko.observableArray(makeRows(60));
    const { list, getTexts } = await show(toRows(rows));
    list.hidden = true;
    await scrollTo(list, 0);
    // Takes away just the 25 rows that have been read, while the list is hidden. Nothing is left
    // in it that could be scrolled, so showing it must be enough to make it read row 25.
    rows.splice(0, 25);
    await whenReady();
    list.hidden = false;
    await expect.poll(() => getTexts()[0]).toBe('row 25');
  });

  it('leaves what the user types alone while rows come and go', async () => {
    const rows = ko.observableArray(makeRows(50));
    const { list, getItem, getTexts } = await show(toRows(rows));
    // The digits 1, 2 and 3 are typed between the changes. The field ends with `123` only if the
    // same element keeps its focus and its value throughout.
    const field = getItem('row 12').querySelector('input')!;
    await userEvent.click(field);
    await userEvent.keyboard('1');
    rows.unshift(...makeRows(3, 900));
    rows.remove(({ id }) => id === 5);
    const place = rows().findIndex(({ id }) => id === 12);
    // The row now stands at 14: 12, plus three rows put before it, less row 5. A new object with
    // the same id takes its place, so the element must be kept by key and not by object.
    rows.splice(place, 1, { ...rows()[place], name: 'other' });
    await whenReady();
    await userEvent.keyboard('2');
    await scrollTo(list, list.scrollHeight);
    await userEvent.keyboard('3');
    expect([document.activeElement, field.value]).toEqual([field, '123']);
    expect(field.closest('[role="listitem"]')).toBe(getItem('other'));
    expect(getTexts().slice(0, 5)).toEqual(['row 900', 'row 901', 'row 902', 'row 0', 'row 1']);
  });

  it('keeps the focus on what comes to another place', async () => {
    const rows = ko.observableArray(makeRows(5));
    const { getItem } = await show(toRows(rows), 'scroll-policy="loadAll"');
    const field = getItem('row 3').querySelector('input')!;
    await userEvent.click(field);
    await userEvent.keyboard('a');
    rows.reverse();
    await whenReady();
    // The letter still goes into the field after the move, and Escape then takes the focus from
    // the field to its row.
    await userEvent.keyboard('b{Escape}');
    expect([field.value, document.activeElement]).toEqual(['ab', getItem('row 3')]);
    rows.push(...makeRows(145, 5));
    await whenReady();
    // Row 3 goes from index 1 to index 148 of 150 here, a far longer way than in the first
    // reversal, and now the row itself has the focus instead of its field.
    rows.reverse();
    await whenReady();
    expect(document.activeElement).toBe(getItem('row 3'));
  });

  it('says when rows are lost, and reads them when the user wants', async () => {
    const error = vi.fn();
    Logger.option('writer', { error, warn: vi.fn(), info: vi.fn(), log: vi.fn() });
    const provider = toRows(makeRows(60));
    // Bound to the provider, because it is called as a plain function below, once the method has
    // been replaced.
    const fetchFirst = provider.fetchFirst.bind(provider);
    let isDown = true;
    let requests = 0;
    provider.fetchFirst = (parameters) => {
      requests++;
      if (isDown) throw new Error('The answer was lost');
      return fetchFirst(parameters);
    };
    const { list, getTexts } = await show(provider);
    // One request only: the list doesn't try again by itself, but shows a notice and waits for a
    // click on it.
    expect([requests, list.textContent?.includes('couldn’t be loaded')]).toEqual([1, true]);
    isDown = false;
    await userEvent.click(list.querySelector('.zq-failure-notice')!);
    await whenReady();
    expect([getTexts().length, list.textContent?.includes('couldn’t')]).toEqual([25, false]);
    expect(error).toHaveBeenCalledOnce();
  });

  it('reads all rows again when the user wants, after an answer to a refresh was lost', async () => {
    catchErrors();
    const provider = toRows(makeRows(5));
    const { list } = await show(provider);
    // Put in place after the first rows have been read, so those don't count. The two calls
    // expected below are the refresh, which fails, and the read that the click starts, which
    // reaches the real method again.
    const fetchFirst = vi.spyOn(provider, 'fetchFirst').mockImplementationOnce(() => {
      throw new Error('The answer was lost');
    });
    provider.dispatchEvent(new DataProviderRefreshEvent());
    await whenReady();
    await userEvent.click(list.querySelector('.zq-failure-notice')!);
    await whenReady();
    expect([fetchFirst.mock.calls.length, list.querySelector('.zq-failure-notice')]).toEqual([2, null]);
  });

  it('tells where it is scrolled to, and goes where the page wants', async () => {
    const position = ko.observable<object>({ key: 12 });
    const { list, getItem } = await show(toRows(makeRows(100)), 'scroll-position="{{position}}"', {
      position,
    });
    // Row 12 starts at 12 × 20 = 240.
    expect(list.scrollTop).toBe(240);
    // Watches from here on, so that the renderings of the first display are not counted. The real
    // method still runs.
    const render = vi.spyOn(StreamList.prototype, 'render');
    await scrollTo(list, 105);
    // What it has told itself needs no rendering, which would make scrolling stutter.
    expect(render).not.toHaveBeenCalled();
    // 105 pixels are five whole rows and 5 pixels of row 5.
    expect(position()).toEqual({ y: 105, key: 5, parentKey: null, offsetY: 5 });
    await scrollTo(list, 100);
    // Just at the border between two rows the upper one is named: 100 is told as 20 pixels beyond
    // the top of row 4, not as the start of row 5.
    expect(position()).toEqual({ y: 100, key: 4, parentKey: null, offsetY: 20 });
    position({ y: 60 });
    await whenReady();
    expect(list.scrollTop).toBe(60);
    position({ key: 99 });
    await whenReady();
    // Row 99 has not been read yet, so the list stays where it was, at 60.
    expect([list.scrollTop, getItem('row 99')]).toEqual([60, undefined]);
  });

  it('goes from one place that the page has noted to another, and stays there when it moves', async () => {
    const position = ko.observable<object>({});
    const { list } = await show(toRows(makeRows(50)), 'scroll-position="{{position}}"', { position });
    const places: object[] = [];
    // Notes the positions as the list itself tells them, with pixels as well as key and offset.
    // Setting them back below starts from 300, so both steps are real moves.
    for (const top of [100, 300]) {
      await scrollTo(list, top);
      places.push(position());
    }
    for (const [i, top] of [100, 300].entries()) {
      position(places[i]);
      await whenReady();
      expect(list.scrollTop).toBe(top);
    }
    // An element that is moved in the document loses its scroll offset in the browser, so the list
    // has to bring it back by itself.
    document.body.prepend(list);
    await whenReady();
    expect(list.scrollTop).toBe(300);
    const tab = document.createElement('div');
    // Without a box the list has no scroll offset at all. It must remember 300 until it is
    // displayed again, and not take the 0 of the meantime for a move of the user.
    tab.style.display = 'none';
    document.body.append(tab);
    tab.append(list);
    // A whole frame passes without the list.
    await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    tab.style.display = '';
    await expect.poll(() => list.scrollTop).toBe(300);
  });

  it('can be scrolled by something around it', async () => {
    document.body.innerHTML = '<style>main { height: 300px; overflow: auto }</style>';
    const { list, getTexts } = await show(
      toRows(makeRows(200)),
      'scroll-policy-options.scroller="main" style="height: auto; overflow: visible"',
    );
    const main = list.closest('main')!;
    await scrollTo(main, main.scrollHeight);
    await scrollTo(main, main.scrollHeight);
    expect([getTexts().length > 50, getTexts().length < 200]).toEqual([true, true]);
    expect(list.scrollPosition?.key).toBeGreaterThan(10);
    const other = document.createElement('main');
    // Two elements match the selector `main` from now on. The list has to follow the one that it
    // has been moved into, take its place along, and listen to that one's scrolling.
    document.body.prepend(other);
    other.append(list);
    await whenReady();
    expect(other.scrollTop).toBeGreaterThan(0);
    await scrollTo(other, 40);
    expect(list.scrollPosition?.y).toBe(40);
  });

  it('goes to the place that the page wants in late rows, whatever its size is until then', async () => {
    const rows = toRows(makeRows(50));
    const [data, position] = [ko.observable(rows), ko.observable<object>({})];
    const { list } = await show(rows, 'scroll-position="{{position}}"', { data, position });
    let answer = () => {};
    const answered = new Promise<void>((resolve) => {
      // The executor of a promise runs at once, so `answer` is the real resolver before anything
      // can call it.
      answer = resolve;
    });
    data(holdAnswers(toRows(makeRows(50, 100)), () => answered));
    // Key 120 is wanted while the rows that contain it are still held back. The changes of width
    // must not make the list drop that wish. In the new rows it has index 20, hence 20 × 20 = 400
    // at the end.
    position({ key: 120 });
    for (const width of ['300px', '400px']) {
      list.style.width = width;
      await new Promise(requestAnimationFrame);
      await new Promise(requestAnimationFrame);
    }
    answer();
    await whenReady();
    expect(list.scrollTop).toBe(400);
  });

  it('goes to its place and reads on once it shows', async () => {
    const attributes = 'hidden scroll-position="{{position}}" scroll-policy-options.fetch-size="8"';
    const position = ko.observable<object>({ key: 3 });
    const { list, getTexts } = await show(toRows(makeRows(100)), attributes, { position });
    // A hidden list has no height to fill, so it stops after the first read. Those eight rows are
    // 160 pixels high, less than the list, so it can only get to row 3 at 60 pixels by reading
    // more once it shows.
    expect(getTexts().length).toBe(8);
    list.hidden = false;
    await vi.waitFor(() => expect(getTexts().length).toBeGreaterThan(10));
    expect(list.scrollTop).toBe(60);
  });
});

describe('groups', () => {
  // By default `expanded` is bound both ways, so a test can see in the observable what the user
  // has opened. An empty text leaves the list to keep it alone.
  const showGroups = async (attributes = 'expanded="{{expanded}}"') => {
    const groups = ko.observableArray([makeGroup(100, 3), makeGroup(200, 60), makeGroup(300, 2)]);
    const expanded = ko.observable(new KeySetImpl<unknown>([]));
    return { groups, expanded, ...(await show(toTree(groups), attributes, { expanded })) };
  };

  it('open and close by click and by key', async () => {
    const { expanded, getItem, getTexts } = await showGroups();
    await userEvent.click(getItem('group 100'));
    await whenReady();
    expect(getTexts()).toEqual(['group 100', 'row 101', 'row 102', 'row 103', 'group 200', 'group 300']);
    expect([expanded().has(100), getItem('group 100').ariaExpanded, getItem('row 101').ariaLevel]).toEqual([
      true,
      'true',
      '2',
    ]);
    // The mark in the group's template is bound to `metadata.expanded`, so this shows that the
    // template is told of the change, not just the header's own attributes.
    const isMarked = (text: string) => !getItem(text).querySelector('i')!.hidden;
    expect([isMarked('group 100'), isMarked('group 200')]).toEqual([true, false]);
    // Each step goes on from the one before: the key, the row that then has the focus, and the
    // number of rows shown. The first ArrowLeft leaves row 102 for its header, and only the second
    // closes the group, from six rows to three. Enter then opens group 300 with its two rows,
    // which makes five.
    for (const [key, place, count] of [
      ['ArrowRight', 'row 101', 6],
      ['ArrowDown', 'row 102', 6],
      ['ArrowLeft', 'group 100', 6],
      ['ArrowLeft', 'group 100', 3],
      ['End', 'group 300', 3],
      ['Enter', 'group 300', 5],
      ['ArrowUp', 'group 200', 5],
      ['Home', 'group 100', 5],
    ] as const) {
      await userEvent.keyboard(`{${key}}`);
      await whenReady();
      expect([getFocused(), getTexts().length], `after ${key}`).toEqual([place, count]);
    }
  });

  it('can be opened again after the page has refused it', async () => {
    const { list, getItem, getTexts } = await showGroups('');
    const old = list.expanded;
    list.addEventListener(
      'expandedChanged',
      () => queueMicrotask(() => Object.assign(list, { expanded: old })),
      {
        once: true,
      },
    );
    await userEvent.click(getItem('group 100'));
    await whenReady();
    expect(getTexts().length).toBe(3);
    await userEvent.click(getItem('group 100'));
    await whenReady();
    expect(getTexts().length).toBe(6);
  });

  it('keep the focus while their rows are late', async () => {
    const whenLate = () =>
      vi.waitFor(() => expect(document.querySelector('.zq-stream-list-child-skeleton')).not.toBeNull());
    let isLate = false;
    // The answer for the group comes only when skeletons stand below it, so the test can't pass
    // without them. `isLate` is still false during the first read, which would otherwise wait for
    // skeletons of a group that isn't open.
    const data = holdAnswers(toTree([makeGroup(100, 3)]), async () => isLate && whenLate());
    const { getItem, getTexts } = await show(data);
    isLate = true;
    await userEvent.click(getItem('group 100'));
    await whenReady();
    expect([getTexts().length, document.activeElement]).toEqual([4, getItem('group 100')]);
  });

  it('take the focus on to what stays when they go', async () => {
    const { groups, getItem } = await showGroups();
    await userEvent.click(getItem('group 100'));
    await whenReady();
    await userEvent.keyboard('{ArrowDown}');
    expect(getFocused()).toBe('row 101');
    // Removes the group together with row 101, which has the focus. The next row that stays is
    // group 200, and it must also become the one that Tab comes back to.
    groups.shift();
    await whenReady();
    expect(getFocused()).toBe('group 200');
    await userEvent.tab();
    expect(getFocused()).toBe('After');
    await userEvent.tab({ shift: true });
    expect(getFocused()).toBe('group 200');
  });
});

it('lets the keyboard into the controls of an item only when asked', async () => {
  const { getItem } = await show(toRows(makeRows(5)));
  await userEvent.tab();
  // The first Tab reaches the button before the list, the second the list's first row.
  await userEvent.tab();
  expect(getFocused()).toBe('row 0');
  await userEvent.keyboard('{ArrowDown}{F2}');
  expect(document.activeElement).toBe(getItem('row 1').querySelector('input'));
  // Inside the field ArrowDown belongs to the field: the focus stays in row 1, and Escape leads
  // back to that row. The next Tab then leaves the list and passes the fields of the rows below.
  await userEvent.keyboard('a{ArrowDown}{Escape}');
  expect([getFocused(), getItem('row 1').querySelector('input')?.value]).toEqual(['row 1', 'a']);
  await userEvent.tab();
  expect(getFocused()).toBe('After');
  takeTabStop(document.querySelector('zq-stream-list')!);
  expect(getFocused()).toBe('row 1');
});

it('lets Tab go on from a clicked control to the others of its item, and then out', async () => {
  const { getItem } = await show(toRows(makeRows(5)));
  const getField = (text: string) => getItem(text).querySelector('input')!;
  const button = document.createElement('button');
  // The template gives each row just one field. This button makes a second control in row 3, so
  // that Tab has somewhere to go within it.
  getItem('row 3').append(button);
  // Within the controls of an item, Tab goes round. A click elsewhere ends that.
  await userEvent.tab();
  await userEvent.tab();
  // Starts the round of Tab in row 0, which the click into row 3 then has to end.
  await userEvent.keyboard('{F2}');
  await userEvent.click(getField('row 3'));
  await userEvent.keyboard('a{Tab}');
  expect(document.activeElement).toBe(button);
  await userEvent.tab({ shift: true });
  expect(document.activeElement).toBe(getField('row 3'));
  await userEvent.keyboard('{Tab}{Tab}');
  expect(getFocused()).toBe('After');
  // Coming back leads to the row itself, not to the button in it that was left last.
  await userEvent.tab({ shift: true });
  expect(getFocused()).toBe('row 3');
  await userEvent.click(getField('row 1'));
  await userEvent.tab();
  expect(getFocused()).toBe('After');
});

it('lets skeletons stand for rows that are late, however late they are', async () => {
  const whenSkeletonsShow = () =>
    vi.waitFor(() => expect(document.querySelectorAll('.zq-stream-list-skeleton').length).toBeGreaterThan(1));
  // The list loses its patience after 250 milliseconds.
  const wait = (time: number) => () => new Promise((resolve) => setTimeout(resolve, time));
  // The first three times lie just before, at and just after the limit, where the arrival of the
  // rows and the showing of skeletons may cross. The last answer waits until skeletons are really
  // there. In all four cases only the rows may remain.
  for (const whenThere of [wait(245), wait(250), wait(255), whenSkeletonsShow]) {
    const { getTexts, list } = await show(holdAnswers(toRows(makeRows(3)), whenThere));
    expect([getTexts(), list.querySelector('.zq-stream-list-skeleton')]).toEqual([
      ['row 0', 'row 1', 'row 2'],
      null,
    ]);
    list.remove();
  }
});

/**
 * Given to `holdAnswers`, this holds the rows back until a skeleton is in the page, so the tests
 * below are sure to go through the late state.
 */
const whenLate = () =>
  vi.waitFor(() => expect(document.querySelector('.zq-stream-list-skeleton')).not.toBeNull());

it('leads the keyboard on when other rows have come late', async () => {
  const data = ko.observable(toRows(makeRows(5)));
  const { getItem } = await show(data(), 'scroll-policy="loadAll"', { data });
  await userEvent.click(getItem('row 3'));
  // Row 3 goes with the old rows, and the new ones share no key with them. The focus has to
  // outlast the time with skeletons and then go to the first new row.
  data(holdAnswers(toRows(makeRows(5, 100)), whenLate));
  await whenReady();
  expect(document.activeElement).toBe(getItem('row 100'));
});

it('leaves a ready page when it goes while its skeletons fade', async () => {
  // Not awaited here, since the list must be removed while `show` is still waiting. By the time it
  // goes on there is no list to find, so its helpers can't be used in this test.
  const shown = show(holdAnswers(toRows(makeRows(3)), whenLate));
  await expect
    .poll(() => document.querySelector('.zq-stream-list-skeleton')?.getAnimations().length)
    .toBeGreaterThan(0);
  document.querySelector('zq-stream-list')!.remove();
  // Both waits end only if the list, once removed, doesn't leave the page busy with an animation
  // that can no longer finish.
  await shown;
  await whenReady();
});

it('shows other data, and its own again after it was away', async () => {
  const data = ko.observable<DataProvider | null>(null);
  const main = await bind(
    `<zq-stream-list data="[[data]]"><template slot="itemTemplate" data-zq-as="item">
      <zq-bind-text value="[[item.data.name]]"></zq-bind-text></template></zq-stream-list>`,
    { data },
  );
  const list = main.querySelector('zq-stream-list')!;
  const getTexts = () =>
    [...list.querySelectorAll('[role="listitem"]')].map((item) => item.textContent?.trim());
  expect(list.textContent).toContain('Nothing to show');
  for (const first of [0, 100]) {
    data(toRows(makeRows(3, first)));
    await whenReady();
    expect(getTexts()).toEqual(makeRows(3, first).map(({ name }) => name));
  }
  const rows = ko.observableArray(makeRows(2));
  data(toRows(rows));
  await whenReady();
  list.remove();
  // The row is added while the list is out of the document, so it has to be caught up with when
  // the list comes back, though the provider is still the same.
  rows.push(...makeRows(1, 7));
  await whenReady();
  main.append(list);
  await whenReady();
  expect(getTexts()).toEqual(['row 0', 'row 1', 'row 7']);
});
