import { registerLegacyNamespaceProp } from './zqcore-base';

export { onNextTask } from './next-task';

/** A delay that can be called off. */
export class Timer {
  readonly #promise: Promise<boolean>;
  #resolve!: (ranOut: boolean) => void;
  readonly #timeout: ReturnType<typeof setTimeout>;

  constructor(delay: number) {
    this.#promise = new Promise((resolve) => {
      this.#resolve = resolve;
    });
    this.#timeout = setTimeout(() => this.#resolve(true), delay);
  }

  /** True when the delay has run out, false when the timer was cleared before. */
  getPromise(): Promise<boolean> {
    return this.#promise;
  }

  clear(): void {
    clearTimeout(this.#timeout);
    this.#resolve(false);
  }
}

/** @param delay milliseconds */
export function getTimer(delay: number): Timer {
  return new Timer(delay);
}

registerLegacyNamespaceProp('TimerUtils', { getTimer });
