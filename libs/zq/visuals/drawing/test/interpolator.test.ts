/*
 * Checks how values of each animated kind are blended between a start and an end, and how easing
 * curves bend the progress that drives such blends. Some curves leave the range from 0 to 1, so
 * progress above 1 matters: a number runs on past its end, while a growing polyline stops at its
 * full length. Where two values do not match in form, the end value usually sets the form of the
 * result.
 */
import { describe, expect, it } from 'vitest';
import { Easing } from '../animation/easing';
import { type AnimatedTypes, LumoInterpolator } from '../animation/interpolator';
import { Matrix } from '../geometry/matrix';
import type { PathCommands } from '../geometry/path-reader';
import { Rectangle } from '../geometry/rectangle';
import { SolidFill } from '../paint/solid-fill';
import { Stroke } from '../paint/stroke';
import { makeContext } from './make-context';

/**
 * The arcs differ in their large-arc flag, which may only be 0 or 1. Halfway between them it must
 * come out as 1 and not as 0.5, while the end points are blended.
 */
const ARC: PathCommands = ['M', 0, 0, 'A', 5, 5, 0, 0, 1, 10, 0];
const LARGE_ARC: PathCommands = ['M', 2, 0, 'A', 5, 5, 0, 1, 1, 20, 0];

/**
 * Missing numbers count as 0, so 10 against nothing is 5 halfway. Paths with different commands
 * jump straight to the end value. Surplus polyline points head for the last point of the end, so
 * (20, 0) towards (10, 10) is (15, 5) halfway, and at progress 1 they are dropped. The growing
 * line is 20 long; at 0.75 it has 15, the whole first leg and 5 of the second.
 */
const CASES: [type: keyof AnimatedTypes, start: unknown, end: unknown, progress: number, value: unknown][] = [
  ['number', 10, 20, 1.1, 21],
  ['numberArray', [0, 10], [100], 0.5, [50, 55]],
  ['colorArray', ['#000000'], ['#000000', '#ffffff'], 0.5, ['rgba(0,0,0,1)', 'rgba(128,128,128,1)']],
  ['matrix', new Matrix(), new Matrix(3, 2, 2, 3, 10, 20), 0.5, new Matrix(2, 1, 1, 2, 5, 10)],
  ['rectangle', new Rectangle(0, 0, 10, 10), new Rectangle(10, 0, 20, 0), 0.5, new Rectangle(5, 0, 15, 5)],
  ['path', ['M', 0, 0, 'L', 10, 10], ['M', 10, 10, 'L', 20, 20], 0.5, ['M', 5, 5, 'L', 15, 15]],
  ['path', ['M', 0, 0], ['M', 10, 10, 'L', 20, 20], 0.5, ['M', 10, 10, 'L', 20, 20]],
  ['path', ['M', 0, 0], ['L', 10, 10], 0.5, ['L', 10, 10]],
  ['path', ARC, LARGE_ARC, 0.5, ['M', 1, 0, 'A', 5, 5, 0, 1, 1, 15, 0]],
  ['polyline', [0, 0, 10, 0, 20, 0], [0, 0, 10, 10], 0.5, [0, 0, 10, 5, 15, 5]],
  ['polyline', [0, 0, 10, 0, 20, 0], [0, 0, 10, 10], 1, [0, 0, 10, 10]],
  ['growPolyline', [], [0, 0, 10, 0, 10, 10], 0, [0, 0]],
  ['growPolyline', [], [0, 0, 10, 0, 10, 10], 0.75, [0, 0, 10, 0, 10, 5]],
  ['growPolyline', [], [0, 0, 10, 0, 10, 10], 1.2, [0, 0, 10, 0, 10, 10]],
];

describe('between two values', () => {
  it.each(CASES)('of the kind %s: %j and %j at %d', (type, start, end, progress, value) => {
    // The kind is only known at run time, so the typed signature is cast away.
    const interpolate = LumoInterpolator.interpolate as (...args: unknown[]) => unknown;
    expect(interpolate(makeContext(), type, start, end, progress)).toEqual(value);
  });

  it('lie fills and strokes, if both are plain', () => {
    const context = makeContext();
    const [clear, full] = [new SolidFill('#000000', 0), new SolidFill('#ffffff', 1)];
    const fill = LumoInterpolator.InterpolateFill(context, clear, full, 0.5);
    // Colour and opacity are blended apart: 127.5 rounds to 128 in the colour, and the 0.5 stays
    // in the fill's own alpha.
    expect(fill).toEqual(new SolidFill('rgba(128,128,128,1)', 0.5));
    // With no start fill there is nothing to blend, so the end object itself is returned, even at
    // 0.1.
    expect(LumoInterpolator.InterpolateFill(context, null, full, 0.1)).toBe(full);
    const dashed = new Stroke('#ffffff', 1, 3, true, { dashArray: '3' });
    const stroke = LumoInterpolator.InterpolateStroke(context, new Stroke('#000000', 1, 1), dashed, 0.5);
    // The width is blended from 1 and 3 to 2, but a dash pattern is taken whole from the end
    // stroke.
    expect(stroke).toEqual(new Stroke('rgba(128,128,128,1)', 1, 2, true, { dashArray: '3' }, null));
  });
});

it('measures paths by the ends of their curves', () => {
  // The line measures 5. The curve counts as the straight way from (3, 4) to (3, 8), which is 4,
  // whatever its control point. In the next path the jump to a new start adds nothing: 5 + 1 = 6.
  expect(LumoInterpolator.CalcPathLength(['M', 0, 0, 'L', 3, 4, 'Q', 9, 9, 3, 8])).toBe(9);
  expect(LumoInterpolator.CalcPathLength(['M', 0, 0, 'L', 3, 4, 'M', 50, 50, 'L', 50, 51])).toBe(6);
  expect(LumoInterpolator.CalcPolylineLength([1, 1])).toBe(0);
});

describe('easing curves', () => {
  // Every entry of Easing is run, so a curve added there is covered at once and must be a function
  // of progress alone.
  it.each(Object.entries(Easing))('%s leads from the start to the end', (_, ease) => {
    expect(ease(0)).toBeCloseTo(0);
    expect(ease(1)).toBeCloseTo(1);
  });

  // Elastic and back curves overshoot on purpose. The out form mirrors the in form: 1 - (-0.1661)
  // = 1.1661.
  it.each([
    [Easing.quadraticInOut, 0.25, 0.125],
    [Easing.cubicOut, 0.5, 0.875],
    [Easing.elasticIn, 0.75, -0.1661],
    [Easing.elasticOut, 0.25, 1.1661],
    [Easing.backIn, 0.5, -0.0877],
  ])('have their shape', (ease, progress, value) => {
    expect(ease(progress)).toBeCloseTo(value, 4);
  });
});
