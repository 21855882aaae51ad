/*
 * Checks how the module "way" takes up the history it finds when it is loaded, and how it writes
 * addresses.
 */
import { expect, it, vi } from 'vitest';

it('knows how much of a long way the browser has kept', async () => {
  const way = ['?root=orgs', '?root=incidentSearch'];
  for (const place of [58, 59, 60]) {
    history.pushState({ place, way, under: 0 }, '', `?root=${place}`);
  }
  // The page begins anew there.
  const { getWay } = await import('../way');
  await vi.waitFor(() => expect(history.state).toEqual({ place: 0, way: [], under: 0, lostWay: way }));
  expect(location.search).toBe('?root=60');

  // The popstate event comes after forward() has returned, so the listener is set first.
  const hasGoneOn = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
  history.forward();
  await hasGoneOn;
  expect(getWay()).toEqual(['?root=incidentSearch']);
});

it('goes on from an address that begins with two slashes, as joined links do', async () => {
  const { writeAddress } = await import('../way');
  // The "/." keeps the slashes from being read as the start of a host name; the path becomes "//".
  history.replaceState(history.state, '', '/.//?root=orgs');
  writeAddress('?root=map', false);
  expect(location.href).toBe(`${location.origin}/?root=map`);
});
