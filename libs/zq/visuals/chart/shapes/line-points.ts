import type { LineType } from '../model/options';
import type { LumoChartCoord } from './coord';
import type { PointList } from './curve-path';

/** A point along the axes that a line goes through. */
export interface PointCoord {
  x: number;
  y: number;
  /** Whether the line jumps here from another point at the same x. */
  isY2: boolean;
}

/** What the points of a line depend on besides its coordinates. */
export interface LineFrame {
  baseline: number;
  /** Whether the last group is followed by the first one. */
  isRing: boolean;
  /** Along the axis: pixels, below 0 where groups follow each other to the left, or the angle of a group on polar charts. */
  groupWidth: number;
  /** Whether what is level on the axes is part of a circle. */
  isRound: boolean;
  /** Adds a point along the axes to a list of points in the plot area. */
  pushCoord: (points: PointList, x: number, y: number) => void;
}

/** A stretch along the x axis on which a stepped line stays level. */
interface Level {
  start: number;
  end: number;
  y: number;
}

/** The angle between two points of an arc, in radians. */
const ARC_STEP = 0.05;

/** Whether a line of the type stays level for a while at each value. */
export function isLevelType(type: LineType): boolean {
  return type !== 'straight' && type !== 'curved';
}

/** The points of a line, with null wherever it is broken. */
export function _convertToPointCoords(coords: readonly LumoChartCoord[]): (PointCoord | null)[] {
  const points: (PointCoord | null)[] = [];
  for (const { x, y1, y2, filtered } of coords) {
    if (filtered) continue;
    if (x === null || y1 === null || y2 === null) {
      points.push(null);
      continue;
    }
    points.push({ x, y: y1, isY2: false });
    if (y2 !== y1) points.push({ x, y: y2, isY2: true });
  }
  return points;
}

/** The points of a line in the plot area, in one list for each piece that is drawn by itself. */
export function getPointArrays(
  coords: readonly LumoChartCoord[],
  type: LineType,
  frame: LineFrame,
): PointList[] {
  switch (type) {
    case 'stepped':
    case 'centeredStepped':
      return getRuns(coords).map((run) => {
        const points: PointList = [];
        for (const level of getLevels(run, type, frame)) pushLevel(points, level, frame);
        return points;
      });
    case 'segmented':
    case 'centeredSegmented':
      return getRuns(coords).flatMap((run) =>
        getLevels(run, type, frame).map((level) => {
          const points: PointList = [];
          pushLevel(points, level, frame);
          return points;
        }),
      );
    default:
      return getStraightArrays(coords, type === 'curved', frame);
  }
}

function getStraightArrays(
  coords: readonly LumoChartCoord[],
  isCurved: boolean,
  { pushCoord }: LineFrame,
): PointList[] {
  const arrays: PointList[] = [[]];
  for (const point of _convertToPointCoords(coords)) {
    const points = arrays[arrays.length - 1];
    if (!point) {
      if (points.length > 0) arrays.push([]);
      continue;
    }
    // A jump stays a straight line.
    if (isCurved && point.isY2) points.push(null, null);
    pushCoord(points, point.x, point.y);
  }
  return arrays;
}

/** The unbroken parts of a line, without filtered points. */
function getRuns(coords: readonly LumoChartCoord[]): LumoChartCoord[][] {
  const runs: LumoChartCoord[][] = [[]];
  for (const coord of coords) {
    if (coord.filtered) continue;
    if (coord.x === null) runs.push([]);
    else runs[runs.length - 1].push(coord);
  }
  return runs.filter((run) => run.length > 0);
}

function getLevels(run: readonly LumoChartCoord[], type: LineType, frame: LineFrame): Level[] {
  const isCentered = type === 'centeredStepped' || type === 'centeredSegmented';
  return isCentered ? getCenteredLevels(run, frame) : getFollowingLevels(run, frame);
}

/** Each value holds until the next group, and the last one for as long as the others do. */
function getFollowingLevels(run: readonly LumoChartCoord[], frame: LineFrame): Level[] {
  const { baseline, isRing, groupWidth } = frame;
  return run.map((coord, i) => {
    const start = coord.x as number;
    const end = run[i + 1]?.x ?? (isRing ? (run[0].x as number) + 2 * Math.PI : start + groupWidth);
    return { start, end, y: coord.getValueCoord(baseline) };
  });
}

/** Each value holds from halfway to the group before until halfway to the next one. */
function getCenteredLevels(run: readonly LumoChartCoord[], { baseline, groupWidth }: LineFrame): Level[] {
  const getMiddle = (i: number) => {
    const [before, after] = [run[i]?.x, run[i + 1]?.x];
    if (before == null) return (after as number) - groupWidth / 2;
    return after == null ? before + groupWidth / 2 : (before + after) / 2;
  };
  return run.map((coord, i) => ({
    start: getMiddle(i - 1),
    end: getMiddle(i),
    y: coord.getValueCoord(baseline),
  }));
}

function pushLevel(points: PointList, { start, end, y }: Level, { isRound, pushCoord }: LineFrame): void {
  const angle = isRound && y > 0 ? Math.min(Math.abs(end - start), 2 * Math.PI) : 0;
  const steps = Math.max(1, Math.ceil(angle / ARC_STEP));
  for (let i = 0; i <= steps; i++) pushCoord(points, start + ((end - start) * i) / steps, y);
}
