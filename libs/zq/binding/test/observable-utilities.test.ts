/*
 * Checks, with small in-memory doubles, how observables mirror a model or a collection, and then
 * the helpers that watch the window, render a named template and show nodes given to
 * `zq-bind-dom`. A change made on a double reaches the mapping through `trigger`, and a change
 * made on the mapped side has to arrive in the double's own data, so the tests compare both sides.
 * The tests that bind part of the page share `document.body`, and each ends its bindings itself,
 * because Knockout refuses to bind an element twice.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import 'zqs/zqbinddom';
import 'zqs/zqbindings';
import { type MappedModel, ObservableModelUtils } from 'zqs/zqbindings-model';
import { BindingTemplateUtils } from 'zqs/zqbindingtemplateutils';
import { Logger } from 'zqs/zqlogger';
import { ResponsiveBindingUtils } from 'zqs/zqresponsivebindingutils';
import { whenReady } from '../../test/page';

/**
 * With `never[]` as parameters, a listener of whatever signature can be registered; `trigger`
 * makes up for it with a cast.
 */
type Listener = (...values: never[]) => void;

class Events {
  readonly #listeners: [string, Listener][] = [];
  OnInternal(eventType: string, listener: Listener) {
    this.#listeners.push([eventType, listener]);
  }
  trigger(eventType: string, ...values: unknown[]) {
    // Listeners run synchronously in the order of their registration, so their effects are
    // complete when `trigger` returns.
    for (const [type, listener] of this.#listeners) if (type === eventType) listener(...(values as never[]));
  }
}

class Model extends Events {
  #changed = {};
  constructor(readonly attributes: Record<string, unknown>) {
    super();
  }
  get = (name: string) => this.attributes[name];
  changedAttributes = () => this.#changed;
  set(name: string, value: unknown) {
    this.attributes[name] = value;
    // Recorded before the event, so that a listener that asks `changedAttributes` finds the
    // attribute just set. Only the latest `set` is remembered.
    this.#changed = { [name]: value };
    this.trigger('change', this);
  }
}

/**
 * A `null` in `models` keeps the place of a record that is not fetched yet, and `IsVirtual` holds
 * as long as there is one.
 */
class Collection extends Events {
  constructor(
    readonly models: (Model | null)[],
    readonly comparator?: string,
  ) {
    super();
  }
  get length() {
    return this.models.length;
  }
  get names() {
    // `join` turns the undefined name of an empty place into nothing: a, null, d gives "ad".
    return this.models.map((model) => model?.get('name')).join('');
  }
  IsVirtual = () => this.models.includes(null);
  _localIndexOf = (model: Model) => this.models.indexOf(model);
  /**
   * A position past the end gives `null` too, just like a place not yet fetched.
   */
  _atInternal = (position: number) => this.models[position] ?? null;
  add(model: Model, { at = this.length }: { at?: number } = {}) {
    // The collection looks a model up first, and leaves one that it holds where it is.
    if (this.models.includes(model)) return;
    this.models.splice(at, 0, model);
    // Sorting overrules the requested position, and it comes before the event, so a listener that
    // looks up the model's index gets the final one.
    if (this.comparator)
      this.models.sort((a, b) => (String(a?.get('name')) < String(b?.get('name')) ? -1 : 1));
    this.trigger('add', model, this, {});
  }
  _removeInternal(model: Model, position: number) {
    this.models.splice(position, 1);
    // The model is already gone from `models` here, so the event has to carry its former index.
    this.trigger('remove', model, this, { index: position });
  }
}

const createModels = (names: string) => Array.from(names, (name) => new Model({ name }));
/**
 * Placeholder records have no `name` observable and add nothing to the text.
 */
const join = (records: MappedModel[]) => records.map(({ name }) => name?.()).join('');

describe('a mapped model', () => {
  it('follows the model, and the model follows it', () => {
    const model = new Model({ name: 'a' });
    const record = ObservableModelUtils.map(model);
    record.name('b');
    expect(model.get('name')).toBe('b');
    model.set('name', 'c');
    // `speed` was not among the attributes when the model was mapped, so the record has to gain an
    // observable for it.
    model.set('speed', 5);
    expect([record.name(), record.speed()]).toEqual(['c', 5]);
  });
});

describe('a mapped collection', () => {
  // Gives a record whose model belongs to no collection yet, ready to be put into a mapped array.
  const remap = (name: string) => ObservableModelUtils.map(new Model({ name }));

  it.each<[string, (records: ko.ObservableArray<MappedModel>) => void, string]>([
    ['an insertion', (records) => records.splice(2, 0, remap('x')), 'abxc'],
    ['several removals', (records) => records.splice(0, 2), 'c'],
    ['a replacement', (records) => records.splice(1, 1, remap('x'), remap('y')), 'axyc'],
    ['a reversal', (records) => records.reverse(), 'cba'],
  ])('passes %s on to the collection', (_name, change, expected) => {
    // Each case starts from abc. The replacement, for example, takes out b at index 1 and puts x
    // and y there, which gives axyc. The reversal takes more than calls to `add`, which ignores a
    // model already held.
    const collection = new Collection(createModels('abc'));
    const records = ObservableModelUtils.map(collection);
    change(records);
    expect([collection.names, join(records())]).toEqual([expected, expected]);
  });

  it('follows the collection, also after it was reset', () => {
    const collection = new Collection(createModels('ab'));
    // The callback also has to run for records that come later: x is added after the mapping and
    // still gets its `initial`.
    const records = ObservableModelUtils.map(collection, (record) => {
      record.initial = ko.observable(record.name());
    });
    // From ab, the insertion at 1 makes axb, and removing index 0 leaves xb.
    collection.add(new Model({ name: 'x' }), { at: 1 });
    collection._removeInternal(collection.models[0] as Model, 0);
    expect(join(records())).toBe('xb');
    expect(records()[0].initial()).toBe('x');
    // Changing `models` directly raises no event, so the mapping learns of c and d only through
    // the reset.
    collection.models.splice(0, 2, ...createModels('cd'));
    collection.trigger('reset', collection);
    expect(join(records())).toBe('cd');
    records.push(remap('e'));
    expect(collection.names).toBe('cde');
  });

  it('stays sorted with the collection, and so does what shows it', () => {
    const collection = new Collection(createModels('bd'), 'name');
    const records = ObservableModelUtils.map(collection);
    document.body.innerHTML = '<p data-bind="foreach: records"><b data-bind="text: name"></b></p>';
    ko.applyBindings({ records }, document.body);
    // Both calls ask for places that the sort overrules: a and c are pushed behind bd, which
    // becomes abcd, and e goes to the front but ends up last.
    records.push(remap('a'), remap('c'));
    records.unshift(remap('e'));
    expect([collection.names, join(records()), document.body.textContent]).toEqual(Array(3).fill('abcde'));
    ko.cleanNode(document.body);
  });

  it('leaves room for models that the collection has not fetched', () => {
    const collection = new Collection([...createModels('a'), null, null, null]);
    const records = ObservableModelUtils.map(collection);
    // The three empty places at the end get no records until something behind them is filled.
    expect(records()).toHaveLength(1);
    const model = new Model({ name: 'd' });
    // The model takes its place before the event, as `trigger` alone does not store it. Filling
    // index 3 stretches the array to four records, and those at 1 and 2 are nameless placeholders.
    collection.models[3] = model;
    collection.trigger('add', model, collection, { fillIn: true });
    expect(records()).toHaveLength(4);
    expect(join(records())).toBe('ad');
  });
});

it('tells the size of the window', () => {
  expect(ResponsiveBindingUtils.createScreenRangeObservable()()).toMatch(/^(sm|md|lg|xl)$/);
  // Any usable window is wider than one pixel, so these two queries have known answers whatever
  // the size of the test browser.
  expect(ResponsiveBindingUtils.createMediaQueryObservable('(min-width: 1px)')()).toBe(true);
  expect(ResponsiveBindingUtils.createMediaQueryObservable('(max-width: 1px)')()).toBe(false);
});

it('renders a template with the surroundings of the component', () => {
  document.body.innerHTML =
    '<script type="text/html" id="row"><b data-bind="text: name + $parent.unit"></b></script><div id="list"></div>';
  ko.applyBindings({ unit: ' kg' });
  const componentElement = document.querySelector('#list') as HTMLElement;
  const parentElement = document.createElement('div');
  const renderer = BindingTemplateUtils.getRenderer('row');
  // The parent element is outside the page, so `$parent.unit` can only come from the binding
  // context of `componentElement`. The item is the data, which gives "5" + " kg".
  renderer({ componentElement, parentElement, data: { name: '5' } });
  expect(parentElement.textContent).toBe('5 kg');
  ko.cleanNode(document.body);
});

describe('zq-bind-dom', () => {
  const createView = (text: string) => {
    const element = document.createElement('b');
    element.innerHTML = `${text}<zq-bind-text value="[[name]]"></zq-bind-text>`;
    return [element];
  };

  it('shows the nodes that it was given last, bound to their data', async () => {
    const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    // The promise runs its executor at once, so this is assigned before it is used, which the
    // compiler cannot tell.
    let resolveFirst!: (config: object) => void;
    const first = new Promise((resolve) => {
      resolveFirst = resolve;
    });
    const config = ko.observable<unknown>(first);
    const name = ko.observable('x');
    document.body.innerHTML = '<div><zq-bind-dom config="[[config]]"></zq-bind-dom></div>';
    const host = document.body.firstElementChild as HTMLElement;
    ko.applyBindings({ config }, host);
    config({ view: createView('second '), data: { name } });
    await Promise.resolve();
    // The first promise settles after a newer value has been shown, and its late result must not
    // replace that.
    resolveFirst({ view: createView('first '), data: { name } });
    await whenReady();
    name('y');
    expect(host.textContent).toBe('second y');
    // A failed promise leaves the earlier nodes in place and is logged once.
    config(Promise.reject(new Error('away')));
    await whenReady();
    expect(host.textContent).toBe('second y');
    expect(log).toHaveBeenCalledOnce();
    ko.cleanNode(host);
  });

  it('waits only for what it is still to show', async () => {
    // These promises never settle, so `whenReady` would hang if the element went on waiting for
    // one that was replaced or whose host was removed.
    const never = () => new Promise(() => {});
    const config = ko.observable<unknown>(never());
    document.body.innerHTML = '<div><zq-bind-dom config="[[config]]"></zq-bind-dom></div>';
    const host = document.body.firstElementChild as HTMLElement;
    ko.applyBindings({ config }, host);
    config({ view: createView('shown '), data: { name: 'x' } });
    await whenReady();
    expect(host.textContent).toBe('shown x');
    config(never());
    ko.removeNode(host);
    await whenReady();
  });
});
