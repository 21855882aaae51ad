import type { Layer } from 'leaflet';
import { MarkerCluster, MarkerClusterGroup, type MarkerClusterGroupOptions } from 'leaflet.markercluster';
import type { AssetMarker } from './assetMarker';
import { MARKER_ROOM } from './createMap';

export type AssetClusters = MarkerClusterGroup<AssetMarker> & Layer;

/** Gathers markers that would lie over each other. */
export function createClusters(options: MarkerClusterGroupOptions<AssetMarker>): AssetClusters {
  // Its types are written for a later version of the map library, and miss that it is a layer of this one.
  const clusters = new MarkerClusterGroup(options) as AssetClusters;
  // A cluster opens by itself after this, and would leave no room.
  return clusters.on('clusterclick clusterkeypress', ({ layer }) => {
    layer.zoomToBounds = () => MarkerCluster.prototype.zoomToBounds.call(layer, { padding: MARKER_ROOM });
  });
}
