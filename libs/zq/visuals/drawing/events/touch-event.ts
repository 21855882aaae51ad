import { Obj } from '../scene/obj';
import { BaseEvent } from './base-event';

/** One finger on the screen. */
export class LumoTouch extends Obj<[nativeTouch: Touch]> {
  declare clientX: number;
  declare clientY: number;
  declare screenX: number;
  declare screenY: number;
  declare pageX: number;
  declare pageY: number;
  /** The element that the finger came down on, also when it has moved away. */
  declare target: EventTarget;
  declare identifier: number;

  override Init(nativeTouch: Touch): void {
    super.Init(nativeTouch);
    this.clientX = nativeTouch.clientX;
    this.clientY = nativeTouch.clientY;
    this.screenX = nativeTouch.screenX;
    this.screenY = nativeTouch.screenY;
    this.pageX = nativeTouch.pageX;
    this.pageY = nativeTouch.pageY;
    this.target = nativeTouch.target;
    // The first finger is number 0.
    this.identifier = Number.isFinite(nativeTouch.identifier) ? nativeTouch.identifier : 1;
  }
}

export class LumoTouchEvent extends BaseEvent<TouchEvent> {
  static readonly TOUCHCANCEL = 'touchcancel';
  static readonly TOUCHEND = 'touchend';
  static readonly TOUCHMOVE = 'touchmove';
  static readonly TOUCHSTART = 'touchstart';

  declare touches: LumoTouch[];
  declare targetTouches: LumoTouch[];
  declare changedTouches: LumoTouch[];
  declare private touchManager: object | null;
  declare private touchHoldBlocked: boolean;

  override Init(nativeEvent: TouchEvent): void {
    super.Init(nativeEvent);
    // Whoever waits for the end of a touch must hear of it either way. The native event tells them apart.
    if (this.type === LumoTouchEvent.TOUCHCANCEL) this.type = LumoTouchEvent.TOUCHEND;
    this.touches = LumoTouchEvent.createTouchArray(nativeEvent.touches);
    this.targetTouches = LumoTouchEvent.createTouchArray(nativeEvent.targetTouches);
    this.changedTouches = LumoTouchEvent.createTouchArray(nativeEvent.changedTouches);
    this.touchManager = null;
    this.touchHoldBlocked = false;
  }

  static createTouchArray(touches: ArrayLike<Touch>): LumoTouch[] {
    return Array.from(touches, (touch) => new LumoTouch(touch));
  }

  /** The touch manager that processes the event, if there is one. */
  getTouchManager(): object | null {
    return this.touchManager;
  }

  setTouchManager(touchManager: object): void {
    this.touchManager = touchManager;
  }

  /** Keeps this touch from becoming a press and hold. */
  blockTouchHold(): void {
    this.touchHoldBlocked = true;
  }

  isTouchHoldBlocked(): boolean {
    return this.touchHoldBlocked;
  }

  /** Whether no finger was on the screen before. */
  isInitialTouch(): boolean {
    return this.type === LumoTouchEvent.TOUCHSTART && this.touches.length === this.changedTouches.length;
  }
}
