/*
 * Draws a straight line between two points worked out by the caller. Colour, width and style left
 * undefined take the defaults.
 */
import { type Container, Line, type Point, Stroke } from 'zqs/zqlumo-toolkit';
import type { GaugeReferenceLine } from './status-meter-options';

/** Adds a line to compare the value with. */
export function drawReferenceLine(
  container: Container,
  start: Point,
  end: Point,
  { color = 'currentColor', lineWidth = 2, lineStyle = 'solid' }: Omit<GaugeReferenceLine, 'value'>,
): void {
  const line = new Line(container.getCtx(), start.x, start.y, end.x, end.y);
  const dashes = Stroke.getDefaultDashProps(lineStyle, lineWidth);
  line.setStroke(new Stroke(color, 1, lineWidth, false, dashes));
  // Pointer events go to what lies beneath the line.
  line.setMouseEnabled(false);
  container.addChild(line);
}
