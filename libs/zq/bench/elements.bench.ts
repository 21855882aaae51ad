/**
 * What an element of each form costs: 2,000 of them are created, bound, updated and removed, beside the same with
 * bare custom elements and with the binding library alone. Each shows its value as text.
 */
import ko from 'knockout';
import { Component, h } from 'preact';
import { expect, it } from 'vitest';
import 'zqs/theme/brevin.css';
import 'zqs/zqbindings';
import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  CustomElementBridge,
  type DefinitionalElementContext,
  type OptionFlags,
} from 'zqs/zqcomponentcore';
import { Composite } from 'zqs/zqcomposite';
import { customElement, Root } from 'zqs/zqvcomponent';
import { whenReady } from '../test/page';
import { measureGrowth, measureLeak, measureRatio } from './measure';

const COUNT = 2000;
const properties = { value: { type: 'string' } };

/** Keeps the text node, as the binding library does: browsers take far longer to replace it. */
function showText(element: Element, text = ''): void {
  if (element.firstChild) (element.firstChild as Text).data = text;
  else element.textContent = text;
}

class BareElement extends HTMLElement {
  set value(value: string) {
    showText(this, value);
  }
}
customElements.define('bench-bare', BareElement);

interface LabelOptions extends ComponentOptions {
  value?: string;
}

class LabelWidget extends BaseComponent {
  declare options: LabelOptions;

  override _ComponentCreate() {
    super._ComponentCreate();
    showText(this.element[0], this.options.value);
  }

  override _setOption(name: string, value: unknown, flags: OptionFlags) {
    super._setOption(name, value, flags);
    if (name === 'value') showText(this.element[0], value as string);
    return this;
  }
}
__registerWidget('zq.zqBenchLabel', BaseComponent, LabelWidget);
CustomElementBridge.register('bench-widget', {
  metadata: { properties, extension: { _WIDGET_NAME: 'zqBenchLabel' } },
});

class LabelImplementation {
  constructor(readonly context: DefinitionalElementContext<{ value?: string }>) {}

  updateDOM() {
    showText(this.context.element, this.context.props.value);
  }
}
CustomElementBridge.register('bench-definitional', {
  metadata: { properties, extension: { _CONSTRUCTOR: LabelImplementation } },
});

Composite.register('bench-composite', {
  metadata: { properties },
  viewModel: class {},
  view: '<b data-bind="text: $properties.value"></b>',
});

customElement('bench-virtual-dom')(
  class extends Component<{ value?: string }> {
    static _metadata = { properties };

    override render({ value }: { value?: string }) {
      return h(Root, null, value);
    }
  },
);

/** Binds as many copies of the markup, changes the value of each, and takes them out of the page again. */
async function runBound(markup: string, count: number): Promise<void> {
  const rows = Array.from({ length: count }, (_, i) => ({ value: ko.observable(`row ${i}`) }));
  const main = document.createElement('main');
  main.innerHTML = `<!-- ko foreach: rows -->${markup}<!-- /ko -->`;
  document.body.append(main);
  ko.applyBindings({ rows }, main);
  await whenReady();
  for (const { value } of rows) value(`${value()}, changed`);
  await whenReady();
  expect(main.lastElementChild?.textContent).toBe(`row ${count - 1}, changed`);
  ko.removeNode(main);
  await whenReady();
}

async function runBare(count: number): Promise<void> {
  const main = document.createElement('main');
  const elements = Array.from({ length: count }, () => document.createElement('bench-bare') as BareElement);
  elements.forEach((element, i) => {
    element.value = `row ${i}`;
  });
  main.append(...elements);
  document.body.append(main);
  await whenReady();
  for (const element of elements) element.value = `${element.textContent}, changed`;
  await whenReady();
  main.remove();
  await whenReady();
}

/** The most that an element may cost, in times of what the binding library itself takes for a text. */
const MAXIMUM_RATIO = 4;

it.each(['bench-widget', 'bench-definitional', 'bench-composite', 'bench-virtual-dom'])(
  'creates, binds, updates and removes %s',
  async (tag) => {
    const run = (count: number) => () => runBound(`<${tag} value="[[value]]"></${tag}>`, count);
    const runBinding = () => runBound('<b data-bind="text: value"></b>', COUNT);
    await measureRatio(`${tag} beside bare elements`, run(COUNT), () => runBare(COUNT));
    expect(await measureRatio(`${tag} beside the binding library`, run(COUNT), runBinding)).toBeLessThan(
      MAXIMUM_RATIO,
    );
    expect(await measureGrowth(tag, [COUNT / 10, COUNT], run)).toBeLessThan(1.5);

    const leak = (await measureLeak(run(COUNT))) / COUNT;
    console.log(`${tag}: ${leak.toFixed()} bytes left of each after its removal`);
    expect(leak).toBeLessThan(50);
  },
);
