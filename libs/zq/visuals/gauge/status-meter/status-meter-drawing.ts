/*
 * Decides what a status meter shows and gathers the functions that draw it in one renderer object.
 * Without data there is just a text in the whole area. Otherwise the outer gap is taken off on all
 * sides, and the orientation leads to the ring or to the bar.
 */
import { type Container, Rectangle } from 'zqs/zqlumo-toolkit';
import { hasData } from '../gauge-data';
import { LumoGaugeRenderer } from '../gauge-renderer';
import { getAngleQuadrant } from './arc-geometry';
import { _drawCircularArc, _drawCircularReferenceLine, _renderCircularGauge } from './status-meter-arc';
import { _createShape, _renderPlotAreaVisualEffects, _renderShape } from './status-meter-bar';
import type { StatusMeterGauge } from './status-meter-gauge';
import { _hasMetricLabelOutsidePlotArea, _renderMetricLabelOutsidePlotArea } from './status-meter-texts';

function render(gauge: StatusMeterGauge, container: Container, width: number, height: number): void {
  const options = gauge.getOptions();
  if (!hasData(options)) {
    LumoGaugeRenderer.renderEmptyText(gauge, container, new Rectangle(0, 0, width, height));
    return;
  }
  const gap = options.__layout.outerGap;
  // A width of 3 with a gap of 2 would leave -1, so sizes stop at 0.
  const bounds = new Rectangle(gap, gap, Math.max(width - 2 * gap, 0), Math.max(height - 2 * gap, 0));
  if (options.orientation === 'circular') {
    _renderCircularGauge(gauge, container, bounds);
  } else if (options.orientation === 'horizontal' || options.orientation === 'vertical') {
    // Has to come first, because it shortens the bounds that _renderShape then fills.
    if (_hasMetricLabelOutsidePlotArea(options)) _renderMetricLabelOutsidePlotArea(gauge, container, bounds);
    _renderShape(gauge, container, bounds);
  }
}

export const LumoStatusMeterGaugeRenderer = {
  render,
  _createShape,
  _renderPlotAreaVisualEffects,
  _drawCircularArc,
  _drawCircularReferenceLine,
  getAngleQuadrant,
  _hasMetricLabelOutsidePlotArea,
  _renderShape,
  _renderMetricLabelOutsidePlotArea,
  _renderCircularGauge,
};
