/*
 * Makes one box for each item that has edges across the axis and five finite coordinates along it.
 * The centre and width taken from those edges serve both the box and the item's markers, so the
 * two stay lined up. Boxes are listed by series among the chart's current markers, and each is
 * tied to its item through a peer placed at the median.
 */
import { type Container, Point, type Rectangle, SelectionEffectUtils } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartObjPeer } from '../interaction/object-peer';
import { getEdges } from '../model/bars';
import { convertAxisCoord } from '../model/coordinates';
import * as Data from '../model/data';
import * as Styles from '../model/styles';
import { LumoChartBoxAndWhisker } from '../shapes/box-and-whisker';
import { _renderBoxPlotMarkers } from './marker-series';
import { getDrawnGroups, getRenderedSeries, getValueAxis, getValueCoord } from './series-coords';

/** Draws all boxes into a group that cuts them off at the edges, and the values outside them beside it. */
export function _renderBoxPlots(
  chart: Chart,
  clipGroup: Container,
  container: Container,
  bounds: Rectangle,
): void {
  for (const seriesIndex of getRenderedSeries(chart, 'boxPlot')) {
    const boxes: LumoChartBoxAndWhisker[] = [];
    const [first, last] = getDrawnGroups(chart, seriesIndex);
    for (let groupIndex = first; groupIndex <= last; groupIndex++) {
      if (!Data.isDataItemRendered(chart, seriesIndex, groupIndex)) continue;
      const edges = getEdges(chart, seriesIndex, groupIndex);
      if (!edges) continue;
      // Edges at 40 and 60 give a centre of 50 and a width of 20.
      const xCoord = (edges[0] + edges[1]) / 2;
      const width = edges[1] - edges[0];
      const box = createBox(chart, seriesIndex, groupIndex, xCoord, width, bounds);
      if (box) {
        clipGroup.addChild(box);
        boxes.push(box);
      }
      // This stands outside the check for a box, so an item whose quartiles are incomplete still
      // gets its markers drawn.
      _renderBoxPlotMarkers(chart, container, seriesIndex, groupIndex, bounds, xCoord, width);
    }
    chart._currentMarkers.push(boxes);
  }
}

function createBox(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  xCoord: number,
  width: number,
  bounds: Rectangle,
): LumoChartBoxAndWhisker | null {
  const item = Data.getDataItem(chart, seriesIndex, groupIndex);
  // A plain number has no quartiles to draw.
  if (typeof item !== 'object' || !item) return null;
  const axis = getValueAxis(chart, seriesIndex);
  const { q1, q2, q3 } = item;
  // Without whiskers the box stands for itself.
  const values = [item.low ?? q1, q1, q2, q3, item.high ?? q3];
  const coords = values.map((value) => getValueCoord(axis, value));
  if (!isWhole(coords)) return null;
  const look = Styles.getBoxPlotStyle(chart, seriesIndex, groupIndex);
  const box = new LumoChartBoxAndWhisker(chart, xCoord, width, ...coords, look);
  if (Styles.isSelectable(chart, seriesIndex, groupIndex)) {
    box.setCursor(SelectionEffectUtils.getSelectingCursor());
    if (Data.isDataSelected(chart, seriesIndex, groupIndex)) box.setSelected(true);
  }
  const median = convertAxisCoord(chart, new Point(xCoord, coords[2]), bounds);
  LumoChartObjPeer.associate(box, chart, seriesIndex, groupIndex, null, median);
  return box;
}

type BoxCoords = [low: number, q1: number, q2: number, q3: number, high: number];

/**
 * Number.isFinite turns down null as well as NaN, where the global isFinite would take null for 0.
 * The length isn't checked; the caller supplies five values.
 */
function isWhole(coords: (number | null)[]): coords is BoxCoords {
  return coords.every(Number.isFinite);
}
