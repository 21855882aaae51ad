/*
 * Checks in a browser page what the pack's components learn from their surroundings: texts and
 * locale, form defaults, reading direction, layer host and device. Plain functions are called
 * directly, while contexts are read by small components that `show` renders and that pass what
 * they saw out to the test. The list of locales is loaded once, before the tests are declared, and
 * serves both the bundle and the matching tests.
 */
import { useContext } from 'preact/hooks';
import { afterEach, expect, it, vi } from 'vitest';
import { getClientHints } from '../surroundings/client-hints';
import { RootEnvironmentProvider, useIsRtl } from '../surroundings/environment';
import { FormContext, type FormFacts, useFormContext } from '../surroundings/forms';
import { LayerContext } from '../surroundings/layer';
import { matchTranslationBundle, usePackTexts } from '../surroundings/texts';
import loadBundle from '../translation-bundle';
import { show } from './fixtures';

const supportedLocales = (await import('../resources/nls/supportedLocales')).default as string[];

// Without this, the `navigator` stubbed by the device tests would still be in place when the last
// test asks about the real page.
afterEach(() => vi.unstubAllGlobals());

it('has every text in each locale, with the same parameters', async () => {
  const root = await loadBundle();
  // Answers any parameter a text reads with its own name, so reading `name` writes ‹name› and
  // shows that the text uses it.
  const answer = new Proxy({}, { get: (_, name) => `‹${String(name)}›` });
  // Sorted because languages order words differently. Duplicates stay, so a parameter written
  // twice in the root must come twice in the translation.
  const getParameters = (text: string) => text.match(/‹\w+›/g)?.sort() ?? [];
  expect(supportedLocales).toHaveLength(45);
  for (const locale of supportedLocales) {
    const bundle = await loadBundle(locale);
    for (const [key, write] of Object.entries(root)) {
      const parameters = getParameters(write(answer));
      expect(getParameters(bundle[key](answer)), `${locale}: ${key}`).toEqual(parameters);
    }
  }
  const { inputPassword_hidden: write } = await loadBundle('de');
  expect(write()).toBe('Passwort verborgen');
});

// `de/../fr` would lead to `fr` if resolved as a path, but the lookup compares the whole key as
// written.
it.each(['xx', '../../secret', 'constructor', 'de/../fr'])(
  'loads no module for the locale %s',
  async (id) => {
    await expect(loadBundle(id)).rejects.toThrow(RangeError);
  },
);

// Preference goes before exactness: `de-AT` is shortened to `de` and wins over the exact `fr`
// behind it. Case counts, so `EN-us` finds nothing.
it.each([
  [['en-US'], 'en'],
  [['zh-Hant-TW'], 'zh-Hant'],
  [['fr-CA'], 'fr-CA'],
  [['xx', 'de-AT'], 'de'],
  [['de-AT', 'fr'], 'de'],
  [['EN-us'], null],
  [[], null],
])('finds for %j the texts in %s', (preferred, expected) => {
  expect(matchTranslationBundle(preferred, new Set(supportedLocales))).toBe(expected);
});

it('says which texts are missing, and what has them loaded', () => {
  const Texts = () => <>{usePackTexts().message_close()}</>;
  const render = () =>
    show(
      <RootEnvironmentProvider environment={{}}>
        <Texts />
      </RootEnvironmentProvider>,
    );
  expect(render).toThrow(
    /^Translation bundle @kestavo\/kestavotorvik-vdom is not loaded\..* translationBundles \["@kestavo\/kestavotorvik-vdom"\]/,
  );
});

it('hands down what differs from the defaults of a form', () => {
  let facts: FormFacts | undefined;
  const Field = () => {
    facts = useFormContext();
    return null;
  };
  show(
    <FormContext.Provider value={{ isReadonly: true, labelEdge: undefined }}>
      <Field />
    </FormContext.Provider>,
  );
  // The provider leaves out `userAssistanceDensity`, so `reflow` has to come from the defaults,
  // while a value given as undefined stays undefined.
  expect(facts).toMatchObject({ isReadonly: true, labelEdge: undefined, userAssistanceDensity: 'reflow' });
});

it.each([
  ['rtl', true],
  ['RTL', false],
  [undefined, false],
])('takes the direction %s for right to left: %s', (direction, expected) => {
  const seen = vi.fn();
  const Reader = () => {
    seen(useIsRtl(), useContext(LayerContext).getHost());
    return null;
  };
  show(<Reader />, { direction });
  expect(seen).toHaveBeenCalledWith(expected, document.body);
});

const IPHONE =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605 Version/17.0 Mobile Safari/604';
const TABLET = 'Mozilla/5.0 (Linux; Android 14; SM-X710) AppleWebKit/537.36 Chrome/120.0.0.0 Safari/537.36';

// Where `userAgentData` exists it outweighs the agent string: the last row gives Edge on Windows
// despite the iPhone string. Without it, Android counts as a phone only if the string says
// `Mobile`.
it.each([
  [undefined, IPHONE, { deviceType: 'phone', browser: 'safari', browserMajorVersion: 17, platform: 'ios' }],
  [undefined, TABLET, { deviceType: 'tablet', browser: 'chrome', browserMajorVersion: 120 }],
  [undefined, `${TABLET} Mobile`, { deviceType: 'phone' }],
  [undefined, 'curl', { deviceType: 'unknown', browser: 'unknown', browserMajorVersion: -1 }],
  [
    { brands: [{ brand: 'Chromium', version: '9' }], mobile: true, platform: 'Android' },
    'curl',
    { browser: 'unknown', deviceType: 'phone' },
  ],
  [
    {
      brands: [
        { brand: 'Microsoft Edge', version: '121' },
        { brand: 'Google Chrome', version: '120' },
      ],
      mobile: false,
      platform: 'Windows',
    },
    IPHONE,
    { browser: 'edge', browserMajorVersion: 121, platform: 'windows', deviceType: 'unknown' },
  ],
])('knows a device by what its browser tells: %j %s', (userAgentData, agent, expected) => {
  vi.stubGlobal('navigator', { userAgentData });
  expect(getClientHints(agent)).toMatchObject({ ...expected, touchSupport: 'unknown' });
});

// Callers without an agent share one object, hence it must be frozen.
it('finds out about the page once', () => {
  const hints = getClientHints();
  expect(getClientHints()).toBe(hints);
  expect(Object.isFrozen(hints)).toBe(true);
  expect(hints.hoverSupport).not.toBe('unknown');
});
