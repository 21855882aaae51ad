import { LumoKeyboardEvent, type LumoMouseEvent, type LumoTouchEvent } from '../events/event-wrappers';
import { isMadeUp } from '../events/mouse-event';
import { KeyboardEvents } from '../input/keyboard-events';
import { Agent } from '../page/agent';
import { Container } from '../scene/container';
import type { EventCallback } from '../scene/listener-list';
import type { LumoContext } from '../scene/rendering-context';
import { SelectionEffectUtils } from '../shapes/selection-effect-utils';
import { keepPresses } from './control-presses';
import { ControlTip } from './control-tip';

export type ButtonEvent = LumoMouseEvent | LumoTouchEvent | LumoKeyboardEvent;

/** @param button the one that was pressed */
export type ButtonCallback = (event: ButtonEvent, button: ControlButton) => void;

/** What buttons inside a drawing do, however they look. */
export abstract class ControlButton extends Container {
  protected isOver = false;
  protected isDown = false;
  #isEnabled = false;
  #isToggleEnabled = false;
  #isToggled = false;
  readonly #tip = new ControlTip(this);

  /** @param callbackObj what the callback is called on */
  constructor(
    context: LumoContext,
    id: unknown,
    protected readonly callback: ButtonCallback | null | undefined,
    protected readonly callbackObj: unknown,
  ) {
    super(context, 'g', id);
    // Without a callback, the component around the button hears of its presses.
    if (callback) keepPresses(this);
  }

  isEnabled(): boolean {
    return this.#isEnabled;
  }

  setEnabled(isEnabled: boolean): void {
    if (isEnabled === this.#isEnabled) return;
    this.#isEnabled = isEnabled;
    this.isOver = false;
    this.isDown = false;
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
    return this.#tip.text;
  }

  /** Also names the button for screen readers. Without a tooltip, its owner does that. */
  setTooltip(tooltip?: string | null): void {
    this.#tip.text = tooltip || null;
    if (!tooltip) return;
    // The button never becomes the active item of the drawing, for which others wait with this.
    this.setAriaRole('button', true);
    this.setAriaProperty('label', tooltip, true);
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

  OnMouseOver(event: LumoMouseEvent): void {
    // A finger has no way to leave the button again.
    this.isOver = !isMadeUp(event);
    this.showState();
  }

  OnMouseOut(event: LumoMouseEvent): void {
    // A state may have taken the place of another one under the pointer.
    if (this.getElem().contains(event.getNativeEvent().relatedTarget as Node | null)) return;
    this.isOver = false;
    this.isDown = false;
    this.showState();
  }

  OnMouseDown(_event: LumoMouseEvent): void {
    this.isDown = true;
    this.showState();
  }

  OnMouseUp(_event: LumoMouseEvent): void {
    this.isDown = false;
    this.showState();
  }

  override _release(): void {
    this.#tip.hide();
    super._release();
  }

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
