import builtInMaps from 'zqs/basemaps';
import { Config } from 'zqs/zqconfig';
import type { PlainRecord } from 'zqs/zqcore-base';
import { loadModule, matchLocale, registerModules } from 'zqs/zqloader';
import { type AreaLabel, type BasemapLayer, LumoBaseMapManager } from './basemap-registry';

registerModules(builtInMaps);

/** Modules of the page's own may register their layers themselves, and export nothing. */
interface LayerModule {
  default?: BasemapLayer;
}

const CITIES = 'cities';

/** The locale for which each module has been loaded. */
const loadedLocales = new Map<string, string>();

function getModuleId(basemap: string, layer: string): string {
  return `zqthematicmap-${basemap}-${layer}`;
}

/** Whether a layer has still to be loaded. What the page has registered itself needs no module. */
export function isLayerMissing(basemap: string, layer: string): boolean {
  const locale = loadedLocales.get(getModuleId(basemap, layer));
  return locale === undefined ? !LumoBaseMapManager.hasLayer(basemap, layer) : locale !== Config.getLocale();
}

/** Registers a layer with its names in the user's language. Throws for one that nobody has, but only once. */
export async function loadLayer(basemap: string, layer: string): Promise<void> {
  const id = getModuleId(basemap, layer);
  const locale = Config.getLocale();
  const { default: data } = await loadModule<LayerModule>(id).catch((error): LayerModule => {
    // One of ours that can't be fetched may come another time.
    if (Object.hasOwn(builtInMaps, id)) throw error;
    loadedLocales.set(id, locale);
    // Maps of the page's own needn't have any.
    if (layer === CITIES) return {};
    throw error;
  });
  const labels = data && (await findLabels(data, layer, locale));
  // Another locale is in force by now, and has its own names.
  if (Config.getLocale() !== locale) return loadLayer(basemap, layer);
  // Another map on the page was quicker. Registered anew, its areas would be drawn anew.
  if (loadedLocales.get(id) === locale) return;
  loadedLocales.set(id, locale);
  if (!data) return;
  const { paths, labelInfo, index, dim } = data;
  LumoBaseMapManager.registerBaseMapLayer(basemap, layer, null, paths, null, labelInfo, index, dim);
  LumoBaseMapManager.registerResourceBundle(basemap, layer, labels ?? {});
}

async function findLabels(
  { labels, paths }: BasemapLayer,
  layer: string,
  locale: string,
): Promise<Record<string, AreaLabel>> {
  if (labels) return labels;
  const ids = Object.keys(paths ?? {});
  const getLabel = layer === CITIES ? await findCityLabels(locale) : findCountryLabels(locale);
  return Object.fromEntries(ids.map((id) => [id, getLabel(id)]));
}

function findCountryLabels(locale: string): (code: string) => AreaLabel {
  const [short, long] = (['short', 'long'] as const).map(
    (style) => new Intl.DisplayNames([locale], { type: 'region', style }),
  );
  return (code) => [short.of(code), long.of(code)];
}

interface ZoneData {
  main: Record<string, { dates: { timeZoneNames: { zone: PlainRecord } } }>;
}

/** Cities are known by their time zones. The locale data has those names that differ from the zone's. */
async function findCityLabels(locale: string): Promise<(zoneName: string) => AreaLabel> {
  const { default: root, locales } = await import('zqs/timezone-data');
  const tag = matchLocale(locale, Object.keys(locales));
  const { main } = (tag ? await locales[tag]() : root) as ZoneData;
  const [{ dates }] = Object.values(main);
  return (zoneName) => {
    const parts = zoneName.split('/');
    let node: PlainRecord | undefined = dates.timeZoneNames.zone;
    for (const part of parts) node = node?.[part] as PlainRecord | undefined;
    const city = (node?.exemplarCity as string | undefined) ?? parts[parts.length - 1].replaceAll('_', ' ');
    return [city, city];
  };
}
