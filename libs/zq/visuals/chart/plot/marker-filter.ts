import { ColorUtils, PixelMap } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { getMarkerColor } from '../model/styles';
import type { MarkerInfo } from './marker-positions';
import { checkPixelMap, updatePixelMap } from './markers';
import { noteFilteredItem } from './point-filter';

const PIXEL_MAP = 'markerPixelMap';

/** With fewer items than this, all are drawn. */
const DENSE_COUNT = 1000;

/** The side of a cell of the coarse map, in pixels. */
const COARSE_SCALE = 10;

/**
 * Whether other markers cover all that this one would. Notes what the marker covers itself if not. Only charts with
 * many free markers leave any out.
 */
export function isCovered(chart: Chart, { seriesIndex, groupIndex, x, y, size }: MarkerInfo): boolean {
  const pixelMap = getPixelMap(chart);
  if (!pixelMap) return false;
  if (checkPixelMap(pixelMap, x, y, size) && !Data.isDataSelected(chart, seriesIndex, groupIndex)) {
    noteFilteredItem(chart, seriesIndex, groupIndex);
    return true;
  }
  updatePixelMap(pixelMap, x, y, size, ColorUtils.getAlpha(getMarkerColor(chart, seriesIndex, groupIndex)));
  return false;
}

/** Whether there are so many free markers that single ones can't be told apart everywhere. */
export function areMarkersDense(chart: Chart): boolean {
  return Types.isScatterBubble(chart) && Data.getSeriesCount(chart) * Data.getGroupCount(chart) > DENSE_COUNT;
}

/** All series of a layout share one. */
function getPixelMap(chart: Chart): PixelMap | null {
  const cache = chart.getCache();
  let pixelMap = cache.getFromCache(PIXEL_MAP) as PixelMap | null | undefined;
  if (pixelMap === undefined) {
    pixelMap = areMarkersDense(chart) ? new PixelMap(COARSE_SCALE, new PixelMap()) : null;
    cache.putToCache(PIXEL_MAP, pixelMap);
  }
  return pixelMap;
}
