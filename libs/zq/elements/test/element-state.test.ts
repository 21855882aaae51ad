/*
 * Drives an element's state by hand through creation, pause, reset and disposal of its bindings,
 * and checks what shows on the outside: the class on the element, the calls of the callbacks and
 * whether the page is busy. Most tests build a state on an element in the body, start a cycle with
 * a callback, then resolve, reject or dispose the binding provider. Creation goes on
 * asynchronously, so they wait for the page to be ready before they look at the outcome. The busy
 * context belongs to the whole page, so a creation left pending would also hold up the tests that
 * follow.
 */
import { describe, expect, it, vi } from 'vitest';
import { Context } from 'zqs/zqcontext';
import { registerElement } from 'zqs/zqcustomelement-registry';
import {
  type BindingProviderMarks,
  CACHED_BINDING_PROVIDER,
  CHILD_BINDING_PROVIDER,
  ComponentState,
  type ElementBindingProvider,
  ElementState,
} from 'zqs/zqcustomelement-utils';
import type { ComponentMetadata } from 'zqs/zqmetadatautils';
import { services } from 'zqs/zqservices';
import { catchPageError } from './page-errors';

const page = Context.getPageContext().getBusyContext();
/**
 * An empty provider is enough, since the tests only hand it over and compare it by identity.
 */
const provider: ElementBindingProvider = { __CleanNode() {} };

/**
 * Each call makes a new class, because the browser refuses to register the same constructor under
 * two tag names. The class has no lifecycle callbacks, so adding or removing an element leaves the
 * state to the test.
 */
function register(tagName: string, metadata: ComponentMetadata = {}) {
  registerElement(
    tagName,
    { descriptor: { metadata }, stateClass: ElementState },
    class extends HTMLElement {},
  );
}

register('zq-state-test');

/** An element in the page, with a state that the test drives as the element's bridge would. */
function makeState(bindingProvider = 'none', tagName = 'zq-state-test'): ElementState {
  // The attribute names the provider on the element itself, so marks on its ancestors don't matter
  // here. The element joins the page before its state is made, as the provider of a disconnected
  // element can't be determined.
  const element = document.createElement(tagName);
  element.setAttribute('data-zq-binding-provider', bindingProvider);
  document.body.append(element);
  return new ElementState(element);
}

/**
 * Starting a cycle need not leave the state creating, so the callback is handed over only when it
 * does. Errors thrown on the way reach the caller.
 */
function create(state: ElementState, callback: () => unknown = () => {}): void {
  state.startCreationCycle();
  if (state.isCreating()) state.setCreateCallback(callback);
}

describe('the creation of an element', () => {
  it('keeps the page busy until what the create callback promised has settled', async () => {
    const state = makeState();
    // It is assigned only when the callback runs, so the test must wait for that call before it
    // can use it.
    let finish!: () => void;
    const callback = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)));
    create(state, callback);
    // Even with no bindings to wait for, the callback doesn't run within the call that hands it
    // over.
    expect(callback).not.toHaveBeenCalled();
    expect(page.toString()).toContain('<zq-state-test> is being upgraded.');
    await vi.waitFor(() => expect(callback).toHaveBeenCalled());
    // The callback has run but its promise is still open, so the element isn't marked as complete
    // yet.
    expect(state.Element.className).toBe('');
    finish();
    await page.whenReady();
    expect(state.Element.className).toBe('zq-complete');
  });

  it('waits for the bindings where there are any, and takes property sets while they are applied', async () => {
    const state = makeState('observable');
    const callback = vi.fn();
    // Samples the answer at four moments: before the cycle (false), once it has started (true),
    // after the callback is handed over and the bindings are awaited (false), and while they are
    // applied (true).
    const accepts = [state.allowPropertySets()];
    state.startCreationCycle();
    accepts.push(state.allowPropertySets());
    state.setCreateCallback(callback);
    accepts.push(state.allowPropertySets());
    state.startApplyingBindings();
    accepts.push(state.allowPropertySets());
    expect(accepts).toEqual([false, true, false, true]);
    expect(callback).not.toHaveBeenCalled();
    state.resolveBindingProvider(provider);
    await page.whenReady();
    expect(callback).toHaveBeenCalledOnce();
    expect(state.getBindingProvider()).toBe(provider);
  });

  // A synchronous throw and a rejected promise must end the same way, in the class for failure and
  // a page that is ready again.
  it.each([
    [
      'throws',
      () => {
        throw new Error('no component');
      },
    ],
    ['rejects', () => Promise.reject(new Error('no component'))],
  ])('fails when the create callback %s: the page gets ready and the error shows', async (_how, callback) => {
    const state = makeState();
    // The failure surfaces as an unhandled rejection, so the listener has to be in place before
    // the creation starts. That is why the creation is passed in as the action.
    const error = await catchPageError('unhandledrejection', () => create(state, callback));
    expect(error).toEqual(new Error('no component'));
    expect(state.Element.className).toBe('zq-incomplete');
    await page.whenReady();
  });

  it('fails for an unknown binding provider and leaves the page ready', async () => {
    const state = makeState('sql');
    // This error comes synchronously out of the creation calls, not as a rejection. The id in the
    // text is empty because the element has none.
    expect(() => create(state)).toThrow("zq-state-test with id '': Unknown binding provider 'sql'.");
    expect(state.Element.className).toBe('zq-incomplete');
    await page.whenReady();
  });

  it('ends silently when the bindings are disposed before it is finished', async () => {
    const state = makeState('observable');
    const callback = vi.fn();
    create(state, callback);
    state.disposeBindingProvider();
    await page.whenReady();
    // A late report of completion must not revive a creation that the disposal has ended: the
    // class stays the one for failure.
    state._updateComponentState(ComponentState.Complete);
    expect(callback).not.toHaveBeenCalled();
    expect(state.Element.className).toBe('zq-incomplete');
  });

  it('goes on after the element was moved, and holds no busy state while it is out of the page', async () => {
    const state = makeState('observable');
    const callback = vi.fn();
    create(state, callback);
    state.Element.remove();
    state.pauseCreationCycle();
    // The provider is still unresolved here, so this wait ends only because the pause has given up
    // the busy state.
    await page.whenReady();
    document.body.append(state.Element);
    // The same callback is handed over a second time, yet one call is expected in the end: the
    // paused cycle must not run it as well.
    create(state, callback);
    expect(page.isReady()).toBe(false);
    state.resolveBindingProvider(provider);
    await page.whenReady();
    expect(callback).toHaveBeenCalledOnce();
    expect(state.isComplete()).toBe(true);
  });
});

describe('a complete element', () => {
  it('is created again when it comes back into the page, without waiting for bindings', async () => {
    const state = makeState('observable');
    // An expectation that fails in here makes the callback throw, which would end the creation as
    // failed and show in the class checked last.
    const callback = vi.fn(() => expect(state.allowPropertySets()).toBe(true));
    create(state, callback);
    state.resolveBindingProvider(provider);
    await page.whenReady();
    // The provider is not resolved again after this. The second creation completes with what the
    // first one obtained, though the element still names bindings to wait for.
    state.resetCreationCycle();
    expect(state.Element.className).toBe('');
    create(state, callback);
    await page.whenReady();
    expect(callback).toHaveBeenCalledTimes(2);
    expect(state.Element.className).toBe('zq-complete');
  });

  it('survives a bad value from its bindings and is still created after its next move', async () => {
    const state = makeState('observable');
    create(state);
    state.resolveBindingProvider(provider);
    await page.whenReady();
    // The element is already complete, so the rejection must neither mark it as failed nor block
    // the next cycle.
    state.rejectBindingProvider(new Error('bad value'));
    state.resetCreationCycle();
    create(state);
    await page.whenReady();
    expect(state.Element.className).toBe('zq-complete');
  });

  it('comes back to life when its bindings were disposed while it was out of the page', async () => {
    const state = makeState('observable');
    const rebound = vi.fn();
    state.setRebindCallback(rebound);
    create(state);
    state.resolveBindingProvider(provider);
    await page.whenReady();
    state.resetCreationCycle();
    state.disposeBindingProvider();
    create(state);
    // Bindings applied to the element again replace the disposed ones. The second call checks that
    // the rebind callback runs once and not with each application.
    state.startApplyingBindings();
    state.startApplyingBindings();
    await page.whenReady();
    expect(state.Element.className).toBe('zq-complete');
    expect(rebound).toHaveBeenCalledOnce();
  });

  it('tells whoever backs it when its bindings are disposed', async () => {
    const state = makeState();
    const disposed = vi.fn();
    state.setBindingsDisposedCallback(disposed);
    create(state);
    await page.whenReady();
    // Unlike a disposal during creation, this one leaves a complete element complete and only
    // calls the registered callback.
    state.disposeBindingProvider();
    expect(disposed).toHaveBeenCalledOnce();
    expect(state.isComplete()).toBe(true);
  });
});

describe('the binding provider of an element', () => {
  // Replaces the whole body, so elements of earlier tests can't be found in place of the new one.
  function place(markup: string): Element {
    document.body.innerHTML = markup;
    return document.querySelector('zq-state-test') as Element;
  }

  // Without a mark the page's own provider applies, here "observable". In the second row the empty
  // mark on the inner ancestor doesn't count, and the search goes on to the outer one with "vdom".
  it.each([
    ['that of the page', '<p><zq-state-test></zq-state-test></p>', 'observable'],
    [
      'that of its nearest marked ancestor',
      '<p data-zq-binding-provider="vdom"><b data-zq-binding-provider=""><zq-state-test>',
      'vdom',
    ],
  ])('is %s', (_whose, markup, type) => {
    expect(new ElementState(place(markup) as HTMLElement).getBindingProviderType()).toBe(type);
  });

  it('is that which an ancestor sets for its descendants, and is remembered on the way', () => {
    const element = place('<div><p><zq-state-test></zq-state-test></p></div>') as HTMLElement;
    // The type is set as a property on the outermost ancestor. The paragraph between has no mark,
    // and afterwards it holds the found type itself.
    Object.assign(document.querySelector('div') as Element, { [CHILD_BINDING_PROVIDER]: 'vdom' });
    expect(new ElementState(element).getBindingProviderType()).toBe('vdom');
    expect((element.parentElement as BindingProviderMarks)[CACHED_BINDING_PROVIDER]).toBe('vdom');
  });

  it('is that of the place which an open popup around it has left', () => {
    const element = place(
      '<div data-zq-binding-provider="vdom"><hr></div><p><zq-state-test></zq-state-test></p>',
    );
    const { popups } = services;
    // The paragraph acts as the open popup and the rule as its placeholder. The search has to go
    // on from the placeholder to reach the marked ancestor, as the popup itself is not inside it.
    const getPlaceholder = (node: Node) =>
      node === element.parentElement ? document.querySelector('hr') : null;
    Object.assign(services, { popups: { getPlaceholder } });
    expect(new ElementState(element as HTMLElement).getBindingProviderType()).toBe('vdom');
    // The services are shared, so the original goes back for whatever runs next.
    services.popups = popups;
  });

  it('cannot be found outside the page', () => {
    const element = place('<div><p><zq-state-test id="lost"></zq-state-test></p></div>') as HTMLElement;
    // The element keeps its parents, but the topmost one no longer hangs in the document, so the
    // search ends without an answer.
    document.querySelector('div')?.remove();
    expect(() => new ElementState(element).getBindingProviderType()).toThrow(
      "zq-state-test with id 'lost': Cannot determine binding provider for a disconnected subtree.",
    );
  });
});

describe('the descriptive text', () => {
  // The rows show the precedence: a label wins over a title and has its white space trimmed and
  // collapsed, a referenced element wins over the hint, and the hint serves when the reference
  // leads nowhere. With nothing set the text is empty, not null.
  it.each([
    [{ 'aria-label': ' Pump \n room ', title: 'no' }, 'Pump room'],
    [{ 'labelled-by': 'label', 'label-hint': 'no' }, 'Pressure'],
    [{ 'labelled-by': 'missing', 'label-hint': 'Bar' }, 'Bar'],
    [{ 'aria-labelledby': 'label' }, 'Pressure'],
    [{}, ''],
  ])('of %o is %j', (attributes, text) => {
    const state = makeState();
    document.body.insertAdjacentHTML('beforeend', '<span id="label">Pressure</span>');
    for (const [name, value] of Object.entries(attributes)) state.Element.setAttribute(name, value as string);
    expect(state.getDescriptiveText()).toBe(text);
  });
});

it('patches classes without touching those in both sets', () => {
  const state = makeState();
  state.Element.className = 'own a b';
  // Of the old set {a, b} and the new set {b, c}, "a" goes, "c" is added at the end and "b" keeps
  // its place. "own" is in neither set and stays.
  state.PatchClasses(new Set(['a', 'b']), new Set(['b', 'c']));
  expect(state.Element.className).toBe('own b c');
});
