// npm run basemaps: writes the outlines and cities of the toolkit's maps from public-domain data, and prints their size.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { ensurePackages, root } from './setup.mjs';

ensurePackages();

const { feature, mergeArcs } = await import('topojson-client');
const { runnerImport } = await import('vite');

const maps = path.join(root, 'libs/zq/visuals/maps/basemaps');
const geometry = path.join(root, 'libs/zq/visuals/drawing/geometry');

/** The rest of the drawing toolkit needs a page. */
const geometryOnly = {
  name: 'geometry-only',
  enforce: 'pre',
  resolveId: (id) => (id === 'zqs/zqlumo-toolkit' ? '\0geometry' : undefined),
  load: (id) =>
    id === '\0geometry'
      ? ['matrix', 'point', 'rectangle'].map((file) => `export * from '${geometry}/${file}.ts';`).join('\n')
      : undefined,
};

async function load(file) {
  const options = { root, configFile: false, plugins: [geometryOnly] };
  const { module } = await runnerImport(path.join(maps, file), options);
  return module;
}

const { project } = (await load('projections.ts')).LumoThematicMapProjections;
const { findLabelBox, getBox } = await load('label-box.ts');

/** Where the system keeps the places of time zones. They belong to the public time-zone database. */
const ZONE_TABLE = '/usr/share/zoneinfo/zone.tab';

/** How far an outline may be from where it was, in units of the maps, which are about pixels when they are largest. */
const TOLERANCE = 0.7;
/** Islands with less area, in square units, are left out, unless they are all that there is of an area. */
const SMALLEST_ISLAND = 4;
/** Areas of less width and height need parts of units to keep their form. */
const SMALL_AREA = 40;

/** The letters of the states by their numbers. */
const STATES = Object.fromEntries(
  `01AL 02AK 04AZ 05AR 06CA 08CO 09CT 10DE 11DC 12FL 13GA 15HI 16ID 17IL 18IN 19IA 20KS 21KY 22LA 23ME 24MD 25MA
  26MI 27MN 28MS 29MO 30MT 31NE 32NV 33NH 34NJ 35NM 36NY 37NC 38ND 39OH 40OK 41OR 42PA 44RI 45SC 46SD 47TN 48TX 49UT
  50VT 51VA 53WA 54WV 55WI 56WY`
    .split(/\s+/)
    .map((state) => [state.slice(0, 2), state.slice(2)]),
);

/** Where the labels of small states stand, beside the country, in the order of the coast. */
const LABELS_BESIDE = {
  VT: [5900, 540],
  NH: [6140, 500],
  MA: [6600, 1190],
  RI: [6600, 1360],
  CT: [6560, 1530],
  NJ: [6500, 1700],
  DE: [6460, 1870],
  MD: [6420, 2040],
};
const LABEL_SIZE = [230, 165];

/** Parts that the outlines have apart from the country that the standard for country codes counts them to. */
const PARTS = { Somaliland: 'SO', 'N. Cyprus': 'CY' };
/** The one country without a number. */
const UNNUMBERED = { Kosovo: 'XK' };

function readPackage(file) {
  return JSON.parse(readFileSync(path.join(root, 'node_modules', file), 'utf8'));
}

const { codeMappings } = readPackage('cldr-core/supplemental/codeMappings.json').supplemental;
const countryCodes = new Map(
  Object.entries(codeMappings)
    .filter(([code, { _numeric }]) => _numeric && /^[A-Z]{2}$/.test(code))
    .map(([code, { _numeric }]) => [_numeric, code]),
);

/** How far a point is from the line between two others. */
function getDistance([x, y], [x1, y1], [x2, y2]) {
  const [dx, dy] = [x2 - x1, y2 - y1];
  const length = dx * dx + dy * dy;
  const part = length === 0 ? 0 : Math.min(Math.max(((x - x1) * dx + (y - y1) * dy) / length, 0), 1);
  return Math.hypot(x - x1 - part * dx, y - y1 - part * dy);
}

/** Leaves out the points that nobody would miss. Each has its place on the map in front of its own. */
function simplify(points) {
  if (points.length < 3) return points;
  const [first, last] = [points[0], points.at(-1)];
  let [farthest, index] = [0, 0];
  for (let i = 1; i < points.length - 1; i++) {
    const distance = getDistance(points[i], first, last);
    if (distance > farthest) [farthest, index] = [distance, i];
  }
  if (farthest <= TOLERANCE) return [first, last];
  return [...simplify(points.slice(0, index + 1)).slice(0, -1), ...simplify(points.slice(index))];
}

/** For a border that leaves the map. */
const NOWHERE = [Number.NaN, Number.NaN];

/** The same borders in degrees, as exact as they are seen on a map. Neighbours go on sharing theirs. */
function simplifyTopology({ arcs, transform, ...topology }, basemap) {
  const { scale, translate } = transform;
  const simplified = arcs.map((arc) => {
    let [x, y] = [0, 0];
    const points = arc.map(([dx, dy]) => {
      x += dx;
      y += dy;
      const place = [x * scale[0] + translate[0], y * scale[1] + translate[1]];
      const point = project(basemap, ...place);
      return point && [point.x, point.y, ...place];
    });
    return points.includes(null) ? [NOWHERE, NOWHERE] : simplify(points).map((point) => point.slice(2));
  });
  return { ...topology, arcs: simplified };
}

/** The part of a ring on one side of the date line, with longitudes that count on beyond it. */
function cutAtDateLine(ring, isWest) {
  const isKept = ([x]) => (isWest ? x <= 180 : x >= 180);
  const kept = ring.slice(1).flatMap((point, i) => {
    const before = ring[i];
    if (isKept(before) === isKept(point)) return isKept(point) ? [point] : [];
    const part = (180 - before[0]) / (point[0] - before[0]);
    const crossing = [180, before[1] + part * (point[1] - before[1])];
    return isKept(point) ? [crossing, point] : [crossing];
  });
  return [...kept, ...kept.slice(0, 1)].map(([x, y]) => [isWest ? x : x - 360, y]);
}

/** What lies on both sides of the date line is at both ends of the map. */
function splitAtDateLine(rings) {
  const crosses = rings[0].some(([x], i) => i > 0 && Math.abs(x - rings[0][i - 1][0]) > 180);
  if (!crosses) return [rings];
  const whole = rings.map((ring) => ring.map(([x, y]) => [x < 0 ? x + 360 : x, y]));
  return [true, false].map((isWest) => whole.map((ring) => cutAtDateLine(ring, isWest)));
}

function getArea(ring) {
  let sum = 0;
  for (let i = 1; i < ring.length; i++) sum += ring[i - 1][0] * ring[i][1] - ring[i][0] * ring[i - 1][1];
  return Math.abs(sum / 2);
}

/** The polygons of an area that lie on the map and are large enough to be seen. */
function getPolygons({ geometry: { type, coordinates } }, basemap) {
  const toMap = (ring) => {
    const points = ring.map(([x, y]) => project(basemap, x, y));
    return points.includes(null) ? [] : points.map(({ x, y }) => [x, y]);
  };
  const polygons = (type === 'Polygon' ? [coordinates] : coordinates)
    .flatMap((rings) => (basemap === 'world' ? splitAtDateLine(rings) : [rings]))
    .map((rings) => rings.map(toMap).filter((ring) => ring.length > 3))
    .filter((rings) => rings.length > 0)
    .sort(([a], [b]) => getArea(b) - getArea(a));
  return polygons.filter(([outline], i) => i === 0 || getArea(outline) >= SMALLEST_ISLAND);
}

/** The smallest countries would vanish. */
function makeSpot([x, y]) {
  const size = 1;
  return [
    [x - size, y],
    [x, y - size],
    [x + size, y],
    [x, y + size],
    [x - size, y],
  ];
}

/** Nothing for a ring that has no area any more. */
function writeRing(ring, precision) {
  const write = (value) => String(value / precision).replace(/^(-?)0\./, '$1.');
  const points = ring
    .map((point) => point.map((value) => Math.round(value * precision)))
    .filter(([x, y], i, all) => i === 0 || x !== all[i - 1][0] || y !== all[i - 1][1]);
  // The last point is the first one.
  if (points.length < 4) return '';
  let text = `M${write(points[0][0])} ${write(points[0][1])}l`;
  for (let i = 1; i < points.length - 1; i++) {
    const [dx, dy] = [0, 1].map((axis) => write(points[i][axis] - points[i - 1][axis]));
    text += `${i === 1 || dx.startsWith('-') ? '' : ' '}${dx}${dy.startsWith('-') ? '' : ' '}${dy}`;
  }
  return `${text}z`;
}

function write(name, content) {
  const file = path.join(root, 'libs/zq/resources/basemaps', `zqthematicmap-${name}.json`);
  mkdirSync(path.dirname(file), { recursive: true });
  const text = JSON.stringify(content);
  writeFileSync(file, `${text}\n`);
  console.log(name.padEnd(22), `${(Buffer.byteLength(text) / 1024).toFixed(1)} kB`.padStart(10));
}

/**
 * @param areas what a layer has, by id
 * @param labels their names; countries have theirs from the browser, in each language
 */
function writeLayer(name, index, areas, labels) {
  const [paths, labelInfo, boxes] = [{}, {}, []];
  for (const [id, area] of [...areas].sort(([a], [b]) => (a < b ? -1 : 1))) {
    const polygons = getPolygons(area, name.split('-')[0]);
    if (polygons.length === 0) continue;
    const box = getBox(polygons.flat(2));
    const precision = Math.max(box[2], box[3]) < SMALL_AREA ? 10 : 1;
    const outline = polygons.flat().map((ring) => writeRing(ring, precision));
    paths[id] = outline.join('') || writeRing(makeSpot(polygons[0][0][0]), precision);
    const beside = name === 'usa-states' && LABELS_BESIDE[id];
    const labelBox = findLabelBox(polygons[0]).map((value) => Math.round(value * 10) / 10);
    labelInfo[id] = [labelBox, ...(beside ? [[...beside, ...LABEL_SIZE]] : [])];
    boxes.push([box[0], box[1]], [box[0] + box[2], box[1] + box[3]]);
  }
  const dim = getBox(boxes).map(Math.round);
  const kept = labels && Object.fromEntries(Object.keys(paths).map((id) => [id, labels.get(id)]));
  write(name, { index, dim, ...(kept && { labels: kept }), paths, labelInfo });
}

function writeCountries(basemap, source, codes) {
  const topology = simplifyTopology(readPackage(source), basemap);
  const parts = new Map();
  for (const country of topology.objects.countries.geometries) {
    const { name } = country.properties;
    const code = countryCodes.get(country.id) ?? PARTS[name] ?? UNNUMBERED[name];
    if (code && (!codes || codes.includes(code))) parts.set(code, [...(parts.get(code) ?? []), country]);
  }
  const areas = Array.from(parts, ([code, countries]) => {
    const whole = countries.length > 1 ? mergeArcs(topology, countries) : countries[0];
    return [code, feature(topology, whole)];
  });
  writeLayer(`${basemap}-countries`, 0, areas);
}

function writeUsa() {
  const topology = simplifyTopology(readPackage('us-atlas/counties-10m.json'), 'usa');
  const { states, counties } = topology.objects;
  const stateNames = states.geometries.map(({ id, properties }) => [
    STATES[id],
    [STATES[id], properties.name],
  ]);
  const stateAreas = states.geometries.map((state) => [STATES[state.id], feature(topology, state)]);
  writeLayer(
    'usa-states',
    0,
    stateAreas.filter(([id]) => id),
    new Map(stateNames),
  );
  const inStates = counties.geometries.filter(({ id }) => STATES[id.slice(0, 2)]);
  const countyNames = inStates.map(({ id, properties: { name } }) => [
    id,
    [name, `${name}, ${STATES[id.slice(0, 2)]}`],
  ]);
  const countyAreas = inStates.map((county) => [county.id, feature(topology, county)]);
  writeLayer('usa-counties', 1, countyAreas, new Map(countyNames));
}

/** Degrees of "+4230" or "-0013115": minutes and seconds take two digits each. */
function readDegrees(text, length) {
  const [degrees, minutes, seconds] = [
    text.slice(1, 1 + length),
    text.slice(1 + length, 3 + length),
    text.slice(3 + length),
  ].map(Number);
  return (text[0] === '-' ? -1 : 1) * (degrees + minutes / 60 + seconds / 3600);
}

const cities = readFileSync(ZONE_TABLE, 'utf8')
  .split('\n')
  .filter((line) => line && !line.startsWith('#'))
  .map((line) => {
    const [country, place, id] = line.split('\t');
    const [latitude, longitude] = place.match(/[+-]\d+/g);
    return { country, id, x: readDegrees(longitude, 3), y: readDegrees(latitude, 2) };
  });

function writeCities(basemap, countries) {
  const places = cities
    .filter(({ country }) => !countries || countries.includes(country))
    .map(({ id, x, y }) => [id, project(basemap, x, y)])
    .filter(([, place]) => place);
  const paths = places.map(([id, { x, y }]) => [id, [Math.round(x * 10) / 10, Math.round(y * 10) / 10]]);
  write(`${basemap}-cities`, { paths: Object.fromEntries(paths) });
}

writeCountries('world', 'world-atlas/countries-50m.json');
writeCities('world');
writeUsa();
writeCities('usa', ['US']);
writeCountries('australia', 'world-atlas/countries-10m.json', ['AU', 'NZ']);
writeCities('australia', ['AU', 'NZ']);
