/*
 * Builds the SVG markers that dependency lines refer to by id at their ends. They go into
 * definitions shared by the page, so the first chart to prepare them does so for the others too,
 * with the classes that chart supplies.
 */
import { ToolkitUtils } from 'zqs/zqlumo-toolkit';
import type { Gantt } from '../gantt';

/** Pixels. */
const TRIANGLE = { width: 8, height: 8 };
const ANGLE = { width: 6, height: 9 };
const CIRCLE_RADIUS = 3;

/** Known in the whole page, whose charts share the markers. */
export const MARKER_IDS = {
  triangle: '_lumoGanttDependencyTriangle',
  angle: '_lumoGanttDependencyAngle',
  openCircle: '_lumoGanttDependencyOpenCircle',
  closedCircle: '_lumoGanttDependencyClosedCircle',
};

interface Marker {
  id: string;
  width: number;
  height: number;
  /** Where the line meets the marker, from its left edge. */
  refX: number;
  /** Of the theme's class for its looks. */
  key: string;
}

function createElement(tag: string, attributes: Record<string, string | number>): SVGElement {
  // SVG elements need their namespace, as a plain createElement would make unknown HTML elements
  // that draw nothing.
  const element = document.createElementNS(ToolkitUtils.SVG_NS, tag) as SVGElement;
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
  return element;
}

function addMarker(gantt: Gantt, { id, width, height, refX, key }: Marker, shape: SVGElement): void {
  // The view box is as large as the marker and the units are those of user space, so the size
  // doesn't grow with the line's stroke width. The marker turns with the direction of the line.
  const marker = createElement('marker', {
    id,
    class: `${gantt.GetStyleClass('dependencyLineConnector')} ${gantt.GetStyleClass(key)}`,
    markerUnits: 'userSpaceOnUse',
    viewBox: `0 0 ${width} ${height}`,
    refX,
    refY: height / 2,
    markerWidth: width,
    markerHeight: height,
    orient: 'auto',
  });
  marker.append(shape);
  gantt.appendSharedDefs(marker);
}

function addCircle(gantt: Gantt, id: string, key: string): void {
  // With a radius of 3 the box is 8 wide and its middle is 4, which leaves 1 free around the
  // circle for its outline.
  const size = 2 * CIRCLE_RADIUS + 2;
  const middle = size / 2;
  const circle = createElement('circle', { cx: middle, cy: middle, r: CIRCLE_RADIUS });
  addMarker(gantt, { id, width: size, height: size, refX: middle, key }, circle);
}

/** Makes what stands at the ends of lines, once for all charts of the page. */
export function _prepareDependencyMarkers(gantt: Gantt): void {
  // The angle stands for the whole set, since all markers are added in this one call.
  if (document.getElementById(MARKER_IDS.angle)) return;
  // For the angle this gives M0,0L6,4.5,0,9, an open tip. A refX of the full width puts that tip
  // on the end of the line.
  const draw = ({ width, height }: typeof ANGLE, end: string) =>
    createElement('path', { d: `M0,0L${width},${height / 2},0,${height}${end}` });
  const triangle = {
    ...TRIANGLE,
    id: MARKER_IDS.triangle,
    refX: TRIANGLE.width,
    key: 'dependencyLineConnector',
  };
  const angle = {
    ...ANGLE,
    id: MARKER_IDS.angle,
    refX: ANGLE.width,
    key: 'dependencyRectilinearLineArrowConnector',
  };
  addMarker(gantt, triangle, draw(TRIANGLE, 'V0Z'));
  addMarker(gantt, angle, draw(ANGLE, ''));
  addCircle(gantt, MARKER_IDS.openCircle, 'dependencyStraightLineOpenCircleConnector');
  addCircle(gantt, MARKER_IDS.closedCircle, 'dependencyStraightLineClosedCircleConnector');
}
