/*
 * Checks the pure functions that translate and test placement names, and the state machine that
 * shows and hides a tooltip. Nothing is rendered; tables of names or event sequences go in and
 * plain values are compared.
 */
import { expect, it } from 'vitest';
import {
  cornerPlacement,
  isOfPlacementType,
  logicalSide,
  type Placement,
  positionToPlacement,
  reverseLogicalSide,
} from '../floating/placements';
import { getNextState, type TooltipEvent } from '../floating/tooltip-states';

it.each([
  ['top', 'top', 'top'],
  ['bottom-end', 'bottom-end', 'bottom-end'],
  ['start', 'left', 'right'],
  ['start-top', 'left-start', 'right-start'],
  ['start-bottom', 'left-end', 'right-end'],
  ['end', 'right', 'left'],
  ['end-bottom', 'right-end', 'left-end'],
])('translates %s into %s and %s, and back', (placement, ltr, rtl) => {
  expect(logicalSide(placement, 'ltr')).toBe(ltr);
  // The corner suffix is dropped on the way, so the way back gives the plain name.
  expect(logicalSide(`${placement}-corner`, 'rtl')).toBe(rtl);
  expect(reverseLogicalSide(ltr, 'ltr')).toBe(placement);
  expect(reverseLogicalSide(rtl, 'rtl')).toBe(placement);
});

it('takes nothing else for a placement', () => {
  // An unknown name falls back to the bottom.
  expect(logicalSide('middle', 'ltr')).toBe('bottom');
  const others = ['left', 'right-start', 'top-corner', 'corner', 7, null];
  expect(others.filter(isOfPlacementType)).toEqual([]);
  expect(['end', 'end-top', 'end-top-corner'].every(isOfPlacementType)).toBe(true);
});

it.each([
  ['bottom-end', 'bottom-end', undefined],
  ['top-start-corner', 'top-start', -100],
  ['bottom-end-corner', 'bottom-end', 100],
  ['end-top-corner', 'end-top', -40],
  ['start-bottom-corner', 'start-bottom', 40],
])('moves a panel at %s by its own size', (placement, plain, crossAxis) => {
  // Above or below, the panel moves by its width of 100, at the sides by its height of 40; towards
  // the start or top the offset is negative.
  const moved = cornerPlacement(placement as Placement, { width: 100, height: 40 });
  expect([moved.placement, moved.offset?.crossAxis]).toEqual([plain, crossAxis]);
});

it.each([
  ['end', 'end'],
  ['top-start', 'top-start-corner'],
  ['start-top', 'bottom'],
])('places a tip for the position %s at %s', (position, placement) => {
  expect(positionToPlacement(position)).toBe(placement);
});

it.each<[string, TooltipEvent[]]>([
  ['unmounted', ['open', 'close']],
  ['mounted', ['open', 'timeout', 'transitionEnd']],
  ['mounted', ['open', 'timeout', 'transitionEnd', 'close', 'open']],
  ['unmounting', ['open', 'timeout', 'close', 'timeout']],
  ['mountPending', ['open', 'timeout', 'close', 'timeout', 'open', 'transitionEnd']],
  ['unmounted', ['open', 'timeout', 'disable', 'timeout', 'transitionEnd']],
])('has a tip %s after %j', (state, events) => {
  // Folds the events from 'unmounted' on. A tip mounts only after its timeout, and reopening
  // before the closing timeout keeps it mounted.
  expect(events.reduce(getNextState, 'unmounted')).toBe(state);
});
