import type { TranslationBundle } from '@kestavo/kestavotorvik-vdom/UNSAFE_Environment';

/** Loads the bundle of a locale, or the root bundle when none is given. Rejects for a locale that it lacks. */
export type BundleLoader = (locale?: string) => Promise<TranslationBundle>;

/** The translation bundles that a component names, each by its id with its loader, or loaded already. */
export type TranslationBundles = Record<string, TranslationBundle | BundleLoader>;

type LoadedBundles = Record<string, TranslationBundle>;

/** The bundles last loaded for each component, with their locale. */
const loaded = new WeakMap<TranslationBundles, { locale: string; bundles: Promise<LoadedBundles> }>();

/** "pt-BR" is served by its own bundle, else by that of "pt", else by the root bundle. */
async function loadNearest(load: BundleLoader, locale: string): Promise<TranslationBundle> {
  const subtags = locale.split('-');
  for (; subtags.length > 0; subtags.pop()) {
    try {
      return await load(subtags.join('-'));
    } catch {
      // There is no bundle for exactly this locale.
    }
  }
  return load();
}

async function loadAll(bundles: TranslationBundles, locale: string): Promise<LoadedBundles> {
  const entries = Object.entries(bundles).map(async ([id, bundle]) => [
    id,
    typeof bundle === 'function' ? await loadNearest(bundle, locale) : bundle,
  ]);
  return Object.fromEntries(await Promise.all(entries));
}

/** Loads a component's texts for a locale, once for all its elements. */
export function loadComponentTexts(bundles: TranslationBundles, locale: string): Promise<LoadedBundles> {
  let texts = loaded.get(bundles);
  if (texts?.locale !== locale) {
    texts = { locale, bundles: loadAll(bundles, locale) };
    loaded.set(bundles, texts);
  }
  return texts.bundles;
}
