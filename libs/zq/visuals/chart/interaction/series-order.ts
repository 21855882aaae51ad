/** The order in which the items of a group lie over each other: by what they reach up to, and then by their series. */
import type { Chart } from '../chart';
import * as Data from '../model/data';

/** What an item reaches up to. Ranges have no value but their ends. */
function getHeight(chart: Chart, seriesIndex: number, groupIndex: number): number | null {
  return (
    Data.getCumulativeVal(chart, seriesIndex, groupIndex) ?? Data.getHighVal(chart, seriesIndex, groupIndex)
  );
}

/** Whether the series has an item in the group that the keyboard can go to. */
function isThere(chart: Chart, seriesIndex: number, groupIndex: number): boolean {
  return (
    Data.isSeriesRendered(chart, seriesIndex) &&
    getHeight(chart, seriesIndex, groupIndex) !== null &&
    (!Data.isStacked(chart) || chart.getObject(seriesIndex, groupIndex) !== null)
  );
}

/** @param direction 1 for upwards, -1 for downwards */
function findNextSeries(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  direction: 1 | -1,
): number | null {
  const reach = (i: number) => getHeight(chart, i, groupIndex) ?? 0;
  const start = reach(seriesIndex);
  const count = Data.getSeriesCount(chart);
  let next: number | null = null;
  for (let step = 0; step < count; step++) {
    const i = direction === 1 ? step : count - 1 - step;
    const distance = direction * (reach(i) - start);
    const isBeyond = distance > 0 || (distance === 0 && direction * (i - seriesIndex) > 0);
    const isNearer = next === null || distance < direction * (reach(next) - start);
    if (isBeyond && isNearer && isThere(chart, i, groupIndex)) next = i;
  }
  return next;
}

/** The series whose item lies next above that of another one, if there is any. */
export function _findNextUpSeries(chart: Chart, seriesIndex: number, groupIndex: number): number | null {
  return findNextSeries(chart, seriesIndex, groupIndex, 1);
}

export function _findNextDownSeries(chart: Chart, seriesIndex: number, groupIndex: number): number | null {
  return findNextSeries(chart, seriesIndex, groupIndex, -1);
}

/** The first series that has drawn an item in the group: the bottom of a stack. */
export function _findFirstSeriesInGroup(chart: Chart, groupIndex: number): number | null {
  for (let i = 0; i < Data.getSeriesCount(chart); i++) {
    if (isThere(chart, i, groupIndex) && chart.getObject(i, groupIndex)) return i;
  }
  return null;
}
