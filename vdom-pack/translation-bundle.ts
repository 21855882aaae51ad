import type { TranslationBundle } from './surroundings/environment';

const FOLDER = './resources/nls/';
const bundles = import.meta.glob<{ default: TranslationBundle }>('./resources/nls/*/bundle.ts');

/**
 * Loads the pack's texts in a locale, or those of the root bundle when none is given. The locale may come from an
 * address, so it only ever chooses among the modules that there are.
 */
export default async function loadBundle(locale?: string | null): Promise<TranslationBundle> {
  if (!locale) return (await import('./resources/nls/bundle')).default;
  const file = `${FOLDER}${locale}/bundle.ts`;
  if (!Object.hasOwn(bundles, file)) throw new RangeError(`There are no texts for the locale "${locale}".`);
  return (await bundles[file]()).default;
}
