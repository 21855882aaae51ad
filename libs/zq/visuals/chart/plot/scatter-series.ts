/*
 * Draws the series of a scatter or bubble chart that are rendered. The joining lines come first,
 * in one clipped group, and the markers go into the container after them and so lie on top.
 * Scatter markers are drawn series by series, while bubbles of all series are gathered into one
 * list and ordered by size before they are added.
 */
import type { Container, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { getLineType } from '../model/styles';
import { LumoChartRangeMarker } from '../shapes/range-marker';
import { createClippedGroup } from './clipping';
import { _renderLinesForSeries } from './line-series';
import {
  _addMarkersToContainer,
  _getMarkersForSeries,
  _renderMarkersForSeries,
  type ChartMarker,
} from './marker-series';
import { _getCoordsForSeries } from './series-coords';

/** Draws free markers, and the lines that join those of a series. */
export function _renderScatterBubble(chart: Chart, container: Container, bounds: Rectangle): void {
  const all = Array.from({ length: Data.getSeriesCount(chart) }, (_, i) => i);
  const seriesIndices = all.filter((i) => Data.isSeriesRendered(chart, i));
  const joined = seriesIndices.filter((i) => getLineType(chart, i) !== 'none');
  if (joined.length > 0) {
    // The group is shared by all joined series and is only made when there is a line to draw.
    const clipGroup = createClippedGroup(chart, container, bounds);
    for (const i of joined) _renderLinesForSeries(chart, clipGroup, i, _getCoordsForSeries(chart, i), bounds);
  }
  if (Types.isBubble(chart)) renderBubbles(chart, container, seriesIndices, bounds);
  else for (const i of seriesIndices) _renderMarkersForSeries(chart, container, i, bounds);
}

/** Draws the largest bubbles first, so that none hides a smaller one. */
function renderBubbles(
  chart: Chart,
  container: Container,
  seriesIndices: readonly number[],
  bounds: Rectangle,
): void {
  const bubbles = seriesIndices.flatMap((i) => _getMarkersForSeries(chart, i, bounds, null));
  // Range markers count as 0 and so come last, on top.
  const getSize = (bubble: ChartMarker) => (bubble instanceof LumoChartRangeMarker ? 0 : bubble.getWidth());
  // The order runs across series: a bubble 40 wide from the last series is added before one 10
  // wide from the first. Equal ones keep their series order, since the sort is stable.
  bubbles.sort((a, b) => getSize(b) - getSize(a));
  _addMarkersToContainer(chart, container, bubbles, null);
}
