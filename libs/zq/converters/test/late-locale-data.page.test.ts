/*
 * Switches the page to German before it loads the locale data and time zone modules, and expects
 * German names from both.
 */
import { expect, it } from 'vitest';
import { switchLocale, whenReady } from '../../test/page';

it('is in the locale that the page switched to before it needed months and time zones', async () => {
  await switchLocale('de');
  // Importing this at the top would load it before the switch.
  const { LocaleData } = await import('zqs/zqlocaledata');
  await whenReady();
  expect(LocaleData.getMonthNames()[0]).toBe('Januar');

  const { getAvailableTimeZones } = await import('zqs/zqtimezoneutils');
  await whenReady();
  expect(getAvailableTimeZones()).toContainEqual({
    id: 'Europe/Vienna',
    displayName: '(UTC+01:00) Wien - Mitteleuropäische Zeit',
  });
});
