/*
 * Checks the calculations of places behind the timeline with plain numbers and no drawing: levels
 * of bars, rows of bubbles, stacks of markers, and the turning of pages. The page tests share one
 * pattern: a view and the whole range go in, and each turn tells whether it moved anything.
 */
import { expect, it, test } from 'vitest';
import { findMarkerSize, stackMarkers } from '../overview/marker-places';
import { Pages } from '../pages';
import { stackBubbles } from '../series/bubble-rows';
import { assignLevels } from '../series/duration-levels';

it('gives bars the lowest free level, also where one begins as another ends', () => {
  const spans = [
    { start: 0, end: 10 },
    { start: 5, end: 15 },
    { start: 7, end: 9 },
    { start: 15, end: 20 },
    { start: 30, end: 40 },
  ];
  // The third span meets both of the first two, so it needs level 3. The fourth begins at 15, when
  // level 1 has been free since 10.
  expect(assignLevels(spans)).toEqual([1, 2, 3, 1, 1]);
});

it('puts bubbles into the nearest row with room for them', () => {
  // The third box begins at 104, exactly the gap of 4 after the first ends at 100, and so shares
  // its row.
  const boxes = [0, 50, 104, 160].map((start, i) => ({ start, length: 100, size: 20 + 10 * (i % 2) }));
  // The second row is as high as its highest bubble.
  expect(stackBubbles(boxes, 30, 4)).toEqual({ distances: [30, 54, 30, 54], extent: 88 });
});

it('makes markers smaller until their stacks fit', () => {
  expect(stackMarkers([10, 12, 40], 6, 100).heights.map(Math.round)).toEqual([3, 10, 3]);
  const places = [10, 10, 10, 10];
  const size = findMarkerSize(places, 12, 20);
  expect(stackMarkers(places, size, 20).extent).toBeLessThanOrEqual(20);
  // Four markers can't fit into 2 pixels, but the size stops at 1.
  expect(findMarkerSize(places, 12, 2)).toBe(1);
});

const at = (month: number, day: number) => new Date(2026, month - 1, day).getTime();

// A view of a whole month turns by months, so 31 days are followed by 28. Other views turn by
// their days. The last one would pass the end, so it is pushed back to end there with its 40 days
// kept.
test.each([
  ['months', [at(1, 1), at(2, 1)], [at(2, 1), at(3, 1)]],
  ['days', [at(3, 26), at(3, 31)], [at(3, 31), at(4, 5)]],
  ['pages that would stick out', [at(11, 10), at(12, 20)], [at(12, 31) - 40 * 86_400_000, at(12, 31)]],
])('turns %s', (_, [start, end], [nextStart, nextEnd]) => {
  const pages = new Pages({ start, end }, { start: at(1, 1), end: at(12, 31) });
  expect(pages.turn(1)).toBe(true);
  expect(pages.current).toEqual({ start: nextStart, end: nextEnd });
  expect(pages.turn(-1)).toBe(true);
  expect(pages.current).toEqual({ start, end });
});

it('finds the page of a time, and turns no further than the range goes', () => {
  const pages = new Pages({ start: at(1, 1), end: at(2, 1) }, { start: at(1, 1), end: at(7, 1) });
  expect([pages.canTurn(-1), pages.turn(-1)]).toEqual([false, false]);
  expect(pages.turnTo(at(5, 31))).toBe(true);
  expect(pages.current).toEqual({ start: at(5, 1), end: at(6, 1) });
  // From May the first turn reaches the end of the range in July, and the second has nowhere to
  // go.
  expect([pages.turn(1), pages.turn(1)]).toEqual([true, false]);
  // Something may have begun long before.
  expect([pages.turnTo(0), pages.current.start]).toEqual([true, at(1, 1)]);
  expect([pages.turn(1), pages.current.start]).toEqual([true, at(2, 1)]);
});
