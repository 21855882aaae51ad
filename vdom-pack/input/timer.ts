/** Calls back once, so many milliseconds after its last start. */
export class Timer {
  #timer?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly callback: () => void,
    private readonly delay: number,
  ) {}

  start(): void {
    this.stop();
    this.#timer = setTimeout(this.callback, this.delay);
  }

  stop(): void {
    clearTimeout(this.#timer);
  }
}
