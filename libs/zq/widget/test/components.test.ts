/*
 * Exercises the static helpers of `Components`, which reach a component from its element, walk the
 * components of a subtree and lead from a node back to the component around it. Three small
 * widgets, registered when the module loads, are the subjects, and tests create them through the
 * jQuery plugin functions that registration adds. One has an option and a method to reach, one
 * takes a second place on the same element, and one wraps its element in a root of its own. The
 * later tests also go through Knockout bindings and a composite element, with their markup in
 * document.body.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import { __registerWidget, BaseComponent, type ComponentOptions, Components } from 'zqs/zqcomponentcore';
import { Composite } from 'zqs/zqcomposite';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { whenReady } from '../../test/page';

interface BoxOptions extends ComponentOptions {
  label?: string;
}

class Box extends BaseComponent {
  declare options: BoxOptions;

  /**
   * An absent label joins as an empty string, so the result then begins with a space. With the
   * label "tin", the words "of" and "tea" give "tin of tea".
   */
  join(...words: string[]) {
    return [this.options.label, ...words].join(' ');
  }
}
class Lid extends BaseComponent {}

/** Puts a root of its own around its element, and takes it away at the end. */
class Framed extends BaseComponent {
  override _ComponentCreate() {
    super._ComponentCreate();
    // The wrapper becomes the parent that widget() returns, so widget() gives the component's root
    // only after this line.
    this.element.wrap('<div class="zq-component">');
  }

  override widget() {
    return this.element.parent();
  }

  override _destroy() {
    super._destroy();
    // widget() is evaluated as an argument, while the wrapper is still the parent. Once unwrapped,
    // parent() would answer with another element.
    DomUtils.unwrap(this.element, this.widget());
  }
}

__registerWidget('zq.zqTestBox', BaseComponent, Box);
__registerWidget('zq.zqTestLid', BaseComponent, Lid);
__registerWidget('zq.zqTestFramed', BaseComponent, Framed);

type Plugins = { zqTestBox(...args: unknown[]): unknown; zqTestLid(...args: unknown[]): unknown };

/**
 * Returns the bare DOM element, since the helpers under test are mostly given elements and not
 * jQuery objects.
 */
function createBox(element: JQuery, label = 'box'): HTMLElement {
  (element as unknown as Plugins).zqTestBox({ label });
  return element[0];
}

it('hands out the function of a widget on an element, the first one when none is named', () => {
  const element = createBox($('<div>'));
  const plugins = $(element) as unknown as Plugins;
  plugins.zqTestLid();
  // The function that is handed out works like the plugin already bound to the element, so
  // "instance" yields the component object. Box was created first and is therefore the one found
  // without a name.
  expect(Components.__GetWidgetConstructor(element)!('instance')).toBeInstanceOf(Box);
  expect(Components.__GetWidgetConstructor(element, 'zqTestLid')!('instance')).toBeInstanceOf(Lid);
  plugins.zqTestLid('destroy');
  expect(Components.__GetWidgetConstructor(element, 'zqTestLid')).toBeNull();
  expect(Components.isComponentInitialized(element, 'zqTestLid')).toBe(false);
  expect(Components.isComponentInitialized($(element), 'zqTestBox')).toBe(true);
  plugins.zqTestBox('destroy');
  expect(Components.__GetWidgetConstructor(element)).toBeNull();
  // Destroying both widgets must also clear their entries in the element's jQuery data, or a later
  // lookup would find an ended component.
  expect($(element).data()).toEqual({});
});

it('reaches the options and methods of a component, and fails for anything else', () => {
  const element = createBox($('<div>'));
  Components.setComponentOption(element, 'label', 'tin');
  expect(Components.getComponentOption(element, 'label')).toBe('tin');
  expect(Components.callComponentMethod(element, 'join', 'of', 'tea')).toBe('tin of tea');

  const plain = $('<p id="plain">')[0];
  // All three take an element and a name first, so one call fits them. The message identifies the
  // element by its tag and id.
  for (const reach of [
    Components.getComponentOption,
    Components.setComponentOption,
    Components.callComponentMethod,
  ]) {
    expect(() => reach(plain, 'label', '')).toThrow("<p id='plain'> is not a component.");
  }
});

describe('subtree notifications', () => {
  it.each([
    ['subtreeHidden', '_NotifyHidden'],
    ['subtreeShown', '_NotifyShown'],
    ['subtreeAttached', '_NotifyAttached'],
    ['subtreeDetached', '_NotifyDetached'],
  ] as const)('%s reaches every component of the subtree in document order', (notify, hook) => {
    const told: unknown[] = [];
    // A plain function and not an arrow, because `this` has to be the notified component. Each
    // call adds two entries: the label, and whether slotted children may be moved at that moment.
    vi.spyOn(BaseComponent.prototype, hook).mockImplementation(function (this: Box) {
      told.push(this.options.label, CustomElementUtils.isSlotRelocationAllowed());
    });
    const page = $('<section><div><i></i></div><b></b></section><section></section>');
    // Created in the order last, root, inner, so that the expected list can only come from
    // document order. The second section is a sibling in the same jQuery set, and its label
    // "outside" must not appear: the walk covers the first element of the set.
    createBox(page.find('b'), 'last');
    createBox(page.eq(0), 'root');
    createBox(page.find('i'), 'inner');
    createBox(page.eq(1), 'outside');
    Components[notify](page);
    // A text node holds no components, so this call must neither throw nor add to the list.
    Components[notify](document.createTextNode('text'));
    expect(told).toEqual(['root', true, 'inner', true, 'last', true]);
    expect(CustomElementUtils.isSlotRelocationAllowed()).toBe(false);
  });
});

it('passes over a component that another one has ended meanwhile', () => {
  const page = $('<div><i></i></div>');
  const told: unknown[] = [];
  createBox(page);
  createBox(page.find('i'));
  Components._applyToComponents(page[0], ({ element }) => {
    told.push(element[0]);
    // Ends the inner component during the outer one's turn. The walk must notice this when it gets
    // to the inner element, or the list would hold two entries.
    (page.find('i') as unknown as Plugins).zqTestBox('destroy');
  });
  expect(told).toEqual([page[0]]);
});

it('leaves nothing behind when the binding library removes a component with its root', () => {
  document.body.innerHTML = `<main><input data-bind="zqComponent: {component: 'zqTestFramed'}"></main>`;
  const main = document.querySelector('main')!;
  ko.applyBindings({}, main);
  // The first child is by now the div that Framed put around the input, so the removal starts at
  // the component's root and not at its element.
  ko.removeNode(main.firstElementChild!);
  expect(main.innerHTML).toBe('');
});

describe('the component of a node', () => {
  const find = Components.getComponentElementByNode;

  it('is the nearest one around it that is not internal to another', () => {
    const page = $('<div><p data-zq-internal><i>text</i></p></div>').appendTo(document.body);
    createBox(page);
    createBox(page.find('p'));
    // The paragraph is a component too and lies nearer to the text, but its data-zq-internal
    // attribute makes the search go on to the div.
    expect(find(page.find('i')[0].firstChild!)).toBe(page[0]);
    expect(find(document.body)).toBeNull();
  });

  it('is found from the root that it has put around its element', () => {
    const root = $('<div><p><input></p></div>');
    (root.find('input') as unknown as { zqTestFramed(): void }).zqTestFramed();
    // The new element is a sibling of the input inside the wrapper. No ancestor of it is a
    // component's element, so the answer has to come by way of the root.
    root.find('.zq-component').append('<b>');
    expect(find(root.find('b')[0])).toBe(root.find('input')[0]);
  });

  it('is the composite element, for the components that it is made of', async () => {
    Composite.register('test-chest', {
      metadata: {},
      viewModel: class {},
      view: '<p class="drawer"><zq-bind-slot></zq-bind-slot></p>',
    });
    document.body.innerHTML = '<main><test-chest><i></i></test-chest></main>';
    ko.applyBindings({}, document.querySelector('main') as Element);
    await whenReady();
    const drawer = createBox($('.drawer'));
    expect(find(drawer)).toBe(document.querySelector('test-chest'));
    // With true as the second argument the search stops at the inner component. Without it, the
    // composite element stands for all that its view contains.
    expect(find(drawer, true)).toBe(drawer);
    expect(find(document.querySelector('i')!)).toBe(document.querySelector('test-chest'));
  });
});
