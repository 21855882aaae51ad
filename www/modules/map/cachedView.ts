import type { Map as LeafletMap } from 'leaflet';

const KEY = 'cachedMap';

/** What part of the map was shown last. */
export interface MapView {
  lat: number;
  lng: number;
  zoom: number;
}

export function readCachedView(): MapView | undefined {
  try {
    const { lat, lng, zoom } = JSON.parse(localStorage.getItem(KEY) ?? '{}') ?? {};
    // Anything else would make the map fail on every visit.
    return [lat, lng, zoom].every(Number.isFinite) ? { lat, lng, zoom } : undefined;
  } catch {
    return undefined;
  }
}

export function cacheView(map: LeafletMap): void {
  const { lat, lng } = map.getCenter();
  localStorage.setItem(KEY, JSON.stringify({ lat, lng, zoom: map.getZoom() }));
}
