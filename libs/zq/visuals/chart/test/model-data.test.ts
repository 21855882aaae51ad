/*
 * Checks how options turn into the data that a chart works with: keys of series and groups, values
 * and ids of items, times, visibility, stacks and coordinates. Nearly all cases set options on a
 * chart that is never drawn and then query it by series and group index through the data
 * functions. Options are normalised when they are set, on a copy, so several cases compare the
 * chart's version with the object that was passed in. Some answers are cached, which matters where
 * a test changes a live list afterwards.
 */
import { describe, expect, it, test } from 'vitest';
import { Point, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import { convertAxisCoord } from '../model/coordinates';
import * as Data from '../model/data';
import { LumoChartDefaults } from '../model/defaults';
import { getColor } from '../model/styles';
import { type GivenOptions, makeChart } from './make-chart';

/**
 * The second year has no groups of its own, so it counts as a position itself: the two levels hold
 * three positions.
 */
const YEARS = [
  { name: '2023', groups: ['Q1', 'Q2'] },
  { name: '2024', groups: [] },
];

describe('the kind of chart', () => {
  // Mixed frequency needs a type that supports it and a chart that is not polar; otherwise the
  // axis is disabled. A stock chart has a time axis without asking, unless that is disabled
  // outright.
  test.each<[GivenOptions, string]>([
    [{ type: 'line', timeAxisType: 'mixedFrequency' }, 'mixedFrequency'],
    [{ type: 'scatter', timeAxisType: 'mixedFrequency' }, 'disabled'],
    [{ type: 'line', timeAxisType: 'mixedFrequency', polar: 'on' }, 'disabled'],
    [{ type: 'stock' }, 'skipGaps'],
    [{ type: 'stock', timeAxisType: 'disabled' }, 'disabled'],
  ])('%o has a time axis that is %s', (options, type) => {
    expect(Types.getTimeAxisType(makeChart(options))).toBe(type);
  });

  const many = Array.from({ length: 200 }, (_, i) => ({ name: `s${i}`, items: [i] }));
  // Too many series suppress the legend unless it is set to 'on'. For a funnel that setting is not
  // enough: a series has to ask for its own entry.
  test.each<[string, GivenOptions, boolean]>([
    ['a pie', { type: 'pie', legend: { rendered: 'on' } }, true],
    ['a funnel, which names its slices', { type: 'funnel', legend: { rendered: 'on' } }, false],
    ['a funnel that asks for it', { type: 'funnel', series: [{ items: [1], displayInLegend: 'on' }] }, true],
    ['many series', { series: many }, false],
    ['many series that ask for it', { series: many, legend: { rendered: 'on' } }, true],
  ])('decides on a legend for %s', (_, options, isRendered) => {
    expect(Types.isLegendRendered(makeChart(options))).toBe(isRendered);
  });
});

describe('series and groups', () => {
  it('have keys, which applications know them by', () => {
    const chart = makeChart({
      series: [{ id: 0, name: 'A' }, { name: '' }, {}, { id: 7 }],
      groups: ['Q1', { id: 'a' }],
    });
    // An id comes before a name, but an id of 0 gives way to it. An empty name still counts as a
    // key, a series with neither gets its index as text, and an index past the end gives null.
    expect([0, 1, 2, 3, 4].map((i) => Data.getSeries(chart, i))).toEqual(['A', '', '2', 7, null]);
    // The lookup finds the number 7 by the text '7'; for groups, further below, the types have to
    // agree.
    expect(Data.getSeriesIdx(chart, '7')).toBe(3);
    // A group without a name is known by its id, but its label stays empty and doesn't show the
    // id.
    expect([Data.getGroup(chart, 1), Data.getGroupLabel(chart, 1), Data.getNumLevels(chart)]).toEqual([
      'a',
      '',
      1,
    ]);
    expect([Data.getGroup(chart, 2), Data.getGroup(chart, -1)]).toEqual([null, null]);
  });

  it('of several levels are known by the way that leads to them', () => {
    const chart = makeChart({ groups: YEARS });
    // A nested group is known by an array of names from the outside in, while a group at the top
    // without children is a plain string.
    expect(Data.getGroups(chart)).toEqual([['2023', 'Q1'], ['2023', 'Q2'], '2024']);
    expect(Data.getNumLevels(chart)).toBe(2);
    expect(Data.getGroupIdx(chart, ['2023', 'Q2'])).toBe(1);
    // For callbacks, the outer levels are the application's whole records and not just their
    // names.
    expect(Data.getGroupsDataForContext(chart)).toEqual([[YEARS[0], 'Q1'], [YEARS[0], 'Q2'], [YEARS[1]]]);
    expect(Data.getGroupIdx(makeChart({ groups: ['1', '2'] }), 1)).toBe(-1);
  });

  it('count as many positions as there are items where groups have no say', () => {
    const series = [{ items: [1, 2] }, { items: [1, 2, 3] }];
    // Without groups the longest series sets the count, 3. Given groups win even if they are fewer
    // than the items, except in a scatter chart, which doesn't use them for positions.
    expect(Data.getGroupCount(makeChart({ series }))).toBe(3);
    expect(Data.getGroupCount(makeChart({ series, groups: ['a'] }))).toBe(1);
    expect(Data.getGroupCount(makeChart({ type: 'scatter', series, groups: ['a'] }))).toBe(3);
  });

  it('are without those that the page leaves out with null', () => {
    const chart = makeChart({ series: [null, { id: 'a', items: [{ value: 1, _itemData: 'row' }] }] });
    // The null is removed before indices are given out, so 'a' becomes series 0.
    expect([Data.getSeriesCount(chart), Data.getSeries(chart, 0)]).toEqual([1, 'a']);
    expect(Data.getRawDataItem(chart, 0, 0)).toEqual({ value: 1, itemData: 'row' });
  });

  it('have types that fit the chart', () => {
    const series = [{ type: 'bar' }, { type: 'candlestick' }, {}] as const;
    const getTypes = (options: GivenOptions) => {
      const chart = makeChart({ ...options, series });
      return series.map((_, i) => Data.getSeriesType(chart, i));
    };
    // A candlestick outside a stock chart falls back to the chart's type, while in a stock chart
    // it is what untyped series become. In a pie the series types have no effect.
    expect(getTypes({ type: 'line' })).toEqual(['bar', 'line', 'line']);
    expect(getTypes({ type: 'stock' })).toEqual(['bar', 'candlestick', 'candlestick']);
    expect(getTypes({ type: 'pie' })).toEqual(['auto', 'auto', 'auto']);
  });

  it('keep their places in the order of looks when the data changes', () => {
    const chart = makeChart({ series: [{ id: 'a' }, { id: 'b' }] });
    // The second chart gets the style order of the first. There 'b' keeps index 1, and the new 'c'
    // gets 2 instead of taking over the 0 of 'a'.
    const next = makeChart({ series: [{ id: 'c' }, { id: 'b' }] }, chart.SeriesStyleArray);
    expect([0, 1].map((i) => Data.getSeriesStyleIdx(next, i))).toEqual([2, 1]);
  });

  it('never share a colour while there are others, however many have come and gone', () => {
    // One array goes to all the charts of this test, as it would through repeated changes of data.
    const looks: unknown[] = [];
    const getColors = (...ids: string[]) => {
      const chart = makeChart({ series: ids.map((id) => ({ id })) }, looks);
      return ids.map((_, i) => getColor(chart, i));
    };
    const [color] = getColors('press');
    for (let i = 0; i < 30; i++) {
      // Each round brings a new id, and one of five that come back in turn, so 36 ids pass through
      // while three share a chart. 'press' must keep its first colour throughout.
      const colors = getColors('press', `s${i}`, `s${i % 5}x`);
      expect(colors[0]).toBe(color);
      expect(new Set(colors).size).toBe(3);
    }
  });
});

describe('items', () => {
  // The expected numbers are value, low and high. A value of 0 must win over y, so the choice
  // can't rest on truthiness. Blank text gives null, although `Number(' ')` is 0. The pair -1e308
  // and 1e308 is finite, but its difference overflows to Infinity, so no axis could span it.
  test.each<[string, GivenOptions['type'], unknown, unknown[]]>([
    ['a value before y, also 0', 'bar', { value: 0, y: 5 }, [0, null, null]],
    ['y', 'bar', { y: 5 }, [5, null, null]],
    ['nothing for what is no number', 'bar', Number.NaN, [null, null, null]],
    ['nothing for words', 'bar', { value: 'none', low: ' ', high: '' }, [null, null, null]],
    ['numbers for digits', 'bar', { value: '5', low: '4', high: '6.5' }, [5, 4, 6.5]],
    ['nothing for what no axis is long enough for', 'bar', { y: -1e308, high: 1e308 }, [null, null, null]],
    ['the close of a stock', 'stock', { close: 7, value: 3 }, [7, 7, 7]],
    ['the ends of a candlestick', 'stock', { open: 4, close: 6 }, [6, 4, 6]],
    ['ends by their numbers', 'stock', { open: '10', close: '9' }, [9, 9, 10]],
    ['no ends without a close', 'stock', { open: 4 }, [null, null, null]],
    ['the ends of a range', 'bar', { low: 1, high: 3 }, [null, 1, 3]],
    ['no ends with a close', 'bar', { low: 1, close: 2 }, [null, null, null]],
  ])('give %s', (_, type, item, values) => {
    const chart = makeChart({ type, series: [{ items: [item] }] });
    // Open '10' and close '9' must be compared as numbers: as text, '10' sorts before '9' and the
    // ends would be swapped. A close marks an item as no range in a bar chart, which is why its
    // low is dropped there.
    expect([Data.getVal, Data.getLowVal, Data.getHighVal].map((get) => get(chart, 0, 0))).toEqual(values);
  });

  it('have ids of their own or of their places', () => {
    const items = [1, { id: { row: 5 }, items: [2, { id: 'x' }] }, null];
    const chart = makeChart({ groups: ['g', 'h', 'i'], series: [{ id: 's', items }] });
    // An id is built from the series and group keys unless the item has its own, which may be an
    // object. A missing item has none.
    expect([0, 1, 2].map((i) => Data.getDataItemId(chart, 0, i))).toEqual(['["s","g"]', { row: 5 }, null]);
    // A nested item without an id gets its parent's id, as JSON if that is an object, followed by
    // its own index.
    expect(Data.getNestedDataItemId(chart, 0, 1, 0)).toBe('{"row":5}; 0');
    expect(Data.getNestedDataItemIdx(chart, 0, 1, 'x')).toBe(1);
    const timed = makeChart({
      type: 'line',
      timeAxisType: 'mixedFrequency',
      series: [{ items: [{ x: 7 }, { x: 8 }] }],
    });
    // With mixed frequency there is no shared group to name, so the item's x takes its place; '0'
    // is the key of the unnamed series.
    expect(Data.getDataItemId(timed, 0, 1)).toBe('["0",8]');
  });

  it('go to the application as it gave them, with the row that they are from', () => {
    const row = { machine: 'Press' };
    const items = [{ value: 1, _itemData: row }, null, 3];
    const chart = makeChart({ series: [{ name: 'A', items }] });
    expect(Data.getRawDataItem(chart, 0, 0)).toEqual({ value: 1, itemData: row });
    // The row has to be the very object that the application passed, not an equal copy.
    expect((Data.getRawDataItem(chart, 0, 0) as { itemData: unknown }).itemData).toBe(row);
    // In the data of a whole series, the internal row field is stripped from the items, while a
    // single item returns it as `itemData`.
    expect(Data.getSeriesDataForContext(chart, 0)).toEqual({ name: 'A', items: [{ value: 1 }, null, 3] });
    expect([Data.getRawDataItem(chart, 0, 1), Data.getRawDataItem(chart, 4, 0)]).toEqual([null, null]);
  });
});

describe('times', () => {
  const timed = { type: 'line', timeAxisType: 'mixedFrequency' } as const;
  const noon = '2024-05-14T12:00:00Z';

  it('become milliseconds, and leave the records of the application alone', () => {
    const xAxis = { min: noon, viewportMax: noon, referenceObjects: [{ low: noon }] };
    const options = {
      ...timed,
      xAxis,
      series: [
        {
          items: [
            { x: noon, y: 1 },
            { x: 5, y: 2 },
          ],
        },
      ],
    };
    const chart = makeChart(options);
    // Text is parsed to milliseconds, and a number such as 5 passes through as it is.
    expect([0, 1].map((i) => Data.getXVal(chart, 0, i))).toEqual([Date.parse(noon), 5]);
    expect(chart.getOptions().xAxis).toMatchObject({
      min: Date.parse(noon),
      viewportMax: Date.parse(noon),
      referenceObjects: [{ low: Date.parse(noon) }],
    });
    // The conversion must not write into the given records: here the text is still in place.
    expect(options.series[0].items[0].x).toBe(noon);
  });

  it('of a group are in its name, or else in its id', () => {
    const groups = [{ id: noon }, { id: noon, name: 'Tuesday' }, { id: 7, name: noon }];
    const chart = makeChart({ ...timed, timeAxisType: 'regular', groups, series: [{ items: [1, 2, 3] }] });
    // The first group has a time as its id, the second has a name that is no time, so its id is
    // used, and the third has the time in its name. Its key stays 7, so keys and times are
    // independent.
    expect([0, 1, 2].map((i) => Data.getXVal(chart, 0, i))).toEqual(Array(3).fill(Date.parse(noon)));
    expect(Data.getGroup(chart, 2)).toBe(7);
  });

  test.each<[string, GivenOptions, boolean]>([
    ['no series', { series: [] }, true],
    ['an item without a time', { ...timed, series: [{ items: [{ x: null }] }] }, true],
    ['an item with a blank one', { ...timed, series: [{ items: [{ x: ' ' }] }] }, true],
    ['a missing item', { ...timed, series: [{ items: [{ x: 1 }, null] }] }, false],
    [
      'a group that is no time',
      { ...timed, timeAxisType: 'regular', groups: ['soon'], series: [{ items: [1] }] },
      true,
    ],
    [
      'groups of times',
      { ...timed, timeAxisType: 'regular', groups: [noon], series: [{ items: [1] }] },
      false,
    ],
  ])('of %s can stop a chart from being drawn', (_, options, isInvalid) => {
    // An item without a usable time makes the data invalid, but a missing item is just a gap. With
    // a regular time axis it is the groups that must hold times.
    expect(Data.hasInvalidData(makeChart(options))).toBe(isInvalid);
  });
});

describe('what is drawn', () => {
  it('has no hidden category', () => {
    const series = [
      { id: 'a', items: [1, { value: 2, categories: ['old'] }] },
      { id: 'b', categories: ['north', 'south'], items: [1] },
    ];
    // One hidden category is enough: 'south' hides series 'b' although 'north' is still visible.
    // 'old' belongs to a single item, so the rest of series 'a' remains.
    const chart = makeChart({ series, groups: ['g', 'h'], hiddenCategories: ['south', 'old'] });
    expect([0, 1].map((i) => Data.isSeriesRendered(chart, i))).toEqual([true, false]);
    expect([0, 1].map((i) => Data.isDataItemRendered(chart, 0, i))).toEqual([true, false]);
    const pie = makeChart({
      type: 'pie',
      series: [{ items: [{ value: 1, categories: ['x'] }] }],
      hiddenCategories: ['x'],
    });
    expect(Data.isDataItemRendered(pie, 0, 3)).toBe(false);
  });

  it('may be hidden and shown again without new options, and ranges stay ranges', () => {
    const chart = makeChart({ series: [{ id: 'a', items: [{ low: 1, high: 2 }] }] });
    // This first query matters, as its answer may be cached and would then outlive the change
    // below.
    expect(Data.isDataItemRendered(chart, 0, 0)).toBe(true);
    // The list is the chart's live one, so pushing to it hides the series without new options. A
    // series without categories goes by its key. The cache has to be cleared for the change to
    // show.
    Data.getHiddenCategories(chart).push('a');
    chart.getCache().clearCache();
    expect([Data.isDataItemRendered(chart, 0, 0), Data.isRangeSeries(chart, 0)]).toEqual([false, true]);
  });

  it('leads to more where the item, or else the chart, says so', () => {
    const series = [{ items: [1, { drilling: 'on' }] }, { drilling: 'off', items: [1] }];
    // 'seriesOnly' covers series but not their items; an explicit setting on either one overrides
    // it.
    const chart = makeChart({ drilling: 'seriesOnly', series });
    expect([0, 1].map((i) => Data.isSeriesDrillable(chart, i))).toEqual([true, false]);
    expect([0, 1].map((i) => Data.isDataItemDrillable(chart, 0, i))).toEqual([false, true]);
  });
});

describe('stacks', () => {
  // The sizes 1, 2, 4, 8 and 16 make every sum unique, so a wrong total tells which series slipped
  // in.
  const series = [
    { id: 'a', stackCategory: 's', items: [{ value: 1, z: 2 }] },
    { id: 'b', stackCategory: 's', items: [{ value: -2, z: 5 }] },
    { id: 'c', stackCategory: 's', items: [4] },
    { id: 'd', stackCategory: 't', items: [8] },
    { id: 'e', stackCategory: 's', assignedToY2: 'on', items: [16] },
  ];
  const options = { type: 'bar', stack: 'on', groups: ['g'], series } as const;

  it('hold the values of one category and axis, those below 0 apart', () => {
    const chart = makeChart(options);
    // In category 's', 'c' stands on 'a': 1 + 4 = 5. The -2 of 'b' counts separately, 'd' is in
    // another category, and 'e' is on the other axis, so 8 and 16 stay as they are.
    expect(series.map((_, i) => Data.getCumulativeVal(chart, i, 0))).toEqual([1, -2, 5, 8, 16]);
    expect(Data.getStackCategories(chart, 'bar')).toEqual({ y: ['s', 't'], y2: ['s'] });
    // A bar category takes its largest z: 5 out of 2 and 5. Bars without a z count as 1, and a
    // category that doesn't exist gives 0.
    expect(['s', 't', 'u'].map((category) => Data.getBarCategoryZ(chart, category, 0, false))).toEqual([
      5, 1, 0,
    ]);
  });

  it('close up when a series is hidden', () => {
    const chart = makeChart({ ...options, hiddenCategories: ['a'] });
    // The hidden 1 of 'a' no longer lies below, so the total drops from 5 to 4.
    expect(Data.getCumulativeVal(chart, 2, 0)).toBe(4);
  });

  test.each<[string, GivenOptions, boolean]>([
    ['two series', { series: series.slice(0, 2) }, true],
    ['one series', { series: series.slice(0, 1) }, false],
    ['points', { type: 'scatter' }, false],
    ['items with times of their own', { type: 'line', timeAxisType: 'mixedFrequency' }, false],
  ])('can be made of %s: %s', (_, change, isStacked) => {
    // Turning stacking on isn't enough: it takes at least two series, and items that share
    // positions.
    expect(Data.isStacked(makeChart({ ...options, ...change }))).toBe(isStacked);
  });

  it('stand on axes beside each other if there are two', () => {
    const isSplit = (change: GivenOptions) =>
      Data.isSplitDualY(makeChart({ ...options, splitDualY: 'on', ...change }));
    // 'e' is the only series on the second axis. Alone it leaves the first axis unused, so there
    // is nothing to split.
    expect([isSplit({}), isSplit({ series: series.slice(4) }), isSplit({ splitDualY: 'off' })]).toEqual([
      true,
      false,
      false,
    ]);
  });
});

it('draws the volumes of a stock as a series of their own', () => {
  const items = [
    { open: 1, close: 2, volume: 100 },
    { open: 2, close: 1, volume: 50 },
  ];
  const options = { type: 'stock', groups: [1, 2], series: [{ id: 'a', items }] } as const;
  const chart = makeChart(options);
  // One series was given, but the chart counts two. Index 1 holds the volumes, and the axes are
  // split without the option being set.
  expect([Data.getSeriesCount(chart), Data.getVal(chart, 1, 1), Data.isSplitDualY(chart)]).toEqual([
    2,
    50,
    true,
  ]);
  // The volume series goes by the key of the series that it came from and is hidden together with
  // it.
  Data.getHiddenCategories(chart).push('a');
  expect(Data.isSeriesRendered(chart, 1)).toBe(false);
  // An overview made from the same chart's options has no volume series, and so no split.
  const overview = makeChart({ ...chart.getOptions(), _isOverview: true });
  expect([Data.getSeriesCount(overview), Data.isSplitDualY(overview)]).toEqual([1, false]);
});

it('finds points of polar and horizontal charts', () => {
  const convert = (options: GivenOptions) =>
    convertAxisCoord(makeChart(options), new Point(0, 10), new Rectangle(0, 0, 100, 100));
  // In a polar chart x is the angle and y the radius. Angle 0 points up, so radius 10 from the
  // centre at (50, 50) gives (50, 40). A horizontal chart just swaps x and y.
  expect(convert({ polar: 'on' })).toEqual(new Point(50, 40));
  expect(convert({ orientation: 'horizontal' })).toEqual(new Point(10, 0));
  expect(convert({})).toEqual(new Point(0, 10));
});

it('shares rows and converters with the application, and shrinks gaps', () => {
  const converter = { format: String };
  const chart = makeChart({ valueFormats: { y: { converter } }, xAxis: { tickLabel: { converter } } });
  // Copying the options must pass converters on by reference, since a copy could lose methods or
  // state.
  expect(chart.getOptions().valueFormats?.y?.converter).toBe(converter);
  expect(chart.getOptions().xAxis.tickLabel?.converter).toBe(converter);
  // A tenfold gap at a ratio of 0.55 would be 5.5 pixels; the result is the whole number 6.
  expect(LumoChartDefaults.getGapWidth({ getGapWidthRatio: () => 0.55 } as Chart, 10)).toBe(6);
});
