import type { LumoTouch, LumoTouchEvent } from '../../events/event-wrappers';
import type { Point } from '../../geometry/point';
import type { Displayable } from '../../scene/displayable';
import {
  type FingerClaim,
  FingerClaims,
  type FingerEndListener,
  type FingerMoveListener,
} from './finger-claims';
import { getAveragePosition, measurePinch, type PinchFigures, type TouchRecord } from './touch-records';

/** Decides whether to follow a finger that has just come down, and claims it by `saveProcessedTouch`. */
export type TouchStartListener = (event: LumoTouchEvent, touch: LumoTouch) => void;

/** The fingers on one component, and who follows which of them. */
export abstract class ClaimedFingers {
  protected readonly records = new Map<number, TouchRecord>();
  protected readonly claims = new FingerClaims();

  /** @param onIdle called when nobody follows a finger any more */
  constructor(private readonly onIdle: () => void) {}

  processAssociatedTouchAttempt(
    event: LumoTouchEvent,
    _key: string,
    listener: TouchStartListener,
    receiver?: unknown,
  ): void {
    for (const touch of event.changedTouches) listener.call(receiver, event, touch);
  }

  /**
   * Claims a finger.
   * @param touchObj the key for what it is claimed
   * @param tooltipObjOverride what is described instead of what lies under the finger
   * @param grouping fingers of several groupings together show no tip
   */
  saveProcessedTouch(
    touchId: number | null | undefined,
    touchObj: string,
    tooltipObjOverride?: Displayable | null,
    grouping?: string | null,
    type?: string | null,
    moveListener?: FingerMoveListener | null,
    endListener?: FingerEndListener | null,
    listenerObj?: unknown,
  ): boolean {
    if (touchId == null || Number.isNaN(touchId)) return false;
    const listeners = { moveListener, endListener, listenerObj };
    this.claims.add({
      touchId,
      touchObj,
      tooltipObjOverride,
      grouping,
      type,
      allowTooltips: true,
      ...listeners,
    });
    return true;
  }

  getTouchIdsForObj(key: string): number[] {
    return this.claims.findFingers(key);
  }

  /** What a finger is claimed for. */
  getClaimedKeys(touchId: number): string[] {
    return [...new Set(this.claims.find(touchId).map(({ touchObj }) => touchObj))];
  }

  getStartTargetsByIds(ids: readonly number[]): (Displayable | null)[] {
    return ids.map((id) => this.records.get(id)?.startTarget ?? null);
  }

  processAssociatedTouchMove(event: LumoTouchEvent, key: string): void {
    for (const touch of event.changedTouches) {
      for (const { moveListener, listenerObj } of this.claims.find(touch.identifier, key)) {
        moveListener?.call(listenerObj, event, touch);
      }
    }
  }

  processAssociatedTouchEnd(event: LumoTouchEvent, key: string): void {
    for (const touch of event.changedTouches) this.performAssociatedTouchEnd(touch, key, event);
  }

  /** @param event nothing when the finger is taken away from those who claimed it */
  performAssociatedTouchEnd(touch: LumoTouch, key: string, event: LumoTouchEvent | null): void {
    for (const claim of this.removeTooltipInfo(touch.identifier, key)) {
      claim.endListener?.call(claim.listenerObj, event, touch, claim);
    }
  }

  getTouchInfo(id: number): TouchRecord | undefined {
    return this.records.get(id);
  }

  static getTouchById(id: number, touches: readonly LumoTouch[]): LumoTouch | undefined {
    return touches.find(({ identifier }) => identifier === id);
  }

  setTooltipEnabled(touchId: number, enabled: boolean): void {
    for (const claim of this.claims.find(touchId)) claim.allowTooltips = enabled;
  }

  /** Removes the claims of a finger and gives them. */
  removeTooltipInfo(touchId: number, key: string): FingerClaim[] {
    const removed = this.claims.remove(touchId, key);
    if (removed.length > 0 && this.claims.isEmpty()) this.onIdle();
    return removed;
  }

  /** The fingers that show a tip together, and what it describes. */
  getTooltipInfo(): { touchIds: number[]; tooltipTarget: Displayable | null } {
    const claims = this.claims.findTipping();
    const isOneGroup = claims.every(({ grouping }) => grouping === claims[0].grouping);
    const last = claims.at(-1);
    const under = last ? this.records.get(last.touchId)?.currentObj : null;
    return {
      touchIds: isOneGroup ? claims.map(({ touchId }) => touchId) : [],
      tooltipTarget: last?.tooltipObjOverride ?? under ?? null,
    };
  }

  calcAveragePosition(ids: readonly number[]): Point {
    return getAveragePosition(this.#findRecords(ids));
  }

  getMultiTouchData(ids: readonly number[]): PinchFigures | null {
    const [first, second] = this.#findRecords(ids);
    if (ids.length !== 2 || !second || (first.dx === 0 && second.dy === 0)) return null;
    return measurePinch(first, second);
  }

  #findRecords(ids: readonly number[]): TouchRecord[] {
    return ids.map((id) => this.records.get(id)).filter((record) => record !== undefined);
  }
}
