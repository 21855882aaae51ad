import { PolygonUtils } from '../geometry/polygons';
import { Rectangle } from '../geometry/rectangle';
import { getDimensionsForced } from '../scene/measuring';
import type { LumoContext } from '../scene/rendering-context';
import { Cache } from '../style/cache';
import { Path } from './path';

/** A figure with a head, arms and legs. */
export const HUMAN_CMDS =
  'M8,0a3.5,3.5,0,1,1,0,7a3.5,3.5,0,1,1,0,-7z' +
  'M4,8h8a4,4,0,0,1,4,4v10a1.5,1.5,0,0,1,-3,0v-9h-.5v25a2,2,0,0,1,-4,0v-14h-1v14a2,2,0,0,1,-4,0v-25h-.5v9' +
  'a1.5,1.5,0,0,1,-3,0v-10a4,4,0,0,1,4,-4z';

/** Every second corner lies nearer to the middle. */
function makeStar(): number[] {
  const [outer, inner] = [0.5, 0.2].map((radius, i) =>
    PolygonUtils.getRegularPolygonPoints(0.5, 0.5, 5, radius, (i * Math.PI) / 5),
  );
  return [0, 2, 4, 6, 8].flatMap((i) => [outer[i], outer[i + 1], inner[i], inner[i + 1]]);
}

/** The corners of markers in a square from 0 to 1. */
export const MARKER_POLYGONS = new Map<string, readonly number[]>([
  ['diamond', [0.5, 0, 1, 0.5, 0.5, 1, 0, 0.5]],
  ['triangleUp', [0.5, 0, 1, 1, 0, 1]],
  ['triangleDown', [0, 0, 1, 0, 0.5, 1]],
  ['plus', [3, 0, 7, 0, 7, 3, 10, 3, 10, 7, 7, 7, 7, 10, 3, 10, 3, 7, 0, 7, 0, 3, 3, 3].map((n) => n / 10)],
  ['star', makeStar()],
]);

const boundsByPath = new Cache<Rectangle>(200);

/** The box around path data. Markers of one form are measured once, since that makes the page lay itself out. */
export function getOutlineBounds(context: LumoContext, commands: string): Rectangle {
  const known = boundsByPath.get(commands);
  if (known) return known;
  const { x, y, w, h } = getDimensionsForced(context, new Path(context, commands));
  // A straight line has a side of 0, which can't be stretched.
  const bounds = new Rectangle(x, y, w || 1, h || 1);
  // A drawing that isn't shown measures nothing.
  if (w > 0 || h > 0) boundsByPath.put(commands, bounds);
  return bounds;
}
