/*
 * Checks the rules gauges calculate with, apart from any drawing: steps, thresholds, validity of
 * data, angles of arcs and names of rating shapes. Plain numbers and texts go in, and what comes
 * out is compared directly. The only data shared between tests is the sample gauge of the
 * thresholds, which no test changes.
 */
import { describe, expect, it, test } from 'vitest';
import { Rectangle } from 'zqs/zqlumo-toolkit';
import { getColor, getValThresholdIdx, hasData, hasValidData } from '../gauge-data';
import { adjustForStep, moveByStep } from '../gauge-steps';
import { parseRatingAttribute } from '../rating/rating-shape-attributes';
import { fitArc, getAngleQuadrant, mirrorArc } from '../status-meter/arc-geometry';

describe('steps', () => {
  test.each([
    [{ min: 0, max: 5, step: 1 }, [0, 1, 2, 3, 4, 5]],
    [{ min: 0, max: 1, step: 0.1 }, [0, 0.1, 0.2, 0.3, 0.4, 0.5, 0.6, 0.7, 0.8, 0.9, 1]],
    [{ min: -10, max: 10, step: 5 }, [-10, -5, 0, 5, 10]],
  ])('visit each value of %o up and down', (range, values) => {
    // Stops after as many values as the row lists, so a step that went nowhere would give repeated
    // values and not an endless loop. The comparison is exact: 0.1 + 0.2 has to come out as 0.3,
    // not as 0.30000000000000004.
    const walk = (start: number, direction: number) => {
      const visited = [start];
      while (visited.length < values.length) {
        visited.push(moveByStep(range, visited.at(-1) as number, direction));
      }
      return visited;
    };
    expect(walk(range.min, 1)).toEqual(values);
    expect(walk(range.max, -1)).toEqual([...values].reverse());
    expect(moveByStep(range, range.max, 1)).toBe(range.max);
    expect(moveByStep(range, range.min, -1)).toBe(range.min);
  });

  // A value goes up to the next step, so 1.01 becomes 2, but below half of the first step it
  // becomes the minimum: 0.49 gives 0. A step of 0 counts like none.
  test.each([
    [1, 0.49, 0],
    [1, 0.5, 1],
    [1, 1.01, 2],
    [1, 7, 5],
    [0.5, 0.2, 0],
    [0.5, 0.3, 0.5],
    [undefined, 2.34, 2.34],
    [0, 2.34, 2.34],
  ])('of %s make %s to %s', (step, value, expected) => {
    expect(adjustForStep({ min: 0, max: 5, step }, value)).toBe(expected);
  });

  it('are a hundredth of the range where there are none', () => {
    // One step is 1 here, and 99.5 + 1 is cut to the maximum.
    expect(moveByStep({ min: 0, max: 100 }, 99.5, 1)).toBe(100);
    expect(moveByStep({ min: 0, max: 100 }, 0.5, -1)).toBe(0);
  });
});

describe('thresholds', () => {
  const data = {
    min: 0,
    max: 100,
    value: 30,
    color: 'grey',
    thresholds: [{ max: 30 }, { max: 60, color: 'blue' }, {}],
    _thresholdColors: ['red', 'yellow', 'green'],
  };

  // A limit belongs to its own threshold, so 30 is still in the first, and values beyond the range
  // are in the last. A threshold's own colour goes before the one at its index in
  // `_thresholdColors`: 'blue', not 'yellow'.
  test.each([
    [30, 0, 'red'],
    [30.1, 1, 'blue'],
    [100, 2, 'green'],
    [130, 2, 'green'],
  ])('hold %s', (value, index, color) => {
    expect(getValThresholdIdx(data, value)).toBe(index);
    expect(getColor({ ...data, value })).toBe(color);
  });

  it('leave the gauge its colour where there are none', () => {
    // The value 30 lies above the only limit, 10, so no threshold holds it.
    expect(getColor({ ...data, thresholds: [{ max: 10 }] })).toBe('grey');
  });
});

test.each([
  [{ min: 0, max: 100, value: 0 }, true, true],
  [{ min: 0, max: 100, value: null }, false, true],
  [{ min: 0, max: 100, value: Number.NaN }, false, false],
  [{ min: 5, max: 5, value: 5 }, false, false],
])('%o is data: %s, valid: %s', (data, isThere, isValid) => {
  expect([hasData(data), hasValidData(data)]).toEqual([isThere, isValid]);
});

describe('arcs', () => {
  // An angle on an axis touches two quadrants: a start takes the one ahead and an end the one
  // behind, so 0 gives 1 and 4.
  test.each([
    [0, 1, 4],
    [1, 1, 1],
    [Math.PI / 2, 2, 1],
    [Math.PI, 3, 2],
    [1.5 * Math.PI, 4, 3],
    [2 * Math.PI, 1, 1],
    [-1, 1, 1],
  ])('with an end at %s are in quadrants %s and %s', (angle, start, end) => {
    expect([getAngleQuadrant(angle, true), getAngleQuadrant(angle, false)]).toEqual([start, end]);
  });

  it('turn around where people read from the right', () => {
    expect(mirrorArc(Math.PI / 2, Math.PI / 2)).toBeCloseTo(2 * Math.PI);
  });

  // The result is the box of the whole circle, which may reach beyond the space: a half circle in
  // 200 by 100 gets a box of 200 by 200. In the last row both ends are in one quadrant, yet the
  // arc passes through all four.
  test.each([
    ['a circle', 0, 2 * Math.PI, [50, 0, 100, 100]],
    ['the upper half', Math.PI, Math.PI, [0, 0, 200, 200]],
    ['a quarter', Math.PI, Math.PI / 2, [50, 0, 200, 200]],
    ['all but a corner of one quadrant', 0.1, 2 * Math.PI - 0.05, [50, 0, 100, 100]],
  ])('are as large as %s can be', (_, start, extent, [x, y, w, h]) => {
    expect(fitArc(new Rectangle(0, 0, 200, 100), start, extent)).toEqual(new Rectangle(x, y, w, h));
  });
});

describe('the shapes of ratings', () => {
  // The last argument marks what it parses, which shows whether a text was taken as a shape or
  // handed on.
  const parse = (name: string, value: string) =>
    parseRatingAttribute(value, name, { type: 'string' }, (text) => `parsed ${text}`);

  it('may be names or paths', () => {
    expect(parse('selected-state.shape', 'star')).toBe('star');
    expect(parse('unselected-state.shape', 'dot')).toBe('dot');
    expect(parse('hover-state.shape', 'M0,0H9')).toBe('M0,0H9');
    expect(parse('orientation', 'dot')).toBe('parsed dot');
  });

  it('are refused where they can’t be drawn', () => {
    const message = 'Found: dot. Expected: circle,square,diamond,triangle,human,star';
    expect(() => parse('selected-state.shape', 'dot')).toThrow(message);
  });
});
