import {
  Agent,
  EventManager,
  KeyboardHandler,
  type LogicalObject,
  LumoKeyboardEvent,
} from 'zqs/zqlumo-toolkit';
import type { LumoGauge } from './gauge';

/** Lets the arrow keys change the value of a gauge. Enter and Tab say that it is the right one. */
export class LumoGaugeKeyboardHandler extends KeyboardHandler {
  constructor(
    eventManager: EventManager,
    private readonly _gauge: LumoGauge,
  ) {
    super(eventManager);
  }

  /** The arrow keys lead to other values, never to other objects. */
  override processKeyDown(event: LumoKeyboardEvent): LogicalObject | null {
    // Who has just come here by a key is told of its release too.
    if (event.type !== LumoKeyboardEvent.KEYDOWN || !this._gauge.IsInteractive()) return null;
    const { keyCode } = event;
    if (keyCode === LumoKeyboardEvent.ENTER || keyCode === LumoKeyboardEvent.TAB)
      this._gauge.__commitValueChange();
    const direction = this.#getDirection(keyCode);
    if (direction === 0) return null;
    this._gauge.__startValueChange();
    if (direction > 0) this._gauge.__increaseValue();
    else this._gauge.__decreaseValue();
    EventManager.consumeEvent(event);
    return null;
  }

  #getDirection(keyCode: number): number {
    const isRtl = Agent.isRightToLeft(this._gauge.getCtx());
    switch (keyCode) {
      case LumoKeyboardEvent.UP_ARROW:
        return 1;
      case LumoKeyboardEvent.DOWN_ARROW:
        return -1;
      case LumoKeyboardEvent.RIGHT_ARROW:
        return isRtl ? -1 : 1;
      case LumoKeyboardEvent.LEFT_ARROW:
        return isRtl ? 1 : -1;
      default:
        return 0;
    }
  }
}
