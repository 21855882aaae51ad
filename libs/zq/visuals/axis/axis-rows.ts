import { MultilineText, type Rectangle, TextUtils } from 'zqs/zqlumo-toolkit';
import type { LumoAxis } from './axis';
import { isHorizontal } from './axis-ends';
import { LumoAxisEventManager } from './axis-events';
import type { AxisLabel, LumoAxisInfo } from './axis-info';
import { LumoAxisObjPeer } from './axis-peer';

/** From one row of labels to the next, and from one column, in heights of a label. */
const ROW_GAP = 0.25;
const COLUMN_GAP = 0.7;
/** From a line of the plot area to a label inside it, in pixels. */
const INSIDE_GAP = 3;

/** The labels of one level. Beside the plot area, a row is a column. */
export interface LabelRow {
  level: number;
  labels: (AxisLabel | null)[];
  /** Where the row begins and what it takes, measured away from the plot area. */
  offset: number;
  thickness: number;
}

/** The rows from the plot area outwards. */
export function getLabelRows(info: LumoAxisInfo): LabelRow[] {
  const stage = info.getCtx().getStage();
  const isAcross = isHorizontal(info.Options);
  const gap = (isAcross ? ROW_GAP : COLUMN_GAP) * info.getTickLabelHeight();
  let offset = 0;
  return info.getLevels().flatMap((level) => {
    const labels = info.getLabels(info.getCtx(), level);
    if (!labels) return [];
    const sizes = labels.map((label) => label?.getDimensions(stage)[isAcross ? 'h' : 'w'] ?? 0);
    const row = { level, labels, offset, thickness: Math.max(0, ...sizes) };
    if (row.thickness > 0) offset += row.thickness + gap;
    return row;
  });
}

/** What all rows take away from the plot area. */
export function getRowsThickness(rows: readonly LabelRow[]): number {
  return Math.max(0, ...rows.map(({ offset, thickness }) => offset + thickness));
}

/** @param space for the labels, which is as long as the axis */
export function drawLabelRows(axis: LumoAxis, space: Rectangle): LabelRow[] {
  const info = axis.getInfo()!;
  const rows = getLabelRows(info);
  for (const row of rows) {
    row.labels.forEach((label, i) => {
      // Where a turned label stands depends on how much of it there is.
      if (!label || !fitLabel(axis, label, row, space)) return;
      placeAcross(label, info, row, space);
      associateLabel(axis, label, info.getLabelIdx(label) ?? i, row.level);
    });
  }
  return rows;
}

function fitLabel(
  axis: LumoAxis,
  label: AxisLabel,
  { level, offset }: LabelRow,
  { w, h }: Rectangle,
): boolean {
  const options = axis.getOptions();
  const { leftBuffer = 0, rightBuffer = 0, tickLabel } = options;
  const isAcross = isHorizontal(options);
  // Sizes that were measured before may differ by a fraction.
  const room = (isAcross ? h : w) - offset + 1;
  const thickness = tickLabel.position === 'inside' ? Number.POSITIVE_INFINITY : room;
  // Lines that were broken for the width of a category stay so.
  const ownWidth =
    label instanceof MultilineText ? label.getDimensions().w + 1 : w + leftBuffer + rightBuffer;
  const length = isAcross ? ownWidth : Number.POSITIVE_INFINITY;
  const isTurned = axis.getInfo()!.isLabelRotated(level);
  return isAcross === isTurned
    ? TextUtils.fitText(label, thickness, length, axis)
    : TextUtils.fitText(label, length, thickness, axis);
}

/** Puts a label, which knows its place along the axis, to its distance from the plot area. */
function placeAcross(
  label: AxisLabel,
  info: LumoAxisInfo,
  { level, offset }: LabelRow,
  { x, y, w, h }: Rectangle,
): void {
  const { position, tickLabel } = info.Options;
  const isInside = tickLabel.position === 'inside';
  if (info.isLabelRotated(level)) {
    const half = label.getDimensions(info.getCtx().getStage()).h / 2;
    label.setTranslateY(position === 'top' ? y + h - offset - half : y + offset + half);
  } else if (position === 'top' || position === 'bottom') {
    const isBelow = (position === 'bottom') !== isInside;
    label.setVertAlignment(isBelow ? 'top' : 'bottom');
    const edge = position === 'bottom' ? y : y + h;
    label.setY(edge + (isBelow ? 1 : -1) * (isInside ? INSIDE_GAP : offset));
  } else {
    const isRight = (position === 'right') !== isInside;
    label.setHorizAlignment(isRight ? 'left' : 'right');
    const edge = position === 'right' ? x : x + w;
    label.setX(edge + (isRight ? 1 : -1) * (isInside ? INSIDE_GAP : offset));
    if (isInside) label.setVertAlignment('bottom');
  }
}

/** Lets people hear of a label, and ask for what lies behind it. */
export function associateLabel(axis: LumoAxis, label: AxisLabel, index: number, level: number): void {
  const info = axis.getInfo()!;
  const peer = new LumoAxisObjPeer(
    axis,
    label,
    info.getGroup(index, level),
    info.isDrillable(index, level),
    label.getUntruncatedTextString(),
    info.getDatatip(index, level),
    LumoAxisEventManager.getUIParams('tickLabel', label.getTextString(), index, level),
  );
  axis.getEventManager()?.associate(label, peer);
}
