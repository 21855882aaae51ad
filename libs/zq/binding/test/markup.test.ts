import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import { Composite } from 'zqs/zqcomposite';
import { Context } from 'zqs/zqcontext';
import { describeWithBothEvaluators } from './evaluators';

function bind(markup: string, viewModel: object): HTMLElement {
  document.body.innerHTML = `<main>${markup}</main>`;
  const [main] = document.getElementsByTagName('main');
  ko.applyBindings(viewModel, main);
  return main;
}

describeWithBothEvaluators('page markup', () => {
  it('shows texts, conditions and lists, and follows their observables', () => {
    const name = ko.observable('Ada');
    const items = ko.observableArray(['a', 'b']);
    const isOpen = ko.observable(false);
    const main = bind(
      `<zq-bind-text value="[[name]]"></zq-bind-text>,
       <zq-bind-text value="it's &quot;quoted&quot;"></zq-bind-text>
       <zq-bind-if test="[[isOpen]]"><b><zq-bind-text value="[[name().length]]"></zq-bind-text></b></zq-bind-if>
       <zq-bind-for-each data="[[items]]"><template data-zq-as="item">
         <i :title="[[item.data]]"><zq-bind-text value="[[$current.index + name()]]"></zq-bind-text></i>
       </template></zq-bind-for-each>`,
      { name, items, isOpen },
    );
    expect(main.textContent).toMatch(/^Ada,\s+it's "quoted"\s+0Ada\s+1Ada\s+$/);
    isOpen(true);
    name('Grace');
    items.unshift('c');
    expect(main.querySelector('b')?.textContent).toBe('5');
    const rows = [...main.querySelectorAll('i')];
    expect(rows.map((row) => row.title + row.textContent)).toEqual(['c0Grace', 'a1Grace', 'b2Grace']);
    isOpen(false);
    expect(main.querySelector('b')).toBeNull();
  });

  it('sets bound attributes and adds listeners', () => {
    const isOpen = ko.observable(false);
    const handler = vi.fn();
    const main = bind(
      `<button :aria-expanded="[[isOpen]]" :disabled="[[isOpen]]" :class="[[{open: isOpen}]]" class="wide"
         data-bind="attr: {title: 'Menu'}" :id="menu" on-click="[[handler]]"></button>
       <p :class="[[['a', 'b']]]" :style='{"color": "red"}'></p>`,
      { isOpen, handler },
    );
    const [button] = main.getElementsByTagName('button');
    expect(button).toMatchObject({ id: 'menu', title: 'Menu', className: 'wide', ariaExpanded: 'false' });
    button.click();
    expect(handler).toHaveBeenCalledExactlyOnceWith(
      expect.any(Event),
      { isOpen, handler },
      ko.contextFor(button),
    );
    isOpen(true);
    expect(button).toMatchObject({ disabled: true, className: 'wide open', ariaExpanded: 'true' });
    expect(main.querySelector('p')).toMatchObject({ className: 'a b', style: { color: 'red' } });
  });
});

it.each([
  ['data="five"', /^The value on the zq-bind-for-each data .* expression : SyntaxError/],
  ['data="5"', /: Error: got value 5$/],
  ['', /: Error: got value null$/],
  ['data="[1]" as="a: alert(1)"', /should be a name : a: alert\(1\)$/],
])('refuses a list with %s', (attributes, message) => {
  const markup = `<zq-bind-for-each ${attributes}><template></template></zq-bind-for-each>`;
  expect(() => bind(markup, {})).toThrow(message);
});

it('repeats a literal list under the name of its items', () => {
  const markup =
    '<zq-bind-for-each data="[1, 2, 3]" as="item"><template><b data-bind="text: item.data"></b></template></zq-bind-for-each>';
  expect(bind(markup, { item: 'hidden' }).textContent).toBe('123');
});

it('leaves alone what another binding provider serves', () => {
  const markup =
    '<div data-zq-binding-provider="none" :id="[[name]]"><b data-bind="text: name">as it is</b></div>';
  const main = bind(markup, { name: 'bound' });
  expect(main).toMatchObject({ textContent: 'as it is', firstChild: { id: '' } });
});

Composite.register('test-list', {
  view: `<ul><zq-bind-for-each data="[[$properties.items]]"><template><li>
    <zq-bind-template-slot name="item" data="[[$current]]" as="entry"><template><i :title="[[entry.data]]"></i></template></zq-bind-template-slot>
  </li></template></zq-bind-for-each></ul>`,
  viewModel: class {},
  metadata: { properties: { items: { type: 'Array<string>' } } },
});

it('renders the templates that the page gives a composite for its view', async () => {
  const unit = ko.observable('kg');
  const main = bind(
    `<test-list items='["a", "b"]'><template slot="item" data-zq-as="row"><b><zq-bind-text value="[[row.data + row.index + unit()]]"></zq-bind-text></b></template></test-list>
     <test-list items='["c"]'></test-list>`,
    { unit },
  );
  await Context.getPageContext().getBusyContext().whenReady();
  expect(Array.from(main.querySelectorAll('b'), (item) => item.textContent)).toEqual(['a0kg', 'b1kg']);
  unit('g');
  expect(main.querySelector('b')?.textContent).toBe('a0g');
  expect(main.querySelector('i')?.title).toBe('c');
});
