/*
 * Puts a container of the wanted size into the document, where layout can be measured, sets the
 * reading direction before the chart is made, and returns the chart once rendered; each call adds
 * a container of its own.
 */
import { Context } from 'zqs/zqlumo-toolkit';
import { Chart } from '../chart';
import type { ChartOptions } from '../model/options';
import type { GivenOptions } from './make-chart';

/** A chart as it stands on the page. */
export function drawChart(options: GivenOptions, width: number, height: number, direction = 'ltr'): Chart {
  const container = document.createElement('div');
  container.style.cssText = `position: relative; width: ${width}px; height: ${height}px`;
  document.body.append(container);
  const context = new Context(container);
  context.setReadingDirection(direction as 'ltr' | 'rtl');
  const chart = new Chart(context);
  context.getStage().addChild(chart);
  chart.render(options as Partial<ChartOptions>, width, height);
  return chart;
}
