import type { Container } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Data from '../model/data';
import { type LabelledItem, renderStackLabel } from './data-labels';

/**
 * Writes the sum of each stack at its outermost item.
 * @param items in the order in which they stand on each other
 */
export function renderStackLabels(chart: Chart, container: Container, items: readonly LabelledItem[]): void {
  const tops = new Map<string, LabelledItem>();
  for (const item of items) {
    const { seriesIndex, groupIndex, barSide } = item;
    const type = Data.getSeriesType(chart, seriesIndex);
    const isOnY2 = Data.isAssignedToY2(chart, seriesIndex);
    const category = String(Data.getStackCategory(chart, seriesIndex));
    // Only bars below 0 have a stack of their own.
    tops.set(JSON.stringify([groupIndex, type, isOnY2, category, type === 'bar' && barSide]), item);
  }
  for (const item of tops.values()) renderStackLabel(chart, container, item);
}
