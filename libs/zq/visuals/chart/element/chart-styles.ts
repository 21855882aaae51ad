/*
 * Ties style classes to the chart options that take their values, in one table that ZqChart
 * spreads over its inherited child classes, so an entry here replaces an inherited one with the
 * same key.
 */
import type { StyleDefinitions } from 'zqs/zqlumo-base';

const AXES = ['xAxis', 'yAxis', 'y2Axis'];

/**
 * Gives one entry for each axis, in the order of AXES: onAxes('titleStyle', 'TEXT') yields the
 * paths xAxis/titleStyle, yAxis/titleStyle and y2Axis/titleStyle, each with the property TEXT.
 */
function onAxes(path: string, property: string) {
  return AXES.map((axis) => ({ path: `${axis}/${path}`, property }));
}

/** What a chart takes from the theme, by style class. */
export const CHART_STYLE_CLASSES: StyleDefinitions = {
  'zq-lumobase zq-chart': { path: 'styleDefaults/animationDuration', property: 'ANIM_DUR' },
  'zq-chart-title': { path: 'title/style', property: 'TEXT' },
  'zq-chart-subtitle': { path: 'subtitle/style', property: 'TEXT' },
  'zq-chart-footnote': { path: 'footnote/style', property: 'TEXT' },
  'zq-chart-axis-title': onAxes('titleStyle', 'TEXT'),
  'zq-chart-tick-label': onAxes('tickLabel/style', 'TEXT'),
  'zq-chart-gridline': onAxes('majorTick/lineColor', 'color'),
  'zq-chart-minor-gridline': onAxes('minorTick/lineColor', 'color'),
  'zq-chart-axis-line': onAxes('axisLine/lineColor', 'color'),
  'zq-chart-data-label': { path: 'styleDefaults/_dataLabelStyle', property: 'TEXT' },
  'zq-chart-status': { path: '_statusMessageStyle', property: 'TEXT' },
  'zq-chart-pie-center': { path: 'pieCenter/labelStyle', property: 'TEXT' },
  'zq-legend': { path: 'legend/textStyle', property: 'TEXT' },
  'zq-legend-hover': { path: 'legend/_hoverBorderRadius', property: 'border-radius' },
  'zq-legend-section-title': { path: 'legend/_sectionTitleStyle', property: 'TEXT' },
};
