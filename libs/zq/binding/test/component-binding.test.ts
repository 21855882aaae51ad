/*
 * Runs the zqComponent binding against small test components and follows option values in both
 * directions between view model and component. The bind helper puts markup into the page, applies
 * the view model and hands back the element with its component instance. From there a test either
 * changes observables and waits with whenReady for the queued delivery, or calls change on the
 * component and looks at the view model at once. The later groups cover options that pass through
 * handlers, and the static helpers and the tracker that the binding works with.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { ComponentBinding, ComponentChangeTracker, type ManagedAttributes } from 'zqs/zqbindings';
import { __registerWidget, BaseComponent, type ComponentOptions } from 'zqs/zqcomponentcore';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { whenReady } from '../../test/page';
import { describeWithBothEvaluators } from './evaluators';

interface FieldOptions extends ComponentOptions {
  value?: unknown;
  items?: unknown;
  rawValue?: unknown;
  look?: Record<string, unknown>;
  selected?: unknown;
}

class TestField extends BaseComponent {
  static override options: FieldOptions = {};
  declare options: FieldOptions;

  /** What a component does when the user changes an option. */
  change(name: keyof FieldOptions & string, value: never, readOnly = false): void {
    // The context marks the change as coming from the component itself. A plain option call
    // without it leaves the view model untouched, as the test with option('value', 'b') shows.
    this.option(name, value, { _context: { writeback: true, internalSet: true, readOnly } });
  }
}
__registerWidget('zq.zqTestField', BaseComponent, TestField);
__registerWidget('zq.zqTestLabel', BaseComponent, {});

function bind(binding: string, viewModel: object): { element: JQuery; field: TestField } {
  // The inner element carries a binding of its own, so a test can see that the content of a
  // component element is bound too.
  document.body.innerHTML = `<main><p data-bind="${binding}"><b data-bind="text: 'inside'"></b></p></main>`;
  ko.applyBindings(viewModel, document.querySelector('main') as Element);
  const element = $('p');
  return { element, field: element.data('zq-zqTestField') };
}

describeWithBothEvaluators('the component binding', () => {
  it('creates the component with its options, and delivers changes of them together', async () => {
    const value = ko.observable('a');
    const items = ko.observableArray([1]);
    const color = ko.observable('red');
    // The dotted key is laid over the whole option: look starts as blue with width 2, look.color
    // turns it red, and the width stays.
    const { element, field } = bind(
      `zqComponent: {component: 'zqTestField', value: value, items: items, look: {color: 'blue', width: 2}, 'look.color': color}`,
      { value, items, color },
    );
    expect(element.text()).toBe('inside');
    expect(field.options).toMatchObject({ value: 'a', items: [1], look: { color: 'red', width: 2 } });
    const setOptions = vi.spyOn(field, '_setOptions');
    value('b');
    items.push(2);
    color('green');
    await whenReady();
    expect(field.options).toMatchObject({ value: 'b', items: [1, 2], look: { color: 'green', width: 2 } });
    // Three observables changed, yet there are two calls, so changes are bundled.
    // __removeDotNotationOptions, tested further down, separates dotted keys such as look.color
    // from whole options.
    expect(setOptions).toHaveBeenCalledTimes(2);
  });

  it('creates the component again when the page ends its bindings and binds the element anew', () => {
    class FramedField extends TestField {
      override _ComponentCreate() {
        super._ComponentCreate();
        // Wrapping moves the element one level down, so the component's outermost element is the
        // parent that widget returns.
        this.element.wrap('<i></i>');
      }

      override widget() {
        return this.element.parent();
      }
    }
    __registerWidget('zq.zqTestFramedField', TestField, FramedField);
    bind("zqComponent: {component: 'zqTestFramedField', value: value}", { value: 'a' });
    const [main] = document.getElementsByTagName('main');
    ko.cleanNode(main);
    ko.applyBindings({ value: 'b' }, main);
    // The selector allows exactly one wrapper. If the one from the first binding stayed, the
    // element would sit at main > i > i > p and nothing would be found.
    expect($('main > i > p').data('zq-zqTestFramedField').options.value).toBe('b');
  });

  it('writes back what the user changed', async () => {
    const upperCase = ko.observable('A');
    const viewModel = {
      value: ko.pureComputed({ read: upperCase, write: (text: string) => upperCase(text.toUpperCase()) }),
      row: { items: [1] },
      raw: ko.observable(''),
    };
    const { field } = bind(
      "zqComponent: {component: 'zqTestField', value: value, items: row.items, rawValue: raw, selected: true}",
      viewModel,
    );
    const items = [2];
    field.change('items', items as never);
    // This option is bound to the literal true, which has no place to write to; the change stays
    // in the component and must not fail.
    field.change('selected', false as never);
    // The observable keeps its value, so it has no change to tell.
    field.change('value', 'a' as never);
    field.change('rawValue', 'typed' as never, true);
    expect(viewModel.row.items).toEqual([2]);
    // The view model gets an equal copy, so a later change inside one array does not show up in
    // the other.
    expect(viewModel.row.items).not.toBe(items);
    expect(viewModel.raw()).toBe('typed');
    // The option was changed as read-only, so the binding carries values out of the component but
    // does not take this one in.
    viewModel.raw('only the component sets this');
    await whenReady();
    // The user typed a, the computed made it A, and A was stored already. The option must still
    // end as A, although no observable announced anything.
    expect(field.options).toMatchObject({ value: 'A', selected: false, rawValue: 'typed' });
  });

  it('keeps to the latest, whether it came from the user or from the view model', async () => {
    const value = ko.observable('a');
    const row = ko.observable({ items: 'a' });
    const { field } = bind("zqComponent: {component: 'zqTestField', value: value, items: row().items}", {
      value,
      row,
    });
    // Queues a delivery that the typed value then overtakes: without dropping the queued one,
    // older would replace typed.
    value('older');
    field.change('value', 'typed' as never);
    field.change('items', 'typed' as never);
    // The new row yields the same a that was bound at first. It still counts as the latest change
    // and has to replace typed.
    row({ items: 'a' });
    await whenReady();
    expect(field.options).toMatchObject({ value: 'typed', items: 'a' });
  });

  it('can have a name of its own for one component', () => {
    // The constructor call alone makes testField usable in data-bind; the instance is not needed
    // afterwards, and the record names no component.
    new ComponentBinding('testField', 'zqTestField');
    expect(bind('testField: {value: 1 + 1}', {}).field.options.value).toBe(2);
  });

  it('leaves the view model alone when the application set the option', () => {
    const value = ko.observable('a');
    const { field } = bind("zqComponent: {component: 'zqTestField', value: value}", { value });
    field.option('value', 'b');
    expect(value()).toBe('a');
  });

  it('takes options from any expression that gives a record, and another component too', async () => {
    const options = ko.observable<object>({ component: 'zqTestField', value: 'a' });
    const { element, field } = bind('zqComponent: options', { options });
    options({ component: 'zqTestField', value: 'b', items: [1] });
    await whenReady();
    expect(field.options).toMatchObject({ value: 'b', items: [1] });
    const parent = element.parent();
    // Updates keep arriving while the element is outside the document.
    element.detach();
    options({ component: 'zqTestField', value: 'c' });
    await whenReady();
    expect(field.options).toMatchObject({ value: 'c' });
    parent.append(element);
    options({ component: 'zqTestLabel' });
    // There is no wait before this: the other component is in place as soon as the observable is
    // set. jQuery keeps data keys in camel case, so zq-zqTestLabel is listed as zqZqTestLabel.
    expect(element.data()).toHaveProperty('zqZqTestLabel');
    expect(element.data()).not.toHaveProperty('zqZqTestField');
  });
});

describe('managed options', () => {
  it('go through their handlers, from creation to destruction', async () => {
    const template = ko.observable('a');
    // Returns a record of options instead of a single value: the attribute template with value a
    // becomes the option value with 'template a'.
    const convert = vi.fn((name: string, value: unknown) => ({ value: `${name} ${value}` }));
    const handlers = { init: convert, update: convert, afterCreate: vi.fn(), beforeDestroy: vi.fn() };
    const record: ManagedAttributes = { ...handlers, attributes: ['template'], for: 'zqTestField' };
    ComponentBinding.getDefaultInstance().setupManagedAttributes(record);
    const { element, field } = bind("zqComponent: {component: 'zqTestField', template: template}", {
      template,
    });
    expect(field.options).toMatchObject({ value: 'template a' });
    // Behind name and value come the arguments that describe the binding, the element first. The
    // other handlers get equal ones after the name.
    const binding = convert.mock.calls[0].slice(2);
    expect(binding[0]).toBe(element[0]);
    expect(handlers.afterCreate).toHaveBeenCalledExactlyOnceWith('template', ...binding);
    template('b');
    await whenReady();
    expect(field.options).toMatchObject({ value: 'template b' });
    ko.removeNode(element[0]);
    expect(handlers.beforeDestroy).toHaveBeenCalledExactlyOnceWith('template', ...binding);
    // Removing the node also has to end the dependency on template, or the observable would keep
    // the binding alive.
    expect(template.getSubscriptionsCount()).toBe(0);
  });
});

describe('the helpers of the component binding', () => {
  it('separate changes of parts from those of whole options', () => {
    const options = { look: 1, 'look.color': 'red' };
    // The dotted entries are returned and also removed from the record passed in, which keeps just
    // the whole options.
    expect(ComponentBinding.__removeDotNotationOptions(options)).toEqual({ 'look.color': 'red' });
    expect(options).toEqual({ look: 1 });
  });

  it('convert records in depth only where these ask for it', () => {
    const record = { name: ko.observable('a') };
    // Without the flag only the outer observable is opened: the very same record comes back, with
    // name still an observable inside.
    expect(ComponentBinding._toJS(ko.observable(record))).toBe(record);
    expect(ComponentBinding._toJS({ ...record, zqConvertToJS: true })).toMatchObject({ name: 'a' });
  });

  it('notice when an option is resumed more often than suspended', async () => {
    const error = vi.fn();
    Logger.option('writer', { error });
    const apply = vi.fn();
    const tracker = new ComponentChangeTracker(apply);
    // While suspended, a queued change is dropped, not postponed. The first resume balances the
    // suspend; the second is one too many, gets logged, and must leave the option as usable as
    // before, so kept arrives.
    tracker.suspend('value');
    tracker.queueChange('value', 'dropped');
    tracker.resume('value');
    tracker.resume('value');
    tracker.queueChange('value', 'kept');
    await whenReady();
    expect(error).toHaveBeenCalledExactlyOnceWith('ComponentChangeTracker suspendCount underflow');
    expect(apply).toHaveBeenCalledExactlyOnceWith({ value: 'kept' });
  });
});
