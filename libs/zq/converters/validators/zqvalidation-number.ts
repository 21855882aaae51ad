/*
 * Adds the number classes and factories to the shared namespace on import, after the base module
 * has put the general ones there.
 */
import zq from 'zqs/zqcore-base';
import { IntlNumberConverter, NumberConverter } from '../numbers/zqconverter-number';
import './zqvalidation-base';
import { NumberConverterFactory, NumberRangeValidatorFactory } from './zqvalidationfactory-number';
import { NumberRangeValidator } from './zqvalidator-numberrange';

export { IntlNumberConverter, NumberConverter, NumberRangeValidator };

Object.assign(zq, {
  IntlNumberConverter,
  NumberConverter,
  NumberConverterFactory,
  NumberRangeValidator,
  NumberRangeValidatorFactory,
});
