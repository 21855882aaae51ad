import {
  Agent,
  type Container,
  Dimension,
  LayoutUtils,
  type Rectangle,
  SimpleScrollbar,
} from 'zqs/zqlumo-toolkit';
import { isHorizScrollbarSupported, isScrollable, isVertScrollbarSupported } from '../axes/behavior';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import { isHorizontal } from '../model/chart-types';
import { getOverviewHeight, isOverviewRendered } from '../model/styles';
import { LumoChartOverview } from './overview';

/** Pixels between a scrollbar and the axis beside it. */
const GAP = 8;
const OVERVIEW_GAP = 10;

/** Takes the room for the horizontal scrollbar from the bottom of a space. */
export function _prerenderHorizScrollbar(chart: Chart, container: Container, space: Rectangle): Dimension {
  const size = new Dimension(space.w, 0);
  if (!isScrollable(chart) || !isHorizScrollbarSupported(chart)) return size;
  if (isOverviewRendered(chart)) {
    size.h = Math.min(getOverviewHeight(chart), space.h);
    if (size.h <= 0) return size;
    chart.overview = getLast(chart, 'overview') ?? new LumoChartOverview(chart);
    container.addChild(chart.overview);
    LayoutUtils.position(space, 'bottom', chart.overview, size.w, size.h, OVERVIEW_GAP);
    return size;
  }
  size.h = Math.min(chart.Options.styleDefaults._scrollbarHeight, space.h);
  const scrollbar = addScrollbar(chart, container, 'xScrollbar');
  LayoutUtils.position(space, 'bottom', scrollbar, size.w, size.h, GAP);
  return size;
}

/** Takes the room for the vertical scrollbar from the side on which people begin to read. */
export function _prerenderVertScrollbar(chart: Chart, container: Container, space: Rectangle): Dimension {
  const size = new Dimension(0, space.h);
  if (!isScrollable(chart) || !isVertScrollbarSupported(chart)) return size;
  size.w = chart.Options.styleDefaults._scrollbarHeight;
  const scrollbar = addScrollbar(chart, container, isHorizontal(chart) ? 'xScrollbar' : 'yScrollbar');
  LayoutUtils.position(space, 'start', scrollbar, size.w, size.h, GAP);
  return size;
}

/**
 * New data doesn't take out of the user's hand what he drags. Animations need the old drawing as it was, but none plays
 * under his hand.
 */
function getLast<N extends 'overview' | 'xScrollbar' | 'yScrollbar'>(
  chart: Chart,
  name: N,
): Chart['_lastParts'][N] {
  const last = chart._lastParts[name];
  return chart.Options.animationOnDataChange === 'none' || last?.isDragged() ? last : undefined;
}

function addScrollbar(
  chart: Chart,
  container: Container,
  name: 'xScrollbar' | 'yScrollbar',
): SimpleScrollbar {
  const scrollbar = getLast(chart, name) ?? new SimpleScrollbar(chart.getCtx(), chart.processEvent, chart);
  chart[name] = scrollbar;
  container.addChild(scrollbar);
  return scrollbar;
}

/** Makes the scrollbars as long as the plot area, once that is known. */
export function renderScrollbars(chart: Chart, horizontal: Dimension, vertical: Dimension): void {
  const { overview, xScrollbar, yScrollbar, xAxis, yAxis } = chart;
  const { x, y, w, h } = chart.__getPlotAreaSpace()!;
  const isRtl = Agent.isRightToLeft(chart.getCtx());
  const show = (scrollbar: SimpleScrollbar | null, axis: LumoChartAxis | null, isAcross: boolean): void => {
    if (!scrollbar || !axis) return;
    if (isAcross) scrollbar.setTranslateX(x);
    else scrollbar.setTranslateY(y);
    const options = {
      isHorizontal: isAcross,
      // Values grow upwards, while groups begin at the top.
      isReversed: isAcross ? isRtl : !isHorizontal(chart),
      min: axis.getLinearGlobalMin(),
      max: axis.getLinearGlobalMax(),
      viewportMin: axis.getLinearViewportMin(),
      viewportMax: axis.getLinearViewportMax(),
    };
    scrollbar.render(options, isAcross ? w : vertical.w, isAcross ? horizontal.h : h);
  };
  overview?.setTranslateX(x);
  overview?.renderFor(chart, w, horizontal.h);
  show(xScrollbar, xAxis, !isHorizontal(chart));
  show(yScrollbar, yAxis, false);
}
