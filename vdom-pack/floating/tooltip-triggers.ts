import type { Handlers } from '../input/toggle';

/** What holds a tip open. */
type Trigger = 'pointer' | 'focus' | 'touch';

export interface Point {
  x: number;
  y: number;
}

interface TriggerListener {
  /** Called once when the first of these begins, and once when the last has ended. */
  toggle(isOn: boolean): void;
  /** Called with the element that has the tip, and with where the pointer is. */
  move(anchor: HTMLElement, pointer?: Point): void;
}

/**
 * The handlers of an element with a tip, and of the tip, onto which the pointer may move. What they know renders
 * nothing: a page has hundreds of tips that are closed.
 * @param hidesOnPress whether the tip has told enough once the user presses the element
 */
export function makeTriggers({ toggle, move }: TriggerListener, hidesOnPress: () => boolean) {
  const active = new Set<Trigger>();
  let isOn = false;
  let isPressed = false;
  const update = () => {
    if (isOn === active.size > 0) return;
    isOn = !isOn;
    toggle(isOn);
  };
  const start = (trigger: Trigger) => {
    active.add(trigger);
    update();
  };
  const end = (trigger: Trigger) => () => {
    active.delete(trigger);
    update();
  };
  const endTouch = end('touch');
  const handlePointer = ({ pointerType, currentTarget, clientX, clientY }: PointerEvent) => {
    // A finger counts for as long as it is down.
    if (pointerType === 'touch' || isPressed) return;
    move(currentTarget as HTMLElement, { x: clientX, y: clientY });
    start('pointer');
  };
  const anchorHandlers: Handlers = {
    onPointerEnter: handlePointer,
    onPointerMove: handlePointer,
    onPointerDown() {
      isPressed = hidesOnPress();
      if (isPressed) end('pointer')();
    },
    onPointerLeave() {
      isPressed = false;
      end('pointer')();
    },
    onTouchStart({ currentTarget, target }: TouchEvent) {
      move(currentTarget as HTMLElement);
      start('touch');
      // What is drawn anew under a finger takes the end of the touch along, out of the element.
      for (const type of ['touchend', 'touchcancel'])
        target?.addEventListener(type, endTouch, { once: true });
    },
    onTouchEnd: endTouch,
    onTouchCancel: endTouch,
    onFocusIn({ currentTarget, target }: FocusEvent) {
      // Whoever has pressed the element sees what it does.
      if (active.has('touch') || !(target as Element).matches(':focus-visible')) return;
      move(currentTarget as HTMLElement);
      start('focus');
    },
    onFocusOut: end('focus'),
  };
  const tipHandlers: Handlers = {
    onPointerEnter: () => start('pointer'),
    onPointerLeave: end('pointer'),
  };
  /** For an element that hears nothing for a while, not even that the pointer goes. */
  const reset = () => {
    active.clear();
    update();
  };
  return { anchorHandlers, tipHandlers, reset };
}
