/*
 * Checks the chart's layout, search and path helpers with literal inputs and exact results,
 * without building a chart. The cases follow the work of drawing: tasks get lanes, rows and tasks
 * in view are found, sizes become pixels, and outlines and connecting lines become SVG path
 * strings. Rounding of drags and places for labels come last. The tests share only a factory for
 * tasks, so they can run in any order.
 */
import { describe, expect, it, test } from 'vitest';
import { getRectilinearPath, getStraightPath } from '../dependencies/dependency-path';
import { roundTravel } from '../interaction/task-drag';
import { findInRange, findRowIndRange, getLatestEnds } from '../layout/range-search';
import { assignLanes } from '../layout/row-lanes';
import { LumoGanttStyleUtils } from '../style-sizes';
import { getDiamondPath, getRectPath } from '../tasks/shape-paths';
import { getLabelPositions } from '../tasks/task-label';

const makeTask = (start: number, end: number, overlapBehavior = 'stack') => ({
  overallStartTime: start,
  overallEndTime: end,
  overlapBehavior,
});

// Touching ends do not collide: a start at 20 reuses the lane that ended at 20, while a start at
// 19 needs lane 1. Milestones at one time still get separate lanes, though each starts where the
// other ends.
test.each([
  ['that follow each other', [makeTask(10, 20), makeTask(20, 30)], [0, 0]],
  ['that overlap', [makeTask(10, 20), makeTask(19, 30), makeTask(20, 25)], [0, 1, 0]],
  ['that may cover others', [makeTask(10, 40), makeTask(20, 30, 'overlay'), makeTask(25, 30)], [0, 0, 1]],
  ['that are milestones of one time', [makeTask(5, 5), makeTask(5, 5)], [0, 1]],
])('puts tasks into lanes %s', (_, tasks, lanes) => {
  expect(assignLanes(tasks)).toEqual(lanes);
});

describe('what is in view', () => {
  const rows = [{ y: 0 }, { y: 30 }, { y: 60 }];

  // Both limits count, so a row starting exactly at 60 is in view. Ranges beyond the rows give the
  // nearest row, not an empty result.
  test.each([
    [35, 60, 1, 2],
    [0, 29, 0, 0],
    [-10, 10, 0, 0],
    [500, 600, 2, 2],
  ])('rows from %i to %i', (yMin, yMax, minRowInd, maxRowInd) => {
    expect(findRowIndRange(rows, yMin, yMax)).toEqual({ minRowInd, maxRowInd });
  });

  it('has no rows where there are none', () => {
    // A maximum below the minimum makes an inclusive loop run zero times.
    expect(findRowIndRange([], 0, 100)).toEqual({ minRowInd: 0, maxRowInd: -1 });
  });

  it('finds a long task behind many short ones that are over', () => {
    // Starts ascend but ends do not, so an early task may outlast later ones.
    const tasks = [
      makeTask(0, 1000),
      makeTask(10, 20),
      makeTask(30, 40),
      makeTask(500, 600),
      makeTask(700, 800),
    ];
    expect(findInRange(tasks, getLatestEnds(tasks), 450, 650)).toEqual([tasks[0], tasks[3]]);
  });
});

// Numbers up to 1 are shares of the total if there is one; 2 is already pixels.
test.each([
  ['50%', 400, 200],
  ['12px', 400, 12],
  ['0.25', 400, 100],
  [1, 400, 400],
  [2, 400, 2],
  [0.5, undefined, 0.5],
  [{}, 400, 0],
  ['abc', 400, Number.NaN],
])('reads the size %s of %s', (size, total, pixels) => {
  expect(LumoGanttStyleUtils.getSizeInPixels(size, total)).toBe(pixels);
});

describe('outlines', () => {
  const box = { x: 0, y: 10, w: 40, h: 20 };

  it('begin at the start of the bar, whichever way people read', () => {
    expect(getRectPath(box, '0', false)).toBe('M0,10H40V30H0Z');
    expect(getRectPath(box, '0px', true)).toBe('M0,10H-40V30H0Z');
  });

  it('have no larger corners than a diamond has room for', () => {
    expect(getDiamondPath(box, '0')).toBe('M0,10L10,20L0,30L-10,20Z');
    const getRadius = (radius: string) => Number(/A([\d.]+)/.exec(getDiamondPath(box, radius))?.[1]);
    expect(getRadius('4px')).toBe(4);
    // A side measures 20 / √2, about 14.14, so the radius stops at half of it, about 7.07.
    expect(getRadius('20px')).toBeCloseTo(20 / (2 * Math.SQRT2));
  });
});

describe('lines between tasks', () => {
  const getEnds = (path: string) => path.match(/-?[\d.]+,-?[\d.]+/g);
  const start = { x: 100, y: 10, side: 1 };

  it('go straight if that is asked for', () => {
    expect(getStraightPath(start, { x: 50, y: 70 })).toBe('M100,10L50,70');
  });

  test.each([
    ['on to a later task', { x: 200, y: 50, side: -1 }, 190],
    ['back to an earlier one, between the rows', { x: 60, y: 50, side: -1 }, 110],
    ['from end to end', { x: 150, y: 50, side: 1 }, 160],
  ])('go %s', (_, end, outermost) => {
    const path = getRectilinearPath(start, end, 30);
    const points = getEnds(path) ?? [];
    expect([points[0], points.at(-1)]).toEqual(['100,10', `${end.x},${end.y}`]);
    // Control points of the curves mark the corners; the largest x shows how far right the line
    // swings, here 10 pixels clear of a task's end.
    const places = [...path.matchAll(/Q(-?[\d.]+)/g)].map(([, x]) => Number(x));
    expect(Math.max(...places)).toBe(outermost);
  });
});

// Coarser pixels give coarser steps: 100 minutes become 105.
test.each([
  [7 * 60_000, 1000, 420_000],
  [100 * 60_000, 20 * 60_000, 105 * 60_000],
  [30 * 3_600_000, 5 * 24 * 3_600_000, 24 * 3_600_000],
])('moves tasks by times that people can read: %i at %i for a pixel', (travel, perPixel, rounded) => {
  expect(roundTravel(travel, perPixel)).toBe(rounded);
});

it('finds no room for a label in a milestone', () => {
  // Without room inside, inner places turn into outer ones.
  expect(getLabelPositions('innerCenter', false)).toEqual(['end']);
  expect(getLabelPositions(['innerStart', 'end'], false)).toEqual(['start', 'end']);
  expect(getLabelPositions('innerCenter', true)).toEqual(['innerCenter']);
});
