/*
 * Exercises `CustomElementBridge` through a test widget, `TestStrip`, that backs the element
 * `zq-test-strip` and lives on a `ul` inside it. Widget and element are registered once; after
 * that a test writes the element into the page and waits for `whenReady`, which is when the widget
 * exists. What happens before that wait concerns the pending options, what happens after it the
 * live widget. Results are read from the element's properties, its change events, the attributes
 * of the `ul` and two mocks on the widget class, which the tests share and which are therefore
 * cleared before each one.
 */
import { h, render } from 'preact';
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  Components,
  CustomElementBridge,
  DataProviderFeatureChecker,
} from 'zqs/zqcomponentcore';
import type { BridgedElement } from 'zqs/zqcustomelement';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqvcomponent';
import { switchLocale, whenReady } from '../../test/page';

interface StripOptions extends ComponentOptions {
  selection: string | null;
  rawText: string | null;
  marker: { shape?: string; size?: number } | null;
  pace: number;
  label: string;
}

/** A strip of pages whose widget lives on an inner list. */
class TestStrip extends BaseComponent {
  /**
   * A cleared property goes back to these where neither the metadata nor the default options say
   * otherwise.
   */
  static override options: Partial<StripOptions> = {
    selection: null,
    rawText: null,
    marker: null,
    pace: 2,
    label: 'Strip',
  };
  declare options: StripOptions;
  static readonly watched = vi.fn();
  /**
   * Static, because the first set-up happens while the widget is being created, before a test
   * could get hold of the instance.
   */
  static readonly resources = vi.fn();

  override _SetupResources() {
    super._SetupResources();
    TestStrip.resources('set up');
  }

  override _ReleaseResources() {
    super._ReleaseResources();
    TestStrip.resources('released');
  }

  override __handleWatchedAttribute(...change: (string | null)[]) {
    TestStrip.watched(...change);
  }

  /**
   * Elements offer this as `describe`, by way of `internalName` in the metadata.
   */
  _describe(prefix: string) {
    return `${prefix} ${this.options.selection}`;
  }

  clear() {
    this.option('selection', null, { _context: { internalSet: true } });
  }
}

interface StripElement extends BridgedElement {
  selection?: string | null;
  transientText?: string;
  marker?: object;
  pace?: number;
  label?: string;
  heading?: object;
  tabIndexing?: string | null;
  title: string;
  describe(prefix: string): string;
  clear(): void;
}

/**
 * Each entry stands for a different path through the bridge. `selection` has a default, 'first',
 * that differs from the widget's null, so a test can tell which one was used. `transientText` and
 * `heading` have other names in the widget. `title` and `tabIndexing` are copied to the `ul` as
 * attributes and never become options.
 */
const metadata = {
  properties: {
    selection: { type: 'string', value: 'first', writeback: true },
    transientText: { type: 'string', readOnly: true },
    marker: {
      type: 'object',
      properties: { shape: { type: 'string', enumValues: ['dot', 'bar'] }, size: {} },
    },
    heading: { type: 'object', properties: { text: { type: 'string' } } },
    pace: { type: 'number' },
    label: { type: 'string' },
    title: { type: 'string', extension: { _COPY_TO_INNER_ELEM: true } },
    tabIndexing: { type: 'number', extension: { _COPY_TO_INNER_ELEM: true, _ATTRIBUTE_ONLY: true } },
  },
  methods: { getProperty: {}, clear: {}, describe: { internalName: '_describe' } },
  extension: {
    _WIDGET_NAME: 'zqTestStrip',
    _INNER_ELEM: 'ul',
    _GLOBAL_TRANSFER_ATTRS: ['aria-label'],
    _WATCHED_ATTRS: ['data-test-link'],
    _ALIASED_PROPS: { transientText: 'rawText', heading: 'rawHeading' },
  },
};

beforeAll(() => {
  __registerWidget('zq.zqTestStrip', BaseComponent, TestStrip);
  CustomElementBridge.register('zq-test-strip', { metadata });
});

beforeEach(() => vi.clearAllMocks());

function make(attributes = ''): StripElement {
  document.body.innerHTML = `<zq-test-strip data-zq-binding-provider="none" ${attributes}></zq-test-strip>`;
  return document.body.firstElementChild as StripElement;
}

async function create(attributes = ''): Promise<StripElement> {
  const element = make(attributes);
  await whenReady();
  return element;
}

/**
 * Records only the `detail` of each event, which is where change events carry their values. For
 * focus events just the number of calls matters.
 */
function listen(element: Element, type: string) {
  const listener = vi.fn();
  element.addEventListener(type, (event) => listener((event as CustomEvent).detail));
  return listener;
}

describe('before its widget exists, an element', () => {
  it('gives back what it was set to, and reading changes nothing', async () => {
    const element = make('selection="third" marker.shape="dot"');
    expect(element.selection).toBe('third');
    expect(element.selection).toBe('third');
    element.setProperty('marker.size', 3);
    // Only a whole property goes back to its default. An undefined part is kept as it is, and
    // `toEqual` treats it like a missing key.
    element.setProperty('marker.shape', undefined);
    element.setProperty('marker.__proto__.polluted', true);
    await whenReady();
    expect(element.selection).toBe('third');
    expect(element.marker).toEqual({ shape: undefined, size: 3 });
    // A fresh object would inherit the key if the path had been followed into `Object.prototype`.
    expect({}).not.toHaveProperty('polluted');
  });

  it('refuses method calls', async () => {
    const element = make();
    // Until the widget exists, `_WIDGET` answers only to 'option', and a method call begins by
    // asking it for the instance.
    expect(() => element.clear()).toThrow('Cannot access methods before element is upgraded.');
    await whenReady();
    element.selection = 'second';
    expect(element.describe('now')).toBe('now second');
    expect(element.clear()).toBeUndefined();
    // Null is a value of its own, so the default 'first' doesn't come back as it would for
    // undefined.
    expect(element.selection).toBeNull();
  });
});

describe('an absent value', () => {
  it('brings the default back and is announced once, as the application made the change', async () => {
    const element = await create('selection="third"');
    const changed = listen(element, 'selectionChanged');
    const seen = vi.fn();
    // A page that gives back what it reads here would undo the change otherwise.
    element.addEventListener('selectionChanged', () => seen(element.selection));
    element.selection = undefined;
    // The event says undefined while the element already reads 'first': the option is set with its
    // own event skipped, and the bridge then announces the change itself.
    expect(changed.mock.calls).toEqual([
      [{ value: undefined, previousValue: 'third', updatedFrom: 'external' }],
    ]);
    expect(seen).toHaveBeenCalledExactlyOnceWith('first');
    element.selection = 'third';
    // In a batch, undefined values are set one by one, since each property has its own default to
    // find.
    element.setProperties({ selection: undefined });
    expect(element.selection).toBe('first');
  });

  it('brings back what the widget begins with where the element says nothing', async () => {
    Components.setDefaultOptions({ zqTestStrip: { label: 'Pages' } });
    const element = await create('pace="5" label="Presses"');
    element.pace = undefined;
    element.removeAttribute('label');
    // The metadata has no value for either. `pace` therefore gets the 2 of the widget class, and
    // `label` the 'Pages' of the default options, which go before the class's 'Strip'.
    expect([element.pace, element.label]).toEqual([2, 'Pages']);
  });

  it('is refused for a read-only property without a word to listeners', async () => {
    const element = await create();
    const changed = listen(element, 'transientTextChanged');
    // The bridge announces a cleared property itself, so the value has to be validated before
    // anything is written or announced.
    expect(() => {
      element.transientText = undefined;
    }).toThrow("Read-only property 'transientText' cannot be set.");
    expect(changed).not.toHaveBeenCalled();
  });
});

it('sets a part of a property that the widget knows by another name', async () => {
  const element = await create('heading.text="Press 1"');
  expect(element.heading).toEqual({ text: 'Press 1' });
  const changed = listen(element, 'headingChanged');
  // The bridge turns this path into `rawHeading.text` for the widget, but listeners must get the
  // element's own name back.
  element.setProperty('heading.text', 'Press 2');
  expect(element.heading).toEqual({ text: 'Press 2' });
  expect(changed.mock.calls[0][0].subproperty).toEqual({ path: 'heading.text', value: 'Press 2' });
});

describe('several properties', () => {
  it('reach the widget in one call, without those that the metadata lacks', async () => {
    const element = await create();
    // Spied on only after the creation, so that just the batch below is counted.
    const setOptions = vi.spyOn(TestStrip.prototype, '_setOptions');
    const warn = vi.fn();
    Logger.option('level', Logger.LEVEL_WARN);
    Logger.option('writer', { warn });
    element.setProperties({ selection: 'second', unknown: 1, title: 'Pages', marker: { size: 1 } });
    // Of the four names, `title` goes to the `ul` and `unknown` is dropped with a warning, which
    // leaves two options for the single call.
    expect(setOptions.mock.calls.map(([options]) => options)).toEqual([
      { selection: 'second', marker: { size: 1 } },
    ]);
    expect(element.title).toBe('Pages');
    expect(warn).toHaveBeenCalledOnce();
  });

  it('are all refused when one of them is wrong', async () => {
    const element = await create();
    // The wrong `marker` throws while the options are still being gathered, before the widget is
    // called. `selection` thus keeps the widget's null.
    expect(() => element.setProperties({ selection: 'second', marker: 5 })).toThrow("'object'");
    expect(element.selection).toBeNull();
  });
});

it('takes a record that a virtual-DOM tree writes anew for a change only where it says something else', async () => {
  const host = document.body.appendChild(document.createElement('main'));
  host.dataset.zqBindingProvider = 'none';
  const show = (marker: object) => render(h('zq-test-strip', { marker }), host);
  const marker = { shape: 'dot', size: 1 };
  show(marker);
  await whenReady();
  const [element] = host.children as unknown as StripElement[];
  const changed = listen(element, 'markerChanged');
  // A new object with the same content, as a render makes it, doesn't count as a change.
  show({ ...marker });
  expect(changed).not.toHaveBeenCalled();
  // Numbers and texts of the component are others then.
  await switchLocale('de');
  show({ ...marker });
  expect(changed).toHaveBeenCalledOnce();
  changed.mockClear();
  // Pages also change a record that they have given, and then give a copy.
  marker.size = 2;
  show({ ...marker });
  // Setting a part makes the bridge forget the record that the tree wrote last. The next render
  // therefore counts, although it says size 2 as the one before did: 2, 3, 2.
  element.setProperty('marker.size', 3);
  show({ ...marker });
  expect(changed.mock.calls.map(([{ value }]) => value.size)).toEqual([2, 3, 2]);
  // A script wants the same done again.
  element.marker = { ...marker };
  expect(changed).toHaveBeenCalledTimes(4);

  // The same function may say something else each time, but that can wait while somebody types.
  const getSize = () => 1;
  const field = element.appendChild(document.createElement('input'));
  field.focus();
  // This one differs from the last record and goes through at once, as the fifth change. The
  // second holds the same function, which can't be compared by its result, so it waits for the
  // blur.
  show({ getSize });
  show({ getSize });
  expect(changed).toHaveBeenCalledTimes(5);
  field.blur();
  await vi.waitFor(() => expect(changed).toHaveBeenCalledTimes(6));

  // Nor may a press on the way from the field lose its target.
  const button = element.appendChild(document.createElement('button'));
  field.focus();
  field.onblur = () => show({ getSize });
  // The blur comes with the press, before the click. The count must still be 6 here, so the held
  // change arrives only after the click has found its button.
  button.onclick = () => expect(changed).toHaveBeenCalledTimes(6);
  await userEvent.click(button);
  await vi.waitFor(() => expect(changed).toHaveBeenCalledTimes(7));
  render(null, host);
});

describe('the inner element', () => {
  it('takes in the content, also what a virtual-DOM tree adds to it later', async () => {
    const element = make();
    element.innerHTML = '<li>2</li>';
    await whenReady();
    const [second, first, third] = [element.querySelector('li'), new Text('1'), new Text('3')];
    // The `li` has moved into the `ul` by now. The native method would throw, as its reference
    // must be a direct child of the element.
    element.insertBefore(first, second);
    element.insertBefore(third, null);
    expect(element.innerHTML).toMatch(/^<ul[^>]*>1<li>2<\/li>3<\/ul>$/);
  });

  it('takes over the attributes that screen readers look for there', async () => {
    const element = await create('aria-label="Pages"');
    const inner = element.querySelector('ul') as HTMLElement;
    expect([inner.getAttribute('aria-label'), element.hasAttribute('aria-label')]).toEqual(['Pages', false]);
    element.setAttribute('aria-label', 'All  pages');
    expect([inner.getAttribute('aria-label'), element.hasAttribute('aria-label')]).toEqual([
      'All  pages',
      false,
    ]);
    // The attribute keeps both spaces, while the descriptive text folds them into one.
    expect(CustomElementUtils.getElementState(element)?.getDescriptiveText()).toBe('All pages');
    // The element itself no longer has the attribute, so the browser would report no change. The
    // element's own `removeAttribute` passes the removal on to the `ul`.
    element.removeAttribute('aria-label');
    expect(inner.hasAttribute('aria-label')).toBe(false);
  });

  it('holds copied properties as attributes', async () => {
    const element = await create('title="Pages" tab-indexing="3"');
    const inner = element.querySelector('ul') as HTMLElement;
    // `title` is read as a DOM property of the `ul`, but `tabIndexing` is only an attribute there,
    // so its text '3' is converted back to a number.
    expect([inner.title, element.title, element.tabIndexing]).toEqual(['Pages', 'Pages', 3]);
    const changed = listen(element, 'tabIndexingChanged');
    element.tabIndexing = null;
    expect(inner.hasAttribute('tab-indexing')).toBe(false);
    expect(changed).toHaveBeenCalledWith({ value: null, previousValue: 3, updatedFrom: 'external' });
  });

  it('lets the element hear of its focus while it is in the page', async () => {
    const element = await create();
    const inner = element.querySelector('ul') as HTMLElement;
    inner.tabIndex = 0;
    const focused = listen(element, 'focus');
    inner.focus();
    inner.blur();
    document.body.append(element);
    inner.focus();
    // One for each focus. A listener left over from before the move would make it three, one that
    // wasn't set up again only one.
    expect(focused).toHaveBeenCalledTimes(2);
    await whenReady();
  });
});

it('tells the widget of watched attributes when their text changes', async () => {
  const element = await create('data-test-link="a"');
  element.setAttribute('data-test-link', 'a');
  element.setAttribute('data-test-link', 'b');
  // The text at creation isn't reported, as there is no widget yet, and writing 'a' over 'a'
  // changes nothing.
  expect(TestStrip.watched.mock.calls).toEqual([['data-test-link', 'a', 'b']]);
});

it('keeps its widget when it is moved, and lets go of resources while it is out of the page', async () => {
  const element = await create();
  const { _WIDGET_INSTANCE } = CustomElementUtils.getElementBridge<CustomElementBridge>(element) ?? {};
  element.selection = 'second';
  element.remove();
  // The widget outlives the removal, so it still takes options while its resources are released.
  element.selection = 'third';
  document.body.append(element);
  await whenReady();
  expect(TestStrip.resources.mock.calls).toEqual([['set up'], ['released'], ['set up']]);
  expect(element.selection).toBe('third');
  expect(element.classList.contains('zq-complete')).toBe(true);
  expect(CustomElementUtils.getElementBridge<CustomElementBridge>(element)?._WIDGET_INSTANCE).toBe(
    _WIDGET_INSTANCE,
  );
});

it('holds no resources for an element that is gone before its widget is made', async () => {
  make().remove();
  await whenReady();
  // Only the last call counts. A widget made for an element that is already gone may set up
  // resources, provided that it releases them again; no call at all is fine too.
  expect(TestStrip.resources.mock.lastCall).not.toEqual(['set up']);
});

it('tells data providers by what they can do', () => {
  const provider = { fetchFirst() {}, getChildDataProvider: null };
  expect(DataProviderFeatureChecker.isDataProvider(provider)).toBe(true);
  // The name alone isn't enough: `getChildDataProvider` is there, but it is null and can't be
  // called.
  expect(DataProviderFeatureChecker.isTreeDataProvider(provider)).toBe(false);
  expect(DataProviderFeatureChecker.isDataProvider(null)).toBe(false);
});
