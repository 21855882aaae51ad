import { Matrix, Point, Rectangle } from 'zqs/zqlumo-toolkit';
import type { PlainPoint } from '../layout/geometry';

/** Where a label stands, in the coordinates around its node or link. */
export interface LabelPlace {
  position?: PlainPoint | null;
  /** Radians, clockwise. */
  rotationAngle?: number | null;
  /** What the label turns about, in its own coordinates. Default: its origin. */
  rotationPoint?: PlainPoint | null;
  /** Which part of the label stands at the position: "left", "center" or "right". */
  halign?: string | null;
  /** The same up and down: "top", "middle", "bottom" or "baseline". */
  valign?: string | null;
}

const PARTS_LEFT: Record<string, number> = { left: 0, center: 0.5, right: 1 };
const PARTS_ABOVE: Record<string, number> = { top: 0, middle: 0.5, bottom: 1, baseline: 0.8 };

/** Turns a label about a point of its own, and then brings it to its place. */
export function CalcLabelMatrix({ position, rotationAngle, rotationPoint }: LabelPlace): Matrix {
  const { x, y } = rotationPoint ?? { x: 0, y: 0 };
  const turned =
    rotationAngle == null
      ? new Matrix()
      : new Matrix().translate(-x, -y).rotate(rotationAngle).translate(x, y);
  return position ? turned.translate(position.x, position.y) : turned;
}

/** The box of a label that is aligned as its place says. */
function align({ x, y, w, h }: Rectangle, { halign, valign }: LabelPlace): Rectangle {
  const left = halign && halign in PARTS_LEFT ? -PARTS_LEFT[halign] * w : x;
  const top = valign && valign in PARTS_ABOVE ? -PARTS_ABOVE[valign] * h : y;
  return new Rectangle(left, top, w, h);
}

/** The box around a label at its place. */
export function getLabelBox(place: LabelPlace, bounds: Rectangle): Rectangle {
  const matrix = CalcLabelMatrix(place);
  const { x, y, w, h } = align(bounds, place);
  const corners = [new Point(x, y), new Point(x + w, y), new Point(x, y + h), new Point(x + w, y + h)].map(
    (corner) => matrix.transformPoint(corner),
  );
  const [xs, ys] = [corners.map((corner) => corner.x), corners.map((corner) => corner.y)];
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  return new Rectangle(left, top, Math.max(...xs) - left, Math.max(...ys) - top);
}
