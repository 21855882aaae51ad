import { getShowLoadingDelay } from 'zqs/zqloadingstatus';

/** Shows that a component waits, once that has taken a while. Several waits at once show as one. */
export class DelayedIndicator {
  #waits = 0;
  #isShown = false;
  #timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly indicator: { show(): void; hide(): void }) {}

  /** Starts a wait and gives the function that ends it. */
  start(): () => void {
    if (this.#waits++ === 0) this.#timer = setTimeout(() => this.#show(), getShowLoadingDelay());
    let isOver = false;
    return () => {
      if (!isOver) this.#end();
      isOver = true;
    };
  }

  #show(): void {
    this.#isShown = true;
    this.indicator.show();
  }

  #end(): void {
    if (--this.#waits > 0) return;
    clearTimeout(this.#timer);
    if (this.#isShown) this.indicator.hide();
    this.#isShown = false;
  }
}
