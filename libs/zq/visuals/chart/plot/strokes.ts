/*
 * Builds the strokes for chart lines and selected markers; dashes are worked out from the stroke's
 * own width, and a missing style counts as solid.
 */
import { Stroke } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { getSelectedInnerColor, getSelectedOuterColor } from '../model/styles';

/** @param lineStyle "solid", "dashed" or "dotted" */
export function makeStroke(color: string, width: number, lineStyle?: string | null): Stroke {
  return new Stroke(color, 1, width, false, Stroke.getDefaultDashProps(lineStyle ?? 'solid', width));
}

/** The rings around a selected marker. */
export function makeSelectionStrokes(chart: Chart): [inner: Stroke, outer: Stroke] {
  // Along one path, the outer stroke shows 1.5 on each side of the inner.
  return [
    new Stroke(getSelectedInnerColor(chart), 1, 1.5, true),
    new Stroke(getSelectedOuterColor(chart), 1, 4.5, true),
  ];
}
