/*
 * Checks the texts, locale data, module registry and theme values that a page reads at run time.
 * Bundles are registered with default texts under root and a loader for each locale; a switch
 * loads the nearest listed locale and lays its texts over the defaults. Registrations outlast a
 * test, so later tests can build on bundles from earlier ones.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Config } from 'zqs/zqconfig';
import zq from 'zqs/zqcore';
import { loadModule, matchLocale, registerBundle, registerModules, registerTexts } from 'zqs/zqloader';
import { services } from 'zqs/zqservices';
import { type ThemeRecord, ThemeUtils } from 'zqs/zqthemeutils';
import { Translations } from 'zqs/zqtranslation';
import { switchLocale, whenReady } from '../../test/page';

// German lacks the nested section on purpose, so that the fallback to root can be seen.
registerBundle('zqtranslations', {
  root: { 'test-section': { greeting: 'Hello {name}', nested: { only: 'root' } } },
  locales: { de: async () => ({ 'test-section': { greeting: 'Hallo {name}' } }) },
});

it('fills parameters in as they are', () => {
  // "$&" and "$1" have a meaning in replacement strings, and "{name}" would be filled again by a
  // second pass. All three must come out unchanged.
  const name = '$& {name} $1';
  expect(Translations.getTranslatedString('test-section.greeting', { name })).toBe(`Hello ${name}`);
  // An array fills placeholders by index, and one without a value stays in the text.
  expect(Translations.applyParameters('{0} of {1}, {missing}', ['a', 'b'])).toBe('a of b, {missing}');
  // An unknown key comes back as the key itself.
  expect(Translations.getTranslatedString('test-section.absent')).toBe('test-section.absent');
});

it('hands out sections that the caller may change', () => {
  // The change must land in a copy, or the next caller would read "changed".
  Translations.getComponentTranslations('test-section').greeting = 'changed';
  expect(Translations.getComponentTranslations('test-section').greeting).toBe('Hello {name}');
  expect(Translations.getComponentTranslations('absent')).toEqual({});
});

it('switches to the nearest listed locale and keeps the default texts it lacks', async () => {
  await switchLocale('de-AT');
  // The texts come from "de", the nearest one listed, but the locale is still reported as it was
  // asked for.
  expect(Config.getLocale()).toBe('de-AT');
  expect(Translations.getTranslatedString('test-section.greeting', { name: 'Ada' })).toBe('Hallo Ada');
  expect(Translations.getTranslatedString('test-section.nested.only')).toBe('root');
});

describe('the locale data', () => {
  // Kept here, so that afterEach can put the original services back.
  const { localeData, timezoneData } = services;
  const calls: string[] = [];

  beforeEach(() => {
    calls.length = 0;
    services.localeData = { __updateBundle: () => calls.push('elements') };
    services.timezoneData = {
      // The name has a leading slash while the bundle is registered without one, and both must
      // lead to the same bundle.
      __getBundleNames: () => ['/test-zones'],
      // Notes the top keys of the bundle, so "zones" among the calls shows that test-zones was
      // merged.
      __mergeIntoLocaleElements: (bundle: object) => calls.push(...Object.keys(bundle)),
    };
  });
  afterEach(() => Object.assign(services, { localeData, timezoneData }));

  it('follows the locale, time zones last', async () => {
    registerBundle('localeElements', { root: { main: {} }, locales: {} });
    registerBundle('test-zones', { root: { zones: {} }, locales: {} });
    await switchLocale('de');
    expect(calls).toEqual(['elements', 'zones']);
  });

  it('follows also where it comes into use while a locale is loading', async () => {
    const service = services.localeData;
    services.localeData = undefined;
    const switching = switchLocale('de');
    // Back before the load has ended, so the service must be looked up after loading and not when
    // the switch starts.
    services.localeData = service;
    await switching;
    // "zones" comes from the bundle that the test before has registered.
    expect(calls).toEqual(['elements', 'zones']);
  });

  it('stays as it is, like the texts, when a part of the new locale can’t be loaded', async () => {
    const locales = { eo: async () => ({ 'test-section': { greeting: 'Saluton {name}' } }) };
    registerBundle('zqtranslations', { root: {}, locales });
    // The texts for "eo" load but this bundle fails. Neither may then be applied, or the page
    // would mix two locales.
    registerBundle('localeElements', { root: {}, locales: { eo: () => Promise.reject(new Error('Gone')) } });
    // A failed switch resolves to false and does not reject.
    expect(await Config.setLocale('eo')).toBe(false);
    expect(Translations.getTranslatedString('test-section.greeting', { name: 'Ada' })).toBe('Hello Ada');
    expect(calls).toEqual([]);
  });

  it('stays as it is when the locale is no language tag', async () => {
    const callback = vi.fn();
    // The tag is refused as such, so neither the callback nor the locale data is touched.
    expect(await Config.setLocale('../de', callback)).toBe(false);
    expect(callback).not.toHaveBeenCalled();
    expect(calls).toEqual([]);
    expect(Config.getLocale()).toBe('en');
  });
});

it('takes up texts that are registered while a locale is in force', async () => {
  await switchLocale('de');
  registerBundle('zqtranslations', {
    root: { 'late-section': { yes: 'Yes', no: 'No' } },
    locales: { de: async () => ({ 'late-section': { yes: 'Ja' } }) },
  });
  // The default text is there at once, while the German one has to load first, hence the wait in
  // the next line.
  expect(Translations.getTranslatedString('late-section.yes')).toBe('Yes');
  await vi.waitFor(() => expect(Translations.getTranslatedString('late-section.yes')).toBe('Ja'));
  expect(Translations.getTranslatedString('late-section.no')).toBe('No');
});

it('takes up texts that are registered while a locale is loading', async () => {
  // Not awaited, so that the registration below falls into the time of loading.
  Config.setLocale('de');
  registerBundle('zqtranslations', {
    root: { 'hasty-section': { yes: 'Yes' } },
    locales: { de: async () => ({ 'hasty-section': { yes: 'Ja' } }) },
  });
  await whenReady();
  expect(Translations.getTranslatedString('hasty-section.yes')).toBe('Ja');
});

// An exact match wins, as for "pt-PT". Otherwise the region is dropped but the script kept:
// "sr-Latn-RS" gives "sr-Latn" and not "sr". Chinese without a script gets one, Hant for Taiwan
// and Hans by default, and "no" is served by "nb". A language that isn't listed gives undefined.
it.each([
  ['zh-TW', 'zh-Hant'],
  ['zh', 'zh-Hans'],
  ['sr-Latn-RS', 'sr-Latn'],
  ['no', 'nb'],
  ['pt-BR', 'pt'],
  ['pt-PT', 'pt-PT'],
  ['eo', undefined],
])('serves %s with %s', (tag, locale) => {
  expect(matchLocale(tag, ['nb', 'pt', 'pt-PT', 'sr', 'sr-Latn', 'zh-Hans', 'zh-Hant'])).toBe(locale);
});

it('loads what was registered and nothing else', async () => {
  registerModules({ 'test/page': async () => ({ default: 'page' }) });
  registerTexts({ 'test/page.html': async () => '<p>view</p>' });
  expect(await loadModule('test/page')).toEqual({ default: 'page' });
  // A leading "./" makes no difference, also after the "text!" prefix, which looks among the
  // registered texts.
  expect(await loadModule('./test/page')).toEqual({ default: 'page' });
  expect(await loadModule('text!test/page.html')).toBe('<p>view</p>');
  expect(await loadModule('text!./test/page.html')).toBe('<p>view</p>');
  // A path that climbs is not resolved to "test/page" but rejected, as is one that climbs within a
  // bundle name.
  await expect(loadModule('../test/page')).rejects.toThrow('No module is registered as "../test/page"');
  await expect(loadModule('zqL10n!zqtranslations/nls/../../x/zqtranslations')).rejects.toThrow();
});

it('reads the theme record, which names the running release', () => {
  const readRecord = () => ThemeUtils.parseJSONFromFontFamily<ThemeRecord>('zq-theme-json');
  // Changes the record just read, which must not reach the next reader. If there were no record,
  // the empty object would take the change and the next check would fail.
  Object.assign(readRecord() ?? {}, { behavior: 'changed by a reader' });
  expect(readRecord()).toEqual({ behavior: 'brevin', torvikReleaseVersion: zq.version });
  expect(ThemeUtils.parseJSONFromFontFamily('no-such-marker')).toBeNull();
  // A variable that isn't set gives an empty string.
  expect(ThemeUtils.getCachedCSSVarValues(['--zq-space-1', '--absent'])).toEqual(['0.25rem', '']);
});

it('looks for a style variable again while its sheet may still come', () => {
  const { style } = document.documentElement;
  // In this state style sheets may still be loading, so an empty value must not be kept. Otherwise
  // the second reading would still give "" after the variable was set.
  vi.spyOn(document, 'readyState', 'get').mockReturnValue('interactive');
  expect(ThemeUtils.getCachedCSSVarValues(['--late'])).toEqual(['']);
  style.setProperty('--late', '1rem');
  expect(ThemeUtils.getCachedCSSVarValues(['--late'])).toEqual(['1rem']);
  // The root element is shared with other tests, so the variable is taken off again.
  style.removeProperty('--late');
});
