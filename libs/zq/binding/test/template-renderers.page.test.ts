/** Stand-ins for the components that take templates are registered here, which changes the page for good. */
import ko from 'knockout';
import { afterEach, expect, it } from 'vitest';
import { bindWithPlace } from 'zqs/zqbindfloating';
import 'zqs/zqbindings';
import { __registerWidget, BaseComponent } from 'zqs/zqcomponentcore';
import $ from 'zqs/zqjquery';

/**
 * The renderers return `null` instead of nodes, because they put the content into the page
 * themselves.
 */
type Renderer = (context: object) => null;

// The `zqComponent` binding creates widgets by name. These add nothing to the base component, so
// the tests can read the options just as the binding prepared them.
for (const name of ['zqCombobox', 'zqListView', 'zqDataGrid', 'zqDiagram', 'zqThematicMap']) {
  __registerWidget(`zq.${name}`, BaseComponent, {});
}

// Leftovers would disturb the next test, which looks up `b` and the id `item` in the whole
// document.
afterEach(() => document.body.replaceChildren());

/** The options that a component gets from its binding. */
function bind(component: string, options: object, viewModel: object = {}) {
  const element = $('<p data-bind="zqComponent: options"></p>').appendTo('body');
  ko.applyBindings({ ...viewModel, options: { component, ...options } }, element[0]);
  // The widget instance is stored in the element's jQuery data under its namespace and name, and
  // its options include what the binding added.
  return element.data(`zq-${component}`).options;
}

function addTemplate(content: string): void {
  document.body.innerHTML = `<template id="item">${content}</template>`;
}

function createCell(): HTMLElement {
  return $('<div></div>').appendTo('body')[0];
}

it('leaves options without a template as they are', () => {
  expect(bind('zqCombobox', { optionTemplate: null })).not.toHaveProperty('optionRenderer');
  expect(bind('zqListView', { item: { focusable: true } }).item).toEqual({ focusable: true });
  const areaLayers = [{}, { areaDataLayer: { data: [] } }, { areaDataLayer: { template: 'item' } }];
  bind('zqThematicMap', { areaLayers });
  // The renderer is added to the very objects that were passed in, and only to the layer that
  // names a template.
  expect(areaLayers).toEqual([
    {},
    { areaDataLayer: { data: [] } },
    { areaDataLayer: { template: 'item', _templateRenderer: expect.any(Function) } },
  ]);
});

it('renders items with live bindings, which end when the component removes the item', () => {
  addTemplate('<b data-bind="text: name + $itemContext.index + $parent.unit()"></b>');
  const unit = ko.observable('kg');
  const { item } = bind('zqListView', { item: { template: 'item' } }, { unit });
  const parentElement = createCell();
  // Counted before rendering, so the last check shows that removal gives back exactly what the
  // item took.
  const before = unit.getSubscriptionsCount();
  expect((item.renderer as Renderer)({ parentElement, data: { name: 'a' }, index: 1 })).toBeNull();
  // The rendered item takes the place of the element that was handed over, rather than going
  // inside it.
  expect(parentElement.isConnected).toBe(false);
  expect($('b').text()).toBe('a1kg');
  unit('g');
  expect($('b').text()).toBe('a1g');
  $('b').remove();
  expect(unit.getSubscriptionsCount()).toBe(before);
});

it('ends with an item what floats elsewhere for it', () => {
  addTemplate('<b><i></i></b>');
  const unit = ko.observable('kg');
  const { item } = bind('zqListView', { item: { template: 'item' } });
  (item.renderer as Renderer)({ parentElement: createCell(), data: {} });
  const [floating] = $('<p data-bind="text: unit"></p>');
  ko.applyBindings({ unit }, floating);
  // The floating element lies outside the item and is tied to the `i` within it, so removing the
  // `b` around that has to end its bindings too.
  bindWithPlace(floating, $('i')[0]);
  $('b').remove();
  expect(unit.getSubscriptionsCount()).toBe(0);
});

it('renders the cells of a grid from copies of one template, and releases a cell as a whole', () => {
  addTemplate('<!-- ko text: $keys.row + unit() --><!-- /ko --><i></i><b data-bind="text: $cell"></b>');
  const unit = ko.observable('kg');
  const { cell } = bind('zqDataGrid', { cell: { template: 'item' } });
  const cells = [1, 2].map((row) => {
    const parentElement = createCell();
    cell.renderer({ parentElement, data: { unit }, keys: { row }, cell: 'x' });
    return parentElement;
  });
  // The page no longer has the template, yet the third cell must still render from what the
  // renderer kept.
  document.getElementById('item')?.remove();
  cell.renderer({ parentElement: createCell(), data: { unit }, keys: { row: 3 }, cell: 'x' });
  expect(cells.map((element) => element.textContent)).toEqual(['1kgx', '2kgx']);
  // Each cell reads `unit` once, inside the comment binding, which makes three subscriptions.
  expect(unit.getSubscriptionsCount()).toBe(3);
  // jQuery's own cleanup visits elements and not comment nodes, so this shows that the comment
  // binding of the cell is released as well.
  $(cells[0]).empty();
  expect(unit.getSubscriptionsCount()).toBe(2);
});

it('names the grid template that the page lacks', () => {
  const { header } = bind('zqDataGrid', { header: { row: { template: 'absent' } } });
  // The missing template is reported on rendering; creating the component with it succeeds.
  expect(() => header.row.renderer({ parentElement: createCell(), data: {} })).toThrow('absent');
});

it('fills what a visualization hands over, and releases drawings too', () => {
  addTemplate('<svg><text data-bind="text: name"></text></svg>');
  const name = ko.observable('node');
  const { _templateFunction: render } = bind('zqDiagram', { template: 'item' });
  const parentElement = createCell();
  // Unlike a list item, the content goes inside the element that was handed over.
  expect(render({ parentElement, data: { name } })).toBeNull();
  expect(parentElement.textContent).toBe('node');
  $(parentElement).empty();
  expect(name.getSubscriptionsCount()).toBe(0);
});
