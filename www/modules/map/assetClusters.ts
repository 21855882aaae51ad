import type { Layer } from 'leaflet';
import { MarkerClusterGroup, type MarkerClusterGroupOptions } from 'leaflet.markercluster';
import type { AssetMarker } from './assetMarker';

export type AssetClusters = MarkerClusterGroup<AssetMarker> & Layer;

/** Gathers markers that would lie over each other. */
export function createClusters(options: MarkerClusterGroupOptions<AssetMarker>): AssetClusters {
  // Its types are written for a later version of the map library, and miss that it is a layer of this one.
  return new MarkerClusterGroup(options) as AssetClusters;
}
