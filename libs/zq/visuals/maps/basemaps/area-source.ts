import { type Context, Rectangle } from 'zqs/zqlumo-toolkit';
import { getBounds, measureParts, readRings } from './area-boxes';
import { type AreaLabel, LumoBaseMapManager } from './basemap-registry';
import { LumoMapProviderUtils, type MapProvider } from './map-provider';

/** The areas of a layer, wherever they come from. */
export interface AreaSource {
  /** Path data by the ids of the areas. */
  paths: ReadonlyMap<string, string>;
  /** Around all areas. */
  bounds: Rectangle;
  getLabel(areaId: string): AreaLabel | null;
  /** Where the label of an area may stand: on the area, or beside it where there isn't room. */
  getLabelBoxes(areaId: string): readonly Rectangle[];
}

export const NO_AREAS: AreaSource = {
  paths: new Map(),
  bounds: new Rectangle(),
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
  const paths = new Map(Object.entries(getAreaPaths(basemap, layer, width, height, zoomFactor)));
  const measuredBoxes = new Map<string, Rectangle[]>();
  const measureLabelBox = (areaId: string) => {
    const rings = readRings(paths.get(areaId) ?? '');
    const boxes = rings.length > 0 ? [measureParts([rings]).label] : [];
    measuredBoxes.set(areaId, boxes);
    return boxes;
  };
  return {
    paths,
    bounds: getBaseMapDim(basemap, layer) ?? getBounds([...paths.values()].flatMap(readRings)),
    getLabel: (areaId) => getAreaLabel(basemap, layer, areaId),
    getLabelBoxes(areaId) {
      const boxes = getAreaLabelBoxes(basemap, layer, areaId);
      return boxes.length > 0 ? boxes : (measuredBoxes.get(areaId) ?? measureLabelBox(areaId));
    },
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
