import { Point, Rectangle } from 'zqs/zqlumo-toolkit';

/** A place as layouts of the application give it. */
export interface PlainPoint {
  x: number;
  y: number;
}

function toNumber(value?: number | null): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0;
}

/** A place in a layout. What is no finite number counts as 0, since it would spoil the bounds of all. */
export class LumoDiagramPoint implements PlainPoint {
  readonly x: number;
  readonly y: number;

  constructor(x?: number | null, y?: number | null) {
    this.x = toNumber(x);
    this.y = toNumber(y);
  }
}

/** A box in a layout: its top left corner and its size. */
export class LumoDiagramRectangle {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;

  constructor(x?: number | null, y?: number | null, w?: number | null, h?: number | null) {
    this.x = toNumber(x);
    this.y = toNumber(y);
    this.w = toNumber(w);
    this.h = toNumber(h);
  }
}

/** What lies between the edges of a container and its children, in pixels. */
export interface Padding {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

/** Between the boxes of the drawing toolkit and those of layouts. Nothing stays nothing. */
export const LumoDiagramLayoutUtils = {
  convertRectToDiagramRect: (box?: Rectangle | null) =>
    box ? new LumoDiagramRectangle(box.x, box.y, box.w, box.h) : null,
  convertPointToDiagramPoint: (point?: PlainPoint | null) =>
    point ? new LumoDiagramPoint(point.x, point.y) : null,
  convertDiagramRectToRect: (box?: LumoDiagramRectangle | null) =>
    box ? new Rectangle(box.x, box.y, box.w, box.h) : null,
  convertDiagramPointToPoint: (point?: PlainPoint | null) => (point ? new Point(point.x, point.y) : null),
};

/** The box around both, where a line or a point counts although it has no area. */
export function uniteBoxes(box: Rectangle | null, other: Rectangle | null): Rectangle | null {
  if (!box || !other) return box ?? other;
  const [x, y] = [Math.min(box.x, other.x), Math.min(box.y, other.y)];
  const [right, bottom] = [
    Math.max(box.x + box.w, other.x + other.w),
    Math.max(box.y + box.h, other.y + other.h),
  ];
  return new Rectangle(x, y, right - x, bottom - y);
}

export function moveBox({ x, y, w, h }: Rectangle, by: PlainPoint): Rectangle {
  return new Rectangle(x + by.x, y + by.y, w, h);
}
