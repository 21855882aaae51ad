import { PathUtils } from 'zqs/zqlumo-toolkit';
import type { LineType } from '../model/options';
import { LumoChartCoord } from './coord';
import { _getCurvedPathCommands, type PointList } from './curve-path';
import { getPointArrays, type LineFrame } from './line-points';

export interface AreaEdge {
  coords: readonly LumoChartCoord[];
  type: LineType;
}

export interface AreaFrame extends LineFrame {
  splineType: string;
  isPolar: boolean;
}

/** Segments leave no gaps in an area. */
function toUnbroken(type: LineType): LineType {
  if (type === 'segmented') return 'stepped';
  return type === 'centeredSegmented' ? 'centeredStepped' : type;
}

function reversePoints(points: PointList): PointList {
  const reversed: PointList = [];
  for (let i = points.length - 2; i >= 0; i -= 2) reversed.push(points[i], points[i + 1]);
  return reversed;
}

function writeEdge({ coords, type }: AreaEdge, frame: AreaFrame, isReversed: boolean): string {
  const points = getPointArrays(coords, toUnbroken(type), frame).flat();
  const ordered = isReversed ? reversePoints(points) : points;
  if (type === 'curved') return _getCurvedPathCommands(ordered, isReversed, frame.splineType);
  return PathUtils.polyline(ordered as number[], isReversed);
}

/** The baseline below a part of an area. Only its ends matter, except around a centre. */
function makeBaseline(coords: readonly LumoChartCoord[], type: LineType, frame: AreaFrame): AreaEdge {
  const { baseline, isPolar } = frame;
  const ends = coords.length > 1 && !isPolar ? [coords[0], coords[coords.length - 1]] : coords;
  const flat = ends.map(({ x, groupIndex }) => new LumoChartCoord(x, baseline, baseline, groupIndex));
  if (isPolar) return { coords: flat, type: 'stepped' };
  return { coords: flat, type: type === 'curved' ? 'straight' : type };
}

/** The beginnings and ends of the parts without missing values. */
function findRuns(coords: readonly LumoChartCoord[]): [start: number, end: number][] {
  const runs: [number, number][] = [];
  let start = 0;
  for (let i = 0; i <= coords.length; i++) {
    if (i < coords.length && coords[i].x !== null) continue;
    if (i > start) runs.push([start, i]);
    start = i + 1;
  }
  return runs;
}

/**
 * The outline of an area.
 * @param base has a coordinate for each of the upper edge; without it the area stands on the baseline
 */
export function getAreaPath(top: AreaEdge, base: AreaEdge | null, frame: AreaFrame): string {
  return findRuns(top.coords)
    .map(([start, end]) => {
      const coords = top.coords.slice(start, end);
      const upper = writeEdge({ coords, type: top.type }, frame, false);
      const lowerEdge = base
        ? { coords: base.coords.slice(start, end), type: base.type }
        : makeBaseline(coords, top.type, frame);
      // A ring has its lower edge as a hole.
      if (frame.isRing) return `${upper}Z${writeEdge(lowerEdge, frame, false)}Z`;
      return `${upper}${writeEdge(lowerEdge, frame, true)}Z`;
    })
    .join('');
}
