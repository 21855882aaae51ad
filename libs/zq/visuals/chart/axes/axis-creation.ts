/*
 * Creates the x, y and y2 axes of a chart, each as a record of the axis, its options and the room
 * it needs. The options are a copy of the chart's own, filled step by step with position, content,
 * data range and buffers, and then used to measure the axis. Later steps read what earlier ones
 * wrote, so the position must be set before the common attributes. The records are mutable:
 * measuring again replaces the size and uses the options as they are by then.
 */
import { BaseAxisInfo } from 'zqs/zqlumo-axis';
import { Agent, type Container, Dimension, JsonUtils, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { AxisOptions } from '../../axis/axis-options';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import type { AxisType } from '../model/options';
import { getRenderedSeries } from '../plot/series-coords';
import { getXAxisContent } from './axis-content';
import { _adjustYAxisForLabels, _getPreferredSize } from './axis-measuring';
import {
  getAxisOptions,
  getBaselineScaling,
  getY2AxisPos,
  getYAxisPos,
  isGridPolygonal,
  isStandaloneXAxis,
  isStandaloneY2Axis,
  isStandaloneYAxis,
} from './axis-parts';
import type { AxisRecord } from './axis-placement';
import { isLiveScroll } from './behavior';
import { LumoChartAxis } from './chart-axis';
import { isTickLabelInside } from './tick-labels';
import { getMinMaxVal } from './value-range';
import { getXAxisGlobalMinMax, getXAxisViewportMinMax } from './viewport';

export function _createXAxis(
  chart: Chart,
  container: Container,
  availSpace: Rectangle,
  totalSpace: Rectangle,
  isRendered = false,
): AxisRecord {
  const options = makeXAxisOptions(chart);
  // The part in view is added here and not in makeXAxisOptions, which also serves findWholeXAxis,
  // where no viewport may apply.
  const viewport = getXAxisViewportMinMax(chart);
  options.viewportMin = viewport.min;
  options.viewportMax = viewport.max;
  return createRecord(chart, container, 'x', options, availSpace, totalSpace, isRendered);
}

/** An x axis with all of the data in view, which is never drawn. It only tells how far they reach. */
export function findWholeXAxis(chart: Chart, { w, h }: Rectangle): LumoChartAxis {
  const options = makeXAxisOptions(chart);
  const axis = new LumoChartAxis(chart.getCtx());
  // The axis is neither added to a container nor stored in the chart, so it leaves the current
  // layout untouched. Null for both viewport ends overrides whatever the copied options hold.
  axis.__findPlaces({ ...options, rendered: 'off', viewportMin: null, viewportMax: null }, w, h);
  return axis;
}

/** All but the part in view. */
function makeXAxisOptions(chart: Chart): AxisOptions {
  const options = copyOptions(chart, 'x');
  options.position = getXAxisPos(chart);
  options.isStandalone = isStandaloneXAxis(chart);
  options.timeAxisType = Types.getTimeAxisType(chart);
  options._isGroupAxis = Types.hasGroupAxis(chart);
  options._content = getXAxisContent(chart);
  // A group axis gets its ends here, because _addCommonAxisAttr leaves the data range out for it.
  if (options._isGroupAxis) Object.assign(options, getXAxisGlobalMinMax(chart));
  _addCommonAxisAttr(options, 'x', chart);
  return options;
}

/**
 * In a horizontal chart the x axis runs upright, on the side where reading starts: left, or right
 * for right-to-left text.
 */
function getXAxisPos(chart: Chart): AxisOptions['position'] {
  if (Types.isPolar(chart)) return 'tangential';
  if (!Types.isHorizontal(chart)) return 'bottom';
  return Agent.isRightToLeft(chart.getCtx()) ? 'right' : 'left';
}

export function _createYAxis(
  chart: Chart,
  container: Container,
  availSpace: Rectangle,
  totalSpace: Rectangle,
  isRendered = false,
): AxisRecord | null {
  // Null tells the callers that there is no such axis, here because all data belong to the second
  // one.
  if (Data.hasY2DataOnly(chart)) return null;
  const options = copyOptions(chart, 'y');
  options.position = getYAxisPos(chart);
  options.isStandalone = isStandaloneYAxis(chart);
  return createValueAxis(chart, container, 'y', options, availSpace, totalSpace, isRendered);
}

export function _createY2Axis(
  chart: Chart,
  container: Container,
  availSpace: Rectangle,
  totalSpace: Rectangle,
  isRendered = false,
): AxisRecord | null {
  if (!Data.hasY2Data(chart)) return null;
  const options = copyOptions(chart, 'y2');
  options.position = getY2AxisPos(chart);
  options.isStandalone = isStandaloneY2Axis(chart);
  return createValueAxis(chart, container, 'y2', options, availSpace, totalSpace, isRendered);
}

function createValueAxis(
  chart: Chart,
  container: Container,
  type: 'y' | 'y2',
  options: AxisOptions,
  availSpace: Rectangle,
  totalSpace: Rectangle,
  isRendered: boolean,
): AxisRecord {
  _addCommonAxisAttr(options, type, chart);
  _addCommonYAxisAttr(options, chart);
  // Bars count only for the axis they are assigned to. If all rendered bars are on y2, this is
  // false for y and true for y2.
  options._holdsBars = getRenderedSeries(chart, 'bar').some(
    (i) => Data.isAssignedToY2(chart, i) === (type === 'y2'),
  );
  const record = createRecord(chart, container, type, options, availSpace, totalSpace, isRendered);
  // The adjustment needs the scale that the first measurement has produced. When it widens the
  // data range in the options, the labels and steps may differ, so the size found before no longer
  // holds and the axis is measured once more.
  if (_adjustYAxisForLabels(record.axis, options, chart)) {
    measureAxis(chart, record, type, availSpace, totalSpace, isRendered);
  }
  return record;
}

function createRecord(
  chart: Chart,
  container: Container,
  type: AxisType,
  options: AxisOptions,
  availSpace: Rectangle,
  totalSpace: Rectangle,
  isRendered: boolean,
): AxisRecord {
  const axis = new LumoChartAxis(chart.getCtx(), chart.processEvent, chart);
  container.addChild(axis);
  // The empty size is only a placeholder until measureAxis puts the real one into the record.
  const record = { axis, options, dim: new Dimension() };
  measureAxis(chart, record, type, availSpace, totalSpace, isRendered);
  return record;
}

/** Finds out what room an axis needs now. */
export function measureAxis(
  chart: Chart,
  record: AxisRecord,
  type: AxisType,
  availSpace: Rectangle,
  totalSpace: Rectangle,
  isRendered = false,
): void {
  const { axis, options } = record;
  // This is still the axis of the last layout, since the chart gets its new axes only after they
  // are drawn. Its size is kept while the user zooms or scrolls.
  const previous = chart[`${type}Axis`];
  record.dim = _getPreferredSize(chart, axis, previous, options, type, availSpace, totalSpace, isRendered);
}

/** The chart's options stay as they are: the next layout begins with them again. */
function copyOptions(chart: Chart, type: AxisType): AxisOptions {
  const copy = JsonUtils.clone(getAxisOptions(chart, type), null, { tickLabel: { converter: true } });
  return { ...copy, translations: chart.getOptions().translations } as unknown as AxisOptions;
}

/** Tells the axis what it needs to know of the chart. */
export function _addCommonAxisAttr(options: AxisOptions, type: AxisType, chart: Chart): void {
  const { skin, zoomAndScroll, dnd, _duringZoomAndScroll } = chart.getOptions();
  const isPolar = Types.isPolar(chart);
  const isInside = isTickLabelInside(chart, type);
  options.skin = skin;
  // A new object is made for the tick labels, with the position worked out for this chart in place
  // of the one in the options.
  options.tickLabel = { ...options.tickLabel, position: isInside ? 'inside' : 'outside' };
  options.baselineScaling = getBaselineScaling(chart, type);
  // Relies on the position set by the caller. On a circle the end of the axis meets its start,
  // where two labels would collide.
  options._skipHighestTick = isInside || options.position === 'tangential';
  options.zoomAndScroll = isPolar ? 'off' : zoomAndScroll;
  options._isOverview = Types.isOverview(chart);
  options._duringZoomAndScroll = _duringZoomAndScroll;
  options.dnd = dnd;
  // The ends of a group axis are already set. For others, a data range given in the options wins,
  // and each missing end is filled on its own: with dataMin 0 given and values from 3 to 9, the
  // range becomes 0 to 9.
  if (type !== 'x' || !Types.hasGroupAxis(chart)) {
    const { min, max } = getMinMaxVal(chart, type);
    options.dataMin ??= min;
    options.dataMax ??= max;
  }
  // What follows is for polar charts alone.
  if (!isPolar) return;
  options.polarGridShape = isGridPolygonal(chart) ? 'polygon' : 'circle';
  options._radius = chart.getRadius();
}

export function _addCommonYAxisAttr(options: AxisOptions, chart: Chart): void {
  options.timeAxisType = 'disabled';
  // While people scroll, ends on whole steps would jump.
  const isFollowing = Types.isBLAC(chart) && !Types.isPolar(chart) && isLiveScroll(chart);
  if (isFollowing) options._continuousExtent = 'on';
  const isRtl = Agent.isRightToLeft(chart.getCtx());
  const { MIN_AXIS_BUFFER } = BaseAxisInfo;
  // The buffer lies on the left for left-to-right text and on the right otherwise.
  let buffers = isRtl ? [0, MIN_AXIS_BUFFER] : [MIN_AXIS_BUFFER, 0];
  // Being standalone is checked first, so such an axis has no buffers even in a chart with split
  // value axes.
  if (options.isStandalone) buffers = [0, 0];
  else if (Data.isSplitDualY(chart)) buffers = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  [options.leftBuffer, options.rightBuffer] = buffers;
}
