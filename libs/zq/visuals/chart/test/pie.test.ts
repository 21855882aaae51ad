/*
 * Checks pies, and in one case a funnel, as they are drawn: which slices exist, in what order and
 * at what angles, and what their labels say. Most tests go through draw, whose four default series
 * of 4, 3, 2 and 1 make shares that are easy to follow. The slices are then read from the pie and
 * asked for their ids, surfaces or labels. Where the written text matters, the tests read the text
 * elements of the chart instead.
 */
import { describe, expect, it, test } from 'vitest';
import { LumoKeyboardEvent } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { OTHER_ID } from '../model/pie-data';
import { generateSlicePercentageString, getDefaultSliceLabelString } from '../pie/label-text';
import { LumoChartPieSlice } from '../pie/pie-slice';
import { createLateralSurface, SURFACE_CRUST } from '../pie/pie-surfaces';
import { makeWedgePath } from '../pie/wedge-path';
import { drawChart } from './draw-chart';
import type { GivenOptions } from './make-chart';

/**
 * One series per value, because each slice of a pie stands for a series: 's0' has the first value,
 * 's1' the second.
 */
const makeSeries = (...values: (number | null)[]) =>
  values.map((value, i) => ({ id: `s${i}`, items: [value] }));

function draw(options: GivenOptions = {}, direction?: string): Chart {
  return drawChart({ type: 'pie', series: makeSeries(4, 3, 2, 1), ...options }, 400, 300, direction);
}

const getSlices = (chart: Chart) => chart.pieChart!.__getSlices();
const getKeys = (chart: Chart) => getSlices(chart).map((slice) => slice.getId().series);

describe('the slices of a pie', () => {
  // Of a total of 10, the shares 0.2 and 0.1 are below 0.25 and go together as a slice of 3.
  // Descending order would be s0, s1 and that slice; reading from right to left turns it round.
  it.each([
    ['off', 'ltr', ['s0', 's1', OTHER_ID]],
    ['ascending', 'ltr', [OTHER_ID, 's1', 's0']],
    ['descending', 'rtl', [OTHER_ID, 's1', 's0']],
  ])('are sorted "%s" and read %s, with the small ones together', (sorting, direction, keys) => {
    expect(getKeys(draw({ sorting, otherThreshold: 0.25 }, direction))).toEqual(keys);
  });

  it('leave out what is hidden or has no value', () => {
    const series = makeSeries(4, 0, null, -1, 2, 1);
    // Zero, null and negative values get no slice, and 's4' is hidden, which leaves 4 and 1.
    expect(getKeys(draw({ series, hiddenCategories: ['s4'] }))).toEqual(['s0', 's5']);
    // The combined slice can be hidden by its own id, without naming the series in it.
    expect(getKeys(draw({ otherThreshold: 0.25, hiddenCategories: [OTHER_ID] }))).toEqual(['s0', 's1']);
  });

  it('go clockwise from the top, and know what is inside them', () => {
    const pie = draw({ styleDefaults: { pieInnerRadius: 0.5 } }).pieChart!;
    const [first] = pie.__getSlices();
    const { x, y } = pie.getCenter();
    const radius = pie.getRadiusX();
    // Angles are in degrees, with 90 at the top and 0 on the right. The first slice has 40%, or
    // 144 degrees, and so runs from -54 to 90.
    expect(first._angleStart + first._angleExtent).toBe(90);
    expect(first.contains(x + radius * 0.99, y)).toBe(true);
    // Half the radius is the edge of the hole, which belongs to no slice. The point on the left is
    // in the ring but at an angle outside this slice.
    expect(first.contains(x + radius / 2, y)).toBe(false);
    expect(first.contains(x - radius * 0.7, y)).toBe(false);
  });

  it('are a circle if there is only one', () => {
    const wedge = { cx: 50, cy: 50, rx: 40, ry: 40, start: 90, extent: 360, gap: 2, innerRadius: 0 };
    // An SVG arc that ends where it starts is not drawn, so a full circle needs two.
    expect(makeWedgePath(wedge).match(/A/g)).toHaveLength(2);
    expect(makeWedgePath({ ...wedge, extent: 0 })).toBe('');
    expect(makeWedgePath({ ...wedge, extent: 2 }, 5)).toBe('');
  });

  it('have sides only where they can be seen', () => {
    const chart = draw({ styleDefaults: { threeDEffect: 'on' } });
    const filler = LumoChartPieSlice.createFillerSlice(chart.pieChart!, 3);
    filler.place(180, 90);
    expect(createLateralSurface(filler, SURFACE_CRUST, filler.getTopFill())).toEqual([]);
    // Going clockwise from 90, the slices take 144, 108, 72 and 36 degrees. The last lies between
    // 126 and 90, wholly in the upper half, where the pie hides its crust. The third reaches 18
    // degrees into the lower half and therefore has one.
    expect(getSlices(chart).map((slice) => slice._crustSurface.length)).toEqual([1, 1, 1, 0]);
  });
});

// The percentages all have three significant digits, so small shares show more decimals.
test.each([
  [[1], '100%'],
  [[1, 1], '50.0%'],
  [[5, 95], '5.00%'],
  [[5, 995], '0.500%'],
])('shares of %j have the digits that they need', (values, text) => {
  const [slice] = getSlices(draw({ series: makeSeries(...values) }));
  expect(generateSlicePercentageString(slice)).toBe(text);
});

test('labels say what the application wants', () => {
  const converter = { format: (share: number) => `share ${share}` };
  const chart = draw({
    series: makeSeries(1, 3),
    valueFormats: { label: { converter } },
    dataLabel: ({ series }: { series: string }) => (series === 's1' ? 'Own' : ''),
  });
  const slices = getSlices(chart);
  // The converter is given the share as a fraction, 1 of 4 = 0.25, and not as a percentage. The
  // label from the application replaces the usual one without passing through it.
  expect(slices.map((slice) => slice.getSliceLabelString())).toEqual(['share 0.25', 'Own']);
  expect(getDefaultSliceLabelString(slices[0], 'textAndPercent')).toBe('s0, share 0.25');
});

test('labels have room beside a pie that is too small for them', () => {
  const names = ['Scratches', 'Dents', 'Wrong colour', 'Missing parts', 'Leaks', 'Other faults'];
  const values = [20, 43.7, 36, 42.6, 55.9, 59.4];
  const series = names.map((name, i) => ({ name, items: [values[i]] }));
  for (const threeDEffect of ['on', 'off']) {
    const slices = getSlices(
      draw({ series, styleDefaults: { threeDEffect, sliceLabelType: 'textAndPercent' } }),
    );
    // A slice whose label found no room would have none, so the count shows that none was given
    // up, with or without the 3D effect.
    expect(slices.filter((slice) => slice._sliceLabel)).toHaveLength(slices.length);
  }
});

test('the longest label beside a pie stays in one line at any width', () => {
  const names = ['Wages', 'Energy', 'Spare parts', 'Maintenance'];
  const series = names.map((name, i) => ({ name, items: [10 + i] }));
  const styleDefaults = { dataLabelPosition: 'outsideSlice', sliceLabelType: 'text' };
  // The widths go up in small steps because rounding may make a label just too wide at some of
  // them only.
  for (let width = 340; width < 400; width += 3) {
    const chart = drawChart({ type: 'pie', series, styleDefaults, legend: { rendered: 'off' } }, width, 300);
    const lines = [...chart.getElem().querySelectorAll('text')].map((line) => line.textContent);
    // A wrapped label would be split over several text elements and no longer match its name. The
    // legend is off so that it can't add the same names, and both lists are sorted because the
    // order of drawing doesn't matter.
    expect(lines.sort()).toEqual(names.toSorted());
  }
});

describe('a slice', () => {
  it('is described to those who come to it', () => {
    const [top] = getSlices(draw())[0]._topSurface;
    expect([top.getAriaRole(), top.getAriaProperty('label')]).toEqual(['img', expect.stringContaining('s0')]);
  });

  it('is pulled out while it is selected', () => {
    const chart = draw({ selectionMode: 'single', styleDefaults: { selectionEffect: 'explode' } });
    const [slice] = getSlices(chart);
    const { x } = slice._topSurface[0].getDimensions(chart);
    slice.setSelected(true, true);
    // The middle of the first slice is at 18 degrees, to the right of the centre, so pulling it
    // out increases x.
    expect(slice._topSurface[0].getDimensions(chart).x).toBeGreaterThan(x + 5);
    slice.setSelected(false, true);
    expect(slice._topSurface[0].getDimensions(chart).x).toBeCloseTo(x);
  });

  it('is selected by its id or by its series', () => {
    const chart = draw({ selectionMode: 'multiple', selection: [{ series: 's1', group: 0 }] });
    // Entries may name a series and group or be the bare id of a slice, and both kinds can be
    // mixed in one call.
    chart.select([
      { series: 's1', group: getSlices(chart)[1].getId().group },
      getSlices(chart)[2].getId().id,
    ]);
    expect(getSlices(chart).map((slice) => slice.isSelected())).toEqual([false, true, true, false]);
  });

  it('leads the keyboard around the pie', () => {
    const slices = getSlices(draw());
    const press = (slice: LumoChartPieSlice, keyCode: number) =>
      slice.getNextNavigable({ keyCode } as LumoKeyboardEvent) as LumoChartPieSlice | null;
    // The arrows go round in a circle: right from the last slice leads to the first, and up from
    // the first to the last. Other keys, such as 65 for the letter A, lead nowhere.
    expect(press(slices[3], LumoKeyboardEvent.RIGHT_ARROW)).toBe(slices[0]);
    expect(press(slices[0], LumoKeyboardEvent.UP_ARROW)).toBe(slices[3]);
    expect(press(slices[0], 65)).toBeNull();
  });
});

test('the middle of a pie shows texts as texts', () => {
  const chart = draw({ pieCenter: { label: '<b>5</b>', labelStyle: 'color: red' } });
  // The tags are part of the text content, which shows that they were not parsed as markup. The
  // same holds for what a renderer returns; its total is 4 + 3 + 2 + 1 = 10.
  expect(chart.pieCenterDiv!.textContent).toBe('<b>5</b>');
  const renderer = ({ totalValue }: { totalValue: number }) => `<i>${totalValue}</i>`;
  expect(draw({ pieCenter: { renderer } }).pieCenterDiv!.textContent).toBe('<i>10</i>');
});

// Null from the application means the usual label, which for 's1' is its share of 3 in 10 on a pie
// but its name on a funnel. The legend is off, or it could supply the text 's1' itself.
it.each([
  ['pie', ['four', '30.0%']],
  ['funnel', ['four', 's1']],
])('a %s labels its slices as the page says, or else as usual', (type, labels) => {
  const dataLabel = ({ value }: { value: number }) => (value === 4 ? ['four'] : null);
  const texts = draw({ type, legend: { rendered: 'off' }, dataLabel })
    .getElem()
    .querySelectorAll('text');
  expect([...texts].map((text) => text.textContent)).toEqual(expect.arrayContaining(labels));
});
