/*
 * Mounts a list view in the page over array, collection and tree sources and compares the text of
 * its rows with what should stand there after the source has changed. `show` binds the markup and
 * the data object, a test then changes the source, the collection or the rows that the server
 * answers from, and `expectShown` polls the page until the row texts match. In the paging tests
 * the list and the paging control are bound to one PagingTableDataSource, so turning a page in the
 * control moves the window that the list shows.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import { ArrayTableDataSource } from 'zqs/zqarraytabledatasource';
import { CollectionTableDataSource } from 'zqs/zqcollectiontabledatasource';
import { CollectionTreeDataSource } from 'zqs/zqcollectiontreedatasource';
import type { TableDataSource } from 'zqs/zqdatasource-common';
import { FlattenedTreeDataSource } from 'zqs/zqflattenedtreedatasource';
import { FlattenedTreeTableDataSource } from 'zqs/zqflattenedtreetabledatasource';
import 'zqs/zqlistview';
import { Collection, type Model } from 'zqs/zqmodel';
import 'zqs/zqpagingcontrol';
import { PagingTableDataSource } from 'zqs/zqpagingtabledatasource';
import { bind, whenReady } from '../../../test/page';
import { AllKeySetImpl } from '../../keys/key-sets';
import { makeRows } from '../../test/contract';
import { RECORDS_URL, RecordServer } from './record-server';

/**
 * `field` is pasted into the binding expression, so it can be a path such as `attributes.name` for
 * rows that are models. Markup in `further` is bound to the same data object, which is how a
 * control comes to share the source with the list.
 */
async function show(data: object, field: string, further = ''): Promise<void> {
  await bind(
    `<zq-list-view data="[[data]]" expanded="[[expanded]]">
       <template slot="itemTemplate"><b><zq-bind-text value="[[$current.data.${field}]]"></zq-bind-text></b></template>
     </zq-list-view>${further}`,
    { data, expanded: new AllKeySetImpl() },
  );
  await whenReady();
}

/**
 * Joins the rows with single spaces, so a name that contains a space looks like two rows: 'row 1
 * row 2 new' stands for three. An empty list gives an empty text.
 */
const getShown = () =>
  [...document.querySelectorAll('zq-list-view b')].map((row) => row.textContent).join(' ');
/**
 * Passes as soon as the text matches once. It therefore proves nothing when the expected text is
 * already on the page before the change takes effect.
 */
const expectShown = (rows: string) => vi.waitFor(() => expect(getShown()).toBe(rows));

describe('a list with pages', () => {
  const getControl = () => document.querySelector('zq-paging-control')!;

  async function showPages(source: unknown, mode = 'page') {
    const control = `<zq-paging-control data="[[data]]" mode="${mode}" page-size="5"></zq-paging-control>`;
    await show(new PagingTableDataSource(source as TableDataSource), 'id', control);
  }

  // With a `fetchSize` of -1 the collection is read as a whole; a positive number makes it load
  // blocks of that size.
  function makeCollection(count: number, fetchSize = -1) {
    const rows = ko.observableArray(makeRows(count));
    const server = new RecordServer(rows);
    const collection = new Collection(null, { url: RECORDS_URL, fetchSize });
    // The rows are replaced before the fetch, so the answer already carries the new ones. The
    // promise settles on success alone: a fetch that fails would leave the test waiting until it
    // times out.
    const fetchAgain = (newCount: number) => {
      rows(makeRows(newCount));
      return new Promise((success) => collection.fetch({ success: () => success(null) }));
    };
    return { server, collection, source: new CollectionTableDataSource(collection), fetchAgain };
  }

  // `page` counts from 0, so page 2 covers the indexes 10 to 14. Of 40 rows without id 3, those
  // are the ids 12 to 16. Of 13 rows without 3 and 13, eleven are left, and index 10 holds id 12.
  it.each<[string, number, number[], string]>([
    ['one before the page goes', 40, [3], '12 13 14 15 16'],
    ['the last one goes together with one before the page', 13, [3, 13], '12'],
  ])('moves its rows when %s', async (_, count, ids, expected) => {
    const source = new ArrayTableDataSource(makeRows(count));
    await showPages(source);
    await getControl().page(2);
    await source.remove(ids.map((id) => ({ id })) as never);
    await expectShown(expected);
  });

  it('goes back when the last page has lost its rows', async () => {
    const source = new ArrayTableDataSource(makeRows(12));
    await showPages(source);
    await getControl().page(2);
    // These are new objects with the ids 11 and 12, so the source has to match them by key and not
    // by identity. Ten rows remain, which makes page 1 with the ids 6 to 10 the last one.
    await source.remove(makeRows(12).slice(10));
    await expectShown('6 7 8 9 10');
    await source.remove(makeRows(12));
    // Waits until the control has settled on the empty list; otherwise the rows added next could
    // arrive while it is still on its way back.
    await vi.waitFor(() => expect(getControl().textContent).toContain('Page 1'));
    await source.add(makeRows(2));
    await expectShown('1 2');
  });

  it.each([-1, 5])('shows what a new fetch brings (blocks of %d)', async (fetchSize) => {
    const { source, fetchAgain } = makeCollection(0, fetchSize);
    await showPages(source);
    await fetchAgain(12);
    await expectShown('1 2 3 4 5');
    await vi.waitFor(() => expect(getControl().textContent).toContain('12'));
    await getControl().page(2);
    await expectShown('11 12');
    // Page 2 would begin at index 10, behind the four rows that are left, so the list has to
    // return to its first page.
    await fetchAgain(4);
    await expectShown('1 2 3 4');
  });

  it('stays as long as it has grown when its rows are fetched again', async () => {
    const { source, fetchAgain } = makeCollection(12);
    await showPages(source, 'loadMore');
    document.querySelector<HTMLElement>('.zq-pagingcontrol-loadmore-link')!.click();
    await expectShown('1 2 3 4 5 6 7 8 9 10');
    await fetchAgain(11);
    // The expected text is the same as before the fetch, so polling would succeed at once. Waiting
    // for the page to settle first makes the direct comparison meaningful.
    await whenReady();
    expect(getShown()).toBe('1 2 3 4 5 6 7 8 9 10');
    await fetchAgain(3);
    await expectShown('1 2 3');
  });

  it('shows its first page once a fetch works', async () => {
    const { server, source, fetchAgain } = makeCollection(0);
    server.status = 500;
    await showPages(source);
    server.status = 200;
    await fetchAgain(12);
    await expectShown('1 2 3 4 5');
  });

  it('has no page for records that the page has taken out', async () => {
    const { collection, source } = makeCollection(11);
    await showPages(source);
    await getControl().page(2);
    await expectShown('11');
    // Takes the record out of the collection while the server keeps it. Ten records are left, page
    // 2 no longer exists, and page 1 holds the indexes 5 to 9, which are the ids 7 to 11.
    collection.remove(3);
    await expectShown('7 8 9 10 11');
  });

  it('tells how many rows another search finds', async () => {
    const { server, collection, source } = makeCollection(23, 5);
    await showPages(source);
    await getControl().page(4);
    await expectShown('21 22 23');
    server.rows.splice(7);
    collection.reset();
    await expectShown('1 2 3 4 5');
    await vi.waitFor(() => expect(getControl().textContent).toContain('1–5 / 7'));
    await getControl().page(1);
    await expectShown('6 7');
    // As many pages.
    server.rows.push({ id: 8, name: 'new' });
    // Eight rows fill two pages just as seven did, so a comparison of page counts would miss the
    // change. The second page stays open and its text has to go from 7 to 8 rows.
    collection.reset();
    await vi.waitFor(() => expect(getControl().textContent).toContain('6–8 / 8'));
  });

  it('misses no row when one goes while a page is on its way', async () => {
    const { server, collection, source } = makeCollection(20, 5);
    await showPages(source);
    // With this list set, the server holds its answers back. The page turn is started without
    // awaiting it, so that record 2 can be destroyed meanwhile. Page 1 must then begin with id 7,
    // since 1, 3, 4, 5 and 6 fill page 0.
    server.waiting = [];
    const turning = getControl().page(1);
    await server.answerAfter(() => (collection.models[1] as Model).destroy());
    await turning;
    await expectShown('7 8 9 10 11');
  });
});

it('shows a new record once when a fetch has brought it before the answer to its saving', async () => {
  const server = new RecordServer(ko.observableArray(makeRows(2)));
  const collection = new Collection(null, { url: RECORDS_URL });
  await show(new CollectionTableDataSource(collection), 'name');
  const model = collection.add({ name: 'new' }) as Model;
  server.waiting = [];
  const saved = new Promise((success) => model.save(null, { success: () => success(null) }));
  // The fetch runs while the answer to the save is held back, so the collection meets the record
  // from the server before the new model knows its id. Both have to end up as one model, and it
  // must be the instance that the page created.
  await server.answerAfter(() => collection.fetch());
  await saved;
  await expectShown('row 1 row 2 new');
  expect([collection.length, collection.get(model.id) === model]).toEqual([3, true]);
  // Shows that the row on the page belongs to the surviving model: a row bound to a duplicate
  // would keep the old name.
  model.set('name', 'newer');
  await expectShown('row 1 row 2 newer');
});

// Both shapes of the tree go through the same steps and must give the same rows in the same order,
// each parent directly before its children.
describe.each([
  ['a list of groups', (tree: CollectionTreeDataSource) => tree],
  [
    'a list over a flattened tree',
    (tree: CollectionTreeDataSource) =>
      new FlattenedTreeTableDataSource(new FlattenedTreeDataSource(tree, { expanded: 'all' })),
  ],
])('%s', (_, makeSource) => {
  it('follows the models of all levels', async () => {
    const makeLevel = (names: string) => new Collection([...names].map((name) => ({ id: name, name })));
    const [root, first, second] = ['AB', 'abc', 'x'].map(makeLevel);
    const levels = new Map([
      ['A', first],
      ['B', second],
    ]);
    const tree = new CollectionTreeDataSource({
      rootCollection: root,
      // Hands out the very collections that the test changes later, so the source has to listen to
      // them. Ids without an entry in the map count as leaves.
      childCollectionCallback: (_root, { id }) => levels.get(id as string),
      parseMetadata: ({ id }) => ({ key: id, leaf: !levels.has(id as string) }),
    });
    await show(makeSource(tree), 'attributes.name');
    await expectShown('A a b c B x');
    for (const model of [...first.models, root.models[1]]) model?.set('name', `${model.id}!`);
    await expectShown('A a! b! c! B! x');
    second.remove('x');
    await expectShown('A a! b! c! B!');
    // The order z, y is deliberately not alphabetical, so that the sorting below has a visible
    // effect.
    second.reset([
      { id: 'z', name: 'z' },
      { id: 'y', name: 'y' },
    ]);
    await expectShown('A a! b! c! B! z y');
    second.comparator = 'name';
    second.sort();
    await expectShown('A a! b! c! B! y z');
    // Removing the parent from the root must also take a, b and c off the page, though their own
    // collection is unchanged.
    root.remove('A');
    await expectShown('B! y z');
  });
});
