/** How a chart as a whole looks and answers to its user. */
import { CSSStyle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../../chart';
import * as Types from '../chart-types';
import { type Index, isIndex } from '../items';
import { getSeriesItem } from '../series';

/** Of the height of a chart, where nothing is said of its overview. */
const OVERVIEW_HEIGHT = 0.2;

/** Whether the user can select the item now. Whole series and groups can't be selected. */
export function isSelectable(chart: Chart, seriesIndex: Index, groupIndex: Index): boolean {
  if (!isIndex(seriesIndex) || !isIndex(groupIndex)) return false;
  return chart.isSelectionSupported() && getSeriesItem(chart, seriesIndex)?._selectable !== 'off';
}

export function isSelectionHighlighted(chart: Chart): boolean {
  return chart.getOptions().styleDefaults.selectionEffect !== 'explode';
}

/** Whether selected slices are pulled out. */
export function isSelectionExploded(chart: Chart): boolean {
  return chart.getOptions().styleDefaults.selectionEffect !== 'highlight';
}

/**
 * Milliseconds for which the pointer rests before the others grow pale. Points are small and close to each other, so
 * they answer sooner.
 */
export function getHoverBehaviorDelay(chart: Chart): number {
  const { hoverBehaviorDelay } = chart.getOptions().styleDefaults;
  if (!hoverBehaviorDelay) return 0;
  const isQuick = Types.isScatterBubble(chart) || Types.isLine(chart);
  return CSSStyle.getTimeMilliseconds(hoverBehaviorDelay) * (isQuick ? 0.75 : 1.25);
}

/** "none" where changes show at once. */
export function getAnimOnDataChange(chart: Chart): string {
  return chart.getOptions().animationOnDataChange || 'none';
}

/** Whether a small chart of all data stands in place of a scrollbar. */
export function isOverviewRendered(chart: Chart): boolean {
  const hasGroups = Types.isBLAC(chart) && !Types.isHorizontal(chart);
  return chart.getOptions().overview.rendered === 'on' && hasGroups && !Types.isPolar(chart);
}

/** In pixels. */
export function getOverviewHeight(chart: Chart): number {
  return getSizeInPixels(chart.getOptions().overview.height ?? OVERVIEW_HEIGHT, chart.getHeight());
}

/** @param size pixels, or a share of the total: a number up to 1 or a text such as "25%" */
export function getSizeInPixels(size: unknown, total: number): number {
  if (typeof size === 'string') {
    if (size.endsWith('%')) return (total * Number(size.slice(0, -1))) / 100;
    return size.endsWith('px') ? Number(size.slice(0, -2)) : getSizeInPixels(Number(size), total);
  }
  if (typeof size !== 'number') return 0;
  return size <= 1 ? total * size : size;
}
