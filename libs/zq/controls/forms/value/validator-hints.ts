import { Logger } from 'zqs/zqlogger';
import type { FieldValidator } from './field-value';

/** A validator may tell beforehand what is acceptable, at once or later. */
export interface HintingValidator extends FieldValidator {
  getHint?(): string | null;
  readonly hint?: Promise<string | null>;
}

/** A validator by the type name that it is registered under. */
export interface ValidatorRecord {
  type: string;
  options?: object;
}

/** How components take a validator. */
export type ValidatorOption = HintingValidator | ValidatorRecord;

interface HintedField {
  /** All that the field has, in the order in which their hints are read. */
  getValidators(): readonly HintingValidator[];
  showHints(hints: readonly string[]): void;
  /** Keeps the page busy until the function that it gives is called. */
  addBusyState(number: number): () => void;
}

/** What a field's validators tell its user beforehand. */
export class ValidatorHints {
  #newest = 0;

  constructor(private readonly field: HintedField) {}

  /** The hints that need no waiting. */
  getReady(): string[] {
    return this.field.getValidators().flatMap((validator) => validator.getHint?.() || []);
  }

  /** Shows all hints, each as soon as it is there. Those of an earlier call no longer count. */
  load(): void {
    const number = ++this.#newest;
    const ready = this.getReady();
    const pending = this.field.getValidators().flatMap(({ hint }) => hint ?? []);
    // With more to come, no hints would only close the window that shows them.
    if (ready.length > 0 || pending.length === 0) this.field.showHints(ready);
    if (pending.length === 0) return;

    const arrived: string[] = [];
    const take = async (hint: Promise<string | null>, index: number) => {
      try {
        const text = await hint;
        if (!text || number !== this.#newest) return;
        arrived[index] = text;
        this.field.showHints([...ready, ...arrived.filter(Boolean)]);
      } catch (error) {
        Logger.error('The hint of a validator could not be loaded: %o', error);
      }
    };
    Promise.all(pending.map(take)).then(this.field.addBusyState(number));
  }

  /** Follows a change of the validators, if anyone has asked for their hints yet. */
  refresh(): void {
    if (this.#newest > 0) this.load();
  }
}
