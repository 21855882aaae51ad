import { SITES } from './catalogue';
import { makeSvg } from './images';

/** Pixels along each side of a tile. */
const SIZE = 256;

/** Degrees of latitude and longitude. */
type Place = [lat: number, lon: number];

/** The streets around a factory: how far apart, and how far they reach from it. */
const STREETS = { lat: 0.0024, lon: 0.0036, count: 9 };
const NEAR = 13;

/** Draws one tile of a small map of the world, on which nothing is but the plant's factories and the way to them. */
export function drawTile(zoom: number, x: number, y: number): string {
  const project = makeProjection(zoom, x, y);
  const draw = (places: Place[]) => `M${places.map(project).join('L')}`;
  const line = (path: string, colour: string, width: number) =>
    `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linejoin="round"/>`;

  const isNear = zoom >= NEAR;
  const streets = isNear ? SITES.flatMap(findStreets).map(draw).join('') : '';
  const road = draw(
    SITES.flatMap(({ lat, lon }): Place[] => [
      [lat - 0.012, lon - 0.02],
      [lat - 0.012, lon + 0.02],
    ]),
  );
  const river = draw(SITES.flatMap(findRiver));
  const scale = Math.max(1, 2 ** (zoom - 14));
  return makeSvg(
    SIZE,
    SIZE,
    `<path d="M0 0h${SIZE}v${SIZE}H0z" fill="#eef1ea"/>
    ${line(river, '#b5d3e7', 5 * scale)}
    ${line(streets, '#ffffff', 2.5 * scale)}
    ${line(road, '#e3b45c', 3 * scale)}
    ${isNear ? SITES.map((site) => `<path d="${draw(findGround(site))}Z" fill="#d8dee3" stroke="#aab5be"/>`).join('') : ''}
    ${SITES.map(({ name, lat, lon }) => {
      const [textX, textY] = project([lat + 0.0045, lon]);
      return `<text x="${textX}" y="${textY - (isNear ? 6 : 44)}" font-size="13" text-anchor="middle" fill="#51606b">${name}</text>`;
    }).join('')}`,
  );
}

/** Gives the pixels of a place on a tile, as web maps lay out the world. */
function makeProjection(zoom: number, x: number, y: number): (place: Place) => [number, number] {
  const world = SIZE * 2 ** zoom;
  return ([lat, lon]) => {
    const sine = Math.sin((lat * Math.PI) / 180);
    const north = 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI);
    return [round((lon / 360 + 0.5) * world - x * SIZE), round(north * world - y * SIZE)];
  };
}

function round(pixels: number): number {
  return Math.round(pixels * 10) / 10;
}

function findStreets({ lat, lon }: { lat: number; lon: number }): Place[][] {
  const { count } = STREETS;
  const [height, width] = [STREETS.lat * count, STREETS.lon * count];
  return Array.from({ length: 2 * count + 1 }, (_, i) => i - count).flatMap((i): Place[][] => {
    const [north, east] = [lat + i * STREETS.lat, lon + i * STREETS.lon];
    return [
      [
        [north, lon - width],
        [north, lon + width],
      ],
      [
        [lat - height, east],
        [lat + height, east],
      ],
    ];
  });
}

function findRiver({ lat, lon }: { lat: number; lon: number }): Place[] {
  return Array.from({ length: 13 }, (_, i) => [
    lat + 0.009 + Math.sin(i * 1.3) * 0.0012,
    lon + (i - 6) * 0.006,
  ]);
}

function findGround({ lat, lon }: { lat: number; lon: number }): Place[] {
  const [height, width] = [0.0045, 0.0062];
  return [
    [lat - height, lon - width],
    [lat - height, lon + width],
    [lat + height, lon + width],
    [lat + height, lon - width],
  ];
}
