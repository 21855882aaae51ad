/**
 * Lets a write that is replayed and those that people make to its address meanwhile reach the server one after the
 * other. Who arrives last wins there, and that must be the last edit.
 */
export class WriteTurns {
  readonly #live = new Map<string, Set<Promise<unknown>>>();
  readonly #replayed = new Map<string, Promise<unknown>>();

  /** Does what belongs to a write that somebody makes now. Such writes don't wait for each other. */
  async write<T>(url: string, work: () => Promise<T>): Promise<T> {
    while (this.#replayed.has(url)) await this.#replayed.get(url);
    const result = work();
    const others = this.#live.get(url) ?? new Set();
    this.#live.set(url, others.add(result));
    try {
      return await result;
    } finally {
      others.delete(result);
      if (others.size === 0) this.#live.delete(url);
    }
  }

  async replay<T>(url: string, work: () => Promise<T>): Promise<T> {
    while (this.#live.has(url)) await Promise.allSettled(this.#live.get(url)!);
    const result = work();
    this.#replayed.set(
      url,
      result.catch(() => {}),
    );
    try {
      return await result;
    } finally {
      this.#replayed.delete(url);
    }
  }
}
