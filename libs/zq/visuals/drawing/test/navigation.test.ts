/*
 * Checks how the keyboard moves between places in a drawing, and how automated tests address parts
 * of it. The neighbour search gets plain stops with nothing but a box, so geometry alone decides,
 * while the key handling and the names run on a real context. That context is made anew before
 * each test, because some tests change it, for example its reading direction.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { Rectangle } from '../geometry/rectangle';
import type { LumoContext } from '../scene/rendering-context';
import { Rect } from '../shapes/rect';
import {
  Automation,
  EventManager,
  KeyboardHandler,
  LumoKeyboardEvent,
  type LumoKeyboardNavigable,
} from '../zqlumo-toolkit';
import { makeContext } from './make-context';

const { UP_ARROW, DOWN_ARROW, LEFT_ARROW, RIGHT_ARROW, SPACE } = LumoKeyboardEvent;

let context: LumoContext;

beforeEach(() => {
  context = makeContext();
});

/**
 * Only the box carries information. The stop names no neighbour itself, so the handler has to find
 * one from the list it is given.
 */
function makeStop(x: number, y: number, w = 10, h = 10): LumoKeyboardNavigable {
  return {
    getKeyboardBoundingBox: () => new Rectangle(x, y, w, h),
    getNextNavigable: () => null,
    getTargetElem: () => null,
    showKeyboardFocusEffect: () => {},
    hideKeyboardFocusEffect: () => {},
    isShowingKeyboardFocusEffect: () => false,
  };
}

describe('the nearest neighbour', () => {
  const [center, right, above, left, below] = [
    makeStop(100, 100),
    makeStop(150, 102),
    makeStop(100, 60),
    makeStop(40, 100),
    makeStop(104, 190),
  ];
  // Closer than all others, but on no key's way.
  const aslant = makeStop(112, 112);
  // The list holds center too, so the search has to pass over its own start. The centre of aslant
  // is about 17 away, against 40 for above, the nearest stop that lies straight along an axis.
  const all = [aslant, center, right, above, left, below];

  it.each([
    { key: RIGHT_ARROW, next: right },
    { key: LEFT_ARROW, next: left },
    { key: UP_ARROW, next: above },
    { key: SPACE, next: null },
  ])('by key $key lies that way', ({ key, next }) => {
    expect(KeyboardHandler.getNextNavigable(center, { keyCode: key }, all)).toBe(next);
  });

  it('can be one that only touches', () => {
    // The first spans y from 110 and so shares an edge with center, which ends there; the second
    // begins at 112. Measured between centres the second is still nearer, 9 against 10, so the two
    // searches must give different answers.
    const [touching, near] = [makeStop(90, 110, 30, 10), makeStop(103, 112, 4, 4)];
    const areas = [near, touching];
    expect(KeyboardHandler.getNextNavigable(center, { keyCode: DOWN_ARROW }, areas)).toBe(near);
    expect(KeyboardHandler.getNextAdjacentNavigable(center, { keyCode: DOWN_ARROW }, areas)).toBe(touching);
    expect(KeyboardHandler.getNextAdjacentNavigable(center, { keyCode: UP_ARROW }, areas)).toBeNull();
  });

  // All boxes are equally large, so the offset of their corners is that of their centres. At 150,
  // 186.6 the way is 100 long and leans 30 degrees from straight down, which doubles it; at 45
  // degrees it counts six times.
  it.each([
    { key: DOWN_ARROW, x: 100, y: 200, factor: 1 },
    { key: DOWN_ARROW, x: 150, y: 186.6, factor: 2 },
    { key: DOWN_ARROW, x: 200, y: 200, factor: 6 },
    { key: RIGHT_ARROW, x: 186.6, y: 150, factor: 2 },
    { key: RIGHT_ARROW, x: 200, y: 200, factor: 6 },
  ])('counts $factor times as far at $x, $y by key $key', ({ key, x, y, factor }) => {
    const distance = Math.hypot(x - 100, y - 100);
    expect(KeyboardHandler._calcDistanceAngleWeighted(makeStop(x, y), center, key)).toBeCloseTo(
      factor * distance,
    );
  });
});

it.each([
  { direction: 'ltr', first: 1 },
  { direction: 'rtl', first: 2 },
] as const)('the keyboard starts where people begin to read, $direction', ({ direction, first }) => {
  context.setReadingDirection(direction);
  // From the left, the two stops at x 10 come before the one at x 30, although that one is higher,
  // and the upper of the two wins. From the right, the one at x 30 is first.
  const stops = [makeStop(10, 50), makeStop(10, 20), makeStop(30, 0)];
  const handler = new KeyboardHandler(new EventManager(context));
  expect(handler.getDefaultNavigable(stops)).toBe(stops[first]);
  expect(handler.getDefaultNavigable([])).toBeNull();
});

it.each([
  { name: 'an arrow', init: { keyCode: RIGHT_ARROW }, taken: true },
  { name: 'F5', init: { keyCode: 116 }, taken: false },
  { name: 'Control and R', init: { keyCode: 82, ctrlKey: true }, taken: false },
])('the text that stands for no data takes all keys but those of the browser: $name', ({ init, taken }) => {
  const text = {};
  const cache = { getFromCache: () => text };
  const manager = new EventManager(context, null, null, { getOptionsCache: () => cache });
  // Unless the event is cancelable, defaultPrevented stays false whatever the handler does, and
  // the first row could not pass.
  const event = new globalThis.KeyboardEvent('keydown', { ...init, cancelable: true });
  expect(new KeyboardHandler(manager).processKeyDown(new LumoKeyboardEvent(event))).toBe(text);
  expect(event.defaultPrevented).toBe(taken);
});

it('automated tests find parts and the tip by their names', () => {
  class Names extends Automation {
    /**
     * The inherited method with the small first letter calls this hook for parts of the component.
     * It would answer 'bar' to anything, so the other results below show that the tip and elements
     * outside the drawing are settled without it.
     */
    override GetSubIdForDomElement = () => 'bar';
  }
  const rect = new Rect(context, 0, 0, 10, 10);
  context.getStage().addChild(rect);
  const names = new Names(rect);
  expect(names.getSubIdForDomElement(rect.getElem())).toBe('bar');
  const tip = names.getDomElementForSubId('tooltip') as Element;
  tip.append(document.createElement('b'));
  expect(names.getSubIdForDomElement(tip.querySelector('b'))).toBe('tooltip');
  expect(names.getSubIdForDomElement(document.body)).toBeNull();
});
