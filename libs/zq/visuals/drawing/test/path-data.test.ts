/*
 * Checks reading, changing and writing of path data. Where numbers may be written in several ways,
 * paths are compared by the box or the filled area the browser finds for them, not by their text.
 * Exact strings are expected only where the form of the output matters. The helpers draw and
 * measure put a path into the page for this.
 */
import { describe, expect, it, test } from 'vitest';
import { createPathArray } from '../geometry/path-reader';
import { PathUtils } from '../geometry/path-utils';
import { Point } from '../geometry/point';
import { createElement, createSvgDocument } from '../page/svg-elements';

/**
 * The path has to be in the page, since the browser gives no layout to loose elements. It stays
 * there until the caller removes it.
 */
function draw(path: string): SVGPathElement {
  const svg = createSvgDocument();
  const element = createElement('path') as SVGPathElement;
  element.setAttribute('d', path);
  svg.append(element);
  document.body.append(svg);
  return element;
}

/** The box that the browser gives a path, with its curves. */
function measure(path: string): number[] {
  const element = draw(path);
  const { x, y, width, height } = element.getBBox();
  element.ownerSVGElement?.remove();
  return [x, y, width, height];
}

/**
 * The rows reach for corners of the syntax, such as '5.5.5' for two numbers, or '01.5.5' for two
 * arc flags with an end point right behind them.
 */
const PATHS = [
  ['without separators', 'M10-5L20-15 5,5z'],
  ['with line breaks and exponents', 'M 1e1\n5.5.5\tL-3,\r\n +20 Z'],
  ['with packed arc flags', 'M10 10a25 12 30 01.5.5L40 0'],
  ['along the axes', 'M5 5H30V20h-10v6Z'],
  ['relative, from the start', 'm5 5 10 0 0 10zm20 3l4 4'],
  ['with smooth curves', 'M0 0C5 20 15 20 20 0S35-20 40 0Q45 10 50 0T60 0'],
  ['with an ellipse that leans', 'M10 50A40 15 25 1 1 60 40Z'],
];

describe('path data', () => {
  test.each(PATHS)('reads a path %s', (_, path) => {
    const commands = createPathArray(path)!;
    expect(measure(PathUtils.getPathString(commands))).toEqual(measure(path));
  });

  test.each(PATHS)('moves, scales and mirrors a path %s', (_, path) => {
    const [x, y, w, h] = measure(path);
    const moved = measure(PathUtils.transformPath(createPathArray(path)!, 7, -3, -2, 0.5));
    // The four numbers shift by 7 and -3 and scale by -2 and 0.5. Mirroring turns the old right
    // edge into the new left one: the path along the axes, with its box 5, 5, 25, 21, lands at
    // -53, -0.5 and measures 50 by 10.5.
    const expected = [7 - 2 * (x + w), y / 2 - 3, 2 * w, h / 2];
    moved.forEach((value, i) => {
      expect(value).toBeCloseTo(expected[i], 1);
    });
  });

  it('reads numbers and letters in their order, up to the first fault', () => {
    expect(createPathArray('M10-5L20-15')).toEqual(['M', 10, -5, 'L', 20, -15]);
    // Reading stops at the x but keeps what came before it, even though the L lacks its second
    // number.
    expect(createPathArray('M1,2 L3 x 4')).toEqual(['M', 1, 2, 'L', 3]);
    expect(createPathArray('')).toBeNull();
  });

  it('drops the steps of an outline that are too short to see, but no closed loop', () => {
    const simplify = (path: string) => PathUtils.simplifyPath(createPathArray(path)!, 5);
    // The points up to 3, 3 lie closer than 5 to the start and go. After 20, 0 two more steps are
    // dropped, yet they have moved x to 22, so the vertical line must become a slanted one to 22,
    // 30.
    expect(simplify('M0 0L1 1L2 2L3 3L20 0l1 1h1V30Z')).toBe('M0,0L20,0L22,30Z');
    // The arc ends only 0.1 from where it began but runs around a large circle, so the distance of
    // its ends must not decide.
    expect(simplify('M0 0a50 50 0 1 1 0 .1z')).toBe('M0,0A50,50,0,1,1,0,0.1Z');
  });
});

describe('parts of rings', () => {
  test.each([
    [
      'a quarter at the bottom right',
      Math.PI / 2,
      [[40, 40]],
      [
        [20, 20],
        [-40, 40],
        [-40, -40],
      ],
    ],
    [
      'a whole ring, with its hole',
      2 * Math.PI,
      [
        [40, 40],
        [-40, 40],
        [-40, -40],
      ],
      [
        [20, 20],
        [0, 0],
      ],
    ],
  ])('cover %s', (_, extent, inside, outside) => {
    // The ring lies between the radii 40 and 70 around 5, 5. The point 40, 40 is about 57 from the
    // centre and so inside, while 20, 20 is about 28 away and falls into the hole. An arc whose
    // ends meet draws nothing, which makes the whole ring a case of its own.
    const path = draw(PathUtils.createCircularPathCmd(new Point(5, 5), 0, extent, 40, 70));
    const covers = ([x, y]: number[]) => path.isPointInFill(new DOMPoint(x + 5, y + 5));
    expect([inside.map(covers), outside.map(covers)]).toEqual([
      inside.map(() => true),
      outside.map(() => false),
    ]);
  });
});

describe('rounded rectangles', () => {
  it('limits each radius to half a side', () => {
    const [left, top, width, height] = measure(PathUtils.roundedRectangle(0, 0, 10, 4, 5, 5, 5, 5));
    expect([left, top, width, height]).toEqual([0, 0, 10, 4]);
    // Across, 5 is just half of 10; down, it is cut to 2, half of 4. The corner becomes an
    // ellipse.
    expect(PathUtils.roundedRectangle(0, 0, 10, 4, 5, 5, 5, 5)).toContain('A5,2,0,0,1,');
  });

  // Where no radius is given, 15% of 20 makes 3, but '0' counts as given. In '1px 4px' the second
  // value belongs to the top right corner, so the edge ends at 16; the slash parts horizontal from
  // vertical radii.
  it.each([
    ['auto', 'M3,0L17,0'],
    [null, 'M3,0L17,0'],
    ['0', 'M0,0L20,0'],
    ['10%', 'M2,0L18,0'],
    ['1px 4px', 'M1,0L16,0'],
    ['2px / 1px', 'M2,0L18,0A2,1,'],
  ])('reads the radius %s', (radius, start) => {
    expect(PathUtils.rectangleWithBorderRadius(0, 0, 20, 20, radius, 20, '15%')).toMatch(start);
  });
});

describe('curves through points', () => {
  const { SPLINE_TYPE_CARDINAL, SPLINE_TYPE_CARDINAL_CLOSED, SPLINE_TYPE_MONOTONE_VERTICAL } = PathUtils;

  // In an open curve the end points have one neighbour only, and the pieces there get by with one
  // control point. In the ring, the offset is 0.15 of the way between both neighbours: beside 20,
  // 0 lie 0, 0 and 20, 20, so it is 3 each way and gives 17, -3.
  it.each([
    ['nothing', [], SPLINE_TYPE_CARDINAL, ''],
    ['two points', [1, 2, 3, 4], SPLINE_TYPE_MONOTONE_VERTICAL, 'M1,2L3,4'],
    ['three points', [0, 0, 10, 10, 20, 0], SPLINE_TYPE_CARDINAL, 'M0,0Q8,10,10,10Q12,10,20,0'],
    [
      'a ring',
      [0, 0, 20, 0, 20, 20],
      SPLINE_TYPE_CARDINAL_CLOSED,
      'M0,0C0,-3,17,-3,20,0S23,20,20,20S0,3,0,0',
    ],
  ])('writes %s', (_, points, type, path) => {
    expect(PathUtils.curveThroughPoints(points, false, type)).toBe(path);
  });

  it('never leaves the range between two points where it may not', () => {
    // The curve rises to 50, stays level over three points and falls. A slope taken from the
    // neighbours of 10, 50 would still point upwards there and carry the curve past 50.
    const flat = [0, 0, 10, 50, 20, 50, 30, 50, 40, 0];
    const [, top, , height] = measure(
      PathUtils.curveThroughPoints(flat, false, SPLINE_TYPE_MONOTONE_VERTICAL),
    );
    expect([top, height]).toEqual([0, 50]);
    // Swaps x and y of each point, so the same shape tests the other axis by its width.
    const turned = flat.map((_, i) => flat[i % 2 === 0 ? i + 1 : i - 1]);
    const path = PathUtils.curveThroughPoints(turned, false, PathUtils.SPLINE_TYPE_MONOTONE_HORIZONTAL);
    expect(measure(path)[2]).toBe(50);
  });
});
