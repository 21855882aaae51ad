/*
 * Checks the values that drawing relies on: colours, borders, line types, label texts and
 * positions, and the places of bars. Each test builds a chart from options with makeChart and asks
 * a model function for one result, so nothing has to be drawn. What an item says generally goes
 * before its series, and the series before the style defaults or ramps. Tests that need more than
 * options replace single methods or axes on the chart they have just made.
 */
import { describe, expect, it, test } from 'vitest';
import { Point, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { getBarGapRatio, getBarInfo } from '../model/bars';
import { formatDateVal, formatVal } from '../model/formats';
import * as Styles from '../model/styles';
import { type GivenOptions, makeChart } from './make-chart';

const RAMPS = { colors: ['red', 'blue'], shapes: ['circle', 'square', 'star'] };

/**
 * Changes the context of the given chart and returns that same chart, so it can wrap a call of
 * makeChart.
 */
function withTheme(chart: Chart, behavior: string): Chart {
  chart.getCtx().getThemeBehavior = () => behavior;
  return chart;
}

describe('colours and shapes', () => {
  it('are those of the item, the series or the ramps', () => {
    const series = [{ items: [1, { color: 'lime' }] }, { color: 'teal', items: [1] }, { items: [1] }];
    const chart = makeChart({ type: 'line', styleDefaults: RAMPS, series });
    expect([Styles.getColor(chart, 0, 0), Styles.getColor(chart, 0, 1)]).toEqual(['red', 'lime']);
    // Ramps start again when they run out: series 2 gets the first of two colours, while the three
    // shapes still have one left for it. The lengths of the two ramps are independent.
    expect([Styles.getColor(chart, 1, 0), Styles.getColor(chart, 2)]).toEqual(['teal', 'red']);
    expect([0, 1, 2].map((i) => Styles.getMarkerShape(chart, i))).toEqual(['circle', 'square', 'star']);
  });

  it('tell whether a stock has risen', () => {
    const items = [
      { open: 1, close: 2, volume: 3 },
      { open: 2, close: 1, volume: 3 },
    ];
    const styleDefaults = { ...RAMPS, stockRisingColor: 'green', stockFallingColor: 'black' };
    const chart = makeChart({ type: 'stock', groups: [1, 2], styleDefaults, series: [{ items }] });
    // Only one series is given, but index 1 has colours too: the volumes take the index after the
    // given series. Both follow the items, green where close is above open (1 to 2) and black
    // where it is below.
    const getColors = (series: number) => [0, 1].map((i) => Styles.getColor(chart, series, i));
    expect([getColors(0), getColors(1)]).toEqual([
      ['green', 'black'],
      ['green', 'black'],
    ]);
  });

  it('of volumes are those of the stock, also where that comes after its average', () => {
    const items = [
      { open: 1, close: 2, volume: 3 },
      { open: 2, close: 1, volume: 3 },
    ];
    const styleDefaults = { ...RAMPS, stockRisingColor: 'green', stockFallingColor: 'black' };
    const series = [{ type: 'line', items: [2, 2] }, { items }];
    const chart = makeChart({ type: 'stock', groups: [1, 2], styleDefaults, series });
    // With the average at index 0 and the stock at 1, the volumes are at 2. They must take their
    // colours from the stock and not from whichever series comes first.
    expect([0, 1].map((i) => Styles.getColor(chart, 2, i))).toEqual(['green', 'black']);
  });

  it('of markers that can’t be seen yet are those of the line', () => {
    // The first marker isn't displayed, so it takes the red of the line in spite of the
    // markerColor. The second is turned on by its item and gets blue.
    const series = [{ color: 'red', markerColor: 'blue', items: [1, { markerDisplayed: 'on' }] }];
    const chart = makeChart({ type: 'line', series });
    expect([0, 1].map((i) => Styles.getMarkerColor(chart, 0, i))).toEqual(['red', 'blue']);
  });
});

describe('borders', () => {
  it('may have no width', () => {
    // A width of 0 is a real value and must not fall through to the 2 of the series, as the
    // missing width of the second item does.
    const chart = makeChart({ series: [{ borderWidth: 2, items: [{ borderWidth: 0 }, 1] }] });
    expect([0, 1].map((i) => Styles.getBorderWidth(chart, 0, i))).toEqual([0, 2]);
  });

  // Under 'brevin' a marker is outlined in white to set it apart from its neighbours. Without gaps
  // a scatter marker has no border colour, and a bubble gets its own colour at about half the
  // brightness: ff becomes 80. Under 'tamsel' the border has the colour of the marker.
  test.each<[string, GivenOptions, string, string | null]>([
    ['the gap to the next', { type: 'scatter' }, 'brevin', '#ffffff'],
    ['nothing without gaps', { type: 'scatter', styleDefaults: { sliceGaps: 0 } }, 'brevin', null],
    [
      'a darker shade of a bubble',
      { type: 'bubble', styleDefaults: { dataItemGaps: '0%' } },
      'brevin',
      '#800000',
    ],
    ['the marker itself', { type: 'scatter' }, 'tamsel', '#ff0000'],
  ])('of markers are %s', (_, options, theme, color) => {
    const chart = withTheme(makeChart({ ...options, series: [{ color: '#ff0000', items: [1] }] }), theme);
    expect(Styles.getMarkerBorderColor(chart, 0, 0)).toBe(color);
  });

  // Only 'auto' and percentages make a gap here; the plain number 0.3 gives none. A 3D effect
  // turns 'auto' into 0, and sliceGaps of 0 overrules a percentage.
  test.each([
    [{ dataItemGaps: 'auto' }, 0.5],
    [{ dataItemGaps: 'auto', threeDEffect: 'on' }, 0],
    [{ dataItemGaps: '25%' }, 0.25],
    [{ dataItemGaps: 0.3 }, 0],
    [{ dataItemGaps: '25%', sliceGaps: 0 }, 0],
  ])('leave gaps by %o', (styleDefaults, ratio) => {
    expect(Styles.getDataItemGaps(makeChart({ styleDefaults }))).toBe(ratio);
  });
});

describe('lines and markers', () => {
  it('are thinner in an overview', () => {
    const getWidths = (change: GivenOptions) => {
      const series = [
        { lineWidth: 0, items: [1] },
        { type: 'lineWithArea', items: [1] },
      ];
      const chart = makeChart({ type: 'line', series, ...change });
      return [Styles.getLineWidth(chart, 0), Styles.getLineWidth(chart, 1), Styles.getMarkerSize(chart, 0)];
    };
    const styleDefaults = { markerSize: '8' };
    // A lineWidth of 0 on a series counts as not set, so the first line has the usual 3. The size
    // of the marker is given as text but comes back as a number.
    expect(getWidths({ styleDefaults })).toEqual([3, 2, 8]);
    expect(getWidths({ styleDefaults, _isOverview: true })).toEqual([2, 2, 5]);
    // A width from the style defaults is kept in an overview, while the markers still shrink from
    // 8 to 5.
    expect(getWidths({ styleDefaults: { ...styleDefaults, lineWidth: 1 }, _isOverview: true })).toEqual([
      1, 1, 5,
    ]);
  });

  // Where there is no line, markers are shown, or the data would be invisible. A polar chart turns
  // 'centeredStepped' into plain 'stepped'.
  test.each<[GivenOptions, string, boolean]>([
    [{ type: 'line' }, 'straight', false],
    [{ type: 'scatter' }, 'none', true],
    [{ type: 'line', polar: 'on', styleDefaults: { lineType: 'centeredStepped' } }, 'stepped', false],
    [{ type: 'line', styleDefaults: { lineType: 'none' } }, 'none', true],
  ])('of %o are %s', (options, type, hasMarkers) => {
    const chart = makeChart({ series: [{ items: [1] }], ...options });
    expect([Styles.getLineType(chart, 0), Styles.isMarkerDisplayed(chart, 0)]).toEqual([type, hasMarkers]);
  });
});

it('gives the line of a box a colour unless it has one', () => {
  const box = {
    medianStyle: { strokeWidth: 2 },
    whiskerSvgStyle: { stroke: 'red' },
    whiskerEndClassName: 'thin',
  };
  // The parts are changed in place on this copy. The whisker end has a class name, which counts as
  // styling of its own, so it gets no stroke.
  const options = { ...box, whiskerEndStyle: { strokeWidth: 1 } };
  for (const part of ['median', 'whisker', 'whiskerEnd', 'q2'] as const) {
    Styles._setBoxPlotDefaultLineColor(options, part, 'blue');
  }
  // The plain style of a part moves to its SVG style and is set to null. Only the median gains the
  // blue stroke: the whisker has one already, and 'q2', which has no style at all, gets none.
  expect(options).toEqual({
    medianStyle: null,
    medianSvgStyle: { strokeWidth: 2, stroke: 'blue' },
    whiskerStyle: null,
    whiskerSvgStyle: { stroke: 'red' },
    whiskerEndClassName: 'thin',
    whiskerEndStyle: null,
    whiskerEndSvgStyle: { strokeWidth: 1 },
  });
});

// Numbers up to and including 1 are shares, also when written as text, so '1' is all 200 pixels.
// Larger numbers are pixels, and what can't be read as a size gives 0.
test.each([
  ['25%', 50],
  ['12px', 12],
  [0.5, 100],
  ['1', 200],
  [2, 2],
  [{}, 0],
])('takes %o of 200 for %d pixels', (size, pixels) => {
  expect(Styles.getSizeInPixels(size, 200)).toBe(pixels);
});

describe('texts', () => {
  const getLabel = (options: GivenOptions, ...rest: [kind?: 'low' | 'high', isStackLabel?: boolean]) =>
    Styles.getDataLabel(makeChart({ groups: ['g'], ...options }), 0, 0, null, ...rest);
  const series = [{ items: [1234.5] }, { items: [1] }];

  it('of items are those of the application, or else the value', () => {
    expect(getLabel({ series })).toBe('1,234.5');
    expect(getLabel({ series, dataLabel: ({ label }: { label: string }) => `${label} kg` })).toBe(
      '1,234.5 kg',
    );
    const converter = { format: (value: number) => `<${value}>` };
    // A number from the application is formatted like a value, so 7 passes through the converter
    // and becomes '<7>'.
    expect(getLabel({ series, valueFormats: { label: { converter } }, dataLabel: () => 7 })).toBe('<7>');
    expect(getLabel({ series, dataLabel: () => '' })).toBe('1,234.5');
    const range = { series: [{ items: [{ low: 1, high: 2 }] }] };
    expect(getLabel(range, 'high')).toBe('2');
    // For a range, the first entry is the label of the low end and the second that of the high
    // end. The text is used as it is, but 1000 is formatted.
    const dataLabel = () => ['from', 1000];
    expect((['low', 'high'] as const).map((end) => getLabel({ ...range, dataLabel }, end))).toEqual([
      'from',
      '1,000',
    ]);
  });

  it('of stacks tell all that is in them', () => {
    const stackLabelProvider = ({ value, data }: { value: number; data: unknown[] }) =>
      `${value}/${data.length}`;
    const options = { series, dataLabel: () => 'no', hiddenCategories: ['1'], stackLabelProvider };
    // The provider gets the bare number, hence no thousands separator: 1234.5 + 1 = 1235.5 from
    // two items. The dataLabel function and the hidden category have no effect on it.
    expect(getLabel(options, undefined, true)).toBe('1235.5/2');
  });

  // Rounding hides the noise of floating point in 0.1 + 0.2, yet small numbers keep four
  // significant digits instead of becoming 0. Automatic scaling divides 1234567.891 by a million
  // and takes the suffix from the translations; 0 is not scaled.
  test.each([
    [0.1 + 0.2, null, '0.3'],
    [1 / 3, null, '0.3333'],
    [0.000012346, null, '0.00001235'],
    [-1234567.891, null, '-1,234,567.891'],
    [1234567.891, 'auto', '1.235M'],
    [0, 'auto', '0'],
  ] as const)('write %d by the scale %s as %s', (value, scaling, text) => {
    const chart = makeChart({ translations: { labelScalingSuffixMillion: 'M' } });
    expect(formatVal(chart, { scaling }, value)).toBe(text);
  });

  it('write times with a converter for dates', () => {
    const converter = { format: (text: string) => text.slice(0, 10) };
    // Months count from 0 in Date.UTC, so 4 is May. The converter is handed an ISO text, not a
    // number, and its first ten characters are the date.
    expect(formatDateVal({ converter }, Date.UTC(2024, 4, 14))).toBe('2024-05-14');
    // Null tells that no date text could be made, either for want of a converter or of a value.
    expect([formatDateVal({}, 0), formatDateVal({ converter }, null)]).toEqual([null, null]);
  });
});

describe('labels', () => {
  // The area reaches from 50 to 250 across and from 0 to 100 down. A label from 235 to 255
  // therefore crosses its right edge, and one from 40 to 60 its left edge.
  const plotArea = new Rectangle(50, 0, 200, 100);
  const collide = (bounds: Rectangle, center: Point | null = null) => {
    const collisions = Styles.getDataLabelCollisions(makeChart({}), center, bounds, plotArea, false);
    // Names come out in the order of the object's keys, and the expected lists depend on that
    // order.
    return Object.keys(collisions).filter((name) => collisions[name as keyof typeof collisions]);
  };

  it('run into what is around the plot area', () => {
    expect(collide(new Rectangle(40, -5, 20, 10))).toEqual(['yAxis', 'top']);
    expect(collide(new Rectangle(235, 95, 20, 10))).toEqual(['xAxis', 'y2Axis']);
    expect(collide(new Rectangle(260, 50, 20, 10))).toEqual(['y2Axis', 'legend']);
    expect(collide(new Rectangle(100, 50, 20, 10), new Point(0, 50))).toEqual([]);
  });

  // A label moves to the opposite side only if it runs into something on its own side. The second
  // y axis matters only when the chart has one, and a label at the top ignores the x axis.
  test.each([
    ['center', ['yAxis', 'top'], false, 'right'],
    ['right', ['legend'], false, 'left'],
    ['right', ['y2Axis'], false, 'right'],
    ['right', ['y2Axis'], true, 'left'],
    ['bottom', ['xAxis'], false, 'top'],
    ['top', ['xAxis'], false, 'top'],
  ])('at the %s that run into %j go elsewhere', (position, names, hasY2Axis, result) => {
    const collisions = { xAxis: false, yAxis: false, y2Axis: false, legend: false, top: false };
    for (const name of names) collisions[name as keyof typeof collisions] = true;
    expect(Styles.adjustDataLabelPos(position, collisions, hasY2Axis)).toBe(result);
  });
});

describe('bars', () => {
  /** Groups are 100 pixels wide, and values are pixels. */
  function makeBars(options: GivenOptions): Chart {
    // The centres of the groups are at 50 and 150. One object serves as all three axes, so the
    // expected places are easy to work out by hand.
    const axis = {
      getInfo: () => ({ getGroupWidth: () => 100 }),
      getUnboundedCoordAt: (index: number) => 50 + index * 100,
      getBoundedCoordAt: (value: number) => value,
      getBaselineCoord: () => 0,
    };
    const chart = makeChart({ groups: ['g', 'h'], styleDefaults: { barGapRatio: '50%' }, ...options });
    return Object.assign(chart, { xAxis: axis, yAxis: axis, y2Axis: axis });
  }
  const getPlaces = (chart: Chart, ...indexes: [number, number][]) =>
    indexes.map(([series, group]) => {
      const { x1, x2, baselineCoord, endCoord } = getBarInfo(chart, series, group)!;
      return [x1, x2, baselineCoord, endCoord];
    });

  it('share the width of their group, without the gap', () => {
    // Half of the 100 pixels is gap, which leaves 25 to 75 for the group, and each series gets 25
    // of them. The second series keeps its room in group 'h' although it has no item there, for
    // which getBarInfo returns null.
    const chart = makeBars({ series: [{ items: [5, 6] }, { items: [7] }] });
    expect(getPlaces(chart, [0, 0], [1, 0], [0, 1])).toEqual([
      [25, 50, 0, 5],
      [50, 75, 0, 7],
      [125, 150, 0, 6],
    ]);
    expect(getBarInfo(chart, 1, 1)).toBeNull();
  });

  it('are no wider than the page allows', () => {
    // These style defaults replace those of makeBars entirely, so the gap is given again. Without
    // the limit the bar would fill all 100 pixels; with it, 30 are centred on 50.
    const chart = makeBars({ styleDefaults: { barGapRatio: 0, maxBarWidth: 30 }, series: [{ items: [5] }] });
    expect(getPlaces(chart, [0, 0])).toEqual([[35, 65, 0, 5]]);
  });

  it('are as wide as they weigh, and stand on each other', () => {
    const series = [
      {
        items: [
          { value: 5, z: 1 },
          { value: 5, z: 3 },
        ],
      },
      { items: [{ value: 2, z: 1 }, null] },
    ];
    const chart = makeBars({ stack: 'on', series });
    // With half of each group as gap, two groups have 100 pixels for bars. The weights 1 and 3
    // split these into 25 and 75, centred on 50 and 150. The second bar starts at 5, where the
    // first ends, and its value of 2 takes it to 7.
    expect(getPlaces(chart, [0, 0], [1, 0], [0, 1])).toEqual([
      [37.5, 62.5, 0, 5],
      [37.5, 62.5, 5, 7],
      [112.5, 187.5, 0, 5],
    ]);
  });

  // The last two rows set no ratio and show the defaults, which depend on the number of stacks and
  // on whether the chart is polar.
  test.each<[string, GivenOptions, number]>([
    ['a share', { styleDefaults: { barGapRatio: '30%' } }, 0.3],
    ['a number', { styleDefaults: { barGapRatio: 0.2 } }, 0.2],
    ['two stacks', { series: [{ items: [1] }, { items: [1] }] }, 0.25],
    ['one polar stack', { polar: 'on', series: [{ items: [1] }] }, 0],
  ])('leave gaps between groups for %s', (_, options, ratio) => {
    expect(getBarGapRatio(makeChart(options))).toBe(ratio);
  });
});
