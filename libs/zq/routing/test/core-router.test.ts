/*
 * Drives the core router and its adapters in a real browser, through the page's own history and
 * location. The address cases write routes and read them back. The router cases move with go(),
 * sync() or the history and look at the states, the address or the calls that result. The last
 * group follows a state on to the bindings, views and view models made from it. One variable holds
 * the root router for the clean-up after each test, so a test makes no more than one root that
 * way.
 */
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { BindingRouterAdapter } from 'zqs/zqbindingrouteradapter';
import { type CoreRouteConfig, CoreRouter, type CoreRouterOptions } from 'zqs/zqcorerouter';
import 'zqs/zqinputtext';
import { registerModules, registerTexts } from 'zqs/zqloader';
import { Logger } from 'zqs/zqlogger';
import { ModuleBinding } from 'zqs/zqmodule';
import 'zqs/zqmodule-element';
import { ModuleRouterAdapter } from 'zqs/zqmodulerouter-adapter';
import { UrlParamAdapter } from 'zqs/zqurlparamadapter';
import { UrlPathAdapter } from 'zqs/zqurlpathadapter';
import { bind, whenReady } from '../../test/page';

const startAddress = location.href;
let root: CoreRouter | undefined;

function createRoot(routes: CoreRouteConfig[], options?: CoreRouterOptions): CoreRouter {
  root = new CoreRouter(routes, { urlAdapter: new UrlPathAdapter('/plant'), ...options });
  return root;
}

/** Goes through the history and waits until the routers had the time to follow. */
async function walkHistory(steps: number): Promise<void> {
  // The listener has to be there before the step is taken, because history.go() returns at once
  // and popstate comes later.
  const walked = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
  history.go(steps);
  await walked;
  await whenReady();
}

beforeEach(() => history.replaceState(null, '', '/plant'));

afterEach(() => {
  root?.destroy();
  history.replaceState(null, '', startAddress);
});

describe('addresses', () => {
  it.each([
    [
      'names parameters in their order',
      [{ path: 'a', params: { b: 1, a: 'x y', c: null } }],
      'a;a=x%20y;b=1',
    ],
    ['encodes its own signs', [{ path: 'a/b', params: { 'p;q': '=&?#/' } }], 'a%2Fb;p%3Bq=%3D%26%3F%23%2F'],
    [
      'puts declared parameters into the path',
      [
        { path: 'item', params: { id: 7, tab: 2 }, pathParams: ['id'] },
        { path: 'edit', params: {} },
      ],
      'item;tab=2/7/edit',
    ],
  ])('%s', (_, routes, text) => {
    // A null parameter is left out and the others are sorted by name, while a declared path
    // parameter gets a segment of its own: id 7 turns into "/7" behind "item;tab=2".
    expect(new UrlPathAdapter('/base').getUrlForRoutes(routes)).toBe(`/base/${text}`);
    // The query already holds an older value between two other parameters. The new one must take
    // its place and leave both neighbours as they are, even the bare "=" in "a=b".
    history.replaceState(null, '', '?first=1&_zqCoreRouter=old&last=a=b');
    const adapter = new UrlParamAdapter('/page');
    const address = adapter.getUrlForRoutes(routes);
    expect(address).toBe(`/page?first=1&_zqCoreRouter=${encodeURIComponent(text)}&last=a=b`);

    history.replaceState(null, '', address);
    const { path, params, pathParams = [] } = routes[0] as (typeof routes)[0] & { pathParams?: string[] };
    // A segment such as "7" carries no name, so reading needs the same pathParams as writing to
    // find the id again.
    const [read] = adapter.getRoutesForUrl({ offset: 0, pathParams });
    const written = Object.entries(params).filter(([, value]) => value !== null);
    expect({ ...read.params }).toEqual(Object.fromEntries(written.map(([name, v]) => [name, String(v)])));
    expect(read.path).toBe(path);
  });

  it('reads what people may have typed', () => {
    const adapter = new UrlPathAdapter('/base/');
    expect(adapter.getRoutesForUrl(undefined, '/base/')).toEqual([{ path: '', params: {} }]);
    const [{ path, params }] = adapter.getRoutesForUrl(undefined, '/base/%zz;;a=1;__proto__=x;flag');
    expect([path, params.a, params.flag]).toEqual(['%zz', '1', '']);
    expect(Object.getPrototypeOf(params)).toBeNull();
  });

  it('can not lead to another host', () => {
    const routes = [
      { path: '', params: {} },
      { path: 'example.org', params: {} },
    ];
    // Joined plainly, the empty first path would give "//example.org", which browsers take for the
    // address of another host. Resolving the link against the page shows where it would lead.
    const url = new URL(new UrlPathAdapter().getUrlForRoutes(routes), location.href);
    expect(url.host).toBe(location.host);
    // Joined links begin with two slashes.
    history.replaceState(null, '', url);
    expect(new URL(new UrlParamAdapter().getUrlForRoutes(routes), location.href).host).toBe(location.host);
    expect(new UrlPathAdapter().getRoutesForUrl(undefined, url.pathname)).toEqual(routes);
  });
});

describe('a core router', () => {
  it('finds the first route that matches, and follows redirects', async () => {
    const router = createRoot([
      { path: '', redirect: 'home' },
      { path: 'home|start', detail: { icon: 'house' } },
      { path: /^item-\d+$/g },
      { path: 'broken', redirect: 'nowhere' },
    ]);
    expect(await router.sync()).toMatchObject({ path: 'home', detail: { icon: 'house' } });
    expect((await router.go({ path: 'start' })).path).toBe('start');
    // A pattern with the flag g keeps its lastIndex after a match. Unless that is reset, the
    // search in "item-2" would begin at index 6, the end of the text, and fail.
    for (const path of ['item-1', 'item-2']) expect((await router.go({ path })).path).toBe(path);
    // "homes" shows that a pattern must match the whole path, and "broken" that the error names
    // the path asked for, not the missing target of the redirect.
    for (const path of ['homes', 'broken', 'item-x']) {
      await expect(router.go({ path })).rejects.toThrow(`Router(root) has no state matching "${path}"`);
    }
    expect(location.pathname).toBe('/plant/item-2');
  });

  it('refuses wrong routes', () => {
    const configure = (path: unknown) => () => new CoreRouter([{ path } as CoreRouteConfig]);
    expect(configure('item/id')).toThrow('no path parameter found for segment id');
    expect(configure(7)).toThrow('Router path must be a string or RegExp');
  });

  it('changes only when all subscribers agree, also those of the state that is left', async () => {
    const router = createRoot([{ path: 'a' }, { path: 'b' }, { path: 'c' }]);
    await router.go({ path: 'a' });
    const child = router.createChildRouter([{ path: 'form' }, { path: 'help' }]);
    await child.go({ path: 'form' });
    const asked = vi.fn();
    // The subscriber belongs to the child, yet moving the parent asks it too, since that would end
    // the child's state. A rejected promise given to accept refuses the change, and its reason
    // becomes that of go().
    const stop = child.beforeStateChange.subscribe(({ state, accept }) => {
      asked(state.path);
      accept(Promise.reject('unsaved'));
    });
    await expect(router.go({ path: 'b' })).rejects.toBe('unsaved');
    expect([router._activeState?.path, location.pathname]).toEqual(['a', '/plant/a/form']);

    await child.go({ path: 'help' }).catch(() => {});
    // Back leads to /plant/a, where the child's path is empty, which explains the last call below.
    // The refusal then brings the address of the form back.
    await walkHistory(-1);
    expect(location.pathname).toBe('/plant/a/form');
    // Nobody is asked twice about one step.
    expect(asked.mock.calls).toEqual([['b'], ['help'], ['']]);

    stop();
    await router.go({ path: 'b' });
    expect(router.childRouter).toBeUndefined();
    // The child went when its parent left "a". Who still holds it gets an error instead of a move.
    await expect(child.go({ path: 'help' })).rejects.toThrow('Router(a) has gone with its state');
  });

  it('asks subscribers that know what somebody is typing who goes back, and keeps the address from the page', async () => {
    const router = createRoot([{ path: 'home' }, { path: 'edit' }]);
    await router.go({ path: 'home' });
    const { href } = location;
    await router.go({ path: 'edit' });
    const main = await bind('<zq-input-text></zq-input-text>');
    const field = main.querySelector('zq-input-text')!;
    // The page writes what is typed into the address. Back has already moved to the entry of
    // "home" by the time the subscribers are asked, so a late write could land in the wrong entry.
    field.addEventListener('valueChanged', () => history.replaceState(null, '', `?text=${field.value}`));
    await userEvent.type(field.querySelector('input')!, 'Press 4');
    const known: unknown[] = [];
    router.beforeStateChange.subscribe(() => known.push(field.value));
    await walkHistory(-1);
    expect(known).toEqual(['Press 4']);
    expect(location.href).toBe(href);
  });

  it('carries out the latest of several wishes, also one that comes from a subscriber', async () => {
    const router = createRoot([{ path: 'a' }, { path: 'b' }, { path: 'secret' }, { path: 'login' }]);
    const results = await Promise.allSettled([router.go({ path: 'a' }), router.go({ path: 'b' })]);
    // The overtaken wish is rejected without a reason, unlike the refusal with "unsaved" above.
    expect(results).toMatchObject([{ status: 'rejected', reason: undefined }, { status: 'fulfilled' }]);
    let login: Promise<unknown> | undefined;
    router.beforeStateChange.subscribe(({ state }) => {
      // The new wish is made while the first is still being asked about, and overtakes it. The
      // test for the path keeps the move to "login" from starting another.
      if (state.path === 'secret') login = router.go({ path: 'login' });
    });
    await expect(router.go({ path: 'secret' })).rejects.toBeUndefined();
    await login;
    expect([router._activeState?.path, location.pathname]).toEqual(['login', '/plant/login']);
  });

  it('hands further transitions to routers that are yet to come, in one step of the history', async () => {
    const router = createRoot([{ path: '' }, { path: 'items/{group}' }]);
    await router.sync();
    // Browsers stop counting their steps at fifty.
    const addStep = vi.spyOn(history, 'pushState');
    await router.go({ path: 'items', params: { group: 'x' } }, { path: 'item', params: { id: 7 } });
    const child = router.createChildRouter([{ path: '' }, { path: 'item/{id}' }]);
    // The id is still the number 7, so it was handed over as it is and not read from the address.
    // After Back, further down, it is the text "7".
    expect((await child.sync()).params).toEqual({ id: 7 });
    expect([location.pathname, addStep.mock.calls.length]).toEqual(['/plant/items/x/item/7', 1]);

    await router.go({ path: 'items', params: { group: 'x' } });
    expect([child._activeState?.path, router.childRouter]).toEqual(['', child]);
    await walkHistory(-1);
    expect(child._activeState).toMatchObject({ path: 'item', params: { id: '7' } });
  });

  it('tries again to show a state that could not be shown, in the same step of the history', async () => {
    const router = createRoot([{ path: '' }, { path: 'a' }]);
    await router.sync();
    const addStep = vi.spyOn(history, 'pushState');
    const show = vi.fn().mockRejectedValueOnce('offline');
    router.currentState.subscribe(({ complete }) => complete(show()));
    await expect(router.go({ path: 'a' })).rejects.toBe('offline');
    // The first try calls show() again and succeeds; the second finds the state shown and leaves
    // it alone. That makes two calls with the failed one, and still one entry in the history.
    for (let tries = 0; tries < 2; tries++) await router.go({ path: 'a' });
    expect([show.mock.calls.length, addStep.mock.calls.length]).toEqual([2, 1]);
  });

  it('keeps states out of the address where it should', async () => {
    const router = createRoot([{ path: 'orders' }, { path: 'other' }]);
    await router.go({ path: 'orders' });
    const steps = [{ path: '', redirect: 'first' }, { path: 'first' }, { path: 'second' }];
    const wizard = router.createChildRouter(steps, { tracksHistory: false });
    await wizard.sync();
    await wizard.go({ path: 'second' });
    expect(location.pathname).toBe('/plant/orders');
    // A view that is built anew for the same state finds its step again.
    const again = router.createChildRouter(steps, { tracksHistory: false });
    // The step is remembered with the state "orders", so the redirect from the empty path to
    // "first" is not followed. Leaving for "other" forgets it, as the last check shows.
    expect((await again.sync()).path).toBe('second');
    await router.go({ path: 'other' });
    expect((await router.createChildRouter(steps, { tracksHistory: false }).sync()).path).toBe('first');
  });
});

describe('the adapters of a core router', () => {
  it('offer its state to bindings and its modules to an element', async () => {
    registerModules({
      'test/list': async () => ({
        default: class {
          constructor(readonly params: object) {}
        },
      }),
    });
    registerTexts({ 'test/list.html': async () => '<p>list</p>' });
    const router = createRoot([
      { path: 'list', detail: { module: 'test/list' } },
      { path: 'gone', detail: { module: 'test/gone' } },
      { path: /.*/ },
    ]);
    await router.go({ path: 'list', params: { sort: 'name' } });
    const bound = new BindingRouterAdapter(router);
    const modules = new ModuleRouterAdapter(router);
    // The adapters were made after the move had ended, so there is no go() left to wait for while
    // the module loads.
    await whenReady();
    expect([bound.path(), bound.params()]).toEqual(['list', { sort: 'name' }]);
    const { view, viewModel } = modules.config();
    expect((view as Node[])[0].textContent).toBe('list');
    expect(viewModel).toMatchObject({ params: { parentRouter: router, state: bound.state() } });

    const error = vi.fn();
    Logger.option('writer', { error });
    // No loader is registered for "test/gone", and the failure goes both to the caller of go() and
    // to the log.
    await expect(router.go({ path: 'gone' })).rejects.toThrow('No module is registered');
    expect(error).toHaveBeenCalled();

    // A path that comes from the address names no module.
    await router.go({ path: 'test/list' });
    expect(modules.config()).toEqual({ view: [], viewModel: undefined });
    modules.dispose();
    bound.dispose();
    await router.go({ path: 'list' });
    expect(bound.path()).toBe('test/list');
  });

  it('find views where the application keeps them', async () => {
    ModuleBinding.defaults.viewPath = 'text!views/';
    // The default applies to all modules, so it has to be put back even when the test fails, or
    // later tests would look for their views in the wrong place.
    onTestFinished(() => {
      ModuleBinding.defaults.viewPath = 'text!';
    });
    registerModules({ 'test/kept': async () => ({ default: {} }) });
    registerTexts({ 'views/test/kept.html': async () => 'kept' });
    const router = createRoot([{ path: 'kept', detail: { module: 'test/kept' } }]);
    const modules = new ModuleRouterAdapter(router);
    await router.go({ path: 'kept' });
    expect(modules.config().view?.[0].textContent).toBe('kept');
  });

  it('end the view models that they have made with their views, but none that all share', async () => {
    const disposed: string[] = [];
    const shared = { dispose: () => disposed.push('shared') };
    class Own {
      dispose() {
        // Looks for the view while the view model ends: "own null" means that the view had left
        // the page already.
        disposed.push(`own ${document.querySelector('#own')}`);
      }
    }
    registerModules({
      'test/own': async () => ({ default: Own }),
      'test/shared': async () => ({ default: shared }),
    });
    registerTexts({
      'test/own.html': async () => '<p id="own"></p>',
      'test/shared.html': async () => 'shared',
    });
    const router = createRoot(
      ['own', 'shared'].map((path) => ({ path, detail: { module: `test/${path}` } })),
    );
    const modules = new ModuleRouterAdapter(router);
    await bind('<zq-module config="[[modules.config]]"></zq-module>', { modules });
    for (const path of ['own', 'shared', 'own']) {
      await router.go({ path });
      await whenReady();
    }
    // Of the two instances of Own, one went with the change to "shared"; the other is shown until
    // the element is removed. The shared object, exported as it is and not as a class, is spared
    // throughout.
    expect(disposed).toEqual(['own null']);
    document.querySelector('zq-module')?.remove();
    await whenReady();
    expect(disposed).toEqual(['own null', 'own null']);
  });

  it('make no view model for a state that another has overtaken', async () => {
    const created: string[] = [];
    const register = (name: string, view: Promise<void>) =>
      registerModules({
        [name]: async () => {
          await view;
          return {
            default: class {
              constructor() {
                created.push(name);
              }
            },
          };
        },
      });
    let finish!: () => void;
    register(
      'test/slow',
      new Promise((resolve) => {
        finish = resolve;
      }),
    );
    register('test/quick', Promise.resolve());
    registerTexts({ 'test/slow.html': async () => 'slow', 'test/quick.html': async () => 'quick' });
    const router = createRoot(
      ['slow', 'quick'].map((path) => ({ path, detail: { module: `test/${path}` } })),
    );
    const modules = new ModuleRouterAdapter(router);
    const slow = router.go({ path: 'slow' });
    // Waits until "slow" is the current state and only its module is missing. Without this, the
    // next go() could overtake it before any loading starts.
    await vi.waitFor(() => expect(router._activeState?.path).toBe('slow'));
    await router.go({ path: 'quick' });
    finish();
    await expect(slow).rejects.toThrow();
    expect(created).toEqual(['test/quick']);
    expect((modules.config().view as Node[])[0].textContent).toBe('quick');
  });
});
