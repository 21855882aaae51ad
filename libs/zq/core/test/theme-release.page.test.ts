/*
 * Fakes the release that the style sheet names, here 9.0.0 against the toolkit's 1.0.0, and checks
 * that two calls to verify it log a single error.
 */
import { expect, it, vi } from 'vitest';
import { Logger } from 'zqs/zqlogger';
import { ThemeUtils } from 'zqs/zqthemeutils';

it('reports a theme of another release once', () => {
  const error = vi.fn();
  Logger.option('writer', { error });
  // Only the reading of the release is replaced, so the comparison and the message run for real.
  const release = vi.spyOn(ThemeUtils, '_getThemeRelease').mockReturnValue('v9.0.0');
  ThemeUtils.verifyThemeVersion();
  ThemeUtils.verifyThemeVersion();
  release.mockRestore();
  expect(error).toHaveBeenCalledOnce();
  expect(error.mock.lastCall?.[0]).toMatch(
    /^Your CSS file is incompatible with this version of Torvik \(1\.0\.0\)\.\n {2}Please/,
  );
});
