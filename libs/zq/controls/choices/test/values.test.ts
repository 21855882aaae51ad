/*
 * Checks that a choice field keeps its value, its chosen option and the text it shows in step
 * while the page, the user, validators or a data provider change something. A case binds a field
 * to page data, changes that data or acts as the user, and then compares field and page. Updates
 * reach the field asynchronously, which is why `whenReady` stands between a change by the page and
 * the look at its result. New or relabelled options must not write a value back, whereas a single
 * row that is removed for good takes its value along.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import ArrayDataProvider from 'zqs/zqarraydataprovider';
import type { Item } from 'zqs/zqdataprovider';
import 'zqs/zqselectcombobox';
import { ValidatorError } from 'zqs/zqvalidation-error';
import { bind, whenReady } from '../../../test/page';
import { CITIES, showCombobox } from './cities';

describe('a value and its label', () => {
  it('change only together with what the page or the user sets', async () => {
    const viewModel = {
      options: ko.observable<object[]>([]),
      value: ko.observable<unknown>(2),
      option: ko.observable<unknown>(),
    };
    const changes = vi.fn();
    // Knockout reports only what changes after the subscription, so the initial 2 is not recorded
    // and any recorded call is a later write to the value.
    viewModel.value.subscribe(changes);
    const markup = 'options="[[options]]" value="{{value}}" value-option="{{option}}"';
    const { field, input } = await showCombobox('zq-combobox-one', markup, viewModel);
    // The value 2 was there before any option, so its label can be found only now.
    viewModel.options(CITIES);
    await whenReady();
    expect(input.value).toBe('Bern');
    // These are new objects with the same values: 2 stays chosen, and only its text goes from
    // "Bern" to "Bern!".
    viewModel.options(CITIES.map((city) => ({ ...city, label: `${city.label}!` })));
    await whenReady();
    expect([input.value, viewModel.option()]).toEqual(['Bern!', { value: 2, label: 'Bern!' }]);
    field.refresh();
    await whenReady();
    expect(changes).not.toHaveBeenCalled();
    viewModel.option({ value: 7, label: 'Rome' });
    await whenReady();
    expect([input.value, changes.mock.calls]).toEqual(['Rome', [[7]]]);
    // Without a label in the option, the text has to come from the current options, hence
    // "Berlin!" with the mark added above.
    viewModel.option({ value: 1 });
    await whenReady();
    expect([input.value, viewModel.value()]).toEqual(['Berlin!', 1]);
  });

  it('stay as the user left them when a validator refuses the choice', async () => {
    const validators = [
      {
        validate(value: unknown) {
          if (value === 2) throw new ValidatorError('Too far', '');
        },
      },
    ];
    const attributes = 'options="[[options]]" value="[[1]]" validators="[[validators]]"';
    const { field, input } = await showCombobox('zq-combobox-one', attributes, { validators });
    await userEvent.click(input);
    await userEvent.keyboard('{ArrowDown}{Enter}');
    expect([field.value, field.valid, input.value]).toEqual([1, 'invalidShown', 'Bern']);
    // The validator refuses nothing but 2, so "invalid" shows that the refused choice is checked
    // again and not the value 1, which would pass.
    expect(await field.validate()).toBe('invalid');
    expect(field.value).toBe(1);
    expect(field.valueOption).toEqual(CITIES[0]);
  });

  it('leave a choice there that is refused late, while the page takes note of that in new records', async () => {
    const record = ko.observable({ cities: [1] });
    // Each call makes a new array with equal content, so the bound value changes its identity but
    // still says [1].
    const load = () => record({ cities: [1] });
    const validators = [
      {
        async validate(cities: unknown[]) {
          await new Promise((resolve) => setTimeout(resolve, 20));
          // Berlin alone has length 1 and passes; with Oslo added the length is 2 and the choice
          // is refused, 20 ms after it was made.
          if (cities.length > 1) throw new ValidatorError('Too many', '');
        },
      },
    ];
    const attributes = `options="[[options]]" value="[[record().cities]]" async-validators="[[validators]]"
      on-valid-changed="[[load]]"`;
    const { field, input } = await showCombobox('zq-combobox-many', attributes, { record, validators, load });
    await userEvent.type(input, 'Oslo{Enter}');
    await whenReady();
    expect([field.valid, field.rawValue]).toEqual(['invalidShown', ['Berlin', 'Oslo']]);
    await userEvent.keyboard('{F8}');
    load();
    await whenReady();
    expect([field.valid, field.rawValue]).toEqual(['valid', ['Berlin']]);
  });

  it('go with the row of a data provider', async () => {
    // A copy, because `reverse` and `splice` work on the array in place and would change the list
    // that the other cases share. The row objects stay the same, so `indexOf(CITIES[0])` still
    // finds its row.
    const rows = ko.observableArray([...CITIES]);
    const options = new ArrayDataProvider(rows, { keyAttributes: 'value' });
    const { field } = await showCombobox('zq-combobox-many', 'options="[[options]]" value="[[[1, 3]]]"', {
      options,
    });
    expect(field.valueOptions?.map(({ metadata }) => (metadata as Item['metadata']).key)).toEqual([1, 3]);
    rows.reverse();
    // Two changes: first the row goes, then it comes back.
    rows.push(...rows.splice(rows().indexOf(CITIES[0]), 1));
    await whenReady();
    // Neither the new order of the rows nor the short absence of row 1 may touch the value, not
    // even its order.
    expect(field.value).toEqual([1, 3]);
    rows.remove(({ value }) => value === 1);
    await whenReady();
    expect([field.value, field.valueOptions?.length]).toEqual([[3], 1]);
  });

  it('follow the rows of a data provider that the page has only later', async () => {
    const rows = ko.observableArray([...CITIES]);
    const options = ko.observable<unknown>([]);
    const { field, input } = await showCombobox('zq-combobox-one', 'options="[[options]]" value="[[1]]"', {
      options,
    });
    // The field already exists with the value 1 and an empty list, so it has to start following
    // the provider's rows from here on.
    options(new ArrayDataProvider(rows, { keyAttributes: 'value' }));
    await whenReady();
    // The new row has the same key, 1, so it counts as the same choice with another label.
    rows.splice(0, 1, { value: 1, label: 'Berlin-Mitte' });
    await whenReady();
    expect(input.value).toBe('Berlin-Mitte');
    rows.shift();
    await whenReady();
    expect([field.value, input.value]).toEqual([null, '']);
  });

  it.each([
    ['at once', async () => {}],
    ['later', whenReady],
  ])('stay while the page reads all rows of a data provider anew, which come %s', async (_, wait) => {
    const rows = ko.observableArray(CITIES);
    const options = new ArrayDataProvider(rows, { keyAttributes: 'value' });
    const city = ko.observable<unknown>(3);
    const saved = vi.fn();
    city.subscribe(saved);
    const attributes = 'options="[[options]]" value="{{city}}"';
    const { input } = await showCombobox('zq-combobox-one', attributes, { options, city });
    // This puts another array into the observable and does not empty `CITIES`. In the "later" case
    // the field settles without any row before they return, and 3 must outlast that with no write
    // to `city`.
    rows([]);
    await wait();
    rows([...CITIES]);
    await whenReady();
    expect([city(), input.value, saved.mock.calls]).toEqual([3, 'Oslo', []]);
  });

  it.each(['zq-combobox-one', 'zq-select-one'] as const)(
    'follow what the page changes in its own array once it refreshes its %s',
    async (tag) => {
      const options = [{ value: 1, label: 'Berlin' }];
      await bind(`<${tag} options="[[options]]"></${tag}>`, { options });
      const field = document.querySelector(tag)!;
      // A plain array tells nobody of a push, so the field learns of Bern only through `refresh`,
      // before 2 is chosen.
      options.push({ value: 2, label: 'Bern' });
      field.refresh();
      field.value = 2;
      await whenReady();
      expect(field.rawValue).toBe('Bern');
      // Array and option object both stay the same here, so comparing them would show no change;
      // `refresh` has to read the label again.
      options[1].label = 'Bern-West';
      field.refresh();
      await whenReady();
      expect(field.rawValue).toBe('Bern-West');
    },
  );
});
