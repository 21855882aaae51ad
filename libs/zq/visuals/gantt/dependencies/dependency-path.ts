import { clamp } from 'zqs/zqcore-base';
import { PathUtils } from 'zqs/zqlumo-toolkit';

/** Where a line meets a task. */
export interface LineEnd {
  x: number;
  y: number;
  /** Which way leads off the task there: 1 to the right, -1 to the left. */
  side: number;
}

/** How far a line goes straight on from a task, and the radius of its corners. */
const STUB = 10;
const RADIUS = 4;

type Place = readonly [x: number, y: number];

/** Lines between the points, with rounded corners. */
function drawCorners(points: readonly Place[]): string {
  const [[startX, startY]] = points;
  let path = PathUtils.moveTo(startX, startY);
  for (const [i, [x, y]] of points.entries()) {
    if (i === 0) continue;
    const next = points[i + 1];
    if (!next) {
      path += PathUtils.lineTo(x, y);
      continue;
    }
    const [dx, dy] = [points[i - 1][0] - x, points[i - 1][1] - y];
    const [nextDx, nextDy] = [next[0] - x, next[1] - y];
    const room = Math.min(Math.abs(dx + dy), Math.abs(nextDx + nextDy)) / 2;
    const radius = Math.min(RADIUS, room);
    path += PathUtils.lineTo(x + clamp(dx, -radius, radius), y + clamp(dy, -radius, radius));
    path += `Q${x} ${y} ${x + clamp(nextDx, -radius, radius)} ${y + clamp(nextDy, -radius, radius)}`;
  }
  return path;
}

/**
 * A line of level and upright parts, which leaves its first task and reaches its second from outside.
 * @param turnY between the two rows, where a line can go back that has no room between the tasks
 */
export function getRectilinearPath(start: LineEnd, end: LineEnd, turnY: number): string {
  const [from, to]: Place[] = [
    [start.x, start.y],
    [end.x, end.y],
  ];
  const [outX, inX] = [start.x + start.side * STUB, end.x + end.side * STUB];
  if (start.side === end.side) {
    const x = start.side > 0 ? Math.max(outX, inX) : Math.min(outX, inX);
    return drawCorners([from, [x, start.y], [x, end.y], to]);
  }
  const hasRoom = (inX - outX) * start.side >= 0;
  if (hasRoom && start.y === end.y) return drawCorners([from, to]);
  if (hasRoom) return drawCorners([from, [inX, start.y], [inX, end.y], to]);
  return drawCorners([from, [outX, start.y], [outX, turnY], [inX, turnY], [inX, end.y], to]);
}

export function getStraightPath(start: Pick<LineEnd, 'x' | 'y'>, end: Pick<LineEnd, 'x' | 'y'>): string {
  return PathUtils.moveTo(start.x, start.y) + PathUtils.lineTo(end.x, end.y);
}
