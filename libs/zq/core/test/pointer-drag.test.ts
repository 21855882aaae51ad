/*
 * Checks how followDrags reports a drag to its owner through canStart, start, move and end, and
 * how passTapsOn hands a tap to the field beneath. Mouse and touch input is real where the
 * browser's own dragging or scrolling matters, and made up elsewhere. The second argument of end
 * tells whether the browser took the pointer away, and aborting the owner's signal stops the
 * reports.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { followDrags, passTapsOn } from 'zqs/zqpointerdrag';
import { liftFingers, touch } from '../../test/fingers';

// A finger still down after a failed test would disturb the next one.
afterEach(liftFingers);

/** A field of 100 pixels in a page that scrolls. */
function makeField({ draggable = false } = {}) {
  const field = document.createElement('div');
  Object.assign(field, { draggable });
  field.style.cssText = 'width: 100px; height: 100px; margin-bottom: 200vh';
  document.body.append(field);
  // canStart agrees unless a test has it decline.
  const steps = { canStart: vi.fn(() => true), start: vi.fn(), move: vi.fn(), end: vi.fn() };
  const owner = new AbortController();
  followDrags(field, steps, owner.signal);
  return { field, steps, owner };
}

it('keeps the drag of the browser away from its own, and from no other', async () => {
  const { field, steps } = makeField({ draggable: true });
  const startNativeDrag = vi.fn();
  field.addEventListener('dragstart', startNativeDrag);
  const drag = () =>
    userEvent.dragAndDrop(field, field, {
      sourcePosition: { x: 10, y: 10 },
      targetPosition: { x: 70, y: 30 },
    });
  // The element is draggable, so without intervention the browser would begin its own drag here.
  await drag();
  expect(steps.end).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ type: 'pointerup' }), false);
  expect(startNativeDrag).not.toHaveBeenCalled();
  // Once canStart declines, the native drag goes ahead, and the count of start stays at the one
  // from before.
  steps.canStart.mockReturnValue(false);
  await drag();
  expect(startNativeDrag).toHaveBeenCalledOnce();
  expect(steps.start).toHaveBeenCalledOnce();
});

it('tells that the browser has taken a finger away to scroll, but not that its owner has ended a drag', async () => {
  const { field, steps, owner } = makeField();
  await touch('Start', { x: 50, y: 90 });
  // The finger goes up from 90 to 20 in steps, which the browser takes for scrolling, as
  // touch-action still allows that.
  for (const y of [80, 60, 40, 20]) await touch('Move', { x: 50, y });
  // Polled, since the browser takes the finger away in its own time.
  await expect.poll(() => steps.end.mock.calls).toEqual([[expect.anything(), true]]);
  await touch('End');
  // The browser now leaves the finger to the page, so the second drag lasts until the owner ends
  // it.
  field.style.touchAction = 'none';
  scrollTo(0, 0);
  await touch('Start', { x: 50, y: 90 });
  await touch('Move', { x: 50, y: 60 });
  expect(steps.start).toHaveBeenCalledTimes(2);
  owner.abort();
  await touch('End');
  // The one call is from the first drag. Neither the abort nor the lifted finger adds another.
  expect(steps.end).toHaveBeenCalledOnce();
});

it('gives the focus to the field below a handle that a finger taps', () => {
  const [field, other, handle] = ['input', 'input', 'div'].map((name) => document.createElement(name));
  // Covers the whole window, so the field beneath can be found only by the coordinates of the tap.
  handle.style.cssText = 'position: fixed; inset: 0';
  document.body.append(field, other, handle);
  passTapsOn(handle);
  other.focus();
  const { left, top } = field.getBoundingClientRect();
  const press = { bubbles: true, cancelable: true, clientX: left + 5, clientY: top + 5 };
  // After a tap browsers send touchend first and the mouse events later, and the order here is the
  // same.
  handle.dispatchEvent(new TouchEvent('touchend', press));
  handle.dispatchEvent(new MouseEvent('mousedown', press));
  expect(document.activeElement).toBe(field);
});

// Safari counts the clicks of a press, and marks all text that the pointer comes over.
it.each([
  [1, true],
  [2, false],
])('after %i clicks, keeps Safari from marking text: %s', (detail, isKept) => {
  const { field } = makeField();
  const event = { detail, isPrimary: true, bubbles: true, cancelable: true };
  field.dispatchEvent(new PointerEvent('pointerdown', event));
  // False means cancelled. A single press keeps text from being marked until pointerup, while a
  // press with a count of 2 leaves the marking of a word alone.
  expect(field.dispatchEvent(new Event('selectstart', event))).toBe(!isKept);
  field.dispatchEvent(new PointerEvent('pointerup', event));
  expect(field.dispatchEvent(new Event('selectstart', event))).toBe(true);
});
