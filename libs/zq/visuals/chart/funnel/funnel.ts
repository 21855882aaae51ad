import { Agent, Container, Matrix, Path, Point, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartObjPeer } from '../interaction/object-peer';
import * as Data from '../model/data';
import * as Styles from '../model/styles';
import { addHalo } from '../plot/data-labels';
import { LumoChartFunnelSlice } from './funnel-slice';
import { getSliceData, type SliceData } from './slice-data';
import { createSliceLabel, paintSlice } from './slice-look';

/** The largest gap between two slices, in pixels. */
const MAX_GAP = 4;

/** Around the drawing, in pixels. */
const MARGIN = 6;

/** Draws a funnel into a space. All slices lie on their side, and vertical funnels are turned as a whole. */
export function render(chart: Chart, container: Container, room: Rectangle): void {
  const space = addMargin(room);
  const isVertical = chart.getOptions().orientation === 'vertical';
  const [width, height] = isVertical ? [space.h, space.w] : [space.w, space.h];
  const funnel = new Container(chart.getCtx());
  funnel.setMatrix(isVertical ? getTurn(chart, space) : new Matrix().translate(space.x, space.y));
  container.addChild(funnel);
  for (const data of getSliceData(chart)) renderSlice(chart, funnel, data, width, height);
}

/** What the rings of selected slices need. A pixel is left in any case, since slices are drawn as parts of it. */
export function addMargin({ x, y, w, h }: Rectangle): Rectangle {
  return new Rectangle(x + MARGIN, y + MARGIN, Math.max(w - 2 * MARGIN, 1), Math.max(h - 2 * MARGIN, 1));
}

/** Puts the wide end at the top. */
function getTurn(chart: Chart, { x, y, w, h }: Rectangle): Matrix {
  return Agent.isRightToLeft(chart.getCtx())
    ? new Matrix().rotate(-Math.PI / 2).translate(x, y + h)
    : new Matrix().rotate(Math.PI / 2).translate(x + w, y);
}

function renderSlice(chart: Chart, funnel: Container, data: SliceData, width: number, height: number): void {
  const { seriesIndex, startPercent, valuePercent, fillPercent } = data;
  const context = chart.getCtx();
  const { threeDEffect, funnelBackgroundColor } = chart.getOptions().styleDefaults;
  const gap = MAX_GAP * Styles.getDataItemGaps(chart);
  const ratio = threeDEffect === 'on' ? 1 : 0;
  const slice = new LumoChartFunnelSlice(
    context,
    width,
    height,
    startPercent,
    valuePercent,
    fillPercent,
    ratio,
    gap,
  );
  const { sliceBounds } = slice._getPath();
  const color = Styles.getColor(chart, seriesIndex, 0);
  if (fillPercent === null) {
    paintSlice(chart, seriesIndex, slice, color, sliceBounds);
  } else {
    paintSlice(chart, seriesIndex, slice, funnelBackgroundColor, sliceBounds, true);
    const bar = new Path(context);
    paintSlice(chart, seriesIndex, bar, color, sliceBounds);
    slice.addBar(bar);
  }
  funnel.addChild(slice);
  const labelGround = fillPercent === null || fillPercent > 0.5 ? color : funnelBackgroundColor;
  const label = createSliceLabel(
    chart,
    seriesIndex,
    labelGround,
    slice.getMiddleHeight(),
    sliceBounds.w,
    slice,
  );
  if (label) {
    // It may lie half on the bar and half beside it.
    if (fillPercent !== null) addHalo(label, labelGround);
    slice.addLabel(label);
  }
  finishSlice(chart, slice, seriesIndex, sliceBounds);
}

/** Ties a slice to its series. */
export function finishSlice(chart: Chart, slice: Path, seriesIndex: number, { x, y, w, h }: Rectangle): void {
  if (Styles.isSelectable(chart, seriesIndex, 0)) {
    slice.setSelectable(true);
    if (Data.isDataSelected(chart, seriesIndex, 0)) slice.setSelected(true);
  }
  LumoChartObjPeer.associate(slice, chart, seriesIndex, 0, null, new Point(x + w / 2, y + h / 2));
}
