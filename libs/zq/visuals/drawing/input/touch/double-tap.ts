import { PRESS_TOLERANCE } from 'zqs/zqpressandhold';
import { LumoTimer } from '../../animation/timer';
import type { LumoContext } from '../../scene/rendering-context';
import type { TouchRecord } from './touch-records';

/** Milliseconds between two taps. With a screen reader people need longer than with their hands alone. */
const DOUBLE_TAP_TIME = 600;

/** Tells which taps follow another one at the same place. */
export class DoubleTap {
  readonly #timer: LumoTimer;
  #last: TouchRecord | null = null;

  constructor(context: LumoContext) {
    this.#timer = new LumoTimer(context, DOUBLE_TAP_TIME, this.stop, this, 1);
  }

  /** Notes a tap, and says whether it is the second one. */
  note(tap: TouchRecord): boolean {
    const isSecond = this.isFollowedBy(tap);
    this.stop();
    if (isSecond) return true;
    this.#last = tap;
    this.#timer.start();
    return false;
  }

  /** Whether a tap would be the second one. */
  isFollowedBy({ x, y }: TouchRecord): boolean {
    const last = this.#last;
    return last !== null && Math.max(Math.abs(last.x - x), Math.abs(last.y - y)) <= PRESS_TOLERANCE;
  }

  stop(): void {
    this.#timer.reset();
    this.#last = null;
  }
}
