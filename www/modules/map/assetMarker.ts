/*
 * Keeps the machine record on its marker, so that clusters and icon changes can read it back.
 */
import { type DivIcon, type Icon, Marker } from 'leaflet';
import type { Machine } from '../../services/records';
import type { GeoLocation } from './geoLocation';

/** A marker that knows its asset. */
export class AssetMarker extends Marker {
  constructor(
    { lat, lon }: GeoLocation,
    readonly asset: Machine,
    icon: Icon | DivIcon,
  ) {
    // Leaflet expects latitude first.
    super([lat, lon], { icon });
  }
}
