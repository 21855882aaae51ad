/*
 * Runs HTML templates with bound attributes through the template engine and checks what they
 * render, and how much is rendered again when data changes. The tests go from plain markup and the
 * zq-bind elements through the life of observables to toolkit elements with writeback, slots,
 * deferred content and data providers. The test field shows its props as JSON, which the tests
 * read back, and leaves its instance in a shared variable so that a test can report changes as the
 * component would. Where a test reads the output without waiting, the new render has to come
 * together with the change of the observable.
 */
import ko from 'knockout';
import { Component, type ComponentChildren, h, render } from 'preact';
import { describe, expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { _ObservableBindingProvider } from 'zqs/zqbindings';
import { Composite } from 'zqs/zqcomposite';
import { Logger } from 'zqs/zqlogger';
import { customElement, type PropertyChanged, Root } from 'zqs/zqvcomponent';
import { cleanupTemplateCache, execute } from 'zqs/zqvcomponent-template';
import { whenReady } from '../../test/page';
import { show, showTemplate } from './fixtures';

interface FieldProps {
  value?: string;
  size?: number;
  tags?: string[];
  limits?: { low?: number; high?: number };
  readonly?: boolean;
  online?: boolean;
  option?: (context: { name: string }) => ComponentChildren;
  onValueChanged?: PropertyChanged<string>;
  onTagsChanged?: PropertyChanged<string[]>;
}

/**
 * The instance that rendered last. Tests call the callbacks in its props to report a change, which
 * is clear only while a single field is shown.
 */
let field: Field;

@customElement('test-template-field')
class Field extends Component<FieldProps> {
  static _metadata = {
    properties: {
      value: { type: 'string', writeback: true },
      size: { type: 'number' },
      tags: { type: 'Array<string>', writeback: true },
      limits: { type: 'object', properties: { low: { type: 'number' }, high: { type: 'number' } } },
      online: { type: 'boolean' },
      readonly: { type: 'boolean', binding: { consume: { name: 'formReadonly' } } },
    },
    slots: { option: { data: {} } },
    extension: { _WRITEBACK_PROPS: ['value', 'tags'] },
  };

  override render({ value, size, tags, limits, readonly, online, option }: FieldProps) {
    field = this;
    // JSON leaves out what is undefined, so a test that expects { online: true } also states that
    // no other prop has been given.
    const state = JSON.stringify({ value, size, tags, limits, readonly, online });
    return (
      <Root>
        {state}
        {option?.({ name: 'option' })}
      </Root>
    );
  }
}

customElement('test-template-form')(
  class extends Component<{ children?: ComponentChildren }> {
    /**
     * Hands its readonly down as formReadonly, the name under which the field takes it; a form
     * without the property provides false.
     */
    static _metadata = {
      properties: {
        readonly: { type: 'boolean', binding: { provide: [{ name: 'formReadonly', default: false }] } },
      },
    };

    override render({ children }: { children?: ComponentChildren }) {
      return <Root>{children}</Root>;
    }
  },
);

describe('a compiled template', () => {
  // The conditions get both an observable and a plain boolean. Among the flags, 1 counts as true
  // just like true itself.
  const viewModel = {
    name: 'Press',
    done: ko.observable(true),
    off: false,
    rows: [{ id: 1 }, { id: 2 }],
    nothing: undefined,
    flags: { running: true, failed: false, 'is-new': 1 },
  };

  // Brackets in plain text or an unbound attribute stay as they are, and comments are dropped. A
  // bound class is added to the static one, while a bound style wins over a static one of the same
  // name.
  it.each([
    [' text [[name]] <!-- note --><b title="x">it</b>', ' text [[name]] <b title="x">it</b>'],
    ['<zq-bind-text value="[[name]]"></zq-bind-text>', 'Press'],
    ['<zq-bind-text value="plain"></zq-bind-text>', 'plain'],
    ['<zq-bind-text value="[[done]]"></zq-bind-text>', 'true'],
    ['<zq-bind-text value="[[nothing]]"></zq-bind-text>', ''],
    ['<i>a</i><zq-bind-if test="[[done]]"><b>b</b>c</zq-bind-if><i>d</i>', '<i>a</i><b>b</b>c<i>d</i>'],
    ['<i>a</i><zq-bind-if test="[[off]]"><b>b</b>c</zq-bind-if><i>d</i>', '<i>a</i><i>d</i>'],
    ['<b class="a" :class="[[flags]]"></b>', '<b class="a running is-new"></b>'],
    [`<b :class="[[['a', name]]]"></b>`, '<b class="a Press"></b>'],
    [
      `<b :style="[[{ color: 'red' }]]" style="top: 1px; color: blue"></b>`,
      '<b style="top: 1px; color: red;"></b>',
    ],
    [
      '<input type="checkbox" disabled="" :aria-label="[[name]]">',
      '<input type="checkbox" disabled="" aria-label="Press">',
    ],
    [
      '<svg><linearGradient id="g"></linearGradient></svg>',
      '<svg><linearGradient id="g"></linearGradient></svg>',
    ],
    [
      '<zq-bind-for-each data="[[rows]]"><template data-zq-as="row">' +
        '<zq-bind-text value="[[row.observableIndex]]"></zq-bind-text>' +
        '<zq-bind-text value="[[row.index + $current.data.id]]"></zq-bind-text>;' +
        '</template></zq-bind-for-each>',
      '01;13;',
    ],
    [
      '<zq-bind-for-each data="[7,8]" as="n"><template>[<zq-bind-text value="[[n.data]]"></zq-bind-text>]</template></zq-bind-for-each>',
      '[7][8]',
    ],
    ['<zq-bind-for-each data="[[nothing]]"><template>row</template></zq-bind-for-each>', ''],
  ])('renders %s', (markup, expected) => {
    // With the ids 1 and 2 the first row shows index 0 and 0 + 1, the second index 1 and 1 + 2,
    // hence "01;13;". The list [7,8] stands in the attribute itself and needs no brackets for an
    // expression.
    expect(showTemplate(markup, viewModel).output.innerHTML).toBe(expected);
  });

  it('takes an attribute away with its value, and clears a field', async () => {
    const value = ko.observable<unknown>('x');
    const markup = '<img :src="[[value]]" :title="[[value]]"><input :value="[[value]]" :checked="[[value]]">';
    const { output } = showTemplate(markup, { value });
    // src and title are attributes and show in the markup. The value and the tick are set as
    // properties, so they have to be read from the field.
    expect(output.innerHTML).toBe('<img src="x" title="x"><input>');
    expect(output.querySelector('input')).toMatchObject({ value: 'x', checked: true });
    value(undefined);
    expect(output.innerHTML).toBe('<img><input>');
    // Written to the property as it is, undefined would leave the text "undefined" in the field,
    // so it has to be turned into an empty one.
    expect(output.querySelector('input')).toMatchObject({ value: '', checked: false });
  });

  it('follows the observables in a record of classes or styles', async () => {
    const isLate = ko.observable(false);
    // Completes the :class attribute that the markup below opens, and adds a :style. "late" and
    // "top" hold observables that nobody calls here, so the template has to read them inside the
    // record and follow them.
    const look = '[[{ late: isLate }]]" :style="[[{ color: isLate() && colour, top: edge }]]"';
    const viewModel = { isLate, colour: ko.observable('red'), edge: ko.observable('1px') };
    const { output } = showTemplate(
      `<b :class="${look}></b><test-template-field :class="${look}></test-template-field>`,
      viewModel,
    );
    const seen: string[] = [];
    // The edge follows the number of the round: 0px, 1px, 2px. In the rounds with false the color
    // is false as well, and must be left out rather than kept from the round before.
    for (const value of [false, true, false]) {
      isLate(value);
      viewModel.edge(`${seen.length}px`);
      await whenReady();
      const looks = Array.from(output.children, (element) => {
        const { classList, style } = element as HTMLElement;
        return `${classList.contains('late')} ${style.cssText}`;
      });
      // A plain element and a toolkit element have to end up looking the same.
      expect(looks[1]).toBe(looks[0]);
      seen.push(looks[0]);
    }
    expect(seen).toEqual(['false top: 0px;', 'true top: 1px; color: red;', 'false top: 2px;']);
  });

  it('needs no binding provider', () => {
    // $current and slot lead to the same item, so its name appears twice.
    const markup = '<zq-bind-text value="[[$current.name + slot.name]]"></zq-bind-text>';
    const { output } = showTemplate(markup, {}, { current: { name: 'x' }, provider: null });
    expect(output.textContent).toBe('xx');
  });

  it('takes the context of its element where it has none itself, and says so', () => {
    const log = vi.spyOn(Logger, 'info').mockImplementation(() => {});
    const element = document.createElement('div');
    element.id = 'owner';
    ko.applyBindings({ name: 'Press' }, element);
    const template = document.createElement('template');
    template.innerHTML = '<zq-bind-text value="[[name]]"></zq-bind-text>';
    // The template carries no binding context, so the one that applyBindings gave the element has
    // to serve, and name is found there.
    const output = execute(element, template, null, _ObservableBindingProvider.getInstance());
    cleanupTemplateCache(template);
    expect(output[0]).toBe('Press');
    expect(log).toHaveBeenCalledExactlyOnceWith(
      'Binding context not found when processing template for element with id: owner. Using binding context for element instead.',
    );
  });

  it.each([
    ['<zq-bind-if></zq-bind-if>', "Missing the retuired 'test' attribute on <zq-bind-if>"],
    ['<zq-bind-dom></zq-bind-dom>', "Missing the required 'config' attribute on <zq-bind-dom>"],
    [
      '<zq-bind-for-each data="[[rows]]"></zq-bind-for-each>',
      'Template not found: zq-bind-for-each requires a single template element as its direct child',
    ],
    ['<b :title="[[a +]]"></b>', 'Unexpected end at character 4 in expression "a +"'],
  ])('is refused when it reads %s', (markup, message) => {
    // The error comes while the template is first shown, so nothing is awaited. Positions count
    // from one: "a +" has three characters, and its end is character 4.
    expect(() => showTemplate(markup)).toThrow(message);
  });

  it('keeps an element what it is when a condition before it changes', async () => {
    const shown = ko.observable(false);
    const { output } = showTemplate('<zq-bind-if test="[[shown]]"><input></zq-bind-if><input id="second">', {
      shown,
    });
    const second = output.querySelector('input') as HTMLInputElement;
    second.value = 'typed';
    // An input now appears in front of one that is already there. Matched by position alone, the
    // old element would become the first of the two and take the typed text with it.
    shown(true);
    await whenReady();
    expect(output.children).toHaveLength(2);
    expect(output.lastChild).toBe(second);
  });

  it('evaluates the listener of an event when the event comes', () => {
    const log: unknown[] = [];
    const listener = function (this: unknown, ...values: unknown[]) {
      log.push([this, ...values]);
    };
    // Empty at the time of the render, so the listener can't be looked up then.
    const viewModel: { listener?: unknown; later?: unknown } = {};
    const { output } = showTemplate('<b on-click="[[listener]]" onclick="fail()"></b>', viewModel, {
      current: 'record',
    });
    const button = output.firstElementChild as HTMLElement;
    viewModel.listener = undefined;
    button.click();
    // Added after the render, and as an observable: the click has to look the name up again and
    // unwrap what it finds.
    viewModel.listener = ko.observable(listener);
    button.click();
    const context = expect.objectContaining({ $current: 'record' });
    // The first click has left no entry. The second calls the listener with the view model as
    // this, and with the event, the current item and the binding context.
    expect(log).toEqual([[viewModel, expect.any(Event), 'record', context]]);
  });
});

describe('observables in a template', () => {
  it('ask for one new render, and are let go with the output that showed them', async () => {
    const name = ko.observable('a');
    const { output, update } = showTemplate('<zq-bind-text value="[[name]]"></zq-bind-text>', { name });
    name('b');
    // One call for the first output and one for the change. The text is there without a wait.
    expect(update).toHaveBeenCalledTimes(2);
    expect(output.textContent).toBe('b');
    update();
    update();
    // Two further renders have read the name again, and these must not pile up subscriptions.
    expect(name.getSubscriptionsCount()).toBe(1);
    render(null, output);
    // Rendering null takes the output down, and the last subscription has to go with it.
    expect(name.getSubscriptionsCount()).toBe(0);
  });

  it('make good for a render that failed', () => {
    const row = ko.observable<{ name: string }>();
    // The first render reads row() before it fails on the name, and that reading must leave a
    // subscription behind for the later recovery.
    const show = () => showTemplate('<zq-bind-text value="[[row().name]]"></zq-bind-text>', { row });
    // Character 6, counted from one, is the dot after "row()", where the name is asked of
    // undefined.
    expect(show).toThrow('"name" of undefined at character 6 in expression "row().name"');
    row({ name: 'a' });
    // The failed call gave back no output, so the test finds it as the last child of the body.
    expect(document.body.lastChild?.textContent).toBe('a');
  });

  it('are let go when the cache of the template is cleaned', () => {
    const name = ko.observable('a');
    const { template } = showTemplate('<zq-bind-text value="[[name]]"></zq-bind-text>', { name });
    // The output is still in the page here; cleaning the cache is enough to end the subscription.
    cleanupTemplateCache(template);
    expect(name.getSubscriptionsCount()).toBe(0);
  });

  it('render only the row again that reads them', async () => {
    const rows = [{ name: ko.observable('a') }, { name: ko.observable('b') }];
    const markup =
      '<zq-bind-for-each data="[[rows]]"><template><zq-bind-text value="[[$current.data.name]]"></zq-bind-text></template></zq-bind-for-each>';
    const { output, update } = showTemplate(markup, { rows });
    rows[1].name('c');
    await whenReady();
    expect(output.textContent).toBe('ac');
    // The count stays at the first render: the second row has rendered itself, without the
    // template as a whole.
    expect(update).toHaveBeenCalledTimes(1);
  });
});

describe('toolkit elements in a template', () => {
  // The field writes its state as the first child of its element, before anything from a slot.
  const read = (element: Element) => JSON.parse(element.firstChild?.textContent ?? '');

  it('get values of their types, and keep the classes that they give themselves', async () => {
    const low = ko.observable(1);
    const kind = ko.observable('a');
    // The type from the metadata turns "15" into a number, and the two limits with a dot in their
    // names fill one object, one of them bound and the other static.
    const { output } = showTemplate(
      '<test-template-field class="wide" size="15" limits.low="[[low]]" limits.high="9" :class="[[kind]]"></test-template-field>',
      { low, kind },
    );
    await whenReady();
    const [element] = output.children;
    expect(read(element)).toEqual({ size: 15, limits: { low: 1, high: 9 } });
    low(2);
    kind('b');
    await whenReady();
    expect(read(element).limits).toEqual({ low: 2, high: 9 });
    // Three sources share the class: the static "wide", the bound kind, whose "a" has given way to
    // "b", and the element's own zq-complete. Sorting keeps the order out of the comparison.
    expect([...element.classList].sort()).toEqual(['b', 'wide', 'zq-complete']);
  });

  it('have properties whose names only begin like those of listeners', async () => {
    const online = ko.observable(true);
    const { output } = showTemplate(
      '<test-template-field online="[[online]]"></test-template-field><b :only="[[online]]" once="x"></b>',
      { online },
    );
    const host = show('<p></p>', 'vdom');
    // The same property is set by a template and by a tree, and in neither may "online" be taken
    // for a listener because of its first two letters.
    const showInTree = (isOnline: boolean) =>
      render(h('test-template-field', { online: isOnline } as object), host);
    showInTree(true);
    await whenReady();
    expect([read(output.children[0]), read(host.children[0])]).toEqual([{ online: true }, { online: true }]);
    expect(output.querySelector('b')?.outerHTML).toBe('<b only="true" once="x"></b>');
    online(false);
    showInTree(false);
    await whenReady();
    expect([read(output.children[0]), read(host.children[0])]).toEqual([
      { online: false },
      { online: false },
    ]);
  });

  it('keep what they changed themselves until the expression has another value', async () => {
    const [low, kind] = [ko.observable(1), ko.observable('a')];
    const { output } = showTemplate(
      '<test-template-field limits.low="[[low]]" :title="[[kind]]"></test-template-field>',
      { low, kind },
    );
    await whenReady();
    const element = output.firstElementChild as HTMLElement & { limits: object };
    element.limits = { low: 5 };
    // Brings a render in which the expression for the limits still gives 1. As that is no new
    // value, what the script has set must stay.
    kind('b');
    await whenReady();
    expect([element.title, element.limits]).toEqual(['b', { low: 5 }]);
    low(2);
    await whenReady();
    // Now the expression has another value and wins over the 5.
    expect(element.limits).toEqual({ low: 2 });
  });

  it('write their changes back, and hear nothing of what they reported themselves', async () => {
    const tags = ko.observableArray(['a']);
    const viewModel = {
      row: { name: 'x' },
      tags,
      log: [] as unknown[],
      // Logs a copy of the tags as they stand when the event comes, so each entry keeps its
      // moment.
      listener: () => viewModel.log.push([...tags()]),
    };
    const { output } = showTemplate(
      '<test-template-field on-tags-changed="[[listener]]" value="{{row.name}}" tags="{{tags}}"></test-template-field>',
      viewModel,
    );
    await whenReady();
    const reported = ['a', 'b'];
    // Reports as the component would. The name sits in a plain object, not an observable, so the
    // expression itself has to be assigned to.
    field.props.onValueChanged?.('y');
    field.props.onTagsChanged?.(reported);
    await whenReady();
    expect(viewModel.row.name).toBe('y');
    expect(tags()).toEqual(reported);
    // The observable must hold a copy: the "c" pushed next would otherwise also land in the array
    // that the component reported.
    expect(tags()).not.toBe(reported);
    tags.push('c');
    await whenReady();
    expect(read(output.children[0]).tags).toEqual(['a', 'b', 'c']);
    // One entry for the report and one for the push. The first already holds "b", so the tags are
    // written back before the listener runs, although the listener stands first in the markup.
    expect(viewModel.log).toEqual([
      ['a', 'b'],
      ['a', 'b', 'c'],
    ]);
  });

  it('follow an observable that refuses what they report', async () => {
    const speed = ko.observable('5');
    const limited = ko.pureComputed({
      read: speed,
      // Takes nothing with three characters or more: "70" is stored, while "700" is dropped
      // without a change to the speed.
      write: (value) => void (value.length < 3 && speed(value)),
    });
    const { output } = showTemplate('<test-template-field value="{{limited}}"></test-template-field>', {
      limited,
    });
    await whenReady();
    for (const [reported, expected] of [
      ['70', '70'],
      ['700', '70'],
    ]) {
      field.props.onValueChanged?.(reported);
      await whenReady();
      // After "700" the observable still holds "70" and tells of no change, yet the field has to
      // go back to it.
      expect(read(output.children[0]).value).toBe(expected);
    }
  });

  it('take what elements around them provide', async () => {
    const { output } = showTemplate(
      '<test-template-form><test-template-field></test-template-field></test-template-form>' +
        '<test-template-form readonly><b><test-template-field></test-template-field></b></test-template-form>' +
        '<test-template-form readonly><test-template-field readonly="false"></test-template-field></test-template-form>',
    );
    await whenReady();
    const fields = [...output.querySelectorAll('test-template-field')];
    // The first field gets the default of its form, the second gets true through the plain element
    // between them, and the third sets its own false, which wins over the form.
    expect(fields.map((element) => read(element).readonly)).toEqual([false, true, false]);
  });

  it('render a template of theirs with the row that they stand in', async () => {
    const rows = [{ unit: ko.observable('kg') }, { unit: ko.observable('m') }];
    // The expression joins two levels: the item comes from the field that renders the slot, the
    // row from the loop around the field.
    const { output } = showTemplate(
      '<zq-bind-for-each data="[[rows]]"><template data-zq-as="row"><test-template-field>' +
        '<template slot="option" data-zq-as="item"><b><zq-bind-text value="[[item.name + row.data.unit()]]"></zq-bind-text></b></template>' +
        '</test-template-field></template></zq-bind-for-each>',
      { rows },
    );
    await whenReady();
    const readOptions = () => Array.from(output.querySelectorAll('b'), (element) => element.textContent);
    expect(readOptions()).toEqual(['optionkg', 'optionm']);
    // The props of the field are as before, but its slot reads this observable, so the slot alone
    // gives a reason to render.
    rows[1].unit('cm');
    await whenReady();
    expect(readOptions()).toEqual(['optionkg', 'optioncm']);
  });
});

// The field hands an item to its option slot, and the slot named "label" passes that item on. A
// template inside that slot element serves where the page has given none.
Composite.register('test-template-panel', {
  view: `<test-template-field><template slot="option">
    <zq-bind-template-slot name="label" data="[[$current]]" as="own"><template><i :title="[[own.name]]"></i></template></zq-bind-template-slot>
  </template></test-template-field>`,
  viewModel: class {},
  metadata: {},
});

it('renders the template that the page gave a composite for a slot, or the one in its place', async () => {
  const unit = ko.observable('kg');
  const host = document.createElement('div');
  // The first panel brings a template for the label, the second does not. The expression uses the
  // item from inside the composite together with unit from the context of the page.
  host.innerHTML = `<test-template-panel><template slot="label"><b><zq-bind-text value="[[$current.name + unit()]]"></zq-bind-text></b></template></test-template-panel>
    <test-template-panel></test-template-panel>`;
  document.body.append(host);
  ko.applyBindings({ unit }, host);
  await whenReady();
  unit('m');
  await whenReady();
  expect(host.querySelector('b')?.textContent).toBe('optionm');
  expect(host.querySelector('i')?.title).toBe('option');
  // The bindings were applied by hand, so they are taken down by hand.
  ko.cleanNode(host);
});

describe('a zq-defer element', () => {
  it('renders nothing before it is shown, and then only its own content', async () => {
    const evaluated: string[] = [];
    const count = ko.observable(0);
    // Notes each evaluation, so the test can tell content that was never evaluated from content
    // that is merely hidden.
    const read = (id: string) => {
      evaluated.push(id);
      return id + count();
    };
    const { output } = showTemplate(
      '<zq-bind-for-each data="[[ids]]"><template><p class="zq-subtree-hidden"><zq-defer><zq-bind-text value="[[read($current.data)]]"></zq-bind-text></zq-defer></p></template></zq-bind-for-each>',
      { ids: ['a', 'b'], read },
    );
    expect(output.textContent).toBe('');
    expect(evaluated).toEqual([]);
    // Shows the second row and leaves the first hidden.
    output.children[1].className = '';
    await whenReady();
    count(1);
    await whenReady();
    expect(Array.from(output.children, (element) => element.textContent)).toEqual(['', 'b1']);
    // "b" is evaluated once when shown and once for the new count. "a" is not evaluated at all, so
    // its observable has not been read either.
    expect(evaluated).toEqual(['b', 'b']);
  });
});

describe('zq-bind-dom', () => {
  // Makes a new element with a binding still to be applied; the data of the configuration it is
  // used in supplies the name.
  const createView = (text: string) => {
    const element = document.createElement('b');
    element.innerHTML = `${text}<zq-bind-text value="[[name]]"></zq-bind-text>`;
    return [element];
  };

  it('shows the nodes of its latest configuration, and drops what comes late', async () => {
    // Keeps the first configuration open, so the test can have it arrive after the second.
    let resolveFirst!: (config: object) => void;
    const first = new Promise((resolve) => {
      resolveFirst = resolve;
    });
    const config = ko.observable<unknown>(first);
    const name = ko.observable('x');
    const { output } = showTemplate('<zq-bind-dom config="[[config]]"></zq-bind-dom>', { config });
    config({ view: createView('second '), data: { name } });
    await Promise.resolve();
    // The older configuration arrives when a newer one has taken over, and must not replace it.
    resolveFirst({ view: createView('first '), data: { name } });
    await whenReady();
    expect(output.innerHTML).toBe('<b>second x</b>');
    name('y');
    await whenReady();
    // The nodes shown are bound to the data of their configuration and follow its observable.
    expect(output.innerHTML).toBe('<b>second y</b>');
  });

  it('keeps its nodes when a configuration fails', async () => {
    const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const config = ko.observable<unknown>({ view: createView('kept '), data: { name: 1 } });
    const { output } = showTemplate('<zq-bind-dom config="[[config]]"></zq-bind-dom>', { config });
    await whenReady();
    config(Promise.reject(new Error('away')));
    await whenReady();
    // The rejected configuration brings no nodes, so those of the last good one stay, and the
    // failure is logged once.
    expect(output.innerHTML).toBe('<b>kept 1</b>');
    expect(log).toHaveBeenCalledOnce();
  });
});

it('leaves out a row of a data provider that can not be shown, until it can', async () => {
  const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  // Each character becomes a record named after it, with its position as the id; a "?" gets null,
  // on which the expression for the name fails. "a?c" thus has a broken row 1 between two good
  // ones.
  const makeRecords = (names: string) =>
    Array.from(names, (name, id) => ({ id, record: name === '?' ? null : { name } }));
  const rows = ko.observable(makeRecords('a?c'));
  const { output } = showTemplate(
    '<zq-bind-for-each data="[[data]]"><template><i><zq-bind-text value="[[$current.data.record.name]]"></zq-bind-text></i></template></zq-bind-for-each>',
    { data: new ArrayDataProvider(rows) },
  );
  await whenReady();
  expect(output.textContent).toBe('ac');
  expect(log).toHaveBeenCalledOnce();
  // The broken row first heals and appears in its place between its neighbours, then breaks again
  // while a row is added at the end, and heals once more. The text checks the order as well as the
  // gap.
  for (const names of ['abcd', 'v?xyz', 'vwxyz']) {
    rows(makeRecords(names));
    await whenReady();
    expect(output.textContent).toBe(names.replace('?', ''));
  }
});

it('reads the rows of a data provider, and waits for data that is still absent', async () => {
  const data = ko.observable();
  const { output } = showTemplate(
    '<zq-bind-for-each data="[[data]]"><template><i><zq-bind-text value="[[$current.data.name]]"></zq-bind-text></i></template></zq-bind-for-each>',
    { data },
  );
  await whenReady();
  // Data that is undefined gives no rows and no error.
  expect(output.innerHTML).toBe('');
  const rows = ko.observableArray([{ name: 'a' }, { name: 'b' }]);
  // The rows are keyed by name, so a second provider over the same array gives the same keys.
  const createProvider = () => new ArrayDataProvider(rows, { keyAttributes: ['name'] });
  data(createProvider());
  await whenReady();
  expect(output.innerHTML).toBe('<i>a</i><i>b</i>');
  const [first] = output.children;
  // Puts a row in front, and then the provider itself is exchanged. The element of "a" has to move
  // to the second place rather than be made anew.
  rows.unshift({ name: 'new' });
  await whenReady();
  data(createProvider());
  await whenReady();
  expect(output.textContent).toBe('newab');
  expect(output.children[1]).toBe(first);
});
