/*
 * Draws a single shape that stands for a whole gauge, coloured by its value, with texts on top.
 * The shape is built for the room within the outer gap, filled and styled, then turned and
 * centred, and only then measured, because the room for the texts follows from where the turned
 * shape ended up. Without data a text takes the place of the shape, unless the gauge is part of
 * another.
 */
import { ColorUtils, Container, Matrix, Rectangle, type Shape } from 'zqs/zqlumo-toolkit';
import { getBorderColor, getColor, hasData } from '../gauge-data';
import { addVisualEffects } from '../gauge-effects';
import { chooseText, drawText } from '../gauge-labels';
import { LumoGaugeRenderer } from '../gauge-renderer';
import { getMetricLabels } from '../gauge-texts';
import type { LedGauge } from './led-gauge';
import { createLedShape, getTextRoom } from './led-shapes';

function getAngle(rotation = 0): number {
  // Only quarter turns count: 270 and -90 stay as they are, while 45 becomes 0 and leaves the
  // shape upright.
  return rotation % 90 === 0 ? rotation : 0;
}

/** Turns a shape, and puts its middle into that of the bounds. */
function _rotate(gauge: LedGauge, container: Container, shape: Shape, bounds: Rectangle): Container {
  const group = new Container(gauge.getCtx());
  container.addChild(group);
  group.addChild(shape);
  const angle = (getAngle(gauge.getOptions().rotation) * Math.PI) / 180;
  shape.setMatrix(new Matrix().rotate(angle));
  // The geometry tells it, so the page needs no look.
  const middle = shape.getDimensions(group).getCenter();
  const { x, y } = bounds.getCenter();
  // Turning about the origin moves the shape away from its place, so the group around it shifts
  // the turned middle back onto that of the bounds.
  group.setMatrix(new Matrix().translate(x - middle.x, y - middle.y));
  return group;
}

/** The name takes the upper half where there is a value too. */
function drawTexts(gauge: LedGauge, container: Container, room: Rectangle, color: string): void {
  const { label, metricLabel, value } = gauge.getOptions();
  const textColor = ColorUtils.getContrastingTextColor(color);
  const hasValue = metricLabel.rendered === 'on' && value != null;
  const { x, y, w, h } = room;
  if (!hasValue) {
    LumoGaugeRenderer.renderLabel(gauge, container, room, textColor);
    return;
  }
  // Without a name the value gets the whole room instead of the lower half.
  const valueRoom = label.text ? new Rectangle(x, y + h / 2, w, h / 2) : room;
  LumoGaugeRenderer.renderLabel(gauge, container, new Rectangle(x, y, w, h / 2), textColor);
  const { style } = metricLabel;
  const text = chooseText(gauge.getCtx(), getMetricLabels(value, gauge), style, valueRoom);
  drawText(container, text, style, valueRoom, { color: textColor });
}

function render(gauge: LedGauge, container: Container, width: number, height: number): void {
  const options = gauge.getOptions();
  if (!gauge.isPart() && !hasData(options)) {
    LumoGaugeRenderer.renderEmptyText(gauge, container, new Rectangle(0, 0, width, height));
    return;
  }
  const gap = options.__layout.outerGap;
  const bounds = new Rectangle(gap, gap, Math.max(width - 2 * gap, 0), Math.max(height - 2 * gap, 0));
  // A form on its side fills the same room.
  const isOnSide = getAngle(options.rotation) % 180 !== 0;
  const { x, y, w, h } = bounds;
  // In bounds of 200 by 100, a quarter turn needs a shape built 100 wide and 200 high, which
  // covers 200 by 100 once turned.
  const room = isOnSide ? new Rectangle(x, y, h, w) : bounds;
  const shape = createLedShape(gauge.getCtx(), options.type, room);
  const [color, borderColor] = [getColor(options), getBorderColor(options)];
  shape.setSolidFill(color);
  addVisualEffects(gauge, shape, color, 90);
  if (borderColor) shape.setSolidStroke(borderColor);
  shape.setClassName(options.svgClassName).setStyle(options.svgStyle);
  const group = _rotate(gauge, container, shape, bounds);
  drawTexts(gauge, container, getTextRoom(options.type, shape.getDimensions(container)), color);
  group.setMouseEnabled(false);
}

export const LumoLedGaugeRenderer = { render, _rotate };
