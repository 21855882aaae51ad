/*
 * Renders a slot template with Preact from a Knockout context and checks that a loop over a
 * provider follows its rows. The host supplies the template and the bindings, while the result
 * goes to a separate element, so the comparison sees rendered output only.
 */
import ko from 'knockout';
import { render } from 'preact';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { _ObservableBindingProvider } from 'zqs/zqbindings';
import { Context } from 'zqs/zqcontext';
import { execute } from 'zqs/zqvcomponent-template';

const MARKUP =
  '<zq-bind-for-each data="[[machines]]"><template><b><zq-bind-text value="[[$current.data.name]]"></zq-bind-text></b></template></zq-bind-for-each>';

it('lets a virtual-DOM template loop over a provider', async () => {
  const rows = ko.observableArray([{ id: 1, name: 'Press' }]);
  const [host, output] = [document.createElement('div'), document.createElement('div')];
  host.innerHTML = `<template data-zq-as="slot">${MARKUP}</template>`;
  output.setAttribute('data-zq-binding-provider', 'vdom');
  document.body.append(host, output);
  // Has to come before the first `update`, as the template finds `machines` through the host's
  // binding context.
  ko.applyBindings({ machines: new ArrayDataProvider(rows) }, host);
  const template = host.firstElementChild as HTMLTemplateElement;
  // Passes itself on as the callback for changes. The test never calls it again after the push, so
  // the second row can appear only through that callback or the loop's own updates.
  const update = () =>
    render(execute(host, template, undefined, _ObservableBindingProvider.getInstance(), update), output);
  update();
  const busyContext = Context.getPageContext().getBusyContext();
  await busyContext.whenReady();
  expect(output.innerHTML).toBe('<b>Press</b>');
  rows.push({ id: 2, name: 'Saw' });
  await busyContext.whenReady();
  expect(output.innerHTML).toBe('<b>Press</b><b>Saw</b>');
});
