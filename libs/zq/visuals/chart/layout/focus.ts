import { type LogicalObject, Obj } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { findRedrawn } from '../interaction/keyboard-handler';

/** What the keyboard was at before a part of the chart was drawn anew. */
export interface FocusSnapshot {
  chartFocus: LogicalObject | null;
  chartShowingFocusEffect: boolean;
  axisFocus: LogicalObject | null;
  axisShowingFocusEffect: boolean;
  legendFocus: LogicalObject | null;
  legendShowingFocusEffect: boolean;
}

function isShowingEffect(object: LogicalObject | null): boolean {
  return object?.isShowingKeyboardFocusEffect?.() ?? false;
}

export function cacheFocus(chart: Chart): FocusSnapshot {
  const chartFocus = chart.EventManager?.getFocus() ?? null;
  const axisFocus = chart.xAxis?.getKeyboardFocus() ?? null;
  const legendFocus = chart.legend?.getKeyboardFocus() ?? null;
  return {
    chartFocus,
    chartShowingFocusEffect: isShowingEffect(chartFocus),
    axisFocus,
    axisShowingFocusEffect: isShowingEffect(axisFocus),
    legendFocus,
    legendShowingFocusEffect: isShowingEffect(legendFocus),
  };
}

/** Gives the keyboard back to what is known by the same ids now. */
export function restoreFocus(chart: Chart, focus: FocusSnapshot): void {
  restorePartFocus(chart, chart.xAxis, focus.axisFocus, focus.axisShowingFocusEffect);
  restorePartFocus(chart, chart.legend, focus.legendFocus, focus.legendShowingFocusEffect);
  if (focus.chartFocus) restoreChartFocus(chart, focus.chartFocus, focus.chartShowingFocusEffect);
}

/** @param isShown whether the next keys go to the part. Otherwise Tab leads to where the user has left it. */
function restorePartFocus(
  chart: Chart,
  part: Chart['xAxis'] | Chart['legend'],
  focus: LogicalObject | null,
  isShown: boolean,
): void {
  const manager = part?.getEventManager();
  if (!part || !manager || !focus) return;
  if (isShown) {
    part.setKeyboardFocus(focus, true);
    chart.EventManager?.setCurrentKeyboardHandler(manager);
    return;
  }
  const id = focus.getId?.();
  const redrawn = part
    .__getKeyboardObjects()
    .find((other) => Obj.compareValues(chart.getCtx(), other.getId(), id));
  if (redrawn) manager.setFocus(redrawn);
}

function restoreChartFocus(chart: Chart, focus: LogicalObject, isShown: boolean): void {
  const object = findRedrawn(chart, focus);
  chart.EventManager?.setFocus(object);
  if (!object || !isShown) return;
  object.showKeyboardFocusEffect?.();
  chart.EventManager?.UpdateActiveElement(object);
}
