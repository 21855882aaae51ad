/** Runs only the latest of the calls that come in one task, after it. All of them get its result. */
export class LatestCall<T> {
  #run!: () => Promise<T>;
  #pending?: Promise<T>;

  call(run: () => Promise<T>): Promise<T> {
    this.#run = run;
    this.#pending ??= Promise.resolve().then(() => {
      this.#pending = undefined;
      return this.#run();
    });
    return this.#pending;
  }
}
