import { LumoTimer } from '../animation/timer';
import type { LumoMouseEvent } from '../events/event-wrappers';
import type { LumoContext } from '../scene/rendering-context';

/** Milliseconds in which a second click may follow. */
const DOUBLE_CLICK_TIME = 250;

/** Holds back clicks where double clicks mean something else, until no second one can follow. */
export class ClickTiming {
  readonly #timer: LumoTimer;
  #saved: LumoMouseEvent | null = null;
  #count = 0;

  constructor(
    context: LumoContext,
    private readonly onClick: (event: LumoMouseEvent) => void,
  ) {
    this.#timer = new LumoTimer(context, DOUBLE_CLICK_TIME, this.#finish, this, 1);
  }

  note(event: LumoMouseEvent): void {
    const isSecond = this.#saved?.pageX === event.pageX && this.#saved.pageY === event.pageY;
    if (isSecond) {
      this.#count += 1;
      return;
    }
    this.#finish();
    this.#saved = event;
    this.#count = 1;
    this.#timer.start();
  }

  /** Whether both clicks were at the same place. Then neither counts as a single one. */
  takeDouble(): boolean {
    const isDouble = this.#count === 2;
    if (isDouble) this.stop();
    this.#count = 0;
    return isDouble;
  }

  stop(): void {
    this.#timer.reset();
    this.#saved = null;
    this.#count = 0;
  }

  #finish(): void {
    const event = this.#saved;
    this.#timer.reset();
    this.#saved = null;
    if (event) this.onClick(event);
  }
}
