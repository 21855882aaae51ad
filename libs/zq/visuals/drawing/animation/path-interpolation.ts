import { LumoMath } from '../geometry/lumo-math';
import { isArcFlag, type PathCommands } from '../geometry/path-reader';

type Numbers = readonly number[];

const { interpolateNumber } = LumoMath;

function getDistance(x0: number, y0: number, x1: number, y1: number): number {
  if (x0 === x1) return Math.abs(y1 - y0);
  if (y0 === y1) return Math.abs(x1 - x0);
  return Math.sqrt((x1 - x0) ** 2 + (y1 - y0) ** 2);
}

/** @param points x0, y0, x1, y1 and so on */
export function CalcPolylineLength(points: Numbers): number {
  let length = 0;
  for (let i = 2; i + 1 < points.length; i += 2) {
    length += getDistance(points[i - 2], points[i - 1], points[i], points[i + 1]);
  }
  return length;
}

/** How many places of the list a command takes, its letter included. */
const COMMAND_LENGTHS = new Map([
  ['M', 3],
  ['L', 3],
  ['Q', 5],
  ['C', 7],
]);

/** The length of a path of lines and curves, where a curve counts as the straight way to its end. */
export function CalcPathLength(commands: PathCommands): number {
  const points: number[] = [];
  let length = 0;
  for (let i = 0; i < commands.length; ) {
    const places = COMMAND_LENGTHS.get(String(commands[i]));
    if (!places) break;
    if (commands[i] === 'M') length += CalcPolylineLength(points.splice(0));
    i += places;
    points.push(commands[i - 2] as number, commands[i - 1] as number);
  }
  return length + CalcPolylineLength(points);
}

/** The way between two paths of the same commands. Other paths change at once. */
export function interpolatePath(start: PathCommands, end: PathCommands, progress: number): PathCommands {
  if (start.length !== end.length) return end;
  let letter = '';
  let letterPlace = 0;
  const path: PathCommands = [];
  for (let i = 0; i < end.length; i++) {
    const [from, to] = [start[i], end[i]];
    if (typeof to === 'string') {
      if (from !== to) return end;
      letter = to;
      letterPlace = i;
    } else if (typeof from === 'string') {
      return end;
    }
    // Between two flags there is nothing.
    const isNumber = typeof to === 'number' && !isArcFlag(letter, i - letterPlace - 1);
    path.push(isNumber ? interpolateNumber(from as number, to, progress) : to);
  }
  return path;
}

/** A copy with as many numbers as asked for, where the last point stands in for those that are missing. */
function repeatLastPoint(points: Numbers, length: number): number[] {
  const repeated = [...points];
  while (repeated.length < length) repeated.push(repeated[repeated.length - 2]);
  return repeated;
}

export function interpolatePolyline(start: Numbers, end: Numbers, progress: number): number[] {
  const length = Math.max(start.length, end.length);
  const [from, to] = [repeatLastPoint(start, length), repeatLastPoint(end, length)];
  const points = to.map((value, i) => interpolateNumber(from[i], value, progress));
  if (end.length < start.length) {
    const [x, y] = points.slice(-2);
    while (points.length > 2 && points.at(-4) === x && points.at(-3) === y) points.length -= 2;
  }
  return points;
}

/** The part of a polyline that has been drawn. */
export function interpolateGrowingPolyline(points: Numbers, progress: number): Numbers {
  if (progress === 0) return points.slice(0, 2);
  if (progress === 1) return points;
  let left = progress * CalcPolylineLength(points);
  const drawn = points.slice(0, 2);
  for (let i = 2; i + 1 < points.length; i += 2) {
    const [x0, y0, x1, y1] = points.slice(i - 2, i + 2);
    const length = getDistance(x0, y0, x1, y1);
    if (length > left) {
      const ratio = left / length;
      drawn.push(interpolateNumber(x0, x1, ratio), interpolateNumber(y0, y1, ratio));
      break;
    }
    drawn.push(x1, y1);
    left -= length;
  }
  return drawn;
}
