import { getSectionIcons, Legend } from 'zqs/zqlegend-toolkit';
import { type Container, LayoutUtils, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { isLegendRendered } from '../model/chart-types';
import { LumoChartDefaults } from '../model/defaults';
import type { ChartLegendOptions } from '../model/options';
import { getHoverBehaviorDelay } from '../model/styles';
import { _addLegendData, isLegendDrillable } from './legend-data';

type Position = Exclude<ChartLegendOptions['position'], 'auto'>;

/** How much wider than high a chart must be to have its legend beside it. */
const WIDE = 1.5;
/** What the legend may take of the chart at most, along the side that it lies on. */
const LARGEST_SHARE = 0.35;

/** Draws the legend at one side of a space and takes its room. */
export function renderLegend(chart: Chart, container: Container, space: Rectangle): void {
  if (!isLegendRendered(chart)) return;
  const position = getPosition(chart.Options.legend, space);
  const isBeside = position === 'start' || position === 'end';
  const options = makeOptions(chart, isBeside ? 'vertical' : 'horizontal');
  if (!options.sections?.length) return;
  const legend = new Legend(chart.getCtx(), chart.processEvent, chart);
  container.addChild(legend);
  const { size, maxSize } = options;
  const along = isBeside ? space.w : space.h;
  const room = toPixels(size ?? maxSize, along) ?? along * LARGEST_SHARE;
  const [maxWidth, maxHeight] = isBeside ? [room, space.h] : [space.w, room];
  // Closed sections keep their room, since they may be opened again.
  const preferred = legend.getPreferredSize({ ...options, expanded: null }, maxWidth, maxHeight);
  const [width, height] = [Math.ceil(preferred.w), Math.ceil(preferred.h)];
  legend.render(options, isBeside && size ? room : width, !isBeside && size ? room : height);
  legend.container?.scrollTo(chart._lastParts.legend?.container?.getOffset() ?? 0);
  const gap = isBeside
    ? LumoChartDefaults.getGapWidth(chart, chart.Options.layout.legendGapWidth)
    : LumoChartDefaults.getGapHeight(chart, chart.Options.layout.legendGapHeight);
  LayoutUtils.position(space, position, legend, legend.getWidth(), legend.getHeight(), gap);
  chart.legend = legend;
}

/** Moves the legend to the middle of the plot area. */
export function _positionLegend(legend: Legend | null, { x, y, w, h }: Rectangle): void {
  if (!legend) return;
  const { orientation } = legend.getOptions();
  const [width, height] = [legend.getWidth(), legend.getHeight()];
  if (orientation === 'vertical' && height <= h) {
    legend.setTranslateY(Math.round(y + h / 2 - height / 2));
  } else if (orientation === 'horizontal' && width <= w) {
    legend.setTranslateX(Math.round(x + w / 2 - width / 2));
  }
}

function getPosition({ position }: ChartLegendOptions, { w, h }: Rectangle): Position {
  if (position !== 'auto') return position;
  return w > WIDE * h ? 'end' : 'bottom';
}

/** @param size pixels, or a share such as "30%" */
function toPixels(size: number | string | null | undefined, whole: number): number | null {
  const number = Number.parseFloat(String(size));
  if (Number.isNaN(number)) return null;
  return Math.min(String(size).endsWith('%') ? (number / 100) * whole : number, whole);
}

function makeOptions(chart: Chart, orientation: 'vertical' | 'horizontal'): ChartLegendOptions {
  const { legend, hideAndShowBehavior, hoverBehavior, hiddenCategories, translations, dnd, skin } =
    chart.Options;
  const options = { ...legend, orientation };
  _addLegendData(chart, options);
  return Object.assign(options, {
    hideAndShowBehavior,
    hoverBehavior,
    hoverBehaviorDelay: getHoverBehaviorDelay(chart),
    hiddenCategories: [...(hiddenCategories ?? [])],
    expanded: chart._expandedSections,
    drilling: isLegendDrillable(chart) ? 'on' : 'off',
    _resources: getSectionIcons(chart.getCtx().getReadingDirection() ?? 'ltr'),
    translations,
    dnd,
    skin,
  });
}
