import { isSameValue } from '../observables/observed-values';

/**
 * What a component holds, as far as its bindings know. They can't go by the last value of their own expression: the
 * user may have changed the component since, and the view model may take that back.
 */
export class HeldValues {
  readonly #values = new Map<string, unknown>();

  /** Notes a value that the component reports. */
  report(name: string, value: unknown): void {
    this.#values.set(name, value);
  }

  /** Notes a value that a binding gives, and tells whether the component has to be given it. */
  update(name: string, value: unknown): boolean {
    const isHeld = this.#values.has(name) && isSameValue(value, this.#values.get(name));
    // What is in a list or record may change until the next time.
    if (typeof value === 'object') this.#values.delete(name);
    else this.#values.set(name, value);
    return !isHeld;
  }
}
