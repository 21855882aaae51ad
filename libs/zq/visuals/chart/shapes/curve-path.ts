import { PathUtils } from 'zqs/zqlumo-toolkit';

/** x0, y0, x1, y1 and so on. A pair of nulls stands where a curve gives way to a straight join. */
export type PointList = (number | null)[];

function splitAtJoins(points: PointList): number[][] {
  const pieces: number[][] = [[]];
  for (let i = 0; i + 1 < points.length; i += 2) {
    const [x, y] = [points[i], points[i + 1]];
    if (x === null) pieces.push([]);
    else pieces[pieces.length - 1].push(x, y as number);
  }
  return pieces;
}

/**
 * The path data of a curve through points.
 * @param connectWithLine goes on with the path that is being drawn instead of starting a new one
 */
export function _getCurvedPathCommands(
  points: PointList,
  connectWithLine: boolean,
  splineType: string,
): string {
  let pieces = splitAtJoins(points);
  let type = splineType;
  if (type === PathUtils.SPLINE_TYPE_CARDINAL_CLOSED && pieces.length > 1) {
    // The way round the end of the list is a curve like any other, and the joins lie elsewhere.
    const last = pieces[pieces.length - 1];
    pieces = [[...last, ...pieces[0]], ...pieces.slice(1, -1)];
    type = PathUtils.SPLINE_TYPE_CARDINAL;
  }
  return pieces
    .map((piece, i) => PathUtils.curveThroughPoints(piece, i > 0 || connectWithLine, type))
    .join('');
}
