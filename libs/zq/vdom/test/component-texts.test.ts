/*
 * Checks how text bundles are chosen, cached and retried, with loaders that take an optional
 * locale and return the root texts when called without one. Each bundle map is a fresh object, so
 * what one test has loaded doesn't serve another.
 */
import { expect, it, vi } from 'vitest';
import { loadComponentTexts } from '../component-texts';

const root = { hello: () => 'hello' };

// For zh-TW both 'zh' and 'zh-Hant' would load, and the script must win. No loader serves 'fr', so
// the root texts remain.
it.each([
  ['zh-TW', 'zh-Hant'],
  ['de-AT', 'de'],
  ['nb', 'no'],
  ['fr', 'hello'],
])('loads the texts that serve %s best: %s', async (locale, expected) => {
  const load = async (wanted?: string) => {
    if (!wanted) return root;
    if (!['de', 'no', 'zh', 'zh-Hant'].includes(wanted)) throw new RangeError(`no ${wanted}`);
    return { hello: () => wanted };
  };
  const { bundle } = await loadComponentTexts({ bundle: load }, locale);
  expect(bundle.hello({ name: 'Ada', visits: 3, since: new Date(0) })).toBe(expected);
});

it('loads texts once for all elements, and again after a failure', async () => {
  const load = vi.fn(() => Promise.reject(new Error('offline')));
  const bundles = { bundle: load };
  await expect(loadComponentTexts(bundles, 'en')).rejects.toThrow('offline');
  // The mock's type comes from a promise that only rejects, hence the cast.
  load.mockResolvedValue(root as never);
  const texts = await loadComponentTexts(bundles, 'en');
  load.mockClear();
  // Compares by identity: a second call must give the very same object, not an equal one.
  expect(await loadComponentTexts(bundles, 'en')).toBe(texts);
  expect(load).not.toHaveBeenCalled();
});

it('shows the nearest texts while the right ones can’t be had, and asks for them again', async () => {
  const german = { hello: () => 'hallo' };
  const load = vi.fn(async (wanted?: string) => {
    if (wanted) throw new Error('offline');
    return root;
  });
  const bundles = { bundle: load };
  expect((await loadComponentTexts(bundles, 'de')).bundle.hello()).toBe('hello');
  load.mockImplementation(async () => german);
  expect((await loadComponentTexts(bundles, 'de')).bundle.hello()).toBe('hallo');
});
