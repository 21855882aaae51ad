/** What the application learns when the user asks for what lies behind a part of the chart. */
import type { GroupLookup } from '../../axis/group-lookup';
import type { Chart } from '../chart';
import { hasSlices } from '../model/chart-types';
import * as Data from '../model/data';
import { asRecord, isIndex } from '../model/items';
import { _getSeriesIndicesArrays } from '../model/pie-data';
import { getDataContext } from '../model/styles';
import { getOwnSeriesIdx, getOwnSeriesIndices } from './stock-series';

/** Who was asked for, and later the data behind it. */
export interface DrillPayload {
  type: string;
  id?: unknown;
  series?: unknown;
  group?: unknown;
  /**
   * Drill events from the event manager carry 'item', 'series' or 'multiSeries' here.
   */
  subType: string;
  [member: string]: unknown;
}

/** Adds what is known of the item, the series and the group that a payload names. */
export function addEventData(chart: Chart, payload: Omit<DrillPayload, 'subType'>): void {
  // Writes into the payload it is given, whereas the drill functions below return a new object.
  const seriesIndex = getOwnSeriesIdx(chart, Data.getSeriesIdx(chart, payload.series));
  const groupIndex = getItemGroupIdx(chart, seriesIndex, payload);
  const itemIndex = Data.getNestedDataItemIdx(chart, seriesIndex, groupIndex, payload.id);
  const context = isIndex(seriesIndex) ? getDataContext(chart, seriesIndex, groupIndex, itemIndex) : null;
  if (context) {
    const { data, itemData, seriesData } = context;
    Object.assign(payload, { data, itemData, seriesData });
  }
  // Without a usable series there is no context, so a payload that names just a group still gets
  // that group's data. Undefined leaves the member out, but null is written.
  const groupData = context?.groupData ?? (isIndex(groupIndex) ? getGroupData(chart, groupIndex) : undefined);
  if (groupData !== undefined) payload.groupData = groupData;
}

function getGroupData(chart: Chart, groupIndex: number): unknown {
  return Data.getGroupsDataForContext(chart)[groupIndex] ?? null;
}

export function addItemDrillEventData(chart: Chart, payload: DrillPayload): DrillPayload {
  const seriesIndex = Data.getSeriesIdx(chart, payload.series);
  const groupIndex = getItemGroupIdx(chart, seriesIndex, payload);
  // The spread comes first, so that what is looked up replaces members of the same name.
  return {
    ...payload,
    seriesData: Data.getSeriesDataForContext(chart, seriesIndex),
    groupData: getGroupData(chart, groupIndex),
    data: Data.getRawDataItem(chart, seriesIndex, groupIndex),
    itemData: asRecord(Data.getDataItem(chart, seriesIndex, groupIndex))?._itemData,
  };
}

/** Items without groups are found by their ids. Slices have one item each. */
function getItemGroupIdx(
  chart: Chart,
  seriesIndex: number,
  { id, group }: Pick<DrillPayload, 'id' | 'group'>,
): number {
  // The order matters: slices use item 0 whatever group is named, then a given group decides, and
  // only without one are the drawn objects searched.
  if (hasSlices(chart)) return 0;
  if (group != null) return Data.getGroupIdx(chart, group);
  const isMeant = (peer: { getSeriesIndex(): number; getDataItemId(): unknown }) =>
    peer.getSeriesIndex() === seriesIndex && peer.getDataItemId() === id;
  // With no match the result is -1, for which getGroupData gives null.
  return chart.getChartObjPeers().find(isMeant)?.getGroupIndex() ?? -1;
}

/** @param payload of a label of the x axis */
export function addGroupDrillEventData(chart: Chart, { series: _, ...payload }: DrillPayload): DrillPayload {
  // The fallback range is empty, so a chart without a group axis gets no items.
  const range = chart.xAxis?.isGroupAxis()
    ? (chart.xAxis.getInfo() as GroupLookup).getItemsRange(payload.group)
    : { startIndex: 0, endIndex: -1, groupData: [] };
  const items: unknown[] = [];
  // Both ends of the range belong to it: from 2 to 4 the count is 3, and the loop visits 2, 3 and
  // 4. With two series that makes six items, ordered by group and then by series. Empty group data
  // makes the count 0, whatever the indices say.
  const count = range.groupData.length > 0 ? range.endIndex - range.startIndex + 1 : 0;
  for (let i = range.startIndex; i < range.startIndex + count; i++) {
    for (const seriesIndex of getOwnSeriesIndices(chart))
      items.push(Data.getRawDataItem(chart, seriesIndex, i));
  }
  return { ...payload, items, groupData: range.groupData };
}

export function addSeriesDrillEventData(chart: Chart, { group: _, ...payload }: DrillPayload): DrillPayload {
  // Here the id names the series, so it is used for the lookup and also returned as the series.
  const seriesIndex = Data.getSeriesIdx(chart, payload.id);
  // One index for each group, so items[i] belongs to group i.
  const groups = Array.from({ length: Data.getGroupCount(chart) }, (_, i) => i);
  return {
    ...payload,
    series: payload.id,
    seriesData: Data.getSeriesDataForContext(chart, seriesIndex),
    items: groups.map((i) => Data.getRawDataItem(chart, seriesIndex, i)),
  };
}

/** For the slice that stands for all small ones of a pie. */
export function addMultiSeriesDrillEventData(
  chart: Chart,
  { group: _, ...payload }: DrillPayload,
): DrillPayload {
  // The three lists below are built from the same indices and stay parallel. If other is [3, 5],
  // the second entry of each concerns series 5, whose item is read at group 0.
  const { other } = _getSeriesIndicesArrays(chart);
  return {
    ...payload,
    series: other.map((i) => Data.getSeries(chart, i)),
    seriesData: other.map((i) => Data.getSeriesDataForContext(chart, i)),
    items: other.map((i) => Data.getRawDataItem(chart, i, 0)),
  };
}
