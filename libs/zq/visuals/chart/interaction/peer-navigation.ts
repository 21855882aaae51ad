/** Where the arrow keys lead from an item. */
import { Agent, KeyboardHandler, LumoKeyboardEvent, type LumoMouseEvent } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import type { LumoChartObjPeer } from './object-peer';
import { _findNextDownSeries, _findNextUpSeries } from './series-order';

export type NavigationEvent = LumoKeyboardEvent | LumoMouseEvent;

/** A step to the next or the previous group, or to a higher or a lower value. */
interface Step {
  isAcrossGroups: boolean;
  direction: 1 | -1;
}

const { UP_ARROW, DOWN_ARROW, LEFT_ARROW, RIGHT_ARROW } = LumoKeyboardEvent;

/** An item stays where there is nothing beyond it. A click on a line leaves the keyboard where it is. */
export function findNextPeer(peer: LumoChartObjPeer, event: NavigationEvent): LumoChartObjPeer | null {
  const chart = peer.getChart();
  if (!('keyCode' in event)) {
    return peer.isNavigable() ? peer : ((chart.EventManager?.getFocus() ?? null) as LumoChartObjPeer | null);
  }
  const step = getStep(chart, event.keyCode);
  if (!step) return peer;
  const peers = chart.getChartObjPeers().filter((other) => other.isNavigable());
  // Free markers and the values around a box have no order but their places.
  if (!Types.isBLAC(chart) || Types.isBoxPlot(chart)) {
    return KeyboardHandler.getNextNavigable(peer, event, peers) ?? peer;
  }
  if (step.isAcrossGroups) return findInSeries(peer, peers, step.direction) ?? peer;
  if (Types.isMixedFrequency(chart)) return findBeside(peer, peers, step.direction) ?? peer;
  return findInGroup(peer, peers, step.direction) ?? peer;
}

function getStep(chart: Chart, keyCode: number): Step | null {
  const isHorizontal = Types.isHorizontal(chart);
  const isMirrored = Agent.isRightToLeft(chart.getCtx()) && !Types.isPolar(chart);
  if (keyCode === RIGHT_ARROW || keyCode === LEFT_ARROW) {
    const isForward = (keyCode === RIGHT_ARROW) !== isMirrored;
    return { isAcrossGroups: !isHorizontal, direction: isForward ? 1 : -1 };
  }
  if (keyCode !== UP_ARROW && keyCode !== DOWN_ARROW) return null;
  // Groups of horizontal charts begin at the top.
  return { isAcrossGroups: isHorizontal, direction: (keyCode === UP_ARROW) !== isHorizontal ? 1 : -1 };
}

/** The peer with the least finite distance. */
export function findNearest(
  peers: readonly LumoChartObjPeer[],
  getDistance: (peer: LumoChartObjPeer) => number,
): LumoChartObjPeer | null {
  let nearest: LumoChartObjPeer | null = null;
  let shortest = Number.POSITIVE_INFINITY;
  for (const peer of peers) {
    const distance = getDistance(peer);
    if (distance >= shortest) continue;
    nearest = peer;
    shortest = distance;
  }
  return nearest;
}

/** The next item of the series that is drawn. Polar charts go on at the start. */
function findInSeries(
  peer: LumoChartObjPeer,
  peers: readonly LumoChartObjPeer[],
  direction: 1 | -1,
): LumoChartObjPeer | null {
  const chart = peer.getChart();
  const count = Data.getGroupCount(chart);
  const own = peers.filter((other) => other.getSeriesIndex() === peer.getSeriesIndex());
  return findNearest(own, (other) => {
    const distance = direction * (other.getGroupIndex() - peer.getGroupIndex());
    if (distance > 0) return distance;
    return Types.isPolar(chart) && distance < 0 ? distance + count : Number.POSITIVE_INFINITY;
  });
}

/** The item above or below in the same group, or where that one isn't drawn the nearest one of its series. */
function findInGroup(
  peer: LumoChartObjPeer,
  peers: readonly LumoChartObjPeer[],
  direction: 1 | -1,
): LumoChartObjPeer | null {
  const findNext = direction === 1 ? _findNextUpSeries : _findNextDownSeries;
  const groupIndex = peer.getGroupIndex();
  const seriesIndex = findNext(peer.getChart(), peer.getSeriesIndex(), groupIndex);
  const candidates = peers.filter((other) => other.getSeriesIndex() === seriesIndex);
  return findNearest(candidates, (other) => Math.abs(other.getGroupIndex() - groupIndex));
}

/** Readings at times of their own share no groups. Of each series, the one that is nearest in time counts. */
function findBeside(
  peer: LumoChartObjPeer,
  peers: readonly LumoChartObjPeer[],
  direction: 1 | -1,
): LumoChartObjPeer | null {
  const isHorizontal = Types.isHorizontal(peer.getChart());
  const getPlace = (other: LumoChartObjPeer) => {
    const { x, y } = other.getDataPosition() ?? { x: Number.NaN, y: Number.NaN };
    return isHorizontal ? { time: y, height: x } : { time: x, height: -y };
  };
  const start = getPlace(peer);
  const bySeries = new Map<number, LumoChartObjPeer[]>();
  for (const other of peers) {
    const series = bySeries.get(other.getSeriesIndex());
    if (series) series.push(other);
    else bySeries.set(other.getSeriesIndex(), [other]);
  }
  bySeries.delete(peer.getSeriesIndex());
  const candidates = [...bySeries.values()]
    .map((series) => findNearest(series, (other) => Math.abs(getPlace(other).time - start.time)))
    .filter((other) => other !== null);
  return findNearest(candidates, (other) => {
    const distance = direction * (getPlace(other).height - start.height);
    return distance > 0 ? distance : Number.POSITIVE_INFINITY;
  });
}
