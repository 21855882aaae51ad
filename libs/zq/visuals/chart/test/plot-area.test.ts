/*
 * Draws charts through `drawChart` or makes them with `makeChart`, then checks what the plot code
 * left behind: gridlines, markers, reference objects, clip rectangles and fills. Most tests read
 * the result from the SVG elements, from the chart's cache or from `_currentMarkers`, which holds
 * one list of markers for each series. Others call a single plot function directly, so that they
 * can choose an angle, a width or a pixel map themselves. Expected positions are derived from a
 * canvas 400 wide and 300 high and from the space that the chart reports for its plot area.
 */
import { describe, expect, it, test, vi } from 'vitest';
import {
  Agent,
  LinearGradientFill,
  PatternFill,
  PixelMap,
  Rectangle,
  type Shape,
  SolidFill,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { getBoundedObjs } from '../interaction/marquee-selection';
import { getMarkerSize } from '../model/styles';
import * as Fills from '../plot/fills';
import { _renderGridline } from '../plot/gridlines';
import { _getAxisValueRange, checkPixelMap, updatePixelMap } from '../plot/markers';
import { render } from '../plot/plot-area';
import { LumoChartRefObjPeer } from '../plot/reference-objects';
import { _getAxisCoord } from '../plot/reference-shapes';
import { makeStroke } from '../plot/strokes';
import { LumoChartLineMarker } from '../shapes/line-marker';
import type { LumoChartRangeMarker } from '../shapes/range-marker';
import { drawChart } from './draw-chart';
import { type GivenOptions, makeChart } from './make-chart';

const GROUPS = ['A', 'B', 'C', 'D', 'E'];
const line = { type: 'line', groups: GROUPS, series: [{ name: 'S', items: [1, 2, 3, 4, 5] }] };

/**
 * The options are spread last and only at the top level, so a test that passes `series` or
 * `styleDefaults` replaces the whole value rather than merging into it.
 */
const draw = (options: GivenOptions) => drawChart({ ...line, ...options }, 400, 300);
const getBackground = (chart: Chart) => chart.getCache().getFromCache('plotAreaBackground');
const getRefPeers = (chart: Chart) =>
  chart.getObjects().filter((peer) => peer instanceof LumoChartRefObjPeer);

describe('the plot area', () => {
  it('shows nothing but the axis lines if it is off', () => {
    const chart = draw({ plotArea: { rendered: 'off' } });
    expect(getBackground(chart)).toBeUndefined();
    // Lines and polylines are counted together, so exactly one element of either kind may be left.
    expect(chart.getPlotArea()!.getElem().querySelectorAll('line, polyline')).toHaveLength(1);
  });

  it('leaves everything as it is without room', () => {
    const chart = draw({});
    chart.getObjects();
    const markers = chart._currentMarkers;
    expect(markers[0]).toHaveLength(5);
    // The rectangle has a height but no width, so it counts as empty although one side is 100.
    // Rendering has to stop before it replaces the marker lists, and `toBe` compares identity, so
    // even an equal list built anew would fail.
    render(chart, chart, new Rectangle(0, 0, 0, 100));
    expect(chart._currentMarkers).toBe(markers);
  });

  it('has room for areas behind the gridlines where there may be any', () => {
    // The chart has no area series here, only bars, yet the container must exist. For a scatter
    // chart it must be null, not an empty container.
    expect(draw({ type: 'bar' })._areaContainer).not.toBeNull();
    expect(draw({ type: 'scatter' })._areaContainer).toBeNull();
  });

  it('draws a polygon for each corner of a group around a centre', () => {
    const chart = draw({ polar: 'on', polarGridShape: 'polygon' });
    // The `points` attribute is a list of x and y numbers separated by spaces, so half their count
    // is the number of corners. The set below folds all rings into one value: five groups give 10
    // numbers and thus 5 corners, however many rings there are. With no polygon at all the set
    // would be empty and the test would fail.
    const counts = [...chart.getPlotArea()!.getElem().querySelectorAll('polygon')].map(
      (polygon) => (polygon.getAttribute('points') ?? '').split(' ').length / 2,
    );
    expect(new Set(counts)).toEqual(new Set([5]));
  });

  it('has no more spokes than leave the data to be seen', () => {
    // Other line elements in the plot area are counted too, which is why the expectations are
    // bounds and not exact numbers: at least one for each of 9 groups, but fewer than 100 for 700
    // groups.
    const countSpokes = (count: number) => {
      const items = Array.from({ length: count }, (_, i) => i);
      const chart = draw({ polar: 'on', groups: items.map(String), series: [{ items }] });
      return chart.getPlotArea()!.getElem().querySelectorAll('line').length;
    };
    expect(countSpokes(9)).toBeGreaterThanOrEqual(9);
    expect(countSpokes(700)).toBeLessThan(100);
  });

  it('marks the ends of ranges only where no area shows them', () => {
    // The `&&` keeps null as null and turns every other number here into a range one unit high. It
    // would also keep a 0 as it is, so the lows must not be 0.
    const ranges = [1, 2, 3, null, 5].map((low) => low && { low, high: low + 1 });
    const chart = draw({ type: 'area', series: [{ items: ranges }] });
    const markers = chart._currentMarkers[0] as LumoChartRangeMarker[];
    // Points 1 to 3 are joined by the area, so their ends get plain line markers. The 5 stands
    // alone behind the gap, where an area would have no width, so its marker must be of another
    // class. The null has no marker, which leaves four results for five items.
    const isSeen = markers.map(({ lowMarker }) => !(lowMarker instanceof LumoChartLineMarker));
    expect(isSeen).toEqual([false, false, false, true]);
  });

  it('marks selected ranges as other items, and of many only those that can be told apart', () => {
    // Item 2500 is the only one whose high is 9 instead of 2, so it is the peak that thinning must
    // keep. The sine gives the lows enough variation that the others aren't all equal.
    const items = Array.from({ length: 5000 }, (_, i) => ({ low: Math.sin(i), high: i === 2500 ? 9 : 2 }));
    const groups = items.map((_, i) => `${i}`);
    const selection = ['["0","1"]'];
    const selectedOuterColor = '#123456';
    const chart = draw({
      type: 'area',
      groups,
      series: [{ items }],
      selectionMode: 'single',
      selection,
      styleDefaults: { selectedOuterColor },
    });
    const markers = chart._currentMarkers[0] as LumoChartRangeMarker[];
    // 5000 items share a chart 400 wide, so most of them can't have a marker of their own. The
    // bound proves the thinning, and the next line proves that the peak survived it.
    expect(markers.length).toBeLessThan(300);
    expect(chart.getObject(0, 2500)).not.toBeNull();
    const selected = markers.filter((marker) => marker.isSelected());
    // Comparing with a list of one checks two things: that only one marker is selected, and that
    // the marker at its low end has the outer colour given above.
    expect(selected.map(({ lowMarker }) => lowMarker.getStroke()?.getColor())).toEqual([selectedOuterColor]);
    // The others can still be selected together.
    expect(getBoundedObjs(chart, { x: 0, y: 0, w: 400, h: 300 }).length).toBeGreaterThanOrEqual(5000);
  });

  it('draws only markers of lines without a type', () => {
    const chart = draw({ styleDefaults: { lineType: 'none' } });
    expect(chart.getPlotArea()!.getElem().querySelector('polyline')).toBeNull();
    expect(chart._currentMarkers[0]).toHaveLength(5);
  });

  it('lets a line along its edge keep its full width', () => {
    // Returns by how much the clip rectangle is higher than the plot area. If there were no clip
    // rectangle, the result would be NaN and match neither expectation.
    const getClipHeight = (options: GivenOptions) => {
      const chart = draw(options);
      const heights = [...document.querySelectorAll('clipPath rect')].map((rect) =>
        rect.getAttribute('height'),
      );
      // Clip paths are looked up in the whole document, so the drawing is removed before the next
      // call can find its leftovers.
      document.body.replaceChildren();
      return Number(heights.at(-1)) - chart.__getPlotAreaSpace()!.h;
    };
    const styleDefaults = { lineWidth: 1 };
    // The highest value is 5. With an axis that ends at 5 the line runs along the upper edge,
    // where half its width would be cut off, so the clip is 2 higher. With an axis up to 10 the
    // line stays inside and the clip has the exact height.
    expect(getClipHeight({ yAxis: { min: 0, max: 5 }, styleDefaults })).toBe(2);
    expect(getClipHeight({ yAxis: { min: 0, max: 10 }, styleDefaults })).toBe(0);
  });

  // Each case gives angle, touch device, pixel ratio and whether the line is sharp. Only right
  // angles qualify, and on touch devices only with a ratio above 1: the same angle is sharp with
  // ratio 2 but not with ratio 1.
  it.each([
    [Math.PI / 2, false, 1, true],
    [Math.PI / 4, false, 1, false],
    [Math.PI / 2, true, 1, false],
    [Math.PI / 2, true, 2, true],
  ])(
    'has sharp spokes at right angles: %d, on a phone %s with ratio %d',
    (angle, isTouch, ratio, isSharp) => {
      vi.spyOn(Agent, 'isTouchDevice').mockReturnValue(isTouch);
      vi.spyOn(Agent, 'getDevicePixelRatio').mockReturnValue(ratio);
      const chart = makeChart({ ...line, polar: 'on' });
      // The gridline is added to the chart itself, which was made but not drawn, so it can be
      // picked up as child 0 below.
      _renderGridline(chart, chart, 'tangential', angle, makeStroke('red', 1), new Rectangle(0, 0, 9, 9));
      const { element } = chart.getChildAt(0) as unknown as { element: Element };
      expect(element.hasAttribute('shape-rendering')).toBe(isSharp);
    },
  );
});

describe('reference objects', () => {
  const refObj = { id: 'limit', value: 3, color: 'red' };

  it('are drawn for axes that there are, unless they are hidden', () => {
    // One object is hidden by its id, the other, which has no id, by its text. Both kinds of key
    // appear in `hiddenCategories`.
    const hidden = [
      { ...refObj, id: 'hidden' },
      { value: 4, text: 'Old limit', displayInLegend: 'on' },
    ];
    // The null at the front shifts `refObj` to index 1, which is what the peer must report: the
    // index is the position in the options, not among the objects that are drawn. The last entry
    // has a type that isn't drawn.
    const yAxis = { referenceObjects: [null, refObj, ...hidden, { ...refObj, type: 'other' }] };
    const hiddenCategories = ['hidden', 'Old limit'];
    // No series uses the second y axis, so the same reference object given there must not produce
    // a second peer.
    const chart = draw({ yAxis, y2Axis: { referenceObjects: [refObj] }, hiddenCategories });
    const [peer, ...others] = getRefPeers(chart);
    expect(others).toEqual([]);
    expect([peer.getAxisType(), peer.getIndex()]).toEqual(['yAxis', 1]);
    // The peer has two displayables, but events lead back to it only from the first one.
    const [main, outer] = peer.getDisplayables();
    expect(chart.EventManager!.getLogicalObject(main)).toBe(peer);
    expect(chart.EventManager!.getLogicalObject(outer)).not.toBe(peer);
  });

  it('stand at groups, between them, or nowhere', () => {
    const chart = draw({});
    const getCoord = (value: unknown) => _getAxisCoord(chart, chart.xAxis!, value);
    const [b, c] = [getCoord('B')!, getCoord('C')!];
    // Numbers between indices are allowed on a group axis: B has index 1 and C index 2, so 1.5
    // lies halfway. The precision of 0 lets the result differ by less than half a pixel.
    expect(getCoord(1.5)).toBeCloseTo((b + c) / 2, 0);
    // Without a usable group the answer is null and not 0, since 0 would be a real coordinate. 'F'
    // is a string like the others but not among the five groups.
    expect([null, undefined, '', 'F'].map(getCoord)).toEqual([null, null, null, null]);
  });

  it('cover a range, also one without an end', () => {
    // The first area has no `high` and so reaches up to the end of the axis: from 5 to 10 is the
    // upper half, thus y is 0 and the height half that of the plot area. The second has neither
    // end and gets no peer.
    const chart = draw({
      yAxis: { min: 0, max: 10, referenceObjects: [{ type: 'area', low: 5 }, { type: 'area' }] },
    });
    const [peer, ...others] = getRefPeers(chart);
    expect(others).toEqual([]);
    const { y, h } = peer.getDisplayables()[0].getDimensions();
    expect([y, h]).toEqual([0, chart.__getPlotAreaSpace()!.h / 2].map((each) => expect.closeTo(each, 0)));
  });
});

describe('fills', () => {
  // Makes a chart with one blue series. `series` adds to that series, while `options` comes last
  // and may replace anything, including the effect.
  const makeWith = (options: GivenOptions, seriesEffect = 'gradient', series: object = {}) =>
    makeChart({
      ...line,
      series: [{ color: '#0000ff', items: [1], ...series }],
      styleDefaults: { seriesEffect },
      ...options,
    });

  it('of bars need some width for a gradient', () => {
    const chart = makeWith({ type: 'bar' });
    // The last argument decides: 3 is too narrow for a gradient, 4 is just enough. A pattern,
    // tested below, takes precedence over the gradient.
    expect(Fills.getRectangleFill(chart, 'red', null, 3)).toBeInstanceOf(SolidFill);
    expect((Fills.getRectangleFill(chart, 'red', null, 4) as LinearGradientFill).getAngle()).toBe(0);
    const lying = makeWith({ type: 'bar', orientation: 'horizontal' });
    expect((Fills.getRectangleFill(lying, 'red', null, 4) as LinearGradientFill).getAngle()).toBe(270);
    expect(Fills.getRectangleFill(chart, 'red', 'smallChecker', 9)).toBeInstanceOf(PatternFill);
  });

  it('of bars around a centre have one too', () => {
    const bar = draw({ type: 'bar', polar: 'on', styleDefaults: { seriesEffect: 'gradient' } }).getObject(
      0,
      4,
    );
    expect((bar!.getDisplayables()[0] as Shape).getFill()).toBeInstanceOf(LinearGradientFill);
  });

  // An area without a colour of its own takes the series colour and fades from 0.4 to 0.05. One
  // that is given an `areaColor` keeps it nearly opaque, from 1 to 0.85.
  it.each([
    [{}, [0.4, 0.05]],
    [{ areaColor: '#00ff00' }, [1, 0.85]],
  ])('of areas under lines let the data behind them through: %o', (series, alphas) => {
    const fill = Fills.getAreaFill(
      makeWith({ type: 'lineWithArea' }, 'gradient', series),
      0,
    ) as LinearGradientFill;
    // Takes the last number before the closing bracket, which is the alpha of an rgba colour. A
    // colour written without brackets has no match and counts as opaque.
    const found = fill.getColors().map((color) => Number(/([\d.]+)\)$/.exec(color)?.[1] ?? 1));
    expect(found).toEqual(alphas.map((alpha) => expect.closeTo(alpha)));
  });

  it('of markers are plain except on bubbles', () => {
    // The gradient effect is on in both charts, so only the chart type makes the difference.
    expect(Fills.getMarkerFill(makeWith({ type: 'scatter' }), 0, 0)).toBeInstanceOf(SolidFill);
    expect(Fills.getMarkerFill(makeWith({ type: 'bubble' }), 0, 0)).toBeInstanceOf(LinearGradientFill);
  });

  it('of funnels turn their pattern with them, but not the ground behind', () => {
    const getFill = (options: GivenOptions, isBackground = false) =>
      Fills.getFunnelPyramidSliceFill(
        makeWith(options, 'color', { pattern: 'smallChecker' }),
        0,
        'red',
        new Rectangle(),
        isBackground,
      ) as PatternFill;
    // Funnels and pyramids are opposites here: a vertical funnel and a horizontal pyramid need a
    // matrix for the pattern, while a horizontal funnel needs none.
    expect(getFill({ type: 'funnel', orientation: 'vertical' }).getMatrix()).not.toBeNull();
    expect(getFill({ type: 'funnel', orientation: 'horizontal' }).getMatrix()).toBeNull();
    expect(getFill({ type: 'pyramid', orientation: 'horizontal' }).getMatrix()).not.toBeNull();
    expect(getFill({ type: 'funnel' }, true)).toBeInstanceOf(SolidFill);
  });
});

describe('markers', () => {
  test("that others cover needn't be drawn", () => {
    const pixelMap = new PixelMap(10, new PixelMap());
    // An opaque marker of size 20 hides a small one at its centre, but not one that lies 8 further
    // to the side.
    updatePixelMap(pixelMap, 20, 20, 20, 1);
    expect(checkPixelMap(pixelMap, 20, 20, 4)).toBe(true);
    expect(checkPixelMap(pixelMap, 28, 20, 4)).toBe(false);
    // A marker with an alpha of 0.5 doesn't hide what is below it. Coverage adds up in the map, so
    // a second one at the same place does.
    updatePixelMap(pixelMap, 50, 50, 20, 0.5);
    expect(checkPixelMap(pixelMap, 50, 50, 4)).toBe(false);
    updatePixelMap(pixelMap, 50, 50, 20, 0.5);
    expect(checkPixelMap(pixelMap, 50, 50, 4)).toBe(true);
  });

  // With the baseline at zero the range reaches from 0 to 20, with the baseline at the minimum
  // only from 5 to 20, which is 15. On a log scale it is counted in powers of ten: 10 to 1000
  // gives 3 - 1 = 2. Equal values would span nothing, and the cases with 7 and 10 make sure that
  // the result isn't 0 then.
  test.each([
    [[5, 20], { baselineScaling: 'zero' }, 20],
    [[5, 20], { baselineScaling: 'min' }, 15],
    [[7, 7], { baselineScaling: 'min' }, 60],
    [[10, 1000], { scale: 'log' }, 2],
    [[10, 10], { scale: 'log' }, 6],
  ])('know the range of the axis of %j with %j', (values, yAxis, range) => {
    const items = values.map((y) => ({ x: 1, y, z: 1 }));
    const chart = makeChart({ type: 'bubble', series: [{ items }], yAxis });
    expect(_getAxisValueRange(chart, 'y')).toBeCloseTo(range);
  });

  it('have room for fingers around them, unless they are close to each other', () => {
    vi.spyOn(Agent, 'isTouchDevice').mockReturnValue(true);
    const countAreas = (count: number) => {
      const items = Array.from({ length: count }, (_, i) => i);
      const chart = draw({ groups: items.map(String), series: [{ items }] });
      return chart.getPlotArea()!.getElem().querySelectorAll('rect[width="24"]').length;
    };
    // Five points are far enough apart for touch areas 24 wide. Fifty points in a width of 400 are
    // at most 8 apart, so the areas would overlap and are all left out.
    expect([5, 50].map(countAreas)).toEqual([5, 0]);
  });

  it('of bubbles without a weight are as small as the smallest', () => {
    // Zero, a negative number and a missing z are no usable weights. They must get exactly the
    // size of the bubble with z 1, the smallest valid one, while 9 stays larger.
    const items = [9, 1, 0, -5, undefined].map((z, x) => ({ x, y: x, z }));
    const chart = drawChart({ type: 'bubble', series: [{ items }] }, 400, 300);
    const [largest, ...others] = items.map((_, i) => getMarkerSize(chart, 0, i));
    expect(new Set(others).size).toBe(1);
    expect(others[0]).toBeLessThan(largest);
  });

  it('of large bubbles lie below small ones', () => {
    const items = [1, 9, 4].map((z, x) => ({ x, y: 1, z }));
    const chart = drawChart({ type: 'bubble', series: [{ items }] }, 400, 300);
    const widths = chart._currentMarkers[0].map((marker) => marker.getDimensions().w);
    // Later markers are painted over earlier ones, so the widths have to fall: z 9, then 4, then
    // 1, although the data has them as 1, 9, 4. `toSorted` copies, so the list isn't compared with
    // itself after sorting.
    expect(widths).toEqual(widths.toSorted((a, b) => b - a));
  });
});
