import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Context } from 'zqs/zqcontext';
import { BaseCustomElementBridge, type PropertyChangeDetail } from 'zqs/zqcustomelement';
import { getElementProperties, isElementRegistered } from 'zqs/zqcustomelement-registry';
import { Logger } from 'zqs/zqlogger';
import { catchPageError } from './page-errors';
import { getTestBridge, registerTestElement, type TestElement } from './test-element';

const page = Context.getPageContext().getBusyContext();

registerTestElement('zq-bridge-test', {
  properties: {
    size: { type: 'number', value: 1 },
    open: { type: 'boolean' },
    names: { type: 'Array<string>' },
    data: { type: 'object' },
    mode: { type: 'string', enumValues: ['on', 'off'] },
    either: { type: 'string|number' },
    state: { type: 'string', readOnly: true, properties: { part: { type: 'string' } } },
    texts: {
      type: 'object',
      properties: { ok: { type: 'string', value: 'OK' }, no: { value: 'No' }, fixed: { readOnly: true } },
    },
  },
  events: { zqAction: {} },
});

/** The part of the page that the tests use, where nothing binds the elements. */
let region: HTMLElement;

beforeEach(() => {
  region = document.createElement('div');
  region.setAttribute('data-zq-binding-provider', 'none');
  document.body.append(region);
});

function place(attributes = ''): TestElement {
  region.innerHTML = `<zq-bridge-test ${attributes}></zq-bridge-test>`;
  return region.firstElementChild as TestElement;
}

async function placeComplete(attributes?: string): Promise<TestElement> {
  const element = place(attributes);
  await page.whenReady();
  return element;
}

function listen(element: Element, type: string): PropertyChangeDetail[] {
  const details: PropertyChangeDetail[] = [];
  element.addEventListener(type, (event) => details.push((event as CustomEvent).detail));
  return details;
}

describe('a property', () => {
  it('is read from its attribute, unless that holds an expression or the property is read-only', async () => {
    const element = await placeComplete(
      'size="5" open names=\'["a"]\' mode="[[mode]]" either="{{either}}" state="lost" texts.ok="Yes" texts.fixed="x"',
    );
    const { size, open, names, mode, either, state, texts } = element;
    expect([size, open, names, mode, either, state]).toEqual([
      5,
      true,
      ['a'],
      undefined,
      undefined,
      undefined,
    ]);
    expect(texts).toEqual({ ok: 'Yes', no: 'No' });
  });

  it.each([
    ['size', 15, 15],
    ['open', 'false', true],
    ['open', '', false],
    ['names', ['a'], ['a']],
    ['data', ['a'], ['a']],
    ['either', true, true],
    ['size', null, null],
    ['size', undefined, 1],
    ['onZqAction', null, null],
  ])('%s accepts %j and is then %j', async (name, value, result) => {
    const element = await placeComplete();
    element[name] = value;
    expect(element[name]).toEqual(result);
  });

  it.each([
    ['size', '15', "Invalid type 'string' found for property 'size'. Expected value of type 'number'."],
    ['size', Number.NaN, "Invalid type 'number' found for property 'size'"],
    [
      'names',
      {},
      "Invalid type 'object' found for property 'names'. Expected value of type 'Array<string>'.",
    ],
    [
      'mode',
      'auto',
      "Invalid value 'auto' found for property 'mode'.Expected one of the following 'on,off'.",
    ],
    ['state', 'new', "Read-only property 'state' cannot be set."],
    ['state.part', 'new', "Read-only property 'state.part' cannot be set."],
    ['onZqAction', 'save()', "Expected value of type 'function'."],
  ])('%s refuses %j', async (name, value, message) => {
    const element = await placeComplete('id="e"');
    const before = element.getProperty(name);
    expect(() => element.setProperty(name, value)).toThrow(message);
    expect(element.getProperty(name)).toBe(before);
  });

  it('follows its attribute, and falls back to its default with it', async () => {
    const element = await placeComplete('size="5"');
    element.setAttribute('size', '6');
    expect(element.size).toBe(6);
    element.size = 7;
    element.setAttribute('size', '6');
    expect(element.size).toBe(6);
    element.removeAttribute('size');
    expect(element.size).toBe(1);
    // Text from users or servers is never taken for an expression, whatever brackets it holds.
    element.setAttribute('either', '[[alert(1)]]');
    expect(element.either).toBe('[[alert(1)]]');
  });

  it('falls back to its default when a virtual-DOM tree takes its value away', async () => {
    region.setAttribute('data-zq-binding-provider', 'vdom');
    const element = await placeComplete('size="5" mode="on" either="x"');
    // The library can only say so by an empty text.
    element.setProperties({ size: '', mode: '', either: '' });
    expect([element.size, element.mode, element.either]).toEqual([1, undefined, '']);
  });

  it('that is not declared is logged and left out', async () => {
    const warn = vi.fn();
    const element = await placeComplete();
    Logger.option('writer', { warn });
    Logger.option('level', Logger.LEVEL_WARN);
    element.setProperties({ size: 3, weight: 4 });
    expect(warn).toHaveBeenCalledWith(
      "<zq-bridge-test class='zq-complete'>: Ignoring property set for undefined property 'weight'.",
    );
    expect([element.size, 'weight' in element]).toEqual([3, false]);
  });

  it('keeps its default apart from those of other elements', async () => {
    const element = await placeComplete();
    expect(element.texts).toBe(element.texts);
    element.setProperty('texts.ok', 'Yes');
    expect(element.texts).toEqual({ ok: 'Yes', no: 'No' });
    element.setProperty('texts.ok', undefined);
    expect(element.texts).toEqual({ ok: 'OK', no: 'No' });
    element.texts = { ok: 'Yes' };
    element.texts = undefined;
    expect(element.texts).toEqual({ ok: 'OK', no: 'No' });
    expect((await placeComplete()).texts).toEqual({ ok: 'OK', no: 'No' });
  });
});

it('refuses an attribute that sets part of what another one sets', async () => {
  const error = await catchPageError('error', () => place('id="e" texts=\'{"no": "Nein"}\' texts.ok="Ja"'));
  expect(error).toMatchObject({
    name: 'TorvikElementError',
    message: "zq-bridge-test with id 'e': Cannot set overlapping attributes 'texts.ok' and 'texts'.",
  });
  expect(region.firstElementChild?.className).toBe('zq-incomplete');
});

it.each(['a.__proto__', 'a.constructor', 'a.constructor.prototype'])('stores no value below %s', (path) => {
  BaseCustomElementBridge.__SetProperty((name) => name, { a: {} }, `${path}.shared`, 1);
  expect({}).not.toHaveProperty('shared');
  expect(Object).not.toHaveProperty('shared');
});

describe('a property change', () => {
  it('is announced with the old value and with who made it', async () => {
    const element = await placeComplete();
    const details = listen(element, 'sizeChanged');
    element.size = 2;
    element.size = 2;
    getTestBridge(element).properties.size = 3;
    element.size = undefined;
    expect(details).toEqual([
      { value: 2, previousValue: 1, updatedFrom: 'external' },
      { value: 3, previousValue: 2, updatedFrom: 'internal' },
      { value: undefined, previousValue: 3, updatedFrom: 'external' },
    ]);
  });

  it('of a sub-property is announced once, also when its record is made on the way', async () => {
    const element = await placeComplete();
    const details = listen(element, 'textsChanged');
    element.setProperty('texts.ok', 'Yes');
    expect(details).toEqual([
      {
        subproperty: { path: 'texts.ok', value: 'Yes' },
        value: { ok: 'Yes', no: 'No' },
        previousValue: { ok: 'OK', no: 'No' },
        updatedFrom: 'external',
      },
    ]);
    element.setProperty('texts.ok', 'Yes');
    element.texts = null;
    element.setProperty('texts.no', 'Nein');
    expect(details.slice(1).map(({ value }) => value)).toEqual([null, { no: 'Nein' }]);
  });

  it('is still announced after a failed set of a sub-property', async () => {
    const element = await placeComplete();
    const details = listen(element, 'dataChanged');
    element.texts = Object.freeze({ ok: 'OK' });
    expect(() => element.setProperty('texts.ok', 'Yes')).toThrow(TypeError);
    element.data = {};
    expect(details).toHaveLength(1);
  });

  it('by the application is not announced before the element is complete', async () => {
    const element = place();
    const external = listen(element, 'sizeChanged');
    const internal = listen(element, 'stateChanged');
    element.size = 2;
    getTestBridge(element).properties.state = 'busy';
    await page.whenReady();
    expect(external).toEqual([]);
    expect(internal).toHaveLength(1);
    expect([element.size, element.state]).toEqual([2, 'busy']);
  });

  it('reaches the one listener that the listener property holds at the time', async () => {
    const element = await placeComplete();
    const addEventListener = vi.spyOn(element, 'addEventListener');
    const [first, second] = [vi.fn(), vi.fn()];
    for (const listener of [first, second, null]) {
      element.onSizeChanged = listener;
      element.size = (element.size as number) + 1;
    }
    expect([first, second].map((listener) => listener.mock.calls.length)).toEqual([1, 1]);
    expect(addEventListener).toHaveBeenCalledOnce();
  });
});

describe('property sets that come too early', () => {
  it('are applied in their order once the element is created', async () => {
    const element = document.createElement('zq-bridge-test') as TestElement;
    element.size = 2;
    element.setProperty('texts.ok', 'Yes');
    element.size = 3;
    expect(element.size).toBe(1);
    region.append(element);
    await page.whenReady();
    expect([element.size, element.texts]).toEqual([3, { ok: 'Yes', no: 'No' }]);
  });

  it('do not undo what is set after them', async () => {
    const element = document.createElement('zq-bridge-test') as TestElement;
    element.size = 2;
    region.append(element);
    element.size = 3;
    await page.whenReady();
    expect(element.size).toBe(3);
  });

  it('are applied even if they come before the module of the element', async () => {
    const element = document.createElement('zq-bridge-late') as TestElement;
    element.size = 2;
    region.append(element);
    registerTestElement('zq-bridge-late', { properties: { size: { type: 'number' } } });
    await page.whenReady();
    element.size = (element.size as number) + 1;
    expect(getTestBridge(element).properties.size).toBe(3);
  });

  it('are applied too when they come while the element is out of the page', async () => {
    const element = await placeComplete();
    element.remove();
    element.size = 2;
    region.append(element);
    await page.whenReady();
    expect(element.size).toBe(2);
  });

  it('are refused one by one when the element was complete before', async () => {
    const element = await placeComplete();
    element.remove();
    element.mode = 'auto';
    element.size = 2;
    const error = await catchPageError('error', () => region.append(element));
    expect(String(error)).toContain("Invalid value 'auto'");
    await page.whenReady();
    element.size = (element.size as number) + 1;
    expect(element.size).toBe(3);
  });
});

describe('the life of an element', () => {
  it('runs its hooks once for each time it enters and leaves the page', async () => {
    const element = await placeComplete();
    const bridge = getTestBridge(element);
    element.remove();
    region.append(element);
    expect(bridge.log).toEqual(['created', 'detached', 'attached']);
    await page.whenReady();
    expect(bridge.log).toEqual(['created', 'detached', 'attached', 'created']);
  });

  it('leaves the page ready when it ends before the element is finished', async () => {
    const element = place();
    getTestBridge(element).creation = new Promise(() => {});
    element.remove();
    await page.whenReady();
    expect(element.className).toBe('');
  });

  it('begins after the elements that it tracks are finished, even if some leave or come meanwhile', async () => {
    registerTestElement('zq-bridge-group', { extension: { _TRACK_CHILDREN: 'nearestCustomElement' } });
    region.innerHTML = `<zq-bridge-group><not-ours></not-ours>
      <p><zq-bridge-test></zq-bridge-test><zq-bridge-test></zq-bridge-test></p></zq-bridge-group>`;
    const group = document.querySelector('zq-bridge-group') as Element;
    const [staying, leaving] = group.querySelectorAll('zq-bridge-test');
    let finish!: () => void;
    getTestBridge(staying).creation = new Promise((resolve) => (finish = resolve));
    getTestBridge(leaving).creation = new Promise(() => {});
    await new Promise((resolve) => setTimeout(resolve));
    leaving.remove();
    await new Promise((resolve) => setTimeout(resolve));
    expect(getTestBridge(group).log).toEqual([]);
    finish();
    await page.whenReady();
    expect(getTestBridge(group).log).toEqual(['created']);
  });
});

it('is registered under its tag in any letter case', () => {
  expect(['ZQ-BRIDGE-TEST', 'zq-bridge-test', 'zq-other'].map(isElementRegistered)).toEqual([
    true,
    true,
    false,
  ]);
  const properties = getElementProperties(document.createElement('zq-bridge-test'));
  expect(properties?.onZqAction).toEqual({ _derived: true, _eventListener: true });
  expect(getElementProperties(document.body)).toBeUndefined();
});

it('gives children of certain slots busy contexts of their own', async () => {
  registerTestElement('zq-bridge-slots', { slots: { '': { implicitBusyContext: true }, end: {} } });
  region.innerHTML = '<zq-bridge-slots><i></i><b slot="end"></b></zq-bridge-slots>';
  await page.whenReady();
  const children = [...(region.firstElementChild as Element).children];
  expect(children.map((child) => child.hasAttribute('data-zq-context'))).toEqual([true, false]);
});

it('lets style sheets know the browser and the system that the page runs on', () => {
  expect(document.documentElement.className).toMatch(/\bzq-browser-\w+ zq-os-\w+/);
});
