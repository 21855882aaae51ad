import type { Point } from 'zqs/zqlumo-toolkit';
import type { LumoMapDataLayer } from '../layers/data-layer';

/** How high a curve is for its length. */
const HEIGHT = 0.15;
/** In pixels, by which further links between the same places keep apart. */
const SPACING = 14;
/** In pixels, of a link that ends where it begins. */
const LOOP_RADIUS = 14;

/**
 * The path data of a link, curved to the left of its way.
 * @param start in coordinates of the map, as `end`; they tell which links join the same places
 * @param from in pixels, as `to`
 */
export function calcCurve(
  { _linkMap: counts }: Pick<LumoMapDataLayer, '_linkMap'>,
  start: Point,
  end: Point,
  from: Point,
  to: Point,
): string {
  const key = `${start.x},${start.y},${end.x},${end.y}`;
  const count = counts.get(key) ?? 0;
  counts.set(key, count + 1);
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const length = Math.hypot(dx, dy);
  if (length === 0) {
    const radius = LOOP_RADIUS + (count * SPACING) / 2;
    return `M${from.x},${from.y}a${radius},${radius} 0 1 1 0.1,0`;
  }
  const height = length * HEIGHT + count * SPACING;
  // The control lies twice as far from the straight line as the curve does.
  const [x, y] = [from.x + dx / 2 + (2 * height * dy) / length, from.y + dy / 2 - (2 * height * dx) / length];
  return `M${from.x},${from.y}Q${x},${y} ${to.x},${to.y}`;
}
