/*
 * Adds the date and time classes and their factories to the shared namespace as a side effect of
 * being imported. The bare import of the base module makes the general members go on first; the
 * factory module registers its factories while loading.
 */
import zq from 'zqs/zqcore-base';
import { DateTimeConverter, IntlDateTimeConverter } from '../dates/zqconverter-datetime';
import './zqvalidation-base';
import {
  DateRestrictionValidatorFactory,
  DateTimeConverterFactory,
  DateTimeRangeValidatorFactory,
} from './zqvalidationfactory-datetime';
import { DateRestrictionValidator } from './zqvalidator-daterestriction';
import { DateTimeRangeValidator } from './zqvalidator-datetimerange';

export { DateRestrictionValidator, DateTimeConverter, DateTimeRangeValidator, IntlDateTimeConverter };

Object.assign(zq, {
  DateRestrictionValidator,
  DateRestrictionValidatorFactory,
  DateTimeConverter,
  DateTimeConverterFactory,
  DateTimeRangeValidator,
  DateTimeRangeValidatorFactory,
  IntlDateTimeConverter,
});
