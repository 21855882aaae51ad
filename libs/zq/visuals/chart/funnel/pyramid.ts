/*
 * Draws the series of a chart as the slices of one pyramid, centred across the space it is given.
 * Shares of the whole from getSliceData decide where each slice starts and how much it takes. Each
 * slice is built first, because its bounds feed the fill, the label and the finishing step.
 */
import { Agent, ColorUtils, Container, Path, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Styles from '../model/styles';
import { addMargin, finishSlice } from './funnel';
import { LumoChartPyramidSlice } from './pyramid-slice';
import { getSliceData, type SliceData } from './slice-data';
import { createSliceLabel, paintSlice } from './slice-look';

/** The largest gap between two slices, in pixels. */
const MAX_GAP = 6;

/** How wide a pyramid is at most, beside its height. */
const MAX_RATIO = 1.4;

/** Draws a pyramid into a space. */
export function render(chart: Chart, container: Container, room: Rectangle): void {
  const space = addMargin(room);
  // A space of 700 by 300 gives a width of 420 and a left offset of 140; one of 200 by 300 keeps
  // its 200.
  const width = Math.min(space.w, space.h * MAX_RATIO);
  const pyramid = new Container(chart.getCtx());
  pyramid.setTranslate(space.x + (space.w - width) / 2, space.y);
  container.addChild(pyramid);
  for (const data of getSliceData(chart)) renderSlice(chart, pyramid, data, width, space.h);
}

function renderSlice(chart: Chart, pyramid: Container, data: SliceData, width: number, height: number): void {
  const { seriesIndex, startPercent, valuePercent } = data;
  const context = chart.getCtx();
  const ratio = chart.getOptions().styleDefaults.threeDEffect === 'on' ? 1 : 0;
  // With the 3D effect the gap is the full 6 pixels, whatever getDataItemGaps returns.
  const gap = ratio > 0 ? MAX_GAP : MAX_GAP * Styles.getDataItemGaps(chart);
  const slice = new LumoChartPyramidSlice(context, width, height, startPercent, valuePercent, ratio, gap);
  const { sliceBounds } = slice._getPath();
  const { x, y, w, h } = sliceBounds;
  // From right to left, x counts as the right edge, so the box starts w further left.
  const box = new Rectangle(Agent.isRightToLeft(context) ? x - w : x, y, w, h);
  const color = Styles.getColor(chart, seriesIndex, 0);
  if (ratio > 0) {
    // The slice itself takes the brighter colour, and its two added faces the plain and the darker
    // one.
    paintSlice(chart, seriesIndex, slice, ColorUtils.getBrighter(color, 0.3), box);
    const [mainFace, sideFace] = [new Path(context), new Path(context)];
    paintSlice(chart, seriesIndex, mainFace, color, box);
    paintSlice(chart, seriesIndex, sideFace, ColorUtils.getDarker(color, 0.25), box);
    slice.addFaces(mainFace, sideFace);
  } else {
    paintSlice(chart, seriesIndex, slice, color, box);
  }
  pyramid.addChild(slice);
  // In the middle a slice is only half as much narrower as at its top.
  const middle = 1 - startPercent - valuePercent / 2;
  // A slice with start 0.2 and value 0.4 has its middle at 0.6, so its label may use 60% of the
  // width, less margins. If it doesn't fit, the slice stays without one.
  const label = createSliceLabel(chart, seriesIndex, color, width * middle, h, slice);
  if (label) slice.addLabel(label);
  finishSlice(chart, slice, seriesIndex, box);
}
