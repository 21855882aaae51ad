/** A long form, beside the same form of bare inputs that the binding library binds. */
import ko from 'knockout';
import { expect, it } from 'vitest';
import 'zqs/theme/brevin.css';
import 'zqs/zqbindings';
import 'zqs/zqvalidationgroup';
import { getField } from '../controls/forms/test/plain-field';
import { whenReady } from '../test/page';
import { measureGrowth, measureRatio } from './measure';

const COUNT = 200;

/**
 * Called once for each form shown, so two forms in the page never share an observable, and typing
 * into one can't update the other.
 */
function makeValues() {
  return Array.from({ length: COUNT }, (_, index) => ko.observable(`Press ${index}`));
}

/**
 * The markup is in the page before it is bound. Callers have to take the result away with
 * ko.removeNode, which disposes of the bindings as well as the element.
 */
function show(markup: string): HTMLElement {
  const main = document.createElement('main');
  main.innerHTML = markup;
  document.body.append(main);
  ko.applyBindings({ values: makeValues() }, main);
  return main;
}

/**
 * The index is written into the markup, so field 3 is bound to values[3]. Both forms therefore
 * need at least COUNT values.
 */
const FIELDS = Array.from(
  { length: COUNT },
  (_, index) =>
    `<zq-plain-field label-hint="Machine" required value="{{values[${index}]}}"></zq-plain-field>`,
).join('');

const INPUTS = Array.from(
  { length: COUNT },
  (_, index) =>
    `<div><label for="input${index}">Machine</label><input id="input${index}" required data-bind="value: values[${index}]"></div>`,
).join('');

it('creates fields', async () => {
  // Waits until the elements are ready before removing them. Without that, the form could be gone
  // before the fields had done their work, and the figure would be too low.
  const create = (markup: string) => async () => {
    const main = show(markup);
    await whenReady();
    ko.removeNode(main);
  };
  expect(await measureRatio('Creating 200 fields', create(FIELDS), create(INPUTS))).toBeLessThan(15);
});

it('takes in what is typed, and checks a form', async () => {
  const [main, bareMain] = [show(FIELDS), show(INPUTS)];
  await whenReady();
  // Setting the value from a script fires no event, so one is dispatched by hand. Each run makes
  // the texts a character longer, in both forms alike.
  const type = (input: HTMLInputElement) => {
    input.value += 'x';
    input.dispatchEvent(new InputEvent('input', { bubbles: true }));
  };
  const typeEverywhere = (form: HTMLElement) => () => form.querySelectorAll('input').forEach(type);
  const title = 'Typing a character into each of 200 fields';
  expect(await measureRatio(title, typeEverywhere(main), typeEverywhere(bareMain))).toBeLessThan(8);

  const fields = [...main.querySelectorAll('zq-plain-field')].map(getField);
  // Both sizes are taken from the same 200 fields, so checking 20 differs from checking 200 only
  // in how many are called, not in the form around them.
  const checkAll = (count: number) => () => {
    for (const field of fields.slice(0, count)) field.validate();
  };
  expect(await measureGrowth('Checking fields', [20, COUNT], checkAll)).toBeLessThan(2);
  for (const form of [main, bareMain]) ko.removeNode(form);
});

it('keeps the state of a group while its fields change', async () => {
  const field = '<zq-plain-field data-zq-binding-provider="none" required></zq-plain-field>';
  const makeForm = (count: number) => {
    const form = document.createElement('zq-validation-group');
    form.dataset.zqBindingProvider = 'none';
    form.innerHTML = field.repeat(count);
    document.body.append(form);
    return form;
  };
  // Both groups are built and ready before anything is measured, and stay in the page side by
  // side.
  const forms = new Map([20, 400].map((count) => [count, makeForm(count)]));
  await whenReady();
  // Looks up the fields once and returns the work on them, so that the search is no part of each
  // repetition.
  const fillAndEmpty = (count: number) => {
    const fields = [...(forms.get(count)?.querySelectorAll('zq-plain-field') ?? [])].map(getField);
    return () => {
      // The value is the outer loop: all fields are filled before the first is emptied. The group
      // thus goes the whole way from empty to full and back, with 800 changes for 400 fields.
      for (const value of ['1', null]) for (const each of fields) each.option('value', value);
    };
  };
  const title = 'Filling and emptying the fields of a group';
  expect(await measureGrowth(title, [20, 400], fillAndEmpty)).toBeLessThan(2);
  for (const form of forms.values()) form.remove();
});
