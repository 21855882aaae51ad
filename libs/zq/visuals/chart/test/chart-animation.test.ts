/*
 * Plays animations without waiting and compares what is drawn before and after. The plot area of a
 * chart is kept as text; making or initializing an animation puts the shapes into their first
 * state, and finish jumps to the last one, which must give the same text again. For a change of
 * data two charts are drawn, and the old shapes either lend their places to the new ones or go
 * into a container for what leaves.
 */
import { describe, expect, it, test } from 'vitest';
import { Container, type Playable, SimpleMarker } from 'zqs/zqlumo-toolkit';
import * as DataChange from '../animation/data-change-animation';
import * as Display from '../animation/display-animation';
import { LumoChartDataChange } from '../animation/old-chart';
import type { Chart } from '../chart';
import type { LumoChartBar } from '../shapes/bar';
import type { LumoChartLineArea } from '../shapes/line-area';
import { drawChart } from './draw-chart';
import { type GivenOptions, makeChart } from './make-chart';
import '../zqchart-toolkit';

const GROUPS = ['A', 'B', 'C'];
const bars = {
  type: 'bar',
  groups: GROUPS,
  series: [
    { id: 'a', items: [1, 2, 3] },
    { id: 'b', items: [3, 2, 1] },
  ],
};

const dots = [{ id: 'a', items: [1, 2].map((x) => ({ x, y: x, z: x })) }];

const draw = (options: GivenOptions) => drawChart({ ...bars, ...options }, 400, 300);
const getShapes = (chart: Chart) => chart.getChartObjPeers().map((peer) => peer.getDisplayables()[0]);

/** All that is drawn of a chart, without the names of definitions and the ways to write a colour. */
function getPicture(chart: Chart): string {
  // Some markers are made only for those who ask.
  chart.getObjects();
  const { outerHTML } = chart.getPlotArea()!.getElem();
  // For example, rgb(0, 0, 255) and rgba(0,0,255,1) both become 0 0 255, while a colour with
  // another alpha stays as written and still counts as a difference.
  return outerHTML
    .replaceAll(/[\w-]*_lumo\d+/g, '')
    .replaceAll(/rgba?\((\d+), ?(\d+), ?(\d+)(,1)?\)/g, '$1 $2 $3');
}

/**
 * With stop(true) the end is reached at once. Some tests have initialized the animation before, so
 * a second initialize must not take the first state for the last one.
 */
function finish(playable: Playable | null): void {
  playable!.initialize();
  playable!.play(true);
  playable!.stop(true);
}

describe('a chart that appears', () => {
  it('does not say any more that there is no data', () => {
    const chart = draw({ series: [], emptyText: 'No data' });
    expect(chart.getElem().textContent).toContain('No data');
    chart.render({ ...bars, animationOnDisplay: 'alphaFade' } as never, 400, 300);
    // The animation is still there at this point, so the text has to go when the chart is
    // rendered, not when the animation ends.
    expect(chart.Animation).not.toBeNull();
    expect(chart.getElem().textContent).not.toContain('No data');
  });

  it.each([
    ['bar', {}],
    ['line', { styleDefaults: { markerDisplayed: 'on' } }],
    ['area', { stack: 'on' }],
    ['lineWithArea', {}],
    ['bar', { polar: 'on' }],
    ['scatter', { series: dots }],
    ['pie', {}],
    ['pie', { styleDefaults: { threeDEffect: 'on' } }],
    ['funnel', {}],
    ['pyramid', { styleDefaults: { threeDEffect: 'on' } }],
  ])('of type %s begins otherwise and ends as it was drawn: %o', (type, options) => {
    const chart = draw({ type, ...options });
    const picture = getPicture(chart);
    const animation = Display.createAnim(chart, 'auto', 0.5);
    animation!.initialize();
    expect(getPicture(chart)).not.toBe(picture);
    finish(animation);
    expect(getPicture(chart)).toBe(picture);
  });

  it('writes its labels when there is something to label', () => {
    const chart = draw({ styleDefaults: { dataLabelPosition: 'outsideBarEdge' } });
    const getAlphas = () => new Set(chart.getDataLabels().map((label) => label.getAlpha()));
    const animation = Display.createAnim(chart, 'auto', 0.5);
    animation!.initialize();
    expect(getAlphas()).toEqual(new Set([0]));
    finish(animation);
    expect(getAlphas()).toEqual(new Set([1]));
  });

  it('without series has nothing to play', () => {
    expect(Display.createAnim(makeChart({ ...bars, series: [] }), 'auto', 1)).toBeNull();
    expect(Display.createAnim(makeChart({ type: 'pie', series: [] }), 'auto', 1)).toBeNull();
  });

  // The level is not a plain average: for 10, 20 and 60 it is 20 and not 30, so one far point does
  // not lift the line. Two values give their middle.
  test.each([
    [[10, 20, 60], 20],
    [[10, 30], 20],
  ])('begins lines through %j at their mean height', (values, level) => {
    expect(Display._getMeanPoints(values.flatMap((y, x) => [x, y, y, x]))).toBe(level);
  });
});

describe('a change of data', () => {
  // The order matters: the old chart is recorded before the new one is drawn, and the picture is
  // taken before createAnim moves the new shapes to where the old ones were. What a test then
  // reads from the new shapes is their first state.
  function change(from: GivenOptions, to: GivenOptions) {
    const chart = draw(from);
    const oldChart = new LumoChartDataChange(chart);
    const oldShapes = getShapes(chart);
    const newChart = draw(to);
    const picture = getPicture(newChart);
    const deleted = new Container(newChart.getCtx());
    // Puts the container where the plot area is, so that old shapes moved into it keep their
    // places.
    const { x, y } = newChart.__getPlotAreaSpace()!;
    deleted.setTranslate(x, y);
    const animation = DataChange.createAnim(oldChart, newChart, 'auto', 0.5, deleted);
    return { newChart, oldShapes, newShapes: getShapes(newChart), picture, deleted, animation };
  }

  it('moves what stays, and lets the rest come and go', () => {
    const series = [
      { id: 'b', items: [1, 1, 1] },
      { id: 'c', items: [2, 2, 2] },
    ];
    const { newChart, oldShapes, newShapes, picture, deleted, animation } = change({}, { series });
    const getParams = (shape: unknown) => (shape as LumoChartBar).getAnimParams();
    // The bars of "b" stood behind those of "a", and now come first.
    expect(getParams(newShapes[0])).toEqual(getParams(oldShapes[3]));
    // The bars of "b" were there before and stay visible, while those of "c" start at alpha 0. Of
    // the old bars, those of "a" alone go into the container.
    expect(newShapes.map((shape) => shape.getAlpha())).toEqual([1, 1, 1, 0, 0, 0]);
    expect(oldShapes.map((shape) => shape.getParent() === deleted)).toEqual([
      true,
      true,
      true,
      false,
      false,
      false,
    ]);
    finish(animation);
    expect(getPicture(newChart)).toBe(picture);
  });

  it('knows readings by their times, when the oldest has gone', () => {
    const makeReadings = (...hours: number[]) => ({
      timeAxisType: 'mixedFrequency',
      groups: null,
      series: [{ id: 'a', items: hours.map((hour) => ({ x: hour * 3_600_000, value: hour })) }],
    });
    const { oldShapes, newShapes } = change(makeReadings(1, 2, 3), makeReadings(2, 3, 4));
    const getParams = (shape: unknown) => (shape as LumoChartBar).getAnimParams();
    // By index the first new bar would start from the one at hour 1. By time, hours 2 and 3 start
    // from the second and third old bars.
    expect(newShapes.slice(0, 2).map(getParams)).toEqual(oldShapes.slice(1).map(getParams));
  });

  it('draws a new point of a line out of its neighbour', () => {
    const line = { type: 'line', series: [{ id: 'a', items: [1, 2, 3] }] };
    const { newShapes, newChart, picture, animation } = change(line, {
      ...line,
      groups: [...GROUPS, 'D'],
      series: [{ id: 'a', items: [1, 2, 3, 3] }],
    });
    const [shape] = newShapes as LumoChartLineArea[];
    const places = shape.getCoords().map(({ x, y1 }) => [x, y1]);
    // Before the animation plays, the fourth point lies on the third, so the line grows from its
    // end.
    expect(places[3]).toEqual(places[2]);
    finish(animation);
    expect(getPicture(newChart)).toBe(picture);
  });

  it.each(['pie', 'bar', 'line', 'funnel'])('lets the same categories stand out afterwards: %s', (type) => {
    const options = { type, highlightedCategories: ['a'], animationOnDataChange: 'auto' };
    const series = ['a', 'b', 'c'].map((id, i) => ({ id, items: [i + 1, 2, 3] }));
    const expected = draw({ ...options, series });
    const chart = draw(options);
    chart.render({ ...bars, ...options, series } as never);
    expect(chart.Animation).not.toBeNull();
    chart.Animation!.stop(true);
    // Makes sure that the dimming is in the expected picture, as two charts without it would also
    // be equal.
    expect(getPicture(expected)).toContain('opacity="0.25"');
    expect(getPicture(chart)).toBe(getPicture(expected));
  });

  it('turns one pie into another', () => {
    const pie = { type: 'pie' };
    const { newChart, picture, animation } = change(pie, {
      ...pie,
      series: [
        { id: 'b', items: [5] },
        { id: 'c', items: [1] },
      ],
    });
    // While the change is under way the pie also holds the slice of "a", which is leaving. The
    // same array must have two slices at the end, so it has to be changed in place and not
    // replaced.
    const slices = newChart.pieChart!.__getSlices();
    expect(slices.map((slice) => slice.getId().series)).toEqual(['a', 'b', 'c']);
    finish(animation);
    expect(slices).toHaveLength(2);
    expect(getPicture(newChart)).toBe(picture);
  });

  it('of a pie leaves the keyboard where it is, and the pie before to nobody', () => {
    const options = { type: 'pie', animationOnDataChange: 'auto' };
    const chart = draw(options);
    const [, slice] = chart.pieChart!.__getSlices();
    const host = chart.getCtx().getContainer();
    host.tabIndex = 0;
    host.focus();
    chart.EventManager!.setFocus(slice);
    slice.showKeyboardFocusEffect();
    chart.render({ ...bars, ...options } as never);
    // After a render the pie names itself as the pie before, so the replaced one is not kept
    // through it.
    expect(chart.pieChart!.getPieBefore()).toBe(chart.pieChart);
    chart.render({ ...bars, ...options, series: [{ id: 'a', items: [9] }, bars.series[1]] } as never);
    // The focus ring is a rect directly below the element of the pie. There is none while the
    // slices move, and one again when they have stopped.
    const countRings = () => chart.pieChart!.getElem().querySelectorAll(':scope > rect').length;
    expect([chart.Animation !== null, countRings()]).toEqual([true, 0]);
    chart.Animation!.stop(true);
    expect(countRings()).toBe(1);
  });

  it.each([
    ['nothing that is drawn', {}, {}, false],
    ['a kind of shape', {}, { type: 'line' }, true],
    ['the coordinates', {}, { polar: 'on' }, false],
    ['from scatter to bubbles', { type: 'scatter', series: dots }, { type: 'bubble', series: dots }, true],
    ['from a funnel to a pyramid', { type: 'funnel' }, { type: 'pyramid' }, false],
    ['an empty pie', { type: 'pie', series: [] }, { type: 'pie' }, false],
  ])('of %s is animated if there is a way', (name, from, to, isAnimated) => {
    const { animation } = change(from, to);
    // This row must have an animation, since finish fails on null. Its last column is not read.
    if (name.startsWith('nothing')) return finish(animation);
    expect(animation !== null).toBe(isAnimated);
    if (animation) finish(animation);
  });

  it('shows labels at its end', () => {
    const { newChart, animation } = change(
      {},
      { series: [{ id: 'a', items: [3] }], styleDefaults: { dataLabelPosition: 'center' } },
    );
    const [label] = newChart.getDataLabels();
    // The label is hidden as soon as the animation is made, although nothing has initialized it
    // yet.
    expect(label.getAlpha()).toBe(0);
    finish(animation);
    expect(label.getAlpha()).toBe(1);
  });
});

test('unseen markers of lines have no animation', () => {
  const chart = draw({ type: 'line' });
  Display.createAnim(chart, 'auto', 1)!.initialize();
  const markers = getShapes(chart).filter((shape) => shape instanceof SimpleMarker);
  // Two series of three points have six markers. They keep alpha 1 after initialize, where a
  // marker that fades in would be at 0.
  expect(markers.map((marker) => marker.getAlpha())).toEqual([1, 1, 1, 1, 1, 1]);
});
