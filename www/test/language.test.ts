/*
 * Switches the language through setLanguage and checks what follows from it: month names,
 * translated strings, and the language and direction of the document. That state is global, so
 * each switch starts from what the previous one left.
 */
import { expect, it } from 'vitest';
import zq from 'zqs/zqcore-base';
import { registerBundle } from 'zqs/zqloader';
import { Logger } from 'zqs/zqlogger';
import { Translations } from 'zqs/zqtranslation';
import { setLanguage } from '../language';
import '../messages';

it('brings the names and the reading direction of a language', async () => {
  await setLanguage('ar');
  expect(zq.LocaleData.getMonthNames()[0]).toBe('يناير');
  expect(document.dir).toBe('rtl');
  await setLanguage('de');
  expect(zq.LocaleData.getMonthNames()[0]).toBe('Januar');
  expect(document.dir).toBe('ltr');
});

it('is English, and says so, where a language is missing or can not be loaded', async () => {
  Logger.option('writer', { error() {} });
  // Starting from Arabic makes the first fallback visible: direction and month names must actually
  // change back to English.
  await setLanguage('ar');
  // Swedish has a loader that fails, Polish has no entry at all; both must end in English without
  // setLanguage rejecting.
  const locales = { sv: () => Promise.reject(new Error('offline')) };
  registerBundle('zqtranslations', { root: {}, locales });
  for (const language of ['sv', 'pl']) {
    await setLanguage(language);
    expect([document.documentElement.lang, document.dir]).toEqual(['en', 'ltr']);
    expect(Translations.getTranslatedString('tryAgain')).toBe('Try again');
    expect(zq.LocaleData.getMonthNames()[0]).toBe('January');
  }
});
