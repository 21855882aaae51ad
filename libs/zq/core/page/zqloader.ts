/**
 * The one place that loads by name. Whoever offers something on demand registers it here first: page modules,
 * views under "text!" and translation bundles under "zqL10n!". A name that is not registered never becomes a
 * path, wherever it came from.
 */
import { loadBundle } from './translation-bundles';

export {
  type Bundle,
  type BundleSource,
  getServingLocales,
  matchLocale,
  registerBundle,
} from './translation-bundles';

type Load = () => Promise<unknown>;

const TEXT_PLUGIN = 'text!';
const BUNDLE_PLUGIN = 'zqL10n!';

/** The prefix of every translation bundle's id; the locale and the bundle's name follow. */
export const BUNDLE_PREFIX = `${BUNDLE_PLUGIN}zqtranslations/nls/`;

const loads = new Map<string, Load>();

/** Registers modules by id. Each is given as the function that imports it, as `import.meta.glob` makes them. */
export function registerModules(modules: Record<string, Load>): void {
  for (const [id, load] of Object.entries(modules)) loads.set(id, load);
}

/** Registers views, which load under "text!" and their id. */
export function registerTexts(texts: Record<string, () => Promise<string>>): void {
  for (const [id, load] of Object.entries(texts)) loads.set(TEXT_PLUGIN + id, load);
}

/**
 * Loads a module, the text of a view ("text!") or a translation bundle ("zqL10n!"). "./home/home" also finds what is
 * registered as "home/home".
 */
export async function loadModule<T>(id: string): Promise<T> {
  if (id.startsWith(BUNDLE_PREFIX)) {
    const [locale, name] = id.slice(BUNDLE_PREFIX.length).split('/');
    return loadBundle(name, locale) as Promise<T>;
  }
  const load = loads.get(id) ?? loads.get(id.replace(/^(text!)?\.\//, '$1'));
  if (!load) throw new Error(`No module is registered as "${id}"`);
  return load() as Promise<T>;
}
