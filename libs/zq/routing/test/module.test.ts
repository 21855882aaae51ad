/*
 * Tests the zqModule binding on elements and on virtual regions: loading, replacing, caching,
 * failing, scrolling and animating modules. A helper registers a module under a name and returns
 * the list in which its view models note their lifecycle calls; another binds a fresh page to a
 * config. Tests then change an observable name or config and wait for the page to be ready before
 * they look at the DOM and the list. Registrations go by name, so a later one under the same name
 * serves the next load.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { registerModules, registerTexts } from 'zqs/zqloader';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqmodule';
import { ModuleAnimations } from 'zqs/zqmoduleanimations';
import { whenReady } from '../../test/page';

/**
 * The content is 90px high in a box of 20px, which leaves 70px to scroll, enough for the position
 * of 30 that tests set.
 */
const SCROLLED_LIST = '<ul style="height: 20px; overflow: auto"><li style="height: 90px"></li></ul>';

/** Registers a module whose view shows its name, and gives the calls that its view models get. */
function makeModule(
  name: string,
  view = '<h1 data-bind="text: title"></h1><!-- ko if: true --><p>body</p><!-- /ko -->',
) {
  // One list serves all view models made from this registration, so counting "new" tells how many
  // were created.
  const calls: string[] = [];
  class ViewModel {
    title = name;
    params: unknown;
    constructor(params: unknown) {
      this.params = params;
      calls.push('new');
    }
    handleAttached() {
      calls.push('attached');
    }
    handleBindingsApplied() {
      // Reads the heading from the page, so the entry holds the bound title only if the bindings
      // have been applied by then.
      calls.push(`bound ${document.querySelector('h1')?.textContent}`);
    }
    handleDetached() {
      calls.push('detached');
    }
    handleTransitionCompleted() {
      calls.push('completed');
    }
    dispose() {
      calls.push('disposed');
    }
  }
  registerModules({ [name]: async () => ({ default: ViewModel }) });
  registerTexts({ [`${name}.html`]: async () => view });
  return calls;
}

function bindRegion(config: unknown, markup = '<main data-bind="zqModule: config"></main>'): HTMLElement {
  document.body.innerHTML = `<div id="page">${markup}</div>`;
  const page = document.querySelector('#page') as HTMLElement;
  // Returns without waiting for the module to load, which lets a test look at the busy region
  // first.
  ko.applyBindings({ config }, page);
  return page;
}

describe.each([
  ['an element', '<main data-bind="zqModule: config"></main>'],
  ['a virtual region', '<main>before<!-- ko zqModule: config --><!-- /ko -->after</main>'],
])('in %s', (_, markup) => {
  it('shows one module after the other and ends the old one', async () => {
    const first = makeModule('test/first');
    const second = makeModule('test/second');
    const name = ko.observable('test/first');
    // The config is a plain object with an observable inside, so a change of the name alone has to
    // update the region.
    const page = bindRegion({ name, params: { id: 7 } }, markup);
    await whenReady();
    expect(page.querySelector('h1')?.textContent).toBe('test/first');
    expect(first).toEqual(['new', 'attached', 'bound test/first', 'completed']);

    name('test/second');
    await whenReady();
    expect([...page.querySelectorAll('h1, p')].map((element) => element.textContent)).toEqual([
      'test/second',
      'body',
    ]);
    expect(first.slice(-2)).toEqual(['detached', 'disposed']);

    // Cleaning the surrounding node ends the module that is still shown, without another one
    // following it.
    ko.cleanNode(page);
    expect(second.at(-1)).toBe('disposed');
  });

  it('keeps modules with a cache key alive', async () => {
    // Typed text and a scroll position live only in the DOM, so they would be lost if the view
    // were built again.
    const cached = makeModule('test/cached', `<input>${SCROLLED_LIST}`);
    makeModule('test/other');
    const config = ko.observable({ name: 'test/cached', cacheKey: 'kept' } as object);
    const page = bindRegion(config, markup);
    await whenReady();
    const input = page.querySelector('input') as HTMLInputElement;
    input.value = 'typed';
    page.querySelector('ul')?.scrollTo(0, 30);
    config({ name: 'test/other' });
    await whenReady();
    config({ name: 'test/cached', cacheKey: 'kept' });
    await whenReady();
    expect(page.querySelector('input')).toBe(input);
    expect(page.querySelector('ul')?.scrollTop).toBe(30);
    // The same module with other settings is still the same.
    const attached = vi.fn();
    // Changes the parameters and then the module without a wait between, so the cached module is
    // asked for again and left at once.
    config({ name: 'test/cached', cacheKey: 'kept', params: 2 });
    config({ name: 'test/other' });
    await whenReady();
    config({ name: 'test/cached', cacheKey: 'kept', lifecycleListener: { attached } });
    await whenReady();
    expect(attached).toHaveBeenCalledOnce();
    ko.cleanNode(page);
    const countCalls = (name: string) => cached.filter((call) => call === name).length;
    // The module was shown several times, yet it is created once, and disposed once when the page
    // is cleaned.
    expect([countCalls('new'), countCalls('disposed')]).toEqual([1, 1]);
  });
});

it('drops a load that a newer wish has overtaken', async () => {
  const calls = makeModule('test/slow');
  makeModule('test/quick');
  let finish!: (view: string) => void;
  // The text of the view stays pending until the test calls finish, while the module's class loads
  // at once.
  registerTexts({ 'test/slow.html': () => new Promise((resolve) => (finish = resolve)) });
  const name = ko.observable('test/slow');
  const page = bindRegion({ name });
  const region = page.querySelector('main') as HTMLElement;
  expect(region.ariaBusy).toBe('true');
  name('test/quick');
  await whenReady();
  expect(region.ariaBusy).toBeNull();
  // The slow view arrives after the quick module is shown. The timer turn below gives a wrong late
  // update the chance to appear.
  finish('<h1>too late</h1>');
  await new Promise((resolve) => setTimeout(resolve));
  expect(page.querySelector('h1')?.textContent).toBe('test/quick');
  // An empty list means that not even a view model was made for the overtaken load.
  expect(calls).toEqual([]);
});

it('logs a module that fails to load and lets the page get ready', async () => {
  const error = vi.fn();
  Logger.option('writer', { error });
  bindRegion({ name: 'test/missing' });
  await whenReady();
  expect(error).toHaveBeenCalledWith('zqModule failed to load text!test/missing.html');
});

it.each([
  ['a module', {}],
  ['one to keep', { cacheKey: 'lost' }],
])('tells its listener that %s cannot be shown, and tries again when asked to', async (_, more) => {
  Logger.option('writer', { error() {} });
  // The view model has no property "missing", so the binding throws after the view has loaded and
  // the view model exists.
  const calls = makeModule('test/lost', '<p data-bind="text: missing.text"></p>');
  const failed = vi.fn();
  const config = ko.observable({ name: 'test/lost', lifecycleListener: { failed }, ...more });
  const page = bindRegion(config);
  await whenReady();
  registerTexts({ 'test/lost.html': () => Promise.reject(new Error('offline')) });
  // The config object is the same as before, so subscribers have to be told explicitly to make the
  // region try again.
  config.valueHasMutated();
  await whenReady();
  // One failure comes from the binding and one from the rejected load.
  expect(failed).toHaveBeenCalledTimes(2);
  makeModule('test/lost');
  config.valueHasMutated();
  await whenReady();
  expect(page.querySelector('h1')?.textContent).toBe('test/lost');
  // The sound view has one paragraph of its own, so a second one would be left over from the
  // failed view.
  expect(page.querySelectorAll('p')).toHaveLength(1);
  expect(failed).toHaveBeenCalledTimes(2);
  // Only the first try got as far as a view model, and it must be disposed although its view was
  // never shown properly.
  expect(calls.filter((call) => call === 'disposed')).toHaveLength(1);
});

it('makes room for the next module, whatever goes wrong in one', async () => {
  Logger.option('writer', { error() {} });
  const fail = () => {
    throw new Error('failed');
  };
  // The default export is an object instead of a class and serves as the view model itself; it
  // throws both on completion and on disposal.
  registerModules({
    'test/failing': async () => ({ default: { handleTransitionCompleted: fail, dispose: fail } }),
  });
  registerTexts({ 'test/failing.html': async () => 'failing' });
  makeModule('test/broken', '<p data-bind="text: missing.text"></p>');
  makeModule('test/sound', '<p>sound</p>');
  const name = ko.observable('test/failing');
  const page = bindRegion({ name, animation: ModuleAnimations.fade });
  for (const next of ['test/failing', 'test/broken', 'test/sound']) {
    // The first value equals the one that the observable already holds, so Knockout announces no
    // change and this round only waits for the first module.
    name(next);
    await whenReady();
  }
  // The leaving view may still be fading out, so the text is checked until nothing but the last
  // module is left.
  await vi.waitFor(() => expect(page.textContent).toBe('sound'));
});

it('shows each module from its top, and a kept one from where it was left', async () => {
  const tall = '<div style="height: 900px"></div>';
  makeModule('test/first', tall);
  makeModule('test/second', tall);
  const config = ko.observable({ name: 'test/first', cacheKey: 'first' });
  bindRegion(config, '<main style="height: 90px; overflow: auto" data-bind="zqModule: config"></main>');
  const region = document.querySelector('main') as HTMLElement;
  const scrollTops: number[] = [];
  for (const module of ['first', 'second', 'first']) {
    config({ name: `test/${module}`, cacheKey: module });
    await whenReady();
    scrollTops.push(region.scrollTop);
    // Scrolls after the position was noted. The first module starts at 0 and is left at 50, the
    // second starts at 0 again, and the first comes back at 50, which gives 0, 0, 50.
    region.scrollTop = 50;
  }
  expect(scrollTops).toEqual([0, 0, 50]);
});

it('does not depend on what callbacks read', async () => {
  const calls = makeModule('test/reading');
  const observable = ko.observable(0);
  // The callback reads an observable. If the binding tracked that read, the write below would load
  // the module anew and a second "new" would be noted.
  bindRegion({ name: 'test/reading', lifecycleListener: { attached: () => observable() } });
  await whenReady();
  observable(1);
  await whenReady();
  expect(calls.filter((call) => call === 'new')).toHaveLength(1);
});

it('shows given nodes once', () => {
  const source = document.createElement('p');
  source.innerHTML = '<b></b><i></i>';
  const view = source.childNodes;
  // Keeps the nodes in an array of their own, since the live list is empty once the region has
  // taken them.
  const nodes = [...view];
  const config = ko.observable({ view, viewModel: {} } as object);
  const page = bindRegion(config);
  expect(page.querySelectorAll('b, i')).toHaveLength(2);
  config({});
  expect(page.querySelectorAll('b, i')).toHaveLength(0);
  // Given nodes need no loading, so the binding works at once and its errors come out of the write
  // to the observable.
  expect(() => config({ view: nodes, viewModel: {} })).toThrow(
    'cannot apply binding on a previously cleaned view.',
  );
  expect(() => config({ view: 7 })).toThrow('The View (7) has an unsupported type');
});

it.each([
  ['fragment', (template: HTMLTemplateElement) => template.content],
  ['list', (template: HTMLTemplateElement) => template.content.childNodes],
])('keeps a view whose %s is given again, which is empty by then, until that is cleared', (_, getView) => {
  const template = document.createElement('template');
  // The space before the b makes a text node, so the view does not start with an element.
  template.innerHTML = ' <b></b>';
  const [view, viewModel] = [getView(template), {}];
  const config = ko.observable({ view, viewModel } as object);
  const page = bindRegion(config);
  const content = page.querySelector('b');
  // The nodes have moved into the region, so the fragment or list is empty now. Being the same
  // object, it must still stand for the view that is shown.
  config({ view, viewModel });
  expect(page.querySelector('b')).toBe(content);
  config({ view: null });
  expect(page.querySelector('b')).toBeNull();
});

it('keeps both views in the page while an animation runs', async () => {
  makeModule('test/old', `<h1 data-bind="text: title"></h1>${SCROLLED_LIST}`);
  const overtaken = makeModule('test/new');
  let finish!: () => void;
  const animation = {
    // Without this the first module would wait for finish as well, although no old view is there
    // to leave.
    canAnimate: ({ isInitial }: { isInitial: boolean }) => !isInitial,
    prepareAnimation: () => ({ oldViewParent: document.querySelector('aside') as Element }),
    // Each animation stores its own resolver in finish, and runs until the test calls it.
    animate: () => new Promise<void>((resolve) => (finish = resolve)),
  };
  const name = ko.observable<string | undefined>();
  const page = bindRegion({ name, animation }, '<main data-bind="zqModule: config"></main><aside></aside>');
  // An empty region still waits for its first module, which follows none.
  name('test/old');
  await whenReady();
  page.querySelector('ul')?.scrollTo(0, 30);
  name('test/new');
  await vi.waitFor(() => expect(page.querySelector('main h1')?.textContent).toBe('test/new'));
  expect(page.querySelector('aside h1')?.textContent).toBe('test/old');
  // The only list is that of the old view, so its scroll position has to survive the move into the
  // aside.
  expect(page.querySelector('ul')?.scrollTop).toBe(30);
  // Saved before the next change, whose animation overwrites finish.
  const finishFirst = finish;
  name('test/old');
  // The second change comes while the first animation still runs, so the aside holds the first old
  // view and the overtaken new one.
  await vi.waitFor(() => expect(page.querySelectorAll('aside h1')).toHaveLength(2));
  // The later animation ends before the earlier one, so each has to clear its own view whatever
  // the order.
  finish();
  finishFirst();
  await whenReady();
  expect(page.querySelector('aside')?.childNodes).toHaveLength(0);
  expect(overtaken).not.toContain('completed');
});
