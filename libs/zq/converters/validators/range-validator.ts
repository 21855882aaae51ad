import { ZqObject } from 'zqs/zqcore-base';
import type { ConverterInstance, ConverterOption } from '../zqconverter';
import { type CustomText, describeTexts, fillText } from './validator-texts';
import { ValidatorError } from './zqvalidation-error';
import { Validator } from './zqvalidator';

type HintCase = 'min' | 'max' | 'inRange';
type FailureCase = 'rangeUnderflow' | 'rangeOverflow';

export interface RangeValidatorOptions<V> {
  /** The lowest value that passes. An absent or empty one sets no limit. */
  min?: V | null;
  /** The highest value that passes. */
  max?: V | null;
  /** Writes the value and the limits in the texts. */
  converter?: ConverterOption | null;
  hint?: Partial<Record<HintCase, CustomText>> | null;
  messageSummary?: Partial<Record<FailureCase, CustomText>> | null;
  messageDetail?: Partial<Record<FailureCase, CustomText>> | null;
}

function isGiven<V>(value: V | null | undefined): value is V {
  return value != null && value !== '';
}

/** Refuses values outside a range, to which its limits belong. An absent or empty value passes. */
export abstract class RangeValidator<V> extends Validator<V> {
  /** @param section the section of "zq-validator.range" that holds the toolkit's texts */
  constructor(
    private readonly options: RangeValidatorOptions<V>,
    protected readonly section: string,
    protected readonly converter: ConverterInstance,
  ) {
    super();
  }

  /** The value and a limit as numbers that compare; NaN for what has no place in any range. */
  protected abstract measure(value: V, limit: V): [number, number];

  override validate(value: V | null | undefined): void {
    if (!isGiven(value)) return;
    const { min, max } = this.options;
    if (isGiven(min)) {
      const [measured, lowest] = this.measure(value, min);
      if (!(measured >= lowest)) this.#fail('rangeUnderflow', value);
    }
    if (isGiven(max)) {
      const [measured, highest] = this.measure(value, max);
      if (!(measured <= highest)) this.#fail('rangeOverflow', value);
    }
  }

  override getHint(): string | null {
    const { min, max, hint } = this.options;
    if (!isGiven(min) && !isGiven(max)) return null;
    const hintCase = !isGiven(max) ? 'min' : isGiven(min) ? 'inRange' : 'max';
    return this.#fill(hint?.[hintCase], `hint.${hintCase}`);
  }

  /** The text for a value or a limit. */
  protected write(shown: V): unknown {
    return this.converter.format?.(shown) ?? shown;
  }

  #fail(failure: FailureCase, value: V): never {
    const { messageSummary, messageDetail } = this.options;
    throw new ValidatorError(
      this.#fill(messageSummary?.[failure], `messageSummary.${failure}`, value),
      this.#fill(messageDetail?.[failure], `messageDetail.${failure}`, value),
      describeTexts(messageSummary?.[failure], messageDetail?.[failure]),
    );
  }

  #fill(custom: CustomText, key: string, value?: V): string {
    const { min, max } = this.options;
    const [shownValue, shownMin, shownMax] = [value, min, max].map((shown) =>
      isGiven(shown) ? this.write(shown) : undefined,
    );
    const parameters = { value: shownValue, min: shownMin, max: shownMax };
    return fillText(custom, `zq-validator.range.${this.section}.${key}`, parameters);
  }
}
ZqObject.createSubclass(RangeValidator, Validator, 'zq.RangeValidator');
