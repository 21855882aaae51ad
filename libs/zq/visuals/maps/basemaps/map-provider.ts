import { Logger } from 'zqs/zqlogger';
import type { Context } from 'zqs/zqlumo-toolkit';
import { type AreaBoxes, measureParts } from './area-boxes';
import type { AreaLabel } from './basemap-registry';

type Position = readonly number[];
type Ring = readonly Position[];

export interface GeoGeometry {
  type: string;
  coordinates?: unknown;
  geometries?: readonly GeoGeometry[];
}

export interface GeoFeature {
  type: 'Feature';
  properties?: Readonly<Record<string, unknown>> | null;
  geometry?: GeoGeometry | null;
}

export interface GeoFeatureCollection {
  type: 'FeatureCollection';
  features: readonly GeoFeature[];
}

/** A map of the application's own, whose coordinates are taken as they are. */
export interface MapProvider {
  /** GeoJSON: a "Feature" or a "FeatureCollection". */
  geo?: GeoFeature | GeoFeatureCollection | Readonly<Record<string, never>>;
  /** Which properties of the features tell of an area. */
  propertiesKeys?: {
    id: string;
    /** For the label on the area. */
    shortLabel?: string;
    longLabel?: string;
  };
}

interface ReadNumber {
  coord: number;
  idx: number;
  /** Nothing for a blank. */
  cmd: string | null;
}

type PropertyKeys = Partial<NonNullable<MapProvider['propertiesKeys']>>;

/** The areas of a document, by id. */
export interface MapInfo {
  areas: Record<string, string>;
  labels: Record<string, AreaLabel>;
  boxes: Record<string, AreaBoxes>;
}

const SUPPORTED_TYPES = ['Polygon', 'MultiPolygon', 'GeometryCollection'];
/** Only lines along it leave out the other coordinate. */
const AXIS_COMMANDS = ['h', 'v'];

function getFeatures(geo: MapProvider['geo']): readonly GeoFeature[] | null {
  if (geo?.type === 'FeatureCollection') return (geo as GeoFeatureCollection).features ?? [];
  return geo?.type === 'Feature' ? [geo as GeoFeature] : null;
}

function getPolygons({ type, coordinates, geometries }: GeoGeometry): readonly (readonly Ring[])[] {
  if (type === 'Polygon') return [(coordinates ?? []) as Ring[]];
  if (type === 'MultiPolygon') return (coordinates ?? []) as Ring[][];
  return type === 'GeometryCollection' ? (geometries ?? []).flatMap(getPolygons) : [];
}

/** Documents come from anywhere. */
function isPlace(position: unknown): boolean {
  return Array.isArray(position) && Number.isFinite(position[0]) && Number.isFinite(position[1]);
}

function warn(context: Context | null, message: string): void {
  (context?.zq?.Logger ?? Logger).warn(message);
}

/** Reads maps that applications bring along as GeoJSON. */
export const LumoMapProviderUtils = {
  /** Whether there is a document to draw. */
  containsGeoJson(mapProvider?: MapProvider | null): boolean {
    return Boolean(mapProvider?.geo?.type);
  },

  /** Throws if there is nothing in the document that could be drawn. */
  parseMapInfo(context: Context | null, { geo, propertiesKeys }: MapProvider): MapInfo {
    const keys: PropertyKeys = propertiesKeys ?? {};
    if (!keys.id) throw new Error('Missing required mapProvider.propertiesKeys.id property.');
    const features = getFeatures(geo);
    if (!features) {
      throw new Error(
        `GeoJSON type of ${geo?.type} is not supported. Only Feature and FeatureCollection types are supported.`,
      );
    }
    const areas = new Map<string, string>();
    const labels = new Map<string, AreaLabel>();
    const boxes = new Map<string, AreaBoxes>();
    for (const feature of features) {
      LumoMapProviderUtils._parseFeature(context, feature, keys, areas, labels, boxes);
    }
    if (areas.size === 0) throw new Error('No valid Features found in GeoJSON.');
    return {
      areas: Object.fromEntries(areas),
      labels: Object.fromEntries(labels),
      boxes: Object.fromEntries(boxes),
    };
  },

  _parseFeature(
    context: Context | null,
    { geometry, properties }: GeoFeature,
    keys: PropertyKeys,
    areas: Map<string, string>,
    labels: Map<string, AreaLabel>,
    boxes: Map<string, AreaBoxes>,
  ): void {
    if (!geometry) return;
    if (!LumoMapProviderUtils._isSupportedGeometry(geometry)) {
      warn(context, `A geometry of type ${geometry.type} is not supported and will be skipped.`);
      return;
    }
    const read = (key?: string) =>
      key && properties && Object.hasOwn(properties, key) ? properties[key] : null;
    const idValue = read(keys.id);
    if (!idValue) {
      warn(
        context,
        "No 'id' value found in the mapProvider.propertiesKey object. A Feature's 'properties' object must have an id in the field specified by the mapProvider.propertiesKey.id value.",
      );
      return;
    }
    const id = String(idValue);
    const polygons = getPolygons(geometry);
    const drawn = polygons.filter((rings) => rings?.[0]?.length > 0);
    if (drawn.length === 0 || !polygons.flat(2).every(isPlace)) {
      warn(
        context,
        `The outline of the area "${id}" has coordinates that are no numbers, and will be skipped.`,
      );
      return;
    }
    const [short, long] = [read(keys.shortLabel), read(keys.longLabel)].map((label) =>
      label ? String(label) : undefined,
    );
    if (short || long) labels.set(id, [short, long]);
    areas.set(id, LumoMapProviderUtils._geomToPath(geometry));
    // Down is down in the drawing.
    boxes.set(id, measureParts(drawn.map((rings) => rings.map((ring) => ring.map(([x, y]) => [x, -y])))));
  },

  _isSupportedGeometry({ type }: GeoGeometry): boolean {
    return SUPPORTED_TYPES.includes(type);
  },

  /** Path data; nothing for what has no area. */
  _geomToPath(geometry: GeoGeometry): string {
    return getPolygons(geometry).map(LumoMapProviderUtils._polygonToPath).join('');
  },

  /** @param rings the outline, and then its holes */
  _polygonToPath(rings: readonly Ring[]): string {
    return rings.map(LumoMapProviderUtils._linearRingToPath).join('');
  },

  /** Writes as little as it can, since maps are long texts. Down is down in the drawing. */
  _linearRingToPath([first, ...others]: Ring): string {
    if (!first) return '';
    let [x, y] = [first[0], -first[1]];
    let path = `M${x} ${y}`;
    let command = 'M';
    for (const position of others) {
      const [nextX, nextY] = [position[0], -position[1]];
      const [dx, dy] = [nextX - x, nextY - y];
      if (command === 'l' && nextX === x) {
        command = 'v';
        path += `v${dy}`;
      } else if (command === 'l' && nextY === y) {
        command = 'h';
        path += `h${dx}`;
      } else {
        path += `${command === 'l' ? ' ' : 'l'}${dx} ${dy}`;
        command = 'l';
      }
      [x, y] = [nextX, nextY];
    }
    return `${path}Z`;
  },

  /** The rings of path data that has only whole numbers. */
  _pathToPolygon(path: string): [x: number, y: number][][] {
    const rings: [x: number, y: number][][] = [];
    let ring: [x: number, y: number][] = [];
    let command = path[0];
    let index = 1;
    let [x, y] = [0, 0];
    while (index < path.length) {
      const first = LumoMapProviderUtils._getCoord(path, index);
      if (first.coord === undefined) break;
      let last = first;
      if (AXIS_COMMANDS.includes(command)) {
        if (command === 'h') x += first.coord;
        else y += first.coord;
      } else {
        last = LumoMapProviderUtils._getCoord(path, first.idx + 1);
        if (last.coord === undefined) break;
        // A move is told from the origin, all else from the last place.
        [x, y] = command === 'M' ? [first.coord, last.coord] : [x + first.coord, y + last.coord];
      }
      ring.push([x, -y || 0]);
      index = last.idx + 1;
      command = last.cmd ?? command;
      if (command !== 'Z') continue;
      rings.push(ring);
      ring = [];
      command = path[index];
      index += 1;
    }
    return rings;
  },

  /** The number at a place, where it ends, and what letter ends it. Empty where the text ends first. */
  _getCoord(path: string, start: number): ReadNumber | Record<string, never> {
    let idx = start;
    while (idx < path.length && /[-\d]/.test(path[idx])) idx += 1;
    if (idx === path.length) return {};
    return {
      coord: Number.parseInt(path.slice(start, idx), 10),
      idx,
      cmd: path[idx] === ' ' ? null : path[idx],
    };
  },
};
