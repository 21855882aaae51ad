/*
 * Checks that components follow a Knockout binding that fills them, whether it sits on the
 * component's own tag or among its children, when that binding adds, swaps or takes away nodes
 * after the component exists. The tests build markup from a row of a table or a short string, bind
 * it with the page helper, change observables and read the DOM below the element they get back.
 * Where a component may catch up later they await `whenReady`; where they don't, the result has to
 * be there at once. The composite and the Knockout component registered first serve the table that
 * names their tags.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import 'zqs/zqactioncard';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import { Composite } from 'zqs/zqcomposite';
import 'zqs/zqdialog';
import 'zqs/zqformlayout';
import 'zqs/zqinputtext';
import 'zqs/zqlabel';
import 'zqs/zqlabelvalue';
import 'zqs/zqmenuselectmany';
import 'zqs/zqradioset';
import 'zqs/zqselectcombobox';
import 'zqs/zqtoolbar';
import { bind, whenReady } from '../../test/page';

// The slot sits inside a paragraph and the table looks for its text under `p`, so the case passes
// if the rows land in the view's slot and not beside it.
Composite.register('test-filled', {
  metadata: {},
  view: '<p><zq-bind-slot></zq-bind-slot></p>',
  viewModel: class {},
});

const ROW = '<span data-bind="text: $data"></span>';
const ROWS = `<!-- ko foreach: rows -->${ROW}<!-- /ko -->`;
// Knockout delivers a component in a later task unless its registration says `synchronous`.
ko.components.register('test-rows', { template: ROWS, synchronous: true });

it.each([
  ['zq-button', "text: rows().join('')", '', 'button'],
  ['zq-label', "text: rows().join('')", '', 'label'],
  ['zq-button', "html: '<b>' + rows().join('') + '</b>'", '', 'button b'],
  ['zq-form-layout', 'foreach: rows', ROW, ''],
  ['zq-toolbar', 'template: { foreach: rows }', ROW, ''],
  ['zq-toolbar', "template: 'rows'", '', ''],
  ['zq-form-layout', "component: { name: 'test-rows', params: { rows } }", '', ''],
  ['zq-label-value', "with: rows().join('')", ROW, ''],
  ['test-filled', 'foreach: rows', ROW, 'p'],
  ['zq-menu-select-many', 'foreach: rows', '<!-- ko text: $data --><!-- /ko -->', ''],
  ['zq-radioset', 'foreach: rows', '<zq-option data-bind="text: $data"></zq-option>', ''],
  ['zq-button', 'if: rows().length > 2', `<i data-bind="text: rows().join('')"></i>`, 'button'],
  [
    'zq-select-one',
    'foreach: rows',
    '<zq-option data-bind="text: $data, attr: { value: $data }"></zq-option>',
    'select',
  ],
])('%s shows what a binding on it makes later: %s', async (tag, binding, content, part) => {
  // Two levels of observables let the test change the list in place and later swap the whole view
  // model.
  const rows = ko.observableArray([1, 2]);
  const viewModel = ko.observable({ rows });
  const markup = `<${tag} data-bind="${binding}">${content}</${tag}><template id="rows">${ROWS}</template>`;
  const main = await bind(markup, viewModel);
  // An empty part leaves just the tag and a space, which selects the component itself.
  const getText = () => main.querySelector(`${tag} ${part}`)?.textContent?.trim();
  // From [1, 2] the list becomes [2, 3, 4] in three steps within one turn. The case with `if:
  // rows().length > 2` starts without content and gets it at the first push.
  rows.push(3);
  rows.push(4);
  rows.shift();
  await whenReady();
  expect(getText()).toBe('234');
  // The new view model brings another array, so a binding that still listened to the first one
  // would go on showing 234.
  viewModel({ rows: ko.observableArray([4, 5, 6]) });
  await whenReady();
  expect(getText()).toBe('456');
});

it.each([
  ['zq-dialog', '<b slot="footer">2</b>', '.zq-dialog-footer'],
  ['zq-button', '<b slot="startIcon">2</b>', '.zq-button-icon'],
  ['zq-input-text', '<b slot="end">2</b>', '.zq-text-field-end'],
  ['zq-dialog', '<b slot="header">2</b><p>2</p>', '.zq-dialog-content'],
])('%s has what comes later in its place: %s', async (tag, content, place) => {
  // Starts empty, so the slotted element does not exist yet when the component is created.
  const rows = ko.observableArray<number>();
  const main = await bind(
    `<${tag}>Text<!-- ko if: rows().length -->${content}<!-- /ko --></${tag}>
     <${tag}>Text<!-- ko foreach: rows -->${content}<!-- /ko --></${tag}>`,
    { rows },
  );
  // One entry makes the `if` true and gives the `foreach` one row, so both components get one
  // element, and the check follows without a wait.
  rows.push(1);
  const places = [...main.querySelectorAll(place)];
  expect(places.map((part) => part.querySelector('b')?.textContent)).toEqual(['2', '2']);
});

it.each([
  ['zq-dialog', 'dialog-title="Own"', 'header', '.zq-dialog-title'],
  ['zq-button', 'label="Own" display="icons"', 'startIcon', '.zq-button-text'],
  ['zq-menu-button', 'label="Menu"', 'endIcon', '.zq-menu-button-arrow'],
  ['zq-combobox-one', `options='[{ "value": 1 }]'`, 'end', '.zq-choice-arrow'],
])('%s shows its own while a binding has nothing for it', async (tag, attributes, slot, own) => {
  const isGiven = ko.observable(false);
  const main = await bind(
    `<${tag} ${attributes}><!-- ko if: isGiven --><b slot="${slot}">2</b><!-- /ko --></${tag}>`,
    { isGiven },
  );
  const element = main.firstElementChild!;
  // A closed dialog has no box, so its title would measure zero.
  if (element.matches('zq-dialog')) element.open();
  // The component's own part has to stay in the document, since a null here would throw; a width
  // of one pixel or less counts as hidden.
  const isShown = () => element.querySelector(own)!.getBoundingClientRect().width > 1;
  expect(isShown()).toBe(true);
  isGiven(true);
  await whenReady();
  expect([isShown(), element.querySelector('b')?.textContent]).toEqual([false, '2']);
  isGiven(false);
  await whenReady();
  expect(isShown()).toBe(true);
});

it('keeps markup in the slots that it names', async () => {
  const icon = ko.observable('<b slot="startIcon">1</b>');
  const main = await bind(`<zq-button data-bind="html: icon() + 'Save'"></zq-button>`, { icon });
  const getParts = () =>
    Array.from(main.querySelectorAll('.zq-button-label > *'), (part) => part.textContent);
  expect(getParts()).toEqual(['1', 'Save']);
  icon('<b slot="startIcon">2</b>');
  expect(getParts()).toEqual(['2', 'Save']);
  icon('<b slot="endIcon">3</b>');
  // The new markup names another slot: the first part is emptied, and the 3 stands before the text
  // in the second.
  expect(getParts()).toEqual(['', '3Save']);
});

it('shows elements in markup at once, except where it has bindings, which only the page applies', async () => {
  const markup = ko.observable('<zq-button label="Start"></zq-button>');
  const main = await bind('<zq-action-card data-bind="html: markup"></zq-action-card>', { markup });
  expect(main.textContent).toBe('Start');
  // Brackets in a text stay as they are, and the button beside them still shows its label.
  markup('<p>[[4]] <zq-button label="Stop"></zq-button></p>');
  await whenReady();
  expect(main.textContent).toBe('[[4]] Stop');
  markup('<zq-button label="[[name]]"></zq-button>');
  // The label needs `name`, which the outer view model lacks, so the test binds the button itself
  // with a view model that has it.
  ko.applyBindings({ name: 'Press 4' }, main.querySelector('zq-button')!);
  await whenReady();
  expect(main.textContent).toBe('Press 4');
});

it('hands the values of a form layout down to the fields that a binding makes', async () => {
  const rows = ko.observableArray(['Press 1']);
  const main = await bind(
    `<zq-form-layout label-edge="top" data-bind="foreach: rows">
      <zq-input-text label-hint="Name" value="[[$data]]"></zq-input-text>
    </zq-form-layout>`,
    { rows },
  );
  // This field is made when the layout already exists, yet it must report the same label edge as
  // the first, although neither sets one itself.
  rows.push('Press 2');
  await whenReady();
  const fields = [...main.querySelectorAll('zq-input-text')];
  expect(fields.map(({ value, labelEdge }) => [value, labelEdge])).toEqual([
    ['Press 1', 'provided'],
    ['Press 2', 'provided'],
  ]);
});
