export type Listener<T> = (event: T) => void;

/** A list of listeners for one kind of event, told in the order in which they were added. */
export class Signal<T> {
  readonly #listeners = new Set<Listener<T>>();

  /** Gives the function that removes the listener again. */
  add(listener: Listener<T>): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  removeAll(): void {
    this.#listeners.clear();
  }

  dispatch(event: T): void {
    for (const listener of [...this.#listeners]) listener(event);
  }
}
