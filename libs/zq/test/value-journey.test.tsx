/** Values travel in the same way through pages and through compiled templates, whatever form a component has. */
import ko from 'knockout';
import { Component, render } from 'preact';
import { expect, it } from 'vitest';
import { _ObservableBindingProvider } from 'zqs/zqbindings';
import { CustomElementBridge } from 'zqs/zqcomponentcore';
import { customElement, Root } from 'zqs/zqvcomponent';
import { execute } from 'zqs/zqvcomponent-template';
import { bind, whenReady } from './page';

interface FieldElement extends HTMLElement {
  value: unknown;
  label: unknown;
  on: unknown;
}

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

async function showCompiled(markup: string, viewModel: object): Promise<HTMLElement> {
  const host = await bind(`<template>${markup}</template>`, viewModel);
  const output = document.createElement('div');
  output.setAttribute('data-zq-binding-provider', 'vdom');
  document.body.append(output);
  const template = host.firstElementChild as HTMLTemplateElement;
  const provider = _ObservableBindingProvider.getInstance();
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
    viewModel.value('a');
    await whenReady();
    expect(element.value).toBe('a');
  },
);
