import type { LumoContext } from '../scene/rendering-context';

/** Calls back again and again, or a number of times. */
export class LumoTimer {
  #timeout?: ReturnType<typeof setTimeout>;
  #calls = 0;

  /**
   * @param interval milliseconds between two calls, and before the first one
   * @param receiver what the callback is called on
   * @param repeatCount after how many calls it stops; without it only `stop` ends it
   */
  constructor(
    protected readonly context: LumoContext,
    private readonly interval: number,
    private readonly callback: () => void,
    private readonly receiver?: unknown,
    private readonly repeatCount = Number.POSITIVE_INFINITY,
  ) {}

  isRunning(): boolean {
    return this.#timeout !== undefined;
  }

  start(): void {
    if (this.isRunning()) return;
    if (this.#calls >= this.repeatCount) this.#calls = 0;
    this.#wait();
  }

  stop(): void {
    clearTimeout(this.#timeout);
    this.#timeout = undefined;
  }

  /** Stops and forgets the calls made, so that the next start grants all of them again. */
  reset(): void {
    this.stop();
    this.#calls = 0;
  }

  #wait(): void {
    this.#timeout = setTimeout(() => this.#call(), this.interval);
  }

  #call(): void {
    this.#calls++;
    this.#timeout = undefined;
    // Before the call, which may stop the timer or start it anew.
    if (this.#calls < this.repeatCount) this.#wait();
    this.callback.call(this.receiver);
  }
}
