import { services } from 'zqs/zqservices';
import { isSameValue } from '../observables/observed-values';

/**
 * What a component holds for one option, as far as its binding knows. The binding can't go by the last value of its own
 * expression: the user may have changed the component since, and the view model may take that back.
 */
export class HeldValue {
  #isKnown = false;
  #value: unknown;

  constructor(
    private readonly element: Element,
    private readonly option: string,
  ) {}

  /** Notes a value that the component reports. */
  report(value: unknown): void {
    this.#isKnown = true;
    this.#value = value;
  }

  /** Notes a value that the binding gives, and tells whether the component has to be given it. */
  update(value: unknown): boolean {
    const isHeld = this.#isKnown && isSameValue(value, this.#value) && !this.#isOutOfSight();
    // What is in a list or record may change until the next time.
    this.#isKnown = typeof value !== 'object';
    this.#value = value;
    return !isHeld;
  }

  /** What a field refuses stands in place of its value, of which it has no change to report. */
  #isOutOfSight(): boolean {
    return this.option === 'value' && services.showsRefusedEntry?.(this.element) === true;
  }
}
