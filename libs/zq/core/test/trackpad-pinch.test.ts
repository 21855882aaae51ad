/*
 * Checks that Safari's gesture events over a drawing are turned into wheel events with ctrlKey
 * set, as a zoom by wheel expects them. The drawing's wheel listener records each one and cancels
 * it, which marks the place as one that zooms. A pinch is then kept from the page, unless the page
 * handles the gesture itself or nothing there takes the wheel.
 */
import { beforeEach, expect, it } from 'vitest';
import 'zqs/zqdomutils';

let drawing: HTMLElement;
let turns: WheelEvent[];

beforeEach(() => {
  document.body.innerHTML = '<div style="margin-top: 200px; height: 200vh"><p>Bar</p></div>';
  drawing = document.querySelector('div') as HTMLElement;
  turns = [];
  drawing.addEventListener('wheel', (event) => {
    turns.push(event);
    event.preventDefault();
  });
  // Makes page and window coordinates differ: clientY 150 becomes pageY 250.
  scrollTo(0, 100);
});

/** Tells of two fingers on a trackpad as Safari does, and whether that is kept from the page. */
function pinch(target: Element, type: 'start' | 'change', scale: number): boolean {
  // Gesture events are Safari's own, so a mouse event with an added scale takes their place and
  // the test runs in other browsers.
  const init = { clientX: 50, clientY: 150, bubbles: true, cancelable: true };
  return !target.dispatchEvent(Object.assign(new MouseEvent(`gesture${type}`, init), { scale }));
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);

it('zooms drawings by a pinch on a trackpad, also when they are drawn anew under it', () => {
  const bar = drawing.firstElementChild as Element;
  expect([pinch(bar, 'start', 1), pinch(bar, 'change', 1.001)]).toEqual([true, true]);
  // From here on the bar is detached, so events sent to it no longer bubble to the drawing, but
  // the wheel events must still arrive there.
  bar.replaceWith('Another bar');
  expect([pinch(bar, 'change', 3), pinch(bar, 'change', 2)]).toEqual([true, true]);
  // Counts 40 units of wheelDeltaY as a line. Doubling takes about 14.2 lines, as 1.05 to that
  // power is 2.
  const lines = turns.map((event) => (event as WheelEvent & { wheelDeltaY: number }).wheelDeltaY / 40);
  // By a line, a map becomes a twentieth larger.
  expect(1.05 ** sum(lines)).toBeCloseTo(2, 1);
  // Steps add up as logarithms, so the detour over scale 3 cancels out and only the final 2
  // counts: about -69.3.
  expect(sum(turns.map(({ deltaY }) => deltaY))).toBeCloseTo(-100 * Math.log(2));
  expect(turns.every(({ ctrlKey, pageX, pageY }) => ctrlKey && pageX === 50 && pageY === 250)).toBe(true);
});

it.each(['start', 'change'] as const)('leaves a pinch to the page that takes its %s', (type) => {
  drawing.addEventListener(`gesture${type}`, (event) => event.preventDefault());
  pinch(drawing, 'start', 1);
  // Counted after the start, so that only what the change adds is judged.
  const { length } = turns;
  pinch(drawing, 'change', 2);
  expect(turns).toHaveLength(length);
});

it('lets the page grow where nothing zooms', () => {
  drawing.remove();
  expect([pinch(document.body, 'start', 1), pinch(document.body, 'change', 2)]).toEqual([false, false]);
});
