/*
 * Throws a `ValidatorError` for a missing value and returns silently for others. The summary and
 * detail each pair the caller's option with a key from an overridable method, so a subclass can
 * change the keys and keep the check. Messages and hint share the same label parameter.
 */
import { ZqObject } from 'zqs/zqcore-base';
import { type CustomText, type CustomTexts, describeTexts, fillHint, fillText } from './validator-texts';
import { ValidatorError } from './zqvalidation-error';
import { Validator } from './zqvalidator';

export interface RequiredValidatorOptions extends CustomTexts {
  /** The field's label, for the place "{label}" of the texts. */
  label?: string | null;
  /** The older name of `messageDetail`. */
  message?: CustomText;
}

/** Refuses an absent value, an empty text and an empty list. */
export class RequiredValidator extends Validator {
  readonly #options: RequiredValidatorOptions;

  constructor(options?: RequiredValidatorOptions | null) {
    super();
    this.#options = options ?? {};
  }

  override validate(value: unknown): void {
    // Zero, false and a text of blanks count as present: 0 is neither null nor '', and ' ' has
    // length 1.
    const isMissing = value == null || value === '' || (Array.isArray(value) && value.length === 0);
    if (!isMissing) return;
    const { messageSummary, messageDetail, message } = this.#options;
    // An empty `messageDetail` still wins over `message`, since only null or undefined falls
    // through.
    const ownDetail = messageDetail ?? message;
    throw new ValidatorError(
      fillText(messageSummary, this._getSummaryKey(), this.#parameters),
      fillText(ownDetail, this._getDetailKey(), this.#parameters),
      describeTexts(messageSummary, ownDetail),
    );
  }

  override getHint(): string | null {
    return fillHint(this.#options.hint, this.#parameters);
  }

  protected _getSummaryKey(): string {
    return 'zq-validator.required.summary';
  }

  protected _getDetailKey(): string {
    return 'zq-validator.required.detail';
  }

  get #parameters() {
    return { label: this.#options.label ?? '' };
  }
}
ZqObject.createSubclass(RequiredValidator, Validator, 'zq.RequiredValidator');
