import { Control, Map as LeafletMap, type PointTuple } from 'leaflet';
import App from '../../app';
import type { MapView } from './cachedView';
import { LocateControl } from './mapControls';

const DEEPEST_ZOOM = 19;

/** The room for markers between their places and the edges, in pixels. */
export const MARKER_ROOM: PointTuple = [40, 40];

/**
 * Makes the map in an element, without what it shows. It begins with the whole world where there is no better view.
 * @param locate what the button for the phone's position does
 */
export function createMap(element: HTMLElement, view: MapView | undefined, locate: () => void): LeafletMap {
  const map = new LeafletMap(element, {
    attributionControl: false,
    zoomControl: false,
    maxZoom: DEEPEST_ZOOM,
    // The assets are on one copy of the world only.
    worldCopyJump: true,
  });
  if (view) map.setView([view.lat, view.lng], view.zoom);
  else map.fitWorld();
  new LocateControl(App.getTranslatedText('locate'), locate).addTo(map);
  new Control.Zoom({
    position: 'bottomright',
    zoomInTitle: App.getTranslatedText('zoomIn'),
    zoomOutTitle: App.getTranslatedText('zoomOut'),
  }).addTo(map);
  // Its screen slides in, phones are turned, and what stands above it comes and goes.
  const observer = new ResizeObserver(() => map.invalidateSize());
  observer.observe(element);
  return map.on('unload', () => observer.disconnect());
}
