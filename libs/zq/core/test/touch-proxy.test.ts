/*
 * Sends touch events to a button inside a proxied element and records the mouse events that reach
 * that element. The touches start on the button, so both they and the resulting mouse events have
 * to bubble. The tests compare the recorded types as one string, which fixes their order as well
 * as their number.
 */
import { beforeEach, expect, it } from 'vitest';
import $ from 'zqs/zqjquery';
import { _TouchProxy } from 'zqs/zqtouchproxy';

const MOUSE_EVENTS = ['mouseover', 'mousemove', 'mousedown', 'mouseup', 'mouseout', 'click'];

let element: HTMLElement;
let proxy: _TouchProxy;
let mouseEvents: MouseEvent[];

beforeEach(() => {
  document.body.innerHTML = '<div><button>thumb</button></div>';
  element = document.querySelector('div') as HTMLElement;
  mouseEvents = [];
  for (const type of MOUSE_EVENTS)
    element.addEventListener(type, (event) => mouseEvents.push(event as MouseEvent));
  proxy = new _TouchProxy($(element));
});

/** Gives false when the touch was kept from scrolling. */
function touch(type: string, x = 0, fingers = 1): boolean {
  const target = element.firstElementChild as Element;
  const point = new Touch({ identifier: 1, target, clientX: x, clientY: 5, screenX: x + 100, screenY: 6 });
  // A touch list holds the fingers still on the screen, so the lifted one is left out at touchend:
  // one finger gives an empty list, three give two entries.
  const touches = Array.from({ length: type === 'touchend' ? fingers - 1 : fingers }, () => point);
  const event = new TouchEvent(type, { bubbles: true, cancelable: true, touches, changedTouches: [point] });
  return target.dispatchEvent(event);
}

const getTypes = () => mouseEvents.map((event) => event.type).join(' ');

it('turns a tap into a click', () => {
  touch('touchstart', 7);
  touch('touchend', 7);
  expect(getTypes()).toBe('mouseover mousemove mousedown mouseup mouseout click');
  // Index 2 is the mousedown. Its screenX is 7 + 100 = 107, which would reveal a mix-up with
  // clientX.
  const { target, clientX, screenX, button, detail } = mouseEvents[2];
  expect([target, clientX, screenX, button, detail]).toEqual([element.firstElementChild, 7, 107, 0, 1]);
});

it.each(['touchend', 'touchcancel'])('turns a drag that ends with %s into mouse moves', (end) => {
  touch('touchstart');
  // False means that the move was cancelled, so the page does not scroll during the drag.
  expect(touch('touchmove', 10)).toBe(false);
  touch('touchmove', 20);
  touch(end, 20);
  // Unlike a tap, a drag ends without a click.
  expect(getTypes()).toBe('mouseover mousemove mousedown mousemove mousemove mouseup mouseout');
});

it('leaves two fingers alone', () => {
  touch('touchstart');
  // Drops the three events that the touchstart has caused, so that only those of the two-finger
  // move would show.
  mouseEvents = [];
  expect(touch('touchmove', 10, 2)).toBe(true);
  expect(getTypes()).toBe('');
});

it('releases what it has pressed, whatever other fingers do', () => {
  touch('touchstart');
  // Two other fingers stay down here, yet the pressed button must come up.
  touch('touchend', 0, 3);
  expect(getTypes()).toBe('mouseover mousemove mousedown mouseup mouseout click');
  touch('touchstart', 0, 2);
  touch('touchend', 0, 2);
  // Still the six events of the first touch: one that starts with two fingers adds none.
  expect(mouseEvents).toHaveLength(6);
});

it('ends with the proxy', () => {
  proxy._destroy();
  // A second call must do no harm.
  proxy._destroy();
  touch('touchstart');
  expect(getTypes()).toBe('');
});
