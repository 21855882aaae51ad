/** Times in the options, which become milliseconds. */
import type { Context } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from './chart-types';
import type { ChartAxisOptions, ChartGroup, ChartItemEntry, RefObject } from './options';

type IsoConverter = (text: string) => Date | null | undefined;

function convertIso(context: Context, text: string): number | null {
  const convert = context.getLocaleHelpers?.().isoToDateConverter as IsoConverter | undefined;
  try {
    return convert?.(text)?.getTime() ?? null;
  } catch {
    return null;
  }
}

/** The time in milliseconds. Texts of digits stay as they are, and what is no time gives NaN. */
export function _sanitizeDateTime(context: Context, value: unknown): unknown {
  // The converter of texts takes numbers for an error, which would cost time for each reading.
  if (typeof value === 'number') return value;
  const time = convertIso(context, value as string);
  if (time !== null) return time;
  const text = String(value);
  return text.trim() && !Number.isNaN(Number(value)) ? value : Date.parse(text);
}

type Times<K extends string> = { [P in K]?: unknown };

function convertMembers<K extends string>(context: Context, record: Times<K>, names: readonly K[]): void {
  for (const name of names) {
    const value = record[name];
    if (value != null) record[name] = Number(_sanitizeDateTime(context, value));
  }
}

function convertGroup(context: Context, group: ChartGroup): ChartGroup {
  if (group === null) return null;
  if (typeof group !== 'object') return Number(_sanitizeDateTime(context, group));
  convertMembers(context, group, ['id', 'name']);
  const { id, name } = group as Times<'id' | 'name'>;
  // The name is the time of the group, unless it only says what people call it.
  return name == null || Number.isNaN(name) ? ({ ...group, name: id } as ChartGroup) : group;
}

function convertXValues(context: Context, items?: readonly ChartItemEntry[] | null): void {
  for (const item of items ?? []) {
    if (typeof item === 'object' && item !== null) convertMembers(context, item, ['x']);
  }
}

function convertAxis(context: Context, axis: ChartAxisOptions): void {
  convertMembers(context, axis, ['min', 'max', 'viewportMin', 'viewportMax']);
  convertMembers(context, axis, ['viewportStartGroup', 'viewportEndGroup']);
  for (const refObj of axis.referenceObjects ?? []) {
    if (refObj) convertMembers(context, refObj, ['value', 'low', 'high']);
  }
}

/** Makes milliseconds of all times of a chart with a time axis. Its options are no longer the application's records. */
export function convertTimes(chart: Chart): void {
  if (!Types.hasTimeAxis(chart)) return;
  const context = chart.getCtx();
  const options = chart.getOptions();
  const { series, groups, xAxis, yAxis, y2Axis } = options;
  if (!Types.isMixedFrequency(chart)) options.groups = groups?.map((group) => convertGroup(context, group));
  for (const { items } of series ?? []) convertXValues(context, items);
  convertAxis(context, xAxis);
  const refObjs = [yAxis, y2Axis].flatMap((axis) => axis.referenceObjects ?? []);
  for (const refObj of refObjs) convertXValues(context, (refObj as RefObject | null)?.items);
}
