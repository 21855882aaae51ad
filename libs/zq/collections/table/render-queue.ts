import type { BusyTasks } from 'zqs/zqbusytasks';
import { getFocusArrival } from 'zqs/zqfocusway';
import { Logger } from 'zqs/zqlogger';

/** Runs what changes the rows of a table, one step after the other, and keeps the page busy meanwhile. */
export class RenderQueue {
  #count = 0;
  #last: Promise<void> = Promise.resolve();

  /** @param settle is called each time when nothing is left to do. It may find something more. */
  constructor(
    private readonly tasks: BusyTasks,
    private readonly settle: () => void,
  ) {}

  isIdle(): boolean {
    return this.#count === 0;
  }

  /** A step that fails is logged, and doesn't keep the next ones from running. */
  run(description: string, step: () => unknown): Promise<void> {
    const endTask = this.tasks.start(description);
    this.#count++;
    this.#last = this.#last.then(async () => {
      await getFocusArrival();
      try {
        await step();
      } catch (error) {
        Logger.error('A table could not finish %s: %o', description, error);
      }
      this.#count--;
      if (this.#count === 0) this.#settle();
      // Last, so that the page isn't ready before what comes next has begun.
      endTask();
    });
    return this.#last;
  }

  /** Lets all further steps wait until the function that it gives is called. */
  hold(description: string): () => void {
    let release = () => {};
    const released = new Promise<void>((resolve) => {
      release = resolve;
    });
    this.run(description, () => released);
    return release;
  }

  #settle(): void {
    try {
      this.settle();
    } catch (error) {
      Logger.error('A table could not take in its new rows: %o', error);
    }
  }
}
