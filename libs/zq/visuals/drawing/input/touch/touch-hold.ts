import { LumoTimer } from '../../animation/timer';
import { type LumoTouch, LumoTouchEvent } from '../../events/event-wrappers';
import type { Displayable } from '../../scene/displayable';
import type { LumoContext } from '../../scene/rendering-context';
import { SvgDocumentUtils } from '../../scene/svg-document-utils';
import { ComponentTouchEvent } from './component-touch-event';
import { HOVER_TOUCH_KEY } from './finger-claims';
import type { TouchManager } from './touch-manager';
import type { TouchRecord } from './touch-records';

/** Milliseconds after which a resting finger takes the place of a pointer. */
const HOLD_TIME = 200;

interface PlacedTouch {
  touch: LumoTouch;
  event: LumoTouchEvent;
}

/** Lets one finger at a time do what a pointer does by hovering: rest first, and then move over things. */
export class TouchHold {
  readonly #timer: LumoTimer;
  /** Leaves the page time for other things, since what a finger shows changes the drawing again. */
  readonly #lookTimer: LumoTimer;
  /** Hears when things are drawn anew. */
  readonly #drawing = new MutationObserver(() => this.#lookTimer.start());
  /** The touch that may become a hold. */
  #pending: PlacedTouch | null = null;
  /** The last that the held finger has told. */
  #held: PlacedTouch | null = null;
  #isBlocked = false;

  constructor(
    private readonly context: LumoContext,
    private readonly manager: TouchManager,
  ) {
    this.#timer = new LumoTimer(context, HOLD_TIME, this.start, this, 1);
    this.#lookTimer = new LumoTimer(context, 0, this.#lookAgain, this, 1);
  }

  isBlocked(): boolean {
    return this.#isBlocked;
  }

  block(isBlocked: boolean): void {
    this.#isBlocked = isBlocked;
    if (isBlocked) this.abandon();
  }

  /** A finger that moves or ends, or is joined by another one, doesn't become a hold any more. */
  follow(event: LumoTouchEvent): void {
    if (event.type === LumoTouchEvent.TOUCHSTART) {
      this.abandon();
      if (event.touches.length === 1 && !event.isTouchHoldBlocked()) this.#wait(event);
    } else if (this.#pending) {
      const record = this.manager.getTouchInfo(this.#pending.touch.identifier);
      if (event.type === LumoTouchEvent.TOUCHEND || record?.touchMoved) this.abandon();
    }
  }

  abandon(): void {
    this.#timer.reset();
    this.#pending = null;
  }

  /** Forgets the finger that is held. */
  release(): void {
    this.#drawing.disconnect();
    this.#lookTimer.stop();
    this.#held = null;
  }

  start(): void {
    const pending = this.#pending;
    this.abandon();
    if (!pending) return;
    const { touch, event } = pending;
    const record = this.manager.getTouchInfo(touch.identifier);
    if (!record) return;
    for (const key of this.manager.getClaimedKeys(touch.identifier)) {
      if (key !== HOVER_TOUCH_KEY) this.manager.performAssociatedTouchEnd(touch, key, null);
    }
    record.touchMode = 'longPress';
    const key = HOVER_TOUCH_KEY;
    this.manager.saveProcessedTouch(touch.identifier, key, null, key, key, this.#move, this.#end, this);
    this.#fire(ComponentTouchEvent.TOUCH_HOLD_START_TYPE, touch, event, record.startTarget);
    this.#hover(event, touch, record);
    this.#held = pending;
    this.#drawing.observe(this.context.getContainer(), { childList: true, subtree: true });
  }

  #wait(event: LumoTouchEvent): void {
    this.#pending = { touch: event.touches[0], event };
    this.#timer.start();
  }

  /** Finds what has come under the finger without a move, such as new data. */
  #lookAgain(): void {
    if (!this.#held) return;
    const { touch, event } = this.#held;
    const record = this.manager.getTouchInfo(touch.identifier);
    const target = SvgDocumentUtils.elementFromTouch(touch);
    if (!record || target === record.currentObj) return;
    record.currentObj = target;
    this.manager.processAssociatedTouchMove(event, HOVER_TOUCH_KEY);
  }

  #move(event: LumoTouchEvent, touch: LumoTouch): void {
    this.#held = { touch, event };
    const record = this.manager.getTouchInfo(touch.identifier);
    const target = record?.currentObj ?? null;
    if (record) this.#hover(event, touch, record);
    this.#fire(ComponentTouchEvent.TOUCH_HOLD_MOVE_TYPE, touch, event, target);
    // The page would scroll under the finger.
    event.preventDefault();
  }

  /** Tells what the finger has left and what it has come to. */
  #hover(event: LumoTouchEvent, touch: LumoTouch, record: TouchRecord): void {
    const { prevHoverObj: previous, currentObj: target } = record;
    if (target === previous) return;
    if (previous) this.#fire(ComponentTouchEvent.TOUCH_HOVER_OUT_TYPE, touch, event, previous, target);
    if (target) this.#fire(ComponentTouchEvent.TOUCH_HOVER_OVER_TYPE, touch, event, target, previous);
    record.prevHoverObj = target;
  }

  #end(event: LumoTouchEvent | null, touch: LumoTouch): void {
    this.release();
    const target = this.manager.getTouchInfo(touch.identifier)?.currentObj ?? null;
    this.#fire(ComponentTouchEvent.TOUCH_HOLD_END_TYPE, touch, event, target);
    event?.preventDefault();
  }

  #fire(
    type: string,
    touch: LumoTouch,
    event: LumoTouchEvent | null,
    target: Displayable | null,
    related: Displayable | null = null,
  ): void {
    const nativeEvent = event?.getNativeEvent() ?? null;
    this.manager.FireListener(new ComponentTouchEvent(type, touch, target, related, nativeEvent));
  }
}
