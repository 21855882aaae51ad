/*
 * Gathers what a tooltip or a screen reader tells of an item, as rows of label and value. Each
 * value passes through one path: empty ones and those switched off are left out, then the label is
 * chosen, the value formatted and the row added. At the end the rows are joined, as a table or as
 * one text, and the same flag must be used for adding and joining.
 */
import { type TipContent, type TipRow, TipRows } from 'zqs/zqlumo-toolkit';
import type { LumoTimelineSeriesNode } from '../items/series-node';
import type { Timeline } from '../timeline';
import type { TimelineValueFormat, ValueFormatType } from '../timeline-options';

/** By kind of value, the translation that says what it is. */
const LABELS: Record<ValueFormatType, string> = {
  title: 'labelTitle',
  description: 'labelDescription',
  start: 'labelStart',
  end: 'labelEnd',
  date: 'labelDate',
  series: 'labelSeries',
};

const TIMES: readonly ValueFormatType[] = ['start', 'end', 'date'];

/**
 * Formats may come as a list, in which the first of that type counts, or as an object keyed by
 * type. A missing one becomes an empty object, so callers can read its members without a check.
 */
function getValueFormat(timeline: Timeline, type: ValueFormatType): TimelineValueFormat {
  const { valueFormats } = timeline.getOptions();
  const format = Array.isArray(valueFormats)
    ? valueFormats.find((candidate) => candidate.type === type)
    : valueFormats?.[type];
  return format ?? {};
}

function formatValue(
  timeline: Timeline,
  type: ValueFormatType,
  { converter }: TimelineValueFormat,
  value: unknown,
): string {
  // Times go to the axis together with their converter; anything else uses the converter only if
  // that has a format function.
  if (TIMES.includes(type)) {
    return timeline.getTimeAxis().formatDate(new Date(value as number), converter, 'general');
  }
  return typeof converter?.format === 'function' ? converter.format(value as string) : String(value);
}

/** What there is to say of an item. */
export const LumoTimelineTooltipUtils = {
  getValueFormat,
  formatValue,

  /** @param isTabular a table for the eye, or one text for screen readers */
  getDatatip(item: LumoTimelineSeriesNode, isTabular: boolean): TipContent | null {
    const rows: TipRow[] = [];
    LumoTimelineTooltipUtils._addItemDatatip(rows, item, isTabular);
    return TipRows.join(rows, isTabular);
  },

  getDatatipColor(item: LumoTimelineSeriesNode): string | null {
    return item.getColor();
  },

  _addItemDatatip(rows: TipRow[], item: LumoTimelineSeriesNode, isTabular: boolean): void {
    const timeline = item.getTimeline();
    const add = (type: ValueFormatType, value: unknown) =>
      LumoTimelineTooltipUtils._addDatatipRow(rows, timeline, type, value, isTabular);
    add('title', item.getTitle());
    add('description', item.getDescription());
    // During a drag these are the times it would lead to, so the text follows each step.
    const [start, end] = [item.getDragStartTime(), item.getDragEndTime()];
    // An item from 1000 to 3000 gets two rows; one from 1000 to 1000, or without an end, gets a
    // single date.
    if (end !== null && end !== start) {
      add('start', start);
      add('end', end);
    } else {
      add('date', start);
    }
    const series = item.getSeries();
    // The id stands in only for a label that is null or undefined. An empty label stays empty and
    // gets no row.
    add('series', series.getLabel() ?? series.getRecordId());
  },

  _addDatatipRow(
    rows: TipRow[],
    timeline: Timeline,
    type: ValueFormatType,
    value: unknown,
    isTabular: boolean,
  ): void {
    // Zero passes, so a start at time 0 still has its row.
    if (value == null || value === '') return;
    const format = getValueFormat(timeline, type);
    if (format.tooltipDisplay === 'off') return;
    const { translations = {}, styleDefaults } = timeline.getOptions();
    const label = typeof format.tooltipLabel === 'string' ? format.tooltipLabel : translations[LABELS[type]];
    const styles = { label: styleDefaults?.tooltipLabelStyle, value: styleDefaults?.tooltipValueStyle };
    const text = formatValue(timeline, type, format, value);
    TipRows.add(rows, label, text, isTabular, translations.labelAndValue, styles);
  },
};
