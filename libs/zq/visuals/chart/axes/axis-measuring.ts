import { CSSStyle, Dimension, type Rectangle, TextUtils } from 'zqs/zqlumo-toolkit';
import type { AxisOptions } from '../../axis/axis-options';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import { LumoChartDefaults } from '../model/defaults';
import type { AxisType } from '../model/options';
import type { LumoChartAxis } from './chart-axis';
import { isYAdjustmentNeeded } from './value-range';

/** What the labels and the title of an axis may take of the chart. */
const MAX_SHARE = 0.4;
/** What labels beyond the ends of bars need besides their own size, in pixels. */
const BAR_LABEL_GAP = 6;

/** @param previous the axis in the last layout, whose size stays while the user moves the chart */
export function _getPreferredSize(
  chart: Chart,
  axis: LumoChartAxis,
  previous: LumoChartAxis | null,
  options: AxisOptions,
  type: AxisType,
  availSpace: Rectangle,
  totalSpace: Rectangle,
  isRendered: boolean,
): Dimension {
  const { position } = options;
  const isAcross = position === 'top' || position === 'bottom';
  if (type === 'x' && isAcross) setBuffers(chart, options, availSpace, totalSpace);
  if (chart.getOptions()._duringZoomAndScroll && previous) {
    const { w, h } = isAcross
      ? new Dimension(availSpace.w, previous.getHeight())
      : new Dimension(previous.getWidth(), availSpace.h);
    axis.__findPlaces(options, w, h);
    return new Dimension(w, h);
  }
  const [maxWidth, maxHeight] = Types.isPolar(chart)
    ? [availSpace.w, availSpace.h]
    : isAcross
      ? [availSpace.w, Math.min(availSpace.h, totalSpace.h * MAX_SHARE)]
      : [Math.min(availSpace.w, totalSpace.w * MAX_SHARE), availSpace.h];
  return axis.getPreferredSize(options, Math.max(maxWidth, 0), Math.max(maxHeight, 0), isRendered);
}

/** Below the other axes and at the edge of the chart there is room for halves of labels. */
function setBuffers(chart: Chart, options: AxisOptions, availSpace: Rectangle, totalSpace: Rectangle): void {
  const edge = options.isStandalone
    ? 0
    : LumoChartDefaults.getGapWidth(chart, chart.getOptions().layout.outerGapWidth);
  options.leftBuffer = availSpace.x - totalSpace.x + edge;
  options.rightBuffer = totalSpace.x + totalSpace.w - availSpace.x - availSpace.w + edge;
}

/** Makes room for labels beyond the ends of bars. Tells whether the axis has changed. */
export function _adjustYAxisForLabels(axis: LumoChartAxis, options: AxisOptions, chart: Chart): boolean {
  const info = axis.getInfo();
  if (!info || !isYAdjustmentNeeded(chart) || Types.isPolar(chart)) return false;
  const { _dataLabelStyle } = chart.getOptions().styleDefaults;
  const [min, max] = [info.getLinearGlobalMin(), info.getLinearGlobalMax()];
  const length = Math.abs(info.getEndCoord() - info.getStartCoord());
  if (length === 0) return false;
  const getNeed = (value: number) => {
    const size = Types.isHorizontal(chart)
      ? TextUtils.getTextStringWidth(chart.getCtx(), info.formatLabel(value), _dataLabelStyle)
      : TextUtils.getTextStringHeight(chart.getCtx(), new CSSStyle(_dataLabelStyle));
    return ((size + BAR_LABEL_GAP) * (max - min)) / length;
  };
  const { dataMin, dataMax } = options;
  const extend = (value: number | null | undefined, sign: 1 | -1) => {
    const linear = info.actualToLinear(value ?? null);
    return linear === null || linear * sign <= 0
      ? value
      : info.linearToActual(linear + sign * getNeed(value!));
  };
  if (options.max == null) options.dataMax = extend(dataMax, 1);
  if (options.min == null) options.dataMin = extend(dataMin, -1);
  return options.dataMin !== dataMin || options.dataMax !== dataMax;
}
