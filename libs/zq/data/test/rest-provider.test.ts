/*
 * Tests a provider that reads its rows from a REST endpoint, played by a test server that records
 * the queries it gets. The shared contract runs over three kinds of endpoint: one that is only
 * iterated, one with look-ups and offsets, and one that returns rows without further facts. The
 * other tests look at single duties, such as keeping the place in an iteration while rows change,
 * telling a missing row from a failed request, and writing queries and keys correctly. Many of
 * them count requests, as needless ones would go unnoticed in the results.
 */
import ko from 'knockout';
import { describe, expect, it } from 'vitest';
import type { FetchListParameters } from 'zqs/zqdataprovider';
import { RESTDataProvider, type RESTDataProviderOptions } from 'zqs/zqrestdataprovider';
import { expectContract, makeRows, readAll, readRest, type TestRow } from './contract';
import { RESTServer, ROWS_URL } from './rest-server';

type Options = Partial<RESTDataProviderOptions<unknown, TestRow>>;

function makeProvider(server: RESTServer, options: Options = {}): RESTDataProvider<unknown, TestRow> {
  // The options come last, so a test can replace the defaults.
  return server.inform(new RESTDataProvider({ url: ROWS_URL, keyAttributes: 'id', ...options }));
}

const randomAccess = { fetchByOffset: { implementation: 'randomAccess' as const } };
const lookup = { fetchByKeys: { implementation: 'lookup' as const } };
/**
 * Uses the same property as lookup, so a provider gets one or the other; spreading both would keep
 * only the later one.
 */
const batchLookup = { fetchByKeys: { implementation: 'batchLookup' as const } };

expectContract({
  title: 'RESTDataProvider by iteration',
  make: (rows) => makeProvider(new RESTServer(rows)),
});
expectContract({
  title: 'RESTDataProvider with look-ups',
  make: (rows) => makeProvider(new RESTServer(rows), { capabilities: { ...lookup, ...randomAccess } }),
});
expectContract({
  title: 'RESTDataProvider over an endpoint that tells only rows',
  make(rows) {
    const server = new RESTServer(rows);
    server.tellsOnlyRows = true;
    return makeProvider(server, { capabilities: { ...batchLookup, ...randomAccess } });
  },
});

describe('an iteration over an endpoint', () => {
  it('keeps its place while the same consumer reads elsewhere', async () => {
    const provider = makeProvider(new RESTServer(makeRows(20)), { capabilities: randomAccess });
    // All three reads share this id. The place belongs to the iterator and not to the consumer, so
    // after ids 1 to 5 the next block begins with 6.
    const clientId = Symbol('table');
    const iterator = provider.fetchFirst({ size: 5, clientId })[Symbol.asyncIterator]();
    await iterator.next();
    await provider.fetchByOffset({ offset: 15, size: 5, clientId });
    await provider.fetchFirst({ size: 3, clientId })[Symbol.asyncIterator]().next();
    expect((await iterator.next()).value.data[0].id).toBe(6);
  });

  it('gives all rows in one block though the endpoint caps its blocks', async () => {
    const server = new RESTServer(makeRows(18));
    // The 18 rows come as 7, 7 and 4, hence three requests behind a single block.
    server.largestBlock = 7;
    const { value, done } = await makeProvider(server)
      .fetchFirst({ size: -1 })
      [Symbol.asyncIterator]()
      .next();
    expect([value.data.length, done, server.requests.length]).toEqual([18, true, 3]);
  });

  it.each(['beforeAnswer', 'afterAnswer'] as const)(
    'sees rows come and go %s as they are',
    async (moment) => {
      const rows = ko.observableArray(makeRows(15));
      const server = new RESTServer(rows);
      const iterator = makeProvider(server).fetchFirst({ size: 5 })[Symbol.asyncIterator]();
      const ids = (await iterator.next()).value.data.map(({ id }) => id);
      server[moment] = () => {
        // The hook takes itself away first, so the rows change around one request only.
        server[moment] = undefined;
        // Id 7 goes before it was read, then ids 1 and 2, which were already given, and 99 comes
        // in front. The list is now 99, 3, 4, 5, 6, 8 and so on. Five rows have been given, but
        // going on at offset 5 would begin with 8 and lose 6.
        rows.splice(6, 1);
        rows.splice(0, 2);
        rows.unshift({ id: 99, name: 'new' });
      };
      ids.push(...(await readRest(iterator)).map(({ id }) => id));
      expect(ids).toEqual([1, 2, 3, 4, 5, 6, 8, 9, 10, 11, 12, 13, 14, 15]);
    },
  );

  it.each([
    ['a filter', { filterCriterion: { op: '$ne', attribute: 'name', value: 'new' } }, [4, 5, 6, 7, 8]],
    ['another order', { sortCriteria: [{ attribute: 'id', direction: 'descending' }] }, [5, 4, 3, 2, 1]],
  ] as const)('gives each row once though %s hides where new ones stand', async (_, params, ids) => {
    const rows = ko.observableArray(makeRows(8));
    const list = { size: 3, ...params } as FetchListParameters<TestRow>;
    const iterator = makeProvider(new RESTServer(rows)).fetchFirst(list)[Symbol.asyncIterator]();
    await iterator.next();
    // The filter hides both new rows, and in descending order both stand before the place already
    // reached. Either way the rest of the first eight must follow without gaps or repeats.
    rows.unshift({ id: 98, name: 'new' });
    rows.push({ id: 99, name: 'new' });
    expect((await readRest(iterator)).map(({ id }) => id)).toEqual(ids);
  });

  it('ends as soon as the wanted rows are there', async () => {
    const server = new RESTServer(makeRows(60));
    const { results, done } = await makeProvider(server).fetchByOffset({ offset: 30, size: 10 });
    // Offsets are not supported here, so the provider reads from the start. It stops when row 40
    // is there and does not go on to row 60.
    expect([results[0].data.id, results.length, done, server.requests.length]).toEqual([31, 10, false, 4]);
  });

  it('goes on after a request that failed', async () => {
    const server = new RESTServer(makeRows(10));
    const iterator = makeProvider(server).fetchFirst({ size: 5 })[Symbol.asyncIterator]();
    await iterator.next();
    server.status = 500;
    // An async generator would be finished once it has thrown, so the iterator has to survive the
    // error and ask for the same block again.
    await expect(iterator.next()).rejects.toThrow('failed with status 500');
    server.status = 200;
    expect((await iterator.next()).value.data[0].id).toBe(6);
  });
});

describe('a look-up of keys', () => {
  const keys = new Set<unknown>([2, 9]);

  it.each([
    ['one by one', lookup, 2],
    ['together', batchLookup, 1],
    ['block by block', undefined, 1],
  ])('asks for them %s', async (_, capabilities, requests) => {
    const server = new RESTServer(makeRows(60));
    const provider = makeProvider(server, { capabilities });
    expect((await provider.fetchByKeys({ keys })).results.size).toBe(2);
    // An empty set must cost no request, which the count below checks as well.
    expect((await provider.fetchByKeys({ keys: new Set() })).results.size).toBe(0);
    expect(server.requests).toHaveLength(requests);
  });

  it('fails when a request fails, and before any when the consumer has lost interest', async () => {
    const server = new RESTServer(makeRows(10));
    const provider = makeProvider(server, { capabilities: lookup });
    // The error has the standard name and a fixed message, not the reason 'left' that the signal
    // carries.
    await expect(provider.fetchByKeys({ keys, signal: AbortSignal.abort('left') })).rejects.toMatchObject({
      name: 'AbortError',
      message: 'Signal was previously aborted.',
    });
    expect(server.requests).toHaveLength(0);
    server.status = 503;
    await expect(provider.containsKeys({ keys })).rejects.toThrow('503');
  });

  it.each<[string, (key: unknown) => string, string]>([
    ['of its own', (key) => `/rows/${key}`, 'gone'],
    ['of its own, in another form', (key) => `/v2/row('${key}')?full=1`, 'gone'],
    ['of all rows', (key) => `/rows?key=${key}`, 'unknown'],
    ['of a search', () => '/rows/search', 'unknown'],
  ])('takes a row for gone only where an address %s is missing', async (_, getAddress, expected) => {
    const server = new RESTServer([]);
    server.status = 404;
    // Builds the address from the first key, as a look-up asks for one key at a time.
    const request = ({ fetchParameters }: { fetchParameters: { keys?: Set<unknown> } }) =>
      new Request(new URL(getAddress([...(fetchParameters.keys ?? [])][0]), ROWS_URL));
    const provider = makeProvider(server, { capabilities: lookup, transforms: { fetchByKeys: { request } } });
    // In an address the first key is percent-encoded, and the slash in the second looks like a
    // path separator. Both must still be recognised as the row's own address.
    const found = provider.containsKeys({ keys: new Set(['näh 2', 'a/b']) });
    expect(
      await found.then(
        ({ results }) => results.size === 0 && 'gone',
        () => 'unknown',
      ),
    ).toBe(expected);
  });
});

it('asks for rows in the wanted order, completed by the implicit one', async () => {
  const server = new RESTServer(makeRows(3));
  const provider = makeProvider(server, { implicitSort: [{ attribute: 'id', direction: 'ascending' }] });
  await readAll(provider, { sortCriteria: [{ attribute: 'name', direction: 'descending' }] });
  await readAll(provider, { sortCriteria: [{ attribute: 'id', direction: 'descending' }] });
  // The implicit order by id follows the wanted one, but is left out when the list is already
  // sorted by id. A minus stands for descending.
  expect(server.requests.map((query) => query.getAll('sort'))).toEqual([['-name', 'id'], ['-id']]);
  const params = { offset: 1 };
  expect((await provider.fetchByOffset(params)).fetchParameters).toBe(params);
});

it('writes keys and texts into addresses so that they stay what they are', async () => {
  const server = new RESTServer(makeRows(3));
  const provider = makeProvider(server, { capabilities: batchLookup });
  // Holds characters that would split, end or change a query if they were written as they are.
  const text = 'a&size=0#ü +%';
  await readAll(provider, { filterCriterion: { text } });
  await provider.fetchByKeys({ keys: new Set([text, ['x', 1]]) });
  expect(JSON.parse(server.requests[0].get('filter') ?? '')).toEqual({ text });
  // A key that is an array is sent as JSON, a text without quotes.
  expect(server.requests[1].getAll('key')).toEqual([text, '["x",1]']);
  expect(server.requests[1].get('site')).toBe('Graz 1');
});

it.each([
  [
    'several fields',
    ['id', 'dept.code'],
    [
      [7, 'x'],
      [null, 'y'],
    ],
  ],
  ['one field', 'id', [7, 0]],
  ['a field with a dot', 'a.b', [1, 2]],
  ['running numbers', '@index', [0, 1]],
])('keys rows by %s', async (_, keyAttributes, keys) => {
  // 'dept.code' is followed as a path, whereas 'a.b' is a property of the row itself and is taken
  // as such. A null id stays null within a key of several fields, but becomes 0 when it is the
  // whole key.
  const data = [
    { id: 7, dept: { code: 'x' }, 'a.b': 1 },
    { id: null, dept: { code: 'y' }, 'a.b': 2 },
  ];
  // Replaces whatever the endpoint answers, so the rows under test need not come from the server.
  const response = () => ({ data });
  new RESTServer([]);
  const provider = new RESTDataProvider({
    url: ROWS_URL,
    keyAttributes,
    transforms: { fetchFirst: { response } },
  });
  const { value } = await provider.fetchFirst()[Symbol.asyncIterator]().next();
  expect(value.metadata.map(({ key }) => key)).toEqual(keys);
});

it('tells the total when the endpoint does', async () => {
  const server = new RESTServer(makeRows(60));
  const provider = makeProvider(server);
  expect(await provider.getTotalSize()).toBe(60);
  server.tellsOnlyRows = true;
  // Without a total in the answer the size is -1, which means unknown, not empty.
  expect(await provider.getTotalSize()).toBe(-1);
});
