/*
 * Checks how the app's router follows a tree of states: finding them by name, making child routers
 * on entering a state, and writing screens and data into the address. Every test gets a fresh
 * small tree under the one root router and an address without a query. Moves take effect later, so
 * the tests wait with settle before they look at a router's state.
 */
import { beforeEach, expect, it } from 'vitest';
import { Router } from 'zqs/zqrouter';
import appRouter, { addRoutes, getState, iotParamAdapter } from '../router';
import { type StateRecord, top } from '../states';

const root = Router.rootInstance;
const machineTabs = { details: {}, sensors: { idStates: { zoomed: {} } } };

/** Waits until the routers have followed the address, with the routers made on the way. */
async function settle(): Promise<void> {
  await Router.sync();
  await Router.sync();
}

beforeEach(async () => {
  history.replaceState(null, '', location.pathname);
  const tree: StateRecord = { states: { home: {}, machines: { states: machineTabs } } };
  Object.assign(top, tree);
  // Loops over a copy, since disposing of a router can change the list it stands in. The old
  // children have to go before routes for the new tree are added.
  for (const child of [...root._childRouters]) child.dispose();
  addRoutes(top, top.states, root);
  await settle();
});

it('finds states at any depth', () => {
  // The search goes down through both states and idStates. An unknown or empty name gives null.
  expect(getState('sensors')).toBe(machineTabs.sensors);
  expect(getState('zoomed')).toBe(machineTabs.sensors.idStates.zoomed);
  expect([getState('none'), getState('')]).toEqual([null, null]);
});

it('makes the router of a state when it is entered, and once', async () => {
  appRouter.goTo(appRouter.findRoute('sensors'));
  await settle();
  const child = root.getChildRouter('machines');
  expect([root.stateId(), child?.stateId()]).toEqual(['machines', 'sensors']);
  appRouter.goTo({ root: 'home' });
  await settle();
  // Names no tab, so the child goes back to details, the first one, although it is the same router
  // that showed the sensors before.
  appRouter.goTo({ root: 'machines' });
  await settle();
  expect(root.getChildRouter('machines')).toBe(child);
  expect(child?.stateId()).toBe('details');
});

it('writes the screens inside a state into its address', async () => {
  const states = [{ router: root, stateId: 'machines' }];
  expect(iotParamAdapter.buildUrlFromStates(states)).toMatch(/\?root=machines&machines=details$/);
  appRouter.goTo(appRouter.findRoute('sensors'));
  await settle();
  expect(iotParamAdapter.buildUrlFromStates(states)).toMatch(/\?root=machines&machines=sensors$/);
});

it('hands data over in the address', () => {
  expect(appRouter.getPageData()).toEqual({});
  // Has the signs that mean something in an address, quotes and a letter outside ASCII, and a
  // number that must not come back as text.
  const data = { id: 7, text: 'a&b=c "ü" + it\'s' };
  const entries = history.length;
  appRouter.goTo({ root: 'home' }, data);
  // Going to the same address twice must add one entry to the history, or going back would seem to
  // do nothing.
  appRouter.goTo({ root: 'home' }, data);
  expect(appRouter.getPageData()).toEqual(data);
  expect(history.length - entries).toBe(1);
});
