/*
 * Draws each item of a candlestick series as a body between open and close, with the low and high
 * passed along for the rest of the shape. The extent across the axis comes from the bar info, and
 * the prices are turned into coordinates on the series' value axis. Each shape then gets its
 * looks, its selection state and a peer, and is listed by series among the chart's current
 * markers.
 */
import { type Container, type Fill, Point, SelectionEffectUtils, Stroke } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartObjPeer } from '../interaction/object-peer';
import { getBarInfo } from '../model/bars';
import * as Data from '../model/data';
import * as Styles from '../model/styles';
import { type CandlestickLook, LumoChartCandlestick } from '../shapes/candlestick';
import { getRectangleFill } from './fills';
import { getDrawnGroups, getRenderedSeries, getValueAxis, getValueCoord } from './series-coords';

/** Of a price that hasn't changed, in pixels. Without any height there would be nothing to see. */
const MIN_HEIGHT = 1;

/** Draws the prices of a stock. */
export function _renderCandlesticks(chart: Chart, container: Container): void {
  for (const seriesIndex of getRenderedSeries(chart, 'candlestick')) {
    const candlesticks: LumoChartCandlestick[] = [];
    const [first, last] = getDrawnGroups(chart, seriesIndex);
    for (let groupIndex = first; groupIndex <= last; groupIndex++) {
      if (!Data.isDataItemRendered(chart, seriesIndex, groupIndex)) continue;
      const candlestick = createCandlestick(chart, seriesIndex, groupIndex);
      if (!candlestick) continue;
      container.addChild(candlestick);
      candlesticks.push(candlestick);
    }
    chart._currentMarkers.push(candlesticks);
  }
}

function createCandlestick(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
): LumoChartCandlestick | null {
  const info = getBarInfo(chart, seriesIndex, groupIndex);
  const item = Data.getDataItem(chart, seriesIndex, groupIndex);
  // An item that is a bare number counts as the close: 42 becomes a close of 42 with no open, low
  // or high.
  const { open, close, low, high } = typeof item === 'object' && item ? item : { close: item };
  const axis = getValueAxis(chart, seriesIndex);
  const [openCoord, closeCoord, lowCoord, highCoord] = [open, close, low, high].map((value) =>
    getValueCoord(axis, value),
  );
  // Only the bar info and the close are indispensable. A missing open falls back to the close
  // below, which leaves a body of minimum height, and low and high are passed on even if they are
  // null.
  if (!info || closeCoord === null) return null;
  const { x1, x2, dataPos } = info;
  const candlestick = new LumoChartCandlestick(
    chart.getCtx(),
    (x1 + x2) / 2,
    x2 - x1,
    ...keepVisible(openCoord ?? closeCoord, closeCoord),
    lowCoord,
    highCoord,
  );
  setLooks(chart, candlestick, seriesIndex, groupIndex, x2 - x1);
  if (Styles.isSelectable(chart, seriesIndex, groupIndex)) {
    candlestick.setCursor(SelectionEffectUtils.getSelectingCursor());
    if (Data.isDataSelected(chart, seriesIndex, groupIndex)) candlestick.setSelected(true);
  }
  // The peer gets the exact coordinate of the close, not the one that keepVisible may have
  // shifted.
  LumoChartObjPeer.associate(
    candlestick,
    chart,
    seriesIndex,
    groupIndex,
    null,
    new Point(dataPos.x, closeCoord),
  );
  return candlestick;
}

function keepVisible(open: number, close: number): [open: number, close: number] {
  if (Math.abs(open - close) >= MIN_HEIGHT) return [open, close];
  // An open at 100.2 and a close at 100.4 become 100 and 101: one pixel around their middle, on
  // whole coordinates. The smaller coordinate is returned as the open, so which of the two was
  // higher is lost here.
  const top = Math.round((open + close - MIN_HEIGHT) / 2);
  return [top, top + MIN_HEIGHT];
}

function setLooks(
  chart: Chart,
  candlestick: LumoChartCandlestick,
  seriesIndex: number,
  groupIndex: number,
  width: number,
): void {
  const borderColor = Styles.getBorderColor(chart, seriesIndex, groupIndex);
  const borderWidth = Styles.getBorderWidth(chart, seriesIndex, groupIndex);
  // Both looks share the border, class and style, and differ only in the fill.
  const makeLook = (color: string, fill: Fill): CandlestickLook => ({
    fill,
    color,
    stroke: borderColor ? new Stroke(borderColor, 1, borderWidth) : null,
    className: Styles.getClassName(chart, seriesIndex, groupIndex),
    style: Styles.getStyle(chart, seriesIndex, groupIndex),
  });
  const color = Styles.getColor(chart, seriesIndex, groupIndex);
  const pattern = Styles.getPattern(chart, seriesIndex, groupIndex);
  // The second look is always a plain colour: it passes no pattern, and a width of 0 is below what
  // getRectangleFill needs for a gradient.
  candlestick.setLooks(
    makeLook(color, getRectangleFill(chart, color, pattern, width)),
    makeLook(color, getRectangleFill(chart, color, null, 0)),
    Styles.getSelectedInnerColor(chart),
    Styles.getSelectedOuterColor(chart),
  );
}
