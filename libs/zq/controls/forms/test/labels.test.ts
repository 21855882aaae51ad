/*
 * Checks how labels and fields find, name and let go of each other: labels that a field makes from
 * its hint, labels of the page, their help icons, and labels of a plain input turned into a
 * widget; the last tests call helpers of EditableValueUtils directly. Most tests bind markup, read
 * names or ARIA attributes, change one thing and read again. The helpers field, input and getName
 * look up the first match anew at each call, so they suit tests with a single field. Where a check
 * follows a change without whenReady, the link has to be updated synchronously.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqcheckboxset';
import 'zqs/zqbutton';
import 'zqs/zqformlayout';
import $ from 'zqs/zqjquery';
import 'zqs/zqlabel';
import 'zqs/zqradioset';
import { EditableValueUtils } from 'zqs/zqeditablevalue';
import { bind, whenReady } from '../../../test/page';
import { getField } from './plain-field';

const field = () => document.querySelector('zq-plain-field')!;
const input = () => document.querySelector('input')!;

/** What a screen reader calls the input. */
const getName = () => [...(input().labels ?? [])].map(({ textContent }) => textContent?.trim());

it('a field makes its own label from its hint, and shows the placeholder only while it has the focus', async () => {
  const hint = ko.observable('');
  await bind(
    '<zq-plain-field id="city" label-hint="[[hint]]" placeholder="As on the map"></zq-plain-field>',
    { hint },
  );
  expect([getName(), input().placeholder]).toEqual([[], 'As on the map']);
  hint('City');
  await whenReady();
  // The id of the label is built from that of the field: 'city' gives 'city|labelhint'. The
  // placeholder has gone blank although its attribute on the field was not touched.
  expect([getName(), input().placeholder, field().labelledBy]).toEqual([['City'], '', 'city|labelhint']);
  input().focus();
  expect(input().placeholder).toBe('As on the map');
  hint('Town');
  await whenReady();
  expect(getName()).toEqual(['Town']);
  // Without a visible label the hint still has to name the input, now as aria-label.
  field().labelEdge = 'none';
  await whenReady();
  expect([getName(), input().getAttribute('aria-label')]).toEqual([[], 'Town']);
});

/**
 * No bindings are applied in the test below, so each element in its cases carries the provider
 * 'none'.
 */
const HINT = 'label-hint="City" data-zq-binding-provider="none"';

it.each([
  `<zq-plain-field ${HINT}></zq-plain-field>`,
  `<zq-form-layout label-edge="top" ${HINT}><zq-plain-field ${HINT}></zq-plain-field></zq-form-layout>`,
  `<zq-label for="own" data-zq-binding-provider="none">City</zq-label><zq-plain-field id="own" data-zq-binding-provider="none"></zq-plain-field>`,
])(
  'a label names its field in a view that was away while the page started, and in a shadow root: %s',
  async (markup) => {
    const main = document.createElement('main');
    main.innerHTML = `<section>${markup}</section><p></p>`;
    document.body.append(main);
    const [view, place] = main.children;
    // Taken out right after parsing and put back only once the page is ready, so the elements in
    // it get to pair up late.
    view.remove();
    // The same markup now exists twice, in the third case with the same id 'own'. A label has to
    // look for its field in its own root, or the two would be mixed up.
    place.attachShadow({ mode: 'open' }).innerHTML = markup;
    await whenReady();
    main.append(view);
    await whenReady();
    const labels = [view, place.shadowRoot!].map((root) => [...root.querySelector('input')!.labels!]);
    expect(labels.map((each) => each.map((label) => label.textContent))).toEqual([['City'], ['City']]);
  },
);

it('the hint names a field whose label is missing', async () => {
  const hasLabel = ko.observable(false);
  await bind(
    `<zq-plain-field id="city" label-edge="provided" label-hint="City"></zq-plain-field>
     <zq-bind-if test="[[hasLabel]]"><zq-label for="city">Town</zq-label></zq-bind-if>`,
    { hasLabel },
  );
  const read = () => [input().getAttribute('aria-label'), ...getName()];
  expect(read()).toEqual(['City']);
  hasLabel(true);
  await whenReady();
  // The aria-label has to go when a label arrives: it would win over the label element, and a
  // screen reader would go on saying City.
  expect(read()).toEqual([null, 'Town']);
});

it.each([
  ['before', '<zq-label for="city">City</zq-label><zq-plain-field id="city"></zq-plain-field>'],
  ['after', '<zq-plain-field id="city"></zq-plain-field><zq-label for="city">City</zq-label>'],
  ['by the field', '<zq-plain-field labelled-by="own"></zq-plain-field><zq-label id="own">City</zq-label>'],
])('a label and a field find each other: %s', async (_, markup) => {
  await bind(markup);
  expect(getName()).toEqual(['City']);
  await userEvent.click(document.querySelector('label')!);
  expect(document.activeElement).toBe(input());
});

it('names a set of buttons, which is no field', async () => {
  await bind('<zq-label for="view">View</zq-label><zq-buttonset-one id="view"></zq-buttonset-one>');
  const set = document.querySelector('zq-buttonset-one')!;
  const getLabel = () => document.getElementById(set.getAttribute('aria-labelledby') ?? '');
  expect(getLabel()?.textContent).toBe('View');
  // Clearing the property has to take the attribute off the set at once; the check below does not
  // wait.
  document.querySelector('zq-label')!.for = '';
  expect(set.hasAttribute('aria-labelledby')).toBe(false);
});

it('a label and its field stay together when they are moved one by one', async () => {
  const main = await bind('<zq-label for="city">City</zq-label><zq-plain-field id="city"></zq-plain-field>');
  const label = main.querySelector('zq-label')!;
  const city = field();
  // The label leaves first and the field returns first, so at two moments the field stands in the
  // page alone. The link has to be dropped and made again without any wait in between.
  label.remove();
  city.remove();
  main.append(city);
  main.append(label);
  await whenReady();
  expect([getName(), city.labelledBy]).toEqual([['City'], label.id]);
});

it('a label comes later, leaves the field’s other labels alone, and goes without a trace', async () => {
  const hasLabel = ko.observable(false);
  const help = ko.observable('Where');
  // The described-by list already holds 'f10|label|help', which is shaped like the help id of a
  // label and begins with 'f1'. When the label leaves it may take out only its own
  // 'late|label|help'; matching by a part of the id would remove this one as well.
  await bind(
    `<zq-plain-field id="f1" labelled-by="mine" described-by="note f10|label|help"></zq-plain-field><b id="mine">My</b>
     <zq-bind-if test="[[hasLabel]]"><zq-label id="late" for="f1" help.definition="[[help]]" show-required="true">Late</zq-label></zq-bind-if>`,
    { hasLabel, help },
  );
  hasLabel(true);
  await whenReady();
  expect([field().labelledBy, field().describedBy]).toEqual([
    'mine late',
    'note f10|label|help late|label|help',
  ]);
  expect(document.querySelector('.zq-label-required-icon')?.getAttribute('aria-label')).toBe('Required');
  // Clearing the property lets go of the field just as removing the label does below, but at once,
  // and setting it again adds the id behind 'mine' as before.
  document.querySelector('zq-label')!.for = '';
  expect([field().labelledBy, field().describedBy]).toEqual(['mine', 'note f10|label|help']);
  document.querySelector('zq-label')!.for = 'f1';
  expect(field().labelledBy).toBe('mine late');
  hasLabel(false);
  await whenReady();
  expect([field().labelledBy, field().describedBy]).toEqual(['mine', 'note f10|label|help']);
});

it('a label adds its help to what the page describes the field by, whenever that changes', async () => {
  const note = ko.observable('first');
  const main = await bind(
    `<zq-label for="f2" help.definition="Where">City</zq-label>
     <zq-plain-field id="f2" described-by="[[note]]"></zq-plain-field>`,
    { note },
  );
  const [label, input] = [main.querySelector('zq-label')!, main.querySelector('input')!];
  const help = `${label.id}|label|help`;
  expect(input.getAttribute('aria-describedby')).toBe(`first ${help}`);
  note('second');
  await whenReady();
  expect(input.getAttribute('aria-describedby')).toBe(`second ${help}`);
  label.help = undefined;
  expect(input.getAttribute('aria-describedby')).toBe('second');
});

it('a label moves from one field to another, and messages name the label that is there', async () => {
  const texts = { required: { messageDetail: '{label} is missing' } };
  const main = await bind(
    `<zq-label for="a">City</zq-label>
     <zq-plain-field id="a"></zq-plain-field>
     <zq-plain-field id="b" required translations="[[texts]]"></zq-plain-field>`,
    { texts },
  );
  const [first, second] = main.querySelectorAll('zq-plain-field');
  const label = main.querySelector('zq-label')!;
  label.for = 'b';
  expect([first.labelledBy, second.labelledBy]).toEqual([null, label.id]);
  expect(label.querySelector('label')?.control).toBe(second.querySelector('input'));
  // The required field has no value, and its message takes {label} from the label that came over a
  // moment ago.
  second.showMessages();
  await whenReady();
  expect(second.querySelector('.zq-message-detail')?.textContent).toBe('City is missing');
});

it('a set of choices follows the id of its label', async () => {
  const id = ko.observable('first');
  const main = await bind(
    `<zq-label for="shift" label-id="[[id]]">Shift</zq-label>
     <zq-radioset id="shift"><zq-option value="late">Late</zq-option></zq-radioset>`,
    { id },
  );
  // label-id names the inner label element, and the set points straight at that id. If the set did
  // not follow the change, it would refer to an id that no element has.
  const read = () => main.querySelector('#shift')?.getAttribute('aria-labelledby');
  expect(read()).toBe('first');
  id('second');
  await whenReady();
  expect([read(), main.querySelector('label')?.id]).toEqual(['second', 'second']);
});

it('a label tells a set of boxes that it is required, since the set can not say so', async () => {
  const main = await bind(
    '<zq-checkboxset id="days"></zq-checkboxset><zq-label for="days" show-required="true">Days</zq-label>',
  );
  const [set, label] = [main.querySelector('zq-checkboxset')!, main.querySelector('zq-label')!];
  expect(set.describedBy).toBe(`${label.id}|label|required`);
  label.showRequired = false;
  expect([set.describedBy, main.querySelector('.zq-label-required-icon')]).toEqual([null, null]);
});

it('the help icon opens its text for pointer and keyboard, and closes it again', async () => {
  const main = await bind(
    '<zq-label help.definition="<i>Where</i>">City</zq-label><button style="margin: 15rem">Next</button>',
  );
  const isOpen = () =>
    document.querySelector<HTMLElement>('.zq-label-help-popup')?.checkVisibility() ?? false;
  await userEvent.tab();
  await whenReady();
  // The definition shows as the characters written: read as HTML, its tags would be missing from
  // the text.
  expect([isOpen(), document.querySelector('.zq-label-help-popup-container')?.textContent]).toEqual([
    true,
    '<i>Where</i>',
  ]);
  await userEvent.tab();
  await whenReady();
  expect([isOpen(), document.activeElement?.textContent]).toEqual([false, 'Next']);
  await userEvent.hover(main.querySelector('.zq-label-help-icon')!);
  await whenReady();
  expect(isOpen()).toBe(true);
  await userEvent.hover(main.querySelector('button')!);
  await whenReady();
  expect(isOpen()).toBe(false);
  for (const key of ['{Enter}', ' ']) {
    // Focus alone opens the help, so Escape closes it first, with the icon still focused; only
    // then does an open popup prove that the key did it. In the second round the icon has the
    // focus already and the popup is open from Enter.
    main.querySelector<HTMLElement>('.zq-label-help-icon')!.focus();
    await whenReady();
    await userEvent.keyboard('{Escape}');
    await whenReady();
    expect(isOpen()).toBe(false);
    await userEvent.keyboard(key);
    await whenReady();
    expect(isOpen()).toBe(true);
  }
  main.querySelector('zq-label')!.help = { definition: '', source: '' };
  expect(main.querySelector('.zq-label-help-icon')).toBeNull();
});

it('a field is called by the text of its label alone, also once somebody has read the help', async () => {
  const main = await bind(
    '<zq-label for="city" help.definition="Where">City</zq-label><zq-plain-field id="city"></zq-plain-field>',
  );
  main.querySelector<HTMLElement>('.zq-label-help-icon')!.focus();
  await whenReady();
  main.querySelector('input')!.focus();
  await whenReady();
  // Makes sure that the help text really is within the label by now; otherwise the next check
  // would prove nothing.
  expect(main.querySelector('zq-label')?.textContent).toBe('CityWhere');
  expect(getField(main.querySelector('input')!)._getLabelText()).toBe('City');
});

it('a label that is cut tells all of it under the pointer, also from inside a field', async () => {
  const main = await bind(
    `<div style="width: 6rem"><zq-plain-field label-hint="Where the press stands"></zq-plain-field>
     <zq-plain-field label-hint="Line"></zq-plain-field></div>`,
  );
  const titles = [];
  for (const element of main.querySelectorAll('input')) {
    await userEvent.hover(element);
    // The pointer is over the input and not the label, so the title has to sit on the input or
    // around it. 'Line' fits into 6rem and gets none, hence undefined.
    titles.push(element.closest<HTMLElement>('[title]')?.title);
  }
  expect(titles).toEqual(['Where the press stands', undefined]);
});

it('a plain input uses the label of the page, and gives it back', async () => {
  document.body.innerHTML =
    '<label for="city" class="mine zq-label-inline">City</label><input id="city" required title="x">';
  const before = document.body.innerHTML;
  const widget = $(input()) as unknown as { zqPlainField(...args: unknown[]): unknown };
  widget.zqPlainField({ help: { definition: 'Where' }, value: 'Oslo', required: true });
  const label = document.querySelector('label')!;
  expect(label.closest('.zq-label')?.className).toBe(
    'zq-label zq-component zq-label-inline zq-form-control-label',
  );
  const icon = document.querySelector('.zq-label-help-icon')!;
  expect(icon.parentElement?.id).toBe(input().getAttribute('aria-describedby'));
  expect(getField(input()).getNodeBySubId({ subId: 'zq-label-help-icon' })).toBe(icon);
  expect([input().value, input().required, widget.zqPlainField('validate')]).toEqual(['Oslo', false, true]);
  widget.zqPlainField('destroy');
  // Compares strings, so even the order of attributes counts, and 'required' has to come back
  // between id and title.
  expect(document.querySelector('label')?.outerHTML + input().outerHTML).toBe(before);
});

it('parts of a field are named by the label elements inside its labels, whether these are there yet or not', () => {
  document.body.innerHTML = '<b id="a" label-id="l1"></b><b id="b"></b><b id="c"></b>';
  // Taken one by one: 'a' already has the label-id 'l1'; 'b' has none and gets the default; 'x' is
  // not in the page and is skipped; for 'c' the default is used up, so it gets its own id with
  // '|label' added. That id is also written to the element, so that a label not yet rendered can
  // take it.
  expect(EditableValueUtils._getZqLabelAriaLabelledBy(' a  b x c ', 'default')).toBe('l1 default c|label');
  expect(document.querySelector('#c')?.getAttribute('label-id')).toBe('c|label');
  expect(EditableValueUtils._getZqLabelAriaLabelledBy(null, 'default')).toBe('');
});

it('options come from the markup of a plain element, as what they are', () => {
  const read = (markup: string) => {
    document.body.innerHTML = markup;
    const options = {};
    const element = $(document.body.firstElementChild as HTMLElement);
    const domOptions = [
      { attribute: 'disabled', validateOption: true },
      { attribute: 'required', validateOption: true, coerceDomValue: true },
      { attribute: 'placeholder' },
      { attribute: 'min', coerceDomValue: Number },
    ];
    EditableValueUtils.initializeOptionsFromDom(domOptions, { placeholder: 'Mine' }, { element, options });
    return options;
  };
  expect(read('<select disabled></select>')).toEqual({ disabled: true });
  // The placeholder is missing because the page already set that option to 'Mine', which wins over
  // the markup. min turns from the text '3' into a number through coerceDomValue.
  expect(read('<input required placeholder="x" min="3">')).toEqual({ required: true, min: 3 });
  // A div has no required property, so this has to come from the attribute.
  expect(read('<div required></div>')).toEqual({ required: true });
  expect(() => EditableValueUtils.validateValueForOption('required', 'true')).toThrow(
    "Option 'required' has invalid value set: true",
  );
});
