/** Lays out a chart: titles, legend, scrollbars, axes and the plot area, from the outside in. */
import { Container, Rect, Rectangle, SimpleObjPeer } from 'zqs/zqlumo-toolkit';
import { render as renderAxes } from '../axes/axis-layout';
import {
  isStandalonePlotArea,
  isStandaloneXAxis,
  isStandaloneY2Axis,
  isStandaloneYAxis,
} from '../axes/axis-rules';
import type { Chart } from '../chart';
import { render as renderFunnel } from '../funnel/funnel';
import { render as renderPyramid } from '../funnel/pyramid';
import { addPlotAreaDnDBackground } from '../interaction/event-utils';
import { hasAxes, isFunnel, isPie, isPyramid } from '../model/chart-types';
import { getHighlightedCategories, hasInvalidData } from '../model/data';
import { LumoChartDefaults } from '../model/defaults';
import { renderEmptyText } from '../model/texts';
import { LumoChartPie } from '../pie/pie';
import { render as renderPlotArea } from '../plot/plot-area';
import { renderDataCursor } from './data-cursor';
import { positionDragButtons, renderDragButtons } from './drag-buttons';
import { addDragHandlers } from './drag-handlers';
import { _positionLegend, renderLegend } from './legend';
import { _prerenderHorizScrollbar, _prerenderVertScrollbar, renderScrollbars } from './scrollbars';
import { _updateTitles, renderTitles } from './titles';

export { _positionLegend, _updateTitles, positionDragButtons, renderDataCursor };

/** @param space in stage coordinates, of which nothing is left afterwards */
export function render(chart: Chart, container: Container, space: Rectangle): void {
  // Without room nothing is set up, not even the axis space, so a later `rerenderAxisAndPlotArea`
  // can't count on one from here.
  if (space.w <= 0 || space.h <= 0) return;
  // Drags may also begin where nothing is drawn, such as between the labels of an axis.
  const ground = new Rect(chart.getCtx(), space.x, space.y, space.w, space.h);
  ground.setInvisibleFill();
  // The ground goes in before all else. In a container that was empty it has index 0, which is why
  // `renderBetweenAxes` can put the plot area right above it at index 1.
  container.addChild(ground);
  _addOuterGaps(chart, space);
  // The steps below eat up `space`, while `_updateTitles` needs the room as it was before the
  // titles took theirs.
  const titleSpace = space.clone();
  renderTitles(chart, container, space);
  if (hasInvalidData(chart)) {
    renderEmptyText(chart, container, space);
    return;
  }
  // Each step takes its room from what the last one left, so the order decides what lies further
  // out: the legend, then the scrollbars, then the axes.
  renderLegend(chart, container, space);
  const horizontalBar = _prerenderHorizScrollbar(chart, container, space);
  const verticalBar = _prerenderVertScrollbar(chart, container, space);
  // A copy, because `renderContent` leaves nothing of `space`. Redrawing during zoom and scroll
  // starts from this one.
  chart.__setAxisSpace(space.clone());
  renderContent(chart, container, space);
  renderScrollbars(chart, horizontalBar, verticalBar);
  // `renderContent` has just set this space. Scrollbars, titles and legend got their room earlier,
  // but only now can they be fitted to the plot area.
  const plotAreaSpace = chart.__getPlotAreaSpace()!;
  _updateTitles(chart, container, titleSpace, plotAreaSpace);
  _positionLegend(chart.legend, plotAreaSpace);
  addDragHandlers(chart);
  renderDragButtons(chart);
  chart._dataCursor = renderDataCursor(chart);
}

/** The axes, and what lies between them. */
function renderContent(chart: Chart, container: Container, space: Rectangle): void {
  renderAxes(chart, container, space);
  // Rounding comes before the copy, so the stored space and the drawn area agree. The copy in turn
  // comes before `_renderPlotArea`, which sets the size to zero.
  _adjustAvailSpace(space);
  chart.__setPlotAreaSpace(space.clone());
  _renderPlotArea(chart, container, space);
}

/** Shows another part of the data, and leaves all around the axes as it is. */
export function rerenderAxisAndPlotArea(chart: Chart, container: Container): void {
  const space = chart.__getAxisSpace()?.clone();
  if (!space || hasInvalidData(chart)) return;
  const selection = chart.getSelectionHandler();
  // The ids are read before the old drawing goes, and are applied further down to the peers of the
  // new one.
  const selectedIds = selection?.getSelectedIds();
  // Only the first call of a gesture takes the snapshot. Later ones would find the focus already
  // gone, as it is given back only at the end, where the field is cleared for the next gesture.
  chart._focusBeforeGesture ??= chart.__cacheChartFocus();
  chart.__cleanUpAxisAndPlotArea();
  renderContent(chart, container, space);
  chart.EventManager?.joinParts();
  selection?.processInitialSelections(selectedIds, chart.getChartObjPeers());
  chart.pieChart?.setInitialSelection();
  positionDragButtons(chart);
  if (chart.Options.highlightedCategories?.length) chart.highlight(getHighlightedCategories(chart));
  // Until the gesture ends, nothing that is drawn can have the keyboard or the data cursor.
  if (chart.Options._duringZoomAndScroll) return;
  chart.positionDataCursor(chart.Options.dataCursorPosition);
  chart.EventManager?.autoToggleZoomButton();
  chart.__restoreChartFocus(chart._focusBeforeGesture);
  chart._focusBeforeGesture = null;
}

/** Keeps the drawing off the edges of the element. */
export function _addOuterGaps(chart: Chart, space: Rectangle): void {
  const { outerGapWidth, outerGapHeight } = chart.Options.layout;
  // Charts that show just one part still keep up to one pixel. With a gap of 10, a width of 200
  // becomes 180 normally, but 198 for such a chart.
  const most = _needsOuterGaps(chart) ? Number.POSITIVE_INFINITY : 1;
  const width = Math.min(LumoChartDefaults.getGapWidth(chart, outerGapWidth), most);
  const height = Math.min(LumoChartDefaults.getGapHeight(chart, outerGapHeight), most);
  space.x += width;
  space.w = Math.max(space.w - 2 * width, 0);
  space.y += height;
  space.h = Math.max(space.h - 2 * height, 0);
}

export function _needsOuterGaps(chart: Chart): boolean {
  // This comes first, so a funnel with the 3D effect has its full gaps in any case.
  if (isFunnel(chart) && chart.Options.styleDefaults.threeDEffect === 'on') return true;
  const isPart = [isStandalonePlotArea, isStandaloneXAxis, isStandaloneYAxis, isStandaloneY2Axis];
  return !isPart.some((isStandalone) => isStandalone(chart));
}

/** Edges on whole pixels keep the lines along them sharp. */
function _adjustAvailSpace(space: Rectangle): void {
  // The far edges are rounded, not the sizes. From x 10.4 and w 20.3 the right edge 30.7 becomes
  // 31, which gives x 10 and w 21; rounding w by itself would give 20 and end a pixel short.
  const [right, bottom] = [Math.round(space.x + space.w), Math.round(space.y + space.h)];
  space.x = Math.round(space.x);
  space.y = Math.round(space.y);
  space.w = Math.max(right - space.x, 0);
  space.h = Math.max(bottom - space.y, 0);
}

export function _renderPlotArea(chart: Chart, container: Container, space: Rectangle): void {
  if (hasAxes(chart)) renderBetweenAxes(chart, container, space);
  else renderSlices(chart, container, space);
  // Whichever way was taken, the space counts as used up, as `render` promises its caller.
  space.w = 0;
  space.h = 0;
}

function renderBetweenAxes(chart: Chart, container: Container, space: Rectangle): void {
  const plotArea = new Container(chart.getCtx());
  // The container is moved to its place, so all that is drawn in it counts from 0, 0.
  plotArea.setTranslate(space.x, space.y);
  // Labels of the axes and the legend may reach into the plot area, and lie over it.
  container.addChildAt(plotArea, 1);
  chart.setPlotArea(plotArea);
  chart.EventManager?.associate(plotArea, new SimpleObjPeer(null, null, null, { type: 'plotArea' }));
  renderPlotArea(chart, plotArea, new Rectangle(0, 0, space.w, space.h));
}

function renderSlices(chart: Chart, container: Container, space: Rectangle): void {
  const [plotArea, ground] = [new Container(chart.getCtx()), new Container(chart.getCtx())];
  container.addChild(plotArea);
  chart.setPlotArea(plotArea);
  // Only the ground is moved here. The plot area stays at the origin, and the slices get `space`
  // with its own x and y.
  ground.setTranslate(space.x, space.y);
  plotArea.addChild(ground);
  addPlotAreaDnDBackground(chart, ground, space, true);
  if (isPie(chart)) renderPie(chart, plotArea, space);
  else if (isFunnel(chart)) renderFunnel(chart, plotArea, space);
  else if (isPyramid(chart)) renderPyramid(chart, plotArea, space);
}

function renderPie(chart: Chart, container: Container, space: Rectangle): void {
  const pie = new LumoChartPie(chart, space);
  // The slices are known only once the pie is made. One without any is destroyed before it is
  // added, and a text takes its place; `pieChart` isn't set then, so users of it must expect none.
  if (pie.__getSlices().length === 0) {
    pie.destroy();
    renderEmptyText(chart, container, space);
    return;
  }
  container.addChild(pie);
  chart.pieChart = pie;
  pie.render();
}
