import type { Displayable } from '../scene/displayable';

const TYPES = ['keydown', 'wheel', 'scroll'];
const OPTIONS = { capture: true, passive: true };

/**
 * Tells when a tip no longer belongs where it is, which the pointer alone doesn't: by any key, before the component sees
 * it and may show another tip, when things scroll or zoom, and when what the tip describes is taken out from under the
 * pointer.
 */
export class TipWatch {
  #described: Displayable | null = null;
  #isWatching = false;

  /** @param onEnd gets what the user did, if it was that */
  constructor(
    private readonly container: Element,
    private readonly onEnd: (event?: Event) => void,
  ) {}

  isWatching(): boolean {
    return this.#isWatching;
  }

  start(described: Displayable | null): void {
    this.#described = described;
    if (this.#isWatching) return;
    this.#isWatching = true;
    for (const type of TYPES) document.documentElement.addEventListener(type, this.#end, OPTIONS);
    this.#removals.observe(this.container, { childList: true, subtree: true });
  }

  stop(): void {
    if (!this.#isWatching) return;
    this.#isWatching = false;
    this.#described = null;
    for (const type of TYPES) document.documentElement.removeEventListener(type, this.#end, OPTIONS);
    this.#removals.disconnect();
  }

  readonly #end = (event: Event) => {
    // Only what scrolls the drawing moves it away from its tip.
    if (event.type !== 'scroll' || (event.target as Element).contains(this.container)) this.onEnd(event);
  };

  readonly #removals = new MutationObserver(() => {
    if (this.#described?.getOuterElem().isConnected === false) this.onEnd();
  });
}
