/*
 * Checks how intervals move by keys and how a view pans at an edge, where a stopped clock is moved
 * on by hand and the steps are counted.
 */
import { afterEach, expect, it, test, vi } from 'vitest';
import { stopTime, travelTo } from '../../../test/page';
import { type DragMode, EdgePanning, KeyboardDrag, moveInterval } from '../zqlumo-timeviews';

const at = (text: string) => new Date(text).getTime();
const YEAR = { start: at('2026-01-01T00:00:00'), end: at('2027-01-01T00:00:00') };

afterEach(() => travelTo(''));

// Moving the start a day on would pass the end, so it stops at 12:00. Going back 100 days would
// leave the year, so nothing moves at all.
test.each<[DragMode, number, string, string]>([
  ['move', 1, '2026-03-03T08:00:00', '2026-03-03T12:00:00'],
  ['resizeStart', 1, '2026-03-02T12:00:00', '2026-03-02T12:00:00'],
  ['resizeEnd', 1, '2026-03-02T08:00:00', '2026-03-03T12:00:00'],
  ['move', -100, '2026-03-02T08:00:00', '2026-03-02T12:00:00'],
])('keys %s by %i days, as far as that goes', (mode, steps, start, end) => {
  const drag = new KeyboardDrag(
    'item',
    mode,
    { start: at('2026-03-02T08:00:00'), end: at('2026-03-02T12:00:00') },
    'days',
  );
  drag.step(steps, YEAR);
  expect(drag.times).toEqual({ start: at(start), end: at(end) });
});

it('changes its step between milliseconds and years', () => {
  // A custom scale has no step of its own, so the drag begins with days; 9 and -20 stop at the
  // ends of the list.
  const drag = new KeyboardDrag('item', 'move', YEAR, { name: 'shifts', getNextDate: (date) => date });
  const scales = [0, 1, 9, -20].map((steps) => {
    drag.changeScale(steps);
    return drag.scale;
  });
  expect(scales).toEqual(['days', 'weeks', 'years', 'milliseconds']);
});

it('lets whole days stay whole when clocks change', async () => {
  await travelTo('Europe/Berlin');
  const weekend = { start: at('2026-03-27T00:00:00'), end: at('2026-03-28T00:00:00') };
  // The 29th has only 23 hours in Berlin; keeping a length of 24 would end it at 01:00.
  expect(moveInterval(weekend, 'days', 2)).toEqual({
    start: at('2026-03-29T00:00:00'),
    end: at('2026-03-30T00:00:00'),
  });
});

it('moves the view step by step while something is held at its edge', () => {
  stopTime();
  let edge: string | null = 'end';
  const step = vi.fn();
  // Without a delay the first call steps at once, and the other 19 find the same edge and return.
  const panning = new EdgePanning({ findEdge: () => edge, step, interval: 250 });
  // Each move of the pointer is heard of.
  for (let i = 0; i < 20; i++) panning.follow();
  expect(step).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(500);
  expect(step).toHaveBeenCalledTimes(3);
  // The pending timer asks for the edge again, so panning ends without another call.
  edge = null;
  vi.advanceTimersByTime(1000);
  expect(step).toHaveBeenCalledTimes(3);
});
