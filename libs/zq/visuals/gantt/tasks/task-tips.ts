/*
 * Gathers what the tooltip of a task says, and the same values as one text for its spoken label.
 * getTip settles whose content counts, and getDatatip collects the chart's own rows in a fixed
 * order. Each value passes through addValue, which looks up the format for its kind, may drop the
 * row, and otherwise adds the converted text with its label. The formats come from the chart's
 * options, which getValueFormat rewrites in place when they are given as a list.
 */
import { type TipContent, type TipRow, TipRows } from 'zqs/zqlumo-toolkit';
import type { Gantt } from '../gantt';
import type { GanttValueFormat, GanttValueFormats, GanttValueKind } from '../gantt-options';
import type { TaskObj } from '../layout/layout-records';
import type { LumoGanttTaskNode } from './task-node';

interface Converter {
  format(value: unknown): string | null;
}

/** The texts that say what a value is, by its kind. */
const LABELS: Record<GanttValueKind, string> = {
  row: 'labelRow',
  start: 'labelStart',
  end: 'labelEnd',
  date: 'labelDate',
  progress: 'labelProgress',
  baselineStart: 'labelBaselineStart',
  baselineEnd: 'labelBaselineEnd',
  baselineDate: 'labelBaselineDate',
  overtimeStart: 'labelOvertimeStart',
  overtimeEnd: 'labelOvertimeEnd',
  downtimeStart: 'labelDowntimeStart',
  downtimeEnd: 'labelDowntimeEnd',
};

/** What the tips of tasks say. */
export const LumoGanttTooltipUtils = {
  /** The application's tip, or else the chart's. */
  getTip(node: LumoGanttTaskNode): TipContent | true | null | undefined {
    const gantt = node.getGantt();
    const { renderer } = gantt.getOptions().tooltip ?? {};
    const { shortDesc } = node.getLayoutObject().data;
    // The renderer goes before the task's shortDesc, and that before the chart's own values.
    // Whatever the renderer gives is final, even if it is nothing.
    if (renderer) {
      return gantt.getCtx().getTooltipManager().getCustomTooltip(renderer, node.getDataContext());
    }
    if (shortDesc) return typeof shortDesc === 'function' ? shortDesc(node.getDataContext()) : shortDesc;
    return LumoGanttTooltipUtils.getDatatip(node, true);
  },

  /**
   * The values of a task.
   * @param isTabular a table for the eye, else one text for screen readers
   * @param taskObj the task as it would be, while it is being dragged
   */
  getDatatip(
    node: LumoGanttTaskNode,
    isTabular: boolean,
    taskObj: TaskObj = node.getLayoutObject(),
  ): HTMLElement | string | null {
    const gantt = node.getGantt();
    const rows: TipRow[] = [];
    const { label, data } = { label: taskObj.data.label, data: taskObj };
    // Has no kind, so no value format can rename it or turn it off.
    if (label) TipRows.add(rows, null, label, isTabular);
    const add = (kind: GanttValueKind, value: unknown) => {
      // Missing values get no row, but a progress of 0 does.
      if (value != null) addValue(rows, gantt, kind, value, isTabular);
    };
    LumoGanttTooltipUtils._addRowDatatip(rows, gantt, taskObj, isTabular);
    // The times come from the layout record and not from the application's data in it, so that a
    // dragged task shows the times it would get.
    addSpan(add, 'date', 'start', 'end', data.startTime, data.endTime);
    const { baseline } = data;
    // Without a baseline both ends are undefined and thus equal, and the single date is then
    // dropped by add.
    addSpan(add, 'baselineDate', 'baselineStart', 'baselineEnd', baseline?.start, baseline?.end);
    add('overtimeStart', data.overtimeStartTime);
    add('overtimeEnd', data.overtimeEndTime);
    add('downtimeStart', data.downtimeStartTime);
    add('downtimeEnd', data.downtimeEndTime);
    add('progress', data.data.progress?.value);
    const tip = TipRows.join(rows, isTabular);
    // The spoken variant is a plain text and can't carry a class.
    if (tip instanceof HTMLElement) tip.classList.add(gantt.GetStyleClass('tooltipTable'));
    return tip;
  },

  /** A row without a label is known by its number. */
  _addRowDatatip(rows: TipRow[], gantt: Gantt, { rowObj }: TaskObj, isTabular: boolean): void {
    // An empty label counts as none as well. The index starts at 0, so the first row is called 1.
    addValue(rows, gantt, 'row', rowObj.data.label || rowObj.index + 1, isTabular);
  },

  getValueFormat(gantt: Gantt, kind: GanttValueKind): GanttValueFormat {
    const options = gantt.getOptions();
    const { valueFormats } = options;
    if (Array.isArray(valueFormats)) {
      // Stored back into the options, so that the list is turned into a record once and later
      // calls find it by kind. If a type occurs twice, the last one holds.
      options.valueFormats = Object.fromEntries(valueFormats.map((format) => [format.type, format]));
    }
    return (options.valueFormats as GanttValueFormats | null | undefined)?.[kind] ?? {};
  },

  formatValue(gantt: Gantt, kind: GanttValueKind, { converter }: GanttValueFormat, value: unknown): string {
    if (kind !== 'row' && kind !== 'progress') return gantt.formatTime(value as number, converter);
    const percentConverter = kind === 'progress' ? gantt._resources.percentConverter : null;
    // The application's converter goes before the chart's for percentages. With neither, the value
    // is written as it is: row 3 gives "3" and a progress of 0.5 gives "0.5".
    const convert = (converter ?? percentConverter) as Converter | null | undefined;
    return String(convert ? convert.format(value) : value);
  },
} as const;

function addValue(
  rows: TipRow[],
  gantt: Gantt,
  kind: GanttValueKind,
  value: unknown,
  isTabular: boolean,
): void {
  const { translations = {} } = gantt.getOptions();
  const format = LumoGanttTooltipUtils.getValueFormat(gantt, kind);
  // Checked before the value is formatted, so no converter runs for a row that isn't shown.
  if (format.tooltipDisplay === 'off') return;
  const text = LumoGanttTooltipUtils.formatValue(gantt, kind, format, value);
  const label = format.tooltipLabel ?? translations[LABELS[kind]];
  TipRows.add(rows, label, text, isTabular, translations.labelAndValue);
}

/** A moment has one time only. */
function addSpan(
  add: (kind: GanttValueKind, value: unknown) => void,
  dateKind: GanttValueKind,
  startKind: GanttValueKind,
  endKind: GanttValueKind,
  start?: number | null,
  end?: number | null,
): void {
  // Equal times give one row with the date. If just one of them is missing, the two differ, and
  // add leaves a single row for the start or the end that is there.
  if (start === end) {
    add(dateKind, start);
  } else {
    add(startKind, start);
    add(endKind, end);
  }
}
