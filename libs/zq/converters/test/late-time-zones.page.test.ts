/*
 * Has the locale data loaded from the start, but imports the time zone module only after the
 * switch to German, and expects German names.
 */
import { expect, it } from 'vitest';
import 'zqs/zqlocaledata';
import { switchLocale, whenReady } from '../../test/page';

it('names time zones in the locale that the page switched to before it needed them', async () => {
  await switchLocale('de');
  const { getAvailableTimeZones } = await import('zqs/zqtimezoneutils');
  await whenReady();
  expect(getAvailableTimeZones()).toContainEqual({
    id: 'Europe/Vienna',
    displayName: '(UTC+01:00) Wien - Mitteleuropäische Zeit',
  });
});
