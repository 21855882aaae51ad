/*
 * Sends mouse, key and touch events to a button inside a watched element and checks when its
 * context menu is launched. Time stands still until a test moves it on, so the 750 ms of a long
 * press can be tested to the millisecond. The launch mock records the type of the event and the
 * kind of gesture. Detection on the root is started before each test and stopped after it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { GestureUtils } from 'zqs/zqgestureutils';
import { stopTime } from '../../test/page';

let root: HTMLElement;
const launch = vi.fn();
const clicked = vi.fn();

beforeEach(() => {
  stopTime();
  launch.mockReset();
  clicked.mockReset();
  document.body.innerHTML = '<div><button>Press</button></div>';
  root = document.querySelector('div') as HTMLElement;
  root.addEventListener('click', clicked);
  GestureUtils.startDetectContextMenuGesture(root, (event, gesture) => launch(event.type, gesture));
});
afterEach(() => GestureUtils.stopDetectContextMenuGesture(root));

function send(event: Event): void {
  document.querySelector('button')?.dispatchEvent(event);
}

function touch(type: string, ...positions: [x: number, y: number][]): void {
  const touches = positions.map(
    ([pageX, pageY], identifier) => new Touch({ identifier, target: root, pageX, pageY }),
  );
  // A call without positions gives an empty list of touches, as when the last finger is lifted.
  send(new TouchEvent(type, { bubbles: true, cancelable: true, touches }));
}

const mouse = (type: string) => new MouseEvent(type, { bubbles: true, cancelable: true });
const key = (name: string, shiftKey: boolean) =>
  new KeyboardEvent('keydown', { key: name, shiftKey, bubbles: true });

it('launches on a right click and on Shift+F10, until it is stopped', () => {
  send(mouse('contextmenu'));
  expect(launch).toHaveBeenLastCalledWith('contextmenu', 'mouse');
  send(key('F10', false));
  expect(launch).toHaveBeenCalledOnce();
  send(key('F10', true));
  expect(launch).toHaveBeenLastCalledWith('keydown', 'keyboard');
  expect(root.className).toBe('zq-menu-context-menu-launcher');

  // The detection is stopped in the middle of a hold, so its timer must be cancelled too. Stopping
  // a second time does nothing, and the count stays at the two launches from above.
  touch('touchstart', [0, 0]);
  GestureUtils.stopDetectContextMenuGesture(root);
  GestureUtils.stopDetectContextMenuGesture(root);
  send(mouse('contextmenu'));
  vi.advanceTimersByTime(1000);
  expect(launch).toHaveBeenCalledTimes(2);
  expect(root.className).toBe('');
});

it('launches when one finger holds still, and drops the click that follows', () => {
  touch('touchstart', [50, 50]);
  // A finger is never quite still: 5 pixels each way don't end the hold, while the 11 pixels in a
  // later test do.
  touch('touchmove', [55, 45]);
  vi.advanceTimersByTime(749);
  expect(launch).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(launch).toHaveBeenCalledExactlyOnceWith('touchstart', 'touch');
  touch('touchend');
  // The browser may send these after a long press. They must neither open a second menu nor click
  // what lies under the finger.
  for (const type of ['mousedown', 'contextmenu', 'click']) {
    const event = mouse(type);
    send(event);
    expect(event.defaultPrevented, type).toBe(true);
  }
  expect(launch).toHaveBeenCalledOnce();
  expect(clicked).not.toHaveBeenCalled();

  // The dropping of clicks wears off, so a click one second later gets through.
  vi.advanceTimersByTime(1000);
  send(mouse('click'));
  expect(clicked).toHaveBeenCalledOnce();
});

it.each([
  ['when the hold has had its click', true],
  ['when the browser sends none for the hold', false],
])('lets a tap on the label of its content through, %s', (_, hasClick) => {
  // The label is outside the root, but a tap on a label makes the browser click its control, which
  // may be inside. The new touch must end the dropping of clicks, though no time has passed since
  // the hold.
  const label = document.createElement('label');
  document.body.append(label);
  touch('touchstart', [50, 50]);
  vi.advanceTimersByTime(750);
  touch('touchend');
  if (hasClick) send(mouse('click'));
  expect(clicked).not.toHaveBeenCalled();

  const finger = new Touch({ identifier: 0, target: label });
  label.dispatchEvent(new TouchEvent('touchstart', { bubbles: true, touches: [finger] }));
  label.dispatchEvent(new TouchEvent('touchend', { bubbles: true }));
  send(mouse('click'));
  expect(clicked).toHaveBeenCalledOnce();
});

it.each([
  ['moves', () => touch('touchmove', [50, 61])],
  ['is lifted', () => touch('touchend')],
  ['is joined by another', () => touch('touchstart', [50, 50], [90, 90])],
])('launches nothing when the finger %s', (_, interrupt) => {
  // Whoever else follows the finger may want it alone.
  for (const type of ['touchmove', 'touchend']) {
    // These events never bubble up from the button to the root, and yet they have to end the hold.
    document.querySelector('button')!.addEventListener(type, (event) => event.stopPropagation());
  }
  touch('touchstart', [50, 50]);
  vi.advanceTimersByTime(300);
  interrupt();
  vi.advanceTimersByTime(1000);
  expect(launch).not.toHaveBeenCalled();
});

it('launches once when the browser reports the long press itself', () => {
  touch('touchstart', [50, 50]);
  vi.advanceTimersByTime(500);
  // The browser's own report comes at 500 ms, before the timer is due at 750 ms, and must cancel
  // it. It counts as "touch" although the event is a mouse event, because a finger is down.
  send(mouse('contextmenu'));
  vi.advanceTimersByTime(1000);
  expect(launch).toHaveBeenCalledExactlyOnceWith('contextmenu', 'touch');
});

it('launches only on the innermost element that opens a menu', () => {
  const button = document.querySelector('button') as HTMLElement;
  // The inner callback does nothing at all, and still the root must not launch. The same holds
  // below when the callback cancels the event, for a right click as well as for a hold.
  GestureUtils.startDetectContextMenuGesture(button, () => {});
  send(mouse('contextmenu'));
  expect(launch).toHaveBeenCalledOnce();

  GestureUtils.startDetectContextMenuGesture(button, (event) => event.preventDefault());
  send(mouse('contextmenu'));
  touch('touchstart', [50, 50]);
  vi.advanceTimersByTime(1000);
  expect(launch).toHaveBeenCalledOnce();
  // The clean-up after each test covers only the root, so the button's detection is stopped here.
  GestureUtils.stopDetectContextMenuGesture(button);
});
