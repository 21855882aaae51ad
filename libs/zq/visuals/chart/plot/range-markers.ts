/*
 * Builds one marker object per range, holding a symbol for the low end and one for the high end.
 * The exported function walks the drawn groups and skips those that need no marker; its helper
 * places both ends, makes and styles the two symbols, then joins them and ties the pair to its
 * data item. Nothing is drawn here, since the caller gets the list.
 */
import type { Rectangle } from 'zqs/zqlumo-toolkit';
import { Point } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartObjPeer } from '../interaction/object-peer';
import * as Data from '../model/data';
import * as Styles from '../model/styles';
import { LumoChartRangeMarker } from '../shapes/range-marker';
import { getItemPosition, needsMarker } from './marker-positions';
import { addLooks, createSymbol } from './marker-shapes';
import { getDrawnGroups } from './series-coords';

/** Marks both ends of each range of an area. */
export function _getRangeMarkersForSeries(
  chart: Chart,
  seriesIndex: number,
  bounds: Rectangle,
): LumoChartRangeMarker[] {
  const markers: LumoChartRangeMarker[] = [];
  if (!Data.isSeriesRendered(chart, seriesIndex)) return markers;
  const [first, last] = getDrawnGroups(chart, seriesIndex);
  for (let groupIndex = first; groupIndex <= last; groupIndex++) {
    if (!needsMarker(chart, seriesIndex, groupIndex)) continue;
    const marker = createRangeMarker(chart, seriesIndex, groupIndex, bounds);
    if (marker) markers.push(marker);
  }
  return markers;
}

function createRangeMarker(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  bounds: Rectangle,
): LumoChartRangeMarker | null {
  const [low, high] = [Data.getLowVal, Data.getHighVal].map((getValue) =>
    getItemPosition(chart, seriesIndex, groupIndex, getValue(chart, seriesIndex, groupIndex), bounds),
  );
  // One end without a position drops the pair, so a range is never marked at a single end.
  if (!low || !high || !Data.isDataItemRendered(chart, seriesIndex, groupIndex)) return null;
  const size = Styles.getMarkerSize(chart, seriesIndex, groupIndex);
  const [lowMarker, highMarker] = [low, high].map(({ x, y }) => {
    const info = { seriesIndex, groupIndex, x, y, size };
    const marker = createSymbol(chart, info);
    addLooks(chart, marker, info);
    return marker;
  });
  const marker = new LumoChartRangeMarker(chart.getCtx(), lowMarker, highMarker);
  // The item's own point is halfway between its ends: (100, 40) and (100, 80) give (100, 60).
  const middle = new Point((low.x + high.x) / 2, (low.y + high.y) / 2);
  LumoChartObjPeer.associate(marker, chart, seriesIndex, groupIndex, null, middle);
  return marker;
}
