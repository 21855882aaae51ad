import {
  AnimFadeIn,
  AnimPopIn,
  CustomAnimation,
  type Displayable,
  type LogicalObject,
  ParallelPlayable,
  Playable,
  SequentialPlayable,
  SimpleMarker,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartFunnelSlice } from '../funnel/funnel-slice';
import { LumoChartPyramidSlice } from '../funnel/pyramid-slice';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { LumoChartBar } from '../shapes/bar';
import { LumoChartBoxAndWhisker } from '../shapes/box-and-whisker';
import { LumoChartCandlestick } from '../shapes/candlestick';
import { LumoChartLineArea } from '../shapes/line-area';
import { LumoChartLineMarker } from '../shapes/line-marker';
import { LumoChartPolarBar } from '../shapes/polar-bar';
import { LumoChartRangeMarker } from '../shapes/range-marker';
import { addParams, animateParams } from '../shapes/shape-animations';

/** Markers wait until the lines have nearly reached their places. In seconds. */
const MARKER_DELAY = 0.8;

type GrowingShape = LumoChartBar | LumoChartPolarBar | LumoChartCandlestick | LumoChartBoxAndWhisker;

/**
 * What a chart plays when it appears: everything grows to what has been drawn. All shapes stand in their start states
 * afterwards, so the result must be played, or stopped at its end.
 * @param _type of the option `animationOnDisplay`
 * @param duration seconds
 * @returns nothing if there is nothing to animate
 */
export function createAnim(chart: Chart, _type: string, duration: number): Playable | null {
  if (Types.isPie(chart)) return chart.pieChart?.getDisplayAnim(duration) ?? null;
  const playables = Types.isBLAC(chart)
    ? _animBarLineArea(chart, duration)
    : _animBubbleScatterFunnelPyramid(chart, duration);
  if (playables.length === 0) return null;
  const labels = chart.getDataLabels();
  // They would stand where nothing is yet.
  if (labels.length > 0)
    playables.push(new AnimFadeIn(chart.getCtx(), labels, duration / 4, duration * 0.75));
  return new ParallelPlayable(chart.getCtx(), playables);
}

function getShape(peer: LogicalObject): Displayable | undefined {
  return peer.getDisplayables?.()?.[0];
}

export function _animBarLineArea(chart: Chart, duration: number): Playable[] {
  const playables: Playable[] = [];
  const markers: Displayable[] = [];
  for (const peer of chart.getChartObjPeers()) {
    const shape = getShape(peer);
    if (isGrowing(shape)) {
      playables.push(shape.getDisplayAnim(duration));
    } else if (shape instanceof LumoChartLineArea) {
      const isLine = Data.getSeriesType(chart, peer.getSeriesIndex()) === 'line';
      playables.push(isLine ? _getLinePlayable(shape, duration) : _getAreaPlayable(shape, duration));
    } else if (isSeenMarker(shape)) {
      markers.push(shape);
    }
  }
  if (markers.length > 0) {
    // A short animation has no time to wait so long.
    const delay = duration > MARKER_DELAY ? MARKER_DELAY : duration / 2;
    playables.push(new AnimFadeIn(chart.getCtx(), markers, duration - delay, delay));
  }
  return playables;
}

function isGrowing(shape?: Displayable): shape is GrowingShape {
  return (
    shape instanceof LumoChartBar ||
    shape instanceof LumoChartPolarBar ||
    shape instanceof LumoChartCandlestick ||
    shape instanceof LumoChartBoxAndWhisker
  );
}

function isSeenMarker(shape?: Displayable): shape is SimpleMarker | LumoChartRangeMarker {
  if (shape instanceof LumoChartLineMarker) return shape.isSelected();
  return shape instanceof SimpleMarker || shape instanceof LumoChartRangeMarker;
}

export function _animBubbleScatterFunnelPyramid(chart: Chart, duration: number): Playable[] {
  const playables: Playable[] = [];
  const markers: Displayable[] = [];
  for (const object of chart.getObjects()) {
    const shape = getShape(object);
    if (shape instanceof SimpleMarker) markers.push(shape);
    else if (shape instanceof LumoChartFunnelSlice || shape instanceof LumoChartPyramidSlice) {
      playables.push(_getFunnelPyramidPlayable(chart, shape, duration));
    }
  }
  if (markers.length > 0) playables.push(new AnimPopIn(chart.getCtx(), markers, true, duration));
  return playables;
}

/** Moves a slice to its place, and then fills it. */
export function _getFunnelPyramidPlayable(
  chart: Chart,
  slice: LumoChartFunnelSlice | LumoChartPyramidSlice,
  duration: number,
): Playable {
  const end = slice.getAnimParams();
  const [start, middle] = [[...end], [...end]];
  start[0] = 0;
  if (Types.isFunnel(chart)) start[2] = middle[2] = 0;
  const moving = animateParams(slice, duration / 2, start, middle);
  const filling = new CustomAnimation(chart.getCtx(), slice, duration / 2);
  addParams(filling, slice, end);
  return new SequentialPlayable(chart.getCtx(), moving, filling);
}

/** Lets a line rise and fall from a flat one to its own course. */
export function _getLinePlayable(line: LumoChartLineArea, duration: number): Playable {
  return flatten(line, duration, _getMeanPoints(line.getAnimParams()));
}

/** Lets an area rise from its baseline. */
export function _getAreaPlayable(area: LumoChartLineArea, duration: number): Playable {
  return flatten(area, duration, area.getBaseline());
}

function flatten(shape: LumoChartLineArea, duration: number, level: number): Playable {
  const [coords, baseCoords] = [shape.getCoords(), shape.getBaseCoords()];
  shape.dropFilteredCoords();
  const end = shape.getAnimParams();
  const start = end.map((value, i) => (isValueCoord(value, i) ? level : value));
  const animation = animateParams(shape, duration, start, end);
  // The numbers don't say which groups the points belong to.
  Playable.appendOnEnd(animation, () => shape.setCoords(coords, baseCoords));
  return animation;
}

/** Each point has its x, both places on the value axis and its group. */
function isValueCoord(value: number, index: number): boolean {
  return (index % 4 === 1 || index % 4 === 2) && value !== Number.POSITIVE_INFINITY;
}

/** The mean height of a line, without the highest and the lowest point. */
export function _getMeanPoints(params: readonly number[]): number {
  const values = params.filter(isValueCoord);
  let [sum, min, max] = [0, Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const value of values) [sum, min, max] = [sum + value, Math.min(min, value), Math.max(max, value)];
  const count = params.length / 2;
  return params.length > 8 ? (sum - 2 * min - 2 * max) / (count - 4) : sum / count;
}
