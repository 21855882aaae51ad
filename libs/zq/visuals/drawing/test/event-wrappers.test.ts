/*
 * Follows native browser events into the drawing's own event objects. The mouse case goes through
 * real DOM dispatch and two listeners, while the touch, wheel and key cases hand a value straight
 * to the factory, the wheel reader or the keyboard wrapper. The expectations show where the
 * wrappers deliberately differ from the browser: one modifier stands in for another, a cancel
 * becomes an end, and key codes follow the typed character.
 */
import { describe, expect, it } from 'vitest';
import { DomEventFactory, LumoKeyboardEvent, type LumoMouseEvent, LumoTouch } from '../events/event-wrappers';
import { readWheelAmount } from '../events/wheel-amount';
import { Rect } from '../shapes/rect';
import { makeContext } from './make-context';

describe('events', () => {
  it('of the mouse are shared by all who hear of them in one drawing', () => {
    const context = makeContext();
    const shape = new Rect(context, 0, 0, 10, 10);
    context.getStage().addChild(shape);
    const heard: LumoMouseEvent[] = [];
    const listener = (event: LumoMouseEvent) => heard.push(event);
    shape.addEvtListener('click', listener);
    context.getStage().addEvtListener('click', listener);
    // The click is sent to the shape's own element, so it must bubble for the listener on the
    // stage to hear it as well.
    shape.getElem().dispatchEvent(new MouseEvent('click', { bubbles: true, metaKey: true }));
    expect(heard).toHaveLength(2);
    // Both listeners get the very same object, not two equal ones, so whatever one listener sets
    // on the event is there for the next.
    expect(heard[0]).toBe(heard[1]);
    // Only the Meta key was held, yet ctrlKey reads true: handlers that test ctrlKey react to
    // either key.
    expect(heard[0]).toMatchObject({ target: shape, ctrlKey: true, type: 'click' });
  });

  it('of fingers end when they are interrupted', () => {
    const context = makeContext();
    const finger = new Touch({ identifier: 0, target: context.getContainer(), pageX: 5 });
    const native = new TouchEvent('touchcancel', { changedTouches: [finger] });
    const event = DomEventFactory.newEvent(native, context);
    expect(event).toMatchObject({ type: 'touchend', changedTouches: [{ identifier: 0, pageX: 5 }] });
    // Calling the factory twice with one native touch event builds two wrappers, so newEvent by
    // itself does not provide the sharing seen with the mouse.
    expect(DomEventFactory.newEvent(native, context)).not.toBe(event);
    // A missing identifier falls back to 1, while the 0 above stays 0. The fallback must therefore
    // test for undefined and not merely for a falsy value.
    expect(new LumoTouch({ identifier: undefined } as unknown as Touch).identifier).toBe(1);
  });

  // A positive deltaY yields a negative count: 30 pixels give -2 and 3 lines give -3. The
  // wheelDelta fields keep their sign and count 40 to the line, so -120 gives -3, and wheelDeltaY
  // wins over a deltaY beside it. Pages cannot be told in lines and give undefined.
  it.each([
    ['an older browser', { wheelDeltaY: -120, deltaY: 100 }, -3],
    ['pixels', { deltaY: 30, deltaMode: 0 }, -2],
    ['lines', { deltaY: 3, deltaMode: 1 }, -3],
    ['pages', { deltaY: 1, deltaMode: 2 }, undefined],
    ['a browser that knows no axes', { wheelDelta: 40 }, 1],
    ['nothing but a detail', { detail: 2 }, 2],
  ])('of a wheel tell the lines, from %s', (_, event, lines) => {
    expect(readWheelAmount(event).wheelDelta).toBe(lines);
  });

  // The typed character outranks the raw code. By code alone, 56 would be the digit 8, and 226
  // could not tell < from >, since both come from one key.
  it.each([
    ['[', 'AltGr and 8', 56, LumoKeyboardEvent.OPEN_BRACKET],
    [']', 'AltGr and 9', 57, LumoKeyboardEvent.CLOSE_BRACKET],
    ['<', 'a key of its own', 226, LumoKeyboardEvent.OPEN_ANGLED_BRACKET],
    ['>', 'the same with Shift', 226, LumoKeyboardEvent.CLOSE_ANGLED_BRACKET],
    ['≤', 'Alt and the American key', 188, LumoKeyboardEvent.OPEN_ANGLED_BRACKET],
    ['+', 'Shift and 1', 49, LumoKeyboardEvent.NUMPAD_PLUS],
    ['-', 'the key of 6', 54, LumoKeyboardEvent.NUMPAD_MINUS],
  ])('know %s also where it is %s', (key, _, keyCode, expected) => {
    expect(new LumoKeyboardEvent(new KeyboardEvent('keydown', { key, keyCode })).keyCode).toBe(expected);
  });

  it('tell plus from equals and minus from underscore', () => {
    const press = (keyCode: number, shiftKey = false) => ({ keyCode, shiftKey });
    // These functions are taken off the class and called bare, so they must not rely on `this`.
    const { isEquals, isMinus, isPlus, isUnderscore, NUMPAD_MINUS, NUMPAD_PLUS, WEBKIT_MINUS, WEBKIT_PLUS } =
      LumoKeyboardEvent;
    // The main-keyboard key carries both = and +, so Shift decides there; the numpad plus needs no
    // Shift.
    expect([
      isPlus(press(WEBKIT_PLUS)),
      isPlus(press(WEBKIT_PLUS, true)),
      isPlus(press(NUMPAD_PLUS)),
    ]).toEqual([false, true, true]);
    expect([isEquals(press(WEBKIT_PLUS)), isEquals(press(WEBKIT_PLUS, true))]).toEqual([true, false]);
    expect([isMinus(press(WEBKIT_MINUS, true)), isMinus(press(NUMPAD_MINUS, true))]).toEqual([false, true]);
    expect(isUnderscore(press(WEBKIT_MINUS, true))).toBe(true);
  });
});
