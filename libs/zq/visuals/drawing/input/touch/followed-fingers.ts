/**
 * Hears of fingers until they are lifted. Their events go to what they came down on, also when that was drawn anew under
 * them and its events no longer reach the component.
 */
export class FollowedFingers {
  readonly #targets = new Map<EventTarget, AbortController>();

  constructor(private readonly onEvent: (event: Event) => void) {}

  /** @param event the start of a touch */
  follow({ target }: TouchEvent): void {
    if (!target || this.#targets.has(target)) return;
    const listening = new AbortController();
    this.#targets.set(target, listening);
    const hear = (event: Event) => {
      const isOver = event.type !== 'touchmove' && (event as TouchEvent).targetTouches.length === 0;
      if (isOver) this.#leave(target);
      this.onEvent(event);
    };
    for (const type of ['touchmove', 'touchend', 'touchcancel']) {
      target.addEventListener(type, hear, { signal: listening.signal, passive: false });
    }
  }

  release(): void {
    for (const target of this.#targets.keys()) this.#leave(target);
  }

  #leave(target: EventTarget): void {
    this.#targets.get(target)?.abort();
    this.#targets.delete(target);
  }
}
