import {
  type AnimatedItem,
  AnimFadeIn,
  type Container,
  type Context,
  DataAnimationHandler,
  type Displayable,
  type Playable,
  SequentialPlayable,
  SimpleMarker,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartFunnelSlice } from '../funnel/funnel-slice';
import { LumoChartPyramidSlice } from '../funnel/pyramid-slice';
import type { LumoChartObjPeer } from '../interaction/object-peer';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { getPlaceKey } from '../plot/series-coords';
import { LumoChartBar } from '../shapes/bar';
import { LumoChartBoxAndWhisker } from '../shapes/box-and-whisker';
import { LumoChartCandlestick } from '../shapes/candlestick';
import { LumoChartLineArea } from '../shapes/line-area';
import { LumoChartLineMarker } from '../shapes/line-marker';
import { LumoChartPolarBar } from '../shapes/polar-bar';
import { LumoChartRangeMarker } from '../shapes/range-marker';
import {
  BarChangeHandler,
  BoxChangeHandler,
  CandlestickChangeHandler,
  LumoChartDataChangeRangeMarker,
  MarkerChangeHandler,
  ParamsChangeHandler,
} from './change-handlers';
import { MAX_INDICATORS } from './change-indicators';
import { LineChangeHandler } from './line-changes';

type HandlerClass = new (
  peer: LumoChartObjPeer,
  duration: number,
  id: unknown,
  getValue: ((groupIndex: number) => number | null) | null,
) => AnimatedItem;

/**
 * What a chart plays after a change of data: what has gone, changed or come does so before one's eyes. The result must
 * be played, or stopped at its end.
 * @param oldChart the chart as it was, a `LumoChartDataChange`
 * @param duration seconds
 * @param deleteContainer lies over the new drawing and takes what has gone
 * @returns nothing if there is nothing to animate
 */
export function createAnim(
  oldChart: Chart,
  newChart: Chart,
  _type: string,
  duration: number,
  deleteContainer: Container,
): Playable | null {
  if (!_canAnimate(oldChart, newChart)) return null;
  const [oldItems, newItems]: AnimatedItem[][] = [[], []];
  const context = newChart.getCtx();
  if (Types.isPie(newChart)) {
    if (!oldChart.pieChart || !newChart.pieChart) return null;
    oldItems.push(oldChart.pieChart);
    newItems.push(newChart.pieChart);
  } else {
    _buildAnimLists(context, oldItems, oldChart, newItems, newChart, duration);
  }
  const handler = new DataAnimationHandler(context, deleteContainer);
  handler.constructAnimation(oldItems, newItems);
  if (handler.getNumPlayables() === 0) return null;
  return addLabels(handler.getAnimation(true), newChart.getDataLabels(), context, duration);
}

/** The labels wait until their items have come to rest. */
function addLabels(
  animation: Playable,
  labels: readonly Displayable[],
  context: Context,
  duration: number,
): Playable {
  if (labels.length === 0) return animation;
  for (const label of labels) label.setAlpha(0);
  return new SequentialPlayable(context, animation, new AnimFadeIn(context, labels, duration / 4));
}

/** Whether one chart can turn into the other. */
export function _canAnimate(oldChart: Chart, newChart: Chart): boolean {
  const areBoth = (test: (chart: Chart) => boolean) => test(oldChart) && test(newChart);
  if (areBoth(Types.isPie)) return true;
  if (Types.isPolar(oldChart) !== Types.isPolar(newChart)) return false;
  return areBoth(Types.isBLAC) || areBoth(Types.isScatterBubble) || oldChart.getType() === newChart.getType();
}

export function _buildAnimLists(
  _context: Context,
  oldList: AnimatedItem[],
  oldChart: Chart,
  newList: AnimatedItem[],
  newChart: Chart,
  duration: number,
): void {
  oldList.push(...makeHandlers(oldChart, duration));
  newList.push(...makeHandlers(newChart, duration));
}

/** @param chart tells what the items of its peers are, since peers of an old chart would ask the new one */
function makeHandlers(chart: Chart, duration: number): AnimatedItem[] {
  const peers = chart.getChartObjPeers();
  const areMarked = peers.length <= MAX_INDICATORS;
  return peers.flatMap((peer) => {
    const shape = peer.getDisplayables()[0];
    const found = shape && findHandlerClass(shape);
    if (!found) return [];
    const [kind, Handler] = found;
    const [seriesIndex, groupIndex] = [peer.getSeriesIndex(), peer.getGroupIndex()];
    const group = groupIndex < 0 ? null : getPlaceKey(chart, seriesIndex, groupIndex);
    const id = [kind, Data.getSeries(chart, seriesIndex), group, peer.getNestedDataItemIndex()];
    const getValue = (group: number) => Data.getVal(chart, seriesIndex, group);
    return [new Handler(peer, duration, id, areMarked ? getValue : null)];
  });
}

/** How a shape changes, and the kind that another one must be of to change into it. */
function findHandlerClass(shape: Displayable): [kind: string, handler: HandlerClass] | null {
  if (shape instanceof LumoChartBar) return ['bar', BarChangeHandler];
  if (shape instanceof LumoChartPolarBar) return ['polarBar', ParamsChangeHandler];
  if (shape instanceof LumoChartCandlestick) return ['candlestick', CandlestickChangeHandler];
  if (shape instanceof LumoChartBoxAndWhisker) return ['box', BoxChangeHandler];
  if (shape instanceof LumoChartLineArea) return [shape.isArea() ? 'area' : 'line', LineChangeHandler];
  if (shape instanceof LumoChartRangeMarker) return ['rangeMarker', LumoChartDataChangeRangeMarker];
  if (shape instanceof LumoChartFunnelSlice) return ['funnelSlice', ParamsChangeHandler];
  if (shape instanceof LumoChartPyramidSlice) return ['pyramidSlice', ParamsChangeHandler];
  // Nobody would see it.
  if (shape instanceof LumoChartLineMarker && !shape.isSelected()) return null;
  return shape instanceof SimpleMarker ? ['marker', MarkerChangeHandler] : null;
}
