import { Control, Map as LeafletMap } from 'leaflet';
import App from '../../app';
import type { MapView } from './cachedView';
import { LocateControl, PageControl } from './mapControls';
import { ServerTileLayer } from './tileLayer';

const DEEPEST_ZOOM = 19;

/** What floats on the map: the element at its top, and what the button for the phone's position does. */
interface MapControls {
  bar: HTMLElement;
  locate(): void;
}

/** Makes the map in an element, without its assets. It shows the whole world until there is a better view. */
export function createMap(
  element: HTMLElement,
  view: MapView | undefined,
  controls: MapControls,
): LeafletMap {
  const map = new LeafletMap(element, {
    attributionControl: false,
    zoomControl: false,
    maxZoom: DEEPEST_ZOOM,
    // The assets are on one copy of the world only.
    worldCopyJump: true,
  });
  if (view) map.setView([view.lat, view.lng], view.zoom);
  else map.fitWorld();
  new ServerTileLayer().addTo(map);
  new PageControl(controls.bar).addTo(map);
  new LocateControl(App.getTranslatedText('locate'), controls.locate).addTo(map);
  new Control.Zoom({
    position: 'bottomright',
    zoomInTitle: App.getTranslatedText('zoomIn'),
    zoomOutTitle: App.getTranslatedText('zoomOut'),
  }).addTo(map);
  return map;
}
