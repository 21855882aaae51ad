import { Rectangle } from './rectangle';

/** Helpers for flat lists of points: x0, y0, x1, y1 and so on. */
export const PolygonUtils = {
  /** The box around the points; one without area for none. */
  getDimensions(points?: readonly number[] | null): Rectangle {
    if (!points || points.length < 2) return new Rectangle();
    let [minX, minY] = points;
    let [maxX, maxY] = points;
    for (let i = 2; i + 1 < points.length; i += 2) {
      minX = Math.min(minX, points[i]);
      maxX = Math.max(maxX, points[i]);
      minY = Math.min(minY, points[i + 1]);
      maxY = Math.max(maxY, points[i + 1]);
    }
    return new Rectangle(minX, minY, maxX - minX, maxY - minY);
  },

  /** @param startAngle radians from straight up to the first corner, clockwise on the screen */
  getRegularPolygonPoints(cx: number, cy: number, sides: number, radius: number, startAngle = 0): number[] {
    return Array.from({ length: sides }, (_, i) => {
      const angle = startAngle + (i * 2 * Math.PI) / sides;
      return [cx + radius * Math.sin(angle), cy - radius * Math.cos(angle)];
    }).flat();
  },
};
