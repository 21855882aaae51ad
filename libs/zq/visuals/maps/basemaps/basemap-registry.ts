import { PathUtils, Point, Rectangle } from 'zqs/zqlumo-toolkit';

/** By id. What pages hand in is read only by its own names. */
type ById<T> = Readonly<Record<string, T>>;

/** Of an area or a city: a short name that fits on it, and its whole one. Either may be missing. */
export type AreaLabel = readonly [short?: string | null, long?: string | null];

/** x, y, width and height. */
export type Box = readonly number[];

/** What is registered of a layer. In the layer "cities" the paths are places. */
export interface BasemapLayer {
  labels?: ById<AreaLabel> | null;
  paths?: ById<string | readonly number[]> | null;
  parentRegionChildren?: unknown;
  labelInfo?: ById<readonly Box[]> | null;
  dim?: Box | null;
  index?: number | null;
}

interface Basemap {
  /** The names of layers, by their places in the map. */
  index: string[];
  layers: Map<string, BasemapLayer>;
}

/** A registration: what `registerBaseMapLayer` takes. */
type Registration = Parameters<(typeof operations)['registerBaseMapLayer']>;
type LabelUpdate = [basemap: string, layer: string, labels: ById<AreaLabel>];

interface RegistryState {
  _GLOBAL_MAPS?: Map<string, Basemap>;
  /** Of modules that came before the registry: layers, then the labels that replace theirs, then those that add to these. */
  _UNPROCESSED_MAPS: [Registration[], LabelUpdate[], LabelUpdate[]];
  /** The children of regions, by basemap and layer. */
  _UNPROCESSED_PARENT_UPDATES: [[basemap: string, layer: string, children: unknown][]];
}

const REGISTRY_NAME = 'LumoBaseMapManager';
const CITIES = 'cities';

function getOwn<T>(record: ById<T> | null | undefined, name: string): T | undefined {
  return record && Object.hasOwn(record, name) ? record[name] : undefined;
}

/** The page's one registry, which other copies of this module and modules of maps share. */
function findRegistry(): RegistryState {
  const page = globalThis as { [REGISTRY_NAME]?: RegistryState };
  // An element of the page whose id is this name shows up there too, but not as the object's own.
  if (!Object.hasOwn(page, REGISTRY_NAME)) {
    const value: RegistryState = { _UNPROCESSED_MAPS: [[], [], []], _UNPROCESSED_PARENT_UPDATES: [[]] };
    Object.defineProperty(page, REGISTRY_NAME, { value, configurable: true, writable: true });
  }
  return page[REGISTRY_NAME] as RegistryState;
}

const registry = findRegistry();
registry._GLOBAL_MAPS ??= new Map();
const maps = registry._GLOBAL_MAPS;

function ensureLayer(basemapName: string, layerName: string, position?: number | null): BasemapLayer {
  const basemap = maps.get(basemapName) ?? { index: [], layers: new Map() };
  maps.set(basemapName, basemap);
  let layer = basemap.layers.get(layerName);
  if (!layer) {
    layer = {};
    basemap.layers.set(layerName, layer);
    if (position != null) basemap.index[position] = layerName;
  }
  return layer;
}

function findLayer(basemap: string, layer: string): BasemapLayer | undefined {
  operations._processUnprocessedMaps();
  return maps.get(basemap)?.layers.get(layer);
}

const operations = {
  /** Says what there is of a layer. Replaces all that was known of it, its labels included. */
  registerBaseMapLayer(
    basemap: string,
    layer: string,
    labels?: BasemapLayer['labels'],
    paths?: BasemapLayer['paths'],
    parentRegionChildren?: unknown,
    labelInfo?: BasemapLayer['labelInfo'],
    index?: number | null,
    dim?: Box | null,
  ): void {
    const record = ensureLayer(basemap, layer, index);
    Object.assign(record, { labels, paths, parentRegionChildren, labelInfo, index, dim });
  },

  /** Replaces the labels of a layer, by those in the user's language. */
  registerResourceBundle(basemap: string, layer: string, labels: ById<AreaLabel>): void {
    ensureLayer(basemap, layer).labels = labels;
  },

  /** Replaces single labels. */
  updateResourceBundle(basemap: string, layer: string, labels: ById<AreaLabel>): void {
    const record = maps.get(basemap)?.layers.get(layer);
    if (record) record.labels = { ...record.labels, ...labels };
  },

  /** The bounds of a layer. */
  getBaseMapDim(basemap: string, layer: string): Rectangle | null {
    const dim = findLayer(basemap, layer)?.dim;
    return dim ? Rectangle.create(dim) : null;
  },

  getAreaLabel(basemap: string, layer: string, areaId: string): AreaLabel | null {
    return getOwn(findLayer(basemap, layer)?.labels, areaId) ?? null;
  },

  getLongAreaLabel(basemap: string, layer: string, areaId: string): string | null {
    return operations.getAreaLabel(basemap, layer, areaId)?.[1] ?? null;
  },

  getCityCoordinates(basemap: string, cityId: string): Point | null {
    const place = getOwn(findLayer(basemap, CITIES)?.paths, cityId);
    return Array.isArray(place) ? new Point(place[0], place[1]) : null;
  },

  getCityLabel(basemap: string, cityId: string): string | null {
    return operations.getLongAreaLabel(basemap, CITIES, cityId);
  },

  /** Where the label of an area may stand: on the area, or beside it where there isn't room. */
  getAreaLabelBoxes(basemap: string, layer: string, areaId: string): Rectangle[] {
    return getOwn(findLayer(basemap, layer)?.labelInfo, areaId)?.map(Rectangle.create) ?? [];
  },

  getAreaCenter(basemap: string, layer: string, areaId: string): Point | null {
    return operations.getAreaLabelBoxes(basemap, layer, areaId)[0]?.getCenter() ?? null;
  },

  /**
   * The outlines of a layer, without what nobody could see of them.
   * @param zoomFactor how much larger than the viewport the map is at most
   */
  getAreaPaths(
    basemap: string,
    layer: string,
    viewportWidth: number,
    viewportHeight: number,
    zoomFactor: number,
  ): ById<string> {
    const { paths, dim } = findLayer(basemap, layer) ?? {};
    const outlines = (paths ?? {}) as ById<string>;
    if (!dim || !(zoomFactor > 0)) return outlines;
    const fit = Math.min(viewportWidth / dim[2], viewportHeight / dim[3]);
    // How many units of the map a pixel covers.
    const scale = 1 / (fit * zoomFactor);
    return scale > 1 ? operations._simplifyAreaPaths(outlines, scale) : outlines;
  },

  /** The whole names of all areas, or null for those that have none. */
  getLayerIds(basemap: string, layer: string): Record<string, string | null> {
    const record = findLayer(basemap, layer);
    if (record?.labels) {
      return Object.fromEntries(Object.entries(record.labels).map(([id, label]) => [id, label[1] ?? null]));
    }
    const ids = record && layer !== CITIES ? operations.getAreaIds(basemap, layer) : [];
    return Object.fromEntries(ids.map((id) => [id, null]));
  },

  getAreaIds(basemap: string, layer: string): string[] {
    return Object.keys(findLayer(basemap, layer)?.paths ?? {});
  },

  hasArea(basemap: string, layer: string, areaId: string): boolean {
    return getOwn(findLayer(basemap, layer)?.paths, areaId) !== undefined;
  },

  /** Other objects than before when a layer has been registered anew, or has other labels. */
  getLayerParts(basemap: string, layer: string): unknown[] {
    const { paths, labels } = findLayer(basemap, layer) ?? {};
    return [paths, labels];
  },

  /** Whether there is anything to draw of a layer. */
  hasLayer(basemap: string, layer: string): boolean {
    return Boolean(findLayer(basemap, layer)?.paths);
  },

  _simplifyAreaPaths(paths: ById<string>, scale: number): ById<string> {
    const simplify = (path: string) => PathUtils.simplifyPath(PathUtils.createPathArray(path) ?? [], scale);
    return Object.fromEntries(Object.entries(paths).map(([id, path]) => [id, simplify(path)]));
  },

  /** Takes in what modules have left that came before this one. */
  _processUnprocessedMaps(): void {
    const [layers, labels, updates] = registry._UNPROCESSED_MAPS;
    for (const registration of layers.splice(0)) operations.registerBaseMapLayer(...registration);
    for (const update of labels.splice(0)) operations.registerResourceBundle(...update);
    for (const update of updates.splice(0)) operations.updateResourceBundle(...update);
    for (const [basemap, layer, children] of registry._UNPROCESSED_PARENT_UPDATES[0].splice(0)) {
      ensureLayer(basemap, layer).parentRegionChildren = children;
    }
  },
};

/** Knows the areas and cities of all maps that the page has. Pages may add maps of their own. */
export const LumoBaseMapManager = Object.assign(registry, operations);
