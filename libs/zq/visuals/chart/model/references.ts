import type { Chart } from '../chart';
import type { AxisType, RefObject } from './options';

/** The reference objects of an axis. Their indexes are those of the application's list. */
export function getAxisRefObjs(chart: Chart, axisType: AxisType): readonly (RefObject | null)[] {
  return chart.getOptions()[`${axisType}Axis`]?.referenceObjects ?? [];
}

/** The reference objects of all axes. */
export function getRefObjs(chart: Chart): RefObject[] {
  const refObjs = (['x', 'y', 'y2'] as const).flatMap((axisType) => getAxisRefObjs(chart, axisType));
  return refObjs.filter((refObj) => refObj != null);
}
