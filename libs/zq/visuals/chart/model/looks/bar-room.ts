/** How much room bars have on a time axis, where they don't stand at equal distances. */
import type { Chart } from '../../chart';
import { isMixedFrequency } from '../chart-types';
import { getGroupCount } from '../data';
import { rememberSeries } from '../remembering';
import { getXVal } from '../values';

interface Rooms {
  /** For each group, in pixels. */
  all: readonly number[];
  least: number;
}

/** From a bar to the nearest other one, in pixels. Infinite for one that stands alone. */
export function getBarRoom(chart: Chart, seriesIndex: number, groupIndex: number): number {
  return getRooms(chart, seriesIndex).all[groupIndex] ?? Number.POSITIVE_INFINITY;
}

/** Whether bars share columns of pixels. */
export function areBarsCrowded(chart: Chart, seriesIndex: number): boolean {
  return getRooms(chart, seriesIndex).least < 1;
}

/** Series with the same times share what is known of them. */
function getRooms(chart: Chart, seriesIndex: number): Rooms {
  return rememberSeries(
    chart.getCache(),
    'barRooms',
    measureRooms,
    chart,
    isMixedFrequency(chart) ? seriesIndex : 0,
  );
}

function measureRooms(chart: Chart, seriesIndex: number): Rooms {
  const places: { group: number; coord: number }[] = [];
  for (let group = 0; group < getGroupCount(chart); group++) {
    const coord = chart.xAxis?.getUnboundedCoordAt(getXVal(chart, seriesIndex, group));
    if (coord != null) places.push({ group, coord });
  }
  places.sort((a, b) => a.coord - b.coord);
  const all: number[] = [];
  let [least, before] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  for (let i = 0; i < places.length; ) {
    const { coord } = places[i];
    let next = i + 1;
    // Bars at the same time can't but hide each other.
    while (next < places.length && places[next].coord === coord) next += 1;
    const after = next < places.length ? places[next].coord - coord : Number.POSITIVE_INFINITY;
    for (; i < next; i++) all[places[i].group] = Math.min(before, after);
    least = Math.min(least, after);
    before = after;
  }
  return { all, least };
}
