import { expect, it } from 'vitest';
import { Config } from 'zqs/zqconfig';
import { Context } from 'zqs/zqcontext';
import 'zqs/zqlocaledata';

it('names time zones in the locale that the page switched to before it needed them', async () => {
  await new Promise<void>((resolve) => Config.setLocale('de', resolve));
  const { getAvailableTimeZones } = await import('zqs/zqtimezoneutils');
  await Context.getPageContext().getBusyContext().whenReady();
  expect(getAvailableTimeZones()).toContainEqual({
    id: 'Europe/Vienna',
    displayName: '(UTC+01:00) Wien - Mitteleuropäische Zeit',
  });
});
