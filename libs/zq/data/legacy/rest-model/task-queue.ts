/**
 * Runs tasks one after the other. What waits behind a task that fails isn't run, and fails with it, since it was asked
 * for in the belief that the others work.
 */
export class TaskQueue {
  #latest?: Promise<unknown>;
  #count = 0;

  /** @param onReady called each time the last task has been done with success */
  constructor(private readonly onReady: () => void) {}

  run<T>(task: () => T | Promise<T>): Promise<T> {
    this.#count++;
    const result = (this.#latest ?? Promise.resolve()).then(task).then(
      (value) => {
        if (this.#finish()) this.onReady();
        return value;
      },
      (error) => {
        this.#finish();
        throw error;
      },
    );
    this.#latest = result;
    return result;
  }

  /** Settles when no task is left, whether they succeed or not. */
  async whenIdle(): Promise<void> {
    while (this.#latest) await this.#latest.catch(() => {});
  }

  #finish(): boolean {
    this.#count--;
    if (this.#count === 0) this.#latest = undefined;
    return this.#count === 0;
  }
}
