import type { LumoContext } from '../scene/rendering-context';
import type { BaseEvent } from './base-event';
import { LumoFocusEvent } from './focus-event';
import { LumoKeyboardEvent } from './keyboard-event';
import { LumoMouseEvent } from './mouse-event';
import { LumoTouchEvent } from './touch-event';

const TOUCH_TYPES = new Set(['touchstart', 'touchmove', 'touchend', 'touchcancel']);
const KEY_TYPES = new Set(['keydown', 'keyup', 'keypress']);
const FOCUS_TYPES = new Set(['focus', 'focusin', 'focusout', 'blur']);

/** The event that each drawing got last. */
const lastEvents = new WeakMap<LumoContext, BaseEvent>();

export const DomEventFactory = {
  /**
   * The toolkit's form of an event. All who hear of one event of the mouse or the focus in a drawing share it, so that
   * they can leave each other marks; events of fingers and keys are made for each.
   */
  newEvent(nativeEvent: Event, context: LumoContext): BaseEvent {
    const { type } = nativeEvent;
    if (TOUCH_TYPES.has(type)) return new LumoTouchEvent(nativeEvent as TouchEvent);
    if (KEY_TYPES.has(type)) return new LumoKeyboardEvent(nativeEvent as KeyboardEvent);
    const last = lastEvents.get(context);
    if (last?.getNativeEvent() === nativeEvent) return last;
    const event = FOCUS_TYPES.has(type)
      ? new LumoFocusEvent(nativeEvent as FocusEvent)
      : new LumoMouseEvent(nativeEvent as MouseEvent);
    lastEvents.set(context, event);
    return event;
  },
};
