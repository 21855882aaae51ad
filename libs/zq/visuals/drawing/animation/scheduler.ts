import type { Animator } from './animator';

/** Moves the animators of one drawing on, all by the same reading of the clock a frame. */
export class LumoScheduler {
  /** Frames of all drawings so far. */
  static _frameCount = 0;

  readonly #animators = new Set<Animator>();
  #frame: number | null = null;

  addScheduled(animator: Animator): void {
    this.#animators.add(animator);
  }

  removeScheduled(animator: Animator): void {
    this.#animators.delete(animator);
  }

  /** Asks for frames until nothing is left to move. */
  play(): void {
    if (this.#frame !== null) return;
    for (const animator of this.#animators) if (!animator.isRunning()) animator.play();
    this.#requestFrame();
  }

  HandleTimer(): void {
    this.#frame = null;
    const now = performance.now();
    // Who hears of an animation's end may start and stop others.
    for (const animator of [...this.#animators])
      if (this.#animators.has(animator)) this.#advance(animator, now);
    if (this.#animators.size > 0) this.#requestFrame();
    LumoScheduler._frameCount++;
  }

  #advance(animator: Animator, now: number): void {
    try {
      animator.processTime(now);
    } catch (error) {
      // The others go on, and whoever waits for this one hears that it is over.
      reportError(error);
      animator.stop();
    }
  }

  #requestFrame(): void {
    this.#frame ??= requestAnimationFrame(() => this.HandleTimer());
  }
}
