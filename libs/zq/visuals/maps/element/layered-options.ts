import ZqSet from 'zqs/zqset';
import {
  type AreaLayerOptions,
  type DataLayerOptions,
  getItemId,
  type MapArea,
  type MapItem,
  type MapLink,
  type MapMarker,
  sumMarkers,
} from '../map-options';

/** Items that belong to areas of the map, and all others. */
export const AREA_DATA_LAYER = 'adl1';
export const POINT_DATA_LAYER = 'pdl1';

/** What the element's options say of items and their selection. */
export interface FlatOptions {
  layer?: string;
  areas?: readonly MapArea[] | null;
  markers?: readonly MapMarker[] | null;
  links?: readonly MapLink[] | null;
}

/** The same as the component wants it. */
export interface LayeredOptions {
  areaLayers: AreaLayerOptions[];
  pointDataLayers: DataLayerOptions[];
  /** The ids of the data layers of all markers and links, in the order of the element's lists. */
  markerLayers: string[];
  linkLayers: string[];
}

/** Leaves the others' places free, so that each item keeps its own. */
function pick<T>(items: readonly T[], layers: readonly string[], layer: string): (T | null)[] {
  return items.map((item, i) => (layers[i] === layer ? item : null));
}

/**
 * Shares out the items: areas, and markers on areas, to one data layer, other markers to another one. Links go where the
 * marker is that they begin at.
 * @param shared what both data layers have
 * @param isArea whether the map has an area of this id
 */
export function toLayers(
  { areas, markers, links, layer }: FlatOptions,
  shared: Partial<DataLayerOptions>,
  areaOptions: Pick<AreaLayerOptions, 'labelDisplay' | 'labelType'>,
  isArea: (areaId: string) => boolean,
): LayeredOptions {
  const [allMarkers, allLinks] = [markers ?? [], links ?? []];
  const markerLayers = allMarkers.map(({ location }) =>
    location != null && isArea(String(location)) ? AREA_DATA_LAYER : POINT_DATA_LAYER,
  );
  const areaMarkerIds = new ZqSet(
    allMarkers.filter((_, i) => markerLayers[i] === AREA_DATA_LAYER).map(getItemId),
  );
  const linkLayers = allLinks.map(({ start }) =>
    start?.id != null && areaMarkerIds.has(start.id) ? AREA_DATA_LAYER : POINT_DATA_LAYER,
  );
  const markerSum = sumMarkers(allMarkers);
  const makeLayer = (id: string): DataLayerOptions => ({
    ...shared,
    id,
    markerSum,
    markers: pick(allMarkers, markerLayers, id),
    links: pick(allLinks, linkLayers, id),
  });
  return {
    areaLayers: [
      { ...areaOptions, layer, areaDataLayer: { ...makeLayer(AREA_DATA_LAYER), areas: areas ?? [] } },
    ],
    pointDataLayers: [makeLayer(POINT_DATA_LAYER)],
    markerLayers,
    linkLayers,
  };
}

/** Files each id under the data layer that has its item, and those that none has under that of other markers. */
export function fileSelection(
  ids: readonly unknown[],
  areaDataLayer?: DataLayerOptions | null,
): Record<string, unknown[]> {
  const { areas, markers, links } = areaDataLayer ?? {};
  const items = [areas, markers, links].flatMap((list) => (list ?? []) as (MapItem | null)[]);
  const known = new ZqSet(items.flatMap((item) => (item ? [getItemId(item)] : [])));
  const distinct = [...new ZqSet(ids)];
  return {
    [AREA_DATA_LAYER]: distinct.filter((id) => known.has(id)),
    [POINT_DATA_LAYER]: distinct.filter((id) => !known.has(id)),
  };
}

/** All that is selected, the areas first. */
export function joinSelection(selection: Readonly<Record<string, readonly unknown[]>>): unknown[] {
  return [...new ZqSet([...selection[AREA_DATA_LAYER], ...selection[POINT_DATA_LAYER]])];
}
