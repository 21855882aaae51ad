/** Maps that show data, and the maps that the page has for them. */
export { type AreaLabel, type BasemapLayer, LumoBaseMapManager } from './basemaps/basemap-registry';
export {
  type GeoFeature,
  type GeoFeatureCollection,
  LumoMapProviderUtils,
  type MapProvider,
} from './basemaps/map-provider';
export { LumoThematicMapProjections } from './basemaps/projections';
export type {
  ContextHandler,
  DataLayerOptions,
  LinkEnd,
  MapArea,
  MapItemContext,
  MapLink,
  MapMarker,
  MapTipContext,
  MarkerContext,
  ThematicMapOptions,
} from './map-options';
export { ThematicMap } from './thematic-map';
