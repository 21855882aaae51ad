/** Which items lie in a marquee, also those that were left out of the drawing since others cover them. */
import type { MarqueeEvent, Point } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { getBarInfo } from '../model/bars';
import * as Data from '../model/data';
import { LumoChartObjPeer } from './object-peer';

const FILTERED_PEERS = 'filteredChartObjPeers';

type Marquee = Pick<MarqueeEvent, 'x' | 'y' | 'w' | 'h'>;

/** An end that is missing is as far as the plot area goes. */
function isBetween(value: number, start: number | null, length: number | null): boolean {
  return start === null || (value >= start && value <= start + (length ?? 0));
}

/** All items that a marquee can select, drawn or not. */
export function getMarqueeTargets(chart: Chart): LumoChartObjPeer[] {
  return [...chart.getChartObjPeers(), ...getFilteredChartObjPeers(chart)];
}

/** Those of them that lie in a marquee. */
export function getBoundedObjs(chart: Chart, { x, y, w, h }: Marquee): LumoChartObjPeer[] {
  const space = chart.__getPlotAreaSpace();
  if (!space) return [];
  return getMarqueeTargets(chart).filter((peer) => {
    const position = peer.getDataPosition();
    return position && isBetween(space.x + position.x, x, w) && isBetween(space.y + position.y, y, h);
  });
}

/** The peers of items that aren't drawn. They have nothing but a place. */
export function getFilteredChartObjPeers(chart: Chart): LumoChartObjPeer[] {
  const cache = chart.getCache();
  if (!cache.getFromCache('dataFiltered')) return [];
  let peers = cache.getFromCache(FILTERED_PEERS) as LumoChartObjPeer[] | undefined;
  if (!peers) {
    peers = makeFilteredPeers(chart);
    cache.putToCache(FILTERED_PEERS, peers);
  }
  return peers;
}

function makeFilteredPeers(chart: Chart): LumoChartObjPeer[] {
  const peers: LumoChartObjPeer[] = [];
  for (let i = 0; i < Data.getSeriesCount(chart); i++) {
    for (let j = 0; j < Data.getGroupCount(chart); j++) {
      if (!Data.isDataItemFiltered(chart, i, j)) continue;
      peers.push(new LumoChartObjPeer(chart, [], i, j, null, getPosition(chart, i, j)));
    }
  }
  return peers;
}

function getPosition(chart: Chart, seriesIndex: number, groupIndex: number): Point | null {
  return Data.getSeriesType(chart, seriesIndex) === 'bar'
    ? (getBarInfo(chart, seriesIndex, groupIndex)?.dataPos ?? null)
    : Data.getMarkerPos(chart, seriesIndex, groupIndex);
}
