import { clamp } from 'zqs/zqcore-base';
import { Agent, type Container, Path, PathUtils, Rectangle } from 'zqs/zqlumo-toolkit';
import { getBorderColor } from '../gauge-data';
import { drawText } from '../gauge-labels';
import { LumoGaugeRenderer } from '../gauge-renderer';
import { calcPointOnArc, fitArc, getReach, mirrorArc, normalizeAngle } from './arc-geometry';
import { drawReferenceLine } from './reference-line';
import type { StatusMeterGauge } from './status-meter-gauge';
import type { GaugeReferenceLine } from './status-meter-options';
import { LumoStatusMeterGaugeCircularIndicator } from './status-meter-shapes';
import { fitMetricLabel } from './status-meter-texts';
import { getIndicatorColor, getPlotSections, getShare } from './status-meter-values';

/** Reference lines run from here to the edge, as parts of the diameter. */
const LINE_START = 0.275;
const LINE_END = 0.5;
/** How much of the room in the ring its value takes where there is a name too. */
const VALUE_PART = 0.6;

/** Adds a part of the ring: the plot area or the indicator. Angles are in radians, in reading direction. */
export function _drawCircularArc(
  gauge: StatusMeterGauge,
  container: Container,
  bounds: Rectangle,
  startAngle: number,
  angleExtent: number,
  innerRadius: number,
  outerRadius: number,
  color: string,
  isPlotArea: boolean,
  plotAreaBorderColor?: string | null,
): void {
  const context = gauge.getCtx();
  const options = gauge.getOptions();
  const start = Agent.isRightToLeft(context) ? mirrorArc(startAngle, angleExtent) : startAngle;
  const ring = [start, angleExtent, innerRadius, outerRadius] as const;
  let shape: Path;
  if (isPlotArea) {
    shape = new Path(context, PathUtils.createCircularPathCmd(bounds.getCenter(), ...ring));
  } else {
    const indicator = new LumoStatusMeterGaugeCircularIndicator(context, bounds, ...ring);
    gauge._shapes.push(indicator);
    shape = indicator;
  }
  shape.setSolidFill(color);
  const borderColor = isPlotArea ? plotAreaBorderColor : getBorderColor(options);
  if (borderColor) shape.setSolidStroke(borderColor);
  const { svgClassName, svgStyle } = isPlotArea ? options.plotArea : options;
  shape.setClassName(svgClassName).setStyle(svgStyle);
  shape.setMouseEnabled(false);
  container.addChild(shape);
}

export function _drawCircularReferenceLine(
  gauge: StatusMeterGauge,
  container: Container,
  bounds: Rectangle,
  angle: number,
  color?: string,
  lineWidth?: number,
  lineStyle?: GaugeReferenceLine['lineStyle'],
): void {
  const diameter = Math.min(bounds.w, bounds.h);
  const drawnAngle = Agent.isRightToLeft(gauge.getCtx()) ? mirrorArc(angle) : angle;
  const [start, end] = [LINE_START, LINE_END].map((part) =>
    calcPointOnArc(bounds, part * diameter, drawnAngle),
  );
  drawReferenceLine(container, start, end, { color, lineWidth, lineStyle });
}

/** The inner and outer radius of a part of the ring that is thinner than it. */
function thinRing(innerRadius: number, outerRadius: number, factor: number): [number, number] {
  const inset = ((outerRadius - innerRadius) * (1 - Math.min(factor, 1))) / 2;
  return [innerRadius + inset, outerRadius - inset];
}

/** The room for texts inside the ring, as far as the drawn part of it reaches. */
function getTextRoom(circle: Rectangle, innerRadius: number, start: number, extent: number): Rectangle {
  const { x, y } = circle.getCenter();
  const side = innerRadius * Math.SQRT1_2;
  const { left, right, top, bottom } = getReach(start, extent);
  return new Rectangle(x - left * side, y - top * side, (left + right) * side, (top + bottom) * side);
}

function drawTextsInRing(gauge: StatusMeterGauge, container: Container, room: Rectangle): void {
  const { label, metricLabel } = gauge.getOptions();
  const { x, y, w, h } = room;
  if (metricLabel.rendered === 'off') {
    LumoGaugeRenderer.renderLabel(gauge, container, room);
    return;
  }
  const valueHeight = label.text ? h * VALUE_PART : h;
  const valueRoom = new Rectangle(x, y, w, valueHeight);
  const { text, style } = fitMetricLabel(gauge, valueRoom);
  drawText(container, text, style, valueRoom);
  LumoGaugeRenderer.renderLabel(
    gauge,
    container,
    new Rectangle(x, y + valueHeight, w, h - valueHeight),
    null,
    'top',
  );
}

/** Draws the ring, or the part of it that the options name, as large as the bounds allow. */
export function _renderCircularGauge(gauge: StatusMeterGauge, container: Container, bounds: Rectangle): void {
  const options = gauge.getOptions();
  const { startAngle, angleExtent, indicatorSize, innerRadius, plotArea, referenceLines } = options;
  const toRadians = (degrees: number) => (degrees * Math.PI) / 180;
  // Options count against the clock, as in mathematics.
  const start = normalizeAngle(toRadians(360 - startAngle));
  const extent = toRadians(clamp(angleExtent, 0, 360));
  const drawnStart = Agent.isRightToLeft(gauge.getCtx()) ? mirrorArc(start, extent) : start;
  const circle = fitArc(bounds, drawnStart, extent);
  gauge.plotBounds = circle;
  gauge.arc = { start, extent };
  const outer = circle.w / 2;
  const inner = outer * innerRadius;
  if (plotArea.rendered !== 'off') {
    const ring = thinRing(inner, outer, 1 / indicatorSize);
    for (const { from, color } of getPlotSections(options)) {
      // Each reaches below the next ones, so that no gap shines through.
      const [sectionStart, sectionExtent] = [start + from * extent, (1 - from) * extent];
      const { borderColor } = plotArea;
      _drawCircularArc(
        gauge,
        container,
        circle,
        sectionStart,
        sectionExtent,
        ...ring,
        color,
        true,
        borderColor,
      );
    }
  }
  const ring = thinRing(inner, outer, indicatorSize);
  const filled = getShare(options) * extent;
  _drawCircularArc(gauge, container, circle, start, filled, ...ring, getIndicatorColor(options), false);
  for (const { value, color, lineWidth, lineStyle } of referenceLines ?? []) {
    const angle = start + getShare(options, value) * extent;
    _drawCircularReferenceLine(gauge, container, circle, angle, color, lineWidth, lineStyle);
  }
  drawTextsInRing(gauge, container, getTextRoom(circle, inner, drawnStart, extent));
}
