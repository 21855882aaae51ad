import type { Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { getAxisOptions } from './axis-parts';
import { isScrollable } from './behavior';
import { getTickLabelHeight } from './tick-labels';

/** How wide a group must be to be told from its neighbours, in heights of a label. */
const LEAST_GROUP_WIDTH = 2;

/** Shows only as many of the first or last groups as there is room for, until the page or the user asks for others. */
export function applyInitialZooming(chart: Chart, { w, h }: Rectangle): void {
  const options = chart.getOptions();
  const { initialZooming } = options;
  if (initialZooming !== 'first' && initialZooming !== 'last') return;
  if (
    !Types.isBLAC(chart) ||
    !isScrollable(chart) ||
    Types.isOverview(chart) ||
    Types.isMixedFrequency(chart)
  )
    return;
  const xAxis = getAxisOptions(chart, 'x');
  const ends = [xAxis.viewportMin, xAxis.viewportMax, xAxis.viewportStartGroup, xAxis.viewportEndGroup];
  if (!options._initialZoomed && ends.some((end) => end != null)) return;
  const length = Types.isHorizontal(chart) ? h : w;
  const room = Math.max(Math.floor(length / (LEAST_GROUP_WIDTH * getTickLabelHeight(chart, 'x'))), 1);
  const count = Data.getGroupCount(chart);
  const isZoomed = room < count;
  const first = initialZooming === 'first' ? 0 : count - room;
  xAxis.viewportStartGroup = isZoomed ? Data.getGroup(chart, first) : null;
  xAxis.viewportEndGroup = isZoomed ? Data.getGroup(chart, first + room - 1) : null;
  options._initialZoomed = isZoomed;
}
