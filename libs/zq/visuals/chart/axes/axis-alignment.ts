import type { Chart } from '../chart';
import * as Data from '../model/data';
import { getAxisOptions, isLog } from './axis-parts';
import type { AxisRecord } from './axis-placement';
import { toNumber } from './x-values';

/** Lets the second value axis have its labels where the first one has them, so that both share their gridlines. */
export function _alignYAxes(_chart: Chart, y: AxisRecord | null, y2: AxisRecord | null): void {
  const info = y?.axis.getInfo();
  if (!info || !y || !y2) return;
  const [majorCount, minorCount] = [info.getMajorTickCount(), info.getMinorTickCount()];
  const y2Info = y2.axis.getInfo();
  const areLog = y.options.scale === 'log' && y2.options.scale === 'log';
  if (areLog && y2Info && majorCount !== null && y2Info.getMajorTickCount()! > majorCount) {
    const unit = y2Info.getLogScaleUnit()!;
    y2.options._logScaleUnit = y2Info.alignLogScaleToTickCount(unit, majorCount);
  }
  y2.options._majorTickCount = majorCount ?? undefined;
  y2.options._minorTickCount = minorCount ?? undefined;
  y2.options._firstTickOffset = info.getFirstTickOffset();
}

/** Lets an axis whose ends are free take over the steps of the second one, whose ends aren't. */
export function alignYToY2(y: AxisRecord, y2: AxisRecord): void {
  y.options._majorTickCount = y2.axis.getInfo()?.getMajorTickCount() ?? undefined;
  y.options._firstTickOffset = y2.axis.getInfo()?.getFirstTickOffset();
}

/** Lets axes find steps of their own again. */
export function releaseSteps(...records: (AxisRecord | null)[]): void {
  for (const record of records) {
    if (!record) continue;
    const { options } = record;
    options._majorTickCount = undefined;
    options._minorTickCount = undefined;
    options._firstTickOffset = undefined;
    options._logScaleUnit = undefined;
  }
}

/** Whether an axis can't choose its ends, and therefore not by itself have labels at given places that read well. */
function hasFixedEnds(chart: Chart, axis: 'y' | 'y2'): boolean {
  const { min, max } = getAxisOptions(chart, axis);
  return toNumber(min) !== null && toNumber(max) !== null;
}

/** Whether the first value axis should follow the second one, whose ends are fixed while its own aren't. */
export function isYFollowing(chart: Chart): boolean {
  const areBothLinear = !isLog(chart, 'y') && !isLog(chart, 'y2');
  const { viewportMin, viewportMax } = getAxisOptions(chart, 'y');
  const isWhole = viewportMin == null && viewportMax == null;
  return (
    areBothLinear &&
    isWhole &&
    Data.hasY2Data(chart) &&
    !Data.isSplitDualY(chart) &&
    hasFixedEnds(chart, 'y2') &&
    !hasFixedEnds(chart, 'y')
  );
}
