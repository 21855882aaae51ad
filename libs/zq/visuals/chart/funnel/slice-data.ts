import { clamp } from 'zqs/zqcore-base';
import type { Chart } from '../chart';
import * as Data from '../model/data';

/** A series of a funnel or a pyramid, as parts of the whole from 0 to 1. */
export interface SliceData {
  seriesIndex: number;
  startPercent: number;
  valuePercent: number;
  /** How much of a target has been reached; null without one. */
  fillPercent: number | null;
}

/** The shown series one after the other. Those without a value have no slice. */
export function getSliceData(chart: Chart): SliceData[] {
  const sizes: { seriesIndex: number; size: number; fillPercent: number | null }[] = [];
  for (let seriesIndex = 0; seriesIndex < Data.getSeriesCount(chart); seriesIndex++) {
    const value = Data.getVal(chart, seriesIndex, 0) ?? 0;
    const target = getTarget(chart, seriesIndex);
    const size = target ?? value;
    if (size <= 0 || !Data.isDataItemRendered(chart, seriesIndex, 0)) continue;
    const fillPercent = target === null ? null : clamp(value / target, 0, 1);
    sizes.push({ seriesIndex, size, fillPercent });
  }
  const total = sizes.reduce((sum, { size }) => sum + size, 0);
  let start = 0;
  return sizes.map(({ seriesIndex, size, fillPercent }) => {
    const slice = { seriesIndex, startPercent: start, valuePercent: size / total, fillPercent };
    start += slice.valuePercent;
    return slice;
  });
}

/** Only funnels have targets. */
function getTarget(chart: Chart, seriesIndex: number): number | null {
  const item = chart.getType() === 'funnel' ? Data.getDataItem(chart, seriesIndex, 0) : null;
  const target = typeof item === 'object' ? item?.targetValue : null;
  return target != null && target > 0 ? target : null;
}
