import { Matrix, Point, type Rectangle } from 'zqs/zqlumo-toolkit';
import { containsAngle, FULL_CIRCLE, type Wedge } from './sunburst-layout';
import type { SunburstLabelAlignment } from './sunburst-options';

/** Pixels beside a label, both sides together. */
export const TEXT_BUFFER_HORIZ = 6;

/** All of a text, in pixels. */
type TextSize = Pick<Rectangle, 'w' | 'h'>;

/** Where a label stands, and how wide it may be there. */
export interface LabelPlace {
  room: number;
  matrix: Matrix;
}

function getPoint(radius: number, angle: number): Point {
  return new Point(radius * Math.cos(angle), radius * Math.sin(angle));
}

/** The radius from which on a line of text fits between the sides. */
function getLeastRadius({ angleExtent }: Wedge, height: number): number {
  return height / (2 * Math.sin(Math.min(angleExtent, Math.PI) / 2));
}

/** Finds the place for a label along the radius, which is never upside down. */
export function placeAlongRadius(
  wedge: Wedge,
  { w: width, h: height }: TextSize,
  alignment: SunburstLabelAlignment,
): LabelPlace | null {
  const buffer = TEXT_BUFFER_HORIZ / 2;
  const inner = Math.max(wedge.innerRadius, getLeastRadius(wedge, height)) + buffer;
  const outer = wedge.outerRadius - buffer;
  const room = outer - inner;
  if (room <= 0) return null;
  const half = Math.min(width, room) / 2;
  const radii = { inner: inner + half, center: (inner + outer) / 2, outer: outer - half };
  const middle = wedge.startAngle + wedge.angleExtent / 2;
  const { x, y } = getPoint(radii[alignment] ?? radii.center, middle);
  const turn = Math.cos(middle) < 0 ? middle + Math.PI : middle;
  return { room, matrix: new Matrix().rotate(turn).translate(x, y) };
}

/** Whether a box around a point lies inside a wedge, as far as its corners and the middles of its sides tell. */
function holdsBox(wedge: Wedge, center: Point, width: number, height: number): boolean {
  const [w, h] = [width / 2, height / 2];
  return [-1, 0, 1].every((column) =>
    [-1, 1].every((row) => {
      const [x, y] = [center.x + column * w, center.y + row * h];
      const radius = Math.hypot(x, y);
      const isBetween = radius >= wedge.innerRadius && radius <= wedge.outerRadius;
      return isBetween && (wedge.angleExtent >= FULL_CIRCLE || containsAngle(wedge, Math.atan2(y, x)));
    }),
  );
}

/** Finds the place for a label that is written as all other texts. */
export function placeHorizontally(wedge: Wedge, { w: width, h: height }: TextSize): LabelPlace | null {
  const { innerRadius, outerRadius, startAngle, angleExtent } = wedge;
  const isFull = angleExtent >= FULL_CIRCLE;
  // Around a circle, the top is where people look first.
  const angle = isFull ? -Math.PI / 2 : startAngle + angleExtent / 2;
  const center = getPoint(isFull && innerRadius === 0 ? 0 : (innerRadius + outerRadius) / 2, angle);
  const fits = (room: number) => holdsBox(wedge, center, room + TEXT_BUFFER_HORIZ, height);
  const matrix = new Matrix().translate(center.x, center.y);
  if (fits(width)) return { room: width, matrix };
  let [room, tooWide] = [0, width];
  while (tooWide - room > 1) {
    const between = (room + tooWide) / 2;
    if (fits(between)) room = between;
    else tooWide = between;
  }
  return room > 0 ? { room, matrix } : null;
}
