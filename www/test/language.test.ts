import { expect, it } from 'vitest';
import zq from 'zqs/zqcore-base';
import { setLanguage } from '../language';

it('brings the names and the reading direction of a language', async () => {
  await setLanguage('ar');
  expect(zq.LocaleData.getMonthNames()[0]).toBe('يناير');
  expect(document.dir).toBe('rtl');
  await setLanguage('de');
  expect(zq.LocaleData.getMonthNames()[0]).toBe('Januar');
  expect(document.dir).toBe('ltr');
});
