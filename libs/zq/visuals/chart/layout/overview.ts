import type { Displayable } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';

/** A small copy of the whole chart, with a window over the part that is in view. */
export interface LumoChartOverview extends Displayable {
  getBackgroundChart(): Chart | null;
  /** @param min a linear value of the x axis, as is `max` */
  setViewportRange(min: number, max: number): void;
  /** Draws all of the chart's data, and the window. */
  renderFor(chart: Chart, width: number, height: number): void;
}

/** Nothing where the window can't be had: the chart then has a plain scrollbar. */
export function createOverview(_chart: Chart): LumoChartOverview | null {
  return null;
}
