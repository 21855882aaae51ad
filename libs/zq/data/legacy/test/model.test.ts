/*
 * Checks how models keep their attributes, make their addresses, compare and copy themselves, and
 * which events they raise. Attributes go in through the constructor, set, save or Merge, and the
 * results are compared with plain values. No server takes part: where a test saves, it first puts
 * a function of its own in place of sync and looks at what that receives or answers. Collections
 * appear where a model takes its address from one or passes events on to one. Every test makes its
 * own models, so the order of the tests does not matter.
 */
import { describe, expect, it, vi } from 'vitest';
import { type Attributes, Collection, Model, URLError } from 'zqs/zqmodel';

/**
 * Puts a spy before TriggerInternal that notes the type of an event unless it is silent, then
 * passes the call on, so handlers still run. The original has to be taken out before the spy goes
 * in, or the spy would call itself without end. A type is noted before its handlers run, so events
 * that a handler causes come later in the list.
 */
function listen(subject: Model | Collection): string[] {
  const events: string[] = [];
  const { TriggerInternal } = subject;
  vi.spyOn(subject, 'TriggerInternal').mockImplementation(function (this: Model, silent, type, ...values) {
    if (!silent) events.push(type);
    TriggerInternal.call(this, silent, type, ...values);
  });
  return events;
}

describe('the attributes of a model', () => {
  it('announce each change, and all that belongs to it at the end', () => {
    const model = new Model({ id: 1, name: 'a', tags: ['x'] });
    const events = listen(model);
    // The new tags array is another object with the same content, and it raises no event: values
    // are compared by content, not by identity. Name and price differ, which gives two events and
    // one closing 'change'.
    model.set({ name: 'b', tags: ['x'], price: 5 });
    model.set('name', 'b');
    // A silent change leaves no trace in the events, but changedAttributes still tells of it. That
    // record covers the latest set only, so the price from the first one is gone from it.
    model.set('name', 'c', { silent: true });
    expect(events).toEqual(['change:name', 'change:price', 'change']);
    expect(model.changedAttributes()).toEqual({ name: 'c' });
    // The two handlers form a chain inside one set: price 7 sets total, and total removes tags.
    // What handlers change counts as part of the set that is still running, so total is reported
    // together with price.
    model.on('change:price', () => model.set('total', 7));
    model.on('change:total', () => model.unset('tags'));
    model.set('price', 7);
    expect(model.changedAttributes()).toEqual({ price: 7, total: 7, tags: undefined });
  });

  it('are validated as they would be', () => {
    const model = new Model({ id: 1, name: 'a', note: 'n' });
    // A message means refused and null means accepted. An empty name is as bad as a missing one,
    // because the check is for a truthy value.
    model.validate = ({ name }) => (name ? null : 'A name is missing');
    const events = listen(model);
    expect(model.unset('note', { validate: true })).toBe(model);
    // The check sees the attributes as they would be afterwards: the current name 'a' is fine, but
    // without it the change is refused. A refusal gives false and leaves the attributes alone,
    // while success gives the model itself.
    expect(model.unset('name', { validate: true })).toBe(false);
    expect(model.clear({ validate: true })).toBe(false);
    expect(model.set({ name: '' }, { validate: true })).toBe(false);
    // Unlike set, unset and clear, save is not asked to validate here and does so anyway. It makes
    // the fourth 'invalid' in the list below.
    expect(model.save({ name: '' })).toBe(false);
    expect(model.attributes).toEqual({ id: 1, name: 'a' });
    expect(events).toEqual(['change:note', 'change', 'invalid', 'invalid', 'invalid', 'invalid']);
    // Without the validate option the same clear goes through, though it takes the name away. The
    // id goes with the other attributes, which makes the model new again.
    model.clear();
    expect([model.attributes, model.isNew()]).toEqual([{}, true]);
  });

  it('take no other prototype from the server', () => {
    // The text has to be parsed: JSON.parse makes "__proto__" an ordinary property of the object,
    // whereas an object literal would set the prototype and leave nothing to copy.
    const model = new Model(JSON.parse('{"id": 1, "__proto__": {"admin": true}}'));
    model.set(JSON.parse('{"__proto__": {"admin": true}}'));
    expect([model.get('admin'), (model.attributes as Attributes).admin]).toEqual([undefined, undefined]);
    // Every plain object inherits a constructor, so get must look at own attributes only.
    expect(model.get('constructor')).toBeUndefined();
  });

  it('fill up with defaults, which each model has for itself', () => {
    class Machine extends Model {
      override Init(attributes?: Attributes, options?: object) {
        // The options come last, so defaults that a caller passes replace these. The literal is
        // made anew in each call of Init, so two machines do not start from the same size object.
        super.Init(attributes, { defaults: { state: 'idle', size: { x: 1 } }, ...options });
      }
    }
    // An attribute that is undefined counts as missing and takes its default. Nested objects are
    // merged: size brings y, and x is added from the defaults.
    const machine = new Machine({ id: 1, state: undefined, size: { y: 2 } });
    expect(machine.attributes).toEqual({ id: 1, state: 'idle', size: { x: 1, y: 2 } });
    expect(new Machine().attributes).toEqual({ state: 'idle', size: { x: 1 } });
  });
});

// The columns are the title, the id, the options of the collection, the model's own urlRoot and
// the expected address. An id of 0 counts as an id, but an empty text does not. The model's own
// root goes before the collection's address, and a slash inside an id is encoded so that it stays
// within one part of the path.
it.each([
  ['the address of its collection', 5, { url: 'items' }, undefined, 'items/5'],
  ['one that ends with a slash', 5, { url: 'items/' }, undefined, 'items/5'],
  ['an address of its own', 0, { url: 'items' }, 'own', 'own/0'],
  ['an id that needs encoding', 'a b/c', { url: 'items' }, undefined, 'items/a%20b%2Fc'],
  ['no id', '', { url: 'items' }, undefined, 'items'],
])('has an address made from %s', (_, id, options, urlRoot, address) => {
  const collection = new Collection(null, options);
  expect(new Model({ id }, { collection, urlRoot }).url()).toBe(address);
});

it('has no address without a root, or when its id would lead elsewhere', () => {
  expect(() => new Model({ id: 1 }).url()).toThrow(URLError);
  // Encoding leaves dots as they are, so this id would give 'items/..', which leads to the parent
  // address. That is why it is refused rather than encoded.
  expect(() => new Model({ id: '..' }, { urlRoot: 'items' }).url()).toThrow(URLError);
});

it('is found by its id as a number or text, and never by a missing one', () => {
  const model = new Model({ id: 7 });
  // Match takes an id and a cid, and one of them is enough. The text '7' fits the number 7, a null
  // id leaves the decision to the cid, and 8 with 'c' fits neither.
  expect([model.Match('7', null), model.Match(null, model.cid), model.Match(8, 'c')]).toEqual([
    true,
    true,
    false,
  ]);
  expect(new Model({ id: null }).Match(null, undefined)).toBe(false);
  // In JavaScript 0 == '' is true, so a loose comparison would wrongly find this model.
  expect(new Model({ id: 0 }).Match('', null)).toBe(false);
});

it('has clones with a life of their own', () => {
  const model = new Model({ id: 1, size: { x: 1 }, tags: [1] }, { urlRoot: 'items' });
  const collection = new Collection([model]);
  const changed = vi.fn();
  collection.on('change', changed);
  const clone = model.clone();
  // The clone has its own size object, so x becomes 2 there and stays 1 in the original. Arrays
  // are not copied: both models hold the same tags, and a change made inside that array would show
  // in both.
  (clone.get('size') as Attributes).x = 2;
  clone.set('name', 'b');
  expect(changed).not.toHaveBeenCalled();
  expect(model.attributes).toEqual({ id: 1, size: { x: 1 }, tags: [1] });
  expect([clone.url(), clone.get('tags') === model.get('tags'), clone.cid === model.cid]).toEqual([
    'items/1',
    true,
    false,
  ]);
});

it('keeps an id that the page or its class has set, or none, until the attributes give another', () => {
  class Person extends Model {
    override Init(attributes?: Attributes, options?: object) {
      super.Init(attributes, options);
      // This id never becomes an attribute, so a later set cannot derive it again from the
      // attributes. Setting the name must therefore leave it alone, and the collection must still
      // find the model under 'p-7'.
      if (attributes?.code) this.id = `p-${attributes.code}`;
    }
  }
  const people = new Collection([{ code: 7 }, { id: 1, name: 'Anna' }], { model: Person, url: 'people' });
  const [own, anna] = people.models as Model[];
  own.set('name', 'Bob');
  expect([own.id, people.get('p-7')]).toEqual(['p-7', own]);
  const copy = anna.clone();
  const sync = vi.fn();
  copy.sync = sync;
  // The attributes still hold id 1 at this point. Setting another attribute must not bring it
  // back, or create would send an update to the old address. Only a set of the id itself, as with
  // 2 below, gives the model an id again.
  copy.id = null;
  copy.set('name', 'Copy of Anna');
  people.create(copy);
  expect([sync.mock.lastCall?.[0], copy.url()]).toEqual(['create', 'people']);
  copy.set('id', 2);
  expect(copy.url()).toBe('people/2');
});

it('takes the id that the server gives, also one that the page has taken away', () => {
  const deleted = new Model({ id: 1 }, { urlRoot: 'people' });
  // The answer comes at once and repeats the id 1 that the attributes still hold. No attribute
  // changes by it, and yet the model's id has to be set from it again.
  deleted.sync = (_method, _model, { success }) => void success?.({ id: 1 });
  deleted.id = null;
  deleted.save();
  expect(deleted.url()).toBe('people/1');
});

it('takes over what differs, and says whether the order may have changed', () => {
  const model = new Model({ id: 1, last: 'a', first: 'b', age: 5 });
  // Merge changes the model, so each call starts from what the one before has left.
  const merge = (attributes: Attributes, comparator: unknown) =>
    model.Merge(new Model(attributes), comparator);
  expect(merge({ id: 1, age: 5 }, () => 0)).toBe(false);
  // A text names the attributes to sort by, and age is not among them, so the order cannot change
  // although age does. A function may look at anything, so with one each difference counts, as the
  // last call shows.
  expect(merge({ id: 1, age: 6 }, 'last,first')).toBe(false);
  expect(merge({ id: 1, first: 'c' }, 'last,first')).toBe(true);
  expect(merge({ id: 1, age: 7 }, () => 0)).toBe(true);
});

it('reads attributes and options from one list', () => {
  const model = new Model();
  const sync = vi.fn();
  model.sync = sync;
  // Names and values are read in pairs. Here the object completes a pair and is the value of
  // device, so its type does not become an option. In the next call the fifth argument has no
  // partner and is taken as the options.
  model.save('device', { type: 'pump' });
  model.save('a', 1, 'b', { c: 2 }, { type: 'PUT' });
  model.save(null, { type: 'GET' });
  expect(model.attributes).toEqual({ device: { type: 'pump' }, a: 1, b: { c: 2 } });
  expect(sync.mock.calls.map(([, , { type }]) => type)).toEqual([undefined, 'PUT', 'GET']);
});

it('matches queries with values and comparisons', () => {
  const model = new Model({ age: 30, tags: [1] });
  // Makes a condition that holds when the attribute is greater than the value. The comparator
  // receives the model, the attribute's name and the value.
  const over = (value: number) => ({
    value,
    comparator: (found: Model | null, name: string, limit: unknown) =>
      Number(found?.get(name)) > (limit as number),
  });
  expect(model.Contains({ age: 30 })).toBe(true);
  // All conditions in a list must hold: 30 is greater than 20 and 29, but not greater than 30, so
  // the next query fails.
  expect(model.Contains({ age: [over(20), over(29)] })).toBe(true);
  expect(model.Contains({ age: [over(20), over(30)] })).toBe(false);
  // A missing attribute does not match, even when the query asks for undefined.
  expect(model.Contains({ name: undefined })).toBe(false);
  expect(() => model.Contains({ age: { comparator: '>', value: 1 } })).toThrow('String comparator invalid');
});
