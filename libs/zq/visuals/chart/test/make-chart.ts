import { Context } from 'zqs/zqlumo-toolkit';
import { Chart } from '../chart';
import type { ChartOptions } from '../model/options';

/** Options as an application gives them, with records that say only what they need. */
export type GivenOptions = { [K in keyof ChartOptions]?: unknown };

/** A chart that has its options, but is never drawn. @param looks the keys of the series that it had before */
export function makeChart(options: GivenOptions, looks: unknown[] = []): Chart {
  const chart = new Chart(new Context(document.createElement('div')));
  chart.SeriesStyleArray = looks;
  chart.SetOptions(options as Partial<ChartOptions>);
  [chart.Width, chart.Height] = [1000, 1000];
  return chart;
}
