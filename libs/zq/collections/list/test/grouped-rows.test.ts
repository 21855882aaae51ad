/*
 * Checks how the list view reads, opens and updates groups whose rows come late, in blocks, or not
 * at all. Groups are made by a GroupingDataProvider over flat rows or by an ArrayTreeDataProvider
 * over nested ones, and most checks compare the flat sequence of header and row keys in the list.
 * With drillMode none the groups are open from the start; otherwise a test opens them by setting
 * expanded. Failures come from the status of the server or from a spy, delays from a
 * StallingProvider.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import type { TreeDataProvider } from 'zqs/zqdataprovider';
import { GroupingDataProvider } from 'zqs/zqgroupingdataprovider';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqlistview';
import { RESTDataProvider } from 'zqs/zqrestdataprovider';
import type { TestRow } from '../../../data/test/contract';
import { RESTServer, ROWS_URL } from '../../../data/test/rest-server';
import { StallingProvider } from '../../../data/test/stalling-provider';
import { whenReady } from '../../../test/page';
import {
  addList,
  catchErrors,
  getItem,
  getKeys,
  type ListElement,
  makeRows,
  type Row,
  showList,
  whenScrolled,
} from './list-page';

/**
 * Rows without a name, such as a group header that has only its key, show their key instead.
 */
const TEMPLATE = `<template slot="itemTemplate" data-zq-as="item"><p>
  <zq-bind-text value="[[item.data.name || item.key]]"></zq-bind-text></p></template>`;
const scrollPolicyOptions = { fetchSize: 15 };

/**
 * Rows are grouped by number: with groupSize 90, row 89 is in group 0 and row 90 in group 1. The
 * rows are read from ROWS_URL, so callers set up their RESTServer before they call this.
 */
function showGroups(groupSize: number): Promise<ListElement> {
  const rows = new RESTDataProvider<unknown, TestRow>({ url: ROWS_URL, keyAttributes: 'id' });
  const data = new GroupingDataProvider(rows, ({ id }) => `group ${Math.floor(id / groupSize)}`);
  return showList({ data, scrollPolicyOptions, drillMode: 'none' }, TEMPLATE);
}

/**
 * Gives the keys as the list should show them, with a header before the first row of each group.
 * For 4 rows in groups of 2 that is group 0, 0, 1, group 1, 2, 3.
 */
function getOrder(count: number, groupSize: number): unknown[] {
  return makeRows(count).flatMap(({ id }) =>
    Number(id) % groupSize === 0 ? [`group ${Number(id) / groupSize}`, id] : [id],
  );
}

it.each([20, 90, 300])(
  'reads open groups of %d rows from a server as far as the user gets',
  async (groupSize) => {
    const server = new RESTServer(makeRows(300) as TestRow[]);
    const list = await showGroups(groupSize);
    await whenScrolled();
    // How many rows have come by now depends on the layout, so only the beginning of the order is
    // compared, as far as the list has got.
    expect(getKeys(list)).toEqual(getOrder(300, groupSize).slice(0, getKeys(list).length));
    // One request for each row or a run through all 300 rows in blocks of 15 would take far more.
    expect(server.requests.length).toBeLessThan(7);
    // Scrolls to the end until a whole pass adds no height. Starting from 0 makes sure that the
    // first pass takes place.
    for (let height = 0; height !== list.scrollHeight; ) {
      height = list.scrollHeight;
      list.scrollTop = height;
      await whenScrolled();
      await whenScrolled();
    }
    expect(getKeys(list)).toEqual(getOrder(300, groupSize));
  },
);

it('says where a group lacks rows that could not be fetched, and tries again', async () => {
  const server = new RESTServer(makeRows(300) as TestRow[]);
  const list = await showGroups(300);
  await whenScrolled();
  // Kept to see that the retry adds rows to those already there.
  const { length } = getKeys(list);
  const error = catchErrors();
  server.status = 500;
  list.scrollTop = list.scrollHeight;
  await vi.waitFor(() => expect(list.textContent).toContain('couldn’t be loaded'));
  await whenScrolled();
  expect(error).toHaveBeenCalledOnce();
  server.status = 200;
  list.querySelector('button')!.click();
  await vi.waitFor(() => expect(getKeys(list).length).toBeGreaterThan(length));
  expect(getKeys(list)).toEqual(getOrder(300, 300).slice(0, getKeys(list).length));
});

it.each([
  [1, 0],
  [2, 1],
])(
  'reads a group that is always open once more after %i failures, then offers it',
  async (failures, offers) => {
    const error = catchErrors();
    const halls = ['a', 'b'].map((id) => ({ id, children: [{ id: `${id}1` }, { id: `${id}2` }] }));
    const data = new ArrayTreeDataProvider<unknown, Row>(halls, { keyAttributes: 'id' });
    const rows = data.getChildDataProvider('a')!;
    // The spy sees the calls of the list only as long as data hands out this same provider for the
    // group again.
    const fetchFirst = vi.spyOn(rows, 'fetchFirst');
    for (let i = 0; i < failures; i++) {
      // Only the queued calls throw; later ones reach the real method. With one failure the second
      // call succeeds, with two the group needs the button and a third call.
      fetchFirst.mockImplementationOnce(() => {
        throw new Error('The answer was lost');
      });
    }
    const list = addList({ data, drillMode: 'none' }, TEMPLATE);
    await vi.waitFor(() => expect(fetchFirst).toHaveBeenCalledTimes(2));
    await whenScrolled();
    const buttons = list.querySelectorAll('button');
    expect([buttons.length, error.mock.calls.length]).toEqual([offers, failures]);
    // Does nothing in the case where the list has helped itself, as there is no button then.
    for (const button of buttons) button.click();
    await vi.waitFor(() => expect(getKeys(list)).toEqual(['a', 'a1', 'a2', 'b', 'b1', 'b2']));
  },
);

it('opens a group with the rows that are there, though the next group is still looked for', async () => {
  const rows = new StallingProvider<Row>(makeRows(100), { keyAttributes: 'id' });
  const data = new GroupingDataProvider<unknown, Row>(rows, () => {
    // All that follows the first rows is late.
    rows.isStalled = true;
    return 'all';
  });
  const list = addList({ data, scrollPolicyOptions }, TEMPLATE);
  // From here the search for a further group is under way and stays without an answer.
  await vi.waitFor(() => expect(rows.stalledCount).toBe(1));
  list.expanded = new KeySetImpl(['all']);
  // Row 14 is the last of the first block of 15. It has to be visible before answerLate(), or the
  // group would have waited for the search.
  await vi.waitFor(() => expect(getItem(list, 14).offsetHeight).toBeGreaterThan(0));
  rows.answerLate();
  await whenScrolled();
});

it('shows skeletons until a late group opens, so that what follows never jumps up', async () => {
  const rows = new StallingProvider<Row>(makeRows(40), { keyAttributes: 'id' });
  rows.isStalled = true;
  const data: TreeDataProvider<unknown, Row> = new ArrayTreeDataProvider([{ id: 'all' }], {
    keyAttributes: 'id',
  });
  // A tree asks for child providers, so the flat rows get a method that says they have no
  // children.
  const children = Object.assign(rows, { getChildDataProvider: () => null });
  data.getChildDataProvider = (key) => (key === 'all' ? children : null);
  const list = await showList({ data, scrollPolicyOptions }, TEMPLATE);
  const item = getItem(list, 'all');
  const heights: number[] = [];
  const observer = new ResizeObserver(() => heights.push(item.offsetHeight));
  observer.observe(item);
  list.expanded = new KeySetImpl(['all']);
  // An observer reports the size once at the start. The second report is the growth by the
  // skeletons, while the rows are still held back.
  await vi.waitFor(() => expect(heights.length).toBe(2));
  rows.answerLate();
  await whenScrolled();
  observer.disconnect();
  expect(heights.length).toBeGreaterThan(2);
  // The copy in ascending order equals the original only if the group never shrank between two
  // reports. Sorting in place would compare the array with itself.
  expect(heights).toEqual(heights.toSorted((a, b) => a - b));
});

it('goes a page on from the header of an open group, however many rows the group has', async () => {
  const rows = new StallingProvider<Row>(makeRows(40), { keyAttributes: 'id' });
  const data = new GroupingDataProvider<unknown, Row>(rows, () => 'all');
  const list = await showList({ data, scrollPolicyOptions }, TEMPLATE);
  list.style.height = '200px';
  list.expanded = new KeySetImpl(['all']);
  await whenScrolled();
  await userEvent.tab();
  await userEvent.keyboard('{PageDown}');
  // The focus starts on the header, whose key all becomes NaN here, so staying there fails as well
  // as moving on by only a row or two.
  expect(Number(list.currentItem)).toBeGreaterThan(1);
});

it('shows what is in a group that has gone and come back', async () => {
  const rows = ko.observableArray(makeRows(4));
  const data = new GroupingDataProvider(new ArrayDataProvider<unknown, Row>(rows), ({ id }) =>
    id === 0 ? 'first' : 'others',
  );
  const list = await showList({ data, drillMode: 'none' }, TEMPLATE);
  // Takes rows 1 to 3, which are all that the group others has, so its header has to go too.
  const others = rows.splice(1);
  await whenReady();
  expect(getKeys(list)).toEqual(['first', 0]);
  rows.push(...others);
  await whenReady();
  expect(getKeys(list)).toEqual(['first', 0, 'others', 1, 2, 3]);
});

it('tells rows their places in their group when others come and go', async () => {
  const rows = ko.observableArray(makeRows(5));
  const data = new GroupingDataProvider(new ArrayDataProvider<unknown, Row>(rows), ({ id }) =>
    id === 0 ? 'first' : 'others',
  );
  const template = `<template slot="itemTemplate">
    <p data-bind="text: $current.key + ' at ' + $current.index"></p></template>`;
  const list = await showList({ data, drillMode: 'none' }, template);
  const getPlaces = () => Array.from(list.querySelectorAll('p'), (item) => item.textContent);
  rows.splice(1, 1);
  await whenReady();
  // Indexes count within the parent: without row 1, row 2 is the first of its group, while the
  // header others is still the second group.
  expect(getPlaces()).toEqual(['first at 0', '0 at 0', 'others at 1', '2 at 0', '3 at 1', '4 at 2']);
  // Row 0 was alone in its group, so that group goes and others moves up to place 0.
  rows.shift();
  await whenReady();
  expect(getPlaces()).toEqual(['others at 0', '2 at 0', '3 at 1', '4 at 2']);
});
