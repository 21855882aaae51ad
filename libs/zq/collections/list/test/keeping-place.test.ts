/*
 * Checks in a browser that a list view holds its scroll position while rows come, change and go,
 * while it is hidden, and while somebody clicks in it. The tests put a list into the page, bring
 * it to a known row, note that row's top in the window and compare it after a change. Data change
 * through an observable array, a refresh event or another provider. Waits stand between a change
 * and its measurement, because the list does its work later. Some answers are held back, so that a
 * change falls into the middle of a press or a fetch.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import type { PlainRecord } from 'zqs/zqcore-base';
import { DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqlistview';
import { holdAnswers } from '../../../data/test/held-answers';
import { delayActive, whenReady } from '../../../test/page';
import {
  addFilter,
  getItem,
  getItems,
  getKeys,
  makeRows,
  type Row,
  showList,
  whenScrolled,
} from './list-page';

/**
 * Measured against the window, not the scrolled content: a row that keeps this number has not
 * moved before the reader's eyes, however much `scrollTop` has changed.
 */
const getPlace = (item: Element) => item.getBoundingClientRect().top;
/**
 * Resolves in the second frame from now, so that one whole frame, with its scroll events and
 * layout, lies in between.
 */
const passFrames = () =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

// Without a third value the list itself scrolls; with `html` the document does. Where the anchor
// is `none`, the browser does not correct the scroll position itself, so the list has to.
it.each([
  ['a list', 'auto', undefined],
  ['a list, in a browser without a rule for it', 'none', undefined],
  ['a page, in a browser without a rule for it', 'none', 'html'],
])(
  'what somebody reads in %s stays where it is while rows come, change and go above',
  async (_, anchor, scroller) => {
    const rows = ko.observableArray<Row>(makeRows(700));
    const data = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
    const list = await showList({ data, scrollPolicyOptions: { fetchSize: 350, scroller } });
    const element = scroller ? document.documentElement : list;
    // Otherwise the list would keep the 200 pixels from `addList` and scroll by itself, and the
    // document would not be the scroller.
    if (scroller) list.style.height = 'auto';
    element.style.setProperty('overflow-anchor', anchor);
    // Applied one after the other, at 20 pixels a row: two rows more ask for 40 pixels more of
    // scrolling, 20 fewer for 400 less, 600 more for 12000 more. The splice takes `a`, `b`,
    // `first` and rows 0 to 16, so row 110, which is measured, survives.
    const changes = [
      () => rows.unshift({ id: 'a' }, { id: 'b' }),
      () => rows.splice(0, 20),
      () => rows.unshift(...Array.from({ length: 600 }, (_, i) => ({ id: `new ${i}` }))),
    ];
    // At the very top the rule is reversed: the new row must show, and the list must not scroll
    // down to hold the old first row in place.
    rows.unshift({ id: 'first' });
    await whenReady();
    expect([element.scrollTop, getPlace(getItem(list, 'first'))]).toEqual([0, getPlace(getItems(list)[0])]);

    element.scrollTop = 2000;
    await whenScrolled();
    // The element is kept and measured again, not looked up by its key each time. If the list
    // replaced it, the detached element would report a top of 0.
    const item = getItem(list, 110);
    const place = getPlace(item);
    for (const change of changes) {
      change();
      await whenReady();
      await whenScrolled();
      // With 0 digits the two tops may differ by less than half a pixel, which leaves room for
      // rounding in the scroll position.
      expect(getPlace(item)).toBeCloseTo(place, 0);
    }
    // The style may sit on the root element, which `addList` does not replace, so it would last
    // into the tests that follow.
    element.style.removeProperty('overflow-anchor');
  },
);

it('who comes back to a list that was hidden finds the same row, or the top of other data', async () => {
  const rows = ko.observableArray<Row>(makeRows(900));
  const toProvider = (source: Row[] | typeof rows) =>
    new ArrayDataProvider<unknown, Row>(source, { keyAttributes: 'id' });
  const list = await showList({ data: toProvider(rows), scrollPosition: { key: 500 } });
  // Hides the list, lets it notice, makes the change, and shows it again. Returns the key the list
  // reports and that row's distance from the list's top edge; 0 means that the row is exactly at
  // the top.
  const changeHidden = async (change: () => void) => {
    list.style.display = 'none';
    await whenScrolled();
    change();
    await whenReady();
    list.style.display = '';
    await whenScrolled();
    return [list.scrollPosition?.key, getPlace(getItem(list, list.scrollPosition?.key)) - getPlace(list)];
  };
  // Row 500 moves from index 500 to 200, so about 10000 pixels of scrolling must become 4000,
  // while the key stays the same.
  expect(await changeHidden(() => rows.splice(0, 300))).toEqual([500, 0]);
  // A position that the page sets in the meantime wins over the one from before hiding.
  expect(await changeHidden(() => Object.assign(list, { scrollPosition: { key: 700 } }))).toEqual([700, 0]);
  // The new provider has the same keys, row 700 among them, yet the list starts at its first row:
  // another provider counts as other data.
  expect(await changeHidden(() => Object.assign(list, { data: toProvider(makeRows(900)) }))).toEqual([0, 0]);
  // Within one frame nobody is told that the list was hidden.
  list.style.display = 'none';
  // Set while the list has no box to scroll, so the position must be applied once it is shown,
  // without any notice of the hiding. In the data set last, index 20 has key 20.
  list.scrollPosition = { index: 20 };
  list.style.display = '';
  await whenScrolled();
  expect(getPlace(getItem(list, 20))).toBe(getPlace(list));
});

it('who taps another row after an entry stays there, though all rows are read anew for that', async () => {
  const data = new ArrayDataProvider<unknown, Row>(makeRows(60), { keyAttributes: 'id' });
  // With blocks of 15, row 40 lies in the third block, so a fresh read has to go beyond the first
  // one to find the place again.
  const options = { data, scrollPolicyOptions: { fetchSize: 15 }, scrollPosition: { key: 40 } };
  const list = await showList(options, '<template slot="itemTemplate"><p><input><b>Text</b></p></template>');
  // An input fires `change` when it loses focus after typing. The press on row 43 causes that, so
  // the refresh starts between the press and its release.
  list.addEventListener('change', () => data.dispatchEvent(new DataProviderRefreshEvent()));
  await userEvent.click(getItem(list, 42).querySelector('input')!);
  await userEvent.keyboard('a');
  const { scrollTop } = list;
  await userEvent.click(getItem(list, 43).querySelector('b')!);
  await whenReady();
  expect([list.scrollTop, list.currentItem]).toEqual([scrollTop, 43]);
});

// The second value is the text to filter by, the third the index expected at the top. For `9` the
// rows are others than before and row 42 is not among them, so the list must go to index 0 and not
// hold on to index 40.
it.each([
  ['who presses a row after typing into a filter finds the first matches', '9', 0],
  ['who presses a row after an entry beside the list stays there, though all rows are read anew', '', 40],
  ['so does who presses it in a browser that says so late', '', 40, delayActive],
])('%s', async (_, text, place, prepare?: () => void) => {
  prepare?.();
  const isWanted = ({ name = '' }: Row) => name.includes(text);
  const data = new ArrayDataProvider<unknown, Row>(makeRows(300), { keyAttributes: 'id' });
  const options = { data, scrollPolicyOptions: { fetchSize: 25 }, scrollPosition: { key: 40 } };
  const list = await showList(options, '<template slot="itemTemplate"><p><input><b>Text</b></p></template>');
  // Settles when the click reaches the list, thus after press and release. The held answers wait
  // for it, so the rows come anew once the click is done.
  const release = new Promise((resolve) => list.addEventListener('click', resolve));
  const filter = addFilter(list, () => {
    // Taken before the method is replaced, so that the wrapper calls the provider's own method and
    // not itself; bound, because it is called without its object.
    const fetchFirst = data.fetchFirst.bind(data);
    data.fetchFirst = (parameters) =>
      fetchFirst({ ...parameters, filterCriterion: { filter: isWanted } as never });
    // The answer comes when the press is over.
    holdAnswers(data, () => release);
    // Comes last, so that the read it sets off already goes through the filter and the delay.
    data.dispatchEvent(new DataProviderRefreshEvent());
  });
  await userEvent.click(filter);
  await userEvent.keyboard('9');
  await userEvent.click(getItem(list, 42).querySelector('b')!);
  await whenReady();
  await whenScrolled();
  expect(list.scrollPosition?.index).toBe(place);
});

it('who presses a row that a function makes finds it once, though an entry beside the list has all read anew', async () => {
  const data = new ArrayDataProvider<unknown, Row>(makeRows(6), { keyAttributes: 'id' });
  // Makes a new element at each call, so a row that is rendered again during the press could end
  // up beside its older copy.
  const renderer = () => {
    const content = document.createElement('p');
    content.innerHTML = '<input><b>Text</b>';
    return content;
  };
  const list = await showList({ data, item: { renderer } }, '');
  const filter = addFilter(list, () => data.dispatchEvent(new DataProviderRefreshEvent()));
  await userEvent.type(filter, '4');
  // The 120 milliseconds lie between press and release, long enough for the rows to be read and
  // rendered again under the pointer.
  await userEvent.click(getItem(list, 3).querySelector('b')!, { delay: 120 });
  await whenReady();
  // A row left over from before the refresh would show here as a repeated key.
  expect(getKeys(list)).toEqual([0, 1, 2, 3, 4, 5]);
});

it('who presses a button in a row after an entry that brings another one above has the row at its new index', async () => {
  const rows = ko.observableArray<Row>(makeRows(20));
  const data = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
  const renderer = (context: PlainRecord) => {
    const button = document.createElement('button');
    // The index is read at the click, not when the button is made. The entry puts `new` on top, so
    // row 4 moves from index 4 to 5; with the old index the splice would take row 3 away.
    button.addEventListener('click', () => rows.splice(context.index as number, 1));
    return button;
  };
  const list = await showList({ data, item: { renderer }, scrollPosition: { key: 3 } }, '');
  const field = addFilter(list, () => rows.unshift({ id: 'new' }));
  await userEvent.type(field, '4');
  await userEvent.click(getItem(list, 4).querySelector('button')!, { delay: 120 });
  await whenReady();
  expect(getKeys(list).slice(0, 6)).toEqual(['new', 0, 1, 2, 3, 5]);
});

it('who comes to other rows by a click in the list begins where the page says', async () => {
  const toProvider = (rows: Row[]) => new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
  const list = await showList({ data: toProvider(makeRows(60)), selectionMode: 'single' });
  list.addEventListener('click', () => {
    // These rows have the keys 100 to 199, so the wanted row 140 is at index 40. What the list
    // does about the clicked row must not override this position.
    Object.assign(list, { data: toProvider(makeRows(200).slice(100)), scrollPosition: { key: 140 } });
  });
  // Focus starts outside the list, so that the click also brings focus into it.
  addFilter(list, () => {}).focus();
  const { bottom } = list.getBoundingClientRect();
  // True for a row whose lower edge lies below the list's; the click goes to the first such row, 4
  // pixels from its top.
  const isAtEdge = (item: Element) => item.getBoundingClientRect().bottom > bottom;
  await userEvent.click(getItems(list).find(isAtEdge)!, { delay: 60, position: { x: 50, y: 4 } });
  await whenReady();
  await whenScrolled();
  expect(list.scrollPosition?.key).toBe(140);
});

it('a card stays where it is while others come above, one by one', async () => {
  const rows = ko.observableArray<Row>(makeRows(60));
  const data = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
  const list = await showList({ data, display: 'card', scrollPolicyOptions: { fetchSize: 60 } });
  const style = document.createElement('style');
  // With two columns a new first card moves the others by one cell: index 10 goes to 11 in the
  // same line, then to 12 in the next. The list must therefore correct its scrolling at every
  // second card, not at each.
  style.textContent = 'zq-list-view li > ul { display: grid; grid-template-columns: 1fr 1fr }';
  list.before(style);
  list.style.setProperty('overflow-anchor', 'none');
  list.scrollTop = 300;
  await whenScrolled();
  const card = getItems(list).find((item) => getPlace(item) >= getPlace(list))!;
  const place = getPlace(card);
  // Starts at 100 to stay clear of the keys 0 to 59. Six cards make three lines.
  for (let id = 100; id < 106; id++) {
    rows.unshift({ id });
    await whenReady();
    expect(getPlace(card)).toBeCloseTo(place, 0);
  }
});

it('a group that is closed from its middle leaves the user at its header', async () => {
  const halls = ['a', 'b', 'c'].map((id) => ({
    id,
    name: id,
    children: makeRows(30).map((row) => ({ ...row, id: id + row.id })),
  }));
  const data = new ArrayTreeDataProvider<unknown, object>(halls, { keyAttributes: 'id' });
  const list = await showList({ data, expanded: new AllKeySetImpl() });
  // Row `b20` comes to the top edge, with 20 rows of its group above it that will vanish on
  // closing.
  list.scrollTop = getPlace(getItem(list, 'b20')) - getPlace(list);
  await whenScrolled();
  const header = getItem(list, 'b').firstElementChild as HTMLElement;
  const place = getPlace(header);
  await userEvent.click(header);
  await whenReady();
  // The header has not moved, and the next group follows directly below it, so nothing of the
  // closed group is left between them.
  expect([getPlace(header), getPlace(getItem(list, 'c'))]).toEqual([
    place,
    header.getBoundingClientRect().bottom,
  ]);
});

it('who reads in a group stays at the same item when all groups come anew, and when the list moves into something closed', async () => {
  // Builds new objects with the same keys at each call, so the list can recognize a row by its key
  // alone.
  const makeHalls = () =>
    Array.from({ length: 12 }, (_, hall) => ({
      id: hall,
      children: makeRows(20).map((row) => ({ ...row, id: `${hall}/${row.id}` })),
    }));
  const halls = ko.observableArray<Row>(makeHalls());
  const data = new ArrayTreeDataProvider<unknown, object>(halls, { keyAttributes: 'id' });
  // As on a slow phone, where the groups open one after the other before the user's eyes.
  const list = await showList({ data: holdAnswers(data, passFrames), expanded: new AllKeySetImpl() });
  list.scrollTop += getPlace(getItem(list, '5/10')) - getPlace(list);
  await whenScrolled();
  const place = getPlace(getItem(list, '5/10'));
  const changes = [
    () => halls(makeHalls()),
    () => halls([{ id: 'new' }, ...makeHalls()]),
    () => halls(makeHalls().reverse()),
    () => {
      // Nothing is awaited in between, so the list may see itself empty for a moment and must
      // still remember `5/10`.
      halls([]);
      halls(makeHalls());
    },
  ];
  for (const [i, change] of changes.entries()) {
    change();
    await whenReady();
    // The index stands in the comparison to tell which change has failed.
    expect([i, getPlace(getItem(list, '5/10'))]).toEqual([i, place]);
  }
  const closed = document.createElement('div');
  closed.hidden = true;
  list.after(closed);
  // Moving takes the list out of the document and in again, and a box that is not rendered has no
  // scroll offset. The place must come from what the list remembers.
  closed.append(list);
  await whenScrolled();
  closed.hidden = false;
  await whenScrolled();
  expect(getPlace(getItem(list, '5/10'))).toBe(place);
  // While they come, the list is as high as before, but not once they are no longer to come.
  halls(makeHalls());
  // Waits two frames instead of for the list to be ready, so that the groups are still on their
  // way when the data are replaced.
  await passFrames();
  list.data = new ArrayDataProvider<unknown, Row>(makeRows(1), { keyAttributes: 'id' });
  await whenReady();
  // One row of 20 pixels does not fill the list, so any height still reserved for the groups would
  // make it scrollable.
  expect(list.scrollHeight).toBe(list.clientHeight);
});

it.each(['auto', 'none'])(
  'goes to an item that the page wants while an earlier scroll is still to be told, and rows come above: %s',
  async (anchor) => {
    const rows = ko.observableArray<Row>(makeRows(200));
    const data = new ArrayDataProvider<unknown, Row>(rows, { keyAttributes: 'id' });
    const list = await showList({ data: holdAnswers(data, passFrames) });
    // Some browsers have no rule for this.
    list.style.setProperty('overflow-anchor', anchor);
    list.scrollTop = 100;
    // Set before the browser has sent the scroll event for the 100 pixels. That late event must
    // not replace the wanted key by the row that shows at 100.
    list.scrollPosition = { key: 150 };
    await passFrames();
    // Row 150 moves to index 151 while the list is on its way there, so the goal must be followed
    // by key, not by pixels.
    rows.unshift({ id: 'new' });
    await whenReady();
    expect(getPlace(getItem(list, 150))).toBe(getPlace(list));
  },
);
