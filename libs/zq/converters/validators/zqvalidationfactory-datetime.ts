/*
 * Makes the date and time converter and validators obtainable by type name. Each factory passes
 * its options on to a constructor, and the registrations at the end run when the module is
 * imported, so a lookup before that finds none of them.
 */
import { type DateTimeConverterOptions, IntlDateTimeConverter } from '../dates/zqconverter-datetime';
import { Validation } from './zqvalidationfactory-base';
import {
  DateRestrictionValidator,
  type DateRestrictionValidatorOptions,
} from './zqvalidator-daterestriction';
import { DateTimeRangeValidator, type DateTimeRangeValidatorOptions } from './zqvalidator-datetimerange';

export const DateTimeConverterFactory = {
  createConverter: (options?: DateTimeConverterOptions) => new IntlDateTimeConverter(options),
};
export const DateTimeRangeValidatorFactory = {
  createValidator: (options?: DateTimeRangeValidatorOptions) => new DateTimeRangeValidator(options),
};
export const DateRestrictionValidatorFactory = {
  createValidator: (options?: DateRestrictionValidatorOptions) => new DateRestrictionValidator(options),
};

// Registration lowers the case of these names, as lookup does, so "dateTimeRange" is kept under
// "datetimerange".
Validation.registerConverterFactory('datetime', DateTimeConverterFactory);
Validation.registerValidatorFactory('dateTimeRange', DateTimeRangeValidatorFactory);
Validation.registerValidatorFactory('dateRestriction', DateRestrictionValidatorFactory);
