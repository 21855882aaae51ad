/*
 * Plays the user's hands in tests by sending DOM events to a drawing. Places count from the top
 * left of the container and are turned into page coordinates just before sending. Mouse events and
 * new fingers go to the element that the browser finds at that point, so the tests need a real
 * layout.
 */
import { Context, type ReadingDirection } from 'zqs/zqlumo-toolkit';

/** In pixels of the drawing. */
type Place = readonly [x: number, y: number];

/** An empty drawing on the page, 400 by 300 pixels large, which can have the keyboard. */
export function makeContext(direction: ReadingDirection = 'ltr'): Context {
  // Nothing here removes the host. A later one lies over the earlier ones at the same place and so
  // gets the events.
  const host = document.createElement('div');
  host.tabIndex = 0;
  host.style.cssText = 'position: absolute; left: 20px; top: 10px; width: 400px; height: 300px';
  document.body.append(host);
  const context = new Context(host);
  context.setReadingDirection(direction);
  return context;
}

function send(context: Context, type: string, [x, y]: Place): void {
  const { left, top } = context.getContainer().getBoundingClientRect();
  const at = { clientX: left + x, clientY: top + y };
  // There is no element at a point outside the browser's view, for instance at x = -60. The
  // document gets the event then, as a drag must go on there.
  const target = document.elementFromPoint(at.clientX, at.clientY) ?? document;
  target.dispatchEvent(new MouseEvent(type, { ...at, bubbles: true, cancelable: true }));
}

/** Presses the mouse at the first place, moves it to the others and lets go. */
export function drag(context: Context, start: Place, ...others: Place[]): void {
  send(context, 'mousedown', start);
  for (const place of others) send(context, 'mousemove', place);
  send(context, 'mouseup', others.at(-1) ?? start);
}

export function click(context: Context, place: Place): void {
  // Browsers derive no click from a dispatched press and release, so it is sent separately.
  drag(context, place);
  send(context, 'click', place);
}

export function press(context: Context, keyCode: number, init: KeyboardEventInit = {}): void {
  for (const type of ['keydown', 'keyup']) {
    const event = new KeyboardEvent(type, { keyCode, bubbles: true, cancelable: true, ...init });
    context.getContainer().dispatchEvent(event);
  }
}

/** Brings fingers to places on the drawing, all at once. They stay until `lift`. */
export function makeFingers(context: Context) {
  // The fingers that are down. A finger's index is also its identifier, so callers must name them
  // in the same order each time.
  let touches: Touch[] = [];
  const { left, top } = context.getContainer().getBoundingClientRect();
  const tell = (type: string, changedTouches: Touch[]) => {
    // Fingers on the same element share one event.
    for (const target of new Set(changedTouches.map((touch) => touch.target))) {
      const targetTouches = touches.filter((touch) => touch.target === target);
      const init = { touches, targetTouches, changedTouches, bubbles: true, cancelable: true };
      target.dispatchEvent(new TouchEvent(type, init));
    }
  };
  const make = ([x, y]: Place, identifier: number) => {
    const [clientX, clientY] = [left + x, top + y];
    // A finger keeps the element on which it came down, wherever it moves, as real touches do.
    const target = touches[identifier]?.target ?? document.elementFromPoint(clientX, clientY) ?? document;
    const at = { clientX, clientY, pageX: clientX, pageY: clientY, screenX: clientX, screenY: clientY };
    return new Touch({ identifier, target, ...at });
  };
  return {
    press(...places: Place[]): void {
      touches = places.map(make);
      tell('touchstart', touches);
    },
    move(...places: Place[]): void {
      touches = places.map(make);
      tell('touchmove', touches);
    },
    /** The last that came down goes first. */
    lift(): void {
      // Taken out before the event is sent, because `touchend` lists just the fingers that remain.
      // With none down, nothing is sent.
      const finger = touches.pop();
      if (finger) tell('touchend', [finger]);
    },
  };
}
