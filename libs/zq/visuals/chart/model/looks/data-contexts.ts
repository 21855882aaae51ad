/** What callbacks of the application learn of series, items and groups. */
import type { Chart } from '../../chart';
import * as Types from '../chart-types';
import { getGroup, getGroupsDataForContext } from '../groups';
import {
  asRecord,
  getDataItem,
  getDataItemId,
  getNestedDataItemId,
  getRawDataItem,
  getSeriesDataForContext,
  type Index,
  isIndex,
} from '../items';
import type { ChartDataContext, StackLabelContext } from '../options';
import { getOtherVal, OTHER_ID } from '../pie-data';
import { getSeries, getSeriesCount } from '../series';
import { getHighVal, getLowVal, getVal, getXVal } from '../values';
import { getColor, getMarkerColor } from './colors';
import { getDefaultDataLabel } from './default-labels';

/**
 * A new record that the caller may change.
 * @param seriesIndex nothing for the slice of a pie that stands for all small ones
 * @param groupIndex nothing for a whole series
 */
export function getDataContext(
  chart: Chart,
  seriesIndex: Index,
  groupIndex: Index,
  itemIndex?: Index,
): ChartDataContext {
  // This test has to come first, as the lookups below need the index of a real series.
  if (!isIndex(seriesIndex)) return getOtherContext(chart);
  // The order of the steps matters, since each Object.assign below overwrites what a wider level
  // has set. For an item, `id` and `color` from here give way to its own, while `series` and
  // `seriesData` stay.
  const context: ChartDataContext = {
    id: getSeries(chart, seriesIndex),
    series: getSeries(chart, seriesIndex),
    color: getColor(chart, seriesIndex),
    seriesData: getSeriesDataForContext(chart, seriesIndex),
  };
  if (!isIndex(groupIndex)) return context;
  Object.assign(context, getItemContext(chart, seriesIndex, groupIndex));
  if (!isIndex(itemIndex)) return context;
  // The nested item replaces `id`, `label`, `value`, `y`, `low`, `high`, `color` and `data`. What
  // remains from the item around it is `x`, `group`, `groupData` and `itemData`.
  return Object.assign(context, getNestedContext(chart, seriesIndex, groupIndex, itemIndex));
}

/**
 * The label is the default text and not that of getDataLabel, which would come back here by way of
 * chooseLabel and getDataContext and never end once the application has a `dataLabel` callback.
 */
function getItemContext(chart: Chart, seriesIndex: number, groupIndex: number): ChartDataContext {
  const data = getRawDataItem(chart, seriesIndex, groupIndex);
  const value = getVal(chart, seriesIndex, groupIndex);
  return {
    id: getDataItemId(chart, seriesIndex, groupIndex),
    group: getGroup(chart, groupIndex),
    label: getDefaultDataLabel(chart, seriesIndex, groupIndex),
    value,
    x: Types.hasGroupAxis(chart) ? null : getXVal(chart, seriesIndex, groupIndex),
    y: value,
    low: getLowVal(chart, seriesIndex, groupIndex),
    high: getHighVal(chart, seriesIndex, groupIndex),
    color: getColor(chart, seriesIndex, groupIndex),
    data,
    itemData: asRecord(data)?.itemData,
    groupData: getGroupsDataForContext(chart)[groupIndex] ?? null,
  };
}

function getNestedContext(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex: number,
): ChartDataContext {
  const value = getVal(chart, seriesIndex, groupIndex, itemIndex);
  // `low` and `high` have to be given as null, since leaving them out would let those of the
  // surrounding item remain after Object.assign.
  return {
    id: getNestedDataItemId(chart, seriesIndex, groupIndex, itemIndex),
    label: getDefaultDataLabel(chart, seriesIndex, groupIndex, itemIndex),
    value,
    y: value,
    low: null,
    high: null,
    color: getMarkerColor(chart, seriesIndex, groupIndex, itemIndex),
    data: asRecord(getRawDataItem(chart, seriesIndex, groupIndex))?.items?.[itemIndex] ?? null,
  };
}

function getOtherContext(chart: Chart): ChartDataContext {
  const { styleDefaults, translations } = chart.getOptions();
  // A callback finds `seriesData`, `data` and `y` undefined for this slice. The group is the first
  // one, whatever group was asked for.
  return {
    id: OTHER_ID,
    series: OTHER_ID,
    group: getGroup(chart, 0),
    label: translations?.labelOther,
    value: getOtherVal(chart),
    color: styleDefaults.otherColor,
  };
}

/** What a callback that describes an item to screen readers learns. */
export const getShortDescContext = getDataContext;

/** All series count, also hidden ones and those of the other axis. */
export function getStackLabelContext(chart: Chart, groupIndex: number): StackLabelContext {
  const context: StackLabelContext = {
    groups: getGroup(chart, groupIndex),
    data: [],
    groupData: getGroupsDataForContext(chart)[groupIndex] ?? [],
    value: 0,
    itemData: [],
  };
  for (let i = 0; i < getSeriesCount(chart); i++) {
    const item = getDataItem(chart, i, groupIndex);
    context.data.push(item);
    // An item that is null keeps its place in `data` but is left out of `itemData`, so an index
    // into one list may not fit the other.
    if (item !== null) context.itemData.push(asRecord(item)?._itemData);
    // A missing value adds 0: values of 5, null and 7 give 12.
    context.value += getVal(chart, i, groupIndex) ?? 0;
  }
  return context;
}
