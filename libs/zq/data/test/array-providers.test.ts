import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import type { DataProvider, DataProviderMutationEvent } from 'zqs/zqdataprovider';
import { expectContract, makeRows, readAll } from './contract';

expectContract({ title: 'ArrayDataProvider', make: (rows) => new ArrayDataProvider(rows) });
expectContract({ title: 'ArrayTreeDataProvider', make: (rows) => new ArrayTreeDataProvider(rows) });

it('filters and sorts rows as people expect', async () => {
  const names = ['b 10', 'b 9', 'a', null, 'B 2'];
  const provider = new ArrayDataProvider(names.map((name, id) => ({ id, name })));
  const sorted = await readAll(provider, { sortCriteria: [{ attribute: 'name', direction: 'ascending' }] });
  expect(sorted.map(({ name }) => name)).toEqual([null, 'a', 'B 2', 'b 9', 'b 10']);
  const filtered = await readAll(provider, { filterCriterion: { text: 'B' } });
  expect(filtered.map(({ id }) => id)).toEqual([0, 1, 4]);
});

it.each([
  ['the field "id"', undefined, 7],
  ['several fields', ['dept', 'id'], ['x', 7]],
  ['no field', '@index', 0],
])('keys rows by %s', async (_, keyAttributes, key) => {
  const provider = new ArrayDataProvider([{ id: 7, dept: 'x' }], { keyAttributes });
  const { results } = await provider.fetchByKeys({ keys: new Set<unknown>([key]) });
  expect(results.size).toBe(1);
});

describe('changes of an observable list', () => {
  function listen(provider: Pick<DataProvider, 'addEventListener'>) {
    const listener = vi.fn<(event: DataProviderMutationEvent) => void>();
    provider.addEventListener('mutate', listener);
    return () => listener.mock.lastCall?.[0].detail;
  }

  it('are told as removals, additions and updates', () => {
    const rows = ko.observableArray(makeRows(4));
    const getDetail = listen(new ArrayDataProvider(rows));
    rows([{ id: 1, name: 'changed' }, rows()[1], { id: 8, name: 'new' }, { id: 9, name: 'new' }, rows()[3]]);
    const detail = getDetail();
    expect(detail?.remove).toMatchObject({ indexes: [2], data: [{ id: 3 }] });
    expect(detail?.add).toMatchObject({ indexes: [2, 3], addBeforeKeys: [4, 4] });
    expect(detail?.update).toMatchObject({ indexes: [0], data: [{ name: 'changed' }] });
  });

  it('in a tree are told by the root, with the parent', async () => {
    const leaves = ko.observableArray([{ id: 'leaf' }]);
    const tree = [{ id: 'top', children: [{ id: 'middle', children: leaves }] }];
    const root = new ArrayTreeDataProvider<string, object>(tree);
    const getDetail = listen(root);
    const child = root.getChildDataProvider('middle');
    expect(await readAll(child as ArrayTreeDataProvider<string, object>)).toEqual([{ id: 'leaf' }]);
    expect(root.getChildDataProvider('leaf')).toBeNull();
    leaves.push({ id: 'second' });
    expect(getDetail()?.add).toMatchObject({ parentKeys: ['middle'], indexes: [1] });
    expect((await root.fetchByKeys({ keys: new Set(['second']) })).results.size).toBe(1);
  });
});
