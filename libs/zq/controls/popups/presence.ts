/**
 * Finds out when nodes are where they belong no more. Moves take them out of the page for a moment, so this looks only
 * once the current task is done. The observer watches the children of each ancestor, which costs nothing while they
 * stay the same.
 */
export class PresenceWatch {
  readonly #observer = new MutationObserver(() => this.#check());

  /**
   * @param nodes the nodes whose ancestors matter
   * @param findLoss acts on what is missing, and answers whether something was
   */
  constructor(
    private readonly nodes: readonly Node[],
    private readonly findLoss: () => boolean,
  ) {
    this.#observe();
  }

  stop(): void {
    this.#observer.disconnect();
  }

  #observe(): void {
    for (const node of this.nodes) {
      for (let parent = node.parentNode; parent; parent = parent.parentNode) {
        this.#observer.observe(parent, { childList: true });
      }
    }
  }

  #check(): void {
    this.stop();
    // A move may have given the nodes other ancestors.
    if (!this.findLoss()) this.#observe();
  }
}
