import { type Context, Rectangle } from 'zqs/zqlumo-toolkit';
import { type AreaLabel, LumoBaseMapManager } from './basemap-registry';
import { LumoMapProviderUtils, type MapProvider } from './map-provider';

/** The areas of a layer, wherever they come from. */
export interface AreaSource {
  /** Path data by the ids of the areas. */
  paths: ReadonlyMap<string, string>;
  /** Around all areas. */
  bounds: Rectangle | null;
  getLabel(areaId: string): AreaLabel | null;
  /** Where the label of an area may stand: on the area, or beside it where there isn't room. */
  getLabelBoxes(areaId: string): readonly Rectangle[];
}

export const NO_AREAS: AreaSource = {
  paths: new Map(),
  bounds: null,
  getLabel: () => null,
  getLabelBoxes: () => [],
};

/** @param zoomFactor how much larger than the given size the map is at most */
export function readBasemap(
  basemap: string,
  layer: string,
  width: number,
  height: number,
  zoomFactor: number,
): AreaSource {
  const { getAreaLabel, getAreaLabelBoxes, getAreaPaths, getBaseMapDim } = LumoBaseMapManager;
  return {
    paths: new Map(Object.entries(getAreaPaths(basemap, layer, width, height, zoomFactor))),
    bounds: getBaseMapDim(basemap, layer),
    getLabel: (areaId) => getAreaLabel(basemap, layer, areaId),
    getLabelBoxes: (areaId) => getAreaLabelBoxes(basemap, layer, areaId),
  };
}

/** Throws if there is nothing in the map that could be drawn. */
export function readMapProvider(context: Context, mapProvider: MapProvider): AreaSource {
  const { areas, labels, boxes } = LumoMapProviderUtils.parseMapInfo(context, mapProvider);
  const boxesById = new Map(Object.entries(boxes));
  const labelsById = new Map(Object.entries(labels));
  return {
    paths: new Map(Object.entries(areas)),
    bounds: Object.values(boxes).reduce((all, { bounds }) => all.getUnion(bounds), new Rectangle()),
    getLabel: (areaId) => labelsById.get(areaId) ?? null,
    getLabelBoxes: (areaId) => [boxesById.get(areaId)?.label ?? []].flat(),
  };
}
