/*
 * Checks when a busy context counts as ready, and which context an element belongs to. All tests
 * share the context of the page, so each one resolves or clears the states that it adds, or the
 * next would wait for them. Some replace functions in the shared services object to steer binding
 * updates and component metadata; the originals are put back after each test.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { SURROGATE_ATTR } from 'zqs/zqattributes';
import { Context } from 'zqs/zqcontext';
import { Logger } from 'zqs/zqlogger';
import { services } from 'zqs/zqservices';

const page = Context.getPageContext().getBusyContext();
const { deliverBindingUpdates, getElementMetadata } = services;

afterEach(() => Object.assign(services, { deliverBindingUpdates, getElementMetadata }));

function busyContextOf(selector: string) {
  return Context.getContext(document.querySelector(selector) as Element).getBusyContext();
}

describe('busy states', () => {
  it('keep the page busy until all are resolved and a later task has confirmed it', async () => {
    const resolveFirst = page.addBusyState({ description: 'first' });
    const resolveSecond = page.addBusyState({ description: () => 'second' });
    const ready = vi.fn();
    page.whenReady().then(ready);
    resolveFirst();
    resolveSecond();
    // Resolving the last state isn't enough: the context stays busy until a later task has
    // confirmed it. The microtask awaited next must not be enough either.
    expect(page.isReady()).toBe(false);
    await Promise.resolve();
    expect(ready).not.toHaveBeenCalled();
    await page.whenReady();
    expect(ready).toHaveBeenCalled();
    expect(page.isReady()).toBe(true);
    // A resolver works once. A second call throws, and the message holds the description, also
    // when that is given as a function.
    expect(resolveSecond).toThrow(/^Busy state has already been resolved:\n.*second/);
  });

  it('count when a delivered binding update adds them', async () => {
    let resolve!: () => void;
    const deliver = vi.fn(() => {
      // Only the first delivery adds a state. If each one did, the page would never become ready.
      resolve ??= page.addBusyState({ description: 'started by an update' });
    });
    services.deliverBindingUpdates = deliver;
    // A state that is resolved at once still sets off the check for readiness, which delivers the
    // binding updates.
    page.addBusyState({ description: 'work' })();
    const ready = vi.fn();
    page.whenReady().then(ready);
    await vi.waitFor(() => expect(deliver).toHaveBeenCalled());
    await new Promise((done) => setTimeout(done));
    expect(ready).not.toHaveBeenCalled();
    resolve();
    await page.whenReady();
    expect(ready).toHaveBeenCalled();
  });

  it('reject whoever waits when delivering binding updates fails', async () => {
    Logger.option('level', Logger.LEVEL_NONE);
    services.deliverBindingUpdates = () => {
      throw new Error('broken binding');
    };
    await expect(page.whenReady()).rejects.toThrow('broken binding');
  });

  it('are all resolved by clear, and their resolvers do no harm', async () => {
    const resolvers = [1, 2].map((n) => page.addBusyState({ description: `state ${n}` }));
    page.clear();
    await page.whenReady();
    // After clear a late resolver call is ignored, unlike the second call of an ordinary resolver,
    // which throws.
    for (const resolve of resolvers) expect(resolve).not.toThrow();
  });

  it('name what is pending when the wait has a limit', async () => {
    const resolve = page.addBusyState({ description: 'slow work' });
    await expect(page.whenReady(5)).rejects.toThrow(/slow work/);
    // The time limit rejects only the wait. The state itself stays until it is resolved here.
    resolve();
  });

  it('are held for put-off renders, one for each', async () => {
    let finish!: () => void;
    const render = new Promise<void>((resolve) => {
      finish = resolve;
    });
    Context.__addVDomPromise(render, 'render');
    expect(page.isReady()).toBe(false);
    // Asking twice is deliberate: each check looks at the pending renders, but one render must not
    // be entered as two states.
    expect(page.isReady()).toBe(false);
    expect(page._statesMap.size).toBe(1);
    Context.__removeVDomPromise(render);
    finish();
    await page.whenReady();
  });
});

describe('the context of an element', () => {
  it('is its own where marked, and keeps the enclosing ones busy', async () => {
    document.body.innerHTML =
      '<div id="outer" data-zq-context><p id="inner" data-zq-context><b></b></p></div>';
    const inner = busyContextOf('b');
    expect(inner).toBe(busyContextOf('#inner'));
    expect(inner).not.toBe(busyContextOf('#outer'));
    const resolve = inner.addBusyState({ description: 'inner work' });
    expect(busyContextOf('#outer').isReady()).toBe(false);
    expect(page.isReady()).toBe(false);
    resolve();
    await inner.whenReady();
    // Readiness moves outwards step by step: when the inner context is ready, the page around it
    // still has to confirm its own.
    expect(page.isReady()).toBe(false);
    await page.whenReady();
  });

  it('is that around the placeholder for an open popup', () => {
    // The layer stands outside "home" in the document, but its attribute names the placeholder by
    // id, and the search for a context goes on from there.
    document.body.innerHTML = `
      <div id="home" data-zq-context><i id="placeholder"></i></div>
      <div id="layer" ${SURROGATE_ATTR}="placeholder"><b></b></div>`;
    expect(busyContextOf('b')).toBe(busyContextOf('#home'));
  });

  it('is made for the child of a slot that declares it, until the component is complete', () => {
    // The empty key is the default slot, which takes children without a slot attribute, as both
    // are here. Only the first component lacks "zq-complete", so only its child becomes the host
    // of a context; the other falls back to the page.
    const metadata = { slots: { '': { implicitBusyContext: true } } };
    services.getElementMetadata = (tagName) => (tagName === 'x-tabs' ? metadata : undefined);
    document.body.innerHTML =
      '<x-tabs><b id="early"></b></x-tabs><x-tabs class="zq-complete"><b id="late"></b></x-tabs>';
    expect(busyContextOf('#early')._hostNode?.id).toBe('early');
    expect(busyContextOf('#late')).toBe(page);
  });
});
