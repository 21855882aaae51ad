/*
 * Checks how a chart works out which items are selected and how a pie gathers its small series
 * into one slice. The model functions read everything from a chart built by makeChart, so the
 * tests vary its options and look at what comes back. A completed selection is written back into
 * the chart's options and later reads start from it, which is why some tests read it more than
 * once.
 */
import { describe, expect, it } from 'vitest';
import type { Chart } from '../chart';
import * as Data from '../model/data';
import { LumoChartDataItem } from '../model/data-item';
import * as Pie from '../model/pie-data';
import { type GivenOptions, makeChart } from './make-chart';

const peer = (id: unknown, series: string, group: string) => ({
  getDataItemId: () => id,
  getSeries: () => series,
  getGroup: () => group,
});

/** A chart that has drawn one item. */
function makeDrawn(options: GivenOptions, ...peers: ReturnType<typeof peer>[]): Chart {
  // The peers are put on the chart itself, so the selection can be completed from known ids,
  // series and groups without drawing.
  return Object.assign(makeChart(options), { getChartObjPeers: () => peers });
}

describe('the selection', () => {
  it('is completed from what is drawn', () => {
    const chart = makeDrawn(
      { selection: ['x', { id: 'y' }, 'gone'] },
      peer('x', 'S', 'G'),
      peer('y', 'T', 'H'),
    );
    // An entry that no peer matches, such as 'gone', is kept with its id alone instead of being
    // dropped.
    const completed = [
      { id: 'x', series: 'S', group: 'G' },
      { id: 'y', series: 'T', group: 'H' },
      { id: 'gone' },
    ];
    expect(Data.getInitialSelection(chart)).toEqual(completed);
    expect(chart.getOptions().selection).toEqual(completed);
  });

  it('never changes the keys of a data provider', () => {
    // This key has the same shape as a selection entry for the item with the id 5. It has to be
    // matched as a whole, so the first item is selected and the second, whose id is 5, is not.
    const key = { id: 5 };
    const items = [
      { id: { id: 5 }, value: 1 },
      { id: 5, value: 2 },
    ];
    const options = { data: {}, selection: [key], groups: ['g', 'h'], series: [{ id: 'S', items }] };
    const chart = makeDrawn(options, peer({ id: 5 }, 'S', 'g'));
    // The second round starts from the selection that the first one completed. Clearing the cache
    // forces the work to be done again, and the key must not be wrapped twice.
    for (let zoom = 0; zoom < 2; zoom++) {
      chart.getCache().clearCache();
      expect(Data.getInitialSelection(chart)).toEqual([{ id: { id: 5 }, series: 'S', group: 'g' }]);
      expect([0, 1].map((i) => Data.isDataSelected(chart, 0, i))).toEqual([true, false]);
    }
    expect(key).toEqual({ id: 5 });
  });

  it('names items by their ids, or else by their series and group', () => {
    const series = [{ id: 'S', items: [{ id: 'a', items: [1, 2] }, 2, 3] }];
    const isSelected = (selection: unknown[]) => {
      const chart = makeChart({ series, groups: ['g', 'h', 'i'], selection });
      return [0, 1, 2].map((i) => Data.isDataSelected(chart, 0, i));
    };
    expect(isSelected(['a', { series: 'S', group: 'h' }])).toEqual([true, true, false]);
    // Where an entry has an id, its series and group are not used for matching: item 1 is in group
    // 'h' but stays unselected.
    expect(isSelected([{ id: 'a', series: 'S', group: 'h' }])).toEqual([true, false, false]);
    // A nested item without an id of its own is named by its parent's id and its index, so 'a; 1'
    // is the second one in 'a'.
    const chart = makeChart({ series, groups: ['g', 'h', 'i'], selection: ['a; 1'] });
    expect([0, 1].map((i) => Data.isDataSelected(chart, 0, 0, i))).toEqual([false, true]);
  });
});

describe('a pie', () => {
  const makePie = (change: GivenOptions = {}) =>
    makeChart({
      type: 'pie',
      groups: ['g'],
      otherThreshold: 0.1,
      series: [30, 50, 15, 3, 2, null, -4].map((value, i) => ({ id: `s${i}`, items: [value] })),
      ...change,
    });

  it('puts small series into one slice, and orders the others', () => {
    // The positive values add up to 100, so a threshold of 0.1 gathers those below 10: 3 and 2,
    // which make 5. The null and the -4 are listed with them but add nothing to that sum.
    const { rendered, other } = Pie._getSeriesIndicesArrays(makePie());
    expect([rendered, other, Pie.getOtherVal(makePie())]).toEqual([[0, 1, 2], [3, 4, 5, 6], 5]);
    expect(Pie.getRenderedSeriesIndices(makePie({ sorting: 'ascending' }))).toEqual([2, 0, 1]);
    // Sorting that is merely 'on' puts the largest first: 50, 30, 15.
    expect(Pie.getRenderedSeriesIndices(makePie({ sorting: 'on' }))).toEqual([1, 0, 2]);
    expect(Pie.getRenderedSeriesIndices(makePie({ otherThreshold: 0 }))).toHaveLength(7);
    // A hidden series no longer counts towards the slice, so of 3 and 2 only 2 is left.
    expect(Pie.getOtherVal(makePie({ hiddenCategories: ['s3'] }))).toBe(2);
  });

  it('selects that slice with the last of its series', () => {
    const pie = makePie();
    const ids = Pie.getOtherSliceIds(pie);
    expect(ids[0]).toEqual(new LumoChartDataItem('["s3","g"]', 's3', 'g'));
    expect(Pie.isOtherSliceSelected(pie, ids)).toBe(true);
    // One missing id is enough to leave the slice unselected, and a pie without such a slice never
    // reports it as selected, even for an empty list.
    expect(Pie.isOtherSliceSelected(pie, ids.slice(1))).toBe(false);
    expect(Pie.isOtherSliceSelected(makePie({ otherThreshold: 0 }), [])).toBe(false);
  });
});
