/** The looks of boxes and their whiskers. */
import { ColorUtils, JsonUtils } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../../chart';
import type { BoxPlotOptions, BoxPlotPart, ResolvedBoxPlotStyle } from '../options';
import { getSeriesItem } from '../series';
import { getBorderColor, getBorderWidth } from './borders';
import { getColor } from './colors';
import { getItemLook } from './levels';
import { getClassName, getStyle } from './shape-styles';

/** How much darker lines are than their box, and how much lighter the upper half is, from 0 to 1. */
const LINE_SHADE = 0.4;
const UPPER_TINT = 0.3;

/** All that is said of the box of an item. */
export function getBoxPlotStyle(chart: Chart, seriesIndex: number, groupIndex: number): ResolvedBoxPlotStyle {
  const color = getColor(chart, seriesIndex, groupIndex);
  const className = getClassName(chart, seriesIndex, groupIndex);
  const svgStyle = getStyle(chart, seriesIndex, groupIndex);
  let style: ResolvedBoxPlotStyle = {
    q2SvgClassName: className,
    q3SvgClassName: className,
    q2SvgStyle: svgStyle,
    q3SvgStyle: svgStyle,
    q2Color: color,
    q3Color: ColorUtils.getBrighter(color, UPPER_TINT),
    _color: color,
    borderColor: getBorderColor(chart, seriesIndex, groupIndex),
    borderWidth: getBorderWidth(chart, seriesIndex, groupIndex),
  };
  const levels = [
    chart.getOptions().styleDefaults.boxPlot,
    getSeriesItem(chart, seriesIndex)?.boxPlot,
    getItemLook(chart, seriesIndex, groupIndex)?.boxPlot,
  ];
  for (const level of levels) style = JsonUtils.merge(level, style);
  const lineColor = ColorUtils.getDarker(color, LINE_SHADE);
  for (const part of ['median', 'whisker', 'whiskerEnd'] as const) {
    _setBoxPlotDefaultLineColor(style, part, lineColor);
  }
  return style;
}

/** Makes one style of both that a part can have, with a colour for its line if nothing else gives it one. */
export function _setBoxPlotDefaultLineColor(
  options: BoxPlotOptions,
  part: BoxPlotPart,
  lineColor: string,
): void {
  const { [`${part}Style` as const]: style, [`${part}SvgStyle` as const]: svgStyle } = options;
  if (!style && !svgStyle) return;
  const merged: { stroke?: string } = JsonUtils.merge(style, svgStyle);
  const hasClass = options[`${part}ClassName`] || options[`${part}SvgClassName`];
  if (!merged.stroke && !hasClass) merged.stroke = lineColor;
  options[`${part}SvgStyle`] = merged;
  options[`${part}Style`] = null;
}
