import { getColor, getThresholdColor, getValThresholdIdx } from '../gauge-data';
import { LumoGaugeRenderer } from '../gauge-renderer';
import type { StatusMeterGaugeOptions } from './status-meter-options';

/** A colour of the plot area, from some part of the range on until the next one. */
export interface PlotSection {
  from: number;
  color: string;
}

/** How much of the range lies below a value, from 0 to 1. */
export function getShare(options: StatusMeterGaugeOptions, value = options.value): number {
  return LumoGaugeRenderer.getFillPercentage(options, options.min, options.max, value ?? options.min);
}

export function getIndicatorColor(options: StatusMeterGaugeOptions): string {
  return options.thresholdDisplay === 'onIndicator' ? getColor(options) : options.color;
}

/** What the plot area shows of the thresholds. */
export function getPlotSections(options: StatusMeterGaugeOptions): PlotSection[] {
  const { thresholds, thresholdDisplay, plotArea, max } = options;
  if (thresholdDisplay === 'all' && thresholds?.length) {
    const ends = thresholds.map((threshold) => getShare(options, threshold.max ?? max));
    const sections = [0, ...ends].map((from, i) => ({
      from,
      color: i < ends.length ? getThresholdColor(options, i) : plotArea.color,
    }));
    return sections.filter(({ from }) => from < 1);
  }
  const isCurrent = thresholdDisplay === 'currentOnly' && getValThresholdIdx(options) >= 0;
  return [{ from: 0, color: isCurrent ? getColor(options) : plotArea.color }];
}
