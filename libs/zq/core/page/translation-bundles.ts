import { CollectionUtils } from '../base/collection-utils';
import type { PlainRecord } from '../base/plain-records';

export type Bundle = PlainRecord;

/** The texts or data of one bundle: the default ones, and those of each listed locale, loaded on demand. */
export interface BundleSource {
  root: Bundle;
  /** Keyed by language tag, such as "pt-PT". What a locale lacks comes from the root. */
  locales: Record<string, () => Promise<unknown>>;
}

const sources = new Map<string, BundleSource[]>();
const defaults = new Map<string, Bundle>();
/** The bundle of each name that was loaded last, which is the one in force. */
const current = new Map<string, { locale: string; bundle: Bundle }>();

/**
 * Adds a source to the bundle of that name. Later sources lie over earlier ones. Where a locale is in force already,
 * the source's default texts serve until those of the locale have come.
 */
export function registerBundle(name: string, source: BundleSource): void {
  sources.set(name, [...(sources.get(name) ?? []), source]);
  defaults.delete(name);
  const loaded = current.get(name);
  if (!loaded) return;
  CollectionUtils.mergeDeep(loaded.bundle, source.root);
  loadLocale(source, loaded.locale).then((texts) => CollectionUtils.mergeDeep(loaded.bundle, texts));
}

async function loadLocale({ locales }: BundleSource, locale: string): Promise<unknown> {
  const listed = matchLocale(locale, Object.keys(locales));
  return listed && locales[listed]();
}

/** The bundle in force while no locale has been loaded. */
export function getDefaultBundle(name: string): Bundle {
  let bundle = defaults.get(name);
  if (!bundle) {
    bundle = CollectionUtils.mergeDeep({}, ...(sources.get(name) ?? []).map((source) => source.root));
    defaults.set(name, bundle);
  }
  return bundle;
}

/** @param locale any language tag: the nearest listed locale serves it, else the root does */
export async function loadBundle(name: string, locale: string): Promise<Bundle> {
  const registered = sources.get(name);
  if (!registered) throw new Error(`No translation bundle is registered as "${name}"`);
  const texts = await Promise.all(registered.map((source) => loadLocale(source, locale)));
  // Another source came in the meantime.
  if (sources.get(name) !== registered) return loadBundle(name, locale);
  const bundle = CollectionUtils.mergeDeep({}, ...registered.flatMap(({ root }, i) => [root, texts[i]]));
  current.set(name, { locale, bundle });
  return bundle;
}

/**
 * The locales that can serve a language tag, best first. "zh-TW" finds "zh-Hant", "de-AT" finds "de", and "no" and
 * "nb" find each other. Throws for a text that is no language tag.
 */
export function getServingLocales(tag: string): string[] {
  const canonical = new Intl.Locale(tag);
  const { language, script, region } = canonical.maximize();
  const locales = [canonical.baseName, `${language}-${region}`, `${language}-${script}`, language];
  if (language === 'no') locales.push('nb');
  if (language === 'nb') locales.push('no');
  return [...new Set(locales as string[])];
}

/** The listed locale that serves a language tag best, or none. */
export function matchLocale(tag: string, listed: readonly string[]): string | undefined {
  return getServingLocales(tag).find((locale) => listed.includes(locale));
}
