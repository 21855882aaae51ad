/*
 * The shape of the plot area goes into the container first, followed by a clipped group for
 * reference objects if an axis has them, and then, where isBLAC holds, a container for the areas.
 * That order decides what covers what, as later children are painted over earlier ones. The shape
 * and the area container are also handed to the chart, through its cache and a setter, so that
 * both can be reached after drawing.
 */
import { Circle, Container, Polygon, Rect, type Rectangle, type Shape } from 'zqs/zqlumo-toolkit';
import { isGridPolygonal } from '../axes/axis-rules';
import { isPlotAreaDraggable } from '../axes/behavior';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { getBackgroundColor } from '../model/styles';
import { _renderAreas } from './area-series';
import { createClippedGroup, getGridPolygon } from './clipping';
import { renderBackgroundObjects } from './reference-drawing';

/** Draws what lies behind the gridlines. */
export function _renderBackgroundObjs(chart: Chart, container: Container, bounds: Rectangle): void {
  const background = _getBackgroundShape(chart, bounds);
  const color = getBackgroundColor(chart);
  if (color) background.setSolidFill(color);
  else background.setInvisibleFill();
  if (isPlotAreaDraggable(chart)) background.addClassName('zq-draggable');
  container.addChild(background);
  // Whatever is dropped onto the plot area shows on this shape.
  chart.getCache().putToCache('plotAreaBackground', background);

  const { xAxis, yAxis, y2Axis } = chart.getOptions();
  if ([xAxis, yAxis, y2Axis].some((axis) => axis?.referenceObjects)) {
    renderBackgroundObjects(chart, createClippedGroup(chart, container, bounds), bounds);
  }
  if (Types.isBLAC(chart)) renderBackAreas(chart, container, bounds);
}

function renderBackAreas(chart: Chart, container: Container, bounds: Rectangle): void {
  const areaContainer = new Container(chart.getCtx());
  container.addChild(areaContainer);
  chart.__setAreaContainer(areaContainer);
  // The container is added and handed over before this check, so a chart without area series still
  // has an empty one in the right layer.
  if (!Data.hasAreaSeries(chart)) return;
  _renderAreas(chart, createClippedGroup(chart, areaContainer, bounds), bounds, false);
}

export function _getBackgroundShape(chart: Chart, { x, y, w, h }: Rectangle): Shape {
  const context = chart.getCtx();
  if (!Types.isPolar(chart)) return new Rect(context, x, y, w, h);
  // The bounds give only the centre: x 10, y 0, w 200 and h 100 put it at (110, 50). The radius
  // comes from the chart.
  const [cx, cy, radius] = [x + w / 2, y + h / 2, chart.getRadius()];
  if (!isGridPolygonal(chart)) return new Circle(context, cx, cy, radius);
  return new Polygon(context, getGridPolygon(chart, cx, cy, radius));
}
