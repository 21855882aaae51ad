import type { LogicalObject } from 'zqs/zqlumo-toolkit';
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
  // Each of them says that the user is there now.
  if (focus.axisFocus && focus.axisShowingFocusEffect) chart.xAxis?.setKeyboardFocus(focus.axisFocus, true);
  if (focus.legendFocus && focus.legendShowingFocusEffect) {
    chart.legend?.setKeyboardFocus(focus.legendFocus, true);
  }
  if (focus.chartFocus) restoreChartFocus(chart, focus.chartFocus, focus.chartShowingFocusEffect);
}

function restoreChartFocus(chart: Chart, focus: LogicalObject, isShown: boolean): void {
  const object = findRedrawn(chart, focus);
  chart.EventManager?.setFocus(object);
  if (!object || !isShown) return;
  object.showKeyboardFocusEffect?.();
  chart.EventManager?.UpdateActiveElement(object);
}
