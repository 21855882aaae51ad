import { onNextTask } from '../base/next-task';

declare global {
  interface Window {
    /** Set by a page whose application reports itself when its start-up is complete. */
    zq_whenReady?: boolean;
  }
}

/** Keeps the page busy until the application's start-up is complete, where the page asks for that. */
export class StartupMediator {
  #tracking = Boolean(globalThis.window?.zq_whenReady);
  #ready?: Promise<true>;
  #resolve?: (ready: true) => void;

  whenReady(): Promise<true> {
    this.#ready ??= new Promise((resolve) => {
      if (this.#tracking) this.#resolve = resolve;
      else resolve(true);
    });
    return this.#ready;
  }

  isReady(): boolean {
    return !this.#tracking;
  }

  notifyComplete(): void {
    if (!this.#resolve) {
      this.#tracking = false;
      return;
    }
    onNextTask(() => {
      this.#tracking = false;
      this.#resolve?.(true);
      this.#resolve = undefined;
    });
  }
}
