/** Values travel in the same way through pages and through compiled templates, whatever form a component has. */
import ko from 'knockout';
import { Component, h, render } from 'preact';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { _ObservableBindingProvider } from 'zqs/zqbindings';
import { CustomElementBridge } from 'zqs/zqcomponentcore';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import { customElement, Root } from 'zqs/zqvcomponent';
import { execute } from 'zqs/zqvcomponent-template';
import { bind, whenReady } from './page';

interface FieldElement extends HTMLElement {
  value: unknown;
  label: unknown;
  on: unknown;
}

/**
 * Both elements share these properties, so that a difference between them can only come from their
 * form.
 */
const properties = {
  value: { type: 'string', writeback: true },
  label: { type: 'string', writeback: true },
  on: { type: 'boolean', writeback: true },
};
CustomElementBridge.register('test-journey-definitional', { metadata: { properties } });
customElement('test-journey-virtual')(
  class extends Component {
    static _metadata = { properties };

    override render() {
      return <Root />;
    }
  },
);

/**
 * Takes and returns the same as bind, so that the cases below can use either. The template lies in
 * a host bound to the view model, and is drawn into a separate output, whose first child is the
 * element under test.
 */
async function showCompiled(markup: string, viewModel: object): Promise<HTMLElement> {
  const host = await bind(`<template>${markup}</template>`, viewModel);
  const output = document.createElement('div');
  output.setAttribute('data-zq-binding-provider', 'vdom');
  document.body.append(output);
  const template = host.firstElementChild as HTMLTemplateElement;
  const provider = _ObservableBindingProvider.getInstance();
  // Passes itself on, so that a change of an observable that was read can draw the output again.
  const update = () => render(execute(host, template, {}, provider, update), output);
  update();
  await whenReady();
  return output;
}

it.each([
  ['the code of a page', 'definitional', bind],
  ['the code of a page', 'virtual', bind],
  ['the code around a template', 'definitional', showCompiled],
  ['the code around a template', 'virtual', showCompiled],
])(
  'takes into the view model what %s sets on a %s element, and nothing that it gave itself',
  async (_, form, show) => {
    const tag = `test-journey-${form}`;
    // The label is a plain property, not an observable: a writeback has to assign it on the row
    // object. The boolean property starts with a text, which the element may convert for itself.
    const viewModel = { value: ko.observable('a'), row: { label: 'a' }, on: ko.observable<unknown>('yes') };
    const host = await show(
      `<${tag} value="{{value}}" label="{{row.label}}" on="{{on}}"></${tag}>`,
      viewModel,
    );
    const element = host.firstElementChild as FieldElement;
    viewModel.on('of course');
    await whenReady();
    // What the element makes of a value that it was given is no change of its own.
    expect(viewModel.on()).toBe('of course');

    Object.assign(element, { value: 'set', label: 'set' });
    await whenReady();
    expect([viewModel.value(), viewModel.row.label]).toEqual(['set', 'set']);
    // After the element's own change the way down must still work.
    viewModel.value('a');
    await whenReady();
    expect(element.value).toBe('a');
  },
);

it('leaves null to a page of virtual nodes, whoever has emptied the field', async () => {
  const host = document.createElement('main');
  host.dataset.zqBindingProvider = 'vdom';
  document.body.append(host);
  // Plays the state of an application: each render shows it, and each change event replaces it.
  let record: { id: number; price?: number | null } = { id: 1, price: 5 };
  const show = async (shown: typeof record) => {
    record = shown;
    // Made for each render, so that a change keeps the id of the record that was shown with it.
    const onvalueChanged = ({ detail }: CustomEvent) => {
      record = { ...shown, price: detail.value };
    };
    render(h('zq-input-number', { value: shown.price, onvalueChanged }), host);
    await whenReady();
  };
  await show(record);
  await userEvent.fill(host.querySelector('input')!, '');
  // Leaving the field is what commits the emptied text.
  await userEvent.tab();
  expect(record).toEqual({ id: 1, price: null });
  // Giving the null back must not set off a change that turns it into something else.
  await show(record);
  expect(record).toEqual({ id: 1, price: null });

  await show({ id: 2, price: 7 });
  // Going from 7 to null comes from outside this time: the field must empty, and the record must
  // keep its null.
  await show({ id: 3, price: null });
  expect([record, host.querySelector('input')!.value]).toEqual([{ id: 3, price: null }, '']);
});

it('leaves a field empty for which a page of virtual nodes has no value, whatever it calls that', async () => {
  const host = document.createElement('main');
  host.dataset.zqBindingProvider = 'vdom';
  document.body.append(host);
  let name: unknown = 'Ann';
  const onvalueChanged = ({ detail }: CustomEvent) => {
    name = detail.value;
  };
  const show = (props: object) => render(h('zq-input-text', { ...props, onvalueChanged }), host);
  const field = () => host.querySelector('input')!;
  // Two renders in a row without waiting: the null has to win over the first name, although the
  // element has not yet set up its field.
  show({ value: name });
  // Before the field is there.
  show({ value: null });
  await whenReady();
  expect(field().value).toBe('');

  show({ value: name });
  await userEvent.fill(field(), '');
  await userEvent.tab();
  // An empty name is passed as undefined here, and this must not come back as a change: the name
  // stays an empty text.
  show({ value: name || undefined });
  await whenReady();
  expect(name).toBe('');

  await userEvent.fill(field(), 'Zoe');
  await userEvent.tab();
  // With no value property at all, the render leaves what the user has typed.
  show({});
  await whenReady();
  expect(field().value).toBe('Zoe');
});
