/*
 * Calculates the value between a start and an end for each kind of value that can be animated. A
 * caller names the kind, and a table leads to the function for it; compound values such as
 * matrices, rectangles, fills and strokes are put together from number and colour steps, while
 * paths and polylines go to their own helpers. The functions keep no state and share one
 * signature, so that the table can call them alike; the context is passed along but not read here.
 */
import { LumoMath } from '../geometry/lumo-math';
import { Matrix } from '../geometry/matrix';
import type { PathCommands } from '../geometry/path-reader';
import { Rectangle } from '../geometry/rectangle';
import type { Fill } from '../paint/fill';
import { SolidFill } from '../paint/solid-fill';
import { Stroke } from '../paint/stroke';
import type { LumoContext } from '../scene/rendering-context';
import { ColorUtils } from '../style/colors';
import {
  CalcPathLength,
  CalcPolylineLength,
  interpolateGrowingPolyline,
  interpolatePath,
  interpolatePolyline,
} from './path-interpolation';

type Numbers = readonly number[];

/** The kinds of values that can be animated, with the type of each. */
export interface AnimatedTypes {
  number: number;
  numberArray: Numbers;
  matrix: Matrix;
  color: string;
  colorArray: readonly string[];
  rectangle: Rectangle;
  path: PathCommands;
  fill: Fill | null;
  stroke: Stroke | null;
  /** x0, y0, x1, y1 and so on. */
  polyline: Numbers;
  /** A polyline that is drawn from its start to its end; it has no start value. */
  growPolyline: Numbers;
}

/** Gives the value at a progress, which may lie outside 0 to 1, and leaves those it is given as they are. */
type Interpolator<T> = (context: LumoContext, start: T, end: T, progress: number) => T;

function InterpolateNumber(_context: LumoContext, start: number, end: number, progress: number): number {
  return LumoMath.interpolateNumber(start, end, progress);
}

function InterpolateColor(_context: LumoContext, start: string, end: string, progress: number): string {
  return ColorUtils.interpolateColor(start, end, progress);
}

/** Goes from item to item. In the shorter list, the last one stands in for those that are missing. */
function makeListInterpolator<T>(interpolate: Interpolator<T>): Interpolator<readonly T[]> {
  // The result is as long as the longer list at every progress, even at the end. From [1, 2] to
  // [5, 6, 7] the third item runs from 2 to 7; from [1, 2, 3] to [9] all three run to 9. Two empty
  // lists give an empty one.
  return (context, start, end, progress) =>
    Array.from({ length: Math.max(start.length, end.length) }, (_, i) =>
      interpolate(context, start[Math.min(i, start.length - 1)], end[Math.min(i, end.length - 1)], progress),
    );
}

/**
 * Each of the six entries runs on its own, with no split into angle and scale. Between two
 * rotations the shape may therefore change its size on the way.
 */
function InterpolateMatrix(_context: LumoContext, start: Matrix, end: Matrix, progress: number): Matrix {
  const between = (from: number, to: number) => LumoMath.interpolateNumber(from, to, progress);
  return new Matrix(
    between(start.getA(), end.getA()),
    between(start.getB(), end.getB()),
    between(start.getC(), end.getC()),
    between(start.getD(), end.getD()),
    between(start.getTx(), end.getTx()),
    between(start.getTy(), end.getTy()),
  );
}

function InterpolateRectangle(
  _context: LumoContext,
  start: Rectangle,
  end: Rectangle,
  progress: number,
): Rectangle {
  const between = (from: number, to: number) => LumoMath.interpolateNumber(from, to, progress);
  return new Rectangle(
    between(start.x, end.x),
    between(start.y, end.y),
    between(start.w, end.w),
    between(start.h, end.h),
  );
}

/** Only plain colours run into each other. */
function InterpolateFill(
  context: LumoContext,
  start: Fill | null,
  end: Fill | null,
  progress: number,
): Fill | null {
  // Any other pair, also one with null on either side, shows the end fill from the first frame on.
  // It is the end object itself, not a copy.
  if (!(start instanceof SolidFill && end instanceof SolidFill)) return end;
  return new SolidFill(
    InterpolateColor(context, start.getColor(), end.getColor(), progress),
    InterpolateNumber(context, start.getAlpha(), end.getAlpha(), progress),
  );
}

function InterpolateStroke(
  context: LumoContext,
  start: Stroke | null,
  end: Stroke | null,
  progress: number,
): Stroke | null {
  // A stroke that appears or disappears does so at once, since there is no second colour or width
  // to blend with.
  if (!start || !end) return end;
  // Colour, alpha and width blend. The fixed width flag, dashes and line properties can't, so they
  // are taken from the end at every progress.
  return new Stroke(
    InterpolateColor(context, start.getColor(), end.getColor(), progress),
    InterpolateNumber(context, start.getAlpha(), end.getAlpha(), progress),
    InterpolateNumber(context, start.getWidth(), end.getWidth(), progress),
    end.isFixedWidth(),
    end.getDashProps(),
    end.getLineProps(),
  );
}

/**
 * These constants must stand above the table, which reads them while the module loads.
 */
const InterpolateNumberArray = makeListInterpolator(InterpolateNumber);
const InterpolateColorArray = makeListInterpolator(InterpolateColor);

const InterpolatePath: Interpolator<PathCommands> = (_context, start, end, progress) =>
  interpolatePath(start, end, progress);
const InterpolatePolyline: Interpolator<Numbers> = (_context, start, end, progress) =>
  interpolatePolyline(start, end, progress);
/**
 * Ignores the start, so callers may pass anything of the right type there; progress alone decides
 * how much of the end line is there.
 */
const InterpolateGrowPolyline: Interpolator<Numbers> = (_context, _start, end, progress) =>
  interpolateGrowingPolyline(end, progress);

/**
 * The mapped type ties each key to an interpolator for its own value type. A kind added to
 * AnimatedTypes without an entry here doesn't compile.
 */
const INTERPOLATORS: { [K in keyof AnimatedTypes]: Interpolator<AnimatedTypes[K]> } = {
  number: InterpolateNumber,
  numberArray: InterpolateNumberArray,
  matrix: InterpolateMatrix,
  color: InterpolateColor,
  colorArray: InterpolateColorArray,
  rectangle: InterpolateRectangle,
  path: InterpolatePath,
  fill: InterpolateFill,
  stroke: InterpolateStroke,
  polyline: InterpolatePolyline,
  growPolyline: InterpolateGrowPolyline,
};

export const LumoInterpolator = {
  CalcPathLength,
  CalcPolylineLength,
  InterpolateColor,
  InterpolateColorArray,
  InterpolateFill,
  InterpolateGrowPolyline,
  InterpolateMatrix,
  InterpolateNumber,
  InterpolateNumberArray,
  InterpolatePath,
  InterpolatePolyline,
  InterpolateRectangle,
  InterpolateStroke,

  // The type parameter ties both values and the result to the named kind, so a colour can't be
  // passed for a matrix. Progress goes on unclamped: an easing that swings back, such as backIn
  // with about -0.088 at 0.5, reaches the interpolator as it is.
  interpolate<K extends keyof AnimatedTypes>(
    context: LumoContext,
    type: K,
    start: AnimatedTypes[K],
    end: AnimatedTypes[K],
    progress: number,
  ): AnimatedTypes[K] {
    return INTERPOLATORS[type](context, start, end, progress);
  },
};
