import type { Chart } from '../chart';
import { getGroupCount } from './groups';
import { getSeriesCount, isAssignedToY2 } from './series';
import { findStackCategory, getStackingType, isSplitDualY } from './stacking';
import { getZVal } from './values';

/**
 * The mean weight of all bars of a group, which together fill its width. Hidden series count too, so that hiding one
 * leaves the others as wide as they are.
 */
export function calcAverageGroupZ(chart: Chart): number {
  const areAlike = chart.getOptionsCache().getFromCache('hasConstantZValue') === true;
  const count = areAlike ? 1 : getGroupCount(chart);
  let total = 0;
  for (let i = 0; i < count; i++) total += calcGroupZ(chart, i);
  return total / count || 1;
}

export function calcGroupZ(chart: Chart, groupIndex: number): number {
  const stacks = [new Map<string, number>(), new Map<string, number>()];
  for (let i = 0; i < getSeriesCount(chart); i++) {
    if (getStackingType(chart, i) !== 'bar') continue;
    const weights = stacks[isAssignedToY2(chart, i) ? 1 : 0];
    const category = String(findStackCategory(chart, i));
    weights.set(category, Math.max(weights.get(category) ?? 0, getZVal(chart, i, groupIndex, 1)));
  }
  const [y, y2] = stacks.map((weights) => [...weights.values()].reduce((sum, weight) => sum + weight, 0));
  return isSplitDualY(chart) ? Math.max(y, y2) : y + y2;
}
