/*
 * Checks that data sources do not stay alive merely because they listen to what is below them. A
 * source is made and let go at once, the garbage is collected, and the listeners on the
 * collection, list or lower source have to come down to zero while that object itself is still
 * held. Collecting goes through the DevTools protocol, so the tests need a browser that speaks it.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { ArrayDataGridDataSource } from 'zqs/zqarraydatagriddatasource';
import { ArrayTableDataSource } from 'zqs/zqarraytabledatasource';
import { CollectionDataGridDataSource } from 'zqs/zqcollectiondatagriddatasource';
import { CollectionTableDataSource } from 'zqs/zqcollectiontabledatasource';
import { CollectionTreeDataSource } from 'zqs/zqcollectiontreedatasource';
import { TableDataSourceAdapter } from 'zqs/zqdataprovideradapter';
import { FlattenedTreeDataSource } from 'zqs/zqflattenedtreedatasource';
import { JsonTreeDataSource } from 'zqs/zqjsontreedatasource';
import { Collection } from 'zqs/zqmodel';
import { PagingDataGridDataSource } from 'zqs/zqpagingdatagriddatasource';
import { PagingTableDataSource } from 'zqs/zqpagingtabledatasource';
import { TreeDataSourceAdapter } from 'zqs/zqtreedataprovideradapter';
import { makeRows } from '../../test/contract';

/** Collects what nobody holds until nobody listens any more. */
function collectUntilFree(countListeners: () => number): Promise<void> {
  // waitFor calls this again as long as the expectation throws, so listeners may also go some time
  // after a collection instead of with it.
  return vi.waitFor(async () => {
    await cdp().send('HeapProfiler.collectGarbage');
    expect(countListeners()).toBe(0);
  });
}

it.each<[string, (collection: Collection) => unknown]>([
  ['table', (collection) => new CollectionTableDataSource(collection)],
  ['grid', (collection) => new CollectionDataGridDataSource(collection)],
  [
    'tree',
    (rootCollection) =>
      new CollectionTreeDataSource({
        rootCollection,
        childCollectionCallback: () => null,
        parseMetadata: ({ id }) => ({ key: id, leaf: true }),
      }).fetchChildren(null),
  ],
])('leaves nothing of a dropped %s with its collection', async (_, make) => {
  const collection = new Collection(makeRows(3));
  // A function of its own makes the source, so that no variable or temporary value of the test
  // holds it any longer. One reference left here would keep the source alive, and the wait would
  // run out.
  (() => make(collection))();
  // Without this line a source that had not listened in the first place would pass as well.
  expect(collection.eventHandlers.size).toBeGreaterThan(0);
  await collectUntilFree(() => collection.eventHandlers.size);
});

it.each<[string, (rows: ko.ObservableArray) => unknown]>([
  ['table', (rows) => new ArrayTableDataSource(rows).totalSize()],
  ['grid', (rows) => new ArrayDataGridDataSource(rows)],
])('leaves nothing of a dropped %s with its observable list', async (_, make) => {
  const rows = ko.observableArray(makeRows(3));
  (() => make(rows))();
  expect(rows.getSubscriptionsCount()).toBeGreaterThan(0);
  await collectUntilFree(() => rows.getSubscriptionsCount());
});

const table = () => new ArrayTableDataSource(makeRows(3));
const tree = () => new JsonTreeDataSource(makeRows(3).map((row) => ({ ...row })));

it.each([
  ['adapter', table, (source: ArrayTableDataSource) => new TableDataSourceAdapter(source)],
  ['paged table', table, (source: ArrayTableDataSource) => new PagingTableDataSource(source)],
  ['tree adapter', tree, (source: JsonTreeDataSource) => new TreeDataSourceAdapter(source)],
  ['flat tree', tree, (source: JsonTreeDataSource) => new FlattenedTreeDataSource(source)],
  [
    'paged grid',
    () => new ArrayDataGridDataSource(makeRows(3)),
    (source: ArrayDataGridDataSource) => new PagingDataGridDataSource(source),
  ],
])('leaves nothing of a dropped %s with the source below', async (_, makeSource, makeView) => {
  const source = makeSource();
  // The makers take different kinds of source, and never fits the parameter of each.
  (() => makeView(source as never))();
  expect(source._eventHandlers.length).toBeGreaterThan(0);
  await collectUntilFree(() => source._eventHandlers.length);
});
