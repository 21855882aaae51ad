import { LayoutUtils, Math as LumoMath, type PixelMap, type Rectangle } from 'zqs/zqlumo-toolkit';
import { getBaselineScaling, getMinMaxVal, isLog } from '../axes/axis-rules';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';

/** Of the shorter side of the plot area. */
const LARGEST_BUBBLE = 0.25;
/** In pixels. */
const SMALLEST_BUBBLE = 6;

/** The part of a marker that hides what is behind it, since most shapes leave the corners of their box free. */
const OPAQUE_PART = 0.8;

/** Whether a marker would only cover what other markers cover already. */
export function checkPixelMap(pixelMap: PixelMap, x: number, y: number, size: number): boolean {
  const half = size / 2;
  const floor = (coord: number) => Math.max(0, Math.floor(coord));
  const ceil = (coord: number) => Math.max(0, Math.ceil(coord));
  return pixelMap.isObscured(floor(x - half), floor(y - half), ceil(x + half), ceil(y + half));
}

/** Notes what a marker covers. */
export function updatePixelMap(pixelMap: PixelMap, x: number, y: number, size: number, alpha: number): void {
  const half = (size * OPAQUE_PART) / 2;
  const round = (coord: number) => Math.max(0, Math.round(coord));
  pixelMap.obscure(round(x - half), round(y - half), round(x + half), round(y + half), alpha);
}

/**
 * Gives each bubble its size, before the axes make room for them. Those that weigh nothing are as small as the smallest,
 * unless none has a weight.
 */
export function calcBubbleSizes(chart: Chart, space: Rectangle): void {
  if (!Types.isBubble(chart)) return;
  const [seriesCount, groupCount] = [Data.getSeriesCount(chart), Data.getGroupCount(chart)];
  const bubbles: { series: number; group: number; z: number }[] = [];
  for (let series = 0; series < seriesCount; series++) {
    for (let group = 0; group < groupCount; group++) {
      bubbles.push({ series, group, z: Data.getZVal(chart, series, group, 0) });
    }
  }
  let [minZ, maxZ] = [Number.POSITIVE_INFINITY, 0];
  for (const { z } of bubbles) if (z > 0) [minZ, maxZ] = [Math.min(minZ, z), Math.max(maxZ, z)];
  if (maxZ === 0) return;
  const maxSize = Math.max(SMALLEST_BUBBLE, LARGEST_BUBBLE * Math.min(space.w, space.h));
  const cache = chart.getOptionsCache();
  for (const { series, group, z } of bubbles) {
    const weight = Math.max(z, minZ);
    const size =
      minZ === maxZ ? maxSize / 2 : LayoutUtils.getBubbleSize(weight, minZ, maxZ, SMALLEST_BUBBLE, maxSize);
    cache.putToCachedMap2D('bubbleSizeCache', series, group, size);
  }
}

/** How far the values of an axis reach; on a logarithmic axis in powers of ten. */
export function _getAxisValueRange(chart: Chart, type: 'x' | 'y'): number {
  const axis = chart.getOptions()[`${type}Axis`];
  const isLogarithmic = isLog(chart, type);
  const hasZero = !isLogarithmic && getBaselineScaling(chart, type) === 'zero';
  const { min: dataMin, max: dataMax } = getMinMaxVal(chart, type, true);
  const [low, high] = [dataMin ?? 0, dataMax ?? 0];
  const min = (axis.min as number) ?? (hasZero ? Math.min(0, low) : low);
  const max = (axis.max as number) ?? (hasZero ? Math.max(0, high) : high);
  if (isLogarithmic && min > 0 && max > 0) return min === max ? 6 : LumoMath.log10(max / min);
  return min === max ? 60 : max - min;
}
