/*
 * Checks how the coordinates of a series become the outlines of lines and areas. The first groups
 * of tests write coordinates by hand, pass them to `LumoChartLineArea` or a helper, and compare
 * the `points` or `d` attributes that come out, so the expected strings can be worked out on
 * paper. The tests at the end start from data instead: they draw whole charts to check which dense
 * points are kept, which lonely values get a marker, and where the sums of stacks appear.
 */
import { describe, expect, it, test } from 'vitest';
import { PathUtils, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { _getAreaCoordsForSeries } from '../plot/area-series';
import { _filterPointsForSeries, isFiltered } from '../plot/point-filter';
import { LumoChartCoord } from '../shapes/coord';
import { _getCurvedPathCommands } from '../shapes/curve-path';
import { LumoChartLineArea } from '../shapes/line-area';
import { drawChart } from './draw-chart';
import { type GivenOptions, makeChart } from './make-chart';

const SPACE = new Rectangle(0, 0, 200, 100);
const GROUPS = ['A', 'B', 'C'];

/**
 * A null becomes a coordinate without a position that still has its group index, because gaps must
 * count as groups. A point with a second y arrives at one height and leaves at another; without it
 * both are the same.
 */
function makeCoords(...points: ([x: number, y1: number, y2?: number] | null)[]): LumoChartCoord[] {
  return points.map((point, i) =>
    point
      ? new LumoChartCoord(point[0], point[1], point[2] ?? point[1], i, `group ${i}`)
      : new LumoChartCoord(null, null, null, i, `group ${i}`),
  );
}

function makeLine(options: GivenOptions, coords: LumoChartCoord[], type = 'straight', isArea = false) {
  const chart = makeChart({ type: 'line', groups: GROUPS, series: [{ items: [1, 2, 3] }], ...options });
  // The 100 is the y at which areas stand, the lower edge of `SPACE`. The type is cast because the
  // tests pass plain strings.
  return new LumoChartLineArea(chart, isArea, SPACE, 100, null, null, null, null, type as 'straight', coords);
}

function readShapes(line: LumoChartLineArea): (string | null)[] {
  // Polylines and polygons hold their outline in `points`, paths in `d`. Each separate piece gives
  // one string, in document order.
  const elements = [...line.getElem().querySelectorAll('polyline, polygon, path')];
  return elements.map((element) => element.getAttribute('points') ?? element.getAttribute('d'));
}

describe('a line', () => {
  it('is broken by missing values and leaves filtered points out', () => {
    const coords = makeCoords([0, 10.26], [10, 50], [20, 10.24], null, [40, 5]);
    // A filtered point vanishes without breaking the line, while a missing one breaks it.
    // Coordinates are rounded to one decimal, as 10.26 to 10.3, and the single point behind the
    // gap still makes a piece of its own.
    coords[1].filtered = true;
    expect(readShapes(makeLine({}, coords))).toEqual(['0 10.3 20 10.2', '40 5']);
  });

  // With groups 10 wide, the plain types hold a value from its x to the next, as 0 to 10. The
  // centred ones start half a group earlier, as -5 to 5. Steps are joined in one polyline,
  // segments are separate ones.
  it.each([
    ['stepped', ['0 10 10 10 10 20 20 20']],
    ['segmented', ['0 10 10 10', '10 20 20 20']],
    ['centeredStepped', ['-5 10 5 10 5 20 15 20']],
    ['centeredSegmented', ['-5 10 5 10', '5 20 15 20']],
  ])('of type %s stays level around or behind its groups', (type, shapes) => {
    const chart = makeChart({ type: 'line', groups: GROUPS, series: [{ items: [1] }] });
    // This chart is never laid out, so the width of a group has to be put in the cache before the
    // line is made.
    chart.getCache().putToCache('groupWidth', 10);
    const coords = makeCoords([0, 10], [10, 20]);
    const drawn = new LumoChartLineArea(
      chart,
      false,
      SPACE,
      100,
      null,
      null,
      null,
      null,
      type as 'stepped',
      coords,
    );
    expect(readShapes(drawn)).toEqual(shapes);
  });

  it('stays level to the left too, where people read that way', () => {
    const chart = makeChart({ type: 'line', groups: GROUPS, series: [{ items: [1] }] });
    chart.getCtx().setReadingDirection('rtl');
    chart.getCache().putToCache('groupWidth', 10);
    // From right to left the first group has the larger x. Its level therefore runs from 15 down
    // to 5, and the half group is subtracted where it was added before.
    const coords = makeCoords([10, 10], [0, 20]);
    const type = 'centeredStepped';
    const drawn = new LumoChartLineArea(chart, false, SPACE, 100, null, null, null, null, type, coords);
    expect(readShapes(drawn)).toEqual(['15 10 5 10 5 20 -5 20']);
  });

  it('closes around a centre only if it has all groups', () => {
    const polar = { polar: 'on' };
    const whole = makeLine(polar, makeCoords([0, 10], [2, 10], [4, 10]));
    expect(whole.getElem().querySelector('polygon')).not.toBeNull();
    // The middle group is missing, so no polygon may close. The first and the last group are still
    // neighbours around the circle, which makes the rest one piece instead of two.
    const broken = makeLine(polar, makeCoords([0, 10], null, [4, 10]));
    expect(broken.getElem().querySelector('polygon')).toBeNull();
    // What lies on both sides of the first group is one piece.
    expect(readShapes(broken)).toHaveLength(1);
    const segments = makeLine(polar, makeCoords([0, 10], [2, 10], [4, 10]), 'segmented');
    expect(segments.getElem().querySelectorAll('polyline')).toHaveLength(3);
  });

  it('keeps joins straight between curves', () => {
    const { SPLINE_TYPE_CARDINAL_CLOSED: closed } = PathUtils;
    // The numbers are pairs of x and y, and a pair of nulls asks for a straight join between two
    // curves. A closed curve whose ends aren't separated by nulls runs on from its last piece into
    // its first, so the path below begins at 2,2 and not at 0,0.
    expect(_getCurvedPathCommands([0, 0, null, null, 1, 1], false, PathUtils.SPLINE_TYPE_CARDINAL)).toBe(
      'M0,0L1,1',
    );
    // The piece at the end goes on at the beginning.
    expect(_getCurvedPathCommands([0, 0, null, null, 1, 1, null, null, 2, 2], false, closed)).toBe(
      'M2,2L0,0L1,1',
    );
  });

  it('comes back from animation parameters with its gaps', () => {
    const line = makeLine({}, makeCoords([0, 10], null));
    // Each point takes four numbers: x, both heights and the group index. A gap is written as
    // three infinities, so that the list keeps its length and the index survives.
    expect(line.getAnimParams().slice(4)).toEqual([Infinity, Infinity, Infinity, 1]);
    // Arithmetic between two infinities can give NaN, so an x that is NaN has to be read as a gap
    // as well, whatever heights come with it.
    line.setAnimParams([0, 10, 10, 0, Number.NaN, 3, 3, 1]);
    expect(line.getCoords().map(({ x, groupIndex }) => [x, groupIndex])).toEqual([
      [0, 0],
      [null, 1],
    ]);
  });

  it('knows the points that it has in common with another one', () => {
    const line = makeLine({}, makeCoords([0, 1], null, [2, 1], [3, 1]));
    const other = makeCoords([0, 1], [1, 1], [2, 1], [3, 1]);
    other[3].filtered = true;
    // Group 1 is missing in the one line and group 3 is filtered in the other, so only 0 and 2 are
    // in both.
    expect(line.getCommonGroupIndices(makeLine({}, other))).toEqual([0, 2]);
  });
});

describe('an area', () => {
  it('stands on its baseline, in one piece for each run of values', () => {
    // Each run goes along its values, then down to the baseline at 100 and back to its start,
    // where Z closes it. The gap splits the path into two such runs.
    const area = makeLine({}, makeCoords([0, 10], [10, 20], null, [30, 5], [40, 5]), 'straight', true);
    expect(readShapes(area)).toEqual(['M0,10L10,20L10,100L0,100ZM30,5L40,5L40,100L30,100Z']);
  });

  it('around a centre follows the grid along its lower edge', () => {
    const series = [{ items: [5, -5, 5, 5] }];
    const options = { type: 'area', polar: 'on', polarGridShape: 'polygon', groups: ['A', 'B', 'C', 'D'] };
    const chart = drawChart({ ...options, series }, 400, 400);
    const outline = chart._currentAreas[0].getElem().querySelector('path')!.getAttribute('d')!;
    // The first Z ends the outer outline, and what follows is the lower edge. With four groups it
    // must have the four corners of the grid polygon; the set ignores a corner that is repeated to
    // close the ring.
    const [, lower] = outline.split('Z');
    const corners = Array.from(lower.matchAll(/(-?[\d.]+),(-?[\d.]+)/g), ([point]) => point);
    expect(new Set(corners).size).toBe(4);
  });

  it('of levels has one for its last value too', () => {
    const area = makeLine({}, makeCoords([0, 100, 10], [10, 20, 100]), 'stepped', true);
    expect(readShapes(area)).toEqual([expect.stringContaining('M0,10L10,10L10,20')]);
  });

  it('rises from the line below at the start of a run and falls back to it at the end', () => {
    const below = makeCoords([0, 90], [1, 90], [2, 90], [3, 90], [4, 90]);
    const series = makeCoords([0, 10], [1, 20], null, [3, 30], [4, 40]);
    const getEnds = (chart: Chart) =>
      _getAreaCoordsForSeries(chart, series, below).map(({ y1, y2 }) => [y1, y2]);
    const flat = makeChart({ type: 'area', groups: GROUPS, series: [] });
    // The first number is the height at which the outline arrives, the second the one at which it
    // leaves. A run starts as [90, 10], rising from the line below, and ends as [20, 90], falling
    // back. The gap between stays at 90 throughout.
    expect(getEnds(flat)).toEqual([
      [90, 10],
      [20, 90],
      [90, 90],
      [90, 30],
      [40, 90],
    ]);
    // Only levels have room for a value alone.
    const getAlone = (isLevel: boolean) =>
      _getAreaCoordsForSeries(flat, makeCoords([0, 10]), makeCoords([0, 90]), isLevel)[0].y2;
    expect([getAlone(false), getAlone(true)]).toEqual([90, 10]);
    // Around a centre the first group follows the last one.
    const round = makeChart({ type: 'area', polar: 'on', groups: GROUPS, series: [] });
    // The last group has a value, so around a centre the first one isn't the start of a run and
    // has no rise from 90.
    expect(getEnds(round)[0]).toEqual([10, 10]);
  });
});

test('dense points are left out except those that can be seen, and can still be selected', () => {
  const chart = makeChart({ type: 'line', series: [] });
  const coords = makeCoords([0, 5], [0.1, 6], [0.2, 9], [0.3, 7], [0.4, 1], [0.5, 5], null, [0.6, 3]);
  _filterPointsForSeries(chart, coords, 0);
  // All points lie within one pixel. The first and last of the run, the highest y (index 2) and
  // the lowest (index 4) stay in the line; 1 and 3 add nothing that could be seen.
  expect(coords.filter(({ filtered }) => filtered).map(({ groupIndex }) => groupIndex)).toEqual([1, 3]);
  // `isFiltered` is stricter than the flag of the coordinate: index 0 stays in the line as its
  // start but still counts as filtered, and only the extremes 2 and 4 don't.
  expect([0, 1, 2, 4].map((i) => isFiltered(chart, 0, i))).toEqual([true, true, false, false]);
  expect(chart.getCache().getFromCache('dataFiltered')).toBe(true);
});

// One reading of 99 stands out from a sine between -1 and 1. It must keep its object although the
// whole drawing has far fewer elements than there are readings.
test('ten thousand readings take few elements, with the extremes among them', () => {
  const items = Array.from({ length: 10_000 }, (_, i) => ({
    x: i * 1000,
    value: i === 5000 ? 99 : Math.sin(i),
  }));
  const chart = drawChart({ type: 'line', timeAxisType: 'mixedFrequency', series: [{ items }] }, 400, 300);
  expect(chart.getElem().querySelectorAll('*').length).toBeLessThan(600);
  expect(chart.getObject(0, 5000)).not.toBeNull();
});

// The 4 has no neighbour to draw a line to, so without a marker it would be lost. On a log scale 0
// and -1 have no position and separate it just as the nulls do. Three markers are expected: two
// without a fill for 1 and 2, and one with a colour for the 4.
test.each([
  [[1, 2, null, 4, null], 'linear'],
  [[1, 2, 0, 4, -1], 'log'],
])('a value without neighbours is seen although its line shows no markers: %j, %s', (items, scale) => {
  const options = { type: 'line', groups: ['A', 'B', 'C', 'D', 'E'], series: [{ items }], yAxis: { scale } };
  const chart = drawChart(options, 400, 300);
  const fills = chart._currentMarkers[0].map((marker) => marker.getFill()?.getColor() ?? null);
  expect(fills).toEqual([null, null, expect.any(String)]);
});

test.each(['line', 'area'])('the sum of each group stands above its stack: %s', (type) => {
  // The missing value counts as nothing in the sum of the second group: 1 + 10 = 11, 2 alone, 3 +
  // 30 = 33.
  const series = [{ items: [1, 2, 3] }, { items: [10, null, 30] }];
  const chart = drawChart({ type, groups: GROUPS, series, stack: 'on', stackLabel: 'on' }, 400, 300);
  expect(chart.getDataLabels().map((label) => label.getElem().textContent)).toEqual(
    expect.arrayContaining(['11', '2', '33']),
  );
  // `arrayContaining` would accept further labels, so the count is checked separately.
  expect(chart.getDataLabels()).toHaveLength(3);
  const [first] = chart.getDataLabels().map((label) => label.getDimensions());
  // y grows downwards, so the label is above the stack if its lower edge has a smaller y than the
  // topmost point of the first group.
  expect(first.y + first.h).toBeLessThan(chart.getObject(1, 0)!.getDataPosition()!.y);
});

test.each(['line', 'area', 'bar'])('a single stacked series has its sums as well: %s', (type) => {
  const series = [{ items: [1, 2, 3] }];
  const chart = drawChart({ type, groups: GROUPS, series, stack: 'on', stackLabel: 'on' }, 400, 300);
  expect(chart.getDataLabels().map((label) => label.getElem().textContent)).toEqual(['1', '2', '3']);
});

// Only the bars are stacked, as in 1 + 10 = 11. The line is neither added, which would give 61,
// nor labelled with sums of its own.
test('a line alone among stacked bars has no sums', () => {
  const series = [
    { type: 'bar', items: [1, 2, 3] },
    { type: 'bar', items: [10, 20, 30] },
    { type: 'line', items: [50, 50, 50] },
  ];
  const chart = drawChart({ type: 'combo', groups: GROUPS, series, stack: 'on', stackLabel: 'on' }, 400, 300);
  expect(chart.getDataLabels().map((label) => label.getElem().textContent)).toEqual(['11', '22', '33']);
});
