import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqcheckboxset';
import 'zqs/zqinputnumber';
import $ from 'zqs/zqjquery';
import 'zqs/zqradioset';
import 'zqs/zqswitch';
import { bind, whenReady } from '../../../test/page';
import { stepNumber } from '../number-steps';

const getInputs = () => [...document.querySelectorAll<HTMLInputElement>('.zq-choice-item input')];
const getLabel = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('label')].find(
    ({ textContent }) => textContent?.trim() === text,
  )!;

describe('a set of boxes', () => {
  const SET = `<zq-checkboxset value="{{value}}">
    <zq-bind-for-each data="[[names]]"><template data-zq-as="name">
      <zq-option value="[[name.data]]"><zq-bind-text value="[[name.data]]"></zq-bind-text></zq-option></template></zq-bind-for-each>
    <zq-option value="[[record]]" disabled>Record</zq-option></zq-checkboxset>`;

  async function show(value: unknown[]) {
    const viewModel = {
      value: ko.observable<unknown[] | null>(value),
      names: ko.observableArray(['a', 'b', 'c']),
      record: { id: 1 },
    };
    await bind(SET, viewModel);
    return { ...viewModel, set: document.querySelector('zq-checkboxset')! };
  }

  it('holds the values of the checked options, in their order', async () => {
    const { value, set } = await show(['unknown', 'b', { id: 1 }]);
    expect(getInputs().map(({ checked }) => checked)).toEqual([false, true, false, true]);
    await userEvent.click(getLabel('a'));
    expect(value()).toEqual(['a', 'b', { id: 1 }]);
    value(null);
    await whenReady();
    expect(getInputs().some(({ checked }) => checked)).toBe(false);
    expect(set.valid).toBe('valid');
  });

  it('follows its options, their states and its own', async () => {
    const { names, set } = await show(['b']);
    names(['b', 'd']);
    await whenReady();
    await vi.waitFor(() => expect(getInputs().length).toBe(3));
    expect(getInputs().map(({ checked, disabled }) => [checked, disabled])).toEqual([
      [true, false],
      [false, false],
      [false, true],
    ]);
    set.disabled = true;
    set.disabled = false;
    await whenReady();
    expect(getInputs().map(({ disabled }) => disabled)).toEqual([false, false, true]);
    set.readonly = true;
    await whenReady();
    const shown = [...set.querySelectorAll('zq-option')].filter(
      (option) => option.getClientRects().length > 0,
    );
    expect(shown.map(({ textContent }) => textContent)).toEqual(['b']);
  });
});

it('makes options of data, and follows it', async () => {
  const rows = ko.observableArray([{ id: 1, name: 'Press' }]);
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  await bind('<zq-radioset options="[[data]]" options-keys="[[keys]]" value="{{value}}"></zq-radioset>', {
    data,
    keys: { value: 'id', label: 'name' },
    value: ko.observable(2),
  });
  expect(getInputs().map(({ checked }) => checked)).toEqual([false]);
  rows.push({ id: 2, name: 'Oven' });
  await vi.waitFor(() => expect(getInputs().map(({ checked }) => checked)).toEqual([false, true]));
});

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
  await userEvent.tab();
  expect(document.activeElement).toBe(getInputs()[3]);
});

it('takes boxes that stand in the page', async () => {
  document.body.innerHTML = `<div id="set"><input type="checkbox" value="a" id="a"><label for="a">A</label>
    <input type="checkbox" value="b" id="b" disabled><label for="b">B</label></div>`;
  const set = $('#set') as unknown as { zqCheckboxset(...args: unknown[]): unknown };
  set.zqCheckboxset({ value: ['b'] });
  expect(getInputs().map(({ checked, disabled }) => [checked, disabled])).toEqual([
    [false, false],
    [true, true],
  ]);
  await userEvent.click(getLabel('A'));
  expect(set.zqCheckboxset('option', 'value')).toEqual(['a', 'b']);
});

it('turns a switch, unless it is only read', async () => {
  const value = ko.observable(false);
  await bind('<zq-switch value="{{value}}" aria-label="Follow"></zq-switch>', { value });
  const element = document.querySelector('zq-switch')!;
  const input = element.querySelector('input')!;
  expect([input.getAttribute('role'), input.getAttribute('aria-label')]).toEqual(['switch', 'Follow']);
  await userEvent.click(input);
  expect(value()).toBe(true);
  element.readonly = true;
  await whenReady();
  input.click();
  expect([value(), input.checked]).toEqual([true, true]);
});

describe('a number', () => {
  it.each([
    [null, 1, {}, 0],
    [null, 1, { min: 5 }, 5],
    [1, 1, {}, 2],
    [0.2, 1, { step: 0.1 }, 0.3],
    [1.5, 1, {}, 2],
    [1.5, -1, {}, 1],
    [7, 1, { min: 2, step: 3 }, 8],
    [9, 1, { max: 10, step: 5 }, 10],
    [9, -1, { min: 9 }, 9],
  ] as const)('next to %s in the direction %i, with %o, is %d', (value, direction, range, expected) => {
    expect(stepNumber(value, direction, { step: 1, ...range })).toBe(expected);
  });

  it('is written and read as the language does it, and stays within its bounds', async () => {
    const value = ko.observable<number | null>(1250);
    await bind('<zq-input-number value="{{value}}" min="0" max="2000" step="10"></zq-input-number>', {
      value,
    });
    const element = document.querySelector('zq-input-number')!;
    const input = element.querySelector('input')!;
    expect(input.value).toBe('1,250');
    input.focus();
    await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowDown}');
    expect(value()).toBe(1260);
    await userEvent.fill(input, '1,999.5');
    await userEvent.tab();
    expect(value()).toBe(1999.5);
    await userEvent.fill(input, '2001');
    await userEvent.tab();
    expect([value(), element.valid]).toEqual([1999.5, 'invalidShown']);
    await userEvent.fill(input, '');
    await userEvent.tab();
    expect([value(), element.valid]).toEqual([null, 'valid']);
  });

  it('has no steps with a step of 0', async () => {
    const value = ko.observable(5);
    await bind('<zq-input-number value="{{value}}" step="0"></zq-input-number>', { value });
    const input = document.querySelector<HTMLInputElement>('zq-input-number input')!;
    input.focus();
    await userEvent.keyboard('{ArrowUp}7');
    await userEvent.tab();
    expect([value(), document.querySelector('.zq-inputnumber-steps')]).toEqual([57, null]);
  });
});
