/*
 * Checks the objects that stand for a chart's items and series: their order within a group,
 * keyboard moves between them, their ids and spoken labels, and how selections and marquees find
 * them. Cases about pure lookups use a chart that is never drawn and register objects by hand
 * where needed. Cases about positions, focus or selection draw the chart first, since drawing
 * creates the objects that they ask for by series and group index.
 */
import { describe, expect, it } from 'vitest';
import { type Displayable, LumoKeyboardEvent, Obj, Rect } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { getBoundedObjs, processIds, setInitialSelection } from '../interaction/event-utils';
import { LumoChartObjPeer } from '../interaction/object-peer';
import { LumoChartDataItem } from '../model/data-item';
import { getSliceId, OTHER_ID } from '../model/pie-data';
import { drawChart } from './draw-chart';
import { type GivenOptions, makeChart } from './make-chart';

const draw = (options: GivenOptions, direction?: string) => drawChart(options, 500, 400, direction);

describe('the items of a group', () => {
  const makeGroup = (stack: string) =>
    makeChart({ type: 'line', stack, groups: ['g'], series: [5, 5, 3].map((value) => ({ items: [value] })) });
  // Taken off the class and called bare, these static methods have no `this` to rely on.
  const {
    _findNextUpSeries: up,
    _findNextDownSeries: down,
    _findFirstSeriesInGroup: first,
  } = LumoChartObjPeer;

  it('lie over each other by their values, and equal ones by their series', () => {
    const chart = makeGroup('off');
    // The values are 5, 5 and 3. Going up from the 3 leads to series 0, the lower of the two equal
    // ones, then to series 1, and then nowhere; going down takes the same way back. Without the
    // tie rule, one of the equal items could not be reached.
    expect([0, 1, 2].map((i) => up(chart, i, 0))).toEqual([1, null, 0]);
    expect([0, 1, 2].map((i) => down(chart, i, 0))).toEqual([2, 0, null]);
  });

  it('count in a stack only if they were drawn', () => {
    const chart = makeGroup('on');
    // Series 0 gets no object, so in the stack series 1 is the lowest, with nothing below it,
    // although series 0 has a value.
    for (const i of [1, 2]) chart.registerObject(new LumoChartObjPeer(chart, [], i, 0));
    expect([up(chart, 1, 0), down(chart, 1, 0), first(chart, 0)]).toEqual([2, null, 1]);
  });
});

describe('the keyboard', () => {
  const { UP_ARROW, DOWN_ARROW, LEFT_ARROW, RIGHT_ARROW } = LumoKeyboardEvent;
  /** Where keys lead one after the other from the first item: the series and the group. */
  function follow(chart: Chart, ...keys: number[]): number[] {
    // Each press starts from the peer that the last one returned, with an event that holds nothing
    // but a key code.
    const press = (peer: LumoChartObjPeer, keyCode: number) =>
      peer.getNextNavigable({ keyCode } as LumoKeyboardEvent) as LumoChartObjPeer;
    const peer = keys.reduce(press, chart.getObject(0, 0)!);
    return [peer.getSeriesIndex(), peer.getGroupIndex()];
  }
  const series = [
    { id: 'a', items: [1, null, 1, 1] },
    { id: 'b', items: [2, 2, 2, 2] },
  ];
  const bars = { type: 'bar', groups: ['q', 'r', 's', 't'], series };

  it('goes from group to group, and from value to value', () => {
    // Series 'a' has no value in the second group, so one step to the right passes over it, from
    // index 0 to 2.
    expect(follow(draw(bars), RIGHT_ARROW)).toEqual([0, 2]);
    // After going up to series 'b', the step to the left stops at index 1, since that series does
    // have a value there.
    expect(follow(draw(bars), RIGHT_ARROW, UP_ARROW, LEFT_ARROW)).toEqual([1, 1]);
    // At the first item there is nothing further left, so the focus stays where it is.
    expect(follow(draw(bars), LEFT_ARROW)).toEqual([0, 0]);
    // Right-to-left reading turns the horizontal keys around. In a horizontal chart the axes swap
    // roles: down goes to the next group and right to the larger value.
    expect(follow(draw(bars, 'rtl'), LEFT_ARROW)).toEqual([0, 2]);
    expect(follow(draw({ ...bars, orientation: 'horizontal' }), DOWN_ARROW, RIGHT_ARROW)).toEqual([1, 2]);
  });

  it('goes from range to range', () => {
    const ranges = [4, 8, 6].map((high, i) => ({ id: i, items: [{ low: 1, high }] }));
    const chart = draw({ type: 'bar', groups: ['q'], series: ranges });
    // All lows are 1, so the highs 4, 8 and 6 set the order: from series 0 up to 2, then to 1. A
    // third press stays there.
    expect(follow(chart, UP_ARROW)).toEqual([2, 0]);
    expect(follow(chart, UP_ARROW, UP_ARROW, UP_ARROW)).toEqual([1, 0]);
  });

  it('finds the reading that is nearest in time, where series have times of their own', () => {
    // The count of readings serves as their value, which puts the second series, at 5, above the
    // first, at 4.
    const read = (...minutes: number[]) =>
      minutes.map((minute) => ({ x: minute * 60_000, y: minutes.length }));
    const chart = draw({
      type: 'line',
      timeAxisType: 'mixedFrequency',
      series: [{ items: read(0, 10, 20, 30) }, { items: read(1, 2, 3, 19, 29) }],
    });
    // Two steps to the right reach minute 20. Going up then picks minute 19, at index 3, and not
    // index 2, which holds minute 3 in the other series.
    expect(follow(chart, RIGHT_ARROW, RIGHT_ARROW, UP_ARROW)).toEqual([1, 3]);
  });

  it('starts from a line where it has been', () => {
    const chart = draw({ ...bars, type: 'line' });
    // The peer of a whole line has a negative group index. Whatever the key, it leads back to the
    // item that had the focus last.
    const line = chart.getChartObjPeers().find((peer) => peer.getGroupIndex() < 0)!;
    chart.EventManager!.setFocus(chart.getObject(0, 2));
    expect(line.getNextNavigable({} as never)).toBe(chart.getObject(0, 2));
  });
});

describe('what is drawn', () => {
  it('stands for an item or a series, and for nothing while the user moves the chart', () => {
    const chart = makeChart({ groups: ['g'], series: [{ id: 'a', items: [3] }] });
    const shape: Displayable = new Rect(chart.getCtx(), 0, 0, 1, 1);
    // Neither a missing shape nor one drawn during zoom and scroll may register an object, so the
    // list is still empty after both calls.
    LumoChartObjPeer.associate(null, chart, 0, 0);
    chart.Options._duringZoomAndScroll = true;
    LumoChartObjPeer.associate(shape, chart, 0, 0);
    expect(chart.getObjects()).toEqual([]);
    chart.Options._duringZoomAndScroll = false;
    // Without a group the shape stands for the series and the id is the series key; with one, the
    // id is a data item.
    LumoChartObjPeer.associate(shape, chart, 0);
    LumoChartObjPeer.associate(shape, chart, 0, 0);
    const ids = chart.getChartObjPeers().map((peer) => peer.getId());
    expect(ids).toEqual(['a', new LumoChartDataItem('["a","g"]', 'a', 'g')]);
    // Two separate instances must count as the same id, since applications and charts each make
    // their own.
    expect(Obj.compareValues(chart.getCtx(), ids[1], new LumoChartDataItem('["a","g"]', 'a', 'g'))).toBe(
      true,
    );
  });

  it('tells screen readers its values and its states', () => {
    const translations = {
      stateSelected: 'Selected',
      stateUnselected: 'Not selected',
      stateDrillable: 'Has details',
    };
    const options = {
      type: 'line',
      selectionMode: 'single',
      drilling: 'on',
      series: [{ name: 'A', items: [5, 6] }],
    };
    // The series has no id and there are no groups, so the item id is made of the series name and
    // the position, here the second item.
    const chart = draw({ ...options, translations, selection: ['["A",1]'] });
    expect(chart.getObject(0, 0)?.getAriaLabel()).toBe('A; 5, Not selected, Has details');
    expect(chart.getObject(0, 1)?.getAriaLabel()).toBe('A; 6, Selected, Has details');
    // Group index -1 asks for the series itself, whose label has no selection state in this mode.
    expect(chart.getObject(0, -1)?.getAriaLabel()).toBe('A, Has details');
  });
});

describe('a selection', () => {
  const bars = {
    type: 'bar',
    selectionMode: 'multiple',
    groups: ['q', 'r', 's', 't'],
    series: [{ id: 'a', items: [1, 2, { id: 'third', value: 3 }, 4] }],
  };
  const getSelected = (chart: Chart) =>
    chart
      .getSelectionHandler()!
      .getSelectedIds()
      .map((item) => (item as LumoChartDataItem).id);

  it('takes ids, and keys of a series and a group', () => {
    const chart = draw(bars);
    // A series and group pair resolves to the item's own id, 'third'. An entry with just a series
    // names no item and is dropped, while an unknown id is kept for data that may come later.
    setInitialSelection(chart, [
      { series: 'a', group: 's' },
      { id: '["a","q"]' },
      { series: 'a' },
      { id: 'yet to come' },
    ]);
    expect(getSelected(chart)).toEqual(['third', '["a","q"]', 'yet to come']);
    expect(chart.getObject(0, 2)?.isSelected()).toBe(true);
    setInitialSelection(chart, []);
    expect(getSelected(chart)).toEqual([]);
  });

  it('keeps what is out of sight', () => {
    // The viewport shows the surroundings of index 3, so the selected first item has no object;
    // its id must stay selected all the same.
    const chart = draw({ ...bars, selection: ['["a","q"]'], xAxis: { viewportMin: 2.6, viewportMax: 3.4 } });
    expect(chart.getObject(0, 0)).toBeNull();
    expect(getSelected(chart)).toEqual(['["a","q"]']);
  });

  it('takes what lies in a marquee, to its very edge', () => {
    const chart = draw(bars);
    const space = chart.__getPlotAreaSpace()!;
    const [first, second] = [0, 1].map((i) => space.x + chart.getObject(0, i)!.getDataPosition()!.x);
    // Null for y and h leaves the marquee unlimited in that direction.
    const find = (x: number, w: number) =>
      getBoundedObjs(chart, { x, w, y: null, h: null }).map((peer) => peer.getGroupIndex());
    // The marquee runs exactly from the first data position to the second, and both edges count as
    // inside. Shifted by 1 pixel, it loses the first item.
    expect(find(first, second - first)).toEqual([0, 1]);
    expect(find(first + 1, second - first)).toEqual([1]);
  });

  it('takes points that others cover', () => {
    const items = Array.from({ length: 4000 }, (_, i) => Math.sin(i));
    const chart = draw({ type: 'line', selectionMode: 'multiple', series: [{ items }] });
    // Most of the 4000 points share pixels and get no object when drawn. The marquee has to supply
    // the others, and the same object again on a second call, so that identity holds.
    expect(chart.getChartObjPeers().length).toBeLessThan(1000);
    const all = getBoundedObjs(chart, { x: null, y: null, w: null, h: null });
    expect(all).toHaveLength(4000);
    expect(getBoundedObjs(chart, { x: null, y: null, w: null, h: null })[3999]).toBe(all[3999]);
  });

  it('tells of the slices behind the one of all small ones', () => {
    // The shares are 90, 5 and 5 percent. Both small ones fall below the threshold of 10 percent
    // and merge.
    const series = [90, 5, 5].map((value, i) => ({ id: `s${i}`, items: [value] }));
    const chart = makeChart({ type: 'pie', otherThreshold: 0.1, series });
    const other = new LumoChartDataItem(OTHER_ID, OTHER_ID, null);
    const ids = [0, 1, 2].map((i) => getSliceId(chart, i));
    // The merged slice is replaced, in its place in the list, by the ids of its members; the order
    // of the rest is kept.
    expect(processIds(chart, [other, ids[0]])).toEqual([ids[1], ids[2], ids[0]]);
  });
});
