/*
 * Finds the point and the name of a place that is given by an id or by coordinates. Both functions
 * go through the area layers in order and then ask the basemap for a city. On a map from the
 * application's own GeoJSON, the search for an id ends with the areas.
 */
import { Point } from 'zqs/zqlumo-toolkit';
import { LumoBaseMapManager } from './basemaps/basemap-registry';
import { LumoMapProviderUtils } from './basemaps/map-provider';
import { LumoThematicMapProjections } from './basemaps/projections';
import type { LumoMapAreaLayer } from './layers/area-layer';
import type { LinkEnd, ThematicMapOptions } from './map-options';

type MapChoice = Pick<ThematicMapOptions, 'basemap' | 'mapProvider'>;

function hasLocation({ location }: LinkEnd): boolean {
  return location != null && location !== '';
}

/** Where on the map a place is: an area or a city by its id, else a longitude and a latitude. Nothing for one beside it. */
export function getCenter(
  { basemap, mapProvider }: MapChoice,
  areaLayers: readonly LumoMapAreaLayer[],
  place: LinkEnd,
): Point | null {
  const isOwnMap = LumoMapProviderUtils.containsGeoJson(mapProvider);
  // An id takes precedence: x and y aren't tried, even when it leads nowhere.
  if (hasLocation(place)) {
    const id = String(place.location);
    for (const { source } of areaLayers) {
      const [box] = source.getLabelBoxes(id);
      if (box) return box.getCenter();
    }
    return isOwnMap ? null : LumoBaseMapManager.getCityCoordinates(basemap ?? '', id);
  }
  // Number(null) is 0, so NaN stands in for a missing coordinate. Otherwise the place would land
  // on a zero line.
  const [x, y] = [Number(place.x ?? Number.NaN), Number(place.y ?? Number.NaN)];
  if (!Number.isFinite(x) || !Number.isFinite(y)) return null;
  // Own maps are drawn with y downwards: 10, 20 becomes 10, -20.
  return isOwnMap ? new Point(x, -y) : LumoThematicMapProjections.project(basemap ?? '', x, y);
}

/** What people call an area or a city. */
export function getLocationName(
  { basemap, mapProvider }: MapChoice,
  areaLayers: readonly LumoMapAreaLayer[],
  place: LinkEnd,
): string | null {
  if (!hasLocation(place)) return null;
  const id = String(place.location);
  const name = areaLayers.map((areaLayer) => areaLayer.getLongAreaName(id)).find(Boolean);
  if (name || LumoMapProviderUtils.containsGeoJson(mapProvider)) return name ?? null;
  return LumoBaseMapManager.getCityLabel(basemap ?? '', id);
}
