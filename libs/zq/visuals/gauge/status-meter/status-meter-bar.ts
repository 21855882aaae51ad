/*
 * Draws a status meter as a straight bar, lying or standing. The way in is _renderShape, which
 * adds plot area, threshold colours, indicator, reference lines and texts in that order, so that
 * each lies over what came before. BarAxis turns distances along the bar into rectangles, and so
 * the same steps serve both orientations. The bounds are one shared object: a name below a column
 * shortens them before the rest is measured, and the gauge keeps them as plotBounds to turn
 * pointer positions into values.
 */
import { ClipPath, Container, type Context, Point, Rect, Rectangle, type Shape } from 'zqs/zqlumo-toolkit';
import { BarAxis } from '../bar-geometry';
import { getBorderColor } from '../gauge-data';
import { addVisualEffects } from '../gauge-effects';
import { drawText } from '../gauge-labels';
import { drawReferenceLine } from './reference-line';
import type { StatusMeterGauge } from './status-meter-gauge';
import { BarShape, getBarOutline } from './status-meter-shapes';
import { drawTextsOnBar, getLabelText } from './status-meter-texts';
import { getIndicatorColor, getPlotSections, getShare } from './status-meter-values';

/** How much of its height a column leaves to the name below it. */
const LABEL_PART = 0.2;
const LARGEST_LABEL = 24;

/** A bar between two corners. */
export function _createShape(
  gauge: StatusMeterGauge,
  context: Context,
  x1: number,
  x2: number,
  y1: number,
  y2: number,
): BarShape {
  // Both x come first, then both y. BarShape hands the corners out in this order when it is
  // animated, so they are not pairs of points.
  return new BarShape(context, gauge.getOptions(), [x1, x2, y1, y2]);
}

/** Adds a shape of the plot area. */
export function _renderPlotAreaVisualEffects(
  gauge: StatusMeterGauge,
  container: Container,
  shape: Shape,
  color: string,
  gradientAngle: number,
): void {
  const { svgClassName, svgStyle } = gauge.getOptions().plotArea;
  shape.setMouseEnabled(false);
  container.addChild(shape);
  addVisualEffects(gauge, shape, color, gradientAngle);
  shape.setClassName(svgClassName).setStyle(svgStyle);
}

/** Lays the colours of thresholds over the plot area. */
function drawThresholds(gauge: StatusMeterGauge, container: Container, axis: BarAxis, plot: Rectangle): void {
  const options = gauge.getOptions();
  const outline = new ClipPath();
  // The sections are plain rectangles. Clipping them with the outline of the plot area gives them
  // its round corners.
  outline.addPath(getBarOutline(options, axis.getCorners(plot)));
  const sections = new Container(gauge.getCtx());
  sections.setClipPath(outline);
  sections.setMouseEnabled(false);
  container.addChild(sections);
  const length = axis.getLength(plot);
  // With sections from 0, 0.5 and 0.8 on a plot 200 long, the rectangles begin at 0, 100 and 160
  // and all end at 200. The order matters, as the later ones cover the ends of the earlier ones.
  for (const { from, color } of getPlotSections(options)) {
    // Each reaches below the next ones, so that no gap shines through.
    const { x, y, w, h } = axis.cut(plot, from * length, length);
    const section = new Rect(gauge.getCtx(), x, y, w, h);
    section.setSolidFill(color);
    sections.addChild(section);
  }
}

function drawPlotArea(gauge: StatusMeterGauge, container: Container, axis: BarAxis, plot: Rectangle): void {
  const options = gauge.getOptions();
  const { color, borderColor } = options.plotArea;
  const shape = _createShape(gauge, gauge.getCtx(), ...axis.getCorners(plot));
  shape.setSolidFill(color);
  if (borderColor) shape.setSolidStroke(borderColor);
  _renderPlotAreaVisualEffects(gauge, container, shape, color, axis.isVertical ? 0 : 270);
  // With "onIndicator" the threshold colours the indicator instead, through getIndicatorColor.
  if (options.thresholdDisplay !== 'onIndicator') drawThresholds(gauge, container, axis, plot);
}

function drawReferenceLines(
  gauge: StatusMeterGauge,
  container: Container,
  axis: BarAxis,
  plot: Rectangle,
): void {
  const options = gauge.getOptions();
  for (const line of options.referenceLines ?? []) {
    const distance = getShare(options, line.value) * axis.getLength(plot);
    // Start and end are the same, so the cut has no length along the bar, and its opposite corners
    // are the two ends of a line across it.
    const { x, y, w, h } = axis.cut(plot, distance, distance);
    drawReferenceLine(container, new Point(x, y), new Point(x + w, y + h), line);
  }
}

/** In a column there is seldom room for a name, so it stands below. */
function drawLabelBelow(gauge: StatusMeterGauge, container: Container, bounds: Rectangle): void {
  // A column 100 high gives 20 to its name. From 120 on it stays at 24.
  const height = Math.min(bounds.h * LABEL_PART, LARGEST_LABEL);
  const room = new Rectangle(bounds.x, bounds.y + bounds.h - height, bounds.w, height);
  const { label, __layout } = gauge.getOptions();
  const text = getLabelText(gauge, room);
  if (!text || !drawText(container, text, label.style, room, { verticalAlign: 'bottom' })) return;
  // Changes the caller's rectangle, and only once a name was drawn. Without one the column keeps
  // its full height.
  bounds.h -= height + __layout.labelGap;
}

/** Draws the bar into the bounds. */
export function _renderShape(gauge: StatusMeterGauge, container: Container, bounds: Rectangle): void {
  const options = gauge.getOptions();
  const { indicatorSize, orientation, plotArea } = options;
  const axis = new BarAxis(gauge.getCtx(), orientation);
  if (axis.isVertical) drawLabelBelow(gauge, container, bounds);
  gauge.plotBounds = bounds;
  // The thicker of the two fills the bounds. An indicatorSize of 2 halves the plot area, and one
  // of 0.5 leaves it whole and halves the indicator below.
  const plot = axis.thin(bounds, Math.min(1, 1 / indicatorSize));
  if (plotArea.rendered !== 'off') drawPlotArea(gauge, container, axis, plot);
  const length = getShare(options) * axis.getLength(bounds);
  const indicator = axis.cut(axis.thin(bounds, Math.min(1, indicatorSize)), 0, length);
  const shape = _createShape(gauge, gauge.getCtx(), ...axis.getCorners(indicator));
  shape.setSolidFill(getIndicatorColor(options));
  const borderColor = getBorderColor(options);
  if (borderColor) shape.setSolidStroke(borderColor);
  shape.setClassName(options.svgClassName).setStyle(options.svgStyle);
  shape.setMouseEnabled(false);
  gauge._shapes.push(shape);
  container.addChild(shape);
  drawReferenceLines(gauge, container, axis, bounds);
  drawTextsOnBar(gauge, container, { axis, bounds, indicator });
}
