/** Which items are selected, as the application says it and as it hears of it. */
import ZqMap from 'zqs/zqmap';
import type { Chart } from '../chart';
import * as Data from '../model/data';
import { createDataItemId, LumoChartDataItem } from '../model/data-item';
import type { SelectionEntry } from '../model/options';
import { getOtherSliceIds, OTHER_ID } from '../model/pie-data';
import { remember } from '../model/remembering';

/** Puts the slices behind a pie's "Other" slice in its place. */
export function processIds(chart: Chart, selection: readonly unknown[]): unknown[] {
  const isOther = (entry: unknown) => (entry as SelectionEntry | null)?.series === OTHER_ID;
  return selection.flatMap((entry) => (isOther(entry) ? getOtherSliceIds(chart) : [entry]));
}

/** Selects what the application says. Items that aren't to be seen now stay selected until they are. */
export function setInitialSelection(chart: Chart, selection?: readonly SelectionEntry[] | null): void {
  const handler = chart.getSelectionHandler();
  if (!handler) return;
  const wanted = new ZqMap<unknown, LumoChartDataItem | null>();
  for (const entry of selection ?? []) {
    const id = getItemId(entry);
    if (id !== null) wanted.set(id, null);
  }
  if (wanted.size === 0) {
    handler.clearSelection(true);
    return;
  }
  const peers = chart.getChartObjPeers();
  for (const peer of peers) {
    if (!peer.isSelectable()) continue;
    const isNested = peer.getNestedDataItemIndex() !== null;
    const ids = [peer.getDataItemId(), isNested ? null : createDataItemId(peer.getSeries(), peer.getGroup())];
    const id = ids.find((candidate) => wanted.has(candidate));
    if (id !== undefined) wanted.set(id, peer.getId() as LumoChartDataItem);
  }
  const items = [...wanted].map(([id, item]) => item ?? findItem(chart, id));
  handler.processInitialSelections(items, peers);
}

function getItemId({ id, series, group }: SelectionEntry): unknown {
  if (id != null) return id;
  return series != null && group != null ? createDataItemId(series, group) : null;
}

/** An item that the last layout hasn't drawn. It may even belong to data that is to come or has gone. */
function findItem(chart: Chart, id: unknown): LumoChartDataItem {
  const items = remember(chart.getOptionsCache(), 'itemsById', indexItems, chart);
  return items.get(id) ?? new LumoChartDataItem(id, null, null);
}

function indexItems(chart: Chart): ZqMap<unknown, LumoChartDataItem> {
  const items = new ZqMap<unknown, LumoChartDataItem>();
  for (let i = 0; i < Data.getSeriesCount(chart); i++) {
    for (let j = 0; j < Data.getGroupCount(chart); j++) {
      const id = Data.getDataItemId(chart, i, j);
      if (id !== null)
        items.set(id, new LumoChartDataItem(id, Data.getSeries(chart, i), Data.getGroup(chart, j)));
    }
  }
  return items;
}
