import { ZqObject } from 'zqs/zqcore-base';
import { IntlNumberConverter } from '../numbers/zqconverter-number';
import type { ConverterInstance } from '../zqconverter';
import { ConverterUtils } from '../zqconverterutils';
import { RangeValidator, type RangeValidatorOptions } from './range-validator';

/** Numbers may be given as text, with a point for the decimals. */
export type NumberRangeValidatorOptions = RangeValidatorOptions<number | string>;

/** Shows every digit of a limit: a converter's usual few could make another number of it. */
const EXACT_CONVERTER: ConverterInstance = {
  format: (value) => new IntlNumberConverter({ maximumFractionDigits: 20 }).format(Number(value)),
};

export class NumberRangeValidator extends RangeValidator<number | string> {
  constructor(options?: NumberRangeValidatorOptions | null) {
    const converter = ConverterUtils.getConverterInstance(options?.converter) ?? EXACT_CONVERTER;
    super(options ?? {}, 'number', converter);
  }

  protected override measure(value: number | string, limit: number | string): [number, number] {
    return [Number(value), Number(limit)];
  }
}
ZqObject.createSubclass(NumberRangeValidator, RangeValidator, 'zq.NumberRangeValidator');

export default NumberRangeValidator;
