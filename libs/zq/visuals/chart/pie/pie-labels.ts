/** Puts the labels of slices into them, or beside the pie with a line that leads there. */
import {
  Line,
  Math as LumoMath,
  type MultilineText,
  OutputText,
  Point,
  type Rectangle,
  Stroke,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import { LumoChartPieLabelInfo } from './label-info';
import { _createLabel, _isTextLabel, type PieLabel } from './label-text';
import type { PieFrame } from './pie-frame';
import { reflectAngleOverYAxis } from './pie-geometry';
import type { PieSliceShape } from './slice-shape';

/** The least length of the first part of a line, as a part of the radius. */
export const _FEELER_RAD_MINSIZE = 0.1;
/** How much of a label's height is above the end of its line. */
export const _LABEL_TO_FEELER_OFFSET = 0.5;

// In pixels.
const FEELER_LENGTH = 10;
const FEELER_GAP = 4;
const MAX_LINES = 3;

/** Where in a slice its label stands, as a part of the radius. */
const INSIDE_RADII = [0.68, 0.76, 0.58];

/** Whether a slice has enough room for its label. */
export function fitsInside(pie: PieFrame, slice: PieSliceShape): boolean {
  const label = _createLabel(slice, true) as OutputText;
  const place = findRoom(pie, slice, label);
  label.destroy();
  return place !== null;
}

/** Writes a label into its slice, if it has enough room there. */
export function renderInsideLabel(pie: PieFrame, slice: PieSliceShape): void {
  const label = _createLabel(slice, true) as OutputText;
  const place = findRoom(pie, slice, label);
  if (!place) {
    label.destroy();
    return;
  }
  label.alignCenter();
  label.alignMiddle();
  label.setX(place.x).setY(place.y);
  label.setMouseEnabled(false);
  pie.addChild(label);
  slice._sliceLabel = label;
}

function findRoom(pie: PieFrame, slice: PieSliceShape, label: OutputText): Point | null {
  const { w, h } = TextUtils.getTextStringDimensions(
    pie.getCtx(),
    label.getTextString(),
    label.getCSSStyle(),
  );
  const { x: cx, y: cy } = pie.getCenter();
  const hole = slice.getInnerRadius() / slice._radiusX;
  const isWhole = slice._angleExtent >= 360;
  const radii = hole > 0 ? [(1 + hole) / 2] : isWhole ? [0] : INSIDE_RADII;
  for (const part of radii) {
    const [rx, ry] = [part * slice._radiusX, part * slice._radiusY];
    const { x, y } = reflectAngleOverYAxis(slice.getMiddleAngle(), cx, cy, rx, ry);
    const corners = [
      [x - w / 2, y - h / 2],
      [x + w / 2, y - h / 2],
      [x - w / 2, y + h / 2],
      [x + w / 2, y + h / 2],
    ];
    if (!corners.every(([cornerX, cornerY]) => slice.contains(cornerX, cornerY))) continue;
    return new Point(x + slice._centerX - cx, y + slice._centerY - cy);
  }
  return null;
}

/** How much room labels beside the pie need on the left and on the right, with the lines that lead to them. */
export function measureOutsideLabels(
  pie: PieFrame,
  slices: readonly PieSliceShape[],
  maxRoom: number,
): { left: number; right: number } {
  const room = { left: 0, right: 0 };
  for (const slice of slices) {
    const label = _createLabel(slice, false);
    const { x } = _getTextDim(pie, slice, label, maxRoom - FEELER_LENGTH - FEELER_GAP, MAX_LINES);
    // A hair more than it takes, since its place is later reckoned back from this.
    const width = x + 0.01;
    label.destroy();
    const side = isLeftOf(slice) ? 'left' : 'right';
    room[side] = Math.max(room[side], width + FEELER_LENGTH + FEELER_GAP);
  }
  return room;
}

function isLeftOf(slice: PieSliceShape): boolean {
  const angle = slice.getMiddleAngle();
  return angle > 90 && angle < 270;
}

/** Writes labels on both sides of the pie, from the top down. */
export function renderOutsideLabels(pie: PieFrame, slices: readonly PieSliceShape[]): void {
  const [left, right]: LumoChartPieLabelInfo[][] = [[], []];
  for (const slice of slices) {
    const label = _createLabel(slice, false) as MultilineText;
    const angle = slice.getMiddleAngle();
    const isLeft = isLeftOf(slice);
    const position = isLeft ? angle - 90 : (450 - angle) % 360;
    const x = getLabelX(pie, isLeft);
    const size = _getTextDim(pie, slice, label, getMaxLabelWidth(pie, x, isLeft), MAX_LINES);
    if (size.x > 0)
      _createLabelInfo(slice, label, angle, position, size, new Point(x, 0), isLeft ? left : right);
    else label.destroy();
  }
  renderSide(pie, left, true);
  renderSide(pie, right, false);
}

/** The edge of the labels that is next to the pie. */
function getLabelX(pie: PieFrame, isLeft: boolean): number {
  const distance = pie.getRadiusX() * (1 + _FEELER_RAD_MINSIZE) + FEELER_LENGTH + FEELER_GAP;
  return pie.getCenter().x + (isLeft ? -distance : distance);
}

export function getMaxLabelWidth(pie: PieFrame, x: number, isLeft: boolean): number {
  const { x: start, w } = pie.getSpace();
  return Math.max(isLeft ? x - start : start + w - x, 0);
}

/** The size of a label as it fits; nothing of one that doesn't. */
export function _getTextDim(
  pie: PieFrame,
  slice: PieSliceShape,
  label: PieLabel,
  maxWidth: number,
  maxLines: number,
): Point {
  const isText = _isTextLabel(pie, slice);
  if (!(label instanceof OutputText)) label.setMaxLines(isText ? maxLines : 1);
  const minCharacters = isText ? undefined : label.getTextString().length;
  if (!TextUtils.fitText(label, maxWidth, Number.POSITIVE_INFINITY, pie, minCharacters))
    return new Point(0, 0);
  const { w, h } = label.getDimensions();
  pie.removeChild(label);
  return new Point(w, h);
}

/** Adds a label behind those that stand above it. */
export function _createLabelInfo(
  slice: PieSliceShape,
  label: MultilineText,
  angle: number,
  position: number,
  { x: width, y: height }: Point,
  { x, y }: Point,
  infos: LumoChartPieLabelInfo[],
): void {
  const space = slice.getPieChart().getSpace();
  const info = new LumoChartPieLabelInfo(slice, label, angle, position, width, height, x, y, space);
  const index = infos.findIndex((other) => other.getPosition() > position);
  infos.splice(index < 0 ? infos.length : index, 0, info);
}

function renderSide(pie: PieFrame, infos: LumoChartPieLabelInfo[], isLeft: boolean): void {
  const shown = dropSmallest(pie, infos);
  for (const info of shown) _setOptimalLabelPos(pie, info);
  spread(shown, pie.getSpace());
  for (const info of shown) {
    // A line that ran back through the pie would point at another slice.
    if (_getRadFeelerAngle(info, info.getX(), getMiddle(info)) > Math.PI * 0.85)
      info.getSliceLabel().destroy();
    else renderLabel(pie, info, isLeft);
  }
}

/** Leaves out the labels of the smallest slices until the others have room below each other. */
function dropSmallest(pie: PieFrame, infos: readonly LumoChartPieLabelInfo[]): LumoChartPieLabelInfo[] {
  const shown = [...infos];
  const getHeight = () => shown.reduce((sum, info) => sum + info.getHeight(), 0);
  while (shown.length > 1 && getHeight() > pie.getSpace().h) {
    const values = shown.map((info) => info.getSlice().getVal());
    const [dropped] = shown.splice(values.indexOf(Math.min(...values)), 1);
    dropped.getSliceLabel().destroy();
  }
  return shown;
}

/** Puts a label to the height of its slice. */
export function _setOptimalLabelPos(pie: PieFrame, info: LumoChartPieLabelInfo): void {
  const halfAxis = pie.getRadiusY() * (1 + _FEELER_RAD_MINSIZE);
  const top = pie.getCenter().y - halfAxis * Math.cos(LumoMath.degreesToRads(info.getPosition()));
  const depth = _adjustForDepth(info.getAngle(), pie.getDepth());
  info.setY(info.boundY(top - info.getHeight() * _LABEL_TO_FEELER_OFFSET + depth));
}

/** Moves labels down where they would cover the one above, and back up from the lower edge. */
function spread(infos: readonly LumoChartPieLabelInfo[], { y, h }: Rectangle): void {
  let edge = y;
  for (const info of infos) {
    info.setY(Math.max(info.getY(), edge));
    edge = info.getY() + info.getHeight();
  }
  edge = y + h;
  for (const info of infos.toReversed()) {
    info.setY(Math.min(info.getY(), edge - info.getHeight()));
    edge = info.getY();
  }
}

/** The lower half of the rim stands lower, since the pie has a height there. */
export function _adjustForDepth(angle: number, depth: number): number {
  return angle > 180 && angle < 360 ? -depth * Math.sin(LumoMath.degreesToRads(angle)) : 0;
}

function getRimPoint(info: LumoChartPieLabelInfo): Point {
  const { _centerX, _centerY, _radiusX, _radiusY, _depth } = info.getSlice();
  const shift = _adjustForDepth(info.getAngle(), _depth);
  return reflectAngleOverYAxis(info.getAngle(), _centerX, _centerY + shift, _radiusX, _radiusY);
}

function getMiddle(info: LumoChartPieLabelInfo): number {
  return info.getY() + info.getHeight() / 2;
}

/** How far the line from the rim to a point is turned away from straight up, in radians. */
export function _getRadFeelerAngle(info: LumoChartPieLabelInfo, x: number, y: number): number {
  const rim = getRimPoint(info);
  return Math.atan2(Math.abs(x - rim.x), rim.y - y);
}

function renderLabel(pie: PieFrame, info: LumoChartPieLabelInfo, isLeft: boolean): void {
  const slice = info.getSlice();
  const label = info.getSliceLabel();
  if (isLeft) label.alignRight();
  else label.alignLeft();
  label.alignTop();
  label.setX(info.getX());
  label.setY(info.getY());
  label.setMouseEnabled(false);
  pie.addChild(label);
  slice._sliceLabel = label;

  const direction = isLeft ? -1 : 1;
  const end = new Point(info.getX() - direction * FEELER_GAP, getMiddle(info));
  slice._hasFeeler = true;
  slice._outsideFeelerStart = getRimPoint(info);
  slice._outsideFeelerMid = new Point(end.x - direction * FEELER_LENGTH, end.y);
  slice._outsideFeelerEnd = end;
  _renderOutsideFeeler(pie, slice);
}

export function _renderOutsideFeeler(pie: PieFrame, slice: PieSliceShape): void {
  const { _outsideFeelerStart: start, _outsideFeelerMid: middle, _outsideFeelerEnd: end } = slice;
  if (!slice._hasFeeler || !start || !middle || !end) return;
  slice._feelerRad = _feelerFromPts(pie, start, middle);
  slice._feelerHoriz = _feelerFromPts(pie, middle, end);
}

export function _feelerFromPts(pie: PieFrame, from: Point, to: Point): Line {
  const line = new Line(pie.getCtx(), from.x, from.y, to.x, to.y);
  line.setStroke(new Stroke(pie.chart.getOptions().styleDefaults.pieFeelerColor));
  line.setMouseEnabled(false);
  pie.addChild(line);
  return line;
}
