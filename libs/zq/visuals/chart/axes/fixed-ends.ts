import type { Chart } from '../chart';
import type { LumoChartAxis } from './chart-axis';

type Ends = Record<'y' | 'y2', { min: unknown; max: unknown }>;

/**
 * Puts back what the application says of the ends of the value axes. After a layout the options hold those that the axes
 * had in it, which would otherwise be fixed from then on.
 */
export function restoreFixedEnds(chart: Chart): void {
  const { yAxis, y2Axis } = chart.getOptions();
  const cache = chart.getOptionsCache();
  const known = cache.getFromCache('fixedEnds') as Ends | undefined;
  if (known) {
    Object.assign(yAxis, known.y);
    Object.assign(y2Axis, known.y2);
    return;
  }
  const read = ({ min, max }: { min?: unknown; max?: unknown }) => ({ min, max });
  cache.putToCache('fixedEnds', { y: read(yAxis), y2: read(y2Axis) });
}

/** Keeps in the options from where to where an axis reaches now. */
export function keepEnds(chart: Chart, type: 'y' | 'y2', axis: LumoChartAxis): void {
  const info = axis.getInfo();
  if (!info) return;
  const options = chart.getOptions()[`${type}Axis`];
  options.min = info.getGlobalMin();
  options.max = info.getGlobalMax();
}
