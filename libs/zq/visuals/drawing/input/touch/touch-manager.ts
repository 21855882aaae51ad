import { PRESS_TOLERANCE } from 'zqs/zqpressandhold';
import { type LumoTouch, LumoTouchEvent } from '../../events/event-wrappers';
import { type EventCallback, ListenerList } from '../../scene/listener-list';
import type { LumoContext } from '../../scene/rendering-context';
import { SvgDocumentUtils } from '../../scene/svg-document-utils';
import { isInterruption } from '../event-info';
import { ClaimedFingers } from './claimed-fingers';
import { ComponentTouchEvent } from './component-touch-event';
import { DoubleTap } from './double-tap';
import { HOVER_TOUCH_KEY } from './finger-claims';
import { TouchHold } from './touch-hold';
import { isCancelled, makeTouchRecord, moveTouchRecord } from './touch-records';

/** Tells what the fingers on one component do: which of them tap, are held or move over things. */
export class TouchManager extends ClaimedFingers {
  static readonly HOVER_TOUCH_KEY = HOVER_TOUCH_KEY;
  static readonly PREV_HOVER_OBJ = 'prevHoverObj';
  static readonly TOUCH_MODE = 'touchMode';
  static readonly TOUCH_MODE_DEFAULT = 'default';
  static readonly TOUCH_MODE_LONG_PRESS = 'longPress';

  readonly #listeners = new Map<string, ListenerList>();
  readonly #hold: TouchHold;
  readonly #doubleTap: DoubleTap;
  /** The last finger on a control in the drawing. */
  readonly #controlTap: DoubleTap;

  /** @param onIdle called when nobody follows a finger any more */
  constructor(
    readonly id: string,
    context: LumoContext,
    onIdle: () => void,
  ) {
    super(onIdle);
    this.#hold = new TouchHold(context, this);
    this.#doubleTap = new DoubleTap(context);
    this.#controlTap = new DoubleTap(context);
  }

  /** The first of three steps for each event. Between them the event manager does what can't wait. */
  preEventBubble(event: LumoTouchEvent): void {
    event.setTouchManager(this);
    if (event.type === LumoTouchEvent.TOUCHSTART) this.processTouchStart(event);
    else if (event.type === LumoTouchEvent.TOUCHMOVE) this.processTouchMove(event);
    else this.processTouchEnd(event);
  }

  /** Hears of fingers that a control follows. A second tap there means the control too, wherever that is by then. */
  noteControlTouch({ changedTouches }: LumoTouchEvent): void {
    this.#controlTap.stop();
    for (const touch of changedTouches) this.#controlTap.note(makeTouchRecord(touch, false));
  }

  processTouchStart(event: LumoTouchEvent): true {
    for (const touch of event.changedTouches) {
      this.records.set(touch.identifier, makeTouchRecord(touch, isInterruption(event.getNativeEvent())));
    }
    const isHovering = this.getTouchIdsForObj(TouchManager.HOVER_TOUCH_KEY).length > 0;
    if (isHovering || this.#hold.isBlocked()) event.blockTouchHold();
    return true;
  }

  processTouchMove(event: LumoTouchEvent): void {
    for (const touch of event.changedTouches) {
      const record = this.records.get(touch.identifier);
      if (record) moveTouchRecord(record, touch, PRESS_TOLERANCE);
    }
    // Several fingers that move mean the view, and none of them taps, though it may rest.
    const records = [...this.records.values()];
    if (records.length > 1 && records.some(({ touchMoved }) => touchMoved))
      for (const record of records) record.fireClick = false;
  }

  processTouchEnd(event: LumoTouchEvent): true {
    for (const touch of event.changedTouches) {
      const record = this.records.get(touch.identifier);
      if (!record?.fireClick) continue;
      const isQuick = record.touchMode === TouchManager.TOUCH_MODE_DEFAULT && !record.touchMoved;
      const { startTarget: start, isDisplaced } = record;
      const end = isDisplaced ? start : SvgDocumentUtils.elementFromTouch(touch);
      record.currentObj = end;
      // New data may have come in during the touch.
      const isThere = end === start || start?.getElem().isConnected === false;
      record.fireClick = isQuick && !isCancelled(event) && isThere;
    }
    return true;
  }

  /** Tells of what the event completes, such as a tap. */
  fireLogicalEvents(event: LumoTouchEvent): void {
    this.#hold.follow(event);
    if (event.type === LumoTouchEvent.TOUCHMOVE) {
      this.processAssociatedTouchMove(event, TouchManager.HOVER_TOUCH_KEY);
    } else if (event.type === LumoTouchEvent.TOUCHEND) {
      if (isCancelled(event)) for (const touch of event.changedTouches) this.#takeAway(touch);
      else this.processAssociatedTouchEnd(event, TouchManager.HOVER_TOUCH_KEY);
      for (const touch of event.changedTouches) this.#tap(event, touch);
    }
  }

  /** Forgets the fingers that have left. */
  postEventBubble(event: LumoTouchEvent): void {
    if (event.type !== LumoTouchEvent.TOUCHEND) return;
    for (const { identifier } of event.changedTouches) {
      this.records.delete(identifier);
      // Somebody may have kept the event from those who claimed the finger.
      for (const key of this.getClaimedKeys(identifier)) this.removeTooltipInfo(identifier, key);
    }
  }

  /** Takes all fingers away from what follows them, and forgets them. */
  takeAllAway(): void {
    for (const { startTouch } of this.records.values()) this.#takeAway(startTouch);
    this.reset();
  }

  /** For what handles touches without the manager. */
  reset(): void {
    this.#hold.abandon();
    this.#hold.release();
    this.records.clear();
    this.claims.clear();
  }

  /** Ends all waiting for a component that goes. */
  destroy(): void {
    this.reset();
    this.#doubleTap.stop();
    this.#controlTap.stop();
  }

  /** Takes the finger that rests for one that is held. */
  startTouchHold(): void {
    this.#hold.start();
  }

  /** Lets the touch that has begun not become a hold. */
  resetTouchHold(): void {
    this.#hold.abandon();
  }

  /** Takes held fingers away from what follows them. */
  cancelTouchHold(): void {
    for (const id of this.getTouchIdsForObj(TouchManager.HOVER_TOUCH_KEY)) {
      const record = this.records.get(id);
      if (!record) continue;
      this.performAssociatedTouchEnd(record.startTouch, TouchManager.HOVER_TOUCH_KEY, null);
      this.records.delete(id);
    }
    this.#hold.abandon();
  }

  /** Keeps fingers that zoom from being held. */
  blockTouchHold(): void {
    this.#hold.block(true);
  }

  unblockTouchHold(): void {
    this.#hold.block(false);
  }

  addTouchEventListener(type: string, callback: EventCallback, receiver?: unknown): void {
    let listeners = this.#listeners.get(type);
    if (!listeners) {
      listeners = new ListenerList();
      this.#listeners.set(type, listeners);
    }
    listeners.add(callback, receiver);
  }

  removeTouchEventListener(type: string, callback: EventCallback, receiver?: unknown): void {
    this.#listeners.get(type)?.remove(callback, receiver);
  }

  FireListener(event: ComponentTouchEvent): void {
    this.#listeners.get(event.type)?.fire(event);
  }

  #takeAway(touch: LumoTouch): void {
    for (const key of this.getClaimedKeys(touch.identifier)) this.performAssociatedTouchEnd(touch, key, null);
  }

  #tap(event: LumoTouchEvent, touch: LumoTouch): void {
    const record = this.records.get(touch.identifier);
    if (!record?.fireClick || this.#controlTap.isFollowedBy(record)) return;
    const types = [ComponentTouchEvent.TOUCH_CLICK_TYPE];
    if (this.#doubleTap.note(record)) types.push(ComponentTouchEvent.TOUCH_DOUBLE_CLICK_TYPE);
    const { startTarget: start, currentObj: end } = record;
    for (const type of types) {
      const before = end === start ? null : start;
      const tap = new ComponentTouchEvent(type, touch, end, before, event.getNativeEvent());
      tap.touchEvent = event;
      this.FireListener(tap);
    }
  }
}
