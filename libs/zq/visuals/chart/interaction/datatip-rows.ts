/** What a tip says line by line: as a table for the eye, or as one text for screen readers. */
import { type TipRow, TipRows } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { hasTimeAxis } from '../model/chart-types';
import * as Data from '../model/data';
import { formatDateVal, formatVal, getValueFormat } from '../model/formats';
import type { ValueKind } from '../model/options';

export type DatatipRow = TipRow;

/**
 * Adds a line, unless there is no value.
 * @param kind whose format numbers are written with
 * @param labelKey the translation that says what the value is; nothing for a value that needs no word
 */
export function _addDatatipRow(
  rows: DatatipRow[],
  chart: Chart,
  kind: ValueKind,
  labelKey: string | null,
  value: unknown,
  isTabular: boolean,
): void {
  if (value == null || value === '') return;
  const { translations = {} } = chart.getOptions();
  const text =
    typeof value === 'number' ? formatVal(chart, getValueFormat(chart, kind), value) : String(value);
  const label = labelKey && translations[labelKey];
  TipRows.add(rows, label, text, isTabular, translations.labelAndValue);
}

/** Says where the item stands: in which groups, or at which time. */
export function _addGroupDatatip(
  rows: DatatipRow[],
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  isTabular: boolean,
): void {
  const label = getGroupText(chart, seriesIndex, groupIndex);
  // Only the innermost group needs to be called one.
  let labelKey: string | null = 'labelGroup';
  for (const name of Array.isArray(label) ? label.toReversed() : [label]) {
    const text = name == null ? '' : String(name);
    _addDatatipRow(rows, chart, 'group', labelKey, text, isTabular);
    if (text) labelKey = null;
  }
}

function getGroupText(chart: Chart, seriesIndex: number, groupIndex: number): unknown {
  if (!hasTimeAxis(chart)) return Data.getGroupLabel(chart, groupIndex);
  const time = Data.getXVal(chart, seriesIndex, groupIndex);
  if (time === null) return null;
  return formatDateVal(getValueFormat(chart, 'group'), time) ?? chart.xAxis?.getInfo()?.formatLabel(time);
}

/** What the lines are together. Null if there are none. */
export function _processDatatip(
  rows: readonly DatatipRow[],
  _chart: Chart,
  isTabular: boolean,
): HTMLElement | string | null {
  return TipRows.join(rows, isTabular);
}
