/*
 * Checks the classes by which a component shows that one of its elements is hovered, pressed or
 * focused. A test builds a small pad in the page, hands elements to the component through
 * `_AddHoverable`, `_AddActiveable` or `_focusable`, then fires events and reads the classes.
 * Synthetic events fix the exact order of steps; a real pointer is moved where the hovered element
 * leaves the page and returns.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { __registerWidget, BaseComponent } from 'zqs/zqcomponentcore';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';

class Pad extends BaseComponent {}
__registerWidget('zq.zqTestPad', BaseComponent, Pad);

/** A pad with a key `b` inside its row `p`, both of which show that they are pressed. */
function createPad() {
  const element = $('<div><p><b tabindex="0"></b></p></div>').appendTo(document.body);
  (element as unknown as { zqTestPad(): void }).zqTestPad();
  // The instance is stored under namespace and name joined by a hyphen, while the registration
  // joins them by a dot.
  return { pad: element.data('zq-zqTestPad') as Pad, row: element.find('p'), key: element.find('b') };
}

/** The mouse goes over an element from outside it, or leaves it for the page, or presses or releases there. */
function mouse(type: 'mouseover' | 'mouseout' | 'mousedown' | 'mouseup', target: JQuery | Node): void {
  const node = target instanceof Node ? target : target[0];
  // jQuery derives mouseenter and mouseleave from these events and skips moves whose
  // `relatedTarget` is inside the element, which the body never is.
  node.dispatchEvent(new MouseEvent(type, { bubbles: true, relatedTarget: document.body }));
}

it('shows that the mouse is over an element, unless it is disabled', () => {
  const { pad, key } = createPad();
  const afterToggle = vi.fn();
  pad._AddHoverable({ element: key, afterToggle });
  mouse('mouseover', key);
  expect(key.hasClass('zq-hover')).toBe(true);
  key.addClass('zq-disabled');
  mouse('mouseout', key);
  expect(key.hasClass('zq-hover')).toBe(false);
  mouse('mouseover', key);
  expect(key.hasClass('zq-hover')).toBe(false);
  // Three mouse events make two calls: leaving is reported although the key is disabled, the entry
  // after it is not.
  expect(afterToggle.mock.calls).toEqual([['mouseenter'], ['mouseleave']]);

  key.removeClass('zq-disabled');
  pad._RemoveHoverable(key);
  mouse('mouseover', key);
  expect(key.hasClass('zq-hover')).toBe(false);
});

it('notices that the mouse is elsewhere when the element comes back to the page', async () => {
  const { pad, row, key } = createPad();
  const afterToggle = vi.fn();
  row.css('padding', 40);
  pad._AddHoverable({ element: key.text('Key'), afterToggle });
  await userEvent.hover(key[0]);
  expect(key.hasClass('zq-hover')).toBe(true);
  key.detach();
  await userEvent.hover(row[0]);
  // Nothing is awaited between this and the check, so the stale class has to be gone as soon as
  // the key is back.
  row.append(key);
  expect(key.hasClass('zq-hover')).toBe(false);
  expect(afterToggle.mock.calls).toEqual([['mouseenter'], ['mouseleave']]);
});

it('shows that an element is pressed while the pointer stays on it', () => {
  const { pad, row, key } = createPad();
  pad._AddActiveable(key);
  pad._AddActiveable(row);
  const isActive = () => key.hasClass('zq-active');
  mouse('mousedown', key);
  expect(isActive() && row.hasClass('zq-active')).toBe(true);
  mouse('mouseout', key);
  expect(isActive()).toBe(false);
  mouse('mouseover', key);
  expect(isActive()).toBe(true);
  mouse('mouseout', key);
  // The button is let go outside the key. That ends the press, so coming back must not revive it.
  mouse('mouseup', document);
  mouse('mouseover', key);
  expect(isActive()).toBe(false);
});

it('follows a touch, and not the mouse events that a browser makes up after it', () => {
  vi.spyOn(DomUtils, 'isTouchSupported').mockReturnValue(true);
  const { pad, row, key } = createPad();
  pad._AddActiveable(key);
  pad._AddActiveable(row);
  pad._AddHoverable(key);
  const touch = (type: string) => key[0].dispatchEvent(new TouchEvent(type, { bubbles: true }));

  touch('touchstart');
  expect(key.hasClass('zq-active')).toBe(true);
  touch('touchend');
  mouse('mouseover', key);
  mouse('mousedown', key);
  // An empty attribute rules out `zq-hover` and `zq-active` at once.
  expect(key.attr('class')).toBe('');
  mouse('mouseup', key);

  pad._RemoveActiveable(key);
  pad._RemoveActiveable(row);
  // The event bubbles from the key to the row, so one touch tests both removals.
  touch('touchstart');
  expect(key.hasClass('zq-active') || row.hasClass('zq-active')).toBe(false);
});

it('shows the focus until the component forgets the element or ends', () => {
  const { pad, key } = createPad();
  pad._focusable({ element: key, applyHighlight: true });
  key[0].focus();
  expect(key.hasClass('zq-focus')).toBe(true);
  key[0].blur();
  expect(key.hasClass('zq-focus')).toBe(false);

  key[0].focus();
  pad.destroy();
  expect(key.hasClass('zq-focus')).toBe(false);
  // Focusing an element that already has focus fires no event, so it is blurred first.
  key[0].blur();
  key[0].focus();
  expect(key.hasClass('zq-focus')).toBe(false);
});
