import { vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { onNextTask } from 'zqs/zqtimerutils';

export interface Finger {
  /** Pixels in the page's window. */
  x: number;
  y: number;
  id?: number;
}

let isTouching = false;

/** Lets the browser believe that fingers are on its screen: all of those that are there after the event. */
export async function touch(type: 'Start' | 'Move' | 'End' | 'Cancel', ...fingers: Finger[]): Promise<void> {
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth);
  // The test's page may be shown smaller than it is.
  const scale = frame.width / innerWidth;
  const touchPoints = fingers.map(({ x, y, id = 0 }) => ({
    x: frame.x + x * scale,
    y: frame.y + y * scale,
    id,
  }));
  isTouching = fingers.length > 0;
  // Of an interruption browsers may tell later than they answer.
  const isTold =
    type === 'Cancel' &&
    new Promise<void>((resolve) => {
      window.addEventListener('touchcancel', () => onNextTask(resolve), { capture: true, once: true });
    });
  await cdp().send('Input.dispatchTouchEvent', { type: `touch${type}`, touchPoints });
  await isTold;
  // Browsers tell of moves once a frame.
  if (type === 'Move') await new Promise<void>((resolve) => requestAnimationFrame(() => onNextTask(resolve)));
}

/** Touches a place for no time, however slow the machine is: a finger that stays does something else. */
export async function tap(finger: Finger): Promise<void> {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    await touch('Start', finger);
    await touch('End');
    vi.runAllTimers();
  } finally {
    vi.useRealTimers();
  }
}

/** For a test that may have failed with a finger on the screen. */
export async function liftFingers(): Promise<void> {
  if (isTouching) await touch('End');
}

/** Moves one finger over an element, so far that it is fast also on a busy machine. */
export function flick(element: Element, clientX: number, clientY: number): void {
  const send = (type: string, x: number, y: number) => {
    const point = new Touch({ identifier: 1, target: element, clientX: x, clientY: y });
    const touches = type === 'touchend' ? [] : [point];
    // Browsers let nobody cancel the end of a touch that has moved.
    const cancelable = type !== 'touchend' || Math.hypot(clientX, clientY) === 0;
    element.dispatchEvent(
      new TouchEvent(type, { bubbles: true, cancelable, touches, changedTouches: [point] }),
    );
  };
  send('touchstart', 0, 0);
  send('touchmove', clientX / 2, clientY / 2);
  send('touchmove', clientX, clientY);
  send('touchend', clientX, clientY);
}
