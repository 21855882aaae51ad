/*
 * Works out from a chart's options, type and data where its axes stand, which of their parts are
 * drawn and what shape the grid has. The functions keep nothing between calls, so an answer
 * follows the options as they are at that moment. Most read one axis through a shared lookup, and
 * the tests for a chart reduced to a single part build on the test for whether an axis is drawn.
 */
import { Agent } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import type { AxisType, ChartAxisOptions } from '../model/options';
import { getLineType } from '../model/styles';
import { areTitlesRendered } from '../model/texts';

export type AxisSide = 'top' | 'bottom' | 'left' | 'right';

export function getAxisOptions(chart: Chart, axis: AxisType): ChartAxisOptions {
  // The options object itself must come back, not a copy: applyInitialZooming writes the viewport
  // groups into it.
  return chart.getOptions()[`${axis}Axis`];
}

/** Only numbers can stand on a logarithmic axis. */
export function isLog(chart: Chart, axis: AxisType): boolean {
  // An x axis of groups or times stays linear even if its scale says "log".
  const hasNumbers = axis !== 'x' || !(Types.hasGroupAxis(chart) || Types.hasTimeAxis(chart));
  return hasNumbers && getAxisOptions(chart, axis).scale === 'log';
}

/** Whether an axis begins at 0 or near its least value. */
export function getBaselineScaling(chart: Chart, axis: AxisType): 'zero' | 'min' {
  const { baselineScaling } = getAxisOptions(chart, axis);
  if (baselineScaling === 'zero' || baselineScaling === 'min') return baselineScaling;
  // Anything but the two known words, also an unset option, leaves the choice to the chart type.
  return Types.isStock(chart) ? 'min' : 'zero';
}

export function getYAxisPos(chart: Chart): AxisSide | 'radial' {
  const { position } = getAxisOptions(chart, 'y');
  // This goes first because a polar chart has no side to choose, whatever the position says.
  if (Types.isPolar(chart)) return 'radial';
  if (Types.isHorizontal(chart)) return position === 'top' ? 'top' : 'bottom';
  const isUnset = !position || position === 'auto';
  const isAtEnd = position === 'end' || (isUnset && Types.isStock(chart));
  // "End" is the right in left-to-right pages and the left in right-to-left ones. An unset
  // position in a stock chart is at the end: true === false gives "right", and true === true gives
  // "left".
  return isAtEnd === Agent.isRightToLeft(chart.getCtx()) ? 'left' : 'right';
}

export function getY2AxisPos(chart: Chart): AxisSide {
  const { position } = getAxisOptions(chart, 'y2');
  if (Types.isHorizontal(chart)) return position === 'bottom' ? 'bottom' : 'top';
  // Unlike the y axis, this one is at the end unless the position is "start", so by default the
  // two face each other.
  return (position !== 'start') === Agent.isRightToLeft(chart.getCtx()) ? 'left' : 'right';
}

/** Whether any of an axis is drawn. The overview can ask for one that its chart doesn't show. */
export function isAxisRendered(chart: Chart, axis: AxisType): boolean {
  if (!Types.hasAxes(chart)) return false;
  const { overview } = chart.getOptions();
  // This stands before the tests of data and of "off", so the overview's wish outweighs both.
  if (overview?.content?.[`${axis}Axis`]?.rendered === 'on') return true;
  if (axis === 'y' && Data.hasY2DataOnly(chart)) return false;
  if (axis === 'y2' && !Data.hasY2Data(chart)) return false;
  const { rendered, tickLabel, title } = getAxisOptions(chart, axis);
  // An axis without labels still counts while it has a title. Unset options count as drawn.
  return rendered !== 'off' && (tickLabel?.rendered !== 'off' || Boolean(title));
}

export function isAxisLineRendered(chart: Chart, axis: AxisType): boolean {
  const { rendered, axisLine } = getAxisOptions(chart, axis);
  if (rendered === 'off' || axisLine?.rendered === 'off') return false;
  // Only an explicit "auto" hides the line here; an unset option draws it.
  return axisLine?.rendered !== 'auto' || axis === 'x' || !isCartesianBLAC(chart);
}

export function isMajorTickRendered(chart: Chart, axis: AxisType): boolean {
  const { rendered, majorTick } = getAxisOptions(chart, axis);
  if (rendered === 'off' || majorTick?.rendered === 'off') return false;
  // The reverse of the axis line: "auto" drops the ticks of the x axis and keeps those of the
  // value axes.
  return majorTick?.rendered !== 'auto' || axis !== 'x' || !isCartesianBLAC(chart);
}

export function isMinorTickRendered(chart: Chart, axis: AxisType): boolean {
  const { rendered, minorTick } = getAxisOptions(chart, axis);
  if (rendered === 'off' || minorTick?.rendered === 'off') return false;
  // Minor ticks must be asked for, except on a logarithmic axis, which has them unless they are
  // "off".
  return minorTick?.rendered === 'on' || isLog(chart, axis);
}

/** Whether gridlines lie between the labels of groups instead of at them. */
export function isGridShifted(chart: Chart): boolean {
  if (!Types.isBLAC(chart)) return false;
  if (Data.getNumLevels(chart) > 1) return true;
  for (let i = 0; i < Data.getSeriesCount(chart); i++) {
    // Hidden series and bars have no say. Bars with a "centeredSegmented" line give true, but one
    // visible line of another type makes the whole grid unshifted.
    if (!Data.isSeriesRendered(chart, i) || Data.getSeriesType(chart, i) === 'bar') continue;
    const lineType = getLineType(chart, i);
    if (lineType !== 'centeredSegmented' && lineType !== 'centeredStepped') return false;
  }
  return true;
}

/** Whether the grid of a polar chart has a corner for each group instead of being round. Bars need a round one. */
export function isGridPolygonal(chart: Chart): boolean {
  const { polarGridShape } = chart.getOptions();
  // Two groups would give no area, so a polygon needs at least three.
  const canBePolygon = Types.isPolar(chart) && Types.isBLAC(chart) && Data.getGroupCount(chart) > 2;
  return polarGridShape === 'polygon' && canBePolygon && !Data.hasBarSeries(chart);
}

export function isStandalonePlotArea(chart: Chart): boolean {
  return (
    !areTitlesRendered(chart) && !Types.isLegendRendered(chart) && !isAnyRendered(chart, ['x', 'y', 'y2'])
  );
}

export function isStandaloneXAxis(chart: Chart): boolean {
  return isLoneAxis(chart, ['y', 'y2']);
}

export function isStandaloneYAxis(chart: Chart): boolean {
  return isLoneAxis(chart, ['x', 'y2']);
}

export function isStandaloneY2Axis(chart: Chart): boolean {
  return isLoneAxis(chart, ['x', 'y']);
}

function isLoneAxis(chart: Chart, others: readonly AxisType[]): boolean {
  const { legend, plotArea } = chart.getOptions();
  // Both must be "off" in so many words; an unset or automatic legend already makes this false.
  const isRestOff = legend.rendered === 'off' && plotArea.rendered === 'off';
  // The axis in question isn't looked at itself, so true doesn't say that it is drawn.
  return isRestOff && !areTitlesRendered(chart) && !isAnyRendered(chart, others);
}

function isAnyRendered(chart: Chart, axes: readonly AxisType[]): boolean {
  return axes.some((axis) => isAxisRendered(chart, axis));
}

function isCartesianBLAC(chart: Chart): boolean {
  return Types.isBLAC(chart) && !Types.isPolar(chart);
}
