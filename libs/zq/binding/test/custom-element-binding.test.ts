/*
 * Covers attribute expressions on custom elements: double square brackets only read from the view
 * model, double curly braces also write back. The bind helper puts markup into the page, applies
 * the view model and waits until the elements are ready. Tests then change observables and wait
 * again, or use changeFromInside to act as the component and compare the view model. The main
 * group runs once for each expression evaluator. Further groups look at values that elements hand
 * down to the elements inside them, and at bound text that happens to look like an expression.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { Logger } from 'zqs/zqlogger';
import { catchPageError } from '../../elements/test/page-errors';
import { registerTestElement, type TestElement } from '../../elements/test/test-element';
import { whenReady } from '../../test/page';
import { createChildContext, createTransformedObservable } from '../components/provided-values';
import { describeWithBothEvaluators } from './evaluators';

// The properties differ on purpose: some are marked writeback, rawValue is read-only from outside,
// style has a part that can be bound alone, and edge takes a value from outside under one name and
// hands it on under another. Its transform turns top into provided and has no entry for other
// values.
registerTestElement('test-field', {
  properties: {
    value: { type: 'string', writeback: true },
    items: { type: 'Array<any>', writeback: true },
    style: { type: 'object', properties: { color: { type: 'string' } } },
    rawValue: { type: 'string', readOnly: true, writeback: true },
    size: { type: 'number' },
    edge: {
      type: 'string',
      binding: {
        consume: { name: 'outerEdge' },
        provide: [{ name: 'edge', transform: { top: 'provided' } }],
      },
    },
  },
  events: { testAction: {} },
});
registerTestElement('test-inner', {
  properties: { edge: { type: 'string', binding: { consume: { name: 'edge' } } } },
});

async function bind(markup: string, viewModel: unknown): Promise<TestElement> {
  document.body.innerHTML = `<main>${markup}</main>`;
  // Elements are completed after applyBindings returns, so without the wait below the properties
  // would not be there yet. A failure during completion rejects the promise of this helper.
  ko.applyBindings(viewModel, document.querySelector('main') as Element);
  await whenReady();
  return document.querySelector('main > *') as unknown as TestElement;
}

/** Changes a property as the component itself does, after the user's action. */
function changeFromInside(element: TestElement, property: string, value: unknown): void {
  const bridge = CustomElementUtils.getElementBridge(element) as unknown as {
    properties: Record<string, unknown>;
  };
  // Setting the property on the bridge counts as the component's own change, so it also works for
  // rawValue, which is declared readOnly.
  bridge.properties[property] = value;
}

describeWithBothEvaluators('attributes of custom elements', () => {
  it('follow their expressions', async () => {
    const name = ko.observable('Ada');
    const items = ko.observableArray([1]);
    const element = await bind(
      `<test-field value="[[name() + '!']]" items="[[items]]" style.color="[[color]]" size="5"></test-field>`,
      { name, items, color: 'red' },
    );
    // The literal "5" arrives as the number 5 because the metadata declares size as a number.
    expect(element).toMatchObject({ value: 'Ada!', items: [1], style: { color: 'red' }, size: 5 });
    name('Grace');
    items.push(2);
    await whenReady();
    expect(element).toMatchObject({ value: 'Grace!', items: [1, 2] });
  });

  it('take changes of the component back to where their values came from', async () => {
    const viewModel = {
      value: ko.observable('a'),
      row: { items: [1] },
      raw: ko.observable('old'),
      fixed: ko.pureComputed(() => 'red'),
    };
    // The style.color expression leads to a computed without a write function. Knockout throws
    // when such a computed is written, so the binding has to let that change end quietly.
    const element = await bind(
      '<test-field value="{{value}}" items="{{row.items}}" raw-value="{{raw}}" style.color="{{fixed}}"></test-field>',
      viewModel,
    );
    const items = [2, 3];
    changeFromInside(element, 'value', 'b');
    changeFromInside(element, 'items', items);
    changeFromInside(element, 'rawValue', 'new');
    // The whole style object is replaced although only its color is bound.
    changeFromInside(element, 'style', { color: 'blue' });
    expect(viewModel.value()).toBe('b');
    expect(viewModel.row.items).toEqual(items);
    // Equal but not identical: the array is copied on the way back, so component and view model do
    // not share it.
    expect(viewModel.row.items).not.toBe(items);
    expect(viewModel.raw()).toBe('new');
  });

  it('take over what the view model makes of a change', async () => {
    const upperCase = ko.observable('A');
    const value = ko.pureComputed({
      read: upperCase,
      write: (text: string) => upperCase(text.toUpperCase()),
    });
    const element = await bind('<test-field value="{{value}}"></test-field>', { value });
    // The two rounds differ. Typing a gives A, which is stored already, so no observable announces
    // a change and the element must still be corrected to A. Typing b gives B, which is announced
    // as usual.
    for (const [typed, taken] of [
      ['a', 'A'],
      ['b', 'B'],
    ]) {
      changeFromInside(element, 'value', typed);
      await whenReady();
      expect(element.value).toBe(taken);
    }
  });

  it('follow the view model when it takes a change back', async () => {
    const value = ko.observable('a');
    const row = ko.observable({ color: 'a' });
    const element = await bind('<test-field value="{{value}}" style.color="{{row().color}}"></test-field>', {
      value,
      row,
    });
    changeFromInside(element, 'value', 'b');
    changeFromInside(element, 'style', { color: 'b' });
    // Both values end where they began, but the element holds b in between. Comparing only with
    // the value last read from the view model would miss that the element needs a again.
    value('a');
    // The component's change went into the old row object, so a new row is needed to bring the
    // color back.
    row({ color: 'a' });
    await whenReady();
    expect(element).toMatchObject({ value: 'a', style: { color: 'a' } });
  });

  it('follow changes that their own values bring about', async () => {
    const [name, count] = [ko.observable('a'), ko.observable(0)];
    const element = await bind('<test-field value="[[name() + count()]]"></test-field>', { name, count });
    // Setting the element to b0 fires this listener, which makes the expression outdated while its
    // own delivery is running. The next value, b1, must be delivered before whenReady resolves.
    element.addEventListener('valueChanged', () => count(1));
    name('b');
    await whenReady();
    expect(element.value).toBe('b1');
  });

  it('are left alone once their element is gone', async () => {
    const read = vi.fn();
    const value = ko.observable('a');
    const element = await bind('<test-field value="[[read(value())]]"></test-field>', { value, read });
    // Queues an update and then removes the element before it is delivered. The expression must
    // not run for it, so read has seen only a.
    value('b');
    ko.removeNode(element);
    await whenReady();
    expect(read).toHaveBeenCalledExactlyOnceWith('a');
    expect(value.getSubscriptionsCount()).toBe(0);
  });

  it('are read only in double square brackets', async () => {
    const value = ko.observable('a');
    const element = await bind('<test-field value="[[value]]"></test-field>', { value });
    // The element itself now shows b; only the way back is closed.
    changeFromInside(element, 'value', 'b');
    expect(value()).toBe('a');
  });

  it('replace what the component has changed when the page loads the same value again', async () => {
    const record = ko.observable({ name: 'Ada' });
    const element = await bind('<test-field value="[[record().name]]"></test-field>', { record });
    changeFromInside(element, 'value', 'Grace');
    // A new record with the same name makes the expression yield Ada again. Since Grace was never
    // written to the record, the element is the only place to correct.
    record({ name: 'Ada' });
    await whenReady();
    expect([element.value, record().name]).toEqual(['Ada', 'Ada']);
  });

  it('never evaluate text that arrives later, whatever brackets it holds', async () => {
    const attack = vi.fn();
    // The content of this observable has the form of an expression. Brackets count in the page's
    // markup, not in the values that arrive through it, so it must reach the property letter by
    // letter, at first and after a change.
    const text = ko.observable('[[attack()]]');
    const element = await bind('<test-field :value="[[text]]"></test-field>', { text, attack });
    text('{{attack()}}');
    await whenReady();
    expect(element.value).toBe('{{attack()}}');
    expect(attack).not.toHaveBeenCalled();
  });

  it('stay bound when the page gets another view model', async () => {
    const createModel = (name: string) => ({ name: ko.observable(name), greet: vi.fn() });
    const [first, second] = [createModel('first'), createModel('second')];
    const viewModel = ko.observable(first);
    // The view model is itself an observable, so Knockout renews the binding context when it
    // changes and the attributes have to follow to the new model.
    const element = await bind(
      '<test-field value="{{name}}" on-test-action="[[greet]]"></test-field>',
      viewModel,
    );
    viewModel(second);
    await whenReady();
    expect(element.value).toBe('second');
    second.name('changed');
    // The old model must have lost its connection: its change does not reach the element, and the
    // typed value goes only to the second model.
    first.name('forgotten');
    await whenReady();
    expect(element.value).toBe('changed');
    changeFromInside(element, 'value', 'typed');
    expect([first.name(), second.name()]).toEqual(['forgotten', 'typed']);
    element.dispatchEvent(new Event('testAction'));
    expect(first.greet).not.toHaveBeenCalled();
    expect(second.greet).toHaveBeenCalledOnce();
  });

  it('add listeners, which may change', async () => {
    const listeners = [vi.fn(), vi.fn()];
    const listener = ko.observable<unknown>(listeners[0]);
    const element = await bind('<test-field on-test-action="[[listener]]"></test-field>', { listener });
    // The first event goes to listener one, then two takes over; the second event goes to two,
    // then null removes it. The event after the loop therefore reaches nobody, and each has been
    // called once.
    for (const next of [listeners[1], null]) {
      element.dispatchEvent(new Event('testAction'));
      listener(next);
    }
    element.dispatchEvent(new Event('testAction'));
    for (const called of listeners) {
      // Listeners get the event, then the view model and then the binding context.
      expect(called).toHaveBeenCalledExactlyOnceWith(expect.any(Event), { listener }, ko.contextFor(element));
    }
    // A wrong type is reported by the write to the observable itself, without waiting for a
    // delivery.
    expect(() => listener('text')).toThrow(
      `Invalid type 'string' found for attribute 'on-test-action'. Expected value of type 'function'."`,
    );
  });

  it('call methods of the view model as its own', async () => {
    class Plant {
      saved = 0;
      save(): void {
        this.saved++;
      }
    }
    const plant = new Plant();
    const element = await bind('<test-field on-test-action="[[save]]"></test-field>', plant);
    // save counts through this. Called without its view model it would fail, so the binding must
    // keep the object it took the method from.
    element.dispatchEvent(new Event('testAction'));
    expect(plant.saved).toBe(1);
  });

  it('have written a change back when the page hears of it, wherever it listens', async () => {
    const country = ko.observable('a');
    const heard: string[] = [];
    // Notes the observable's value at the time of the event, which shows whether the write-back
    // came first. One listener is an attribute, the other a Knockout event binding, and both have
    // to see b.
    const hear = () => void heard.push(country());
    const element = await bind(
      `<test-field on-value-changed="[[hear]]" value="{{country}}" data-bind="event: { valueChanged: hear }">
        <test-field></test-field></test-field>`,
      { country, hear },
    );
    // The nested field changes first and must leave no entry, so the log holds only the two of the
    // outer field.
    changeFromInside(element.firstElementChild as unknown as TestElement, 'value', 'of another field');
    changeFromInside(element, 'value', 'b');
    expect(heard).toEqual(['b', 'b']);
  });

  it('tell all who listen of the change that takes their element away, and of nothing else', async () => {
    const name = ko.observable('');
    const heard: string[] = [];
    const hear = () => void heard.push(name());
    const leave = vi.fn();
    const markup = `<test-field on-value-changed="[[hear]]" value="{{name}}"
      data-bind="event: { valueChanged: hear, change: hear, focusout: leave }"></test-field>`;
    // The field is there only while name is empty, so writing a back removes it in the middle of
    // its own change event.
    await bind(`<p data-bind="ifnot: name">${markup}</p>`, { name, hear, leave });
    const field = document.querySelector('test-field') as unknown as TestElement;
    changeFromInside(field, 'value', 'a');
    expect(field.isConnected).toBe(false);
    expect(heard).toEqual(['a', 'a']);
    // The browser's own event was on its way, or comes as the element goes.
    field.dispatchEvent(new Event('change'));
    // The change has been told already, and focusout follows only from the removal, so neither may
    // call a listener again.
    for (const type of ['valueChanged', 'focusout']) field.dispatchEvent(new Event(type));
    expect(heard).toHaveLength(3);
    expect(leave).not.toHaveBeenCalled();
    // Lets the current turn end. After that the removed element no longer reaches any listener,
    // and the count stays at three.
    await new Promise((resolve) => setTimeout(resolve));
    field.dispatchEvent(new Event('change'));
    expect(heard).toHaveLength(3);
  });

  it('tell only the new view model of a change for which the page binds them anew', async () => {
    const createModel = () => ({ name: ko.observable(''), save: vi.fn() });
    const [first, second] = [createModel(), createModel()];
    const field = await bind(
      '<test-field value="{{name}}" on-value-changed="[[save]]" data-bind="event: { valueChanged: save }"></test-field>',
      first,
    );
    // Runs during the write-back, before the page's listeners are told. By the time they would be
    // called, the field belongs to the second view model.
    first.name.subscribe(() => {
      ko.cleanNode(field);
      ko.applyBindings(second, field);
    });
    changeFromInside(field, 'value', 'a');
    expect(first.save).not.toHaveBeenCalled();
    expect(second.save).toHaveBeenCalled();
  });

  it.each([
    ['does not fit', 'size', 'Expected value'],
    ['can not be had', 'row.size', 'row'],
  ])('leave the element incomplete when the first value %s', async (_, expression, message) => {
    // The failure shows twice: the promise of bind rejects, and the page also reports an unhandled
    // rejection. In one case size is text where a number is declared, in the other the view model
    // has no row.
    const error = await catchPageError('unhandledrejection', () =>
      expect(bind(`<test-field size="[[${expression}]]"></test-field>`, { size: 'wide' })).rejects.toThrow(
        message,
      ),
    );
    expect(String(error)).toContain(message);
    // The failure is not kept: a later wait succeeds while the element stays marked as incomplete.
    await whenReady();
    expect(document.querySelector('test-field')?.className).toBe('zq-incomplete');
  });

  it('report a later value that does not fit, and follow the next one', async () => {
    const size = ko.observable<unknown>(1);
    const element = await bind('<test-field size="{{size}}"></test-field>', { size });
    // Silences the log, as the error is expected here.
    Logger.option('level', Logger.LEVEL_NONE);
    size('wide');
    await expect(whenReady()).rejects.toThrow("found for property 'size'");
    size(2);
    await whenReady();
    // Shows that the binding has survived the bad value in both directions. The metadata does not
    // mark size as writeback; the curly braces alone are enough to carry 3 back.
    changeFromInside(element, 'size', 3);
    expect(size()).toBe(3);
  });
});

it.each(['enable: may', 'disable: !may()'])(
  'can be used again once the page has it so: %s',
  async (binding) => {
    const may = ko.observable(false);
    const button = await bind(`<zq-button data-bind="${binding}"></zq-button>`, { may });
    expect(button.disabled).toBe(true);
    may(true);
    // Read directly after the observable is set, so enable and disable must take effect without a
    // delivery.
    expect(button.disabled).toBe(false);
  },
);

describe('values that elements provide', () => {
  it('reach the elements inside, changed on the way where the provider says so', async () => {
    const edge = ko.observable('start');
    const element = await bind(
      `<test-field edge="[[edge]]"><p><test-inner></test-inner><test-inner edge="own"></test-inner></p></test-field>`,
      { edge },
    );
    const edges = () =>
      Array.from(element.querySelectorAll('test-inner'), (inner) => (inner as TestElement).edge);
    // start has no entry in the transform and passes unchanged. The second inner element has an
    // attribute of its own, which wins over the provided value.
    expect(edges()).toEqual(['start', 'own']);
    edge('top');
    await whenReady();
    // The new value goes to the outer element first and from there to the inner one. The next test
    // sets edge on the element directly and needs only one wait.
    await whenReady();
    expect(edges()).toEqual(['provided', 'own']);
  });

  it('count also when the page sets them right after it has bound or moved the element', async () => {
    document.body.innerHTML = '<main><test-field><test-inner></test-inner></test-field></main>';
    const [main] = document.getElementsByTagName('main');
    ko.applyBindings({}, main);
    const element = main.firstElementChild as unknown as TestElement & { edge: string };
    const getInnerEdge = () => (main.querySelector('test-inner') as unknown as { edge: string }).edge;
    element.edge = 'top';
    await whenReady();
    expect(getInnerEdge()).toBe('provided');
    for (const edge of ['start', 'end']) {
      // Appending an element that is in the page already takes it out and puts it in again. A
      // value set immediately afterwards must not be lost.
      main.append(element);
      element.edge = edge;
      await whenReady();
      expect(getInnerEdge()).toBe(edge);
    }
  });

  it('are kept as the record of transformed values says, by its own members only', () => {
    const observable = createTransformedObservable({ one: 1 }, 'initial');
    // toString exists on every plain object by inheritance. Without a check for own members the
    // inherited function would come out in place of the text.
    const values = ['one', 'toString', 'two'].map((value) => {
      observable(value);
      return observable();
    });
    expect(values).toEqual([1, 'toString', 'two']);
  });

  it('add the contexts of an element to those around it', async () => {
    const element = await bind('<p></p>', {});
    const context = ko.contextFor(element);
    const provide = (entries: [string, string][]) =>
      new Map([['contexts', [{ name: '__zq_private_contexts', obs: new Map(entries) }]]]);
    const outer = createChildContext(
      context,
      provide([
        ['theme', 'dark'],
        ['scale', 'lg'],
      ]),
    );
    const inner = createChildContext(outer, provide([['theme', 'light']]));
    // The inner context replaces theme and keeps scale from the outer one, so contexts are merged
    // entry by entry.
    expect([...inner.$provided.__zq_private_contexts]).toEqual([
      ['theme', 'light'],
      ['scale', 'lg'],
    ]);
    // With nothing to provide, the same context comes back rather than an empty child.
    expect(createChildContext(context, new Map())).toBe(context);
  });
});

// The two rows use different tags because a custom element can be defined only once for a tag. The
// first defines it before binding, the second only between the two bindings.
it.each([
  ['of an element that is there', 'test-twin', () => {}],
  ['of an element whose module loads later', 'test-later-twin', registerTwin],
])('never runs a text that was bound to an attribute %s', async (_, tag, loadModule) => {
  if (tag === 'test-twin') registerTwin(tag);
  const steal = vi.fn();
  const viewModel = { text: '[[steal()]]', own: 'own', steal };
  const element = await bind(
    `<${tag} :value="[[text]]" data-bind="attr: { hint: text }" name="[[own]]"></${tag}>`,
    viewModel,
  );
  // The hint attribute now holds the bracketed text that the attr binding wrote. When the element
  // is bound again, this text must stay text, while name, whose brackets are from the markup,
  // still becomes own.
  ko.cleanNode(element);
  loadModule(tag);
  ko.applyBindings(viewModel, element);
  await whenReady();
  expect(steal).not.toHaveBeenCalled();
  expect(element).toMatchObject({ name: 'own', value: '[[steal()]]', hint: '[[steal()]]' });
});

function registerTwin(tag: string): void {
  const type = 'string';
  registerTestElement(tag, { properties: { value: { type }, hint: { type }, name: { type } } });
}
