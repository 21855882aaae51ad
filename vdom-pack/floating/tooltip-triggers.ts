import type { Handlers } from '../input/toggle';

/** What holds a tip open. */
type Trigger = 'pointer' | 'focus' | 'touch';

export interface Point {
  x: number;
  y: number;
}

/** Called with whether anything holds the tip open, and where the pointer is. */
type TriggerListener = (isOn: boolean, anchor: HTMLElement, pointer?: Point) => void;

/**
 * The handlers of an element with a tip, and of the tip, onto which the pointer may move. What they know renders
 * nothing: a page has hundreds of tips that are closed.
 */
export function makeTriggers(tell: TriggerListener): { anchorHandlers: Handlers; tipHandlers: Handlers } {
  const active = new Set<Trigger>();
  let anchor: HTMLElement;
  const set = (trigger: Trigger, isOn: boolean, pointer?: Point) => {
    if (isOn) active.add(trigger);
    else active.delete(trigger);
    if (anchor) tell(active.size > 0, anchor, pointer);
  };
  const setFromAnchor = (trigger: Trigger, isOn: boolean) => (event: Event) => {
    anchor = event.currentTarget as HTMLElement;
    set(trigger, isOn);
  };
  const handlePointer = (event: PointerEvent) => {
    anchor = event.currentTarget as HTMLElement;
    // What a finger holds down counts as a touch.
    if (event.pointerType !== 'touch') set('pointer', true, { x: event.clientX, y: event.clientY });
  };
  return {
    anchorHandlers: {
      onPointerEnter: handlePointer,
      onPointerMove: handlePointer,
      onPointerLeave: () => set('pointer', false),
      onTouchStart: setFromAnchor('touch', true),
      onTouchEnd: () => set('touch', false),
      onTouchCancel: () => set('touch', false),
      onFocusIn(event: FocusEvent) {
        anchor = event.currentTarget as HTMLElement;
        // Whoever has pressed the element sees what it does.
        set('focus', (event.target as Element).matches(':focus-visible'));
      },
      onFocusOut: () => set('focus', false),
    },
    tipHandlers: {
      onPointerEnter: () => set('pointer', true),
      onPointerLeave: () => set('pointer', false),
    },
  };
}
