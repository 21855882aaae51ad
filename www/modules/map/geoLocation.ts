import { clamp } from 'zqs/zqcore-base';
import type { Viewport } from '../../services/assetsService';

/** In degrees. */
export interface GeoLocation {
  lat: number;
  lon: number;
}

/** Below this, corners differ only by how computers count. */
const SMALLEST_DIFFERENCE = 1e-15;
/** Web maps end before the poles. */
const NORTHERN_END = 85;

/** Gives a location that the map can show, or nothing for one without usable numbers. */
export function clampGeoLocation(location: unknown): GeoLocation | undefined {
  const { lat, lon } = (location ?? {}) as Partial<GeoLocation>;
  if (!Number.isFinite(lat) || !Number.isFinite(lon)) return undefined;
  return { lat: clamp(lat as number, -NORTHERN_END, NORTHERN_END), lon: clamp(lon as number, -180, 180) };
}

/** Locations come as records, or as texts of a latitude, a comma and a longitude. */
export function normalizeGeoLocation(location: unknown): GeoLocation | undefined {
  const parts = typeof location === 'string' ? location.split(',') : [];
  const record =
    parts.length === 2 ? { lat: Number.parseFloat(parts[0]), lon: Number.parseFloat(parts[1]) } : location;
  return clampGeoLocation(record);
}

/** The part of the world within bounds that may reach beyond it, as they do on a small map. Searches refuse such places. */
export function makeViewport(bounds: { north: number; west: number; south: number; east: number }): Viewport {
  return {
    top_left: { lat: clamp(bounds.north, -90, 90), lon: clamp(bounds.west, -180, 180) },
    bottom_right: { lat: clamp(bounds.south, -90, 90), lon: clamp(bounds.east, -180, 180) },
  };
}

export function isViewportDifferent(a: Viewport | null | undefined, b: Viewport | null | undefined): boolean {
  if (!a || !b) return Boolean(a) !== Boolean(b);
  return (['top_left', 'bottom_right'] as const).some((corner) =>
    (['lat', 'lon'] as const).some(
      (degrees) => Math.abs(a[corner][degrees] - b[corner][degrees]) > SMALLEST_DIFFERENCE,
    ),
  );
}
