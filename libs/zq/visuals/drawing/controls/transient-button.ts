import type { LumoFocusEvent, LumoMouseEvent } from '../events/event-wrappers';
import { Agent } from '../page/agent';
import type { IconStyle } from '../page/image-urls';
import type { EventCallback } from '../scene/listener-list';
import type { LumoContext } from '../scene/rendering-context';
import { Circle } from '../shapes/circle';
import type { ButtonCallback } from './control-button';
import { IconButton } from './icon-button';

function createGround(context: LumoContext, radius: number): Circle {
  const ground = new Circle(context, radius, radius, radius);
  ground.setInvisibleFill();
  return ground;
}

/** A round button that is there only while the user is at the component, with the pointer or the keyboard. */
export class TransientButton extends IconButton {
  /** In pixels. */
  static readonly _DEFAULT_RADIUS = 18;

  #isFocused = false;
  #isHovered = false;

  constructor(
    context: LumoContext,
    style: IconStyle,
    size: number,
    callback?: ButtonCallback | null,
    callbackObj?: unknown,
  ) {
    const { _DEFAULT_RADIUS: r } = TransientButton;
    const icon = { style, size, pos: { x: r, y: r } };
    super(context, 'outlined', icon, createGround(context, r), null, callback, callbackObj);
    const stage = context.getStage();
    // The event manager keeps the focus from those who listen later.
    for (const [type, listener] of this.#getStageListeners())
      stage.addEvtListener(type, listener, true, this);
    this.#update();
  }

  override _release(): void {
    const stage = this.context.getStage();
    for (const [type, listener] of this.#getStageListeners())
      stage.removeEvtListener(type, listener, true, this);
    super._release();
  }

  #getStageListeners(): [type: string, listener: EventCallback][] {
    const focus: [string, EventCallback][] = [
      ['focus', this.#followFocus],
      ['blur', this.#followFocus],
    ];
    if (Agent.isTouchDevice()) return focus;
    return [...focus, ['mouseover', this.#followPointer], ['mouseout', this.#followPointer]];
  }

  #followFocus({ type }: LumoFocusEvent): void {
    this.#isFocused = type === 'focus';
    this.#update();
  }

  #followPointer({ type, relatedTarget }: LumoMouseEvent): void {
    // On its way over the component the pointer leaves one thing for another.
    this.#isHovered = type === 'mouseover' || relatedTarget?.getCtx() === this.context;
    this.#update();
  }

  #update(): void {
    this.setVisible(this.#isFocused || this.#isHovered || Agent.isTouchDevice());
  }
}
