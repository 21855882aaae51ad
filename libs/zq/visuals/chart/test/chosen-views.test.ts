/*
 * Checks which part of the x axis stays in view when a chart whose viewport the user has set is
 * rendered again with other data. Bars are numbered by minute, and the same minutes can be given
 * as group names, as times, or as times without gaps. `choose` draws minutes 0 to 39 and sets the
 * viewport, `update` renders a different range on the same chart, and `getSeen` turns the axis
 * bounds back into minute numbers. The chart carries its view from one update to the next, so the
 * order of the updates matters.
 */
import { describe, expect, it, test } from 'vitest';
import type { Chart } from '../chart';
import '../zqchart-toolkit';
import { drawChart } from './draw-chart';

const MINUTE = 60_000;
/**
 * Passes the minute number to `make`, not the position: `list(12, 3, f)` calls f with 12, 13 and
 * 14. A minute thus keeps its name and value in whichever range it appears.
 */
const list = <V>(first: number, count: number, make: (i: number) => V) =>
  Array.from({ length: count }, (_, i) => make(first + i));
const toTime = (minute: number) => new Date(minute * MINUTE).toISOString();

/** Bars for some minutes, of which the one with the number `first` is the oldest. */
const makeData = {
  // The axis position of a group depends on the range, its name does not: "minute 12" is at index
  // 12 when the data begins at 0, and at index 0 when it begins at 12.
  names: (first: number, count: number) => ({
    groups: list(first, count, (i) => `minute ${i}`),
    series: [{ items: list(first, count, (i) => 1 + (i % 7)) }],
  }),
  times: (first: number, count: number) => ({
    timeAxisType: 'mixedFrequency',
    series: [{ items: list(first, count, (i) => ({ x: toTime(i), value: 1 + (i % 7) })) }],
  }),
  'times without gaps': (first: number, count: number) => ({
    timeAxisType: 'skipGaps',
    groups: list(first, count, toTime),
    series: [{ items: list(first, count, (i) => 1 + (i % 7)) }],
  }),
};
type Kind = keyof typeof makeData;

/**
 * The data is spread last, so `others` can replace the type or the zooming but not the series or
 * groups.
 */
function makeOptions(kind: Kind, first: number, count: number, others: object = {}) {
  return { type: 'bar', zoomAndScroll: 'live', ...others, ...makeData[kind](first, count) };
}

/** Draws other minutes, while the user goes on to see what he has chosen. */
function update(chart: Chart, kind: Kind, first: number, count = 40, others?: object): void {
  // No viewport bounds are passed along, so whatever is in view afterwards comes from what the
  // chart itself has kept.
  chart.render({ ...makeOptions(kind, first, count, others), _chosenAxes: ['xAxis'] } as object);
}

/** The first and the last minute in view. */
function getSeen(chart: Chart, kind: Kind, first: number): [number, number] {
  // Linear values are milliseconds for `times` but group indexes otherwise, hence the added
  // `first`. Bars reach half a unit to both sides: with `first` 12, bounds of -0.5 and 9.5 give
  // the minutes 12 and 21.
  const toMinute = (value: number) => (kind === 'times' ? value / MINUTE : value + first);
  const axis = chart.xAxis!;
  return [toMinute(axis.getLinearViewportMin()) + 0.5, toMinute(axis.getLinearViewportMax()) - 0.5];
}

/** Draws the minutes 0 to 39, and lets the user choose some of them. */
function choose(kind: Kind, [start, end]: [number, number], others?: object): Chart {
  const chart = drawChart(makeOptions(kind, 0, 40, others), 600, 300);
  // Widens the range by half a bar at both ends so that whole bars are in view: 10 to 19 becomes
  // 9.5 to 19.5, or 570,000 to 1,170,000 milliseconds for `times`.
  const [xMin, xMax] = [start - 0.5, end + 0.5].map((minute) =>
    chart.xAxis!.linearToActual(kind === 'times' ? minute * MINUTE : minute),
  );
  chart._setViewport({ xMin, xMax }, true);
  return chart;
}

// Running over the keys means that a further entry in `makeData` is tested here without more
// changes.
describe.each(Object.keys(makeData) as Kind[])('among %s, what the user has chosen', (kind) => {
  const isClose = (minutes: number[]) => minutes.map((minute) => expect.closeTo(minute, 6));

  // The keys are the first minutes of successive updates to one chart, and integer keys are
  // iterated in ascending order. With data from 12 to 51, minutes 10 and 11 are gone, so the
  // ten-minute window moves to 12 to 21. A window that ended at the newest bar keeps to the end:
  // 30 to 39 becomes 42 to 51.
  test.each([
    [
      'stays, then gives way to the oldest',
      [10, 19],
      { 1: [10, 19], 12: [12, 21], 25: [25, 34], 60: [60, 69] },
    ],
    ['goes on with the newest', [30, 39], { 1: [31, 40], 12: [42, 51], 60: [90, 99] }],
    ['stays all there is', [0, 39], { 1: [1, 40], 12: [12, 51], 60: [60, 99] }],
  ] as [string, [number, number], Record<number, number[]>][])('%s', (_, chosen, seenByFirst) => {
    const chart = choose(kind, chosen);
    for (const [first, seen] of Object.entries(seenByFirst)) {
      update(chart, kind, Number(first));
      expect(getSeen(chart, kind, Number(first))).toEqual(isClose(seen));
    }
  });

  it.each([10, 30])('comes back after a moment with less data: from %d on', (start) => {
    const chart = choose(kind, [start, start + 9]);
    update(chart, kind, 0, 5);
    // Four bars, 17 to 20, cannot fill a window of ten. What is shown during these short updates
    // must not overwrite the choice, which has to return with the full data.
    update(chart, kind, 17, 4);
    update(chart, kind, 0);
    expect(getSeen(chart, kind, 0)).toEqual(isClose([start, start + 9]));
  });
});

it('stays the same times when the page shows the gaps between them, or leaves them out again', () => {
  const chart = choose('times without gaps', [10, 19]);
  for (const [first, timeAxisType] of [
    [0, 'regular'],
    [1, 'skipGaps'],
    [2, 'regular'],
  ] as const) {
    const options = { ...makeOptions('times without gaps', first, 40), timeAxisType };
    chart.render({ ...options, _chosenAxes: ['xAxis'] } as object);
    // The switch changes the axis scale between milliseconds and indexes, so the bounds must be
    // read by the kind now drawn, not by the kind the chart began with.
    const kind = timeAxisType === 'regular' ? 'times' : 'times without gaps';
    expect(getSeen(chart, kind, first)).toEqual([expect.closeTo(10, 6), expect.closeTo(19, 6)]);
  }
});

// 1440 minutes are one day, so the new bars run from 1440 to 1479, or from -1440 to -1401, far
// from the chosen ones.
it.each([
  ['times', [10, 19], 1440],
  ['times', [30, 39], -1440],
  ['times without gaps', [10, 19], 1440],
] as [Kind, [number, number], number][])(
  'gives way to all of another day, and comes back with its own (%s %j, then %d)',
  (kind, chosen, first) => {
    const chart = choose(kind, chosen);
    update(chart, kind, first);
    expect(chart.xAxis!.isFullViewport()).toBe(true);
    update(chart, kind, 0);
    expect(getSeen(chart, kind, 0)).toEqual(chosen.map((minute) => expect.closeTo(minute, 6)));
  },
);

it('gives way to all of later times among which it would show nothing', () => {
  const chart = choose('times', [30, 39]);
  // One bar a year from 2001 to 2009: a window ten minutes wide could fall between two of them and
  // be empty.
  const items = list(1, 9, (year) => ({ x: `200${year}-01-01`, value: 5 }));
  const options = { ...makeOptions('times', 0, 0), series: [{ items }] };
  chart.render({ ...options, _chosenAxes: ['xAxis'] } as object);
  expect(chart.xAxis!.isFullViewport()).toBe(true);
});

it.each([
  ['on', 'names', [10, 19]],
  ['on', 'times', [30, 39]],
  ['off', 'names', [10, 19]],
  ['off', 'times', [30, 39]],
] as [string, Kind, [number, number]][])(
  'stays where somebody holds what scrolls (overview: %s, among %s)',
  (rendered, kind, chosen) => {
    const others = { overview: { rendered } };
    const chart = choose(kind, chosen, others);
    // The element to hold is the sliding window of the overview if there is one, otherwise the
    // scrollbar.
    const held = chart.overview?.getSlidingWindow() ?? chart.xScrollbar!;
    const { left, top, width, height } = held.getElem().getBoundingClientRect();
    // Presses at the middle of the chosen range, as a share of the 40 bars: for 10 to 19 that is
    // 30/80 of the width, or bar edge 15.
    const middle = { clientX: left + (width * (chosen[0] + chosen[1] + 1)) / 80, clientY: top + height / 2 };
    held.getElem().dispatchEvent(new MouseEvent('mousedown', { bubbles: true, ...middle }));
    for (const first of [1, 12]) {
      update(chart, kind, first, 40, others);
      // Reads with 0 and not `first`, so for names the indexes 10 to 19 themselves must stay put
      // during the hold, even though other minutes were passed in.
      expect(getSeen(chart, kind, 0)).toEqual(chosen);
    }
    document.dispatchEvent(new MouseEvent('mouseup', { bubbles: true, ...middle }));
  },
);

it('comes back when the legend shows again what it has hidden', () => {
  const [{ items }] = makeData.times(0, 40).series;
  // Hiding `long` leaves the minutes 0 to 4, none of which lie in the chosen 10 to 20, so the
  // whole axis comes into view.
  const series = [
    { id: 'long', items },
    { id: 'short', items: items.slice(0, 5) },
  ];
  const options = { ...makeOptions('times', 0, 40), hideAndShowBehavior: 'withRescale', series };
  const chart = drawChart(options, 600, 300);
  chart._setViewport({ xMin: 10 * MINUTE, xMax: 20 * MINUTE }, true);
  const click = (type: string) => chart.processEvent({ type, category: 'long' } as never, chart.legend);
  click('categoryHide');
  expect(chart.xAxis!.isFullViewport()).toBe(true);
  // Renders with the category still hidden, to check that the choice also outlasts new options and
  // not just the click.
  chart.render({ ...options, hiddenCategories: ['long'], _chosenAxes: ['xAxis'] } as object);
  click('categoryShow');
  // The viewport was set to 10 and 20 without the half bar that `choose` adds, so `getSeen`
  // reports 10.5 and 19.5.
  expect(getSeen(chart, 'times', 0)).toEqual([10.5, 19.5]);
});

it.each(['first', 'last'])(
  'stays all there is where the chart has begun with the %s groups',
  (initialZooming) => {
    // Choosing 0 to 39 overrides the initial zoom with the full range. The update passes
    // `initialZooming` again, and it must not narrow the view a second time: minutes 1 to 40 stay
    // in sight.
    const chart = choose('names', [0, 39], { initialZooming });
    update(chart, 'names', 1, 40, { initialZooming });
    expect(getSeen(chart, 'names', 1)).toEqual([1, 40]);
  },
);
