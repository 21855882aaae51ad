/**
 * Has two fingers that open or close on a trackpad turn the wheel with Control held, as in other browsers, so that
 * drawings zoom. Safari tells of a gesture instead, and enlarges the page where nobody takes it.
 */

interface GestureEvent extends MouseEvent {
  /** Since the start of the gesture. */
  scale: number;
}

/** By so many units of the wheel, drawings enlarge things to 2.7 times their size, which is e. */
const UNITS = 800;

let isTaken = false;
let lastScale = 1;

/** @returns whether somebody has taken it */
function turnWheel({ clientX, clientY }: MouseEvent, deltaY: number, units: number): boolean {
  const place = { clientX, clientY, view: window };
  const kind = { ctrlKey: true, bubbles: true, cancelable: true, composed: true };
  const event = new WheelEvent('wheel', { ...place, ...kind, deltaY });
  // Drawings read the older field. The constructor would leave out what is less than a whole unit.
  Object.defineProperty(event, 'wheelDeltaY', { value: units });
  return document.elementFromPoint(clientX, clientY)?.dispatchEvent(event) === false;
}

/** Asks by a turn that changes nothing. Later the page could no longer be kept from growing. */
function beginPinch(event: Event): void {
  lastScale = 1;
  isTaken = !event.defaultPrevented && turnWheel(event as GestureEvent, 0, -Number.EPSILON);
  if (!isTaken) return;
  event.preventDefault();
  // What is drawn anew under the fingers takes the gesture along, out of the document.
  event.target?.addEventListener('gesturechange', followPinch);
}

function followPinch(event: Event): void {
  const { scale, target, currentTarget } = event as GestureEvent;
  const isOnItsWay = currentTarget !== document && (target as Node).isConnected;
  if (!isTaken || isOnItsWay || event.defaultPrevented) return;
  event.preventDefault();
  const growth = Math.log(scale / lastScale);
  lastScale = scale;
  turnWheel(event as GestureEvent, -100 * growth, UNITS * growth);
}

// Phones send these events, too, but fingers on a screen are heard of as touches.
if (navigator.maxTouchPoints === 0) {
  document.addEventListener('gesturestart', beginPinch);
  document.addEventListener('gesturechange', followPinch);
}
