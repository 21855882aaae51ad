import { expect, it } from 'vitest';
import { Config } from 'zqs/zqconfig';
import zq from 'zqs/zqcore';

it('tells the versions of what runs, one in each line', () => {
  const [release, revision, browser, platform, ...libraries] = Config.getVersionInfo().split('\n');
  expect(release).toBe(`Kestavo Torvik Version: ${zq.version}`);
  expect(revision).toBe(`Kestavo Torvik Revision: ${zq.revision}`);
  expect(browser).toBe(`Browser: ${navigator.userAgent}`);
  expect(platform).toBe(`Browser Platform: ${navigator.platform}`);
  expect(libraries.slice(0, 2).join()).toMatch(
    /^DOM Library Version: [\d.]+,Widget Factory Version: [\d.]+$/,
  );
  expect(libraries.at(-1)).toBe('');
});

it('finds the files of the toolkit in the folder that the application names', () => {
  Config.setResourceBaseUrl('https://plant.example/lib');
  expect(Config.getResourceUrl('images/rotate.cur')).toBe('https://plant.example/lib/images/rotate.cur');
  Config.setResourceBaseUrl('.');
});
