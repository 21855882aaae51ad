import ko from 'knockout';
import { services } from 'zqs/zqservices';
import { isSameValue } from '../observables/observed-values';

/** What bindings know of the values of fields. */
const fieldValues = new WeakMap<Element, HeldValue>();

/** The value that a field shows, and those that the components around it make of that. */
function findValues(field?: Element | null): HeldValue[] {
  if (!field) return [];
  const value = fieldValues.get(field);
  return [...(value ? [value] : []), ...findValues(field.parentElement)];
}

/** What an expression gives now, and the observables that it comes from. */
function trace(read: () => unknown): { value?: unknown; sources: ko.Subscribable[] } {
  // Of this kind nothing stays behind, also when the expression fails.
  const computed = ko.pureComputed(read);
  try {
    return { value: computed.peek(), sources: computed.getDependencies() };
  } catch {
    // Its own binding tells of that, unless the field is about to go.
    return { sources: [] };
  }
}

/**
 * What a component holds for one option, as far as its binding knows. The binding can't go by the last value of its own
 * expression: the user may have changed the component since, and the view model may take that back.
 */
export class HeldValue {
  readonly #isOfField: boolean;
  #isKnown = false;
  #value: unknown;
  /** What was reported last. */
  #entry: unknown;
  /** Whether the view model has only answered to fields since the last value was given. Unknown until it changes. */
  #isAnswer?: boolean;

  /** @param read gives what the expression gives now. Without it the value may come from any record. */
  constructor(
    private readonly element: Element,
    option: string,
    private readonly read?: () => unknown,
  ) {
    this.#isOfField = option === 'value';
    if (this.#isOfField) fieldValues.set(element, this);
  }

  /** Notes a value that the component reports. */
  report(value: unknown): void {
    this.#isKnown = true;
    this.#value = value;
    this.#entry = value;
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

  /** Whether what the view model does now answers to what people do in a field of the same record, or in this one. */
  #isAnswerNow(): boolean {
    const fields = services.getFieldsInUse?.();
    if (!fields) return false;
    // An entry that begins only now, before the value is given, is newer than the change.
    if (!services.getOpenEntry?.(this.element)) return true;
    return (
      findValues(fields.told).some((other) => other === this || this.#isFromSameRecord(other)) ||
      [...fields.entered]
        .flatMap(findValues)
        .some((other) => other !== this && this.#isFromSameRecord(other) && other.#isEntryTaken())
    );
  }

  /**
   * Whether the expressions of both values read a common observable, as those of one record do. One that the other field
   * shows as a whole doesn't count: it tells which record was chosen there.
   */
  #isFromSameRecord(other: HeldValue): boolean {
    if (!this.read || !other.read) return true;
    const { value, sources } = trace(other.read);
    const common = trace(this.read).sources.filter((source) => sources.includes(source));
    return common.some((source) => ko.utils.peekObservable(source) !== value);
  }

  /** Whether the view model has what was entered. Another record has something else there. */
  #isEntryTaken(): boolean {
    return !this.read || isSameValue(trace(this.read).value, this.#entry);
  }
}
