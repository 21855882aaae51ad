/*
 * Checks the length of a text against optional bounds and supplies matching hints. The constructor
 * parses the bounds once and throws on unusable ones, so later steps can rely on each being a
 * whole number or undefined. Which bounds are set selects the hint, and that same choice supplies
 * the default detail of an error.
 */
import { Assert, ZqObject } from 'zqs/zqcore-base';
import { type CustomText, describeTexts, fillText } from './validator-texts';
import { ValidatorError } from './zqvalidation-error';
import { Validator } from './zqvalidator';

type HintCase = 'min' | 'max' | 'inRange' | 'exact';
type FailureCase = 'tooShort' | 'tooLong';

export interface LengthValidatorOptions {
  /** A whole number, or a text that begins with one. */
  min?: number | string;
  max?: number | string;
  /** "codePoint" counts what people take for one character; "codeUnit" counts some of them, such as "😀", twice. */
  countBy?: string;
  hint?: Partial<Record<HintCase, CustomText>> | null;
  messageSummary?: Partial<Record<FailureCase, CustomText>> | null;
  messageDetail?: Partial<Record<FailureCase, CustomText>> | null;
}

/**
 * `parseInt` cuts off what follows the leading whole number: "12px" gives 12 and 2.9 gives 2.
 * Undefined stays undefined, meaning no limit, whereas null or "abc" gives NaN, which the
 * constructor rejects.
 */
function readBound(given: number | string | undefined): number | undefined {
  return given === undefined ? undefined : Number.parseInt(String(given), 10);
}

/** Refuses texts that are too short or too long. */
export class LengthValidator extends Validator<string> {
  /**
   * Read at each measurement when `countBy` is absent, so a change here also reaches validators
   * that already exist.
   */
  static defaults = { countBy: 'codePoint' };

  readonly #options: LengthValidatorOptions;
  readonly #min?: number;
  readonly #max?: number;

  constructor(options?: LengthValidatorOptions | null) {
    super();
    this.#options = options ?? {};
    const { min, max } = this.#options;
    this.#min = readBound(min);
    this.#max = readBound(max);
    if (Number.isNaN(this.#min)) {
      throw new Error(`length validator's min option is not a number. min option is ${min}`);
    }
    if (Number.isNaN(this.#max)) {
      throw new Error(`length validator's max option is not a number. max option is ${max}`);
    }
    if (this.#min !== undefined && this.#min < 0) {
      throw new Error(`length validator's min option cannot be less than 0. min option is ${min}`);
    }
    // An upper bound of 0 is refused, while a lower bound of 0 is allowed.
    if (this.#max !== undefined && this.#max < 1) {
      throw new Error(`length validator's max option cannot be less than 1. max option is ${max}`);
    }
  }

  override validate(value: string | null | undefined): void {
    // Null and undefined count as an empty text of length 0, so they fail as soon as the minimum
    // is 1 or more.
    const length = this.#measure(String(value ?? ''));
    if (this.#min !== undefined && length < this.#min) this.#fail('tooShort');
    if (this.#max !== undefined && length > this.#max) this.#fail('tooLong');
  }

  override getHint(): string | null {
    const hintCase = this.#hintCase;
    return hintCase ? this.#fill(this.#options.hint?.[hintCase], `hint.${hintCase}`) : null;
  }

  /**
   * Undefined only when neither bound is set, and then there is no hint. Bounds of 2 and 5 give
   * "inRange", 5 and 5 give "exact".
   */
  get #hintCase(): HintCase | undefined {
    if (this.#min === undefined) return this.#max === undefined ? undefined : 'max';
    if (this.#max === undefined) return 'min';
    return this.#min === this.#max ? 'exact' : 'inRange';
  }

  /** The toolkit's own detail is the hint: it says what length would do. */
  #fail(failure: FailureCase): never {
    // A failure needs a bound, so `#hintCase` is defined here. With bounds 2 and 5, the text "a"
    // takes its summary from "messageSummary.tooShort" and its detail from "hint.inRange".
    const { messageSummary, messageDetail } = this.#options;
    throw new ValidatorError(
      this.#fill(messageSummary?.[failure], `messageSummary.${failure}`),
      this.#fill(messageDetail?.[failure], `hint.${this.#hintCase}`),
      describeTexts(messageSummary?.[failure], messageDetail?.[failure]),
    );
  }

  #fill(custom: CustomText, key: string): string {
    const [min, max] = [this.#min, this.#max];
    // `length` serves texts that name a single number; in the "exact" case both bounds are equal,
    // so the maximum is that number.
    return fillText(custom, `zq-validator.length.${key}`, { min, max, length: max });
  }

  #measure(text: string): number {
    const countBy = this.#options.countBy ?? LengthValidator.defaults.countBy;
    // Case doesn't matter, and any setting other than "codePoint" counts code units.
    if (countBy.toLowerCase() !== 'codepoint') return text.length;
    // Without the `u` flag the pattern matches each half of a surrogate pair separately. "😀a" has
    // 3 code units, 2 of them surrogates, so the result is 3 - 2 / 2 = 2. An unpaired half makes
    // the number odd, which the assertion rules out.
    const surrogates = text.match(/[\ud800-\udfff]/g)?.length ?? 0;
    Assert.assert(surrogates % 2 === 0, 'the number of surrogate chars must be an even number.');
    return text.length - surrogates / 2;
  }
}
ZqObject.createSubclass(LengthValidator, Validator, 'zq.LengthValidator');
