import { ZqObject } from 'zqs/zqcore-base';
import { type CustomTexts, describeTexts, fillHint, fillText } from './validator-texts';
import { ValidatorError } from './zqvalidation-error';
import { Validator } from './zqvalidator';

export interface RegExpValidatorOptions extends CustomTexts {
  /** A regular expression for the whole text, without delimiters and flags. */
  pattern?: string | null;
  /** The field's label, for the place "{label}" of the texts. */
  label?: string | null;
  /** Shows dots in the message for what was typed, as for a password. */
  isSecret?: boolean;
}

/** Refuses a text that doesn't match a pattern as a whole. An absent or empty one passes. */
export class RegExpValidator extends Validator {
  static readonly _BUNDLE_KEY_SUMMARY = 'zq-validator.regExp.summary';
  static readonly _BUNDLE_KEY_DETAIL = 'zq-validator.regExp.detail';

  readonly #options: RegExpValidatorOptions;

  constructor(options?: RegExpValidatorOptions | null) {
    super();
    this.#options = options ?? {};
  }

  override validate(value: unknown): void {
    if (value == null || value === '') return;
    const text = String(value);
    const match = new RegExp(`^(${this.#parameters.pattern})$`).exec(text);
    // A pattern with brackets of its own kind, such as "a)|(b", can match less than the whole.
    if (match?.[0] === text) return;
    const { messageSummary, messageDetail, isSecret } = this.#options;
    const parameters = { ...this.#parameters, value: isSecret ? '•'.repeat(text.length) : text };
    throw new ValidatorError(
      fillText(messageSummary, RegExpValidator._BUNDLE_KEY_SUMMARY, parameters),
      fillText(messageDetail, RegExpValidator._BUNDLE_KEY_DETAIL, parameters),
      describeTexts(messageSummary, messageDetail),
    );
  }

  override getHint(): string | null {
    return fillHint(this.#options.hint, this.#parameters);
  }

  get #parameters() {
    const { label, pattern } = this.#options;
    return { label: label ?? '', pattern: pattern ?? '' };
  }
}
ZqObject.createSubclass(RegExpValidator, Validator, 'zq.RegExpValidator');

export default RegExpValidator;
