/*
 * Checks the form layout and the pair of label and value as custom elements in pages bound with
 * Knockout, plus two plain functions: one puts spans into cells, the other works out the width of
 * a start label. Many tests bind markup, read the outcome through readForm, which turns pixel
 * positions into rows of label texts, then change observables or the DOM and read again. Such
 * changes reach the page later, so whenReady comes before the next reading. The viewport is set
 * anew before each test, because some tests narrow it and the number of columns depends on it.
 */
import ko from 'knockout';
import { beforeEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqformlayout';
import 'zqs/zqlabelvalue';
import { bind, whenReady } from '../../../test/page';
import { placeCells } from '../layout/cell-places';
import { _computeStartLabelWidth } from '../layout/start-label-width';
import './plain-field';

beforeEach(() => page.viewport(1000, 800));

// Places read row/column+span, counted from 0. A span of 2.7 is cut to 2, and undefined or 0
// counts as 1. In three columns, 2 leaves one column free: without wrapping the following 5
// shrinks to that one, 0/2+1, while with wrapping it is capped at 3 and starts the next row,
// 1/0+3.
it.each([
  [[1, 1, 1, 1], 3, false, '0/0+1 0/1+1 0/2+1 1/0+1'],
  [[1, 2.7, 1], 3, false, '0/0+1 0/1+2 1/0+1'],
  [[2, 5, undefined], 3, false, '0/0+2 0/2+1 1/0+1'],
  [[2, 5, 0], 3, true, '0/0+2 1/0+3 2/0+1'],
  [[3, 1], 1, true, '0/0+1 1/0+1'],
])('places fields that span %j of %i columns, wrapping: %s', (spans, columns, isWrapping, places) => {
  const describe = ({ row, column, span }: ReturnType<typeof placeCells>[0]) => `${row}/${column}+${span}`;
  expect(placeCells(spans, columns, isWrapping).map(describe).join(' ')).toBe(places);
});

// Only a percentage depends on how wide the field is: over two columns it is halved, less a small
// correction, since the field itself is about twice as wide. Other widths pass through as they
// are.
it.each([
  ['33%', 1, '33%'],
  ['33%', 2, 'calc(33% / 2 - 1rem * 1 * 0.165)'],
  ['8rem', 2, '8rem'],
  ['max-content', 2, 'max-content'],
])('makes a start label of %s in %i columns %s wide', (width, colspan, result) => {
  expect(_computeStartLabelWidth(width, colspan)).toBe(result);
});

/** What stands where, row by row, as a reader sees it. */
function readForm(): string[] {
  const rows = new Map<number, string[]>();
  for (const field of document.querySelectorAll<HTMLElement>('.zq-form > zq-plain-field')) {
    // A field that is not shown has an all-zero box and would make a row of its own.
    if (!field.checkVisibility()) continue;
    const { top } = field.getBoundingClientRect();
    // Searches the whole document, because a label may stand beside the field or, with the edge
    // 'inside', within it. labelledBy can list several ids; the first label found counts, and '-'
    // marks a field without one.
    const [label] = [...document.querySelectorAll('zq-label')].filter(({ id }) =>
      (field as HTMLElementTagNameMap['zq-plain-field']).labelledBy?.split(' ').includes(id),
    );
    rows.set(top, [...(rows.get(top) ?? []), label?.textContent?.trim() ?? '-']);
  }
  return [...rows.values()].map((row) => row.join(' | '));
}

it('keeps fields, labels and columns right while bindings change what is there', async () => {
  const hasShift = ko.observable(false);
  const people = ko.observableArray(['Ann', 'Bob']);
  const edge = ko.observable('top');
  const hint = ko.observable('Line');
  await bind(
    `<zq-form-layout max-columns="2" label-edge="[[edge]]">
       <zq-plain-field label-hint="[[hint]]"></zq-plain-field>
       <zq-bind-if test="[[hasShift]]"><zq-plain-field label-hint="Shift"></zq-plain-field></zq-bind-if>
       <zq-bind-for-each data="[[people]]"><template data-zq-as="person">
         <zq-plain-field label-hint="[[person.data]]"></zq-plain-field>
       </template></zq-bind-for-each>
       <zq-plain-field label-hint="End" colspan="2"></zq-plain-field>
     </zq-form-layout>`,
    { hasShift, people, edge, hint },
  );
  // End asks for two columns but shrinks to the one that Bob leaves free.
  expect(readForm()).toEqual(['Line | Ann', 'Bob | End']);
  const input = document.querySelector('input')!;
  input.focus();
  // Changed together before any wait, so the layout has to cope with an insertion, a new order, an
  // addition and a new text at once. People then run Bob, Ann, Eve.
  hasShift(true);
  people.reverse();
  people.push('Eve');
  hint('Place');
  await whenReady();
  expect(readForm()).toEqual(['Place | Shift', 'Bob | Ann', 'Eve | End']);
  expect(document.activeElement).toBe(input);

  hasShift(false);
  people.shift();
  edge('inside');
  await whenReady();
  expect(readForm()).toEqual(['Place | Ann', 'Eve | End']);
  expect(document.querySelectorAll('.zq-form > zq-label')).toHaveLength(0);
  edge('start');
  people([]);
  await page.viewport(400, 800);
  await whenReady();
  expect(readForm()).toEqual(['Place', 'End']);
  expect(document.querySelectorAll('.zq-form > zq-label')).toHaveLength(2);
});

it('puts the label of a value where those of the fields are', async () => {
  const edge = ko.observable<string>('start');
  const width = ko.observable('25%');
  const main = await bind(
    `<zq-form-layout label-edge="[[edge]]" label-width="[[width]]">
       <zq-label-value label-edge="inherit"><b slot="label">Shift</b><i slot="value">Late</i>
         <zq-plain-field label-hint="Line"></zq-plain-field></zq-label-value>
     </zq-form-layout>
     <zq-label-value id="alone"><b slot="label">Shift</b></zq-label-value>`,
    { edge, width },
  );
  const [pair, alone] = main.querySelectorAll('zq-label-value');
  const getWidth = (element: Element) =>
    element.querySelector<HTMLElement>('.zq-label-value-label')?.style.width;
  // The pair inherits the form's 25%, while the one outside the form gives its label the full
  // width.
  expect([getWidth(pair), getWidth(alone), main.querySelector('zq-plain-field')?.labelEdge]).toEqual([
    '25%',
    '100%',
    'provided',
  ]);
  expect(pair.classList).toContain('zq-formlayout-labels-inline');
  width('8rem');
  await whenReady();
  expect(getWidth(pair)).toBe('8rem');
  edge('inside');
  await whenReady();
  expect([getWidth(pair), main.querySelector('zq-plain-field')?.labelEdge]).toEqual(['100%', 'inside']);
  expect(pair.className).toMatch(/zq-form-control-label-inside/);
});

it('keeps what comes and goes beside a label in its place', async () => {
  const isLate = ko.observable(false);
  const main = await bind(
    `<zq-label-value><b slot="label">Shift</b>Press 4<zq-bind-if test="[[isLate]]"><i>, late</i></zq-bind-if></zq-label-value>`,
    { isLate },
  );
  const getValue = () => main.querySelector('.zq-label-value-value')?.textContent;
  isLate(true);
  await whenReady();
  // Both the plain text and what the binding inserts later have to stand in the value part, in
  // this order.
  expect(getValue()).toBe('Press 4, late');
  isLate(false);
  await whenReady();
  expect(getValue()).toBe('Press 4');
});

it('follows a field that takes other columns, and forms inside that take several', async () => {
  const span = ko.observable(1);
  const isReadOnly = ko.observable(false);
  const main = await bind(
    `<zq-form-layout max-columns="2" label-edge="top" readonly="[[isReadOnly]]" user-assistance-density="compact">
       <zq-plain-field label-hint="Line" colspan="[[span]]"></zq-plain-field>
       <zq-plain-field label-hint="Shift"></zq-plain-field>
       <zq-form-layout colspan="2"><zq-plain-field label-hint="Part"></zq-plain-field></zq-form-layout>
     </zq-form-layout>`,
    { span, isReadOnly },
  );
  expect(readForm()).toEqual(['Line | Shift', 'Part']);
  const [outer, inner] = main.querySelectorAll('zq-form-layout');
  expect(inner.clientWidth).toBe(outer.clientWidth);
  span(2);
  isReadOnly(true);
  await whenReady();
  expect(readForm()).toEqual(['Line', 'Shift', 'Part']);
  // The inner form sets none of these, so its field shows what came through it from the outer one;
  // 'top' arrives as 'provided'.
  const { readonly, userAssistanceDensity, labelEdge } = inner.querySelector('zq-plain-field')!;
  expect([readonly, userAssistanceDensity, labelEdge]).toEqual([true, 'compact', 'provided']);
});

it('lets a form be edited that says nothing of that, once the one around it has loaded', async () => {
  const isLoading = ko.observable(true);
  const main = document.createElement('main');
  main.innerHTML = `<zq-form-layout readonly="[[isLoading]]">
      <zq-form-layout readonly="[[record.isLocked]]"><zq-plain-field></zq-plain-field></zq-form-layout>
    </zq-form-layout>`;
  // Pages may bind what they show only afterwards.
  ko.applyBindings({ isLoading, record: {} }, main);
  document.body.append(main);
  await whenReady();
  // record.isLocked is undefined, so the inner form follows the outer one. If it kept the true it
  // got during loading as its own, the field would stay read-only from here on.
  isLoading(false);
  await whenReady();
  expect(main.querySelector('zq-plain-field')!.readonly).toBeFalsy();
});

it.each(['top', 'start'])('puts a label of the page where those of the fields are: %s', async (edge) => {
  const main = await bind(
    `<zq-form-layout columns="2" label-edge="${edge}">
       <zq-plain-field label-hint="Line"></zq-plain-field>
       <zq-label for="kind">Kind</zq-label><zq-plain-field id="kind"></zq-plain-field>
       <zq-plain-field label-hint="Part"></zq-plain-field>
     </zq-form-layout>`,
  );
  expect(readForm()).toEqual(['Line | Kind', 'Part']);
  const [first, second] = [...main.querySelectorAll('.zq-form > zq-label')].map((label) => {
    // Measures how far the field lies from its label, and both widths. Distances are used instead
    // of positions because the pairs stand in different columns; rounding evens out fractions of a
    // pixel.
    const [from, to] = [label, label.nextElementSibling!].map((element) => element.getBoundingClientRect());
    return [to.left - from.left, to.top - from.top, from.width, to.width].map(Math.round);
  });
  expect(second).toEqual(first);
});

it('leaves no gap and no label for a field that the page hides', async () => {
  const main = await bind(
    `<zq-form-layout columns="2" label-edge="top">
       <input type="hidden">
       <zq-plain-field label-hint="Line" hidden></zq-plain-field>
       <zq-plain-field label-hint="Shift"></zq-plain-field>
       <zq-plain-field label-hint="Part"></zq-plain-field>
     </zq-form-layout>`,
  );
  const [line, shift] = main.querySelectorAll('zq-plain-field');
  const read = async () => {
    await whenReady();
    return [
      [...main.querySelectorAll('zq-label')].map(({ textContent }) => textContent).join(),
      ...readForm(),
    ];
  };
  expect(await read()).toEqual(['Shift,Part', 'Shift | Part']);
  // Shows one field through its property and hides the other through its style, with no binding
  // involved, so the layout has to notice both by itself.
  line.hidden = false;
  shift.style.display = 'none';
  expect(await read()).toEqual(['Line,Part', 'Line | Part']);
});

it('makes the label of a wide value as wide as the others where there is one column', async () => {
  await page.viewport(400, 800);
  const main = await bind(
    `<zq-form-layout max-columns="2" label-edge="start">
       <zq-label-value><b slot="label">Line</b></zq-label-value>
       <zq-label-value colspan="2"><b slot="label">Total</b></zq-label-value>
     </zq-form-layout>`,
  );
  // Only one column fits into 400 pixels, so a colspan of 2 is worth 1. Were the label still
  // reckoned for two, a width in percent would come out at about half, as in the calc case above.
  const [one, wide] = [...main.querySelectorAll('.zq-label-value-label')].map((label) => label.clientWidth);
  expect(wide).toBe(one);
});

it.each(['top', 'start'])('keeps values in line with the fields beside them: %s', async (edge) => {
  const main = await bind(
    `<zq-form-layout columns="2" label-edge="${edge}">
       <zq-plain-field label-hint="${'What happened before the press stood still '.repeat(9)}"></zq-plain-field>
       <zq-label-value><b slot="label">Line</b><zq-plain-field></zq-plain-field></zq-label-value>
     </zq-form-layout>`,
  );
  const [first, second] = [...main.querySelectorAll('input')]
    .map((input) => input.getBoundingClientRect())
    .map(({ top, width }) => [top, width].map(Math.round));
  expect(second).toEqual(first);
});

it.each(['top', 'start', 'inside'])(
  'cuts a long label of a value as it does those of fields: %s',
  async (edge) => {
    const label = (text: string) =>
      `<zq-label-value><zq-label slot="label">${text}</zq-label>4</zq-label-value>`;
    const main = await bind(
      `<zq-form-layout columns="2" label-edge="${edge}" label-wrapping="truncate">
       ${label('What happened before the press stood still '.repeat(9))}${label('Line')}
     </zq-form-layout>`,
    );
    // A cut label keeps to one line, so nine sentences are as tall as one word.
    const [long, short] = [...main.querySelectorAll('label')].map(({ offsetHeight }) => offsetHeight);
    expect(long).toBe(short);
  },
);

it('takes in what the page adds to it, and what was added while it was away', async () => {
  const main = await bind('<zq-form-layout label-edge="top"></zq-form-layout>');
  const layout = main.querySelector('zq-form-layout')!;
  const add = (hint: string) => {
    const field = document.createElement('zq-plain-field');
    // This element is made after bind has run, and the attribute marks that no bindings will reach
    // it.
    field.dataset.zqBindingProvider = 'none';
    field.labelHint = hint;
    field.labelEdge = 'provided';
    layout.append(field);
  };
  add('First');
  await whenReady();
  layout.remove();
  // Added while the layout is out of the document; on its return it has to find this field and
  // still hold the first, each once.
  add('Second');
  main.append(layout);
  await whenReady();
  expect(readForm()).toEqual(['First', 'Second']);
});

it('shows what the page fills it with anew, each time', async () => {
  const main = await bind(
    '<zq-form-layout label-edge="top"><zq-plain-field label-hint="Line"></zq-plain-field></zq-form-layout>',
  );
  const layout = main.querySelector('zq-form-layout')!;
  const fill = async (hint: string) => {
    // Replaces all content of the layout, including the label it made for the field before.
    layout.innerHTML = `<zq-plain-field data-zq-binding-provider="none" label-edge="provided" label-hint="${hint}"></zq-plain-field>`;
    await whenReady();
  };
  await fill('Shift');
  expect(readForm()).toEqual(['Shift']);
  // Leaves the layout empty for a while, so that the next filling starts from nothing instead of
  // from an old field.
  layout.replaceChildren();
  await whenReady();
  await fill('Part');
  expect(readForm()).toEqual(['Part']);
});
