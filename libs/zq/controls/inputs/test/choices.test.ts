/*
 * Tests sets of checkboxes, radios and toggle buttons in a browser, from the value in a view model
 * to the inputs on the page and back. Many cases bind markup to observables, act as a user or
 * change an observable, and then compare inputs, shown options and value. The lookups search the
 * whole document, so their indexes run on across two sets in one page. Changes that reach the page
 * later are awaited or polled for, while states set on an element itself are checked at once. The
 * last two cases start from plain inputs and the jQuery widgets instead of custom elements.
 */
import ko from 'knockout';
import { h, render } from 'preact';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqcheckboxset';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqradioset';
import 'zqs/zqvcomponent';
import { bind, whenReady } from '../../../test/page';

/**
 * Inputs come in document order, so an index stands for the place of an option. An input outside a
 * choice item is passed over.
 */
const getInputs = () => [...document.querySelectorAll<HTMLInputElement>('.zq-choice-item input')];
const getChecked = () => getInputs().map(({ checked }) => checked);
/**
 * The whole trimmed text has to match, and the first label wins where two sets have the same
 * texts. Without a match this gives undefined, in spite of the assertion.
 */
const getLabel = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('label')].find(
    ({ textContent }) => textContent?.trim() === text,
  )!;
/**
 * An element has no client rects when it or an ancestor has display: none. One that is merely
 * transparent would still count as shown.
 */
const getShownOptions = () =>
  [...document.querySelectorAll('zq-option')]
    .filter((option) => option.getClientRects().length > 0)
    .map(({ textContent }) => textContent?.trim());

describe('a set of boxes', () => {
  // Three boxes are made from the names and the fourth stands in the markup, so the lists of
  // states below have Record last. Its value is an object and it starts disabled.
  const SET = `<zq-checkboxset value="{{value}}">
    <zq-bind-for-each data="[[names]]"><template data-zq-as="name">
      <zq-option value="[[name.data]]"><zq-bind-text value="[[name.data]]"></zq-bind-text></zq-option></template></zq-bind-for-each>
    <zq-option value="[[record]]" disabled>Record</zq-option></zq-checkboxset>`;

  async function show(value: unknown[]) {
    const viewModel = {
      value: ko.observable<unknown>(value),
      names: ko.observableArray(['a', 'b', 'c']),
      record: { id: 1 },
    };
    await bind(SET, viewModel);
    return { ...viewModel, set: document.querySelector('zq-checkboxset')! };
  }

  it('holds the values of the checked options, in their order', async () => {
    // No option has the first value, and the object is another one than the view model's record.
    // The fourth box is checked all the same, so values are compared by content.
    const { value, set } = await show(['unknown', 'b', { id: 1 }]);
    expect(getChecked()).toEqual([false, true, false, true]);
    await userEvent.click(getLabel('a'));
    // The click drops the value without an option and puts "a" before "b", as the options stand.
    // The value of the disabled box stays, though the user couldn't choose it.
    expect(value()).toEqual(['a', 'b', { id: 1 }]);
    // Null counts as nothing chosen and is valid. Checking and unchecking a box after that leaves
    // an empty array, not null.
    value(null);
    await whenReady();
    expect([getChecked().includes(true), set.valid]).toEqual([false, 'valid']);
    await userEvent.click(getLabel('c'));
    await userEvent.click(getLabel('c'));
    expect(value()).toEqual([]);
  });

  it('refuses a value that is no array, and says so', async () => {
    const { set } = await show([]);
    // Reflect.set accepts a value of any type, so the string gets past the compiler and it is the
    // setter that has to throw.
    expect(() => Reflect.set(set, 'value', 'b')).toThrow();
    expect(set.valid).toBe('invalidShown');
  });

  it('follows its options, their states and its own', async () => {
    // At first no option has the value "d". Once the names bring one, its box must be checked
    // without a new value being set.
    const { names, set } = await show(['b', 'd']);
    names(['b', 'd']);
    await vi.waitFor(() => expect(getChecked()).toEqual([true, true, false]));
    const getDisabled = () => getInputs().map(({ disabled }) => disabled);
    expect(getDisabled()).toEqual([false, false, true]);
    // The names are down to two, so these are "b" and Record; the gap skips "d".
    const [first, , last] = document.querySelectorAll('zq-option');
    set.disabled = true;
    // Enabling an option must not enable its box while the set is disabled, but it must be
    // remembered: once the set is enabled again, Record's box is free.
    last.disabled = false;
    expect(getDisabled()).toEqual([true, true, true]);
    set.disabled = false;
    first.disabled = true;
    expect(getDisabled()).toEqual([true, false, false]);
  });

  it('is the text of what is chosen while it is only read', async () => {
    const { value, set } = await show(['b', { id: 1 }]);
    set.readonly = true;
    expect(getShownOptions()).toEqual(['b', 'Record']);
    // The text is still the label of its input.
    await userEvent.click(set.querySelector('.zq-selected label')!);
    expect([getShownOptions(), value()]).toEqual([
      ['b', 'Record'],
      ['b', { id: 1 }],
    ]);
    value(['c']);
    await whenReady();
    expect(getShownOptions()).toEqual(['c']);
    expect(getInputs().some((input) => input.getClientRects().length > 0)).toBe(false);
    // The focus can't go to an input here, as none is rendered. It goes to a group that holds the
    // chosen text.
    set.focus();
    expect([document.activeElement?.textContent, document.activeElement?.role]).toEqual([
      expect.stringContaining('c'),
      'group',
    ]);
    set.readonly = false;
    expect([getShownOptions().length, set.getAttribute('role'), getChecked()]).toEqual([
      4,
      'group',
      [false, false, true, false],
    ]);
  });

  it('has its name on itself where no label shows, and leaves the options theirs', async () => {
    await bind(
      '<zq-checkboxset label-edge="none" label-hint="Days"><zq-option>Mo</zq-option></zq-checkboxset>',
    );
    const set = document.querySelector('zq-checkboxset')!;
    expect([set.getAttribute('aria-label'), getInputs()[0].getAttribute('aria-label')]).toEqual([
      'Days',
      null,
    ]);
  });
});

describe('options from data', () => {
  // One test turns this into a set of checkboxes by replacing the name in both tags.
  const SET = `<zq-radioset options="[[data]]" options-keys="[[keys]]" option-renderer="[[renderer]]" value="{{value}}">
    </zq-radioset>`;
  // Ids count from 1 in the order of the names and serve as the values of the options. The spies
  // still call the provider, and their lists of calls go on growing, so the difference is the
  // number of listeners at the moment of asking.
  const makeData = (...names: string[]) => {
    const rows = ko.observableArray(names.map((name, i) => ({ id: i + 1, name })));
    const provider = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    const added = vi.spyOn(provider, 'addEventListener').mock.calls;
    const removed = vi.spyOn(provider, 'removeEventListener').mock.calls;
    return { rows, provider, countListeners: () => added.length - removed.length };
  };

  it('follow their rows, and keep the focus on those that stay', async () => {
    const { rows, provider } = makeData('Press', 'Oven');
    // The value 3 has no row yet, so nothing is checked until Robot arrives with that id.
    await bind(SET, { data: provider, keys: { label: 'name' }, renderer: null, value: ko.observable(3) });
    expect([getShownOptions(), getChecked()]).toEqual([
      ['Press', 'Oven'],
      [false, false],
    ]);
    getInputs()[1].focus();
    rows.push({ id: 3, name: 'Robot' });
    rows.shift();
    await vi.waitFor(() => expect(getShownOptions()).toEqual(['Oven', 'Robot']));
    // Oven had the focus as the second input. With Press gone it is the first, and it must still
    // have it.
    expect([getChecked(), document.activeElement]).toEqual([[false, true], getInputs()[0]]);
  });

  it('count from the first click on, also where one of them is chosen already', async () => {
    const value = ko.observable([1]);
    const { provider } = makeData('Press', 'Oven');
    const markup = SET.replaceAll('radioset', 'checkboxset');
    await bind(markup, { data: provider, keys: { label: 'name' }, renderer: null, value });
    await userEvent.click(getLabel('Press'));
    expect([value(), getChecked()]).toEqual([[], [false, false]]);
  });

  it('keep the focus at the same choice when their rows are read anew, and in the set when it went', async () => {
    const data = ko.observable(makeData('Press', 'Oven', 'Robot').provider);
    await bind(SET, { data, keys: { label: 'name' }, renderer: null, value: ko.observable() });
    // The second provider has equal ids but leads to new inputs, so the focused one leaves the
    // page. The focus has to be given to its successor, and to the remaining input once Oven is
    // gone too.
    const former = getInputs()[1];
    former.focus();
    data(makeData('Press', 'Oven').provider);
    await whenReady();
    expect([document.activeElement, former.isConnected]).toEqual([getInputs()[1], false]);
    data(makeData('Press').provider);
    await whenReady();
    expect(document.activeElement).toBe(getInputs()[0]);
  });

  it('come from the set’s provider of the moment, and only while it is in the page', async () => {
    const first = makeData('Press');
    const second = makeData('Oven');
    const data = ko.observable(first.provider);
    // The angle brackets show that what the renderer inserts is taken as text, not parsed as
    // markup.
    const renderer = ({ data: row }: { data: { name: string } }) => ({ insert: `<${row.name}>` });
    await bind(SET, { data, keys: null, renderer, value: ko.observable(1) });
    expect([getShownOptions(), getChecked()]).toEqual([['<Press>'], [true]]);
    data(second.provider);
    await whenReady();
    expect([getShownOptions(), first.countListeners(), second.countListeners()]).toEqual([['<Oven>'], 0, 2]);
    const set = document.querySelector('zq-radioset')!;
    // Kept before the removal, since a detached element has no parent to return to.
    const { parentElement } = set;
    set.remove();
    expect(second.countListeners()).toBe(0);
    // Nobody listens to the provider at this point, so Robot can show up later only if the rows
    // are read again on the return to the page.
    second.rows.push({ id: 2, name: 'Robot' });
    parentElement?.append(set);
    await whenReady();
    expect([getShownOptions(), second.countListeners()]).toEqual([['<Oven>', '<Robot>'], 2]);
  });
});

it('has an input for each option that a virtual-DOM tree adds or moves, in their order', async () => {
  const host = document.createElement('div');
  host.setAttribute('data-zq-binding-provider', 'vdom');
  document.body.append(host);
  // The steps go from no options to two, then one in between, then a new one among others that
  // change places. The keys let the renderer move existing elements instead of rewriting them.
  for (const names of ['', 'ac', 'abc', 'cxba']) {
    const options = Array.from(names, (name) => h('zq-option', { key: name, value: name }, name));
    render(h('zq-radioset', null, options), host);
    await whenReady();
    // The set follows its options by an observer.
    await vi.waitFor(() => expect(getInputs()).toHaveLength(names.length));
    expect(getInputs().map((input) => input.closest('.zq-choice-item')?.textContent)).toEqual([...names]);
  }
});

it.each(['zq-radioset', 'zq-checkboxset', 'zq-buttonset-one'])(
  '%s offers nothing in place of options that the page hides, in any of its ways',
  async (name) => {
    const mayDelete = ko.observable(false);
    // Three ways of hiding are tried: a binding, a binding on an option that its own style hides
    // from the start, and a bound hidden attribute.
    const main = await bind(
      `<${name}><zq-option>Read</zq-option><zq-option data-bind="visible: mayDelete">Delete</zq-option>
        <zq-option data-bind="visible: mayDelete" style="display:none">Move</zq-option>
        <zq-option :hidden="[[!mayDelete()]]">Copy</zq-option></${name}>`,
      { mayDelete },
    );
    const countShown = () =>
      [...main.querySelectorAll('input')].filter((input) => input.checkVisibility()).length;
    expect(countShown()).toBe(1);
    mayDelete(true);
    await whenReady();
    expect(countShown()).toBe(4);
  },
);

it.each(['first', 'last'])(
  'rounds both ends of a set of buttons whose %s one the page hides',
  async (end) => {
    const options = '<zq-option>Read</zq-option><zq-option>Write</zq-option>';
    // The hidden option stays in the markup, so the first or last button in the document isn't the
    // first or last that shows.
    const hidden = '<zq-option hidden>Delete</zq-option>';
    const main = await bind(
      `<zq-buttonset-one>${end === 'first' ? hidden + options : options + hidden}</zq-buttonset-one>`,
    );
    const shown = [...main.querySelectorAll('.zq-button-toggle')].filter((button) =>
      button.checkVisibility(),
    );
    // These two corners lie diagonally opposite, so one pair tells for both ends of a button
    // whether it is round.
    const radii = shown.map((button) => {
      const { borderStartStartRadius, borderEndEndRadius } = getComputedStyle(button);
      return [borderStartStartRadius, borderEndEndRadius].map((radius) => radius !== '0px');
    });
    expect(radii).toEqual([
      [true, false],
      [false, true],
    ]);
  },
);

it('keeps two sets of radios apart, each with one choice and one stop for Tab', async () => {
  const options = '<zq-option value="1">One</zq-option><zq-option value="2">Two</zq-option>';
  const viewModel = { first: ko.observable<unknown>('1'), second: ko.observable<unknown>('2') };
  await bind(
    `<zq-radioset value="{{first}}">${options}</zq-radioset><zq-radioset value="{{second}}">${options}</zq-radioset>`,
    viewModel,
  );
  await userEvent.tab();
  await userEvent.keyboard('{ArrowDown}');
  expect([viewModel.first(), viewModel.second()]).toEqual(['2', '2']);
  // Both sets have the same option values. If their radios formed one group, checking one would
  // uncheck the other set's, and a single choice would be left.
  expect(document.querySelectorAll('.zq-choice-item.zq-selected')).toHaveLength(2);
  await userEvent.tab();
  // The inputs at 2 and 3 belong to the second set, and Tab must land on its checked one.
  expect(document.activeElement).toBe(getInputs()[3]);
  const [set] = document.querySelectorAll('zq-radioset');
  const locator = { subId: 'zq-radioset-radio', value: '2' };
  const { firstChild: text } = getLabel('Two').querySelector('zq-option')!;
  expect([set.getNodeBySubId(locator), set.getSubIdByNode(text!)]).toEqual([getInputs()[1], locator]);
});

it('takes boxes that stand in the page, and gives them back as they were', async () => {
  Logger.option('writer', { warn: vi.fn() });
  // The second box stands in a row rather than a choice item, so getInputs finds only the first.
  // The disabled attribute is spelled as innerHTML gives it back, which the comparison at the end
  // needs.
  const markup = `<div id="set"><input type="checkbox" value="a" id="a" class="mine"><label for="a">A <b>1</b></label>
    <span class="zq-choice-row"><input type="checkbox" value="b" id="b" disabled=""><label for="b">B</label></span></div>`;
  document.body.innerHTML = markup;
  const set = $('#set') as unknown as { zqCheckboxset(...args: unknown[]): unknown };
  set.zqCheckboxset({ value: ['b'] });
  expect(getInputs().map(({ checked, disabled }) => [checked, disabled])).toEqual([[false, false]]);
  await userEvent.click(getLabel('A 1'));
  expect(set.zqCheckboxset('option', 'value')).toEqual(['a', 'b']);
  // The page itself disables the box, and the refresh makes the set notice. Disabling and enabling
  // the whole set afterwards must leave this box disabled.
  document.querySelector<HTMLInputElement>('#b')!.disabled = true;
  set.zqCheckboxset('refresh');
  set.zqCheckboxset('option', 'disabled', true);
  set.zqCheckboxset('option', 'disabled', false);
  expect([...document.querySelectorAll('input')].map(({ disabled }) => disabled)).toEqual([false, true]);
  set.zqCheckboxset('destroy');
  // The press lets go of the label's box a little later.
  await expect.poll(() => document.body.innerHTML.replaceAll(' class=""', '')).toBe(markup);
});

it('begins with what the boxes of the page say', () => {
  document.body.innerHTML = `<div id="set"><span class="zq-choice-item"><input type="radio" value="a"></span>
    <span class="zq-choice-item"><input type="radio" value="b" checked></span></div>`;
  const set = $('#set') as unknown as { zqRadioset(...args: unknown[]): unknown };
  set.zqRadioset();
  expect(set.zqRadioset('option', 'value')).toBe('b');
});
