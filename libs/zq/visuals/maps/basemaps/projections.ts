import { Matrix, Point, Rectangle } from 'zqs/zqlumo-toolkit';

/**
 * The length of each fifth parallel as a part of the equator's, and its distance from there in hundredths of that of the
 * pole.
 */
const ROBINSON_TABLE = [
  [1, 0],
  [0.9986, 6.2],
  [0.9954, 12.4],
  [0.99, 18.6],
  [0.9822, 24.8],
  [0.973, 31],
  [0.96, 37.2],
  [0.9427, 43.4],
  [0.9216, 49.58],
  [0.8962, 55.71],
  [0.8679, 61.76],
  [0.835, 67.69],
  [0.7986, 73.46],
  [0.7597, 79.03],
  [0.7186, 84.35],
  [0.6732, 89.36],
  [0.6213, 93.94],
  [0.5722, 97.61],
  [0.5322, 100],
] as const;

/** Of the pole's distance from the equator, in half turns of longitude at the equator. */
const ROBINSON_HEIGHT = 0.5072;

const DEGREE = Math.PI / 180;

/** In the maps' own coordinates, of which one is about a pixel when people look as closely as they can. */
const VIEWPORT_BOUNDS = new Rectangle(0, 0, 8000, 4000);

function toRadians(degrees: number): number {
  return degrees * DEGREE;
}

function toDegrees(radians: number): number {
  return radians / DEGREE;
}

/** What two standard parallels make of a cone. */
function getCone(firstParallel: number, secondParallel: number, originLatitude: number) {
  const [first, second] = [Math.sin(toRadians(firstParallel)), Math.sin(toRadians(secondParallel))];
  const n = (first + second) / 2;
  const c = 1 - first ** 2 + 2 * n * first;
  const getRadius = (latitude: number) => Math.sqrt(c - 2 * n * Math.sin(toRadians(latitude))) / n;
  return { n, c, getRadius, originRadius: getRadius(originLatitude) };
}

/**
 * Brings longitudes and latitudes, both in degrees, to where the built-in maps have them, and back. The outlines of
 * these maps are made with the same functions.
 */
export const LumoThematicMapProjections = {
  _VIEWPORT_BOUNDS: VIEWPORT_BOUNDS,

  _USA_RECT: new Rectangle(-125, 24, 59, 26),
  _USA_BOUNDS: new Rectangle(-22, -13, 42, 29),
  _USA_CENTER: new Point(-95, 36),
  _ALASKA1_RECT: new Rectangle(-180, 51, 50.1, 21),
  /** Its islands beyond the date line. */
  _ALASKA2_RECT: new Rectangle(172, 51, 8, 3),
  _ALASKA_BOUNDS: new Rectangle(-188.5, 59, 59, 46),
  _ALASKA_WINDOW: new Rectangle(1145, 2800, 1390, 1155),
  _HAWAII_RECT: new Rectangle(-161, 18, 7, 5),
  _HAWAII_BOUNDS: new Rectangle(-160.5, 18.7, 6, 3.8),
  _HAWAII_WINDOW: new Rectangle(2580, 3450, 690, 440),
  /** Ends south of the inhabited lands. What lies above the north pole is left free. */
  _WORLD_BOUNDS: new Rectangle(-180, -64, 360, 180),
  _AUSTRALIA_BOUNDS: new Rectangle(112, -50, 58, 41),
  _NEW_ZEALAND_BOUNDS: new Rectangle(165, -54, 15, 20),
  _NEW_ZEALAND_RECT: new Rectangle(5650, 2500, 1080, 1440),

  /** Makes the units of the orthographic projection degrees at its centre. */
  _RADIUS: 180 / Math.PI,
  _ROBINSON_COORDINATES: ROBINSON_TABLE.map(([length, distance]) => ({
    length,
    distance: (distance / 100) * ROBINSON_HEIGHT,
  })),

  /** Where a basemap has a position. One that the page has registered takes its own coordinates. */
  project(basemap: string, x: number, y: number): Point | null {
    if (!Number.isFinite(x) || !Number.isFinite(y)) return null;
    const { _getUSAProjection, _getWorldProjection, _getAustraliaProjection } = LumoThematicMapProjections;
    if (basemap === 'usa') return _getUSAProjection(x, y);
    if (basemap === 'world') return _getWorldProjection(x, y);
    return basemap === 'australia' ? _getAustraliaProjection(x, y) : new Point(x, y);
  },

  // The maps

  _getUSAProjection(x: number, y: number): Point | null {
    const all = LumoThematicMapProjections;
    if (all._ALASKA1_RECT.containsPoint(x, y) || all._ALASKA2_RECT.containsPoint(x, y)) {
      const place = all._getMercatorProjection(x > 0 ? x - 360 : x, y);
      return all._toMap(place, all._ALASKA_BOUNDS, all._ALASKA_WINDOW);
    }
    if (all._HAWAII_RECT.containsPoint(x, y)) {
      return all._toMap(new Point(x, y), all._HAWAII_BOUNDS, all._HAWAII_WINDOW);
    }
    if (!all._USA_RECT.containsPoint(x, y)) return null;
    return all._toMap(all._getOrthographicProjection(all._USA_CENTER, x, y), all._USA_BOUNDS);
  },

  _getWorldProjection(x: number, y: number): Point | null {
    const all = LumoThematicMapProjections;
    return all._toMap(all._getRobinsonProjection(x, y), all._WORLD_BOUNDS);
  },

  _getAustraliaProjection(x: number, y: number): Point | null {
    const all = LumoThematicMapProjections;
    const place = all._getMercatorProjection(x, y);
    return all._NEW_ZEALAND_BOUNDS.containsPoint(x, y)
      ? all._toMap(place, all._NEW_ZEALAND_BOUNDS, all._NEW_ZEALAND_RECT)
      : all._toMap(place, all._AUSTRALIA_BOUNDS);
  },

  /** @param rotation in radians, about the origin of the source */
  _getAffineProjection(source: Rectangle, point: Point, rotation = 0): Point | null {
    const matrix = LumoThematicMapProjections._getAffineMatrix(source, rotation);
    return LumoThematicMapProjections._getBoundedTransformedPoint(point, matrix);
  },

  // And back

  _getInverseUSAProjection(x: number, y: number): Point {
    const all = LumoThematicMapProjections;
    if (all._ALASKA_WINDOW.containsPoint(x, y)) {
      const place = all._fromMap(x, y, all._ALASKA_BOUNDS, all._ALASKA_WINDOW);
      const { x: longitude, y: latitude } = all._getInverseMercatorProjection(place.x, place.y);
      return new Point(longitude < -180 ? longitude + 360 : longitude, latitude);
    }
    if (all._HAWAII_WINDOW.containsPoint(x, y)) {
      return all._fromMap(x, y, all._HAWAII_BOUNDS, all._HAWAII_WINDOW);
    }
    if (!all._VIEWPORT_BOUNDS.containsPoint(x, y)) return new Point(x, y);
    const place = all._fromMap(x, y, all._USA_BOUNDS);
    return all._getInverseOrthographicProjection(all._USA_CENTER, place.x, place.y);
  },

  _getInverseWorldProjection(x: number, y: number): Point {
    const all = LumoThematicMapProjections;
    const place = all._fromMap(x, y, all._WORLD_BOUNDS);
    return all._getInverseRobinsonProjection(place.x, place.y);
  },

  _getInverseAustraliaProjection(x: number, y: number): Point {
    const all = LumoThematicMapProjections;
    const place = all._NEW_ZEALAND_RECT.containsPoint(x, y)
      ? all._fromMap(x, y, all._NEW_ZEALAND_BOUNDS, all._NEW_ZEALAND_RECT)
      : all._fromMap(x, y, all._AUSTRALIA_BOUNDS);
    return all._getInverseMercatorProjection(place.x, place.y);
  },

  _getInverseAffineProjection(source: Rectangle, point: Point, rotation = 0): Point {
    return LumoThematicMapProjections._getAffineMatrix(source, rotation).invert().transformPoint(point);
  },

  // Projections of the globe

  _getOrthographicProjection({ x: centerX, y: centerY }: Point, x: number, y: number): Point {
    const [distance, latitude, center] = [toRadians(x - centerX), toRadians(y), toRadians(centerY)];
    const { _RADIUS: radius } = LumoThematicMapProjections;
    const along = Math.cos(latitude) * Math.sin(distance);
    const up =
      Math.cos(center) * Math.sin(latitude) - Math.sin(center) * Math.cos(latitude) * Math.cos(distance);
    return new Point(along * radius, up * radius);
  },

  _getInverseOrthographicProjection(center: Point, x: number, y: number): Point {
    const { _RADIUS: radius } = LumoThematicMapProjections;
    const [u, w, centerLatitude] = [x / radius, y / radius, toRadians(center.y)];
    const rho = Math.hypot(u, w);
    if (rho === 0) return center;
    const c = Math.asin(rho);
    const [sin, cos] = [Math.sin(c), Math.cos(c)];
    const latitude = Math.asin(cos * Math.sin(centerLatitude) + (w * sin * Math.cos(centerLatitude)) / rho);
    const longitude = Math.atan2(
      u * sin,
      rho * Math.cos(centerLatitude) * cos - w * Math.sin(centerLatitude) * sin,
    );
    return new Point(center.x + toDegrees(longitude), toDegrees(latitude));
  },

  /** Half of the equator is 180 units long. */
  _getRobinsonProjection(x: number, y: number): Point {
    const table = LumoThematicMapProjections._ROBINSON_COORDINATES;
    const i = Math.min(Math.floor(Math.abs(y) / 5), table.length - 2);
    const part = (Math.abs(y) - 5 * i) / 5;
    const distance = table[i].distance + part * (table[i + 1].distance - table[i].distance);
    const length = table[i].length + part * (table[i + 1].length - table[i].length);
    return new Point(x * length, 180 * distance * Math.sign(y));
  },

  _getInverseRobinsonProjection(x: number, y: number): Point {
    const table = LumoThematicMapProjections._ROBINSON_COORDINATES;
    const distance = Math.abs(y) / 180;
    const found = table.findLastIndex((row) => row.distance <= distance);
    const i = Math.min(found, table.length - 2);
    const part = (distance - table[i].distance) / (table[i + 1].distance - table[i].distance);
    const length = table[i].length + part * (table[i + 1].length - table[i].length);
    return new Point(x / length, 5 * (i + part) * Math.sign(y));
  },

  /** In degrees, so that it leaves longitudes as they are. */
  _getMercatorProjection(x: number, y: number): Point {
    return new Point(x, toDegrees(Math.asinh(Math.tan(toRadians(y)))));
  },

  _getInverseMercatorProjection(x: number, y: number): Point {
    return new Point(x, toDegrees(Math.atan(Math.sinh(toRadians(y)))));
  },

  _getAlbersEqualAreaConicProjection(
    originLatitude: number,
    originLongitude: number,
    firstParallel: number,
    secondParallel: number,
    x: number,
    y: number,
  ): Point {
    const { n, getRadius, originRadius } = getCone(firstParallel, secondParallel, originLatitude);
    const angle = n * toRadians(x - originLongitude);
    return new Point(getRadius(y) * Math.sin(angle), originRadius - getRadius(y) * Math.cos(angle));
  },

  _getInverseAlbersEqualAreaConicProjection(
    originLatitude: number,
    originLongitude: number,
    firstParallel: number,
    secondParallel: number,
    x: number,
    y: number,
  ): Point {
    const { n, c, originRadius } = getCone(firstParallel, secondParallel, originLatitude);
    const radius = Math.hypot(x, originRadius - y);
    const angle = Math.atan(x / (originRadius - y));
    const latitude = Math.asin((c - (radius * n) ** 2) / (2 * n));
    return new Point(originLongitude + toDegrees(angle / n), toDegrees(latitude));
  },

  // From one rectangle into another

  /** Fits the source into the target, in its middle. Up is up in both, although the target counts downwards. */
  _getViewPortTransformation(source: Rectangle, target: Rectangle): Matrix {
    const scale = Math.min(target.w / source.w, target.h / source.h);
    const tx = target.x - source.x * scale + (target.w - source.w * scale) / 2;
    const ty = target.y + source.y * scale + target.h - (target.h - source.h * scale) / 2;
    return new Matrix(scale, 0, 0, -scale, tx, ty);
  },

  /** @param first neither turns nor leans. It is applied after the second. */
  _concatAffineTransforms(first: Matrix, second: Matrix): Matrix {
    return second.concat(first);
  },

  _getAffineMatrix(source: Rectangle, rotation: number): Matrix {
    const { _VIEWPORT_BOUNDS: target, _concatAffineTransforms: concat } = LumoThematicMapProjections;
    const fit = LumoThematicMapProjections._getViewPortTransformation(source, target);
    return rotation ? concat(fit, new Matrix().rotate(rotation)) : fit;
  },

  /** Nothing for what lies outside of the maps. */
  _getBoundedTransformedPoint(point: Point | null | undefined, matrix: Matrix): Point | null {
    const moved = point && matrix.transformPoint(point);
    return moved && LumoThematicMapProjections._VIEWPORT_BOUNDS.containsPoint(moved.x, moved.y)
      ? moved
      : null;
  },

  _toMap(place: Point, source: Rectangle, target = VIEWPORT_BOUNDS): Point | null {
    const matrix = LumoThematicMapProjections._getViewPortTransformation(source, target);
    return LumoThematicMapProjections._getBoundedTransformedPoint(place, matrix);
  },

  _fromMap(x: number, y: number, source: Rectangle, target = VIEWPORT_BOUNDS): Point {
    const matrix = LumoThematicMapProjections._getViewPortTransformation(source, target);
    return matrix.invert().transformPoint(new Point(x, y));
  },
};
