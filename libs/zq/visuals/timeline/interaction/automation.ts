/*
 * Translates between drawn items and the ids by which tests name them. One way leads from a drawn
 * object through the event manager to its series and the place of its record in the options. The
 * other leads from those two places to the record, then to the node that holds the very same
 * record object, which gets drawn if needed.
 */
import { Automation, type Displayable } from 'zqs/zqlumo-toolkit';
import type { LumoTimelineSeriesNode } from '../items/series-node';
import type { Timeline } from '../timeline';

/** Leads tests to items by names such as "timelineItem[1][3]", and back. They count in the application's order. */
export class TimelineAutomation extends Automation<Timeline> {
  override GetSubIdForDomElement(displayable: Displayable): string | null {
    const object = this._component.getEventManager()?.GetLogicalObject(displayable);
    // Other logical objects may lack these methods; they then give no series and end in null.
    const item = object as Partial<LumoTimelineSeriesNode> | undefined;
    const [series, record] = [item?.getSeries?.(), item?.getRecord?.()];
    const items = series && this._component.getOptions().series?.[series.index].items;
    const index = record && items ? items.indexOf(record) : -1;
    return series && index >= 0 ? `timelineItem[${series.index}][${index}]` : null;
  }

  override getDomElementForSubId(subId: string): Element | null {
    const [, seriesIndex, itemIndex] = /^timelineItem\[(\d+)\]\[(\d+)\]$/.exec(subId) ?? [];
    if (itemIndex === undefined) return super.getDomElementForSubId(subId);
    const record = this._component.getOptions().series?.[Number(seriesIndex)]?.items?.[Number(itemIndex)];
    const series = this._component.getSeries()[Number(seriesIndex)];
    // Nodes are matched by record, not by position, so their own order needn't be that of the
    // options.
    const item = record && series?.getNodes().find((candidate) => candidate.getRecord() === record);
    if (!item) return null;
    // It may be far from what is in view.
    series.ensureDrawn(item);
    return item.getTargetElem();
  }
}
