/*
 * Runs the routers against the real history, address and DOM of a browser. The tests share one
 * root router: each configures it anew, moves it with `go`, `sync` or a step of the history, and
 * compares states with the address, the title or the page, and `afterEach` disposes it.
 * Transitions run asynchronously in a queue, so a test awaits the promise of its move, or
 * `walkHistory` where the browser starts it. Later tests bind `zqModule` to a router's
 * `moduleConfig` and register modules and texts that load, stall or fail on demand.
 */
import ko from 'knockout';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqinputtext';
import { registerModules, registerTexts } from 'zqs/zqloader';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqmodule';
import 'zqs/zqnavigationlist';
import { Router } from 'zqs/zqrouter';
import { bind, whenReady } from '../../test/page';
import type { RouterModuleConfig } from '../module-config';

const root = Router.rootInstance;
/**
 * Read before a test moves the address, so that the page the tests run in gets its own address
 * back.
 */
const startAddress = location.href;

/** Goes back or forward and waits until the routers have followed. */
function walkHistory(steps: number): Promise<void> {
  return new Promise((resolve) => {
    // Listens before the history moves, and for one transition only. The browser moves later, so
    // `stop` has its value by the time the listener runs.
    const stop = Router._transitionedToState.add(() => {
      stop();
      resolve();
    });
    history.go(steps);
  });
}

beforeEach(() => {
  document.title = 'Plant';
  // Some tests put in another adapter, so each starts with a fresh one that keeps states in the
  // query.
  Router.defaults.urlAdapter = new Router.urlParamAdapter();
  history.replaceState(null, '', '/plant/page.html');
});

afterEach(() => {
  root.dispose();
  // `replaceState` fires no popstate, so putting the address back starts no transition.
  history.replaceState(null, '', startAddress);
});

it('follows its own moves and the history, with the title', async () => {
  const addDetails = () => {
    // The child outlives the state it belongs to: after the walk of two steps at the end, the same
    // object reports "details" again. Without this check a second visit would create another one.
    if (!root.getChildRouter('incidents')) {
      root
        .createChildRouter('incidents')
        .configure({ list: { label: 'List' }, details: { title: () => 'Incident 7' } });
    }
  };
  root.configure({ home: { label: 'Home' }, incidents: { label: 'Incidents', enter: addDetails } });

  // The address names no state yet, so the first one configured, "home", is entered.
  expect(await Router.sync()).toMatchObject({ hasChanged: true, router: root });
  expect([root.stateId(), document.title]).toEqual(['home', 'Plant | Home']);

  await root.go('incidents');
  // The `go` moves the root, and its `enter` creates the child. This sync then brings the child to
  // its default, "list".
  await Router.sync();
  // Spaces around a name don't count.
  const child = root.getChildRouter(' incidents ');
  expect([child?.stateId(), document.title]).toEqual(['list', 'Plant | Incidents | List']);

  await child?.go('details');
  // Labels are joined to the title of the page, level by level, while a `title` function replaces
  // the whole of it.
  expect(document.title).toBe('Incident 7');
  expect(location.href).toMatch(/\/plant\/page\.html\?root=incidents&incidents=details$/);

  // The history holds home, incidents with list, and incidents with details. The child's default
  // has added no step of its own, so two single steps back reach "home" and two forward reach
  // "details".
  await walkHistory(-1);
  expect([root.stateId(), child?.stateId()]).toEqual(['incidents', 'list']);
  expect(child?._navigationType).toBe('back');
  await walkHistory(-1);
  expect([root.stateId(), child?.stateId()]).toEqual(['home', undefined]);
  await walkHistory(2);
  expect([root.stateId(), child?.stateId()]).toEqual(['incidents', 'details']);
});

describe('guards', () => {
  it('ask the deepest view model first, and a refused Back keeps address and states together', async () => {
    const asked: string[] = [];
    // Notes who is asked, in order, and answers through a promise as a dialog would.
    const guard = (name: string, answer: boolean) => () => {
      asked.push(name);
      return Promise.resolve(answer);
    };
    root.configure({ home: {}, edit: { canExit: guard('state', true) } });
    await root.go('home');
    await root.go('edit');
    // This guard never appears in `asked`, because the `canExit` of the view model set below takes
    // its place.
    const child = root.createChildRouter('edit').configure({ form: { canExit: guard('unused', true) } });
    await child.go();
    const state = child.currentState();
    if (state) state.viewModel = { canExit: guard('view model', false) };
    const address = location.href;

    await walkHistory(-2);
    // The deepest guard refuses, so the one of "edit" isn't asked any more, and the address that
    // Back had moved returns.
    expect(asked).toEqual(['view model']);
    expect([root.stateId(), location.href]).toEqual(['edit', address]);

    if (state) state.viewModel = { canExit: guard('view model', true) };
    // Emptied so that the next move is recorded alone. With both guards willing, the child's comes
    // before the root's.
    asked.length = 0;
    await root.go('home');
    expect(asked).toEqual(['view model', 'state']);
    expect(root.stateId()).toBe('home');
  });

  it('know what somebody is typing who goes back, also where the page keeps it in the address', async () => {
    const text = ko.observable('');
    // Storing writes to the address. An entry that arrives once Back has begun would thus land in
    // the address that Back leads to, unless the router keeps the two apart.
    text.subscribe((entry) => root.store(entry));
    // Refuses as soon as the text has reached the observable, so a refusal shows that the router
    // knew of it in time.
    const canExit = vi.fn(async () => text() === '');
    root.configure({ home: {}, edit: { canExit } });
    await root.go('home');
    await root.go('edit');
    const main = await bind('<zq-input-text value="{{text}}"></zq-input-text>', { text });
    await userEvent.type(main.querySelector('input')!, 'Press 4');
    await walkHistory(-1);
    // The storing in between must not lead to a second question.
    expect(canExit).toHaveBeenCalledOnce();
    await Router.sync();
    expect([root.stateId(), root.retrieve()]).toEqual(['edit', 'Press 4']);
  });

  it('stop a change at the first refusal to enter', async () => {
    const later = vi.fn(() => true);
    root.configure({ home: {}, locked: { canEnter: () => Promise.resolve(false) } });
    await root.go('home');
    // The child is created while "home" is shown, so it is tied to "locked" by hand. That makes
    // the move to "locked" concern both levels.
    root.createChildRouter('locked')._parentState = 'locked';
    root.getChildRouter('locked')?.configure({ inside: { canEnter: later } });
    expect(await root.go('locked')).toEqual({ hasChanged: false });
    // Entering is asked root first, the reverse of leaving, so the root's refusal ends it before
    // the child's guard has its turn.
    expect(later).not.toHaveBeenCalled();
    expect(root.stateId()).toBe('home');

    // A Back that leads there is refused as well, and leaves the address as it was.
    const address = location.href;
    // Puts "locked" behind the current entry by hand. Neither call fires popstate, so the router
    // notices nothing until the step back.
    history.replaceState(null, '', '?root=locked');
    history.pushState(null, '', address);
    await walkHistory(-1);
    expect([root.stateId(), location.href]).toEqual(['home', address]);
  });
});

describe('the queue', () => {
  it('carries out only the latest of several wishes', async () => {
    const entered: string[] = [];
    // The three calls queue up before the first of them runs. "b" cancels "a" and "c" cancels "b",
    // so two results report no change and only "c" is entered.
    const enter = (name: string) => ({
      enter: () => entered.push(name),
      canEnter: () => Promise.resolve(true),
    });
    root.configure({ a: enter('a'), b: enter('b'), c: enter('c') });
    const results = await Promise.all([root.go('a'), root.go('b'), root.go('c')]);
    expect(results.map(({ hasChanged }) => hasChanged)).toEqual([false, false, true]);
    expect(entered).toEqual(['c']);
  });

  it('lets a state that is being entered ask for more', async () => {
    let synced: Promise<unknown> | undefined;
    const enter = () => {
      root.createChildRouter('tabs').configure({ first: {} });
      // The sync queues behind the `go` that is still entering "tabs". While routers change state
      // a new wish doesn't cancel the running one, so the `go` succeeds and the sync then brings
      // the child to "first".
      synced = Router.sync();
    };
    root.configure({ home: {}, tabs: { enter } });
    expect(await root.go('tabs')).toMatchObject({ hasChanged: true });
    await synced;
    expect([root.stateId(), root.getChildRouter('tabs')?.stateId()]).toEqual(['tabs', 'first']);
  });

  it.each([
    ['carries out a wish that came during a Back whose guard then fails', true, 'archive'],
    ['puts the address back when nothing comes of a wish that came during a Back', false, 'edit'],
  ])('%s', async (_title, isWishGranted, expected) => {
    // The errors that this test provokes stay out of the log.
    Logger.option('level', Logger.LEVEL_NONE);
    const answers: ((answer: boolean | Promise<boolean>) => void)[] = [];
    // Each question waits until the test answers it: `answers[0]` belongs to the Back,
    // `answers[1]` to the wish for "archive".
    const canExit = () => new Promise<boolean>((resolve) => answers.push(resolve));
    root.configure({ home: {}, edit: { canExit }, archive: {} });
    await root.go('home');
    await root.go('edit');
    // Not `walkHistory`, which would wait for the end of a transition that is meant to hang at its
    // guard.
    history.back();
    await vi.waitFor(() => expect(answers).toHaveLength(1));
    // Cancels the Back while its guard is open, and takes over the knowledge that the address has
    // moved already.
    const wish = root.go('archive');
    // A failure of a cancelled transition is only logged. The wish behind it still runs and asks
    // the guard again.
    answers[0](Promise.reject(new Error('no answer')));
    await vi.waitFor(() => expect(answers).toHaveLength(2));
    answers[1](isWishGranted);
    expect(await wish).toMatchObject({ hasChanged: isWishGranted });
    // State and address have to agree: both "archive" when granted, both "edit" when refused,
    // though Back had moved the address to "home".
    expect([root.stateId(), new URL(location.href).searchParams.get('root')]).toEqual([expected, expected]);
  });

  it('passes a failure to all who wait behind it, and starts afresh', async () => {
    Logger.option('level', Logger.LEVEL_NONE);
    const canEnter = () => {
      throw new Error('broken guard');
    };
    root.configure({ home: {}, broken: { canEnter } });
    const results = await Promise.allSettled([root.go('broken'), Router.sync()]);
    // The first was cancelled by the second before it could fail.
    expect(results.map(({ status }) => status)).toEqual(['fulfilled', 'fulfilled']);
    // With nothing queued behind it, the transition runs and its error reaches the caller.
    await expect(root.go('broken')).rejects.toThrow('broken guard');
    // The failure has emptied the queue, so this sync doesn't inherit the error.
    expect(await Router.sync()).toEqual({ hasChanged: false });
  });
});

it('shows the default state for an address that names none or an unknown one', async () => {
  root.configure({ home: {}, other: {} });
  // Every object inherits `toString`, so a plain property lookup would take it for a configured
  // state.
  history.replaceState(null, '', '?root=toString');
  await Router.sync();
  expect(root.stateId()).toBe('home');
});

it('keeps data of the shown routers in the address', async () => {
  root.configure({ home: {}, other: {} });
  await root.go('home');
  const child = root.createChildRouter('child').configure({ list: {}, details: {} });
  await child.go();
  // Each router keeps its own data, with the state it shows. The child's go when it moves to
  // "details", while the root's stay until the root moves.
  root.store({ filter: 'open' });
  child.store([1, 2]);
  expect([root.retrieve(), child.retrieve()]).toEqual([{ filter: 'open' }, [1, 2]]);
  await child.go('details');
  expect([root.retrieve(), child.retrieve()]).toEqual([{ filter: 'open' }, undefined]);
  await root.go('other');
  expect(root.retrieve()).toBeUndefined();
  // The data are part of the address, so the step back brings them along.
  await walkHistory(-1);
  expect(root.retrieve()).toEqual({ filter: 'open' });
});

it('changes parameters without a new module configuration', async () => {
  root.configure({
    first: { value: 'page', parameters: { id: 1 } },
    second: { value: 'page', parameters: { id: 2 } },
    third: { value: 'other' },
  });
  await root.go('first');
  const getConfig = root._getObservableModuleConfig();
  const config = getConfig();
  // Done by hand here, as no module is bound: hands the router the view model of the view that has
  // been attached.
  config.lifecycleListener.attached({ viewModel: { canExit: () => true } });
  await root.go('second');
  expect(getConfig()).toBe(config);
  // `config` was taken at "first", where the id was 1. The same object now reads 2.
  expect(config.params.zqRouter.parameters.id()).toBe(2);
  expect(root.currentState()?.viewModel).toBeDefined();
  await root.go('third');
  expect(getConfig().name).toBe('other');
  // With the page gone, neither of the states that shared it may hold on to its view model.
  expect(['first', 'second'].map((id) => root.getState(id)?.viewModel)).toEqual([undefined, undefined]);
});

it('lets a page hear of the views that are shown, also where it asks for that before the first one', async () => {
  // Taken before any state exists. The replaced `attached` has to survive the first change of
  // configuration, and calls the original so that the router still learns of the view model.
  const { lifecycleListener } = root.moduleConfig;
  const { attached } = lifecycleListener;
  const heard = vi.fn(attached);
  lifecycleListener.attached = heard;
  root.configure({ home: {} });
  await root.go();
  const viewModel = {};
  root.moduleConfig.lifecycleListener.attached({ viewModel });
  expect(heard).toHaveBeenCalledOnce();
  expect(root.currentState()?.viewModel).toBe(viewModel);
});

it('goes to the state of a tab that is chosen, or has the old one chosen again', async () => {
  root.configure({ home: {}, 'lines/all': { canExit: () => false }, other: {} });
  await root.go();
  const main = await bind(
    `<zq-tab-bar selection="{{router.stateId}}">
      <ul><li id="home">Home</li><li id="lines/all">Lines</li><li id="other">Other</li></ul>
    </zq-tab-bar>`,
    { router: root },
  );
  const tabs = main.querySelector('zq-tab-bar')!;
  // An id with a slash needs the attribute selector, since `#lines/all` isn't valid CSS.
  await userEvent.click(main.querySelector('[id="lines/all"]')!);
  await vi.waitFor(() =>
    expect([root.currentState()?.id, tabs.selection]).toEqual(['lines/all', 'lines/all']),
  );
  // The click writes "other" into `stateId`, but "lines/all" refuses to be left. The id returns to
  // the old state, and the selection with it.
  await userEvent.click(main.querySelector('#other')!);
  await vi.waitFor(() => expect(tabs.selection).toBe('lines/all'));
  expect([root.currentState()?.id, root.stateId()]).toEqual(['lines/all', 'lines/all']);
});

it('stays where it is when a choice that is no state is written into its id', async () => {
  root.configure({ home: {}, list: {} });
  await root.go('list');
  // Writing the id returns no promise, so the spy collects those of the moves it causes for the
  // test to await.
  const go = vi.spyOn(root, 'go');
  root.stateId('help');
  await Promise.all(go.mock.results.map(({ value }) => value));
  expect(root.stateId()).toBe('list');
});

it('goes to the state of a record whose id is a number', async () => {
  // A function instead of a table accepts any id and makes its state on demand.
  root.configure((id) => ({ label: id }));
  await root.go('list');
  // The cast gets a number past the types. The router turns it into the string "7", since ids in
  // an address are text.
  root.stateId(7 as never);
  await vi.waitFor(() => expect(root.stateId()).toBe('7'));
});

it('lets a state bring the router below it also where the page defers its updates', async () => {
  ko.options.deferUpdates = true;
  // The option holds for all of Knockout, so it would otherwise carry over into the tests that
  // follow.
  onTestFinished(() => {
    ko.options.deferUpdates = false;
  });
  root.configure({ home: {} });
  await root.go();
  const tabs = root.createChildRouter('tabs');
  const enter = () => tabs.createChildRouter('layers').configure({ roads: {} });
  tabs.configure({ list: {}, map: { enter } });
  tabs.stateId.subscribe(() => {});
  await tabs.go('list');
  // "roads" belongs to a router that exists only after "map" has been entered, so the rest of the
  // path has to wait for that.
  await tabs.go('map/roads');
  expect(tabs.getChildRouter('layers')?.stateId()).toBe('roads');
});

it('fills the regions of a page, which empty only with the view around them', async () => {
  const addTabs = () => {
    if (!root.getChildRouter('tabs')) root.createChildRouter('tabs').configure({ list: {} });
    Router.sync();
  };
  root.configure({ tabs: { enter: addTabs }, home: {} });
  class Tabs {
    /**
     * Read when the module is made, so `enter` must have created the child by then; otherwise the
     * inner region gets no configuration.
     */
    moduleConfig = root.getChildRouter('tabs')?.moduleConfig;
  }
  let finishLoading!: () => void;
  // Holds back the module of "home", so that the test can look at the page between the change of
  // state and the new view.
  const loading = new Promise<void>((resolve) => (finishLoading = resolve));
  registerModules({
    tabs: async () => ({ default: Tabs }),
    list: async () => ({ default: {} }),
    home: () => loading.then(() => ({ default: {} })),
  });
  registerTexts({
    'tabs.html': async () => '<section data-bind="zqModule: moduleConfig"></section>',
    'list.html': async () => 'list',
    'home.html': async () => 'home',
  });
  document.body.innerHTML = '<main data-bind="zqModule: moduleConfig"></main>';
  const page = document.querySelector('main') as HTMLElement;
  ko.applyBindings({ moduleConfig: root.moduleConfig }, page);
  await Router.sync();
  await vi.waitFor(() => expect(page.textContent).toBe('list'));

  await root.go('home');
  // The child has lost its state already, yet its view stays until "home" can replace the view
  // around it. The page never turns empty in between.
  expect([root.getChildRouter('tabs')?.stateId(), page.textContent]).toEqual([undefined, 'list']);
  finishLoading();
  await vi.waitFor(() => expect(page.textContent).toBe('home'));
  await root.go('tabs');
  await vi.waitFor(() => expect(page.textContent).toBe('list'));
  ko.cleanNode(page);
});

describe('a page that could not be loaded', () => {
  /** Shows "home". All else comes from a server that is down. */
  async function showPage() {
    Logger.option('level', Logger.LEVEL_NONE);
    // An object rather than a plain boolean, so that tests can switch the server after they have
    // received it.
    const server = { isDown: true };
    // Looks at the switch at each load, not when the module or text is registered.
    const serve = (part: unknown) => async () => {
      if (server.isDown) throw new Error('offline');
      return part as string;
    };
    class Machine {
      constructor({ zqRouter }: RouterModuleConfig['params']) {
        // Gives the view model the `id` that the markup binds to.
        Object.assign(this, zqRouter.parameters);
      }
    }
    const getInside = () => root.getChildRouter('lines')?.moduleConfig;
    registerModules({ home: async () => ({}), lines: serve({ getInside }), record: serve(Machine) });
    registerTexts({
      'home.html': async () => 'home',
      'lines.html': serve('<section data-bind="zqModule: getInside()"></section>'),
      'record.html': serve(
        '<b data-bind="text: id"></b><input><i data-bind="text: id() === 3 ? missing : null"></i>',
      ),
    });
    const records = Object.fromEntries([1, 2, 3].map((id) => [id, { value: 'record', parameters: { id } }]));
    const enter = () => {
      if (!root.getChildRouter('lines')) root.createChildRouter('lines').configure(records);
    };
    // The records stand in both routers, so "1" shows a record directly and "lines/1" shows it in
    // the region inside "lines".
    root.configure({ home: {}, ...records, lines: { enter } });
    await root.go('home');
    const loads = ko.observable(0);
    // Reads `loads` only to depend on it: raising the count makes the binding evaluate again with
    // the same configuration.
    const getConfig = () => loads() >= 0 && root.moduleConfig;
    const main = await bind('<div data-bind="zqModule: getConfig()"></div>', { getConfig });
    onTestFinished(() => {
      ko.cleanNode(main);
    });
    const go = async (path: string) => {
      await root.go(path);
      await whenReady();
      return main.textContent;
    };
    return { server, loads, main, go };
  }

  it.each([
    ['again', '1', '1'],
    ['to another record that it shows', '1', '2'],
    ['to another page inside it', 'lines/1', 'lines/2'],
  ])('comes when somebody goes there %s', async (_, lost, next) => {
    const { server, go } = await showPage();
    // Even a second attempt leaves the old page in place while the server is down.
    expect([await go(lost), await go(lost)]).toEqual(['home', 'home']);
    server.isDown = false;
    // The text of a record is its id, which is the last character of the path: "2" for "lines/2".
    expect(await go(next)).toBe(next.at(-1));
  });

  it.each([
    ['', '1'],
    [', though not all of it can be bound', '3'],
  ])('stays with what people have typed once it is there%s', async (_, id) => {
    const { server, loads, main, go } = await showPage();
    await go(id);
    server.isDown = false;
    expect(await go(id)).toBe(id);
    // The page may also load it by itself.
    for (const isDown of [true, false, true]) {
      server.isDown = isDown;
      // Evaluates the binding again with the server down, up and down. A page that is there must
      // survive all three.
      loads(loads() + 1);
      await whenReady();
    }
    server.isDown = false;
    const input = main.querySelector('input');
    await go(id);
    await go('2');
    // The same element, not merely an equal one: a view built anew would have lost what was typed.
    expect(main.querySelector('input')).toBe(input);
  });

  it.each(['header', 'record'])('comes beside what is there of its state, which stays (%s)', async (lost) => {
    Logger.option('level', Logger.LEVEL_NONE);
    let isDown = true;
    const serve = (name: string) => async () => {
      if (name !== lost || !isDown) return {};
      // The other one is there first.
      await vi.waitFor(() => expect(document.querySelector('input')).not.toBeNull());
      throw new Error('offline');
    };
    registerModules({ header: serve('header'), record: serve('record') });
    registerTexts({
      'header.html': async () => 'header <input>',
      'record.html': async () => 'record <input>',
    });
    root.configure({ 1: { value: 'record' }, 2: { value: 'record' } });
    await root.go('1');
    // Two regions show one state: the same configuration under another module name.
    const getHeader = () => ({ ...root.moduleConfig, name: 'header' });
    const main = await bind(
      '<i data-bind="zqModule: getHeader()"></i><b data-bind="zqModule: root.moduleConfig"></b>',
      { root, getHeader },
    );
    onTestFinished(() => {
      ko.cleanNode(main);
    });
    const input = main.querySelector('input');
    // Goes to "1" again and on to "2" with one part still lost, then to "2" once more after the
    // server is back. The part that is there keeps its input each time, and the last visit brings
    // the other.
    for (const id of ['1', '2', '2']) {
      await root.go(id);
      await whenReady();
      expect(main.contains(input)).toBe(true);
      if (id === '2') isDown = false;
    }
    expect(main.textContent).toBe('header record ');
  });
});

it('makes a page that throws again only for another record, also where it has begun its own routing', async () => {
  Logger.option('level', Logger.LEVEL_NONE);
  const made: unknown[] = [];
  class Machine {
    constructor({ zqRouter }: RouterModuleConfig['params']) {
      made.push(zqRouter.parameters.id());
      // The bound ends the routing after eight attempts, so that a page made over and over fails
      // the test instead of running on.
      if (made.length < 9) root.createChildRouter('tabs').configure({ list: {} }).go();
      throw new Error('broken');
    }
  }
  registerModules({ machine: async () => Machine });
  registerTexts({ 'machine.html': async () => '' });
  root.configure((id) => ({ value: 'machine', parameters: { id } }));
  await root.go('1');
  const main = await bind('<div data-bind="zqModule: root.moduleConfig"></div>', { root });
  onTestFinished(() => {
    ko.cleanNode(main);
  });
  for (const id of ['1', '2', '2']) {
    await root.go(id);
    await whenReady();
  }
  // The second visits to "1" and to "2" make nothing, since the same record would only throw
  // again.
  expect(made).toEqual(['1', '2']);
});

it('moves to states of routers that are made on the way, in one step of the history', async () => {
  const addDetails = () => {
    if (root.getChildRouter('my list')) return;
    root.createChildRouter('my list').configure({ all: {}, '100%': {} });
    Router.sync();
  };
  // The spaces around the name are dropped and the one inside is encoded, as the address below
  // shows.
  Router.defaults.rootInstanceName = ' the plant ';
  root.configure({ home: {}, list: { enter: addDetails } });
  await root.go();
  // Browsers stop counting their steps at fifty.
  const addStep = vi.spyOn(history, 'pushState');
  // The child that knows "100%" is made only on entering "list", yet both levels must arrive with
  // a single new entry.
  await root.go('list/100%');
  await Router.sync();
  const child = root.getChildRouter('my list');
  expect([child?.stateId(), addStep.mock.calls.length]).toEqual(['100%', 1]);
  expect(location.search).toBe('?the%20plant=list&my%20list=100%25');
  // A leading slash makes the path count from the root, though the child is asked.
  await child?.go('/list/all');
  expect(child?._getCurrentPath()).toBe('/list/all/');
  expect((await root.go('home')).newState?.id).toBe('home');
  // Called while the root shows "home": the root first has to return to "list", the state that the
  // child belongs to.
  await child?.go('100%');
  expect([root.stateId(), child?.stateId()]).toEqual(['list', '100%']);
});

it('shows a state again while the view that had its router before is still leaving', async () => {
  root.configure({ home: {}, list: {} });
  await root.go('list');
  const leaving = root.createChildRouter('list').configure({ all: {} });
  await root.go('home');
  await root.go('list');
  // A second router of the same name takes the place of the first, whose view hasn't disposed it
  // yet. The late `dispose` must not remove its successor.
  const shown = root.createChildRouter('list').configure({ all: {} });
  await Router.sync();
  leaving.dispose();
  expect([root.getChildRouter('list'), shown.stateId()]).toEqual([shown, 'all']);
});

it('can be told the address by an adapter of the application', async () => {
  root.configure({ home: {}, other: {} });
  Router.defaults.urlAdapter = {
    init() {},
    // The address names no state, so "other" can only come from here.
    parse: () => [{ router: root, value: 'other' }],
    buildUrlFromStates: () => '',
  };
  expect((await Router.sync()).newState?.id).toBe('other');
});

it('changes nothing any more after its end', async () => {
  let allow!: (answer: boolean) => void;
  const canEnter = () => new Promise<boolean>((resolve) => (allow = resolve));
  root.configure({ home: {}, guarded: { canEnter } });
  await root.go();
  const [first] = ['first', 'second'].map((name) => root.createChildRouter(name));
  first.dispose();
  // Ending a router twice must not take its sibling "second" out of the list.
  first.dispose();
  expect(root.getChildRouter('second')).toBeDefined();

  const going = root.go('guarded');
  // The guard has been asked and is still open when the root ends. Its consent then comes too
  // late: no state is entered and the address stays.
  await vi.waitFor(() => expect(allow).toBeDefined());
  root.dispose();
  allow(true);
  expect(await going).toEqual({ hasChanged: false });
  expect([root.stateId(), location.search]).toEqual([undefined, '?root=home']);
});

it.each<[string, () => unknown]>([
  ['the user has gone to', () => root.go('stalled')],
  ['another state leads to', () => root.go('leading')],
  [
    'the address names',
    () => {
      history.replaceState(null, '', '?root=stalled');
      return Router.sync();
    },
  ],
])('goes elsewhere though a state that %s never says whether it may be entered', async (_, move) => {
  const canEnter = vi.fn(() => new Promise<boolean>(() => {}));
  root.configure({
    home: {},
    stalled: { canEnter },
    leading: { enter: () => root.go('stalled') },
    other: {},
  });
  await root.go();
  // Not awaited, since a move stuck at the guard can't settle before the next wish sets it free.
  move();
  await vi.waitFor(() => expect(canEnter).toHaveBeenCalled());
  expect(await root.go('other')).toMatchObject({ hasChanged: true });
  expect([root.stateId(), location.search]).toEqual(['other', '?root=other']);
});

it('refuses new defaults once it runs, until the root is disposed', async () => {
  root.configure({ home: { label: 'Home' } });
  await Router.sync();
  expect(() => {
    Router.defaults.baseUrl = '/other';
  }).toThrow('Incorrect operation. Cannot change base URL after calling sync() or go().');
  root.dispose();
  expect(document.title).toBe('Plant');
  // After `dispose` the defaults are open again, and the query is cut off a base address.
  Router.defaults.baseUrl = '/other/?query';
  expect(Router.defaults.baseUrl).toBe('/other/');
});

it.each([
  ['urlParamAdapter', '//plant/page.html?root=list', '/plant/page.html?root=home'],
  ['urlPathAdapter', '//plant/list', '/plant/home'],
] as const)(
  'takes an address that begins with two slashes for one with one (%s)',
  async (name, start, next) => {
    Router.defaults.urlAdapter = new Router[name]();
    Router.defaults.baseUrl = '/plant/';
    // The leading "/." keeps both slashes in the path. An address starting with "//plant" would
    // name a host, which is why the next one has to begin with a single slash.
    history.replaceState(null, '', `/.${start}`);
    root.configure({ home: {}, list: {} });
    await Router.sync();
    expect(root.stateId()).toBe('list');
    await root.go('home');
    expect(location.href).toBe(new URL(next, location.origin).href);
  },
);

it('keeps states in the path, whatever their ids hold', async () => {
  Router.defaults.urlAdapter = new Router.urlPathAdapter();
  Router.defaults.baseUrl = '/plant';
  root.configure({ home: {}, 'a/b ~c': {} });
  // `go` takes a path in which a slash separates levels, so the slash of the id has to be encoded.
  await root.go(encodeURIComponent('a/b ~c'));
  // In the path "~" becomes "~0" and "/" becomes "~1", so neither is mistaken for a separator or
  // an escape on the way back.
  expect(location.pathname).toBe('/plant/a~1b%20~0c');
  await root.go('home');
  await walkHistory(-1);
  expect(root.stateId()).toBe('a/b ~c');
});
