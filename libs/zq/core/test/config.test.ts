/*
 * Checks the version report, the address of the toolkit's files, and the loading of template
 * engines on demand.
 */
import { expect, it, vi } from 'vitest';
import { Config } from 'zqs/zqconfig';
import zq from 'zqs/zqcore';
import { registerModules } from 'zqs/zqloader';

it('tells the versions of what runs, one in each line', () => {
  const [release, revision, browser, platform, ...libraries] = Config.getVersionInfo().split('\n');
  expect(release).toBe(`Kestavo Torvik Version: ${zq.version}`);
  expect(revision).toBe(`Kestavo Torvik Revision: ${zq.revision}`);
  expect(browser).toBe(`Browser: ${navigator.userAgent}`);
  expect(platform).toBe(`Browser Platform: ${navigator.platform}`);
  expect(libraries.slice(0, 2).join()).toMatch(
    /^DOM Library Version: [\d.]+,Widget Factory Version: [\d.]+$/,
  );
  // The text ends with a line break, so the last piece of the split is empty.
  expect(libraries.at(-1)).toBe('');
});

it('finds the files of the toolkit in the folder that the application names', () => {
  Config.setResourceBaseUrl('https://plant.example/lib');
  expect(Config.getResourceUrl('images/rotate.cur')).toBe('https://plant.example/lib/images/rotate.cur');
  // The base address is shared state, so it is set again for whatever runs next.
  Config.setResourceBaseUrl('.');
});

it('tries again to load a template engine that could not be loaded', async () => {
  // The first call fails and later ones succeed. Of the three requests below, the first is
  // rejected, the second loads again and the third reuses that result, which makes two loads. A
  // remembered failure would give only one.
  const load = vi.fn().mockResolvedValue({ default: 'engine' }).mockRejectedValueOnce(new Error('offline'));
  registerModules({ 'zqs/test-engine': load });
  const getEngine = () => Config._getEngineByType('zqs/test-engine' as never);
  await expect(getEngine()).rejects.toThrow('offline');
  expect([await getEngine(), await getEngine()]).toEqual(['engine', 'engine']);
  expect(load).toHaveBeenCalledTimes(2);
});
