import { services } from 'zqs/zqservices';
import { isSameValue } from '../observables/observed-values';

/**
 * What a component holds for one option, as far as its binding knows. The binding can't go by the last value of its own
 * expression: the user may have changed the component since, and the view model may take that back.
 */
export class HeldValue {
  readonly #isOfField: boolean;
  #isKnown = false;
  #value: unknown;
  /** Whether the view model has only answered to fields since the last value was given. Unknown until it changes. */
  #isAnswer?: boolean;

  constructor(
    private readonly element: Element,
    option: string,
  ) {
    this.#isOfField = option === 'value';
  }

  /** Notes a value that the component reports. */
  report(value: unknown): void {
    this.#isKnown = true;
    this.#value = value;
  }

  /** Notes a change in the view model, whose value is given later. */
  noteChange(): void {
    if (this.#isOfField) this.#isAnswer = this.#isAnswer !== false && this.#isAnswerNow();
  }

  /** Notes a value that the binding gives, and tells whether the component has to be given it. */
  update(value: unknown): boolean {
    const isHeld = isSameValue(value, this.#value) && this.#isLeftAlone();
    // What is in a list or record may change until the next time.
    this.#isKnown = typeof value !== 'object';
    this.#value = this.#isOfField && Array.isArray(value) ? [...value] : value;
    this.#isAnswer = undefined;
    return !isHeld;
  }

  /**
   * Whether the component keeps what it holds while its value stays the same. What people have entered stands in place
   * of the value until the field has accepted it, and it has no change to report when it refuses.
   */
  #isLeftAlone(): boolean {
    const entry = this.#isOfField ? services.getOpenEntry?.(this.element) : undefined;
    if (entry === 'typed') return true;
    const isUpToPage = entry === 'refused' || (entry === 'checked' && !this.#isKnown);
    return isUpToPage ? (this.#isAnswer ?? this.#isAnswerNow()) : this.#isKnown;
  }

  #isAnswerNow(): boolean {
    return services.isAnswerToFields?.(this.element) === true;
  }
}
