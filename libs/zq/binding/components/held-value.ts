import ko from 'knockout';
import { services } from 'zqs/zqservices';
import type { ValueSource } from '../expressions/write-back';
import { isSameValue } from '../observables/observed-values';

/** Whether a value comes from an observable that belongs to no record. It may say which record shows. */
function isOfItsOwn({ read }: ValueSource): boolean {
  // Of this kind nothing stays behind.
  const source = ko.pureComputed(read);
  return ko.isObservable(source.peek()) && source.getDependenciesCount() === 0;
}

/**
 * What a component holds for one option, as far as its binding knows. The binding can't go by the last value of its own
 * expression: the user may have changed the component since, and the view model may take that back.
 */
export class HeldValue {
  readonly #isOfField: boolean;
  #isKnown = false;
  #value: unknown;

  constructor(
    private readonly element: Element,
    option: string,
  ) {
    this.#isOfField = option === 'value';
  }

  /**
   * Notes a value that the component reports.
   * @param source where it is about to be written
   */
  report(value: unknown, source?: ValueSource): void {
    this.#isKnown = true;
    this.#value = value;
    if (this.#isOfField && source && isOfItsOwn(source)) services.noteRecordChoice?.(this.element);
  }

  /** Notes a change in the view model, whose value is given later. */
  noteChange(): void {
    if (this.#isOfField) services.noteValue?.(this.element);
  }

  /** Notes a value that the binding gives, and tells whether the component has to be given it. */
  update(value: unknown): boolean {
    const isHeld = isSameValue(value, this.#value) && this.#isLeftAlone();
    // What is in a list or record may change until the next time.
    this.#isKnown = typeof value !== 'object';
    this.#value = this.#isOfField && Array.isArray(value) ? [...value] : value;
    return !isHeld;
  }

  /** Whether the component keeps what it holds while its value stays the same: the value, or an entry in its place. */
  #isLeftAlone(): boolean {
    const hasEntry = this.#isOfField && services.hasEntry?.(this.element);
    return hasEntry ? services.keepsEntry?.(this.element) === true : this.#isKnown;
  }
}
