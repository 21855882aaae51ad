/** Measures and draws an axis, by the same rules, so that what is drawn has the room that was asked for. */
import { Dimension, hasMembers, Rect, Rectangle, TextUtils } from 'zqs/zqlumo-toolkit';
import type { LumoAxis } from './axis';
import { isHorizontal } from './axis-ends';
import { LumoAxisInfo } from './axis-kinds';
import { associateLabel, drawLabelRows, getLabelRows, getRowsThickness } from './axis-rows';
import { drawTitle, getTitleThickness } from './axis-title';
import { drawSeparators } from './group-separators';

export { _createText, _MAX_TITLE_LINE_WRAP, getTitleHeight, isWrapEnabled } from './axis-title';

/** How far beyond an axis things can be dropped onto it, in pixels. */
const DROP_ALONG = 10;
const DROP_ACROSS = 4;

export function render(axis: LumoAxis, space: Rectangle): void {
  const options = axis.getOptions();
  findPlaces(axis, space);
  if (options.rendered === 'off') return;
  axis.__setBounds(space.clone());
  drawBackground(axis, space);
  const labelSpace = space.clone();
  drawTitle(axis, labelSpace);
  if (options.tickLabel.rendered !== 'on') return;
  if (options.position === 'tangential') drawTangentialLabels(axis, space);
  else if (options.position === 'radial') drawRadialLabels(axis, space);
  else drawSeparators(axis, labelSpace, drawLabelRows(axis, labelSpace));
}

/** Works out which value stands where, without drawing anything. */
export function findPlaces(axis: LumoAxis, space: Rectangle): LumoAxisInfo {
  const info = LumoAxisInfo.newInstance(axis.getCtx(), axis.getOptions(), space);
  axis.__setInfo(info);
  return info;
}

/** @param isRendered whether the axis counts as drawn in any case */
export function getPreferredSize(
  axis: LumoAxis,
  maxWidth: number,
  maxHeight: number,
  isRendered: boolean,
): Dimension {
  const options = axis.getOptions();
  const info = findPlaces(axis, new Rectangle(0, 0, maxWidth, maxHeight));
  const isAcross = isHorizontal(options);
  const [length, room] = isAcross ? [maxWidth, maxHeight] : [maxHeight, maxWidth];
  let thickness = 0;
  if (options.rendered !== 'off' || isRendered) {
    const { rendered, position } = options.tickLabel;
    if (rendered === 'on' && position !== 'inside') thickness += getRowsThickness(getLabelRows(info));
    thickness += getTitleThickness(axis, length, room - thickness);
  }
  thickness = Math.min(Math.ceil(thickness), room);
  return isAcross ? new Dimension(length, thickness) : new Dimension(thickness, length);
}

/** Takes what is dropped onto the axis. It lies below the labels, which may be dragged away. */
function drawBackground(axis: LumoAxis, { x, y, w, h }: Rectangle): void {
  const { drag, drop } = axis.getOptions().dnd ?? {};
  const isTarget = [drop?.xAxis, drop?.yAxis, drop?.y2Axis].some(hasMembers);
  const isDraggable = hasMembers(drag?.groups) && axis.getInfo()!.isGroupAxis();
  if (!isTarget && !isDraggable) return;
  const [dx, dy] = isHorizontal(axis.getOptions()) ? [DROP_ALONG, DROP_ACROSS] : [DROP_ACROSS, DROP_ALONG];
  const background = new Rect(axis.getCtx(), x - dx, y - dy, w + 2 * dx, h + 2 * dy);
  background.setInvisibleFill();
  if (isDraggable) background.setClassName('zq-draggable');
  axis.getCache().putToCache('background', background);
  axis.addChild(background);
}

/** The labels around a polar chart stand by its centre. */
function drawTangentialLabels(axis: LumoAxis, { x, y, w, h }: Rectangle): void {
  const info = axis.getInfo()!;
  const labels = info.getLabels(axis.getCtx()) ?? [];
  labels.forEach((label, i) => {
    if (!label) return;
    const [maxWidth, maxHeight] = [w / 2 - Math.abs(label.getX()), h / 2 - Math.abs(label.getY())];
    if (!TextUtils.fitText(label, maxWidth, maxHeight, axis)) return;
    associateLabel(axis, label, info.getLabelIdx(label) ?? i, 0);
    label.setTranslate(x + w / 2, y + h / 2);
  });
}

/** From the centre upwards, beside the line and below the rings, where the label of the first category isn't. */
function drawRadialLabels(axis: LumoAxis, { x, y, w, h }: Rectangle): void {
  const info = axis.getInfo()!;
  const gap = info.getTickLabelHeight() / 4;
  const labels = info.getLabels(axis.getCtx()) ?? [];
  labels.forEach((label, i) => {
    if (!label) return;
    label.setHorizAlignment('right');
    label.setVertAlignment('top');
    label.setTranslate(x + w / 2 - gap, y + h / 2);
    axis.addChild(label);
    associateLabel(axis, label, i, 0);
  });
}
