/**
 * Smooth curves through points, as cubic segments. What they write starts with the first point's coordinates, so
 * that the caller decides whether to move or to draw a line there.
 */

export type CurvePoint = readonly [x: number, y: number];

/** Controls and ends of curves are whole pixels: nobody sees the difference, and the text is much shorter. */
function writeRounded(letter: string, ...numbers: number[]): string {
  return letter + numbers.map(Math.round).join(',');
}

function rotate([x, y]: CurvePoint): CurvePoint {
  return [y, x];
}

function _rotatePoints(points: readonly CurvePoint[]): CurvePoint[] {
  return points.map(rotate);
}

function lineLinear(points: readonly CurvePoint[]): string {
  return points.join('L');
}

/** @param tangents one a point, or one for each but the first and last, whose segments are then simpler curves */
function lineHermite(points: readonly CurvePoint[], tangents: readonly CurvePoint[]): string {
  const hasOpenEnds = points.length === tangents.length + 2;
  if (tangents.length === 0 || (points.length !== tangents.length && !hasOpenEnds)) return lineLinear(points);

  let next = 1;
  let [x, y] = points[0];
  let [dx, dy] = tangents[0];
  let path = '';
  if (hasOpenEnds) {
    [x, y] = points[next++];
    path += writeRounded('Q', x - (dx * 2) / 3, y - (dy * 2) / 3, x, y);
  }
  for (let i = 1; i < tangents.length; i++) {
    const [controlX, controlY] = [x + dx, y + dy];
    [x, y] = points[next++];
    [dx, dy] = tangents[i];
    // After the first segment, each starts as the one before it ended.
    path +=
      i === 1
        ? writeRounded('C', controlX, controlY, x - dx, y - dy, x, y)
        : writeRounded('S', x - dx, y - dy, x, y);
  }
  if (hasOpenEnds) {
    const [endX, endY] = points[next];
    path += writeRounded('Q', x + (dx * 2) / 3, y + (dy * 2) / 3, endX, endY);
  }
  return path;
}

function writeCurve(points: readonly CurvePoint[], tangents: readonly CurvePoint[]): string {
  return points[0].join() + lineHermite(points, tangents);
}

/** One tangent for each point but the first and last, along the line between its neighbours. */
function lineCardinalTangents(points: readonly CurvePoint[], tension: number): CurvePoint[] {
  const slack = (1 - tension) / 2;
  const tangents: CurvePoint[] = [];
  for (let i = 1; i < points.length - 1; i++) {
    const [before, after] = [points[i - 1], points[i + 1]];
    tangents.push([slack * (after[0] - before[0]), slack * (after[1] - before[1])]);
  }
  return tangents;
}

/** @param tension from 0 for the roundest curve to 1 for straight lines */
function lineCardinal(points: readonly CurvePoint[], tension: number): string {
  if (points.length < 3) return lineLinear(points);
  return writeCurve(points, lineCardinalTangents(points, tension));
}

/** As `lineCardinal`, and back to the first point. */
function lineCardinalClosed(points: readonly CurvePoint[], tension: number): string {
  if (points.length < 3) return lineLinear(points);
  const loop = [...points, points[0]];
  const neighbours = [points[points.length - 1], ...loop, points[1]];
  return writeCurve(loop, lineCardinalTangents(neighbours, tension));
}

function lineSlope([x0, y0]: CurvePoint, [x1, y1]: CurvePoint): number {
  return (y1 - y0) / (x1 - x0);
}

/** One slope a point: the mean of those of the segments that meet there. */
function lineFiniteDifferences(points: readonly CurvePoint[]): number[] {
  const slopes: number[] = [];
  let before = lineSlope(points[0], points[1]);
  slopes.push(before);
  for (let i = 1; i < points.length - 1; i++) {
    const after = lineSlope(points[i], points[i + 1]);
    slopes.push((before + after) / 2);
    before = after;
  }
  slopes.push(before);
  return slopes;
}

/** Tangents by the method of Fritsch and Carlson: the curve never leaves the range between two points. */
function lineMonotoneTangents(points: readonly CurvePoint[], horizontal?: boolean): CurvePoint[] {
  if (horizontal) return lineMonotoneTangents(_rotatePoints(points)).map(rotate);
  const last = points.length - 1;
  const slopes = lineFiniteDifferences(points);
  for (let i = 0; i < last; i++) {
    const slope = lineSlope(points[i], points[i + 1]);
    if (Math.abs(slope) < 1e-6) {
      slopes[i] = slopes[i + 1] = 0;
      continue;
    }
    const [a, b] = [slopes[i] / slope, slopes[i + 1] / slope];
    const square = a * a + b * b;
    if (square > 9) {
      const limit = (3 * slope) / Math.sqrt(square);
      slopes[i] = limit * a;
      slopes[i + 1] = limit * b;
    }
  }
  return slopes.map((slope, i) => {
    const width = points[Math.min(last, i + 1)][0] - points[Math.max(0, i - 1)][0];
    const dx = width / (6 * (1 + slope * slope));
    // Points above each other have no slope.
    return [dx || 0, slope * dx || 0];
  });
}

/** @param horizontal for points that follow one another in y instead of x */
function lineMonotone(points: readonly CurvePoint[], horizontal?: boolean): string {
  if (points.length < 3) return lineLinear(points);
  return writeCurve(points, lineMonotoneTangents(points, horizontal));
}

export const LumoCurvePathUtils = {
  _rotatePoints,
  lineCardinal,
  lineCardinalClosed,
  lineCardinalTangents,
  lineFiniteDifferences,
  lineHermite,
  lineLinear,
  lineMonotone,
  lineMonotoneTangents,
  lineSlope,
};
