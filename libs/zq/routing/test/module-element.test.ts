/*
 * Drives the zq-module element through its config property and through bound subproperties, and
 * checks what it shows, which events it sends and when it cleans a view. Most tests build a config
 * with a named view model, place a fresh element and wait for the page to be ready after each
 * change. The helper that places the element returns its event log as well, which the listeners
 * keep filling during the test. The last test leaves the element aside and checks how configs are
 * made from module paths.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { Components } from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import { registerModules, registerTexts } from 'zqs/zqloader';
import type { ModuleElementConfig } from 'zqs/zqmodule-element';
import 'zqs/zqmodule-element';
import { ModuleElementUtils } from 'zqs/zqmodule-element-utils';
import { catchPageError } from '../../elements/test/page-errors';
import { whenReady } from '../../test/page';

type ModuleElement = HTMLElement & { config: ModuleElementConfig | Promise<ModuleElementConfig> };

const EVENTS = ['zqTransitionStart', 'zqViewConnected', 'zqViewDisconnected', 'zqTransitionEnd'];

/** A view with a binding at its top, which replaces the nodes that it was given with. */
function makeConfig(name: string, more: Partial<ModuleElementConfig> = {}): ModuleElementConfig {
  // The nodes are spread into an array because childNodes is live and would lose its entries as
  // soon as the element moves them into itself.
  const view = document.createElement('div');
  view.innerHTML = `<zq-bind-if test="[[name]]"><b data-bind="text: name"></b></zq-bind-if>`;
  return { view: [...view.childNodes], viewModel: { name }, ...more };
}

async function placeElement(page = {}, markup = '<zq-module id="region"></zq-module>') {
  document.body.innerHTML = `<main>${markup}</main>`;
  const element = document.querySelector('zq-module') as ModuleElement;
  const events: string[] = [];
  // The listeners are added before the bindings are applied, so the log also has the events of a
  // view that the markup itself binds.
  for (const type of EVENTS) {
    element.addEventListener(type, (event) => {
      const { viewModel, view } = (event as CustomEvent).detail;
      // An entry reads like "zqViewConnected second", and gets the ending " without view" when the
      // event's detail carries none, as zqTransitionEnd does here.
      events.push(`${type} ${viewModel.name}${view ? '' : ' without view'}`);
    });
  }
  ko.applyBindings(page, document.querySelector('main') as Node);
  await whenReady();
  return { element, events };
}

it('shows one view after the other and reports it', async () => {
  const { element, events } = await placeElement();
  element.config = makeConfig('first');
  await whenReady();
  expect(element.textContent?.trim()).toBe('first');
  // Setting the length empties the very array that the listeners push to; a new array would stay
  // empty.
  events.length = 0;
  element.config = makeConfig('second');
  await whenReady();
  expect(element.textContent?.trim()).toBe('second');
  expect(events).toEqual([
    'zqTransitionStart second',
    'zqViewDisconnected first',
    'zqViewConnected second',
    'zqTransitionEnd second without view',
  ]);
});

it('leaves the components of its view to the page’s author, as its own', async () => {
  const { element } = await placeElement();
  element.config = { view: '<zq-module id="inner"></zq-module><i></i>', viewModel: {} } as never;
  await whenReady();
  // The inner module element is a component itself and is found as such, while the plain i belongs
  // to the element whose view it is in.
  const find = (selector: string) => Components.getComponentElementByNode(document.querySelector(selector)!);
  expect([find('#inner'), find('i')]).toEqual([document.querySelector('#inner'), element]);
});

it('waits for a promised config, and drops one that another has overtaken', async () => {
  const { element } = await placeElement();
  let resolveLate!: (config: ModuleElementConfig) => void;
  // The executor runs at once, so resolveLate is set before the next statement.
  element.config = new Promise((resolve) => (resolveLate = resolve));
  await new Promise((resolve) => setTimeout(resolve));
  expect(element.textContent?.trim()).toBe('');
  // The promise is still open after a timer turn, so the element must hold the page busy and show
  // nothing meanwhile.
  expect(Context.getPageContext().getBusyContext().isReady()).toBe(false);
  element.config = Promise.resolve(makeConfig('wanted'));
  // The older promise is resolved after the newer config was set, so what counts is the order of
  // the assignments, not of the answers.
  resolveLate(makeConfig('late'));
  await whenReady();
  expect(element.textContent?.trim()).toBe('wanted');
});

it.each([
  ['gets another one', (element: ModuleElement) => (element.config = makeConfig('wanted'))],
  ['has left the page', (element: ModuleElement) => element.remove()],
])('waits no longer for a promised config that never comes once it %s', async (_, end) => {
  const { element } = await placeElement();
  // This promise never settles, so only the step in end can free the page; otherwise whenReady
  // would have nothing that ends its wait.
  element.config = new Promise(() => {});
  await new Promise((resolve) => setTimeout(resolve));
  end(element);
  await whenReady();
  // The row that sets another config leaves the element in the page with one b from the new view;
  // the removed element must have none.
  expect(element.querySelectorAll('b')).toHaveLength(element.isConnected ? 1 : 0);
});

it('takes view and view model as they change one after the other', async () => {
  const [first, second] = [makeConfig('first'), makeConfig('second')];
  const page = { view: ko.observable(first.view), model: ko.observable(first.viewModel) };
  const markup = '<zq-module config.view="[[view]]" config.view-model="[[model]]"></zq-module>';
  const { element, events } = await placeElement(page, markup);
  expect(element.textContent?.trim()).toBe('first');
  events.length = 0;
  // Between these two writes the second view is paired with the first view model. The single
  // zqViewConnected expected below shows that this mix is not connected.
  page.view(second.view);
  page.model(second.viewModel);
  await whenReady();
  expect(element.textContent?.trim()).toBe('second');
  expect(events.filter((event) => event.startsWith('zqViewConnected'))).toEqual(['zqViewConnected second']);
});

it('cleans the view when it leaves the page, and refuses to show it again', async () => {
  const { element, events } = await placeElement();
  const config = makeConfig('once');
  element.config = config;
  await whenReady();
  // Appending an element that is already in the page disconnects and reconnects it in one go,
  // which must not count as leaving.
  document.body.append(element);
  await whenReady();
  expect(element.textContent?.trim()).toBe('once');
  expect(events).not.toContain('zqViewDisconnected once');

  element.remove();
  await whenReady();
  expect(events.at(-1)).toBe('zqViewDisconnected once');
  // Clears the config while the element is out of the page, so that putting it back does not
  // already try to show the cleaned view.
  element.config = {};
  document.body.append(element);
  await whenReady();
  // Assigning a property gives no promise to await, so the failure shows up as an unhandled
  // rejection of the page.
  const error = await catchPageError('unhandledrejection', () => {
    // A new config object with the same nodes is refused too, so it is the nodes that are
    // remembered as cleaned.
    element.config = { ...config };
  });
  expect(error).toEqual(
    new Error("The zq-module with id 'region' cannot apply binding on a previously cleaned view."),
  );
});

// The two ways differ in that ko.removeNode also cleans the bindings of the element before taking
// it out, while remove only detaches it.
it.each([
  ['taken out and put back', (element: Element) => element.remove()],
  ['shown elsewhere after its place was cleaned', (element: Element) => ko.removeNode(element)],
])('keeps a view without clean-up alive while it is %s', async (_, leave) => {
  const { element } = await placeElement();
  const config = makeConfig('kept', { cleanupMode: 'none' });
  element.config = config;
  await whenReady();
  const content = element.querySelector('b') as Element;
  expect(content.textContent).toBe('kept');
  leave(element);
  await whenReady();
  // This replaces the whole body, so other is a new element, and only the config object carries
  // the view over.
  const { element: other } = await placeElement();
  other.config = config;
  await whenReady();
  // Compared by identity: an equal copy of the b would mean that the view had been built again.
  expect(other.querySelector('b')).toBe(content);
});

it('makes configs from modules, with the page’s loader or others', async () => {
  class Details {
    constructor(readonly params: unknown) {}
  }
  registerModules({ 'test/details': async () => ({ default: Details }) });
  registerTexts({ 'test/details.html': async () => '<i>a</i><i>b</i>' });
  const paths = { viewPath: 'test/details.html', viewModelPath: 'test/details' };
  const config = await ModuleElementUtils.createConfig({ ...paths, params: 7 });
  expect(config.view).toHaveLength(2);
  expect(config.viewModel).toEqual(new Details(7));

  // A loader of one's own is called with a list of ids and a success callback, and it gets the
  // view path with the prefix "text!".
  const view = vi.fn((_ids: [string], success: (text: string) => void) => success('own'));
  const own = await ModuleElementUtils.createConfig({ ...paths, require: { view } });
  expect(own.view[0].textContent).toBe('own');
  expect(view.mock.lastCall?.[0]).toEqual(['text!test/details.html']);
  expect(await ModuleElementUtils.createView({})).toEqual([]);
});
