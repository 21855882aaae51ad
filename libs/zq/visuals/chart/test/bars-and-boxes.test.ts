/*
 * Checks the geometry and looks of bars, candlesticks, boxes and their rings in two ways. The
 * first tests build one shape from bare coordinates and read its parameters, points and fills
 * while it is selected, hovered or animated. The tests of drawn charts render a whole chart and
 * measure the displayables of its peers and its data labels. Tests of a single shape often change
 * it step by step, so their lines depend on their order. A smaller y is higher up.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { type Context, CSSStyle, type OutputText, SolidFill } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { isDataItemFiltered } from '../model/data';
import { LumoChartBar } from '../shapes/bar';
import { LumoChartBoxAndWhisker } from '../shapes/box-and-whisker';
import { LumoChartCandlestick } from '../shapes/candlestick';
import { LumoChartRangeMarker } from '../shapes/range-marker';
import { LumoChartSelectableRectangularPolygon } from '../shapes/rectangular-polygon';
import { drawChart } from './draw-chart';
import { type GivenOptions, makeChart } from './make-chart';

const options = { type: 'bar', groups: ['A', 'B'], series: [{ items: [1, 2] }, { items: [3, 4] }] };
const make = (given: GivenOptions = {}) => makeChart({ ...options, ...given });

/** The colours of the rings and of what is within them, from the outside in. */
function readColors(shape: LumoChartSelectableRectangularPolygon): string[] {
  // The shape itself is the outermost ring, and its first two children lie within it. A missing
  // child or a fill with zero alpha, such as rgba(0, 0, 0, 0), is left out, so an unselected shape
  // gives one colour.
  const shapes = [shape, shape.getChildAt(0), shape.getChildAt(1)];
  return shapes
    .map((each) => each?.getFill()?.getColor() ?? '')
    .filter((color) => color && !color.includes('0)'));
}

function setTheme(context: Context, behavior: string): void {
  context.getThemeBehavior = () => behavior;
}

describe('rings of a rectangle', () => {
  let chart: Chart;
  const makeRectangle = (behavior: string) => {
    chart = make();
    setTheme(chart.getCtx(), behavior);
    const rectangle = new LumoChartSelectableRectangularPolygon(chart.getCtx(), [20, 30, 0, 30, 0, 0, 20, 0]);
    rectangle.setStyleProperties(new SolidFill('red'), null, 'red', 'white', 'black');
    return rectangle;
  };

  it('go round the corners in any order', () => {
    expect(makeRectangle('brevin').getPoints()).toEqual([0, 0, 20, 0, 20, 30, 0, 30]);
  });

  it.each([
    ['brevin', ['black', 'white', 'red'], ['hover', 'white', 'red']],
    ['tamsel', ['black', 'white', 'red'], ['black', 'white', 'red']],
  ])('show selection and the pointer in the look "%s"', (behavior, selected, both) => {
    const rectangle = makeRectangle(behavior);
    expect(readColors(rectangle)).toEqual(['red']);
    rectangle.setSelected(true);
    expect(readColors(rectangle)).toEqual(selected);
    rectangle.showHoverEffect();
    const [outer, ...inner] = readColors(rectangle);
    // The exact hover colour does not matter here: an outer colour that is none of the three given
    // ones is written as hover. In the look "tamsel" the black ring of the selection stays under
    // the pointer.
    expect([['red', 'white', 'black'].includes(outer) ? outer : 'hover', ...inner]).toEqual(both);
    rectangle.hideHoverEffect();
    rectangle.setSelected(false);
    expect(readColors(rectangle)).toEqual(['red']);
  });
});

describe('a bar', () => {
  // After the chart come the axis at 100, the baseline at 80, the end, and the two sides at 0 and
  // 30. An end of 120 lies below the baseline and makes the bar point down.
  const makeBar = (given: GivenOptions = {}, end = 20) => new LumoChartBar(make(given), 100, 80, end, 0, 30);

  it('fills its gaps while it is selected, and has them back afterwards', () => {
    const bar = makeBar({ stack: 'on' });
    const gapped = bar.getAnimParams();
    // The gaps take one pixel at the baseline, 80 to 79, and one at the far side, 30 to 29. The
    // end at 20 keeps its place.
    expect(gapped).toEqual([79, 20, 0, 29]);
    bar.setSelected(true);
    expect(bar.getAnimParams()).toEqual([80, 20, 0, 30]);
    bar.setSelected(false);
    expect(bar.getAnimParams()).toEqual(gapped);
    // What an animation sets has its gaps already.
    bar.setAnimParams(gapped);
    bar.setSelected(true);
    expect(bar.getAnimParams()).toEqual([80, 20, 0, 30]);
    bar.setSelected(false);
    // It may be selected while it still moves.
    bar.setAnimParams([60, 50, 0, 29]);
    bar.setSelected(true);
    // Numbers set during a selection have their gaps already, so taking the selection away must
    // not subtract the pixels a second time.
    bar.setAnimParams(gapped);
    bar.setSelected(false);
    expect(bar.getAnimParams()).toEqual(gapped);
  });

  it.each([
    [{}, [0, 30, 20, 80]],
    [{ orientation: 'horizontal' }, [30, 0, 80, 20]],
  ])('covers the same rectangle in a chart of the other orientation: %o', (given, flipped) => {
    const bar = makeBar({ ...given, styleDefaults: { dataItemGaps: '0%' } });
    // For the other orientation the sides 0 and 30 become baseline and end, and 20 and 80 become
    // the sides. Gaps of 0% keep the lost pixels out of the numbers.
    expect(bar.getAnimParams(true)).toEqual(flipped);
  });

  it('has its mark beyond its end, or inside a stack', () => {
    // The mark stands 8 pixels past the end, away from the baseline: 20 - 8 = 12 and 120 + 8 =
    // 128. In a stack it is halfway along the gapped bar, (79 + 20) / 2 = 49.5.
    expect(makeBar().getIndicatorPos().y).toBe(12);
    expect(makeBar({}, 120).getIndicatorPos().y).toBe(128);
    expect(makeBar({ stack: 'on' }).getIndicatorPos().y).toBe(49.5);
  });

  it('grows out of the axis and shrinks onto its baseline', () => {
    const bar = makeBar();
    // Read before getInsertAnim, which flattens the bar onto the axis at 100 and hides it even
    // before the animation is initialized.
    const end = bar.getAnimParams();
    const growing = bar.getInsertAnim(1);
    expect([bar.getAnimParams().slice(0, 2), bar.getAlpha()]).toEqual([[100, 100], 0]);
    growing.initialize();
    growing.stop(true);
    expect([bar.getAnimParams(), bar.getAlpha()]).toEqual([end, 1]);
    const shrinking = bar.getDeleteAnim(1);
    shrinking.initialize();
    shrinking.stop(true);
    expect([bar.getAnimParams().slice(0, 2), bar.getAlpha()]).toEqual([[80, 80], 0]);
  });
});

// Each row has the given width, then those of the two bars. An even width puts whole pixels on
// both sides of the centre: 7.3 becomes 8, from 46 to 54 around 50. Below one pixel both bars are
// 1 wide.
it.each([
  [7.3, 8, 4],
  [5, 6, 2],
  [20, 20, 6],
  [1, 2, 2],
  [0.9, 1, 1],
])('a candlestick for %d pixels has even bars around a whole pixel', (width, changeWidth, rangeWidth) => {
  const { _changeShape, _rangeShape } = new LumoChartCandlestick(make().getCtx(), 50.4, width, 10, 30, 0, 40);
  const widths = [_changeShape, _rangeShape!].map((bar) => bar._x2 - bar._x1);
  expect(widths).toEqual([changeWidth, rangeWidth]);
  expect((_changeShape._x1 + _changeShape._x2) / 2).toBe(50);
});

describe('a box', () => {
  const look = { _color: 'red', borderColor: 'blue', borderWidth: 1 };
  const makeBox = (q1: number, q3: number) =>
    new LumoChartBoxAndWhisker(make({ type: 'boxPlot' }), 50, 10, 100, q1, (q1 + q3) / 2, q3, 0, look);
  // Numbers 1 and 5 are the y of the first and the third corner, which lie opposite each other.
  // The sign is dropped because q1 may be above or below q3.
  const getHeight = (points: readonly number[]) => Math.abs(points[5] - points[1]);

  it.each([
    [60, 40],
    [40, 60],
  ])('keeps its rings inside its edges, from %d to %d', (q1, q3) => {
    const box = makeBox(q1, q3);
    expect(getHeight(box._q2Box.getPoints()) + getHeight(box._q3Box.getPoints())).toBe(18);
    box.setSelected(true);
    // Selection adds rings inside the edges of the box, 2 pixels for the outer and 1 for the
    // inner: from 20 to 20 - 4 = 16, and then 16 - 2 = 14 for both halves together. Without it the
    // border alone left 20 - 2 = 18.
    expect(getHeight(box._outerBorderShape!.getPoints())).toBe(20);
    expect(getHeight(box._innerBorderShape!.getPoints())).toBe(16);
    expect(getHeight(box._q2Box.getPoints()) + getHeight(box._q3Box.getPoints())).toBe(14);
    box.setSelected(false);
    expect(getHeight(box._outerBorderShape!.getPoints())).toBe(20);
  });

  it('has nothing within rings that cover it', () => {
    const box = makeBox(50, 52);
    // The rings take 3 pixels from each edge, more than a box of 2 has, so the halves get no
    // points rather than a negative height.
    box.setSelected(true);
    expect([box._q2Box, box._q3Box].map((segment) => segment.getPoints())).toEqual([[], []]);
  });
});

describe('drawn charts', () => {
  afterEach(() => document.body.replaceChildren());

  it('have the values outside a box at its middle', () => {
    const items = [{ low: 1, q1: 2, q2: 3, q3: 4, high: 5, items: [{ value: 9 }] }];
    const chart = drawChart(
      { type: 'boxPlot', orientation: 'horizontal', groups: ['A'], series: [{ items }] },
      400,
      300,
    );
    // The box comes before its outlier among the peers. In a horizontal chart the groups lie along
    // y, so the middles are compared there.
    const [box, outlier] = chart.getChartObjPeers().map((peer) => peer.getDisplayables()[0].getDimensions());
    expect(Math.abs(outlier.y + outlier.h / 2 - box.y - box.h / 2)).toBeLessThan(1);
  });

  it('give boxes a border where only its colour is given', () => {
    const items = [{ q1: 2, q2: 3, q3: 4, borderColor: 'black' }];
    const chart = drawChart({ type: 'boxPlot', groups: ['A'], series: [{ items }] }, 400, 300);
    const box = chart.getChartObjPeers()[0].getDisplayables()[0] as LumoChartBoxAndWhisker;
    expect(box._outerBorderShape!.getFill()!.getColor()).toBe('black');
  });

  it('give both halves of a box the looks of its item or series, unless they have their own', () => {
    // Each look is sought by itself: the upper half has its own class but still takes the opacity
    // of the item, and the other half gets its class from the series, as the item names none.
    const items = [{ q1: 2, q2: 3, q3: 4, svgStyle: { opacity: 0.5 }, boxPlot: { q3ClassName: 'upper' } }];
    const series = [{ items, svgClassName: 'series' }];
    const chart = drawChart({ type: 'boxPlot', groups: ['A'], series }, 400, 300);
    const { _q2Box, _q3Box } = chart.getChartObjPeers()[0].getDisplayables()[0] as LumoChartBoxAndWhisker;
    expect([_q2Box, _q3Box].map((half) => [half.getClassName(), half.getElem().style.opacity])).toEqual([
      ['series', '0.5'],
      ['upper', '0.5'],
    ]);
  });

  it.each([{}, { orientation: 'horizontal' }, { polar: 'on' }])(
    'show a price that has not changed as a level line: %o',
    (given) => {
      const series = [{ items: [{ close: 5 }, { close: 7 }] }];
      const chart = drawChart(
        { type: 'stock', groups: ['2024-03-01', '2024-03-02'], series, ...given },
        400,
        300,
      );
      const { w, h } = chart.getChartObjPeers()[0].getDisplayables()[0].getDimensions();
      expect(h).toBe(1);
      expect(w).toBeGreaterThan(20);
    },
  );

  it('leave boxes to be seen beside the values outside them', () => {
    // Two hundred boxes on 400 pixels have at most 2 pixels each, so an outlier has to be small as
    // well, or it would cover its box and the next ones.
    const groups = Array.from({ length: 200 }, (_, i) => `${i}`);
    const items = groups.map(() => ({ low: 1, q1: 2, q2: 3, q3: 4, high: 5, items: [{ value: 9 }] }));
    const chart = drawChart({ type: 'boxPlot', groups, series: [{ items }] }, 400, 300);
    const outlier = chart.getChartObjPeers()[1].getDisplayables()[0];
    expect(outlier.getDimensions().w).toBeLessThan(6);
  });

  it('leave out bars that longer ones would hide, but not from a selection', () => {
    const groups = Array.from({ length: 2000 }, (_, i) => `${i}`);
    // At least five items share each pixel. The longest of them has to stay, or the 99 among
    // values up to 6 could vanish.
    const items = groups.map((_, i) => (i === 1000 ? 99 : i % 7));
    const chart = drawChart({ type: 'bar', groups, series: [{ items }] }, 400, 300);
    const drawn = chart.getChartObjPeers().map((peer) => peer.getGroupIndex());
    expect(drawn.length).toBeLessThan(400);
    expect(drawn).toContain(1000);
    const isLeftOut = items.map((_, i) => isDataItemFiltered(chart, 0, i));
    // Each item is either drawn or reported as filtered, not both and not neither.
    expect(isLeftOut).toEqual(items.map((_, i) => !drawn.includes(i)));
  });

  const getBars = (chart: Chart) =>
    chart.getChartObjPeers().map((peer) => peer.getDisplayables()[0].getDimensions());

  it.each(['regular', 'mixedFrequency'])(
    'let no bar reach into the next after a pause: %s',
    (timeAxisType) => {
      // Seven times over 302 minutes are about 50 minutes apart on average, while neighbours are
      // one minute apart. Bars as wide as the average interval would cover those after them.
      const minutes = [0, 1, 2, 3, 300, 301, 302];
      const groups = minutes.map((minute) => new Date(2026, 1, 1, 8, minute).toISOString());
      const series = [1, 2].map((value) => ({ items: groups.map((x) => ({ x, value })) }));
      const chart = drawChart({ type: 'bar', timeAxisType, groups, series }, 3000, 300);
      const bars = getBars(chart).sort((a, b) => a.x - b.x);
      expect(bars).toHaveLength(14);
      for (const [i, { x, w }] of bars.slice(0, -1).entries()) {
        expect(w).toBeGreaterThan(1);
        expect(x + w).toBeLessThanOrEqual(bars[i + 1].x + 0.01);
      }
    },
  );

  it('show a spike among dense bars with times of their own', () => {
    const items = Array.from({ length: 3000 }, (_, i) => ({
      x: new Date(2026, 1, 1, 8, i).toISOString(),
      value: i === 1000 ? 99 : i % 7,
    }));
    const chart = drawChart({ type: 'bar', timeAxisType: 'mixedFrequency', series: [{ items }] }, 400, 300);
    // Sorted by height, the spike comes first. Its 99 is 16.5 times the next value of 6, so a
    // factor of 9 leaves room for the scale of the axis and rounding.
    const [highest, ...others] = getBars(chart).sort((a, b) => b.h - a.h);
    expect(highest).toMatchObject({ w: 1 });
    expect(highest.h).toBeGreaterThan(9 * others[0].h);
    expect(others.length).toBeLessThan(400);
  });

  // Where an axis starts near the smallest value instead of at zero, the bar of that value could
  // have no height at all. More than 3 pixels must remain, also for values below zero.
  it.each([
    [{ scale: 'log' }, [10, 100, 1000]],
    [{ scale: 'log' }, [1, 10]],
    [{ baselineScaling: 'min' }, [100, 150, 200]],
    [{ baselineScaling: 'min' }, [-100, -150, -200]],
  ])('show also the smallest bar on an axis with %j', (yAxis, values) => {
    const series = [{ items: values }];
    const chart = drawChart({ type: 'bar', groups: values.map(String), series, yAxis }, 400, 300);
    expect(getBars(chart)).toHaveLength(values.length);
    for (const { h } of getBars(chart)) expect(h).toBeGreaterThan(3);
  });

  it('write labels into bars or beyond them', () => {
    const styleDefaults = { dataLabelPosition: 'outsideBarEdge' };
    const chart = drawChart(
      { type: 'bar', groups: ['A', 'B'], series: [{ items: [5, -5] }], styleDefaults },
      400,
      300,
    );
    const [up, down] = chart.getChartObjPeers().map((peer) => peer.getDisplayables()[0].getDimensions());
    const [upper, lower] = chart.getDataLabels().map((label) => label.getDimensions());
    expect(upper.y + upper.h).toBeLessThan(up.y);
    expect(lower.y).toBeGreaterThan(down.y + down.h);
  });

  it('write labels so that they can be read where they are wider than their bars', () => {
    const styleDefaults = { dataLabelPosition: 'center' };
    const series = [{ color: '#0000ff', items: [-5, -5_000_000] }];
    const chart = drawChart(
      { type: 'bar', groups: ['A', 'B'], series, styleDefaults, yAxis: { min: -6 } },
      120,
      300,
    );
    const grounds = chart.getDataLabels().map((label) => (label as OutputText).getStroke()?.getColor());
    // The short label fits and has no outline. The long one runs over the edges of its bar and
    // gets an outline in the bar's colour, so that its text keeps the same ground.
    expect(grounds).toEqual([undefined, '#0000ff']);
  });

  it('write labels into bars in a colour that can be read, unless the page has chosen one', () => {
    const styleDefaults = {
      dataLabelPosition: 'center',
      _dataLabelStyle: new CSSStyle({ fontSize: '12px', color: '#222222' }),
    };
    // On the dark fill the label turns white although the default style says #222222. A colour in
    // the labelStyle of the series counts as chosen and stays.
    const series = [{}, { labelStyle: { color: 'red' } }].map((own) => ({
      ...own,
      color: '#003',
      items: [5],
    }));
    const chart = drawChart({ type: 'bar', groups: ['A'], series, styleDefaults }, 400, 300);
    const colors = chart.getDataLabels().map((label) => getComputedStyle(label.getElem()).fill);
    expect(colors).toEqual(['rgb(255, 255, 255)', 'rgb(255, 0, 0)']);
  });

  it('write labels so far from each other that nobody reads two as one number', () => {
    const series = [26.4, 26.2, 26.3].map((value) => ({ items: [value, value] }));
    const styleDefaults = { dataLabelPosition: 'center' };
    for (const width of [240, 260, 280, 300, 320]) {
      const chart = drawChart({ type: 'bar', groups: ['A', 'B'], series, styleDefaults }, width, 300);
      const labels = chart.getDataLabels();
      const boxes = labels.map((label) => label.getDimensions()).sort((a, b) => a.x - b.x);
      const gaps = boxes.slice(1).map(({ x }, i) => x - boxes[i].x - boxes[i].w);
      // The number of labels is left open, but two are needed: Math.min of no gaps is Infinity and
      // would pass.
      expect(boxes.length).toBeGreaterThan(1);
      expect(Math.min(...gaps)).toBeGreaterThanOrEqual(4);
    }
  });

  it.each(['ltr', 'rtl'])('write the labels of a range beyond its ends, read %s', (direction) => {
    const styleDefaults = { dataLabelPosition: 'auto', markerDisplayed: 'on' };
    const series = [{ items: [10, 12].map((low) => ({ low, high: 30 })) }];
    const yAxis = { min: 0, max: 40 };
    const range = {
      type: 'area',
      orientation: 'horizontal',
      groups: ['A', 'B'],
      series,
      yAxis,
      styleDefaults,
    };
    const chart = drawChart(range, 400, 300, direction);
    // The labels looked at are those of the first item, its low end before its high one. Read from
    // right to left, the low end is on the right, so the two change places below.
    const [low, high] = chart.getDataLabels().map((label) => label.getDimensions().x);
    const shapes = chart.getChartObjPeers().map((peer) => peer.getDisplayables()[0]);
    const markers = shapes.find((shape) => shape instanceof LumoChartRangeMarker)!.getDimensions();
    const [left, right] = direction === 'ltr' ? [low, high] : [high, low];
    expect(left).toBeLessThan(markers.x);
    expect(right).toBeGreaterThan(markers.x + markers.w);
  });

  it('write labels as their item, or else their series, says', () => {
    const items = [5, { value: 6, labelPosition: 'none' }, 7];
    // Both series share the items. The first names no position and writes nothing. In the second,
    // the "none" of the item with 6 wins over the "center" of the series, which leaves 5 and 7,
    // both in red.
    const series = [{ items }, { labelPosition: 'center', labelStyle: { color: 'red' }, items }];
    const chart = drawChart({ type: 'bar', groups: ['A', 'B', 'C'], series }, 600, 300);
    const labels = chart.getDataLabels().map((label) => label.getElem());
    expect(labels.map((label) => label.textContent)).toEqual(['5', '7']);
    expect(getComputedStyle(labels[0]).fill).toBe('rgb(255, 0, 0)');
  });
});
