/*
 * Turns the items of each bar series into shapes, then writes their labels in a second pass over
 * what was drawn. Each shape is kept in a record with its indices and colour, from which the
 * labels of single bars and of whole stacks are described alike. Groups are thinned out and narrow
 * bars widened before a shape is made, and items without bar info leave no record. Every shape is
 * also tied to its item through a peer and listed by series among the chart's current markers.
 */
import { type Container, type Rectangle, Stroke } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartObjPeer } from '../interaction/object-peer';
import { type BarInfo, getBarInfo } from '../model/bars';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import * as Styles from '../model/styles';
import { LumoChartBar } from '../shapes/bar';
import { LumoChartPolarBar } from '../shapes/polar-bar';
import { getDrawnBarGroups, widenBar } from './bar-filter';
import { _renderDataLabel, type LabelledItem, type RangeEnd } from './data-labels';
import { getRectangleFill } from './fills';
import type { BarSide } from './label-positions';
import { getRenderedSeries } from './series-coords';
import { renderStackLabels } from './stack-labels';

/** Draws all bars into a group that cuts them off at the edges, and their labels beside it. */
export function _renderBars(
  chart: Chart,
  clipGroup: Container,
  container: Container,
  bounds: Rectangle,
): void {
  const seriesIndices = getRenderedSeries(chart, 'bar');
  const bars = seriesIndices.map((i) => renderBarsForSeries(chart, clipGroup, i, bounds));
  // Labels are written in the order of the series, and writeLabel drops one whose room is already
  // taken. Where two would collide, the earlier series keeps its label.
  for (const drawn of bars) {
    chart._currentMarkers.push(drawn.map(({ bar }) => bar));
    for (const bar of drawn) renderBarLabels(chart, container, bar);
  }
  if (Styles.isStackLabelRendered(chart)) {
    const items = bars.flat().map((drawn) => describeBar(chart, drawn));
    renderStackLabels(chart, container, items);
  }
}

/**
 * What the label pass needs to know of a bar, so that neither its colour nor whether it is a range
 * must be worked out again.
 */
interface DrawnBar {
  bar: LumoChartBar | LumoChartPolarBar;
  seriesIndex: number;
  groupIndex: number;
  color: string;
  isRange: boolean;
}

function renderBarsForSeries(
  chart: Chart,
  container: Container,
  seriesIndex: number,
  bounds: Rectangle,
): DrawnBar[] {
  const bars: DrawnBar[] = [];
  const isRange = Data.isRangeSeries(chart, seriesIndex);
  for (const groupIndex of getDrawnBarGroups(chart, seriesIndex)) {
    if (!Data.isDataItemRendered(chart, seriesIndex, groupIndex)) continue;
    const info = getBarInfo(chart, seriesIndex, groupIndex);
    // Skipped items leave no gap in the list, so a position in it is not a group index. That is
    // why the record carries its own.
    if (!info) continue;
    const color = getBarColor(chart, seriesIndex, groupIndex);
    // Only the shape gets the widened edges: in a crowded chart, 10.2 to 10.6 becomes 10 to 11.
    // The peer below still gets the data position from the info as it was.
    const bar = createBar(chart, seriesIndex, groupIndex, widenBar(chart, seriesIndex, info), color, bounds);
    container.addChild(bar);
    LumoChartObjPeer.associate(bar, chart, seriesIndex, groupIndex, null, info.dataPos);
    bars.push({ bar, seriesIndex, groupIndex, color, isRange });
  }
  return bars;
}

function getBarColor(chart: Chart, seriesIndex: number, groupIndex: number): string {
  // The only bars of a stock chart are those of the volumes.
  const getColor = Types.isStock(chart) ? Styles.getStockVolumeColor : Styles.getColor;
  return getColor(chart, seriesIndex, groupIndex);
}

function createBar(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  { axisCoord, baselineCoord, endCoord, x1, x2 }: BarInfo,
  color: string,
  bounds: Rectangle,
): LumoChartBar | LumoChartPolarBar {
  const pattern = Styles.getPattern(chart, seriesIndex, groupIndex);
  // Around a centre, edges are angles.
  const width = Types.isPolar(chart) ? (x2 - x1) * Math.max(baselineCoord, endCoord) : x2 - x1;
  // For a polar bar the width is the arc at its outer radius. An angle of 0.1 at radius 200 makes
  // 20 pixels, wide enough for a gradient; 0.01 makes 2, which gets a plain colour.
  const fill = getRectangleFill(chart, color, pattern, width);
  const borderColor = Styles.getBorderColor(chart, seriesIndex, groupIndex);
  const stroke = borderColor
    ? new Stroke(borderColor, 1, Styles.getBorderWidth(chart, seriesIndex, groupIndex))
    : null;
  const className = Styles.getClassName(chart, seriesIndex, groupIndex);
  const style = Styles.getStyle(chart, seriesIndex, groupIndex);
  // A fixed pair, so that it can be spread into two parameters of setStyleProperties; setLook
  // takes it whole.
  const selectionColors = [Styles.getSelectedInnerColor(chart), Styles.getSelectedOuterColor(chart)] as const;
  let bar: LumoChartBar | LumoChartPolarBar;
  if (Types.isPolar(chart)) {
    bar = new LumoChartPolarBar(chart, axisCoord, baselineCoord, endCoord, x1, x2, bounds);
    bar.setLook(fill, stroke, color, selectionColors, className, style);
  } else {
    bar = new LumoChartBar(chart, axisCoord, baselineCoord, endCoord, x1, x2);
    bar.setStyleProperties(fill, stroke, color, ...selectionColors, className, style);
  }
  // The selected state is applied only to selectable bars, so a selected item that can't be
  // selected looks like the others.
  if (Styles.isSelectable(chart, seriesIndex, groupIndex)) {
    bar.setSelectable(true);
    if (Data.isDataSelected(chart, seriesIndex, groupIndex)) bar.setSelected(true);
  }
  return bar;
}

// Labels

function renderBarLabels(chart: Chart, container: Container, drawn: DrawnBar): void {
  // While the user moves the chart, labels would jump from bar to bar.
  if (chart.getOptions()._duringZoomAndScroll) return;
  // A bar that is no range still needs one pass, with no end given.
  const ends: (RangeEnd | undefined)[] = drawn.isRange ? ['low', 'high'] : [undefined];
  for (const end of ends) _renderDataLabel(chart, container, describeBar(chart, drawn, end));
}

function describeBar(
  chart: Chart,
  { bar, seriesIndex, groupIndex, color }: DrawnBar,
  end?: RangeEnd,
): LabelledItem {
  const barSide = getBarSide(chart, bar, end === 'low');
  return { seriesIndex, groupIndex, bounds: bar.getDimensionsSelf(), color, end, barSide };
}

/** @param isStart asks for the side of the baseline */
function getBarSide(chart: Chart, bar: DrawnBar['bar'], isStart = false): BarSide | undefined {
  if (bar instanceof LumoChartPolarBar) return undefined;
  // The comparison comes first, then the result is flipped for the baseline side. In a vertical
  // chart, a baseline at 300 and an end at 120 give 'top', and 'bottom' for the low end of a
  // range. A bar without length counts as not forward, so its label goes to the top or left.
  const isForward = bar._endCoord > bar._baselineCoord !== isStart;
  if (Types.isHorizontal(chart)) return isForward ? 'right' : 'left';
  return isForward ? 'bottom' : 'top';
}
