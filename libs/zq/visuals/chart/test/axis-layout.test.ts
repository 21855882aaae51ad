/*
 * Draws charts at fixed pixel sizes and checks where their axes end up relative to the plot area
 * and to each other. Tests pass options to drawChart, then compare __getPlotAreaSpace with the
 * positions that the chart's axes report. One test changes the options of a drawn chart and lays
 * it out again, so its steps depend on their order. The split and overflow helpers are also called
 * directly with plain rectangles.
 */
import { describe, expect, it, test } from 'vitest';
import { Dimension, Rectangle } from 'zqs/zqlumo-toolkit';
import * as Layout from '../axes/axis-layout';
import type { AxisRecord } from '../axes/axis-placement';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import { rerenderAxisAndPlotArea } from '../layout/renderer';
import { drawChart } from './draw-chart';
import type { GivenOptions } from './make-chart';

/**
 * JavaScript counts months from 0, so this is 2 March, 06:00 local time. It is the earliest x in
 * the sensor data: the second series starts 9 minutes later.
 */
const START = new Date(2026, 2, 2, 6).getTime();
const MINUTE = 60_000;

/** What a machine's sensors measure, as the app shows it. */
const sensors = {
  type: 'line',
  timeAxisType: 'mixedFrequency',
  legend: { rendered: 'on', position: 'top' },
  series: [
    {
      id: 't',
      items: [61, 74, 58, 79].map((y, i) => ({ x: new Date(START + i * 90 * MINUTE).toISOString(), y })),
    },
    {
      id: 'p',
      assignedToY2: 'on',
      items: [
        { x: START + 9 * MINUTE, y: 34 },
        { x: START + 200 * MINUTE, y: 71 },
      ],
    },
  ],
  yAxis: {
    title: 'Sensor value',
    baselineScaling: 'min',
    majorTick: { rendered: 'on', lineStyle: 'dotted' },
  },
  y2Axis: { title: 'Behind plan', baselineScaling: 'min', min: 0, max: 100, majorTick: { rendered: 'on' } },
} satisfies GivenOptions;

const getBox = (axis: LumoChartAxis | null) =>
  new Rectangle(axis!.getTranslateX(), axis!.getTranslateY(), axis!.getWidth(), axis!.getHeight());

/**
 * The length check comes first because two empty lists would also be equal. Pixel positions are
 * compared rather than values, as the two axes have different scales.
 */
function expectSharedGrid({ yAxis, y2Axis }: Chart): void {
  expect(yAxis!.getMajorTickCoords().length).toBeGreaterThan(2);
  expect(y2Axis!.getMajorTickCoords()).toEqual(yAxis!.getMajorTickCoords());
}

describe('the axes of a sensor chart', () => {
  it('stand around the plot area', () => {
    const chart = drawChart(sensors, 600, 400);
    const plotArea = chart.__getPlotAreaSpace()!;
    const [x, y, y2] = [chart.xAxis, chart.yAxis, chart.y2Axis].map(getBox);
    expect(y.x + y.w).toBeLessThan(plotArea.x);
    expect(y2.x).toBeGreaterThan(plotArea.x + plotArea.w);
    expect(x.y).toBeGreaterThan(plotArea.y + plotArea.h);
    for (const box of [y, y2])
      expect([box.y, box.h]).toEqual([plotArea.y, plotArea.h].map((each) => expect.closeTo(each, 0)));
    expect([chart.xAxis!.getMinCoord(), chart.xAxis!.getMaxCoord()]).toEqual([
      0,
      expect.closeTo(plotArea.w, 0),
    ]);
    expect(chart.xAxis!.getCoordAt(START)).toBe(0);
  });

  it('share their gridlines, also once a series is hidden and the chart is zoomed', () => {
    const chart = drawChart(
      { ...sensors, hideAndShowBehavior: 'withRescale', zoomAndScroll: 'live' },
      600,
      400,
    );
    expectSharedGrid(chart);
    const range = [chart.yAxis!.getLinearGlobalMin(), chart.yAxis!.getLinearGlobalMax()];
    // The options are changed in place after the first drawing. The new view ends 100 minutes
    // after START, so the first series' points at 180 and 270 minutes, with its highest value 79,
    // are out of sight and the value axis has a reason to change.
    Object.assign(chart.Options.xAxis, { viewportMin: START, viewportMax: START + 100 * MINUTE });
    rerenderAxisAndPlotArea(chart, chart._container!);
    expectSharedGrid(chart);
    expect(chart.xAxis!.isFullViewport()).toBe(false);
    // The value axis follows what is in sight, and isn't fixed by the last layout.
    expect([chart.yAxis!.getLinearGlobalMin(), chart.yAxis!.getLinearGlobalMax()]).not.toEqual(range);
    // Another height moves the gridlines, so both axes have to agree anew, while the second keeps
    // the maximum of 100 from its options.
    chart.render(null, 600, 300);
    expectSharedGrid(chart);
    expect(chart.y2Axis!.getLinearGlobalMax()).toBe(100);
  });

  it('tell the options how far they reach', () => {
    const { yAxis, Options } = drawChart(sensors, 600, 400);
    // The sensor options give yAxis no min or max, so what is read here was written back while
    // drawing.
    expect([Options.yAxis.min, Options.yAxis.max]).toEqual([
      yAxis!.getLinearGlobalMin(),
      yAxis!.getLinearGlobalMax(),
    ]);
  });
});

describe('the axes', () => {
  const groups = ['a', 'b', 'c'];
  const bars = { type: 'bar', groups, series: [{ items: [3, 4, 5] }] };
  const twoAxes = { ...bars, series: [{ items: [3, 4, 5] }, { assignedToY2: 'on', items: [1, 2, 3] }] };
  const onlyY2 = { ...bars, series: [{ assignedToY2: 'on', items: [1] }] };

  // The flags stand for x, y and y2 in that order. The polar case has a series assigned to y2 and
  // still gets no second axis.
  test.each<[string, GivenOptions, boolean[]]>([
    ['of bars', bars, [true, true, false]],
    ['of series that all belong to the second', onlyY2, [true, false, true]],
    ['of a polar chart', { ...twoAxes, polar: 'on' }, [true, true, false]],
    ['of a pie', { type: 'pie', series: [{ items: [1] }] }, [false, false, false]],
  ])('%s are those that it needs', (_, options, expected) => {
    const { xAxis, yAxis, y2Axis } = drawChart(options, 400, 300);
    expect([xAxis, yAxis, y2Axis].map(Boolean)).toEqual(expected);
  });

  it('beside each other have a part of the plot area each', () => {
    const chart = drawChart({ ...twoAxes, splitDualY: 'on', splitterPosition: 0.6 }, 400, 300);
    const { h } = chart.__getPlotAreaSpace()!;
    const { yAxis, y2Axis } = chart;
    expect(yAxis!.getMinCoord()).toBe(0);
    expect(yAxis!.getMaxCoord()).toBeLessThan(0.6 * h);
    expect([y2Axis!.getMinCoord(), y2Axis!.getMaxCoord()]).toEqual([
      expect.closeTo(0.6 * h, 0),
      expect.closeTo(h, 0),
    ]);
    // A share of 0.4 of the height 50 is 20, and at the far end it starts at 50 - 20 = 30. The
    // offset 9 of the given rectangle is not carried over.
    expect(Layout._getSplitAvailSpace(new Rectangle(9, 9, 100, 50), 0.4, false, true)).toEqual(
      new Rectangle(0, 30, 100, 20),
    );
  });

  it('across a horizontal chart begin and end together', () => {
    const series = [{ items: [3, 4, 5] }, { assignedToY2: 'on', items: [1e6, 2e6, 3e6] }];
    const chart = drawChart({ ...twoAxes, series, orientation: 'horizontal' }, 400, 300);
    const { w } = chart.__getPlotAreaSpace()!;
    for (const axis of [chart.yAxis, chart.y2Axis])
      expect([axis!.getCoordAt(0), axis!.getMaxCoord()]).toEqual([0, expect.closeTo(w, 0)]);
    expectSharedGrid(chart);
  });

  it('leave room for labels beyond the ends of bars', () => {
    const plain = drawChart(bars, 400, 300).yAxis!;
    const labelled = drawChart({ ...bars, styleDefaults: { dataLabelPosition: 'outsideBarEdge' } }, 400, 300)
      .yAxis!;
    // Coordinates grow downwards, so a larger one for the same value 5 means that more than 10
    // pixels were gained above the bar.
    expect(labelled.getCoordAt(5)).toBeGreaterThan(plain.getCoordAt(5)! + 10);
  });

  it.each(['off', 'live'])(
    'are as long as their values where one step must do, with zoom %s',
    (zoomAndScroll) => {
      const series = [{ items: [1, 5] }, { assignedToY2: 'on', items: [-5, 5] }];
      const chart = drawChart({ ...bars, series, zoomAndScroll, yAxis: { baselineScaling: 'min' } }, 400, 80);
      const [low, high] = [-5, 5].map((value) => chart.y2Axis!.getCoordAt(value)!);
      // The lower value has the larger coordinate. The check fails if a single step reaches so far
      // beyond the values that they fill half the height or less.
      expect(low - high).toBeGreaterThan(chart.__getPlotAreaSpace()!.h / 2);
    },
  );

  it('have no place below 0 pixels on a chart without any room', () => {
    const chart = drawChart(twoAxes, 30, 20);
    expect(chart.__getPlotAreaSpace()!.w).toBeGreaterThanOrEqual(0);
  });
});

it('labels that need room beyond an axis narrow the plot area and move the axes beside it', () => {
  const moved: number[] = [];
  // Moves are recorded in the order of the calls instead of being applied, so getTranslateX stays
  // at 100.
  const makeRecord = (position: string) => {
    const axis = {
      getLeftOverflow: () => 12,
      getRightOverflow: () => 5,
      getTranslateX: () => 100,
      setTranslateX: (x: number) => moved.push(x),
    };
    return { axis, options: { position }, dim: new Dimension() } as unknown as AxisRecord;
  };
  const space = new Rectangle(0, 0, 300, 200);
  Layout._setOverflow(space, makeRecord('bottom'), makeRecord('left'), makeRecord('right'));
  // The plot area starts 12 further right and loses 12 + 5 of its width: 300 - 17 = 283. The left
  // axis moves inwards from 100 to 112, the right one from 100 to 95.
  expect([space.x, space.w, moved]).toEqual([12, 283, [112, 95]]);
});
