/** Which items are selected. */
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type { Chart } from '../chart';
import type { LumoChartObjPeer } from '../interaction/object-peer';
import { isEqualId, type LumoChartDataItem } from './data-item';
import { getGroup } from './groups';
import { getDataItemId, getNestedDataItemId, type Index, isIndex } from './items';
import type { SelectionEntry } from './options';
import { getSeries } from './series';

/** An id or the key of a row in the chart's own record. Keys may be records too, and belong to the application. */
class SelectedItem implements SelectionEntry {
  series?: unknown;
  group?: unknown;

  constructor(readonly id: unknown) {}
}

function toEntry(value: unknown, isKey: boolean): SelectionEntry {
  if (value instanceof SelectedItem) return value;
  const { id, series, group } = (value ?? {}) as SelectionEntry;
  const isEntry = !isKey && (id != null || series != null || group != null);
  return isEntry ? (value as SelectionEntry) : new SelectedItem(value);
}

/** What is drawn, by the ids of the items. The first peer of an item counts. */
function findPeers(chart: Chart): ZqMap<unknown, LumoChartObjPeer> {
  const peers = new ZqMap<unknown, LumoChartObjPeer>();
  for (const peer of chart.getChartObjPeers()) {
    const id = peer.getDataItemId();
    if (!peers.has(id)) peers.set(id, peer);
  }
  return peers;
}

/** The option `selection` itself, completed with what is known of each item. */
export function getInitialSelection(chart: Chart): SelectionEntry[] {
  const { selection, data } = chart.getOptions();
  if (!selection) return [];
  for (const [i, value] of selection.entries()) selection[i] = toEntry(value, Boolean(data));
  const entries = selection as SelectionEntry[];
  const incomplete = entries.filter(({ id, series, group }) => id != null && !(series && group));
  const peers = incomplete.length > 0 ? findPeers(chart) : null;
  for (const entry of incomplete) {
    const peer = peers?.get(entry.id);
    if (peer) Object.assign(entry, { series: peer.getSeries(), group: peer.getGroup() });
  }
  return entries;
}

/** What the user and the application have selected until now. */
export function getCurrentSelection(chart: Chart): SelectionEntry[] {
  const items = (chart.getSelectionHandler()?.getSelectedIds() ?? []) as LumoChartDataItem[];
  return items.map(({ series, group, id }) => ({ series, group, id }));
}

/** The option `selection`, ready for a question about each item. */
interface SelectionIndex {
  selection: unknown[];
  ids: ZqSet<unknown>;
  /** Those that name their item by its series and group. */
  others: SelectionEntry[];
}

function getSelectionIndex(chart: Chart, selection: unknown[]): SelectionIndex {
  const cache = chart.getCache();
  let index = cache.getFromCache('selectedItems') as SelectionIndex | undefined;
  if (index?.selection !== selection) {
    const entries = selection.map((value) => toEntry(value, Boolean(chart.getOptions().data)));
    const ids = new ZqSet(entries.map(({ id }) => id).filter((id) => id != null));
    index = { selection, ids, others: entries.filter(({ id }) => id == null) };
    cache.putToCache('selectedItems', index);
  }
  return index;
}

/** Whether the option `selection` names the item. Shapes ask while they are drawn, before anybody can select them. */
export function isDataSelected(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex?: Index,
): boolean {
  const { selection } = chart.getOptions();
  if (!selection?.length) return false;
  const { ids, others } = getSelectionIndex(chart, selection);
  const id = isIndex(itemIndex)
    ? getNestedDataItemId(chart, seriesIndex, groupIndex, itemIndex)
    : getDataItemId(chart, seriesIndex, groupIndex);
  if (ids.has(id)) return true;
  const [series, group] = [getSeries(chart, seriesIndex), getGroup(chart, groupIndex) ?? groupIndex];
  return others.some((entry) => isEqualId(series, entry.series) && isEqualId(group, entry.group));
}
