import { useContext } from 'preact/hooks';
import { EnvironmentContext, type TranslationBundle } from './environment';

/** The id of the pack's own texts. */
export const PACK_BUNDLE_ID = '@kestavo/kestavotorvik-vdom';

/** The texts of a bundle, which the element around the component has loaded. */
export function useTranslationBundle(bundleId: string): TranslationBundle {
  const bundle = useContext(EnvironmentContext).translations?.[bundleId];
  if (!bundle) {
    const comment = `/** @zqmetadata translationBundles ["${bundleId}"] */`;
    throw new Error(
      `Translation bundle ${bundleId} is not loaded. It comes with an element (<my-app>, not <App>) whose component has the comment ${comment}`,
    );
  }
  return bundle;
}

/** The pack's own texts. */
export function usePackTexts(): TranslationBundle {
  return useTranslationBundle(PACK_BUNDLE_ID);
}

/** "zh-Hant-TW" gives "zh-Hant-TW", "zh-Hant", "zh". */
function getShortenedLocales(locale: string): string[] {
  const subtags = locale.split('-');
  return subtags.map((_, cut) => subtags.slice(0, subtags.length - cut).join('-'));
}

/**
 * The supported locale for the first preferred one that has any, shortened where necessary, or null.
 * @param preferredLocales the most preferred first
 */
export function matchTranslationBundle(
  preferredLocales: readonly string[],
  supportedLocales: ReadonlySet<string>,
): string | null {
  const candidates = preferredLocales.flatMap(getShortenedLocales);
  return candidates.find((locale) => supportedLocales.has(locale)) ?? null;
}
