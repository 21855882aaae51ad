/*
 * Puts the reference objects of the three axes into a container, either those for behind the data
 * or those for in front. Both public entry points run the same loop with another location, so an
 * object is drawn in just one of the two passes. Each object that passes the checks is turned into
 * shapes, which are added first; a peer is then registered for events and for a spoken label.
 */
import { Agent, type Container, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import * as Data from '../model/data';
import type { RefObject } from '../model/options';
import {
  getLocation,
  getType,
  isObjRendered,
  LumoChartRefObjPeer,
  type RefObjectAxis,
  type RefObjectLocation,
} from './reference-objects';
import { _createReferenceArea, _createReferenceLine, type ReferenceShape } from './reference-shapes';

/** Draws what lies behind the data. */
export function renderBackgroundObjects(chart: Chart, container: Container, bounds: Rectangle): void {
  _renderObjects(chart, container, bounds, 'back');
}

/** Draws what lies over the data. */
export function renderForegroundObjects(chart: Chart, container: Container, bounds: Rectangle): void {
  _renderObjects(chart, container, bounds, 'front');
}

export function _renderObjects(
  chart: Chart,
  container: Container,
  bounds: Rectangle,
  location: RefObjectLocation,
): void {
  for (const type of ['x', 'y', 'y2'] as const) {
    const refObjs = Data.getAxisRefObjs(chart, type);
    _renderObjectsForAxis(chart, container, bounds, location, chart[`${type}Axis`], refObjs);
  }
}

export function _renderObjectsForAxis(
  chart: Chart,
  container: Container,
  bounds: Rectangle,
  location: RefObjectLocation,
  axis: LumoChartAxis | null,
  refObjs?: readonly (RefObject | null)[] | null,
): void {
  if (!axis) return;
  refObjs?.forEach((refObj, i) => {
    // Skipped entries still count in i, so the peer's index stays the place in the axis' full
    // list.
    if (!refObj || !isObjRendered(chart, refObj) || getLocation(refObj) !== location) return;
    const shapes = createShapes(refObj, chart, bounds, axis);
    for (const shape of shapes) container.addChild(shape);
    // While the user zooms or scrolls, nothing can be pointed at.
    if (shapes.length === 0 || chart.Options._duringZoomAndScroll) return;
    const peer = new LumoChartRefObjPeer(chart, shapes, refObj, i, getAxisType(chart, axis));
    chart.registerObject(peer);
    // Events and the label hang on the first shape alone, so createShapes must keep the line or
    // area itself at the front of its list.
    chart.EventManager?.associate(shapes[0], peer);
    describe(shapes[0], peer);
  });
}

/** The keyboard doesn't come here, but fingers that explore the screen do. */
function describe(shape: ReferenceShape, peer: LumoChartRefObjPeer): void {
  const label = peer.getAriaLabel();
  if (!label || Agent.deferAriaCreation()) return;
  shape.setAriaRole('img');
  shape.setAriaProperty('label', label);
}

function getAxisType(chart: Chart, axis: LumoChartAxis): RefObjectAxis {
  if (axis === chart.xAxis) return 'xAxis';
  // Whatever is neither the x nor the y axis counts as y2.
  return axis === chart.yAxis ? 'yAxis' : 'y2Axis';
}

/** The line or area itself, then what the theme may draw over a line. */
function createShapes(
  refObj: RefObject,
  chart: Chart,
  bounds: Rectangle,
  axis: LumoChartAxis,
): ReferenceShape[] {
  const type = getType(refObj);
  if (type === 'area')
    return [_createReferenceArea(refObj, chart, bounds, axis)].filter((shape) => shape !== null);
  if (type !== 'line') return [];
  const line = _createReferenceLine(refObj, chart, bounds, axis, false);
  // The outer line is only tried once the line itself exists. With no line both entries are null
  // and the list comes back empty, which keeps the outer line from ever being first.
  const outerLine = line && _createReferenceLine(refObj, chart, bounds, axis, true);
  return [line, outerLine].filter((shape) => shape !== null);
}
