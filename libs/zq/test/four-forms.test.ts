/*
 * Registers a custom element in each of four forms, nests three of them in the composite one, and
 * checks that values pass both ways through that nest. Before each test a new view model is bound
 * to the markup. Changes to its observables go down through the section and the list to the
 * counters, while edits and clicks come back up as writebacks. The tests wait for the page to be
 * ready between a change and a check, because rows are drawn asynchronously. The later ones move,
 * remove or rebind the elements and repeat the round trip, or count the subscriptions that are
 * left.
 */
import ko from 'knockout';
import { Component, h, render } from 'preact';
import { beforeEach, expect, it } from 'vitest';
import { _ObservableBindingProvider } from 'zqs/zqbindings';
import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  CustomElementBridge,
  type DefinitionalElementContext,
  type OptionFlags,
} from 'zqs/zqcomponentcore';
import { Composite, type CompositeContext } from 'zqs/zqcomposite';
import { Config } from 'zqs/zqconfig';
import { Context } from 'zqs/zqcontext';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import { customElement, type PropertyChanged, Root, type Slot } from 'zqs/zqvcomponent';
import { execute } from 'zqs/zqvcomponent-template';
import { whenReady } from './page';

interface Reading {
  name: string;
  value: ko.Observable<number>;
}

/** The virtual-DOM form: shows a value that the user counts up. */
class Counter extends Component<{
  value?: number;
  unit?: string;
  children?: Slot;
  onValueChanged?: PropertyChanged<number>;
}> {
  static _metadata = {
    properties: { value: { type: 'number', writeback: true }, unit: { type: 'string' } },
    slots: { '': {} },
    extension: { _WRITEBACK_PROPS: ['value'] },
  };

  override render({ value = 0, unit, children, onValueChanged }: Counter['props']) {
    // The counter keeps no count of its own: at 5 it only asks for 6, and shows 6 once that comes
    // back as its value.
    const countUp = () => onValueChanged?.(value + 1);
    // The leading colon joins the slotted name to the button, so that a row reads "inlet: 2 bar".
    return h(Root, null, children, h('button', { onClick: countUp }, `: ${value} ${unit}`));
  }
}
customElement('zq-test-counter')(Counter);

interface ListOptions extends ComponentOptions {
  items: unknown[];
  selection: number | null;
}

/** The widget form: renders its template slot for each item, and selects the item that was clicked. */
class TestList extends BaseComponent {
  static override options: Partial<ListOptions> = { items: [], selection: null };
  /**
   * With declare no field is created that could overwrite what the base class has put there.
   */
  declare options: ListOptions;
  declare rows: HTMLOListElement;

  override _ComponentCreate() {
    super._ComponentCreate();
    this.rows = document.createElement('ol');
    this.element.append(this.rows);
    this._on(this.element, { click: this._select });
    this._renderRows();
  }

  override _setOption(name: string, value: unknown, flags: OptionFlags) {
    super._setOption(name, value, flags);
    // New items redraw every row; a new selection leaves the rows alone.
    if (name === 'items') this._renderRows();
    return this;
  }

  _select(event: JQuery.TriggeredEvent) {
    const selection = [...this.rows.children].findIndex((row) => row.contains(event.target as Node));
    // The writeback flag lets the choice reach the expression bound to selection: a click in the
    // second row gives the page 1.
    this.option('selection', selection, { _context: { writeback: true, originalEvent: event } });
  }

  async _renderRows() {
    const [element] = this.element;
    // Taken before the first await, so that whoever waits for the page from the moment of the call
    // also waits for these rows.
    const resolve = Context.getContext(element)
      .getBusyContext()
      .addBusyState({ description: 'rendering rows' });
    try {
      const engine = (await Config.__getTemplateEngine({ customElement: element })) as TemplateEngine;
      const template = element.querySelector('template') as HTMLTemplateElement;
      // Must come before the rows are taken out: children is a live collection, and would be empty
      // afterwards, with nothing left to clean.
      for (const row of this.rows.children) engine.clean(row);
      this.rows.replaceChildren();
      // Items are read after the last await. From there on nothing interrupts the drawing, so two
      // overlapping calls cannot mix their rows, and the later one shows the current items.
      for (const data of this.options.items) {
        const row = document.createElement('li');
        // The template reaches the item as row.data, by the alias in its data-zq-as attribute.
        row.append(...engine.execute(element, template, { data }, null, element));
        this.rows.append(row);
      }
    } finally {
      // Also after a failure, or the page would stay busy.
      resolve();
    }
  }
}
__registerWidget('zq.zqTestList', BaseComponent, TestList);
CustomElementBridge.register('zq-test-list', {
  metadata: {
    properties: { items: { type: 'Array<object>' }, selection: { type: 'number', writeback: true } },
    slots: { itemTemplate: { data: {} } },
    extension: { _WIDGET_NAME: 'zqTestList' },
  },
});

/** The definitional form: puts a heading, which the user can edit, over its content. */
class TestSection {
  readonly #input = document.createElement('input');

  constructor(readonly context: DefinitionalElementContext<{ heading?: string }>) {}

  createDOM() {
    // Writing to the props is what carries an edit out to the bound name; updateDOM brings values
    // the other way.
    this.#input.onchange = () => {
      this.context.props.heading = this.#input.value;
    };
    this.context.element.prepend(this.#input);
  }

  updateDOM() {
    this.#input.value = this.context.props.heading ?? '';
  }
}
CustomElementBridge.register('zq-test-section', {
  metadata: {
    properties: { heading: { type: 'string', writeback: true } },
    extension: { _CONSTRUCTOR: TestSection },
  },
});

/** The composite form, made of the other three. While it is in the page, it reports the sum of its readings. */
class Machine {
  #total?: ko.Computed;

  constructor(readonly context: CompositeContext) {}

  connected() {
    const { properties } = this.context;
    // Made anew at each connection, since disconnected disposes of the last one. It reads the
    // observable of each reading, so knockout runs it again when one changes: 2 and 5 give 7.
    // Without readings the total is undefined, with an empty list it is 0.
    this.#total = ko.computed(() => {
      const readings = properties.readings as Reading[] | undefined;
      properties.total = readings?.reduce((sum, { value }) => sum + value(), 0);
    });
  }

  disconnected() {
    // Ends the subscriptions to the readings, which would otherwise outlive the element.
    this.#total?.dispose();
  }
}
// Double braces pass values both ways, double square brackets only down. The total is read-only
// for the page, yet is written back to it.
Composite.register('zq-test-machine', {
  view: `
    <zq-test-section heading="{{$properties.name}}">
      <zq-test-list items="[[$properties.readings]]" selection="{{$properties.selection}}">
        <template slot="itemTemplate" data-zq-as="row">
          <zq-test-counter value="{{row.data.value}}" unit="[[$properties.unit]]">
            <b><zq-bind-text value="[[row.data.name]]"></zq-bind-text></b>
          </zq-test-counter>
        </template>
      </zq-test-list>
    </zq-test-section>`,
  viewModel: Machine,
  metadata: {
    properties: {
      name: { type: 'string', writeback: true },
      unit: { type: 'string' },
      readings: { type: 'Array<object>' },
      selection: { type: 'number', writeback: true },
      total: { type: 'number', readOnly: true, writeback: true },
    },
  },
});

let page: {
  name: ko.Observable<string>;
  unit: ko.Observable<string>;
  readings: ko.ObservableArray<Reading>;
  selection: ko.Observable<number | null>;
  total: ko.Observable<number>;
};
let machine: HTMLElement;

beforeEach(async () => {
  page = {
    name: ko.observable('Press 4'),
    unit: ko.observable('bar'),
    readings: ko.observableArray([
      { name: 'inlet', value: ko.observable(2) },
      { name: 'outlet', value: ko.observable(5) },
    ]),
    selection: ko.observable<number | null>(null),
    total: ko.observable(0),
  };
  document.body.innerHTML = `
    <main><zq-test-machine name="{{name}}" unit="[[unit]]" readings="[[readings]]" selection="{{selection}}"
      total="{{total}}"></zq-test-machine></main><aside></aside>`;
  machine = document.querySelector('zq-test-machine') as HTMLElement;
  // Binds what is inside main only; the aside stays without bindings of its own.
  ko.applyBindings(page, machine.parentElement as Node);
  await whenReady();
});

/** What the user sees: the heading and the rows. */
function seen(): string[] {
  const rows = [...machine.querySelectorAll('li')].map((row) => row.textContent?.trim());
  // A missing heading shows up as the text "undefined" in the comparison.
  return [machine.querySelector('input')?.value, ...rows].map(String);
}

/** Changes everything from both sides, and checks that the other side hears of it. */
async function expectBoundBothWays() {
  // Expects that outlet is at 5 when it begins; the name, the unit and the value of inlet may be
  // anything, as they are set here.
  page.name('Press 7');
  page.unit('°C');
  page.readings.push({ name: 'core', value: ko.observable(60) });
  page.readings()[0].value(10);
  await whenReady();
  expect(seen()).toEqual(['Press 7', 'inlet: 10 °C', 'outlet: 5 °C', 'core: 60 °C']);
  // 10 + 5 + 60.
  expect(page.total()).toBe(75);

  const input = machine.querySelector('input') as HTMLInputElement;
  input.value = 'Press 8';
  // A value set by script fires no change event, so the test sends one.
  input.dispatchEvent(new Event('change'));
  // One click does two things: the button counts outlet up from 5 to 6, and the same event bubbles
  // to the list, which selects row 1. The total goes from 75 to 76.
  machine.querySelectorAll('button')[1].click();
  await whenReady();
  expect(seen()).toEqual(['Press 8', 'inlet: 10 °C', 'outlet: 6 °C', 'core: 60 °C']);
  expect([page.name(), page.readings()[1].value(), page.selection(), page.total()]).toEqual([
    'Press 8',
    6,
    1,
    76,
  ]);
}

it('lets components of all four forms work inside one another', async () => {
  expect(seen()).toEqual(['Press 4', 'inlet: 2 bar', 'outlet: 5 bar']);
  // One section, one list and two counters; the machine itself is not among its own descendants.
  expect(machine.querySelectorAll('.zq-complete')).toHaveLength(4);
  await expectBoundBothWays();
});

it('keeps them at work when they move in the page', async () => {
  document.querySelector('aside')?.append(machine);
  await whenReady();
  await expectBoundBothWays();
});

it('keeps them at work when they are taken out and put back later', async () => {
  // Unlike ko.removeNode, this leaves the knockout bindings in place, so what changes meanwhile
  // must show after the return.
  machine.remove();
  await whenReady();
  page.name('Press 5');
  page.readings()[1].value(9);
  await whenReady();
  document.querySelector('main')?.append(machine);
  await whenReady();
  expect(seen()).toEqual(['Press 5', 'inlet: 2 bar', 'outlet: 9 bar']);
  // Back to the value from which the round trip starts.
  page.readings()[1].value(5);
  await expectBoundBothWays();
});

it('keeps them at work when the page ends their bindings and binds the same nodes anew', async () => {
  const main = document.querySelector('main') as HTMLElement;
  // Knockout refuses to bind a node twice, so the old bindings have to be cleaned first.
  ko.cleanNode(main);
  ko.applyBindings(page, main);
  await whenReady();
  ko.removeNode(main);
  await whenReady();
  // This time the nodes are bound while they are out of the page, and put in afterwards.
  ko.applyBindings(page, main);
  document.body.append(main);
  await whenReady();
  await expectBoundBothWays();
});

it('leaves nothing subscribed to the page when they are removed for good', async () => {
  const sources = [page.name, page.unit, page.selection, page.readings, page.readings()[0].value];
  const areFollowed = () => sources.map((source) => source.getSubscriptionsCount() > 0);
  expect(areFollowed()).toEqual([true, true, true, true, true]);
  // Cleans the bindings as well as taking the element out.
  ko.removeNode(machine);
  await whenReady();
  expect(areFollowed()).toEqual([false, false, false, false, false]);
});

it('leaves nothing subscribed to the page when a virtual-DOM tree drops them', async () => {
  const template = document.createElement('template');
  template.innerHTML = `
    <zq-test-section><zq-test-machine name="[[name]]" readings="[[readings]]">
    </zq-test-machine></zq-test-section>
    <zq-test-list items="[[readings]]"><template slot="itemTemplate" data-zq-as="row">
      <zq-test-counter value="[[row.data.value]]" unit="[[unit]]"></zq-test-counter></template></zq-test-list>`;
  const output = document.createElement('div');
  output.setAttribute('data-zq-binding-provider', 'vdom');
  document.body.append(output);
  const sources = [page.name, page.unit, page.readings, page.readings()[0].value];
  const countReaders = () => sources.map((source) => source.getSubscriptionsCount());
  // The machine from beforeEach stays in the page with its own subscriptions, so the counts must
  // come back to these numbers, not to zero.
  const before = countReaders();
  const provider = _ObservableBindingProvider.getInstance();
  // Hands itself over as the callback, so that the tree can be drawn again when an observable that
  // it read changes.
  const show = () => render(execute(machine, template, null, provider, show), output);
  // The second round drops the tree at once, while its elements are still being set up.
  for (const isWaited of [true, false]) {
    show();
    if (isWaited) {
      await whenReady();
      // Two readings in the list inside the machine, and two in the list beside it.
      expect(output.querySelectorAll('li')).toHaveLength(4);
    }
    render(null, output);
    await whenReady();
    expect(countReaders()).toEqual(before);
  }
});
