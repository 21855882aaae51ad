/*
 * Exercises custom elements that are backed by a plain class with render and lifecycle hooks
 * instead of a widget. The hooks of the main test class are mocks at module level, shared by all
 * its instances, so tests can count and order the calls without holding an instance. An element
 * gets its implementation asynchronously: tests act on the unfinished element before whenReady()
 * and on the finished one after it. Where a test needs the context that the implementation was
 * given, it goes through the element's bridge.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import {
  CustomElementBridge,
  type DefinitionalElementContext,
  type DefinitionalImplementation,
} from 'zqs/zqcomponentcore';
import type { BridgedElement } from 'zqs/zqcustomelement';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { whenReady } from '../../test/page';

interface PairElement extends BridgedElement {
  label?: string;
  edge?: string;
  size?: { width?: number };
  readonly shown?: string;
  refresh(): void;
  describe(prefix: string): string;
}

const createDOM = vi.fn();
const updateDOM = vi.fn();
const connected = vi.fn();
const disconnected = vi.fn();
/**
 * True means that the implementation has dealt with the change itself, which spares a full
 * updateDOM. Only "label" is handled so; a path such as "size.width" gives false. Clearing the
 * mocks keeps this behaviour and drops only the recorded calls.
 */
const partialRender = vi.fn((path: string, _value: unknown) => path === 'label');

class TestPair implements DefinitionalImplementation {
  /**
   * Competes with the metadata, which gives `edge` the value "top". The dynamic default wins, so a
   * new pair has "start".
   */
  static getDynamicDefaults() {
    return { edge: 'start' };
  }

  constructor(readonly context: DefinitionalElementContext<{ label?: string; shown?: string }>) {}

  /**
   * Every instance refers to the same mocks. Which instance a call was made on can still be read
   * from the mock's contexts.
   */
  createDOM = createDOM;
  updateDOM = updateDOM;
  handlePropertyChanged = partialRender;
  connected = connected;
  disconnected = disconnected;

  /**
   * The element offers this as describe(), through the internalName in the metadata.
   */
  _describe(prefix: string) {
    return `${prefix} ${this.context.props.label}`;
  }

  show() {
    // `shown` is read-only for the application, but the props of the context may write it. The
    // nested path below also works while `size` is still undefined.
    this.context.props.shown = 'label';
    this.context.props.setProperty('size.width', 4);
    return this.context.props.getProperty('size.width');
  }
}

const properties = {
  label: { type: 'string' },
  edge: { type: 'string', value: 'top' },
  size: { type: 'object', properties: { width: { type: 'number' } } },
  shown: { type: 'string', readOnly: true },
};

// A tag name can be defined only once in a document, so registration happens once for all tests.
beforeAll(() => {
  CustomElementBridge.register('zq-test-pair', {
    metadata: {
      properties,
      methods: { getProperty: {}, refresh: {}, describe: { internalName: '_describe' }, show: {} },
      extension: { _CONSTRUCTOR: TestPair },
    },
  });
  CustomElementBridge.register('zq-test-item', {
    metadata: { properties, extension: { _CONSTRUCTOR: class {} } },
  });
});

function make(tagName: string, attributes = ''): PairElement {
  // Clearing comes before the markup is parsed, so that every call caused by the new element is
  // counted. The element is returned unfinished; create() also waits until it is ready.
  vi.clearAllMocks();
  document.body.innerHTML = `<${tagName} data-zq-binding-provider="none" ${attributes}></${tagName}>`;
  return document.body.firstElementChild as PairElement;
}

async function create(attributes?: string) {
  const element = make('zq-test-pair', attributes);
  await whenReady();
  return element;
}

function contextOf(element: PairElement): DefinitionalElementContext {
  const bridge = CustomElementUtils.getElementBridge(element) as unknown as { _INSTANCE: TestPair };
  return bridge._INSTANCE.context;
}

it('makes its implementation once, when the element is ready for it', async () => {
  const element = make('zq-test-pair', 'label="Town"');
  // Without an implementation a method call does nothing and returns undefined. It is not kept for
  // later either, as the single render below would otherwise be preceded by more.
  element.refresh();
  expect(element.describe('The')).toBeUndefined();
  expect(updateDOM).not.toHaveBeenCalled();
  await whenReady();
  expect(createDOM).toHaveBeenCalledBefore(updateDOM);
  expect(element.describe('The')).toBe('The Town');

  const context = contextOf(element);
  // Appending an attached element disconnects it and connects it again. The implementation must
  // survive that, with its DOM built only once.
  document.body.append(element);
  await whenReady();
  expect(contextOf(element)).toBe(context);
  expect(createDOM).toHaveBeenCalledOnce();
  element.refresh();
  // One call is the first render and the other is refresh(), so moving the element has caused
  // none.
  expect(updateDOM).toHaveBeenCalledTimes(2);
});

it('tells its implementation when the element comes and goes', async () => {
  const element = make('zq-test-pair');
  // Leaves and returns before the implementation exists. Only the final state counts: one
  // connected call after the first render, and no disconnected.
  element.remove();
  document.body.append(element);
  await whenReady();
  expect(connected).toHaveBeenCalledOnce();
  expect(connected).toHaveBeenCalledAfter(updateDOM);
  expect(disconnected).not.toHaveBeenCalled();

  element.remove();
  expect(disconnected).toHaveBeenCalledOnce();
  document.body.append(element);
  await whenReady();
  expect([connected, disconnected].map((hook) => hook.mock.calls.length)).toEqual([2, 1]);
});

it('renders no change before its DOM is built', async () => {
  const element = make('zq-test-pair');
  createDOM.mockImplementationOnce(() => {
    // Changes a property in the middle of building. There is no finished DOM to update yet, so the
    // change is left to the first updateDOM, which stays the only one.
    element.label = 'Town';
    expect(partialRender).not.toHaveBeenCalled();
  });
  await whenReady();
  expect(createDOM).toHaveBeenCalledOnce();
  expect(updateDOM).toHaveBeenCalledOnce();
});

it('offers each change to the implementation before it renders anew', async () => {
  const element = await create('size.width="2"');
  updateDOM.mockClear();
  element.label = 'Street';
  expect(updateDOM).not.toHaveBeenCalled();
  // The mock answers false for this path, so unlike the label before it this change leads to a
  // full render.
  element.setProperty('size.width', 3);
  expect(partialRender.mock.lastCall).toEqual(['size.width', 3]);
  expect(partialRender.mock.contexts.at(-1)).toBeInstanceOf(TestPair);
  expect(updateDOM).toHaveBeenCalledOnce();
});

it('lets the implementation change what the application only reads', async () => {
  const element = await create();
  const changed = vi.fn();
  element.addEventListener('shownChanged', (event) => changed((event as CustomEvent).detail.updatedFrom));
  expect((element as unknown as TestPair).show()).toBe(4);
  // Setting "size.width" to 4 has created the missing parent object.
  expect([element.shown, element.size]).toEqual(['label', { width: 4 }]);
  // The event tells listeners that the change came from within. The same write through the element
  // is refused as read-only.
  expect(changed.mock.calls).toEqual([['internal']]);
  expect(() => element.setProperty('shown', 'edge')).toThrow('Read-only');
});

it('allows slotted children to be moved during a render only, also when it fails', async () => {
  const element = await create();
  let allowed = false;
  updateDOM.mockImplementationOnce(() => {
    allowed = CustomElementUtils.isSlotRelocationAllowed();
    throw new Error('broken render');
  });
  // The error must reach the caller, and the permission must still be withdrawn. Otherwise
  // children could be moved long after the failed render.
  expect(() => element.refresh()).toThrow('broken render');
  expect([allowed, CustomElementUtils.isSlotRelocationAllowed()]).toEqual([true, false]);
});

it('gives ids for inner parts, from the element where it has one', async () => {
  const { unique, uniqueId } = contextOf(await create());
  // Without an id on the element, uniqueId falls back to the generated `unique`.
  expect(uniqueId).toBe(unique);
  expect(contextOf(await create('id="town"')).uniqueId).toBe('town');
});

it('takes defaults from the page before those of the metadata', async () => {
  expect((await create()).edge).toBe('start');
  const item = make('zq-test-item');
  await whenReady();
  expect(item.edge).toBe('top');
});
