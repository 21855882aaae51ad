import { LumoTimer } from '../animation/timer';
import type { LumoMouseEvent } from '../events/event-wrappers';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { isNear } from '../scene/svg-document-utils';

/** Milliseconds after which a click counts alone. Browsers take two for a double click that are further apart. */
const SINGLE_CLICK_TIME = 250;

/** Holds back clicks where double clicks mean something else, until hardly a second one will follow. */
export class ClickTiming {
  readonly #timer: LumoTimer;
  #saved: LumoMouseEvent | null = null;
  /** Also one that counts already. */
  #last: LumoMouseEvent | null = null;
  /** Whether the last click was at the place of the one before, and on the same thing. */
  #isSecond = false;

  constructor(
    context: LumoContext,
    private readonly onClick: (event: LumoMouseEvent) => void,
    private readonly isSameItem: (before: Displayable | null, now: Displayable | null) => boolean,
  ) {
    this.#timer = new LumoTimer(context, SINGLE_CLICK_TIME, this.#finish, this, 1);
  }

  /** Called by a press that can't be the second one of a double click. */
  forgetLast(): void {
    this.#last = null;
    this.#isSecond = false;
  }

  note(event: LumoMouseEvent): void {
    const last = this.#last;
    this.#last = event;
    this.#isSecond = last !== null && isNear(last, event) && this.isSameItem(last.target, event.target);
    if (this.#isSecond && this.#saved) return;
    this.#finish();
    this.#saved = event;
    this.#timer.start();
  }

  /** Whether both clicks of a double click meant the same. Then those that are held back don't count. */
  takeDouble(): boolean {
    const isDouble = this.#isSecond;
    if (isDouble) this.stop();
    return isDouble;
  }

  stop(): void {
    this.#timer.reset();
    this.#saved = null;
    this.forgetLast();
  }

  #finish(): void {
    const event = this.#saved;
    this.#timer.reset();
    this.#saved = null;
    if (event) this.onClick(event);
  }
}
