import type { TranslationBundle } from '@kestavo/kestavotorvik-vdom/UNSAFE_Environment';
import { getServingLocales } from 'zqs/zqloader';

/**
 * Loads the bundle of a locale, or the root bundle when none is given. Rejects with a `RangeError` for a locale that it
 * lacks.
 */
export type BundleLoader = (locale?: string) => Promise<TranslationBundle>;

/** The translation bundles that a component names, each by its id with its loader, or loaded already. */
export type TranslationBundles = Record<string, TranslationBundle | BundleLoader>;

type LoadedBundles = Record<string, TranslationBundle>;

/** The bundles last loaded for each component, with their locale. */
const loaded = new WeakMap<TranslationBundles, { locale: string; bundles: Promise<LoadedBundles> }>();

/**
 * Where no bundle serves the locale, the root bundle does.
 * @param noteLoss called when a bundle that there may be could not be had
 */
async function loadNearest(
  load: BundleLoader,
  locale: string,
  noteLoss: () => void,
): Promise<TranslationBundle> {
  for (const servingLocale of getServingLocales(locale)) {
    try {
      return await load(servingLocale);
    } catch (error) {
      if (!(error instanceof RangeError)) noteLoss();
    }
  }
  return load();
}

async function loadAll(
  bundles: TranslationBundles,
  locale: string,
  noteLoss: () => void,
): Promise<LoadedBundles> {
  const entries = Object.entries(bundles).map(async ([id, bundle]) => [
    id,
    typeof bundle === 'function' ? await loadNearest(bundle, locale, noteLoss) : bundle,
  ]);
  return Object.fromEntries(await Promise.all(entries));
}

/** Loads a component's texts for a locale, once for all its elements. */
export function loadComponentTexts(bundles: TranslationBundles, locale: string): Promise<LoadedBundles> {
  const known = loaded.get(bundles);
  if (known?.locale === locale) return known.bundles;
  // Elements that come later try again.
  const forget = () => {
    if (loaded.get(bundles)?.locale === locale) loaded.delete(bundles);
  };
  const texts = { locale, bundles: loadAll(bundles, locale, forget) };
  loaded.set(bundles, texts);
  texts.bundles.catch(forget);
  return texts.bundles;
}
