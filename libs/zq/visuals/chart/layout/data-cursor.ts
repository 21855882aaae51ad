/*
 * Builds the data cursor and ties it to the chart's event manager, or unties the handler and
 * returns null where the chart type, options or device rule a cursor out.
 */
import type { Chart } from '../chart';
import { LumoChartDataCursor } from '../interaction/data-cursor';
import { LumoChartDataCursorHandler } from '../interaction/data-cursor-handler';
import { getDataCursorBehavior, isDataCursorEnabled } from '../interaction/tooltips';
import { isHorizontal } from '../model/chart-types';

/** Adds the data cursor, where the chart has one, at the place that the options name. */
export function renderDataCursor(chart: Chart): LumoChartDataCursor | null {
  if (!isDataCursorEnabled(chart)) {
    // Options may have turned the cursor off since an earlier render, so its handler must go.
    chart.EventManager?.setDataCursorHandler(null);
    return null;
  }
  const { styleDefaults, dataCursorPosition } = chart.Options;
  const cursor = new LumoChartDataCursor(chart.getCtx(), styleDefaults.dataCursor, isHorizontal(chart));
  cursor.setBehavior(getDataCursorBehavior(chart));
  chart.addChild(cursor);
  chart.EventManager?.setDataCursorHandler(new LumoChartDataCursorHandler(chart, cursor));
  // This call gets only the position, not the cursor, so it follows the adding of cursor and
  // handler.
  chart.positionDataCursor(dataCursorPosition);
  return cursor;
}
