import { expect, it } from 'vitest';
import { DataProviderMutationEvent } from 'zqs/zqdataprovider';
import { holdAnswers } from '../../data/test/held-answers';
import { getItems, showList } from '../list/test/list-page';
import { getRows, getScroller, makeMachines, showTable, toProvider } from '../table/test/table-page';
import { whenScrolled } from './collection-page';

type Data = ReturnType<typeof toProvider>;

const whenPainted = () =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

/** What a list and a table have in common for somebody who scrolls. */
const COLLECTIONS = {
  list: async (data: Data) => {
    const list = await showList({ data, scrollPolicyOptions: { fetchSize: 25 } });
    return {
      scroller: list,
      count: () => getItems(list).length,
      getTopKey: () => list.scrollPosition?.key,
      goTo: (key: number, index: number) => Object.assign(list, { scrollPosition: { key, index } }),
    };
  },
  table: async (data: Data) => {
    const table = await showTable({ data });
    return {
      scroller: getScroller(table),
      count: () => getRows(table).length,
      getTopKey: () => table.scrollPosition?.rowKey,
      goTo: (rowKey: number, rowIndex: number) =>
        Object.assign(table, { scrollPosition: { rowKey, rowIndex } }),
    };
  },
};
const KINDS = Object.keys(COLLECTIONS) as (keyof typeof COLLECTIONS)[];

it.each(KINDS)('a %s that was busy when somebody scrolled reads on afterwards', async (kind) => {
  const data = toProvider(makeMachines(100));
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const fetchByKeys = data.fetchByKeys.bind(data);
  data.fetchByKeys = (parameters) => answered.then(() => fetchByKeys(parameters));
  const { scroller, count } = await COLLECTIONS[kind](data);
  expect(count()).toBe(25);
  data.dispatchEvent(new DataProviderMutationEvent({ update: { keys: new Set([1]) } }));
  await whenPainted();
  scroller.scrollTop = (scroller.scrollHeight - scroller.clientHeight) * 0.8;
  await whenPainted();
  expect(count()).toBe(25);
  answer();
  await whenScrolled();
  expect(count()).toBe(50);
});

it.each(KINDS)('a %s that may not look for a row finds it beside its old place', async (kind) => {
  const data = holdAnswers(toProvider(makeMachines(500)), whenPainted);
  data.getCapability = () => null;
  const { goTo, getTopKey } = await COLLECTIONS[kind](data);
  goTo(203, 200);
  await whenScrolled();
  expect(getTopKey()).toBe(203);
});
