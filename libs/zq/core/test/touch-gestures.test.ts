/*
 * Drives the gesture recognizer with simulated flicks of a finger and compares the gestures that
 * its listeners receive. Each test starts with a fresh element and an empty list; recognize()
 * makes the listeners add to that list, in the order in which gestures arrive. The distances of
 * 5000 are meant to count as swipes, while 0 makes a tap.
 */
import { beforeEach, expect, it } from 'vitest';
import { type GestureType, type TouchGestureOptions, TouchGestures } from 'zqs/zqtouchgestures';
import { flick } from '../../test/fingers';

let element: HTMLElement;
let made: GestureType[];

beforeEach(() => {
  document.body.innerHTML = '<div></div>';
  element = document.querySelector('div') as HTMLElement;
  made = [];
});

function recognize(options: TouchGestureOptions, ...types: GestureType[]): TouchGestures {
  return new TouchGestures(element, options).on(types, ({ type }) => made.push(type));
}

it('recognizes swipes in the directions that it is asked for', () => {
  recognize({ swipe: 'left' }, 'swipeleft', 'swiperight', 'swipeup');
  // A listener alone is not enough: swiperight and swipeup are listened for, but the option allows
  // only left, so these two flicks add nothing.
  flick(element, 5000, 0);
  flick(element, 0, -5000);
  expect(made).toEqual([]);
  flick(element, -5000, 0);
  expect(made).toEqual(['swipeleft']);
});

it('takes a fast pan for a swipe as well, and a tap for neither', () => {
  recognize({ swipe: 'vertical', pan: 'vertical', tap: true }, 'tap', 'panstart', 'panend', 'swipeup');
  flick(element, 0, 0);
  flick(element, 0, -5000);
  // Sorted, because the order of panend and swipeup is not part of the promise. One tap among the
  // four entries shows that the long flick did not count as another.
  expect(made.sort()).toEqual(['panend', 'panstart', 'swipeup', 'tap']);
});

it('tells how far the finger has moved, and by which event', () => {
  const pans: unknown[] = [];
  new TouchGestures(element, { pan: 'horizontal' }).on('panend', ({ deltaX, pointerType, srcEvent }) =>
    pans.push([deltaX, pointerType, srcEvent.type]),
  );
  // The drift of 3 downwards does not keep the pan from being horizontal, and deltaX keeps its
  // sign: -40 is to the left.
  flick(element, -40, 3);
  expect(pans).toEqual([[-40, 'touch', 'touchend']]);
});

it.each([
  ['what is dragged sideways', 'touch-action: pan-y', ['up', 'down']],
  ['what is dragged anywhere', 'touch-action: none', []],
  ['a text at its start', 'overflow: auto', ['right', 'down']],
  ['a text from right to left at its start', 'overflow: auto; direction: rtl', ['left', 'down']],
  ['a text that is cut off', 'overflow: hidden', ['left', 'right', 'up', 'down']],
])('leaves to %s the finger that moves it', (_, style, expected) => {
  // The child of 90 pixels exceeds its parent of 50 both ways, so with overflow: auto there is
  // something to scroll. At the start of a left-to-right text, a finger going left or up scrolls
  // it, which leaves right and down as swipes.
  element.innerHTML = `<p style="width: 50px; height: 50px; ${style}"><b style="display: block; width: 90px; height: 90px">`;
  recognize({ swipe: 'all' }, 'swipeleft', 'swiperight', 'swipeup', 'swipedown');
  const part = element.querySelector('b')!;
  flick(part, -5000, 0);
  flick(part, 5000, 0);
  flick(part, 0, -5000);
  flick(part, 0, 5000);
  // The names must stand in the order of the flicks above: left, right, up, down.
  expect(made).toEqual(expected.map((way) => `swipe${way}`));
});

it('leaves the element as it was', () => {
  element.style.touchAction = 'manipulation';
  const gestures = recognize({ swipe: 'horizontal' }, 'swipeleft');
  // While horizontal swipes are recognized, the browser keeps just the vertical panning; destroy()
  // must bring back the inline value set before.
  expect(element.style.touchAction).toBe('pan-y');
  gestures.destroy();
  flick(element, -5000, 0);
  expect(made).toEqual([]);
  expect(element.style.touchAction).toBe('manipulation');
});
