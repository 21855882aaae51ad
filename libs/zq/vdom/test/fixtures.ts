import ko from 'knockout';
import { render } from 'preact';
import { vi } from 'vitest';
import { _ObservableBindingProvider } from 'zqs/zqbindings';
import { execute } from 'zqs/zqvcomponent-template';

/** Puts markup on the page that no binding layer binds, and gives its first element. */
export function show<E extends HTMLElement>(markup: string, provider = 'none'): E {
  const host = document.createElement('div');
  host.setAttribute('data-zq-binding-provider', provider);
  host.innerHTML = markup;
  document.body.append(host);
  return host.firstElementChild as E;
}

interface Options {
  current?: unknown;
  provider?: _ObservableBindingProvider | null;
}

/** Shows a template in the page, and again whenever it asks for it. */
export function showTemplate(markup: string, viewModel: object = {}, options: Options = {}) {
  const { current, provider = _ObservableBindingProvider.getInstance() } = options;
  const host = document.createElement('div');
  host.innerHTML = `<template data-zq-as="slot">${markup}</template>`;
  const template = host.firstElementChild as HTMLTemplateElement;
  ko.applyBindings(viewModel, host);
  const output = document.createElement('div');
  output.setAttribute('data-zq-binding-provider', 'vdom');
  document.body.append(host, output);
  const update = vi.fn(() => render(execute(host, template, current, provider, update), output));
  update();
  return { output, update, template };
}
