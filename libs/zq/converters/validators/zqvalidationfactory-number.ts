/*
 * Makes the number converter and number range validator obtainable by type name. Importing the
 * module is what registers them; each factory creates a new object per call from the options
 * given.
 */
import { IntlNumberConverter, type NumberConverterOptions } from '../numbers/zqconverter-number';
import { Validation } from './zqvalidationfactory-base';
import { NumberRangeValidator, type NumberRangeValidatorOptions } from './zqvalidator-numberrange';

export const NumberConverterFactory = {
  createConverter: (options?: NumberConverterOptions) => new IntlNumberConverter(options),
};
export const NumberRangeValidatorFactory = {
  createValidator: (options?: NumberRangeValidatorOptions) => new NumberRangeValidator(options),
};

Validation.registerConverterFactory('number', NumberConverterFactory);
Validation.registerValidatorFactory('numberRange', NumberRangeValidatorFactory);
