import type { LumoTouch, LumoTouchEvent } from '../../events/event-wrappers';
import type { Displayable } from '../../scene/displayable';

/** For what a finger does in place of a pointer. */
export const HOVER_TOUCH_KEY = 'hoverTouch';

export type FingerMoveListener = (event: LumoTouchEvent, touch: LumoTouch) => void;

/** @param event nothing when the finger was taken away from the listener before it was lifted */
export type FingerEndListener = (event: LumoTouchEvent | null, touch: LumoTouch, claim: FingerClaim) => void;

/** Somebody follows a finger. */
export interface FingerClaim {
  touchId: number;
  /** What the finger is claimed for. */
  touchObj: string;
  /** What is described instead of what lies under the finger. */
  tooltipObjOverride?: Displayable | null;
  /** Fingers of several groupings together show no tip. */
  grouping?: string | null;
  type?: string | null;
  allowTooltips: boolean;
  moveListener?: FingerMoveListener | null;
  endListener?: FingerEndListener | null;
  listenerObj?: unknown;
}

/** Who follows which fingers, in the order in which they asked for them. */
export class FingerClaims {
  #claims: FingerClaim[] = [];

  add(claim: FingerClaim): void {
    this.#claims.push(claim);
  }

  isEmpty(): boolean {
    return this.#claims.length === 0;
  }

  clear(): void {
    this.#claims = [];
  }

  /** Without a key, all claims of the finger. */
  find(touchId: number, key?: string): FingerClaim[] {
    return this.#claims.filter(
      (claim) => claim.touchId === touchId && (key === undefined || claim.touchObj === key),
    );
  }

  findFingers(key: string): number[] {
    const claims = this.#claims.filter((claim) => claim.touchObj === key);
    return [...new Set(claims.map(({ touchId }) => touchId))];
  }

  findTipping(): FingerClaim[] {
    return this.#claims.filter(({ allowTooltips }) => allowTooltips);
  }

  /** Gives what was removed. */
  remove(touchId: number, key: string): FingerClaim[] {
    const removed = this.find(touchId, key);
    this.#claims = this.#claims.filter((claim) => !removed.includes(claim));
    return removed;
  }
}
