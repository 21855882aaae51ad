/*
 * Checks the texts and colours of the tips for data items, stocks, reference objects and the slice
 * that gathers small ones. The last argument of `getDatatip` selects the form: false gives one
 * line of text with parts joined by semicolons, true gives a table or what the renderer of the
 * application returns. Most charts are only made, not drawn. The stock tests draw theirs, because
 * they also ask for the volumes, which get a series index of their own.
 */
import { describe, expect, it, test } from 'vitest';
import { getDatatip, getDatatipColor, getOtherSliceDatatip, getRefObjTooltip } from '../interaction/tooltips';
import { drawChart } from './draw-chart';
import { type GivenOptions, makeChart } from './make-chart';

const translations = {
  labelAndValue: '{0}: {1}',
  labelSeries: 'Series',
  labelGroup: 'Group',
  labelValue: 'Value',
  labelX: 'X',
  labelY: 'Y',
  labelZ: 'Size',
  labelHigh: 'High',
  labelLow: 'Low',
  labelOpen: 'Open',
  labelClose: 'Close',
  labelVolume: 'Volume',
  labelQ1: 'Q1',
  labelQ2: 'Median',
  labelQ3: 'Q3',
  labelOther: 'Other',
};
const make = (options: GivenOptions) => makeChart({ translations, ...options });

// Parts without a value are left out, as the series where it has no name. A group named 0 is kept,
// so the check can't be for falsy values. Nested groups are listed from the inside out, and an
// empty name among them is skipped. A `shortDesc` replaces the whole text.
test.each<[string, GivenOptions, string]>([
  ['a bar', { groups: ['May'], series: [{ name: 'A', items: [5] }] }, 'Series: A; Group: May; Value: 5'],
  ['an hour', { groups: [{ id: 0, name: 0 }], series: [{ items: [5] }] }, 'Group: 0; Value: 5'],
  [
    'a group in others',
    {
      groups: [{ name: '2026', groups: [{ name: 'Q1', groups: [{ id: 1, name: '' }] }] }],
      series: [{ items: [5] }],
    },
    'Group: Q1; 2026; Value: 5',
  ],
  ['a range', { series: [{ name: 'A', items: [{ low: 2, high: 4 }] }] }, 'Series: A; High: 4; Low: 2'],
  [
    'a bubble',
    { type: 'bubble', series: [{ name: 'A', items: [{ x: 1, y: 2, z: 3 }] }] },
    'Series: A; X: 1; Y: 2; Size: 3',
  ],
  [
    'a box',
    { type: 'boxPlot', series: [{ items: [{ low: 1, q1: 2, q2: 3, q3: 4, high: 5 }] }] },
    'High: 5; Q3: 4; Median: 3; Q1: 2; Low: 1',
  ],
  [
    'a line beside a stock',
    { type: 'stock', timeAxisType: 'disabled', series: [{ name: 'Average', type: 'line', items: [5] }] },
    'Series: Average; Value: 5',
  ],
  ['a series that has a number', { series: [{ id: 2024, items: [5] }] }, 'Series: 2024; Value: 5'],
  ['what describes itself', { series: [{ items: [{ value: 1, shortDesc: 'The first' }] }] }, 'The first'],
])('%s is described value by value', (_, options, text) => {
  expect(getDatatip(make(options), 0, 0, null, false)).toBe(text);
});

describe('a stock', () => {
  const items = [{ open: 2, close: 1, high: 3, low: 0, volume: 900 }];
  const stock = {
    type: 'stock',
    groups: ['2026-05-01'],
    series: [{ id: 'copper', items }],
    timeAxisType: 'disabled',
  };

  it.each([900, undefined])('has its tips also after its average, with the volume %s', (volume) => {
    const series = [
      { type: 'line', items: [5] },
      { id: 'copper', items: [{ open: 2, close: 1, volume }] },
    ];
    const styleDefaults = { stockFallingColor: 'black' };
    const chart = drawChart({ translations, ...stock, series, styleDefaults }, 400, 300);
    // The volumes are the last.
    const last = volume ? 2 : 1;
    // With a volume the last index belongs to the volumes, without one to the stock itself. Both
    // have to lead to the same tip and to the falling colour, since the close of 1 is below the
    // open of 2.
    expect(getDatatip(chart, last, 0, null, false)).toContain('Open: 2; Close: 1');
    expect(getDatatipColor(chart, last, 0, null)).toBe('black');
  });

  it('is described with its volume, also where the pointer is at that', () => {
    const chart = drawChart({ translations, ...stock }, 400, 300);
    const text = getDatatip(chart, 0, 0, null, false);
    expect(text).toMatch(/; Open: 2; Close: 1; High: 3; Low: 0; Volume: 900$/);
    // Index 1 isn't in the options: it stands for the volumes of series 0, so its tip and colour
    // must be the same.
    expect(getDatatip(chart, 1, 0, null, false)).toBe(text);
    expect(getDatatipColor(chart, 1, 0, null)).toBe(getDatatipColor(chart, 0, 0, null));
  });
});

it('puts names in as texts, whatever they are', () => {
  const chart = make({ series: [{ name: '<img src=x>', items: [5] }] });
  const table = getDatatip(chart, 0, 0, null, true) as HTMLTableElement;
  expect(table.querySelector('img')).toBeNull();
  // The cells hold label and name without the separator of the text form. The name must arrive
  // with its angle brackets intact and must not create an element.
  expect(table.rows[0].textContent).toBe('Series<img src=x>');
});

describe('a renderer', () => {
  const renderer = ({ id, label, value }: { id: unknown; label: string; value: number }) =>
    `${id} ${label} ${value}`;
  const options = { tooltip: { renderer }, series: [{ id: 'a', items: [{ id: 7, value: 5 }] }] };

  it('makes the tips, but no texts for screen readers', () => {
    const chart = make(options);
    // The 7 is the id of the item and not that of the series. The text form below ignores the
    // renderer and falls back on the series id, because the series has no name.
    expect(getDatatip(chart, 0, 0, null, true)).toBe('7 5 5');
    expect(getDatatip(chart, 0, 0, null, false)).toBe('Series: a; Value: 5');
  });

  it('gets the records of the application for reference objects that have ids', () => {
    const given = { id: 'goal', text: 'Goal', value: 4, shortDesc: 'To reach' };
    const chart = make({ ...options, yAxis: { referenceObjects: [given] } });
    // With an id the renderer is used and receives the `text` as its label. Without one the tip is
    // the `shortDesc`.
    expect(getRefObjTooltip(chart, given, 'yAxis', 0)).toBe('goal Goal 4');
    expect(getRefObjTooltip(chart, { ...given, id: null }, 'yAxis', 0)).toBe('To reach');
  });
});

it('names the slice of all small ones', () => {
  // Each 5 is 5% of the total of 100 and thus below the threshold of 0.1. Their sum of 10 is
  // passed in by the caller, and the name comes from the translations.
  const series = [90, 5, 5].map((value, i) => ({ name: `S${i}`, items: [value] }));
  const chart = make({ type: 'pie', otherThreshold: 0.1, series });
  expect(getOtherSliceDatatip(chart, 10, false)).toBe('Series: Other; Value: 10');
});
