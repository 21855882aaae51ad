import type { ActionableMode } from 'zqs/zqactionablemode';
import { disableAllFocusableElements } from 'zqs/zqkeyboardfocus-utils';
import { LumoKeyboardEvent } from '../events/event-wrappers';
import type { EventManager } from './event-manager';
import type { LogicalObject } from './logical-object';

/** Lets the keyboard work with the controls inside one object. */
export type ControlsMode = Pick<ActionableMode, 'isOn' | 'enter' | 'handleKey'>;

const MODE_KEYS = [LumoKeyboardEvent.TAB, LumoKeyboardEvent.F2, LumoKeyboardEvent.ESCAPE];

type Manager = Pick<EventManager, 'getCtx' | 'GetLogicalObject' | 'setFocusObj'>;

/**
 * Leaves keys to the controls that applications have put into a drawing. A mode leads the keyboard there and out again;
 * without one, only a pointer gets there.
 */
export class InnerControls {
  mode?: ControlsMode;
  /** What the mode was last entered for. */
  #content?: Element | null;
  /** Whether the key that is down has led out of a control. */
  hasLeft = false;

  constructor(private readonly manager: Manager) {}

  /**
   * Whether a press has nothing more to do with the drawing.
   * @param focus the object that the keyboard is at
   */
  takePress(event: LumoKeyboardEvent, focus: LogicalObject | null): boolean {
    const isForControl = this.#isForControl(event);
    const hasLed = isForControl ? this.#leadOut(event) : this.#leadIn(event, focus);
    if (hasLed) {
      event.preventDefault();
      event.stopPropagation();
    }
    return isForControl || hasLed;
  }

  takeRelease(event: LumoKeyboardEvent): boolean {
    // Popups around the drawing close when Escape is let go.
    if (this.hasLeft) event.stopPropagation();
    this.hasLeft = false;
    return this.#isForControl(event);
  }

  #isForControl(event: LumoKeyboardEvent): boolean {
    return event.getNativeEvent().target !== this.manager.getCtx().getContainer();
  }

  #leadIn({ keyCode }: LumoKeyboardEvent, focus: LogicalObject | null): boolean {
    // Some controls may have come late, and Tab shall leave the drawing.
    if (keyCode === LumoKeyboardEvent.TAB && this.mode) {
      disableAllFocusableElements(this.manager.getCtx().getContainer());
    }
    return keyCode === LumoKeyboardEvent.F2 && this.#enter(focus);
  }

  #leadOut(event: LumoKeyboardEvent): boolean {
    const { mode } = this;
    if (!mode || !MODE_KEYS.includes(event.keyCode)) return false;
    const object = this.manager.GetLogicalObject(event.target);
    // A pointer leads in too, and new data may have drawn the object anew.
    if (!mode.isOn() || this.#content !== object?.getTargetElem?.()) this.#enter(object);
    if (!mode.handleKey(event.getNativeEvent())) return false;
    this.hasLeft = !mode.isOn();
    if (this.hasLeft && object) this.manager.setFocusObj(object);
    return true;
  }

  #enter(object?: LogicalObject | null): boolean {
    this.#content = object?.getTargetElem?.();
    return Boolean(this.#content && this.mode?.enter(this.#content));
  }
}
