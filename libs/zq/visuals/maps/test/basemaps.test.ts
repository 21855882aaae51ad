/*
 * Checks how places and outlines get onto a map: projections and their inverses, the outlines of
 * the toolkit's basemaps, the registry that holds layers and labels, and the reading of GeoJSON.
 * Projections are tested by going there and back, and against real outlines by looking which area
 * a town falls into. The registry is shared by the whole run and never reset here, so its tests
 * use basemap names of their own.
 */
import { describe, expect, it, test, vi } from 'vitest';
import { loadModule } from 'zqs/zqloader';
import { Logger } from 'zqs/zqlogger';
import { Point, Rectangle } from 'zqs/zqlumo-toolkit';
import type { BasemapLayer } from '../zqthematicmap-toolkit';
import {
  LumoBaseMapManager,
  LumoMapProviderUtils,
  LumoThematicMapProjections,
} from '../zqthematicmap-toolkit';
import '../basemaps/basemap-modules';

const projections = LumoThematicMapProjections;

describe('projections', () => {
  it('fits one rectangle into another, upside down', () => {
    // The scale is the smaller of 200 / 100 and 200 / 50, so 2. The result is 200 by 100, with 50
    // left free above and below. As y is turned over, the source's 0 lands at 150 and its 50 at
    // 50.
    const [source, target] = [new Rectangle(0, 0, 100, 50), new Rectangle(0, 0, 200, 200)];
    const matrix = projections._getViewPortTransformation(source, target);
    expect(matrix.transformPoint(new Point(0, 0))).toEqual(new Point(0, 150));
    expect(matrix.transformPoint(new Point(100, 50))).toEqual(new Point(200, 50));
  });

  test.each([
    ['usa', 'Denver', -105, 39.7],
    ['usa', 'Anchorage', -149.9, 61.2],
    ['usa', 'Attu, beyond the date line', 173, 52.9],
    ['usa', 'Honolulu', -157.9, 21.3],
    ['world', 'Tromsø', 18.9, 69.6],
    ['world', 'Ushuaia', -68.3, -54.8],
    ['australia', 'Perth', 115.9, -32],
    ['australia', 'Wellington', 174.8, -41.3],
  ])('finds its way back: %s, %s', (basemap, _, x, y) => {
    // The functions are called without their class, so they can't rely on this.
    const inverse = {
      usa: projections._getInverseUSAProjection,
      world: projections._getInverseWorldProjection,
      australia: projections._getInverseAustraliaProjection,
    }[basemap];
    const place = projections.project(basemap, x, y);
    const back = inverse?.(place?.x ?? 0, place?.y ?? 0);
    expect(back?.x).toBeCloseTo(x, 6);
    expect(back?.y).toBeCloseTo(y, 6);
  });

  // NaN needs a row of its own, because each comparison of size with it is false and a check for
  // "too far out" would let it pass.
  test.each([
    ['usa', 13.4, 52.5],
    ['world', 0, -80],
    ['australia', 13.4, 52.5],
    ['world', Number.NaN, 0],
  ])('has no place outside of a map: %s', (basemap, x, y) => {
    expect(projections.project(basemap, x, y)).toBeNull();
  });

  it('turns a rectangle and a cone back as well', () => {
    const [bounds, point] = [new Rectangle(-10, -10, 20, 20), new Point(3, 4)];
    const place = projections._getAffineProjection(bounds, point, 0.3);
    const back = projections._getInverseAffineProjection(bounds, place as Point, 0.3);
    // Without a precision, closeTo looks at two decimals, so a difference below 0.005 passes. The
    // round trips above ask for six.
    expect([back.x, back.y]).toEqual([expect.closeTo(3), expect.closeTo(4)]);
    const cone = [36, -95, 29.5, 45.5] as const;
    const { x, y } = projections._getAlbersEqualAreaConicProjection(...cone, -80, 40);
    const onGlobe = projections._getInverseAlbersEqualAreaConicProjection(...cone, x, y);
    expect([onGlobe.x, onGlobe.y]).toEqual([expect.closeTo(-80), expect.closeTo(40)]);
  });
});

describe('the maps of the toolkit', () => {
  const load = async (name: string) => {
    const module = await loadModule<{ default: BasemapLayer }>(`zqthematicmap-${name}`);
    return module.default;
  };

  // The last column is the key of the one area that must contain the place. The two RU rows lie on
  // either side of the 180th meridian, and the county's key is a string that keeps its leading
  // zero.
  test.each([
    ['world-countries', 13.4, 52.5, 'DE'],
    ['world-countries', -70.6, -33.4, 'CL'],
    ['world-countries', 103.8, 1.35, 'SG'],
    ['world-countries', 178, 65, 'RU'],
    ['world-countries', -175, 66, 'RU'],
    ['usa-states', -118.2, 34.05, 'CA'],
    ['usa-states', -147.7, 64.8, 'AK'],
    ['usa-states', -155.5, 19.6, 'HI'],
    ['usa-counties', -104.95, 39.7, '08031'],
    ['australia-countries', 133.9, -23.7, 'AU'],
    ['australia-countries', 175.6, -40.4, 'NZ'],
  ])('have towns where they belong: %s', async (name, x, y, areaId) => {
    const { paths } = await load(name);
    // The name up to the hyphen is the basemap, so 'usa-states' is projected as 'usa'.
    const place = projections.project(name.split('-')[0], x, y) as Point;
    const drawing = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
    const areas = Object.entries(paths ?? {}).map(([id, data]) => {
      const path = document.createElementNS('http://www.w3.org/2000/svg', 'path');
      path.setAttribute('d', data as string);
      drawing.append(path);
      return { id, path };
    });
    document.body.append(drawing);
    // This needs an environment with real SVG geometry, as isPointInFill has to work out the shape
    // of the path.
    const found = areas.filter(({ path }) => path.isPointInFill(new DOMPoint(place.x, place.y)));
    // Comparing the whole list also fails when neighbouring areas overlap at the place.
    expect(found.map(({ id }) => id)).toEqual([areaId]);
  });
});

describe('the registry', () => {
  // Objects list keys that are whole numbers first, so 5 comes before a in the ids expected
  // further down, although it is written second.
  const paths = { a: 'M0 0l10 0 0 10z', 5: 'M10 0l10 0 0 10z' };

  it('keeps what was registered first in its place, and takes labels after their layer', () => {
    const {
      registerBaseMapLayer: register,
      registerResourceBundle,
      updateResourceBundle,
    } = LumoBaseMapManager;
    // These labels come before their layer. The ones registered with the layer then replace
    // 'Early'.
    updateResourceBundle('plant', 'halls', { a: ['A', 'Early'] });
    register(
      'plant',
      'halls',
      { a: ['A', 'Hall A'] },
      paths,
      null,
      { a: [[0, 0, 10, 4]] },
      0,
      [0, 0, 20, 10],
    );
    expect(LumoBaseMapManager.getLongAreaLabel('plant', 'halls', 'a')).toBe('Hall A');
    registerResourceBundle('plant', 'halls', { a: ['A', 'Halle A'], 5: ['5', 'Halle 5'] });
    // An update touches only the areas it names: 5 gets a new label, while a keeps the one from
    // the bundle.
    updateResourceBundle('plant', 'halls', { 5: ['5', 'Lager'] });
    expect(LumoBaseMapManager.getLayerIds('plant', 'halls')).toEqual({ a: 'Halle A', 5: 'Lager' });
    // The middle is that of the label box 0, 0, 10, 4. The triangle's own bounds would give 5, 5.
    expect(LumoBaseMapManager.getAreaCenter('plant', 'halls', 'a')).toEqual(new Point(5, 2));
    // Every plain object inherits 'constructor', so a lookup that doesn't ask for own keys would
    // find something here.
    expect(LumoBaseMapManager.getAreaCenter('plant', 'halls', 'constructor')).toBeNull();
  });

  it('takes in what modules have left that came before it', () => {
    // The first list takes layers and the second labels. Nothing but getters is called afterwards,
    // so the entries must have been taken in by the time one answers.
    LumoBaseMapManager._UNPROCESSED_MAPS[0].push(['early', 'halls', null, paths]);
    LumoBaseMapManager._UNPROCESSED_MAPS[1].push(['early', 'halls', { a: ['A', 'Hall A'] }]);
    expect(LumoBaseMapManager.getLongAreaLabel('early', 'halls', 'a')).toBe('Hall A');
    expect(LumoBaseMapManager.getAreaIds('early', 'halls')).toEqual(['5', 'a']);
  });

  it('simplifies outlines only where nobody sees it', () => {
    const fine = { a: 'M0 0l10 0 1 1 100 0 0 100z' };
    LumoBaseMapManager.registerBaseMapLayer('fine', 'a', null, fine, null, null, null, [0, 0, 1000, 1000]);
    // toBe compares identity: at this size the registered object itself must come back, not an
    // equal copy.
    expect(LumoBaseMapManager.getAreaPaths('fine', 'a', 500, 500, 2)).toBe(fine);
    expect(LumoBaseMapManager.getAreaPaths('fine', 'a', 100, 100, 2).a.length).toBeLessThan(
      fine.a.length * 2,
    );
  });
});

describe('GeoJSON', () => {
  const { _linearRingToPath, _pathToPolygon, parseMapInfo } = LumoMapProviderUtils;
  // A closed ring as GeoJSON has it, with the first point repeated at the end and y going up.
  const SQUARE = [
    [0, 0],
    [10, 0],
    [10, 10],
    [0, 10],
    [0, 0],
  ];
  const makeFeature = (id: unknown, type = 'Polygon', coordinates: unknown = [SQUARE]) => ({
    type: 'Feature' as const,
    properties: { id, name: `Hall ${id}` },
    geometry: { type, coordinates },
  });
  const parse = (...features: object[]) =>
    parseMapInfo(null, {
      geo: { type: 'FeatureCollection', features: features as never },
      propertiesKeys: { id: 'id', longLabel: 'name' },
    });

  it('becomes short path data, and back', () => {
    // Steps are relative and y is turned over, so going up from 10, 0 to 10, 10 is written v-10.
    expect(_linearRingToPath(SQUARE)).toBe('M0 0l10 0v-10l-10 0v10Z');
    const ring = [
      [0, 0],
      [1, 2],
      [3, 5],
      [3, 7],
    ];
    // This ring isn't closed by its points, so Z does it. The second slanted step, 2 -3, follows
    // without another l.
    expect(_linearRingToPath(ring)).toBe('M0 0l1 -2 2 -3v-2Z');
    // The hole reaches from 3 to 5 in both directions, well inside the square.
    const hole = SQUARE.map(([x, y]) => [x / 5 + 3, y / 5 + 3]);
    // Each ring begins at its own place.
    expect(_pathToPolygon([SQUARE, hole].map(_linearRingToPath).join(''))).toEqual([SQUARE, hole]);
  });

  it('gives areas with their labels, also those in collections', () => {
    // The empty polygon and the point without coordinates add nothing, so the collection yields
    // just the square.
    const collection = {
      ...makeFeature(2),
      geometry: {
        type: 'GeometryCollection',
        geometries: [{ type: 'Polygon', coordinates: [] }, makeFeature(0).geometry, { type: 'Point' }],
      },
    };
    const { areas, labels, boxes } = parse(makeFeature('A'), collection);
    expect(areas).toEqual({ A: _linearRingToPath(SQUARE), 2: _linearRingToPath(SQUARE) });
    // No key for a short label is configured, so its place in the pair stays undefined.
    expect(labels.A).toEqual([undefined, 'Hall A']);
    expect(boxes.A.bounds).toEqual(new Rectangle(0, -10, 10, 10));
  });

  it('has labels on areas, and not in the yards between their parts', () => {
    // The yard spans 2 to 7 in x and 2.5 to 7.5 in y. Turned over, that is the rectangle 2, -7.5,
    // 5, 5 used below.
    const yard = SQUARE.map(([x, y]) => [x / 2 + 2, y / 2 + 2.5]);
    const { boxes } = parse(makeFeature('whole'), makeFeature('around', 'Polygon', [SQUARE, yard]));
    const { x, y } = boxes.whole.label.getCenter();
    expect([x, y]).toEqual([expect.closeTo(5), expect.closeTo(-5)]);
    const { label } = boxes.around;
    // The union equals the bounds only if the label lies within them.
    expect(boxes.around.bounds.getUnion(label)).toEqual(boxes.around.bounds);
    expect(label.intersects(new Rectangle(2, -7.5, 5, 5))).toBe(false);
  });

  it('leaves out what can’t be drawn', () => {
    const warn = vi.spyOn(Logger, 'warn').mockImplementation(() => {});
    // An id of 0 counts among what is left out. 'flat' lacks one level of nesting, since a
    // MultiPolygon holds polygons and not rings.
    const features = [
      makeFeature('line', 'LineString', SQUARE),
      makeFeature(0),
      makeFeature('far', 'Polygon', [[[0, Number.NaN], ...SQUARE]]),
      makeFeature('flat', 'MultiPolygon', [SQUARE]),
      { type: 'Feature', properties: null, geometry: makeFeature(1).geometry },
      { type: 'Feature', properties: { id: 'nowhere' }, geometry: null },
    ];
    expect(Object.keys(parse(...features, makeFeature('A')).areas)).toEqual(['A']);
    // Six features are dropped with five warnings. The count comes before the next parse, which
    // goes through the same features again.
    expect(warn).toHaveBeenCalledTimes(5);
    expect(() => parse(...features)).toThrow('No valid Features found in GeoJSON.');
  });

  test.each([
    [{ geo: makeFeature(1) }, 'Missing required mapProvider.propertiesKeys.id property.'],
    [
      { geo: { type: 'Polygon' }, propertiesKeys: { id: 'id' } },
      'GeoJSON type of Polygon is not supported. Only Feature and FeatureCollection types are supported.',
    ],
  ])('says what is wrong with a document', (provider, message) => {
    // Given a string, toThrow accepts any message that contains it.
    expect(() => parseMapInfo(null, provider as never)).toThrow(message);
  });
});
