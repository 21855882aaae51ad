import { isPromise } from 'zqs/zqeditablevalue';
import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import { type Choice, type ChoiceSource, findOptions, type ValueOption } from '../sources/choices';

export interface ChosenLabelsOwner {
  getSource(): ChoiceSource | undefined;
  /** How a value reads that nobody offers; nothing when it doesn't show. */
  describeOther(value: unknown): ValueOption | undefined;
  /** Called until the function that it gives is called. */
  startLoading(): () => void;
  /** @param isComplete whether all of the labels are known */
  show(options: ValueOption[], isComplete: boolean): void;
}

/**
 * Knows how the values of a control read: as the page or a pick has said, as the choices say, or as they are. Only the
 * latest values ever show, however late their labels come.
 */
export class ChosenLabels {
  #known = new ZqMap<unknown, ValueOption | undefined>();
  /** From before the choices changed. They serve while nobody says otherwise. */
  #former = new ZqMap<unknown, ValueOption | undefined>();
  /** The values that could not be asked for. They read as they are until somebody tells. */
  #unanswered = new ZqSet<unknown>();
  #latest = 0;

  constructor(private readonly owner: ChosenLabelsOwner) {}

  /** Pages may tell of a value without knowing how it reads. */
  remember(options: readonly ValueOption[]): void {
    for (const option of options) {
      if (option.label != null) this.#known.set(option.value, option);
    }
  }

  /** The user has typed the value, so there is no need to ask for it. */
  markTyped(value: unknown): void {
    if (!this.#known.get(value)) this.#known.set(value, undefined);
  }

  /** Takes from choices that show how values read that could not be asked for. Answers whether there were any. */
  takeMissing(choices: readonly Choice[]): boolean {
    const found = findOptions(choices, this.#getMissing([...this.#unanswered]));
    this.remember(found);
    return found.length > 0;
  }

  /** Has everything looked up anew, since the choices have changed. */
  forget(): void {
    for (const [value, option] of this.#known) this.#former.set(value, option);
    this.#known = new ZqMap();
  }

  /** How the values read, where that is known without asking anybody. */
  getKnown(values: readonly unknown[]): ValueOption[] | undefined {
    const missing = this.#getMissing(values);
    if (missing.length > 0) {
      const source = this.owner.getSource();
      const found = !source || source.findByLabel ? (source?.find(missing) ?? []) : undefined;
      if (!found || isPromise(found)) return undefined;
      this.#learn(missing, found);
    }
    return this.#describe(values);
  }

  /** What is known of those values that are choices, and no texts of their own. */
  getChoices(values: readonly unknown[]): ValueOption[] {
    return values.flatMap((value) => this.#known.get(value) ?? this.#former.get(value) ?? []);
  }

  /** Whether the choices have changed since, and were asked for this one in vain. */
  isGone(option: ValueOption): boolean {
    return this.#known.get(option.value) === option && this.#former.get(option.value) === option;
  }

  show(values: readonly unknown[]): void {
    const number = ++this.#latest;
    const missing = this.#getMissing(values);
    const answer = missing.length > 0 ? (this.owner.getSource()?.find(missing) ?? []) : [];
    if (!isPromise(answer)) {
      this.#finish(values, missing, answer);
      return;
    }
    this.owner.show(this.#describe(values), false);
    const endLoading = this.owner.startLoading();
    answer
      .then(
        (found) => number === this.#latest && this.#finish(values, missing, found),
        (error) => {
          Logger.warn('The labels of what is chosen could not be fetched: %o', error);
          this.#unanswered = new ZqSet([...this.#unanswered, ...missing]);
          if (number === this.#latest) this.owner.show(this.#describe(values), true);
        },
      )
      .finally(endLoading);
  }

  #finish(values: readonly unknown[], missing: readonly unknown[], found: readonly ValueOption[]): void {
    this.#learn(missing, found);
    this.owner.show(this.#describe(values), true);
  }

  #getMissing(values: readonly unknown[]): unknown[] {
    return values.filter((value) => !this.#known.has(value));
  }

  #learn(missing: readonly unknown[], found: readonly ValueOption[]): void {
    for (const value of missing) this.#known.set(value, this.#former.get(value));
    this.remember(found);
  }

  #describe(values: readonly unknown[]): ValueOption[] {
    return values.flatMap((value) => {
      const option = this.#known.get(value) ?? this.#former.get(value);
      if (option) return option;
      if (this.#known.has(value)) return this.owner.describeOther(value) ?? [];
      return this.#unanswered.has(value) ? { value, label: String(value) } : [];
    });
  }
}
