import ko from 'knockout';
import { h, render } from 'preact';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import { Composite, type CompositeContext, type CompositeView } from 'zqs/zqcomposite';
import { Context } from 'zqs/zqcontext';
import { Logger } from 'zqs/zqlogger';
import { catchPageError } from './page-errors';
import { registerTestElement, type TestElement } from './test-element';

const page = Context.getPageContext().getBusyContext();

/** What view models were told, in order. */
let calls: string[] = [];

beforeEach(() => {
  calls = [];
});

class PanelViewModel {
  readonly isOpen = ko.observable(true);
  readonly heading = ko.observable('Pumps');

  constructor(readonly context: CompositeContext) {}

  rename(text: string): string {
    this.heading(text);
    return this.heading();
  }

  connected() {
    calls.push('connected');
  }

  bindingsApplied() {
    calls.push(`bindingsApplied: ${this.context.element.querySelector('h2')?.textContent}`);
  }

  propertyChanged({
    property,
    value,
    updatedFrom,
  }: {
    property: string;
    value: unknown;
    updatedFrom: string;
  }) {
    calls.push(`${property} = ${value}, ${updatedFrom}`);
  }

  detached() {
    calls.push('detached');
  }

  disconnected() {
    calls.push('disconnected');
  }
}

const panelView = `
  <h2 data-zq-subid="heading"><zq-bind-text value="[[heading]]"></zq-bind-text></h2>
  <p :id="[[$unique + '_note']]"><zq-bind-text value="[[$properties.note]]"></zq-bind-text></p>
  <zq-bind-if test="[[isOpen]]">
    <section><zq-bind-slot></zq-bind-slot></section>
  </zq-bind-if>
  <footer><zq-bind-slot name="end"><i>No actions</i></zq-bind-slot></footer>`;

Composite.register('zq-test-panel', {
  view: panelView,
  viewModel: PanelViewModel,
  metadata: {
    properties: { note: { type: 'string', value: 'none' } },
    methods: { changeHeading: { internalName: 'rename' } },
  },
});

async function place(markup: string, viewModel: object = {}): Promise<TestElement> {
  const container = document.createElement('div');
  container.innerHTML = markup;
  document.body.append(container);
  ko.applyBindings(viewModel, container);
  await page.whenReady();
  return container.firstElementChild as TestElement;
}

function getText(selector: string): string | undefined {
  return document.querySelector(selector)?.textContent?.trim();
}

describe('a composite element', () => {
  it('shows its view, bound to its view model and its own properties', async () => {
    const message = ko.observable('2 bar');
    const panel = await place('<zq-test-panel note="{{message}}"></zq-test-panel>', { message });
    expect([getText('h2'), getText('p')]).toEqual(['Pumps', '2 bar']);
    expect(document.querySelector('p')?.id).toMatch(/^zq-id-\d+_note$/);
    message('3 bar');
    await page.whenReady();
    expect(getText('p')).toBe('3 bar');
    panel.note = undefined;
    expect(getText('p')).toBe('none');
  });

  it('answers its methods with those of the view model', async () => {
    const panel = await place('<zq-test-panel></zq-test-panel>');
    expect((panel.changeHeading as (text: string) => string)('Valves')).toBe('Valves');
    expect(getText('h2')).toBe('Valves');
  });

  it('tells its view model what happens to it, and keeps it when it is taken out and put back', async () => {
    const panel = await place('<zq-test-panel note="old"></zq-test-panel>');
    panel.note = 'new';
    const heading = panel.querySelector('h2');
    panel.remove();
    (panel.changeHeading as (text: string) => string)('Valves');
    document.body.append(panel);
    await page.whenReady();
    expect(calls).toEqual([
      'connected',
      'bindingsApplied: Pumps',
      'note = new, external',
      'detached',
      'disconnected',
      'connected',
    ]);
    expect(panel.querySelector('h2')).toBe(heading);
    expect(heading?.textContent).toBe('Valves');
  });
});

describe('the slots of a composite', () => {
  it('take the children that the page gives it, bound where the page put them', async () => {
    const name = ko.observable('P1');
    await place(
      '<zq-test-panel><b><zq-bind-text value="[[name]]"></zq-bind-text></b><u slot="none"></u></zq-test-panel>',
      { name },
    );
    expect([getText('section'), getText('footer')]).toEqual(['P1', 'No actions']);
    expect(document.querySelector<HTMLElement>('u')?.offsetParent).toBeNull();
    name('P2');
    expect(getText('section b')).toBe('P2');
  });

  it('give them back alive when the view removes a slot and shows it again', async () => {
    const name = ko.observable('P1');
    const panel = await place(
      '<zq-test-panel><b><zq-bind-text value="[[name]]"></zq-bind-text></b><a slot="end">Stop</a></zq-test-panel>',
      { name },
    );
    const child = panel.querySelector('b');
    const { isOpen } = ko.dataFor(panel.querySelector('h2') as Element) as PanelViewModel;
    isOpen(false);
    expect([getText('section'), getText('footer')]).toEqual([undefined, 'Stop']);
    isOpen(true);
    name('P2');
    expect(panel.querySelector('section b')).toBe(child);
    expect(getText('section')).toBe('P2');
  });
});

it('keeps what a binding repeats or removes together in its slot', async () => {
  const names = ko.observableArray(['P1']);
  const panel = await place(
    `<zq-test-panel><zq-bind-for-each data="[[names]]"><template>
      <b><zq-bind-text value="[[$current.data]]"></zq-bind-text></b></template></zq-bind-for-each></zq-test-panel>`,
    { names },
  );
  const { isOpen } = ko.dataFor(panel.querySelector('h2') as Element) as PanelViewModel;
  names.push('P2');
  const getNames = () => Array.from(panel.querySelectorAll('section > b'), (name) => name.textContent);
  expect(getNames()).toEqual(['P1', 'P2']);
  isOpen(false);
  names.push('P3');
  isOpen(true);
  expect(getNames()).toEqual(['P1', 'P2', 'P3']);
  const [name] = panel.querySelectorAll('section > b');
  expect(Composite.getContainingComposite(name)).toBeNull();
});

it('finds the composite whose view a node belongs to, and leaves out what the page has put into slots', async () => {
  Composite.register('zq-test-frame', {
    view: '<zq-test-panel><em>part</em></zq-test-panel>',
    viewModel: class {},
    metadata: {},
  });
  const frame = await place('<zq-test-panel><zq-test-frame></zq-test-frame></zq-test-panel>');
  const inner = document.querySelector('zq-test-frame') as Element;
  const part = inner.querySelector('em') as Element;
  expect(frame.querySelector('section zq-test-frame')).toBe(inner);
  const { getContainingComposite } = Composite;
  expect(getContainingComposite(frame.querySelector('h2') as Element)).toBe(frame);
  expect(getContainingComposite(inner)).toBeNull();
  expect(getContainingComposite(part)).toBe(inner);
  expect(getContainingComposite(inner.querySelector('h2') as Element)).toBe(inner);
  expect(getContainingComposite(inner.querySelector('h2') as Element, inner)).toBe(
    inner.querySelector('zq-test-panel'),
  );
});

describe('the registration of a composite', () => {
  const fragment = document.createRange().createContextualFragment('<q>own</q>');

  it.each<[string, CompositeView]>([
    ['text', '<q>own</q>'],
    ['fragment', fragment],
    ['nodes', [...fragment.childNodes]],
  ])('takes a view as %s, which no element uses up', async (kind, view) => {
    const tagName = `zq-test-${kind}`;
    Composite.register(tagName, { view: { inline: view }, viewModel: class {}, metadata: {} });
    await place(`<${tagName}></${tagName}><${tagName}></${tagName}>`);
    expect(document.querySelectorAll(`${tagName} > q`)).toHaveLength(2);
  });

  it('refuses a view of another kind, and values that are still to be loaded', async () => {
    const descriptor = { viewModel: class {}, metadata: {} };
    Composite.register('zq-test-number', { ...descriptor, view: 5 as unknown as string });
    const error = await catchPageError('unhandledrejection', () =>
      place('<zq-test-number></zq-test-number>'),
    );
    expect(String(error)).toContain('The composite View is not one of the following supported types');
    const view = { promise: Promise.resolve('') } as unknown as string;
    expect(() => Composite.register('zq-test-promise', { ...descriptor, view })).toThrow(
      "Error while registering zq-test-promise. The resource type for descriptor key 'view' is no longer supported.",
    );
  });

  it('gives the metadata back, and none of other elements', () => {
    registerTestElement('zq-test-plain', {});
    expect(Composite.getComponentMetadata('ZQ-TEST-PANEL')?.properties?.note.value).toBe('none');
    expect(Composite.getComponentMetadata('zq-test-plain')).toBeNull();
  });
});

it('names the callback of a view model that fails, and logs why', async () => {
  const failure = new Error('lost');
  const detached = vi.fn();
  class FailingViewModel {
    detached = detached;
    disconnected() {
      throw failure;
    }
  }
  Composite.register('zq-test-failing', { view: '', viewModel: FailingViewModel, metadata: {} });
  const element = await place('<zq-test-failing id="f"></zq-test-failing>');
  const log = vi.fn();
  Logger.option('writer', { error: log });
  const error = await catchPageError('error', () => element.remove());
  expect(error).toEqual(
    new Error("Error while invoking disconnected callback for zq-test-failing with id 'f'."),
  );
  expect(log).toHaveBeenCalledWith(failure);
  expect(detached).toHaveBeenCalledOnce();
});

describe('sub-ids', () => {
  type Locating = { getNodeBySubId(locator: object): Node | null; getSubIdByNode(node: Node): object | null };

  it('lead from a composite into its view and the components there, and back', async () => {
    Composite.register('zq-test-locating', {
      view: `<p data-zq-subid="text">text</p><zq-test-panel data-zq-subid="lost"
        data-zq-subid-map='{"title": "heading"}'><b data-zq-subid="slotted"></b></zq-test-panel>
        <i data-zq-subid-map="[1]" ></i><div slot="x" data-zq-subid="other"></div>`,
      viewModel: class {},
      metadata: {},
    });
    const element = (await place('<zq-test-locating></zq-test-locating>')) as TestElement & Locating;
    const heading = element.querySelector('h2') as Element;
    const text = element.querySelector('p')?.firstChild as Node;
    expect(element.getNodeBySubId({ subId: 'text' })).toBe(text.parentNode);
    expect(element.getNodeBySubId({ subId: 'title', index: 1 })).toBe(heading);
    const unknown = ['lost', 'slotted', 'heading', 'other', 'constructor'];
    expect(unknown.map((subId) => element.getNodeBySubId({ subId }))).toEqual(unknown.map(() => null));
    expect(element.getSubIdByNode(text)).toEqual({ subId: 'text' });
    expect(element.getSubIdByNode(heading)).toEqual({ subId: 'title' });
    expect(element.getSubIdByNode(document.body)).toBeNull();
  });
});

it('binds its view also where the virtual-DOM layer or nothing binds the element itself', async () => {
  document.body.innerHTML = `<div data-zq-binding-provider="none"><zq-test-panel note="free">
    <zq-test-panel></zq-test-panel></zq-test-panel></div>`;
  await page.whenReady();
  expect(getText('p')).toBe('free');
  expect(document.querySelectorAll('zq-test-panel.zq-complete')).toHaveLength(2);
});

it('is bound anew when the page around it is, with the children that the page gave it', async () => {
  const panel = await place(
    '<zq-test-panel note="[[name]]"><b><zq-bind-text value="[[name]]"></zq-bind-text></b><u slot="end">Stop</u></zq-test-panel>',
    { name: 'P1' },
  );
  (panel.changeHeading as (text: string) => string)('Valves');
  const container = panel.parentElement as Element;
  ko.cleanNode(container);
  const name = ko.observable('P2');
  ko.applyBindings({ name }, container);
  await page.whenReady();
  name('P3');
  await page.whenReady();
  expect(['h2', 'p', 'section', 'footer'].map(getText)).toEqual(['Valves', 'P3', 'P3', 'Stop']);
  expect(panel.querySelectorAll('h2')).toHaveLength(1);
});

it('takes the children that a virtual-DOM tree gives it later into their slots', async () => {
  const container = document.createElement('div');
  container.setAttribute('data-zq-binding-provider', 'vdom');
  document.body.append(container);
  const show = async (names: string[], hasEnd: boolean) => {
    const children = names.map((name) => h('b', { key: name }, name, h('zq-test-panel', null)));
    render(h('zq-test-panel', null, children, hasEnd && h('u', { slot: 'end' }, 'Stop')), container);
    await page.whenReady();
    const texts = Array.from(
      container.querySelectorAll('section > b'),
      (name) => name.firstChild?.textContent,
    );
    return [...texts, container.querySelector(':scope > * > footer')?.textContent];
  };
  expect(await show([], false)).toEqual(['No actions']);
  expect(await show(['P1'], false)).toEqual(['P1', 'No actions']);
  expect(await show(['P0', 'P1', 'P2'], true)).toEqual(['P0', 'P1', 'P2', 'Stop']);
  expect(await show(['P2', 'P0'], true)).toEqual(['P2', 'P0', 'Stop']);
  expect(await show(['P2', 'P3'], true)).toEqual(['P2', 'P3', 'Stop']);
});

it('puts new children of a virtual-DOM tree into the slot, not beside it', async () => {
  Composite.register('zq-test-fold', {
    view: '<zq-bind-if test="[[$properties.open]]"><zq-bind-slot></zq-bind-slot></zq-bind-if><hr>',
    viewModel: class {},
    metadata: { properties: { open: { type: 'boolean' } } },
  });
  const container = document.createElement('div');
  container.setAttribute('data-zq-binding-provider', 'vdom');
  document.body.append(container);
  const show = async (names: string[], open: boolean) => {
    const children = names.map((name) => h('b', { key: name }, name));
    render(h('zq-test-fold', { open } as object, children), container);
    await page.whenReady();
    return Array.from(container.querySelectorAll('zq-test-fold > b'), (name) => name.textContent);
  };
  expect(await show(['P1'], true)).toEqual(['P1']);
  expect(await show(['P2', 'P3'], true)).toEqual(['P2', 'P3']);
  expect(await show(['P2', 'P3'], false)).toEqual([]);
});

it('knows the slot of what a binding shows only later', async () => {
  const isOpen = ko.observable(false);
  const names = ko.observableArray<string>();
  await place(
    `<zq-test-panel><zq-bind-if test="[[isOpen]]"><a slot="end">Stop</a></zq-bind-if>
      <zq-bind-for-each data="[[names]]"><template><i slot="end"><zq-bind-text value="[[$current.data]]">
      </zq-bind-text></i></template></zq-bind-for-each></zq-test-panel>`,
    { isOpen, names },
  );
  isOpen(true);
  names.push(' P1', ' P2');
  expect([getText('section'), getText('footer')]).toEqual(['', 'Stop P1 P2']);
});

it('hands children on to the slot that its view names for them', async () => {
  Composite.register('zq-test-wrapper', {
    view: '<zq-test-panel><zq-bind-slot slot="end"></zq-bind-slot><zq-bind-slot name="end"></zq-bind-slot></zq-test-panel>',
    viewModel: class {},
    metadata: {},
  });
  await place('<zq-test-wrapper><b>Stop</b><i slot="end">P1</i></zq-test-wrapper>');
  expect([getText('section'), getText('footer')]).toEqual(['P1', 'Stop']);
});

it('moves the children when another part of the view shows their slot', async () => {
  const isWide = ko.observable(false);
  Composite.register('zq-test-layouts', {
    view: `<zq-bind-if test="[[isWide]]"><nav><zq-bind-slot></zq-bind-slot></nav></zq-bind-if>
      <zq-bind-if test="[[!isWide()]]"><pre><zq-bind-slot>Nothing</zq-bind-slot></pre></zq-bind-if>`,
    viewModel: class {
      isWide = isWide;
    },
    metadata: {},
  });
  await place('<zq-test-layouts><b>P1</b></zq-test-layouts>');
  const shown = [false, true, false].map((value) => {
    isWide(value);
    return [getText('nav'), getText('pre')];
  });
  expect(shown).toEqual([
    [undefined, 'P1'],
    ['P1', undefined],
    [undefined, 'P1'],
  ]);
});
