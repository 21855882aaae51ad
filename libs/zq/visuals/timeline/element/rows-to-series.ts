/** Makes the series of a timeline from rows, each of which names the series that it belongs to. */
import type { PlainRecord } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import type { TimelineItem, TimelineSeriesRecord } from '../timeline-options';

/** What the template of a series is told. */
export interface TimelineSeriesContext {
  componentElement: Element;
  id: unknown;
  /** In the order in which the rows name the series. */
  index: number;
  items: { data: unknown; key: unknown; index: number }[];
}

/** @param resolve what the template makes of a series, if there is one */
export function makeSeries(
  items: readonly (TimelineItem | null)[],
  componentElement: Element,
  resolve: (context: TimelineSeriesContext) => PlainRecord | null,
): TimelineSeriesRecord[] {
  const groups = new ZqMap<unknown, { item: TimelineItem; index: number }[]>();
  for (const [index, item] of items.entries()) {
    if (!item) continue;
    const group = groups.get(item.seriesId) ?? [];
    groups.set(item.seriesId, group);
    group.push({ item, index });
  }
  return [...groups.entries()].map(([id, group], index) => {
    const describeItems = () =>
      group.map((entry) => ({ data: entry.item._itemData, key: entry.item.id, index: entry.index }));
    const context: TimelineSeriesContext = {
      componentElement,
      id,
      index,
      // Few ask for them, and there may be thousands.
      get items() {
        return describeItems();
      },
    };
    return { ...resolve(context), id, items: group.map(({ item }) => item) };
  });
}
