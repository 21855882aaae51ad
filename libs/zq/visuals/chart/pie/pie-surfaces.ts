/** The surfaces that a slice is drawn with: its top, and around a pie in three dimensions its sides and its rim. */
import {
  ColorUtils,
  type Container,
  type Fill,
  LinearGradientFill,
  Math as LumoMath,
  Path,
  PathUtils,
  type Shape,
  Stroke,
} from 'zqs/zqlumo-toolkit';
import * as Styles from '../model/styles';
import { getGradientAlphas, getGradientColors } from './gradients';
import { normalizeAngle, reflectAngleOverYAxis } from './pie-geometry';
import type { LumoChartPieSlice } from './pie-slice';
import { LumoChartSelectableWedge } from './wedge';

export const SURFACE_LEFT = 'left';
export const SURFACE_RIGHT = 'right';
export const SURFACE_CRUST = 'crust';
export type SurfaceKind = typeof SURFACE_LEFT | typeof SURFACE_RIGHT | typeof SURFACE_CRUST;

export { getGradientAlphas, getGradientColors };

export function generateLateralGradientFill(slice: LumoChartPieSlice, style: string): LinearGradientFill {
  const color = slice.getFillColor();
  const colors = getGradientColors(ColorUtils.getRGB(color), style) ?? [];
  const alphas = getGradientAlphas(ColorUtils.getAlpha(color), style);
  return new LinearGradientFill(270, colors, alphas, [0, 1]);
}

/**
 * Draws slices: first the sides, which are seen in gaps, then the rims over them, then the tops. Those farther away come
 * first.
 */
export function renderSurfaces(slices: readonly LumoChartPieSlice[], container: Container): void {
  if (slices[0]?.getPieChart().is3D()) {
    const byDistance = slices.toSorted((a, b) => getDistance(b) - getDistance(a));
    for (const slice of byDistance) {
      const fill = generateLateralGradientFill(slice, 'SIDE');
      slice._leftSurface = createLateralSurface(slice, SURFACE_LEFT, fill);
      slice._rightSurface = createLateralSurface(slice, SURFACE_RIGHT, fill);
      for (const shape of [...slice._leftSurface, ...slice._rightSurface]) container.addChild(shape);
    }
    for (const slice of byDistance) {
      slice._crustSurface = createLateralSurface(
        slice,
        SURFACE_CRUST,
        generateLateralGradientFill(slice, 'CRUST'),
      );
      for (const shape of slice._crustSurface) container.addChild(shape);
    }
  }
  for (const slice of slices) {
    slice._topSurface = createTopSurface(slice, slice.getTopFill());
    for (const shape of slice._topSurface) container.addChild(shape);
  }
}

/** How far the middle of a slice lies behind the centre, from -1 to 1. */
function getDistance(slice: LumoChartPieSlice): number {
  return Math.sin(LumoMath.degreesToRads(slice.getMiddleAngle()));
}

export function createTopSurface(slice: LumoChartPieSlice, fill: Fill): Shape[] {
  const pie = slice.getPieChart();
  const { chart } = pie;
  const { _centerX, _centerY, _radiusX, _radiusY, _angleStart, _angleExtent } = slice;
  const gap = slice.getSliceGap();
  const isTooNarrow = gap > Math.sin(LumoMath.degreesToRads(_angleExtent)) * _radiusX + 1;
  const usedGap = pie.is3D() || isTooNarrow ? null : gap;
  const wedge = new LumoChartSelectableWedge(chart.getCtx());
  const innerRadius = slice.getInnerRadius();
  wedge.setWedgeParams(
    _centerX,
    _centerY,
    _radiusX,
    _radiusY,
    _angleStart,
    _angleExtent,
    usedGap,
    innerRadius,
  );
  const seriesIndex = slice.getSeriesIndex();
  wedge.setStyleProperties(
    fill,
    new Stroke(slice.getStrokeColor(), 1, slice.getBorderWidth()),
    slice.getFillColor(),
    Styles.getSelectedInnerColor(chart),
    Styles.getSelectedOuterColor(chart),
    seriesIndex === null ? null : Styles.getClassName(chart, seriesIndex, 0),
    seriesIndex === null ? null : Styles.getStyle(chart, seriesIndex, 0),
  );
  associate(slice, [wedge]);
  return [wedge];
}

/** What can be seen of the sides or of the rim. */
export function createLateralSurface(slice: LumoChartPieSlice, kind: SurfaceKind, fill: Fill): Shape[] {
  if (slice._angleExtent === 0 || ColorUtils.getAlpha(slice.getFillColor()) <= 0) return [];
  const paths = kind === SURFACE_CRUST ? _createCrustPathCommands(slice) : [makeSidePath(slice, kind)];
  const shapes = paths.map((commands) => _generateLateralShape(slice, commands, fill));
  associate(slice, shapes);
  return shapes;
}

export function _generateLateralShape(slice: LumoChartPieSlice, commands: string, fill: Fill): Path {
  const shape = new Path(slice.getPieChart().getCtx(), commands);
  shape.setFill(fill);
  return shape;
}

/** The side at one end of a slice, from the centre or the hole to the rim. */
function makeSidePath(slice: LumoChartPieSlice, kind: SurfaceKind): string {
  const { _centerX: cx, _centerY: cy, _radiusX: rx, _radiusY: ry, _depth: depth } = slice;
  const angle = slice._angleStart + (kind === SURFACE_LEFT ? slice._angleExtent : 0);
  const inner = slice.getInnerRadius();
  const from = reflectAngleOverYAxis(angle, cx, cy, inner, (inner * ry) / rx);
  const to = reflectAngleOverYAxis(angle, cx, cy, rx, ry);
  return `${PathUtils.polyline([from.x, from.y, to.x, to.y, to.x, to.y + depth, from.x, from.y + depth])}Z`;
}

/** The parts of the rim that face the viewer, which are those of the lower half, and of the hole those of the upper half. */
export function _createCrustPathCommands(slice: LumoChartPieSlice): string[] {
  const { _centerX: cx, _centerY: cy, _radiusX: rx, _radiusY: ry, _depth: depth } = slice;
  const inner = slice.getInnerRadius();
  const rim = findVisibleParts(slice, 180).map(([start, extent]) =>
    _makeOuterPath(cx, cy, rx, ry, depth, start, extent),
  );
  const hole = inner > 0 ? findVisibleParts(slice, 0) : [];
  return [
    ...hole.map(([start, extent]) => _makeOuterPath(cx, cy, inner, (inner * ry) / rx, depth, start, extent)),
    ...rim,
  ];
}

/** What a slice has of the half circle that begins at an angle. */
function findVisibleParts(
  { _angleStart, _angleExtent }: LumoChartPieSlice,
  halfStart: number,
): [start: number, extent: number][] {
  const start = normalizeAngle(_angleStart - halfStart);
  const end = start + _angleExtent;
  const parts: [number, number][] = [];
  for (const turn of [0, 360]) {
    const [from, to] = [Math.max(start, turn), Math.min(end, turn + 180)];
    if (to > from) parts.push([from + halfStart, to - from]);
  }
  return parts;
}

/** A part of a curved surface that stands upright. */
export function _makeOuterPath(
  cx: number,
  cy: number,
  rx: number,
  ry: number,
  depth: number,
  start: number,
  extent: number,
): string {
  const from = reflectAngleOverYAxis(start, cx, cy, rx, ry);
  const to = reflectAngleOverYAxis(start + extent, cx, cy, rx, ry);
  const radians = LumoMath.degreesToRads(extent);
  return [
    PathUtils.moveTo(from.x, from.y),
    PathUtils.arcTo(rx, ry, radians, 0, to.x, to.y),
    PathUtils.lineTo(to.x, to.y + depth),
    PathUtils.arcTo(rx, ry, radians, 1, from.x, from.y + depth),
    PathUtils.lineTo(from.x, from.y),
  ].join('');
}

/** Lets the slice speak for its shapes. */
export function associate(slice: LumoChartPieSlice, shapes: readonly Shape[]): void {
  const eventManager = slice.getPieChart().chart.EventManager;
  for (const shape of shapes) eventManager?.associate(shape, slice);
}
