/** Plants all over the world, the counties of a country, and a hall as its own map. */
import { makeRandom } from './sensor-data';

/**
 * The names of time zones serve as locations. Blanks and line breaks both separate them, so the
 * list can be wrapped freely.
 */
const CITIES = `Europe/Berlin Europe/Madrid Europe/Rome Europe/Paris Europe/Warsaw Europe/Prague Europe/Vienna
  Europe/Stockholm Europe/Oslo Europe/Helsinki Europe/Lisbon Europe/London Europe/Dublin Europe/Bucharest Europe/Sofia
  Europe/Athens Europe/Istanbul Europe/Budapest Europe/Zurich Europe/Brussels Africa/Cairo Africa/Casablanca Africa/Lagos
  Africa/Nairobi Africa/Johannesburg Africa/Accra Africa/Tunis Asia/Dubai Asia/Riyadh Asia/Karachi Asia/Dhaka
  Asia/Bangkok Asia/Jakarta Asia/Manila Asia/Singapore Asia/Taipei Asia/Shanghai Asia/Seoul Asia/Tokyo Asia/Tashkent
  Australia/Sydney Australia/Perth Pacific/Auckland America/New_York America/Chicago America/Denver America/Los_Angeles
  America/Toronto America/Vancouver America/Mexico_City America/Bogota America/Lima America/Santiago America/Sao_Paulo
  America/Argentina/Buenos_Aires America/Caracas America/Panama America/Havana`
  .split(/\s+/)
  .filter(Boolean);

/**
 * A plant made here is placed either by location or by x and y, not by both.
 */
export interface Plant {
  id: string;
  location?: string;
  x?: number;
  y?: number;
  load: number;
}

/**
 * An id comes from the position in CITIES, so a name inserted in the middle renumbers all plants
 * after it.
 */
export function makePlants(seed = 1): Plant[] {
  const random = makeRandom(seed);
  const plants = CITIES.map((location, i) => ({
    id: `P${i + 1}`,
    location,
    load: Math.round(random() * 100),
  }));
  // These two lie in no city that has a time zone.
  return [
    ...plants,
    { id: 'Wolfsburg', x: 10.8, y: 52.4, load: 64 },
    { id: 'Pune', x: 73.9, y: 18.5, load: 82 },
  ];
}

const RAMP = ['#d7e8f2', '#a8cce0', '#6fa9c9', '#3a82ad', '#0a5c8c', '#073f61'];

/** @param value from 0 to 1 */
export function getRampColor(value: number): string {
  // The value 0.5 gives index 3. The value 1 would give 6, one past the end, so it is held at 5; a
  // negative value finds no colour.
  return RAMP[Math.min(Math.floor(value * RAMP.length), RAMP.length - 1)];
}

type Position = [x: number, y: number];

/**
 * Five points for four corners, because a ring of a GeoJSON polygon must end where it starts.
 */
const makeBox = (x: number, y: number, w: number, h: number): Position[] => [
  [x, y],
  [x + w, y],
  [x + w, y + h],
  [x, y + h],
  [x, y],
];

/**
 * The first ring is the outline and each further one cuts a hole, as in GeoJSON. The short label
 * is the first two letters, "Pr" for "Press shop".
 */
const makeRoom = (name: string, coordinates: Position[][]) => ({
  type: 'Feature' as const,
  properties: { name, short: name.slice(0, 2) },
  geometry: { type: 'Polygon', coordinates },
});

/** In metres, from the south-west corner. */
export const HALL = {
  propertiesKeys: { id: 'name', shortLabel: 'short', longLabel: 'name' },
  geo: {
    type: 'FeatureCollection' as const,
    features: [
      makeRoom('Press shop', [makeBox(0, 0, 60, 40)]),
      // Around a yard.
      makeRoom('Assembly', [makeBox(60, 0, 80, 70), makeBox(85, 25, 30, 20)]),
      makeRoom('Paint shop', [makeBox(0, 40, 60, 30)]),
      makeRoom('Store', [
        [
          [140, 0],
          [180, 0],
          [180, 70],
          [155, 70],
          [155, 40],
          [140, 40],
          [140, 0],
        ],
      ]),
    ],
  },
};

/**
 * These are the values that propertiesKeys names as ids, so data can refer to a room by them.
 */
export const ROOMS = HALL.geo.features.map(({ properties }) => properties.name);
