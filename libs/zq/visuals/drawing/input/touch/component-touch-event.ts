import type { LumoTouch, LumoTouchEvent } from '../../events/event-wrappers';
import type { Displayable } from '../../scene/displayable';

/** What a finger does, in terms of what is drawn: it is held, comes to things and leaves them, and taps. */
export class ComponentTouchEvent {
  static readonly TOUCH_HOLD_START_TYPE = 'touchHoldStart';
  static readonly TOUCH_HOLD_MOVE_TYPE = 'touchHoldMove';
  static readonly TOUCH_HOLD_END_TYPE = 'touchHoldEnd';
  static readonly TOUCH_HOVER_OVER_TYPE = 'touchHoverOver';
  static readonly TOUCH_HOVER_OUT_TYPE = 'touchHoverOut';
  static readonly TOUCH_CLICK_TYPE = 'touchClick';
  static readonly TOUCH_DOUBLE_CLICK_TYPE = 'touchDoubleClick';

  /** On taps, the end of the touch. */
  touchEvent?: LumoTouchEvent;

  /**
   * @param relatedTarget where the finger comes from or goes to; for taps, what was there when the finger came down, if
   * that was drawn anew since
   * @param nativeEvent nothing when the touch was interrupted
   */
  constructor(
    readonly type: string,
    readonly touch: LumoTouch,
    public target: Displayable | null,
    readonly relatedTarget: Displayable | null,
    private readonly nativeEvent: TouchEvent | null,
  ) {}

  getNativeEvent(): TouchEvent | null {
    return this.nativeEvent;
  }
}
