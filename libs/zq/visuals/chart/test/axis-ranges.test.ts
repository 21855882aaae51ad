/*
 * Checks how areas and steps in pixels become axis ranges, and how ranges become groups. The tests
 * draw a chart and measure in fractions of its actual plot area, so the room that labels take
 * doesn't affect the expected values. On the bar chart, group i lies at value i and the whole axis
 * runs from -0.5 to 9.5.
 */
import { describe, expect, it, test } from 'vitest';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import { getAxisBounds, getAxisBoundsByDelta, getAxisStartEndGroup } from '../interaction/event-utils';
import { drawChart } from './draw-chart';
import type { GivenOptions } from './make-chart';

const GROUPS = Array.from({ length: 10 }, (_, i) => `G${i}`);
const BARS = {
  type: 'bar',
  groups: GROUPS,
  series: [{ items: GROUPS.map((_, i) => i + 1) }],
  zoomAndScroll: 'live',
};
const POINTS = {
  type: 'scatter',
  zoomAndScroll: 'live',
  xAxis: { min: 0, max: 100 },
  yAxis: { min: 0, max: 10 },
  series: [
    {
      items: [
        { x: 10, y: 1 },
        { x: 90, y: 9 },
      ],
    },
  ],
};

/** A marquee over parts of the plot area, from 0 to 1. Without a part, it can't be resized that way. */
function drawMarquee(chart: Chart, across: [number, number] | null, down: [number, number] | null) {
  // The parts count from the left and the top, whatever the reading direction. A null part gives
  // null for both the place and the size.
  const { x, y, w, h } = chart.__getPlotAreaSpace()!;
  return {
    x: across && x + across[0] * w,
    w: across && (across[1] - across[0]) * w,
    y: down && y + down[0] * h,
    h: down && (down[1] - down[0]) * h,
  };
}

describe('a marquee', () => {
  it.each([
    ['ltr', { xMin: 20, xMax: 50 }],
    ['rtl', { xMin: 50, xMax: 80 }],
  ])('shows what it covers (%s)', (direction, range) => {
    // With a range of 0 to 100, parts translate directly into values. Read from the right, 0.2 to
    // 0.5 becomes 100 - 50 to 100 - 20. The upper half of the height holds 5 to 10, as values grow
    // upwards.
    const chart = drawChart(POINTS, 500, 400, direction);
    const bounds = getAxisBounds(chart, drawMarquee(chart, [0.2, 0.5], [0, 0.5]), true);
    expect(bounds.xMin).toBeCloseTo(range.xMin, 0);
    expect(bounds.xMax).toBeCloseTo(range.xMax, 0);
    expect([bounds.yMin, bounds.yMax]).toEqual([5, 10].map((value) => expect.closeTo(value, 1)));
  });

  it('leaves alone the axis along which it has no size', () => {
    const chart = drawChart(POINTS, 500, 400);
    const bounds = getAxisBounds(chart, drawMarquee(chart, [0.2, 0.5], null), true);
    expect(bounds).toMatchObject({ yMin: null, yMax: null });
    expect(bounds.xMin).toBeCloseTo(20, 0);
  });

  it('keeps to what an axis can show at least, and to its ends if need be', () => {
    const chart = drawChart(BARS, 500, 400);
    const least = chart.xAxis!.getInfo()!.getMinExtent();
    // This area is 1% of the width and lies before the start of the axis, so it is both too small
    // and outside.
    const marquee = drawMarquee(chart, [-0.01, 0], null);
    const bounds = getAxisBounds(chart, marquee, true);
    expect(bounds.xMin).toBe(chart.xAxis!.getLinearGlobalMin());
    expect(bounds.xMax! - bounds.xMin!).toBeCloseTo(least);
    // With false as the last argument, the start is not held at the end of the axis.
    expect(getAxisBounds(chart, marquee, false).xMin).toBeLessThan(bounds.xMin!);
  });
});

describe('steps of the edges', () => {
  /** Shows the bars from one group to another. */
  const drawPart = (viewportMin: number, viewportMax: number, options: GivenOptions = {}) =>
    drawChart({ ...BARS, xAxis: { viewportMin, viewportMax }, ...options }, 500, 400);

  it('move the view, but not beyond the data', () => {
    const chart = drawPart(2, 6);
    const width = chart.__getPlotAreaSpace()!.w;
    // The view is 4 groups wide, so a quarter of the plot area is one group.
    const bounds = getAxisBoundsByDelta(chart, width / 4, width / 4, 0, 0);
    expect([bounds.xMin, bounds.xMax]).toEqual([3, 7].map((value) => expect.closeTo(value, 1)));
    // A step that is far too large stops at 9.5 and keeps the width of the view: 9.5 - 4 = 5.5.
    const end = getAxisBoundsByDelta(chart, 9 * width, 9 * width, 0, 0);
    expect([end.xMin, end.xMax]).toEqual([5.5, 9.5]);
  });

  it('change nothing where all is to be seen', () => {
    const chart = drawChart(BARS, 500, 400);
    const { xMin, xMax, unchanged } = getAxisBoundsByDelta(chart, 50, 50, 0, 0);
    expect({ xMin, xMax, unchanged }).toEqual({ xMin: -0.5, xMax: 9.5, unchanged: true });
  });

  it('end at what the axis can show at least', () => {
    const chart = drawPart(2, 6);
    const width = chart.__getPlotAreaSpace()!.w;
    // Moving both edges inwards by half the width would make them meet and leave nothing between
    // them.
    const { xMin, xMax } = getAxisBoundsByDelta(chart, 0.5 * width, -0.5 * width, 0, 0);
    expect(xMax! - xMin!).toBeCloseTo(chart.xAxis!.getInfo()!.getMinExtent());
  });

  it('zoom the axes that the user may zoom', () => {
    const chart = drawChart({ ...POINTS, zoomDirection: 'x' }, 500, 400);
    expect(getAxisBoundsByDelta(chart, 10, -10, 10, -10)).toMatchObject({ yMin: null, yMax: null });
  });
});

// A group counts when its index is in the range: 2 and 3 lie between 1.2 and 3.7, while no whole
// number lies between 1.2 and 1.8.
test.each([
  [1.2, 3.7, 'G2', 'G3'],
  [1.2, 1.8, null, null],
  [null, null, null, null],
])('from %s to %s the whole groups are %s to %s', (min, max, startGroup, endGroup) => {
  const axis = drawChart(BARS, 500, 400).xAxis as LumoChartAxis;
  expect(getAxisStartEndGroup(axis, min, max)).toEqual({ startGroup, endGroup });
});

it('the whole groups of a range can be given back to the chart', () => {
  const groups = [{ id: 0, name: 'First' }, 'B', { name: 'C', groups: ['D', 'E'] }];
  const xAxis = drawChart({ ...BARS, groups }, 500, 400).xAxis as LumoChartAxis;
  const { startGroup, endGroup } = getAxisStartEndGroup(xAxis, 0, 3);
  // The first group is given by its id, so the falsy 0 must come through. The last one is nested
  // and is given as a path of names.
  expect([startGroup, endGroup]).toEqual([0, ['C', 'E']]);
  const zoomed = drawChart(
    { ...BARS, groups, xAxis: { viewportStartGroup: 'B', viewportEndGroup: endGroup } },
    500,
    400,
  );
  // B has index 1, so the view starts at its left edge, 1 - 0.5.
  expect(zoomed.xAxis!.getLinearViewportMin()).toBe(0.5);
});
