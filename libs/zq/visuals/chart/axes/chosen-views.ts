/** What the user has chosen to see. It stays as wide as it is while data come and go. */
import type { Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { _limitToGlobal, isAlmostAll } from '../interaction/axis-ranges';
import { getTimeAxisType, isBLAC } from '../model/chart-types';
import { findGroupShift } from '../model/groups';
import type { ChartGroup, ChosenAxis, TimeAxisType } from '../model/options';
import { findWholeXAxis } from './axis-creation';
import type { LumoChartAxis } from './chart-axis';
import type { ValueRange } from './viewport';

interface Reach {
  min: number;
  max: number;
}

/** The part of an axis that the user has chosen. */
export interface ChosenView {
  /** Values of the axis, also those that the data have left behind. */
  min: number;
  max: number;
  /** In linear values. That of the whole axis has no end. */
  width: number;
  /** How far it ends before the axis, if it reaches the newest group and goes on with that. In linear values. */
  gap: number | null;
  /** From where to where the data reached among which it was last shown. Values of the axis. */
  among: Reach;
  /** Those among which `min` is a place, if it is one. */
  groups: ChartGroup[] | null | undefined;
  /** What says how linear values count times. */
  timeAxisType: TimeAxisType;
}

const ALL: Readonly<ValueRange> = { min: null, max: null };

/** Remembers what the user has just chosen. */
export function chooseView(chart: Chart, name: ChosenAxis, min?: number | null, max?: number | null): void {
  const axis = chart[name];
  if (!axis || min == null || max == null) return;
  const end = axis.actualToLinear(max)!;
  const width = end - axis.actualToLinear(min)!;
  const gap = axis.getLinearGlobalMax() - end;
  // The hand needn't hit the very end.
  const isAtNewest = gap <= axis.getInfo()!.getMinExtent() / 2;
  chart._chosenViews[name] = {
    min,
    max,
    width: isAlmostAll(axis, width) ? Number.POSITIVE_INFINITY : width,
    gap: isAtNewest ? gap : null,
    among: getReach(axis),
    groups: chart.getOptions().groups,
    timeAxisType: getTimeAxisType(chart),
  };
}

/** Forgets what the user has chosen of all but some axes. */
export function keepViews(chart: Chart, names: readonly ChosenAxis[] = []): void {
  for (const name of ['xAxis', 'yAxis'] as const) {
    if (!names.includes(name)) delete chart._chosenViews[name];
  }
}

/** Shows what the user has chosen, where that is in the present data. */
export function showViews(chart: Chart, space: Rectangle): void {
  const options = chart.getOptions();
  // During a gesture, the options say it already.
  if (options._duringZoomAndScroll) return;
  for (const name of ['xAxis', 'yAxis'] as const) {
    const view = chart._chosenViews[name];
    if (!view) continue;
    const { min, max } = isBLAC(chart) ? followData(chart, view, space) : getPlace(view);
    const noGroups = { viewportStartGroup: null, viewportEndGroup: null };
    Object.assign(options[name], { viewportMin: min, viewportMax: max, ...noGroups });
  }
}

/** Numbers have their places, where people may look also while there are no data. */
function getPlace(view: ChosenView): ValueRange {
  return view.width === Number.POSITIVE_INFINITY ? ALL : view;
}

/** Groups and times come and go. */
function followData(chart: Chart, view: ChosenView, space: Rectangle): ValueRange {
  const axis = findWholeXAxis(chart, space);
  const range = findRange(chart, view, axis);
  axis.destroy();
  return range;
}

function findRange(chart: Chart, view: ChosenView, axis: LumoChartAxis): ValueRange {
  countAnew(view, axis, getTimeAxisType(chart));
  const { width, gap } = view;
  // What has no room for the view leaves it as it is, for when the rest comes back.
  if (isAlmostAll(axis, width) || isLost(view, axis)) return ALL;
  const { groups } = chart.getOptions();
  const { overview, xScrollbar } = chart._lastParts;
  // The window of an overview and a scrollbar keep their place while somebody holds them.
  if (!overview?.isDragged() && !xScrollbar?.isDragged()) {
    if (gap !== null) view.min = axis.linearToActual(axis.getLinearGlobalMax() - gap - width)!;
    else if (axis.isGroupAxis()) view.min += findGroupShift(view.groups, groups, view.min, view.min + width);
  }
  view.among = getReach(axis);
  view.groups = groups;
  const start = axis.actualToLinear(view.min)!;
  view.max = axis.linearToActual(start + width)!;
  return _limitToGlobal(axis, start, start + width);
}

/** Keeps the times in view when the page leaves out the gaps between them, or shows these again. */
function countAnew(view: ChosenView, axis: LumoChartAxis, timeAxisType: TimeAxisType): void {
  if (timeAxisType === view.timeAxisType) return;
  view.timeAxisType = timeAxisType;
  if (view.gap !== null) view.gap = 0;
  if (view.width === Number.POSITIVE_INFINITY) return;
  view.width = axis.actualToLinear(view.max)! - axis.actualToLinear(view.min)!;
}

function getReach(axis: LumoChartAxis): Reach {
  const info = axis.getInfo()!;
  return { min: info.getGlobalMin()!, max: info.getGlobalMax()! };
}

/**
 * Whether all times are others, such as those of another day. Only later ones go on with the newest, unless the view is
 * too short to show any of them.
 */
function isLost({ among, gap, width }: ChosenView, axis: LumoChartAxis): boolean {
  const { min, max } = getReach(axis);
  const goesOn = gap !== null && width >= axis.getInfo()!.getMinExtent() / 2;
  return max <= among.min || (min >= among.max && !goesOn);
}
