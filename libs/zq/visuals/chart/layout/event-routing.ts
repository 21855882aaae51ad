/** What a chart makes of the events of its parts. */
import type { Legend, LegendItem } from 'zqs/zqlegend-toolkit';
import {
  type CategoryHighlightEvent,
  ComponentEventType,
  EventFactory,
  type FiredEvent,
  type MarqueeEvent,
  type PanZoomEvent,
  type SelectionEvent,
  type SimpleScrollbar,
  type SimpleScrollbarEvent,
} from 'zqs/zqlumo-toolkit';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import { LumoChartEventManager } from '../interaction/event-manager';
import {
  addGroupDrillEventData,
  addItemDrillEventData,
  addMultiSeriesDrillEventData,
  addSeriesDrillEventData,
  type DrillPayload,
  getAxisBounds,
  getBoundedObjs,
  getMarqueeTargets,
  processIds,
  setVisibility,
} from '../interaction/event-utils';
import type { LumoChartDataItem } from '../model/data-item';
import type { ChartLegendOptions } from '../model/options';
import { OTHER_ID } from '../model/pie-data';
import { rerenderAxisAndPlotArea } from './renderer';
import { moveViewport } from './viewport';

interface CategoryVisibilityEvent extends FiredEvent {
  category: string;
  hiddenCategories: unknown[];
}

interface LegendDrillEvent extends FiredEvent {
  id: string;
  item: LegendItem;
}

interface OptionChangeEvent extends FiredEvent {
  value: ChartLegendOptions['expanded'];
}

type OverviewEvent = ReturnType<(typeof EventFactory)['newOverviewEvent']>;

const drillDataByType = new Map([
  ['item', addItemDrillEventData],
  ['group', addGroupDrillEventData],
  ['series', addSeriesDrillEventData],
  ['multiSeries', addMultiSeriesDrillEventData],
]);

/** @param source the part that sends the event */
export function routeEvent(chart: Chart, event: FiredEvent, source: unknown): void {
  switch (event.type) {
    case ComponentEventType.CHART_DRILL:
      chart._processDrillSubType(event);
      break;
    case ComponentEventType.DRILL:
      chart._processDrillSubType(toSeriesDrill(event as LegendDrillEvent));
      break;
    case ComponentEventType.PAN_ZOOM:
      chart._processPanZoomEvent(event as PanZoomEvent);
      break;
    case ComponentEventType.SIMPLE_SCROLLBAR: {
      const { newMin, newMax, subtype } = event as SimpleScrollbarEvent;
      chart._processScrollbarEvent(newMin, newMax, subtype === 'end', source);
      break;
    }
    case ComponentEventType.OVERVIEW: {
      const { newX1, newX2, subtype } = event as OverviewEvent;
      const isDone = subtype === 'scrollEnd' || subtype === 'rangeChange';
      if (newX1 != null && newX2 != null) chart._processScrollbarEvent(newX1, newX2, isDone, source);
      break;
    }
    case ComponentEventType.TOUCH_HOLD_RELEASE:
      // The chart has heard of the same finger as the part that it was on.
      if (source === chart) chart.dispatchEvent(event);
      break;
    case ComponentEventType.MARQUEE:
      followMarquee(chart, event as MarqueeEvent);
      break;
    case ComponentEventType.SELECTION:
      reportSelection(chart, (event as SelectionEvent).selection, true);
      break;
    case ComponentEventType.CATEGORY_HIDE:
    case ComponentEventType.CATEGORY_SHOW:
      followVisibility(chart, event as CategoryVisibilityEvent);
      break;
    case ComponentEventType.READY:
      // Only a part has been drawn. The chart itself may still be moving.
      break;
    case ComponentEventType.OPTION_CHANGE:
      // The legend is made anew in each layout, and would forget which of its sections are open.
      if (source === chart.legend) chart._expandedSections = (event as OptionChangeEvent).value;
      else chart.dispatchEvent(event);
      break;
    case ComponentEventType.CATEGORY_HIGHLIGHT:
      followHighlight(chart, event as CategoryHighlightEvent, source);
      break;
    default:
      chart.dispatchEvent(event);
  }
}

/** Tells the host of a drill, with the data behind what the user asked for. */
export function dispatchDrill(chart: Chart, event: FiredEvent): void {
  const payload = event as DrillPayload;
  const addData = drillDataByType.get(payload.subType);
  if (addData) chart.dispatchEvent(addData(chart, payload));
}

/** Items of the legend stand for series, which may have categories of their own. */
function toSeriesDrill({ id: category, item }: LegendDrillEvent): DrillPayload {
  const id = item.id ?? category;
  const subType = id === OTHER_ID ? 'multiSeries' : 'series';
  return { type: ComponentEventType.CHART_DRILL, id, series: id, group: null, subType };
}

function followMarquee(chart: Chart, event: MarqueeEvent): void {
  const mode = chart.EventManager?.getDragMode();
  if (mode === LumoChartEventManager.DRAG_MODE_SELECT) selectInMarquee(chart, event);
  else if (event.subtype === 'end') moveViewport(chart, getAxisBounds(chart, event, true), true);
}

/** With Control, what is in the marquee comes to what was selected before it was drawn. */
function selectInMarquee(chart: Chart, event: MarqueeEvent): void {
  const handler = chart.getSelectionHandler();
  if (!handler) return;
  if (event.subtype === 'start') {
    chart._selectionBeforeMarquee = event.ctrlKey ? handler.getSelectedIds() : [];
    return;
  }
  handler.processInitialSelections(chart._selectionBeforeMarquee, getMarqueeTargets(chart));
  handler.processGroupSelection(getBoundedObjs(chart, event), true);
  reportSelection(chart, handler.getSelectedIds(), event.subtype === 'end');
}

/** @param isComplete whether this is more than a step on the way. Only then it is the chart's selection. */
function reportSelection(chart: Chart, ids: readonly unknown[], isComplete: boolean): void {
  const selection = processIds(chart, ids).map((item) => (item as LumoChartDataItem).id);
  if (isComplete) chart.Options.selection = selection;
  const event = { type: ComponentEventType.SELECTION, selection, complete: isComplete };
  chart.dispatchEvent(event);
}

/** The legend has marked its item already. */
function followVisibility(chart: Chart, event: CategoryVisibilityEvent): void {
  const isHidden = event.type === ComponentEventType.CATEGORY_HIDE;
  setVisibility(chart, event.category, isHidden ? 'hidden' : 'visible');
  if (isHidden) stopHighlight(chart, event.category);
  if (chart._container) rerenderAxisAndPlotArea(chart, chart._container);
  followRange(chart.xScrollbar, chart.xAxis);
  followRange(chart.yScrollbar, chart.yAxis);
  const background = chart.overview?.getBackgroundChart();
  if (background) chart.overview?.renderFor(chart, background.getWidth(), background.getHeight());
  const report = { ...event, hiddenCategories: [...(chart.Options.hiddenCategories ?? [])] };
  chart.dispatchEvent(report);
}

/** The series that are shown now may reach further than those before, or less far. */
function followRange(scrollbar: SimpleScrollbar | null, axis: LumoChartAxis | null): void {
  if (!axis) return;
  const [min, max] = [axis.getLinearViewportMin(), axis.getLinearViewportMax()];
  scrollbar?.setViewportRange(min, max, axis.getLinearGlobalMin(), axis.getLinearGlobalMax());
}

/** What isn't drawn can't stand out, and all else would only grow pale. */
function stopHighlight(chart: Chart, category: unknown): void {
  const highlighted = chart.Options.highlightedCategories ?? [];
  if (!highlighted.includes(category)) return;
  const others = highlighted.filter((other) => other !== category);
  chart.highlight(others);
  chart.dispatchEvent(EventFactory.newCategoryHighlightEvent(others, false));
}

/** Lets the legend and the chart single out the same. Whoever sends the event has done so already. */
function followHighlight(chart: Chart, event: CategoryHighlightEvent, source: unknown): void {
  const { legend } = chart;
  if (legend && source === legend) {
    const hidden = chart.Options.hiddenCategories ?? [];
    event.categories = findCategories(legend, event.categories).filter(
      (category) => !hidden.includes(category),
    );
    chart.highlight(event.categories);
  } else {
    legend?.processEvent(event, source);
  }
  chart.dispatchEvent(event);
}

/** The legend speaks of categories as texts, while those of series may be numbers. */
function findCategories(legend: Legend, texts: readonly unknown[]): unknown[] {
  const known = legend.__getObjects().flatMap((peer) => peer.getCategories());
  return texts.map((text) => known.find((category) => String(category) === text) ?? text);
}
