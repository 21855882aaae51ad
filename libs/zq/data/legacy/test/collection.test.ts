/*
 * Checks how a collection orders, merges, loses and saves its models, first with records in
 * memory, then against a RecordServer, and last behind the observable list that
 * ObservableModelUtils.map makes of it. In the tests with a server, setting its waiting list to an
 * empty array holds answers back, so that a test can change records while a request is under way
 * and then let the answers go in an order of its choice. Much of this is about what wins when an
 * answer meets unsaved edits, newer answers or records the page has added. Names of one or a few
 * letters, joined to a text, show contents and order in a single comparison.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { type MappedModel, ObservableModelUtils } from 'zqs/zqbindings-model';
import { type Attributes, Collection, type CollectionOptions, Model } from 'zqs/zqmodel';
import { makeRows, type TestRow } from '../../test/contract';
import { RECORDS_URL, RecordServer } from './record-server';

const getNames = (collection: Collection) => collection.models.map((model) => model?.get('name')).join('');

/** Records named by the letters of a text, with the letters as their ids. */
const makeRecords = (names: string) => Array.from(names, (name) => ({ id: name, name }));

/**
 * Gives a collection together with a log of its events, each as type, name and position, such as
 * 'add x 1'. The listeners come after the constructor, so the initial records leave no entry.
 */
function makeCollection(names: string, options?: CollectionOptions) {
  const collection = new Collection(makeRecords(names), options);
  const events: string[] = [];
  // The position comes from index or else from at. Only null and undefined parts are dropped, so
  // position 0 stays, as in 'remove A 0'.
  const note = (type: string) => (model: Model, _value: unknown, options?: { index?: number; at?: number }) =>
    events.push(
      [type, model.get?.('name'), options?.index ?? options?.at].filter((part) => part != null).join(' '),
    );
  for (const type of ['add', 'remove', 'change', 'sort', 'reset', 'destroy']) collection.on(type, note(type));
  return { collection, events };
}

describe('a collection', () => {
  it('puts models where they belong, and tells of them', () => {
    const { collection, events } = makeCollection('ab');
    // From 'ab' this makes 'axyb': x goes to 1, and y follows at 2 rather than pushing x aside.
    collection.add(makeRecords('xy'), { at: 1 });
    collection.add({ id: 'a', name: 'A' }, { merge: true });
    // Without merge, a record whose id is already held changes nothing and raises no event, so the
    // name stays 'b'. The unknown id 'none' in the removal is passed over in the same way.
    collection.add({ id: 'b', name: 'B' });
    collection.remove(['x', 'none']);
    collection.remove(collection.models[0]);
    expect(getNames(collection)).toBe('yb');
    expect(events).toEqual(['add x 1', 'add y 2', 'change A', 'remove x 1', 'remove A 0']);
  });

  it('takes records without an id for different ones', () => {
    // Null, an empty text and a missing id all mean that there is no id. If they counted as equal
    // ids, the three records would fall together into one model.
    const collection = new Collection([{ id: null, name: 'a' }, { id: '', name: 'b' }, { name: 'c' }]);
    expect(collection.length).toBe(3);
    expect(collection.get(null)).toBeNull();
  });

  // The attributes and the sort key give x1, x2, y3 and so 'acb'. The comparison puts the higher
  // first value in front, 3, 2, 1, which makes 'bca', the same as the falling order.
  it.each<[string, CollectionOptions, string]>([
    ['several attributes', { comparator: 'last,first' }, 'acb'],
    ['a sort key', { comparator: (model: Model) => `${model.get('last')},${model.get('first')}` }, 'acb'],
    [
      'a comparison',
      { comparator: (a, b) => (b.get('first') as number) - (a.get('first') as number) },
      'bca',
    ],
    ['falling values', { comparator: 'last,first', sortDirection: -1 }, 'bca'],
  ])('stands in the order of %s', (_, options, order) => {
    const people = [
      { id: 'b', name: 'b', last: 'y', first: 3 },
      { id: 'a', name: 'a', last: 'x', first: 1 },
    ];
    const collection = new Collection(people, options);
    collection.add({ id: 'c', name: 'c', last: 'x', first: 2 });
    expect(getNames(collection)).toBe(order);
    // In all four orders c stands in the middle, and asking for the place of a model that is
    // already held must give its own index.
    expect(collection.sortedIndex(collection.get('c') as Model)).toBe(1);
    // A held model that moves by a merge.
    collection.add({ id: 'c', last: 'w', first: 0 }, { merge: true });
    // With last 'w' and first 0, c comes before the others where values rise, and behind them
    // where they fall.
    expect(getNames(collection)).toBe(order === 'acb' ? 'cab' : 'bac');
  });

  it('stays sorted when an order comes later, or a model has changed', () => {
    const { collection } = makeCollection('cab');
    collection.comparator = 'name';
    collection.add(makeRecords('d'));
    // The rename leaves 'a' out of its place. Adding 'e' next must not rely on the list still
    // being sorted; 'x' has to end up last.
    (collection.get('a') as Model).set('name', 'x');
    collection.add(makeRecords('e'));
    expect(getNames(collection)).toBe('bcdex');
  });

  // B and x are missing from the new records and go, D stays as the same object, and A is new. The
  // records' order 'DA' counts only if there is no comparator, which would make it 'AD'.
  it.each([
    ['in the order of the records', undefined, 'BxD', 'DA', 'DA'],
    ['in its own order', 'name', 'BD', 'DA', 'AD'],
  ])('keeps the models that a list of records has, %s', (_, comparator, before, records, after) => {
    const { collection } = makeCollection(before, { comparator });
    const kept = collection.get('D');
    collection.set(makeRecords(records));
    expect(getNames(collection)).toBe(after);
    expect(collection.get('D')).toBe(kept);
  });

  it('loses a model that is destroyed, also silently', () => {
    const { collection, events } = makeCollection('abc');
    // The second collection holds the same model object, not a copy, so destroying it must empty
    // this one as well.
    const other = new Collection([collection.models[1] as Model]);
    (collection.models[1] as Model).destroy = Model.prototype.destroy;
    const [, destroyed] = collection.models as Model[];
    // Answers with success at once and without a request, so that destroy() has finished when it
    // returns and the expectations need not wait.
    destroyed.sync = (_method, _model, options) => void options.success?.(null);
    destroyed.destroy({ silent: true });
    expect([getNames(collection), other.length, events]).toEqual(['ac', 0, []]);
    const last = collection.models[1] as Model;
    last.sync = destroyed.sync;
    last.destroy();
    // The removal is told before the destruction, with the index that c had in 'ac'.
    expect(events).toEqual(['remove c 1', 'destroy c']);
  });

  it('answers questions about its models', () => {
    const { collection } = makeCollection('bca');
    const [b, c, a] = collection.models as Model[];
    const getName = (model: Model) => model.get('name');
    expect([collection.min(getName), collection.max(getName)]).toEqual([a, c]);
    // When all values are equal, the first model wins for both min and max.
    expect([collection.min(() => 1), collection.max(() => 1)]).toEqual([b, b]);
    expect(collection.sortBy('name')).toEqual([a, b, c]);
    expect([collection.without(c), collection.difference([a], [b])]).toEqual([[b, a], [c]]);
    // A count of 1 gives the model itself, like no count at all, and not a list of one. A count
    // beyond the end gives all there are.
    expect([collection.first(), collection.first(1), collection.first(5)]).toEqual([b, b, [b, c, a]]);
    expect([collection.at(-1), collection.at(3), new Collection().first()]).toEqual([a, null, null]);
    // A model needs to match only one of the conditions, and the result follows the collection's
    // order, not that of the conditions.
    expect(collection.where([{ name: 'a' }, { name: 'b' }])).toEqual([b, a]);
  });

  it('has clones that own clones', () => {
    const { collection, events } = makeCollection('ab', { url: 'items' });
    const clone = collection.clone();
    const [first] = clone.models as Model[];
    first.set('name', 'x');
    // Neither the rename nor the removal in the clone may reach the original, whose log stays
    // empty.
    clone.remove('b');
    expect([getNames(collection), getNames(clone), events]).toEqual(['ab', 'x', []]);
    expect([first.collection, first.url()]).toEqual([clone, 'items/a']);
  });

  it('knows records by the attribute that their class names in a field', () => {
    class Machine extends Model {
      /**
       * A class field is assigned only after the constructor of the base class has returned, so
       * code running in that constructor cannot see 'code' yet. The id of 1 in the first record
       * must not be taken for its key.
       */
      override idAttribute = 'code';
    }
    const collection = new Collection([{ code: 'a', id: 1 }], { model: Machine, url: 'machines' });
    const own = new Machine({ code: 'b' }, { urlRoot: 'machines' });
    expect([own.url(), own.isNew()]).toEqual(['machines/b', false]);
    collection.add(own);
    collection.add({ code: 'a', name: 'A' }, { merge: true });
    // The model own has no name, and join() turns undefined into an empty text, so two models read
    // as 'A'.
    expect([getNames(collection), (collection.get('a') as Model).url(), collection.get('b')]).toEqual([
      'A',
      'machines/a',
      own,
    ]);
  });

  it('leaves what a record does not name as it is, whatever the defaults', () => {
    class Machine extends Model {
      override Init(attributes?: Attributes, options?: object) {
        // The defaults come first in the spread, so options given by a caller can replace them.
        super.Init(attributes, { defaults: { state: 'idle' }, ...options });
      }
      override validate = ({ state }: Attributes) => (state ? null : 'A state is missing');
    }
    const collection = new Collection([{ id: 1, state: 'down' }], { model: Machine });
    // The record does not name a state. Filling in the default before merging would turn 'down'
    // into 'idle'.
    collection.add({ id: 1, name: 'a' }, { merge: true });
    // The first record has no state of its own and passes only when validated together with what
    // the model already holds. The second one is new and gets 'idle' from the defaults.
    collection.set([{ id: 1, place: 'Hall 1' }, { id: 2 }], { validate: true });
    expect(collection.models.map((model) => model?.toJSON())).toEqual([
      { id: 1, state: 'down', name: 'a', place: 'Hall 1' },
      { id: 2, state: 'idle' },
    ]);
  });

  it('refuses records that are not valid', () => {
    class Named extends Model {
      override validate = ({ name }: Attributes) => (name ? null : 'A name is missing');
    }
    const collection = new Collection(null, { model: Named });
    const invalid = vi.fn();
    collection.on('invalid', invalid);
    // One refused record does not hold up the rest: id 2 goes in, and the 'invalid' event carries
    // the text from validate as its second argument.
    collection.add([{ id: 1 }, { id: 2, name: 'b' }], { validate: true });
    expect([collection.length, invalid.mock.calls[0][1]]).toEqual([1, 'A name is missing']);
  });
});

describe('a collection of a server', () => {
  it('follows what the server has, silently', async () => {
    const rows = ko.observableArray(makeRows(3));
    new RecordServer(rows);
    const collection = new Collection(null, { url: RECORDS_URL });
    const [added, synced] = [vi.fn(), vi.fn()];
    collection.on({ add: added, sync: synced });
    const fetch = () => new Promise((success, error) => collection.fetch({ success, error }));
    await fetch();
    const second = collection.get(2) as Model;
    // The server now has 2, 9, 3. Record 1 has to go, 9 stands between the others, and 2 keeps its
    // model object with a new name.
    rows.splice(0, 2, { id: 2, name: 'changed' }, { id: 9, name: 'new' });
    await fetch();
    expect(collection.models.map((model) => model?.id)).toEqual([2, 9, 3]);
    expect([collection.get(2), second.get('name')]).toEqual([second, 'changed']);
    expect([added.mock.calls.length, synced.mock.calls.length]).toEqual([0, 2]);
  });

  it('keeps what the server does not have yet, and asks once for all who wait', async () => {
    const server = new RecordServer(makeRows(3));
    const collection = new Collection(null, { url: RECORDS_URL });
    // The ranges overlap and are asked for together, which costs one request. Of three records,
    // the range from 0 yields 2, and the one from 1 also yields 2 although it wanted 5.
    const ranges = await Promise.all([collection.setRangeLocal(0, 2), collection.setRangeLocal(1, 5)]);
    expect([ranges.map(({ count }) => count), server.calls.length]).toEqual([[2, 2], 1]);
    // Neither this edit nor the new model without an id is known to the server. A fetch must not
    // undo the one or drop the other, which stays behind the fetched records.
    (collection.get(2) as Model).set('name', 'edited');
    collection.add({ name: 'new' });
    await new Promise((success) => collection.fetch({ success }));
    expect(collection.models.map((model) => model?.get('name'))).toEqual(['row 1', 'edited', 'row 3', 'new']);
  });

  it('keeps to the newest of several answers', async () => {
    const rows = ko.observableArray(makeRows(3));
    const server = new RecordServer(rows);
    server.waiting = [];
    const collection = new Collection(null, { url: RECORDS_URL });
    const fetch = () => new Promise((success, error) => collection.fetch({ success, error }));
    const first = fetch();
    // The first request has to be with the server before the row is pushed, or it would not be the
    // older of the two.
    await vi.waitUntil(() => server.waiting?.length === 1);
    rows.push({ id: 4, name: 'new' });
    const second = fetch();
    await vi.waitUntil(() => server.waiting?.length === 2);
    const [answerFirst, answerSecond] = server.waiting;
    // The newer answer comes first. The older one still settles its promise afterwards, but must
    // not take the list back to three records.
    answerSecond();
    await second;
    answerFirst();
    await first;
    expect([collection.length, server.calls.length]).toEqual([4, 2]);
  });

  it('keeps to what was asked for last, and to what the page has put there since', () => {
    const collection = new Collection(null, { url: 'items' });
    const answers: (() => void)[] = [];
    // Stands in for the server: each call stores a function that answers with one record, named by
    // the id in the options of that fetch.
    collection.sync = (_method, _collection, { success, id }) => {
      answers.push(() => success?.([{ id }]));
      return undefined;
    };
    const succeeded = vi.fn();
    collection.fetch({ id: 'a', success: succeeded });
    collection.fetch({ id: 'ab' });
    // Emptying the list with splice(0) leaves room for the next fetch at index 0. The answers run
    // newest first, so the one for 'a' comes too late to replace 'ab'.
    for (const answer of answers.splice(0).reverse()) answer();
    expect(collection.models.map((model) => model?.id)).toEqual(['ab']);
    collection.fetch({ id: 'abc', success: succeeded });
    // The page sets its own content while 'abc' is awaited, which makes that answer outdated. Its
    // success callback runs nevertheless, hence 2 calls together with 'a', and nothing is asked
    // again.
    collection.reset([{ id: 'own' }]);
    answers[0]();
    expect(collection.models.map((model) => model?.id)).toEqual(['own']);
    expect([succeeded.mock.calls.length, answers.length]).toEqual([2, 1]);
  });

  it('saves and removes records', async () => {
    const rows = ko.observableArray(makeRows(2));
    const server = new RecordServer(rows);
    const collection = new Collection(null, { url: RECORDS_URL });
    // A count of -1 reads all records from the start on.
    await collection.setRangeLocal(0, -1);
    const created = collection.create({ name: 'new' }) as Model;
    // A created model joins the collection only when the server has answered, and brings the id
    // that the server gave it.
    expect(collection.length).toBe(2);
    await vi.waitUntil(() => collection.length === 3);
    expect([created.id, created.get('name')]).toEqual([1001, 'new']);
    const first = collection.models[0] as Model;
    await first.save({ name: 'b' }, { patch: true });
    await (collection.get(2) as Model).destroy();
    expect(rows().map(({ name }) => name)).toEqual(['b', 'new']);
    // The first call is the read of the list and is skipped. The PATCH body has the changed
    // attribute alone.
    expect(server.calls.slice(1).map(({ method, body }) => [method, body])).toEqual([
      ['POST', '{"name":"new"}'],
      ['PATCH', '{"name":"b"}'],
      ['DELETE', null],
    ]);
    expect(collection.length).toBe(2);
  });

  it('keeps what is typed while a record is being saved', async () => {
    const server = new RecordServer(makeRows(1));
    const model = new Model({ id: 1, name: 'a' }, { urlRoot: RECORDS_URL });
    server.waiting = [];
    const saved = model.save({ name: 'b' });
    await vi.waitUntil(() => server.waiting?.length === 1);
    // The request under way carries 'b'. Its answer must neither overwrite the later 'bc' nor mark
    // the model as saved.
    model.set('name', 'bc');
    server.waiting[0]();
    await saved;
    expect([model.get('name'), model._isUnsaved()]).toEqual(['bc', true]);
  });

  it('keeps the other edits when it saves only some', async () => {
    const record = { id: 1, name: 'a', place: 'Hall 1' };
    const { calls } = new RecordServer([record]);
    const model = new Model(record, { urlRoot: RECORDS_URL });
    model.set('place', 'Hall 2');
    // Only the name goes out, so the edited place has to survive the answer and still count as
    // unsaved. A save of null with patch then sends just what is left, the place.
    await model.save({ name: 'b' }, { patch: true });
    expect([model.toJSON(), model._isUnsaved()]).toEqual([{ id: 1, name: 'b', place: 'Hall 2' }, true]);
    await model.save(null, { patch: true });
    expect([model._isUnsaved(), calls.map(({ body }) => body)]).toEqual([
      false,
      ['{"name":"b"}', '{"place":"Hall 2"}'],
    ]);
  });

  // Each change returns something to await. Creating is wrapped in a promise, because create()
  // gives back the model and reports the end through its callback.
  it.each([
    ['saved', (collection: Collection) => (collection.models[1] as Model).save('name', 'edited')],
    ['destroyed', (collection: Collection) => (collection.models[1] as Model).destroy()],
    [
      'created',
      (collection: Collection) =>
        new Promise((success) => collection.create({ name: 'new' }, { success: () => success(null) })),
    ],
  ])('believes no answer from before a record was %s', async (_, change) => {
    const rows = ko.observableArray(makeRows(3));
    const server = new RecordServer(rows);
    const collection = new Collection(null, { url: RECORDS_URL });
    await collection.fetch();
    server.waiting = [];
    // Asked for before the change. Taken as it is, its answer could bring back the old name or the
    // destroyed record, or lack the created one, so the collection must end up equal to the rows
    // of the server.
    const fetched = new Promise((success) => collection.fetch({ success: () => success(null) }));
    await server.answerAfter(() => change(collection));
    await fetched;
    expect(collection.models.map((model) => model?.toJSON())).toEqual(rows());
  });

  // A fetchSize of -1 and one of 5 must treat edits alike.
  it.each([-1, 5])(
    'keeps edits, and takes over what others have changed (blocks of %d)',
    async (fetchSize) => {
      const makeRow = (place: string) => ({ id: 1, name: 'a', place });
      const rows = ko.observableArray<TestRow>([makeRow('Hall 1')]);
      new RecordServer(rows);
      const collection = new Collection(null, { url: RECORDS_URL, fetchSize });
      await collection.fetch();
      const model = collection.models[0] as Model;
      model.set('name', 'b');
      rows.splice(0, 1, makeRow('Hall 2'));
      // The name was edited here and stays 'b', while the untouched place follows the server to
      // 'Hall 2'. If the place stayed behind, saving the whole record would put 'Hall 1' back.
      await collection.fetch();
      await model.save();
      expect(rows()).toEqual([{ id: 1, name: 'b', place: 'Hall 2' }]);
    },
  );

  it('tells of a failure, and keeps the record', async () => {
    const server = new RecordServer(makeRows(1));
    server.status = 500;
    const collection = new Collection([{ id: 1 }], { url: RECORDS_URL });
    const [failed, error] = [vi.fn(), vi.fn()];
    collection.on('error', failed);
    (collection.models[0] as Model).destroy({ error });
    await vi.waitUntil(() => error.mock.calls.length > 0);
    // The failure reaches both the callback and the 'error' event of the collection, and the
    // record is not removed before the server agrees.
    expect([error.mock.calls[0][0].status, failed.mock.calls.length, collection.length]).toEqual([500, 1, 1]);
  });

  it('never asks for all records to be changed for want of an id', () => {
    const model = new Model({ name: 'a' }, { urlRoot: RECORDS_URL });
    const success = vi.fn();
    // A model without an id has nothing to delete on a server, so success comes at once. Calling
    // sync directly throws, since the address without an id would be that of all records.
    model.destroy({ success });
    expect(success).toHaveBeenCalledOnce();
    expect(() => model.sync('delete', model as never, {})).toThrow('Without an id');
    expect(() => new Collection().fetch()).toThrow('needs an address');
  });
});

it('stands behind an observable list, with what is fetched too', async () => {
  const rows = ko.observableArray(makeRows(2));
  new RecordServer(rows);
  const collection = new Collection(null, { url: RECORDS_URL, comparator: 'name' });
  const records = ObservableModelUtils.map(collection);
  const getRecordNames = () => records().map(({ name }: MappedModel) => name());
  await collection.setRangeLocal(0, -1);
  expect(getRecordNames()).toEqual(['row 1', 'row 2']);
  rows.splice(0, 2, { id: 2, name: 'a' }, { id: 3, name: 'b' }, { id: 1, name: 'c' });
  await new Promise((success) => collection.fetch({ success }));
  expect(getRecordNames()).toEqual(['a', 'b', 'c']);
  // Asked to go to the front, 'bb' still lands between 'b' and 'c', because the comparator
  // decides.
  records.unshift(ObservableModelUtils.map(new Model({ name: 'bb' })));
  expect(getRecordNames()).toEqual(['a', 'b', 'bb', 'c']);
  // The inner splice runs first and takes 'bb' out, then the outer one inserts it at 1, where it
  // stays in the list although 'b' would sort before it.
  records.splice(1, 0, ...records.splice(2, 1));
  expect([getRecordNames(), getNames(collection)]).toEqual([['a', 'bb', 'b', 'c'], 'abbbc']);
  const [renamed] = records.splice(0, 1);
  renamed.name('bc');
  // Adding the renamed model puts the whole list in order again, including 'bb' and 'b' from the
  // move before.
  records.push(renamed);
  expect(getRecordNames()).toEqual(['b', 'bb', 'bc', 'c']);
});

it('keeps the choice of a select that shows it when it is reset to the same records', () => {
  const collection = new Collection(makeRecords('abc'));
  const records = ObservableModelUtils.map(collection);
  // One select keeps the record object as its value, the other only the id, so each can lose its
  // choice in its own way when the options are replaced.
  const view = { records, chosen: ko.observable(records()[1]), id: ko.observable('b') };
  document.body.innerHTML = `
    <select data-bind="options: records, value: chosen, optionsText: 'name'"></select>
    <select data-bind="options: records, value: id, optionsText: 'name', optionsValue: 'id'"></select>`;
  ko.applyBindings(view, document.body);
  collection.reset([...collection.models].reverse() as Model[]);
  expect([view.chosen().name(), view.id()]).toEqual(['b', 'b']);
  // These are new records with the same ids. Only the select that goes by id can be expected to
  // find its choice again.
  collection.reset(makeRecords('abc'));
  expect(view.id()).toBe('b');
  // Takes the bindings off the body, since Knockout refuses to bind the same element twice.
  ko.cleanNode(document.body);
});

it('stands behind an observable list range by range', async () => {
  new RecordServer(ko.observableArray(makeRows(7)));
  const collection = new Collection(null, { url: RECORDS_URL, fetchSize: 5, modelLimit: 5 });
  const records = ObservableModelUtils.map(collection);
  const getNumbers = () =>
    records()
      .map(({ name }: MappedModel) => name?.().replace('row ', '') ?? '–')
      .join('');
  // The loop waits for each position in turn. The records exceed the modelLimit of 5, yet the list
  // has to show all seven after the last step.
  for (const position of [0, 5, 0]) await collection.at(position);
  expect(getNumbers()).toBe('1234567');
  const edited = collection.models[0] as Model;
  edited.set('name', 'edited');
  collection.add({ name: 'N' });
  collection.comparator = 'id';
  collection.sortDirection = -1;
  collection.sort();
  // Sorted by falling id, the first block of 5 is 7 to 3. The edited record 1 now belongs to the
  // second block and is not shown, while the new N without an id stands at the end.
  await collection.at(0);
  expect(getNumbers()).toBe('76543N');
  // It stands nowhere until its record comes again.
  await edited.destroy();
  expect(getNumbers()).toBe('76543N');
});

it('shows at once what the page adds behind records that are still to come', async () => {
  new RecordServer(ko.observableArray(makeRows(6)));
  const collection = new Collection(null, { url: RECORDS_URL, fetchSize: 2 });
  const records = ObservableModelUtils.map(collection);
  const getNumbers = () =>
    records()
      .map(({ name }: MappedModel) => name().replace('row ', ''))
      .join('');
  await collection.setRangeLocal(0, 2);
  const added = collection.add({ name: 'N' });
  // One model is added through the collection and one through the list; both show at once behind
  // the two records read so far.
  records.push(ObservableModelUtils.map(new Model({ name: 'M' })));
  expect(getNumbers()).toBe('12NM');
  await collection.setRangeLocal(2, 2);
  // Records 3 and 4 go in front of the added models, not behind them.
  expect(getNumbers()).toBe('1234NM');
  collection.remove(added);
  await collection.setRangeLocal(4, 2);
  // After N is removed, the last two records must still find their place before M.
  expect(getNumbers()).toBe('123456M');
});
