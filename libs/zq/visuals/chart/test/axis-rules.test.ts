/*
 * Checks the decisions that the drawing of axes rests on: on which side they stand, what is drawn
 * of them, which part of x is in view and which values they must cover. Options become a chart
 * with makeChart and go to the functions under Rules; drawChart is used where the answer depends
 * on pixels. The options objects at the top are spread and overridden in many tests, so changing
 * them shifts expected numbers throughout. The five bars span -0.5 to 4.5 on the x axis.
 */
import { describe, expect, it, test } from 'vitest';
import { Point } from 'zqs/zqlumo-toolkit';
import * as Rules from '../axes/axis-rules';
import { getBarGapRatio } from '../model/bars';
import type { AxisType } from '../model/options';
import { drawChart } from './draw-chart';
import { type GivenOptions, makeChart } from './make-chart';

const groups = ['a', 'b', 'c', 'd', 'e'];
const bars = { type: 'bar', groups, series: [{ items: [1, 2, 3, 4, 5] }] };
const lines = { ...bars, type: 'line' };
const withY2 = { ...lines, series: [...lines.series, { assignedToY2: 'on', items: [9] }] };

/**
 * A group's value equals its index, and the options are spread last, so they can replace any of
 * the defaults.
 */
function makeLines(count: number, options: GivenOptions = {}): GivenOptions {
  const names = Array.from({ length: count }, (_, i) => `g${i}`);
  return { type: 'line', groups: names, series: [{ items: names.map((_, i) => i) }], ...options };
}

describe('the sides of value axes', () => {
  test.each<[string, GivenOptions, 'ltr' | 'rtl', string, string]>([
    ['a vertical chart', {}, 'ltr', 'left', 'right'],
    ['one that is read from the right', {}, 'rtl', 'right', 'left'],
    [
      'one with swapped sides',
      { yAxis: { position: 'end' }, y2Axis: { position: 'start' } },
      'ltr',
      'right',
      'left',
    ],
    ['a stock chart', { type: 'stock' }, 'ltr', 'right', 'right'],
    ['a horizontal chart', { orientation: 'horizontal', yAxis: { position: 'end' } }, 'ltr', 'bottom', 'top'],
    ['a polar chart', { polar: 'on' }, 'ltr', 'radial', 'right'],
  ])('of %s', (_, options, direction, y, y2) => {
    const chart = makeChart({ ...bars, ...options });
    // The reading direction belongs to the context rather than to the options, so it has to be set
    // before the sides are read.
    chart.getCtx().setReadingDirection(direction);
    expect([Rules.getYAxisPos(chart), Rules.getY2AxisPos(chart)]).toEqual([y, y2]);
  });
});

describe('what is drawn of an axis', () => {
  // A title alone is enough to keep the x axis but not y2, which needs a series or an overview
  // that asks for it. A pie has no x axis even if its overview asks.
  test.each<[string, GivenOptions, AxisType, boolean]>([
    ['y2 without series', { ...lines, y2Axis: { title: 'T' } }, 'y2', false],
    ['y2 with a series', withY2, 'y2', true],
    [
      'y2 that the overview asks for',
      { ...lines, overview: { content: { y2Axis: { rendered: 'on' } } } },
      'y2',
      true,
    ],
    ['x with only a title', { ...lines, xAxis: { title: 'T', tickLabel: { rendered: 'off' } } }, 'x', true],
    ['x with nothing', { ...lines, xAxis: { tickLabel: { rendered: 'off' } } }, 'x', false],
    ['any of a pie', { type: 'pie', overview: { content: { xAxis: { rendered: 'on' } } } }, 'x', false],
  ])('%s', (_, options, axis, isRendered) => {
    expect(Rules.isAxisRendered(makeChart(options), axis)).toBe(isRendered);
  });

  it('depends on the kind of chart where the page says nothing', () => {
    const read = (options: GivenOptions) => {
      const chart = makeChart(options);
      return (['x', 'y'] as const).map((axis) => [
        Rules.isAxisLineRendered(chart, axis),
        Rules.isMajorTickRendered(chart, axis),
        Rules.isMinorTickRendered(chart, axis),
      ]);
    };
    // The rows are x and y; the columns are the axis line, the major ticks and the minor ticks.
    expect(read(bars)).toEqual([
      [true, false, false],
      [false, true, false],
    ]);
    expect(read({ ...bars, polar: 'on' })).toEqual([
      [true, true, false],
      [true, true, false],
    ]);
    expect(read({ ...bars, yAxis: { scale: 'log' } })[1][2]).toBe(true);
  });

  it('may be all that there is of the chart', () => {
    const off = { rendered: 'off' };
    const chart = makeChart({ ...lines, legend: off, plotArea: off, yAxis: off });
    // The y axis is off here as well. In the next case it is left on, and that alone makes the
    // answer false.
    expect([Rules.isStandaloneXAxis(chart), Rules.isStandalonePlotArea(chart)]).toEqual([true, false]);
    expect(Rules.isStandaloneXAxis(makeChart({ ...lines, legend: off, plotArea: off }))).toBe(false);
    expect(Rules.isStandalonePlotArea(makeChart({ ...lines, legend: off, xAxis: off, yAxis: off }))).toBe(
      true,
    );
  });
});

describe('the part of the x axis in sight', () => {
  // Offsets are measured in groups. Bars and a single point get half a group at the ends, while a
  // line chart that can be scrolled gets none.
  test.each<[string, GivenOptions, number]>([
    ['bars', bars, 0.5],
    ['4 points', makeLines(4), 0.25],
    ['100 points', makeLines(100), 0.45],
    ['4 points, upwards', makeLines(4, { orientation: 'horizontal' }), 0.1],
    ['a single point', makeLines(1), 0.5],
    ['points that can be scrolled', makeLines(4, { zoomAndScroll: 'live' }), 0],
  ])('reaches beyond the groups of %s', (_, options, offset) => {
    expect(Rules.getAxisOffset(makeChart(options))).toBeCloseTo(offset);
  });

  // With the flag, a missing end is filled in from the whole axis. Groups b and c have the indexes
  // 1 and 2, so their outer edges are 0.5 and 2.5. A value wins over a group for the same end: 1
  // is used, not the edge of d. A view outside the data, or one that ends before it starts, falls
  // back to the whole axis.
  test.each<[string, object, boolean, [number | null, number | null]]>([
    ['nothing said', {}, false, [null, null]],
    ['nothing said, but all meant', {}, true, [-0.5, 4.5]],
    ['groups', { viewportStartGroup: 'b', viewportEndGroup: 'c' }, false, [0.5, 2.5]],
    ['a group that has gone', { viewportStartGroup: 'b', viewportEndGroup: 'z' }, true, [0.5, 4.5]],
    ['values', { viewportMin: 1, viewportStartGroup: 'd' }, true, [1, 4.5]],
    ['values that new data has no groups for', { viewportMin: 20, viewportMax: 30 }, true, [-0.5, 4.5]],
    ['an end before the start', { viewportStartGroup: 'd', viewportEndGroup: 'b' }, true, [-0.5, 4.5]],
  ])('is known with %s', (_, xAxis, isGlobalMeant, [min, max]) => {
    expect(Rules.getXAxisViewportMinMax(makeChart({ ...bars, xAxis }), isGlobalMeant)).toEqual({ min, max });
  });

  it('can be a single point, which needs room around it', () => {
    const xAxis = { viewportStartGroup: 'g1', viewportEndGroup: 'g1' };
    const chart = makeChart(makeLines(4, { zoomAndScroll: 'live', xAxis }));
    // A scrollable line chart adds no offset, so g1 alone would reach from 1 to 1, a range without
    // length. Half a group on both sides makes it 0.5 to 1.5.
    expect(Rules.getXAxisViewportMinMax(chart)).toEqual({ min: 0.5, max: 1.5 });
  });

  it('says which groups are drawn, also where each item has its own time', () => {
    const xAxis = { viewportMin: 0.6, viewportMax: 3.2 };
    expect(Rules.getViewportMinMaxGroupIdx(makeChart({ ...bars, xAxis }), 0)).toEqual({ min: 1, max: 3 });
    const read = (times: number[]) => {
      const series = [{ items: times.map((x) => ({ x, y: 1 })) }];
      const timed = {
        type: 'line',
        timeAxisType: 'mixedFrequency',
        xAxis: { viewportMin: 15, viewportMax: 45 },
      };
      return Rules.getViewportMinMaxGroupIdx(makeChart({ ...timed, series }), 0);
    };
    expect(read([10, 20, 30, 40, 50])).toEqual({ min: 1, max: 3 });
    // Just 20 and 30 lie between 15 and 45, at the indexes 1 and 2, but with unsorted times the
    // result is one item wider on both sides.
    expect(read([50, 20, 30, 10, 60])).toEqual({ min: 0, max: 3 });
  });

  it('makes the gaps between its bars narrower the more there are', () => {
    const four = { ...bars, xAxis: { viewportMin: -0.5, viewportMax: 3.5 } };
    expect(getBarGapRatio(makeChart(four))).toBeCloseTo(0.435);
  });

  it('can be the first or last groups that there is room for', () => {
    const options = { ...makeLines(500), zoomAndScroll: 'live', initialZooming: 'last' };
    // The chart is drawn because the number of groups that fit depends on its width. Fewer than 30
    // of the 500 may remain in view.
    const chart = drawChart(options, 400, 300);
    const { min, max } = Rules.getViewportMinMaxGroupIdx(chart, 0);
    expect(max).toBe(499);
    expect(min).toBeGreaterThan(470);
  });
});

describe('the values on an axis', () => {
  const read = (options: GivenOptions, axis: AxisType = 'y') => {
    const { min, max } = Rules.getMinMaxVal(makeChart(options), axis);
    return [min, max];
  };

  it('are those of its own series, also of hidden ones unless the rest is to fill the chart', () => {
    expect([read(withY2), read(withY2, 'y2')]).toEqual([
      [1, 5],
      [9, 9],
    ]);
    const series = [
      { name: 'A', items: [1] },
      { name: 'B', items: [50] },
    ];
    const hidden = { ...lines, series, hiddenCategories: ['B'] };
    expect(read(hidden)).toEqual([1, 50]);
    expect(read({ ...hidden, hideAndShowBehavior: 'withRescale' })).toEqual([1, 1]);
    const [main, other] = withY2.series;
    const alone = { ...withY2, series: [main, { ...other, id: 'other' }], hiddenCategories: ['other'] };
    // The sole series of y2 is hidden, yet its values are used rather than none, so the axis keeps
    // a range.
    expect(read({ ...alone, hideAndShowBehavior: 'withRescale' }, 'y2')).toEqual([9, 9]);
    expect(read({ ...lines, series: [] })).toEqual([null, null]);
  });

  it('reach as far as a whole stack, whichever part of it is hidden', () => {
    // The three values add up to 7, and to -7 in the last group, which a view up to 3 still
    // includes. Hiding the series of 2 with rescaling leaves 7 - 2 = 5.
    const series = [1, 2, 4].map((value) => ({ name: `${value}`, items: [value, value, value, -value] }));
    const xAxis = { viewportMin: 0.5, viewportMax: 3 };
    for (const options of [bars, { ...lines, xAxis }]) {
      for (const hidden of ['1', '2', '4']) {
        const stack = { ...options, stack: 'on', series, hiddenCategories: [hidden] };
        expect(read(stack)).toEqual([-7, 7]);
        expect(read({ ...stack, hideAndShowBehavior: 'withRescale' })).toEqual([
          Number(hidden) - 7,
          7 - Number(hidden),
        ]);
      }
    }
  });

  it('are all that stacks, ranges and boxes reach over', () => {
    const series = [{ items: [5, -2] }, { items: [6, -3] }];
    // Positive and negative values stack apart: 5 + 6 = 11 and -2 - 3 = -5.
    expect(read({ ...bars, stack: 'on', series })).toEqual([-5, 11]);
    expect(read({ ...bars, series: [{ items: [{ low: 3, high: 8 }] }] })).toEqual([3, 8]);
    const box = { low: 2, q1: 3, q2: 4, q3: 5, high: 6, items: [{ value: 20 }] };
    // The box's own item of 20 lies beyond its high of 6 and sets the maximum.
    expect(read({ ...bars, type: 'boxPlot', series: [{ items: [box] }] })).toEqual([2, 20]);
    // Without low and high, the range comes from q1 and q3, and a q2 given as text doesn't disturb
    // it.
    const bareBox = { q1: 100, q2: '110', q3: 120 };
    expect(read({ ...bars, type: 'boxPlot', series: [{ items: [bareBox] }] })).toEqual([100, 120]);
  });

  it('are those in sight, with what lines have at the edges', () => {
    // The page may have kept it from a chart of times.
    expect(read({ ...bars, xAxis: { viewportMin: 2.5, viewportMax: Date.now() } })).toEqual([4, 5]);
    const xAxis = { viewportMin: 0.5, viewportMax: 2.5 };
    const series = [{ items: [0, 10, 12, 30, 99] }];
    // The edges of the view lie halfway between items, where the lines pass (0 + 10) / 2 = 5 and
    // (12 + 30) / 2 = 21. The item of 30 itself is outside.
    expect(read({ ...lines, series, xAxis })).toEqual([5, 21]);
    // Bars have no values between groups, so just the items at 1 and 2 count.
    expect(read({ ...bars, series, xAxis })).toEqual([10, 12]);
  });
});

it('an axis is hit a little beside its ends', () => {
  const { xAxis } = drawChart(bars, 400, 300);
  const bounds = xAxis!.__getBounds()!;
  const hits = (x: number, y: number) => Rules.axisContainsPoint(xAxis, xAxis!.localToStage(new Point(x, y)));
  // Points are chosen in the axis's own coordinates and converted to those of the stage. 8 pixels
  // before the start still hit, while below the axis 3 pixels hit and 8 miss, so the tolerance is
  // larger along the axis than across it.
  expect([hits(-8, 5), hits(5, bounds.h + 8), hits(5, bounds.h + 3)]).toEqual([true, false, true]);
  expect(Rules.axisContainsPoint(null, new Point(0, 0))).toBe(false);
});
