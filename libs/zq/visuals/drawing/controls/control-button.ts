import { LumoKeyboardEvent, type LumoMouseEvent, type LumoTouchEvent } from '../events/event-wrappers';
import { KeyboardEvents } from '../input/keyboard-events';
import { Agent } from '../page/agent';
import { Container } from '../scene/container';
import type { EventCallback } from '../scene/listener-list';
import type { LumoContext } from '../scene/rendering-context';
import { SelectionEffectUtils } from '../shapes/selection-effect-utils';

export type ButtonEvent = LumoMouseEvent | LumoTouchEvent | LumoKeyboardEvent;

/** @param button the one that was pressed */
export type ButtonCallback = (event: ButtonEvent, button: ControlButton) => void;

/** What buttons inside a drawing do, however they look. */
export abstract class ControlButton extends Container {
  #isEnabled = false;
  #isToggleEnabled = false;
  #isToggled = false;
  #tooltip: string | null = null;

  /** @param callbackObj what the callback is called on */
  constructor(
    context: LumoContext,
    id: unknown,
    protected readonly callback: ButtonCallback | null | undefined,
    protected readonly callbackObj: unknown,
  ) {
    super(context, 'g', id);
  }

  isEnabled(): boolean {
    return this.#isEnabled;
  }

  setEnabled(isEnabled: boolean): void {
    if (isEnabled === this.#isEnabled) return;
    this.#isEnabled = isEnabled;
    for (const [type, callback] of this.#getListeners()) {
      if (isEnabled) this.addEvtListener(type, callback, { passive: false }, this);
      else this.removeEvtListener(type, callback, false, this);
    }
    this.setCursor(isEnabled ? SelectionEffectUtils.getSelectingCursor() : null);
    this.showState();
  }

  /** Whether the button stays pressed until the next click. */
  isToggleEnabled(): boolean {
    return this.#isToggleEnabled;
  }

  setToggleEnabled(isToggleEnabled: boolean): void {
    this.#isToggleEnabled = isToggleEnabled;
    this.showState();
  }

  isToggled(): boolean {
    return this.#isToggled;
  }

  setToggled(isToggled: boolean): void {
    this.#isToggled = isToggled;
    this.showState();
  }

  getTooltip(): string | null {
    return this.#tooltip;
  }

  /** Also names the button for screen readers. Without a tooltip, its owner does that. */
  setTooltip(tooltip?: string | null): void {
    this.#tooltip = tooltip ?? null;
    if (!tooltip) return;
    this.setAriaRole('button');
    this.setAriaProperty('label', tooltip);
  }

  /** Lets Enter and Space press the button. */
  handleKeyboardEvent(event: LumoKeyboardEvent): void {
    const isPress = event.keyCode === LumoKeyboardEvent.ENTER || event.keyCode === LumoKeyboardEvent.SPACE;
    if (isPress && this.#isEnabled) this.press(event);
  }

  OnClick(event: LumoMouseEvent | LumoTouchEvent): void {
    if (this.#isToggleEnabled) this.setToggled(!this.#isToggled);
    this.press(event);
  }

  abstract OnMouseOver(event: LumoMouseEvent): void;
  abstract OnMouseOut(event: LumoMouseEvent): void;
  abstract OnMouseDown(event: LumoMouseEvent): void;
  abstract OnMouseUp(event: LumoMouseEvent): void;

  /** Lets the user see the state that has changed. */
  protected abstract showState(): void;

  protected press(event: ButtonEvent): void {
    if (!this.callback) return;
    this.callback.call(this.callbackObj, event, this);
    KeyboardEvents.consumeEvent(event);
  }

  #getListeners(): [type: string, callback: EventCallback][] {
    return [
      ['mouseover', this.OnMouseOver],
      ['mouseout', this.OnMouseOut],
      ['mousedown', this.OnMouseDown],
      ['mouseup', this.OnMouseUp],
      [Agent.isTouchDevice() ? 'touchstart' : 'click', this.OnClick],
    ];
  }
}
