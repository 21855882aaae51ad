/*
 * Covers the two ways of using a template: `execute` stamps bound nodes, which the caller puts in
 * place and later hands to `clean`, while `resolveProperties` computes what the template would set
 * on an element and keeps that up to date without adding the element to the component. The tests
 * share one engine and `document.body`, which `createTemplate` fills anew on each call. The first
 * group runs through `describeWithBothEvaluators`, the second just once.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import { Config } from 'zqs/zqconfig';
import { Context } from 'zqs/zqcontext';
import { type BindingProviderMarks, CACHED_BINDING_PROVIDER } from 'zqs/zqcustomelement-utils';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import { registerTestElement } from '../../elements/test/test-element';
import { describeWithBothEvaluators } from './evaluators';

// The default of `label` and the number types matter below: `size="5"` has to come out as the
// number 5.
registerTestElement('test-item', {
  properties: {
    label: { type: 'string', value: 'none' },
    size: { type: 'number' },
    look: { type: 'object', properties: { color: {}, width: { type: 'number' }, shape: {} } },
  },
});

/**
 * Awaited while the module loads, so the tests can call the engine synchronously.
 */
const engine = (await Config.__getTemplateEngine({ customElement: document.body })) as TemplateEngine;

/** Puts a component with a template into a page with a view model, and gives both. */
function createTemplate(markup: string, viewModel: object = {}) {
  // No white space may precede the template, since it is picked up as `firstChild`. Its content is
  // inert, so `applyBindings` does not touch the markup. The id `chart` turns up again in an
  // expected error message.
  document.body.innerHTML = `<div id="chart" data-zq-binding-provider="none"><template data-zq-as="row">${markup}</template></div>`;
  const [component] = document.body.children;
  ko.applyBindings(viewModel, component);
  return { component, template: component.firstChild as HTMLTemplateElement };
}

describeWithBothEvaluators('the template engine', () => {
  it('stamps bound nodes, until they are cleaned', () => {
    const name = ko.observable('Ada');
    const { component, template } = createTemplate(
      '<b data-bind="text: $current.id + row.id + item.id + name()"></b><zq-bind-text value="[[row.id]]"></zq-bind-text>',
      { name },
    );
    // The same data goes by three names: `$current`, `row` from `data-zq-as`, and `item` from the
    // last argument. With id 1 they add up to 3, followed by "Ada" and the 1 of the second
    // element.
    const nodes = engine.execute(component, template, { id: 1 }, 'item');
    component.append(...nodes);
    expect(component.textContent).toBe('3Ada1');
    expect((nodes[0] as BindingProviderMarks)[CACHED_BINDING_PROVIDER]).toBe('observable');
    name('Grace');
    expect(component.textContent).toBe('3Grace1');
    engine.clean(component);
    // Cleaning ends the bindings but keeps the nodes, so the text stays at its last value.
    name('Edsger');
    expect(component.textContent).toBe('3Grace1');
    // Stamping works on a copy, so the template can be used again.
    expect(template.content.textContent).toBe('');
  });

  it('cleans what has come into the content since', () => {
    const isOpen = ko.observable(false);
    const name = ko.observable('Ada');
    const { component, template } = createTemplate(
      '<zq-bind-if test="[[isOpen]]"><b :title="[[name]]"></b></zq-bind-if>',
      { isOpen, name },
    );
    const nodes = engine.execute(component, template);
    component.append(...nodes);
    // The `b` element does not exist when `execute` returns, so cleaning has to reach content that
    // arrived later, not just what was stamped at first.
    isOpen(true);
    expect(component.querySelector('b')?.title).toBe('Ada');
    for (const node of nodes) engine.clean(node);
    expect(name.getSubscriptionsCount()).toBe(0);
  });

  it('resolves the properties that a template sets on an element', () => {
    const color = ko.observable('red');
    const { component, template } = createTemplate(
      `<p><test-item size="5" look='{"shape": "round"}' other="[[x]]"></test-item></p>`,
      { color },
    );
    const { component: bound, template: boundTemplate } = createTemplate(
      '<test-item label="[[row.name]]" look.color="[[color]]" look.width="[[row.width]]" size="[[row.width]]"></test-item>',
      { color },
    );
    // `size` is bound in the template but not asked for here, so it must be absent from the
    // result.
    const propertySet = new Set(['label', 'look']);
    const fixed = engine.resolveProperties(
      component,
      template,
      'test-item',
      new Set(['label', 'size', 'look']),
      {},
      null,
      null,
      bound,
    );
    // `label` is not set in the template and falls back to its default. `other` is not requested,
    // and its expression names something that the view model lacks.
    expect(fixed.peek()).toEqual({ label: 'none', size: 5, look: { shape: 'round' } });

    const validate = vi.fn();
    const properties = engine.resolveProperties(
      bound,
      boundTemplate,
      'test-item',
      propertySet,
      { name: 'a', width: 2 },
      null,
      validate,
    );
    expect(properties.peek()).toEqual({ label: 'a', look: { color: 'red', width: 2 } });
    // Validation sees each bound value with its path, so a subproperty is reported as `look`,
    // `color` and not as the whole `look`.
    expect(validate.mock.calls).toEqual([
      [['label'], 'a'],
      [['look', 'color'], 'red'],
      [['look', 'width'], 2],
    ]);
    // Nobody is subscribed yet, so `peek` itself has to deliver the current value.
    color('black');
    expect(properties.peek()).toMatchObject({ look: { color: 'black' } });
    const onChange = vi.fn();
    properties.subscribe(onChange);
    color('blue');
    // A change of one subproperty is announced once, with the complete set of properties.
    expect(onChange).toHaveBeenCalledExactlyOnceWith({ label: 'a', look: { color: 'blue', width: 2 } });
    properties.dispose();
    color('green');
    expect(onChange).toHaveBeenCalledOnce();
    expect(bound.querySelector('test-item')).toBeNull();
  });
});

describe('the template engine', () => {
  it('never reaches what all records share through the path of a property', () => {
    // Followed blindly on a plain object, both paths end at `Object.prototype`, and every object
    // would then inherit `tainted`, even the fresh literal checked below.
    const { component, template } = createTemplate(
      '<test-item look.__proto__.tainted="[[1]]" look.constructor.prototype.tainted="[[1]]"></test-item>',
    );
    engine.resolveProperties(component, template, 'test-item', new Set(['look'])).peek();
    expect({}).not.toHaveProperty('tainted');
  });

  it('resolves nothing where the element is missing, and refuses templates of the virtual DOM', () => {
    const { component, template } = createTemplate('<p></p>');
    // Without a matching element not even the default of `label` is given.
    expect(engine.resolveProperties(component, template, 'test-item', new Set(['label'])).peek()).toEqual({});
    Object.assign(template, { render: () => [] });
    const message = 'The render property is not expected on the template for component chart';
    expect(() => engine.execute(component, template)).toThrow(message);
    expect(() => engine.resolveProperties(component, template, 'test-item', new Set())).toThrow(message);
  });

  it('keeps the component busy while the content is, before it has its place', () => {
    const { component, template } = createTemplate('<b data-bind="busy: true"></b>');
    component.setAttribute('data-zq-context', '');
    let resolve!: () => void;
    ko.bindingHandlers.busy = {
      init(element: Element) {
        // The handler runs while `execute` is stamping, when the element is not in the page yet.
        // The busy state must still count for the component, which is passed as the last argument
        // for that.
        resolve = Context.getContext(element).getBusyContext().addBusyState({ description: 'content' });
      },
    };
    engine.execute(component, template, {}, null, component);
    expect(Context.getContext(component).getBusyContext().isReady()).toBe(false);
    resolve();
    // Binding handlers are global to Knockout, so this one must not outlive the test.
    delete ko.bindingHandlers.busy;
  });

  it('tells templates and owners when a trackable property is assigned', () => {
    const { component, template } = createTemplate('<b data-bind="text: row.state"></b>');
    const onChange = vi.fn();
    const row: { state?: string } = {};
    // Has to come before `execute`, so that the binding reads a property that can be tracked. The
    // initial value does not count as a change: `onChange` hears only of "open".
    engine.defineTrackableProperty(row, 'state', 'closed', onChange);
    const [node] = engine.execute(component, template, row);
    expect(node.textContent).toBe('closed');
    row.state = 'open';
    expect(node.textContent).toBe('open');
    expect(onChange).toHaveBeenCalledExactlyOnceWith('open');
  });
});
